/*
 * Builds the award pictures from flat shapes in the three tones of a T_METAL. Shapes are stacked
 * from back to front, so the order of the calls decides what is hidden. The two helpers add to the
 * picture they are given and return it, so that calls can be chained. None of these pictures sets
 * a rim, so their colours come out unshaded.
 */
#include "trophies.h"

namespace
{
constexpr uint32_t DARK   = 0xFF1A1E25;
constexpr uint32_t RIBBON = 0xFFF2500F;
constexpr uint32_t FOLD   = 0xFFB53A08;

cPicture& AddStar(cPicture& picture, float x, float y, float radius, uint32_t colour)
{
    constexpr int   POINTS = 5;
    constexpr float WAIST  = 0.42f;     // of the radius
    T_PATH          star;
    // Ten points, 36 degrees apart, from the top clockwise: even ones are tips at the full radius,
    // odd ones lie at 0.42 of it. Turned works on whole paths, hence the path of one point and the
    // [0].
    for (int i = 0; i < 2 * POINTS; ++i)
        star.push_back(Turned({{x, y - radius * (i % 2 ? WAIST : 1)}}, 180.0f / POINTS * i, {x, y})[0]);
    return picture.Fill(star, colour);
}

cPicture& AddFoot(cPicture& picture, const T_METAL& metal)
{
    return picture.Fill({{14.6f, 17}, {17.4f, 17}, {17.4f, 23}, {20, 25}, {12, 25}, {14.6f, 23}}, metal.shade)
        .Fill(Box(9, 25, 14, 5, 0.8f), metal.body)
        .Fill(Box(12, 26.6f, 8, 1.8f, 0.3f), metal.shade);
}
}

cPicture MedalPicture(const T_METAL& metal)
{
    cPicture picture;
    // The disc comes after the ribbons and hides their lower ends. Its shrinking circles leave a
    // light band of 1.8 and a dark one of 0.8 around the body.
    picture.Fill({{18, 1}, {25, 1}, {18.5f, 14}, {12.5f, 12}}, metal.isWon ? FOLD : metal.shade)
        .Fill({{7, 1}, {14, 1}, {19.5f, 12}, {13.5f, 14}}, metal.isWon ? RIBBON : metal.body)
        .Fill(Circle(16, 21, 10), metal.light)
        .Fill(Circle(16, 21, 8.2f), metal.shade)
        .Fill(Circle(16, 21, 7.4f), metal.body);
    return AddStar(picture, 16, 21.2f, 5.4f, metal.light);
}

cPicture TimerPicture(const T_METAL& metal)
{
    cPicture picture;
    // Button and stem go first: the stem reaches down to 8, and the case, whose top is at 6.5,
    // covers its end.
    picture.Fill(Box(12.5f, 1.5f, 7, 2.6f, 1), metal.light)
        .Fill(Box(14.7f, 4, 2.6f, 4), metal.shade)
        .Line({{24, 10.5f}, {26, 8.5f}}, 2.6f, metal.shade)
        .Fill(Circle(16, 18.5f, 12), metal.body)
        .Line(Arc(16, 18.5f, 10.9f, 190, 260), 0.9f, metal.light)
        .Fill(Circle(16, 18.5f, 9.6f), DARK);
    for (int hour = 0; hour < 12; ++hour)
        picture.Line(Turned({{16, 10.2f}, {16, 11.2f}}, 30.0f * hour, {16, 18.5f}), 0.6f, metal.body);
    return picture.Line({{16, 18.5f}, {20.4f, 13.6f}}, 1.3f, metal.light).Fill(Circle(16, 18.5f, 1.4f), metal.light);
}

cPicture DuelCupPicture(const T_METAL& metal)
{
    cPicture picture;
    AddFoot(picture, metal)
        .Fill({{8.5f, 3}, {23.5f, 3}, {19, 18}, {13, 18}}, metal.body)
        .Fill({{8.5f, 3}, {11.5f, 3}, {14.3f, 18}, {13, 18}}, metal.light)
        .Fill(Box(7.5f, 2, 17, 2, 0.8f), metal.light);
    return picture.Line({{14, 7.5f}, {18.6f, 12.5f}}, 1.2f, metal.shade).Line({{18.6f, 7.5f}, {14, 12.5f}}, 1.2f, metal.shade);
}

cPicture ChampionshipCupPicture(const T_METAL& metal)
{
    // The arc runs from the right through the bottom at 18.5 to the left; the two added points
    // raise the walls to y = 3.
    T_PATH bowl = Arc(16, 10.5f, 8, 0, 180);
    bowl.insert(bowl.end(), {{8, 3}, {24, 3}});

    cPicture picture;
    // The foot and the handles come before the bowl, which covers the stem's top and the inner
    // part of both rings.
    AddFoot(picture, metal)
        .Ring(Circle(7.2f, 9, 3.8f), 1.5f, metal.shade)
        .Ring(Circle(24.8f, 9, 3.8f), 1.5f, metal.shade)
        .Fill(bowl, metal.body)
        .Fill(Box(7, 2, 18, 2, 0.8f), metal.light);
    return AddStar(picture, 16, 10.6f, 4.6f, metal.light);
}
