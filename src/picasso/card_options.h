// What a resource's own options mean for all that goes onto the graphics card: textures, their banks and programs.
#pragma once

#include "exec/resource/resource.h"

constexpr uint32_t RES_ON_CARD   = RES_OPTION_0008;     // it goes there when it is activated,
constexpr uint32_t RES_CARD_ONLY = RES_OPTION_0004;     // and its copy in memory is freed
