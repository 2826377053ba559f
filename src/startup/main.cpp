// The program entry.
#include <chrono>
#include <string>
#include <thread>

#include "host/memory/memory.h"
#include "host/process/process.h"
#include "host/window/window.h"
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

// The display's driver first completes its shader cache, on a thread that a busy machine may starve. All else is saved by now.
static void CloseWindowInTime(int32_t result)
{
    std::thread([result]
    {
        std::this_thread::sleep_for(std::chrono::seconds(5));
        EndProcess(result);
    }).detach();
    CloseHostWindow();
}

int main(int count, char** words)
{
    TuneHostHeap();
    const int32_t result = WinMain(JoinWords(count, words).c_str());
    CloseWindowInTime(result);
    return result;
}
