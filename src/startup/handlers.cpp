// The two handler lists that the engine's tasks run.
#include "dynamics/device/device.h"
#include "exec/exec.h"
#include "intuition/intuition.h"
#include "intuition/session/session.h"
#include "network/network.h"
#include "sound/sound.h"
#include "startup/modules.h"

namespace
{
T_TIMEUNIT networkWatch;        // since the last pump of the session

// While the network is down the watch runs on, so the first pump after a start gets all the time
// since the last one, or since AddIntuitionHandlers.
void NetworkRefreshHandler(t_Handler*)
{
    if (!NetworkStarted)
        return;
    // Read before the restart, which would lose the interval.
    const uint32_t elapsed = StopTimeUnit(&networkWatch) / 1000;
    StartTimeUnit(&networkWatch);
    UDPSession.Manage(elapsed);
}

void DeviceRefreshHandler(t_Handler*)
{
    // Both conditions are tested on each pass, so refreshing resumes by itself once the window is
    // active again.
    if (_DeviceBase.running && MainLoop.windowActive)
        ApplyFuncToList(&_DeviceBase.devices, RefreshDevice);
}
}

void AddIntuitionHandlers(t_List* displayHandlers)
{
    // Taken first, so that the difference logged at the end covers what is allocated in between;
    // memory freed meanwhile lowers it.
    const uint64_t before = AvailableMem(MEM_MAIN);
    // Must run before the handler's first pass, which reads this watch.
    StartTimeUnit(&networkWatch);
    NewHandler(displayHandlers, nullptr, NetworkRefreshHandler, "NetworkRefresh", DISPLAY_NETWORK);

    NewKeyboardHandler(displayHandlers);
    NewScreenSwapHandler(displayHandlers);
    NewMenuBoxHandler(displayHandlers);
    NewHoverHandler(displayHandlers);
    NewWindowHandler(displayHandlers);
    OpenDesktop(nullptr);
    NewMouseDisplayHandler(displayHandlers, "MousePointers");
    SetMouseImage(POINTER_NORMAL);
    NewScreenSaverHandler(displayHandlers, 5, 6);
    SetScreenSaverModule(nullptr, "marquee");

    char size[64];
    myprintf(3, "AddIntuitionHandlers Allocated %s", MemUnitExact(before - AvailableMem(MEM_MAIN), size));
}

void AddControlHandlers(t_List* controlHandlers)
{
    NewHandler(controlHandlers, nullptr, DeviceRefreshHandler, "DeviceRefresh", CONTROL_DEVICES);
    NewMouseReadHandler(controlHandlers);
    NewHandler(controlHandlers, nullptr, UpdateSoundSystem, "OpenAL Sound system", CONTROL_SOUND);
}
