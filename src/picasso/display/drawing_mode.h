// The drawing-mode word: nine groups of device settings in 32 bits. Setting a word touches the groups that differ.
#pragma once

#include <cstdint>

enum T_DRAWING_MODE : uint32_t
{
    DRAW_TEXTURED          = 0x00001,   // with one of the combiners below
    DRAW_SPECULAR          = 0x00002,   // textured, specular colour added
    DRAW_CONSTANT_COLOUR   = 0x00008,   // the texture constant colour in place of the vertex colour
    DRAW_COMBINE           = 0x00010,   // 0x10 to 0x50, with DRAW_TEXTURED or DRAW_SPECULAR
    DRAW_COLOUR_KEY        = 0x00080,
    DRAW_CULL              = 0x00100,
    DRAW_FOG               = 0x00200,
    DRAW_ALPHA_CONSTANT    = 0x00400,
    DRAW_ALPHA_TEXTURE     = 0x01000,   // times the constant's alpha, as 0x1800 times the vertex's
    DRAW_ALPHA_TEST        = 0x02000,
    DRAW_BLEND             = 0x04000,
    DRAW_ADD               = 0x08000,
    DRAW_NO_DEPTH_WRITE    = 0x10000,

    DRAW_DEFAULT           = 0,
    DRAW_TRANSLUCENT       = 0x14800,   // vertex colour and alpha, blended
    DRAW_TEXT              = 0x15008,
    DRAW_TEXTURE_OPAQUE    = 0x00011,   // the three words of buffered textures
    DRAW_TEXTURE_CONSTANT  = 0x14411,
    DRAW_TEXTURE_ALPHA     = 0x15011,
};

enum T_MODE_GROUP : uint32_t
{
    GROUP_COLOUR_COMBINE,
    GROUP_TEXTURE_COMBINE,
    GROUP_CHROMA_KEY,
    GROUP_CULLING,
    GROUP_FOG,
    GROUP_ALPHA_COMBINE,
    GROUP_ALPHA_BLEND,
    GROUP_DEPTH_MASK,
    GROUP_ALPHA_TEST,
    MODE_GROUPS,
};

// A group's decoded values, ready for its applier.
struct T_MODE_STATE
{
    uint32_t value[3];
};

// Three functions a group: decode takes the mode word apart, fill copies the group's values into a state, apply sets
// the device. Neighbouring groups may share a decoder, which then needs to run once only.
struct T_MODE_FUNC
{
    void (*decode[MODE_GROUPS])(uint32_t mode);
    void (*apply[MODE_GROUPS])(const T_MODE_STATE* state);
    void (*fill[MODE_GROUPS])(T_MODE_STATE* state, uint32_t mode);
};
extern const T_MODE_FUNC ModeFunc;

// The bits of each group: of the fixed function, and of a bound vertex program, which ignores colour and alpha groups.
extern const uint32_t FixedModeMasks[MODE_GROUPS];
extern const uint32_t ProgramModeMasks[MODE_GROUPS];

void     SetDrawingMode(uint32_t mode);
void     SetDefaultDrawingMode();
void     ResetDrawingMode();                    // applies every group, whatever the device had
void     SaveDrawingMode();
void     RestoreDrawingMode();
uint32_t GetDrawingMode();
void     NoteDrawingMode(uint32_t mode);        // the caller has applied the groups itself
void     TouchDrawingMode(uint32_t mask);       // the next SetDrawingMode applies these groups again

void     SetCullDirection(uint32_t direction);  // 0 counter-clockwise, 1 clockwise, for modes with DRAW_CULL
uint32_t GetCullMode();                         // that direction
bool     IsColourKeyOn();

// --- The appliers' device calls, also used on their own
enum T_FACTOR_CODE : uint32_t
{
    FACTOR_ZERO                 = 0,
    FACTOR_SOURCE_ALPHA         = 1,
    FACTOR_OTHER_COLOUR         = 2,    // the destination's as a source factor, the source's as a destination factor
    FACTOR_DESTINATION_ALPHA    = 3,
    FACTOR_ONE                  = 4,
    FACTOR_INVERSE_SOURCE_ALPHA = 5,
    FACTOR_INVERSE_OTHER_COLOUR = 6,
    FACTOR_INVERSE_DESTINATION_ALPHA = 7,
    FACTOR_DESTINATION_COLOUR   = 15,   // as a destination factor; as a source factor the same as 5
};

void SetColourCombiner(uint32_t type, bool constant);
void SetStageCombiner(uint32_t stage, uint32_t type, uint32_t kind);
void SetAlphaCombiner(uint32_t type, bool constant);
void SetBlendFunction(uint32_t source, uint32_t destination);          // T_FACTOR_CODE
void SetAlphaBlendFunction(uint32_t source, uint32_t destination);     // of the alpha channel alone
void SetFogEnable(bool on);
void SetDepthWrite(bool on);
void SetAlphaTestFunction(uint32_t entry);      // 0 never, less, equal, less-equal, greater, not-equal, greater-equal, 7 off
