/*
 * Paints the stickers and the grey grains, each as a picture with a name. A sticker's shapes are
 * functions that tell how far a point lies outside, negative within, from which Fill makes cover
 * with a soft edge. A cSticker starts clear and lays fills and texts over each other in the order
 * of the calls, so large shapes come first. A grain is a function of brightness over 0 to 1, which
 * PaintGrain turns into a picture.
 */
#include "stickers.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace
{
constexpr uint32_t WHITE = 0xFFFFFF, BLACK = 0x121316;
constexpr uint32_t HEIGHT = 256;            // pixels
// Half the width of a soft edge, in the shapes' scale. There 256 pixels span 2, so this is three
// quarters of a pixel and the whole edge 1.5 pixels.
constexpr float    EDGE = 1.5f / HEIGHT;
constexpr float    PI = std::numbers::pi_v<float>;

// --- Shapes, as how far a point lies outside. y runs from -1 at a picture's top to 1, and x at the same scale from its middle.

struct T_CORNER { float x, y; };
using T_SHAPE = std::function<float(float x, float y)>;

T_SHAPE Disc(float radius, float middle = 0)
{
    return [=](float x, float y) { return std::hypot(x - middle, y) - radius; };
}

T_SHAPE Plate(float half, float halfHeight, float corner)
{
    return [=](float x, float y)
    {
        // Measures from a smaller box and takes the corner's radius off, which rounds the corners.
        // Deep inside the result stays at -corner, so the corner must be at least EDGE for Fill to
        // cover fully. With corner equal to halfHeight the ends become half circles.
        return std::hypot(std::max(std::fabs(x) - half + corner, 0.0f), std::max(std::fabs(y) - halfHeight + corner, 0.0f)) - corner;
    };
}

T_SHAPE Polygon(const std::vector<T_CORNER>& corners)
{
    return [corners](float x, float y)
    {
        // Distances beyond 1 don't matter, as Fill looks only at those around EDGE. The list must
        // not be empty, and neighbouring corners must differ, or the share below would divide by
        // 0.
        float    nearest  = 1;
        bool     isInside = false;
        T_CORNER a        = corners.back();
        for (const T_CORNER& b : corners)
        {
            const float dx = b.x - a.x, dy = b.y - a.y;
            // Where on the edge the nearest point lies, 0 at a and 1 at b; the clamp keeps it from
            // leaving the edge.
            const float share = std::clamp(((x - a.x) * dx + (y - a.y) * dy) / (dx * dx + dy * dy), 0.0f, 1.0f);
            nearest = std::min(nearest, std::hypot(x - a.x - share * dx, y - a.y - share * dy));
            // Flips for each edge that a ray to the right crosses; an odd number means inside, for
            // hollow outlines like the star's too. Level edges fail the first test, so dy is never
            // 0 in the division.
            isInside ^= (a.y > y) != (b.y > y) && x < a.x + (y - a.y) * dx / dy;
            a = b;
        }
        return isInside ? -nearest : nearest;
    };
}

T_SHAPE Star(float radius)
{
    std::vector<T_CORNER> corners;
    for (int i = 0; i < 10; ++i)
    {
        // Tips and notches alternate every 36 degrees, the first tip upwards. The star reaches up
        // by its radius but down only by 0.81 of it, so a shift of 0.1 centres it: from -0.9 to
        // 0.91 radii.
        const float reach = i % 2 ? radius * 0.4f : radius, angle = static_cast<float>(i) * PI / 5;
        corners.push_back({reach * std::sin(angle), radius * 0.1f - reach * std::cos(angle)});
    }
    return Polygon(corners);
}

// Tongues that leave a round root on the left and wave out to the right.
T_SHAPE Flames(float reach)
{
    return [reach](float x, float y)
    {
        constexpr float ROOT = -1.35f;
        constexpr struct { float y, length, phase; } TONGUES[] = {{-0.6f, 2.3f, 0.4f}, {-0.2f, 3.2f, 0},
                                                                  {0.22f, 2.8f, 0.7f}, {0.6f, 2.0f, 0.2f}};
        // A smaller reach gives shorter and thinner tongues from the same root, so that the layers
        // of a sticker nest: at 0.55 this is 0.09, and the half width falls from 0.26 to 0.17.
        const float thinner = (1 - reach) * 0.2f;
        float       outside = std::hypot(x - ROOT, y) - 0.5f * reach;
        for (const auto& tongue : TONGUES)
        {
            const float along = std::clamp((x - ROOT) / (tongue.length * reach), 0.0f, 1.0f), run = std::max(x - ROOT, 0.0f);
            // The tongues start close together, at 0.4 of their height, and have spread fully at
            // 1.2 from the root; the wave grows from nothing there.
            const float middle = tongue.y * (0.4f + 0.6f * Ramp(0, 1.2f, run)) +
                                 0.11f * Ramp(0, 1, run) * std::sin(3.6f * run + tongue.phase);
            // Is 0 beside the tongue and grows past its tip. The width falls with the square of
            // the way: halfway it is still 0.75 of the full one, at the tip 0.
            const float beyond = x - ROOT - along * tongue.length * reach;
            outside = std::min(outside, std::hypot(beyond, y - middle) - (0.26f - thinner) * (1 - along * along));
        }
        return outside;
    };
}

T_SHAPE ChequeredBand()
{
    return [](float x, float y)
    {
        constexpr float SQUARE = 0.42f;
        const float     leaning = x + 0.25f * y, waved = y + 0.1f * std::sin(2.4f * x);
        const float     across = std::sin(leaning * PI / SQUARE), down = std::sin(waved * PI / SQUARE);
        // The sines change sign at every border, so their product is negative in each second
        // square, which is filled. SQUARE / PI gives the sine a slope of 1 at a border, as a
        // distance needs. The limits below stay just under 4 and 2 squares, or slivers of the next
        // ones would show.
        const float     squares = std::copysign(std::min(std::fabs(across), std::fabs(down)), across * down) * SQUARE / PI;
        return std::max({squares, std::fabs(leaning) - 3.98f * SQUARE, std::fabs(waved) - 1.98f * SQUARE});
    };
}

T_SHAPE Chevrons()
{
    return [](float x, float y)
    {
        const float along = x + 0.7f * std::fabs(y) - 0.3f;
        // Bars 0.66 wide repeat every 1.1, and the limit of 1.6 leaves three, around -1.1, 0 and
        // 1.1. The slant makes the first term grow 1.22 times too fast, which 0.8 roughly undoes.
        return std::max({(std::fabs(std::remainder(along, 1.1f)) - 0.33f) * 0.8f, std::fabs(along) - 1.6f, std::fabs(y) - 0.85f});
    };
}

// --- A sticker, layer by layer

class cSticker
{
public:
    // What is clear has the colour of the rim: smaller levels mix it in.
    cSticker(std::string name, uint32_t heights, uint32_t rim = WHITE) : m_made{std::move(name), cPainting(heights * HEIGHT, HEIGHT, rim)}
    {
        m_made.painting.Paint([](const T_SPOT& spot) { return T_FCOLOUR{spot.below.r, spot.below.g, spot.below.b, 0}; });
    }

    cSticker& Fill(const T_SHAPE& shape, uint32_t colour = WHITE)
    {
        // The width in heights, so that x and y share one scale. With 4 heights x runs from -4 to
        // 4, and a plate of half width 3.85 leaves 0.15 free at each end.
        const float wide = static_cast<float>(m_made.painting.Width() / HEIGHT);
        m_made.painting.Paint([&](const T_SPOT& spot)
        {
            return Mix(spot.below, Colour(colour), Ramp(EDGE, -EDGE, shape((2 * spot.u - 1) * wide, 2 * spot.v - 1)));
        });
        return *this;
    }

    cSticker& Write(const std::string& text, const T_LETTERING& lettering)
    {
        m_made.painting.Write(text, lettering);
        return *this;
    }

    // Copies the picture out, so the temporary of a chain of calls may end afterwards.
    operator T_NAMED_PAINTING() const { return m_made; }

private:
    T_NAMED_PAINTING m_made;
};

cPainting PaintGrain(float (*light)(float u, float v))
{
    cPainting painting(512, 512);
    painting.Paint([light](const T_SPOT& spot) { return Shade(Colour(WHITE), light(spot.u, spot.v)); });
    return painting;
}

// Threads over and under each other, in steps.
float Carbon(float u, float v)
{
    constexpr float THREADS = 48;
    const float     x = u * THREADS, y = v * THREADS;
    // Each thread lies over two others and then under two, one step further in every row. THREADS
    // is a multiple of 4, so that the weave goes on unbroken where the picture repeats.
    const bool      runsAcross = (static_cast<int>(x) + static_cast<int>(y)) % 4 < 2;
    return (runsAcross ? 0.55f : 0.2f) + 0.45f * std::fabs(std::sin(PI * (runsAcross ? y : x)));
}

float Brushed(float u, float v)
{
    // Far more cells down than across draw the clouds out into fine level streaks.
    return 0.4f + 0.6f * Ramp(0.2f, 0.75f, Clouds(u, v, {3, 128}, 3, 5));
}

float Camouflage(float u, float v)
{
    // The narrow ramp cuts the clouds into patches with a sharp edge. Two seeds give three levels:
    // 1, 0.55 and, over both, 0.1.
    const auto patches = [u, v](uint32_t seed) { return Ramp(0.545f, 0.555f, Clouds(u, v, {4, 6}, 3, seed)); };
    return std::lerp(std::lerp(1.0f, 0.55f, patches(11)), 0.1f, patches(23));
}
}

