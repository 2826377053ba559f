// A project of the text grabber: the quoted texts of a folder of sources, each with a define. "Build project" moves the
// texts into a language script and puts the defines in their place; "Make single language" puts the texts back.
// Nothing here knows of windows.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

// One place where a text stands.
struct T_GRABTEXT_LINE
{
    std::string text;               // between the quotes, escapes as they are written
    std::string file;               // empty: read back from the language script
    uint32_t    line = 0;           // from 0
    uint32_t    references = 0;     // of a text in the text list: its own place and its duplicates
    bool        inTable = false;    // is replaced by the bare define
};

struct T_GRABTEXT_PROJECT
{
    std::string folder;                     // of the sources and of what is generated beside them
    std::string prefix;                     // of the defines
    std::string outputFile;                 // the language script, without extension
    std::string variable;                   // the T_MTEXT in the generated sources
    uint32_t    defineLength = 48;
    bool        toResources = false;        // the script goes to the game's scripts, not to the system's
    bool        built = false;              // the sources use the defines

    std::vector<std::string>     sources;       // file names
    std::vector<T_GRABTEXT_LINE> texts;         // distinct, in the order they were found
    std::vector<std::string>     defines;       // one a text
    std::vector<T_GRABTEXT_LINE> duplicates;    // further places of the texts
    std::vector<T_GRABTEXT_LINE> discarded;
};

// What went wrong, in words for the user; empty when all is well.
using T_GRABTEXT_ERROR = std::string;

// --- The texts
void        GrabTextAddSource(T_GRABTEXT_PROJECT* project, const std::string& file);        // one that can't be read is left out
std::string GrabTextMakeDefine(const T_GRABTEXT_PROJECT& project, const std::string& text);
size_t      GrabTextFindText(const T_GRABTEXT_PROJECT& project, const std::string& text);   // the number of texts when it is none
void        GrabTextDiscard(T_GRABTEXT_PROJECT* project, size_t text);                      // with its define and duplicates

// --- The files
constexpr const char* GRABTEXT_HEADER  = "LangMan.h";
constexpr const char* GRABTEXT_PROJECT = "LangMan.ini";

std::string              GrabTextPath(const T_GRABTEXT_PROJECT& project, const std::string& file);
std::string              GrabTextScriptPath(const T_GRABTEXT_PROJECT& project);
std::vector<std::string> GrabTextScriptTexts(const T_GRABTEXT_PROJECT& project);        // the English ones; none before the first build
bool                     GrabTextLoadFile(const std::string& path, std::string* contents);
T_GRABTEXT_ERROR         GrabTextReadProject(const std::string& folder, const std::string& file, T_GRABTEXT_PROJECT* project);
bool                     GrabTextWriteProject(const T_GRABTEXT_PROJECT& project);

// Both stop at the first failure, and touch no source whose texts and backup aren't on disk.
T_GRABTEXT_ERROR GrabTextWriteScript(T_GRABTEXT_PROJECT* project);
T_GRABTEXT_ERROR GrabTextMakeSingleLanguage(T_GRABTEXT_PROJECT* project);
