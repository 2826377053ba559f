// Stands in for the motion seats until they are there.
#include "vehicles/seat/motion_seat.h"

cMotionSeat* CreateMotionSeat(uint32_t, cMotionSeat*) { return nullptr; }
void         ReleaseMotionSeat() {}
