// "MousePointers": white with a dark edge, to be seen on any ground.
#include "pictures.h"

namespace
{
constexpr uint32_t EDGE  = 0xFF000000;
constexpr uint32_t WHITE = 0xFFFFFFFF;
constexpr uint32_t RED   = 0xFFD02828;

// Both fill colours are white, so a pointer has one tone inside its dark edge.
void DrawPointer(cCanvas& canvas, const T_SHAPE& shape)
{
    canvas.Draw(shape, WHITE, WHITE, EDGE);
}

// Its edge begins at the hot spot.
const T_SHAPE ARROW = Polygon({{1, 2}, {1, 16}, {4.4f, 12.8f}, {7.4f, 19.4f}, {9.4f, 18.5f}, {6.4f, 12}, {11, 12}});

// Two heads on one shaft, lying; the middle is the hot spot.
const T_SHAPE DOUBLE_ARROW = Join({Polygon({{5, 16}, {11, 10}, {11, 22}}), Polygon({{27, 16}, {21, 10}, {21, 22}}), Box(10, 15, 22, 17)});

void DrawArrow(cCanvas& canvas)
{
    DrawPointer(canvas, ARROW);
}

// T_PICTURE holds a plain function pointer, which can't carry an angle. As a template argument the
// angle becomes part of the function, one for each direction in the list.
template <int Degrees>
void DrawResize(cCanvas& canvas)
{
    DrawPointer(canvas, Turned(DOUBLE_ARROW, Degrees));
}

void DrawText(cCanvas& canvas)
{
    DrawPointer(canvas, Join({Box(15, 7, 16, 25), Box(12, 7, 19, 8), Box(12, 24, 19, 25)}));
}

T_SHAPE NoEntry(float x, float y, float radius)
{
    // On the diagonal the bar's ends lie 0.7 * 1.414 = 0.99 radii from the centre. With its width
    // it would stick out of the sign, so Common trims it to the disc.
    const float   reach = radius * 0.7f;
    const T_SHAPE bar   = Stroke({{x - reach, y - reach}, {x + reach, y + reach}}, 3);
    return Join({Ring(x, y, radius, 3), Common(bar, Disc(x, y, radius))});
}

void DrawNoEntry(cCanvas& canvas, float x, float y, float radius)
{
    // The same sign, grown by one, leaves a white margin around the red one, so it has to come
    // first. The lambda refers to the parameters and must not outlive this call.
    canvas.Fill([&](T_SPOT p) { return NoEntry(x, y, radius)(p) - 1; }, WHITE);
    canvas.Fill(NoEntry(x, y, radius), RED);
}

void DrawBlocked(cCanvas& canvas)
{
    DrawNoEntry(canvas, 16, 16, 9);
}

void DrawRefused(cCanvas& canvas)
{
    DrawArrow(canvas);
    DrawNoEntry(canvas, 21, 23, 6);
}

void DrawPoint(cCanvas& canvas)
{
    // The arms stop four units short of the dot on either side, so the picture below stays visible
    // around the hot spot.
    DrawPointer(canvas, Join({Box(16, 5, 17, 12), Box(16, 21, 17, 28), Box(5, 16, 12, 17), Box(21, 16, 28, 17), Box(16, 16, 17, 17)}));
}

void DrawMove(cCanvas& canvas)
{
    const T_SHAPE across = Join({Polygon({{4, 16}, {8, 12}, {8, 20}}), Polygon({{28, 16}, {24, 12}, {24, 20}}), Box(7, 15, 25, 17)});
    // Joined before drawing, so that one edge runs around the whole; drawn singly, the second
    // arrow's edge would cut through the first.
    DrawPointer(canvas, Join({across, Turned(across, 90)}));
}

void DrawColumn(cCanvas& canvas)
{
    const T_SHAPE heads = Join({Polygon({{4, 16}, {9, 11}, {9, 21}}), Polygon({{28, 16}, {23, 11}, {23, 21}}), Box(8, 15, 12, 17), Box(20, 15, 24, 17)});
    DrawPointer(canvas, Join({heads, Box(14, 7, 15, 25), Box(17, 7, 18, 25)}));
}

void DrawHand(cCanvas& canvas)
{
    const T_SHAPE palm = Join({Box(10, 15, 24, 26, 3), Stroke({{7, 17}, {12, 23}}, 2.8f)});
    DrawPointer(canvas, palm);
    // The fingers reach down to 20, into the palm that begins at 15, and bring their edges with
    // them. Filling the palm again without an edge wipes out those inside it.
    for (const auto& [x, top] : {std::pair{10.0f, 9.0f}, std::pair{13.7f, 7.0f}, std::pair{17.4f, 7.5f}, std::pair{21.1f, 10.0f}})
        DrawPointer(canvas, Box(x, top, x + 2.8f, 20, 1.4f));
    canvas.Fill(palm, WHITE);
}

void DrawColourMarker(cCanvas& canvas)
{
    // Both rings share a radius: width 4 under width 2 leaves one dark unit inside and outside the
    // white.
    canvas.Fill(Ring(16, 16, 5, 4), EDGE);
    canvas.Fill(Ring(16, 16, 5, 2), WHITE);
}

constexpr int16_t MIDDLE = 16;
}

// Entries without numbers have their hot spot at 0, 0. The list holds functions, so no pointer is
// drawn until one is called.
const std::vector<T_PICTURE> MousePointers = {
    {DrawArrow},
    {DrawResize<0>, MIDDLE, MIDDLE},
    {DrawResize<-45>, MIDDLE, MIDDLE},
    {DrawResize<90>, MIDDLE, MIDDLE},
    {DrawResize<45>, MIDDLE, MIDDLE},
    {DrawText, MIDDLE, MIDDLE},
    {DrawBlocked, MIDDLE, MIDDLE},
    {DrawArrow},
    {DrawPoint, MIDDLE, MIDDLE},
    {DrawMove, MIDDLE, MIDDLE},
    {DrawRefused},
    {DrawArrow},
    {DrawArrow},
    {DrawArrow},
    {DrawArrow},
    {DrawColumn, MIDDLE, MIDDLE},
    {DrawArrow},
    {DrawHand, MIDDLE, MIDDLE},
    {DrawColourMarker, MIDDLE, MIDDLE},
};
