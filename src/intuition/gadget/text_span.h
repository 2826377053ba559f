// Parts of texts that are edited: measured, found and printed by the same rules, in the active font. Offsets are bytes
// and lie at character starts. Secret texts show "*" for every character but the blank.
#pragma once

#include <cstdint>

#include "intuition/window/message.h"

// A typed character comes byte by byte and counts once it is whole.
struct T_TYPED_CHARACTER
{
    char    bytes[5];       // with a terminator
    uint8_t count;
};
const char* CollectTypedByte(T_TYPED_CHARACTER* typed, const T_MOUSE_MSG* message);     // null while bytes are missing

// While a selection is dragged beyond an edge, ms.
constexpr uint16_t TEXT_SCROLL_DELAY    = 100;
constexpr uint16_t TEXT_SCROLL_INTERVAL = 40;

int32_t CharacterStart(const char* text, int32_t offset);                   // of the character that has this byte
int32_t NextCharacterStart(const char* text, int32_t offset);
int32_t PreviousCharacterStart(const char* text, int32_t offset);

int32_t GetSpanWidth(const char* text, int32_t from, int32_t to, bool secret);
int32_t FindSpanOffset(const char* text, int32_t from, int32_t width, bool secret);    // the nearest character start that many pixels on
void    PrintSpan(const char* text, int32_t from, int32_t to, bool secret);            // and moves to where the next one belongs

struct T_SPAN
{
    int32_t from, to;
};

// From the first visible offset to the end, the selected part in its own colour. Returns where that lies across the screen.
T_SPAN PrintWithSelection(const char* text, int32_t first, int32_t end, T_SPAN selected, bool secret);
