/*
 * Computes pictures from formulas, spot by spot. The light pictures go through PaintLight, which
 * asks a strength function for distance and angle, limits the answer and fades it towards the rim.
 * Paper and globe work out their colours from u and v directly. No function here keeps state
 * between calls.
 */
#include "pictures.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "noise.h"

namespace
{
constexpr float PI = std::numbers::pi_v<float>;

// White light whose strength the function gives for a distance from the middle (1 at the edge) and an angle.
cPainting PaintLight(uint32_t size, float (*strength)(float distance, float angle))
{
    return cPainting(size, size).Paint([strength](const T_SPOT& spot)
    {
        // The corners of the square lie at a distance of 1.41, so a strength function must also
        // bear distances above 1.
        const float x = spot.u * 2 - 1, y = spot.v * 2 - 1, distance = std::hypot(x, y);
        const float light = std::clamp(strength(distance, std::atan2(y, x)), 0.0f, 1.0f) * Ramp(1, 0.9f, distance);
        return T_FCOLOUR{1, 1, 1, light};
    });
}

float Glow(float distance, float)   { return std::exp(-5 * distance * distance); }
float Disc(float distance, float)   { return (0.5f + 0.3f * distance) * Ramp(0.9f, 0.82f, distance); }
float Ring(float distance, float)   { return Ramp(0.55f, 0.8f, distance) * Ramp(0.9f, 0.8f, distance); }

// The image of a diaphragm of six blades.
float Hexagon(float distance, float angle)
{
    // Stretches the distance between the corners: at a corner the factor is 1, in the middle of a
    // side 1.155, so a rim at 0.9 comes in to 0.78 there.
    return Disc(distance * std::cos(std::remainder(angle, PI / 3)) / std::cos(PI / 6), 0);
}

float Rays(float distance, float angle)
{
    // Six narrow rays, 60 degrees apart, and fourteen wider ones of half the strength.
    const float rays = std::pow(std::abs(std::cos(angle * 3)), 40.0f) + 0.5f * std::pow(std::abs(std::cos(angle * 7 + 1)), 20.0f);
    return std::exp(-9 * distance * distance) + 0.25f * (1 - distance) * (1 - distance) +
           0.6f * rays * std::pow(1 - std::min(distance, 1.0f), 2.0f);
}

// A land mass as an ellipse on the map, in degrees east and north.
struct T_LAND
{
    float east, north;
    float halfWidth, halfHeight;
};

constexpr T_LAND LANDS[] = {
    {-100, 48, 32, 19}, {-145, 65, 22, 7}, {-100, 22, 9, 10}, {-42, 73, 16, 10}, {-58, -8, 20, 16}, {-66, -34, 9, 19}, {12, 18, 28, 15},
    {26, -10, 14, 24},  {15, 49, 22, 9},   {20, 64, 12, 7},   {95, 58, 70, 15},  {92, 34, 34, 13},  {47, 27, 12, 12},  {78, 18, 7, 10},
    {104, 14, 6, 10},   {134, -25, 19, 11}};

float LandAt(float east, float north)
{
    float land = -1;
    for (const T_LAND& mass : LANDS)
    {
        // The remainder takes the shorter way round the globe: -226 degrees lies on the mass at
        // 134. PaintEarth needs this, as its longitudes run from -369.25 to -9.25.
        const float x = std::remainder(east - mass.east, 360.0f) / mass.halfWidth, y = (north - mass.north) / mass.halfHeight;
        land = std::max(land, 1 - std::hypot(x, y));
    }
    return land;
}
}

cPainting PaintPaper()
{
    return cPainting(256, 256).Paint([](const T_SPOT& spot)
    {
        const auto line = [&](float count, float width)
        {
            // Distance to the nearest multiple of 1 / count. With a count of 1 the line lies on
            // the border, half of it on either side of the tile.
            return Ramp(width, width / 2,
                        std::min(std::abs(std::remainder(spot.u, 1 / count)), std::abs(std::remainder(spot.v, 1 / count))));
        };
        return Mix(Colour(0xFAF7EE), Colour(0x4F7FB0), std::max(0.45f * line(4, 0.008f), line(1, 0.014f)));
    });
}

cPainting PaintSun()
{
    return PaintLight(64, [](float distance, float) { return Ramp(0.42f, 0.3f, distance) + 0.5f * Glow(distance, 0); });
}

cPainting PaintEarth()
{
    return cPainting(256, 128).Paint([](const T_SPOT& spot)
    {
        const float     east = (spot.u - 24.0f / 256) * 360 - 335.5f, north = 90 - spot.v * 180;
        // One noise value shifts coast, ground colours and ice together.
        const float     rough = Clouds(spot.u, spot.v, {24, 12}, 3, 7) - 0.5f, land = LandAt(east, north) + rough * 0.8f;
        const T_FCOLOUR sea = Mix(Colour(0x16407E), Colour(0x2A72B4), Ramp(-0.5f, 0, land));
        const T_FCOLOUR ground = Mix(Colour(0x4A853C), Colour(0xC9B074), Band(17, 30, 8, std::abs(north) + rough * 20));
        return Mix(Mix(sea, ground, Ramp(-0.03f, 0.03f, land)), Colour(0xF2F6FA), Ramp(68, 74, std::abs(north) + rough * 16));
    });
}

cPainting PaintHalo()
{
    return PaintLight(256, Rays);
}

std::vector<cPainting> PaintFlareImages()
{
    return {PaintLight(128, Glow), PaintLight(128, Disc), PaintLight(128, Ring), PaintLight(128, Hexagon)};
}
