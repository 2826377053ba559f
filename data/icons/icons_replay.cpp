// The buttons of the game's replay controls: white, for the game to tint.
#include "icons.h"

// Static, since the paint shop's file has constants of the same names, with another STROKE.
static constexpr uint32_t INK = 0xFFFFFFFF;
static constexpr float    STROKE = 2.4f;

// Works on its own copy, so the caller's path stays as it was. With a width of 32 units, x = 13
// becomes 19, while y is kept.
static T_PATH Mirrored(T_PATH path)
{
    for (T_POINT& point : path)
        point.x = PICTURE_UNITS - point.x;
    return path;
}

// A solid arrow head that points right, centred on y = 16. Skip mirrors it for the other
// direction.
static T_PATH Wedge(float left, float width)
{
    return {{left, 9}, {left + width, 16}, {left, 23}};
}

static cPicture Chevron(bool forward)
{
    const T_PATH path = {{13, 9.5f}, {19.5f, 16}, {13, 22.5f}};
    return cPicture().Line(forward ? path : Mirrored(path), STROKE, INK);
}

static cPicture Skip(bool forward)
{
    cPicture icon;
    // The wedges cover 7.5 to 17 and 16.5 to 26. The half unit of overlap joins them without a
    // gap.
    for (const T_PATH& wedge : {Wedge(7.5f, 9.5f), Wedge(16.5f, 9.5f)})
        icon.Fill(forward ? wedge : Mirrored(wedge), INK);
    return icon;
}

static cPicture Minus()
{
    return cPicture().Line({{10, 16}, {22, 16}}, STROKE, INK);
}

static cPicture Folder()
{
    return cPicture().Ring({{8, 10}, {14, 10}, {16, 12.5f}, {24, 12.5f}, {24, 22.5f}, {8, 22.5f}}, 2, INK);
}

static cPicture IntoTray()
{
    // The arrow's shaft ends just above the point of its head, and the tray's sides start at 19,
    // so that the arrow seems to enter it.
    return cPicture().Line({{16, 8}, {16, 18}}, 2, INK).Line({{12, 14.5f}, {16, 18.5f}, {20, 14.5f}}, 2, INK)
        .Line({{8.5f, 19}, {8.5f, 23.5f}, {23.5f, 23.5f}, {23.5f, 19}}, 2, INK);
}

static cPicture Camera()
{
    // The lens is a separate shape that starts 1 unit right of the body, which ends at 19.5.
    return cPicture().Fill(Box(6.5f, 11, 13, 10, 2), INK).Fill({{20.5f, 15}, {25.5f, 11.5f}, {25.5f, 20.5f}, {20.5f, 17}}, INK);
}

std::vector<cPicture> ReplayIcons()
{
    // The position is the number, so equal pictures are repeated: 1 and 2 are the same, as are 9
    // and 10. Number 0 is an empty picture that keeps the others in place.
    return {
        cPicture(),
        Chevron(true),                                  // next view
        Chevron(true),                                  // next truck
        Skip(true),
        cPicture().Fill(Circle(16, 16, 9), INK),        // the time bar's knob
        cPicture().Fill({{11, 8.5f}, {24, 16}, {11, 23.5f}}, INK),
        Folder(),
        Minus(),
        Minus().Line({{16, 10}, {16, 22}}, STROKE, INK),
        Chevron(false),
        Chevron(false),
        Skip(false),
        IntoTray(),
        Camera(),
        cPicture().Fill(Box(10, 9, 4, 14, 1), INK).Fill(Box(18, 9, 4, 14, 1), INK),
        cPicture().Line({{10.5f, 10.5f}, {21.5f, 21.5f}}, STROKE, INK).Line({{21.5f, 10.5f}, {10.5f, 21.5f}}, STROKE, INK),
    };
}
