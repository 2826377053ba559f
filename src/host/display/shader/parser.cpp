// From text to declarations, constants and instructions, a line at a time. Whether they make sense together is for the checks.
#include <algorithm>
#include <charconv>
#include <cmath>
#include <string_view>

#include "host/display/shader/tables.h"

namespace {

// Both spellings of the four components; the place of a letter within its string is the
// component's number, so z and b are both 2.
constexpr std::string_view components[] = {"xyzw", "rgba"};

// One spelling and the enum value it stands for. The value is an int so that FindName can serve
// the tables of several enums; the caller casts it back.
struct T_NAME_ROW { std::string_view name; int value; };

// Names are in lower case and without their number: "texcoord3" is looked up as "texcoord".
constexpr T_NAME_ROW usageNames[] = {
    {"position", int(ShaderUsage::Position)}, {"blendweight", int(ShaderUsage::BlendWeight)}, {"blendindices", int(ShaderUsage::BlendIndices)},
    {"normal", int(ShaderUsage::Normal)}, {"psize", int(ShaderUsage::PointSize)}, {"texcoord", int(ShaderUsage::TexCoord)},
    {"tangent", int(ShaderUsage::Tangent)}, {"binormal", int(ShaderUsage::Binormal)}, {"tessfactor", int(ShaderUsage::TessFactor)},
    {"positiont", int(ShaderUsage::PositionT)}, {"color", int(ShaderUsage::Colour)}, {"fog", int(ShaderUsage::Fog)},
    {"depth", int(ShaderUsage::Depth)}, {"sample", int(ShaderUsage::Sample)},
};
constexpr T_NAME_ROW samplerNames[] = {
    {"2d", int(SamplerKind::Flat)}, {"cube", int(SamplerKind::Cube)}, {"volume", int(SamplerKind::Volume)},
};
constexpr T_NAME_ROW comparisonNames[] = {
    {"gt", int(Comparison::Greater)}, {"eq", int(Comparison::Equal)}, {"ge", int(Comparison::GreaterEqual)},
    {"lt", int(Comparison::Less)}, {"ne", int(Comparison::NotEqual)}, {"le", int(Comparison::LessEqual)},
};
// Scales, comparisons and source modifiers are written without the underscore, since CutAt has
// already removed it.
constexpr T_NAME_ROW scaleNames[] = {
    {"x2", int(ResultScale::Twice)}, {"x4", int(ResultScale::FourTimes)}, {"d2", int(ResultScale::Half)},
};
constexpr T_NAME_ROW modifierNames[] = {
    {"bias", int(SourceModifier::Bias)}, {"bx2", int(SourceModifier::SignedScale)}, {"abs", int(SourceModifier::Absolute)},
};

// Gives a pointer into the table instead of the value, because 0 is a valid value:
// ShaderUsage::Position is 0. The tables are static, so the pointer stays valid.
template <size_t N>
const int* FindName(const T_NAME_ROW (&rows)[N], std::string_view name)
{
    for (const T_NAME_ROW& row : rows)
        if (row.name == name)
            return &row.value;
    return nullptr;
}

// Lower case is enough here, as WithoutComments has converted the text before a line is parsed.
bool IsLetter(char c) { return c >= 'a' && c <= 'z'; }
bool IsDigit(char c) { return c >= '0' && c <= '9'; }
std::string Quoted(std::string_view text) { return "'" + std::string(text) + "'"; }

// Cuts off and returns what stands before the first separator, and the separator with it.
std::string_view CutAt(std::string_view* text, char separator)
{
    // Without a separator, end is npos: the whole text is returned and *text becomes empty. That
    // is how the last line and the last suffix are cut.
    const size_t end = text->find(separator);
    const std::string_view part = text->substr(0, end);
    text->remove_prefix(end == text->npos ? text->size() : end + 1);
    return part;
}

// Lower case, and spaces in place of comments: lines keep their numbers.
std::string WithoutComments(const char* text, size_t length)
{
    std::string clean(text, length);
    // A zero byte ends the text early, even if length counts further.
    clean.resize(clean.find('\0') == clean.npos ? length : clean.find('\0'));
    bool inLine = false, inBlock = false;
    for (size_t i = 0; i < clean.size(); ++i)
    {
        // At the last character this view is only one long, so a match with a pair guarantees that
        // clean[i + 1] exists.
        const std::string_view here = std::string_view(clean).substr(i, 2);
        // Tested first, so a line break survives even within a block comment; ParseShaderText
        // counts lines by these.
        if (clean[i] == '\n')
            inLine = false;
        else if (inBlock && here == "*/")
        {
            // The slash is blanked too, or the next round could take it for the start of another
            // comment.
            clean[i] = clean[i + 1] = ' ';
            inBlock = false;
        }
        else if (inLine || inBlock)
            clean[i] = ' ';
        else if (here == "/*")
        {
            clean[i] = clean[i + 1] = ' ';
            inBlock = true;
        }
        else if (here == "//" || clean[i] == ';')
        {
            clean[i] = ' ';
            inLine = true;
        }
        else if (clean[i] >= 'A' && clean[i] <= 'Z')
            clean[i] += 'a' - 'A';
    }
    return clean;
}

// Reads one line from left to right. What is read is removed from the front of m_text together
// with the spaces behind it, so m_text never begins with a space and an empty m_text means that
// nothing is left. Nothing is put back: a method decides by the next character or by a whole name.
// m_text is only a view, so the cleaned text must outlive the parser.
class cLineParser
{
public:
    cLineParser(std::string_view text, uint32_t line) : m_text(text), m_line(line) { SkipSpace(); }

