// Small pictures from shapes. A shape is the signed distance to its edge, below 0 inside, so that fills and outlines
// of any width come out smooth at every size. All pictures are drawn on a square of 32 by 32 units.
#pragma once

#include <cstdint>
#include <functional>
#include <initializer_list>
#include <vector>

constexpr float PICTURE_UNITS = 32;

struct T_SPOT
{
    float x, y;
};

using T_SHAPE = std::function<float(T_SPOT)>;

T_SHAPE Disc(float x, float y, float radius);
T_SHAPE Box(float x0, float y0, float x1, float y1, float radius = 0);
T_SHAPE Polygon(std::vector<T_SPOT> corners);
T_SHAPE Stroke(std::vector<T_SPOT> points, float width);        // a line with round ends
T_SHAPE Ring(float x, float y, float radius, float width);

T_SHAPE Join(std::initializer_list<T_SHAPE> shapes);
T_SHAPE Cut(T_SHAPE shape, T_SHAPE hole);
T_SHAPE Common(T_SHAPE a, T_SHAPE b);
T_SHAPE Moved(T_SHAPE shape, float x, float y);
T_SHAPE Turned(T_SHAPE shape, float degrees);                   // clockwise about the picture's middle

class cCanvas
{
public:
    explicit cCanvas(uint32_t size) : m_size(size), m_pixels(size * size) {}

    void Fill(const T_SHAPE& shape, uint32_t colour);           // 0xAARRGGBB
    void Fill(const T_SHAPE& shape, uint32_t top, uint32_t bottom);                     // from the picture's top to its bottom
    void Draw(const T_SHAPE& shape, uint32_t top, uint32_t bottom, uint32_t outline);   // one unit of outline around it

    uint32_t                     Size() const { return m_size; }
    const std::vector<uint32_t>& Pixels() const { return m_pixels; }

private:
    uint32_t              m_size;
    std::vector<uint32_t> m_pixels;
};
