/*
 * Turns a drawing mode word into device states, sending only what changed. The bits of the word
 * are split into groups, each with a mask, a decoder, a filler and an applier. SetDrawingMode
 * compares the new word with the remembered one; for each group that differs, the decoder writes
 * to the shared decoded values, the filler copies them into a T_MODE_STATE and the applier passes
 * that on. The remembered word must match the device for this to work, so ResetDrawingMode has to
 * run before the first SetDrawingMode on a new device.
 */
#include "picasso/display/drawing_mode.h"

#include "picasso/display/device.h"
#include "picasso/display/render_state.h"

// One mask a group, in the same order as the rows of ModeFunc. The last two are depth mask and
// alpha test, so 0x10000 stands before 0x2000.
const uint32_t FixedModeMasks[MODE_GROUPS] = {0xF, 0x70, 0x80, 0x100, 0x200, 0x1C00, 0xC000, 0x10000, 0x2000};
// A mask of 0 never shows a difference, so with a vertex program bound SetDrawingMode leaves
// colour, combiner, colour key and alpha alone.
const uint32_t ProgramModeMasks[MODE_GROUPS] = {0, 0, 0, 0x100, 0x200, 0, 0xC000, 0x10000, 0x2000};

namespace
{
constexpr uint32_t COLOUR_UNTEXTURED = 1, COLOUR_TEXTURED = 3, COLOUR_WITH_SPECULAR = 4;
constexpr uint32_t ALPHA_PLAIN = 2, ALPHA_TEXTURED = 3;
constexpr uint32_t ALPHA_GREATER_EQUAL = 6, ALPHA_TEST_OFF = 7;
constexpr uint32_t RESET_WORD = DRAW_CONSTANT_COLOUR;

uint32_t currentMode;
uint32_t savedMode;
uint32_t cullDirection = 1;

// What the decoders found last. A word that says nothing about a value leaves it as it was.
struct T_DECODED
{
    uint32_t colourType = COLOUR_UNTEXTURED;
    bool     constantColour;
    uint32_t combinerType;
    uint32_t combinerKind;
    bool     colourKey;
    bool     culling;
    bool     fog;
    uint32_t alphaType = ALPHA_PLAIN;
    bool     constantAlpha;
    uint32_t blendSource = FACTOR_ONE;
    uint32_t blendDestination = FACTOR_ZERO;
    bool     depthWrite = true;
    uint32_t alphaTest = ALPHA_TEST_OFF;
} decoded;

// --- Decoders

void DecodeCombiners(uint32_t mode)
{
    const uint32_t texturing = mode & (DRAW_TEXTURED | DRAW_SPECULAR);
    const uint32_t combine = mode >> 4 & 7;
    const bool     textureAlpha = mode & DRAW_ALPHA_TEXTURE;
    // The texturing bits must equal exactly one of the two flags, and combine must be 1 to 5.
    // Anything else, such as combine 0, 6 or 7, counts as untextured.
    const bool     textured = (texturing == DRAW_TEXTURED || texturing == DRAW_SPECULAR) && combine >= 1 && combine <= 5;

    decoded.constantColour = mode & DRAW_CONSTANT_COLOUR;
    decoded.colourType = COLOUR_UNTEXTURED;
    decoded.combinerType = 0;
    if (!textured)
        return;

    decoded.colourType = texturing == DRAW_TEXTURED ? COLOUR_TEXTURED : COLOUR_WITH_SPECULAR;
    switch (combine)
    {
    // combinerKind isn't set here, so ApplyCombiner passes on the value of an earlier word.
    case 1:
        decoded.combinerType = 1;
        break;
    case 2:
        decoded.combinerType = 3;
        decoded.combinerKind = 8;
        break;
    case 3:
        decoded.combinerType = 3;
        decoded.combinerKind = 1;
        break;
    case 4:
        // For example, 0x40 in the word gives combine 4: type 7, with kind 4 if DRAW_ALPHA_TEXTURE
        // is set and kind 1 if not.
        decoded.combinerType = 7;
        decoded.combinerKind = textureAlpha ? 4 : 1;
        break;
    case 5:
        decoded.combinerType = 7;
        decoded.combinerKind = textureAlpha ? 2 : 8;
        break;
    }
}

void DecodeColourKey(uint32_t mode) { decoded.colourKey = mode & DRAW_COLOUR_KEY; }
void DecodeCulling(uint32_t mode) { decoded.culling = mode & DRAW_CULL; }
void DecodeFog(uint32_t mode) { decoded.fog = mode & DRAW_FOG; }
void DecodeDepthMask(uint32_t mode) { decoded.depthWrite = !(mode & DRAW_NO_DEPTH_WRITE); }
void DecodeAlphaTest(uint32_t mode) { decoded.alphaTest = mode & DRAW_ALPHA_TEST ? ALPHA_GREATER_EQUAL : ALPHA_TEST_OFF; }

void DecodeAlpha(uint32_t mode)
{
    // Bits 10 to 12: 0x1800 gives 6, textured alpha without a constant. The values 3, 5 and 7
    // match no case and keep the previous result.
    switch (mode >> 10 & 7)
    {
    case 0:
    case 2:
        decoded.alphaType = ALPHA_PLAIN;
        decoded.constantAlpha = false;
        break;
    case 1:
        decoded.alphaType = ALPHA_PLAIN;
        decoded.constantAlpha = true;
        break;
    case 4:
        decoded.alphaType = ALPHA_TEXTURED;
        decoded.constantAlpha = true;
        break;
    case 6:
        decoded.alphaType = ALPHA_TEXTURED;
        decoded.constantAlpha = false;
        break;
    }
}

void DecodeBlend(uint32_t mode)
{
    // With both bits set no case matches, and the earlier factors remain.
    switch (mode & (DRAW_BLEND | DRAW_ADD))
    {
    case 0:
        decoded.blendSource = FACTOR_ONE;
        decoded.blendDestination = FACTOR_ZERO;
        break;
    case DRAW_BLEND:
        decoded.blendSource = FACTOR_SOURCE_ALPHA;
        decoded.blendDestination = FACTOR_INVERSE_SOURCE_ALPHA;
        break;
    case DRAW_ADD:
        decoded.blendSource = FACTOR_SOURCE_ALPHA;
        decoded.blendDestination = FACTOR_ONE;
        break;
    }
}

// --- Fillers and appliers, a pair a group

void FillColour(T_MODE_STATE* state, uint32_t) { *state = {{decoded.colourType, decoded.constantColour}}; }
void ApplyColour(const T_MODE_STATE* state) { SetColourCombiner(state->value[0], state->value[1]); }

void FillCombiner(T_MODE_STATE* state, uint32_t) { *state = {{decoded.combinerType, decoded.combinerKind}}; }
void ApplyCombiner(const T_MODE_STATE* state) { SetStageCombiner(0, state->value[0], state->value[1]); }

// The colour key has no device state: writes to the screen ask for it.
void FillColourKey(T_MODE_STATE* state, uint32_t) { *state = {{decoded.colourKey}}; }
// Stores the value where IsColourKeyOn reads it, so a state that was filled earlier takes effect
// when it is applied.
void ApplyColourKey(const T_MODE_STATE* state) { decoded.colourKey = state->value[0]; }

void FillCulling(T_MODE_STATE* state, uint32_t) { *state = {{decoded.culling}}; }
// 0 turns culling off; direction 1 is passed on as 2.
void ApplyCulling(const T_MODE_STATE* state) { SetCullMode(state->value[0] ? cullDirection + 1 : 0); }

void FillFog(T_MODE_STATE* state, uint32_t) { *state = {{decoded.fog}}; }
void ApplyFog(const T_MODE_STATE* state) { SetFogEnable(state->value[0]); }

void FillAlpha(T_MODE_STATE* state, uint32_t) { *state = {{decoded.alphaType, decoded.constantAlpha}}; }
void ApplyAlpha(const T_MODE_STATE* state) { SetAlphaCombiner(state->value[0], state->value[1]); }

void FillBlend(T_MODE_STATE* state, uint32_t) { *state = {{decoded.blendSource, decoded.blendDestination}}; }
void ApplyBlend(const T_MODE_STATE* state) { SetBlendFunction(state->value[0], state->value[1]); }

void FillDepthMask(T_MODE_STATE* state, uint32_t) { *state = {{decoded.depthWrite}}; }
void ApplyDepthMask(const T_MODE_STATE* state) { SetDepthWrite(state->value[0]); }

void FillAlphaTest(T_MODE_STATE* state, uint32_t) { *state = {{decoded.alphaTest}}; }
void ApplyAlphaTest(const T_MODE_STATE* state) { SetAlphaTestFunction(state->value[0]); }

// Applies the groups that the filter lets through.
template <class Filter>
void ApplyGroups(uint32_t mode, Filter changed)
{
    void (*lastDecoder)(uint32_t) = nullptr;
    for (uint32_t group = 0; group < MODE_GROUPS; ++group)
    {
        if (!changed(group))
            continue;
        // Colour and combiner share DecodeCombiners, so it runs once when both changed. This works
        // because the two groups are neighbours; if only the second changed, the decoder still
        // runs for it.
        if (ModeFunc.decode[group] != lastDecoder)
            ModeFunc.decode[group](mode);
        lastDecoder = ModeFunc.decode[group];

        T_MODE_STATE state;
        ModeFunc.fill[group](&state, mode);
        ModeFunc.apply[group](&state);
    }
}
}

