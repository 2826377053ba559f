// The 3D layer: scenes, views and effects.
#pragma once

#include <cstdint>

void     InitVision(uint32_t shaderMode);       // 0 none, 1, 2; limited to GetMaxShaderMode
void     KillVision();
uint32_t GetMaxShaderMode();

void InitParticules();
void KillParticules();
