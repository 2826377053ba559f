#include "intuition/session/fade.h"

#include <algorithm>

#include "exec/Platform/main_thread.h"
#include "exec/exec.h"
#include "intuition/intuition_base.h"
#include "intuition/session/session.h"
#include "intuition/window/clip.h"
#include "intuition/window/release.h"
#include "picasso/display/frame.h"
#include "picasso/draw/draw.h"
#include "picasso/draw/draw_texture.h"
#include "picasso/raster/colour.h"
#include "picasso/texture/texture.h"

namespace
{
constexpr const char* FADE  = "fade";           // runs
constexpr const char* BLOCK = "fadeblock";      // stays when one to the full colour has ended

constexpr int32_t FULL = 255;

struct T_FADE : t_Handler
{
    T_TIMEUNIT watch;
    T_TEXTURE* texture;
    int32_t    speed;               // levels in 160 milliseconds; below 0 towards clear
    int32_t    start;               // level
    uint32_t   colour;              // 24 bits
    bool       ended;
};

T_FADE* AddFade(const char* name, t_HandlerRefresh refresh, uint32_t colour, T_TEXTURE* texture)
{
    T_FADE* fade = static_cast<T_FADE*>(NewHandler(_IntBase.displayHandlers, nullptr, refresh, name, DISPLAY_FADE, sizeof(T_FADE)));
    if (!fade)
        return nullptr;
    fade->colour  = colour;
    fade->texture = texture;
    StartTimeUnit(&fade->watch);
    return fade;
}

void RefreshBlock(t_Handler* handler)
{
    const T_FADE* fade = static_cast<T_FADE*>(handler);
    DrawFade(FULL, fade->colour, fade->texture);
}

int32_t LevelOf(T_FADE* fade)
{
    constexpr int64_t STEP = 160'000;           // microseconds

    const int64_t change = int64_t{fade->speed} * StopTimeUnit(&fade->watch) / STEP;
    const int64_t level  = fade->start + (fade->speed > 0 ? std::max<int64_t>(change, 1) : std::min<int64_t>(change, -1));
    return static_cast<int32_t>(std::clamp<int64_t>(level, -1, FULL));
}

void RefreshFade(t_Handler* handler)
{
    T_FADE* fade = static_cast<T_FADE*>(handler);
    if (fade->ended)
    {
        // A texture that has appeared stays; the full colour is the block's.
        if (fade->speed < 0)
            DrawFade(0, fade->colour, fade->texture);
        return;
    }
    const int32_t level = LevelOf(fade);
    DrawFade(level, fade->colour, fade->texture);
    fade->ended = level < 0 || level >= FULL;
    if (level >= FULL)
        AddFade(BLOCK, RefreshBlock, fade->colour, fade->texture);
}

void RemoveAll(const char* name)
{
    while (t_Node* handler = FindNode(_IntBase.displayHandlers->head, name))
        ReleaseHandler(handler);
}
}

void FadeIn(uint32_t colour, T_TEXTURE* texture)
{
    constexpr int32_t SPEED = -100;

    RemoveFades();
    if (T_FADE* fade = AddFade(FADE, RefreshFade, colour, texture))
    {
        fade->speed = SPEED;
        fade->start = FULL;
    }
}

void FadeOut(uint32_t colour, T_TEXTURE* texture)
{
    constexpr int32_t SPEED = 200;

    if (T_FADE* fade = AddFade(FADE, RefreshFade, colour, texture))
        fade->speed = SPEED;
}

void RemoveFades()
{
    RemoveAll(BLOCK);
    RemoveAll(FADE);
}

void FadeOutAndWait()
{
    FadeOut(_SessionBase.closeEffect.colour, nullptr);
    while (MainLoop.running && !FindNode(_IntBase.displayHandlers->head, BLOCK))
        RefreshWhileWaiting();
    RemoveFades();
}

static void DrawFadingTexture(uint32_t alpha, uint32_t colour, T_TEXTURE* texture)
{
    constexpr uint32_t ALPHA_SHIFT = 24;

    ClearColourBuffer(COLOUR_BLACK | colour);
    SetConstantColour((FULL - alpha) << ALPHA_SHIFT | 0xFFFFFF);
    DrawTexture(texture, 0.0f, 0.0f);
    FlushDrawBuffers(nullptr, nullptr, true);
    SetConstantColour(COLOUR_WHITE);
}

void DrawFade(int32_t level, uint32_t colour, T_TEXTURE* texture)
{
    constexpr uint32_t ALPHA_SHIFT = 24;

    const uint32_t alpha = static_cast<uint32_t>(std::clamp(level, 0, FULL));
    if ((alpha == 0 && !texture) || !BeginScene())
        return;
    SetClipFullScreen();
    if (texture)
        DrawFadingTexture(alpha, colour, texture);
    else
    {
        DrawRectangle(ScreenMinX, ScreenMinY, ScreenMaxX - ScreenMinX, ScreenMaxY - ScreenMinY, alpha << ALPHA_SHIFT | (colour & 0xFFFFFF));
        FlushDrawBuffers(nullptr, nullptr, true);
    }
    EndScene();
}
