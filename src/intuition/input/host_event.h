// What the host window reports, as the interface takes it: keys, mouse events and the focus.
#pragma once

#include <cstdint>

struct T_WINDOW_EVENT;

uintptr_t PumpWindowsMessage();         // takes one pending event; 0 when there is none, and on all threads but the main one
void      MainWindowProc(const T_WINDOW_EVENT* event);

// The keys and clicks that wait were pressed before anybody could see what they would act on. What is held down stays so.
void DropWaitingInput();

// The code of a key that types nothing with these qualifiers held, else 0. The key is a T_HOST_KEY.
uint16_t MapSpecialKey(uint16_t key, uint16_t qualifiers);

// Posts a character as one key message a UTF-8 byte; the last one has the letter: a field that its command opens gets no rest.
void PostUtf8Key(uint32_t character, uint16_t qualifiers, uint16_t letter = 0);
