// The states that OpenGL has as states of its own: depth, blending, culling, masks, viewport.
#pragma once

#include "host/display/device_states.h"

void ApplyRaster(const T_DEVICE_STATES& states);
void ApplyViewport(const T_DEVICE_STATES& states);

// Channels of each target that a draw may change.
void ApplyWriteMasks(const uint32_t* masks);
