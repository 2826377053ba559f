/*
 * Draws a text that appears character by character, with a blinking block as its cursor. Each call
 * prints what the previous one revealed, then advances the timers, so it has to be called for
 * every picture with the same state. Clearing started makes the text begin again.
 */
#include "game/replay/typewriter.h"

#include <algorithm>
#include <string>

#include "exec/core/utf8.h"
#include "game/menu/interface_draw.h"
#include "game/race/race.h"
#include "intuition/gadget/gadget_type.h"
#include "picasso/raster/colour.h"
#include "picasso/text/text.h"

static void Start(T_TYPEWRITER_TEXT* state)
{
    state->position = 0;
    state->started = true;
    state->finished = false;
    state->blink_timer = {};
    BeginRaceTimer(&state->reveal_timer);
}

static void Reveal(T_TYPEWRITER_TEXT* state, int16_t length)
{
    constexpr uint32_t characterTime = 30;      // milliseconds
    const uint32_t     due = ReadRaceTimer(&state->reveal_timer) / characterTime;
    // Five characters are complete at 180 ms, when due is 6. An empty text ends with position -1,
    // which the caller's clamp turns into nothing shown.
    const bool         isComplete = due > static_cast<uint32_t>(length);
    state->finished = state->finished || isComplete;
    state->position = static_cast<int16_t>(isComplete ? length - 1 : static_cast<int32_t>(due));
}

static void Blink(T_TYPEWRITER_TEXT* state)
{
    constexpr uint32_t phaseTime = 300;         // milliseconds
    if (ReadRaceTimer(&state->blink_timer) <= phaseTime)
        return;
    BeginRaceTimer(&state->blink_timer);
    state->blink = !state->blink;
}

void DrawTypewriterText(T_TYPEWRITER_TEXT* state, int16_t x, int16_t y, int16_t width, bool centred, bool hideCursorWhenFinished)
{
    if (!state->started)
        Start(state);
    const int16_t length = Utf8CharCount(state->text, StrLen32K(state->text));
    // Position is an index, hence the + 1: the first character shows at once.
    const auto    shown = static_cast<int16_t>(std::clamp<int32_t>(state->position + 1, 0, length));
    SetConsoleXY(x, y);
    PrintBlock(std::string(state->text, Utf8ByteOffset(state->text, shown)).c_str(), x, y, width, centred);
    Reveal(state, length);
    Blink(state);
    if (!state->blink || (state->finished && hideCursorWhenFinished))
        return;
    // Printing left the console position behind the last character, where the cursor belongs.
    GetConsoleXY(&x, &y);
    Game_FillRect(AreaAt(x + 1, y, GetActiveFontHeight() - 2, GetActiveFontHeight()), COLOUR_WHITE);
}
