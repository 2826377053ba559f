// Swatches, bars and boxes of one colour: creation and look. Mouse and keyboard are in colour_drag.cpp.
#include "intuition/gadget/colour_gadget.h"

#include <algorithm>

#include "intuition/gadget/colour_internal.h"
#include "intuition/gadget/gadget_type.h"
#include "intuition/intuition_base.h"
#include "intuition/look/draw.h"
#include "picasso/draw/draw.h"
#include "picasso/picasso_base.h"
#include "picasso/raster/colour.h"
#include "picasso/texture/bank.h"

// Upper end of each channel except hue, which is counted in degrees.
constexpr float FULL = 255.0f;

// The packed form wins where there is one, so a change made only to rgb doesn't show until packed
// follows. The result is opaque whatever alpha the colour has.
uint32_t ShownColour(const t_gadget* gadget)
{
    const T_COLOUR_GADGET* colour = ColourGadgetOf(gadget);
    return ALPHA_OPAQUE | (colour->packed ? *colour->packed : GetConstantTRGBA(colour->rgb));
}

// --- Channels

float HighestValue(uint16_t channel)
{
    constexpr float WHOLE_CIRCLE = 360.0f;
    // Callers multiply a fraction by this, or divide a value by it: one half means 180 for hue and
    // 127.5 for the other channels.
    return channel == CHANNEL_HUE ? WHOLE_CIRCLE : FULL;
}

// Any channel not named in a case reads as intensity, just as SetChannel writes it.
static float ValueOf(const T_COLOUR_GADGET* colour, uint16_t channel)
{
    switch (channel)
    {
    case CHANNEL_RED:        return colour->rgb->r;
    case CHANNEL_GREEN:      return colour->rgb->g;
    case CHANNEL_BLUE:       return colour->rgb->b;
    case CHANNEL_HUE:        return colour->hsi->hue;
    case CHANNEL_SATURATION: return colour->hsi->saturation;
    default:                 return colour->hsi->intensity;
    }
}

// Writes one channel; the caller brings the other form into line.
void SetChannel(T_RGBA* rgb, T_HSIA* hsi, uint16_t channel, float value)
{
    // Touches only the form that the channel belongs to, so the pointer to the other may be null;
    // DisplayColourBox relies on this.
    switch (channel)
    {
    case CHANNEL_RED:        rgb->r = value; break;
    case CHANNEL_GREEN:      rgb->g = value; break;
    case CHANNEL_BLUE:       rgb->b = value; break;
    case CHANNEL_HUE:        hsi->hue = value; break;
    case CHANNEL_SATURATION: hsi->saturation = value; break;
    default:                 hsi->intensity = value; break;
    }
}

// Gives the two channels that a box varies while the third stays fixed. The table is indexed by
// the fixed channel, so its rows must keep the order of the channel numbers; with green fixed,
// blue runs across and red upwards. Both channels of a row belong to the same form, which
// ColourWith and ChooseAt depend on. Numbers past the end use the last row.
T_COLOUR_PLANE PlaneOf(uint16_t fixedChannel)
{
    constexpr T_COLOUR_PLANE PLANES[] = {
        {CHANNEL_GREEN, CHANNEL_BLUE},
        {CHANNEL_BLUE, CHANNEL_RED},
        {CHANNEL_RED, CHANNEL_GREEN},
        {CHANNEL_SATURATION, CHANNEL_INTENSITY},
        {CHANNEL_HUE, CHANNEL_INTENSITY},
        {CHANNEL_HUE, CHANNEL_SATURATION},
    };
    return PLANES[std::min<size_t>(fixedChannel, std::size(PLANES) - 1)];
}

// A colour with two of its channels changed; the same channel twice changes one.
static uint32_t ColourWith(T_RGBA rgb, T_HSIA hsi, T_COLOUR_PLANE plane, float across, float up)
{
    // Both colours are passed by value, so trying out a channel here leaves the gadget's own
    // colour as it is.
    SetChannel(&rgb, &hsi, plane.across, across * HighestValue(plane.across));
    SetChannel(&rgb, &hsi, plane.up, up * HighestValue(plane.up));
    // Only rgb is packed, so a change in the HSI form has to be converted first. After a change in
    // rgb the local hsi is out of date, but nothing reads it again.
    if (plane.across >= CHANNEL_HUE)
        HSIToRGB(&hsi, &rgb);
    return ALPHA_OPAQUE | GetConstantTRGBA(&rgb);
}

