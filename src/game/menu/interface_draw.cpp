/*
 * Puts text, filled areas and icon buttons on the screen in the game's own fonts and colours.
 * Paragraphs and labels are first split into lines; each line then looks for a font that fits, is
 * cut if it must be, and goes out through the console's Print. Drawing works on shared state, the
 * font base and the constant colour of textures, so the order of setting, drawing and setting back
 * matters. Filled areas are one white texture, tinted, and need the interface to be open.
 */
#include "game/menu/interface_draw.h"

#include <string>
#include <string_view>
#include <vector>

#include "exec/core/utf8.h"
#include "game/game_base.h"
#include "game/menu/menu_internal.h"
#include "picasso/draw/draw_texture.h"
#include "picasso/raster/colour.h"
#include "picasso/text/text.h"
#include "picasso/texture/bank.h"

// --- Text

void Game_UseText(T_FONT* font, uint32_t colour)
{
    // The font state is global and outlives the call. The top byte of the colour is its alpha:
    // 0x80FFFFFF gives a transparency of 128.
    _FontBase.activeFont = font;
    SetFontStyle(0);
    SetFontScale(1.0f);
    ClearFontBackground();
    SetConsoleColour(colour);
    SetFontTransparency(static_cast<uint8_t>(colour >> 24));
}

int32_t Game_TextWidth(const T_FONT* font, const char* text)
{
    // Measured at the scale at which Game_UseText prints, or the width would not match what is
    // drawn.
    const float ofDesktop = _FontBase.scale;
    SetFontScale(1.0f);
    const int32_t width = GetFontStringWidth(font, text);
    SetFontScale(ofDesktop);
    return width;
}

static T_FONT* FontThatFits(T_FONT* font, const char* text, int32_t width)
{
    constexpr uint32_t MOST_STEPS = 4;      // further down it would no longer belong with its neighbours
    // The font of the fourth step is handed back unmeasured, so the text may still be too wide:
    // CutToWidth has to follow.
    for (uint32_t step = 0; step < MOST_STEPS && Game_TextWidth(font, text) > width; ++step)
        if (T_FONT* smaller = SmallerFont(font))
            font = smaller;
    return font;
}

static std::string CutToWidth(const T_FONT* font, std::string text, int32_t width)
{
    constexpr size_t LONGEST = 512;         // bytes: wider than any screen
    if (text.size() <= LONGEST && Game_TextWidth(font, text.c_str()) <= width)
        return text;
    // At least one character goes before the first try, since the "…" needs room too. The limit
    // also keeps the position within an int16_t. When nothing fits, the "…" is left alone.
    do
        text.resize(static_cast<size_t>(Utf8PrevChar(text.c_str(), static_cast<int16_t>(std::min(text.size(), LONGEST)))));
    while (!text.empty() && Game_TextWidth(font, (text + "…").c_str()) > width);
    return text + "…";
}

static void PrintLine(const T_RPOS& box, int32_t y, const char* text, T_FONT* font, const T_TEXT_STYLE& style)
{
    constexpr float   SHADOW_OPACITY  = 0.7f;
    constexpr int32_t LINES_PER_SHIFT = 24;     // the shadow lies this part of a line's height aside

    // A text of 150 in a box 200 wide leaves 50: it moves by 25 when centred and by 50 at the
    // right.
    const int32_t spare = box.w - Game_TextWidth(font, text);
    const int32_t x     = box.x + (style.alignment == TEXT_AT_LEFT ? 0 : style.alignment == TEXT_AT_CENTRE ? spare / 2 : spare);
    if (style.shadow)
    {
        const int32_t shift = std::max(font->lineHeight / LINES_PER_SHIFT, 1);
        // The shadow goes first, to lie below the text. It has 0.7 of the text's alpha: 255
        // becomes 178.
        Game_UseText(font, WithAlpha(style.colour & COLOUR_BLACK, SHADOW_OPACITY));
        SetConsoleXY(x + shift, y + shift);
        Print("%s", text);
    }
    Game_UseText(font, style.colour);
    SetConsoleXY(x, y);
    Print("%s", text);

    // The desktop's windows take it for granted.
    SetFontTransparency(0xFF);
}

void Game_DrawText(const T_RPOS& box, const char* text, const T_TEXT_STYLE& style)
{
    if (!text || !*text)
        return;
    T_FONT* font = FontThatFits(style.font, text, box.w);
    // The line height is that of the font chosen, perhaps smaller than the style's: a line of 40
    // starts 10 down in a box of 60.
    PrintLine(box, box.y + (box.h - font->lineHeight) / 2, CutToWidth(font, text, box.w).c_str(), font, style);
}

void Game_DrawLabel(const T_RPOS& box, const std::string& label, const T_TEXT_STYLE& style)
{
    constexpr float STILL_SET_SMALLER = 1.25f;      // widths of the box

    // The first blank from the middle on, else the last one before it: "Big championship" breaks
    // after "Big".
    const size_t later = label.find(' ', label.size() / 2), blank = later != std::string::npos ? later : label.rfind(' ');
    // In a box 200 wide, a label of up to 250 stays on one line and is left to Game_DrawText to
    // shrink.
    if (blank == std::string::npos || Game_TextWidth(style.font, label.c_str()) <= box.w * STILL_SET_SMALLER)
        return Game_DrawText(box, label.c_str(), style);
    const T_TEXT_STYLE small = {Game_Font(FONT_CAPTION), style.colour};
    const int32_t      half  = box.h / 2;
    Game_DrawText(AreaAt(box.x, box.y, box.w, half), label.substr(0, blank).c_str(), small);
    Game_DrawText(AreaAt(box.x, box.y + half, box.w, half), label.substr(blank + 1).c_str(), small);
}

