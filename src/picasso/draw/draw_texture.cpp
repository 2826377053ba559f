// Textures queued as quads.
#include "picasso/draw/draw_texture.h"

#include <algorithm>

#include "picasso/display/clip.h"
#include "picasso/display/drawing_mode.h"
#include "picasso/display/render_state.h"
#include "picasso/draw/draw_buffers.h"
#include "picasso/draw/quad.h"
#include "picasso/raster/colour.h"
#include "vuzivov/matrix.h"

// Turns texture draws into quads that wait for the flush. The draw methods work out a rectangle
// from position, size and hot spot together with its texture coordinates; QueueTexturedQuad clips
// it and sends cube textures down their own path with direction coordinates. QueueQuad then
// reserves room, extends or starts a run in the buffer and writes the vertices. The tint goes into
// the vertices at that moment, while this mask and the texture factor are kept with the run, so
// later changes to them do not touch quads already queued.
uint32_t TextureChannelMask = CHANNELS_ALL;

namespace
{
uint32_t constantColour = COLOUR_WHITE;

// The constant colour times the texture factor. A colour that SetConstantColour gave to both counts once.
uint32_t QuadColour()
{
    const uint32_t factor = GetTextureConstantColour();
    if (factor == COLOUR_WHITE || factor == constantColour)
        return constantColour;
    // Each channel is scaled as a fraction of 255 and rounded down: 0x80 times 0x80 gives 0x40.
    // The alpha comes from the constant colour alone.
    const auto channel = [=](uint32_t shift) { return uint8_t((constantColour >> shift & 0xFF) * (factor >> shift & 0xFF) / 0xFF); };
    return GetConstantRGBA(channel(16), channel(8), channel(0), uint8_t(constantColour >> 24));
}

uint32_t ModeOf(const T_TEXTURE* texture)
{
    uint32_t mode = DRAW_TEXTURE_OPAQUE;
    // Alpha in use wins over TEXTURE_BLEND.
    if (texture->alphaInUse)
        mode = DRAW_TEXTURE_ALPHA;
    else if (texture->textureFlags & TEXTURE_BLEND)
        mode = DRAW_TEXTURE_CONSTANT;
    // Additive textures keep the mode's other bits but trade the blend for an add.
    return texture->textureFlags & TEXTURE_ADDITIVE ? (mode & ~DRAW_BLEND) | DRAW_ADD : mode;
}

uint32_t FilterOf(const T_TEXTURE* texture)
{
    return texture->textureFlags & TEXTURE_LINEAR ? FILTER_LINEAR : FILTER_POINT;
}

uint32_t BestFilterOf(const T_TEXTURE* texture)
{
    return texture->textureFlags & TEXTURE_ANISOTROPIC ? uint32_t{FILTER_ANISOTROPIC} : FilterOf(texture);
}

// --- Faces of cube textures: the texture coordinates are directions from the cube's centre.

struct T_CUBE_FACE
{
    // Unit vectors: normal points from the centre to the face, up lies in the face. The third axis
    // comes from their cross product.
    fvector normal, up;
};
// Ordered +x, -x, +y, -y, +z, -z; the face number is the index.
constexpr T_CUBE_FACE CUBE_FACES[6] = {
    {{1, 0, 0}, {0, 1, 0}}, {{-1, 0, 0}, {0, 1, 0}}, {{0, 1, 0}, {0, 0, -1}},
    {{0, -1, 0}, {0, 0, 1}}, {{0, 0, 1}, {0, 1, 0}}, {{0, 0, -1}, {0, 1, 0}},
};

// The coordinates of the quad run over the face from 0 to 1.
void FillCubeFaceQuad(T_CUBE_VERTEX* out, const T_QUAD& quad, uint32_t face, bool worldAligned)
{
    // Face numbers above 5 take the last face. The axes are a copy because their signs change
    // below.
    T_CUBE_FACE axes = CUBE_FACES[std::min(face, 5u)];
    fvector     right = FCrossProduct(axes.up, axes.normal);
    // World alignment looks at the opposite side, with normal and right reversed. Otherwise only
    // up is reversed: v grows downwards on the screen, so the top edge then points towards the
    // face's up.
    if (worldAligned)
    {
        right = -right;
        axes.normal = -axes.normal;
    }
    else
    {
        axes.up = -axes.up;
    }

    const uint32_t colour = QuadColour();
    const auto     corner = [&](T_CUBE_VERTEX* vertex, float x, float y, float u, float v)
    {
        // Maps 0 to 1 onto -1 to 1 about the face's centre: u and v of 0.5 give the normal itself,
        // and a u clipped to 0.25 gives half a step against right.
        const fvector direction = axes.normal + right * (2.0f * u - 1.0f) + axes.up * (2.0f * v - 1.0f);
        *vertex = {x - PIXEL_CENTRE, y - PIXEL_CENTRE, vertex->z, vertex->rhw, colour, direction.x, direction.y, direction.z};
    };
    const auto& [u0, v0, u1, v1] = quad.uv;
    // Two triangles share the edge from top right to bottom left, so those corners are written
    // twice.
    corner(&out[0], quad.x0, quad.y0, u0, v0);
    corner(&out[1], quad.x1, quad.y0, u1, v0);
    corner(&out[2], quad.x0, quad.y1, u0, v1);
    corner(&out[3], quad.x1, quad.y1, u1, v1);
    corner(&out[4], quad.x0, quad.y1, u0, v1);
    corner(&out[5], quad.x1, quad.y0, u1, v0);
}

// --- Queueing

template <class Vertex, class Fill>
void QueueQuad(T_TEXTURE_BUFFER* buffer, T_TEXTURE* texture, uint32_t filter, Fill fill)
{
    // Room comes first, because AddTextureBatch counts the six vertices into the run at once. A
    // run with vertices that were never written would shift the data of every later run in
    // DrawTextureRuns.
    auto* out = ReserveVertices<Vertex>(&buffer->vertices, QUAD_VERTICES);
    if (!out || !AddTextureBatch(buffer, texture, ModeOf(texture), filter))
        return;
    fill(out);
    CommitVertices(&buffer->vertices, QUAD_VERTICES);
}

void QueueCubeFace(T_TEXTURE* texture, uint32_t face, T_QUAD quad)
{
    // ClipQuad trims the rectangle in place, which is why quad is passed by value. False means
    // nothing is left to draw.
    if (!ClipQuad(&quad))
        return;
    const bool worldAligned = texture->textureFlags & TEXTURE_WORLD_ALIGNED;
    QueueQuad<T_CUBE_VERTEX>(&DrawBuffers.cubes, texture, BestFilterOf(texture),
                             [&](T_CUBE_VERTEX* out) { FillCubeFaceQuad(out, quad, face, worldAligned); });
}

void QueueTexturedQuad(T_TEXTURE* texture, float x, float y, float w, float h, const T_UV_RECT& uv)
{
    T_QUAD quad = {x, y, x + w, y + h, uv};
    // A cube texture without a chosen face shows face 0. It leaves before the clipping here
    // because QueueCubeFace does its own.
    if (texture->textureFlags & TEXTURE_CUBE)
        return QueueCubeFace(texture, 0, quad);
    if (!ClipQuad(&quad))
        return;
    QueueQuad<T_TEX_VERTEX>(&DrawBuffers.textures, texture, BestFilterOf(texture),
                            [&](T_TEX_VERTEX* out) { FillTexturedQuad(out, quad, QuadColour()); });
}

T_UV_RECT SizeCutOf(const T_TEXTURE* texture)
{
    // Without a size cut the whole texture is used.
    const T_TEX_CUT* cut = GetTextureSizeCut(texture);
    return cut ? T_UV_RECT{cut->u0, cut->v0, cut->u1, cut->v1} : WHOLE_TEXTURE;
}
}

