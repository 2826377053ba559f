// Stands in for the physics world until it is there.
#include "dynamics/dynamics.h"

bool NewDynamicsWorld(uint32_t, uint32_t) { return true; }
void KillDynamicsWorld() {}
