#include "game/menu/table.h"

#include <algorithm>

#include "game/game_base.h"
#include "game/menu/menu_internal.h"

T_RPOS Inset(const T_RPOS& rect, int32_t x, int32_t y)
{
    return AreaAt(rect.x + x, rect.y + y, rect.w - 2 * x, rect.h - 2 * y);
}

T_RPOS TakeTop(T_RPOS* rect, int32_t height, float gap)
{
    const T_RPOS  top   = AreaAt(rect->x, rect->y, rect->w, height);
    const int32_t taken = height + (gap > 0 ? Game_Scaled(gap) : 0);
    *rect               = AreaAt(rect->x, rect->y + taken, rect->w, rect->h - taken);
    return top;
}

T_RPOS TakeLeft(T_RPOS* rect, int32_t width, float gap)
{
    const T_RPOS  left  = AreaAt(rect->x, rect->y, width, rect->h);
    const int32_t taken = width + (gap > 0 ? Game_Scaled(gap) : 0);
    *rect               = AreaAt(rect->x + taken, rect->y, rect->w - taken, rect->h);
    return left;
}

int32_t Game_RowHeight()
{
    return Game_Scaled(_GameBase.menu.design.rects[RECT_ROW].h);
}

int32_t Game_RowMargin()
{
    return Game_Scaled(_GameBase.menu.design.rects[RECT_ROW].w);
}

void cTable::DrawCells(const T_RPOS& line, std::span<const cLabel> cells, T_FONT* font, uint32_t colour) const
{
    float shares = 0;
    for (const T_COLUMN& column : m_columns)
        shares += column.share;

    const int32_t padding = Game_RowMargin() / 3;
    const T_RPOS  inner   = Inset(line, Game_RowMargin() - padding, 0);
    T_RPOS        rest    = inner;
    for (size_t i = 0; i < std::min(cells.size(), m_columns.size()); ++i)
    {
        const int32_t width = i + 1 == m_columns.size() ? rest.w : static_cast<int32_t>(inner.w * m_columns[i].share / shares);
        const T_RPOS  cell  = Inset(TakeLeft(&rest, width), padding, 0);
        if (i == 0 && m_columns[i].alignment == TEXT_AT_LEFT)       // it says what the line is about
            Game_DrawLabel(cell, cells[i], {font, colour});
        else
            Game_DrawText(cell, cells[i].c_str(), {font, colour, m_columns[i].alignment});
    }
}

void cTable::DrawTitles(const T_RPOS& line) const
{
    std::vector<cLabel> titles;
    for (const T_COLUMN& column : m_columns)
        titles.push_back(column.title);
    DrawCells(line, titles, Game_Font(FONT_CAPTION), Game_Colour(INK_MUTED));
    Game_FillRect(AreaAt(line.x, line.y + line.h - Game_Scaled(2), line.w, Game_Scaled(2)), Game_Colour(INK_ACCENT));
}

T_RPOS cTable::Draw(const T_RPOS& area) const
{
    constexpr float TALLEST_LINE = 0.86f;       // of a row
    constexpr float TYPE_SHARE   = 0.58f;       // of a line
    constexpr float MARK_OPACITY = 0.3f;

    const int32_t lines  = static_cast<int32_t>(std::max<size_t>(m_lines.size(), 1)) + 1;
    const int32_t height = std::min(static_cast<int32_t>(static_cast<float>(Game_RowHeight()) * TALLEST_LINE), area.h / lines);
    const float   type   = static_cast<float>(height) * TYPE_SHARE;
    T_RPOS        below  = area;
    T_RPOS        card   = TakeTop(&below, lines * height, CARD_GAP);
    Game_FillRect(card, Game_Colour(INK_PANEL));
    DrawTitles(TakeTop(&card, height));
    if (m_lines.empty())
        Game_DrawText(card, Game_Text(GAME_TEXT_EMPTY_LIST), {Game_FontOfSize(FACE_TEXT, type), Game_Colour(INK_MUTED), TEXT_AT_CENTRE});

    for (size_t i = 0; i < m_lines.size(); ++i)
    {
        const T_LINE& line  = m_lines[i];
        const T_RPOS  place = TakeTop(&card, height);
        if (line.isMarked || i % 2 == 1)
            Game_FillRect(place, line.isMarked ? WithAlpha(Game_Colour(INK_ACCENT), MARK_OPACITY) : Game_Colour(INK_ROW));
        DrawCells(place, line.cells, Game_FontOfSize(line.isMarked ? FACE_BOLD : FACE_TEXT, type), Game_Colour(INK_TEXT));
    }
    return below;
}