void SetConstantColour(uint32_t colour)
{
    // Both places get the same colour, which QuadColour recognises. Multiplied together, a tint of
    // 0x80 would darken to 0x40.
    constantColour = colour;
    NoteTextureConstantColour(colour);
}

uint32_t GetConstantColour()
{
    return constantColour;
}

void DrawTexture(T_TEXTURE* texture, float x, float y)
{
    uint32_t width, height;
    GetTextureDrawSize(texture, &width, &height);
    DrawTextureRect(texture, x, y, float(width), float(height));
}

void DrawTextureRect(T_TEXTURE* texture, float x, float y, float w, float h)
{
    // The hot spot counts in pixels and does not grow with w and h, unlike in DrawTextureScaledXY.
    QueueTexturedQuad(texture, x - texture->hotX, y - texture->hotY, w, h, SizeCutOf(texture));
}

void DrawTextureFrame(T_TEXTURE* texture, uint32_t face, float x, float y, float w, float h)
{
    const float left = x - texture->hotX, top = y - texture->hotY;
    QueueCubeFace(texture, face, {left, top, left + w, top + h, WHOLE_TEXTURE});
}

void DrawTextureCut(T_TEXTURE* texture, const T_TEX_CUT* cut, float x, float y)
{
    // Here the cut's hot spot is in pixels, and its size follows from the coordinates: u from 0.25
    // to 0.75 of a texture 128 wide gives 64 pixels.
    QueueTexturedQuad(texture, x - cut->hotX - texture->hotX, y - cut->hotY - texture->hotY, (cut->u1 - cut->u0) * texture->width,
                      (cut->v1 - cut->v0) * texture->height, {cut->u0, cut->v0, cut->u1, cut->v1});
}

