// The lines that the scene tool draws over a scene, through the active 3D context.
#pragma once

#include <cstdint>

class WorldToolState;
struct T_CAMERA;
struct T_COLSCAN_INFO;

void WorldToolDrawOverlays(const WorldToolState& tool, const T_CAMERA& camera);
void WorldToolOutlineTriangle(const T_COLSCAN_INFO& hit, uint32_t colour);