    bool AtEnd() const { return m_text.empty(); }
    void ParseVersion(T_SHADER_CODE* code);
    void ParseStatement(T_SHADER_CODE* code);

private:
    // Leaves the parser by an exception that AssembleShader turns into its message. As it never
    // returns, the code behind a failed check may rely on what was checked.
    [[noreturn]] void Fail(const std::string& message) const { throw T_SHADER_FAULT{m_line, message}; }

    void             SkipSpace();
    bool             Accept(char c);
    void             Expect(char c);
    std::string_view TakeName();
    uint32_t         TakeNumber();
    float            TakeFloat();

    void              ParseDeclaration(std::string_view what, T_SHADER_CODE* code);
    void              ParseConstant(std::string_view name, T_SHADER_CODE* code);
    void              ParseInstruction(std::string_view name, T_SHADER_CODE* code);
    void              ParseSuffixes(std::string_view suffixes, T_SHADER_INSTRUCTION* instruction);
    T_SHADER_REGISTER ParseRegister(std::string_view name);
    void              ParseIndexTerms(T_SHADER_REGISTER* place);
    T_SHADER_SOURCE   ParseSource();
    T_SHADER_SOURCE   ParsePredicate();
    uint8_t           ParseSwizzle();
    uint8_t           ParseMask();
    uint8_t           ComponentOf(char c, std::string_view names) const;

