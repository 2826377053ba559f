// How the controls of the input devices drive a vehicle.
#pragma once

#include "exec/core/list.h"

extern t_List DeviceMapperList;     // "DeviceMappers"
