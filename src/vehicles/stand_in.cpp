// Stands in for the motion seats and the device mappers until they are there.
#include "vehicles/device_mapper.h"
#include "vehicles/motion_seat.h"

t_List DeviceMapperList;

cMotionSeat* CreateMotionSeat(uint32_t, cMotionSeat*) { return nullptr; }
void         ReleaseMotionSeat() {}
