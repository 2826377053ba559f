// Normal and bump maps from height maps or colour normal maps.
#pragma once

#include <cstdint>

struct T_TEXTURE;

enum T_NORMAL_MAP_WRAP : uint32_t
{
    NORMAL_MAP_WRAP_X   = 1,
    NORMAL_MAP_WRAP_Y   = 2,
    NORMAL_MAP_MIRROR_X = 4,
    NORMAL_MAP_MIRROR_Y = 8,
};

// From pixels of MODE_ARGB_8888. A grey picture is a height map. Scale is the strength of the slopes.
void BuildNormalMap(const uint8_t* pixels, uint8_t* destination, uint32_t mode, uint32_t width, uint32_t height,
                    float scale, uint32_t wrapFlags);

// In place between MODE_AXYZ_8888 and the bump modes; other pairs change nothing.
void ConvertNormalMapMode(T_TEXTURE* texture, uint32_t mode);
