/*
 * Draws pictures from shapes that are functions: given a spot, a shape returns its distance to the
 * edge, negative inside and positive outside. The builders return such functions, and others
 * combine or move them by wrapping the functions they are given. Captured values are copies, so a
 * shape doesn't depend on the variables it was made from. Shapes are measured in picture units,
 * whatever the number of pixels; Fill samples them per pixel, turns distance into coverage and
 * blends the colour in.
 */
#include "canvas.h"

#include <algorithm>
#include <cmath>
#include <numbers>

// --- Shapes

static float DistanceToLine(T_SPOT p, T_SPOT a, T_SPOT b)
{
    const float dx     = b.x - a.x;
    const float dy     = b.y - a.y;
    const float length = dx * dx + dy * dy;
    // The clamp keeps the nearest point between the ends: from (0,0) to (10,0), the spot (13,4) is
    // measured from (10,0) and gives 5. A line without length counts as the point a, which avoids
    // dividing by 0.
    const float along  = length > 0 ? std::clamp(((p.x - a.x) * dx + (p.y - a.y) * dy) / length, 0.0f, 1.0f) : 0.0f;
    return std::hypot(p.x - a.x - along * dx, p.y - a.y - along * dy);
}

T_SHAPE Disc(float x, float y, float radius)
{
    return [=](T_SPOT p) { return std::hypot(p.x - x, p.y - y) - radius; };
}

T_SHAPE Box(float x0, float y0, float x1, float y1, float radius)
{
    return [=](T_SPOT p) {
        // Measures from a box that is smaller by the radius on each side; taking the radius off at
        // the end rounds the corners. For a box from 0 to 10 with radius 2, the spot (12,5) gives
        // dx = 4 and dy = -3, hence 4 - 2 = 2.
        const float dx = std::fabs(p.x - (x0 + x1) / 2) - (x1 - x0) / 2 + radius;
        const float dy = std::fabs(p.y - (y0 + y1) / 2) - (y1 - y0) / 2 + radius;
        return std::hypot(std::max(dx, 0.0f), std::max(dy, 0.0f)) + std::min(std::max(dx, dy), 0.0f) - radius;
    };
}

T_SHAPE Polygon(std::vector<T_SPOT> corners)
{
    return [corners = std::move(corners)](T_SPOT p) {
        float distance = PICTURE_UNITS * 2;
        bool  inside   = false;
        // j trails i and starts at the last corner, which closes the outline.
        for (size_t i = 0, j = corners.size() - 1; i < corners.size(); j = i++)
        {
            const T_SPOT a = corners[i];
            const T_SPOT b = corners[j];
            distance       = std::min(distance, DistanceToLine(p, a, b));
            // Counts the edges that a ray to the right crosses; an odd number means inside. The
            // first condition also rules out level edges, for which the division would be by 0.
            if ((a.y > p.y) != (b.y > p.y) && p.x < (b.x - a.x) * (p.y - a.y) / (b.y - a.y) + a.x)
                inside = !inside;
        }
        return inside ? -distance : distance;
    };
}

// Distance to the nearest segment less half the width, which makes ends and joints round. Fewer
// than two points have no segment, and the distance stays at its large start.
T_SHAPE Stroke(std::vector<T_SPOT> points, float width)
{
    return [points = std::move(points), width](T_SPOT p) {
        float distance = PICTURE_UNITS * 2;
        for (size_t i = 1; i < points.size(); ++i)
            distance = std::min(distance, DistanceToLine(p, points[i - 1], points[i]));
        return distance - width / 2;
    };
}

// The radius runs to the middle of the band: radius 10 and width 4 cover 8 to 12.
T_SHAPE Ring(float x, float y, float radius, float width)
{
    return [=](T_SPOT p) { return std::fabs(std::hypot(p.x - x, p.y - y) - radius) - width / 2; };
}

T_SHAPE Join(std::initializer_list<T_SHAPE> shapes)
{
    return [all = std::vector<T_SHAPE>(shapes)](T_SPOT p) {
        float distance = PICTURE_UNITS * 2;
        for (const T_SHAPE& shape : all)
            distance = std::min(distance, shape(p));
        return distance;
    };
}

