/*
 * Shows a strip of column headers at the top of a window's user area and turns mouse input on it
 * into width changes or clicks. Columns live in a list owned by the handler, where a null name
 * marks an entry that is free for reuse and is skipped in drawing and hit testing. A press stores
 * the column in held and installs one of two held callbacks, for resizing at an edge or for
 * tracking a click elsewhere. Width changes are passed to the owner through the layout callback,
 * and a completed click becomes a window message.
 */
#include "intuition/parts/divider.h"

#include <algorithm>

#include "intuition/intuition_base.h"
#include "intuition/look/draw.h"
#include "intuition/window/clip.h"
#include "intuition/window/release.h"
#include "intuition/window/window_pass.h"
#include "picasso/draw/draw.h"
#include "picasso/text/text.h"

constexpr int32_t GRIP = 4;     // pixels on each side of a column's edge

// --- Columns

static T_DIVIDER_COLUMN* TakeColumn(T_DIVIDER_HANDLER* divider)
{
    // A free entry is used again before the list grows, so a new column may appear in the middle
    // of the list, not at its end.
    for (T_DIVIDER_COLUMN* column : divider->columns)
        if (!column->name)
            return column;
    return NewTailOf<T_DIVIDER_COLUMN>(&divider->columns, nullptr);
}

// The column is made by way of DividerCommand: HANDLER_CREATE picks the entry through TakeColumn
// and HANDLER_INIT copies the item code and width from init.
T_DIVIDER_COLUMN* NewDividerColumn(T_DIVIDER_HANDLER* divider, const char* title, const T_DIVIDER_INIT& init)
{
    return static_cast<T_DIVIDER_COLUMN*>(CreateObject(divider, title, &init));
}

// The index counts list entries, free columns included. An empty list gives 0.
int16_t GetDividerWidth(T_DIVIDER_HANDLER* divider, uint32_t index)
{
    if (IsListEmpty(&divider->columns))
        return 0;
    return static_cast<T_DIVIDER_COLUMN*>(StepListEntries(&divider->columns, index))->width;
}

// Writes one width for each list entry, free columns included, so the table must be at least as
// long as the list.
void WriteDividerPosToTable(const T_DIVIDER_HANDLER* divider, int16_t* widths)
{
    for (const T_DIVIDER_COLUMN* column : divider->columns)
        *widths++ = column->width;
}

// Passes on the widths in a local table, which the callback may read only until it returns. With
// no callback or with more than 64 entries nothing is reported.
static void TellLayout(T_DIVIDER_HANDLER* divider)
{
    constexpr uint32_t MAX_COLUMNS = 64;

    int16_t widths[MAX_COLUMNS];
    if (!divider->layout || CountListEntries(&divider->columns) > MAX_COLUMNS)
        return;
    WriteDividerPosToTable(divider, widths);
    divider->layout(WindowOf(divider), widths);
}

// The table needs a width for each list entry, including free ones, and the values are taken
// without applying MIN_COLUMN_WIDTH. The layout callback is called from here, so calling this from
// that callback would recurse.
void SetDividerSizeFromTable(T_DIVIDER_HANDLER* divider, const int16_t* widths)
{
    for (T_DIVIDER_COLUMN* column : divider->columns)
        column->width = *widths++;
    TellLayout(divider);
}

// Only the names are cleared. The entries stay in the list, keep their widths and are handed out
// again by TakeColumn.
void EmptyDividerHandler(T_DIVIDER_HANDLER* divider)
{
    for (T_DIVIDER_COLUMN* column : divider->columns)
        column->name = nullptr;
}

void SetDividerVisible(T_DIVIDER_HANDLER* divider, bool visible)
{
    divider->visible = visible;
    RecalcUserSize(WindowOf(divider));
}

// --- Place and look

static void RebuildDivider(t_Window*, t_Handler* part, T_RPOS* rect)
{
    // A visible divider takes its strip off the top: with height 20, a user area at y 30 and 200
    // high becomes y 50 and 180 high. A hidden one takes nothing.
    T_DIVIDER_HANDLER* divider = static_cast<T_DIVIDER_HANDLER*>(part);
    if (!divider->visible)
        return;
    divider->x = rect->x;
    divider->y = rect->y;
    divider->w = rect->w;
    rect->y += divider->height;
    rect->h -= divider->height;
}

