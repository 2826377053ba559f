/*
 * Reads numbered texts from a line-based script with markers and decodes their escapes.
 * FindPlainScript turns a name into a path, ReadPlainTexts collects the lines of one section as
 * written, and ResolveEscapes decodes one text at a time afterwards. A text's number is its place
 * in the result, so blank lines are kept as empty texts.
 */
#include "exec/language/plain_texts.h"

#include <cstring>
#include <sstream>

#include "exec/core/utf8.h"
#include "exec/file/file.h"
#include "exec/script/script.h"
#include "host/files/files.h"

std::vector<std::string> ReadPlainTexts(t_Script* script, const char* language, const char* section)
{
    std::vector<std::string> texts;
    // The section is searched from the language's marker on, because other languages may use the
    // same section name.
    if (!FindMarker(script, language) || !FindMarkerFrom(script, section, script->position))
        return texts;
    std::istringstream lines(std::string(script->position, script->textEnd));
    std::string        line;
    std::getline(lines, line);      // the marker's own
    while (std::getline(lines, line) && !line.starts_with('['))
    {
        // On a blank line the first search gives npos, and npos + 1 is 0, so the whole line goes.
        line.erase(line.find_last_not_of(" \t\r") + 1).erase(0, line.find_first_not_of(" \t"));
        if (line.starts_with("//"))
            continue;
        if (line.starts_with('"'))
            line.erase(0, 1);
        if (line.ends_with('"'))
            line.pop_back();
        texts.push_back(line);
    }
    return texts;
}

// Behind the backslash. Moves the position on.
static std::string ReadEscape(const std::string& text, size_t* position)
{
    constexpr char LETTERS[] = "abfnrtv", CONTROLS[] = "\a\b\f\n\r\t\v";

    // Hexadecimal digits stand behind such a letter, octal ones at once.
    const char        kind   = text[*position];
    const size_t      most   = kind == 'U' ? 8 : kind == 'u' ? 4 : kind == 'x' ? 2 : 3;
    const bool        isHex  = most != 3;
    const std::string digits = text.substr(*position + isHex, most);
    if (const size_t count = strspn(digits.c_str(), isHex ? "0123456789abcdefABCDEF" : "01234567"))
    {
        *position += isHex + count;
        const auto code = uint32_t(strtoul(digits.substr(0, count).c_str(), nullptr, isHex ? 16 : 8));
        return kind == 'u' || kind == 'U' ? Utf8Encode(code) : std::string{char(code)};
    }
    ++*position;
    // An x or u without digits also gets here and gives the letter itself.
    const char* letter = strchr(LETTERS, kind);
    return {letter ? CONTROLS[letter - LETTERS] : kind};
}

std::string ResolveEscapes(const std::string& text)
{
    std::string resolved;
    for (size_t position = 0; position < text.size();)
    {
        const char character = text[position++];
        resolved += character == '\\' && position < text.size() ? ReadEscape(text, &position) : std::string{character};
    }
    return resolved;
}

std::string FindPlainScript(const char* name)
{
    const std::string        root = TextOf(_ResourceBase.rootPath);
    std::vector<T_FILE_INFO> folders;
    ListFolder(root.c_str(), &folders);
    // Put first, so that the system's script wins over an application's of the same name.
    folders.insert(folders.begin(), {.name = "System"});
    for (const T_FILE_INFO& folder : folders)
        if (std::string path = root + folder.name + "\\Resources\\Scripts\\" + name + ".ini"; FileExists(path.c_str()))
            return path;
    return {};
}
