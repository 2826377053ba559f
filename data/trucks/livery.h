// Paints a truck's skins: the colours, stripes, numbers and names, and the gaps between its panels.
#pragma once

#include "description.h"
#include "painting.h"

cPainting PaintLivery(const T_TRUCK& truck, const T_SKIN& skin);
