/*
 * Draws the pictures of a scene tool and hands them out by number. Small parts such as cubes,
 * balls, panes and arrows come first, and the later functions combine them by painting one scaled
 * picture onto another. WorldIcons puts the functions, not finished pictures, into a table, so a
 * picture is drawn when its entry is called. The particle and lens flare icons are separate
 * functions that return their picture directly. No state is kept between calls.
 */
#include "icons_scene.h"

#include "icons.h"
#include "palette.h"

namespace
{
// --- Parts

T_PATH ArrowHead(float degrees)
{
    // Points up at 0 degrees, with its tip 15 units from the middle. Cross turns it to all four
    // sides, and Normals uses it as it is.
    return Turned({{16, 1}, {22, 9}, {10, 9}}, degrees);
}

// The three faces share the corner (16, 15) and meet edge to edge, so nothing overlaps and their
// order doesn't matter. The shades alone tell a plain object from a selected one.
cPicture Cube(uint32_t top, uint32_t left, uint32_t right)
{
    return Icon().Fill({{16, 3}, {28, 9}, {16, 15}, {4, 9}}, top).Fill({{4, 9}, {16, 15}, {16, 29}, {4, 23}}, left)
        .Fill({{16, 15}, {28, 9}, {28, 23}, {16, 29}}, right);
}

cPicture Object()   { return Cube(PALE, GREY, DARK); }
cPicture Selected() { return Cube(0xFFFFE9A0, YELLOW, ORANGE); }

cPicture Ball(uint32_t colour)
{
    // The highlight is white at an opacity of 0xC0, or 192 of 255, so some of the ball's colour
    // shows through and it suits every colour.
    return Icon().Fill(Circle(16, 16, 13), colour).Fill(Circle(11, 11, 4), 0xC0FFFFFF);
}

cPicture Cross(uint32_t colour)
{
    cPicture cross = Icon().Fill(Box(14, 6, 4, 20), colour).Fill(Box(6, 14, 20, 4), colour);
    // Arms reach from 6 to 26, and the heads' bases lie 7 units from the middle, so heads and arms
    // overlap into one shape.
    for (const float degrees : {0.0f, 90.0f, 180.0f, 270.0f})
        cross.Fill(ArrowHead(degrees), colour);
    return cross;
}

cPicture Turn(uint32_t colour)
{
    // The arc starts at the right, goes round by the bottom and the left, and ends just past the
    // top, near (18, 6). The head is placed there by hand, so a new end angle needs new head
    // points.
    return Icon().Line(Arc(16, 17, 11, 0, 280), 4, colour).Fill({{16, 0}, {26, 7}, {16, 13}}, colour);
}

cPicture Panes()
{
    return Icon().Fill({Box(2, 2, 12, 12), Box(18, 2, 12, 12), Box(2, 18, 12, 12), Box(18, 18, 12, 12)}, SKY);
}

cPicture Pane()    { return Icon().Fill(Box(2, 2, 28, 28), SKY); }
cPicture Pointer() { return Icon().Fill({{8, 2}, {26, 20}, {18, 20}, {22, 28}, {18, 30}, {14, 22}, {8, 27}}, WHITE); }
cPicture Camera()  { return Icon().Fill(Box(2, 10, 20, 14, 2), GREY).Fill({{20, 17}, {30, 10}, {30, 24}}, GREY); }

// Paints the mark into the lower right corner: 32 units at 0.62 are 19.84, which end at 31.84 when
// they start at 12. A larger scale would leave the picture. The icon is taken by value, so the
// caller's copy isn't changed.
cPicture Marked(cPicture icon, const cPicture& mark)
{
    return icon.Add(mark, 0.62f, 12, 12);
}

// Centres the content: at 0.75 it is 24 units wide and lies between 4 and 28.
cPicture Filled(cPicture panes, const cPicture& content)
{
    return panes.Add(content, 0.75f, 4, 4);
}

// Each path is one stroke drawn without lifting the pen. X needs two of them, Z only one.
cPicture Letter(const std::vector<T_PATH>& strokes, uint32_t colour)
{
    cPicture letter;
    for (const T_PATH& stroke : strokes)
        letter.Line(stroke, 4, colour);
    return letter;
}

// --- Views

cPicture Pan()             { return Cross(SKY); }
cPicture Orbit()           { return Turn(SKY); }
cPicture ZoomAll()         { return Panes().Add(SearchIcon(), 0.85f, 4, 4); }
cPicture FitView()         { return Filled(Pane(), Object()); }
cPicture FitAll()          { return Filled(Panes(), Object()); }
cPicture FitSelection()    { return Filled(Pane(), Selected()); }
cPicture FitSelectionAll() { return Filled(Panes(), Selected()); }
cPicture CameraZoom()      { return Marked(Camera(), SearchIcon()); }
cPicture CameraZoomAll()   { return Marked(Camera(), Panes()); }
cPicture CameraOrbit()     { return Marked(Camera(), Orbit()); }
cPicture Maximise()        { return Pane().Line({{9, 23}, {20, 12}}, 3, DARK).Fill({{26, 6}, {26, 18}, {14, 6}}, DARK); }
cPicture Field()           { return Icon().Fill({{4, 16}, {29, 3}, {29, 29}}, SKY).Fill(Circle(6, 16, 4), DARK); }

// --- Objects

cPicture MoveObject()     { return Cross(YELLOW); }
cPicture TurnObject()     { return Turn(YELLOW); }
cPicture SelectObject()   { return Marked(Selected(), Pointer()); }
cPicture SelectTriangle() { return Marked(Icon().Fill({{2, 26}, {13, 2}, {28, 18}}, RED), Pointer()); }
cPicture Smooth()         { return Icon().Fill(Circle(16, 16, 13), GREY).Fill({{16, 3}, {5, 9}, {3, 19}, {10, 28}, {16, 29}}, PALE); }
cPicture Play()           { return Icon().Fill({{7, 4}, {28, 16}, {7, 28}}, GREEN); }
cPicture AxisX()          { return Letter({{{8, 6}, {24, 26}}, {{24, 6}, {8, 26}}}, RED); }
cPicture AxisY()          { return Letter({{{8, 6}, {16, 16}, {24, 6}}, {{16, 16}, {16, 26}}}, 0xFF1F7A3A); }
cPicture AxisZ()          { return Letter({{{8, 6}, {24, 6}, {8, 26}, {24, 26}}}, BLUE); }
// Both letters shrink to 0.7 and sit side by side: X covers 2.6 to 13.8 and Y 18.6 to 29.8, before
// the width of the strokes.
cPicture AxesXY()         { return cPicture().Add(AxisX(), 0.7f, -3, 5).Add(AxisY(), 0.7f, 13, 5); }

cPicture Axes()
{
    return Icon().Line({{12, 20}, {29, 20}}, 3, RED).Line({{12, 20}, {3, 29}}, 3, GREEN).Line({{12, 20}, {12, 3}}, 3, BLUE);
}

cPicture Normals()
{
    return Icon().Fill({{2, 28}, {9, 18}, {30, 18}, {23, 28}}, PALE).Line({{16, 23}, {16, 8}}, 3, RED).Fill(ArrowHead(0), RED);
}

cPicture WireFrame()
{
    return cPicture().Ring({{16, 3}, {28, 9}, {28, 23}, {16, 29}, {4, 23}, {4, 9}}, 2, DARK).Line({{4, 9}, {16, 15}, {28, 9}}, 2, DARK)
        .Line({{16, 15}, {16, 29}}, 2, DARK);
}

// --- Materials, light and sky

cPicture Materials()
{
    // A ball spans 3 to 29, so at 0.55 the left ones reach from 0.65 to 14.95 and the right ones
    // from 16.65 to 30.95. The offset of -1 makes up for the ball's own margin and keeps the four
    // apart.
    return Icon().Add(Ball(RED), 0.55f, -1, -1).Add(Ball(GREEN), 0.55f, 15, -1).Add(Ball(BLUE), 0.55f, -1, 15)
        .Add(Ball(YELLOW), 0.55f, 15, 15);
}

cPicture GetMaterial()   { return Marked(Ball(BLUE), ListIcon()); }
cPicture ResetMaterial() { return Icon().Line({{7, 7}, {25, 25}}, 5, RED).Line({{25, 7}, {7, 25}}, 5, RED); }
cPicture Link()          { return cPicture().Ring(Box(3, 11, 15, 10, 5), 3, DARK).Ring(Box(14, 11, 15, 10, 5), 3, DARK); }
cPicture Bulb()          { return Icon().Fill(Box(12, 20, 8, 10, 2), GREY).Fill(Circle(16, 12, 10), YELLOW); }
cPicture PointLight()    { return Ball(YELLOW); }

cPicture Sun()
{
    cPicture sun = Icon().Fill(Circle(16, 16, 7), YELLOW);
    // Eight rays at 45 degrees go once round. Each starts 11 units from the middle, outside the
    // disc's radius of 7, so a gap remains even with the round line end.
    for (int ray = 0; ray < 8; ++ray)
        sun.Line(Turned({{16, 2}, {16, 5}}, 45.0f * ray), 2.5f, YELLOW);
    return sun;
}

cPicture Environment()
{
    return Pane().Fill(Circle(22, 10, 5), YELLOW).Fill({{2, 30}, {2, 22}, {11, 13}, {20, 24}, {25, 20}, {30, 24}, {30, 30}}, GREEN);
}
}

