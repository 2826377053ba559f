// What a program must keep to so that the translator can take it as it is. Limits of early cards that ours lacks are not
// checked: instruction counts, registers read at once, swizzles.
#include <cmath>
#include <cstring>

#include "host/display/shader/tables.h"

namespace {

// Goes over a program once, declarations first, then defined constants, then instructions in their
// order, and throws a T_SHADER_FAULT at the first rule found broken. CheckInstruction looks up the
// row of the instruction table and hands result, sources, pairing and flow to their own checks.
// Those of registers and sources depend on the program alone, while the flow checks carry open
// blocks, a pending ret and call depths from one instruction to the next, so the order can't
// change. What shows only at the end, such as an open block or a called label that never came,
// waits for CheckEnd.
constexpr size_t   MAX_NESTING = 16;
// The main routine has depth 0, so a chain of four calls passes and a call made at depth 4 fails.
constexpr uint32_t MAX_CALL_DEPTH = 4;
// Size of the two label arrays. They are indexed by a label's number, which RowOf has held to the
// count in the register table, so that count may not exceed this size.
constexpr uint32_t LABELS = 16;
constexpr float    MAX_LOOP_VALUE = 255;

using enum InstructionForm;

// Serves one program: the flow state is never reset, so a second Run would start with the labels
// and depths of the first. The program is held by reference and must outlive the checker.
class cChecker
{
public:
    explicit cChecker(const T_SHADER_CODE& code) : m_code(code) {}
    void Run();

private:
    // The line comes from m_line, which Run sets before it checks an item; a check called without
    // that would blame the item before.
    [[noreturn]] void Fail(const std::string& message) const { throw T_SHADER_FAULT{m_line, message}; }
    // Doesn't return when the condition fails, so later lines may rely on it. The message is a
    // plain pointer, which spares passing checks from building a string; composed messages call
    // Fail directly.
    void Require(bool holds, const char* message) const
    {
        if (!holds)
            Fail(message);
    }
    bool IsVersion(VersionSet set) const { return set & Only(m_code.version); }

    const T_REGISTER_ROW& RowOf(const T_SHADER_REGISTER& place, uint32_t registers = 1) const;
    bool IsDeclared(const T_SHADER_REGISTER& place) const;
    const T_SHADER_INSTRUCTION* Before(const T_SHADER_INSTRUCTION& instruction, size_t steps) const;

    void CheckDeclaration(const T_SHADER_DECLARATION& declaration) const;
    void CheckConstant(const T_SHADER_CONSTANT& constant) const;
    void CheckInstruction(const T_SHADER_INSTRUCTION& instruction);
    void CheckResult(const T_SHADER_INSTRUCTION& instruction, const T_INSTRUCTION_ROW& row) const;
    void CheckPair(const T_SHADER_INSTRUCTION& instruction, const T_INSTRUCTION_ROW& row) const;
    void CheckValue(const T_SHADER_SOURCE& source, uint32_t registers = 1) const;
    void CheckRowsBefore(const T_SHADER_INSTRUCTION& instruction, std::string_view name) const;
    void CheckAddress(const T_SHADER_REGISTER& place) const;
    void CheckSources(const T_SHADER_INSTRUCTION& instruction, const T_INSTRUCTION_ROW& row) const;
    void CheckSampler(const T_SHADER_SOURCE& source) const;
    void CheckMatrixRows(const T_SHADER_INSTRUCTION& instruction) const;
    void CheckPlain(const T_SHADER_SOURCE& source, RegisterFile file, const char* message) const;
    void CheckCondition(const T_SHADER_SOURCE& source) const;

    void CheckFlow(const T_SHADER_INSTRUCTION& instruction, const T_INSTRUCTION_ROW& row);
    void CheckCall(const T_SHADER_SOURCE& label);
    void CheckLabel(const T_SHADER_SOURCE& label);
    void Close(InstructionForm opener, const char* message);
    bool InLoop() const;
    void CheckEnd() const;
    bool WritesMainResult() const;

