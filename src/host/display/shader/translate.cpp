// From a checked program to GLSL: one statement an instruction, registers as global variables.
#include <algorithm>
#include <charconv>

#include "host/display/shader/glsl_functions.h"
#include "host/display/shader/tables.h"

namespace {

using enum InstructionForm;

// Both comparison tables are indexed by the number of the instruction's comparison, so they must
// keep the same order. Entry 0, no comparison, stays empty.
constexpr const char* vectorComparisons[] = {"", "greaterThan", "equal", "greaterThanEqual", "lessThan", "notEqual", "lessThanEqual"};
constexpr const char* scalarComparisons[] = {"", " > ", " == ", " >= ", " < ", " != ", " <= "};
// Indexed by SamplerKind after SamplerOf has settled it, so AsBound needs no entry here.
constexpr const char* samplerTypes[] = {"", "sampler2D", "samplerCube", "sampler3D"};
constexpr const char* resultScales[] = {"", " * 2.0", " * 4.0", " * 0.5"};

std::string Number(uint32_t value) { return std::to_string(value); }
std::string Parenthesised(const std::string& text) { return "(" + text + ")"; }
std::string Saturated(const std::string& text) { return "clamp(" + text + ", 0.0, 1.0)"; }

// Puts the values in place of the pattern's "%", in order.
std::string Filled(const char* pattern, std::initializer_list<std::string> values)
{
    // A pattern may not hold more "%" than there are values, as the iterator is not checked.
    // Values are copied without being scanned, so they may contain "%" themselves.
    std::string text;
    auto value = values.begin();
    for (; *pattern; ++pattern)
        if (*pattern == '%')
            text += *value++;
        else
            text += *pattern;
    return text;
}

// The shortest text that reads back as the same number; always with an exponent, so that GLSL takes it as a float.
std::string FloatText(float value)
{
    char text[32];
    // to_chars writes no terminating zero, hence the end pointer. 1.0 becomes "1e+00", and the
    // longest finite float needs about 15 characters, well within the buffer.
    const auto end = std::to_chars(text, text + sizeof(text), value, std::chars_format::scientific).ptr;
    return std::string(text, end);
}

std::string VectorText(const std::array<float, 4>& values)
{
    return Filled("vec4(%, %, %, %)", {FloatText(values[0]), FloatText(values[1]), FloatText(values[2]), FloatText(values[3])});
}

// Halves that are linked together need blocks and members of different names.
std::string ConstantBlock(const std::string& name, uint32_t binding, uint32_t registers)
{
    // The block has no instance name, so its array is a global name that ConstantText can index
    // directly. Under std140 an array of vec4 has no gaps: one register is 16 bytes.
    return Filled("layout(std140, binding = %) uniform %Block { vec4 %[%]; };\n", {Number(binding), name, name, Number(registers)});
}

// Bit 0 stands for x and bit 3 for w, so mask 5 gives ".xz". A full mask gives no text, which
// WriteText also takes as the sign that the value needs no parentheses.
std::string MaskText(uint8_t mask)
{
    if (mask == MASK_ALL)
        return "";
    std::string text = ".";
    for (uint32_t i = 0; i < 4; ++i)
        if (mask >> i & 1)
            text += "xyzw"[i];
    return text;
}

// Two bits a component, the lowest pair choosing what lands in x: 0x1B gives ".wzyx" and 0 gives
// ".xxxx".
std::string SwizzleText(uint8_t swizzle)
{
    if (swizzle == SWIZZLE_NONE)
        return "";
    std::string text = ".";
    for (uint32_t i = 0; i < 4; ++i)
        text += "xyzw"[swizzle >> (2 * i) & 3];
    return text;
}

// What a varying holds where the vertex program does not write it: 1 throughout for the first
// colour and fog, otherwise 0, 0, 0, 1, the second colour included.
const char* DefaultVarying(uint32_t slot)
{
    return slot == VARYING_COLOUR || slot == VARYING_FOG ? "vec4(1.0)" : "vec4(0.0, 0.0, 0.0, 1.0)";
}

// The register of vs_1_1 and vs_2_0 that becomes the varying.
std::string EarlyOutputText(uint32_t slot)
{
    // Relies on the coordinate slots lying below the colour slots: VARYING_TEXCOORD + 3 gives
    // "oT3", VARYING_COLOUR + 1 gives "oD1". Fog lies above both and must be handled by the
    // caller.
    return slot >= VARYING_COLOUR ? "oD" + Number(slot - VARYING_COLOUR) : "oT" + Number(slot - VARYING_TEXCOORD);
}

// Translates one program, once. Run has the instructions turned into text first, because the
// declarations and helper functions are then chosen by searching that text. The methods ending in
// Text build pieces of statements and change no member; only TranslateInstructions fills
// m_routines and m_prototypes.
class cTranslator
{
public:
    cTranslator(const T_SHADER_CODE& code, const T_SHADER_LINK& link)
        : m_code(code), m_link(link), m_info(DescribeShader(code)),
          m_early(IsEarlyFragmentVersion(code.version)), m_third(IsThirdVersion(code.version))
    {
    }
    std::string Run();

private:
    std::string RegisterText(const T_SHADER_REGISTER& place) const;
    // The two halves use different names, since uniforms of the same name in a linked program are
    // one and the same. EarlyStages spells out the "s" form itself and must agree with this.
    std::string SamplerText(uint32_t index) const { return (m_info.isVertex ? "vertexSampler" : "s") + Number(index); }
    std::string IndexText(const T_SHADER_REGISTER& place) const;
    std::string ConstantText(const T_SHADER_REGISTER& place) const;
    std::string SourceText(const T_SHADER_SOURCE& source, uint32_t next = 0) const;
    std::string ConditionText(const T_SHADER_SOURCE& source) const;
    std::string ExpressionText(const T_SHADER_INSTRUCTION& instruction) const;
    std::string WriteText(const T_SHADER_INSTRUCTION& instruction, const std::string& value) const;
    std::string FlowText(const T_SHADER_INSTRUCTION& instruction) const;

