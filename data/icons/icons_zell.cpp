// Zell's pages, tabs and languages.
#include "icons.h"
#include "palette.h"

namespace
{
cPicture StartButton(uint32_t rim, uint32_t face)
{
    // Three discs on top of each other leave rings: 1.4 of dark and 2.2 of the rim's colour. The
    // triangle's corners average to x = 16, so it looks centred.
    return Icon().Fill(Circle(16, 16, 15), DARK).Fill(Circle(16, 16, 13.6f), rim).Fill(Circle(16, 16, 11.4f), face)
        .Fill({{12.5f, 9.5f}, {23, 16}, {12.5f, 22.5f}}, WHITE);
}

cPicture ChequeredFlag()
{
    cPicture icon = Icon().Line({{6, 3}, {6, 30}}, 2.4f, GREY).Fill(Box(7, 4, 22, 16), WHITE);
    // Odd rows start one column further right, which shifts the pattern. A column is 22 / 6.0, or
    // about 3.67 wide, so row 1 starts at 10.67. The division has to stay in floating point, since
    // whole numbers would give 3.
    for (int row = 0; row < 4; ++row)
        for (int column = row % 2; column < 6; column += 2)
            icon.Fill(Box(7 + column * 22 / 6.0f, 4 + row * 4.0f, 22 / 6.0f, 4), DARK);
    return icon;
}

cPicture Lightning()
{
    return Icon().Fill({{18, 2}, {6, 18}, {14, 18}, {11, 30}, {25, 12}, {17, 12}, {21, 2}}, YELLOW);
}

cPicture Heads()
{
    // A filled half arc is closed by its straight edge and gives the shoulders. The nearer person
    // comes second and covers part of the other.
    return Icon().Fill(Circle(22, 10, 5), SKY).Fill(Arc(22, 27, 8, -180, 0), SKY).Fill(Circle(11, 12, 6), BLUE)
        .Fill(Arc(11, 30, 9.6f, -180, 0), BLUE);
}

// White, for the front end to tint.
cPicture Helmet()
{
    // The arc goes 20 degrees past level on both sides, and the box below overlaps it to form the
    // chin. The visor must come last.
    return Icon().Fill(Arc(16, 17, 13, -200, 20), WHITE).Fill(Box(4, 17, 24, 9, 3), WHITE).Fill(Box(14, 13, 15, 7, 2), DARK);
}

cPicture Stopwatch()
{
    return Icon().Fill(Box(13, 1, 6, 4), GREY).Fill(Circle(16, 18, 12), BLUE).Fill(Circle(16, 18, 9), WHITE)
        .Line({{16, 18}, {16, 12}}, 2.6f, DARK).Line({{16, 18}, {20, 20}}, 2.6f, RED);
}

cPicture Speech()
{
    // The tail goes first, so the bubble, which reaches down to 22, hides its upper edge at 20.
    return Icon().Fill({{8, 20}, {8, 29}, {17, 20}}, WHITE).Fill(Box(2, 4, 28, 18, 4), WHITE)
        .Line({{11, 18}, {16, 8}, {21, 18}}, 2.4f, BLUE).Line({{13, 14.6f}, {19, 14.6f}}, 2, BLUE);
}

cPicture Wrench()
{
    return Icon().Line({{7, 25}, {20, 12}}, 5.6f, GREY).Fill({Circle(22, 10, 7), {{22, 10}, {32, 4}, {28, 0}}}, GREY);
}

cPicture Circuit()
{
    const T_PATH road = {{6, 22}, {6, 12}, {10, 7}, {17, 7}, {19, 11}, {25, 11}, {27, 16}, {25, 23}, {18, 25}, {10, 26}};
    // The same closed path is drawn twice, wide for the road and thin for its middle line, so one
    // list of points changes both. The red line crosses the straight part at x = 6.
    return Icon().Ring(road, 6, DARK).Ring(road, 1, WHITE).Line({{3, 16}, {9, 16}}, 2, RED);
}

cPicture Eye()
{
    return Icon().Fill({{2, 16}, {8, 9}, {16, 6}, {24, 9}, {30, 16}, {24, 23}, {16, 26}, {8, 23}}, WHITE)
        .Fill(Circle(16, 16, 7), GREEN).Fill(Circle(16, 16, 3.4f), DARK);
}

cPicture Speaker()
{
    return Icon().Fill({{3, 12}, {9, 12}, {17, 4}, {17, 28}, {9, 20}, {3, 20}}, BLUE).Line(Arc(16, 16, 7, -45, 45), 2.6f, ORANGE)
        .Line(Arc(16, 16, 12, -45, 45), 2.6f, ORANGE);
}

cPicture ArrowTo(float degrees)
{
    return Icon().Fill(Turned({{10, 4}, {24, 16}, {10, 28}}, degrees), WHITE);
}

cPicture Star()
{
    T_PATH star;
    // Ten points, 36 degrees apart, alternate between 14 and 5.5 units from the middle. Turned
    // takes and returns a path, so a path of one point goes in and its front comes out.
    for (int point = 0; point < 10; ++point)
        star.push_back(Turned({{16, point % 2 ? 10.5f : 2.0f}}, point * 36.0f).front());
    return Icon().Fill(star, YELLOW);
}

cPicture SteeringWheel()
{
    return Icon().Ring(Circle(16, 16, 12), 4, DARK).Line({{5, 16}, {27, 16}}, 3.4f, GREY).Line({{16, 16}, {16, 27}}, 3.4f, GREY)
        .Fill(Circle(16, 16, 4), ORANGE);
}

cPicture TwoBars()
{
    return Icon().Fill(Box(7, 5, 7, 22, 1), WHITE).Fill(Box(18, 5, 7, 22, 1), WHITE);
}

cPicture Podium()
{
    // All three blocks end at y = 29, so a block's height has to change together with its top: 18
    // + 11, 21 + 8 and 11 + 18.
    return Icon().Fill(Box(2, 18, 9, 11), PALE).Fill(Box(21, 21, 9, 8), ORANGE).Fill(Box(11, 11, 10, 18), YELLOW)
        .Fill(Circle(16, 6, 3.4f), BLUE);
}

// --- Flags

constexpr float LEFT = 2, TOP = 7, WIDTH = 28, HEIGHT = 18;

cPicture Stripes(bool across, uint32_t first, uint32_t second, uint32_t third)
{
    cPicture       flag      = Icon();
    const uint32_t colours[] = {first, second, third};
    // Stripes across are 18 / 3 = 6 high and start at 7, 13 and 19. Upright ones are about 9.33
    // wide. The sizes are floats, so no part of a unit is lost.
    for (int stripe = 0; stripe < 3; ++stripe)
        flag.Fill(across ? Box(LEFT, TOP + stripe * HEIGHT / 3, WIDTH, HEIGHT / 3) : Box(LEFT + stripe * WIDTH / 3, TOP, WIDTH / 3, HEIGHT),
                  colours[stripe]);
    return flag;
}

// The diagonals end inside the corners, since lines have round ends.
cPicture BritishFlag()
{
    constexpr uint32_t NAVY = 0xFF1F2F7A, SCARLET = 0xFFCF1B2B;
    constexpr float    RIGHT = LEFT + WIDTH, BOTTOM = TOP + HEIGHT;
    const T_PATH       falling = {{LEFT, TOP}, {LEFT + 3, TOP}, {RIGHT, BOTTOM - 2}, {RIGHT, BOTTOM}, {RIGHT - 3, BOTTOM}, {LEFT, TOP + 2}};
    const T_PATH       rising  = {{LEFT, BOTTOM}, {LEFT, BOTTOM - 2}, {RIGHT - 3, TOP}, {RIGHT, TOP}, {RIGHT, TOP + 2}, {LEFT + 3, BOTTOM}};
    // The order makes the flag: ground, white diagonals, white cross, then the red cross, which
    // leaves 1.4 of white on each side. The 13 and 14.4 centre the crosses on 16 and don't follow
    // if LEFT, TOP or the sizes change.
    return Icon().Fill(Box(LEFT, TOP, WIDTH, HEIGHT), NAVY).Fill(falling, WHITE).Fill(rising, WHITE)
        .Fill(Box(13, TOP, 6, HEIGHT), WHITE).Fill(Box(LEFT, 13, WIDTH, 6), WHITE).Fill(Box(14.4f, TOP, 3.2f, HEIGHT), SCARLET)
        .Fill(Box(LEFT, 14.4f, WIDTH, 3.2f), SCARLET);
}
}