    std::string_view m_text;
    uint32_t         m_line;
};

void cLineParser::SkipSpace()
{
    // The carriage return counts as space because lines are cut at '\n' only, which leaves it at
    // the end of lines from a CRLF text.
    while (!m_text.empty() && (m_text[0] == ' ' || m_text[0] == '\t' || m_text[0] == '\r'))
        m_text.remove_prefix(1);
}

bool cLineParser::Accept(char c)
{
    if (m_text.empty() || m_text[0] != c)
        return false;
    m_text.remove_prefix(1);
    SkipSpace();
    return true;
}

void cLineParser::Expect(char c)
{
    if (!Accept(c))
        Fail(std::string("'") + c + "' expected before " + (AtEnd() ? "the end of the line" : Quoted(m_text)));
}

std::string_view cLineParser::TakeName()
{
    // Takes digits and underscores along, so "dcl_texcoord1" and "r0_bx2" each come as one name
    // that the callers split. The result may be empty; that is for the caller to refuse.
    size_t length = 0;
    while (length < m_text.size() && (IsLetter(m_text[length]) || IsDigit(m_text[length]) || m_text[length] == '_'))
        ++length;
    const std::string_view name = m_text.substr(0, length);
    m_text.remove_prefix(length);
    SkipSpace();
    return name;
}

uint32_t cLineParser::TakeNumber()
{
    // The 16 bits set the limit: from_chars reports 65536 as out of range rather than wrapping it
    // to 0.
    uint16_t value = 0;
    const auto [end, error] = std::from_chars(m_text.data(), m_text.data() + m_text.size(), value);
    if (error != std::errc())
        Fail("a register number is missing or too large");
    m_text.remove_prefix(size_t(end - m_text.data()));
    SkipSpace();
    return value;
}

float cLineParser::TakeFloat()
{
    // The sign is taken by hand because from_chars knows no leading '+', and so that spaces may
    // follow it, as in "- 2".
    const bool negative = Accept('-');
    if (!negative)
        Accept('+');
    float value = 0;
    const auto [end, error] = std::from_chars(m_text.data(), m_text.data() + m_text.size(), value);
    // from_chars also accepts "inf" and "nan", which isfinite refuses here.
    if (error != std::errc() || !std::isfinite(value))
        Fail("a number is missing or too large");
    m_text.remove_prefix(size_t(end - m_text.data()));
    // Allows the C spelling "1.0f".
    Accept('f');
    SkipSpace();
    return negative ? -value : value;
}

void cLineParser::ParseVersion(T_SHADER_CODE* code)
{
    // Works on a copy, since dots are changed to underscores: "ps.1.3" is compared as "ps_1_3".
    // The spaces at the end must go first, because the whole line has to equal the name.
    std::string name(m_text);
    while (!name.empty() && (name.back() == ' ' || name.back() == '\t' || name.back() == '\r'))
        name.pop_back();
    for (char& c : name)
        if (c == '.')
            c = '_';
    for (int version = 0; version < SHADER_VERSIONS; ++version)
        if (name == shaderVersions[version].name)
        {
            code->version = ShaderVersion(version);
            return;
        }
    Fail("a program begins with its version, such as vs_1_1 or ps_2_0, not with " + Quoted(name));
}

void cLineParser::ParseStatement(T_SHADER_CODE* code)
{
    const bool paired = Accept('+');
    // Its register file stays None unless parentheses follow; the test for plain below depends on
    // that.
    T_SHADER_SOURCE predicate;
    if (Accept('('))
        predicate = ParsePredicate();

    const std::string_view name = TakeName();
    // "dcl_texcoord1" gives "dcl", and the rest, "_texcoord1", goes to ParseDeclaration.
    const std::string_view first = name.substr(0, name.find('_'));
    // Declarations and constants can't be paired or predicated. With a '+' or a predicate in
    // front, "dcl" goes on to ParseInstruction, which knows no such instruction and fails.
    const bool plain = !paired && predicate.from.file == RegisterFile::None;
    if (plain && first == "dcl")
        ParseDeclaration(name.substr(first.size()), code);
    else if (plain && (name == "def" || name == "defi" || name == "defb"))
        ParseConstant(name, code);
    else
    {
        ParseInstruction(name, code);
        // ParseInstruction has just appended the instruction, so back() is the one that these
        // prefixes belong to.
        code->instructions.back().paired = paired;
        code->instructions.back().predicate = predicate;
    }
    if (!AtEnd())
        Fail("unexpected " + Quoted(m_text));
}

// dcl_texcoord1 v3.xy, dcl_cube s2, dcl t0
void cLineParser::ParseDeclaration(std::string_view what, T_SHADER_CODE* code)
{
    T_SHADER_DECLARATION declaration;
    declaration.line = m_line;
    // Drops the underscore between "dcl" and the rest; a bare "dcl" has none.
    what.remove_prefix(what.empty() ? 0 : 1);
    // Samplers come before usages because "2d" begins with a digit and would otherwise be split as
    // a usage with a number.
    if (const int* sampler = FindName(samplerNames, what))
        declaration.sampler = SamplerKind(*sampler);
    else if (!what.empty() && what != "pp")
    {
        std::string_view usage = CutAt(&what, '_');
        uint32_t index = 0;
        // Splits "texcoord10" into "texcoord" and 10. Without digits, letters is npos, the whole
        // word is the name and the index stays 0.
        const size_t letters = usage.find_first_of("0123456789");
        if (letters != usage.npos)
        {
            const std::string_view digits = usage.substr(letters);
            const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), index);
            if (error != std::errc() || end != digits.data() + digits.size() || index > 15)
                Fail("the number in " + Quoted(usage) + " must lie between 0 and 15");
        }
        const int* known = FindName(usageNames, usage.substr(0, letters));
        if (!known || (!what.empty() && what != "pp"))
            Fail("unknown declaration " + Quoted(known ? what : usage));
        declaration.usage = ShaderUsage(*known);
        declaration.usageIndex = uint8_t(index);
    }
    declaration.declared = ParseRegister(TakeName());
    declaration.mask = ParseMask();
    code->declarations.push_back(declaration);
}

