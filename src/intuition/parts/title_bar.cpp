/*
 * Keeps a window's title bar as one of its parts, from creation through layout, hover texts and
 * context menu to its end. Creation registers a rebuild step that takes the bar's height off the
 * window's area; layout then finds the visible pieces and places the buttons from the right. Hit
 * tests and drawing use the placed bits, rectangles and left limit stored there, so they describe
 * the last layout until another runs. The menu is filled anew at each opening, and a chosen entry
 * is traced back to its object by pointer.
 */
#include "intuition/parts/title_bar.h"

#include <algorithm>

#include "exec/resource/resource.h"
#include "intuition/intuition_base.h"
#include "intuition/parts/title_bar_internal.h"
#include "intuition/window/hover.h"
#include "intuition/window/regions.h"
#include "intuition/window/release.h"
#include "intuition/window/window_pass.h"
#include "picasso/text/text.h"
#include "picasso/texture/texture.h"

constexpr const char* TITLE_BAR_NAME = "titlebar";

T_TITLEBAR_HANDLER* FindTitleBar(t_Window* window)
{
    return static_cast<T_TITLEBAR_HANDLER*>(FindNode(window->parts.head, TITLE_BAR_NAME));
}

bool IsMaximisedChild(const t_Window* window)
{
    return window->parent && (window->state & WINDOW_MAXIMISED);
}

// --- Place

static void RebuildTitleBar(t_Window* window, t_Handler* part, T_RPOS* rect)
{
    const T_TITLEBAR_HANDLER* bar = static_cast<T_TITLEBAR_HANDLER*>(part);
    // A hidden bar or a maximised child takes no height, so the area passes through unchanged;
    // otherwise a bar of 20 turns y 4, h 300 into y 24, h 280.
    if ((bar->flags & TITLE_HIDDEN) || IsMaximisedChild(window))
        return;
    rect->y += bar->height;
    rect->h -= bar->height;
}

T_RPOS GetTitleRect(const t_Window* window, const T_TITLEBAR_HANDLER* bar)
{
    const int32_t border = window->borderWidth;
    return {static_cast<int16_t>(window->rect.x + border), static_cast<int16_t>(window->rect.y + border),
            static_cast<int16_t>(window->rect.w - 2 * border), static_cast<int16_t>(bar->height)};
}

// Walks the list from the right edge leftwards, so the first shown object is rightmost. With
// window x 100, width 300, border 4 and height 20, the first two buttons start at 376 and 356, and
// with no third one buttonsLeft ends at 356.
static void PlaceButtons(const t_Window* window, T_TITLEBAR_HANDLER* bar)
{
    const int16_t size = static_cast<int16_t>(bar->height);
    int32_t       x    = window->rect.x + window->rect.w - window->borderWidth;
    for (t_TitleBar_Object* object : bar->objects)
    {
        // Cleared before the tests, so an object whose flags have gone since the last layout stops
        // being drawn and hit.
        object->state &= ~uint32_t{TITLE_OBJECT_PLACED};
        if (!object->draw || (*object->flagWord & object->mask) != object->mask)
            continue;
        x -= size;
        object->rect = {static_cast<int16_t>(x), static_cast<int16_t>(window->rect.y + window->borderWidth + 1), size, size};
        // A button outside the visible pieces still keeps its slot, so the others don't move when
        // the bar is partly covered.
        if (RectangleMeetsRegions(&object->rect, &bar->visible))
            object->state |= TITLE_OBJECT_PLACED;
    }
    bar->buttonsLeft = static_cast<int16_t>(x);
}

static void LayoutTitleBar(T_TITLEBAR_HANDLER* bar)
{
    const t_Window* window = WindowOf(bar);
    const T_RPOS    rect   = GetTitleRect(window, bar);
    GetVisiblePieces(window, &rect, &bar->visible);
    // Cleared and then derived anew, since the bar may have come back into view. No visible piece,
    // a hidden bar and a maximised child all count as covered.
    bar->flags &= static_cast<uint16_t>(~TITLE_COVERED);
    if (bar->visible.count == 0 || (bar->flags & TITLE_HIDDEN) || IsMaximisedChild(window))
        bar->flags |= TITLE_COVERED;
    PlaceButtons(window, bar);
}

