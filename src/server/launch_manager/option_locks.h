// What the administrator may force on all panels.
#pragma once

#include "server/launch_manager/panel.h"

// "Free" first, so that an entry's position is the lock's value. The cameras are that category's, if there is one.
T_CHOICES LockChoices(const T_VENUE& venue, const cCategory* category, T_SIMULATOR_OPTION option);
