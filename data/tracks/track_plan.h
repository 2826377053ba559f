// What a track is made from: a short text file of words and numbers.
#pragma once

#include <cmath>
#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "vuzivov/vector.h"

struct T_CORNER
{
    float x, y;                 // where the straights before and after it would meet
    float radius;
    float height;
};

// How far buildings reach behind the wall.
constexpr float STAND_BACK = 14, PITS_BACK = 20;

struct T_BUILDING
{
    bool  isPits;               // else a stand
    float distance;             // of its middle from the finish line, along the road
    float side;                 // 1 left of the road, -1 right
    float length;
};

// Distances from the finish line along the road.
struct T_STRETCH
{
    float from, to;

    bool  Holds(float distance, float beyond = 0) const { return distance >= from - beyond && distance <= to + beyond; }
    float Middle() const { return (from + to) / 2; }
};

// The walls stand nearer to the road here.
struct T_NARROWING : T_STRETCH
{
    float halfWidth;
};

// A second way through a bend, paved into the verge.
struct T_LANE : T_STRETCH
{
    float       side;
    std::string conditions;     // on which computer drivers take it: properties of its driving line
};

// A mound in the road. A truck that flies off its lip is praised.
struct T_JUMP
{
    float distance;             // of the lip
    float height;
};

// Bends that computer drivers take by a law of their own.
struct T_DRIVEN_SECTION : T_STRETCH
{
    std::string name;
    float       speed;          // km/h where their line is tightest
};

// The road's whole width is covered here.
struct T_COVER : T_STRETCH
{
    bool isIce;                 // else packed snow
};

// An ellipse, as far as the road leaves room for it.
struct T_LAKE
{
    float x, y, halfX, halfY;
    float level;                // below all of the road, by 4 m or more
};

struct T_SHADES
{
    uint32_t dark, light;       // 0xRRGGBB, as all colours here
};

// Season, hour and weather. Unless the file says otherwise: a summer's afternoon.
struct T_TRACK_LOOK
{
    fvector  sun = {-800, -600, 900};           // where it stands, seen from the origin
    uint32_t sunLight = 0xB5A890, skyLight = 0x6B7385;
    uint32_t shadow = 0x7F8AA6;                 // what is left of the light there
    T_SHADES sky = {0x3F74B4, 0x9CC0DC};        // high and low
    T_SHADES clouds = {0x9AA9BB, 0xFFFCF4};
    float    clearSky = 0.57f;                  // less gives more clouds
    uint32_t glow = 0xFFF6E0;                   // around the sun
    float    glowStrength = 0.25f;
    uint32_t haze = 0xC3D2DC;                   // what everything fades into with distance
    uint32_t fog = 39;                          // of 255; with this, half of a thing 1.5 km away is haze

    T_SHADES grass = {0x4E6B2C, 0x86A04A}, hill = {0x53692F, 0x829647};
    uint32_t dryGrass = 0xA09A5C;
    T_SHADES leaves = {0x24381A, 0x7F9A43};
    float    pines = 0.48f;                     // about their share of the trees
    float    mountains = 500;                   // metres that none reaches
    uint32_t paint = 0xB0261D;                  // of kerbs and walls, beside white
    bool     isWinter = false;                  // snow on land, plants and roofs, and the lake frozen
};

struct T_TRACK_PLAN
{
    std::string                   name;
    std::vector<T_CORNER>         corners;
    float                         road = 6.5f;      // half widths: the road,
    float                         kerb = 7.7f;      // with the kerbs or aprons,
    float                         verge = 20;       // and with the verges, where the walls stand
    float                         finishX = NAN, finishY = NAN;     // on the road; must be given
    std::vector<float>            gates;            // distances from the finish line along the road
    std::vector<T_BUILDING>       buildings;
    std::vector<T_NARROWING>      narrowings;
    std::optional<T_STRETCH>      tunnel;           // nearly straight, and within a narrowing
    std::optional<T_LANE>         lane;
    std::vector<T_JUMP>           jumps;
    std::vector<float>            oneWays;          // a driver who comes back to such a place is put back onto his way
    std::vector<T_COVER>          covers;
    std::optional<T_LAKE>         lake;
    float                         madness = 0.059f; // of computer drivers outside of sections
    std::vector<T_DRIVEN_SECTION> sections;         // without any, the game finds the bends itself
    T_TRACK_LOOK                  look;
    std::string                   flare;            // of the sun, in the script "Glimmets\NewFlare"; may be empty
};

// Throws std::runtime_error with the line of a mistake.
T_TRACK_PLAN ReadTrackPlan(const std::filesystem::path& path);
