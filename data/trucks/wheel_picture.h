// The picture of all wheels: their side above, a quarter of the tread below.
#pragma once

#include "painting.h"

cPainting PaintWheel();

// The same side as it looks when the wheel turns fast. It takes the same texture coordinates.
cPainting PaintSpinningWheel();
