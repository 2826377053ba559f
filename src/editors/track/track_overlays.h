// What only the driving-line editor draws over its view. With the engine held.
#pragma once

#include "tools/walker/track_drawing.h"

class cCar;

void DrawCentreLine(const cTrackCanvas& canvas, const T_TRACK* track);      // with its joins and respawn places
void DrawSections(const cTrackCanvas& canvas, const T_TRACK* track);
void DrawVehicles(const cTrackCanvas& canvas, const cCar* selected);        // of that one, what its autopilot sees
