// Lines of text in columns, and the cards that they stand on.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "game/menu/game_texts.h"
#include "game/menu/interface_draw.h"

// A game text by its number, or any text.
class cLabel : public std::string
{
public:
    cLabel() = default;
    cLabel(uint32_t gameText) : std::string(Game_Text(gameText)) {}
    cLabel(const char* text) : std::string(text ? text : "") {}
    cLabel(std::string text) : std::string(std::move(text)) {}
};

struct T_COLUMN
{
    cLabel           title;
    float            share;         // of the width, against the other columns
    T_TEXT_ALIGNMENT alignment = TEXT_AT_LEFT;
};

class cTable
{
public:
    explicit cTable(std::vector<T_COLUMN> columns = {}) : m_columns(std::move(columns)) {}

    void AddLine(std::vector<cLabel> cells, bool isMarked = false) { m_lines.push_back({std::move(cells), isMarked}); }

    // On a card from the top of the area; the lines move closer until all fit. Returns what is left of the area below it.
    T_RPOS Draw(const T_RPOS& area) const;

    // For those that place the lines themselves.
    void DrawTitles(const T_RPOS& line) const;
    void DrawCells(const T_RPOS& line, std::span<const cLabel> cells, T_FONT* font, uint32_t colour) const;

private:
    struct T_LINE
    {
        std::vector<cLabel> cells;
        bool                isMarked;       // the player's own, or the sum
    };

    std::vector<T_COLUMN> m_columns;
    std::vector<T_LINE>   m_lines;
};

// --- Pieces of a rectangle. The two that take make the rectangle smaller; the gap is in the design's screen.
T_RPOS Inset(const T_RPOS& rect, int32_t x, int32_t y);
T_RPOS TakeTop(T_RPOS* rect, int32_t height, float gap = 0);
T_RPOS TakeLeft(T_RPOS* rect, int32_t width, float gap = 0);

int32_t Game_RowHeight();       // pixels, as the next
int32_t Game_RowMargin();

constexpr float CARD_GAP = 20;