// The table holds pointers to functions without arguments. Functions that need a colour or an
// angle, such as Ball, can't be entered directly and are wrapped, as PointLight does.
std::vector<cPicture (*)()> WorldIcons()
{
    // Each entry carries its own number, so their order here is free, but a number must appear
    // once: with two, the later one would win.
    constexpr std::pair<std::size_t, cPicture (*)()> numbered[] = {
        {0, GlobeIcon},     {1, Pan},           {2, SearchIcon},       {3, ResetMaterial}, {4, Materials},       {5, GetMaterial},
        {8, Orbit},         {9, ZoomAll},       {10, FitView},         {11, FitAll},       {12, Field},          {13, Maximise},
        {14, PointLight},   {24, Smooth},       {27, MoveObject},      {29, TurnObject},   {30, ListIcon},       {36, Object},
        {38, Sun},          {40, FitSelection}, {41, FitSelectionAll}, {42, CameraZoom},   {43, CameraZoomAll},  {45, CameraOrbit},
        {46, Axes},         {47, Normals},      {48, Link},            {50, Bulb},         {51, Camera},         {53, WireFrame},
        {54, Environment},  {56, SelectObject}, {57, SelectTriangle},  {60, Play},         {61, AxisX},          {62, AxisY},
        {63, AxisZ},        {64, AxesXY}};

    // Every number starts as Object, so gaps such as 6 and 7 still yield a picture that can be
    // called. The size is the highest number, 64, plus one; a higher number in the table needs a
    // larger size, as the loop below writes without a range check.
    std::vector<cPicture (*)()> icons(65, Object);
    for (const auto& [number, icon] : numbered)
        icons[number] = icon;
    return icons;
}

cPicture ParticlesIcon()
{
    return Icon().Fill(Circle(10, 9, 6), PALE).Fill(Circle(23, 7, 4), GREY).Fill(Circle(21, 17, 5), ORANGE).Fill(Circle(11, 20, 3.5f), RED)
        .Fill(Circle(16, 27, 3), YELLOW);
}

cPicture LensFlareIcon()
{
    // At 0.6 the sun's middle lands at 16 * 0.6 + 1 = 10.6 on both axes, so the sun, the spot at
    // 19 and the ring at 24 lie on one diagonal.
    return Icon().Fill(Box(2, 2, 28, 28, 3), BLUE).Add(Sun(), 0.6f, 1, 1).Fill(Circle(19, 19, 2.5f), PALE)
        .Ring(Circle(24, 24, 3), 1.5f, SKY);
}
