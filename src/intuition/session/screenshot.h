// Pictures of the screen with F11, and the error screen.
#pragma once

#include <cstddef>
#include <cstdint>

#include "intuition/window/message.h"

uint32_t ScreenShotKeyHook(const T_KEY_MSG* message);                          // 1 when it took the key
bool     NextScreenShotName(char* buffer, size_t size, const char* extension);     // false when none is free

uintptr_t ExecErrorScreen(uint32_t module, uint32_t code, void* data);
uintptr_t ErrorFlash(uint32_t module, uint32_t code, void* data);
