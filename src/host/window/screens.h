// Where a window goes on the monitors.
#pragma once

#include <SDL2/SDL_rect.h>

#include <vector>

struct T_SCREEN_AREA
{
    SDL_Rect whole;
    SDL_Rect free;      // without the desktop's own bars
};

std::vector<T_SCREEN_AREA> ListScreens();        // the main one first

// In the middle of the first monitor that shows the picture largest, or of all for one that spans them. One that was chosen for a
// larger screen shrinks, with room for the window's frame.
SDL_Rect PlaceOnScreens(std::vector<T_SCREEN_AREA> screens, int width, int height);
