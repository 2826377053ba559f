// Messages, files, folders and machines.
#include "icons.h"
#include "palette.h"

namespace
{
// Paper with a folded corner.
cPicture Sheet()
{
    // The sheet's outline runs straight from (20, 2) to (26, 8) instead of filling that corner,
    // and the grey triangle lies along the same edge as the fold. Pictures built on it have x from
    // 6 to 26 to work in.
    return Icon().Fill({{6, 2}, {20, 2}, {26, 8}, {26, 30}, {6, 30}}, WHITE).Fill({{20, 2}, {26, 8}, {20, 8}}, GREY);
}

// Two lines that cross in the middle.
void AddCross(cPicture* picture, float reach, float width, uint32_t colour)
{
    // The reach is measured along each axis, not along the line: a reach of 5 gives 11 and 21, so
    // both lines pass through (16, 16).
    const float low = 16 - reach, high = 16 + reach;
    picture->Line({{low, low}, {high, high}}, width, colour).Line({{high, low}, {low, high}}, width, colour);
}
}

// --- Messages

cPicture ErrorIcon()
{
    cPicture icon = Icon().Fill(Circle(16, 16, 14), RED);
    AddCross(&icon, 5, 4, WHITE);
    return icon;
}

cPicture WarningIcon()
{
    // Each corner of the triangle is made of two points, such as (15, 2) and (17, 2), which leaves
    // it blunt.
    return Icon().Fill({{15, 2}, {17, 2}, {30, 26}, {29, 28}, {3, 28}, {2, 26}}, YELLOW).Line({{16, 11}, {16, 18}}, 4, DARK)
        .Fill(Circle(16, 24, 2.2f), DARK);
}

cPicture InformationIcon()
{
    return Icon().Fill(Circle(16, 16, 14), BLUE).Fill(Circle(16, 9, 2.4f), WHITE).Line({{16, 15}, {16, 23}}, 4, WHITE);
}

cPicture QuestionIcon()
{
    // Angles start at the right and grow clockwise, so the hook begins at the left, passes over
    // the top and stops at the lower right. The point added after it leads the line back to the
    // middle, above the dot.
    T_PATH hook = Arc(16, 12, 5, -180, 70);
    hook.push_back({16, 19});
    return Icon().Fill(Circle(16, 16, 14), BLUE).Line(hook, 3.6f, WHITE).Fill(Circle(16, 24.5f, 2.2f), WHITE);
}

// --- Files and folders

cPicture FolderIcon()
{
    return Icon().Fill({{2, 6}, {12, 6}, {14, 8}, {30, 8}, {30, 26}, {2, 26}}, ORANGE).Fill(Box(2, 12, 28, 14), YELLOW);
}

cPicture OpenFolderIcon()
{
    return Icon().Fill({{2, 6}, {12, 6}, {14, 8}, {26, 8}, {26, 26}, {2, 26}}, ORANGE).Fill({{8, 14}, {30, 14}, {26, 26}, {2, 26}}, YELLOW);
}

cPicture ParentFolderIcon()
{
    // The arrow goes onto the finished folder, so a change to FolderIcon shows here too.
    return FolderIcon().Fill({{16, 10}, {24, 18}, {18, 18}, {18, 24}, {14, 24}, {14, 18}, {8, 18}}, GREEN);
}

cPicture FileIcon()
{
    return Sheet().Fill(Box(10, 12, 12, 2), GREY).Fill(Box(10, 16, 12, 2), GREY).Fill(Box(10, 20, 12, 2), GREY)
        .Fill(Box(10, 24, 8, 2), GREY);
}

cPicture SetupFileIcon()
{
    // At 0.6 the gear's 32 units shrink to 19.2. Placed at 6.4 they reach 25.6, which centres them
    // on the sheet.
    return Sheet().Add(GearIcon(), 0.6f, 6.4f, 9.4f);
}

cPicture FontFileIcon()
{
    return Sheet().Line({{11, 26}, {16, 13}, {21, 26}}, 3, BLUE).Line({{13, 22}, {19, 22}}, 2.4f, BLUE);
}

cPicture SaveIcon()
{
    return Icon().Fill({{4, 4}, {26, 4}, {28, 6}, {28, 28}, {4, 28}}, BLUE).Fill(Box(10, 4, 12, 8), PALE).Fill(Box(18, 6, 2, 4), BLUE)
        .Fill(Box(8, 16, 16, 12), WHITE);
}

cPicture ShortcutMark()
{
    // Only the lower left quarter is painted, so that the icon underneath stays visible elsewhere.
    return Icon().Fill(Box(2, 16, 14, 14), WHITE).Line({{5, 27}, {11, 21}}, 2.4f, BLUE).Fill({{6, 18}, {14, 18}, {14, 26}}, BLUE);
}

