// The run modes, and the options that choose them.
#pragma once

#include <cstdint>
#include <span>
#include <string>

struct MarvaneApp;

enum ServerRunMode : uint32_t
{
    ModeMU      = 0,        // these four: consoles of outside services
    ModeLB      = 1,
    ModeAS      = 2,
    ModeVQ      = 3,
    ModeLMADMIN = 4,        // the venue's categories
    ModeMB      = 5,        // master browser
    ModeLMDIR   = 7,        // the venue's director
    ModeLC      = 8,        // launch client
    ModeLMM     = 9,        // these two: the simulator panels
    ModeLMULTI  = 10,
    ModeNone    = 11,
};

constexpr bool IsConsoleMode(ServerRunMode mode) { return mode < ModeLMADMIN; }
constexpr bool IsNetworkMode(ServerRunMode mode) { return mode >= ModeMB && mode != ModeNone; }

constexpr bool IsLaunchManagerMode(ServerRunMode mode)
{
    return mode == ModeLMADMIN || mode == ModeLMDIR || mode == ModeLMM || mode == ModeLMULTI;
}

struct MarvaneOptions
{
    int32_t  exitCode     = -1;         // from 0 on: the program ends with it before anything is started
    bool     exitAtOnce   = false;      // only tries whether the program can start
    bool     showWindow   = false;
    bool     autostart    = false;      // a console starts its service again whenever it is down
    uint32_t firstCabinet = 0;          // of the venue: the one that the first panel stands for
    int32_t  category     = -1;         // of all simulators; below 0 each keeps its own
};

// Left to right, so that the later word holds. One that is no option is reported and passed.
void ParseMarvaneOptions(MarvaneApp& app, std::span<const std::string> words);
