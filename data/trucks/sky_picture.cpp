#include "sky_picture.h"

#include <cmath>

// A mirroring ball that stands on a track under an open sky, seen from the side.
cPainting PaintSkyBall()
{
    cPainting ball(256, 256);
    ball.Paint([](const T_SPOT& spot)
    {
        const float up = 1 - 2 * spot.v;
        const T_FCOLOUR sky = Mix(Colour(0xDCE6EE), Colour(0x5C8CC4), Ramp(0.0f, 0.8f, up));
        const T_FCOLOUR clouds = Mix(sky, Colour(0xFFFFFF), Ramp(0.5f, 0.75f, Clouds(spot.u, spot.v, {4, 6}, 5, 7)) * Ramp(0.05f, 0.3f, up));
        const T_FCOLOUR ground = Mix(Colour(0x4A4C48), Colour(0x24262A), Ramp(0.0f, -0.6f, up));
        return Mix(ground, clouds, Ramp(-0.03f, 0.03f, up + 0.02f * std::sin(spot.u * 25)));
    });
    return ball;
}
