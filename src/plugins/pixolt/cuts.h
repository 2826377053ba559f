// The cuts of a texture in pixels, as the user edits them. Textures hold them in texture coordinates.
#pragma once

#include <compare>
#include <cstdint>
#include <vector>

struct T_TEXTURE;

struct T_PIXEL_CUT
{
    int32_t x0, y0, x1, y1;     // the last column and row belong to it
    int32_t hotX, hotY;         // from x0, y0

    bool IsEmpty() const { return x0 == 0 && x1 == 0; }     // deleted; it keeps the numbers of the others until they are compacted
    auto operator<=>(const T_PIXEL_CUT&) const = default;
};
using T_PIXEL_CUTS = std::vector<T_PIXEL_CUT>;

T_PIXEL_CUTS ReadCuts(const T_TEXTURE* texture);
void         WriteCuts(T_TEXTURE* texture, const T_PIXEL_CUTS& cuts);       // one that is unchanged keeps its exact coordinates

// Adds the cells of a grid, row by row, but for those that meet a cut.
void TextureToolCutGrid(T_PIXEL_CUTS* cuts, int32_t width, int32_t height, int32_t stepX, int32_t stepY);
