// Windows and their gadgets.
#include <algorithm>
#include <utility>

#include "intuition/gadget/combo.h"
#include "intuition/gadget/string_gadget.h"
#include "intuition/intuition_base.h"
#include "intuition/session/session.h"
#include "intuition/window/clip.h"
#include "picasso/draw/draw.h"
#include "picasso/text/text.h"
#include "picasso/texture/bank.h"
#include "tools/walker/branches.h"

namespace
{
// Turns lists of windows and gadgets into branches of the tree, each entry carrying callbacks that
// describe it as text and draw it in a given area. AddWindows descends through child windows and
// hands each window's parts to AddHandlers, while AddGadgets descends through combos. The
// callbacks hold bare pointers and read the live object when they are called, not when the branch
// is made, so they rely on an entry never outliving its object. Drawing a gadget runs its own
// display function on the real record, whose place is changed for the length of that call.
constexpr const char* GADGET_TYPE_NAMES[] = {
    "", "Button", "Slider", "Vu-meter (16Bit)", "Vu-meter (32Bit)", "Check box", "Drop box", "Text", "List box", "Group", "String",
    "Radio button", "Flat colour", "Colour bar", "Colour box", "User", "Tree", "Texture", "Scroll bar", "Combo", "Graph", "3D Scene", "Tab",
    "Bitmap",
};

T_COLUMNS Describe(const t_Window* window)
{
    return {"Window Pos: " + AreaText(window->rect) + "\nNormal Pos: " + AreaText(window->savedRect) + "\n"
            + (window->state & (WINDOW_HIDDEN | WINDOW_COVERED) ? "Hidden\n" : "")
            + Formatted("Visible :%u InVisisble :%u\n", window->visible.count, window->solid.count)
            + Formatted("Number of children %d\n", window->childCount)};
}

// Shows where the window lies on the screen: its visible pieces filled and numbered, then its
// whole rectangle as an outline.
void WindowScreenMap(const t_Window* window, const T_RPOS& area)
{
    constexpr uint32_t outline = 0xFFFF00FF, pieceOutline = 0xFFFFFFFF;
    const int32_t      side = std::min(area.w, area.h);
    // Both axes are scaled to the same square, so the screen's proportions are not kept. With an
    // area of 200 by 150 the side is 150, and on a screen of 1600 by 1200 a window at 800,600 is
    // drawn 75,75 from the area's corner.
    const auto         mapped = [&](const T_RPOS& r)
    {
        return Area(area.x + r.x * side / ScreenMaxX, area.y + r.y * side / ScreenMaxY, r.w * side / ScreenMaxX, r.h * side / ScreenMaxY);
    };

    DrawRectangle(area.x, area.y, side, side, SchemeColour(COLOUR_WORK_AREA));
    DrawWorkBorder(area.x, area.y, side, side, SchemeColour(COLOUR_EDGE_HI), SchemeColour(COLOUR_EDGE_LO));
    SetConsoleColour(SchemeColour(COLOUR_TITLETEXT_ACTIVE));
    for (uint32_t i = 0; i < window->visible.count; ++i)
    {
        const T_RPOS piece = mapped(window->visible[i]);
        DrawRectangle(piece.x, piece.y, piece.w, piece.h, SchemeColour(COLOUR_TITLE_ACTIVE));
        DrawOutLineBox(piece.x, piece.y, piece.w, piece.h, pieceOutline);
        SetConsoleXY(piece.x + piece.w / 2, piece.y + (piece.h - GetActiveFontHeight()) / 2);
        // The number is the piece's index in the visible region, which tells pieces apart when
        // several touch.
        Print("%u", i);
    }
    // Drawn last, so that the pieces can't cover it; where it encloses no filled piece, the window
    // is hidden by something else or off the screen.
    const T_RPOS whole = mapped(window->rect);
    DrawOutLineBox(whole.x, whole.y, whole.w, whole.h, outline);
}

// The gadget must be one whose input function is ControlStringGadget, since its record is read as
// a T_STRING_GADGET.
std::string DescribeTextField(const t_gadget* gadget)
{
    const T_STRING_GADGET* field = StringOf(gadget);
    std::string            text = field->text ? field->text : "";
    // A secret text is shown as one asterisk a character. Bytes of the form 10xxxxxx continue a
    // UTF-8 character and aren't counted, so a two-byte letter gives one asterisk, not two.
    if (gadget->flags & GADGET_FLAGS_SECRET)
        text.assign(std::ranges::count_if(text, [](char byte) { return (byte & 0xC0) != 0x80; }), '*');
    return "Text : " + text + "\n"
         + Formatted("Mark %d - %d Mode %d\nDisplay Pos %d\nCursor Pos %d\nMax %d\n", field->anchor, field->end, field->flags,
                     field->firstVisible, field->cursor, field->maxCharacters);
}

T_COLUMNS Describe(const t_gadget* gadget)
{
    // The table is indexed by the type's number, so its order must follow the type constants; a
    // number past its end gives an empty name.
    const char*       type = gadget->gadgetType < std::size(GADGET_TYPE_NAMES) ? GADGET_TYPE_NAMES[gadget->gadgetType] : "";
    const std::string action = Formatted("Action\t0x%x\n", gadget->actionMask);
    std::string       text = "Position\t" + AreaText(gadget->rect) + "\nBase Pos\t" + AreaText(gadget->base) + "\nAbs Pos\t"
                     + AreaText(gadget->screen) + "\nSave Pos\t0,0,0,0\n" + Formatted("ItemCode\t0x%x\nType\t%s\n", gadget->itemCode, type)
                     + action + Formatted("Nb Collision\t%u\n", gadget->collision.count);
    if (gadget->hoverText.text)
        text += Formatted("Hover Text\t%s\n", gadget->hoverText.text);
    if (gadget->iconBank)
        text += Formatted("Bank\t%s\n", NameOrNone(gadget->iconBank));
    if (gadget->font)
        text += Formatted("Font\t%s\n", NameOrNone(gadget->font));
    text += Formatted("Tabs\t%u,%u\n", gadget->tab[0], gadget->tab[1]) + action;
    if (gadget->soundBank)
        text += Formatted("Sample\t%s\nSample 0 = %u\n", NameOrNone(gadget->soundBank), gadget->soundNumber);

    // A text editor has the same type, and another record.
    return {gadget->input == ControlStringGadget ? text + DescribeTextField(gadget) : text};
}

// Only of the kinds whose drawing neither runs their application's code nor lays out anything.
void DrawCopy(t_gadget* gadget, t_Window* window, const T_RPOS& area)
{
    constexpr uint16_t plainTypes[] = {GADGET_TYPE_BUTTON,      GADGET_TYPE_SLIDER,      GADGET_TYPE_CHECK_BOX,  GADGET_TYPE_DROP_BOX,
                                       GADGET_TYPE_TEXT,        GADGET_TYPE_GROUP,       GADGET_TYPE_STRING,     GADGET_TYPE_RADIOBUTTON,
                                       GADGET_TYPE_COLOUR_FLAT, GADGET_TYPE_COLOUR_BAR,  GADGET_TYPE_COLOUR_BOX, GADGET_TYPE_IMAGE_BUTTON};
    const bool isTextEditor = gadget->gadgetType == GADGET_TYPE_STRING && gadget->input != ControlStringGadget;
    if (!gadget->display || isTextEditor || !std::ranges::count(plainTypes, gadget->gadgetType))
        return;
    // The display function draws at the gadget's screen place, so that is moved to the area for
    // the call, with its size kept. It must be put back afterwards, or the real gadget would stay
    // displaced in its window.
    const T_RPOS place = std::exchange(gadget->screen, Area(area.x, area.y, gadget->screen.w, gadget->screen.h));
    _FontBase.activeFont = gadget->font ? gadget->font : _IntBase.prefs.gadgetFont;
    // The style bits lie inside the gadget's flags; the mask drops the unrelated flags above and
    // below them.
    SetFontStyle((gadget->flags >> GADGET_STYLE_SHIFT) & (FONT_BOLD | FONT_ITALIC));
    gadget->display(window, gadget);
    // The style is global state, and would otherwise carry over to the text drawn next.
    SetFontStyle(0);
    gadget->screen = place;
}
}

