#include "startup/command_line.h"

#include <cstring>

namespace
{
char  PROGRAM_WORD[] = "WinObrenn";
char  line[MAX_COMMAND_LINE + 1];
char* words[MAX_COMMAND_WORDS];

// Ends the word that begins here and returns what follows it.
char* EndWord(char* word, char terminator)
{
    char* end = strchr(word, terminator);
    if (!end)
        return word + strlen(word);
    *end = 0;
    return end + 1;
}
}

T_COMMAND_LINE SplitCommandLine(const char* commandLine)
{
    words[0]       = PROGRAM_WORD;
    uint32_t count = 1;
    strncpy(line, commandLine ? commandLine : "", MAX_COMMAND_LINE);
    for (char* position = line; *(position += strspn(position, " "));)
    {
        const char terminator = *position == '"' ? '"' : ' ';
        if (terminator == '"' && !*++position)
            break;
        words[count++] = position;

        // The last word keeps the rest of the line as it is.
        if (count == MAX_COMMAND_WORDS)
            break;
        position = EndWord(position, terminator);
    }
    return {count, words};
}