// A column under a point, and whether the point lies on its right edge.
static T_DIVIDER_COLUMN* ColumnAt(const T_DIVIDER_HANDLER* divider, int16_t x, int16_t y, bool* onEdge)
{
    // Here onEdge is not written, so a caller must look at the returned column before trusting it.
    if (y < divider->y || y >= divider->y + divider->height || x < divider->x || x >= divider->x + divider->w)
        return nullptr;
    int32_t left = divider->x;
    for (T_DIVIDER_COLUMN* column : divider->columns)
    {
        if (!column->name)
            continue;
        // The edge is tested along with the inside, so the first pixels of the next column still
        // belong to this one's edge. With an edge at 100, x from 97 to 103 grips it, while 104
        // falls inside the next column.
        const int32_t right = left + column->width;
        *onEdge             = x > right - GRIP && x < right + GRIP;
        if (*onEdge || (x > left && x < right))
            return column;
        left = right;
    }
    return nullptr;
}

// The header starts 4 pixels below the top of the strip and is 4 less in height, so it ends
// exactly at the strip's bottom. The text gets 2 pixels of margin on either side.
static void DrawColumn(const T_DIVIDER_HANDLER* divider, const T_DIVIDER_COLUMN* column, int32_t x)
{
    const int32_t y = divider->y + 4;
    SetConsoleColour(SchemeColour(COLOUR_SYSTEM_TEXT));
    SetConsoleXY(x + 2, y);
    DisplayDDText(column->name, column->width - 4);
    const uint32_t light = SchemeColour(COLOUR_EDGE_HI);
    const uint32_t shade = SchemeColour(COLOUR_EDGE_LO);
    if (column->pressed)
        DrawFlatWorkBorder(x, y, column->width, divider->height - 4, light, shade);
    else
        DrawWorkBorder(x, y, column->width, divider->height - 4, light, shade);
}

static void DrawDivider(t_Handler* part)
{
    const T_DIVIDER_HANDLER* divider = static_cast<T_DIVIDER_HANDLER*>(part);
    const t_Window*          window  = WindowOf(divider);
    if (!divider->visible)
        return;

    // In a very low window the strip can reach past the contents, so drawing stops above the
    // bottom border. A window at y 0, 30 high with border 4, clips at 26 even if the strip ends at
    // 30.
    const int32_t inner  = window->rect.y + window->rect.h - window->borderWidth;
    const int32_t bottom = std::min(divider->y + divider->height, inner);
    ClipWindow(divider->x, divider->y, divider->x + divider->w, bottom);
    DrawRectangle(divider->x, divider->y, divider->w, divider->height, SchemeColour(COLOUR_SYSTEM_AREA));
    _FontBase.activeFont = _IntBase.prefs.menuFont;
    SetFontStyle(0);

    int32_t x = divider->x;
    for (const T_DIVIDER_COLUMN* column : divider->columns)
    {
        if (!column->name)
            continue;
        DrawColumn(divider, column, x);
        x += column->width;
    }
    // As the pointer shape is set during drawing, only the window under the mouse may do it.
    bool onEdge = false;
    if (window == CurrentScreen()->windowHandler->underMouse && ColumnAt(divider, window->mouseX, window->mouseY, &onEdge) && onEdge)
        SetMouseImage(POINTER_COLUMN);
}

// --- Mouse

static void ResizeColumn(t_Window* window, void* part)
{
    T_DIVIDER_HANDLER* divider = static_cast<T_DIVIDER_HANDLER*>(part);
    // The width follows the distance from the press, not the pointer's position in the column.
    // Pressed at 200 with width 80, a pointer at 150 gives 30, and one at 120 would give 0 and is
    // raised to 8.
    const int16_t      width   = std::max<int16_t>(static_cast<int16_t>(window->mouseX + divider->pressWidth - divider->pressX),
                                                   MIN_COLUMN_WIDTH);
    // Set before the early return, since the pointer can be far from the edge while the width
    // stays at its minimum.
    SetMouseImage(POINTER_COLUMN);
    if (width == divider->held->width)
        return;
    divider->held->width = width;
    TellLayout(divider);
}

static void HoldColumn(t_Window* window, void* part)
{
    const T_DIVIDER_HANDLER* divider = static_cast<T_DIVIDER_HANDLER*>(part);
    bool                     onEdge;
    // Moving off the column releases the header and moving back presses it again, so letting go
    // elsewhere cancels the click.
    divider->held->pressed = ColumnAt(divider, window->mouseX, window->mouseY, &onEdge) == divider->held;
}

// Does nothing when no column is held, so release, loss of context and removal can each call it. A
// callback held by another part is left in place.
static void LetGo(T_DIVIDER_HANDLER* divider)
{
    if (!divider->held)
        return;
    divider->held->pressed = 0;
    divider->held          = nullptr;
    if (WindowOf(divider)->held == divider)
        ClearHeldCallback(WindowOf(divider));
}

