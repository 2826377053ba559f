// What shining parts mirror when the game draws no maps of their surroundings.
#pragma once

#include "painting.h"

cPainting PaintSkyBall();
