// What the sources of the skins share.
#pragma once

#include "game/skin/skin_set.h"

constexpr uint32_t SKIN_VERSION = 3;
constexpr uint32_t BAKED_LEVELS = 9;

T_SKIN_LAYER* NewSkinLayers(uint32_t count);            // with their defaults; null for none
void          FreeSkinLayers(T_SKIN_LAYER* layers);
uint32_t      CountZoneLayers(const T_VEHICLE_SKINS* set);
void          ExchangeSkinTexture(T_TEXTURE** held, T_TEXTURE* texture);     // takes its use over, and gives the old one's back
const char*   FileNameIn(const char* path);
void          NameSkinAfterFile(T_SKIN* skin, const char* path);
