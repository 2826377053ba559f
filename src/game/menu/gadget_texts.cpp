// The texts of gadgets: outlines, labels, and values in words.
#include <algorithm>

#include "exec/core/log.h"
#include "game/menu/menu_internal.h"
#include "game/menu/page_helpers.h"
#include "picasso/raster/colour.h"
#include "picasso/text/text.h"

constexpr uint32_t TEXT_COLOUR = 1;     // among a gadget's colours

// --- Outlines and shadows

static void PrintAt(int32_t x, int32_t y, const char* text)
{
    SetConsoleXY(x, y);
    // The format keeps percent signs in the text from being read as conversions.
    Print("%s", text);
}

// Prints just the four shifted copies, in the current colour: the text itself is left to the
// caller. The transparency set here stays set.
void Game_PrintOutlined(const char* text, int32_t x, int32_t y, int32_t offset, uint8_t alpha)
{
    SetFontTransparency(alpha);
    PrintAt(x + offset, y, text);
    PrintAt(x, y + offset, text);
    PrintAt(x - offset, y, text);
    PrintAt(x, y - offset, text);
}

static void PrintOverCopies(const char* text, std::initializer_list<std::pair<int32_t, int32_t>> offsets, uint32_t colour)
{
    int16_t x, y;
    // The position is read before anything is printed, since every copy moves it. The text comes
    // last, in its own colour, so that it lies over the copies.
    GetConsoleXY(&x, &y);
    const uint32_t own = _FontBase.colour;
    SetConsoleColour(colour);
    for (const auto& [dx, dy] : offsets)
        PrintAt(x + dx, y + dy, text);
    SetConsoleColour(own);
    PrintAt(x, y, text);
}

void Game_PrintThickOutlined(const char* text, int32_t dx, int32_t dy, uint32_t colour)
{
    PrintOverCopies(text, {{0, -dy}, {0, dy}, {-dx, 0}, {dx, 0}, {dx, dy}, {-dx, dy}, {-dx, -dy}, {dx, -dy}}, colour);
}

void Game_PrintShadowed(const char* text, int32_t dx, int32_t dy, uint32_t colour)
{
    PrintOverCopies(text, {{dx, dy}}, colour);
}

// --- In boxes and gadgets

static void PrintInBox(const T_RPOS& box, const char* text, T_TEXT_ALIGNMENT alignment)
{
    // Without an active font nothing is drawn. The font base keeps alpha and colour apart, so they
    // are joined here.
    if (_FontBase.activeFont)
        Game_DrawText(box, text, {_FontBase.activeFont, _FontBase.alpha | _FontBase.colour, alignment});
}

static T_TEXT_ALIGNMENT LeftOrCentre(const t_gadget* gadget)
{
    return gadget->flags & GADGET_FLAGS_LEFT_JUSTIFY ? TEXT_AT_LEFT : TEXT_AT_CENTRE;
}

void Game_PrintCentered(int32_t x, int32_t y, int32_t width, int32_t height, const char* text)
{
    PrintInBox(AreaAt(x, y, width, height), text, TEXT_AT_CENTRE);
}

void Game_PrintRightAligned(int32_t x, int32_t y, int32_t width, int32_t height, const char* text)
{
    // In units of the design. The box moves right without getting narrower: at a scale of 2 its
    // right edge lies 9 pixels beyond x + width.
    constexpr float OVERHANG = 4.5f;
    PrintInBox(AreaAt(x + static_cast<int32_t>(Game_InterfaceScaleX() * OVERHANG), y, width, height), text, TEXT_AT_RIGHT);
}

void Game_PrintGadgetText(const t_gadget* gadget, const char* text)
{
    // A slider is known by its display function; its text goes into the track, clear of the
    // arrows.
    const bool hasArrows = gadget->display == Game_DrawSliderGadget;
    PrintInBox(hasArrows ? Game_SliderTrack(gadget) : gadget->screen, text, LeftOrCentre(gadget));
}

void Game_PrintLabelText(const t_gadget* gadget, const char* text)
{
    // The box is one line of the active font high, so the text stays at the gadget's top however
    // tall that is.
    PrintInBox(AreaAt(gadget->screen.x, gadget->screen.y, gadget->screen.w, GetActiveFontHeight()), text, LeftOrCentre(gadget));
}

