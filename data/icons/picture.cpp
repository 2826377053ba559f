/*
 * Turns shapes measured in units into square images of 0xAARRGGBB pixels. The path functions make
 * lists of points, and the chained cPicture methods store them as shapes without drawing. Draw
 * then lays rims and shapes on a finer grid, averages that to pixels and gives clear pixels a
 * colour. Mixing goes through T_SUM, which weighs colours by alpha. Drawing leaves the picture
 * unchanged, so one picture can be drawn at several sizes.
 */
#include "picture.h"

#include <algorithm>
#include <cmath>

namespace
{
// 6 * 6 = 36 samples make a pixel, so the cost grows with the square of this number.
constexpr uint32_t SAMPLES = 6;             // a pixel's side
constexpr float    CIRCLE_STEP = 7.5f;      // degrees

float ToRadians(float degrees)
{
    return degrees * float(M_PI) / 180;
}

float DistanceToLine(T_POINT p, T_POINT a, T_POINT b)
{
    // This is the squared length, which saves a root. Clamping holds the nearest point between a
    // and b, which gives lines their round ends; if a equals b, the distance is that to a.
    const float dx = b.x - a.x, dy = b.y - a.y, length = dx * dx + dy * dy;
    const float along = length > 0 ? std::clamp(((p.x - a.x) * dx + (p.y - a.y) * dy) / length, 0.0f, 1.0f) : 0;
    return std::hypot(a.x + dx * along - p.x, a.y + dy * along - p.y);
}

// Whether a line from the point to the right crosses the edge.
bool Crosses(T_POINT p, T_POINT a, T_POINT b)
{
    // Comparing with > on both ends counts a corner shared by two edges once. It also rejects
    // level edges before the division by b.y - a.y.
    return (a.y > p.y) != (b.y > p.y) && p.x < a.x + (p.y - a.y) / (b.y - a.y) * (b.x - a.x);
}

// Colours weighted by their alpha, so that clear pixels don't darken their neighbours.
struct T_SUM
{
    float r, g, b, a;

    void Add(uint32_t colour, float weight)
    {
        const float alpha = float(colour >> 24) * weight;
        r += float(colour >> 16 & 0xFF) * alpha;
        g += float(colour >> 8 & 0xFF) * alpha;
        b += float(colour & 0xFF) * alpha;
        a += alpha;
    }

    uint32_t Colour(uint32_t alpha) const
    {
        // The lambda divides by the alpha sum, so it may run only when that is above 0; a sum of
        // clear colours gives 0.
        const auto byte = [this](float sum) { return uint32_t(std::lround(sum / a)); };
        return a > 0 ? alpha << 24 | byte(r) << 16 | byte(g) << 8 | byte(b) : 0;
    }
};

// Filled shapes catch the light from above: a share of 0 is their top, of 1 their bottom.
uint32_t Shaded(uint32_t colour, float share)
{
    // The cap keeps a bright channel out of its neighbour's bits: 240 * 1.09 = 261 becomes 255.
    // Alpha is passed on as it is.
    constexpr float TOP = 1.09f, BOTTOM = 0.91f;
    const float     light = TOP + (BOTTOM - TOP) * share;
    uint32_t        shaded = colour & 0xFF000000;
    for (uint32_t shift = 0; shift < 24; shift += 8)
        shaded |= uint32_t(std::min(float(colour >> shift & 0xFF) * light, 255.0f)) << shift;
    return shaded;
}

uint32_t Over(uint32_t below, uint32_t above)
{
    // What still shows of the lower colour: under an alpha of 128, an opaque one keeps 127, and
    // both add up to 255. A clear lower colour gives left == 0 and returns early, which also
    // avoids dividing by its alpha.
    const uint32_t alpha = above >> 24, left = (below >> 24) * (255 - alpha) / 255;
    if (alpha == 255 || left == 0)
        return above;
    T_SUM sum = {};
    sum.Add(above, 1);
    sum.Add(below, float(left) / float(below >> 24));
    return sum.Colour(alpha + left);
}

// Filters mix the colours of clear pixels in: each takes that of its neighbours.
void SpreadColours(std::vector<uint32_t>* pixels, int size)
{
    // A value of 0 marks a pixel without colour. Reading from the copy moves colours one pixel per
    // step, so size steps are enough to cross the picture.
    for (int step = 0; step < size; ++step)
    {
        const std::vector<uint32_t> before = *pixels;
        for (int i = 0; i < size * size; ++i)
        {
            if (before[size_t(i)])
                continue;
            T_SUM sum = {};
            for (int neighbour = 0; neighbour < 9; ++neighbour)
            {
                const int x = i % size + neighbour % 3 - 1, y = i / size + neighbour / 3 - 1;
                // Neighbours coloured in an earlier step have alpha 0 and would weigh nothing,
                // hence the full alpha for the sum. The result gets alpha 0 and stays invisible.
                if (x >= 0 && y >= 0 && x < size && y < size && before[size_t(y * size + x)])
                    sum.Add(before[size_t(y * size + x)] | 0xFF000000, 1);
            }
            (*pixels)[size_t(i)] = sum.Colour(0);
        }
    }
}
}