// --- Look

static void DrawBorder(const T_RPOS& r)
{
    DrawWorkBorder(r.x, r.y, r.w, r.h, SchemeColour(COLOUR_EDGE_HI), SchemeColour(COLOUR_EDGE_LO));
}

// Both positions are fractions from 0 to 1. The vertical one counts from the bottom: 0.25 in a
// height of 100 lies 75 below the top. Without an icon bank there is no marker.
static void DrawMarker(const t_gadget* gadget, float across, float up)
{
    const T_RPOS& r = gadget->screen;
    if (gadget->iconBank)
        DrawImage(gadget->iconBank, gadget->icon, static_cast<float>(r.x) + across * r.w, static_cast<float>(r.y) + (1.0f - up) * r.h);
}

static void DisplayColourFlat(t_Window*, t_gadget* gadget)
{
    const T_RPOS& r = gadget->screen;
    DrawRectangle(r.x, r.y, r.w, r.h, ShownColour(gadget));
    DrawBorder(r);
}

static void DisplayColourBar(t_Window*, t_gadget* gadget)
{
    constexpr int32_t SEGMENTS = 6;

    const T_COLOUR_GADGET* colour   = ColourGadgetOf(gadget);
    const T_RPOS&          r        = gadget->screen;
    const bool             vertical = (gadget->flags & GADGET_FLAGS_VERTICAL) != 0;
    const int32_t          length   = vertical ? r.h : r.w;
    // The same channel in both directions makes ColourWith vary just this one.
    const T_COLOUR_PLANE   line     = {colour->channel, colour->channel};
    for (int32_t i = 0; i < SEGMENTS; ++i)
    {
        // Both ends are computed from the full length instead of adding up a rounded step, so the
        // segments meet without gaps and the last one reaches the edge. A length of 100 is cut at
        // 0, 16, 33, 50, 66, 83 and 100.
        const int32_t  start = length * i / SEGMENTS;
        const int32_t  end   = length * (i + 1) / SEGMENTS;
        const float    low   = static_cast<float>(i) / SEGMENTS;
        const float    high  = static_cast<float>(i + 1) / SEGMENTS;
        // Each segment blends between the colours at its two ends. On a hue bar these ends lie 60
        // degrees apart.
        const uint32_t first = ColourWith(*colour->rgb, *colour->hsi, line, low, low);
        const uint32_t last  = ColourWith(*colour->rgb, *colour->hsi, line, high, high);
        // A vertical bar grows upwards, so the higher colour goes to the two top corners. In a
        // height of 100 the first segment starts 84 below the top and is 16 high.
        if (vertical)
            DrawGradientRectangle(r.x, r.y + r.h - end, r.w, end - start, last, last, first, first, false);
        else
            DrawGradientRectangle(r.x + start, r.y, end - start, r.h, first, last, first, last, false);
    }
    DrawBorder(r);
    const float value = ValueOf(colour, colour->channel) / HighestValue(colour->channel);
    // The marker sits at the value along the bar and in the middle of its thickness.
    DrawMarker(gadget, vertical ? 0.5f : value, vertical ? value : 0.5f);
}