void Game_PrintGadgetLabel(t_Window*, t_gadget* gadget)
{
    constexpr float MARGIN = 5.5f;
    const int32_t   margin = static_cast<int32_t>(Game_InterfaceScaleX() * MARGIN);
    const T_RPOS&   place  = gadget->screen;
    // Right only if that flag stands alone; with both set, LeftOrCentre decides for the left. With
    // neither, the label is centred.
    const bool      isRight = (gadget->flags & (GADGET_FLAGS_LEFT_JUSTIFY | GADGET_FLAGS_RIGHT_JUSTIFY)) == GADGET_FLAGS_RIGHT_JUSTIFY;
    SetConsoleColour(gadget->flags & GADGET_FLAGS_DISABLED ? Game_Colour(INK_DISABLED) : gadget->colour[TEXT_COLOUR]);
    PrintInBox(AreaAt(place.x + margin, place.y, place.w - 2 * margin, place.h), gadget->name,
               isRight ? TEXT_AT_RIGHT : LeftOrCentre(gadget));
}

// Sets the console's colour as well as returning it. Disabled comes before focus: such a gadget
// has the same ink whether or not it is the current one, while an enabled one is darkened unless
// it is current.
uint32_t Game_GadgetHighlightColour(t_Window* window, t_gadget* gadget)
{
    constexpr uint8_t DIMMING = 90;
    uint32_t          colour  = gadget->colour[TEXT_COLOUR];
    if (gadget->flags & GADGET_FLAGS_DISABLED)
        colour = Game_Colour(INK_DISABLED);
    else if (gadget != GetCurrentGadget(window))
        colour = DarkenColour(colour, DIMMING);
    ClearFontBackground();
    SetConsoleColour(colour);
    return colour;
}

// --- Values in words

void Game_ShowDecibels(t_Window*, t_gadget* gadget)
{
    Game_PrintGadgetText(gadget, FormatText(" %d dB", Game_GetSliderValue(gadget)));
}

void Game_ShowPercent(t_Window*, t_gadget* gadget)
{
    Game_PrintGadgetText(gadget, FormatText(" %d %c", Game_GetSliderValue(gadget), '%'));
}

void Game_ShowNumber(t_Window*, t_gadget* gadget)
{
    Game_PrintGadgetText(gadget, FormatText(" %d", Game_GetSliderValue(gadget)));
}

void Game_ShowDuration(t_Window*, t_gadget* gadget)
{
    constexpr int32_t MINUTE  = 60;
    const int32_t     seconds = Game_GetSliderValue(gadget);
    // Minutes are whole ones, rounded down: 59 gives "59 s", and both 60 and 119 give "1 mn".
    Game_PrintGadgetText(gadget, seconds < MINUTE ? FormatText(" %d s", seconds) : FormatText(" %d mn", seconds / MINUTE));
}

// The number of names comes from the array itself. A value outside it shows the nearest end: 9
// with 8 names shows the last, -1 the first.
template <size_t count>
static void ShowName(const t_gadget* gadget, const char* const (&names)[count])
{
    Game_PrintGadgetText(gadget, FormatText(" %s", names[std::clamp<int32_t>(Game_GetSliderValue(gadget), 0, count - 1)]));
}

void Game_ShowEnvironmentMode(t_Window*, t_gadget* gadget)
{
    // The order is that of the slider's values, from 0 to 6. The last four rely on the reflection
    // texts having consecutive numbers.
    ShowName(gadget, {Game_Text(GAME_TEXT_LOW), Game_Text(GAME_TEXT_MEDIUM), Game_Text(GAME_TEXT_HIGH), Game_Text(GAME_TEXT_REFLECTIONS),
                      Game_Text(GAME_TEXT_REFLECTIONS + 1), Game_Text(GAME_TEXT_REFLECTIONS + 2), Game_Text(GAME_TEXT_REFLECTIONS + 3)});
}

void Game_ShowQualityLevel(t_Window*, t_gadget* gadget)
{
    // Here too the place in the list is the value: 0 is off, 7 the maximum. A new level needs its
    // name at the same place.
    ShowName(gadget, {Game_Text(GAME_TEXT_OFF), Game_Text(GAME_TEXT_MINIMUM), Game_Text(GAME_TEXT_LOW), Game_Text(GAME_TEXT_MEDIUM),
                      Game_Text(GAME_TEXT_GOOD), Game_Text(GAME_TEXT_HIGH), Game_Text(GAME_TEXT_VERY_HIGH), Game_Text(GAME_TEXT_MAXIMUM)});
}
