// The picture of all wheels: their side above, a quarter of the tread below.
#pragma once

#include "painting.h"

cPainting PaintWheel();
