// The engine's base, for as long as the scope lives: the first of the scopes that tests, benchmarks and fuzzers stack.
//
//     cExecScope      here
//     cScreenScope    screen_scope.h      the 2D layer on a screen that nobody sees
//     cInterface      interface.h         these two and windows, with a user whom the test plays
//     cEngine         engine.h            these two and the 3D layer
//     cPhysicsScene   physics_scene.h     a physics world with ground made by hand
//     cSoundScope     sound_scope.h       a sound card that plays into the test
//     cGameScope      game_scope.h        all of them, and the game
#pragma once

#include <cstdio>
#include <string>
#include <vector>

#include "exec/Platform/main_thread.h"
#include "exec/exec_base.h"
#include "exec/memory/memory.h"
#include "host/files/files.h"
#include "host/process/process.h"
#include "support/folders.h"

// For the installation in that host folder.
inline T_EXEC_INIT TestExecOptions(const std::string& root, uint32_t debugLevel)
{
    T_EXEC_INIT options = {.mainMemory = 512 << 20, .debugMemory = 16 << 20, .debugLevel = debugLevel, .memoryFlags = MEM_THREAD_SAFE};
    snprintf(options.systemPath, sizeof(options.systemPath), "%s\\", ToEnginePath(root.c_str()).c_str());
    return options;
}

class cExecScope
{
public:
    explicit cExecScope(const std::string& root = INSTALLATION_FOLDER, uint32_t debugLevel = 0)
    {
        boxes.clear();
        SetMessageBoxFunction([](const char*, const char* text, MessageButtons, MessageIcon)
                              { boxes.push_back(text); return MessageAnswer::Cancel; });
        const T_EXEC_INIT options = TestExecOptions(root, debugLevel);
        InitExec(&options);
        MainLoop.starting = 1;      // what needs the main thread runs at once
    }

    ~cExecScope()
    {
        KillExec();
        SetMessageBoxFunction(nullptr);
    }

    cExecScope(const cExecScope&) = delete;
    cExecScope& operator=(const cExecScope&) = delete;

    inline static std::vector<std::string> boxes;       // texts of the host's message boxes, assertions among them
};
