#include <algorithm>
#include <cmath>

#include "pictures.h"
#include "vuzivov/vector.h"

namespace
{
constexpr float PI = 3.14159265f;

constexpr uint32_t HIGH_BLUE = 0x3F74B4, LOW_BLUE = 0x9CC0DC, CLOUD_LIGHT = 0xFFFCF4, CLOUD_SHADE = 0x9AA9BB;

// Where the dome shows a place of the picture.
fvector DirectionOf(float u, float v)
{
    const float longitude = SKY_START + u * 2 * PI, latitude = (SKY_HORIZON - v) / (SKY_HORIZON - SKY_ZENITH) * PI / 2;
    return {std::cos(longitude) * std::cos(latitude), std::sin(longitude) * std::cos(latitude), std::sin(latitude)};
}

// Fair-weather clouds on a plane above the viewer.
struct T_CLOUD
{
    float cover, thickness;     // 0 to 1
};

T_CLOUD CloudAt(float x, float y)
{
    constexpr float pattern = 24;
    const float     shape = Clouds(x / pattern, y / pattern, {34, 34}, 6, 201), fields = Clouds(x / pattern, y / pattern, {8, 8}, 2, 202);
    const float     density = shape + 0.35f * (fields - 0.5f);
    return {Ramp(0.57f, 0.65f, density), Ramp(0.57f, 0.84f, density)};
}

T_FCOLOUR AddClouds(const T_FCOLOUR& sky, const fvector& direction, const fvector& sun)
{
    constexpr float bend = 0.09f, towardsSun = 0.25f;
    const float     height = std::max(direction.z, 0.0f) + bend;
    const float     x = direction.x / height, y = direction.y / height;
    const T_CLOUD   cloud = CloudAt(x, y), lit = CloudAt(x + sun.x * towardsSun, y + sun.y * towardsSun);
    const float     shade = std::clamp(0.25f + 0.6f * cloud.thickness + 0.7f * (lit.thickness - cloud.thickness), 0.0f, 1.0f);
    const T_FCOLOUR colour = Mix(Colour(CLOUD_LIGHT), Colour(CLOUD_SHADE), shade);
    return Mix(sky, colour, 0.92f * cloud.cover * Ramp(0.02f, 0.12f, direction.z));
}
}

cPainting PaintSky(const T_TRACK_PLAN& track)
{
    fvector sun = track.sun;
    FVectorNormal(&sun, &sun);
    return cPainting(2048, 512).Paint([sun](const T_SPOT& spot)
    {
        const fvector direction = DirectionOf(spot.u, spot.v);
        const float   height = std::clamp(direction.z, 0.0f, 1.0f), toSun = std::max(FDotProduct(direction, sun), 0.0f);
        T_FCOLOUR     colour = Mix(Colour(LOW_BLUE), Colour(HIGH_BLUE), Ramp(0, 0.65f, std::sqrt(height) * 0.75f));
        colour = Mix(colour, Colour(0xFFF6E0), 0.55f * std::pow(toSun, 24.0f) + 0.25f * std::pow(toSun, 3.0f));
        colour = AddClouds(colour, direction, sun);
        return Mix(colour, Colour(HAZE), Ramp(0.12f, 0, height));
    });
}

cPainting PaintSun(const T_TRACK_PLAN&)
{
    return cPainting(128, 128).Paint([](const T_SPOT& spot)
    {
        const float away = std::hypot(spot.u - 0.5f, spot.v - 0.5f) * 2;
        T_FCOLOUR   colour = Colour(0xFFFDF2);
        colour.a = std::min(1.0f, Ramp(0.26f, 0.16f, away) + 0.5f * std::pow(std::max(1 - away, 0.0f), 2.5f));
        return colour;
    });
}
