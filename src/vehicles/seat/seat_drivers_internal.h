// The four drivers. Each gives null when no memory is left.
#pragma once

#include "vehicles/seat/motion_seat.h"
#include "vehicles/seat/seat_frame.h"

cMotionSeat* NewGenericUDPSeat();
cMotionSeat* NewForceDynamicsSeat();
cMotionSeat* NewDBoxSeat();
cMotionSeat* NewSarvokSeat();
