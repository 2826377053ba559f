// What Zell's pages have beside the rows of the game's frame: pictures, icons, and things to click that have no row.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "exec/core/types.h"

struct T_TEXTURE_BANK;

namespace zell
{
// Places and colours of Zell's own, in "Interface.ini".
enum T_ZELL_RECT : uint32_t
{
    PLACE_TABS = 96, PLACE_GROUND, PLACE_INFO_BAR, PLACE_BANNER, PLACE_START,
};
enum T_ZELL_COLOUR : uint32_t
{
    INK_TAB = 24, INK_TAB_TEXT, INK_OPEN_TAB, INK_OPEN_TAB_TEXT,
};

// In the order of the banks "NewInterface16", "NewInterface32" and "NewInterface64", which show the same for different sizes.
enum T_ZELL_ICON : uint32_t
{
    ICON_START, ICON_START_LIT, ICON_RACE, ICON_NETWORK, ICON_QUICK_RACE, ICON_OPTIONS, ICON_PLAYERS, ICON_PLAYER, ICON_BEST_TIMES,
    ICON_LANGUAGE, ICON_TOOLS, ICON_QUIT, ICON_TRUCK, ICON_TRACK, ICON_TUNING, ICON_SCREEN, ICON_DISPLAY, ICON_SOUND, ICON_DEVELOPER,
    ICON_PREVIOUS, ICON_NEXT, ICON_EXTRAS, ICON_CONTROLS, ICON_PAUSE, ICON_STANDINGS, ICON_NONE,
};

class cIcons
{
public:
    cIcons();
    ~cIcons();
    cIcons(const cIcons&) = delete;
    cIcons& operator=(const cIcons&) = delete;

    void Draw(T_ZELL_ICON icon, const T_RPOS& place, uint32_t tint = 0xFFFFFFFF) const;
    void DrawFlag(uint32_t language, const T_RPOS& place, uint32_t tint) const;

private:
    T_TEXTURE_BANK* m_banks[3];
    T_TEXTURE_BANK* m_flags;
};

struct T_SPOT
{
    T_RPOS                place;
    std::function<void()> press;
};

struct T_TAB_LABEL
{
    std::string title;
    T_ZELL_ICON icon;
};

// What lies over the frame's panel on one page.
struct T_DECORATION
{
    std::string              title;
    std::vector<T_TAB_LABEL> tabs;
    bool                     selectsPlayer = false;
    std::function<void()>    above;         // over the rows, in every frame
    std::vector<T_SPOT>      spots;
};

void DrawPicture(const char* name, const T_RPOS& place);       // covers the place
void DrawMenuGround();              // behind a page: the background, the panel and the bar for hints

// --- Things to click on the current page. It draws them anew in every frame, which also says where they are.
bool Spot(const T_RPOS& place, std::function<void()> press);        // whether the pointer is over it
bool PressSpot(int32_t x, int32_t y);                               // false: there is none

// --- Between the pages and a race
void FadeOut();                     // at once: returns with a dark screen
void FadeIn();                      // of the pages, in their next frames
void DrawFade();
}
