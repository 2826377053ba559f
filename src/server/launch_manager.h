// Where a venue's launch manager plugs into the program, in the modes for which IsLaunchManagerMode holds.
//
//     openLaunchManager   after the engine's base and the input devices have started: reads the venue's files
//     Start, OnMessage    as the role of the network server; not in ModeLMADMIN. The simulators are the items of its session list.
//     its window          a row of MODE_WINDOWS in windows/qt_windows.cpp, which starts app.timer when it needs a refresh
//     PrepareToClose      when the operator closes that window
//     Leave               on every way out, a termination signal too, once the timer and the receive thread have ended
#pragma once

#include <memory>

#include "server/core/server_role.h"

struct MarvaneApp;

class cLaunchManager : public cServerRole
{
public:
    virtual bool PrepareToClose(bool mayAsk) = 0;       // false when the operator cancels; the network still runs
    virtual void Leave()                     = 0;       // saves
};

using T_OPEN_LAUNCH_MANAGER = std::unique_ptr<cLaunchManager> (*)(MarvaneApp& app);
