// Light and shade around a truck: what its shining parts mirror, and what it does to the ground below.
#pragma once

#include "painting.h"

cPainting PaintSkyBall();
cPainting PaintGroundShadow();
