// Textures that no picture stands for: render targets, single colours, patterns and the cube of directions.
#include <algorithm>
#include <cstring>

#include "picasso/card_options.h"
#include "picasso/picasso_base.h"
#include "picasso/texture/texture_convert.h"
#include "picasso/texture/texture_internal.h"
#include "vuzivov/vector.h"

namespace
{
// Makes textures whose texels are computed here, or which are left for the card to draw into. The
// creators fill a T_TEXTURE_INIT, put a record into the list _PicassoBase->textures and activate
// it last, so that texels written to texture->data are there before the card takes the texture. A
// step that fails gives null. SetTexelColour also serves textures made elsewhere, as long as their
// pixels are in memory.
constexpr uint32_t CARD_ONLY = RES_OWN_NAME | RES_ON_CARD | RES_CARD_ONLY;

T_TEXTURE* CreateCardTexture(const char* name, T_TEXTURE_INIT* init)
{
    return static_cast<T_TEXTURE*>(CreateResource(&_PicassoBase->textures, name, init, CARD_ONLY));
}

// To the card. A texture that it doesn't take is gone afterwards.
T_TEXTURE* Activated(T_TEXTURE* texture)
{
    return ActivateResource(texture) ? texture : nullptr;
}

uint32_t ScreenSide(uint32_t side, uint32_t screen)
{
    // Halving keeps a power of two a power of two: 1024 on a screen 800 wide becomes 512, and a
    // side that fits stays as it is.
    while (side > screen)
        side /= 2;
    return side;
}

// From 0 at the first to 1 at the last.
float PartOf(uint32_t index, uint32_t count)
{
    // A single texel would divide by zero, so it gets 0. Of five texels the third gets 2 / 4 =
    // 0.5.
    return count > 1 ? float(index) / float(count - 1) : 0.0f;
}

uint32_t PackClamped(const T_FCOLOUR& colour)
{
    // Clamped first, because a float beyond the integer's range has no defined conversion. The
    // fraction is dropped: 0.5 gives 127.
    const auto byte = [](float channel) { return uint8_t(int32_t(std::clamp(channel, 0.0f, 1.0f) * 255.0f)); };
    return GetConstantRGBA(byte(colour.r), byte(colour.g), byte(colour.b), byte(colour.a));
}

// From the cube's centre to a point of a face, whose coordinates run from -1 to 1.
fvector CubeDirection(uint32_t face, float u, float v)
{
    // In the order +x, -x, +y, -y, +z, -z. One component is always 1 or -1, so the vector never
    // has length zero when it is normalised.
    const fvector faces[] = {{1, -v, -u}, {-1, -v, u}, {u, 1, v}, {u, -1, -v}, {u, -v, 1}, {-u, -v, -1}};
    fvector       direction = faces[face];
    FVectorNormal(&direction, &direction);
    return direction;
}

uint32_t TexelIndex(float at, uint32_t size)
{
    // Coordinates outside 0 to 1 wrap around. With 8 texels 1.25 gives 10 % 8 = 2, while -0.25
    // gives -2, as the remainder keeps its sign, and the next line makes it 6. The size must not
    // be 0.
    const int32_t index = int32_t(float(size) * at) % int32_t(size);
    return uint32_t(index < 0 ? index + int32_t(size) : index);
}
}

T_TEXTURE* CreateEmptyTexture(const char* name, uint32_t flags, uint32_t mode, uint32_t width, uint32_t height, uint32_t levels)
{
    T_TEXTURE_INIT init = {};
    CalcMipLevels(&init, width, height, levels);
    init.flags = flags | TEXTURE_RENDER_TARGET;
    init.mode = mode;
    init.scale = 1.0f;
    init.addressU = init.addressV = ADDRESS_CLAMP;
    T_TEXTURE* texture = CreateCardTexture(name, &init);
    return texture ? Activated(texture) : nullptr;
}

T_TEXTURE* CreateScreenTexture(const char* name, uint32_t flags, uint32_t mode, uint32_t width, uint32_t height, uint32_t levels)
{
    const T_PICASSO_BASE* base = _PicassoBase;
    // The corners are both inside the screen, hence the 1: x0 = 0 and x1 = 639 are 640 pixels.
    return CreateEmptyTexture(name, flags, mode, ScreenSide(width, base->x1 - base->x0 + 1u),
                              ScreenSide(height, base->y1 - base->y0 + 1u), levels);
}

