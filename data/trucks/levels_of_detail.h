// Coarser copies of a model for when it is far away.
#pragma once

#include <span>

#include "scene_writer.h"

// The object becomes a group of that name whose first level it is. Its parts change their level with it, and must have no
// digits in their names. Lamps, grilles and plates, which lie on its panels, have materials of their own.
void AddLevelsOfDetail(T_MODEL_SCENE* scene, const std::string& name, std::span<const uint16_t> onPanels);