T_SHAPE Cut(T_SHAPE shape, T_SHAPE hole)
{
    // Negating the hole swaps its inside and outside, so the maximum is negative just where the
    // spot is in the shape and out of the hole.
    return [=](T_SPOT p) { return std::max(shape(p), -hole(p)); };
}

T_SHAPE Common(T_SHAPE a, T_SHAPE b)
{
    return [=](T_SPOT p) { return std::max(a(p), b(p)); };
}

T_SHAPE Moved(T_SHAPE shape, float x, float y)
{
    return [=](T_SPOT p) { return shape({p.x - x, p.y - y}); };
}

T_SHAPE Turned(T_SHAPE shape, float degrees)
{
    constexpr float MIDDLE = PICTURE_UNITS / 2;
    const float     angle  = degrees * std::numbers::pi_v<float> / 180;
    // Turns the spot back instead of the shape forward, about the middle of the picture. As y
    // grows downward, positive degrees turn the shape clockwise.
    return [=, c = std::cos(angle), s = std::sin(angle)](T_SPOT p) {
        const float x = p.x - MIDDLE;
        const float y = p.y - MIDDLE;
        return shape({MIDDLE + x * c + y * s, MIDDLE - x * s + y * c});
    };
}

// --- Pixels

static uint32_t Channel(uint32_t colour, int shift)
{
    return colour >> shift & 0xFF;
}

static uint32_t Mix(uint32_t a, uint32_t b, float share)
{
    uint32_t mixed = 0;
    // Mixes alpha like the colours. The difference is taken in float, because an unsigned one
    // would wrap where b is the smaller.
    for (const int shift : {0, 8, 16, 24})
        mixed |= static_cast<uint32_t>(std::lround(Channel(a, shift) + (float(Channel(b, shift)) - float(Channel(a, shift))) * share)) << shift;
    return mixed;
}

// The colour over what is there; neither is multiplied by its alpha.
static uint32_t Over(uint32_t below, uint32_t colour, float coverage)
{
    const float alpha      = Channel(colour, 24) / 255.0f * coverage;
    const float belowAlpha = Channel(below, 24) / 255.0f * (1 - alpha);
    // Dividing by this sum below keeps the colour at full strength on an empty pixel: half
    // coverage there gives alpha 128 and the colour unchanged.
    const float sum        = alpha + belowAlpha;
    if (sum <= 0)
        return 0;
    uint32_t result = static_cast<uint32_t>(std::lround(sum * 255)) << 24;
    for (const int shift : {0, 8, 16})
        result |= static_cast<uint32_t>(std::lround((Channel(colour, shift) * alpha + Channel(below, shift) * belowAlpha) / sum)) << shift;
    return result;
}

void cCanvas::Fill(const T_SHAPE& shape, uint32_t top, uint32_t bottom)
{
    const float unit = PICTURE_UNITS / float(m_size);       // of one pixel
    for (uint32_t y = 0; y < m_size; ++y)
        for (uint32_t x = 0; x < m_size; ++x)
        {
            const T_SPOT middle   = {(float(x) + 0.5f) * unit, (float(y) + 0.5f) * unit};
            // The distance in pixels becomes a soft edge one pixel wide: 0.5 on the edge itself, 1
            // from half a pixel inside, 0 from half a pixel outside. The gradient runs over the
            // height of the picture, not of the shape.
            const float  coverage = std::clamp(0.5f - shape(middle) / unit, 0.0f, 1.0f);
            if (coverage > 0)
                m_pixels[y * m_size + x] = Over(m_pixels[y * m_size + x], Mix(top, bottom, middle.y / PICTURE_UNITS), coverage);
        }
}

void cCanvas::Fill(const T_SHAPE& shape, uint32_t colour)
{
    Fill(shape, colour, colour);
}

void cCanvas::Draw(const T_SHAPE& shape, uint32_t top, uint32_t bottom, uint32_t outline)
{
    // Taking 1 off the distance grows the shape by one unit. The grown shape goes first, so that
    // the filling covers all but its rim.
    Fill([&](T_SPOT p) { return shape(p) - 1; }, outline);
    Fill(shape, top, bottom);
}
