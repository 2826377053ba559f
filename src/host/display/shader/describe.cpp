// What a program needs and gives, read off its declarations and instructions.
#include <algorithm>
#include <cstring>

#include "host/display/shader/tables.h"

namespace {

// Which slots a usage has. What isn't here stays in the vertex half.
struct T_VARYING_ROW
{
    ShaderUsage usage;
    const char* name;
    // Index i of a usage takes slot first + i as long as i is below count: tangent1 is 23 + 1 =
    // 24, tangent2 has none. Ranges may not overlap and must stay below 32, since a set of slots
    // is kept as 32 bits.
    uint32_t    first, count;
};
constexpr T_VARYING_ROW varyings[] = {
    {ShaderUsage::TexCoord, "texCoord", VARYING_TEXCOORD, 16}, {ShaderUsage::Colour, "colour", VARYING_COLOUR, 4},
    {ShaderUsage::Fog, "fog", VARYING_FOG, 1}, {ShaderUsage::Normal, "normal", 21, 2}, {ShaderUsage::Tangent, "tangent", 23, 2},
    {ShaderUsage::Binormal, "binormal", 25, 2}, {ShaderUsage::BlendWeight, "blendWeight", 27, 1},
    {ShaderUsage::BlendIndices, "blendIndices", 28, 1}, {ShaderUsage::Depth, "depthValue", 29, 1},
};

// Collects the facts in m_info over two passes, declarations and then instructions. Register
// numbers serve as indexes and shift counts as they are, so they must be within the limits that
// CheckShaderCode sets.
class cDescriber
{
public:
    explicit cDescriber(const T_SHADER_CODE& code) : m_code(code) {}
    T_SHADER_INFO Run();

private:
    void AddDeclaration(const T_SHADER_DECLARATION& declaration);
    void AddResult(const T_SHADER_REGISTER& result);
    void AddSource(const T_SHADER_REGISTER& source, uint32_t registers);
    void AddEarlyTexture(const T_SHADER_INSTRUCTION& instruction, const T_INSTRUCTION_ROW& row);
    void AddVarying(uint32_t slot) { m_info.varyings |= 1u << slot; }

