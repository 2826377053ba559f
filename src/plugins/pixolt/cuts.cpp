/*
 * Converts a texture's cuts between texture coordinates and whole pixels, and fills the free parts
 * of a texture with a grid of cuts. An edit runs from ReadCuts through a changed list to
 * WriteCuts, which replaces the texture's whole table. Far edges are inclusive in pixels and
 * exclusive in coordinates, so one is taken off on the way in and added on the way out.
 */
#include "plugins/pixolt/cuts.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "picasso/texture/texture.h"

static int32_t ToPixels(float value, float scale)
{
    const float pixels = value * scale;
    // A product of 32767 or more in size becomes 0, and so does NaN, as its comparison is false.
    // This keeps lround and the cast in range.
    return std::abs(pixels) < INT16_MAX ? int32_t(std::lround(pixels)) : 0;     // files hold anything
}

static T_PIXEL_CUT InPixels(const T_TEXTURE* texture, const T_TEX_CUT& cut)
{
    const float width = texture->width, height = texture->height;
    // With a width of 256, u1 = 0.5 becomes 128 - 1 = 127, and InCoordinates turns it back into
    // 128 / 256. The lower limit of 0 keeps an all-zero cut empty instead of giving it an edge of
    // -1.
    return {ToPixels(cut.u0, width), ToPixels(cut.v0, height), std::max(ToPixels(cut.u1, width) - 1, 0),
            std::max(ToPixels(cut.v1, height) - 1, 0), ToPixels(cut.hotX, 1), ToPixels(cut.hotY, 1)};
}

static T_TEX_CUT InCoordinates(const T_TEXTURE* texture, const T_PIXEL_CUT& cut)
{
    const float width = texture->width, height = texture->height;
    // Written as zeroes, since adding one to the far edge would give a deleted cut a size.
    if (cut.IsEmpty())
        return {};
    return {cut.x0 / width, cut.y0 / height, std::min((cut.x1 + 1) / width, 1.0f), std::min((cut.y1 + 1) / height, 1.0f),
            float(cut.hotX), float(cut.hotY)};
}

T_PIXEL_CUTS ReadCuts(const T_TEXTURE* texture)
{
    T_PIXEL_CUTS cuts;
    if (texture->cuts)
        for (const T_TEX_CUT& cut : *texture->cuts)
            cuts.push_back(InPixels(texture, cut));
    return cuts;
}

void WriteCuts(T_TEXTURE* texture, const T_PIXEL_CUTS& cuts)
{
    std::map<T_PIXEL_CUT, T_TEX_CUT> exact;
    if (texture->cuts)
    {
        // The old coordinates must be copied before EmptyTable clears them. Of cuts that round to
        // the same pixels, emplace keeps the first.
        for (const T_TEX_CUT& cut : *texture->cuts)
            exact.emplace(InPixels(texture, cut), cut);
        EmptyTable(texture->cuts);
    }
    // try_emplace finds the old coordinates of an unchanged cut and inserts computed ones for a
    // new cut. Rounding errors therefore don't build up over repeated edits.
    for (const T_PIXEL_CUT& cut : cuts)
        AddCutPosToTexture(texture, &exact.try_emplace(cut, InCoordinates(texture, cut)).first->second);
}

void TextureToolCutGrid(T_PIXEL_CUTS* cuts, int32_t width, int32_t height, int32_t stepX, int32_t stepY)
{
    // A step of 0 would never end the loops below.
    if (stepX < 1 || stepY < 1)
        return;
    // Cells are tested against the cuts that were there at the start, not against those added in
    // this run.
    const T_PIXEL_CUTS before = *cuts;
    for (int32_t y = 0; y < height; y += stepY)
        for (int32_t x = 0; x < width; x += stepX)
        {
            const T_PIXEL_CUT cell  = {x, y, std::min(x + stepX - 1, width), std::min(y + stepY - 1, height)};
            const auto        meets = [&cell](const T_PIXEL_CUT& cut)
            {
                return !cut.IsEmpty() && cut.x0 <= cell.x1 && cell.x0 <= cut.x1 && cut.y0 <= cell.y1 && cell.y0 <= cut.y1;
            };
            if (std::ranges::none_of(before, meets))
                cuts->push_back(cell);
        }
}
