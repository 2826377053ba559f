// Stand-ins that give way to the real functions as soon as those are linked.
#include "exec/memory.h"
#include "exec/text.h"

__attribute__((weak)) void     LoadUnits() {}
__attribute__((weak)) uint32_t CountFreeBlocks(uint16_t) { return 0; }
