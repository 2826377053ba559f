// Trucks in words: sizes, colours and the shape of the cab, as the description files say them.
//
//     truck   Anvil
//     edge    height 0.30 front -2.98 half 1.23 corner 0.22     # of the cab, from the bottom up
//
// Metres from the truck's origin, which lies on the ground. A truck drives towards its own -y; +x is its left.
#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

constexpr int ARCH_STEPS = 12;              // edges of a wheel arch, from behind the wheel over it to the front

// The outline of the cab at one height.
struct T_CAB_EDGE
{
    float height;
    float front;                // y of the middle
    float half;                 // half the width
    float corner;               // radius between front and side
    float sharp;                // 1: a crease runs round the cab here
};

// The upper edge of the fairings behind the cab.
struct T_DECK_POINT
{
    float y, height;
};

struct T_SKIN
{
    std::string name;
    std::string pattern;                    // "slash", "stripes" or "wedge"
    uint32_t    main, second, accent;       // 0xRRGGBB
    std::string number;                     // on both sides, the roof and behind the cab
};

struct T_TRUCK
{
    std::string name;
    std::string reference;                              // these three are shown in the menus: a short name,
    float       power = 0, speed = 0;                   // horsepower and km/h
    float       frontAxle = -1.75f, rearAxle = 2.05f;   // y
    float       wheelSide = 1.02f;                      // x of the wheel centres
    float       arch = 0.57f;                           // radius of the wheel arches

    float       cabRear = -0.8f;                        // y
    float       bulge = 0.1f;                           // how much farther the middle of the front stands than its sides
    std::vector<T_CAB_EDGE> edges;
    float       sill = 1.5f, lintel = 2.25f;            // lower and upper edge of the windows; the driver's eyes are at 2
    float       doorWindowRear = -1.1f;                 // y

    // The face. Heights, and x to one side.
    float       grilleBottom = 0.8f, grilleTop = 1.32f, grilleLow = 0.78f, grilleHigh = 0.84f;
    float       bars = 4;                               // across the grille
    float       lampBottom = 0.8f, lampTop = 1.0f, lampInner = 0.9f, lampOuter = 1.16f, lampSlant = 0.03f;
    float       visor = 0;                              // how far it stands out over the windscreen; 0: there is none

    // On the roof: lamps, horns, and the height of a spoiler.
    float       roofLamps = 0, horns = 0, spoiler = 0;
    float       stacks = 0;                             // 1: the exhausts rise behind the cab, else they end before the rear wheels
    float       jets = 0;                               // radius of the two behind the cab; 0: there are none

    float       tail = 2.95f;                           // y
    std::vector<T_DECK_POINT> deck;

    std::vector<T_SKIN> skins;
};

// Throws with the file and line of a mistake.
T_TRUCK ReadTruck(const std::filesystem::path& path);
