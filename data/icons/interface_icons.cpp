// "IntuitionIcons": message boxes, folders, windows and files.
#include "pictures.h"

namespace
{
// Draw gets a lighter colour, its darker partner and LINE for the edge, as in RED, WINE, LINE.
// Fill takes one colour or two and adds no edge.
constexpr uint32_t LINE   = 0xFF2A3440;
constexpr uint32_t WHITE  = 0xFFFFFFFF;
constexpr uint32_t PAPER  = 0xFFE4E9EF;
constexpr uint32_t BLUE   = 0xFF4C8CE0;
constexpr uint32_t NAVY   = 0xFF1F4FA0;
constexpr uint32_t RED    = 0xFFE85A4A;
constexpr uint32_t WINE   = 0xFFB01E1E;
constexpr uint32_t YELLOW = 0xFFFFDF6B;
constexpr uint32_t AMBER  = 0xFFF0A81C;
constexpr uint32_t GREEN  = 0xFF58B368;
constexpr uint32_t MOSS   = 0xFF2B7A3E;
constexpr uint32_t STEEL  = 0xFF9AA7B5;
constexpr uint32_t SLATE  = 0xFF66727F;

// --- Message boxes

void DrawError(cCanvas& canvas)
{
    canvas.Draw(Disc(16, 16, 13), RED, WINE, LINE);
    canvas.Fill(Join({Stroke({{11, 11}, {21, 21}}, 4), Stroke({{21, 11}, {11, 21}}, 4)}), WHITE);
}

void DrawWarning(cCanvas& canvas)
{
    // A shape is a function of a spot with lower values inside, so taking 1 off moves its edge
    // outwards. The polygon is kept in the closure itself, so the shape doesn't depend on a local
    // that goes away.
    const T_SHAPE triangle = [sharp = Polygon({{16, 5}, {28, 27}, {4, 27}})](T_SPOT p) { return sharp(p) - 1; };
    canvas.Draw(triangle, YELLOW, AMBER, LINE);
    canvas.Fill(Join({Polygon({{14, 11}, {18, 11}, {17, 20}, {15, 20}}), Disc(16, 24, 2)}), LINE);
}

void DrawInformation(cCanvas& canvas)
{
    canvas.Draw(Disc(16, 16, 13), BLUE, NAVY, LINE);
    canvas.Fill(Join({Disc(16, 9, 2.3f), Box(14, 13, 18, 24), Box(12, 13, 16, 15), Box(12, 22, 20, 24)}), WHITE);
}

void DrawQuestion(cCanvas& canvas)
{
    // The polygon cuts the lower left quarter out of the ring. What is left ends at the bottom, at
    // y = 12 + 4.5 = 16.5, just where the stroke below takes over with the same width of 3.
    const T_SHAPE hook = Cut(Ring(16, 12, 4.5f, 3), Polygon({{16, 12}, {0, 12}, {0, 32}, {16, 32}}));
    canvas.Draw(Disc(16, 16, 13), GREEN, MOSS, LINE);
    canvas.Fill(Join({hook, Stroke({{16, 16.5f}, {16, 18.5f}}, 3), Disc(16, 23.5f, 2)}), WHITE);
}

// --- Folders, files and windows

void DrawFolder(cCanvas& canvas)
{
    // The back goes first: the front starts at 13 and covers the rest, so a strip from 10 to 13
    // and the tab remain in sight.
    canvas.Draw(Join({Box(4, 7, 14, 13, 1), Box(4, 10, 28, 25, 1)}), AMBER, AMBER, LINE);
    canvas.Draw(Box(4, 13, 28, 25, 1), YELLOW, AMBER, LINE);
}

void DrawParentFolder(cCanvas& canvas)
{
    DrawFolder(canvas);
    canvas.Fill(Join({Polygon({{16, 13}, {22, 19}, {10, 19}}), Box(14, 18, 18, 24)}), NAVY);
}

T_SHAPE Sheet()
{
    // The cut corner runs along x - y = 16. The fold in DrawSheet has its long side on the same
    // line, so move both together.
    return Polygon({{7, 3}, {19, 3}, {25, 9}, {25, 29}, {7, 29}});
}

void DrawSheet(cCanvas& canvas)
{
    canvas.Draw(Sheet(), WHITE, PAPER, LINE);
    canvas.Draw(Polygon({{20, 4}, {24, 8}, {20, 8}}), PAPER, STEEL, LINE);
}

void DrawUnknownFile(cCanvas& canvas)
{
    DrawSheet(canvas);
    // Small whole numbers are exact as floats, so comparing with 25 is sound; that last row stops
    // at 17, like the end of a paragraph.
    for (const float y : {13, 17, 21, 25})
        canvas.Fill(Box(10, y, y == 25 ? 17 : 22, y + 1), SLATE);
}

void DrawSetupFile(cCanvas& canvas)
{
    DrawSheet(canvas);
    // Height of the groove and place of its knob: {14, 18} gives a groove from 14 to 15 and a knob
    // from 19 to 21, standing out one unit above and below.
    for (const auto& [y, knob] : {std::pair{14, 18}, std::pair{19, 12}, std::pair{24, 16}})
    {
        canvas.Fill(Box(10, float(y), 22, float(y + 1)), SLATE);
        canvas.Draw(Box(float(knob + 1), float(y - 1), float(knob + 3), float(y + 2)), BLUE, NAVY, LINE);
    }
}

void DrawFont(cCanvas& canvas)
{
    DrawSheet(canvas);
    // At y = 20 the legs stand at about 12.9 and 19.1, so a bar from 13 to 19 meets both.
    const T_SHAPE letter = Join({Stroke({{11, 25}, {16, 12}, {21, 25}}, 2.4f), Box(13, 20, 19, 22)});
    canvas.Fill(letter, NAVY);
}

void DrawWindow(cCanvas& canvas)
{
    canvas.Draw(Box(3, 5, 29, 27, 1), WHITE, PAPER, LINE);
    canvas.Fill(Box(3, 5, 29, 11), BLUE, NAVY);
    canvas.Fill(Box(3, 11, 29, 12), LINE);
    canvas.Fill(Join({Box(25, 7, 27, 9), Box(21, 7, 23, 9)}), WHITE);
}

// --- Sessions

void DrawSession(cCanvas& canvas)
{
    canvas.Draw(Box(3, 4, 29, 22, 1), STEEL, SLATE, LINE);
    canvas.Draw(Box(6, 7, 26, 19), BLUE, NAVY, LINE);
    canvas.Fill(Join({Box(13, 23, 19, 27), Box(9, 26, 23, 29, 1)}), LINE);
    canvas.Fill(Box(8, 9, 15, 13), WHITE);
}

void DrawNewSession(cCanvas& canvas)
{
    DrawSession(canvas);
    // Drawn after the screen, as the badge has to cover its lower right corner.
    canvas.Draw(Disc(24, 23, 7), GREEN, MOSS, LINE);
    canvas.Fill(Join({Box(19, 22, 29, 24), Box(23, 18, 25, 28)}), WHITE);
}
}

// Hot spots left out here become 0. The extern declaration in pictures.h makes this const list
// visible to other files.
const std::vector<T_PICTURE> InterfaceIcons = {
    {DrawError},       {DrawWarning},  {DrawParentFolder}, {DrawInformation}, {DrawQuestion}, {DrawFolder},
    {DrawWindow},      {DrawSession},  {DrawNewSession},   {DrawWindow},      {DrawWindow},   {DrawWindow},
    {DrawWindow},      {DrawWindow},   {DrawWindow},       {DrawWindow},      {DrawWindow},   {DrawWindow},
    {DrawUnknownFile}, {DrawSetupFile}, {DrawWindow},      {DrawFont},
};
