// The line that computer drivers aim at.
#pragma once

#include "road.h"

// How far it lies beside each place of the road (positive to the left) so that the path bends as little as possible within
// so many metres of the middle.
std::vector<float> FindRacingLine(const cRoad& road, const std::vector<float>& distances, float limit);
