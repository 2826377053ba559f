// The states that drawing depends on, and their values. None reaches the card before something is drawn.
#pragma once

#include <cstdint>

constexpr uint32_t TEXTURE_STAGES = 8;
constexpr uint32_t SAMPLERS = 8;
constexpr uint32_t RENDER_TARGETS = 3;
constexpr uint32_t CARD_LIGHTS = 8;

// Colours are 0xAARRGGBB, flags 0 or 1.
enum class RenderState : uint8_t
{
    DepthMode,              // T_DEPTH_MODE
    DepthWrite,
    DepthCompare,           // T_COMPARE
    AlphaTest,
    AlphaCompare,           // T_COMPARE
    AlphaReference,         // 0..255
    Blend,
    BlendSource,            // T_BLEND
    BlendDestination,
    SeparateAlphaBlend,     // the next two hold for the alpha channel
    AlphaBlendSource,
    AlphaBlendDestination,
    Cull,                   // T_CULL
    Wireframe,
    Clipping,
    LastPixel,
    Dither,
    Multisample,
    WriteMask0,             // T_WRITE_MASK of render target 0, 1 and 2
    WriteMask1,
    WriteMask2,
    Fog,                    // for programs below version 3.0 too
    FogColour,
    FogVertexMode,          // T_FOG_MODE
    FogRange,               // by distance from the eye, not by depth
    Lighting,               // the vertex colour tints the material
    Ambient,
    Specular,               // adds the second vertex colour after the texture stages
    LocalViewer,
    NormaliseNormals,       // kept, without effect: normals of any length do
    PointSprites,           // texture coordinates run over the whole point
    PointScaling,           // point sizes are in world units and shrink with distance
    TextureFactor,
    SoftwareVertices,       // kept, without effect here
    ClipUnion,
    ClipIntersection,
    Wrap0,                  // T_WRAP of texture coordinate set 0..7
    Wrap1, Wrap2, Wrap3, Wrap4, Wrap5, Wrap6, Wrap7,
    Count,
};

enum class RenderValue : uint8_t
{
    FogStart,
    FogEnd,
    FogDensity,
    DepthBias,              // added to a depth of 0..1
    PointSize,              // pixels, for vertices without a size
    PointScaleA,            // size / sqrt(a + b d + c d^2), d the distance from the eye
    PointScaleB,
    PointScaleC,
    Count,
};

enum T_DEPTH_MODE : uint32_t { DEPTH_OFF, DEPTH_Z, DEPTH_W };

enum T_COMPARE : uint32_t
{
    COMPARE_NEVER = 1, COMPARE_LESS, COMPARE_EQUAL, COMPARE_LESS_EQUAL, COMPARE_GREATER, COMPARE_NOT_EQUAL,
    COMPARE_GREATER_EQUAL, COMPARE_ALWAYS,
};

enum T_BLEND : uint32_t
{
    BLEND_ZERO, BLEND_ONE, BLEND_SOURCE_COLOUR, BLEND_INVERSE_SOURCE_COLOUR, BLEND_SOURCE_ALPHA, BLEND_INVERSE_SOURCE_ALPHA,
    BLEND_DESTINATION_ALPHA, BLEND_INVERSE_DESTINATION_ALPHA, BLEND_DESTINATION_COLOUR, BLEND_INVERSE_DESTINATION_COLOUR,
};

enum T_CULL : uint32_t { CULL_NONE, CULL_COUNTER_CLOCKWISE, CULL_CLOCKWISE };       // as seen on the screen
enum T_WRITE_MASK : uint32_t { WRITE_RED = 1, WRITE_GREEN = 2, WRITE_BLUE = 4, WRITE_ALPHA = 8, WRITE_ALL = 15 };
enum T_FOG_MODE : uint32_t { FOG_NONE, FOG_EXPONENTIAL, FOG_EXPONENTIAL_SQUARED, FOG_LINEAR };
enum T_WRAP : uint32_t { WRAP_U = 1, WRAP_V = 2, WRAP_W = 4 };

enum class StageState : uint8_t
{
    ColourOperation,        // T_STAGE_OPERATION
    ColourArgument1,        // T_STAGE_ARGUMENT
    ColourArgument2,
    AlphaOperation,
    AlphaArgument1,
    AlphaArgument2,
    Result,                 // STAGE_CURRENT or STAGE_TEMPORARY
    Constant,               // colour
    Coordinates,            // index of a coordinate set, plus a T_COORDINATE_SOURCE
    CoordinateTransform,    // 0 off, else the number of coordinates that the stage's matrix gives, plus TRANSFORM_PROJECTED
    Count,
};

enum T_STAGE_OPERATION : uint32_t
{
    STAGE_DISABLE,                  // ends the row of stages
    STAGE_SELECT_1,
    STAGE_SELECT_2,
    STAGE_MODULATE,
    STAGE_ADD,
    STAGE_ADD_SMOOTH,               // less their product: two shades never make more than black
    STAGE_BLEND_FACTOR_ALPHA,       // argument 1 over argument 2 by the alpha of the texture factor
    STAGE_BLEND_CURRENT_ALPHA,      // ... by the alpha of the stage before
    STAGE_BUMP_ENVIRONMENT,         // shifts the next stage's coordinates by this stage's texel
};

enum T_STAGE_ARGUMENT : uint32_t { STAGE_DIFFUSE, STAGE_CURRENT, STAGE_TEXTURE, STAGE_FACTOR, STAGE_TEMPORARY, STAGE_CONSTANT };

enum T_COORDINATE_SOURCE : uint32_t
{
    COORDINATES_FROM_VERTEX = 0,
    COORDINATES_FROM_NORMAL = 0x10000,      // all in camera space
    COORDINATES_FROM_POSITION = 0x20000,
    COORDINATES_FROM_MIRROR = 0x30000,
    COORDINATES_FROM_SPHERE = 0x40000,
};
constexpr uint32_t TRANSFORM_PROJECTED = 256;

enum class SamplerState : uint8_t
{
    AddressU,               // T_ADDRESS
    AddressV,
    AddressW,
    BorderColour,
    MinFilter,              // T_SAMPLE_FILTER
    MagFilter,
    MipFilter,
    MaxAnisotropy,
    Count,
};

enum T_ADDRESS : uint32_t { ADDRESS_WRAP = 1, ADDRESS_MIRROR, ADDRESS_CLAMP, ADDRESS_BORDER };
enum T_SAMPLE_FILTER : uint32_t { FILTER_NONE, FILTER_POINT, FILTER_LINEAR, FILTER_ANISOTROPIC };

enum class Transform : uint8_t
{
    World, View, Projection,
    Texture0, Texture1, Texture2, Texture3, Texture4, Texture5, Texture6, Texture7,
    Count,
};

struct T_CARD_COLOUR { float r, g, b, a; };

struct T_CARD_MATERIAL
{
    T_CARD_COLOUR   diffuse, ambient, specular, emissive;
    float           power;                      // sharpness of the highlight
};

enum T_LIGHT_TYPE : uint32_t { LIGHT_POINT = 1, LIGHT_SPOT = 2, LIGHT_DIRECTIONAL = 3 };

struct T_CARD_LIGHT
{
    uint32_t        type;                       // T_LIGHT_TYPE
    T_CARD_COLOUR   diffuse, specular, ambient;
    float           position[3];                // world
    float           direction[3];               // world, from the light
    float           range;                      // nothing beyond is lit
    float           falloff;                    // from the inner to the outer cone: 1 is linear
    float           attenuation[3];             // 1 / (a0 + a1 d + a2 d^2)
    float           innerCone, outerCone;       // whole angles in radians
};
