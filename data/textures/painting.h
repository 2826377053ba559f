// Pictures for the textures of the installation, painted pixel by pixel from layers of noise, shapes and letters.
//
//     cPainting asphalt(1024, 1024);
//     asphalt.Paint([](const T_SPOT& spot)
//     {
//         return Mix(Colour(0x3C3D40), Colour(0x55544F), Clouds(spot.u, spot.v, {8, 8}, 6, 1));
//     });
//     asphalt.Write("START", {.x = 0.5f, .y = 0.4f, .height = 0.1f});
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "noise.h"
#include "picasso/raster/colour.h"

struct T_SPOT
{
    float     u, v;             // 0 to 1 from the upper left corner
    T_FCOLOUR below;            // what is there already
};

struct T_LETTERING
{
    float    x = 0.5f;          // middle of the text, 0 to 1 over the picture's width
    float    y = 0.5f;          // middle of the capitals
    float    height = 0.2f;     // of the capitals, of the picture's height
    uint32_t colour = 0xFFFFFF; // 0xRRGGBB
    float    stretch = 1;       // width of the letters
    float    slant = 0;         // how far they lean to the right, of their height
    float    widest = 1;        // of the picture's width: a longer text gets narrower letters
};

class cPainting
{
public:
    // Sides are powers of two, the longer one at most eight times the shorter.
    cPainting(uint32_t width, uint32_t height, uint32_t colour = 0x000000);

    // Each pixel takes the colour that the function gives; several threads call it. Where alpha is only 0
    // or 1, the picture is cut out along hard edges.
    cPainting& Paint(const std::function<T_FCOLOUR(const T_SPOT& spot)>& painter);
    cPainting& Write(const std::string& text, const T_LETTERING& lettering);

    uint32_t              Width() const { return m_width; }
    uint32_t              Height() const { return m_height; }
    const T_FCOLOUR&      At(float u, float v) const;           // the picture repeats in both directions
    std::vector<uint32_t> Pixels() const;                       // 0xAARRGGBB

private:
    uint32_t               m_width, m_height;
    std::vector<T_FCOLOUR> m_pixels;
};

// --- Colours
T_FCOLOUR Colour(uint32_t rgb);                                             // 0xRRGGBB, opaque
T_FCOLOUR Mix(const T_FCOLOUR& from, const T_FCOLOUR& to, float share);     // share 0 gives the first; alpha too
T_FCOLOUR Shade(const T_FCOLOUR& colour, float factor);                     // above 1 brighter; alpha stays

// --- Shapes
float Ramp(float from, float to, float value);                  // softly from 0 at "from" to 1 at "to", which may be the smaller one
float Band(float from, float to, float soft, float value);      // 1 between the two, with soft edges outside
