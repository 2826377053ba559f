// Battery and wireless state of a laptop.
#pragma once

#include <cstdint>

void InitLaptopStatus(uint32_t networkInterface);       // 0: the one towards the network
void KillLaptopStatus();
