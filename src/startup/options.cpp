// The options of the command line.
#include <algorithm>
#include <cstdio>
#include <iterator>
#include <string>

#include "exec/Platform/main_thread.h"
#include "exec/core/text.h"
#include "exec/exec_base.h"
#include "exec/file/file.h"
#include "exec/script/script.h"
#include "game/game_options.h"
#include "host/files/files.h"
#include "startup/command_line.h"

namespace
{
// Turns the words of the command line into a T_EXEC_INIT. ParseCommandLine walks through the words
// and offers each to ParseCommandOption, which looks it up in the table OPTIONS and calls the
// function stored there; what the table doesn't know goes to Game_ParseOption. Either one answers
// with the number of words it took, and that moves the walk on. Most settings land in the options,
// but some act elsewhere at once, such as the current path and MainLoop.displaySleep. When the
// walk is over, a width and height are made into a screen mode.
template <size_t SIZE>
void CopyText(char (&field)[SIZE], const char* text)
{
    // A text that is too long is cut to SIZE - 1 characters and still ends with a zero.
    snprintf(field, SIZE, "%s", text);
}

// A negative number counts as 0. The value is widened to 64 bits before the shift, so 4096 gives
// 4294967296 bytes, where 32 bits would wrap to 0.
uint64_t Megabytes(const char* text)
{
    return static_cast<uint64_t>(std::max(ParseLong(text), 0)) << 20;
}

// The user's path, absolute: the current folder of a thread may change before the path is used.
std::string FullPath(const char* path)
{
    return ToEnginePath(ToHostPath(path).c_str());
}

// With a field of 100 bytes, at most 98 characters of the folder are copied; the backslash and the
// closing zero take the last two.
template <size_t SIZE>
void CopyFolder(char (&field)[SIZE], const std::string& folder)
{
    snprintf(field, SIZE - 1, "%s", folder.c_str());        // room for the backslash
    AddBackSlashToPath(field);
}

// Besides storing the folder, this changes the current path at once, while the options behind it
// are still unread.
void SetSystemPath(T_EXEC_INIT* options, char** arguments)
{
    const std::string path = FullPath(arguments[0]);
    CopyFolder(options->systemPath, path);
    SetCurrentPath(path.c_str());
}

// The options hold only a pointer into the static string. A second -FILE changes the string and
// sets the pointer anew, so the last one counts.
void SetFileToOpen(T_EXEC_INIT* options, char** arguments)
{
    static std::string file;        // lives as long as the options
    file                = FullPath(arguments[0]);
    options->fileToOpen = file.c_str();
}

// Gives PrintHelp the signature that the table needs. Parsing goes on afterwards; only when -H or
// ? stands alone does WinMain print the help and end without the engine.
void PrintHelpOption(T_EXEC_INIT*, char**)
{
    PrintHelp();
}

// One row of the table. The arguments passed to apply begin at the word behind the option, so a
// row with 2 words may read arguments[0] and nothing further. The functions don't check this
// themselves: ParseCommandOption calls them only when all the words are there.
struct T_COMMAND_OPTION
{
    const char* name;
    uint32_t    words;          // the option itself included
    void (*apply)(T_EXEC_INIT* options, char** arguments);
};

// The search runs from the top and takes the first match, so a name needs to be there only once.
// The word count has to fit what the function reads, also for options that do nothing: -FD_FILTER
// takes 4, so that its three arguments are skipped and not tried as options.
const T_COMMAND_OPTION OPTIONS[] = {
    {"-LANG", 2, [](T_EXEC_INIT* options, char** arguments) { ReadOptionNumber(&options->language, arguments[0]); }},
    {"-NOLOGO", 1, [](T_EXEC_INIT* options, char**) { options->showLogo = 0; }},
    {"-NO_EXEC_MEM", 1, [](T_EXEC_INIT* options, char**) { options->hostHeap = 1; }},
    {"-MEM", 2, [](T_EXEC_INIT* options, char** arguments) { options->mainMemory = Megabytes(arguments[0]); }},
    {"-SOUND_MEM", 2, [](T_EXEC_INIT* options, char** arguments) { options->soundMemory = Megabytes(arguments[0]); }},
    {"-LOGMODE", 2, [](T_EXEC_INIT* options, char** arguments) { ReadOptionNumber(&options->logMode, arguments[0]); }},
    {"-LOGPATH", 2, [](T_EXEC_INIT* options, char** arguments) { CopyFolder(options->logPath, FullPath(arguments[0])); }},
    {"-PATH", 2, SetSystemPath},
    {"-DEBUG_LEVEL", 2, [](T_EXEC_INIT* options, char** arguments) { options->debugLevel = ParseLong(arguments[0]); }},
    {"-MAP_FILE", 2, [](T_EXEC_INIT* options, char** arguments) { CopyText(options->mapFile, FullPath(arguments[0]).c_str()); }},
    {"-WIDTH", 2, [](T_EXEC_INIT* options, char** arguments) { ReadOptionNumber(&options->width, arguments[0]); }},
    {"-HEIGHT", 2, [](T_EXEC_INIT* options, char** arguments) { ReadOptionNumber(&options->height, arguments[0]); }},
    {"-WINDOWED", 1, [](T_EXEC_INIT* options, char**) { options->windowed = 1; }},
    {"-SCREEN_MODE", 2, [](T_EXEC_INIT* options, char** arguments) { CopyText(options->screenMode, arguments[0]); }},
    {"-STEREO", 1, [](T_EXEC_INIT* options, char**) { options->stereo = 1; }},
    {"-USER", 2, [](T_EXEC_INIT* options, char** arguments) { CopyText(options->userName, arguments[0]); }},
    {"-CAPTURE", 1, [](T_EXEC_INIT* options, char**) { options->capture = 1; }},
    {"-MONOTASK", 1, [](T_EXEC_INIT* options, char**) { options->multiTask = 0; }},
    {"-SHADER_MODE", 2, [](T_EXEC_INIT* options, char** arguments) { options->shaderMode = ParseLong(arguments[0]); }},
    {"-H", 1, PrintHelpOption},
    {"?", 1, PrintHelpOption},
    {"-SESSION", 2, [](T_EXEC_INIT* options, char** arguments) { CopyText(options->session, arguments[0]); }},
    {"-DEBUG_APPS", 1, [](T_EXEC_INIT*, char**) {}},        // accepted for old command lines
    {"-FILE", 2, SetFileToOpen},
    {"-FD_TYPE", 2, [](T_EXEC_INIT* options, char** arguments) { options->motionSeatType = ParseNumber(arguments[0]); }},
    {"-FD_ID", 2, [](T_EXEC_INIT* options, char** arguments) { options->motionSeatId = ParseNumber(arguments[0]); }},
    {"-FD_HOST", 2, [](T_EXEC_INIT* options, char** arguments) { CopyText(options->motionSeatHost, arguments[0]); }},
    {"-FD_PORT", 2, [](T_EXEC_INIT* options, char** arguments) { ReadOptionNumber(&options->motionSeatPort, arguments[0]); }},
    {"-FD_FILTER", 4, [](T_EXEC_INIT*, char**) {}},         // the seats filter by themselves
    {"-BENCH", 2, [](T_EXEC_INIT*, char** arguments) { MainLoop.displaySleep = ParseULong(arguments[0]); }},
};
}

