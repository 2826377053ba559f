// Bending a track's ideal line by hand. A turn is two curves, from its first point to its apex and on to its last point; their
// ends slide across the road, and their tangents turn. All changes are made with the engine held, and leave the speeds as they are.
#pragma once

#include "vehicles/track/track.h"

// In the order in which a click tries them.
enum T_TURN_HANDLE : uint32_t
{
    HANDLE_EXIT_TANGENT, HANDLE_ENTRY_TANGENT, HANDLE_APEX_IN_TANGENT, HANDLE_APEX_OUT_TANGENT, HANDLE_EXIT, HANDLE_ENTRY, HANDLE_APEX,
    TURN_HANDLES,
};

constexpr float HANDLE_LENGTH = 0.1f;       // of its tangent, backwards

fvector IdealPosition(const T_TRACK_INFO& point);
fvector CalcRealPos(const T_TRACK_INFO& point, float fraction);     // of the way to the road's edge; right is positive

// A copy. A turn that was never edited has no curves, and gets those that follow the ideal line.
T_TURN  WithCurves(const T_TRACK* track, const T_TURN& turn);
fvector HandlePosition(const T_TURN& withCurves, T_TURN_HANDLE handle);

// Round a closed track; null at the ends of an open one.
T_TURN* NeighbourTurn(const T_TRACK* track, const T_TURN& turn, int32_t step);

// Each fits the curve's tangents anew, and lays the ideal line on it and on the transition beside it.
void RedoEntryCurve(T_TRACK* track, T_TURN* turn);
void RedoExitCurve(T_TRACK* track, T_TURN* turn);

// The amount is radians for a tangent, and a fraction of the way to the edge for an end.
void MoveHandle(T_TRACK* track, T_TURN* turn, T_TURN_HANDLE handle, float amount);
