// Language scripts in the plain form that the text grabber writes: a marker a language, below it a marker a section,
// and then one quoted text a line, as it would stand in a source file.
//
//     [ENGLISH]
//     [COMMON]
//     "Hello\n"
//     [END]
#pragma once

#include <string>
#include <vector>

struct t_Script;

// As they are written, with their escapes. An empty line is a text that isn't translated yet. There are none when the script lacks the
// language or its section.
std::vector<std::string> ReadPlainTexts(t_Script* script, const char* language, const char* section);

std::string ResolveEscapes(const std::string& text);

// "Name.ini" in the scripts folder of the system, else of an application. Empty when there is none.
std::string FindPlainScript(const char* name);
