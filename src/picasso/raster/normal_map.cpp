/*
 * Makes normal and bump maps from colour pixels and converts finished ones between modes.
 * BuildNormalMap first decides what the picture is: a grey one is taken as heights and its slopes
 * become vectors, any other as vectors stored as colours. WriteNormal is the common exit that
 * encodes a vector for the target mode, along with the light of its pixel. ConvertNormalMapMode
 * changes a texture's own data through the same writer and then reactivates the texture.
 */
#include "picasso/raster/normal_map.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <cstring>

#include "exec/resource/resource.h"
#include "picasso/raster/raster_internal.h"
#include "picasso/texture/texture.h"
#include "vuzivov/vector.h"

namespace
{
// Red and green are each compared with blue, so a difference of 5 still counts as grey, which
// allows for small losses in the picture.
constexpr int32_t GREY_TOLERANCE = 5;

// The byte order of a 0xAARRGGBB word in little-endian memory, so pixel data can be read through
// it directly.
struct T_PIXEL
{
    uint8_t b, g, r, a;
};

// --- Writing vectors

uint16_t PackL6V5U5(int32_t u, int32_t v, uint8_t light)
{
    // From the low end: 5 bits of u, 5 of v, 6 of light. The masks cut off the sign bits of
    // negative values: u 127, v -127 and light 255 give 15, 16 and 63, packed as 0xFE0F.
    return uint16_t((u >> 3 & 0x1F) | (v >> 3 & 0x1F) << 5 | light >> 2 << 10);
}

// A unit vector with the light of its pixel: alpha, or the luminance of the bump modes.
void WriteNormal(const fvector& normal, uint8_t light, uint32_t mode, uint8_t* out)
{
    // Maps -1 to 1 onto -127 to 127. The later cast to a byte keeps the two's complement bits that
    // SlopesNormal reads back as int8_t.
    const auto signedByte = [](float value) { return int32_t(value * 127.0f); };
    switch (mode)
    {
    case MODE_AXYZ_8888:
    {
        const uint32_t colour = uint32_t{light} << 24 | FVectorToRGB(&normal);
        memcpy(out, &colour, sizeof(colour));
        break;
    }
    // Just two components are stored; z and the light are dropped.
    case MODE_V8U8:
        out[0] = uint8_t(signedByte(normal.x));
        out[1] = uint8_t(signedByte(normal.y));
        break;
    case MODE_X8L8V8U8:
        out[0] = uint8_t(signedByte(normal.x));
        out[1] = uint8_t(signedByte(normal.y));
        out[2] = light;
        out[3] = 0xFF;
        break;
    case MODE_V16U16:
    {
        const int16_t words[2] = {int16_t(normal.x * 32767.0f), int16_t(normal.y * 32767.0f)};
        memcpy(out, words, sizeof(words));
        break;
    }
    case MODE_L6V5U5:
    {
        const uint16_t word = PackL6V5U5(signedByte(normal.x), signedByte(normal.y), light);
        memcpy(out, &word, sizeof(word));
        break;
    }
    }
}

// --- Reading them

fvector ColourNormal(const T_PIXEL& pixel, float scale)
{
    // Spreads a byte over -scale to scale: with scale 1, 0 gives -1, 255 gives 1 and 128 gives
    // about 0.004, not exactly 0.
    const auto    axis = [=](uint8_t channel) { return float(channel) * 2.0f * scale / 255.0f - scale; };
    const fvector normal = {axis(pixel.r), axis(pixel.g), axis(pixel.b)};
    const float   length = FVectorNorm(&normal);
    // Only vectors that are too long are shortened, so that they fit the signed range when
    // written. Shorter ones keep their length.
    return length > 1.0f ? normal * (1.0f / length) : normal;
}

bool IsGreyHeightMap(const T_PIXEL* pixels, size_t count)
{
    return std::all_of(pixels, pixels + count, [](const T_PIXEL& pixel)
                       { return std::abs(pixel.b - pixel.r) <= GREY_TOLERANCE && std::abs(pixel.b - pixel.g) <= GREY_TOLERANCE; });
}

// --- Slopes of a height map

// The positions before and after one on an axis: around the picture, or the edge again.
struct T_NEIGHBOURS
{
    uint32_t before, after;
};

T_NEIGHBOURS NeighboursOf(uint32_t position, uint32_t size, bool wrap)
{
    const uint32_t last = size - 1;
    // With a size of 4, position 3 is followed by 0 when wrapping and by 3 again when not. The
    // size must be at least 1, since size - 1 would wrap round for 0.
    return {position ? position - 1 : wrap ? last : 0, position < last ? position + 1 : wrap ? 0 : last};
}

void BuildFromHeights(const T_PIXEL* pixels, uint8_t* out, uint32_t mode, uint32_t width, uint32_t height, float scale, uint32_t wrapFlags)
{
    const uint32_t bytes = GetModeBytesPerPixel(mode);
    // Heights come as bytes; dividing by 255 makes the strength independent of that range.
    const float    slopeScale = scale / 255.0f;
    for (uint32_t y = 0; y < height; ++y)
    {
        const T_NEIGHBOURS rows = NeighboursOf(y, height, wrapFlags & NORMAL_MAP_WRAP_Y);
        const T_PIXEL*     top = pixels + size_t{rows.before} * width;
        const T_PIXEL*     middle = pixels + size_t{y} * width;
        const T_PIXEL*     bottom = pixels + size_t{rows.after} * width;
        for (uint32_t x = 0; x < width; ++x, out += bytes)
        {
            const auto [left, right] = NeighboursOf(x, width, wrapFlags & NORMAL_MAP_WRAP_X);
            // A Sobel filter over blue, which stands for the grey. It takes left minus right, so
            // ground rising to the right leans the vector left: a step from 0 to 255 at scale 1
            // gives -1020, a slope of -4 and an x of about -0.97.
            const int32_t across = top[left].b + 2 * middle[left].b + bottom[left].b - top[right].b - 2 * middle[right].b - bottom[right].b;
            const int32_t down = bottom[left].b + 2 * bottom[x].b + bottom[right].b - top[left].b - 2 * top[x].b - top[right].b;
            const float   slopeX = float(across) * slopeScale, slopeY = float(down) * slopeScale;
            // The 1 is the z of the vector before scaling, so the length is never 0 and flat
            // ground gives (0, 0, 1).
            const float   length = std::sqrt(slopeX * slopeX + slopeY * slopeY + 1.0f);
            WriteNormal({slopeX / length, slopeY / length, 1.0f / length}, middle[x].a, mode, out);
        }
    }
}
}

