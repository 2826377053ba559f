/*
 * Describes the shader versions, registers and instructions as tables, so that much of the
 * language is data rather than code. The parser looks up names here, takes from the row found what
 * must follow on the line, and keeps the row's index as the operation. An instruction that amounts
 * to one expression carries it as GLSL, with $0 to $3 for its sources; nop, setp and flow control
 * have a null pointer there. Some names have several rows, which differ in versions or form, and
 * the searches return the first that fits. The tables are constant, so the searches may be called
 * in whatever order.
 */
#include "host/display/shader/tables.h"

// The order must be that of ShaderVersion, because ParseVersion casts the index of the matching
// row to it, and other code indexes the table by version. Names use underscores only, as the
// parser has replaced the dots. The number is major << 8 | minor and doesn't tell the halves
// apart: vs_1_1 and ps_1_1 are both 0x101.
const T_VERSION_ROW shaderVersions[SHADER_VERSIONS] = {
    {"vs_1_1", 0x101}, {"vs_2_0", 0x200}, {"vs_3_0", 0x300},
    {"ps_1_1", 0x101}, {"ps_1_2", 0x102}, {"ps_1_3", 0x103}, {"ps_2_0", 0x200}, {"ps_2_x", 0x201}, {"ps_3_0", 0x300},
};

namespace {

// A VersionSet has a bit for each version: Only makes a set of one, | joins sets and & tests for
// membership. VS_1_OR_2 is mainly for the outputs with names of their own, such as oPos and oT0,
// which vs_3_0 replaces by o registers.
constexpr VersionSet VS_1_OR_2 = Only(VS_1_1) | Only(VS_2_0), PS_2 = Only(PS_2_0) | Only(PS_2_X);
// PS_1_2_UP ends at ps_1_3, so instructions that later versions have too, such as dp4 and cmp,
// must add PS_LATE.
constexpr VersionSet PS_1_2_UP = Only(PS_1_2) | Only(PS_1_3), THIRD = Only(VS_3_0) | Only(PS_3_0);
// Governs p0, setp, breakp, both forms of break, and the if that compares two values. The if on a
// single source goes by FLOW_VERSIONS instead.
constexpr VersionSet PREDICATES = Only(VS_3_0) | PS_FLOW;

// Rows of one name share the file and the number column, as FindRegisterName ignores the version
// and returns the first of them. Their version sets must not overlap, or FindRegisterRow would
// never reach the later row. Count is the number of registers: r has 12 in ps_2_0, so r11 is the
// last, but 32 in ps_2_x. Number says whether digits follow the name, as in r3 but not in oPos.
// Names are in lower case because the parser converts the text.
const T_REGISTER_ROW registers[] = {
    // name     file                            versions                        count  number  read   write
    {"r",       RegisterFile::Temporary,        VS_1_OR_2 | Only(PS_2_0),       12,    true,   true,  true},
    {"r",       RegisterFile::Temporary,        THIRD | Only(PS_2_X),           32,    true,   true,  true},
    {"r",       RegisterFile::Temporary,        PS_EARLY,                       2,     true,   true,  true},
    {"v",       RegisterFile::Input,            VS_ALL,                         16,    true,   true,  false},
    {"v",       RegisterFile::Input,            PS_EARLY | PS_2,                2,     true,   true,  false},
    {"v",       RegisterFile::Input,            Only(PS_3_0),                   10,    true,   true,  false},
    {"t",       RegisterFile::Texture,          PS_EARLY,                       4,     true,   true,  true},
    {"t",       RegisterFile::Texture,          PS_2,                           8,     true,   true,  false},
    {"c",       RegisterFile::Constant,         VS_ALL,                         256,   true,   true,  false},
    {"c",       RegisterFile::Constant,         PS_EARLY,                       8,     true,   true,  false},
    {"c",       RegisterFile::Constant,         PS_2,                           32,    true,   true,  false},
    {"c",       RegisterFile::Constant,         Only(PS_3_0),                   224,   true,   true,  false},
    {"vpos",    RegisterFile::PixelPosition,    Only(PS_3_0),                   1,     false,  true,  false},
    {"vface",   RegisterFile::Face,             Only(PS_3_0),                   1,     false,  true,  false},
    {"a",       RegisterFile::Address,          VS_ALL,                         1,     true,   false, true},
    {"al",      RegisterFile::Loop,             VS_LATE | Only(PS_3_0),         1,     false,  false, false},
    {"i",       RegisterFile::Integer,          FLOW_VERSIONS,                  16,    true,   false, false},
    {"b",       RegisterFile::Boolean,          FLOW_VERSIONS,                  16,    true,   false, false},
    {"l",       RegisterFile::Label,            FLOW_VERSIONS,                  16,    true,   false, false},
    {"p",       RegisterFile::Predicate,        PREDICATES,                     1,     true,   false, true},
    {"s",       RegisterFile::Sampler,          PS_LATE,                        16,    true,   false, false},
    {"s",       RegisterFile::Sampler,          Only(VS_3_0),                   4,     true,   false, false},
    {"opos",    RegisterFile::Position,         VS_1_OR_2,                      1,     false,  false, true},
    {"ofog",    RegisterFile::Fog,              VS_1_OR_2,                      1,     false,  false, true},
    {"opts",    RegisterFile::PointSize,        VS_1_OR_2,                      1,     false,  false, true},
    {"od",      RegisterFile::ColourOut,        VS_1_OR_2,                      2,     true,   false, true},
    {"ot",      RegisterFile::CoordinatesOut,   VS_1_OR_2,                      8,     true,   false, true},
    {"o",       RegisterFile::Output,           Only(VS_3_0),                   12,    true,   false, true},
    {"oc",      RegisterFile::Target,           PS_LATE,                        4,     true,   false, true},
    {"odepth",  RegisterFile::Depth,            PS_LATE,                        1,     false,  false, true},
};

using enum InstructionForm;

}

