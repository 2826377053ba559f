// Generated fragment shaders: the row of texture stages without a program, and the end that all fragments share.
#pragma once

#include <compare>
#include <cstdint>
#include <string>

#include "host/display/shader/program.h"
#include "host/display/states.h"

struct T_FIXED_STAGE
{
    uint8_t     colourOperation, colour1, colour2;      // T_STAGE_OPERATION, T_STAGE_ARGUMENT
    uint8_t     alphaOperation, alpha1, alpha2;
    bool        toTemporary;
    SamplerKind texture;            // None: not read, or nothing bound
    bool        projected;          // the fourth coordinate divides the others
    uint8_t     wrap;               // T_WRAP
    auto operator<=>(const T_FIXED_STAGE&) const = default;
};

struct T_FIXED_FRAGMENT
{
    T_FIXED_STAGE   stages[TEXTURE_STAGES];     // up to the first disabled one; the rest is zero
    bool            specular;
    bool            pointSprites;
    auto operator<=>(const T_FIXED_FRAGMENT&) const = default;
};

uint32_t    VaryingsOf(const T_FIXED_FRAGMENT& key);        // slots that it reads
std::string WriteFixedFragment(const T_FIXED_FRAGMENT& key);
