/*
 * Composes a skin on the graphics card, in two render targets of the same size. The first gets the
 * paint and the stickers, and the second gets that result with the base picture and the lightmap
 * applied. NoteChanges compares the skin with what was drawn last and returns the areas that
 * differ, so BuildSkin redraws just those, through a viewport for each. It also stores the values
 * that DrawPaint reads, and so has to run before the passes. Where the fragment programs aren't
 * available, several blended passes take their place.
 */
#include "game/skin/skin_composition.h"

#include <algorithm>
#include <cmath>

#include "game/skin/sticker_shape.h"
#include "picasso/card_options.h"
#include "picasso/picasso.h"

namespace
{
// In pixels of the target, so the frame is equally thick around small and large stickers.
constexpr float    FRAME_WIDTH = 4;         // pixels
constexpr uint32_t TEXTURE_TIMES_VERTEX = DRAW_TEXTURE_OPAQUE | 0x1800;      // colour and alpha

// The values are indices into BLEND_FACTORS: a new one needs its row at the same place there.
enum T_BLEND : uint32_t
{
    REPLACE,
    OVER,               // by the picture's alpha
    OVER_COLOURS,       // the same, and the target keeps its alpha
    MULTIPLY,
    SHADE_COLOURS,      // multiplies as far as the vertex colour says, which must be a Grey
};

// Colour and alpha are blended apart, which is how a pass can change the colours and keep the
// target's alpha.
struct T_FACTORS
{
    uint32_t source, destination;
    uint32_t sourceAlpha, destinationAlpha;
};
// One row for each T_BLEND, in its order. OVER adds up coverage: alpha 0.5 over 0.5 gives 0.5 +
// 0.5 * 0.5 = 0.75. SHADE_COLOURS gives target * (texture * g + 1 - g) for an opaque texture and a
// vertex grey g: with a texel of 0.4 and g of 0.5 the target is multiplied by 0.7, and with g of 0
// it stays unchanged.
constexpr T_FACTORS BLEND_FACTORS[] = {
    {FACTOR_ONE, FACTOR_ZERO, FACTOR_ONE, FACTOR_ZERO},
    {FACTOR_SOURCE_ALPHA, FACTOR_INVERSE_SOURCE_ALPHA, FACTOR_ONE, FACTOR_INVERSE_SOURCE_ALPHA},
    {FACTOR_SOURCE_ALPHA, FACTOR_INVERSE_SOURCE_ALPHA, FACTOR_ZERO, FACTOR_ONE},
    {FACTOR_OTHER_COLOUR, FACTOR_ZERO, FACTOR_DESTINATION_ALPHA, FACTOR_ZERO},
    {FACTOR_OTHER_COLOUR, FACTOR_INVERSE_SOURCE_ALPHA, FACTOR_ZERO, FACTOR_ONE},
};

// --- Quads

void DrawQuad(T_TEXTURE* texture, T_TEX_VERTEX* quad, uint32_t colour, uint32_t blend, uint32_t address)
{
    // Pixel centres lie on whole coordinates.
    for (T_TEX_VERTEX* corner = quad; corner < quad + 4; ++corner)
        *corner = {corner->x - 0.5f, corner->y - 0.5f, 0, 1, colour, corner->u, corner->v};
    BindTextureClamped(0, texture);
    // After the binding, which clamps, so that a pass with repeats gets its wrapping.
    SetTextureAddressMode(0, address, address);
    SetBlendFunction(BLEND_FACTORS[blend].source, BLEND_FACTORS[blend].destination);
    SetAlphaBlendFunction(BLEND_FACTORS[blend].sourceAlpha, BLEND_FACTORS[blend].destinationAlpha);
    DrawTriangleFanUP(quad, 4, sizeof(T_TEX_VERTEX));
}

// A part of a sticker's shape, in the coordinates of T_STICKER_SHAPE::At.
struct T_PART
{
    // From -1 to 1 is the whole sticker in both directions; the parts of the frame reach beyond
    // that.
    float left, top, right, bottom;
};

void DrawPart(T_TEXTURE* texture, const T_STICKER_SHAPE& shape, const T_PART& part, float scale, uint32_t colour, uint32_t blend)
{
    T_TEX_VERTEX quad[4];
    InitVertexRectXY(quad, part.left, part.top, part.right - part.left, part.bottom - part.top);
    // The hot spot is the picture's centre, so twice its place is the picture's far edge, and
    // padding in the texture stays out. A hotX of 100 in a texture 256 wide ends at 0.78.
    InitVertexRectST(quad, 0, 0, 2.0f * texture->hotX / texture->width, 2.0f * texture->hotY / texture->height);
    for (T_TEX_VERTEX& corner : quad)
    {
        // At turns the shape's own coordinates into skin coordinates, and the scale turns those
        // into pixels of the target.
        const fvector2 place = shape.At(corner.x, corner.y);
        corner.x             = place.x * scale;
        corner.y             = place.y * scale;
    }
    DrawQuad(texture, quad, colour, blend, ADDRESS_CLAMP);
}

void DrawFrame(T_TEXTURE* white, const T_STICKER_SHAPE& shape, float scale)
{
    // The frame's width in units of the shape: with a half width of 50 and a scale of 0.5 the
    // sticker reaches 25 pixels from its centre, so x is 1 + 4 / 25 = 1.16. The sign of "half"
    // must not count here, or the frame would move inwards.
    const float x = 1 + FRAME_WIDTH / (std::fabs(shape.half.x) * scale), y = 1 + FRAME_WIDTH / (std::fabs(shape.half.y) * scale);
    // The upper and lower edges include the corners, and the two sides fill the height between
    // them.
    for (const T_PART& edge : {T_PART{-x, -y, x, -1}, {-x, 1, x, y}, {-x, -1, -1, 1}, {1, -1, x, 1}})
        DrawPart(white, shape, edge, scale, COLOUR_WHITE, REPLACE);
}

// --- Areas

// With room for the frame, within the target.
T_RPOS AreaOf(const T_STICKER_SHAPE& shape, int16_t side)
{
    const float    scale = static_cast<float>(side) / SKIN_SIDE;
    // Two corners are enough, since the other two lie opposite them about the centre and reach
    // equally far.
    const fvector2 a = shape.At(1, 1), b = shape.At(1, -1), &middle = shape.centre;
    const float    across = std::max(std::fabs(a.x - middle.x), std::fabs(b.x - middle.x)) * scale + 2 * FRAME_WIDTH;
    const float    down   = std::max(std::fabs(a.y - middle.y), std::fabs(b.y - middle.y)) * scale + 2 * FRAME_WIDTH;
    const auto     within = [side](float at) { return static_cast<int16_t>(std::clamp<float>(at, 0, side)); };
    // With a side of 1024, a centre at 100 and corners 60 away, the middle is at pixel 50 and the
    // reach is 60 * 0.5 + 8 = 38: x is 12 and the width 76. A shape that lies outside the target
    // is clamped to an empty area, which NoteChanges leaves out.
    const int16_t  x = within(middle.x * scale - across), y = within(middle.y * scale - down);
    return {x, y, static_cast<int16_t>(within(middle.x * scale + across) - x), static_cast<int16_t>(within(middle.y * scale + down) - y)};
}

// Areas that merely touch don't overlap: one from 0 with width 10 and one that starts at 10 stay
// apart.
bool Overlap(const T_RPOS& a, const T_RPOS& b)
{
    return a.x < b.x + b.w && b.x < a.x + a.w && a.y < b.y + b.h && b.y < a.y + a.h;
}

// One that overlaps others becomes one with them.
void AddArea(std::vector<T_RPOS>* areas, const T_RPOS& area)
{
    // Keeps the areas in the list free of overlaps, so that no part of the target is composed
    // twice in a build.
    const auto other = std::ranges::find_if(*areas, [&area](const T_RPOS& each) { return Overlap(each, area); });
    if (other == areas->end())
        return areas->push_back(area);
    const int16_t x = std::min(area.x, other->x), y = std::min(area.y, other->y);
    const T_RPOS  both = {x, y, static_cast<int16_t>(std::max(area.x + area.w, other->x + other->w) - x),
                          static_cast<int16_t>(std::max(area.y + area.h, other->y + other->h) - y)};
    areas->erase(other);
    // The joined area may reach others that neither part touched, so it is added in the same way.
    // Each round takes one area out of the list, so this ends.
    AddArea(areas, both);
}

// --- Resources

int16_t TargetSide()
{
    constexpr uint32_t SMALL_CARD = 0x1FFFFFFF;     // bytes
    // From 512 MB of texture memory the target has the full 2048 pixels a side, and below that
    // 1024. Sticker coordinates stay the same and are scaled when drawn.
    return _PicassoBase->textureMemory > SMALL_CARD ? SKIN_SIDE : SKIN_SIDE / 2;
}

T_TEXTURE* NewTarget(const char* name, int16_t side)
{
    return CreateEmptyTexture(name, TEXTURE_LINEAR, MODE_ARGB_8888, static_cast<uint32_t>(side), static_cast<uint32_t>(side), 1);
}

T_PROGRAM_RESOURCE* OpenProgram(const char* name)
{
    return OpenResourceAs<T_PROGRAM_RESOURCE>(&_PicassoBase->fragmentPrograms, name,
                                              RES_ACTIVATE | RES_SHARE | RES_OWN_NAME | RES_ON_CARD);
}

uint32_t Grey(uint8_t level)
{
    // The alpha gets the level too, as SHADE_COLOURS needs it equal to the colours.
    return GetConstantRGBA(level, level, level, level);
}
}

