// The lines along which a road is driven fastest: those that bend least.
#pragma once

#include <vector>

#include "road.h"

// Metres to the left of the road's middle, at even distances from the finish line.
using T_RACING_LINE = std::vector<float>;

constexpr float LANE_HALF_WIDTH = 4.2f;

T_RACING_LINE FindRacingLine(const cRoad& road, const T_TRACK_PLAN& track);

// The same line, but for the track's lane: there it swings out through the verge. Empty without a lane.
T_RACING_LINE FindLaneLine(const cRoad& road, const T_TRACK_PLAN& track, const T_RACING_LINE& racingLine);

float LineDistance(const cRoad& road, const T_RACING_LINE& line, size_t index);
float LineAsideAt(const cRoad& road, const T_RACING_LINE& line, float distance);
