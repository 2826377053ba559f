// What the program sees of a venue's launch manager, in the modes for which IsLaunchManagerMode holds. venue.h is the map of the rest.
//
//     OpenLaunchManager   after the engine's base and the input devices have started: reads the venue's files
//     OnMessage           as the role of the network server; not in ModeLMADMIN. The simulators are the items of its session list.
//     PrepareToClose      when the operator closes its window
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

std::unique_ptr<cLaunchManager> OpenLaunchManager(MarvaneApp& app);
