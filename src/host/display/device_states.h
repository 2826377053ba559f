// Everything that a draw depends on, as plain arrays. The back end reads them at the draw and looks only at what changed.
#pragma once

#include <cstddef>
#include <cstdint>

#include "host/display/device.h"
#include "host/display/shader/program.h"

// An array that is reached by the members of an enumeration.
template <class Key, class Value>
struct T_BY
{
    Value values[static_cast<size_t>(Key::Count)];

    Value&       operator[](Key key) { return values[static_cast<size_t>(key)]; }
    const Value& operator[](Key key) const { return values[static_cast<size_t>(key)]; }
};

// What a changed state makes the back end look at again.
enum T_CHANGED : uint32_t
{
    CHANGED_SHADERS = 1,            // which programs, generated or not, do the drawing
    CHANGED_VERTEX_VALUES = 2,      // matrices, fog, point sizes
    CHANGED_FRAGMENT_VALUES = 4,    // factors, constants, references
    CHANGED_RASTER = 8,             // depth, blending, culling, masks
    CHANGED_SAMPLERS = 16,
    CHANGED_TEXTURES = 32,
    CHANGED_TARGETS = 64,
    CHANGED_VIEWPORT = 128,         // and the depth bias
    CHANGED_INPUT = 256,            // buffers and layout
    CHANGED_VERTEX_CONSTANTS = 512,
    CHANGED_FRAGMENT_CONSTANTS = 1024,
    CHANGED_LIGHTS = 2048,          // lights, material
    CHANGED_ALL = 4095,
};

struct T_DEVICE_STATES
{
    uint32_t                            changed;            // T_CHANGED since the last draw

    T_BY<RenderState, uint32_t>         render;
    T_BY<RenderValue, float>            values;
    T_BY<StageState, uint32_t>          stages[TEXTURE_STAGES];
    float                               bumpMatrices[TEXTURE_STAGES][4];
    T_BY<SamplerState, uint32_t>        samplers[SAMPLERS];
    float                               mipBias[SAMPLERS];

    struct T_MATRIX { float m[16]; };
    T_BY<Transform, T_MATRIX>           transforms;
    T_CARD_MATERIAL                     material;
    T_CARD_LIGHT                        lights[CARD_LIGHTS];
    uint32_t                            lightsOn;           // bit n: light n

    T_CARD_VIEWPORT                     viewport;
    T_CARD_SURFACE                      targets[RENDER_TARGETS];
    T_CARD_SURFACE                      depthTarget;

    T_CARD_TEXTURE*                     textures[SAMPLERS];
    T_CARD_BUFFER*                      vertexBuffer;
    uint32_t                            vertexStride;
    T_CARD_BUFFER*                      indexBuffer;
    uint32_t                            vertexFormat;
    T_VERTEX_LAYOUT*                    vertexLayout;       // null: vertexFormat holds
    T_CARD_PROGRAM*                     vertexProgram;
    T_CARD_PROGRAM*                     fragmentProgram;
    float                               vertexConstants[VERTEX_CONSTANTS][4];
    float                               fragmentConstants[FRAGMENT_CONSTANTS][4];
};

// The states of a device that was just opened.
void SetDefaultStates(T_DEVICE_STATES* states, uint32_t width, uint32_t height);

uint32_t ChangesOf(RenderState state);
