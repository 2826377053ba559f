#include "plugins/tessary/source_text.h"

#include <algorithm>
#include <cctype>
#include <map>

constexpr size_t NOWHERE      = std::string_view::npos;
constexpr size_t LONGEST_TEXT = 1023;       // bytes that a script gives back of a field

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

// No call can stand behind a prefix such as L, nor for a linkage.
static bool CanBeFetched(std::string_view before, std::string_view text)
{
    const bool hasPrefix = !before.empty() && IsWordCharacter(before.back());
    return !hasPrefix && !before.ends_with("extern ") && text.find('"') == NOWHERE && text.size() <= LONGEST_TEXT;
}

// A statement ends in ";". An entry of an initialiser ends in "}", or has its line to itself.
static bool LooksLikeTable(std::string_view line, std::string_view text)
{
    constexpr size_t MOST_BESIDE = 5;

    const size_t last = line.find_last_of(";}");
    return last != NOWHERE && last > 0 ? line[last] == '}' : line.size() <= text.size() + MOST_BESIDE;
}

// The texts outside of comments. Follows the block comments that open and close on the line.
static std::vector<std::string_view> FindQuotedTexts(std::string_view line, bool* inComment)
{
    std::vector<std::string_view> texts;
    for (size_t i = 0; i < line.size(); ++i)
    {
        const std::string_view rest = line.substr(i);
        if (rest.starts_with(*inComment ? "*/" : "/*"))
        {
            *inComment = !*inComment;
            ++i;
        }
        else if (!*inComment && rest.starts_with("//"))
            break;
        else if (!*inComment && OpensLiteral(line, i))
        {
            const size_t end = FindClosingQuote(line, i);
            if (end == NOWHERE)
                break;
            const std::string_view text = line.substr(i + 1, end - i - 1);
            if (line[i] == '"' && HasLetter(text) && CanBeFetched(line.substr(0, i), text))
                texts.push_back(text);
            i = end;
        }
    }
    return texts;
}

std::vector<T_FOUND_TEXT> GrabTextScanSource(std::string_view source)
{
    std::vector<T_FOUND_TEXT> found;
    bool                      inComment = false;
    uint32_t                  number    = 0;
    for (const std::string_view line : SplitLines(source))
    {
        // A line comment keeps its whole line from being translated, and so does a part of a longer comment.
        const bool wasInComment = inComment;
        const auto texts        = FindQuotedTexts(line, &inComment);
        if (!wasInComment && !inComment && line.find("//") == NOWHERE && !line.starts_with("#include"))
            for (const std::string_view text : texts)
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
