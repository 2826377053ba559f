/*
 * Shows a short text in a box near a given point and takes it away again. ShowHoverText hands the
 * text to the current screen's handler, which measures it, fits the box on the screen and starts a
 * watch. RefreshHover then runs the state on by one pass and draws the box while it is showing. A
 * mouse button, the elapsed time or a command ends it, and a pointer that has moved and come to
 * rest makes it ask HoverAt for a new text.
 */
#include "intuition/window/hover.h"

#include <algorithm>
#include <cstring>

#include "intuition/intuition_base.h"
#include "intuition/window/clip.h"
#include "picasso/display/frame.h"
#include "picasso/draw/draw.h"
#include "picasso/text/font.h"
#include "picasso/text/text.h"

constexpr uint16_t GRACE_PASSES     = 5;    // the pointer may still shake when the text appears
constexpr uint16_t STILLNESS_PASSES = 4;
constexpr int32_t  FRAME_WIDTH      = 5;    // of the box beyond its text
constexpr int32_t  FRAME_HEIGHT     = 3;

// Lines break here, when measured and when drawn: letters that stand closer together may end before their widths do.
static int32_t MostTextWidth()
{
    // With ScreenMaxX at 1920 this is 768.
    return ScreenMaxX * 4 / 10;
}

static void SetHoverText(T_HOVER_HANDLER* hover, const char* text)
{
    constexpr int32_t MARGIN = 4;

    // The same text keeps its measures; a width of 0 forces new ones, which is how a change of
    // screen or fonts takes effect.
    if (strcmp(TextOf(hover->text), text) == 0 && hover->width > 0)
        return;
    AllocString(&hover->text, text);

    const T_FONT* font     = _IntBase.prefs.hoverFont;
    const int32_t maxWidth = MostTextWidth();
    int16_t       size[2];
    GetFormatStringDimensions(text, size, maxWidth, font);
    // With a limit of 768, a text 300 wide gives 304 and one 900 wide gives 768; its height then
    // comes from the wrapped lines.
    hover->width  = static_cast<int16_t>(std::min<int32_t>(GetFontStringWidth(font, text) + MARGIN, maxWidth));
    hover->height = size[1];
}

static void InitHover(T_HOVER_HANDLER* hover, const T_HOVER_INIT* init)
{
    if (!init->text || !*init->text)
    {
        hover->showing = false;
        return;
    }
    // Comes first, as the position depends on the width and height it sets.
    SetHoverText(hover, init->text);
    // With ScreenMaxX at 1920 and a width of 304, x is at most 1611. The 0 is applied last, so a
    // box too large for the screen keeps its left and upper edges visible.
    hover->x       = static_cast<int16_t>(std::max(std::min<int32_t>(init->x, ScreenMaxX - hover->width - FRAME_WIDTH), 0));
    hover->y       = static_cast<int16_t>(std::max(std::min<int32_t>(init->y, ScreenMaxY - hover->height - FRAME_HEIGHT), 0));
    hover->time    = init->time;
    hover->grace   = GRACE_PASSES;
    hover->showing = true;
    StartTimeUnit(&hover->watch);
}

// A pointer that came to rest elsewhere may find another text.
static void WatchPointer(T_HOVER_HANDLER* hover)
{
    if (hover->grace > 0)
    {
        --hover->grace;
        return;
    }
    int16_t dx, dy;
    GetMouseRelXY(&dx, &dy);
    // Each movement starts the count of 4 again, and the fourth still pass brings it to 0. A
    // pointer that hasn't moved has no count running and leaves the text to its time.
    if (dx != 0 || dy != 0)
        hover->stillness = STILLNESS_PASSES;
    else if (hover->stillness > 0 && --hover->stillness == 0)
    {
        int16_t x, y;
        GetMouseXY(&x, &y);
        // Cleared before the question, not after it, or a text shown by HoverAt would be hidden at
        // once.
        hover->showing = false;
        HoverAt(x, y);
    }
}

static void DrawHover(const T_HOVER_HANDLER* hover)
{
    if (!BeginScene())
        return;
    // The box belongs to no window, so a clip left over from one must not cut it.
    SetClipFullScreen();
    DrawRectangle(hover->x, hover->y, hover->width + 4, hover->height + 2, SchemeColour(COLOUR_HOVER_BACK));
    DrawOutLineBox(hover->x, hover->y, hover->width + 4, hover->height + 2, SchemeColour(COLOUR_HOVER_TEXT));
    _FontBase.activeFont = _IntBase.prefs.hoverFont;
    SetFontStyle(0);
    SetConsoleColour(SchemeColour(COLOUR_HOVER_TEXT));
    PrintBlock(TextOf(hover->text), hover->x + 3, hover->y + 1, MostTextWidth(), false);
    FlushDrawBuffers(nullptr, nullptr, true);
    EndScene();
}

static void RefreshHover(t_Handler* handler)
{
    T_HOVER_HANDLER* hover = static_cast<T_HOVER_HANDLER*>(handler);
    if (!hover->showing)
        return;
    // The division brings the watch to the milliseconds of time: with 2000, the text goes once the
    // reading reaches 2001000.
    if (GetMouseButtons() != 0 || StopTimeUnit(&hover->watch) / 1000 > hover->time)
        hover->showing = false;
    else
        WatchPointer(hover);
    // Asked again because WatchPointer may have hidden the text in this pass.
    if (hover->showing)
        DrawHover(hover);
}

static uintptr_t HoverCommand(t_Handler* handler, uint32_t command, T_HANDLER_ARGS* args)
{
    T_HOVER_HANDLER* hover = static_cast<T_HOVER_HANDLER*>(handler);
    switch (command)
    {
    case HANDLER_INIT:
        InitHover(hover, reinterpret_cast<const T_HOVER_INIT*>(args->value));
        return 0;
    case HANDLER_KILL:
        FreeString(&hover->text);
        // From here on ShowHoverText finds no handler and does nothing.
        CurrentScreen()->hoverHandler = nullptr;
        return 0;
    case HANDLER_REMOVE:
    case COMMAND_LOOSE_CONTEXT:
        hover->showing = false;
        return 0;
    case COMMAND_SCREEN_CHANGED:
    case COMMAND_FONTS_CHANGED:
        hover->showing = false;
        // Needed as SetHoverText would otherwise keep the old measures for an unchanged text.
        hover->width   = 0;     // to be measured anew
        return 0;
    default:
        return 0;
    }
}

T_HOVER_HANDLER* NewHoverHandler(t_List* displayHandlers)
{
    T_HOVER_HANDLER* hover = static_cast<T_HOVER_HANDLER*>(
        NewHandler(displayHandlers, HoverCommand, RefreshHover, "hover", DISPLAY_HOVER, sizeof(T_HOVER_HANDLER)));
    CurrentScreen()->hoverHandler = hover;
    return hover;
}

void ShowHoverText(const T_HOVER_INIT& init)
{
    if (T_HOVER_HANDLER* hover = CurrentScreen()->hoverHandler)
        InitHover(hover, &init);
}