static void SetTitleHidden(t_Window* window, bool hidden)
{
    T_TITLEBAR_HANDLER* bar = FindTitleBar(window);
    if (!bar)
        return;
    bar->flags = static_cast<uint16_t>((bar->flags & ~TITLE_HIDDEN) | (hidden ? TITLE_HIDDEN : 0));
    // The flag is changed first, so that a rebuild step run by this recalculation sees the new
    // value.
    RecalcUserSize(window);
}

void HideTitleBar(t_Window* window)
{
    SetTitleHidden(window, true);
}

void UnHideTitleBar(t_Window* window)
{
    SetTitleHidden(window, false);
}

static void FitToFont(T_TITLEBAR_HANDLER* bar)
{
    constexpr uint16_t MARGIN = 4;

    const uint16_t font   = GetFontHeight(_IntBase.prefs.titleFont);
    const uint16_t chosen = _IntBase.prefs.titleBarHeight;
    // A chosen height that the font fits in is kept; otherwise the font decides, with a margin.
    // For a font of 16, a chosen 18 stays 18, while 12 gives 16 + 4 = 20.
    bar->height           = chosen >= font ? chosen : static_cast<uint16_t>(font + MARGIN);
    RecalcUserSize(WindowOf(bar));
}

// --- Hover

void SetTitleBarHoverTitle(t_Window* window, const char* text)
{
    // Only the pointer is kept, so the text must stay valid as long as it is set here; null turns
    // the title's hover text off.
    if (T_TITLEBAR_HANDLER* bar = FindTitleBar(window))
        bar->hoverTitle = text;
}

const char* GetTitleBarHoverTitle(t_Window* window)
{
    const T_TITLEBAR_HANDLER* bar = FindTitleBar(window);
    return bar ? bar->hoverTitle : nullptr;
}

static uint32_t HoverTitleBar(const T_TITLEBAR_HANDLER* bar, const T_MOUSE_MSG* message)
{
    constexpr uint32_t BUTTON_TIME = 1500;
    constexpr uint32_t TITLE_TIME  = 2000;
    constexpr int16_t  BELOW       = 24;

    const T_RPOS rect = GetTitleRect(WindowOf(bar), bar);
    if ((bar->flags & TITLE_COVERED) || !PointBoxColl(&rect, message->x, message->y))
        return 0;
    const int16_t y = static_cast<int16_t>(message->y + BELOW);
    for (const t_TitleBar_Object* object : bar->objects)
    {
        if (!(object->state & TITLE_OBJECT_PLACED) || !PointBoxColl(&object->rect, message->x, message->y))
            continue;
        ShowHoverText({.text = object->title, .time = BUTTON_TIME, .x = message->x, .y = y});
        return 1;
    }
    if (!bar->hoverTitle || message->x >= bar->buttonsLeft)
        return 0;
    ShowHoverText({.text = bar->hoverTitle, .time = TITLE_TIME, .x = message->x, .y = y});
    return 1;
}

// --- Context menu

static uint32_t ChooseTitleEntry(t_Window* window, uint32_t, uint32_t, void* entry)
{
    // The window may have closed while the menu was open, so it is tested before its parts are
    // searched.
    T_TITLEBAR_HANDLER* bar = IsWindowOpen(window) ? FindTitleBar(window) : nullptr;
    if (!bar)
        return 1;
    for (t_TitleBar_Object* object : bar->objects)
    {
        if (object->entry != entry)
            continue;
        object->click(window, object, TITLE_CLICKED);
        // Stops at once, because the click may close the window and release the list being walked.
        break;
    }
    return 1;
}

