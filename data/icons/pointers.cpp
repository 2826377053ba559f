/*
 * Builds the mouse pointers as pictures in units, paired with a hot spot in pixels; the two scales
 * agree at a size of 32. Those that start from Pointer() get a dark rim of one pixel, while the
 * two marks start from a bare picture. Nothing is drawn here: the caller gets a copy of the shapes
 * and picks the size.
 */
#include "pointers.h"

#include "palette.h"

namespace
{
constexpr uint32_t INK = 0xFF10161C;

cPicture Pointer()
{
    return cPicture().Rim(1, INK);
}

const T_PATH ARROW = {{2, 2}, {2, 19}, {6, 15.2f}, {9, 22}, {12, 20.7f}, {9, 14}, {14.2f, 14}};

// A shaft with a head at both ends, from left to right through the middle.
T_PATH DoubleArrow(float reach, float head)
{
    // With reach 11 and head 5 the tips lie at 5 and 27, the heads end at 10 and 22, and the shaft
    // is two units thick.
    const float left = 16 - reach, right = 16 + reach;
    return {{left, 16}, {left + head, 16 - head}, {left + head, 15}, {right - head, 15}, {right - head, 16 - head}, {right, 16},
            {right - head, 16 + head},
            {right - head, 17}, {left + head, 17}, {left + head, 16 + head}};
}

void AddForbiddenSign(cPicture* picture, float x, float y, float radius)
{
    // The inner circle is a hole. For radius 10 the bar's round ends reach 7.1 + 1.75 = 8.8 from
    // the centre, so they vanish in the band between 6.4 and 10.
    const float reach = radius * 0.5f;
    picture->Fill({Circle(x, y, radius), Circle(x, y, radius * 0.64f)}, RED)
        .Line({{x - reach, y - reach}, {x + reach, y + reach}}, radius * 0.35f, RED);
}
}

T_POINTER ArrowPointer()
{
    // The tip is at 2, 2, but the rim adds a pixel at size 32, so the visible point starts nearer
    // to 1, 1.
    return {Pointer().Fill(ARROW, WHITE), 1, 1};
}

T_POINTER ResizePointer(float degrees)
{
    return {Pointer().Fill(Turned(DoubleArrow(11, 5), degrees), WHITE), 16, 16};
}

T_POINTER TextPointer()
{
    cPicture picture = Pointer().Fill(Box(15, 8, 2, 16), WHITE);
    for (float y : {7.0f, 24.0f})
        picture.Fill(Box(12, y, 3, 1), WHITE).Fill(Box(17, y, 3, 1), WHITE);
    return {picture, 16, 16};
}

T_POINTER BlockedPointer()
{
    cPicture picture = Pointer();
    AddForbiddenSign(&picture, 16, 16, 10);
    return {picture, 16, 16};
}

// White alone: it is tinted to stand out from the picture below.
T_POINTER PointMark()
{
    cPicture picture = cPicture().Fill({Circle(16, 16, 5), Circle(16, 16, 3)}, WHITE);
    // The ticks run from 10 units to 4 units from the centre and so run into the ring, which lies
    // between 5 and 3.
    for (float angle : {0.0f, 90.0f, 180.0f, 270.0f})
        picture.Fill(Turned(Box(15, 6, 2, 6), angle), WHITE);
    return {picture, 16, 16};
}

T_POINTER MovePointer()
{
    const T_PATH across = DoubleArrow(12, 4);
    return {Pointer().Fill(across, WHITE).Fill(Turned(across, 90), WHITE), 16, 16};
}

T_POINTER RefusedPointer()
{
    cPicture picture = Pointer().Fill(ARROW, WHITE);
    AddForbiddenSign(&picture, 21, 23, 7);
    return {picture, 1, 1};
}

T_POINTER PickPointer()
{
    // The hot spot lies inside the round lower end of the first line, 1.4 units from its last
    // point and within its half width of 2.
    return {Pointer().Line({{5, 27}, {15, 17}}, 4, SKY).Line({{14, 12}, {20, 18}}, 3.4f, WHITE).Line({{18, 14}, {24, 8}}, 6.4f, WHITE),
            4, 28};
}

T_POINTER ColumnPointer()
{
    return {Pointer().Fill(Box(15, 6, 2, 20), WHITE).Fill({{5, 16}, {11, 10}, {11, 22}}, WHITE).Fill({{27, 16}, {21, 10}, {21, 22}}, WHITE),
            16, 16};
}

T_POINTER HandPointer()
{
    cPicture    picture = Pointer().Fill(Box(10, 16, 15, 11, 4), WHITE).Line({{11, 22}, {7, 17}}, 3.4f, WHITE);
    const float tops[] = {9, 7, 8, 10};
    // Fingers are 3 wide at steps of 4. At size 32 the rims fill the gap of one unit between them,
    // which keeps them apart.
    for (int i = 0; i < 4; ++i)
        picture.Fill(Box(10 + 4 * float(i), tops[i], 3, 12, 1.4f), WHITE);
    return {picture, 16, 16};
}

// Lies on a colour of any kind.
T_POINTER ColourMark()
{
    return {cPicture().Ring(Circle(16, 16, 5), 4, INK).Ring(Circle(16, 16, 5), 2, WHITE), 16, 16};
}
