// Pictures kept once for each size of the screen, in folders beside the original:
//     menu.tga, aspect_16.9\1920x1080\menu.tga, aspect_4.3\1600x1200\menu.tga ...
// One that is older than the original shows what that was before, and doesn't count.
// Only Picasso's own sources include this.
#pragma once

#include <cstdint>
#include <string>

struct T_SIZE
{
    uint32_t width, height;     // pixels
};

struct T_VARIANT
{
    std::string path;           // empty: there is none
    T_SIZE      size;           // of the screen that it was made for
};

T_SIZE      ScreenSize();
std::string ScreenVariantPath(const std::string& path);     // the one for the current screen
bool        IsCurrentVariant(const std::string& variant, const std::string& path);
T_VARIANT   FindOtherVariant(const std::string& path);      // the largest one of the ratio nearest to the screen's
