// The look of pages and head-up display as "Scripts\Interface.ini" gives it: places, colours and fonts by number.
// Places and font heights count in a screen of 1600 x 1200.
#pragma once

#include <cstdint>

#include "exec/core/types.h"

struct T_FONT;

constexpr float DESIGN_WIDTH  = 1600.0f;
constexpr float DESIGN_HEIGHT = 1200.0f;

enum T_TYPE_FACE : uint32_t
{
    FACE_TEXT,              // for reading
    FACE_BOLD,
    FACE_DISPLAY,           // bold and slanted: titles and large figures
    TYPE_FACES,
};

enum T_INTERFACE_FONT : uint32_t
{
    FONT_TITLE,
    FONT_HEADING,
    FONT_ROW,
    FONT_BODY,
    FONT_CAPTION,
    FONT_FIGURE,
    FONT_SECTION,
};

enum T_INTERFACE_COLOUR : uint32_t
{
    INK_TEXT,
    INK_MUTED,
    INK_DISABLED,
    INK_ACCENT,
    INK_ON_ACCENT,          // text on a surface in the accent colour
    INK_PANEL,              // translucent
    INK_ROW,                // translucent, over a panel
    INK_LINE,
    INK_GOOD,
    INK_BAD,
    INK_STAGE_LIGHT,        // from all around a truck that a page shows
};

enum T_INTERFACE_RECT : uint32_t
{
    RECT_PANEL,
    RECT_TITLE,
    RECT_ROWS,
    RECT_HINT,
    RECT_SIDE,              // beside the panel: pictures, lists, the truck
    RECT_NOTICE,
    RECT_BOX,
    RECT_ROW,               // its height is that of a row, its width the margin within
    RECT_LOADING,
    RECT_FIRST_SKIN_TOOL = 40,
    RECT_FIRST_HUD       = 64,
};

constexpr uint32_t INTERFACE_FONTS   = 32;
constexpr uint32_t INTERFACE_COLOURS = 32;
constexpr uint32_t INTERFACE_RECTS   = 128;

// Pixels to the em in which each face is installed.
constexpr uint8_t FONT_SIZES[] = {10, 12, 13, 14, 15, 16, 17, 18, 20, 22, 24, 26, 28,
                                  30, 33, 36, 40, 44, 50, 56, 64, 72, 84, 100, 120, 150};

struct T_FONT_CHOICE
{
    T_TYPE_FACE face;
    float       height;
};

struct T_INTERFACE_DESIGN
{
    T_RPOS        rects[INTERFACE_RECTS];
    uint32_t      colours[INTERFACE_COLOURS];
    T_FONT_CHOICE fonts[INTERFACE_FONTS];
    T_FONT*       loaded[TYPE_FACES][sizeof(FONT_SIZES)];       // each at its first use
};

// Reads the section "Default", then the named one over it. False when the script or the section is missing.
bool Game_SetInterfaceDesign(const char* name);
void Game_CloseFonts();

// --- From the design's screen to the game window, or to the display before there is one
T_RPOS  Game_InterfaceArea();
float   Game_InterfaceScaleX();
float   Game_InterfaceScaleY();
int32_t Game_Scaled(float length);          // by the smaller of the two scales, for what must keep its shape; at least 1

T_RPOS   GetGadgetRect(uint32_t number);                            // on the screen
T_RPOS   GetGadgetRect(uint32_t number, const T_RPOS& area);        // when the design's screen is that area: a player's view
uint32_t Game_Colour(uint32_t number);
T_FONT*  Game_Font(uint32_t number);

// The largest installed size that is not above these pixels to the em, drawn unscaled and so always sharp. Never null: the
// desktop's font stands in for a missing one.
T_FONT* Game_FontOfSize(T_TYPE_FACE face, float pixels);
