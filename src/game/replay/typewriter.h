// A text that appears character by character behind a blinking cursor, in time with the race's clock.
#pragma once

#include <cstdint>

#include "exec/Platform/time.h"

struct T_TYPEWRITER_TEXT
{
    const char* text;           // not owned
    int16_t     position;       // of the last character that the next call shows
    bool        started;        // cleared by the owner to begin again
    bool        blink;          // the cursor is visible
    bool        finished;       // all of it is shown
    T_TIMEUNIT  reveal_timer;
    T_TIMEUNIT  blink_timer;
};

// Once a frame, in the active font and text colour.
void DrawTypewriterText(T_TYPEWRITER_TEXT* state, int16_t x, int16_t y, int16_t width, bool centred, bool hideCursorWhenFinished);
