// What the owner of a window sets on it: background, title texts, pointer zones, the held callback.
#include <cstring>

#include "exec/resource/resource.h"
#include "intuition/intuition_base.h"
#include "intuition/window/window_pass.h"
#include "picasso/images/bitmap.h"

// Stores what the owner chooses for a window, for the layout, drawing and input code to use later.
// Changes to the picture or subtitle ask for a new layout; pointer zones and the held callback
// don't.
void SetWindowBitmap(t_Window* window, const char* name)
{
    if (window->bitmap)
        RemoveResource(window->bitmap);
    window->bitmap = nullptr;
    if (name && *name)
    {
        // The name has at least one character here, so reading the second is valid. "C:pic" counts
        // as a full path, "pic" doesn't.
        const uint32_t isPath = name[1] == ':' ? RES_FULL_PATH : 0;
        const uint32_t size   = window->flags & WF_BACKDROP ? +BITMAP_FIT_SCREEN : 0;
        window->bitmap        = OpenResourceAs<T_BITMAP>(&BitmapSettings.bitmaps, name, isPath, BITMAP_SCREEN_MODE | size);
    }
    AskForLayout();
}

void SetWindowSubTitle(t_Window* window, const char* text)
{
    if (strcmp(TextOf(window->subTitle), text) == 0)
        return;
    AllocString(&window->subTitle, text);
    AskForLayout();         // the task bar shows it too
}

// A zone lasts only until the next layout, which empties the table, so it has to be added again
// each time.
void AddWindowPointerZone(t_Window* window, const T_POINTER_ZONE* zone)
{
    constexpr uint32_t GROW = 32;
    AddTableEntryResize(&window->pointerZones, zone, GROW);
}

void SetHeldCallback(t_Window* window, T_HELD_CALLBACK callback, void* held)
{
    window->heldCallback = callback;
    window->held         = held;
}

void ClearHeldCallback(t_Window* window)
{
    SetHeldCallback(window, nullptr, nullptr);
}
