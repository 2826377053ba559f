/*
 * Paints the wheel's picture and its blurred twin. PaintWheel asks PaintSide for the upper half
 * and PaintTread for the lower one, point by point. PaintSpinningWheel averages PaintSide round
 * circles, so a change to the side shows in both. The lettering is painted once into a flat strip,
 * which PaintSide then reads bent round the tyre.
 */
#include "wheel_picture.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

constexpr float PI = std::numbers::pi_v<float>;

// Angles count in turns.
static float NearestOf(int count, float turn)
{
    const float part = turn * static_cast<float>(count);
    return (part - std::round(part)) / static_cast<float>(count);
}

// The maker's name as it runs round the tyre.
class cTyreName
{
public:
    cTyreName()
    {
        cPainting strip(WIDTH, HEIGHT);
        for (const float middle : {0.25f, 0.75f})
            strip.Write("KESTREL", {.x = middle, .height = 0.62f, .stretch = 1.1f});
        m_pixels = strip.Pixels();
    }

    // Up from 0 at the rim's side to 1.
    float InkAt(float turn, float up) const
    {
        if (up <= 0 || up >= 1)
            return 0;
        // Taking off the floor makes negative turns usable, as atan2 gives them. The remainder
        // catches a fraction that rounds up to 1 and would fall behind the row's end.
        const auto x = static_cast<uint32_t>((turn - std::floor(turn)) * WIDTH) % WIDTH, y = static_cast<uint32_t>((1 - up) * HEIGHT);
        return static_cast<float>(m_pixels[y * WIDTH + x] & 0xFF) / 255;
    }

private:
    static constexpr uint32_t WIDTH = 2048, HEIGHT = 128;
    std::vector<uint32_t>     m_pixels;
};

static T_FCOLOUR PaintSide(const cTyreName& name, float x, float y)
{
    // Both x and y run from -1 to 1, and y grows down the picture. The radius is in metres, with
    // the same 0.48 as the mesh, so the limits below can be compared with the rim's profiles.
    const float radius = std::hypot(x, y) * 0.48f, turn = std::atan2(y, x) / (2 * PI);
    const float grain = 0.9f + 0.2f * Clouds(x * 0.5f + 0.5f, y * 0.5f + 0.5f, {16, 16}, 4, 5);
    if (radius > 0.29f)
    {
        T_FCOLOUR rubber = Shade(Colour(0x1B1B1D), grain);
        rubber = Shade(rubber, 1 - 0.35f * Band(0.318f, 0.321f, 0.002f, radius) - 0.3f * Band(0.436f, 0.44f, 0.002f, radius));
        // The lettering fills the ring from 0.335 to 0.42; outside it InkAt returns 0.
        return Mix(rubber, Colour(0xD8D8D4), 0.85f * name.InkAt(turn, (radius - 0.335f) / 0.085f));
    }
    T_FCOLOUR metal = Shade(Colour(0xD4D6DA), grain);
    if (radius > 0.175f && radius < 0.268f)
    {
        // Turns times the circumference give metres along the circle, which makes the holes round.
        // Ten of them are centred at radius 0.232.
        const float hole = std::hypot(NearestOf(10, turn) * 2 * PI * radius, radius - 0.232f);
        metal = Mix(metal, Colour(0x8E9296), Ramp(0.031f, 0.028f, hole));
        metal = Mix(metal, Colour(0x0C0C0E), Ramp(0.026f, 0.022f, hole));
    }
    // Half of the spacing of 0.1 turns puts each bolt between two holes.
    const float bolt = std::hypot(NearestOf(10, turn + 0.05f) * 2 * PI * radius, radius - 0.19f);
    metal = Mix(metal, Colour(0x5A5E64), Ramp(0.014f, 0.011f, bolt));
    return Mix(metal, Colour(0xE4E6EA), Ramp(0.008f, 0.004f, bolt));
}

static T_FCOLOUR PaintTread(float u, float v)
{
    const float     grain = 0.9f + 0.2f * Clouds(u, v, {24, 12}, 3, 9);
    const float     across = std::fabs(v - 0.5f) * 2;                       // 1 at the shoulder
    // Must be a whole number, or the slots would not meet where one quarter of the tread joins the
    // next.
    constexpr float blocks = 10;
    float groove = 0;
    for (const float place : {0.0f, 0.42f})
        groove = std::max(groove, Band(place - 0.035f, place + 0.035f, 0.015f, across));
    // Reaches 0.5 at the border between two blocks, where the slot is cut. The share of across
    // slants the slots, and the ramp below keeps them to the outer part.
    const float slot = std::fabs(std::fmod(u * blocks + across * 0.6f, 1.0f) - 0.5f);
    groove = std::max(groove, Ramp(0.45f, 0.47f, slot) * Ramp(0.46f, 0.5f, across));
    return Mix(Shade(Colour(0x222224), grain), Colour(0x060607), groove);
}

cPainting PaintWheel()
{
    cPainting wheel(512, 1024);
    const cTyreName name;
    wheel.Paint([&name](const T_SPOT& spot)
    {
        return spot.v < 0.5f ? PaintSide(name, spot.u * 2 - 1, spot.v * 4 - 1) : PaintTread(spot.u, spot.v * 2 - 1);
    });
    return wheel;
}

cPainting PaintSpinningWheel()
{
    constexpr int   RINGS = 64, STEPS = 128;
    const cTyreName name;
    std::vector<T_FCOLOUR> rings(RINGS, Colour(0));
    for (int ring = 0; ring < RINGS; ++ring)
    {
        const float radius = (static_cast<float>(ring) + 0.5f) / RINGS;
        for (int step = 0; step < STEPS; ++step)
        {
            const float     angle = 2 * PI * static_cast<float>(step) / STEPS;
            const T_FCOLOUR part = PaintSide(name, radius * std::cos(angle), radius * std::sin(angle));
            // A running mean: the first sample has weight 1 and replaces the black, the second
            // 1/2, the third 1/3, so in the end all 128 count the same.
            rings[ring] = Mix(rings[ring], part, 1.0f / static_cast<float>(step + 1));
        }
    }
    cPainting wheel(128, 256);
    wheel.Paint([&rings](const T_SPOT& spot)
    {
        // Corners and the whole lower half lie beyond radius 1 and take the outermost ring.
        return rings[std::min(static_cast<int>(std::hypot(spot.u * 2 - 1, spot.v * 4 - 1) * RINGS), RINGS - 1)];
    });
    return wheel;
}