void DrawTextureCutScaled(T_TEXTURE* texture, const T_TEX_CUT* cut, float x, float y, float scale)
{
    const float width = scale * texture->width, height = scale * texture->height;
    // Here the cut's hot spot is a fraction: 0.25 of a 64 pixel texture at scale 2 is 32 pixels.
    // The texture's own hot spot stays in unscaled pixels.
    QueueTexturedQuad(texture, x - cut->hotX * width - texture->hotX, y - cut->hotY * height - texture->hotY,
                      (cut->u1 - cut->u0) * width, (cut->v1 - cut->v0) * height, {cut->u0, cut->v0, cut->u1, cut->v1});
}

void DrawTextureScaled(T_TEXTURE* texture, float x, float y, float scale)
{
    DrawTextureScaledXY(texture, x, y, scale, scale);
}

void DrawTextureScaledXY(T_TEXTURE* texture, float x, float y, float scaleX, float scaleY)
{
    // The hot spot scales along with the texture, so the same point of the picture stays at x, y
    // at any scale.
    QueueTexturedQuad(texture, x - texture->hotX * scaleX, y - texture->hotY * scaleY, texture->width * scaleX,
                      texture->height * scaleY, WHOLE_TEXTURE);
}

void DrawRotScaleTexture(T_TEXTURE* texture, float x, float y, float angle, float scale)
{
    FMATRIX2 turn;
    MakeRot2D(&turn, angle);
    const auto turned = [&](float dx, float dy)
    {
        // The offset is scaled and turned about the hot spot first; the position is added
        // afterwards and so is not affected by either.
        const fvector2 offset = {dx * scale, dy * scale};
        fvector2       out;
        ApplyRot2D(&turn, &offset, &out);
        return fvector2{x - PIXEL_CENTRE + out.x, y - PIXEL_CENTRE + out.y};
    };

    // Edges relative to the hot spot: hotX 16 and a width of 64 give -16 to 48.
    const float    left = -texture->hotX, top = -texture->hotY, right = left + texture->width, bottom = top + texture->height;
    const fvector2 topLeft = turned(left, top), topRight = turned(right, top);
    const fvector2 bottomLeft = turned(left, bottom), bottomRight = turned(right, bottom);
    const uint32_t colour = QuadColour();
    QueueQuad<T_TEX_VERTEX>(&DrawBuffers.textures, texture, BestFilterOf(texture), [&](T_TEX_VERTEX* out)
    {
        SetCorner(&out[0], topLeft.x, topLeft.y, colour, 0.0f, 0.0f);
        SetCorner(&out[1], topRight.x, topRight.y, colour, 1.0f, 0.0f);
        SetCorner(&out[2], bottomLeft.x, bottomLeft.y, colour, 0.0f, 1.0f);
        SetCorner(&out[3], bottomRight.x, bottomRight.y, colour, 1.0f, 1.0f);
        SetCorner(&out[4], bottomLeft.x, bottomLeft.y, colour, 0.0f, 1.0f);
        SetCorner(&out[5], topRight.x, topRight.y, colour, 1.0f, 0.0f);
    });
}

void DrawTextureUV(T_TEXTURE* texture, float originX, float originY, float tileWidth, float tileHeight,
                   float x, float y, float w, float h, float scaleU, float scaleV)
{
    // Counts tiles from the origin: with origin 100, tile width 64 and scaleU 1, x 164 gives 1 and
    // x 228 gives 2. Coordinates beyond 1 go on as the texture's address mode says. The tile sizes
    // must not be zero.
    const auto u = [=](float at) { return (at - originX) / tileWidth * scaleU; };
    const auto v = [=](float at) { return (at - originY) / tileHeight * scaleV; };
    T_QUAD     quad = {x, y, x + w, y + h, {u(x), v(y), u(x + w), v(y + h)}};
    if (ClipQuad(&quad))
        QueueQuad<T_TEX_VERTEX>(&DrawBuffers.textures, texture, FilterOf(texture),
                                [&](T_TEX_VERTEX* out) { FillTexturedQuad(out, quad, QuadColour()); });
}