// --- Paths

T_PATH Arc(float x, float y, float radius, float from, float to)
{
    // A quarter circle takes 90 / 7.5 = 12 steps and so 13 points, both ends included. At least
    // one step avoids a division by zero when the angles are equal.
    const int steps = std::max(int(std::fabs(to - from) / CIRCLE_STEP), 1);
    T_PATH    path;
    for (int i = 0; i <= steps; ++i)
    {
        const float angle = ToRadians(from + (to - from) * float(i) / float(steps));
        path.push_back({x + radius * std::cos(angle), y + radius * std::sin(angle)});
    }
    return path;
}

T_PATH Circle(float x, float y, float radius)
{
    return Arc(x, y, radius, 0, 360);
}

T_PATH Box(float x, float y, float w, float h, float corner)
{
    if (corner <= 0)
        return {{x, y}, {x + w, y}, {x + w, y + h}, {x, y + h}};
    T_PATH        path;
    // In the order of Arc's angles: lower right, lower left, upper left, upper right. The straight
    // sides come from joining one arc's end to the next one's start, so a corner may be at most
    // half the shorter side.
    const T_POINT centres[] = {{x + w - corner, y + h - corner}, {x + corner, y + h - corner}, {x + corner, y + corner},
                               {x + w - corner, y + corner}};
    for (int i = 0; i < 4; ++i)
    {
        const T_PATH round = Arc(centres[i].x, centres[i].y, corner, 90.0f * float(i), 90.0f * float(i + 1));
        path.insert(path.end(), round.begin(), round.end());
    }
    return path;
}

T_PATH Turned(T_PATH path, float degrees, T_POINT centre)
{
    // As y grows downwards, this turns clockwise: (20, 16) by 90 degrees around (16, 16) becomes
    // (16, 20).
    const float s = std::sin(ToRadians(degrees)), c = std::cos(ToRadians(degrees));
    for (T_POINT& point : path)
    {
        const float x = point.x - centre.x, y = point.y - centre.y;
        point = {centre.x + x * c - y * s, centre.y + x * s + y * c};
    }
    return path;
}

// --- Shapes

cPicture& cPicture::Fill(const T_PATH& path, uint32_t colour)
{
    return Fill(std::vector<T_PATH>(1, path), colour);
}

cPicture& cPicture::Fill(const std::vector<T_PATH>& paths, uint32_t colour)
{
    // A width of 0 marks the shape as filled; DrawShape decides by it.
    m_shapes.push_back({paths, 0, colour});
    return *this;
}

cPicture& cPicture::Line(const T_PATH& path, float width, uint32_t colour)
{
    m_shapes.push_back({{path}, width, colour});
    return *this;
}

cPicture& cPicture::Ring(T_PATH path, float width, uint32_t colour)
{
    // Lines aren't closed by DrawShape, so the first point is repeated at the end. The path must
    // not be empty.
    path.push_back(path.front());
    return Line(path, width, colour);
}

cPicture& cPicture::Rim(float pixels, uint32_t colour)
{
    m_rimPixels = pixels;
    m_rimColour = colour;
    return *this;
}

cPicture& cPicture::Add(const cPicture& other, float scale, float x, float y)
{
    // Works on copies, so the other picture stays as it is; its rim isn't taken over. It must not
    // be this same picture, since the loop would walk a vector that grows.
    for (T_SHAPE shape : other.m_shapes)
    {
        for (T_PATH& path : shape.paths)
        {
            for (T_POINT& point : path)
                point = {x + point.x * scale, y + point.y * scale};
        }
        shape.lineWidth *= scale;
        m_shapes.push_back(shape);
    }
    return *this;
}

