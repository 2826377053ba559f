// The 3D layer with all below it, on a screen that nobody sees.
#pragma once

#include "support/screen_scope.h"
#include "vision/vision.h"

struct T_ENGINE_OPTIONS
{
    std::string    root = INSTALLATION_FOLDER;     // host folder of the installation
    std::string    screen = "640x480x32";
    uint32_t       level = 2;                   // of the programs
    DisplayBackend backend = DisplayBackend::Card;
    uint32_t       debugLevel = 1;              // of the log
};

// Stands on a screen.
class cVisionScope
{
public:
    explicit cVisionScope(uint32_t level)
    {
        InitVision(level);
        InitParticules();
    }

    ~cVisionScope()
    {
        KillParticules();
        KillVision();
    }
};

class cEngine
{
public:
    explicit cEngine(const T_ENGINE_OPTIONS& options)
        : m_exec(options.root, options.debugLevel), m_screen(options.backend, options.screen.c_str()), m_vision(options.level)
    {
    }

private:
    cExecScope   m_exec;
    cScreenScope m_screen;
    cVisionScope m_vision;
};

// A whole frame of the scene through the context.
inline void DrawFrame(t_scene* scene, T_3D_CONTEXT* context, uint32_t effects = 0)
{
    SetClip(0, 0, _PicassoBase->x1, _PicassoBase->y1);
    BeginScene();
    if (!scene->background)
        ClearScreen(0);
    RenderScene(scene, context, effects, nullptr);
    EndScene();
    SwapScreenBuffers();
}