static uint32_t PressDivider(T_DIVIDER_HANDLER* divider, const T_MOUSE_MSG* message)
{
    bool              onEdge;
    T_DIVIDER_COLUMN* column = ColumnAt(divider, message->x, message->y, &onEdge);
    if (!column)
        return 0;
    divider->held       = column;
    divider->pressX     = message->x;
    divider->pressWidth = column->width;
    // An edge press leaves pressed at 0, which is how ReleaseDivider tells a resize from a click.
    column->pressed     = !onEdge;
    SetHeldCallback(WindowOf(divider), onEdge ? ResizeColumn : HoldColumn, divider);
    return 1;
}

static uint32_t ReleaseDivider(T_DIVIDER_HANDLER* divider)
{
    T_DIVIDER_COLUMN* column = divider->held;
    if (!column)
        return 0;
    // Read before LetGo, which clears it.
    const bool clicked = column->pressed != 0;
    LetGo(divider);
    // The message goes out last, once the held state is gone, so the window's own code finds the
    // divider at rest and may start something new.
    if (clicked)
        SendWindowMessage(WindowOf(divider), column->itemCode, ACT_LMOUSE_UP, column);
    return 1;
}

static uint32_t DividerMouse(T_DIVIDER_HANDLER* divider, const T_MOUSE_MSG* message)
{
    if (!divider->visible)
        return 0;
    switch (message->action)
    {
    case ACT_LMOUSE_DOWN:
    case ACT_LMOUSE_DBL: return PressDivider(divider, message);
    case ACT_LMOUSE_UP:  return ReleaseDivider(divider);
    default:             return 0;
    }
}

// --- The part

static T_DIVIDER_COLUMN* InitColumn(T_DIVIDER_COLUMN* column, const T_DIVIDER_INIT* init)
{
    // A column that could not be made stays null and is handed back as such.
    if (column)
    {
        column->itemCode = init->itemCode;
        column->width    = init->width;
    }
    return column;
}

static void FitToFont(T_DIVIDER_HANDLER* divider)
{
    constexpr int16_t MARGIN = 6;

    // A font 14 high gives a strip of 20, of which DrawColumn leaves the top 4 free.
    divider->height = static_cast<int16_t>(GetFontHeight(_IntBase.prefs.menuFont) + MARGIN);
    RecalcUserSize(WindowOf(divider));
}

static uintptr_t DividerCommand(t_Handler* part, uint32_t command, T_HANDLER_ARGS* args)
{
    T_DIVIDER_HANDLER* divider = static_cast<T_DIVIDER_HANDLER*>(part);
    switch (command)
    {
    case HANDLER_CREATE: return reinterpret_cast<uintptr_t>(TakeColumn(divider));
    case HANDLER_INIT:
        return reinterpret_cast<uintptr_t>(InitColumn(reinterpret_cast<T_DIVIDER_COLUMN*>(args->object),
                                                      reinterpret_cast<const T_DIVIDER_INIT*>(args->value)));
    case HANDLER_KILL:
        // LetGo writes to the held column, so it must run before the list is emptied.
        LetGo(divider);
        EmptyList(&divider->columns, 0);
        RemoveWindowRebuild(divider->rebuild);
        return 0;
    case COMMAND_MOUSE:         return DividerMouse(divider, reinterpret_cast<const T_MOUSE_MSG*>(args->value));
    case COMMAND_LOOSE_CONTEXT: LetGo(divider); return 0;
    case COMMAND_FONTS_CHANGED: FitToFont(divider); return 0;
    default:                    return 0;
    }
}

T_DIVIDER_HANDLER* NewDividerHandler(t_Window* window, T_DIVIDER_LAYOUT layout)
{
    constexpr int16_t PRIORITY = 5;

    T_DIVIDER_HANDLER* divider = static_cast<T_DIVIDER_HANDLER*>(
        NewHandler(&window->parts, DividerCommand, DrawDivider, "divider", PRIORITY, sizeof(T_DIVIDER_HANDLER), window));
    if (!divider)
        return nullptr;
    InitList(&divider->columns, "Divider", ReleaseNode, 0);
    divider->layout  = layout;
    divider->rebuild = NewWindowRebuild(window, divider, REBUILD_DIVIDER, RebuildDivider);
    // Comes after the list and the rebuild entry are set up, because it has the user size
    // recalculated.
    FitToFont(divider);
    return divider;
}
