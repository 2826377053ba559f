// Places that were stored, perhaps on a larger screen.
#pragma once

#include "exec/core/types.h"

struct t_Window;

T_RPOS FitInto(const T_RPOS& place, const T_RPOS& room);        // moved, and made smaller only when it is larger than the room

// With all of its frame, so that it can be moved and closed. Clipped to its parent, it gets within the largest room that this can have.
void BringOntoScreen(t_Window* window);