// The targets' initialisers read m_side, so the class must declare it before them. A target or
// plain texture that couldn't be made isn't reported here; BuildSkin tests for it.
cSkinComposer::cSkinComposer(bool mayUsePrograms)
    : m_side(TargetSide()), m_tempTarget(NewTarget("AA_GPU_Temp", m_side)), m_finalTarget(NewTarget("AA_GPU_Final", m_side)),
      m_white(CreateTextureFromColour(MODE_ARGB_8888, 0xFF, 0xFF, 0xFF, 0xFF)),
      m_clear(CreateTextureFromColour(MODE_ARGB_8888, 0xFF, 0xFF, 0xFF, 0))
{
    constexpr uint16_t OLDEST_PROGRAMS = 0x200;
    // Leaves before the programs are opened; DrawPaint and DrawFinish each test for their own and
    // otherwise draw with blending.
    if (!mayUsePrograms || GetFragmentProgramVersion() < OLDEST_PROGRAMS)
        return;
    m_buildProgram = OpenProgram("FP_build_skin");
    m_finalProgram = OpenProgram("FP_build_skin_final");
}

cSkinComposer::~cSkinComposer()
{
    for (T_RESOURCE* held : std::initializer_list<T_RESOURCE*>{m_tempTarget, m_finalTarget, m_white, m_clear,
                                                               m_buildProgram, m_finalProgram})
        if (held)
            RemoveResource(held);
}

