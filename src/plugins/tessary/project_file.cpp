// The script that keeps a project. Once it is built, its texts are in the language script and its defines in the header.
#include <utility>

#include "exec/file/file.h"
#include "exec/language/plain_texts.h"
#include "exec/script/script.h"
#include "exec/script/script_user.h"
#include "host/files/files.h"
#include "plugins/tessary/source_text.h"

namespace
{
enum T_COMMAND : uint16_t
{
    DEFINE_PREFIX, OUTPUT_FILE, VARNAME, DEFINE_LEN, SYSTEM, FORMAT, FILES, DISCARD,
};

// Reader and writer share this table. DISCARD has the five fields of a T_GRABTEXT_LINE, while
// FILES takes as many as there are sources.
const T_SCRIPT_COMMAND COMMANDS[] = {
    {"DEFINE_PREFIX", DEFINE_PREFIX, 1}, {"OUTPUT_FILE", OUTPUT_FILE, 1}, {"VARNAME", VARNAME, 1}, {"DEFINE_LEN", DEFINE_LEN, 1},
    {"SYSTEM", SYSTEM, 1}, {"FORMAT", FORMAT, 1}, {"FILES", FILES, SCRIPT_ALL_FIELDS}, {"DISCARD", DISCARD, 5}, {}};

constexpr const char* SECTION = "Project";

// The project arrives as the user value given to GenericReadScript. text() and number() each take
// the field at the cursor and move it on, so the order of the calls is the order of the fields.
void GrabTextReadCommand(uint16_t id, t_sList* fields)
{
    T_FIELD_CURSOR cursor  = FirstField(fields);
    auto*          project = UserOf<T_GRABTEXT_PROJECT>(cursor);
    const auto     text    = [&cursor] { return GetScriptString(&cursor); };
    const auto     number  = [&cursor] { return uint32_t(GetScriptNumber(&cursor)); };
    switch (id)
    {
    case DEFINE_PREFIX: project->prefix = text(); break;
    case OUTPUT_FILE:   project->outputFile = text(); break;
    case VARNAME:       project->variable = text(); break;
    case DEFINE_LEN:    project->defineLength = number(); break;
    case SYSTEM:        project->toResources = number() != 0; break;
    case FORMAT:        project->built = number() != 0; break;
    // A braced list is evaluated from left to right, so the fields are read as WriteDiscarded
    // writes them: text, file, line, references, table mark.
    case DISCARD:       project->discarded.push_back({text(), text(), number(), number(), number() != 0}); break;
    case FILES:
        while (cursor->succ)
            project->sources.push_back(text());
    }
}

// Those that the header's defines stand for. The script may have others, which are in no source any more.
bool GrabTextReadTexts(T_GRABTEXT_PROJECT* project)
{
    constexpr std::string_view DEFINE = "#define ";

    const std::vector<std::string> texts = GrabTextScriptTexts(*project);
    std::string                    header;
    if (!GrabTextLoadFile(GrabTextPath(*project, GRABTEXT_HEADER), &header))
        return false;
    for (std::string_view line : SplitLines(header))
        if (line.starts_with(DEFINE))
        {
            line.remove_prefix(DEFINE.size());
            // The number after the last tab is an index from 0, so a define with 5 stands for the
            // sixth text of the script.
            const uint32_t place = ParseULong(std::string(line.substr(line.rfind('\t') + 1)).c_str());
            // A number beyond the script's texts means that header and script don't match. What
            // was read so far stays in the project.
            if (place >= texts.size())
                return false;
            project->defines.emplace_back(line.substr(0, line.find_first_of(" \t")));
            // Only the text is known here. The empty file tells the window that there is no source
            // to show.
            project->texts.push_back({texts[place]});
        }
    return true;
}

// A line is kept without its quotes, so they go back round it here.
void WriteDiscarded(T_SCRIPT_COMMAND_SAVE* command, const T_GRABTEXT_LINE& line)
{
    for (const std::string& text : {line.text, line.file})
        WriteScriptData(command, ('"' + text + '"').c_str());
    for (const uint32_t number : {line.line, line.references, uint32_t{line.inTable}})
        WriteScriptULong(command, number);
}
}