// A code block names an instruction by its place here: new rows go to the end.
// "#" in the GLSL is the texture stage that an early texture instruction addresses, "~" the part of the coordinates that
// the sampler takes. The functions used are those of glsl_functions.cpp.
const T_INSTRUCTION_ROW shaderInstructions[] = {
    {"nop",     ALL_VERSIONS,               Nothing,    0, 0x0, nullptr},
    {"mov",     ALL_VERSIONS,               Arithmetic, 1, 0xF, "$0"},
    {"mova",    VS_LATE,                    Arithmetic, 1, 0xF, "floor($0 + 0.5)"},
    {"add",     ALL_VERSIONS,               Arithmetic, 2, 0xF, "$0 + $1"},
    {"sub",     ALL_VERSIONS,               Arithmetic, 2, 0xF, "$0 - $1"},
    {"mul",     ALL_VERSIONS,               Arithmetic, 2, 0xF, "$0 * $1"},
    {"mad",     ALL_VERSIONS,               Arithmetic, 3, 0xF, "$0 * $1 + $2"},
    {"dp3",     ALL_VERSIONS,               Arithmetic, 2, 0xF, "vec4(dot($0.xyz, $1.xyz))"},
    {"dp4",     VS_ALL | PS_1_2_UP | PS_LATE, Arithmetic, 2, 0xF, "vec4(dot($0, $1))"},
    {"dp2add",  PS_LATE,                    Arithmetic, 3, 0xF, "vec4(dot($0.xy, $1.xy) + $2.x)"},
    {"lrp",     LATE_VERSIONS | PS_EARLY,   Arithmetic, 3, 0xF, "mix($2, $1, $0)"},
    {"cmp",     PS_1_2_UP | PS_LATE,        Arithmetic, 3, 0xF, "mix($2, $1, greaterThanEqual($0, vec4(0.0)))"},
    {"cnd",     PS_EARLY,                   Arithmetic, 3, 0xF, "mix($2, $1, greaterThan($0, vec4(0.5)))"},
    {"min",     VS_ALL | PS_LATE,           Arithmetic, 2, 0xF, "min($0, $1)"},
    {"max",     VS_ALL | PS_LATE,           Arithmetic, 2, 0xF, "max($0, $1)"},
    {"slt",     VS_ALL,                     Arithmetic, 2, 0xF, "vec4(lessThan($0, $1))"},
    {"sge",     VS_ALL,                     Arithmetic, 2, 0xF, "vec4(greaterThanEqual($0, $1))"},
    {"frc",     VS_ALL | PS_LATE,           Arithmetic, 1, 0xF, "fract($0)"},
    {"abs",     LATE_VERSIONS,              Arithmetic, 1, 0xF, "abs($0)"},
    {"crs",     LATE_VERSIONS,              Arithmetic, 2, 0x7, "vec4(cross($0.xyz, $1.xyz), 0.0)"},
    {"nrm",     LATE_VERSIONS,              Arithmetic, 1, 0xF, "$0 * reciprocalRoot(dot($0.xyz, $0.xyz))"},
    {"sgn",     VS_LATE,                    Arithmetic, 3, 0xF, "sign($0)"},
    {"dst",     VS_ALL,                     Arithmetic, 2, 0xF, "vec4(1.0, $0.y * $1.y, $0.z, $1.w)"},
    {"lit",     VS_ALL,                     Arithmetic, 1, 0xF, "litFactors($0)"},
    {"dsx",     PS_FLOW,                    Arithmetic, 1, 0xF, "dFdx($0)"},
    {"dsy",     PS_FLOW,                    Arithmetic, 1, 0xF, "dFdy($0)"},
    {"rcp",     VS_ALL | PS_LATE,           Scalar,     1, 0xF, "vec4(reciprocal($0.x))"},
    {"rsq",     VS_ALL | PS_LATE,           Scalar,     1, 0xF, "vec4(reciprocalRoot($0.x))"},
    {"exp",     VS_ALL | PS_LATE,           Scalar,     1, 0xF, "vec4(exp2($0.w))"},
    {"log",     VS_ALL | PS_LATE,           Scalar,     1, 0xF, "vec4(logarithm($0.w))"},
    {"expp",    VS_EARLY,                   Scalar,     1, 0xF, "vec4(exp2(floor($0.w)), fract($0.w), exp2($0.w), 1.0)"},
    {"expp",    VS_LATE,                    Scalar,     1, 0xF, "vec4(exp2($0.w))"},
    {"logp",    VS_EARLY,                   Scalar,     1, 0xF, "logarithmParts($0.w)"},
    {"logp",    VS_LATE,                    Scalar,     1, 0xF, "vec4(logarithm($0.w))"},
    {"pow",     LATE_VERSIONS,              Scalar,     2, 0xF, "vec4(exp2($1.x * logarithm($0.x)))"},
    {"sincos",  Only(VS_2_0) | PS_2,        Scalar,     3, 0x3, "vec4(cos($0.x), sin($0.x), 0.0, 0.0)"},
    {"sincos",  THIRD,                      Scalar,     1, 0x3, "vec4(cos($0.x), sin($0.x), 0.0, 0.0)"},
    {"m4x4",    VS_ALL | PS_LATE,           Matrix,     2, 0xF, "vec4(dot($0, $1:0), dot($0, $1:1), dot($0, $1:2), dot($0, $1:3))"},
    {"m4x3",    VS_ALL | PS_LATE,           Matrix,     2, 0x7, "vec4(dot($0, $1:0), dot($0, $1:1), dot($0, $1:2), 0.0)"},
    {"m3x4",    VS_ALL | PS_LATE,           Matrix,     2, 0xF, "vec4(dot($0.xyz, $1:0.xyz), dot($0.xyz, $1:1.xyz), dot($0.xyz, $1:2.xyz), dot($0.xyz, $1:3.xyz))"},
    {"m3x3",    VS_ALL | PS_LATE,           Matrix,     2, 0x7, "vec4(dot($0.xyz, $1:0.xyz), dot($0.xyz, $1:1.xyz), dot($0.xyz, $1:2.xyz), 0.0)"},
    {"m3x2",    VS_ALL | PS_LATE,           Matrix,     2, 0x3, "vec4(dot($0.xyz, $1:0.xyz), dot($0.xyz, $1:1.xyz), 0.0, 0.0)"},
    {"setp",    PREDICATES,                 Compare,    2, 0xF, nullptr},

    {"texld",   PS_LATE,                    TextureRead, 2, 0xF, "texture($1, $0~)"},
    {"texldb",  PS_LATE,                    TextureRead, 2, 0xF, "texture($1, $0~, $0.w)"},
    {"texldp",  PS_LATE,                    TextureRead, 2, 0xF, "texture($1, $0~ / $0.w)"},
    {"texldd",  PS_FLOW,                    TextureRead, 4, 0xF, "textureGrad($1, $0~, $2~, $3~)"},
    {"texldl",  THIRD,                      TextureRead, 2, 0xF, "textureLod($1, $0~, $0.w)"},
    {"texkill", PS_LATE,                    Kill,       1, 0x0, "any(lessThan($0, vec4(0.0)))"},

    {"texkill", PS_EARLY,                   Kill,       1, 0x0, "any(lessThan(texCoord#.xyz, vec3(0.0)))"},
    {"tex",     PS_EARLY,                   EarlyTexture, 0, 0xF, "read#(place#())"},
    {"texcoord", PS_EARLY,                  EarlyTexture, 0, 0xF, "vec4(clamp(texCoord#.xyz, 0.0, 1.0), 1.0)"},
    {"texbem",  PS_EARLY,                   EarlyTexture, 1, 0xF, "read#(place#() + bumpOffset(bumpMatrix[#], $0))"},
    {"texbeml", PS_EARLY,                   EarlyTexture, 1, 0xF, "read#(place#() + bumpOffset(bumpMatrix[#], $0)) * (bumpLuminance[#].x * $0.z + bumpLuminance[#].y)"},
    {"texreg2ar", PS_EARLY,                 EarlyTexture, 1, 0xF, "read#($0.wxx)"},
    {"texreg2gb", PS_EARLY,                 EarlyTexture, 1, 0xF, "read#($0.yzz)"},
    {"texreg2rgb", PS_1_2_UP,               EarlyTexture, 1, 0xF, "read#($0.xyz)"},
    {"texdp3",  PS_1_2_UP,                  EarlyTexture, 1, 0xF, "vec4(dot(texCoord#.xyz, $0.xyz))"},
    {"texdp3tex", PS_1_2_UP,                EarlyTexture, 1, 0xF, "read#(vec3(dot(texCoord#.xyz, $0.xyz), 0.0, 0.0))"},
    {"texm3x2pad", PS_EARLY,                EarlyTexture, 1, 0xF, "vec4(nextRow(texCoord#, $0), 1.0)"},
    {"texm3x2tex", PS_EARLY,                EarlyTexture, 1, 0xF, "read#(nextRow(texCoord#, $0).yzz)"},
    {"texm3x2depth", Only(PS_1_3),          EarlyTexture, 1, 0xF, "vec4(depth = rowDepth(nextRow(texCoord#, $0)))"},
    {"texm3x3pad", PS_EARLY,                EarlyTexture, 1, 0xF, "vec4(nextRow(texCoord#, $0), 1.0)"},
    {"texm3x3", PS_1_2_UP,                  EarlyTexture, 1, 0xF, "vec4(nextRow(texCoord#, $0), 1.0)"},
    {"texm3x3tex", PS_EARLY,                EarlyTexture, 1, 0xF, "read#(nextRow(texCoord#, $0))"},
    {"texm3x3spec", PS_EARLY,               EarlyTexture, 2, 0xF, "read#(mirrored(nextRow(texCoord#, $0), $1.xyz))"},
    {"texm3x3vspec", PS_EARLY,              EarlyTexture, 1, 0xF, "read#(mirrored(nextRow(texCoord#, $0), eye#()))"},

    {"call",    FLOW_VERSIONS,              Call,       1, 0x0, nullptr},
    {"callnz",  FLOW_VERSIONS,              CallIf,     2, 0x0, nullptr},
    {"ret",     FLOW_VERSIONS,              Return,     0, 0x0, nullptr},
    {"label",   FLOW_VERSIONS,              Label,      1, 0x0, nullptr},
    {"if",      FLOW_VERSIONS,              If,         1, 0x0, nullptr},
    {"if",      PREDICATES,                 IfCompare,  2, 0x0, nullptr},
    {"else",    FLOW_VERSIONS,              Else,       0, 0x0, nullptr},
    {"endif",   FLOW_VERSIONS,              EndIf,      0, 0x0, nullptr},
    {"loop",    VS_LATE | Only(PS_3_0),     Loop,       2, 0x0, nullptr},
    {"endloop", VS_LATE | Only(PS_3_0),     EndLoop,    0, 0x0, nullptr},
    {"rep",     FLOW_VERSIONS,              Repeat,     1, 0x0, nullptr},
    {"endrep",  FLOW_VERSIONS,              EndRepeat,  0, 0x0, nullptr},
    {"break",   PREDICATES,                 Break,      0, 0x0, nullptr},
    {"break",   PREDICATES,                 BreakCompare, 2, 0x0, nullptr},
    {"breakp",  PREDICATES,                 BreakIf,    1, 0x0, nullptr},
};
// Taken here, where the length of the array is known. The parser stores a row's index in a
// uint8_t, so the table can hold 256 rows at most; the next one would come out as operation 0,
// which is nop.
const size_t shaderInstructionCount = sizeof(shaderInstructions) / sizeof(shaderInstructions[0]);

