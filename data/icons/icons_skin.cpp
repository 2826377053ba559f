// The buttons of the paint shop: white, for the game to tint.
#include "icons.h"

// FAINT is the same white at about half opacity, 128 of 255, so a tint reaches both and the
// difference between them remains.
static constexpr uint32_t INK = 0xFFFFFFFF, FAINT = 0x80FFFFFF;
static constexpr float    STROKE = 2;

static T_PATH Facing(T_PATH path, bool isMirrored)
{
    for (T_POINT& point : path)
        point.x = isMirrored ? PICTURE_UNITS - point.x : point.x;
    return path;
}

// Drawn pointing left. For forward, line and head are mirrored alike.
static cPicture Bend(bool forward)
{
    T_PATH way = Arc(18.5f, 18, 5.5f, -90, 90);
    // The half circle runs from (18.5, 12.5) to (18.5, 23.5). One point goes in front and one
    // behind, each at the height of the end it joins, so both straight parts are level.
    way.insert(way.begin(), {8, 12.5f});
    way.push_back({12, 23.5f});
    return cPicture().Line(Facing(way, forward), STROKE, INK).Line(Facing({{12, 8}, {7.5f, 12.5f}, {12, 17}}, forward), STROKE, INK);
}

static cPicture Bin()
{
    return cPicture().Line({{8, 10.5f}, {24, 10.5f}}, STROKE, INK).Line({{13, 10}, {13.5f, 7}, {18.5f, 7}, {19, 10}}, STROKE, INK)
        .Line({{10.5f, 11}, {11.5f, 25}, {20.5f, 25}, {21.5f, 11}}, STROKE, INK).Line({{16, 15}, {16, 21}}, STROKE, INK);
}

static cPicture Sheets()
{
    return cPicture().Ring(Box(12.5f, 12.5f, 12, 12), STROKE, INK).Line({{7.5f, 20}, {7.5f, 7.5f}, {20, 7.5f}}, STROKE, INK);
}

static cPicture Sight()
{
    cPicture icon;
    // One corner bracket turned by quarters about the middle makes all four, so they can't drift
    // apart.
    for (const float degrees : {0.0f, 90.0f, 180.0f, 270.0f})
        icon.Line(Turned({{7.5f, 12.5f}, {7.5f, 7.5f}, {12.5f, 7.5f}}, degrees), STROKE, INK);
    return icon.Fill(Circle(16, 16, 3), INK);
}

static cPicture Question()
{
    T_PATH hook = Arc(16, 12, 4.5f, -180, 50);
    hook.insert(hook.end(), {{16, 17.5f}, {16, 19.5f}});
    return cPicture().Line(hook, 2.4f, INK).Fill(Circle(16, 24.2f, 1.6f), INK);
}

static cPicture Plus()
{
    return cPicture().Line({{9, 16}, {23, 16}}, 2.4f, INK).Line({{16, 9}, {16, 23}}, 2.4f, INK);
}

static cPicture Arrow(float degrees)
{
    return cPicture().Line(Turned({{13, 9.5f}, {19.5f, 16}, {13, 22.5f}}, degrees), 2.4f, INK);
}

static cPicture Flip(float degrees)
{
    // The triangle ends at x = 13.5 and its mirrored twin begins at 18.5, leaving a gap of 5. The
    // twin is mirrored first and turned afterwards; the other way round, it would land elsewhere
    // at 90 degrees.
    const T_PATH half = {{13.5f, 8}, {13.5f, 23}, {6, 23}};
    return cPicture().Fill(Turned(half, degrees), INK).Ring(Turned(Facing(half, true), degrees), 1.4f, INK);
}

// A sticker, the middle line, and its copy.
static cPicture Mirror(float degrees)
{
    return cPicture().Line(Turned({{16, 6}, {16, 26}}, degrees), 1.2f, INK).Fill(Turned(Circle(9, 16, 4), degrees), INK)
        .Fill(Turned(Circle(23, 16, 4), degrees), FAINT);
}

static cPicture FlipMirror(float degrees)
{
    // The bar isn't turned and stays upright at x = 8. The scaled triangles begin at 6 * 0.75 +
    // 7.5 = 12, which keeps them clear of it.
    return cPicture().Line({{8, 6}, {8, 26}}, 1.2f, INK).Add(Flip(degrees), 0.75f, 7.5f, 4);
}

static cPicture Order(bool toFront)
{
    // This is only the visible L of the rear square. It stops at 10.5 and the front square starts
    // at 12, so the two never overlap and the half transparent one shows nothing through it.
    const T_PATH behind = {{7, 7}, {20, 7}, {20, 10.5f}, {10.5f, 10.5f}, {10.5f, 20}, {7, 20}};
    return cPicture().Fill(behind, toFront ? FAINT : INK).Fill(Box(12, 12, 13, 13), toFront ? INK : FAINT);
}

std::vector<cPicture> SkinToolIcons()
{
    // Numbered by position from 0 to 18. The arrows take 7 to 10, and the flips and mirrors after
    // them come in pairs, first at 0 and then at 90 degrees.
    return {Bend(false), Bend(true), Bin(), Sheets(), Sight(), Question(), Plus(), Arrow(180), Arrow(-90), Arrow(0), Arrow(90),
            Flip(0), Flip(90), Mirror(0), Mirror(90), FlipMirror(0), FlipMirror(90), Order(false), Order(true)};
}