void SetTexelColour(T_TEXTURE* texture, float u, float v, uint8_t r, uint8_t g, uint8_t b, uint8_t a)
{
    if (!texture->data || !texture->width || !texture->height)
        return;
    const size_t  index = size_t{TexelIndex(v, texture->height)} * texture->width + TexelIndex(u, texture->width);
    const uint8_t light = std::max({r, g, b});
    // The type passed in sets both the bytes written and the step between texels. The casts in the
    // cases below are therefore needed: a plain int would be stored four bytes wide.
    const auto    store = [=]<class T>(T texel) { memcpy(texture->data + index * sizeof(T), &texel, sizeof(T)); };
    switch (texture->mode)
    {
    case MODE_A_8:
    case MODE_I_8: store(a); break;
    // The shift binds tighter than the or: alpha 0x80 and light 0xC8 give 0x8C.
    case MODE_AI_44: store(uint8_t((a & 0xF0) | light >> 4)); break;
    case MODE_RGB_565: store(PackRGB565(r, g, b)); break;
    // Shifting down drops the low four bits before each channel moves to its place: a 0xFF, r
    // 0x12, g 0x34, b 0x56 give 0xF135.
    case MODE_ARGB_4444: store(uint16_t(a >> 4 << 12 | r >> 4 << 8 | g >> 4 << 4 | b >> 4)); break;
    case MODE_AI_88: store(uint16_t(a << 8 | light)); break;
    case MODE_ARGB_8888: store(GetConstantRGBA(r, g, b, a)); break;
    }
}

T_TEXTURE* CreateTextureFromColour(uint32_t mode, uint8_t r, uint8_t g, uint8_t b, uint8_t a)
{
    t_List* list = &_PicassoBase->textures;
    char    name[16];
    // The name is the key by which a later request for the colour finds this texture: 255, 0, 128,
    // 255 is "DC_ff0080ff". It takes 12 bytes with its end.
    snprintf(name, sizeof(name), "DC_%02x%02x%02x%02x", r, g, b, a);
    if (FindNode(list->head, name))
        return OpenResourceAs<T_TEXTURE>(list, name, CARD_ONLY | RES_SHARE | RES_ACTIVATE);

    // Levels and aspect stay zero, which means a side of 2^0 = 1 texel.
    T_TEXTURE_INIT init = {};
    init.mode = mode;
    init.scale = 1.0f;
    T_TEXTURE* texture = CreateCardTexture(name, &init);
    if (!texture)
        return nullptr;
    SetTexelColour(texture, 0, 0, r, g, b, a);
    return Activated(texture);
}

T_TEXTURE* CreateProceduralTexture(const char* name, uint32_t mode, uint32_t width, uint32_t height, T_TEXEL_FUNCTION function, void* user)
{
    T_TEXTURE_INIT init = {};
    CalcMipLevels(&init, width, height, 1);
    init.mode = mode;
    init.scale = 1.0f;
    init.addressU = init.addressV = ADDRESS_CLAMP;
    // The loop below writes 32-bit texels, so a mode of another size is refused before a record
    // exists.
    T_TEXTURE* texture = GetModeBytesPerPixel(mode) == sizeof(uint32_t) ? CreateCardTexture(name, &init) : nullptr;
    if (!texture || !texture->data)
        return nullptr;

    auto* texel = reinterpret_cast<uint32_t*>(texture->data);
    for (uint32_t y = 0; y < height; ++y)
    {
        for (uint32_t x = 0; x < width; ++x)
        {
            // Zeroed for each texel: a channel that the function leaves alone becomes 0 and
            // doesn't carry over from its neighbour.
            T_FCOLOUR colour = {};
            function(&colour, user, PartOf(x, width), PartOf(y, height));
            *texel++ = PackClamped(colour);
        }
    }
    return Activated(texture);
}

T_TEXTURE* CreateNormalizationCubeMap(uint32_t size)
{
    T_TEXTURE_INIT init = {};
    CalcMipLevels(&init, size, size, 1);
    init.flags = TEXTURE_CUBE;
    init.mode = MODE_ARGB_8888;
    init.scale = 1.0f;
    T_TEXTURE* texture = CreateCardTexture("NormalizeMap", &init);
    if (!texture || !texture->data)
        return nullptr;

    auto* texel = reinterpret_cast<uint32_t*>(texture->data);
    // The faces lie side by side, so one row runs through all six before the next begins. At size
    // 4, column 3 of row 1 in face 2 is texel 24 + 8 + 3 = 35.
    for (uint32_t row = 0; row < size; ++row)
    {
        for (uint32_t face = 0; face < FaceCount(TEXTURE_CUBE); ++face)
        {
            for (uint32_t column = 0; column < size; ++column)
            {
                const fvector direction = CubeDirection(face, 2 * PartOf(column, size) - 1, 2 * PartOf(row, size) - 1);
                *texel++ = FVectorToRGB(&direction);
            }
        }
    }
    return Activated(texture);
}