// Expects the name without its number. The version plays no part, so only the file and the number
// column of the result may be relied on: for "r" it returns the first row with its count of 12,
// even in a ps_1_1 program, which has 2. FindRegisterRow gives the limits for a version.
const T_REGISTER_ROW* FindRegisterName(std::string_view name)
{
    for (const T_REGISTER_ROW& row : registers)
        if (name == row.name)
            return &row;
    return nullptr;
}

// Finds what a version allows for a register file: 8 constants in ps_1_1, 256 in vs_1_1. Null
// means that the version has no such registers, as with RegisterFile::Output outside vs_3_0, so
// callers must test the result before they read it.
const T_REGISTER_ROW* FindRegisterRow(ShaderVersion version, RegisterFile file)
{
    for (const T_REGISTER_ROW& row : registers)
        if (file == row.file && (row.versions & Only(version)))
            return &row;
    return nullptr;
}

// Name, version and form must all fit. sincos shows why the version matters: in vs_2_0 the row
// asks for three sources, in vs_3_0 for one, and the parser reads as many as the row says. Null
// covers an unknown name as well as a known one that this version or form lacks; IsInstructionName
// tells these apart.
const T_INSTRUCTION_ROW* FindInstruction(ShaderVersion version, std::string_view name, bool compares)
{
    for (size_t i = 0; i < shaderInstructionCount; ++i)
    {
        const T_INSTRUCTION_ROW& row = shaderInstructions[i];
        // Compares must agree in both directions. "if_lt" skips the If row and finds IfCompare,
        // while "add_lt" and a setp without a comparison find nothing. A new form that takes a
        // comparison has to be listed here, or its suffix would make the search fail.
        const bool rowCompares = row.form == Compare || row.form == IfCompare || row.form == BreakCompare;
        if (name == row.name && compares == rowCompares && (row.versions & Only(version)))
            return &row;
    }
    return nullptr;
}

// Looks at names only, whatever the version or form. The parser asks after FindInstruction has
// failed: texm3x2depth in a ps_1_1 program is reported as missing from that version, a misspelt
// "mvo" as unknown.
bool IsInstructionName(std::string_view name)
{
    for (size_t i = 0; i < shaderInstructionCount; ++i)
        if (name == shaderInstructions[i].name)
            return true;
    return false;
}
