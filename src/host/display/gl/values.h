// What shaders read beside their constants: the uniform blocks' GLSL, their layout here, and how the device's states fill them.
#pragma once

#include <cstddef>
#include <cstdint>

#include "host/display/device_states.h"

// Pairs each std140 block in GLSL with a struct of the same bytes, which a Fill function writes
// from the device's states. The enum numbers the binding points: BLOCK_PLACE follows
// FRAGMENT_CONSTANT_BINDING and has to come out as 2, since the GLSL texts spell out bindings 2 to
// 5 as plain numbers. A change to a block must be made in its GLSL, its struct and its Fill
// function together, as nothing here compares them.
enum T_VALUE_BLOCK : uint32_t
{
    BLOCK_VERTEX_CONSTANTS   = VERTEX_CONSTANT_BINDING,
    BLOCK_FRAGMENT_CONSTANTS = FRAGMENT_CONSTANT_BINDING,
    BLOCK_PLACE,
    BLOCK_VERTEX_VALUES,
    BLOCK_LIGHTS,
    BLOCK_FRAGMENT_VALUES,
};

using T_VECTOR = float[4];

// --- Every vertex shader
inline constexpr const char* PLACE_GLSL = R"(
layout(std140, binding = 2) uniform Place
{
    vec4 viewport;      // x, y, width, height in pixels
    vec4 pixel;         // half a pixel in clip space, depth bias
};
)";
struct T_PLACE_VALUES
{
    T_VECTOR viewport, pixel;
};
void FillPlace(const T_DEVICE_STATES& states, T_PLACE_VALUES* values);

// --- Generated vertex shaders. The matrices of unused stages at the end may be left out.
inline constexpr const char* VERTEX_VALUES_GLSL = R"(
layout(std140, binding = 3) uniform VertexValues
{
    mat4 worldViewProjection;
    mat4 worldView;
    mat3 normalMatrix;
    vec4 fog;           // start, end, density, 1 for a viewer close by
    vec4 pointScale;    // factors of the distance, size
    mat4 textureMatrices[8];
};
struct T_LIGHT
{
    vec4 place;         // camera space, range
    vec4 direction;
    vec4 ambient, diffuse, specular;    // times the material
    vec4 attenuation;
    vec4 cone;          // cosine of the outer half angle, -, 1 / (inner - outer cosine), falloff
};
layout(std140, binding = 4) uniform LightValues
{
    vec4 ambientLight;  // times the material; power of the highlight
    vec4 emissive;      // opacity
    T_LIGHT lights[8];
};
)";
struct T_VERTEX_VALUES
{
    // Stored row by row for row vectors. GLSL reads the same floats column by column, so there the
    // matrix stands to the left of the vector.
    float       worldViewProjection[16], worldView[16];
    // std140 pads each column of a mat3 to 16 bytes, hence three vectors of four floats and not
    // nine floats.
    T_VECTOR    normalMatrix[3];
    T_VECTOR    fog, pointScale;
    // Starts at byte 208, so a block for three stages needs 208 + 3 * 64 = 400 bytes.
    float       textureMatrices[TEXTURE_STAGES][16];
};
struct T_LIGHT_VALUES
{
    struct T_ONE
    {
        // Seven vectors make 112 bytes, a multiple of 16, so the lights lie as far apart here as
        // in the std140 array.
        T_VECTOR place, direction, ambient, diffuse, specular, attenuation, cone;
    };
    T_VECTOR ambientLight, emissive;
    T_ONE    lights[CARD_LIGHTS];
};
void   FillVertexValues(const T_DEVICE_STATES& states, T_VERTEX_VALUES* values);
size_t FillLights(const T_DEVICE_STATES& states, T_LIGHT_VALUES* values);       // returns the bytes in use

// --- Every fragment shader
inline constexpr const char* FRAGMENT_VALUES_GLSL = R"(
layout(std140, binding = 5) uniform FragmentValues
{
    vec4 fogColour;
    vec4 textureFactor;
    vec4 alphaReference;    // x: 0..255
    vec4 stageConstants[8];
    vec4 bumpMatrix[8];     // m00, m01, m10, m11
};
const vec2 bumpLuminance[8] = vec2[8](vec2(1.0, 0.0), vec2(1.0, 0.0), vec2(1.0, 0.0), vec2(1.0, 0.0),
                                      vec2(1.0, 0.0), vec2(1.0, 0.0), vec2(1.0, 0.0), vec2(1.0, 0.0));
)";
struct T_FRAGMENT_VALUES
{
    // The GLSL writes 8 for both arrays. TEXTURE_STAGES has to agree, or bumpMatrix would start at
    // another offset than the shader reads.
    T_VECTOR fogColour, textureFactor, alphaReference, stageConstants[TEXTURE_STAGES], bumpMatrix[TEXTURE_STAGES];
};
void FillFragmentValues(const T_DEVICE_STATES& states, T_FRAGMENT_VALUES* values);

// 0xAARRGGBB to red, green, blue, alpha of 0..1.
void UnpackColour(uint32_t colour, float* channels);
