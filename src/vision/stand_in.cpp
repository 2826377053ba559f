// Stands in for the start of the 3D layer until it is there: it draws nothing.
#include "vision/sfx/particle.h"
#include "vision/vision_base.h"

void     InitVision(uint32_t) {}
void     KillVision() {}
uint32_t GetMaxShaderMode() { return 0; }
void     InitParticules() {}
void     KillParticules() {}
