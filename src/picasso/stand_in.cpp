// Stands in for what of the 2D layer's start and stop isn't there yet; the real functions take precedence.
#include "picasso/display.h"
#include "picasso/images/image_files.h"
#include "picasso/picasso_base.h"

#define UNTIL_BUILT __attribute__((weak))

UNTIL_BUILT bool     InitPicasso(void*) { return true; }
UNTIL_BUILT void     KillPicasso() {}
UNTIL_BUILT void     InitImageFormats() {}
UNTIL_BUILT uint32_t FindScreenModeIndex(const char*, uint32_t, uint32_t) { return 0; }