// Returns how many words the option takes, or 0 when the table doesn't have it. The word itself is
// changed to upper case in place, and stays so for Game_ParseOption and for the message about an
// unknown command.
uint32_t ParseCommandOption(uint32_t index, uint32_t count, char** words, T_EXEC_INIT* options)
{
    ToUpper(words[index]);
    for (const T_COMMAND_OPTION& option : OPTIONS)
    {
        if (CompareNoCase(words[index], option.name) != 0)
            continue;

        // An option without its arguments, at the end of the line, changes nothing.
        if (index + option.words <= count)
            option.apply(options, words + index + 1);
        // The full count is returned even when arguments are lacking. With 3 words and -MEM at
        // index 2, 2 + 2 is more than 3, so nothing is applied; the caller's index becomes 4 and
        // its loop ends.
        return option.words;
    }
    return 0;
}

// Starts at word 1, as word 0 is not an option. Options are applied in the order of the line, so a
// later one overwrites an earlier one that sets the same field.
void ParseCommandLine(uint32_t count, char** words, T_EXEC_INIT* options)
{
    for (uint32_t index = 1; index < count;)
    {
        // The table goes first, so a name that it shares with the game's options would never reach
        // the game.
        uint32_t taken = ParseCommandOption(index, count, words, options);
        if (taken == 0)
            taken = Game_ParseOption(count, words, index);
        if (taken == 0)
            printf("Unknown command : '%s'\n", words[index]);
        // An unknown word moves the walk by one, without which the loop would never end. Its
        // argument is then tried as an option of its own and may be reported too.
        index += std::max(taken, 1u);
    }
    // Done after the loop, so that the order of -WIDTH, -HEIGHT and -WINDOWED doesn't matter and
    // the size wins over -SCREEN_MODE. 1280 and 720 with -WINDOWED give "1280x720x32,1", the form
    // that TakeScreenMode takes apart. With either one at 0 the mode stays as it is.
    if (options->width != 0 && options->height != 0)
        snprintf(options->screenMode, sizeof(options->screenMode), "%dx%dx%d,%d", options->width, options->height, 32,
                 options->windowed);
}

