// Paints a truck's skins: the colours, stripes, numbers and names, and the gaps between its panels.
#pragma once

#include "description.h"
#include "painting.h"

cPainting PaintLivery(const T_TRUCK& truck, const T_SKIN& skin);

// --- The same in layers, for the skins that players paint
cPainting PaintMotif(const T_TRUCK& truck, const std::string& pattern);     // white where the second colour shows, else clear
cPainting PaintMotifThumbnail(const T_TRUCK& truck, const std::string& pattern);    // the truck in it, from the side and from above
cPainting PaintBase(const T_TRUCK& truck);          // lies over the paint: clear but for gaps and black parts
cPainting PaintLightMap(const T_TRUCK& truck);      // multiplies it
