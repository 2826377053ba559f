// The look of menu items and boxes.
#include "intuition/intuition_base.h"
#include "intuition/look/draw.h"
#include "intuition/menu/menu_internal.h"
#include "intuition/window/clip.h"
#include "intuition/window/regions.h"
#include "picasso/draw/draw.h"
#include "picasso/text/text.h"

// --- One item

static void DrawMarks(const t_Menu* item, const T_RPOS& area, uint16_t flags, uint32_t colour)
{
    constexpr uint32_t QUALITY = 3;

    // Marks scale with the font and share the column left of the text. At a height of 16 the radio
    // dot is centred 8 pixels in with radius 15 / 3 = 5; the division is in whole numbers, so 15
    // gives 4.
    const int32_t d = GetActiveFontHeight();
    if (flags & MENU_CHECKED)
        DrawCheckMark(area.x, area.y + 2, d - 4, d - 4, colour);
    if (flags & MENU_RADIO)
        DrawFilledCircle(area.x + d / 2, area.y + d / 2, static_cast<float>((d - 1) / 3), colour, QUALITY);
    if (item->iconBank && item->icon >= 0)
        DrawIconResize(item->iconBank, item->icon, area.x + 2, area.y + 1, d - 2);
    if (item->menuType == MENU_SUBMENU)
        DrawSubMenuArrow(area.x + area.w - area.h / 2 - 2, area.y + 2, area.h - 4, colour);
}

static void DrawHotKeyLine(const t_Menu* item, int32_t x, int32_t y, uint32_t colour)
{
    if (item->hotKeyPosition < 0)
        return;
    // The line covers the bottom pixel row of the font's height, as wide as the hot key's
    // character.
    const int32_t start = x + item->underline;
    const int32_t width = GetActiveCharWidth(static_cast<uint8_t>(item->hotKey));
    DrawRectangle(start, y + GetActiveFontHeight() - 1, width, 1, colour);
}

void DrawMenuItem(t_Menu* item, const T_RPOS& area, bool highlighted, uint32_t colour)
{
    // A torn-off copy takes texts, icon and type from its source, but its hot key line from
    // itself.
    const t_Menu*  shown    = item->source ? item->source : item;
    const uint16_t flags    = ShownMenuFlags(item);
    const bool     disabled = (flags & MENU_DISABLED) != 0;
    if (disabled)
        colour = SchemeColour(COLOUR_MENU_TEXTDISABLED);

    UseMenuFont(item);
    const int32_t d = GetActiveFontHeight();
    // Leaves the column for the marks: with a font height of 16 the text starts 20 pixels in.
    const int32_t x = area.x + d + 4;
    SetConsoleColour(colour);
    SetConsoleXY(x, area.y);
    DisplayTextDisabled(TextOf(shown->text), disabled && !highlighted);

    const char* right = TextOf(shown->rightText);
    SetConsoleColour(colour);
    // The shortcut ends one font height before the right edge. In an item 200 wide, with height 16
    // and a shortcut of 40, it runs from 144 to 184.
    SetConsoleXY(area.x + area.w - d - GetStringWidth(right), area.y);
    DisplayTextDisabled(right, disabled && !highlighted);

    // The shadow lies one pixel right and down, and is drawn first so that the line itself covers
    // it.
    if (disabled && !highlighted)
        DrawHotKeyLine(item, x + 1, area.y + 1, SchemeColour(COLOUR_MENU_TEXTHI));
    DrawHotKeyLine(item, x, area.y, colour);
    // Has to come before the font is reset, because the marks are sized by the active font.
    DrawMarks(shown, area, flags, colour);
    UseMenuFont(nullptr);
}

void DrawMenuSeparator(const T_RPOS& area)
{
    const int32_t y = area.y + area.h / 2;
    DrawWorkLine(area.x + 2, y, area.x + area.w - 2, y, SchemeColour(COLOUR_EDGE_HI), SchemeColour(COLOUR_EDGE_LO));
}

// --- Boxes

static void DrawFrame(const T_RPOS& box)
{
    // The frame reaches 2 pixels beyond the box at the left, top and right, and 3 at the bottom.
    DrawFillBox(box.x - 2, box.y - 2, box.w + 4, box.h + 5, SchemeColour(COLOUR_SYSTEM_AREA));
}

static void DrawDragStrip(const T_MENU_BOX_HANDLER* box)
{
    const T_RPOS strip = GetDragStrip(box->root);
    if (strip.h == 0)
        return;
    int16_t x, y;
    GetMouseXY(&x, &y);
    // A dragged strip stays lit even when the pointer has run ahead of the box.
    const bool over = PointBoxColl(&strip, x, y) || (box->flags & MENU_BOX_DRAGGED);
    DrawFillBox(strip.x, strip.y, strip.w, strip.h, SchemeColour(over ? COLOUR_TITLE_ACTIVE : COLOUR_TITLE_INACTIVE));
}

static void DrawBoxItem(const t_Menu* menu, t_Menu* item)
{
    const T_RPOS& area = item->rect;
    // Tested first, so a separator gets neither a highlight nor a call of its own draw function.
    if (item->menuType == MENU_SEPARATOR)
    {
        DrawMenuSeparator(area);
        return;
    }
    const bool highlighted = item == menu->highlighted;
    if (highlighted)
        DrawRectangle(area.x, area.y, area.w, area.h, SchemeColour(COLOUR_MENU_HI));
    const uint32_t colour = SchemeColour(highlighted ? COLOUR_MENU_TEXTHI : COLOUR_MENU_TEXTLO);
    // The highlight's background is already there; an item's own function gets just the text
    // colour to match it.
    if (item->draw)
        item->draw(item, colour);
    else
        DrawMenuItem(item, area, highlighted, colour);
}

void DrawMenuBoxes(const T_MENU_BOX_HANDLER* box)
{
    // From the root downwards, so a sub-menu covers its parent where they overlap. An emptied menu
    // ends the loop.
    for (const t_Menu* menu = box->root; menu && !IsListEmpty(&menu->items); menu = menu->openChild)
    {
        if (menu == box->root)
            DrawDragStrip(box);
        DrawFrame(menu->box);
        for (t_Menu* item : menu->items)
            DrawBoxItem(menu, item);

        // One flush draws all texts after all shapes: without its own, a box would show the texts below it.
        FlushDrawBuffers(nullptr, nullptr, true);
    }
}
