// What each version has: its registers, and its instructions with their meaning.
#pragma once

#include <string_view>

#include "host/display/shader/code.h"

struct T_VERSION_ROW
{
    const char* name;           // "ps_2_x"
    uint16_t    number;         // major << 8 | minor
};
extern const T_VERSION_ROW shaderVersions[SHADER_VERSIONS];

// One bit a ShaderVersion.
using VersionSet = uint16_t;
constexpr VersionSet Only(ShaderVersion version) { return VersionSet(1u << version); }
constexpr VersionSet VS_EARLY = Only(VS_1_1), VS_LATE = Only(VS_2_0) | Only(VS_3_0), VS_ALL = VS_EARLY | VS_LATE;
constexpr VersionSet PS_EARLY = Only(PS_1_1) | Only(PS_1_2) | Only(PS_1_3);
constexpr VersionSet PS_FLOW = Only(PS_2_X) | Only(PS_3_0), PS_LATE = Only(PS_2_0) | PS_FLOW, PS_ALL = PS_EARLY | PS_LATE;
constexpr VersionSet ALL_VERSIONS = VS_ALL | PS_ALL, LATE_VERSIONS = VS_LATE | PS_LATE, FLOW_VERSIONS = VS_LATE | PS_FLOW;

struct T_REGISTER_ROW
{
    const char*     name;       // in lower case, without the number
    RegisterFile    file;
    VersionSet      versions;
    uint16_t        count;      // 1 for those that are written without a number
    bool            numbered;
    bool            readable, writable;
};
const T_REGISTER_ROW* FindRegisterName(std::string_view name);                          // null when unknown to all versions
const T_REGISTER_ROW* FindRegisterRow(ShaderVersion version, RegisterFile file);        // null when the version lacks it

// How an instruction is checked and translated. Arithmetic ones only differ by their row.
enum class InstructionForm : uint8_t
{
    Nothing,            // nop, and phases of no effect here
    Arithmetic,         // result = the row's GLSL
    Scalar,             // the same, each source being one component
    Matrix,             // the second source names as many registers as the GLSL uses
    Compare,            // setp: result = predicate
    TextureRead,        // texld and its kin: coordinates, sampler
    Kill,
    EarlyTexture,       // ps_1_x: addresses the stage of its result
    Call, CallIf, Return, Label,
    If, IfCompare, Else, EndIf,
    Loop, Repeat, EndLoop, EndRepeat,
    Break, BreakCompare, BreakIf,
};

struct T_INSTRUCTION_ROW
{
    const char*     name;
    VersionSet      versions;
    InstructionForm form;
    uint8_t         sources;
    uint8_t         mask;       // components of the result that it can write; 0 for no result
    const char*     glsl;       // a vec4 of the sources $0 .. $3; $1:2 is the second register after $1
};
extern const T_INSTRUCTION_ROW shaderInstructions[];
extern const size_t            shaderInstructionCount;

const T_INSTRUCTION_ROW* FindInstruction(ShaderVersion version, std::string_view name, bool compares);
bool                     IsInstructionName(std::string_view name);

inline uint32_t MatrixRows(const T_INSTRUCTION_ROW& row) { return uint32_t(row.name[3] - '0'); }       // "m3x2" takes two registers