std::string GrabTextPath(const T_GRABTEXT_PROJECT& project, const std::string& file)
{
    return MakeFilename(project.folder.c_str(), file.c_str())->text;
}

std::string GrabTextScriptPath(const T_GRABTEXT_PROJECT& project)
{
    const STRING* folder = project.toResources ? MakePathFromRoot("HVN\\Resources\\Scripts") : MakePathFromResources("Scripts");
    return MakeFilename(folder->text, (project.outputFile + ".ini").c_str())->text;
}

// The place of a text in the result is the number its define has in the header. A script that
// can't be opened gives an empty list.
std::vector<std::string> GrabTextScriptTexts(const T_GRABTEXT_PROJECT& project)
{
    t_Script* script = OpenScript(GrabTextScriptPath(project).c_str());
    if (!script)
        return {};
    std::vector<std::string> texts = ReadPlainTexts(script, "English", "Common");
    RemoveResource(script);
    return texts;
}

// The contents are replaced even when the read fails, so go by the result.
bool GrabTextLoadFile(const std::string& path, std::string* contents)
{
    std::vector<uint8_t> bytes;
    const bool           read = ReadWholeFile(path.c_str(), &bytes);
    contents->assign(bytes.begin(), bytes.end());
    return read;
}

T_GRABTEXT_ERROR GrabTextReadProject(const std::string& folder, const std::string& file, T_GRABTEXT_PROJECT* project)
{
    *project               = {.folder = folder};
    const std::string path = GrabTextPath(*project, file);
    if (!GenericReadScript(path.c_str(), SECTION, COMMANDS, GrabTextReadCommand, 0, reinterpret_cast<uintptr_t>(project)))
        return "The file " + path + " could not be read.";
    // A missing DEFINE_LEN is no failure, as the default of 48 stands.
    if (project->prefix.empty() || project->outputFile.empty() || project->variable.empty() || project->sources.empty())
        return "The file " + path + " holds no complete project.";
    if (!project->built)
    {
        // The names are taken out first because GrabTextAddSource puts back each one it can read,
        // and adding to a vector while looping over it would break the loop. The discarded lines
        // are already read, so their texts stay out of the scan.
        for (const std::string& source : std::exchange(project->sources, {}))
            GrabTextAddSource(project, source);
        return {};
    }
    // Built sources hold the defines, so the texts come from header and script, and the duplicates
    // stay empty.
    if (!GrabTextReadTexts(project))
        return "The defines in " + GrabTextPath(*project, GRABTEXT_HEADER) + " don't match the texts in "
             + GrabTextScriptPath(*project) + ".";
    return {};
}

// Texts, defines and duplicates are not written: reading gets them from a new scan or, once built,
// the first two from header and script.
bool GrabTextWriteProject(const T_GRABTEXT_PROJECT& project)
{
    t_Script* script = OpenScriptToWrite(GrabTextPath(project, GRABTEXT_PROJECT).c_str());
    if (!script)
        return false;
    t_sList*   section = StartWriteScript(script, SECTION);
    const auto command = [section](T_COMMAND id) { return WriteScriptCommand(section, COMMANDS, id); };
    WriteScriptString(command(DEFINE_PREFIX), project.prefix.c_str());
    WriteScriptString(command(OUTPUT_FILE), project.outputFile.c_str());
    WriteScriptString(command(VARNAME), project.variable.c_str());
    WriteScriptULong(command(DEFINE_LEN), project.defineLength);
    WriteScriptULong(command(SYSTEM), project.toResources);
    WriteScriptULong(command(FORMAT), project.built);
    // One FILES command carries all the names, while each discarded line gets a DISCARD of its
    // own.
    T_SCRIPT_COMMAND_SAVE* files = command(FILES);
    for (const std::string& source : project.sources)
        WriteScriptString(files, source.c_str());
    for (const T_GRABTEXT_LINE& line : project.discarded)
        WriteDiscarded(command(DISCARD), line);

    // The result is held so that the script is released on failure too.
    const bool written = FinishWriteScript(script);
    RemoveResource(script);
    return written;
}
