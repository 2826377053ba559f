// The light on the ground, seen from above: shadows of all that stands beside the road, the dark line where most wheels run,
// and patches that keep large areas from looking alike. A shadow box lays it over road and land.
#pragma once

#include "painting.h"
#include "track_scene.h"

// Call it when the scene is complete: it also gets the box.
cPainting PaintLightMap(cTrackScene* track);