// A path has no blanks: it goes on behind one of its slashes. Nothing for any other word.
static std::string TakeEndOff(std::string* path, int32_t width, const T_FONT* font)
{
    // The search starts before the last character: behind a slash at the very end there is nothing
    // to take off.
    size_t slash = path->rfind('/', path->size() - 2);
    // If "abc/def/ghi" has room for "abc/" but not for "abc/def/", the slash moves from 7 to 3 and
    // "def/ghi" is handed back.
    while (slash != std::string::npos && slash > 0 && Game_TextWidth(font, path->substr(0, slash + 1).c_str()) > width)
        slash = path->rfind('/', slash - 1);
    if (slash == std::string::npos || slash == 0)
        return "";
    const std::string end = path->substr(slash + 1);
    path->resize(slash + 1);
    return end;
}

static std::vector<std::string> BreakIntoLines(std::string_view text, int32_t width, const T_FONT* font)
{
    // There is one line from the start, so even an empty text has the height of one.
    std::vector<std::string> lines(1);
    while (!text.empty())
    {
        const size_t      end = std::min(text.find_first_of(" \n"), text.size());
        const std::string word(text.substr(0, end));
        const std::string longer = lines.back().empty() ? word : lines.back() + " " + word;
        // An empty line takes a word of any width, so what is too wide for the loop below is a
        // single word.
        if (lines.back().empty() || Game_TextWidth(font, longer.c_str()) <= width)
            lines.back() = longer;
        else
            lines.push_back(word);
        while (Game_TextWidth(font, lines.back().c_str()) > width)
        {
            const std::string rest = TakeEndOff(&lines.back(), width, font);
            if (rest.empty())
                break;
            lines.push_back(rest);
        }
        if (end < text.size() && text[end] == '\n')
            lines.emplace_back();
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return lines;
}

int32_t Game_DrawParagraph(const T_RPOS& box, const char* text, const T_TEXT_STYLE& style)
{
    int32_t y = box.y;
    for (const std::string& line : BreakIntoLines(text, box.w, style.font))
    {
        Game_DrawText(AreaAt(box.x, y, box.w, style.font->lineHeight), line.c_str(), style);
        // The style's font sets the step even where a line was drawn smaller, so the sum agrees
        // with Game_ParagraphHeight.
        y += style.font->lineHeight;
    }
    return y - box.y;
}

int32_t Game_ParagraphHeight(int32_t width, const char* text, T_FONT* font)
{
    return static_cast<int32_t>(BreakIntoLines(text, width, font).size()) * font->lineHeight;
}

// --- Surfaces

void Game_FillRect(const T_RPOS& rect, uint32_t colour)
{
    T_TEXTURE* white = _GameBase.menu.white;
    if (!white)
        return;
    SetConstantColour(colour);
    DrawTextureRect(white, rect.x, rect.y, rect.w, rect.h);
    // Otherwise the tint would carry over to textures drawn later.
    SetConstantColour(COLOUR_WHITE);
}

static void DrawIconGadget(t_Window* window, t_gadget* gadget)
{
    const bool isDisabled = gadget->flags & GADGET_FLAGS_DISABLED;
    const bool isLit      = !isDisabled && ((gadget->flags & GADGET_FLAGS_PUSHED) || IsPointerOver(window, gadget));
    Game_FillRect(gadget->screen, Game_Colour(isLit ? INK_ACCENT : INK_ROW));
    // Without a picture in the bank there is nothing to activate, and the button is a plain
    // surface.
    if (gadget->iconBank && gadget->iconBank->textures.count != 0)
        Game_DrawImageWithin(SetBankActiveTexture(gadget->iconBank, gadget->icon), gadget->screen,
                             Game_Colour(isDisabled ? INK_DISABLED : INK_TEXT));
}

t_gadget* NewIconGadget(t_Window* window, T_TEXTURE_BANK* icons, int32_t x, int32_t y, int32_t width, int32_t height, uint32_t item,
                        uint16_t picture)
{
    const T_RPOS rect   = AreaAt(x, y, width, height);
    t_gadget*    gadget = NewGadget(NewGadgetHandler(window), "Icon",
                                    {.x = rect.x, .y = rect.y, .type = GADGET_TYPE_BUTTON, .base_height = rect.h, .base_width = rect.w,
                                     .icon = picture, .item_code = item, .flags = GADGET_FLAGS_NO_BORDER, .action = ACT_LMOUSE_UP,
                                     .icon_bank = icons});
    if (!gadget)
        return nullptr;
    ResizeGadget(gadget, width, height);
    SetGadgetFlag(gadget, GADGET_FLAGS_SOLID, false);
    gadget->display = DrawIconGadget;
    return gadget;
}
