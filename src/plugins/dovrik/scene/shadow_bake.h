// Stored shadows: the pictures that a scene's shadow boxes lay over it from above.
#pragma once

#include <cstdint>
#include <functional>

class cEditedScene;

struct T_SHADOW_BLUR
{
    uint32_t passes;        // 0: sharp
    uint32_t neighbours;    // 4 or 8
};

// Hears what is being worked on; true stops the work.
using T_SHADOW_PROGRESS = std::function<bool(const char* name, uint32_t percent)>;

// Paints the picture of every box anew and shows it; a scene without a box gets one. A stop leaves the box at hand as it was.
void WorldToolCalcShadows(cEditedScene& edited, T_SHADOW_BLUR blur, const T_SHADOW_PROGRESS& progress);

// Those that were painted here, each over the texture that it replaces. False when one can't be written.
bool WorldToolSaveShadowMaps(const cEditedScene& edited);
