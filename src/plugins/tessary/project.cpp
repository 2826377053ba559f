// The texts of a project and their defines.
#include "plugins/tessary/project.h"

#include <algorithm>
#include <string_view>

#include "exec/core/text.h"
#include "plugins/tessary/source_text.h"

// Collects the quoted texts of the sources and gives each distinct one a define name made from its
// characters. The lists of texts and defines grow and shrink together, so one index serves both. A
// further place of a known text goes to the duplicates, and a discarded text stays out of later
// scans. Lookups compare whole texts.
size_t GrabTextFindText(const T_GRABTEXT_PROJECT& project, const std::string& text)
{
    return size_t(std::ranges::find(project.texts, text, &T_GRABTEXT_LINE::text) - project.texts.begin());
}

// Letters become capitals, and a character of SIGNS becomes the one at the same place in LETTERS,
// so '%' gives P and '.' gives D. Digits and the rest give Z.
static char DefineCharacter(char character)
{
    constexpr std::string_view SIGNS = " %()*./:\\_", LETTERS = "_PZYSDFCB_";

    const char   capital = ToUpperChar(character);
    const size_t sign    = SIGNS.find(character);
    return capital >= 'A' && capital <= 'Z' ? capital : sign != SIGNS.npos ? LETTERS[sign] : 'Z';
}

std::string GrabTextMakeDefine(const T_GRABTEXT_PROJECT& project, const std::string& text)
{
    // A prefix that leaves no room must not leave a name that is a number or a single letter.
    const size_t prefix = project.prefix.size();
    // With a length of 48 and a prefix of 3 the stem is cut to 45 characters, prefix included; a
    // counter comes on top.
    const size_t room   = project.defineLength > prefix ? project.defineLength - prefix : 0;
    std::string  stem   = (project.prefix + "_" + text).substr(0, std::max(room, prefix + 1));
    std::ranges::transform(stem, stem.begin(), DefineCharacter);

    std::string name = stem;
    for (uint32_t counter = 1; std::ranges::count(project.defines, name) > 0; ++counter)
        name = stem + std::to_string(counter);
    return name;
}

void GrabTextAddSource(T_GRABTEXT_PROJECT* project, const std::string& file)
{
    std::string source;
    if (!GrabTextLoadFile(GrabTextPath(*project, file), &source))
        return;
    project->sources.push_back(file);
    for (const T_FOUND_TEXT& found : GrabTextScanSource(source))
    {
        const T_GRABTEXT_LINE line  = {std::string(found.text), file, found.line, 1, found.inTable};
        const size_t          first = GrabTextFindText(*project, line.text);
        if (first < project->texts.size())
        {
            // The count belongs to the first place; the duplicate keeps its own 1.
            ++project->texts[first].references;
            project->duplicates.push_back(line);
        }
        else if (std::ranges::count(project->discarded, line.text, &T_GRABTEXT_LINE::text) == 0)
        {
            project->defines.push_back(GrabTextMakeDefine(*project, line.text));
            project->texts.push_back(line);
        }
    }
}

void GrabTextDiscard(T_GRABTEXT_PROJECT* project, size_t text)
{
    const T_GRABTEXT_LINE line        = project->texts[text];
    const auto            isDuplicate = [&line](const T_GRABTEXT_LINE& other) { return other.text == line.text; };
    project->discarded.push_back(line);
    // Copied before the erase below, or the further places would be lost.
    std::ranges::copy_if(project->duplicates, std::back_inserter(project->discarded), isDuplicate);
    std::erase_if(project->duplicates, isDuplicate);
    project->texts.erase(project->texts.begin() + ptrdiff_t(text));
    project->defines.erase(project->defines.begin() + ptrdiff_t(text));
}