void OpenTitleContextMenu(t_Window* window, int16_t x, int16_t y)
{
    T_TITLEBAR_HANDLER* bar = FindTitleBar(window);
    if (!bar)
        return;
    // The old entries go first and each object is then asked for a new one, so texts, check marks
    // and disabled bits match the window's present state.
    EmptyList(&bar->context.items, 0);
    // Runs from tail to head, the reverse of the button order: the standard set gives back, in
    // front, hide, maximise, close.
    for (t_Node* node = bar->objects.tailPred; node->pred; node = node->pred)
    {
        t_TitleBar_Object* object = static_cast<t_TitleBar_Object*>(node);
        // Cleared before the click, so that an object adding nothing doesn't keep a pointer to an
        // entry just emptied from the menu.
        object->entry             = nullptr;
        if (object->click)
            object->click(window, object, TITLE_ADD_ENTRY);
    }
    int16_t boxX, boxY;
    GetNewMenuBoxPos(&bar->context, &boxX, &boxY, x, y);
    OpenMenuBox({.root = &bar->context, .window = window, .callback = ChooseTitleEntry, .x = boxX, .y = boxY});
}

// --- The part

static void KillTitleBar(T_TITLEBAR_HANDLER* bar)
{
    EmptyList(&bar->context.items, 0);
    EmptyList(&bar->objects, 0);
    SubTable(&bar->visible);
    if (bar->texture)
        RemoveResource(bar->texture);
    RemoveWindowRebuild(bar->rebuild);
}

static uintptr_t QueryTitleBar(T_TITLEBAR_HANDLER* bar, uintptr_t question)
{
    switch (question)
    {
    case TITLE_QUERY_HEIGHT:   return bar->height;
    case TITLE_QUERY_MENU:     return reinterpret_cast<uintptr_t>(&bar->context);
    case TITLE_QUERY_CALLBACK: return reinterpret_cast<uintptr_t>(ChooseTitleEntry);
    default:                   return 0;
    }
}

static uintptr_t TitleBarCommand(t_Handler* part, uint32_t command, T_HANDLER_ARGS* args)
{
    T_TITLEBAR_HANDLER* bar     = static_cast<T_TITLEBAR_HANDLER*>(part);
    // One argument word serves several commands. Both casts are made up front, but a pointer is
    // followed only under a command that carries it; for HANDLER_QUERY the word is the question's
    // number.
    const T_MOUSE_MSG*  message = reinterpret_cast<const T_MOUSE_MSG*>(args->value);
    const T_POINT*      place   = reinterpret_cast<const T_POINT*>(args->value);
    switch (command)
    {
    case HANDLER_KILL:          KillTitleBar(bar); return 0;
    case HANDLER_QUERY:         return QueryTitleBar(bar, args->value);
    case HANDLER_SET:           OpenTitleContextMenu(WindowOf(bar), place->x, place->y); return 0;
    case COMMAND_MOUSE:         return TitleBarMouse(bar, message);
    case COMMAND_LOOSE_CONTEXT: EndTitleBarDrag(bar); return 0;
    case COMMAND_LAYOUT:        LayoutTitleBar(bar); return 0;
    case COMMAND_HOVER:         return HoverTitleBar(bar, message);
    case COMMAND_FONTS_CHANGED: FitToFont(bar); return 0;
    default:                    return 0;
    }
}

T_TITLEBAR_HANDLER* NewTitleBarHandler(t_Window* window)
{
    constexpr int16_t PRIORITY = 10;

    T_TITLEBAR_HANDLER* bar = static_cast<T_TITLEBAR_HANDLER*>(
        NewHandler(&window->parts, TitleBarCommand, DrawTitleBar, TITLE_BAR_NAME, PRIORITY, sizeof(T_TITLEBAR_HANDLER), window));
    if (!bar)
        return nullptr;
    InitContextMenu(&bar->context, "Title Context");
    bar->context.flags |= MENU_NO_DRAG;
    InitList(&bar->objects, "Objects", ReleaseNode, 0);
    InitTable(&bar->visible, sizeof(T_RPOS));
    bar->height       = std::max(GetFontHeight(_IntBase.prefs.titleFont), _IntBase.prefs.titleBarHeight);
    bar->activeColour = SchemeColour(COLOUR_TITLE_ACTIVE);
    bar->rebuild      = NewWindowRebuild(window, bar, REBUILD_TITLE, RebuildTitleBar);
    AddStandardTitleObjects(window, bar);
    return bar;
}
