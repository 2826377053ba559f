// A program as the assembler, the checks and the translator see it: declarations, defined constants and instructions.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

#include "host/display/shader/program.h"

enum ShaderVersion : uint8_t { VS_1_1, VS_2_0, VS_3_0, PS_1_1, PS_1_2, PS_1_3, PS_2_0, PS_2_X, PS_3_0, SHADER_VERSIONS };

enum class RegisterFile : uint8_t
{
    None, Temporary, Input, Constant, Address, Loop, Integer, Boolean, Label, Predicate, Sampler,
    Texture,                                                    // t: coordinates, in ps_1_x also what was read with them
    Position, Fog, PointSize, ColourOut, CoordinatesOut,        // oPos, oFog, oPts, oD, oT
    Output,                                                     // o of vs_3_0
    Target, Depth,                                              // oC, oDepth
    PixelPosition, Face,                                        // vPos, vFace
    Count,
};

enum class SourceModifier : uint8_t { None, Bias, SignedScale, Invert, Absolute, Count };      // x - 0.5, 2 (x - 0.5), 1 - x, |x|
enum class ResultScale : uint8_t { None, Twice, FourTimes, Half, Count };
enum class Comparison : uint8_t { None, Greater, Equal, GreaterEqual, Less, NotEqual, LessEqual, Count };

constexpr uint8_t SWIZZLE_NONE = 0xE4;      // two bits a component, x lowest
constexpr uint8_t MASK_ALL = 0xF;
constexpr uint8_t NO_ADDRESS = 0xFF;
constexpr uint8_t LOOP_ADDRESS = 4;

struct T_SHADER_REGISTER
{
    RegisterFile    file = RegisterFile::None;
    uint16_t        index = 0;
    uint8_t         address = NO_ADDRESS;       // added to the index: component 0 .. 3 of a0, or LOOP_ADDRESS for aL
};

struct T_SHADER_SOURCE
{
    T_SHADER_REGISTER   from;
    uint8_t             swizzle = SWIZZLE_NONE;
    SourceModifier      modifier = SourceModifier::None;
    bool                negative = false;       // applied last; "not" for conditions
};

struct T_SHADER_INSTRUCTION
{
    uint8_t             operation = 0;          // index into the instruction table
    Comparison          comparison = Comparison::None;
    bool                paired = false;         // runs together with the one before it ("+")
    bool                saturate = false;
    ResultScale         scale = ResultScale::None;
    T_SHADER_REGISTER   result;
    uint8_t             mask = MASK_ALL;
    T_SHADER_SOURCE     predicate;              // no register: always
    std::array<T_SHADER_SOURCE, 4> sources;
    uint32_t            line = 0;               // in the text; not kept in a code block
};

struct T_SHADER_DECLARATION
{
    T_SHADER_REGISTER   declared;
    ShaderUsage         usage = ShaderUsage::Position;
    uint8_t             usageIndex = 0;
    uint8_t             mask = MASK_ALL;
    SamplerKind         sampler = SamplerKind::None;
    uint32_t            line = 0;
};

struct T_SHADER_CONSTANT
{
    T_SHADER_REGISTER       defined;            // a float, integer or boolean constant
    std::array<float, 4>    values{};           // integers and booleans are small whole numbers
    uint32_t                line = 0;
};

struct T_SHADER_CODE
{
    ShaderVersion                       version = VS_1_1;
    std::vector<T_SHADER_DECLARATION>   declarations;
    std::vector<T_SHADER_CONSTANT>      constants;
    std::vector<T_SHADER_INSTRUCTION>   instructions;
};

constexpr size_t MAX_SHADER_LINES = 2048;        // of a kind; keeps what a broken file can ask of the driver in bounds

// Thrown by the parser and the checks; never leaves this folder's public functions.
struct T_SHADER_FAULT
{
    uint32_t    line;
    std::string message;
};

inline bool IsVertexVersion(ShaderVersion version) { return version <= VS_3_0; }
inline bool IsEarlyFragmentVersion(ShaderVersion version) { return version >= PS_1_1 && version <= PS_1_3; }
inline bool IsThirdVersion(ShaderVersion version) { return version == VS_3_0 || version == PS_3_0; }

T_SHADER_CODE ParseShaderText(const char* text, size_t length);
void          CheckShaderCode(const T_SHADER_CODE& code);       // also guards the translator against blocks read from files

std::vector<uint8_t> PackShaderCode(const T_SHADER_CODE& code);
bool                 UnpackShaderCode(const void* block, size_t size, T_SHADER_CODE* code);

T_SHADER_INFO DescribeShader(const T_SHADER_CODE& code);

// The varying slot that carries a value; -1 for what never reaches the fragment half.
int VaryingSlot(ShaderUsage usage, uint32_t index);

const T_SHADER_CONSTANT* FindDefinedConstant(const T_SHADER_CODE& code, RegisterFile file, uint32_t index);