void BuildNormalMap(const uint8_t* source, uint8_t* destination, uint32_t mode, uint32_t width, uint32_t height, float scale,
                    uint32_t wrapFlags)
{
    // The destination stays untouched for modes that hold no normals.
    if (!HoldsNormals(mode))
        return;
    const auto*  pixels = reinterpret_cast<const T_PIXEL*>(source);
    const size_t count = size_t{width} * height;
    if (IsGreyHeightMap(pixels, count))
        return BuildFromHeights(pixels, destination, mode, width, height, scale, wrapFlags);
    // The picture already is a normal map in the layout of this mode, so it is copied as it stands
    // and scale has no effect.
    if (mode == MODE_AXYZ_8888)
    {
        memcpy(destination, source, count * sizeof(T_PIXEL));
        return;
    }
    const uint32_t bytes = GetModeBytesPerPixel(mode);
    for (size_t i = 0; i < count; ++i)
        WriteNormal(ColourNormal(pixels[i], scale), pixels[i].a, mode, destination + i * bytes);
}

// --- Between the modes

namespace
{
// A bump map's slopes count half: its materials were tuned to that.
fvector SlopesNormal(int8_t u, int8_t v)
{
    // The factor comes to 1/255, so no component goes beyond about 0.5. The two squares together
    // stay near 0.5 at most, and the root below never gets a negative number.
    constexpr float SCALE = 2.0f * 0.5f / 255.0f;
    const float     x = u * SCALE, y = v * SCALE;
    return {x, y, std::sqrt(1.0f - x * x - y * y)};
}

void ConvertInPlace(uint8_t* data, size_t count, uint32_t from, uint32_t to)
{
    // The new pixels are never larger, so none is overwritten before it is read.
    const uint32_t bytes = GetModeBytesPerPixel(to);
    for (size_t i = 0; i < count; ++i)
    {
        T_PIXEL pixel;
        // Copied out first, because the write below may land on the same bytes.
        memcpy(&pixel, data + i * sizeof(pixel), sizeof(pixel));
        // The fields hold what WriteNormal put there for this mode: u in the first byte, v in the
        // second and the light in the third, read here through the names b, g and r.
        if (from == MODE_X8L8V8U8)
            WriteNormal(SlopesNormal(int8_t(pixel.b), int8_t(pixel.g)), pixel.r, to, data + i * bytes);
        else
            WriteNormal(ColourNormal(pixel, 1.0f), pixel.a, to, data + i * bytes);
    }
}
}

void ConvertNormalMapMode(T_TEXTURE* texture, uint32_t mode)
{
    const bool toBumps = texture->mode == MODE_AXYZ_8888 && (mode == MODE_L6V5U5 || mode == MODE_X8L8V8U8);
    const bool toVectors = texture->mode == MODE_X8L8V8U8 && mode == MODE_AXYZ_8888;
    // Textures without data and other pairs of modes leave here with the resource still active.
    if (!texture->data || (!toBumps && !toVectors))
        return;
    ConvertInPlace(texture->data, texture->dataSize / sizeof(T_PIXEL), texture->mode, mode);
    // Set only after the pixels are converted, which needs the old mode, and before the texture is
    // activated again, so that activation meets the new mode with the new pixels.
    texture->mode = mode;
    DeactivateResource(texture);
    ActivateResource(texture);
}
