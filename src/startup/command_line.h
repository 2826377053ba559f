// The command line as words, and the options that the engine takes from it.
#pragma once

#include <cstdint>

struct T_EXEC_INIT;

constexpr uint32_t MAX_COMMAND_WORDS = 64;
constexpr uint32_t MAX_COMMAND_LINE  = 1022;    // characters; what follows is not read

// Word 0 is the program. The words live until the next call.
struct T_COMMAND_LINE
{
    uint32_t count;
    char**   words;
};

// Blanks separate words, double quotes keep them together. Null gives word 0 alone.
T_COMMAND_LINE SplitCommandLine(const char* commandLine);

void     ParseCommandLine(uint32_t count, char** words, T_EXEC_INIT* options);
uint32_t ParseCommandOption(uint32_t index, uint32_t count, char** words, T_EXEC_INIT* options);    // words taken; 0: not the engine's
void     PrintHelp();
