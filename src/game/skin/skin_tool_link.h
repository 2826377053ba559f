// The paint shop lies above the game, and enters itself here when the program starts.
#pragma once

class cMenuPage;
struct T_MENU_PAGE;

struct T_SKIN_TOOL_LINK
{
    const T_MENU_PAGE* const* pages;        // ends with null
    void (*addRows)(cMenuPage& page, const char* vehicle, const char* skin);        // the ways there, on the page of a truck
};

inline T_SKIN_TOOL_LINK SkinToolLink;       // all null without one
