// A page as the designer wrote it. That takes some of the engine's names over, so it has a file of its own.
#include "plugins/loomby/page_source.h"

#include "samples/page.inc"
