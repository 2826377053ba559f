// What lies behind everything in a view: a colour or a sky object round the camera, and the sun.
#pragma once

#include <cstdint>

#include "picasso/raster/colour.h"
#include "vision/scene/fog.h"
#include "vuzivov/vector.h"

struct t_object;
struct t_scene;
struct T_LIGHT;
struct T_TEXTURE;

enum T_BACKGND_MODE : uint32_t
{
    BACKGND_CLEAR     = 1,
    BACKGND_FLAT      = 2,
    BACKGND_GOURAUD   = 3,
    BACKGND_SPHERICAL = 4,
    BACKGND_LAMBERT   = 5,
};

enum T_BACKGND_COLOUR : uint32_t
{
    BACKGND_SKY_AMBIENT  = 0,
    BACKGND_SKY_DIFFUSE  = 1,       // clear colour in mode BACKGND_CLEAR
    BACKGND_SKY_SPECULAR = 2,
    BACKGND_SUN          = 5,
    BACKGND_SUN_SECOND   = 8,
    BACKGND_FOG          = 11,
    BACKGND_LEVEL        = 13,      // clear colour in the other modes
    BACKGND_COLOURS      = 14,
};

struct t_backgnd
{
    T_RGBA     colours[BACKGND_COLOURS];
    T_RGBA     sunColour;
    T_RGBA     secondSunColour;
    T_RGBA     clearColour;
    fvector    sunDirection;        // towards the sun
    fvector    sunPosition;         // on the screen, with its depth; zeros while it is behind the camera
    T_TEXTURE* sunTexture;          // one use, or null
    uint32_t   mode;                // T_BACKGND_MODE
    t_object*  sky;                 // owned, or null
    T_LIGHT*   skyLight;            // these two are the scene's
    T_LIGHT*   sunLight;
    T_FOG      worldFog;            // kept for the game's level settings
};

struct T_BACKGND_INIT
{
    const T_RGBA* colours;          // BACKGND_COLOURS of them, or null for the defaults
    T_LIGHT*      skyLight;
    T_LIGHT*      sunLight;
};

t_backgnd* CreateBackGnd(t_scene* scene, const T_BACKGND_INIT* init);
void       KillBackGnd(t_backgnd* background);
void       SetDefaultBackGndColours(t_backgnd* background);
void       ApplyLightToBackGnd(t_backgnd* background);             // after a change of the sun light or the colours
void       SetBackGndSkyIllum(t_backgnd* background, float value); // 0 to 1; the bloom's share of it, too
void       DrawBackground(t_backgnd* background);                  // clears the view, too