// --- The passes. Each covers the whole target; the viewport keeps it to an area.

void cSkinComposer::Cover(T_TEXTURE* texture, uint32_t colour, uint32_t blend, float repeats) const
{
    // DrawPaint and DrawFinish rely on this: a picture the skin doesn't have simply skips its
    // pass.
    if (!texture)
        return;
    T_TEX_VERTEX quad[4];
    InitVertexRectXY(quad, 0, 0, m_side, m_side);
    InitVertexRectST(quad, 0, 0, repeats, repeats);
    DrawQuad(texture, quad, colour, blend, repeats == 1 ? ADDRESS_CLAMP : ADDRESS_WRAP);
}

void cSkinComposer::DrawPaint(const T_SKIN* skin) const
{
    T_TEXTURE* const grain   = skin->grain_texture;
    // How often the grain fits across the skin: a picture 256 wide repeats 8 times at scale 1 and
    // 4 times at 0.5. It is reckoned in skin coordinates, so the pattern looks the same on a
    // smaller target.
    const float      repeats = grain ? SKIN_SIDE * m_paint.grainScale / grain->width : 1;
    if (m_buildProgram)
    {
        // The order is what the program expects: the body's colour, the motif's colour, then the
        // gains with the repeats between them.
        T_FCOLOUR constants[3] = {{}, {}, {m_paint.colourGain / 255.0f, repeats, 0, m_paint.alphaGain / 255.0f}};
        IntToFColour(m_paint.body, &constants[0]);
        IntToFColour(skin->motif_texture ? m_paint.motif : 0, &constants[1]);
        // White stands in for a missing picture, so that no stage is left with a texture from an
        // earlier draw.
        BindTextureClamped(1, skin->motif_texture ? skin->motif_texture : m_white);
        BindTextureClamped(2, grain ? grain : m_white);
        SetTextureAddressMode(2, ADDRESS_WRAP, ADDRESS_WRAP);
        SetFragmentProgram(m_buildProgram);
        SetFragmentProgramConstants(0, &constants[0].r, std::size(constants));
        Cover(skin->base_texture ? skin->base_texture : m_clear, COLOUR_WHITE, REPLACE);
        // The stickers come next and are drawn without a program.
        SetFragmentProgram(nullptr);
        return;
    }

    // The fixed function can't turn a grey into alpha: its paint is smooth all over.
    Cover(m_white, m_paint.body, REPLACE);
    // The order matters, as each pass works on the colours the former ones left. The motif goes
    // over the paint, the grain shades both, and the base picture covers them where it is opaque.
    // None of the three touches the alpha that the first pass wrote.
    Cover(skin->motif_texture, m_paint.motif, OVER_COLOURS);
    Cover(grain, Grey(m_paint.colourGain), SHADE_COLOURS, repeats);
    Cover(skin->base_texture, COLOUR_WHITE, OVER_COLOURS);
}

