// Stands in for the 3D layer until it is there: it starts, stops and draws nothing.
#include "vision/vision.h"

void     InitVision(uint32_t) {}
void     KillVision() {}
uint32_t GetMaxShaderMode() { return 0; }
void     InitParticules() {}
void     KillParticules() {}
