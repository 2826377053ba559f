/*
 * Picks the texts of a source that can be swapped for defines, swaps them, and puts them back. A
 * scan passes the tokens to FindPlaces and then drops texts by their line and content. Patching
 * scans again and looks each text up in the project, while unpatching searches the tokens for
 * defines; both hand their edits to Edited, which builds the new source. Found texts and edits
 * point into the caller's source, and offsets are worked out from these pointers, so that buffer
 * must stay alive and in place until the result is built.
 */
#include "plugins/tessary/source_text.h"

#include <algorithm>
#include <cctype>
#include <map>

#include "plugins/tessary/source_places.h"

constexpr size_t LONGEST_TEXT = 1023;       // bytes that a script gives back of a field

// The views come in rising order of their pointers, which the binary search in LineOf needs.
// "a\r\nb\n" gives "a" and "b": a line break at the end adds no empty line.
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

// --- Scanning

// Conversions and escapes are no words.
static bool HasLetter(std::string_view text)
{
    // A step of two passes over the character behind a "%" or a backslash, so "%d\n" has no
    // letter, but "%d Gold" has. The cast keeps bytes above 127 from reaching isalpha as negative
    // numbers, which it doesn't allow.
    for (size_t i = 0; i < text.size(); i += text[i] == '%' || text[i] == '\\' ? 2 : 1)
        if (isalpha(uint8_t(text[i])))
            return true;
    return false;
}

static bool FitsScript(std::string_view text)
{
    // Escapes are still as written here: an escaped quote turns the text down too, while a "\n"
    // passes and counts as two bytes.
    return text.find_first_of("\"\n") == text.npos && text.size() <= LONGEST_TEXT;
}

// An entry of a table ends in "}", or has its line to itself.
static bool LooksLikeTable(std::string_view line, std::string_view text)
{
    // The quotes take two of these, which leaves three for the indent and a comma: two tabs before
    // "Sword", still fit, four blanks don't.
    constexpr size_t MOST_BESIDE = 5;

    const size_t last = line.find_last_of(";}");
    return last != line.npos && last > 0 ? line[last] == '}' : line.size() <= text.size() + MOST_BESIDE;
}

namespace
{
class cTextScan
{
public:
    explicit cTextScan(std::string_view source) : m_source(source), m_lines(SplitLines(source)), m_isKept(m_lines.size() + 1) {}

    std::vector<T_FOUND_TEXT> Scan()
    {
        const T_SOURCE_TOKENS tokens = ReadTokens(m_source);
        const T_SOURCE_PLACES places = FindPlaces(tokens);
        KeepCommentedLines(tokens.comments);
        Take(tokens.code, places.code);
        for (size_t i = 0; i < tokens.macros.size(); ++i)
            Take(tokens.macros[i], places.macros[i]);
        // The texts of macros were added behind all others. Sorting by pointer restores the order
        // of the source, in which patching uses up the user's marks.
        std::ranges::sort(m_found, {}, [](const T_FOUND_TEXT& found) { return found.text.data(); });
        return std::move(m_found);
    }

private:
    // The last one that begins at or before it.
    size_t LineOf(const char* at) const
    {
        // With lines that begin at 0, 10 and 20, position 15 finds the line at 20 first and steps
        // back to index 1.
        return size_t(std::ranges::upper_bound(m_lines, at, {}, &std::string_view::data) - m_lines.begin()) - 1;
    }

    // A line comment keeps its whole line from being translated, and so does a part of a longer comment.
    void KeepCommentedLines(const std::vector<std::string_view>& comments)
    {
        for (size_t i = 0; i < m_lines.size(); ++i)
            m_isKept[i] = m_lines[i].find("//") != m_lines[i].npos;
        for (const std::string_view comment : comments)
            if (const size_t first = LineOf(comment.data()), last = LineOf(&comment.back()); last > first)
                std::fill_n(m_isKept.begin() + ptrdiff_t(first), last - first + 1, true);
    }

    void Take(const T_TOKENS& tokens, const std::vector<T_PLACE>& places)
    {
        for (size_t i = 0; i < tokens.size(); ++i)
        {
            if (tokens[i].kind != TOKEN_TEXT || places[i] == PLACE_FIXED)
                continue;
            const std::string_view text = tokens[i].text.substr(1, tokens[i].text.size() - 2);
            const size_t           line = LineOf(text.data());
            if (!m_isKept[line] && HasLetter(text) && FitsScript(text))
                m_found.push_back({text, uint32_t(line), places[i] == PLACE_ENTRY && LooksLikeTable(m_lines[line], text)});
        }
    }