// The rows are decoders, appliers and fillers. A group has the same position in each row and in
// both mask tables, so a new group must be added to all of them at one place.
const T_MODE_FUNC ModeFunc = {
    {DecodeCombiners, DecodeCombiners, DecodeColourKey, DecodeCulling, DecodeFog, DecodeAlpha, DecodeBlend,
     DecodeDepthMask, DecodeAlphaTest},
    {ApplyColour, ApplyCombiner, ApplyColourKey, ApplyCulling, ApplyFog, ApplyAlpha, ApplyBlend, ApplyDepthMask, ApplyAlphaTest},
    {FillColour, FillCombiner, FillColourKey, FillCulling, FillFog, FillAlpha, FillBlend, FillDepthMask, FillAlphaTest},
};

void SetDrawingMode(uint32_t mode)
{
    if (mode == currentMode)
        return;
    const uint32_t* masks = IsVertexProgramBound() ? ProgramModeMasks : FixedModeMasks;
    // The exclusive or leaves the changed bits: from 0x300 to 0x200 it is 0x100, and only the
    // culling group is applied.
    const uint32_t  difference = mode ^ currentMode;
    ApplyGroups(mode, [=](uint32_t group) { return (difference & masks[group]) != 0; });
    currentMode = mode;
}

void SetDefaultDrawingMode()
{
    SetDrawingMode(DRAW_DEFAULT);
}