// def c4, 1.0, 0.5, 0, -2   defi i0, 3, 0, 1, 0   defb b2, true
void cLineParser::ParseConstant(std::string_view name, T_SHADER_CODE* code)
{
    T_SHADER_CONSTANT constant;
    constant.line = m_line;
    constant.defined = ParseRegister(TakeName());
    const RegisterFile file = name == "def" ? RegisterFile::Constant : name == "defi" ? RegisterFile::Integer : RegisterFile::Boolean;
    // A constant is defined at a fixed place, so c[a0.x] is refused along with registers of
    // another file.
    if (constant.defined.file != file || constant.defined.address != NO_ADDRESS)
        Fail("wrong kind of register for " + Quoted(name));

    if (file == RegisterFile::Boolean)
    {
        Expect(',');
        const std::string_view value = TakeName();
        if (value != "true" && value != "false")
            Fail("a boolean constant is true or false");
        // Stored as 1.0 or 0.0, since values holds floats for the three kinds of constants.
        constant.values[0] = value == "true";
    }
    else
        for (float& value : constant.values)
        {
            Expect(',');
            value = TakeFloat();
        }
    code->constants.push_back(constant);
}

// Finds the table row first, then lets it steer the rest of the line: whether a result is written,
// how many sources follow and which components are filled. Nothing is appended to code until the
// whole instruction has been read.
void cLineParser::ParseInstruction(std::string_view name, T_SHADER_CODE* code)
{
    T_SHADER_INSTRUCTION instruction;
    instruction.line = m_line;
    std::string_view suffixes = name;
    const std::string_view base = CutAt(&suffixes, '_');
    // Must come before the search, because a comparison among the suffixes selects the row:
    // "if_lt" and "if" share a name but not their number of sources.
    ParseSuffixes(suffixes, &instruction);

    const T_INSTRUCTION_ROW* row = FindInstruction(code->version, base, instruction.comparison != Comparison::None);
    // Tells a name that exists in another version or form from one that exists nowhere, so that
    // the message fits.
    if (!row && IsInstructionName(base))
        Fail(std::string(shaderVersions[code->version].name) + " has no " + Quoted(name));
    if (!row)
        Fail(base.empty() ? "an instruction is missing before " + Quoted(m_text) : "unknown instruction " + Quoted(name));
    // The index of the row, not a pointer, goes into the instruction.
    instruction.operation = uint8_t(row - shaderInstructions);

    // A mask of 0 in the row marks an instruction without a result, such as texkill; its first
    // source then follows the name without a comma.
    if (row->mask)
    {
        instruction.result = ParseRegister(TakeName());
        instruction.mask = ParseMask();
        // "m3x3 r0, ..." without a mask leaves alone what a 3 x 3 matrix doesn't give.
        if (instruction.mask == MASK_ALL)
            instruction.mask = row->mask;
    }
    for (uint8_t i = 0; i < row->sources; ++i)
    {
        if (i > 0 || row->mask)
            Expect(',');
        instruction.sources[i] = ParseSource();
    }
    code->instructions.push_back(instruction);
}

