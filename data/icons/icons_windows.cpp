// Windows, what is in them, and applications.
#include "icons.h"
#include "palette.h"

// --- Windows and what is in them

cPicture WindowIcon()
{
    return Icon().Fill(Box(2, 4, 28, 24), WHITE).Fill(Box(2, 4, 28, 6), BLUE).Fill(Box(24, 6, 4, 2), WHITE).Fill(Box(6, 14, 8, 10), SKY)
        .Fill(Box(18, 14, 8, 2), GREY)
        .Fill(Box(18, 18, 8, 2), GREY).Fill(Box(18, 22, 6, 2), GREY);
}

cPicture NewWindowIcon()
{
    // Both bars of the plus are centred on the disc at (22, 22): 17 to 27 along, and 20.6 to 23.4
    // across.
    return Icon().Fill(Box(2, 2, 22, 20), WHITE).Fill(Box(2, 2, 22, 6), BLUE).Fill(Circle(22, 22, 8), GREEN)
        .Fill(Box(17, 20.6f, 10, 2.8f), WHITE)
        .Fill(Box(20.6f, 17, 2.8f, 10), WHITE);
}

cPicture ExitIcon()
{
    // The arc leaves 80 degrees open round the top, from 230, which is the same as -130, to -50.
    // The upright line stands in that opening.
    return Icon().Fill(Circle(16, 16, 14), RED).Line(Arc(16, 17, 7, -50, 230), 3, WHITE).Line({{16, 7}, {16, 15}}, 3, WHITE);
}

cPicture DesktopIcon()
{
    return Icon().Fill(Box(2, 4, 28, 24), SKY).Fill(Box(2, 24, 28, 4), DARK).Fill(Box(4, 25, 6, 2), GREEN).Fill(Box(6, 8, 4, 4), WHITE)
        .Fill(Box(6, 16, 4, 4), WHITE)
        .Fill(Box(14, 8, 12, 10), WHITE).Fill(Box(14, 8, 12, 4), BLUE);
}

cPicture ListIcon()
{
    cPicture icon = Icon().Fill(Box(4, 2, 24, 28), WHITE);
    for (float y : {6.0f, 14.0f, 22.0f})
        icon.Fill(Box(8, y, 4, 4), BLUE).Fill(Box(14, y + 1, 10, 2), GREY);
    return icon;
}

cPicture NodeIcon()
{
    return Icon().Fill(Box(6, 6, 20, 20, 3), SKY).Fill(Box(10, 10, 12, 12, 1), BLUE);
}

cPicture GearIcon()
{
    cPicture icon = Icon();
    // Every bar passes through the middle and gives two opposite teeth, so four angles make eight.
    // More angles from 180 on would repeat these. The bars reach 14 units out and the disc 10, so
    // the teeth stand out by 4.
    for (float angle : {0.0f, 45.0f, 90.0f, 135.0f})
        icon.Fill(Turned(Box(13, 2, 6, 28, 1), angle), GREY);
    return icon.Fill(Circle(16, 16, 10), GREY).Fill(Circle(16, 16, 4.4f), WHITE);
}

cPicture AnchorIcon()
{
    // The arc takes only the lower side, from 10 to 170 degrees. Its lowest point is y = 28, just
    // below the end of the shaft, so the two join.
    return Icon().Ring(Circle(16, 6, 3), 2.4f, BLUE).Line({{16, 9}, {16, 27}}, 3.4f, BLUE).Line({{10, 13}, {22, 13}}, 3.4f, BLUE)
        .Line(Arc(16, 17, 11, 10, 170), 3.4f, BLUE);
}

cPicture TreeIcon()
{
    // Each branch is centred on its box: 15 for the green one and 25 for the yellow one. The trunk
    // ends at 26, level with the lower branch.
    return Icon().Fill(Box(6, 10, 2, 16), GREY).Fill(Box(6, 14, 12, 2), GREY).Fill(Box(6, 24, 12, 2), GREY).Fill(Box(2, 2, 14, 8), BLUE)
        .Fill(Box(18, 12, 12, 6), GREEN)
        .Fill(Box(18, 22, 12, 6), YELLOW);
}

cPicture BoxesIcon()
{
    return Icon().Fill(Box(10, 2, 12, 12), YELLOW).Fill(Box(2, 16, 12, 12), BLUE).Fill(Box(18, 16, 12, 12), GREEN);
}

