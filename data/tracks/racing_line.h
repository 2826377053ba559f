// The line that the fastest drivers take, and computer drivers aim at.
#pragma once

#include "road.h"

// How far it lies beside the middle of the road (positive to the left) at so many even distances from the finish line, when its
// path bends as little as possible within the limit to both sides.
std::vector<float> FindRacingLine(const cRoad& road, size_t count, float limit);
