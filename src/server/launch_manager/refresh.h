// The launch manager's heartbeat: it finds the simulators, follows their games, and starts and ends automatic demos.
#pragma once

#include "server/launch_manager/venue.h"

constexpr uint32_t VENUE_REFRESH_PERIOD = 1000;     // milliseconds

void RefreshLaunchManager(T_VENUE& venue);
