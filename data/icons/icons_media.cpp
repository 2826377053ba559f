// The icons of the media tools.
#include "icons.h"
#include "palette.h"

// --- Applications

cPicture PictureIcon()
{
    // The hills share the lower edge of the sky, y = 28, and come last so that they stand in front
    // of it.
    return Icon().Fill(Box(2, 4, 28, 24, 2), SKY).Fill(Circle(23, 11, 3), YELLOW)
        .Fill({{2, 28}, {2, 22}, {11, 12}, {19, 21}, {23, 18}, {30, 25}, {30, 28}}, GREEN);
}

cPicture SwatchesIcon()
{
    // Four squares of 12 meet at (16, 16) and leave an even white border of 2.
    return Icon().Fill(Box(2, 2, 28, 28, 2), WHITE).Fill(Box(4, 4, 12, 12), RED).Fill(Box(16, 4, 12, 12), YELLOW)
        .Fill(Box(4, 16, 12, 12), BLUE).Fill(Box(16, 16, 12, 12), GREEN);
}

cPicture CrateIcon()
{
    // The lid is painted after the crate and hides its top edge: it reaches down to 12, while the
    // crate begins at 10.
    return Icon().Fill(Box(4, 10, 24, 18, 1), ORANGE).Fill(Box(2, 4, 28, 8, 1), YELLOW).Fill(Box(12, 16, 8, 4, 1), DARK);
}

// --- The page designer

static cPicture Frame(float y, float height, uint32_t face)
{
    // Keeps the full width of 28, so only the vertical extent is chosen. Callers keep it centred:
    // 4 with 24, or 8 with 16.
    return Icon().Fill(Box(2, y, 28, height), face);
}

// Track and knob are both laid out lying down and turned by the same angle about the middle, so
// that they stay together. DesignerIcons uses 0 and 90.
static cPicture SliderIcon(float degrees)
{
    return Icon().Fill(Turned(Box(2, 14, 28, 4), degrees), GREY).Fill(Turned(Box(12, 8, 8, 16, 1), degrees), BLUE);
}

// Works as SliderIcon does: every part has to be turned by the same angle. The two arrow heads
// mirror each other about x = 16, with tips at 4 and 28.
static cPicture ScrollBarIcon(float degrees)
{
    return Icon().Fill(Turned(Box(2, 10, 28, 12), degrees), PALE).Fill(Turned(Box(12, 10, 8, 12), degrees), BLUE)
        .Fill(Turned({{4, 16}, {9, 12}, {9, 20}}, degrees), DARK).Fill(Turned({{28, 16}, {23, 12}, {23, 20}}, degrees), DARK);
}

static cPicture FormIcon()
{
    return Frame(4, 24, PALE).Fill(Box(2, 4, 28, 6), BLUE).Fill(Box(6, 14, 20, 4), WHITE).Fill(Box(16, 20, 10, 4), ORANGE);
}

// By the numbers that the tool bar asks for. The first one stands for the tool too.
std::vector<cPicture> DesignerIcons()
{
    // The position in this list is the number, so entries can't be sorted, merged or dropped. That
    // is why FormIcon stands both at 1 and at 8, and why the two sliders are apart, at 5 and 15.
    return {
        Icon().Fill(Box(4, 4, 24, 24), WHITE).Line({{9, 16}, {14, 22}, {23, 10}}, 4, BLUE),                                 // check box
        FormIcon(),
        Frame(4, 24, WHITE).Fill(Box(2, 12, 28, 8), BLUE).Fill(Box(6, 7, 16, 2), GREY).Fill(Box(6, 23, 12, 2), GREY),       // list box
        Icon().Fill({{9, 2}, {9, 26}, {14, 21}, {18, 30}, {22, 28}, {18, 20}, {25, 20}}, WHITE),                            // selector
        Icon().Fill(Circle(16, 16, 12), WHITE).Fill(Circle(16, 16, 6), BLUE),                                               // radio button
        SliderIcon(90),
        cPicture().Line({{7, 27}, {16, 5}, {25, 27}}, 4, DARK).Line({{11, 20}, {21, 20}}, 3, DARK),                         // text
        Frame(8, 16, WHITE).Fill(Box(6, 14, 10, 4), GREY).Fill(Box(18, 10, 2, 12), DARK),                                   // string
        FormIcon(),
        TreeIcon(),
        ScrollBarIcon(0),
        ScrollBarIcon(90),
        cPicture().Line({{6, 9}, {3, 9}, {3, 27}, {29, 27}, {29, 9}, {23, 9}}, 2, DARK).Fill(Box(8, 6, 12, 6), BLUE),       // group
        Icon().Fill(Box(2, 8, 28, 16, 3), PALE).Fill(Box(10, 14, 12, 4), DARK),                                             // button
        Frame(8, 16, WHITE).Fill(Box(18, 8, 12, 16), SKY).Fill({{20, 13}, {28, 13}, {24, 20}}, DARK),                       // drop box
        SliderIcon(0),
    };
}

