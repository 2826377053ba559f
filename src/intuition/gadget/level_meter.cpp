/*
 * Shows an array of numbers as bars, with the gadget's name below. The array is read through a
 * pointer at each display, so new values appear without a call to this code. A refresh function,
 * if there is one, runs first and can point the meter at its values. Bar width and margin are
 * worked out at creation from the gadget's width and the number of values.
 */
#include "intuition/gadget/level_meter.h"

#include <algorithm>

#include "intuition/gadget/gadget_type.h"
#include "intuition/intuition_base.h"
#include "intuition/window/clip.h"
#include "picasso/draw/draw.h"
#include "picasso/text/text.h"

static int32_t ValueAt(const t_gadget* gadget, const T_VU_METER* meter, uint32_t index)
{
    // The pointer has no type, so the gadget type alone decides how wide an element is.
    if (gadget->gadgetType == GADGET_TYPE_VU_16)
        return static_cast<const int16_t*>(meter->values)[index];
    return static_cast<const int32_t*>(meter->values)[index];
}

static void DrawBars(const t_gadget* gadget, const T_VU_METER* meter)
{
    // The difference of two 32-bit limits may not fit into 32 bits. An empty range must stop here,
    // as the height is divided by it.
    const int64_t range = int64_t{meter->max} - meter->min;
    if (!meter->values || range <= 0)
        return;
    const T_RPOS& r = gadget->screen;
    int32_t       x = r.x + meter->margin;
    for (uint32_t i = 0; i < meter->count; ++i, x += meter->barWidth + 1)
    {
        const int64_t value  = std::clamp(ValueAt(gadget, meter, i), meter->min, meter->max);
        // The border's two rows are left out. From 0 to 100, a value of 25 in a gadget 42 high
        // gives 25 * 40 / 100 = 10 pixels.
        const int32_t height = static_cast<int32_t>((value - meter->min) * std::max(r.h - 2, 0) / range);
        DrawRectangle(x, r.y + r.h - 1 - height, meter->barWidth, height, meter->barColour);
    }
}

static void DrawLabelBelow(const t_gadget* gadget)
{
    const T_RPOS& r = gadget->screen;
    const T_RECT& w = WindowClip.window;
    // The name lies below the gadget's own rectangle, so the clip is set to the window's before
    // printing.
    ClipInsideWindow(w.x0, w.y0, w.x1, w.y1);
    SetConsoleXY(r.x + (r.w - GetStringWidth(gadget->name)) / 2, r.y + r.h + 1);
    SetConsoleColour(SchemeColour(COLOUR_WORK_TEXT));
    Print("%s", gadget->name);
}

static void DisplayLevelMeter(t_Window* window, t_gadget* gadget)
{
    T_VU_METER*   meter = static_cast<T_VU_METER*>(gadget->data);
    const T_RPOS& r     = gadget->screen;
    if (meter->refresh)
        meter->refresh(meter, gadget);
    if (meter->before)
        meter->before(window, gadget);
    DrawFlatWorkBorder(r.x, r.y, r.w, r.h, SchemeColour(COLOUR_EDGE_HI), SchemeColour(COLOUR_EDGE_LO));
    DrawBars(gadget, meter);
    DrawLabelBelow(gadget);
}

t_Node* InitLevelMeter(t_gadget* gadget, const T_GADGETOBJECTINIT* init)
{
    // With a refresh function the values start as null, and no bars are drawn until it sets them.
    T_VU_METER* meter = NewTypeData<T_VU_METER>(gadget);
    if (!meter)
        return nullptr;
    *meter = {.source = init->type_data, .refresh = init->refresh, .before = init->user_display, .min = init->min, .max = init->max,
              .values = init->refresh ? nullptr : init->type_data, .flags = init->flags, .count = init->value_count,
              .barColour = init->bar_colour};
    if (const int32_t count = meter->count)
    {
        // Each bar has a gap of one pixel. A width of 100 and 8 values give bars of 11 and a
        // margin of 2. With no values this is skipped, as it would divide by zero.
        meter->barWidth = static_cast<uint16_t>(std::max((gadget->rect.w - count - 2) / count, 0));
        meter->margin   = static_cast<uint16_t>(std::max((gadget->rect.w - count * (meter->barWidth + 1)) / 2, 0));
    }
    gadget->display = DisplayLevelMeter;
    SetGadgetFlag(gadget, GADGET_FLAGS_PASSIVE, true);     // it shows, no more
    SetGadgetActionMask(gadget, init, 0);
    return nullptr;
}
