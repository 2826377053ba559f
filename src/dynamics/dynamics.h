// The physics world.
#pragma once

#include <cstdint>

bool NewDynamicsWorld(uint32_t pairRoot, uint32_t contacts);
void KillDynamicsWorld();
