/*
 * Paints the sky dome, the sky as water mirrors it, and the sun's disc. The first two turn a spot
 * into a direction and ask SkyAt for its colour, so the reflection has the same glow and clouds as
 * the dome. Directions have length 1 and the sun is normalised before use, since powers of their
 * product shape the glow.
 */
#include <algorithm>
#include <cmath>

#include "pictures.h"
#include "vuzivov/vector.h"

namespace
{
constexpr float PI = 3.14159265f;

// Where the dome shows a place of the picture.
fvector DirectionOf(float u, float v)
{
    // A v of SKY_HORIZON gives latitude 0 and SKY_ZENITH a quarter turn, straight up. Beyond the
    // horizon it gets negative.
    const float longitude = SKY_START + u * 2 * PI, latitude = (SKY_HORIZON - v) / (SKY_HORIZON - SKY_ZENITH) * PI / 2;
    return {std::cos(longitude) * std::cos(latitude), std::sin(longitude) * std::cos(latitude), std::sin(latitude)};
}

// Fair-weather clouds on a plane above the viewer.
struct T_CLOUD
{
    float cover, thickness;     // 0 to 1
};

T_CLOUD CloudAt(float x, float y, float clearSky)
{
    constexpr float pattern = 24;
    const float     shape = Clouds(x / pattern, y / pattern, {34, 34}, 6, 201), fields = Clouds(x / pattern, y / pattern, {8, 8}, 2, 202);
    const float     density = shape + 0.35f * (fields - 0.5f) - clearSky;
    // Cover is full long before thickness, so clouds have bright, solid edges and darken only
    // deeper inside.
    return {Ramp(0, 0.08f, density), Ramp(0, 0.27f, density)};
}

T_FCOLOUR AddClouds(const T_FCOLOUR& sky, const fvector& direction, const fvector& sun, const T_TRACK_LOOK& look)
{
    constexpr float bend = 0.09f, towardsSun = 0.25f;
    // Dividing by the height projects the view onto a flat layer, where clouds crowd together in
    // the distance. The bend keeps the divisor at 0.09 or more.
    const float     height = std::max(direction.z, 0.0f) + bend;
    const float     x = direction.x / height, y = direction.y / height;
    // A second sample a step towards the sun: if the cloud is thicker there, this place lies in
    // its shade.
    const T_CLOUD   cloud = CloudAt(x, y, look.clearSky), lit = CloudAt(x + sun.x * towardsSun, y + sun.y * towardsSun, look.clearSky);
    const float     shade = std::clamp(0.25f + 0.6f * cloud.thickness + 0.7f * (lit.thickness - cloud.thickness), 0.0f, 1.0f);
    const T_FCOLOUR colour = Mix(Colour(look.clouds.light), Colour(look.clouds.dark), shade);
    return Mix(sky, colour, 0.92f * cloud.cover * Ramp(0.02f, 0.12f, direction.z));
}

T_FCOLOUR SkyAt(const fvector& direction, const T_TRACK_LOOK& look)
{
    fvector sun = look.sun;
    FVectorNormal(&sun, &sun);
    const float height = std::clamp(direction.z, 0.0f, 1.0f), toSun = std::max(FDotProduct(direction, sun), 0.0f);
    T_FCOLOUR   colour = Mix(Colour(look.sky.light), Colour(look.sky.dark), Ramp(0, 0.65f, std::sqrt(height) * 0.75f));
    // The wide glow goes behind the clouds, the narrow one further down in front of them. At 20
    // degrees from the sun the powers still give 0.83 and 0.08.
    colour = Mix(colour, Colour(look.glow), look.glowStrength * std::pow(toSun, 3.0f));
    colour = AddClouds(colour, direction, sun, look);
    colour = Mix(colour, Colour(look.glow), 0.7f * std::pow(toSun, 40.0f));
    // Haze comes last and is complete at the horizon and below it.
    return Mix(colour, Colour(look.haze), Ramp(0.12f, 0, height));
}
}

cPainting PaintSky(const T_TRACK_PLAN& track)
{
    return cPainting(2048, 512).Paint([&](const T_SPOT& spot) { return SkyAt(DirectionOf(spot.u, spot.v), track.look); });
}

// Water mirrors the sky where one looks along it, and shows its own depth where one looks into it. At the horizon lies the far shore.
cPainting PaintMirroredSky(const T_TRACK_PLAN& track)
{
    fvector sun = track.look.sun;
    FVectorNormal(&sun, &sun);
    return cPainting(512, 512).Paint([&](const T_SPOT& spot)
    {
        // The picture is a disc seen from above, with x, y and z as the normal. The next line
        // reflects a view straight down on it: the middle gives the zenith, and std::abs folds
        // directions below the horizon upwards.
        const float   x = 1 - 2 * spot.u, y = 2 * spot.v - 1, z = std::sqrt(std::max(1 - x * x - y * y, 0.0f));
        const fvector direction = {2 * x * z, 2 * y * z, std::abs(2 * z * z - 1)};
        T_FCOLOUR     colour = Mix(SkyAt(direction, track.look), Colour(DEEP_WATER), 0.25f + 0.55f * Ramp(0.05f, 0.6f, direction.z));
        colour = Mix(colour, Colour(DEEP_WATER), 0.5f * Ramp(0.07f, 0.01f, direction.z));
        return Mix(colour, Colour(0xFFF4D8), std::pow(std::max(FDotProduct(direction, sun), 0.0f), 260.0f));
    });
}

// The sun's middle is pure white: that is how the engine finds out whether anything hides it.
cPainting PaintSun(const T_TRACK_PLAN&)
{
    return cPainting(128, 128).Paint([](const T_SPOT& spot)
    {
        const float away = std::hypot(spot.u - 0.5f, spot.v - 0.5f) * 2;
        T_FCOLOUR   colour = Colour(0xFFFFFF);
        // The disc is solid up to 0.16 and gone at 0.26; the halo reaches 0 at the picture's edge,
        // so no square shows. The limit keeps the corners, farther than 1 away, out of pow.
        colour.a = std::min(1.0f, Ramp(0.26f, 0.16f, away) + 0.5f * std::pow(std::max(1 - away, 0.0f), 2.5f));
        return colour;
    });
}