cPicture UpIcon()
{
    return Icon().Fill({{16, 4}, {28, 16}, {20, 16}, {20, 28}, {12, 28}, {12, 16}, {4, 16}}, GREEN);
}

// --- Machines

cPicture ScreenIcon()
{
    return Icon().Fill(Box(12, 22, 8, 4), GREY).Fill(Box(8, 26, 16, 2), GREY).Fill(Box(2, 4, 28, 18), DARK).Fill(Box(4, 6, 24, 14), SKY)
        .Fill({{4, 6}, {18, 6}, {10, 20}, {4, 20}}, WHITE);
}

cPicture ComputerIcon()
{
    // The screen is 18 wide from x = 2, so its middle is at 11. The stand and the foot are centred
    // there as well and must move with it.
    return Icon().Fill(Box(20, 4, 10, 24), PALE).Fill(Box(22, 8, 6, 2), GREY).Fill(Box(22, 12, 6, 2), GREY).Fill(Box(24, 22, 2, 2), GREEN)
        .Fill(Box(8, 22, 6, 4), GREY)
        .Fill(Box(4, 26, 14, 2), GREY).Fill(Box(2, 8, 18, 14), DARK).Fill(Box(4, 10, 14, 10), SKY);
}

cPicture HardDiskIcon()
{
    // The pale top covers 8 of the 14 units of height. The 6 that stay grey read as the front,
    // where the light sits.
    return Icon().Fill(Box(2, 10, 28, 14, 2), GREY).Fill(Box(2, 10, 28, 8, 2), PALE).Fill(Box(22, 20, 4, 2), GREEN);
}

cPicture RemovableDiskIcon()
{
    return Icon().Fill(Box(12, 2, 8, 8), PALE).Fill(Box(14, 4, 1.6f, 4), DARK).Fill(Box(16.4f, 4, 1.6f, 4), DARK)
        .Fill(Box(8, 10, 16, 20, 2), BLUE).Fill(Box(12, 14, 8, 2), SKY);
}

cPicture NetworkDiskIcon()
{
    return Icon().Fill(Box(15, 18, 2, 8), GREEN).Fill(Box(2, 26, 28, 2), GREEN).Fill(Box(12, 24, 8, 6), GREEN)
        .Fill(Box(2, 4, 28, 14, 2), GREY).Fill(Box(2, 4, 28, 8, 2), PALE)
        .Fill(Box(22, 14, 4, 2), GREEN);
}

cPicture CompactDiskIcon()
{
    // The two wedges are half a turn apart: (24, 5) becomes (32 - 24, 32 - 5), or (8, 27). The hub
    // comes after them, because it has to hide their points in the middle.
    return Icon().Fill(Circle(16, 16, 14), PALE).Fill({{16, 16}, {24, 5}, {29, 11}}, SKY).Fill({{16, 16}, {8, 27}, {3, 21}}, YELLOW)
        .Fill(Circle(16, 16, 5), GREY)
        .Fill(Circle(16, 16, 2), WHITE);
}

cPicture ChipIcon()
{
    cPicture icon = Icon();
    // Pins run across the whole chip, and the body drawn later hides their middles, leaving 4
    // units at each end. Starts of 8, 15 and 22 with a width of 2 are symmetric about 16.
    for (float at : {8.0f, 15.0f, 22.0f})
        icon.Fill(Box(at, 2, 2, 28), GREY).Fill(Box(2, at, 28, 2), GREY);
    return icon.Fill(Box(6, 6, 20, 20), GREEN).Fill(Box(12, 12, 8, 8), PALE);
}

cPicture KeyboardIcon()
{
    cPicture icon = Icon().Fill(Box(2, 8, 28, 16, 1), PALE);
    // Keys are 3 wide at a pitch of 4, so 1 unit stays free between them. The half unit centres
    // the rows: they run from 4.5 to 27.5.
    for (float x : {4.0f, 8.0f, 12.0f, 16.0f, 20.0f, 24.0f})
        icon.Fill(Box(x + 0.5f, 10, 3, 2.6f), DARK).Fill(Box(x + 0.5f, 14, 3, 2.6f), DARK);
    return icon.Fill(Box(8, 19, 16, 2.6f), DARK);
}

cPicture MouseIcon()
{
    // A radius of 8 is half the body's width, which rounds both ends completely.
    return Icon().Fill(Box(8, 2, 16, 28, 8), PALE).Fill(Box(15, 2, 2, 12), GREY).Fill(Box(8, 14, 16, 2), GREY)
        .Fill(Box(14, 6, 4, 6, 1.8f), BLUE);
}