// The text is kept by hand, apart from OPTIONS: a new or changed option has to be entered here as
// well. It also lists options that the table doesn't have and that are read elsewhere.
void PrintHelp()
{
    static const char* const LINES[] = {
        "Obrenn version 1.0",
        "",
        "Usage :",
        "-PATH yourpath  \t\tsystem path\t\t\t\t\tex -PATH C:\\Obrenn",
        "-MEM memory\t\t\tsystem mem in Mb\t\t\tex -MEM 64, This allocates 64Meg for the system",
        "-SOUND_MEM memory\t\tsound mem in Mb\t\t\t\tex -SOUND_MEM 6, allocates 6 Meg for the sound",
        "-LANG language\t\t\t0=English,1=French,2=German,3=Russian,4=Polish\tex -LANG 0",
        "-LOGMODE \t0,1,2\t\t0=no log,1=append,2=Create\t-LOGPATH folder",
        "-DEBUG_LEVEL\t0,1,2\t0=CRITICAL,1=NORMAL,2=DEBUG,3=INFO",
        "-MAP_FILE file",
        "-USER user name",
        "-SESSION\tsession_name, -FILE file\tex : -SESSION Tools -FILE test.vsf\tlaunch scene tool and load test scene",
        "-SCREEN_MODE\tres,windowed\tex : -SCREEN_MODE 800x600x16,0\tlaunch in 800x600, 16 bit colors, Fullscreen",
        "\t\t\t\t\t\t\t\tex : -SCREEN_MODE 1024x768x32,1\tlaunch in 1024x768, 32 bit colors, Windowed",
        "-WIDTH pixels, -HEIGHT pixels\tboth : a screen of that size, with -WINDOWED a window",
        "-SHADER_MODE\t0,1,2\t0=No shaders, 1 = vs_1_1/ps_1_3, 2 = vs_2_0/ps_2_0",
        "-CAPTURE\t\t\t\tCapture the game",
        "-MONOTASK\t\t\t\tDisable multitask",
        "-BENCH milliseconds\t\tleast time from one picture to the next\tex -BENCH 0, without it 10",
        "-CONFIG\t\t\t\talone : choose resolution, sound device and language first\t-CONFIGDEV has more",
        "",
        "A race without any page :",
        "-TRACK number, -CAR number, -SKIN number\tas the pages list them, from 1",
        "-LAPS count, -NUMAI opponents, -DIFFICULTY\t0=easy,1=normal,2=hard,3=hard and they wait for you",
        "-MODE\t0=free drive,1=race,2=arcade,3=duel,4=championship,5=time trial,11=nobody drives",
        "-NOCHECKPOINT\tno time limit from one checkpoint to the next\t-DAMAGES\t0=none,1=as driven",
        "-TIME seconds\tuntil the race ends\t-NORESPAWN\tno way back onto the road\t-NOCATCHUP\tnobody waits for you",
        "-CATEGORY\tnumber of a [Categories] entry in HVN.ini : 4=trucks at home,2=trucks in a venue",
        "-ABS, -ASR, -ESP, -ASC\t0,1,2\t-AGB, -ACT\t0=automatic gearbox, clutch,1=manual",
        "-CAMERA\t0=inside,1=driver,2=near behind,3=far behind\tKMH or MPH",
        "-PLAYERNAME name\twhich the player keeps, as he keeps truck, helps, camera, unit and volumes\t-NOHUD",
        "-SOUNDVOLUME, -MUSICVOLUME, -ENGINEVOLUME\t0 to 1\tex : -MUSICVOLUME 0.5\t-NOSOUND",
        "-CONF numbers\tmuch of this at once, by another program and for one run : see docs/settings.md",
        "-SERVER, -PLAYERCOUNT players\thosts it on the local network\t-CLIENT address\tjoins its host",
        "",
        "Motion seat :",
        "-FD_TYPE\t1=generic UDP,2=Force Dynamics,3=D-BOX,4=Sarvok",
        "-FD_HOST address, -FD_PORT port\tof a seat on the network\tex : -FD_TYPE 1 -FD_HOST 192.168.1.20 -FD_PORT 5000",
        "-FD_ID number\tgoes to the seat as it is",
    };
    // Printed through "%s", so a percent sign in a line would stay plain text.
    for (const char* line : LINES)
        printf("%s\n", line);
}
