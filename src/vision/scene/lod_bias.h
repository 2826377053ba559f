// What T_LOD_RECORD, a view and _VisionBase call the bias of the levels of detail. They add up.
#pragma once

#include <cstdint>

constexpr int8_t FINEST_LEVELS = -100;      // the object is always large enough for its finest level