cPicture ClockIcon()
{
    // Both hands are one line, bent at the middle of the dial.
    return Icon().Fill(Circle(16, 16, 14), BLUE).Fill(Circle(16, 16, 10.6f), WHITE).Line({{16, 9}, {16, 16}, {21, 19}}, 2.6f, DARK);
}

cPicture GraphIcon()
{
    return Icon().Fill(Box(2, 4, 28, 24), DARK).Line({{6, 21}, {11, 13}, {16, 18}, {21, 9}, {26, 15}}, 2.8f, GREEN);
}

// --- Applications

cPicture ConsoleIcon()
{
    return Icon().Fill(Box(2, 4, 28, 24), DARK).Fill(Box(2, 4, 28, 4), GREY).Line({{7, 13}, {12, 18}, {7, 23}}, 3, GREEN)
        .Fill(Box(16, 22, 8, 2), WHITE);
}

cPicture SettingsIcon()
{
    cPicture icon = Icon().Fill(Box(4, 4, 24, 24, 2), PALE);
    // The first point has to name its type, because the loop can't deduce one from bare braces.
    // Each knob's y also places its track, which is 2 high and so starts at y - 1.
    for (const T_POINT knob : {T_POINT{20, 9}, {11, 16}, {18, 23}})
        icon.Fill(Box(7, knob.y - 1, 18, 2), GREY).Fill(Circle(knob.x, knob.y, 3), BLUE);
    return icon;
}

cPicture ColoursIcon()
{
    return Icon().Fill({Circle(16, 16, 14), Circle(20, 23, 3.6f)}, PALE).Fill(Circle(8, 17, 3), RED).Fill(Circle(12, 9, 3), YELLOW)
        .Fill(Circle(20, 8, 3), GREEN)
        .Fill(Circle(25, 15, 3), BLUE);
}

cPicture LettersIcon()
{
    // The upright of the second letter stands at x = 27, the right edge of the ring's circle (23 +
    // 4), so the two merge.
    return Icon().Line({{4, 26}, {11, 6}, {18, 26}}, 4, BLUE).Line({{7, 20}, {15, 20}}, 3, BLUE).Ring(Circle(23, 22, 4), 3, ORANGE)
        .Line({{27, 17}, {27, 27}}, 3, ORANGE);
}

cPicture GlobeIcon()
{
    // The two curved lines are parts of large circles centred at the far sides. They cross the
    // equator at 30 - 20 = 10 and 2 + 20 = 22, and their angles stop them before the globe's edge.
    return Icon().Fill(Circle(16, 16, 14), BLUE).Fill(Box(2, 15, 28, 2), WHITE).Fill(Box(15, 2, 2, 28), WHITE)
        .Line(Arc(30, 16, 20, 145, 215), 1.8f, WHITE)
        .Line(Arc(2, 16, 20, -35, 35), 1.8f, WHITE);
}

cPicture SearchIcon()
{
    // The handle comes first. It starts about 9.9 units from the lens's middle, inside the radius
    // of 11, so the lens covers its round end.
    return Icon().Line({{20, 20}, {27, 27}}, 5, ORANGE).Fill(Circle(13, 13, 11), DARK).Fill(Circle(13, 13, 8), SKY)
        .Line(Arc(13, 13, 5, 180, 270), 2, WHITE);
}

cPicture MeterIcon()
{
    // Both arcs share the needle's pivot (16, 17) and meet at -60 degrees. The needle points to
    // about -50, just inside the red part.
    return Icon().Fill(Circle(16, 16, 14), DARK).Line(Arc(16, 17, 9.4f, -190, -60), 3, GREEN).Line(Arc(16, 17, 9.4f, -60, 10), 3, RED)
        .Line({{16, 17}, {21, 11}}, 2.8f, WHITE)
        .Fill(Circle(16, 17, 3), WHITE);
}

cPicture TruckIcon()
{
    cPicture icon = Icon().Fill({{2, 12}, {14, 12}, {16, 4}, {26, 4}, {28, 12}, {30, 14}, {30, 20}, {2, 20}}, RED)
        .Fill({{17.4f, 12}, {18.6f, 7}, {24, 7}, {25.4f, 12}}, SKY);
    // The wheels come after the body because they overlap its lower edge at y = 20.
    for (float x : {9.0f, 24.0f})
        icon.Fill(Circle(x, 22, 6.6f), DARK).Fill(Circle(x, 22, 2.8f), PALE);
    return icon;
}