// --- The text grabber: a heading, a source file, a text, a define

std::vector<cPicture> TextGrabberIcons()
{
    cPicture quotes = Icon().Fill(Box(2, 6, 28, 20, 4), WHITE), hash = Icon().Fill(Box(4, 4, 24, 24, 3), GREEN);
    // One loop serves both pictures. For 12 it adds the quote with its dot at x = 11 and, in the
    // hash, the steep line from (13, 8) to (11, 24) and the level line at y = 12; for 20 it adds
    // their partners.
    for (const float at : {12.0f, 20.0f})
    {
        quotes.Fill(Circle(at - 1, 14, 3), BLUE).Line({{at + 1, 14}, {at - 1, 21}}, 2, BLUE);
        hash.Line({{at + 1, 8}, {at - 1, 24}}, 2, WHITE).Line({{8, at}, {24, at}}, 2, WHITE);
    }
    return {FolderIcon(), FileIcon(), quotes, hash};
}

// --- The sound tool: itself, a bank, the nine playback buttons, a new bank

static T_PATH Arrow(float left, float width)
{
    // Points right, with its tip at left + width and its middle at y = 16. Half a turn about the
    // picture's middle therefore makes it point left at the same height.
    return {{left, 6}, {left + width, 16}, {left, 26}};
}

// Draws the rightward button and turns each part by the same angle, so 180 gives the backward one.
// The second part is a bar for a jump to the end, otherwise another arrow whose base touches the
// first one's tip at x = 16.
static cPicture Wind(float degrees, bool toTheEnd)
{
    cPicture icon = cPicture().Fill(Turned(Arrow(4, 12), degrees), GREY);
    return icon.Fill(Turned(toTheEnd ? Box(20, 6, 6, 20) : Arrow(16, 12), degrees), GREY);
}

std::vector<cPicture> SoundIcons()
{
    const cPicture speaker = Icon().Fill({{2, 12}, {8, 12}, {16, 4}, {16, 28}, {8, 20}, {2, 20}}, BLUE)
                                 .Line(Arc(16, 16, 7, -45, 45), 2, SKY).Line(Arc(16, 16, 13, -45, 45), 2, SKY);
    // The bank is a folder with the finished speaker on it, scaled to 19.2 units from (10, 10). It
    // is used twice below, for a bank and for a new one.
    const cPicture bank = FolderIcon().Add(speaker, 0.6f, 10, 10);
    // Callers rely on the order: 0 and 1 are the tool and a bank, 2 to 10 the playback buttons,
    // and 11 the new bank.
    return {
        speaker,
        bank,
        cPicture().Fill(Box(4, 6, 4, 20), GREEN).Fill(Arrow(12, 16), GREEN),        // play from the start
        cPicture().Fill(Arrow(8, 18), GREEN),
        cPicture().Fill(Box(8, 6, 6, 20), GREY).Fill(Box(18, 6, 6, 20), GREY),
        cPicture().Fill(Box(6, 6, 20, 20), RED),
        Wind(180, true),
        Wind(180, false),
        Wind(0, false),
        Wind(0, true),
        cPicture().Line(Arc(16, 17, 10, -20, 260), 4, GREEN).Fill({{13, 1}, {23, 7}, {13, 13}}, GREEN),     // play looped
        bank,
    };
}
