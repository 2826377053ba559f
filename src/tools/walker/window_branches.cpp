// Windows and their gadgets.
#include <algorithm>
#include <utility>

#include "intuition/gadget/combo.h"
#include "intuition/gadget/string_gadget.h"
#include "intuition/intuition_base.h"
#include "intuition/window/clip.h"
#include "picasso/draw/draw.h"
#include "picasso/text/text.h"
#include "picasso/texture/bank.h"
#include "tools/walker/branches.h"

namespace
{
constexpr const char* GADGET_TYPE_NAMES[] = {
    "", "Button", "Slider", "Vu-meter (16Bit)", "Vu-meter (32Bit)", "Check box", "Drop box", "Text", "List box", "Group", "String", "Radio button",
    "Flat colour", "Colour bar", "Colour box", "User", "Tree", "Texture", "Scroll bar", "Combo", "Graph", "3D Scene", "Tab", "Bitmap",
};

T_COLUMNS Describe(const t_Window* window)
{
    return {Formatted("Window Pos: %s\nNormal Pos: %s\n%sVisible :%u Invisible :%u\nNumber of children %d\n", AreaText(window->rect).c_str(),
                      AreaText(window->savedRect).c_str(), window->state & (WINDOW_HIDDEN | WINDOW_COVERED) ? "Hidden\n" : "",
                      window->visible.count, window->solid.count, window->childCount)};
}

void WindowScreenMap(const t_Window* window, const T_RPOS& area)
{
    constexpr uint32_t outline = 0xFFFF00FF, pieceOutline = 0xFFFFFFFF;
    const int32_t      side = std::min(area.w, area.h);
    const auto         mapped = [&](const T_RPOS& r)
    {
        return Area(area.x + r.x * side / ScreenMaxX, area.y + r.y * side / ScreenMaxY, r.w * side / ScreenMaxX, r.h * side / ScreenMaxY);
    };

    DrawRectangle(area.x, area.y, side, side, SchemeColour(COLOUR_WORK_AREA));
    DrawWorkBorder(area.x, area.y, side, side, SchemeColour(COLOUR_EDGE_HI), SchemeColour(COLOUR_EDGE_LO));
    SetConsoleColour(SchemeColour(COLOUR_TITLETEXT_ACTIVE));
    for (uint32_t i = 0; i < window->visible.count; ++i)
    {
        const T_RPOS piece = mapped(EntriesOf<T_RPOS>(window->visible)[i]);
        DrawRectangle(piece.x, piece.y, piece.w, piece.h, SchemeColour(COLOUR_TITLE_ACTIVE));
        DrawOutLineBox(piece.x, piece.y, piece.w, piece.h, pieceOutline);
        SetConsoleXY(piece.x + piece.w / 2, piece.y + (piece.h - GetActiveFontHeight()) / 2);
        Print("%u", i);
    }
    const T_RPOS whole = mapped(window->rect);
    DrawOutLineBox(whole.x, whole.y, whole.w, whole.h, outline);
}

std::string DescribeTextField(const t_gadget* gadget)
{
    const T_STRING_GADGET* field = StringOf(gadget);
    std::string            text = field->text ? field->text : "";
    if (gadget->flags & GADGET_FLAGS_SECRET)
        text.assign(std::ranges::count_if(text, [](char byte) { return (byte & 0xC0) != 0x80; }), '*');
    return Formatted("Text : %s\nMark %d - %d Mode %d\nDisplay Pos %d\nCursor Pos %d\nMax %d\n", text.c_str(), field->anchor, field->end, field->flags,
                     field->firstVisible, field->cursor, field->maxCharacters);
}

T_COLUMNS Describe(const t_gadget* gadget)
{
    std::string text = Formatted("Position\t%s\nBase Pos\t%s\nAbs Pos\t%s\nItemCode\t0x%x\nType\t%s\nAction\t0x%x\nNb Collision\t%u\n",
                                 AreaText(gadget->rect).c_str(), AreaText(gadget->base).c_str(), AreaText(gadget->screen).c_str(), gadget->itemCode,
                                 gadget->gadgetType < std::size(GADGET_TYPE_NAMES) ? GADGET_TYPE_NAMES[gadget->gadgetType] : "",
                                 gadget->actionMask, gadget->collision.count);
    if (gadget->hoverText.text)
        text += Formatted("Hover Text\t%s\n", gadget->hoverText.text);
    if (gadget->iconBank)
        text += Formatted("Bank\t%s\n", NameOrNone(gadget->iconBank));
    text += Formatted("Font\t%s\nTabs\t%u,%u\n", NameOrNone(gadget->font), gadget->tab[0], gadget->tab[1]);
    if (gadget->soundBank)
        text += Formatted("Sample\t%s %u\n", NameOrNone(gadget->soundBank), gadget->soundNumber);

    // A text editor has the same type, and another record.
    return {gadget->input == ControlStringGadget ? text + DescribeTextField(gadget) : text};
}

// Only of the kinds whose drawing neither runs their application's code nor lays out anything.
void DrawCopy(t_gadget* gadget, t_Window* window, const T_RPOS& area)
{
    constexpr uint16_t plainTypes[] = {GADGET_TYPE_BUTTON, GADGET_TYPE_SLIDER, GADGET_TYPE_CHECK_BOX, GADGET_TYPE_TEXT, GADGET_TYPE_GROUP,
                                       GADGET_TYPE_RADIOBUTTON, GADGET_TYPE_COLOUR_FLAT, GADGET_TYPE_COLOUR_BAR, GADGET_TYPE_IMAGE_BUTTON};
    if (!gadget->display || !std::ranges::count(plainTypes, gadget->gadgetType))
        return;
    const T_RPOS place = std::exchange(gadget->screen, Area(area.x, area.y, gadget->screen.w, gadget->screen.h));
    _FontBase.activeFont = gadget->font ? gadget->font : _IntBase.prefs.gadgetFont;
    SetFontStyle((gadget->flags >> GADGET_STYLE_SHIFT) & (FONT_BOLD | FONT_ITALIC));
    gadget->display(window, gadget);
    SetFontStyle(0);
    gadget->screen = place;
}
}