    const T_SHADER_CODE&         m_code;
    uint32_t                     m_line = 1;
    std::vector<InstructionForm> m_open;                // blocks around the current instruction
    bool                         m_returned = false;    // only a label may follow
    uint32_t                     m_depth = 0;           // of calls down to the current routine
    // 0 as long as no call to the label was met, otherwise the greatest depth at which it is
    // called.
    uint32_t                     m_calledDepth[LABELS] = {};
    bool                         m_labelSeen[LABELS] = {};
};

// Finds the table row of a register and makes sure that all the registers from its number on
// exist. With a count of 96, four registers from 93 on fail as 93 + 4 = 97, and the message names
// 96, the last one asked for.
const T_REGISTER_ROW& cChecker::RowOf(const T_SHADER_REGISTER& place, uint32_t registers) const
{
    const T_REGISTER_ROW* row = FindRegisterRow(m_code.version, place.file);
    if (!row)
        Fail(std::string(shaderVersions[m_code.version].name) + " doesn't have this kind of register");
    if (place.index + registers > row->count)
        Fail("the register's number is too large: " + std::string(row->name) + std::to_string(place.index + registers - 1));
    return *row;
}

bool cChecker::IsDeclared(const T_SHADER_REGISTER& place) const
{
    for (const T_SHADER_DECLARATION& declaration : m_code.declarations)
        if (declaration.declared.file == place.file && declaration.declared.index == place.index)
            return true;
    return false;
}

// Takes the position from the address, so the instruction must be the element inside
// m_code.instructions and not a copy. Gives null where fewer than that many instructions stand
// before it.
const T_SHADER_INSTRUCTION* cChecker::Before(const T_SHADER_INSTRUCTION& instruction, size_t steps) const
{
    return size_t(&instruction - m_code.instructions.data()) >= steps ? &instruction - steps : nullptr;
}

void cChecker::CheckDeclaration(const T_SHADER_DECLARATION& declaration) const
{
    const RegisterFile file = declaration.declared.file;
    RowOf(declaration.declared);
    Require(!IsVersion(PS_EARLY), "ps_1_x declares nothing");
    Require(declaration.declared.address == NO_ADDRESS && declaration.mask, "a declaration names one register");
    // Compares two truths, so it works both ways: a sampler without a kind is refused, and so is a
    // kind on anything else.
    Require((file == RegisterFile::Sampler) == (declaration.sampler != SamplerKind::None), "a sampler is declared as 2d, cube or volume");

    const bool isVarying = file == RegisterFile::Output || (file == RegisterFile::Input && m_code.version == PS_3_0);
    // Position and point size have no varying slot, so VaryingSlot gives -1 for them. Without this
    // exception no vs_3_0 program could declare its position; position1 still fails, as index 0
    // alone is let through.
    const bool isBuiltIn = file == RegisterFile::Output && declaration.usageIndex == 0 &&
                           (declaration.usage == ShaderUsage::Position || declaration.usage == ShaderUsage::PointSize);
    const bool isCarried = isBuiltIn || VaryingSlot(declaration.usage, declaration.usageIndex) >= 0;
    Require(!isVarying || isCarried, "this value can't pass from vertices to fragments");
    const bool known = isVarying || file == RegisterFile::Input || file == RegisterFile::Texture || file == RegisterFile::Sampler ||
                       file == RegisterFile::PixelPosition || file == RegisterFile::Face;
    Require(known, "this kind of register isn't declared");

    // Varyings may name a register again, since one register can hold several usages under
    // different masks. For the others the walk stops at the declaration itself, so of two equal
    // ones the second is reported; it has to be an element of the vector for the walk to end.
    if (!isVarying)
        for (const T_SHADER_DECLARATION* other = m_code.declarations.data(); other != &declaration; ++other)
            Require(other->declared.file != file || other->declared.index != declaration.declared.index,
                    "the register is declared already");
}

void cChecker::CheckConstant(const T_SHADER_CONSTANT& constant) const
{
    const RegisterFile file = constant.defined.file;
    Require(file == RegisterFile::Constant || file == RegisterFile::Integer || file == RegisterFile::Boolean, "only constants are defined");
    Require(constant.defined.address == NO_ADDRESS, "a definition names one register");
    RowOf(constant.defined);
    // The search gives the first match, so any other address than our own means that an earlier
    // definition has the same register.
    Require(FindDefinedConstant(m_code, file, constant.defined.index) == &constant, "the constant is defined already");
    for (float value : constant.values)
    {
        Require(std::isfinite(value), "a constant is finite");
        // -3 passes, 2.5 and 256 don't. Float constants go through the same loop but need only be
        // finite.
        const bool isWhole = std::abs(value) <= MAX_LOOP_VALUE && value == std::floor(value);
        Require(isWhole || file == RegisterFile::Constant, "an integer constant is whole and within 255");
    }
    // The first value of an integer constant is the count; the others may be negative.
    Require(file != RegisterFile::Integer || constant.values[0] >= 0, "a loop can't run less than 0 times");
}

void cChecker::CheckInstruction(const T_SHADER_INSTRUCTION& instruction)
{
    const T_INSTRUCTION_ROW& row = shaderInstructions[instruction.operation];
    Require(IsVersion(row.versions), "the version lacks this instruction");
    // The flag stays set until CheckLabel clears it, so code between a ret and the next label is
    // refused.
    Require(!m_returned || row.form == Label, "only a label may follow ret");
    const bool compares = row.form == Compare || row.form == IfCompare || row.form == BreakCompare;
    Require(compares == (instruction.comparison != Comparison::None), "a comparison is out of place or missing");
    if (instruction.predicate.from.file != RegisterFile::None)
    {
        // The swizzle is left free here, unlike in CheckCondition: a predicate may use another
        // component of p0 for each component of the result.
        CheckPlain(instruction.predicate, RegisterFile::Predicate, "only p0 is a predicate");
        // A row with mask 0 stands for an instruction without a result, which leaves nothing for a
        // predicate to hold back.
        Require(row.mask, "this instruction can't be predicated");
    }
    CheckResult(instruction, row);
    CheckSources(instruction, row);
    if (instruction.paired)
        CheckPair(instruction, row);
    // Has to come after CheckSources, which proves that a label's number is in range; CheckCall
    // and CheckLabel use it as an array index without asking again.
    CheckFlow(instruction, row);
}

// Holds the result to what the register, the version and the instruction allow. The modifiers are
// tested before the early return, so they are refused even where there is no result.
void cChecker::CheckResult(const T_SHADER_INSTRUCTION& instruction, const T_INSTRUCTION_ROW& row) const
{
    Require(!instruction.saturate || IsVersion(PS_ALL | Only(VS_3_0)), "the version has no _sat");
    Require(instruction.scale == ResultScale::None || IsVersion(PS_EARLY), "the version can't scale results");
    if (!row.mask)
    {
        Require(!instruction.saturate && instruction.scale == ResultScale::None, "there is no result to modify");
        return;
    }
    const T_SHADER_REGISTER& result = instruction.result;
    Require(RowOf(result).writable, "the register can't be written");
    // The mask may not be empty nor have a bit that the row lacks: with a row mask of 7, a write
    // mask of 8 leaves 8 & ~7 = 8 and fails.
    Require(instruction.mask && !(instruction.mask & ~row.mask), "the instruction doesn't give the components of this write mask");
    Require(result.address == NO_ADDRESS || result.file == RegisterFile::Output, "a result is addressed only in o");
    CheckAddress(result);

    // strcmp gives 0 for equal names, hence the "!". The two lines below differ in direction: mov
    // in vs_1_1 may write a0 or other registers, while mova may write nothing but a0.
    const bool movesAddress = !strcmp(row.name, m_code.version == VS_1_1 ? "mov" : "mova");
    Require(result.file != RegisterFile::Address || movesAddress, "a0 is written by mov in vs_1_1 and by mova later");
    Require(result.file == RegisterFile::Address || strcmp(row.name, "mova"), "mova writes a0");
    Require((result.file == RegisterFile::Predicate) == (row.form == Compare), "p0 is written by setp, which writes nothing else");
    Require(row.form != EarlyTexture || result.file == RegisterFile::Texture, "the result of a texture instruction is a t register");
}

// Both of a pair read before either writes: one gives the colour, the other the alpha.
void cChecker::CheckPair(const T_SHADER_INSTRUCTION& instruction, const T_INSTRUCTION_ROW& row) const
{
    Require(IsVersion(PS_EARLY), "only ps_1_x pairs instructions");
    const T_SHADER_INSTRUCTION* before = Before(instruction, 1);
    // The first of a pair can't be paired itself, which rules out groups of three, and the first
    // instruction of a program has nothing to pair with.
    Require(before && !before->paired, "an instruction is paired with the one before it");
    Require(row.form == Arithmetic && shaderInstructions[before->operation].form == Arithmetic, "texture instructions aren't paired");
    // Disjoint masks keep one result from overwriting the other: 7 and 8 share no bit and pass, 7
    // and 4 don't.
    Require(!(instruction.mask & before->mask), "one of a pair writes the colour, the other the alpha");
}

// A matrix product of textures takes a row from each stage: texm3x3pad t1, texm3x3pad t2, texm3x3tex t3.
void cChecker::CheckRowsBefore(const T_SHADER_INSTRUCTION& instruction, std::string_view name) const
{
    if (!name.starts_with("texm3x") || name.ends_with("pad"))
        return;
    // The first seven characters hold the size: texm3x3tex gives texm3x3pad, and the digit at
    // position 6 gives 3 rows, the last of which is the instruction itself.
    const std::string pad = std::string(name.substr(0, 7)) + "pad";
    const size_t rows = size_t(name[6] - '0');
    for (size_t row = 1; row < rows; ++row)
    {
        const T_SHADER_INSTRUCTION* before = Before(instruction, row);
        // Walks backwards. For texm3x3tex t3 the pad one step before must write t2, as 2 + 1 = 3,
        // and the one two steps before t1, as 1 + 2 = 3. A missing instruction gives null and ends
        // the test before it is read.
        const bool fits = before && pad == shaderInstructions[before->operation].name &&
                          before->result.index + row == instruction.result.index;
        if (!fits)
            Fail(pad + " on the stage before is missing");
    }
}

// Decides which registers may be addressed, and by what, in this version. RowOf has tested the
// base number alone; the sum with a0 or aL is known only when the program runs.
void cChecker::CheckAddress(const T_SHADER_REGISTER& place) const
{
    if (place.address == NO_ADDRESS)
        return;
    const bool constant = place.file == RegisterFile::Constant && IsVersion(VS_ALL);
    const bool varying = (place.file == RegisterFile::Input || place.file == RegisterFile::Output) && IsThirdVersion(m_code.version);
    Require(constant || varying, "the register can't be addressed relatively");
    Require(place.address != LOOP_ADDRESS || IsVersion(VS_LATE | Only(PS_3_0)), "the version has no aL");
    Require(place.address == LOOP_ADDRESS || IsVersion(VS_ALL), "the version has no a0");
    Require(place.address == 0 || m_code.version != VS_1_1, "a0 of vs_1_1 has only x");
}

// A source that gives four numbers.
void cChecker::CheckValue(const T_SHADER_SOURCE& source, uint32_t registers) const
{
    Require(RowOf(source.from, registers).readable, "the register can't be read here");
    CheckAddress(source.from);
    const bool isInput = source.from.file == RegisterFile::Input || source.from.file == RegisterFile::Texture ||
                         source.from.file == RegisterFile::PixelPosition || source.from.file == RegisterFile::Face;
    // ps_1_x is let off because it can't declare anything, and a relative read because the
    // register it will hit isn't known here.
    Require(!isInput || IsVersion(PS_EARLY) || source.from.address != NO_ADDRESS || IsDeclared(source.from),
            "the register is read but not declared");
    const bool early = source.modifier != SourceModifier::None && source.modifier != SourceModifier::Absolute;
    Require(!early || IsVersion(PS_EARLY), "only ps_1_x has this modifier");
    Require(source.modifier != SourceModifier::Absolute || IsThirdVersion(m_code.version), "only version 3.0 has _abs");
}

void cChecker::CheckSources(const T_SHADER_INSTRUCTION& instruction, const T_INSTRUCTION_ROW& row) const
{
    const auto& sources = instruction.sources;
    switch (row.form)
    {
    // The first source is the vector and the second names the first row of the matrix, so the rows
    // behind it need a check as well.
    case Matrix:
        CheckValue(sources[0]);
        CheckMatrixRows(instruction);
        break;
    case TextureRead:
        CheckSampler(sources[1]);
        // Source 1 is the sampler, which is named and not read as a value, so CheckValue must not
        // see it.
        for (uint32_t i = 0; i < row.sources; ++i)
            if (i != 1)
                CheckValue(sources[i]);
        break;
    case Arithmetic: case Scalar: case Compare: case Kill: case EarlyTexture: case IfCompare: case BreakCompare:
        for (uint32_t i = 0; i < row.sources; ++i)
            CheckValue(sources[i]);
        // A swizzle that repeats one component is that component times 0x55: 0, 0x55, 0xAA or
        // 0xFF. The plain order 0xE4 is 228, and 228 % 85 = 58, so a source without a swizzle
        // fails.
        if (row.form == Scalar && !IsVersion(VS_EARLY))
            Require(sources[0].swizzle % 0x55 == 0, "the source must be one component, such as r0.x");
        CheckRowsBefore(instruction, row.name);
        Require(row.form != Kill || !IsVersion(PS_EARLY) || sources[0].from.file == RegisterFile::Texture, "texkill tests a t register");
        break;
    case Call: case CallIf: case Label:
        CheckPlain(sources[0], RegisterFile::Label, "a label is missing");
        if (row.form == CallIf)
            CheckCondition(sources[1]);
        break;
    case If: case BreakIf:
        CheckCondition(sources[0]);
        break;
    case Loop: case Repeat:
        if (row.form == Loop)
            CheckPlain(sources[0], RegisterFile::Loop, "loop counts in aL");
        // loop has aL first and its count second, rep has the count alone, so the comparison
        // serves as the index: 1 for loop, 0 for rep.
        CheckPlain(sources[row.form == Loop], RegisterFile::Integer, "a loop takes its count from an integer constant");
        break;
    default:
        break;
    }
}

void cChecker::CheckSampler(const T_SHADER_SOURCE& source) const
{
    CheckPlain(source, RegisterFile::Sampler, "a sampler is missing");
    Require(IsDeclared(source.from), "the sampler isn't declared");
}

void cChecker::CheckMatrixRows(const T_SHADER_INSTRUCTION& instruction) const
{
    const T_SHADER_SOURCE& matrix = instruction.sources[1];
    const uint32_t rows = MatrixRows(shaderInstructions[instruction.operation]);
    // Must run before the loop: once the last row is known to exist, adding the row to the 16-bit
    // number can't wrap.
    CheckValue(matrix, rows);
    // The first call tested the range of all rows but the declaration of the first alone; rows in
    // input registers each need their own.
    for (uint16_t row = 1; row < rows; ++row)
    {
        T_SHADER_SOURCE next = matrix;
        next.from.index = uint16_t(next.from.index + row);
        CheckValue(next);
    }
}

// A register that is named, not computed with.
void cChecker::CheckPlain(const T_SHADER_SOURCE& source, RegisterFile file, const char* message) const
{
    Require(source.from.file == file, message);
    RowOf(source.from);
    Require(source.from.address == NO_ADDRESS && source.modifier == SourceModifier::None, "the register takes no modifier here");
    // On p0 and on booleans the sign means "not"; elsewhere in a named register it has no meaning.
    Require(!source.negative || file == RegisterFile::Predicate || file == RegisterFile::Boolean, "the register takes no sign here");
    // Integer and boolean constants must be defined in the program, so that loop counts and
    // conditions have values that CheckConstant has already passed.
    const bool defined = FindDefinedConstant(m_code, file, source.from.index);
    Require(defined || (file != RegisterFile::Integer && file != RegisterFile::Boolean), "the constant isn't defined: use defi or defb");
}

void cChecker::CheckCondition(const T_SHADER_SOURCE& source) const
{
    // The kind of register is known to match at this point, so the message for a wrong one can't
    // come up.
    if (source.from.file == RegisterFile::Boolean)
        return CheckPlain(source, RegisterFile::Boolean, "");
    CheckPlain(source, RegisterFile::Predicate, "a condition is a boolean constant or a component of p0");
    Require(source.swizzle % 0x55 == 0, "a condition is one component of p0");
}

// Keeps m_open as a stack of the blocks around the instruction. An opener is pushed and its end
// must find it on top, which refuses blocks that cross.
void cChecker::CheckFlow(const T_SHADER_INSTRUCTION& instruction, const T_INSTRUCTION_ROW& row)
{
    switch (row.form)
    {
    case Call: case CallIf:
        CheckCall(instruction.sources[0]);
        break;
    case Return:
        // As no block is open at a ret, a routine starts with an empty stack, and a break in it
        // can't leave a loop around its call.
        Require(m_open.empty(), "ret stands at the end of a routine, outside of all blocks");
        m_returned = true;
        break;
    case Label:
        CheckLabel(instruction.sources[0]);
        break;
    case If: case IfCompare: case Loop: case Repeat:
        // Both kinds of if are stored as If, so else and endif need to look for one form only. The
        // limit is tested after the push: 16 open blocks pass, the next fails.
        m_open.push_back(row.form == IfCompare ? If : row.form);
        Require(m_open.size() <= MAX_NESTING, "blocks are nested too deeply");
        break;
    case Else:
        // The If is replaced by an Else, so a second else in the same block finds no If on top and
        // fails.
        Close(If, "else without if");
        m_open.push_back(Else);
        break;
    case EndIf:
        // Turned back into If so that one Close ends a block with or without an else.
        if (!m_open.empty() && m_open.back() == Else)
            m_open.back() = If;
        Close(If, "endif without if");
        break;
    case EndLoop:
        Close(Loop, "endloop without loop");
        break;
    case EndRepeat:
        Close(Repeat, "endrep without rep");
        break;
    case Break: case BreakCompare: case BreakIf:
        Require(InLoop(), "break outside of a loop");
        break;
    default:
        break;
    }
}

// Calls lead forward only, so that no routine can reach itself.
void cChecker::CheckCall(const T_SHADER_SOURCE& label)
{
    // Also refuses a routine that calls itself, since its own label is marked before its body is
    // checked.
    Require(!m_labelSeen[label.from.index], "a routine stands behind its calls");
    Require(m_depth < MAX_CALL_DEPTH, "calls are nested too deeply");
    // The deepest caller counts. A label called from the main routine gets 1; if a routine at
    // depth 1 calls it too, it gets 2 and keeps that.
    m_calledDepth[label.from.index] = std::max(m_calledDepth[label.from.index], m_depth + 1);
}

void cChecker::CheckLabel(const T_SHADER_SOURCE& label)
{
    Require(m_returned, "ret is missing before the label");
    Require(!m_labelSeen[label.from.index], "the label stands twice");
    m_labelSeen[label.from.index] = true;
    // Final by now, because a call behind the label is refused. A routine that nobody calls gets
    // 0, like the main one.
    m_depth = m_calledDepth[label.from.index];
    m_returned = false;
}

void cChecker::Close(InstructionForm opener, const char* message)
{
    Require(!m_open.empty() && m_open.back() == opener, message);
    m_open.pop_back();
}

// Looks through the whole stack and not just its top, as a break mostly stands in an if inside the
// loop.
bool cChecker::InLoop() const
{
    for (InstructionForm form : m_open)
        if (form == Loop || form == Repeat)
            return true;
    return false;
}

// Looks for one write to the register that holds the position or the first colour: number 0 by
// default, r0 in ps_1_x. A write in a branch or a routine counts, whatever its mask, so this
// doesn't prove that the value is set on every path.
bool cChecker::WritesMainResult() const
{
    T_SHADER_REGISTER wanted;
    wanted.file = IsVersion(VS_ALL) ? RegisterFile::Position : IsVersion(PS_EARLY) ? RegisterFile::Temporary : RegisterFile::Target;
    // With o registers the declaration tells which one is the position, so it takes the place of
    // the default.
    for (const T_SHADER_DECLARATION& declaration : m_code.declarations)
        if (declaration.declared.file == RegisterFile::Output && declaration.usage == ShaderUsage::Position)
            wanted = declaration.declared;
    for (const T_SHADER_INSTRUCTION& instruction : m_code.instructions)
        if (instruction.result.file == wanted.file && instruction.result.index == wanted.index)
            return true;
    return false;
}

// Reports faults at the line of the last item checked. A final ret isn't asked for, so a program
// may simply end.
void cChecker::CheckEnd() const
{
    Require(m_open.empty(), "a block isn't closed");
    for (uint32_t label = 0; label < LABELS; ++label)
        Require(!m_calledDepth[label] || m_labelSeen[label], "a called label is missing");

    if (!WritesMainResult())
        Fail(IsVersion(VS_ALL) ? "the program writes no position" : "the program writes no colour");
}

void cChecker::Run()
{
    for (const T_SHADER_DECLARATION& declaration : m_code.declarations)
    {
        m_line = declaration.line;
        CheckDeclaration(declaration);
    }
    for (const T_SHADER_CONSTANT& constant : m_code.constants)
    {
        m_line = constant.line;
        CheckConstant(constant);
    }
    for (const T_SHADER_INSTRUCTION& instruction : m_code.instructions)
    {
        m_line = instruction.line;
        CheckInstruction(instruction);
    }
    CheckEnd();
}

}

// Returning at all means that the program passed; a fault leaves as an exception and ends the
// check at once.
void CheckShaderCode(const T_SHADER_CODE& code)
{
    cChecker(code).Run();
}
