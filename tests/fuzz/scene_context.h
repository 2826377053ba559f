// The 3D layer without a card, for fuzz programs that load scenes.
#pragma once

#include "support/engine.h"
#include "exec/core/log.h"
#include "vision/file/scene_loader.h"

inline void StartScenes()
{
    setenv("SDL_VIDEODRIVER", "offscreen", 0);
    static const cEngine engine({.root = "/tmp", .level = 0, .backend = DisplayBackend::Null, .debugLevel = 0});
    SetPrintfPipe([](const char*) {});
}

// Loads it, lets it run and draws it.
inline void TryScene(std::span<const uint8_t> bytes, uint32_t flags)
{
    cExecScope::boxes.clear();
    t_scene* scene = ReadSceneFile("C:\\tmp\\Fuzz.vsf", bytes, flags);
    if (!scene)
        return;
    for (const float frame : {0.5f, 70000.0f})
        ApplySceneAnims(scene, frame);
    RenderScene(scene, &_VisionBase.defaultContext, 0, nullptr);
    KillScene(scene);
}
