// Vertex and fragment programs of the display device: a text in shader assembly becomes a code block, and a code block
// becomes one half of a GLSL 4.50 program. The device links a half with another translated one or with one that it
// generates for fixed-function drawing.
//
// Versions: vs_1_1, vs_2_0, vs_3_0, ps_1_1, ps_1_2, ps_1_3, ps_2_0, ps_2_x, ps_3_0 (also written "ps.1.3").
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

// --- Assembling

struct T_SHADER_BUILD
{
    std::vector<uint8_t> code;      // the code block, empty on failure
    uint32_t             line;      // of the first error, from 1; 0 on success
    std::string          message;   // what is wrong there: "line 3: unknown instruction 'mvo'"
};

// The text needn't end with a zero byte.
T_SHADER_BUILD AssembleShader(const char* text, size_t length);

// --- What a code block needs and gives

// What a vertex element means, or a value on its way from the vertex half to the fragment half.
enum class ShaderUsage : uint8_t
{
    Position, BlendWeight, BlendIndices, Normal, PointSize, TexCoord, Tangent,
    Binormal, TessFactor, PositionT, Colour, Fog, Depth, Sample,
    Count,
};

struct T_SHADER_INPUT
{
    ShaderUsage usage;
    uint8_t     index;              // 3 for the fourth set of texture coordinates
    uint8_t     location;           // of the vertex attribute: the number of the program's v register
};

enum class SamplerKind : uint8_t
{
    None,                           // the program doesn't read it
    Flat,
    Cube,
    Volume,
    AsBound,                        // ps_1_x: whatever texture is bound; say which in T_SHADER_LINK
};

constexpr uint32_t SHADER_SAMPLERS = 16;
constexpr uint32_t VERTEX_CONSTANTS = 256;
constexpr uint32_t FRAGMENT_CONSTANTS = 224;

struct T_SHADER_INFO
{
    bool                        isVertex;
    uint16_t                    version;            // major << 8 | minor; ps_2_x is 0x201
    uint16_t                    constantCount;      // behind the last register that it reads and doesn't define itself
    std::vector<T_SHADER_INPUT> inputs;             // vertex programs: the attributes
    uint32_t                    varyings;           // slots written by a vertex program, read by a fragment program
    bool                        writesPointSize;
    bool                        writesDepth;
    uint8_t                     colours;            // bit n: render target n is written
    uint8_t                     bumpStages;         // bit n: reads bumpMatrix[n] and bumpLuminance[n]
    SamplerKind                 samplers[SHADER_SAMPLERS];
};

// False for everything that AssembleShader didn't make, foreign token files among it.
bool ReadShaderInfo(const void* code, size_t size, T_SHADER_INFO* info);

// --- Values between the halves: one vec4 a slot, named alike in both

constexpr uint32_t VARYING_TEXCOORD = 0;            // 16 slots
constexpr uint32_t VARYING_COLOUR = 16;             // 4 slots; 0 is the diffuse, 1 the specular colour
constexpr uint32_t VARYING_FOG = 20;                // x: 1 no fog, 0 fog only

std::string VaryingName(uint32_t slot);             // "texCoord3", "colour0", "fog0"

// One declaration a line, "out" for the vertex half and "in" for the fragment half.
std::string DeclareVaryings(uint32_t slots, bool isVertex);

// --- Translating

// The constant registers are std140 blocks of vec4 at these bindings, each as long as the program's constantCount. Sampler n reads texture
// unit n in both halves.
constexpr uint32_t VERTEX_CONSTANT_BINDING = 0;
constexpr uint32_t FRAGMENT_CONSTANT_BINDING = 1;

struct T_SHADER_LINK
{
    uint32_t    varyings;                           // vertex programs: slots that the fragment half reads. What the program leaves out
                                                    // is (0,0,0,1), white for colour 0, no fog
    SamplerKind bound[SHADER_SAMPLERS];             // ps_1_x: kind of the bound texture; None counts as Flat
    uint8_t     projected;                          // ps_1_x: bit n: the coordinates of stage n are divided by their fourth
};

// The half as GLSL, without "#version" and without main(): the caller puts what it shares before it and main() behind it.
// Empty for a block that ReadShaderInfo refuses. The text declares its varyings, constants and samplers, and
//
//     vertex:    vec4 position;  float pointSize;       and  void program();
//     fragment:  vec4 colour[4]; float depth;           and  void program();
//
// program() fills them. position is the clip position as the program gives it (y up, z from 0 to w). Alpha test, fog
// (for versions below 3.0) and the outputs to the render targets are the caller's. A program that reads bump stages
// expects "vec4 bumpMatrix[8]" (m00, m01, m10, m11) and "vec2 bumpLuminance[8]" (scale, offset) before it.
std::string TranslateShader(const void* code, size_t size, const T_SHADER_LINK& link);
