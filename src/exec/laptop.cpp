#include "exec/laptop.h"

// No source of battery values is known here: everything reads as its default.
void InitLaptopStatus(uint32_t) {}
void KillLaptopStatus() {}