std::vector<T_NAMED_PAINTING> PaintStickers()
{
    constexpr uint32_t BLUE = 0x123C8C, YELLOW = 0xFFC61A, RED = 0xD4200F;
    // In "Borealis" the blue disc spans -3.25 to -2.25 and covers the yellow one, from -3.55 to
    // -2.35, except for a crescent on its left.
    std::vector<T_NAMED_PAINTING> stickers = {
        cSticker("Board", 1).Fill(Plate(0.92f, 0.8f, 0.16f)),
        cSticker("Bolt", 1).Fill(Polygon({{0.1f, -0.92f}, {0.55f, -0.92f}, {0.14f, -0.22f}, {0.55f, -0.22f}, {-0.42f, 0.94f},
                                          {-0.08f, 0.12f}, {-0.5f, 0.12f}})),
        cSticker("Borealis", 4).Fill(Plate(3.85f, 0.88f, 0.88f)).Fill(Plate(3.75f, 0.78f, 0.78f), BLUE).Fill(Disc(0.6f, -2.95f), YELLOW)
            .Fill(Disc(0.5f, -2.75f), BLUE).Write("BOREALIS OIL", {.x = 0.565f, .height = 0.3f, .stretch = 0.85f, .slant = 0.2f}),
        cSticker("Chequers", 2).Fill(ChequeredBand()),
        cSticker("Chevrons", 2).Fill(Chevrons()),
        cSticker("Disc", 1).Fill(Disc(0.92f)),
        cSticker("Flames", 2, RED).Fill(Flames(1), RED).Fill(Flames(0.8f), 0xFF7A10).Fill(Flames(0.55f), YELLOW),
        cSticker("Halvorn", 4).Write("HALVORN", {.height = 0.5f, .slant = 0.25f}),
        cSticker("Kestrel", 2, BLACK).Fill(Plate(1.92f, 0.88f, 0.2f), BLACK).Fill(Plate(1.82f, 0.78f, 0.12f), YELLOW)
            .Write("KESTREL", {.y = 0.39f, .height = 0.27f, .colour = BLACK, .stretch = 0.9f, .slant = 0.2f})
            .Write("T Y R E S", {.y = 0.71f, .height = 0.15f, .colour = RED, .slant = 0.2f}),
        cSticker("Line", 4).Fill(Polygon({{-3.7f, -0.25f}, {3.9f, -0.25f}, {3.7f, 0.25f}, {-3.9f, 0.25f}})),
        cSticker("Star", 1).Fill(Star(0.96f)),
    };
    for (int digit = 0; digit < 10; ++digit)
        stickers.push_back(cSticker("Number " + std::to_string(digit), 1).Write(std::to_string(digit), {.height = 0.82f, .slant = 0.12f}));
    return stickers;
}

std::vector<T_NAMED_PAINTING> PaintGrains()
{
    return {{"Brushed", PaintGrain(Brushed)}, {"Camouflage", PaintGrain(Camouflage)}, {"Carbon", PaintGrain(Carbon)}};
}
