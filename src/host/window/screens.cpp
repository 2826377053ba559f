/*
 * Chooses a window's place and size. ListScreens collects the monitors' areas from SDL, and
 * PlaceOnScreens compares them, and all of them joined, by the scale at which the picture would
 * fit. It then centres the window in the free part of the winner.
 */
#include "host/window/screens.h"

#include <SDL2/SDL_video.h>

#include <algorithm>

namespace
{
// Side by side: their common height, so that no part of a picture lies above or below one of them.
SDL_Rect Join(const SDL_Rect& a, const SDL_Rect& b)
{
    // Screens of 1920 x 1080 and 1280 x 1024 with level tops give 3200 x 1024. Two that stand one
    // above the other share no height, so the scale of their join is 0 or less and it loses to
    // either.
    const int left = std::min(a.x, b.x), right  = std::max(a.x + a.w, b.x + b.w);
    const int top  = std::max(a.y, b.y), bottom = std::min(a.y + a.h, b.y + b.h);
    return {left, top, right - left, bottom - top};
}

T_SCREEN_AREA JoinAll(const std::vector<T_SCREEN_AREA>& screens)
{
    // Needs at least one screen. Joining the first with itself changes nothing.
    T_SCREEN_AREA all = screens.front();
    for (const T_SCREEN_AREA& screen : screens)
        all = {Join(all.whole, screen.whole), Join(all.free, screen.free)};
    return all;
}

// At most 1: a picture is never enlarged.
float ScaleOn(const SDL_Rect& screen, int width, int height)
{
    return std::min({1.0f, static_cast<float>(screen.w) / width, static_cast<float>(screen.h) / height});
}
}

std::vector<T_SCREEN_AREA> ListScreens()
{
    std::vector<T_SCREEN_AREA> screens;
    for (int index = 0; index < SDL_GetNumVideoDisplays(); ++index)
    {
        T_SCREEN_AREA screen;
        if (SDL_GetDisplayBounds(index, &screen.whole) != 0)
            continue;
        if (SDL_GetDisplayUsableBounds(index, &screen.free) != 0 || SDL_RectEmpty(&screen.free))
            screen.free = screen.whole;     // some desktops count the main one alone
        screens.push_back(screen);
    }
    return screens;
}

SDL_Rect PlaceOnScreens(std::vector<T_SCREEN_AREA> screens, int width, int height)
{
    constexpr float SHARE = 0.9f;
    if (screens.empty())
        return {SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height};
    screens.push_back(JoinAll(screens));
    const auto showsSmaller = [=](const T_SCREEN_AREA& a, const T_SCREEN_AREA& b)
    { return ScaleOn(a.whole, width, height) < ScaleOn(b.whole, width, height); };
    // The first of equals wins, so the join, being last, is chosen only when it shows the picture
    // larger than each single monitor does.
    const SDL_Rect& area = std::ranges::max_element(screens, showsSmaller)->free;

    if (const float scale = ScaleOn(area, width, height); scale < 1.0f)
    {
        // 1920 x 1080 in a free area of 1600 x 900 has a scale of 0.83 and becomes about 1440 x
        // 810.
        width  = std::max(static_cast<int>(width * scale * SHARE), 1);
        height = std::max(static_cast<int>(height * scale * SHARE), 1);
    }
    return {area.x + (area.w - width) / 2, area.y + (area.h - height) / 2, width, height};
}
