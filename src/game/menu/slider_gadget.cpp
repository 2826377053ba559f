// The look of scroll bars on pages.
#include <algorithm>

#include "game/menu/menu_internal.h"
#include "game/menu/page_helpers.h"
#include "intuition/gadget/scroll_bar.h"
#include "picasso/text/text.h"
#include "picasso/texture/bank.h"

constexpr float   ARROW_WIDTH    = 34;      // of the design's screen, as the next two
constexpr float   LINE_THICKNESS = 4;
constexpr float   BAR_THICKNESS  = 6;
constexpr int32_t SHORTEST_KNOB  = 10;      // pixels
constexpr float   TRACK_OPACITY  = 0.25f;

namespace
{
struct T_KNOB
{
    int32_t start, length;      // pixels along the track
};
}

static int32_t LastPosition(const t_gadget* gadget)
{
    const T_SCROLLBAR* bar = ScrollBarOf(gadget);
    return std::max(bar->max - (gadget->flags & GADGET_FLAGS_BOLD ? 0 : bar->page), bar->min);
}

static T_KNOB KnobOn(const t_gadget* gadget, int32_t track)
{
    const T_SCROLLBAR* bar    = ScrollBarOf(gadget);
    const int32_t      length = std::min(std::max(track * bar->page / (bar->max - bar->min), SHORTEST_KNOB), track);
    const int32_t      travel = std::max(LastPosition(gadget) - bar->min, 1);
    return {(bar->position - bar->min) * (track - length) / travel, length};
}

static void DrawVerticalBar(const t_gadget* gadget)
{
    const T_RPOS& place = gadget->screen;
    const int32_t width = Game_Scaled(BAR_THICKNESS), x = place.x + (place.w - width) / 2;
    const T_KNOB  knob  = KnobOn(gadget, place.h);
    Game_FillRect(AreaAt(x, place.y, width, place.h), Game_Colour(INK_LINE));
    Game_FillRect(AreaAt(x, place.y + knob.start, width, knob.length), Game_Colour(INK_MUTED));
}

T_RPOS Game_SliderTrack(const t_gadget* gadget)
{
    const T_RPOS& place = gadget->screen;
    const int32_t arrow = Game_Scaled(ARROW_WIDTH);
    return AreaAt(place.x + arrow, place.y, place.w - 2 * arrow, place.h);
}

static void DrawArrows(t_Window* window, t_gadget* gadget, uint32_t colour)
{
    const bool isShown = gadget == GetCurrentGadget(window) || (gadget->flags & GADGET_FLAGS_ALWAYS_HIT);
    if (!isShown || (gadget->flags & GADGET_FLAGS_PASSIVE))
        return;

    const T_SCROLLBAR* bar   = ScrollBarOf(gadget);
    const bool         wraps = bar->state & SCROLL_STATE_WRAP;
    const T_RPOS&      place = gadget->screen;
    const int32_t      width = Game_Scaled(ARROW_WIDTH);
    const T_TEXT_STYLE style = {Game_FontOfSize(FACE_BOLD, place.h * 0.9f), colour, TEXT_AT_CENTRE};
    const int32_t      y     = place.y - style.font->lineHeight / 14;       // the marks stand at the height of small letters
    if (wraps || bar->position > bar->min)
        Game_DrawText(AreaAt(place.x, y, width, place.h), "‹", style);
    if (wraps || bar->position < LastPosition(gadget))
        Game_DrawText(AreaAt(place.x + place.w - width, y, width, place.h), "›", style);
}

// A choice shows where in its list it stands, an amount how far it reaches.
static void DrawTrack(const t_gadget* gadget, uint32_t colour)
{
    const T_SCROLLBAR* bar       = ScrollBarOf(gadget);
    const T_RPOS       track     = Game_SliderTrack(gadget);
    const int32_t      thickness = Game_Scaled(LINE_THICKNESS), y = track.y + track.h - 2 * thickness;
    if (LastPosition(gadget) == bar->min)
        return;
    const T_KNOB knob = bar->state & SCROLL_STATE_WRAP ? KnobOn(gadget, track.w)
                                                       : T_KNOB{0, (bar->position - bar->min) * track.w /
                                                                   (LastPosition(gadget) - bar->min)};
    Game_FillRect(AreaAt(track.x, y, track.w, thickness), WithAlpha(colour, TRACK_OPACITY));
    Game_FillRect(AreaAt(track.x + knob.start, y, knob.length, thickness), colour);
}

static void DrawSelector(t_Window* window, t_gadget* gadget)
{
    const uint32_t colour = Game_GadgetHighlightColour(window, gadget);
    DrawArrows(window, gadget, colour);
    DrawTrack(gadget, colour);

    Game_UseText(gadget->font, colour);
    if (const t_GadgetDisplay own = ScrollBarOf(gadget)->after)
        own(window, gadget);
    else if (gadget->iconBank)
        Game_DrawImageWithin(SetBankActiveTexture(gadget->iconBank, gadget->icon), Game_SliderTrack(gadget));
    else
        Game_PrintGadgetText(gadget, gadget->name);
}

void Game_DrawSliderGadget(t_Window* window, t_gadget* gadget)
{
    T_SCROLLBAR* bar = ScrollBarOf(gadget);
    if ((gadget->flags & GADGET_FLAGS_NO_DISPLAY) || bar->max <= bar->min)
        return;
    bar->position = std::clamp(bar->position, bar->min, LastPosition(gadget));
    if (gadget->flags & GADGET_FLAGS_HORIZONTAL)
        DrawSelector(window, gadget);
    else
        DrawVerticalBar(gadget);
}
