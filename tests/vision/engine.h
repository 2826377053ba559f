// The 3D layer with all below it, on a screen that nobody sees.
#pragma once

#include <cstdio>
#include <string>
#include <vector>

#include "exec/Platform/main_thread.h"
#include "exec/exec_base.h"
#include "exec/memory/memory.h"
#include "host/files/files.h"
#include "host/process/process.h"
#include "host/window/window.h"
#include "picasso/display/device.h"
#include "picasso/picasso.h"
#include "vision/vision.h"

// Starts and stops the whole engine for a test and draws single frames with it. The options choose
// the installation folder, screen mode, program level and backend. The constructor of cEngine
// brings the layers up from the bottom, and the destructor takes them down again in the opposite
// order. Message boxes don't appear but are collected as texts, in a list that all engines share.
struct T_ENGINE_OPTIONS
{
    std::string    root = HVN_INSTALLATION;     // host folder of the installation
    std::string    screen = "640x480x32";
    uint32_t       level = 2;                   // of the programs
    DisplayBackend backend = DisplayBackend::Card;
    uint32_t       debugLevel = 1;              // of the log
};

class cEngine
{
public:
    explicit cEngine(const T_ENGINE_OPTIONS& options)
    {
        // The list is static and outlives an engine, so texts of an earlier test have to go.
        boxes.clear();
        // Set before anything starts, so that messages from the start itself are caught. Each box
        // is answered with Cancel.
        SetMessageBoxFunction([](const char*, const char* text, MessageButtons, MessageIcon)
                              { boxes.push_back(text); return MessageAnswer::Cancel; });
        T_EXEC_INIT exec = {};
        snprintf(exec.systemPath, sizeof(exec.systemPath), "%s\\", ToEnginePath(options.root.c_str()).c_str());
        exec.mainMemory = 512 << 20;
        exec.debugMemory = 1 << 20;
        exec.memoryFlags = MEM_THREAD_SAFE;
        exec.debugLevel = options.debugLevel;
        InitExec(&exec);
        MainLoop.starting = 1;

        // Chosen before the window and the display are opened, as it is a global and not a
        // parameter of theirs.
        DeviceBackend = options.backend;
        OpenHostWindow("vision");
        InitPicasso(GetHostWindowHandle());
        InitImageFormats();
        OpenDisplay(FindScreenModeIndex(options.screen.c_str(), 0, 0), true, 0, 0, 0, 0);
        SetClip(0, 0, _PicassoBase->x1, _PicassoBase->y1);
        InitVision(options.level);
        InitParticules();
    }

    // The backend goes back to automatic so that the next user of the global doesn't inherit this
    // choice. The message function is removed last, so that complaints made while shutting down
    // still reach the list.
    ~cEngine()
    {
        KillParticules();
        KillVision();
        KillPicasso();
        CloseHostWindow();
        DeviceBackend = DisplayBackend::Automatic;
        KillExec();
        SetMessageBoxFunction(nullptr);
    }

    inline static std::vector<std::string> boxes;       // texts of the message boxes shown
};

// A whole frame of the scene through the context.
inline void DrawFrame(t_scene* scene, T_3D_CONTEXT* context, uint32_t effects = 0)
{
    // An earlier drawing may have left a smaller clip area.
    SetClip(0, 0, _PicassoBase->x1, _PicassoBase->y1);
    BeginScene();
    if (!scene->background)
        ClearScreen(0);
    RenderScene(scene, context, effects, nullptr);
    EndScene();
}
