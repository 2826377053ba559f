// The tree gadget: creation and look.
#include "intuition/gadget/tree.h"

#include <algorithm>

#include "intuition/gadget/gadget_type.h"
#include "intuition/gadget/line_view.h"
#include "intuition/gadget/scroll_bar.h"
#include "intuition/gadget/tree_internal.h"
#include "intuition/intuition_base.h"
#include "intuition/look/draw.h"
#include "intuition/window/clip.h"
#include "picasso/draw/draw.h"
#include "picasso/text/font.h"
#include "picasso/text/text.h"

// These offsets count from where an entry's level begins, not from the edge of the gadget.
constexpr int32_t LINE_X    = TREE_BOX_X + TREE_BOX_SIZE / 2;      // connector lines run through the boxes
constexpr int32_t STUB_END  = 28;
constexpr int32_t ICON_X    = 30;
constexpr int32_t ICON_SIZE = 12;
constexpr int32_t TEXT_X    = 44;
constexpr int32_t MARGIN    = 4;        // behind a text

int32_t TreeLineHeight(const t_gadget* gadget)
{
    constexpr int32_t SPACING = 4;
    return GetFontHeight(gadget->font) + SPACING;
}

static uint16_t StyleOf(const T_TREE_ENTRY* entry)
{
    return static_cast<uint16_t>((entry->flags & TREE_BOLD ? FONT_BOLD : 0) | (entry->flags & TREE_ITALICS ? FONT_ITALIC : 0));
}

static int32_t DepthOf(const t_Tree* tree, const T_TREE_ENTRY* entry)
{
    int32_t depth = 0;
    // Counts the parents, so an entry at the top has depth 0.
    while ((entry = ParentOf(tree, entry)))
        ++depth;
    return depth;
}

static int32_t MeasureTree(const t_Tree* tree)
{
    int32_t widest = 0;
    for (T_TREE_ENTRY* entry = FirstOf(tree->root); entry; entry = NextTreeLine(tree, entry))
    {
        // The style must be set before measuring, since it can change the width of the text.
        SetFontStyle(StyleOf(entry));
        // An entry at the top with a name 60 pixels wide needs 0 + 44 + 60 + 4 = 108 pixels.
        widest = std::max(widest, DepthOf(tree, entry) * TREE_INDENT + TEXT_X + GetStringWidth(entry->name) + MARGIN);
    }
    SetFontStyle(0);
    return widest;
}

static void TakeOverChanges(t_Tree* tree)
{
    const int32_t count = CountTreeLines(tree);
    // Measuring visits every line, so it is done only when the count differs, a recount is asked
    // for or there is no width yet. A change that keeps the count, such as a longer name, needs
    // TREE_RECOUNT to be noticed.
    if (count != tree->count || (tree->flags & TREE_RECOUNT) || tree->widest == 0)
        tree->widest = static_cast<uint16_t>(std::min(MeasureTree(tree), INT16_MAX));
    tree->count = count;
    tree->flags &= static_cast<uint16_t>(~TREE_RECOUNT);
}

// --- One line; x is where its level begins

// A vertical line for each level above that goes on below this entry.
static void DrawConnectors(const t_Tree* tree, const T_TREE_ENTRY* entry, int32_t x, const T_RPOS& line)
{
    const uint32_t colour  = SchemeColour(COLOUR_EDGE_LO);
    const int32_t  middle  = line.y + line.h / 2;
    const bool     isFirst = entry == FirstOf(tree->root);
    // The very first entry has nothing above it, so its line starts in the middle; the last one
    // among its siblings has nothing below, so its line ends there.
    DrawLine(x + LINE_X, isFirst ? middle : line.y, x + LINE_X, NextOf(entry) ? line.y + line.h : middle, colour);
    DrawLine(x + LINE_X, middle, x + STUB_END, middle, colour);
    for (entry = ParentOf(tree, entry); entry; entry = ParentOf(tree, entry))
    {
        // Goes one level left for each parent, whether or not a line is drawn there, to stay in
        // step with the depth.
        x -= TREE_INDENT;
        if (NextOf(entry))
            DrawLine(x + LINE_X, line.y, x + LINE_X, line.y + line.h, colour);
    }
}

static void DrawBranchBox(const T_TREE_ENTRY* entry, int32_t x, const T_RPOS& line)
{
    constexpr uint32_t SIGN_COLOUR = 0xFE000000;        // not opaque: it must lie above the box

    const int32_t y = line.y + (line.h - TREE_BOX_SIZE) / 2;
    // Entries without children get no box, and the connector runs on through its place.
    if (IsListEmpty(&entry->children))
        return;
    if (entry->flags & TREE_OPEN)
        DrawMinus(x + TREE_BOX_X, y, TREE_BOX_SIZE, TREE_BOX_SIZE, SIGN_COLOUR, true);
    else
        DrawPlus(x + TREE_BOX_X, y, TREE_BOX_SIZE, TREE_BOX_SIZE, SIGN_COLOUR, true);
}