void cLineParser::ParseSuffixes(std::string_view suffixes, T_SHADER_INSTRUCTION* instruction)
{
    // Takes suffixes in whatever order they stand: "_x2_sat" and "_sat_x2" give the same
    // instruction.
    while (!suffixes.empty())
    {
        const std::string_view suffix = CutAt(&suffixes, '_');
        if (suffix == "sat")
            instruction->saturate = true;
        else if (const int* scale = FindName(scaleNames, suffix))
            instruction->scale = ResultScale(*scale);
        else if (const int* comparison = FindName(comparisonNames, suffix))
            instruction->comparison = Comparison(*comparison);
        else if (suffix != "pp")        // a hint that low precision will do; ours is always full
            Fail("unknown modifier " + Quoted(suffix));
    }
}

// r3, oPos, c[12], c[a0.x + 12], c12[a0.x], o[aL + 1]
T_SHADER_REGISTER cLineParser::ParseRegister(std::string_view name)
{
    // Cuts at the first digit: "ot3" is "ot" and 3, while "opos" has no digits and letters becomes
    // its length.
    const size_t letters = std::min(name.find_first_of("0123456789"), name.size());
    const T_REGISTER_ROW* row = FindRegisterName(name.substr(0, letters));
    if (!row)
        Fail(name.empty() ? "a register is missing" : "unknown register " + Quoted(name));

    T_SHADER_REGISTER place;
    place.file = row->file;
    const std::string_view digits = name.substr(letters);
    // On a failure from_chars leaves place.index as it was, so "c[5]" starts from the default
    // index.
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), place.index);
    const bool hasNumber = error == std::errc() && end == digits.data() + digits.size();
    // Accept stands last because it consumes the bracket. "c[...]" and "c12[...]" get here,
    // "c12x[...]" and unnumbered registers don't.
    const bool hasTerms = row->numbered && (hasNumber || digits.empty()) && Accept('[');
    if (hasTerms)
        ParseIndexTerms(&place);
    else if (row->numbered ? !hasNumber : !digits.empty())
        Fail("unknown register " + Quoted(name));
    return place;
}

void cLineParser::ParseIndexTerms(T_SHADER_REGISTER* place)
{
    // Adds the numbers up and allows one address at most: "c12[a0.x + 3]" ends with index 15 and
    // address 0, the number of x.
    do
    {
        if (!AtEnd() && IsDigit(m_text[0]))
        {
            // Stops at UINT16_MAX instead of wrapping, so that a sum that is too large can't turn
            // into a small, valid index. The continue still runs the loop's condition, which looks
            // for the next '+'.
            place->index = uint16_t(std::min<uint32_t>(place->index + TakeNumber(), UINT16_MAX));
            continue;
        }
        const std::string_view name = TakeName();
        if (place->address != NO_ADDRESS || (name != "a0" && name != "al"))
            Fail("a register is addressed by a number, a0 or aL");
        // Stands for aL; a0 replaces it below with its component, 0 to 3. LOOP_ADDRESS and
        // NO_ADDRESS must therefore differ from these four.
        place->address = LOOP_ADDRESS;
        if (name == "a0")
        {
            Expect('.');
            const std::string_view component = TakeName();
            if (component.size() != 1)
                Fail("a0 addresses by one component");
            place->address = ComponentOf(component[0], components[0]);
        }
    } while (Accept('+'));
    Expect(']');
}

