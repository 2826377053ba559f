// What the 2D layer needs of the modules above it. They set these; each may be null.
#pragma once

#include <cstdint>

struct t_List;
struct T_RESOURCE;

// Called with 0 when the device was lost and with 1 when it is back; the 3D layer sets it.
extern void (*DeviceResetHook)(uint32_t restored);

// Opens a picture in the folder of an application; the application system sets it.
using T_OPEN_APPLICATION_RESOURCE = T_RESOURCE* (*)(void* application, t_List* list, const char* path, uint32_t flags, uintptr_t argument);
extern T_OPEN_APPLICATION_RESOURCE OpenApplicationBitmap;
