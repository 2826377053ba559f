// The program entry.
#include <string>

#include "host/memory/memory.h"
#include "startup/program.h"

// The words as one line: empty ones and those with blanks between double quotes.
static std::string JoinWords(int count, char** words)
{
    std::string line;
    for (int i = 1; i < count; ++i)
    {
        const std::string word  = words[i];
        const char* const quote = word.empty() || word.find(' ') != std::string::npos ? "\"" : "";
        line += quote + word + quote + ' ';
    }
    return line;
}

int main(int count, char** words)
{
    TuneHostHeap();
    return WinMain(JoinWords(count, words).c_str());
}