    std::string_view              m_source;
    std::vector<std::string_view> m_lines;
    std::vector<bool>             m_isKept;
    std::vector<T_FOUND_TEXT>     m_found;
};
}

std::vector<T_FOUND_TEXT> GrabTextScanSource(std::string_view source)
{
    return cTextScan(source).Scan();
}

// --- Patching

namespace
{
struct T_EDIT
{
    std::string_view old;       // in the source
    std::string      text;      // comes in its place
};
}

// The edits may come in any order.
static std::string Edited(std::string_view source, std::vector<T_EDIT> edits)
{
    // Copying only moves forward, so the edits must be sorted and must not overlap, or the length
    // at - copied would wrap round.
    std::ranges::sort(edits, {}, [](const T_EDIT& edit) { return edit.old.data(); });
    std::string edited;
    size_t      copied = 0;
    for (const T_EDIT& edit : edits)
    {
        const size_t at = size_t(edit.old.data() - source.data());
        edited.append(source.substr(copied, at - copied)).append(edit.text);
        copied = at + edit.old.size();
    }
    return edited.append(source.substr(copied));
}

// Used for writing the calls and for finding them again, so both directions change together.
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
    auto                marks = TableMarks(project, file);
    std::vector<T_EDIT> edits;
    for (T_FOUND_TEXT found : GrabTextScanSource(source))
    {
        const size_t index = GrabTextFindText(project, std::string(found.text));
        if (index == project.texts.size())
            continue;
        // Marks are used up in order: with two marks left for a text that is found three times,
        // the third keeps the scan's guess.
        if (std::vector<bool>& left = marks[found.text]; !left.empty())
        {
            found.inTable = left.front();
            left.erase(left.begin());
        }
        const std::string& define = project.defines[index];
        // The edit takes in both quotes, hence one byte before and two more in length. A table
        // gets the bare define, as it is filled before a call could run.
        edits.push_back({{found.text.data() - 1, found.text.size() + 2}, found.inTable ? define : CallOpening(project) + define + ")"});
    }
    return Edited(source, std::move(edits));
}

// The define, with the call round it when there is one.
static std::string_view UseOfDefine(const T_TOKENS& tokens, size_t define, const T_TOKENS& opening)
{
    const auto isSame = [](const T_TOKEN& a, const T_TOKEN& b) { return a.text == b.text; };
    const auto end    = tokens.begin() + ptrdiff_t(define), begin = end - ptrdiff_t(std::min(opening.size(), define));
    // Near the start there may be fewer tokens than the opening has; std::equal then sees
    // different lengths and says no, and only the define itself is replaced.
    if (define + 1 == tokens.size() || !tokens[define + 1].Is(")") || !std::equal(begin, end, opening.begin(), opening.end(), isSame))
        return tokens[define].text;
    return {begin->text.data(), tokens[define + 1].text.data() + 1};
}

std::string GrabTextUnpatchSource(const T_GRABTEXT_PROJECT& project, std::string_view source)
{
    std::map<std::string_view, std::string_view> textOf;
    for (size_t i = 0; i < project.texts.size(); ++i)
        textOf[project.defines[i]] = project.texts[i].text;

    const std::string   call    = CallOpening(project);
    // These tokens point into call, which therefore has to be a variable that outlives them.
    // Comparing tokens rather than characters also finds a call that was given other blanks.
    const T_TOKENS      opening = ReadTokens(call).code;
    T_SOURCE_TOKENS     read    = ReadTokens(source);
    std::vector<T_EDIT> edits;
    // The bodies of macros are not among the code tokens, so adding the code as one more list lets
    // a single loop reach both.
    read.macros.push_back(std::move(read.code));
    for (const T_TOKENS& tokens : read.macros)
        for (size_t i = 0; i < tokens.size(); ++i)
            if (const auto known = textOf.find(tokens[i].text); known != textOf.end())
                edits.push_back({UseOfDefine(tokens, i, opening), '"' + std::string(known->second) + '"'});
    return Edited(source, std::move(edits));
}