void cSkinComposer::DrawStickers(const T_SKIN* skin, const T_SKIN_STICKER* selected, const T_RPOS& area) const
{
    const float scale = static_cast<float>(m_side) / SKIN_SIDE;
    // In the order of the list, so that the last sticker ends on top. Shapes outside the area are
    // skipped, as the viewport wouldn't show them.
    for (const T_SKIN_STICKER* sticker : skin->stickers)
        for (const T_STICKER_SHAPE& shape : ShapesOf(sticker))
            if (Overlap(AreaOf(shape, m_side), area))
                DrawPart(sticker->texture, shape, {-1, -1, 1, 1}, scale, sticker->colour, OVER);
    // After all stickers, so that none covers the frame, not even one that lies above the selected
    // sticker.
    if (selected)
        for (const T_STICKER_SHAPE& shape : ShapesOf(selected))
            DrawFrame(m_white, shape, scale);
}

void cSkinComposer::DrawFinish(const T_SKIN* skin) const
{
    if (m_finalProgram)
    {
        // Stage 0 is left to Cover, which binds the first target there.
        BindTextureClamped(1, skin->lightmap_texture ? skin->lightmap_texture : m_white);
        BindTextureClamped(3, skin->base_texture ? skin->base_texture : m_clear);
        SetFragmentProgram(m_finalProgram);
        Cover(m_tempTarget, COLOUR_WHITE, REPLACE);
        SetFragmentProgram(nullptr);
        return;
    }
    Cover(m_tempTarget, COLOUR_WHITE, REPLACE);
    // The base picture goes on a second time because the stickers were drawn over it: its opaque
    // parts cover them again. The lightmap follows, so that it darkens stickers and base alike.
    Cover(skin->base_texture, COLOUR_WHITE, OVER_COLOURS);
    Cover(skin->lightmap_texture, COLOUR_WHITE, MULTIPLY);
}

// --- Building