void AddGadgets(const cBranch& parent, const t_List& gadgets, t_Window* window)
{
    for (t_gadget* gadget : NamedNodesOf<t_gadget>(gadgets))
    {
        const T_ENTRY_ICON icon = gadget->iconBank ? T_ENTRY_ICON{gadget->icon, gadget->iconBank} : T_ENTRY_ICON{};
        const cBranch      branch = parent.AddNode(gadgets, gadget, icon, {.describe = [gadget] { return Describe(gadget); },
                                                                          .draw = [=](const T_RPOS& area) { DrawCopy(gadget, window, area); }});
        if (IsCombo(gadget))
            AddGadgets(branch, ComboOf(gadget)->contents, window);
    }
}

void AddWindows(cWalker& walker, const cBranch& parent, const t_List& windows)
{
    for (t_Window* window : NamedNodesOf<t_Window>(windows))
    {
        const bool    hasIcon = window->iconBank && window->icon >= 0;
        const cBranch branch = parent.AddNode(windows, window, hasIcon ? T_ENTRY_ICON{static_cast<uint16_t>(window->icon), window->iconBank} : T_ENTRY_ICON{},
            {.describe = [window] { return Describe(window); },
             .draw = [window](const T_RPOS& area) { WindowScreenMap(window, area); },
             .remove = [window] { SendWindowMessage(window, 0, ACT_TERMINATE, nullptr); }});
        if (!IsListEmpty(&window->children))
            AddWindows(walker, branch.Add("Children", {}), window->children);
        AddHandlers(walker, branch.Add("Handlers", {WALKER_ICON_HANDLER}), window->parts);
    }
}