    void TranslateInstructions();
    SamplerKind SamplerOf(uint32_t index) const;
    std::string Declarations() const;
    std::string EarlyStages() const;
    std::string ConstantLookup() const;
    std::string ProgramText() const;
    std::string CollectVaryings() const;
    std::string HandOverVaryings() const;

    // Both references are kept, not copied, so the code and the link must outlive the translator.
    const T_SHADER_CODE&    m_code;
    const T_SHADER_LINK&    m_link;
    const T_SHADER_INFO     m_info;
    const bool              m_early, m_third;
    std::string             m_routines;         // the program itself, and its subroutines after it
    // GLSL wants a function declared before it is called, and run() stands before the subroutines
    // that it calls.
    std::string             m_prototypes;
};

std::string cTranslator::IndexText(const T_SHADER_REGISTER& place) const
{
    // The low two bits of the address choose the component of a0: component 1 with index 5 gives
    // "a0.y + 5".
    const std::string address = place.address == LOOP_ADDRESS ? "aL" : std::string("a0.") + "xyzw"[place.address & 3];
    return address + " + " + Number(place.index);
}

std::string cTranslator::ConstantText(const T_SHADER_REGISTER& place) const
{
    // A computed index cannot reach the constants that the program defines, as they are separate
    // variables, so it goes through the function from ConstantLookup. Run adds that function only
    // to vertex programs whose constantCount is VERTEX_CONSTANTS.
    if (place.address != NO_ADDRESS)
        return "constantAt(" + IndexText(place) + ")";
    const bool defined = FindDefinedConstant(m_code, RegisterFile::Constant, place.index);
    // A constant defined in the program hides the uniform register of the same number.
    const char* pattern = defined ? "c%" : m_info.isVertex ? "vertexConstants[%]" : "fragmentConstants[%]";
    const std::string text = Filled(pattern, {Number(place.index)});
    // ps_1_x constants are limited to -1..1, so a register holding 2.5 reads as 1.0.
    return m_early ? "clamp(" + text + ", -1.0, 1.0)" : text;
}

// The same text serves for reading and, in WriteText, as the left side of an assignment. Names
// made here must match those that Declarations, EarlyStages and Run declare.
std::string cTranslator::RegisterText(const T_SHADER_REGISTER& place) const
{
    const std::string number = Number(place.index);
    switch (place.file)
    {
    case RegisterFile::Temporary:       return "r" + number;
    case RegisterFile::Constant:        return ConstantText(place);
    case RegisterFile::Address:         return "a0";
    case RegisterFile::Predicate:       return "p0";
    case RegisterFile::Sampler:         return SamplerText(place.index);
    // In ps_1_x a texture register is a variable that texture instructions overwrite; later
    // versions read the varying itself.
    case RegisterFile::Texture:         return m_early ? "t" + number : VaryingName(VARYING_TEXCOORD + place.index);
    case RegisterFile::Position:        return "position";
    case RegisterFile::Fog:             return "oFog";
    case RegisterFile::PointSize:       return "oPts";
    case RegisterFile::ColourOut:       return "oD" + number;
    case RegisterFile::CoordinatesOut:  return "oT" + number;
    case RegisterFile::Target:          return "colour[" + number + "]";
    case RegisterFile::Depth:           return "oDepth";
    // gl_FragCoord lies at pixel centres, so 10.5 is floored to pixel 10.
    case RegisterFile::PixelPosition:   return "vec4(floor(gl_FragCoord.xy), 0.0, 0.0)";
    case RegisterFile::Face:            return "vec4(gl_FrontFacing ? 1.0 : -1.0)";
    case RegisterFile::Input:
    case RegisterFile::Output:
        if (m_third)
        {
            const char* name = place.file == RegisterFile::Input ? "v" : "o";
            // An index computed at run time is clamped to the register file: with 16 registers,
            // "clamp(aL + 2, 0, 15)". The counts in the register table must therefore agree with
            // the array sizes that Run declares.
            const std::string last = Number(FindRegisterRow(m_code.version, place.file)->count - 1u);
            return name + ("[" + (place.address == NO_ADDRESS ? number : "clamp(" + IndexText(place) + ", 0, " + last + ")") + "]");
        }
        return m_info.isVertex ? "vertex" + number : VaryingName(VARYING_COLOUR + place.index);
    default:
        return "";
    }
}

// "next" counts registers on, for the rows of a matrix.
std::string cTranslator::SourceText(const T_SHADER_SOURCE& source, uint32_t next) const
{
    T_SHADER_REGISTER place = source.from;
    // Only the register moves on; swizzle, modifier and sign stay the same for all rows of a
    // matrix. With c4 as the source, a next of 2 reads c6.
    place.index = uint16_t(place.index + next);
    std::string text = RegisterText(place);
    // A sampler takes no swizzle of its own here: ExpressionText applies it to the texel that was
    // read.
    if (place.file == RegisterFile::Sampler)
        return text;
    // The order matters: swizzle, then modifier, then sign, so a negated absolute value is
    // -abs(x). The parentheses let the result stand inside any larger expression. A negated signed
    // scale of t0 reads "(-(t0 * 2.0 - 1.0))".
    text += SwizzleText(source.swizzle);
    switch (source.modifier)
    {
    case SourceModifier::Bias:          text = "(" + text + " - 0.5)"; break;
    case SourceModifier::SignedScale:   text = "(" + text + " * 2.0 - 1.0)"; break;
    case SourceModifier::Invert:        text = "(1.0 - " + text + ")"; break;
    case SourceModifier::Absolute:      text = "abs(" + text + ")"; break;
    default:                            break;
    }
    return source.negative ? "(-" + text + ")" : text;
}

std::string cTranslator::ConditionText(const T_SHADER_SOURCE& source) const
{
    const std::string no = source.negative ? "!" : "";
    // Boolean constants are settled during translation: the program must define the register, and
    // its value goes into the text as true or false.
    if (source.from.file == RegisterFile::Boolean)
        return no + (FindDefinedConstant(m_code, RegisterFile::Boolean, source.from.index)->values[0] != 0 ? "true" : "false");
    // A condition is a single component, the one that the swizzle puts in x: swizzle 0x55 gives
    // "p0.y".
    return no + "p0." + "xyzw"[source.swizzle & 3];
}

// Fills the sources, the stage and the coordinates into the row's GLSL.
std::string cTranslator::ExpressionText(const T_SHADER_INSTRUCTION& instruction) const
{
    const T_INSTRUCTION_ROW& row = shaderInstructions[instruction.operation];
    // An instruction without a result, such as a kill, takes its stage number from its first
    // source.
    const uint32_t stage = row.mask ? instruction.result.index : instruction.sources[0].from.index;
    std::string text;
    for (const char* c = row.glsl; *c; ++c)
    {
        if (*c == '#')
            text += Number(stage);
        else if (*c == '~')
            text += SamplerOf(instruction.sources[1].from.index) == SamplerKind::Flat ? ".xy" : ".xyz";
        else if (*c != '$')
            text += *c;
        else
        {
            // For "$1:2", c moves to the "1", the text after it names register 2 on from the
            // source, and the skip of 2 leaves c on the last digit for the loop to pass. A colon
            // directly after a source is always taken this way, so a "?:" in a row needs a space
            // before its colon.
            const T_SHADER_SOURCE& source = instruction.sources[*++c - '0'];
            const bool hasNext = c[1] == ':';
            text += SourceText(source, hasNext ? uint32_t(c[2] - '0') : 0);
            c += hasNext ? 2 : 0;
        }
    }
    if (row.form == TextureRead)
        text += SwizzleText(instruction.sources[1].swizzle);
    // Scaling comes before saturating: 0.3 scaled by 4 is 1.2 and ends as 1.0. The other order
    // would let results above 1 through.
    if (instruction.scale != ResultScale::None)
        text = Parenthesised(text) + resultScales[int(instruction.scale)];
    return instruction.saturate ? Saturated(text) : text;
}

// The value must have four components. The mask is put on both sides, so each component goes to
// its own place: "r0.xy = (value).xy".
std::string cTranslator::WriteText(const T_SHADER_INSTRUCTION& instruction, const std::string& value) const
{
    const std::string mask = MaskText(instruction.mask);
    const std::string result = RegisterText(instruction.result) + mask;
    // Address registers hold integers and round down: -0.5 becomes -1, where a plain conversion to
    // int would cut it to 0.
    std::string text = instruction.result.file == RegisterFile::Address ? "ivec4(floor(" + value + "))"
                       : mask.empty()                                   ? value
                                                                        : Parenthesised(value);
    text += mask;
    if (instruction.predicate.from.file == RegisterFile::Predicate)
    {
        const std::string predicate = "p0" + SwizzleText(instruction.predicate.swizzle);
        // With a boolean third argument mix() selects by component and blends nothing: false keeps
        // the old value. The predicate's swizzle comes first and the write mask after it, so that
        // its components line up with those written.
        text = "mix(" + result + ", " + text + ", " + (instruction.predicate.negative ? "not(" + predicate + ")" : predicate) + mask + ")";
    }
    return "    " + result + " = " + text + ";\n";
}

std::string cTranslator::FlowText(const T_SHADER_INSTRUCTION& instruction) const
{
    const InstructionForm form = shaderInstructions[instruction.operation].form;
    const auto& sources = instruction.sources;
    // The ".x" after a swizzle takes its first component, so "r0.yyyy.x" compares y.
    const std::string comparison = form == IfCompare || form == BreakCompare
        ? SourceText(sources[0]) + ".x" + scalarComparisons[int(instruction.comparison)] + SourceText(sources[1]) + ".x" : "";
    switch (form)
    {
    case Call:          return "    routine" + Number(sources[0].from.index) + "();\n";
    case CallIf:        return "    if (" + ConditionText(sources[1]) + ") routine" + Number(sources[0].from.index) + "();\n";
    case If:            return "    if (" + ConditionText(sources[0]) + ") {\n";
    case IfCompare:     return "    if (" + comparison + ") {\n";
    case Else:          return "    } else {\n";
    case EndIf:         return "    }\n";
    case EndRepeat:     return "    }\n";
    // Closes the for, then the block around it that Loop opened. The restoring of aL stands after
    // the for, so a break passes through it too.
    case EndLoop:       return "    } aL = outer; }\n";
    case Break:         return "    break;\n";
    case BreakCompare:  return "    if (" + comparison + ") break;\n";
    case BreakIf:       return "    if (" + ConditionText(sources[0]) + ") break;\n";
    default:            break;
    }

    // Loops: the constant holds the count, and for aL its start and step.
    const std::array<float, 4>& values = FindDefinedConstant(m_code, RegisterFile::Integer, sources[form == Loop].from.index)->values;
    const std::string times = "int n = 0; n < " + Number(uint32_t(values[0])) + "; ++n";
    if (form == Repeat)
        return "    for (" + times + ") {\n";
    // The extra block gives nested loops an "outer" of their own. Count 4, start 2 and step 3 run
    // the body with aL at 2, 5, 8 and 11.
    return "    { int outer = aL; aL = " + std::to_string(int(values[1])) + "; for (" + times + ", aL += " +
           std::to_string(int(values[2])) + ") {\n";
}

void cTranslator::TranslateInstructions()
{
    m_routines = "void run()\n{\n";
    for (size_t i = 0; i < m_code.instructions.size(); ++i)
    {
        const T_SHADER_INSTRUCTION& instruction = m_code.instructions[i];
        const InstructionForm form = shaderInstructions[instruction.operation].form;
        // A paired instruction belongs to the one before it, so the first of the two has to look
        // ahead.
        const bool pairFollows = i + 1 < m_code.instructions.size() && m_code.instructions[i + 1].paired;
        // Return gives no text, since a closing brace ends the function: Label closes the one
        // before it, and the line after the loop closes the last.
        if (form == Nothing || form == Return)
            continue;
        if (form == Label)
        {
            const std::string head = "void routine" + Number(instruction.sources[0].from.index) + "()";
            m_prototypes += head + ";\n";
            m_routines += "}\n" + head + "\n{\n";
        }
        else if (pairFollows)
        {
            // Both expressions are worked out before either is written, so the second still sees
            // the old value of a register that the first changes. The braces let the next pair use
            // the same names, and the ++i keeps the second from being translated again.
            const T_SHADER_INSTRUCTION& second = m_code.instructions[++i];
            m_routines += "    { vec4 one = " + ExpressionText(instruction) + "; vec4 other = " + ExpressionText(second) + ";\n" +
                          WriteText(instruction, "one") + WriteText(second, "other") + "    }\n";
        }
        else if (form == Compare)
            m_routines += WriteText(instruction, vectorComparisons[int(instruction.comparison)] +
                                    ("(" + SourceText(instruction.sources[0]) + ", " + SourceText(instruction.sources[1]) + ")"));
        else if (form == Kill)
            m_routines += "    if (" + ExpressionText(instruction) + ") discard;\n";
        else if (shaderInstructions[instruction.operation].mask)
            m_routines += WriteText(instruction, ExpressionText(instruction));
        else
            m_routines += FlowText(instruction);
    }
    m_routines += "}\n";
}

// What the program says of a sampler wins. AsBound takes the kind from the link, and anything but
// a cube or volume there counts as flat, so that a valid sampler type can be declared even with
// nothing bound.
SamplerKind cTranslator::SamplerOf(uint32_t index) const
{
    const SamplerKind kind = m_info.samplers[index];
    const SamplerKind bound = m_link.bound[index];
    if (kind != SamplerKind::AsBound)
        return kind;
    return bound == SamplerKind::Cube || bound == SamplerKind::Volume ? bound : SamplerKind::Flat;
}

std::string cTranslator::Declarations() const
{
    // The vertex half declares the varyings that the link asks for, written by its program or not;
    // HandOverVaryings gives the rest their defaults.
    std::string text = DeclareVaryings(m_info.isVertex ? m_link.varyings : m_info.varyings, m_info.isVertex);
    if (m_info.constantCount)
        text += m_info.isVertex ? ConstantBlock("vertexConstants", VERTEX_CONSTANT_BINDING, m_info.constantCount)
                                : ConstantBlock("fragmentConstants", FRAGMENT_CONSTANT_BINDING, m_info.constantCount);
    // Integer and boolean constants need no declaration, as FlowText and ConditionText write their
    // values in place.
    for (const T_SHADER_CONSTANT& constant : m_code.constants)
        if (constant.defined.file == RegisterFile::Constant)
            text += Filled("const vec4 c% = %;\n", {Number(constant.defined.index), VectorText(constant.values)});
    for (uint32_t i = 0; i < SHADER_SAMPLERS; ++i)
        if (m_info.samplers[i] != SamplerKind::None)
            text += Filled("layout(binding = %) uniform % %;\n", {Number(i), samplerTypes[int(SamplerOf(i))], SamplerText(i)});
    // The name carries the location, while RegisterText and CollectVaryings make it from the
    // register's number, so the two numbers must be the same.
    for (const T_SHADER_INPUT& input : m_info.inputs)
        text += Filled("layout(location = %) in vec4 vertex%;\n", {Number(input.location), Number(input.location)});

    for (uint32_t i = 0; i < FindRegisterRow(m_code.version, RegisterFile::Temporary)->count; ++i)
        if (m_routines.find("r" + Number(i)) != m_routines.npos)
            text += Filled("vec4 r% = vec4(0.0);\n", {Number(i)});
    // These start with usable values because a program need not write them; oPts at 1 gives a
    // point size of 1.
    text += m_info.isVertex
                ? "vec4 position = vec4(0.0);\nfloat pointSize = 1.0;\nivec4 a0 = ivec4(0);\nvec4 oFog = vec4(1.0), oPts = vec4(1.0);\n"
                : "vec4 colour[4];\nfloat depth = 0.0;\nvec4 oDepth = vec4(0.0);\n";
    return text + "int aL = 0;\nbvec4 p0 = bvec4(false);\n";
}

// ps_1_x: how each stage reads its texture, and where by default.
std::string cTranslator::EarlyStages() const
{
    std::string text;
    for (uint32_t stage = 0; stage < FindRegisterRow(m_code.version, RegisterFile::Texture)->count; ++stage)
    {
        const std::string number = Number(stage);
        // Coordinates of this stage or, with back, of an earlier one.
        const auto place = [stage](uint32_t back) { return VaryingName(VARYING_TEXCOORD + stage - back); };
        text += Filled("vec4 t% = vec4(0.0);\n", {number});
        if (m_info.samplers[stage] != SamplerKind::None)
            text += Filled("vec4 read%(vec3 place) { return texture(s%, place%); }\n",
                           {number, number, SamplerOf(stage) == SamplerKind::Flat ? ".xy" : ""});
        // A projected stage divides by the fourth coordinate: (2, 4, 0, 2) reads at (1, 2, 0).
        if (m_info.varyings >> (VARYING_TEXCOORD + stage) & 1)
            text += Filled("vec3 place%() { return %.xyz%; }\n",
                           {number, place(0), m_link.projected >> stage & 1 ? " / " + place(0) + ".w" : ""});
        // The eye vector is spread over the w of three coordinate sets ending at this stage: stage
        // 3 uses 1, 2 and 3. It is written only where called, since stages 0 and 1 have no two
        // sets before them.
        if (m_routines.find("eye" + number + "(") != m_routines.npos)
            text += Filled("vec3 eye%() { return vec3(%.w, %.w, %.w); }\n", {number, place(2), place(1), place(0)});
    }
    return text;
}

// Reads by address see defined constants too, and 0 where there is no register.
std::string cTranslator::ConstantLookup() const
{
    std::string text = "vec4 constantAt(int index)\n{\n    switch (index) {\n    default: break;\n";
    for (const T_SHADER_CONSTANT& constant : m_code.constants)
        if (constant.defined.file == RegisterFile::Constant)
            text += Filled("    case %: return c%;\n", {Number(constant.defined.index), Number(constant.defined.index)});
    // Index -3 or 256 reads 0. The 255 has to stay the last register of the block that
    // Declarations makes.
    return text + "    }\n    return index < 0 || index > 255 ? vec4(0.0) : vertexConstants[index];\n}\n";
}

// Version 3.0 packs varyings into registers by mask.
std::string cTranslator::CollectVaryings() const
{
    std::string text;
    for (const T_SHADER_DECLARATION& declaration : m_code.declarations)
        if (declaration.declared.file == RegisterFile::Input)
        {
            const std::string number = Number(declaration.declared.index);
            // Several declarations may share one fragment register, say v0.xy and v0.zw, so each
            // may fill only its own components. Vertex inputs are copied whole, and the slot is
            // not used for them.
            const std::string mask = m_info.isVertex ? "" : MaskText(declaration.mask);
            const int slot = VaryingSlot(declaration.usage, declaration.usageIndex);
            text += Filled("    v[%]% = %%;\n", {number, mask, m_info.isVertex ? "vertex" + number : VaryingName(uint32_t(slot)), mask});
        }
    return text;
}

std::string cTranslator::HandOverVaryings() const
{
    std::string text;
    for (uint32_t slot = 0; slot < 32; ++slot)
        if (m_link.varyings >> slot & 1)
        {
            std::string value = DefaultVarying(slot);
            // Before version 3.0 a register is handed over only if the program writes it. Colours
            // are clamped to 0..1, so 1.5 arrives as 1.0; of fog only x counts; coordinates pass
            // unchanged.
            if (!m_third && (m_info.varyings >> slot & 1))
                value = slot == VARYING_FOG ? "vec4(clamp(oFog.x, 0.0, 1.0))"
                      : slot >= VARYING_COLOUR ? Saturated(EarlyOutputText(slot)) : EarlyOutputText(slot);
            text += "    " + VaryingName(slot) + " = " + value + ";\n";
        }
    if (!m_third)
        return text + "    pointSize = oPts.x;\n";

    // Runs after the defaults, which stay where a mask leaves components out: an output declared
    // with .xy keeps z at 0 and w at 1.
    for (const T_SHADER_DECLARATION& declaration : m_code.declarations)
    {
        if (declaration.declared.file != RegisterFile::Output)
            continue;
        const std::string from = "o[" + Number(declaration.declared.index) + "]";
        const std::string mask = MaskText(declaration.mask);
        const int slot = VaryingSlot(declaration.usage, declaration.usageIndex);
        if (declaration.usage == ShaderUsage::Position)
            text += "    position = " + from + ";\n";
        else if (declaration.usage == ShaderUsage::PointSize)
            text += "    pointSize = " + from + ".x;\n";
        else if (m_link.varyings >> slot & 1)
            text += "    " + VaryingName(uint32_t(slot)) + mask + " = " + from + mask + ";\n";
    }
    return text;
}

std::string cTranslator::ProgramText() const
{
    std::string text = "void program()\n{\n";
    if (m_third)
        text += CollectVaryings();
    // Components that the program declares but never writes then read as 0, 0, 0, 1. The 12 must
    // match the size of o in Run.
    if (m_code.version == VS_3_0)
        text += "    for (int n = 0; n < 12; ++n) o[n] = vec4(0.0, 0.0, 0.0, 1.0);\n";
    // GLSL leaves these undefined otherwise, and a program need not write all four targets.
    if (!m_info.isVertex)
        text += "    for (int n = 0; n < 4; ++n) colour[n] = vec4(0.0);\n";
    text += "    run();\n";
    if (m_info.isVertex)
        text += HandOverVaryings();
    else if (m_early)
        text += "    colour[0] = r0;\n";
    else
        text += "    depth = oDepth.x;\n";
    return text + "}\n";
}

std::string cTranslator::Run()
{
    // Must come first: Declarations, GlslFunctionsFor and EarlyStages all go by the finished
    // m_routines.
    TranslateInstructions();
    std::string text = Declarations();
    if (m_third)
        text += m_info.isVertex ? "vec4 v[16];\nvec4 o[12];\n" : "vec4 v[10];\n";
    // Starting from the defaults keeps them in components that the program leaves alone. The loop
    // ends before fog, as Declarations has already made oFog.
    for (uint32_t slot = 0; m_info.isVertex && !m_third && slot < VARYING_FOG; ++slot)
        if (m_info.varyings >> slot & 1)
            text += Filled("vec4 % = %;\n", {EarlyOutputText(slot), DefaultVarying(slot)});
    text += GlslFunctionsFor(m_routines);
    if (m_early)
        text += EarlyStages();
    if (m_info.isVertex && m_info.constantCount == VERTEX_CONSTANTS)
        text += ConstantLookup();
    // Prototypes, then routines, then program(), so that each function is declared before the text
    // that calls it.
    return text + m_prototypes + m_routines + ProgramText();
}

}

// Gives an empty string when the block cannot be unpacked, so callers must test for that. The
// unpacked code lives here until Run has returned, as the translator only refers to it.
std::string TranslateShader(const void* block, size_t size, const T_SHADER_LINK& link)
{
    T_SHADER_CODE code;
    return UnpackShaderCode(block, size, &code) ? cTranslator(code, link).Run() : "";
}
