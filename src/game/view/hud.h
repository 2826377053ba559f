// The head-up display of one view for one frame. Each element is a function that draws with it; Game_DrawHud has their list.
//
// Places and fonts are those of "Interface.ini". They keep their shape in a view of any size: each place holds on to the
// corner, the edge or the middle that it lies nearest to.
#pragma once

#include "game/menu/interface_design.h"
#include "game/menu/interface_draw.h"
#include "game/view/view.h"
#include "vehicles/show/dashboard.h"

enum T_HUD_RECT : uint32_t
{
    HUD_PLACE = RECT_FIRST_HUD,
    HUD_LAP,
    HUD_TIME,
    HUD_TIME_ROW,           // the first of the rows below it
    HUD_LIGHTS,
    HUD_TIME_LEFT,
    HUD_MESSAGE,
    HUD_FINISH,
    HUD_DAMAGE,
    HUD_GHOST,
    HUD_CAPTION,
    HUD_FRAME_RATE,
    HUD_BATTERY,
    HUD_DRONE,              // its picture
    HUD_DRONE_ROW,          // the first of the rows below it
    HUD_ORDER = 80,         // its first row
    HUD_NEWS,
    HUD_CHAT,               // its lowest row
};

enum T_HUD_FONT : uint32_t
{
    HUD_FONT_LABEL = 16,
    HUD_FONT_VALUE,
    HUD_FONT_TOTAL,         // behind a figure: "/ 8"
    HUD_FONT_TIME,
    HUD_FONT_FIGURE,
    HUD_FONT_MESSAGE,
    HUD_FONTS_END,
};

enum T_HUD_COLOUR : uint32_t
{
    HUD_INK_PANEL = 16,
    HUD_INK_WARNING,
    HUD_INK_LAMP_OFF,
};

// Of a car's bank "HUD"; all are white, to be tinted. Those of its damage fit over each other.
enum T_HUD_PICTURE : uint32_t
{
    HUD_PICTURE_LAMP,
    HUD_PICTURE_CHASSIS,
    HUD_PICTURE_MOTOR,
    HUD_PICTURE_WHEEL,      // plus its slot
};

class cHud
{
public:
    explicit cHud(T_XGAME_HANDLER* shownView);

    T_RPOS  Rect(uint32_t number) const;            // on the screen
    T_FONT* Font(uint32_t number) const;
    int16_t Scaled(float length) const;             // of the design, in pixels

    void Panel(const T_RPOS& rect, uint32_t accent) const;      // dark, with a stripe at its left
    void Text(const T_RPOS& box, const char* text, uint32_t font, uint32_t colour, T_TEXT_ALIGNMENT alignment = TEXT_AT_LEFT) const;
    bool Picture(uint32_t number, const T_RPOS& rect, uint32_t colour) const;       // false when the car has no such picture

    T_XGAME_HANDLER* const view;
    const T_CAR_READINGS&  car;                     // the followed one
    const T_RPOS           whole;                   // all of the view
    const T_RPOS           area;                    // for the elements
    const float            scale;                   // pixels for each unit of the design
};

// --- hud_race.cpp
void DrawPlaceAndLap(const cHud& hud);
void DrawLapTimes(const cHud& hud);
void DrawTimeLeft(const cHud& hud);
void DrawDamage(const cHud& hud);
void DrawGhost(const cHud& hud);
void DrawDrone(const cHud& hud);

// --- hud_notices.cpp
bool AreStartLightsShown();
void DrawStartLights(const cHud& hud);
void DrawMessage(const cHud& hud);
void DrawRaceEnd(const cHud& hud);
void DrawCaption(const cHud& hud);
void Game_DrawPlayerNames(const cHud& hud);
void DrawBattery(const cHud& hud);
void DrawFrameRate(const cHud& hud);

// --- online/network_hud.cpp
void DrawNetworkOrder(const cHud& hud);
void DrawNetworkNews(const cHud& hud);
void DrawChat(const cHud& hud);