void AddGadgets(const cBranch& parent, const t_List& gadgets, t_Window* window)
{
    for (t_gadget* gadget : NamedNodesOf<t_gadget>(gadgets))
    {
        const cBranch branch = parent.AddNode(gadgets, gadget, IconIn(gadget->iconBank, gadget->icon),
                                              {.describe = [gadget] { return Describe(gadget); },
                                               .draw = [gadget, window](const T_RPOS& area) { DrawCopy(gadget, window, area); }});
        // A combo's contents are gadgets too and go beneath it, with the same window, because
        // their display functions need it as well.
        if (IsCombo(gadget))
            AddGadgets(branch, ComboOf(gadget)->contents, window);
    }
}

static void CloseAsItsUser(t_Window* window)
{
    // Session windows are left alone. Others get a terminate message instead of being freed here,
    // so the closing goes through the window's own message handling.
    if (!IsSessionWindow(window))
        SendWindowMessage(window, 0, ACT_TERMINATE, nullptr);
}

void AddWindows(cWalker& walker, const cBranch& parent, const t_List& windows)
{
    for (t_Window* window : NamedNodesOf<t_Window>(windows))
    {
        const cBranch branch = parent.AddNode(windows, window, IconIn(window->iconBank, window->icon),
                                              {.describe = [window] { return Describe(window); },
                                               .draw = [window](const T_RPOS& area) { WindowScreenMap(window, area); },
                                               .remove = [window] { CloseAsItsUser(window); }});
        // Only a window that has children gets this branch, which also ends the recursion; the one
        // for handlers is added even when empty.
        if (!IsListEmpty(&window->children))
            AddWindows(walker, branch.Add("Children", {}), window->children);
        AddHandlers(walker, branch.Add("Handlers", {WALKER_ICON_HANDLER}), window->parts);
    }
}
