// Small pictures made of shapes, drawn at any size. All measures are in units: a picture is 32 units wide and high.
// Edges on even units stay sharp at 16 pixels as well.
#pragma once

#include <cstdint>
#include <vector>

struct T_POINT
{
    float x, y;
};
using T_PATH = std::vector<T_POINT>;

T_PATH Box(float x, float y, float w, float h, float corner = 0);
T_PATH Circle(float x, float y, float radius);
T_PATH Arc(float x, float y, float radius, float from, float to);      // degrees, clockwise from the right
T_PATH Turned(T_PATH path, float degrees, T_POINT centre = {16, 16});   // clockwise

constexpr float PICTURE_UNITS = 32;

class cPicture
{
public:
    // Colours are 0xAARRGGBB. Later shapes lie above earlier ones.
    cPicture& Fill(const T_PATH& path, uint32_t colour);
    cPicture& Fill(const std::vector<T_PATH>& paths, uint32_t colour);      // a path inside another is a hole
    cPicture& Line(const T_PATH& path, float width, uint32_t colour);       // round ends
    cPicture& Ring(T_PATH path, float width, uint32_t colour);              // a closed line
    cPicture& Rim(float pixels, uint32_t colour);                           // a dark edge around everything, so that it shows on any ground
    cPicture& Add(const cPicture& other, float scale, float x, float y);    // another picture, smaller, at a place

    std::vector<uint32_t> Draw(uint32_t size) const;        // size * size pixels

private:
    struct T_SHAPE
    {
        std::vector<T_PATH> paths;
        float               lineWidth;      // 0: filled
        uint32_t            colour;
    };

    struct T_SAMPLES;
    void DrawShape(const T_SHAPE& shape, float grown, uint32_t colour, T_SAMPLES* samples) const;

    std::vector<T_SHAPE> m_shapes;
    float                m_rimPixels = 0;
    uint32_t             m_rimColour = 0;
};