// -r0.x, 1-r0, r0_bx2.a, !b1
T_SHADER_SOURCE cLineParser::ParseSource()
{
    T_SHADER_SOURCE source;
    // Register names begin with a letter, so a leading 1 can only start the "1-r0" form.
    if (Accept('1'))
    {
        Expect('-');
        source.modifier = SourceModifier::Invert;
    }
    else
        source.negative = Accept('-') || Accept('!');

    // The name arrives as "r0_bx2" in one piece; behind the cut, modifiers holds "bx2".
    std::string_view modifiers = TakeName();
    source.from = ParseRegister(CutAt(&modifiers, '_'));
    if (modifiers.empty() && Accept('_'))       // behind an index: c[3]_abs
        modifiers = TakeName();
    if (!modifiers.empty())
    {
        const int* modifier = FindName(modifierNames, modifiers);
        // Only one modifier fits in a source, so "1-r0_abs" is refused, as Invert is already set.
        if (!modifier || source.modifier != SourceModifier::None)
            Fail("unknown modifier " + Quoted(modifiers));
        source.modifier = SourceModifier(*modifier);
    }
    source.swizzle = ParseSwizzle();
    return source;
}

T_SHADER_SOURCE cLineParser::ParsePredicate()
{
    T_SHADER_SOURCE predicate = ParseSource();
    if (predicate.from.file != RegisterFile::Predicate)
        Fail("only p0 stands in parentheses");
    Expect(')');
    return predicate;
}

uint8_t cLineParser::ComponentOf(char c, std::string_view names) const
{
    const size_t component = names.find(c);
    if (component == names.npos)
        Fail(std::string("unknown component '") + c + "'");
    return uint8_t(component);
}

// The last one given also stands for those left out.
uint8_t cLineParser::ParseSwizzle()
{
    if (!Accept('.'))
        return SWIZZLE_NONE;
    const std::string_view letters = TakeName();
    if (letters.empty() || letters.size() > 4)
        Fail("a swizzle has one to four components");
    // The first letter chooses between xyzw and rgba for the rest, so mixtures such as ".xg" fail
    // in ComponentOf.
    const std::string_view names = components[components[1].find(letters[0]) != components[1].npos];
    // Two bits for each component, the first one lowest. ".xy" becomes x, y, y, y: 0 + (1 << 2) +
    // (1 << 4) + (1 << 6) = 0x54.
    uint8_t swizzle = 0;
    for (size_t i = 0; i < 4; ++i)
        swizzle |= uint8_t(ComponentOf(letters[std::min(i, letters.size() - 1)], names) << (2 * i));
    return swizzle;
}

uint8_t cLineParser::ParseMask()
{
    if (!Accept('.'))
        return MASK_ALL;
    const std::string_view letters = TakeName();
    const std::string_view names = components[!letters.empty() && components[1].find(letters[0]) != components[1].npos];
    uint8_t mask = 0;
    for (char letter : letters)
    {
        // A mask that already holds this bit or a higher one is at least as large as the bit.
        // ".xz" passes: 0 against 1, then 1 against 4, giving 5. ".yx" fails at 2 against 1, ".xx"
        // at 1 against 1.
        const uint8_t bit = uint8_t(1u << ComponentOf(letter, names));
        if (mask >= bit)
            Fail("a write mask names its components once and in order, not " + Quoted(letters));
        mask |= bit;
    }
    if (!mask)
        Fail("a write mask is empty");
    return mask;
}

}

T_SHADER_CODE ParseShaderText(const char* text, size_t length)
{
    // Must stay alive through the loop, since rest and the parsers only look into it.
    const std::string clean = WithoutComments(text, length);
    std::string_view rest = clean;
    T_SHADER_CODE code;
    bool versionKnown = false;
    uint32_t line = 0;
    while (!rest.empty())
    {
        ++line;
        cLineParser parser(CutAt(&rest, '\n'), line);
        // Blank lines, and those that held only a comment, are counted but otherwise skipped, so
        // the version may stand below a heading comment.
        if (parser.AtEnd())
            continue;
        if (versionKnown)
            parser.ParseStatement(&code);
        else
            parser.ParseVersion(&code);
        versionKnown = true;
        // Checked after each line and for each list by itself; exactly MAX_SHADER_LINES entries
        // still pass.
        if (std::max({code.instructions.size(), code.constants.size(), code.declarations.size()}) > MAX_SHADER_LINES)
            throw T_SHADER_FAULT{line, "the program is too long"};
    }
    if (!versionKnown)
        throw T_SHADER_FAULT{1, "the program is empty"};
    return code;
}