static void DisplayColourBox(t_Window*, t_gadget* gadget)
{
    constexpr int32_t CELL_WIDTH   = 50;
    constexpr int32_t FEWEST_CELLS = 4;
    constexpr int32_t PURE_HUES    = 6;     // between which the colours blend evenly

    const T_COLOUR_GADGET* colour = ColourGadgetOf(gadget);
    const T_RPOS&          r      = gadget->screen;
    const T_COLOUR_PLANE   plane  = PlaneOf(colour->channel);
    const int32_t          needed = std::max(r.w / CELL_WIDTH, FEWEST_CELLS);
    // With hue across, the count is rounded up to a multiple of six so that every pure hue falls
    // on a cell edge. A width of 400 needs 8 cells and gets 12; a narrow box needs 4 and gets 6.
    // The same count is used for the rows.
    const int32_t          cells  = plane.across == CHANNEL_HUE ? (needed + PURE_HUES - 1) / PURE_HUES * PURE_HUES : needed;

    // A dark or grey colour would leave nothing to choose from.
    T_HSIA hsi = *colour->hsi;
    // Only the local copy is raised to full saturation or intensity, so the gadget's colour stays
    // as it is. A fixed hue is kept, since every hue leaves a full range to choose from.
    if (colour->channel >= CHANNEL_SATURATION && !(colour->flags & COLOUR_SHOW_ACTUAL))
        SetChannel(nullptr, &hsi, colour->channel, FULL);

    // Row 0 is the top, where the upward channel is at its highest. Neighbouring cells compute the
    // same colour for a shared corner, so the gradients join without a seam.
    const auto colourAt = [&](int32_t column, int32_t row)
    { return ColourWith(*colour->rgb, hsi, plane, static_cast<float>(column) / cells, 1.0f - static_cast<float>(row) / cells); };
    for (int32_t row = 0; row < cells; ++row)
        for (int32_t column = 0; column < cells; ++column)
        {
            const int32_t x0 = r.x + r.w * column / cells, x1 = r.x + r.w * (column + 1) / cells;
            const int32_t y0 = r.y + r.h * row / cells, y1 = r.y + r.h * (row + 1) / cells;
            DrawGradientRectangle(x0, y0, x1 - x0, y1 - y0, colourAt(column, row), colourAt(column + 1, row), colourAt(column, row + 1),
                                  colourAt(column + 1, row + 1), false);
        }
    DrawBorder(r);
    DrawMarker(gadget, ValueOf(colour, plane.across) / HighestValue(plane.across), ValueOf(colour, plane.up) / HighestValue(plane.up));
}

// --- Creation

bool IsColourGadget(const t_gadget* gadget)
{
    // The input handler identifies the type: swatches, bars and boxes share it, and their display
    // function tells them apart. ChooseAt treats whatever is neither flat nor a bar as a box.
    return gadget->input == ControlColour;
}

bool IsColourFlat(const t_gadget* gadget)
{
    return gadget->display == DisplayColourFlat;
}

bool IsColourBar(const t_gadget* gadget)
{
    return gadget->display == DisplayColourBar;
}

static t_Node* InitColourGadget(t_gadget* gadget, const T_GADGETOBJECTINIT* init, t_GadgetDisplay display)
{
    // The structure is copied, but the rgb, hsi and packed pointers in it still lead to the
    // caller's values, which must outlive the gadget. The first two are used without a test for
    // null; packed may be null. If there is no type data or no memory, the handlers below are not
    // set and IsColourGadget doesn't recognise the gadget as one of these.
    T_COLOUR_GADGET* colour = init->type_data ? NewTypeData<T_COLOUR_GADGET>(gadget) : nullptr;
    if (!colour)
        return nullptr;
    *colour          = *static_cast<const T_COLOUR_GADGET*>(init->type_data);
    gadget->iconBank = static_cast<T_TEXTURE_BANK*>(FindNode(_PicassoBase->textureBanks.head, "MousePointers"));
    gadget->icon     = POINTER_COLOUR;
    gadget->pointer  = POINTER_COLOUR;
    gadget->display  = display;
    gadget->input    = ControlColour;
    // Replaces plain freeing of the data, because a gadget may go away while its swatch is still
    // being dragged.
    gadget->free     = FreeColourGadget;
    SetGadgetFlag(gadget, GADGET_FLAGS_SOLID | GADGET_FLAGS_CURSOR, true);
    SetGadgetActionMask(gadget, init, ACT_LMOUSE_UP | ACT_LMOUSE_DOWN | ACT_LMOUSE_DBL);
    return nullptr;
}

t_Node* InitColourFlat(t_gadget* gadget, const T_GADGETOBJECTINIT* init)
{
    return InitColourGadget(gadget, init, DisplayColourFlat);
}

t_Node* InitColourBar(t_gadget* gadget, const T_GADGETOBJECTINIT* init)
{
    return InitColourGadget(gadget, init, DisplayColourBar);
}

t_Node* InitColourBox(t_gadget* gadget, const T_GADGETOBJECTINIT* init)
{
    return InitColourGadget(gadget, init, DisplayColourBox);
}

// Lets a new gadget be set up from an existing one. The type data points at the gadget's own
// structure, so it must be used while that gadget still exists; a gadget created from it shares
// the same colour values. For other gadget types init stays untouched.
void CopyColourInit(const t_gadget* gadget, T_GADGETOBJECTINIT* init)
{
    if (!IsColourGadget(gadget))
        return;
    init->type_data = gadget->data;
    init->icon_bank = gadget->iconBank;
}
