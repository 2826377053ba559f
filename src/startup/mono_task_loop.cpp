// The engine on one thread: a display pass, the host's events, a control pass, and again.
#include <algorithm>

#include "exec/exec.h"
#include "intuition/input/host_event.h"
#include "intuition/intuition_base.h"
#include "intuition/window/window.h"
#include "startup/main_loop.h"

namespace
{
// Runs the engine on the calling thread until MainLoop.running goes off or stopSingleLoop is set.
// The display comes first in each turn, then host events, control handlers and finished background
// tasks, so a picture shows the world as the control pass of the turn before left it. Two watches
// carry times across turns, and a display step much longer than the last is logged with its
// slowest handler.
constexpr float OVERSHOOT = 2.5f;       // times the pass before

T_TIMEUNIT frameWatch;
T_TIMEUNIT displayWatch;

// Null only for an empty list; of two equally slow handlers the later one wins.
t_Handler* FindSlowestHandler()
{
    t_Handler* slowest = nullptr;
    for (t_Handler* handler : NodesOf<t_Handler>(*_IntBase.displayHandlers))
        if (!slowest || handler->time.elapsed >= slowest->time.elapsed)
            slowest = handler;
    return slowest;
}

void LogWindowTimes(const T_WINDOW_HANDLER* handler)
{
    char time[64];
    for (const t_Window* window : handler->windows)
        myprintf(0, "---- Window %s : %s", window->name, TimeUnit(window->drawTime.elapsed, time));
}

// A pass took much longer than the one before: names the handler, and the windows, that used the time.
void LogOvershoot(float ratio, uint32_t elapsed)
{
    char time[64];
    myprintf(0, "----------- overshoot : %1.3f : %s", ratio, TimeUnit(elapsed, time));
    const t_Handler* slowest = FindSlowestHandler();
    if (!slowest)
        return;
    myprintf(0, "-- %s : %s", slowest->name, TimeUnit(std::max(slowest->time.elapsed, 1u), time));
    // The name alone vouches for the cast.
    if (CompareNoCase(slowest->name, "window") == 0)
        LogWindowTimes(static_cast<const T_WINDOW_HANDLER*>(slowest));
}

void RunDisplayPass()
{
    // Read before the stop, which replaces it. The watch has run since the last display pass, so
    // it covers events and control too.
    const uint32_t previous = displayWatch.elapsed;
    const uint32_t elapsed  = StopTimeUnit(&displayWatch);
    // The first turn has no predecessor, and the test also keeps the division from zero. After
    // 10000, a step of 26000 is logged as 2.6; 25000 is not.
    if (previous != 0 && static_cast<float>(elapsed) > OVERSHOOT * static_cast<float>(previous))
        LogOvershoot(static_cast<float>(elapsed) / static_cast<float>(previous), elapsed);
    MainLoop.displayFrameTime = elapsed;
    StartTimeUnit(&displayWatch);
    RefreshDisplay();
}

void RunControlPass()
{
    T_TIMEUNIT pass{};
    StartTimeUnit(&pass);
    RefreshHandlers(_IntBase.controlHandlers.head);
    _ExecBase.controlPassDone = CAPTURE_STEPPED;
    MainLoop.lastControlTime = StopTimeUnit(&pass);
}
}

void MonoTaskLoop()
{
    // A zero marks the first turn, also when the loop is entered again.
    displayWatch = {};
    StartTimeUnit(&frameWatch);
    StartTimeUnit(&displayWatch);
    AddUserTimeObject(&displayWatch.elapsed, "DisplayTimeStep");
    MainLoop.stopSingleLoop = 0;
    while (MainLoop.running && !MainLoop.stopSingleLoop)
    {
        MainLoop.lastFrameTime = StopTimeUnit(&frameWatch);
        StartTimeUnit(&frameWatch);
        RunDisplayPass();
        PumpWindowsMessage();
        RunControlPass();
        FreeDoneBackgroundTasks();
    }
}
