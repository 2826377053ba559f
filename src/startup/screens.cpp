// The screens to open: as the system script describes them, the first one as the player wants it.
#include <algorithm>
#include <cstring>

#include "exec/exec.h"
#include "intuition/intuition_base.h"
#include "picasso/display/display.h"
#include "startup/engine.h"
#include "startup/modules.h"

namespace
{
// Fills the screen descriptions of T_INTUITION_INIT from two sources in a fixed order. ReadScreens
// first has the script reader call ReadVideoDevice, which fills the next free screen, then lays
// the start-up options over the result. The options therefore win where both speak.
constexpr uint16_t VIDEO_DEVICE = 0;

// VIDEO_DEVICE mode, windowed, adapter, device, flags, presentation interval, shader mode
void ReadVideoDevice(uint16_t id, t_sList* fields)
{
    // The first field carries the two pointers that ReadScreens gave to the script reader.
    const T_SCRIPT_FIELD* first = static_cast<const T_SCRIPT_FIELD*>(fields->head);
    T_INTUITION_INIT*     init  = reinterpret_cast<T_INTUITION_INIT*>(first->user1);
    uint32_t*             count = reinterpret_cast<uint32_t*>(first->user2);
    // Commands beyond the last screen are ignored, which keeps the index below within the array.
    if (id != VIDEO_DEVICE || *count >= INTUITION_SCREENS)
        return;

    T_SCREEN_DESC* screen        = &init->screens[(*count)++];
    T_FIELD_CURSOR cursor        = FirstField(fields);
    // Each call moves the cursor on, so these lines must keep the order of the script's fields.
    const char*    mode          = GetScriptString(&cursor);
    screen->windowed             = static_cast<uint16_t>(GetScriptNumber(&cursor));
    screen->adapter              = static_cast<uint16_t>(GetScriptNumber(&cursor));
    screen->device               = static_cast<uint16_t>(GetScriptNumber(&cursor));
    screen->flags                = static_cast<uint32_t>(GetScriptNumber(&cursor));
    screen->presentationInterval = static_cast<uint32_t>(GetScriptNumber(&cursor));
    screen->shaderMode           = GetScriptNumber(&cursor);
    // Comes last because the search needs the adapter and device.
    screen->mode                 = static_cast<uint16_t>(FindScreenModeIndex(mode, screen->adapter, screen->device));
}

// "800x600x32,0": the mode, then 1 for a window.
void TakeScreenMode(T_SCREEN_DESC* screen, const T_EXEC_INIT& options)
{
    char text[sizeof(options.screenMode)];
    strcpy(text, options.screenMode);
    // With "800x600x32,1" this finds the comma; the 1 behind it sets windowed, and the cut leaves
    // "800x600x32" for the search. Without a comma, windowed keeps its value.
    char* end = text + strcspn(text, ", ");
    if (*end == ',' && end[1])
        screen->windowed = static_cast<uint16_t>(end[1] - '0');
    *end                = 0;
    const auto find     = screen->windowed ? FindWindowModeIndex : FindScreenModeIndex;
    screen->mode        = static_cast<uint16_t>(find(text, options.adapter, options.adapterDevice));
    screen->multiSample = options.antiAliasing;
}
}

void ReadScreens(T_INTUITION_INIT* init)
{
    static const T_SCRIPT_COMMAND COMMANDS[] = {{"VIDEO_DEVICE", VIDEO_DEVICE, 7}, {}};
    uint32_t count = 0;
    GenericReadScript(GetSystemScriptPath(), "Intuition", COMMANDS, ReadVideoDevice, 0, reinterpret_cast<uintptr_t>(init),
                      reinterpret_cast<uintptr_t>(&count));

    T_SCREEN_DESC* first = &init->screens[0];
    if (StartOptions.screenMode[0])
        TakeScreenMode(first, StartOptions);
    first->adapter              = StartOptions.adapter;
    first->device               = StartOptions.adapterDevice;
    first->presentationInterval = StartOptions.presentationInterval;
    // A negative shader mode leaves the script's values; any other goes to all screens.
    if (StartOptions.shaderMode >= 0)
        for (T_SCREEN_DESC& screen : init->screens)
            screen.shaderMode = StartOptions.shaderMode;
}
