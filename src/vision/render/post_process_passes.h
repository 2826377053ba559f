// What the passes of post-processing need beside their textures.
#pragma once

#include <cstdint>

void CalcPostProcessTables(uint32_t width, uint32_t height);        // where the passes take their samples, for a screen's size
void RegisterPostProcessTime();                                     // the time of all passes, among those that the tools show
