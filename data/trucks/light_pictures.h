// Light and shade around a truck: what its shining parts mirror, its shade on the ground, and the puffs of fire and smoke.
#pragma once

#include "painting.h"

cPainting PaintSkyBall();
cPainting PaintBlindMirror();
cPainting PaintGroundShadow();
cPainting PaintTyreMark();
cPainting PaintFlame();
cPainting PaintSmoke();
