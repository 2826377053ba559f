// Fitting the curves from which the editor makes an ideal line: each search looks for the length of two tangents at which the
// curve's sharpest bend is gentlest.
#pragma once

#include <array>

#include "vehicles/track/track.h"

// All tangents point in the driving direction. The samples begin and end about a metre from the two places.
using T_TRACK_CURVE = std::array<fvector, 50>;
T_TRACK_CURVE SampleTrackCurve(const fvector& start, const fvector& leaving, const fvector& end, const fvector& arriving);

// Scales the tangents of the curve from the turn's exit to the entry of the next turn.
void CalcTransitionIdealT(T_TRACK* track, T_TURN* turn);

constexpr float    NO_CURVE_ON_ROAD = 1000000;
constexpr uint32_t MAX_CURVE_TRIALS = 1000;

// What OptimizeCurve has tried, for a plot.
struct T_CURVE_TRIALS
{
    uint32_t count;
    float    scales[MAX_CURVE_TRIALS];
    float    angles[MAX_CURVE_TRIALS];      // the sharpest bend; negative when the curve stayed on the road
};

// Scales the tangents of a curve between two places, which begins at that point of the track. Gives the sharpest bend of the
// best curve that stays on the road, or NO_CURVE_ON_ROAD.
float OptimizeCurve(const T_TRACK* track, uint32_t index, const fvector points[2], fvector tangents[2], T_CURVE_TRIALS* trials = nullptr);