    const T_SHADER_CODE& m_code;
    T_SHADER_INFO        m_info{};
};

// Vertex inputs are listed with their register, while o registers and the v registers of ps_3_0
// are varyings known by usage. A position has slot -1 and adds nothing to the set.
void cDescriber::AddDeclaration(const T_SHADER_DECLARATION& declaration)
{
    const T_SHADER_REGISTER& declared = declaration.declared;
    const int slot = VaryingSlot(declaration.usage, declaration.usageIndex);
    if (declared.file == RegisterFile::Sampler)
        m_info.samplers[declared.index] = declaration.sampler;
    else if (declared.file == RegisterFile::Input && m_info.isVertex)
        m_info.inputs.push_back({declaration.usage, declaration.usageIndex, uint8_t(declared.index)});
    else if ((declared.file == RegisterFile::Output || (declared.file == RegisterFile::Input && m_code.version == PS_3_0)) && slot >= 0)
        AddVarying(uint32_t(slot));
    m_info.writesPointSize |= declared.file == RegisterFile::Output && declaration.usage == ShaderUsage::PointSize;
}

// These registers have their meaning by number and need no declaration: oT2 is slot
// VARYING_TEXCOORD + 2. Writes to oC0 and oC2 give colours 1 | 4 = 5. The o registers fall
// through, as AddDeclaration has counted them.
void cDescriber::AddResult(const T_SHADER_REGISTER& result)
{
    switch (result.file)
    {
    case RegisterFile::ColourOut:       AddVarying(VARYING_COLOUR + result.index); break;
    case RegisterFile::CoordinatesOut:  AddVarying(VARYING_TEXCOORD + result.index); break;
    case RegisterFile::Fog:             AddVarying(VARYING_FOG); break;
    case RegisterFile::PointSize:       m_info.writesPointSize = true; break;
    case RegisterFile::Target:          m_info.colours |= uint8_t(1u << result.index); break;
    case RegisterFile::Depth:           m_info.writesDepth = true; break;
    default:                            break;
    }
}

void cDescriber::AddSource(const T_SHADER_REGISTER& source, uint32_t registers)
{
    // Fragment versions before ps_3_0, where v and t registers have fixed meanings and reading one
    // is what marks its slot.
    const bool early = !m_info.isVertex && m_code.version != PS_3_0;
    // A relative read may reach any constant, so all of them are asked for.
    if (source.file == RegisterFile::Constant && source.address != NO_ADDRESS)
        m_info.constantCount = VERTEX_CONSTANTS;
    else if (source.file == RegisterFile::Constant)
    {
        // Constants defined in the program needn't be supplied and don't raise the count. A matrix
        // of four rows from c4 on, with c7 defined, reads up to c6 from outside and gives 7.
        for (uint32_t index = source.index; index < source.index + registers; ++index)
            if (!FindDefinedConstant(m_code, RegisterFile::Constant, index))
                m_info.constantCount = std::max(m_info.constantCount, uint16_t(index + 1));
    }
    else if (source.file == RegisterFile::Input && early)
        AddVarying(VARYING_COLOUR + source.index);
    else if (source.file == RegisterFile::Texture && early && !IsEarlyFragmentVersion(m_code.version))
        AddVarying(VARYING_TEXCOORD + source.index);
}

// The row's GLSL tells what it takes from the stage.
void cDescriber::AddEarlyTexture(const T_SHADER_INSTRUCTION& instruction, const T_INSTRUCTION_ROW& row)
{
    // texkill has no result, so its stage is the number of the register it tests.
    const uint32_t stage = row.mask ? instruction.result.index : instruction.sources[0].from.index;
    if (strstr(row.glsl, "texCoord#") || strstr(row.glsl, "place#"))
        AddVarying(VARYING_TEXCOORD + stage);
    // ps_1_x has no declarations to tell 2d from cube or volume, so the kind is left to the
    // texture that is bound.
    if (strstr(row.glsl, "read#"))
        m_info.samplers[stage] = SamplerKind::AsBound;
    if (strstr(row.glsl, "bumpMatrix[#]"))
        m_info.bumpStages |= uint8_t(1u << stage);
    m_info.writesDepth |= strstr(row.glsl, "depth =") != nullptr;
}

T_SHADER_INFO cDescriber::Run()
{
    // Must be set first, since AddDeclaration and AddSource both ask for it.
    m_info.isVertex = IsVertexVersion(m_code.version);
    m_info.version = shaderVersions[m_code.version].number;
    for (const T_SHADER_DECLARATION& declaration : m_code.declarations)
        AddDeclaration(declaration);

    for (const T_SHADER_INSTRUCTION& instruction : m_code.instructions)
    {
        const T_INSTRUCTION_ROW& row = shaderInstructions[instruction.operation];
        if (row.mask)
            AddResult(instruction.result);
        for (uint32_t i = 0; i < row.sources; ++i)
            AddSource(instruction.sources[i].from, row.form == InstructionForm::Matrix && i == 1 ? MatrixRows(row) : 1);
        if (IsEarlyFragmentVersion(m_code.version) && (row.form == InstructionForm::EarlyTexture || row.form == InstructionForm::Kill))
            AddEarlyTexture(instruction, row);
    }
    // ps_1_x leaves its colour in r0, which AddResult doesn't count, so the one target is set
    // here.
    if (IsEarlyFragmentVersion(m_code.version))
        m_info.colours = 1;
    return m_info;
}

}

T_SHADER_INFO DescribeShader(const T_SHADER_CODE& code)
{
    return cDescriber(code).Run();
}

int VaryingSlot(ShaderUsage usage, uint32_t index)
{
    for (const T_VARYING_ROW& row : varyings)
        if (usage == row.usage && index < row.count)
            return int(row.first + index);
    return -1;
}

// The subtraction is unsigned, so one comparison tests both ends: slot 22 less 23 wraps to a huge
// number and misses tangent, while 22 - 21 = 1 gives normal1.
std::string VaryingName(uint32_t slot)
{
    for (const T_VARYING_ROW& row : varyings)
        if (slot - row.first < row.count)
            return row.name + std::to_string(slot - row.first);
    return "";
}

// Both halves take their names from the same table, which matters because GLSL matches out and in
// by name. Slots that no row covers are left out.
std::string DeclareVaryings(uint32_t slots, bool isVertex)
{
    std::string text;
    for (uint32_t slot = 0; slot < 32; ++slot)
        if (const std::string name = VaryingName(slot); (slots >> slot & 1) && !name.empty())
            text += (isVertex ? "out vec4 " : "in vec4 ") + name + ";\n";
    return text;
}

// Gives the first match, on which CheckConstant relies to find duplicates. The pointer leads into
// code.constants and holds as long as that vector isn't changed.
const T_SHADER_CONSTANT* FindDefinedConstant(const T_SHADER_CODE& code, RegisterFile file, uint32_t index)
{
    for (const T_SHADER_CONSTANT& constant : code.constants)
        if (constant.defined.file == file && constant.defined.index == index)
            return &constant;
    return nullptr;
}