std::vector<cPicture> ZellIcons()
{
    // Numbered by position from 0 to 24, so a new picture belongs at the end. Several entries,
    // such as GlobeIcon and GearIcon, are shared with other icons, and a change to them shows here
    // too.
    return {StartButton(PALE, GREEN), StartButton(YELLOW, ORANGE), ChequeredFlag(), GlobeIcon(), Lightning(), GearIcon(), Heads(),
            Helmet(), Stopwatch(), Speech(), Wrench(), ExitIcon(), TruckIcon(), Circuit(), SettingsIcon(), ScreenIcon(),
            Eye(), Speaker(), ChipIcon(),
            ArrowTo(180), ArrowTo(0), Star(), SteeringWheel(), TwoBars(), Podium()};
}

std::vector<cPicture> LanguageFlags()
{
    constexpr uint32_t NAVY = 0xFF23408F, SCARLET = 0xFFE0323C, BLACK = 0xFF181818, GOLD = 0xFFF7C926;
    // The last flag has two stripes of 9 that meet at y = 16, so it is drawn directly, as Stripes
    // always makes three.
    return {BritishFlag(), Stripes(false, NAVY, WHITE, SCARLET), Stripes(true, BLACK, SCARLET, GOLD), Stripes(true, WHITE, NAVY, SCARLET),
            Icon().Fill(Box(LEFT, TOP, WIDTH, HEIGHT / 2), WHITE).Fill(Box(LEFT, TOP + HEIGHT / 2, WIDTH, HEIGHT / 2), SCARLET)};
}