std::vector<T_RPOS> cSkinComposer::NoteChanges(const T_SKIN* skin, const T_SKIN_STICKER* selected)
{
    // The colours get full alpha, so a skin that differs just in the alpha of its paint doesn't
    // count as changed.
    T_PAINT paint = {"", (skin->layer_count > 0 ? skin->layers[0] : T_SKIN_LAYER{}).firstColour | COLOUR_BLACK,
                     skin->base_colour | COLOUR_BLACK,
                     skin->rgb_gain, skin->alpha_gain, skin->grain_scale};
    // The separator is added for a missing picture too, so that each keeps its place: "a" as base
    // alone gives "a||||", and as motif alone "|a|||".
    for (const T_TEXTURE* texture : {skin->base_texture, skin->motif_texture, skin->grain_texture, skin->lightmap_texture})
        paint.pictures += std::string(texture ? texture->name : "") + "|";

    std::vector<T_DRAWN_STICKER> stickers;
    for (const T_SKIN_STICKER* sticker : skin->stickers)
    {
        // The areas are kept with the sticker's values, because the next build has to redraw the
        // place a sticker has left.
        stickers.push_back({sticker->name, *sticker, sticker == selected, {}});
        for (const T_STICKER_SHAPE& shape : ShapesOf(sticker))
            if (const T_RPOS area = AreaOf(shape, m_side); area.w > 0 && area.h > 0)
                stickers.back().areas.push_back(area);
    }

    std::vector<T_RPOS> areas;
    // Other paint means the whole target; the stickers' areas are then absorbed into this one by
    // AddArea.
    if (paint != m_paint)
        areas.push_back({0, 0, m_side, m_side});
    // Compares by place in the list. If the first of three stickers is deleted, the others move up
    // and count as changed as well, which also covers a new order of overlapping stickers.
    const auto addChanged = [&areas](const std::vector<T_DRAWN_STICKER>& these, const std::vector<T_DRAWN_STICKER>& others)
    {
        for (size_t i = 0; i < these.size(); ++i)
            if (i >= others.size() || these[i].picture != others[i].picture || these[i].values != others[i].values
                || these[i].isFramed != others[i].isFramed)
                for (const T_RPOS& area : these[i].areas)
                    AddArea(&areas, area);
    };
    // Both directions are needed: the old areas, where a sticker has to vanish, and the new ones,
    // where it has to appear.
    addChanged(m_stickers, stickers);
    addChanged(stickers, m_stickers);
    // After the comparisons, which still need the former state.
    m_paint    = std::move(paint);
    m_stickers = std::move(stickers);
    return areas;
}

bool cSkinComposer::BuildSkin(T_SKIN* skin, const T_SKIN_STICKER* selected)
{
    // Before needs_build is cleared, so that a skin which can't be drawn now is still marked for a
    // later try.
    if (!m_tempTarget || !m_finalTarget || !m_white || !m_clear || _PicassoBase->skipDrawing)
        return false;
    skin->needs_build               = false;
    const std::vector<T_RPOS> areas = NoteChanges(skin, selected);
    // Nothing differs from the last build, so the picture in the final target still holds and
    // counts as success.
    if (areas.empty())
        return true;

    // What others have queued belongs to the screen.
    FlushDrawBuffers(nullptr, nullptr, true);
    BeginScene();
    SetDepthBufferMode(DEPTH_OFF);
    SetDepthStencilTexture(nullptr);
    SetFixedFormat2D();
    SetDrawingMode(TEXTURE_TIMES_VERTEX);
    // The first target is finished for all areas before the second begins, because DrawFinish
    // reads it as a texture and it can't be drawn to at the same time.
    for (T_TEXTURE* target : {m_tempTarget, m_finalTarget})
    {
        SetRenderTargetTexture(target, 0, 0, 0);
        for (const T_RPOS& area : areas)
        {
            SetViewport(area.x, area.y, area.w, area.h);
            if (target == m_finalTarget)
                DrawFinish(skin);
            else
            {
                DrawPaint(skin);
                DrawStickers(skin, selected, area);
            }
        }
    }

    // The passes use stages 0 to 3. The first target is among what is still bound, and the next
    // build draws into it.
    for (uint32_t stage = 0; stage <= 3; ++stage)
        BindTexture(stage, nullptr);
    SetAlphaBlendFunction(FACTOR_SOURCE_ALPHA, FACTOR_INVERSE_SOURCE_ALPHA);
    ResetDrawingMode();
    RestoreDefaultRenderTargets();
    FlushDrawBuffers(nullptr, nullptr, true);       // leaves viewport and states as the interface expects them
    EndScene();
    return true;
}