// Goes past both the comparison and the masks, so all groups are applied even while a vertex
// program is bound.
void ResetDrawingMode()
{
    currentMode = RESET_WORD;
    ApplyGroups(RESET_WORD, [](uint32_t) { return true; });
}

// There is a single slot, so a second save before RestoreDrawingMode replaces the first.
void SaveDrawingMode()
{
    savedMode = currentMode;
}

void RestoreDrawingMode()
{
    SetDrawingMode(savedMode);
}

uint32_t GetDrawingMode()
{
    return currentMode;
}

// Changes the remembered word without touching the device. The caller must have set the matching
// states, because the next SetDrawingMode skips groups whose bits agree.
void NoteDrawingMode(uint32_t mode)
{
    currentMode = mode;
}

void TouchDrawingMode(uint32_t mask)
{
    // Flipped bits look changed to the next SetDrawingMode, which then applies their groups again.
    // With 0x300 remembered and mask 0x100 the word becomes 0x200, so setting 0x300 renews the
    // culling. Touching the same mask twice cancels out.
    currentMode ^= mask;
}

// The device learns of the new direction only when the culling group is next applied.
void SetCullDirection(uint32_t direction)
{
    cullDirection = direction;
}

// Gives the stored direction, whether or not culling is on.
uint32_t GetCullMode()
{
    return cullDirection;
}

bool IsColourKeyOn()
{
    return decoded.colourKey;
}

// --- Device calls

void SetFogEnable(bool on)
{
    Device().SetRenderState(RenderState::Fog, on);
}

void SetDepthWrite(bool on)
{
    Device().SetRenderState(RenderState::DepthWrite, on);
}

void SetAlphaTestFunction(uint32_t entry)
{
    // Entries count up from COMPARE_NEVER, so 0 is that comparison itself. Entry 7 also switches
    // the test off.
    Device().SetRenderState(RenderState::AlphaCompare, COMPARE_NEVER + entry);
    Device().SetRenderState(RenderState::AlphaTest, entry != ALPHA_TEST_OFF);
}
