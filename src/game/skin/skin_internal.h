// What the sources of the skins share.
#pragma once

#include "game/skin/skin.h"

constexpr uint32_t SKIN_VERSION = 3;

T_SKIN_LAYER* NewSkinLayers(uint32_t count);            // with their defaults; null for none
void          FreeSkinLayers(T_SKIN_LAYER* layers);
void          NameSkinAfterFile(T_SKIN* skin, const char* path);
