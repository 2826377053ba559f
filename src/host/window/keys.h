// From SDL's keys to the engine's: where a key sits, and what it means with the current layout.
#pragma once

#include <SDL2/SDL_keyboard.h>

#include <cstdint>

struct T_KEY_NAME
{
    uint16_t    key;            // a T_HOST_KEY, 0 for a key that the engine doesn't know
    uint16_t    scanCode;       // of a PC keyboard, without the extended keys' prefix
    bool        extended;
};

T_KEY_NAME NameKey(const SDL_Keysym& pressed);

// What Enter, Tab, Backspace and Escape type; 0 for the others, whose characters come as text.
uint32_t ControlCharacter(uint16_t key);
