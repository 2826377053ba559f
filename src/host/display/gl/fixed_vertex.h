// Generated vertex shaders: transform, lighting, fog and texture coordinates without a program. Only what changes the text is
// part of the key; every value comes from uniform blocks.
#pragma once

#include <compare>
#include <cstdint>
#include <string>

#include "host/display/states.h"

// How one texture stage gets its coordinates.
struct T_FIXED_COORDINATES
{
    uint8_t     set;                // of the vertex
    uint8_t     source;             // T_COORDINATE_SOURCE >> 16
    uint8_t     count;              // coordinates out of the stage's matrix, 0 without it
    bool        projected;          // the last of them becomes the fourth, which divides the others
    bool        hasThree;           // the set has three coordinates
    auto operator<=>(const T_FIXED_COORDINATES&) const = default;
};

struct T_FIXED_VERTEX
{
    uint32_t            varyings;       // slots that the fragment half reads
    bool                onScreen;       // positions are pixels already
    bool                lighting;
    bool                specular;
    bool                pointSize;      // the vertex has one
    bool                scalesPoints;
    uint8_t             fogMode;        // T_FOG_MODE
    bool                fogByRange;
    uint8_t             lights[CARD_LIGHTS];    // T_LIGHT_TYPE, the lit ones first; 0 ends the row
    T_FIXED_COORDINATES coordinates[TEXTURE_STAGES];
    auto operator<=>(const T_FIXED_VERTEX&) const = default;
};

// The half as the shader translator writes its own: "vec4 position; float pointSize; void program()".
std::string WriteFixedVertex(const T_FIXED_VERTEX& key);
