#include "plugins/tessary/source_text.h"

#include <algorithm>
#include <cctype>
#include <map>
#include <utility>

constexpr size_t NOWHERE      = std::string_view::npos;
constexpr size_t LONGEST_TEXT = 1023;       // bytes that a script gives back of a field

constexpr std::string_view BLANKS = " \t\r\n";

std::vector<std::string_view> SplitLines(std::string_view source)
{
    std::vector<std::string_view> lines;
    while (!source.empty())
    {
        const size_t           end  = std::min(source.find('\n'), source.size());
        const std::string_view line = source.substr(0, end);
        lines.push_back(line.substr(0, line.size() - line.ends_with('\r')));
        source.remove_prefix(std::min(end + 1, source.size()));
    }
    return lines;
}

static bool IsWordCharacter(char character)
{
    return isalnum(uint8_t(character)) || character == '_';
}

// The quote that closes the text or character literal opened there; NOWHERE when the line ends first.
static size_t FindClosingQuote(std::string_view source, size_t open)
{
    for (size_t i = open + 1; i < source.size() && source[i] != '\n'; i += source[i] == '\\' ? 2 : 1)
        if (source[i] == source[open])
            return i;
    return NOWHERE;
}

// An apostrophe behind a digit groups the digits of a number.
static bool OpensLiteral(std::string_view source, size_t at)
{
    return source[at] == '"' || (source[at] == '\'' && (at == 0 || !isdigit(uint8_t(source[at - 1]))));
}

// --- Scanning

// Conversions and escapes are no words.
static bool HasLetter(std::string_view text)
{
    for (size_t i = 0; i < text.size(); i += text[i] == '%' || text[i] == '\\' ? 2 : 1)
        if (isalpha(uint8_t(text[i])))
            return true;
    return false;
}

static std::string_view TrimStart(std::string_view text)
{
    return text.substr(std::min(text.find_first_not_of(BLANKS), text.size()));
}

static std::string_view TrimEnd(std::string_view text)
{
    return text.substr(0, text.find_last_not_of(BLANKS) + 1);
}

// Of the directives only a macro holds code.
static bool IsDirective(std::string_view line)
{
    line = TrimStart(line);
    return line.starts_with('#') && !TrimStart(line.substr(1)).starts_with("define");
}

// A word beside a literal is a prefix, a suffix, a linkage or a macro that is joined to it, unless it begins the statement.
static bool TouchesWord(std::string_view before, std::string_view after)
{
    const auto endsInWord = [](std::string_view text) { return !text.empty() && IsWordCharacter(text.back()); };
    const std::string_view code    = TrimEnd(before);
    const bool             isApart = code.ends_with("return") || code.ends_with("throw") || TrimStart(code).starts_with('#');
    return endsInWord(isApart ? before : code) || endsInWord(TrimStart(after).substr(0, 1));
}

static bool NeedsConstant(std::string_view before)
{
    const std::string_view code = TrimEnd(before);
    const bool fillsArray = code.ends_with('=') && TrimEnd(code.substr(0, code.size() - 1)).ends_with(']') && code.find("char ") != NOWHERE;
    return fillsArray || code.find("static_assert") != NOWHERE;
}

// Whether the source still compiles with a call in place of the text, which lies in the line, and that in the source.
static bool CanBeFetched(std::string_view source, std::string_view line, std::string_view text)
{
    const auto before = [text](std::string_view whole) { return whole.substr(0, size_t(text.data() - whole.data()) - 1); };
    const auto after  = [&](std::string_view whole) { return whole.substr(before(whole).size() + text.size() + 2); };

    const bool isJoined = TrimEnd(before(source)).ends_with('"') || TrimStart(after(source)).starts_with('"');
    return !isJoined && !TouchesWord(before(line), after(line)) && !NeedsConstant(before(line));
}

static bool FitsScript(std::string_view text)
{
    return text.find('"') == NOWHERE && text.size() <= LONGEST_TEXT;
}

// A statement ends in ";". An entry of an initialiser ends in "}", or has its line to itself.
static bool LooksLikeTable(std::string_view line, std::string_view text)
{
    constexpr size_t MOST_BESIDE = 5;

    const size_t last = line.find_last_of(";}");
    return last != NOWHERE && last > 0 ? line[last] == '}' : line.size() <= text.size() + MOST_BESIDE;
}

// What ends the block comment or raw literal that begins here; empty when neither does.
static std::string CloserOf(std::string_view rest)
{
    if (rest.starts_with("/*"))
        return "*/";
    const size_t bracket = rest.starts_with("R\"") ? rest.find('(') : NOWHERE;
    return bracket == NOWHERE ? "" : ')' + std::string(rest.substr(2, bracket - 2)) + '"';
}

