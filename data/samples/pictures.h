// The pictures of the scene tools.
#pragma once

#include <vector>

#include "painting.h"

cPainting PaintPaper();         // squared
cPainting PaintSun();
cPainting PaintEarth();         // the north on top, 24 pixels further east than the globe's own longitudes
cPainting PaintHalo();
std::vector<cPainting> PaintFlareImages();