// --- Drawing

// The picture at a multiple of its size.
struct cPicture::T_SAMPLES
{
    int                   side;
    float                 unitsPerSample;
    std::vector<uint32_t> colours;
};

void cPicture::DrawShape(const T_SHAPE& shape, float grown, uint32_t colour, T_SAMPLES* samples) const
{
    const float reach = shape.lineWidth / 2 + grown;
    T_POINT     low = {PICTURE_UNITS, PICTURE_UNITS}, high = {0, 0};
    for (const T_PATH& path : shape.paths)
    {
        for (const T_POINT& point : path)
        {
            low = {std::min(low.x, point.x - reach), std::min(low.y, point.y - reach)};
            high = {std::max(high.x, point.x + reach), std::max(high.y, point.y + reach)};
        }
    }
    const auto isCovered = [&](T_POINT p)
    {
        bool inside = false;
        for (const T_PATH& path : shape.paths)
        {
            // A line has no edge from its last point back to the first; a filled path has, through
            // the modulo below.
            const size_t edges = shape.lineWidth > 0 ? path.size() - 1 : path.size();
            for (size_t i = 0; i < edges; ++i)
            {
                const T_POINT a = path[i], b = path[(i + 1) % path.size()];
                if (reach > 0 && DistanceToLine(p, a, b) <= reach)
                    return true;
                // Crossings are counted over all paths together: two to the right of a point mean
                // outside, which makes an inner path a hole.
                inside ^= shape.lineWidth == 0 && Crosses(p, a, b);
            }
        }
        return inside;
    };

    const float unit = samples->unitsPerSample;
    const int   left = std::max(int(low.x / unit), 0), right = std::min(int(high.x / unit) + 1, samples->side);
    const int   top = std::max(int(low.y / unit), 0), bottom = std::min(int(high.y / unit) + 1, samples->side);
    // Rims and lines stay flat, and so does everything in a picture without a rim.
    const bool  isShaded = grown == 0 && shape.lineWidth == 0 && m_rimPixels > 0;
    for (int y = top; y < bottom; ++y)
    {
        const uint32_t rowColour = isShaded ? Shaded(colour, (float(y) * unit - low.y) / (high.y - low.y)) : colour;
        for (int x = left; x < right; ++x)
        {
            uint32_t& sample = samples->colours[size_t(y * samples->side + x)];
            if (isCovered({(float(x) + 0.5f) * unit, (float(y) + 0.5f) * unit}))
                sample = Over(sample, rowColour);
        }
    }
}

std::vector<uint32_t> cPicture::Draw(uint32_t size) const
{
    const int side = int(size * SAMPLES);
    T_SAMPLES samples = {side, PICTURE_UNITS / float(side), std::vector<uint32_t>(size_t(side * side))};
    for (const T_SHAPE& shape : m_shapes)
    {
        // All rims go down before any shape, so shapes that touch share one outline. The width is
        // turned from pixels into units: one pixel at size 16 is two units.
        if (m_rimPixels > 0)
            DrawShape(shape, m_rimPixels * PICTURE_UNITS / float(size), m_rimColour, &samples);
    }
    for (const T_SHAPE& shape : m_shapes)
        DrawShape(shape, 0, shape.colour, &samples);

    std::vector<uint32_t> pixels(size_t{size} * size);
    for (uint32_t i = 0; i < size * size; ++i)
    {
        T_SUM sum = {};
        for (uint32_t sample = 0; sample < SAMPLES * SAMPLES; ++sample)
        {
            const uint32_t x = i % size * SAMPLES + sample % SAMPLES, y = i / size * SAMPLES + sample / SAMPLES;
            sum.Add(samples.colours[size_t{y} * size_t(side) + x], 1);
        }
        // The mean alpha is the coverage: 9 opaque samples of 36 give 255 / 4, rounded to 64.
        pixels[i] = sum.Colour(uint32_t(std::lround(sum.a / (SAMPLES * SAMPLES))));
    }
    SpreadColours(&pixels, int(size));
    return pixels;
}