// The texts outside of comments and raw literals. Those may go on over lines: the closer is what ends the open one.
static std::vector<std::string_view> FindQuotedTexts(std::string_view line, std::string* closer)
{
    std::vector<std::string_view> texts;
    for (size_t i = 0; i < line.size(); ++i)
    {
        const std::string_view rest = line.substr(i);
        if (!closer->empty())
        {
            if (rest.starts_with(*closer))
                i += std::exchange(*closer, {}).size() - 1;
        }
        else if (*closer = CloserOf(rest); !closer->empty())
            ++i;
        else if (rest.starts_with("//"))
            break;
        else if (OpensLiteral(line, i))
        {
            const size_t end = FindClosingQuote(line, i);
            if (end == NOWHERE)
                break;
            if (line[i] == '"')
                texts.push_back(line.substr(i + 1, end - i - 1));
            i = end;
        }
    }
    return texts;
}

std::vector<T_FOUND_TEXT> GrabTextScanSource(std::string_view source)
{
    std::vector<T_FOUND_TEXT> found;
    std::string               closer;
    uint32_t                  number = 0;
    for (const std::string_view line : SplitLines(source))
    {
        // A line comment keeps its whole line from being translated, and so does a part of a longer comment.
        const bool startsInCode = closer.empty();
        const auto texts        = FindQuotedTexts(line, &closer);
        if (startsInCode && closer.empty() && line.find("//") == NOWHERE && !IsDirective(line))
            for (const std::string_view text : texts)
                if (HasLetter(text) && FitsScript(text) && CanBeFetched(source, line, text))
                    found.push_back({text, number, LooksLikeTable(line, text)});
        ++number;
    }
    return found;
}

// --- Patching

static std::string CallOpening(const T_GRABTEXT_PROJECT& project)
{
    return "GetFieldInMText(&" + project.variable + ",";
}

// The user's table marks, for each text in the order of its places in the file. Lines may have moved since the scan.
static std::map<std::string_view, std::vector<bool>> TableMarks(const T_GRABTEXT_PROJECT& project, const std::string& file)
{
    std::map<std::string_view, std::vector<bool>> marks;
    for (const auto* lines : {&project.texts, &project.duplicates})
        for (const T_GRABTEXT_LINE& line : *lines)
            if (line.file == file)
                marks[line.text].push_back(line.inTable);
    return marks;
}

std::string GrabTextPatchSource(const T_GRABTEXT_PROJECT& project, const std::string& file, std::string_view source)
{
    auto        marks = TableMarks(project, file);
    std::string patched;
    size_t      copied = 0;
    for (T_FOUND_TEXT found : GrabTextScanSource(source))
    {
        const size_t index = GrabTextFindText(project, std::string(found.text));
        if (index == project.texts.size())
            continue;
        if (std::vector<bool>& left = marks[found.text]; !left.empty())
        {
            found.inTable = left.front();
            left.erase(left.begin());
        }
        const size_t open = size_t(found.text.data() - source.data()) - 1;
        patched += source.substr(copied, open - copied);
        patched += found.inTable ? project.defines[index] : CallOpening(project) + project.defines[index] + ")";
        copied = open + found.text.size() + 2;
    }
    return patched += source.substr(copied);
}

// A word, a literal or one other character.
static size_t TokenLength(std::string_view source, size_t at)
{
    if (const size_t end = OpensLiteral(source, at) ? FindClosingQuote(source, at) : NOWHERE; end != NOWHERE)
        return end + 1 - at;
    const auto first = source.begin() + ptrdiff_t(at);
    return std::max<size_t>(size_t(std::find_if_not(first, source.end(), IsWordCharacter) - first), 1);
}

std::string GrabTextUnpatchSource(const T_GRABTEXT_PROJECT& project, std::string_view source)
{
    std::map<std::string_view, std::string_view> textOf;
    for (size_t i = 0; i < project.texts.size(); ++i)
        textOf[project.defines[i]] = project.texts[i].text;

    const std::string call = CallOpening(project);
    std::string       plain;
    for (size_t at = 0; at < source.size();)
    {
        const std::string_view token = source.substr(at, TokenLength(source, at));
        const auto             known = textOf.find(token);
        at += token.size();
        if (known == textOf.end())
        {
            plain += token;
            continue;
        }
        if (plain.ends_with(call) && source.substr(at).starts_with(')'))
        {
            plain.resize(plain.size() - call.size());
            ++at;
        }
        plain.append(1, '"').append(known->second).append(1, '"');
    }
    return plain;
}