static void DrawTreeText(const t_gadget* gadget, const T_TREE_ENTRY* entry, int32_t x, const T_RPOS& line)
{
    const bool selected = (entry->flags & TREE_SELECTED) != 0;
    SetFontStyle(StyleOf(entry));
    // The bar reaches from the icon to the right edge of the line, however deep the entry lies or
    // however far the view is scrolled.
    if (selected)
        DrawRectangle(x + ICON_X, line.y, line.x + line.w - x - ICON_X, line.h, SchemeColour(COLOUR_MENU_HI));
    SetConsoleXY(x + TEXT_X, line.y + (line.h - GetActiveFontHeight()) / 2);
    SetConsoleColour(SchemeColour(selected ? COLOUR_MENU_TEXTHI : COLOUR_WORK_TEXT));
    DisplayTextDisabled(entry->name, gadget->flags & GADGET_FLAGS_DISABLED);
    // The style belongs to the active font, not to this line, and would otherwise carry over to
    // later text.
    SetFontStyle(0);
}

static void DrawTreeLine(const t_gadget* gadget, const T_TREE_ENTRY* entry, int32_t x, const T_RPOS& line)
{
    const t_Tree* tree = TreeOf(gadget);
    // Comes in as the left edge of the whole tree and is moved to the entry's own level, which the
    // parts below expect.
    x += DepthOf(tree, entry) * TREE_INDENT;
    DrawConnectors(tree, entry, x, line);
    DrawBranchBox(entry, x, line);
    DrawIconResize(entry->iconBank, entry->icon, x + ICON_X, line.y + (line.h - ICON_SIZE) / 2, ICON_SIZE);
    DrawTreeText(gadget, entry, x, line);
}

static void DisplayTree(t_Window* window, t_gadget* gadget)
{
    t_Tree*       tree       = TreeOf(gadget);
    const T_RPOS& r          = gadget->screen;
    const int32_t lineHeight = TreeLineHeight(gadget);
    // Must come before the scroll bars are shown, as they are given the count and the width that
    // it updates.
    TakeOverChanges(tree);
    DrawFillBox(r.x, r.y, r.w, r.h, SchemeColour(COLOUR_WORK_AREA));
    // The top line is passed by address, so it is read for drawing only after this call.
    const T_LINE_VIEW view = ShowLineBars(window, gadget, &tree->vertical, &tree->horizontal, lineHeight, tree->count, tree->widest,
                                          &tree->top);
    tree->visibleLines     = static_cast<uint16_t>(view.lines);

    // The last line may be cut off and a scrolled line may begin left of the area; clipping keeps
    // both inside it.
    ClipInsideWindowRect(&view.area);
    // Scrolling right moves the content left: at position 30 each line begins 30 pixels before the
    // area.
    const int32_t x     = view.area.x - ScrollBarOf(&tree->horizontal)->position;
    T_RPOS        place = AreaAt(view.area.x, view.area.y, view.area.w, lineHeight);
    // A line is drawn if its upper edge is inside. In an area 100 high with lines of 16, the
    // seventh begins at 96 and is still drawn in part.
    for (T_TREE_ENTRY* entry = TreeLineAt(tree, tree->top); entry && place.y < view.area.y + view.area.h; entry = NextTreeLine(tree, entry))
    {
        DrawTreeLine(gadget, entry, x, place);
        place.y += place.h;
    }
}

// --- Creation

static void FollowBars(t_Window*, t_gadget* gadget)
{
    t_Tree* tree = TreeOf(gadget);
    // Both bars call this, but only the vertical position is kept in the tree; the horizontal one
    // is read from its bar on each display.
    tree->top    = ScrollBarOf(&tree->vertical)->position;
}

static void FreeTree(t_Window* window, t_gadget* gadget)
{
    t_Tree* tree = TreeOf(gadget);
    // The list and both bars lie inside the type data, so that goes last.
    EmptyList(&tree->root, 0);
    FreeOwnScrollBar(window, &tree->vertical);
    FreeOwnScrollBar(window, &tree->horizontal);
    FreeTypeData(window, gadget);
}

t_Node* InitTree(t_gadget* gadget, const T_GADGETOBJECTINIT* init)
{
    t_Tree* tree = NewTypeData<t_Tree>(gadget);
    // The type data comes first because the bars are part of it; the checks stop at the first
    // failure, before any function of the tree is installed.
    if (!tree || !InitOwnScrollBar(&tree->vertical, gadget, GADGET_FLAGS_VERTICAL, FollowBars)
        || !InitOwnScrollBar(&tree->horizontal, gadget, GADGET_FLAGS_HORIZONTAL, FollowBars))
        return nullptr;
    InitList(&tree->root, "Tree contents", RemoveTreeContents, 0);
    tree->name                           = gadget->name;
    tree->current                        = init->init_val;
    // An estimate that holds until the first display puts in the real number. It is at least 1,
    // even if the gadget is lower than a line.
    tree->visibleLines                   = static_cast<uint16_t>(std::max(gadget->rect.h / TreeLineHeight(gadget), 1));
    // One step sideways moves the view by one level of the tree.
    ScrollBarOf(&tree->horizontal)->step = TREE_INDENT;

    gadget->display = DisplayTree;
    gadget->input   = ControlTree;
    gadget->free    = FreeTree;
    SetGadgetFlag(gadget, GADGET_FLAGS_SOLID, true);
    SetGadgetActionMask(gadget, init, ACT_LMOUSE_UP | ACT_LMOUSE_DBL);
    return nullptr;
}
