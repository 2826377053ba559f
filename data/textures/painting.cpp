/*
 * Keeps a picture as floating-point colours, lets painters and lettering change it, and converts
 * it to bytes at the end. Paint and Write return the painting, so steps can be chained, and each
 * works on what the ones before left. Values may leave 0 to 1 in between, since Pixels clamps
 * them. Colour, Mix, Shade, Ramp and Band are helpers for painters.
 */
#include "painting.h"

#include <algorithm>
#include <cmath>
#include <thread>

#include "letters.h"

// --- Colours and shapes

T_FCOLOUR Colour(uint32_t rgb)
{
    T_FCOLOUR colour;
    IntToFColour(rgb | 0xFF000000, &colour);
    return colour;
}

T_FCOLOUR Mix(const T_FCOLOUR& from, const T_FCOLOUR& to, float share)
{
    return {std::lerp(from.r, to.r, share), std::lerp(from.g, to.g, share), std::lerp(from.b, to.b, share), std::lerp(from.a, to.a, share)};
}

T_FCOLOUR Shade(const T_FCOLOUR& colour, float factor)
{
    // A factor above 1 brightens, and the alpha stays as it is.
    return {colour.r * factor, colour.g * factor, colour.b * factor, colour.a};
}

float Ramp(float from, float to, float value)
{
    // Works downhill as well: from 10 to 8, a value of 9 gives 0.5 and 8 gives 1. The two ends
    // must differ, as their distance divides.
    const float part = std::clamp((value - from) / (to - from), 0.0f, 1.0f);
    return part * part * (3 - 2 * part);
}

float Band(float from, float to, float soft, float value)
{
    // 1 from one end to the other, fading to 0 over soft on either side. For 0.4 to 0.6 with soft
    // 0.1, a value of 0.35 gives 0.5.
    return Ramp(from - soft, from, value) * Ramp(to + soft, to, value);
}

// --- The picture

cPainting::cPainting(uint32_t width, uint32_t height, uint32_t colour)
    : m_width(width), m_height(height), m_pixels(size_t{width} * height, Colour(colour))
{
}

cPainting& cPainting::Paint(const std::function<T_FCOLOUR(const T_SPOT& spot)>& painter)
{
    // The library may answer 0 when it doesn't know, which would leave no one to paint.
    const uint32_t threads = std::clamp(std::thread::hardware_concurrency(), 1u, 8u);
    const auto     paintRows = [&](uint32_t first)
    {
        // Threads take turns by rows: of four, the second paints rows 1, 5, 9. They share no pixel
        // and need no lock, but the painter runs in several threads at once and must not change
        // common data unguarded.
        for (uint32_t row = first; row < m_height; row += threads)
        {
            T_FCOLOUR*  pixel = &m_pixels[size_t{row} * m_width];
            // The half puts the spot in the middle of its pixel, so it is never exactly 0 or 1.
            const float v = (static_cast<float>(row) + 0.5f) / static_cast<float>(m_height);
            for (uint32_t column = 0; column < m_width; ++column, ++pixel)
                *pixel = painter({(static_cast<float>(column) + 0.5f) / static_cast<float>(m_width), v, *pixel});
        }
    };
    // A jthread joins when it is destroyed, so the rows are finished before the caller goes on.
    std::vector<std::jthread> workers;
    for (uint32_t i = 1; i < threads; ++i)
        workers.emplace_back(paintRows, i);
    paintRows(0);
    return *this;
}

static T_LETTERS FitLetters(const std::string& text, float height, const T_LETTERING& lettering, float room)
{
    const T_LETTERS letters = DrawLetters(text, height, lettering.stretch, lettering.slant);
    const float     width = static_cast<float>(letters.width);
    // Text that is too wide is drawn again, narrower but just as high: 300 pixels with room for
    // 200 get two thirds of the stretch.
    return width <= room ? letters : DrawLetters(text, height, lettering.stretch * room / width, lettering.slant);
}

cPainting& cPainting::Write(const std::string& text, const T_LETTERING& lettering)
{
    const float     height = lettering.height * static_cast<float>(m_height);
    const T_LETTERS letters = FitLetters(text, height, lettering, lettering.widest * static_cast<float>(m_width));
    const int32_t   left = static_cast<int32_t>(std::lround(lettering.x * static_cast<float>(m_width))) -
                           static_cast<int32_t>(letters.width / 2);
    // y is the middle of the capitals, so the base line goes half their height below it. For 64
    // pixels at the middle of 256 that is 160, and with a baseLine of 86 the top is 74.
    const int32_t   top = static_cast<int32_t>(std::lround(lettering.y * static_cast<float>(m_height) + height / 2)) - letters.baseLine;
    const T_FCOLOUR colour = Colour(lettering.colour);
    for (uint32_t i = 0; i < letters.coverage.size(); ++i)
    {
        const int32_t x = left + static_cast<int32_t>(i % letters.width), y = top + static_cast<int32_t>(i / letters.width);
        // Lettering may hang over the edge; it is cut off there, not wrapped.
        if (x < 0 || y < 0 || x >= static_cast<int32_t>(m_width) || y >= static_cast<int32_t>(m_height))
            continue;
        T_FCOLOUR& pixel = m_pixels[static_cast<size_t>(y) * m_width + static_cast<size_t>(x)];
        pixel = Mix(pixel, colour, static_cast<float>(letters.coverage[i]) / 255);
    }
    return *this;
}

const T_FCOLOUR& cPainting::At(float u, float v) const
{
    const auto place = [](float share, uint32_t size)
    {
        // Places repeat: 1.25 and -0.75 both mean 0.25. A tiny negative share rounds up to 1, and
        // min then keeps it on the last pixel.
        return std::min(static_cast<uint32_t>((share - std::floor(share)) * static_cast<float>(size)), size - 1);
    };
    return m_pixels[size_t{place(v, m_height)} * m_width + place(u, m_width)];
}

std::vector<uint32_t> cPainting::Pixels() const
{
    // Clamped before the cast, as 1.2 would otherwise be 306 and wrap round to 50.
    const auto byte = [](float channel) { return static_cast<uint8_t>(std::lround(std::clamp(channel, 0.0f, 1.0f) * 255)); };
    std::vector<uint32_t> pixels(m_pixels.size());
    std::transform(m_pixels.begin(), m_pixels.end(), pixels.begin(),
                   [&](const T_FCOLOUR& pixel) { return GetConstantRGBA(byte(pixel.r), byte(pixel.g), byte(pixel.b), byte(pixel.a)); });
    return pixels;
}
