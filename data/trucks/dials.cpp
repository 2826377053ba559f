/*
 * Paints the faces of round instruments and makes the needles that turn over them. Face and needle
 * share one scale: 0 lies SWEEP degrees to the left of the top, the last mark as far to the right,
 * and values between are spread evenly. A change to SWEEP therefore moves marks, numbers and
 * needle together.
 */
#include "dials.h"

#include <cmath>
#include <numbers>

#include "shapes.h"

constexpr float DEGREE = std::numbers::pi_v<float> / 180;
constexpr int   SWEEP = 125;            // degrees of the needle to both sides of the top

cPainting PaintDial(const T_DIAL& dial, const T_FCOLOUR& ground)
{
    constexpr uint32_t white = 0xF4F4F4, red = 0xFF3A20;
    constexpr float    soft = 0.006f;
    // The rev counter spreads 26 units over 250 degrees, about 9.6 degrees each, so 13 is at the
    // top.
    const float        radiansPerUnit = 2 * SWEEP * DEGREE / static_cast<float>(dial.highest), step = static_cast<float>(dial.markEvery);
    cPainting          face(512, 512);
    face.Paint([&](const T_SPOT& spot)
    {
        const float x = spot.u * 2 - 1, y = 1 - spot.v * 2, distance = std::hypot(x, y);
        // atan2 gets x first, which measures the angle clockwise from the top instead of
        // anticlockwise from the right.
        const float value = (std::atan2(x, y) + SWEEP * DEGREE) / radiansPerUnit, nearest = std::round(value / step) * step;
        // An angle times the distance is a length, so a mark is as wide at its inner end as at its
        // outer one.
        const float fromMark = std::fabs(value - nearest) * radiansPerUnit * distance;
        const float onScale = Band(0, static_cast<float>(dial.highest), 0.1f * step, value);
        const bool  isNumbered = static_cast<int>(nearest) % dial.numberEvery == 0;
        // Red begins a tenth of a step early, to colour the whole width of the first red mark.
        // With redFrom equal to highest, as on the speedometer, nothing is red.
        const T_FCOLOUR ink = Colour(value > static_cast<float>(dial.redFrom) - 0.1f * step && dial.redFrom < dial.highest ? red : white);

        T_FCOLOUR colour = Mix(ground, ink, onScale * Band(0.935f, 0.955f, soft, distance));
        colour = Mix(colour, ink, onScale * Band(isNumbered ? 0.83f : 0.885f, 0.94f, soft, distance) *
                                  Ramp(isNumbered ? 0.017f : 0.011f, 0.005f, fromMark));
        colour.a *= Ramp(1.0f, 0.988f, distance);
        return colour;
    });
    for (int value = 0; value <= dial.highest; value += dial.numberEvery)
    {
        // The same angle as above, turned back into a place; v grows downwards, hence the minus
        // before the cosine.
        const float angle = static_cast<float>(value) * radiansPerUnit - SWEEP * DEGREE;
        face.Write(std::to_string(value),
                   {.x = 0.5f + 0.34f * std::sin(angle), .y = 0.5f - 0.345f * std::cos(angle), .height = 0.05f, .colour = 0xC8CDD4});
    }
    return face;
}

T_MODEL_MESH MakeNeedle(float from, float to, float halfWidth)
{
    return MakePlate({-halfWidth, 0, from}, {halfWidth, 0, from}, {halfWidth / 2, 0, to}, {-halfWidth / 2, 0, to});
}

std::string NeedleProperties(const T_DIAL& dial)
{
    const std::string sweep = std::to_string(SWEEP);
    // The angles run from plus to minus, against those of the face, because they are turns about
    // y.
    return std::string("[FOLLOW_VAL]\nFV_DATA=") + dial.source + "\nFV_TYPE=ROT\nFV_AXIS=Y\nFV_MAX_VAL=" +
           std::to_string(dial.sourceShare) +
           "\nFV_MIN_ANGLE=" + sweep + "\nFV_MAX_ANGLE=-" + sweep + "\n";
}
