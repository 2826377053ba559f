/*
 * Shows a number between two limits as a knob on a track and lets mouse and keys change it.
 * Drawing turns the value into the knob's screen position and stores it in T_SLIDER. A press
 * compares the pointer with that stored position, so input relies on an earlier drawing. The press
 * picks a state: dragging when it hits the knob, stepping down or up when it hits the track on
 * either side. HoldSlider then carries on in that state until the button is released. Changes of
 * the value pass through SetValue, which keeps it within the limits.
 */
#include "intuition/gadget/slider.h"

#include <algorithm>

#include "intuition/gadget/gadget_type.h"
#include "intuition/intuition_base.h"
#include "intuition/look/draw.h"
#include "picasso/draw/draw.h"

constexpr uint32_t SOUND_DRAG  = 2;
constexpr uint32_t SOUND_PRESS = 3;
constexpr int32_t  KNOB_MARGIN = 1;     // on both ends of the track

static bool IsVertical(const t_gadget* gadget)
{
    return (gadget->flags & GADGET_FLAGS_VERTICAL) != 0;
}

// Takes 64 bits so that callers can add a step near the ends of the 32-bit range and still be
// clamped instead of overflowing. The inner max keeps the upper bound from lying below the lower
// one, which std::clamp doesn't allow: with min 10 and max 5 the value becomes 10.
static void SetValue(T_SLIDER* slider, int64_t value)
{
    slider->value = static_cast<int32_t>(std::clamp<int64_t>(value, slider->min, std::max(slider->min, slider->max)));
}

// --- Along the slider

// Pixels that the knob can move.
static int32_t RoomOf(const t_gadget* gadget)
{
    const T_SLIDER* slider = SliderOf(gadget);
    const int32_t   room   = IsVertical(gadget) ? slider->trackHeight - slider->knobHeight : slider->trackWidth - slider->knobWidth;
    // A track of 100 pixels with a knob of 20 leaves 100 - 20 - 2 = 78. A knob longer than its
    // track gives 0, which DragSlider tests before it divides by the room.
    return std::max(room - 2 * KNOB_MARGIN, 0);
}

// Pixels from the start of the track to the start of the knob, along the slider's direction. With
// 78 pixels of room, limits 0 and 10 and a value of 5 it is 1 + 78 * 5 / 10 = 40.
static int32_t KnobOffset(const t_gadget* gadget)
{
    const T_SLIDER* slider = SliderOf(gadget);
    const int64_t   range  = int64_t{slider->max} - slider->min;
    // Clamped here as well, because the fields of T_SLIDER can be set without SetValue, and a
    // value outside the limits would put the knob off the track.
    const int64_t   value  = std::clamp<int64_t>(slider->value, slider->min, std::max(slider->min, slider->max)) - slider->min;
    // The product is formed in 64 bits, as value is an int64_t. An empty or reversed range would
    // divide by zero or run backwards, so the knob then rests at the start.
    return KNOB_MARGIN + (range > 0 ? static_cast<int32_t>(RoomOf(gadget) * value / range) : 0);
}

// Below 0 before the knob, 0 on it, above 0 past it.
static int32_t SideOfKnob(const t_gadget* gadget, int32_t x, int32_t y)
{
    // Compares along the slider's direction alone; how far the pointer strays sideways doesn't
    // matter. A knob drawn at 40 with a length of 20 covers 40 to 59, so 60 already counts as past
    // it.
    const T_SLIDER* slider = SliderOf(gadget);
    const int32_t   offset = IsVertical(gadget) ? y - slider->knobY : x - slider->knobX;
    const int32_t   length = IsVertical(gadget) ? slider->knobHeight : slider->knobWidth;
    return offset < 0 ? -1 : offset < length ? 0 : 1;
}

// --- Look

// On both sides of the knob: lines are drawn after all boxes and would show through it.
static void DrawTrack(const t_gadget* gadget, int32_t x, int32_t y)
{
    // Reads knobX and knobY, so DisplaySlider has to set them first.
    const T_SLIDER* slider = SliderOf(gadget);
    const uint32_t  light  = SchemeColour(COLOUR_EDGE_HI);
    const uint32_t  shade  = SchemeColour(COLOUR_EDGE_LO);
    const int32_t   w      = slider->trackWidth;
    const int32_t   h      = slider->trackHeight;
    DrawRectangle(x, y, w, h, SchemeColour(COLOUR_SYSTEM_AREA));
    if (IsVertical(gadget))
    {
        // Each piece of the border stays open towards the knob. With the track at y 200, 100 high,
        // and a 20 pixel knob at 240, the upper piece is 40 high and the lower one runs from 260
        // for another 40.
        const int32_t end = slider->knobY + slider->knobHeight;
        DrawWorkBorderSides(x, y, w, slider->knobY - y, light, shade, BORDER_TOP | BORDER_LEFT | BORDER_RIGHT);
        DrawWorkBorderSides(x, end, w, y + h - end, light, shade, BORDER_LEFT | BORDER_RIGHT | BORDER_BOTTOM);
        return;
    }
    const int32_t end = slider->knobX + slider->knobWidth;
    DrawWorkBorderSides(x, y, slider->knobX - x, h, light, shade, BORDER_TOP | BORDER_LEFT | BORDER_BOTTOM);
    DrawWorkBorderSides(end, y, x + w - end, h, light, shade, BORDER_TOP | BORDER_RIGHT | BORDER_BOTTOM);
}

static void DisplaySlider(t_Window* window, t_gadget* gadget)
{
    T_SLIDER*     slider = SliderOf(gadget);
    const T_RPOS& r      = gadget->screen;
    // The gadget's rectangle can be larger than the track, so the track is centred in it.
    // DragSlider repeats this calculation and must be changed along with it.
    const int32_t trackX = r.x + (r.w - slider->trackWidth) / 2;
    const int32_t trackY = r.y + (r.h - slider->trackHeight) / 2;
    // Along the slider the knob follows the value; across it, it is centred on its own, since its
    // thickness may differ from the track's. Both positions are stored before DrawTrack uses them
    // and stay for the hit tests of later input.
    slider->knobX = static_cast<int16_t>(IsVertical(gadget) ? r.x + (r.w - slider->knobWidth) / 2 : trackX + KnobOffset(gadget));
    slider->knobY = static_cast<int16_t>(IsVertical(gadget) ? trackY + KnobOffset(gadget) : r.y + (r.h - slider->knobHeight) / 2);
    DrawTrack(gadget, trackX, trackY);

    const bool active = HasFocus(window, gadget) || IsHeldDown(window, gadget);
    DrawFillBox(slider->knobX, slider->knobY, slider->knobWidth, slider->knobHeight,
                SchemeColour(active ? COLOUR_WORK_AREA : COLOUR_SYSTEM_AREA));
    // The application's own drawing comes last, when the knob's position is up to date.
    if (slider->after)
        slider->after(window, gadget);
}

// --- Input

static void DragSlider(t_Window* window, t_gadget* gadget)
{
    T_SLIDER*     slider = SliderOf(gadget);
    const int32_t room   = RoomOf(gadget);
    const int32_t track  = IsVertical(gadget) ? gadget->screen.y + (gadget->screen.h - slider->trackHeight) / 2
                                              : gadget->screen.x + (gadget->screen.w - slider->trackWidth) / 2;
    // Where the knob's start should be, counted from the first position it can take. Subtracting
    // grabOffset keeps the point that was grabbed under the pointer. With 78 pixels for the values
    // 0 to 1000, a value of 503 stands at pixel 39, which converts back to 500; the comparison
    // below therefore leaves the value alone until the knob has to move by a pixel.
    const int32_t knob   = (IsVertical(gadget) ? window->mouseY : window->mouseX) - slider->grabOffset - track - KNOB_MARGIN;
    // A pixel may stand for many values: taking hold of the knob changes nothing.
    if (room > 0 && knob != KnobOffset(gadget) - KNOB_MARGIN)
        SetValue(slider, slider->min + (int64_t{slider->max} - slider->min) * std::clamp(knob, 0, room) / room);
    // Sent on every call while dragging, even when the value has stayed the same.
    if (gadget->flags & GADGET_FLAGS_REPORT_DRAG)
    {
        PlayGadgetSound(gadget, SOUND_DRAG);
        SendGadgetMessage(window, gadget, ACT_LMOUSE_DOWN);
    }
}

// The callback that PressSlider passes to HoldGadget; held is the slider's gadget.
static void HoldSlider(t_Window* window, void* held)
{
    t_gadget* gadget = static_cast<t_gadget*>(held);
    T_SLIDER* slider = SliderOf(gadget);
    if (slider->state == SLIDER_DRAGGED)
    {
        DragSlider(window, gadget);
        return;
    }
    const int32_t side   = SideOfKnob(gadget, window->mouseX, window->mouseY);
    // Stepping goes on while the pointer is still on the side that was pressed. Once the knob has
    // come under the pointer or passed it, the steps stop, and they don't turn round if the
    // pointer crosses to the other side.
    const bool    isLeft = slider->state == SLIDER_DOWN ? side < 0 : side > 0;
    if (!TestKeyRepeat(&slider->repeat) || !isLeft)
        return;
    SetValue(slider, int64_t{slider->value} + (slider->state == SLIDER_DOWN ? -slider->step : slider->step));
    // A repeated step is reported like a finished change, although the button is still down.
    SendGadgetMessage(window, gadget, ACT_LMOUSE_UP);
}

static void PressSlider(t_Window* window, t_gadget* gadget, const T_MOUSE_MSG* message)
{
    T_SLIDER*     slider = SliderOf(gadget);
    const int32_t side   = SideOfKnob(gadget, message->x, message->y);
    SetGadgetFlag(gadget, GADGET_FLAGS_CURRENT, true);
    HoldGadget(window, gadget, HoldSlider);
    PlayGadgetSound(gadget, SOUND_PRESS);
    // Stepping by mouse repeats at the pace the user has set for the keyboard.
    InitKeyRepeat(&slider->repeat, _IntBase.prefs.keyDelay, _IntBase.prefs.keyRepeat);
    // Matters when the knob itself was hit; the stepping states don't read it.
    slider->grabOffset = static_cast<int16_t>(IsVertical(gadget) ? message->y - slider->knobY : message->x - slider->knobX);
    slider->state      = side < 0 ? SLIDER_DOWN : side > 0 ? SLIDER_UP : SLIDER_DRAGGED;
    // The side serves as the sign of the first step: before the knob a value of 20 with step 5
    // becomes 15, past it 25, and on the knob it stays 20.
    SetValue(slider, slider->value + int64_t{side} * slider->step);
    ReportGadgetAction(window, gadget, message->action);
}

static uint32_t KeyOnSlider(t_Window* window, t_gadget* gadget, const T_MOUSE_MSG* message)
{
    T_SLIDER*     slider = SliderOf(gadget);
    // Widened before doubling, so that a large step can't overflow.
    const int64_t step   = message->qualifiers & QUALIFIER_SHIFT ? 2 * int64_t{slider->step} : slider->step;
    switch (message->action)
    {
    case KEY_END:   SetValue(slider, slider->max); break;
    case KEY_HOME:  SetValue(slider, slider->min); break;
    // Left lowers and right raises the value on vertical sliders too.
    case KEY_LEFT:  SetValue(slider, slider->value - step); break;
    case KEY_RIGHT: SetValue(slider, slider->value + step); break;
    default:        return 0;
    }
    // Reached by the four handled keys, also when the value already stood at its limit.
    SendGadgetMessage(window, gadget, ACT_LMOUSE_UP);
    return 1;
}

static uint32_t ControlSlider(t_Window* window, t_gadget* gadget, T_MOUSE_MSG* message)
{
    if (IsKeyMessage(message))
        return KeyOnSlider(window, gadget, message);
    switch (message->action)
    {
    case ACT_LMOUSE_DOWN:
    // A double click counts as another press, so that quick clicks on the track all make a step.
    case ACT_LMOUSE_DBL:
        PressSlider(window, gadget, message);
        return 1;
    case ACT_LMOUSE_UP:
        SetGadgetFlag(gadget, GADGET_FLAGS_CURRENT, false);
        LetGadgetGo(window, gadget);
        ReportGadgetAction(window, gadget, message->action);
        return 1;
    default:
        return 0;
    }
}

// --- Creation

t_Node* InitSlider(t_gadget* gadget, const T_GADGETOBJECTINIT* init)
{
    T_SLIDER* slider = NewTypeData<T_SLIDER>(gadget);
    // Null is returned on success as well, so the result doesn't tell the caller whether memory
    // ran out.
    if (!slider)
        return nullptr;
    const int16_t trackWidth  = std::max<int16_t>(init->base_width, 0);
    const int16_t trackHeight = std::max<int16_t>(init->base_height, 0);
    const int16_t knobWidth   = std::max<int16_t>(init->mark_width, 0);
    const int16_t knobHeight  = std::max<int16_t>(init->mark_height, 0);
    slider->min               = init->min;
    slider->max               = init->max;
    // A step of 0 would leave the arrow keys and presses on the track without effect.
    slider->step              = init->step ? init->step : 1;
    slider->trackWidth        = static_cast<uint16_t>(trackWidth);
    slider->trackHeight       = static_cast<uint16_t>(trackHeight);
    slider->knobWidth         = knobWidth;
    slider->knobHeight        = knobHeight;
    slider->after             = init->user_display;
    // Needs min and max in place, as it clamps to them.
    SetValue(slider, init->init_val);

    // Across its direction the gadget is as wide as the thicker of track and knob: a track 6 wide
    // with a knob 14 wide takes 14. The orientation flag must therefore be set before this runs.
    gadget->rect.w  = IsVertical(gadget) ? std::max(trackWidth, knobWidth) : trackWidth;
    gadget->rect.h  = IsVertical(gadget) ? trackHeight : std::max(trackHeight, knobHeight);
    gadget->display = DisplaySlider;
    gadget->input   = ControlSlider;
    SetGadgetActionMask(gadget, init, ACT_LMOUSE_UP | ACT_LMOUSE_DBL);
    return nullptr;
}

void CopySliderInit(const t_gadget* gadget, T_GADGETOBJECTINIT* init)
{
    // The display function tells the type. Without this test the data of another gadget type would
    // be read as a T_SLIDER.
    if (gadget->display != DisplaySlider)
        return;
    const T_SLIDER* slider = SliderOf(gadget);
    init->min              = slider->min;
    init->max              = slider->max;
    init->step             = slider->step;
    // The present value, not the one it was created with, so a duplicate starts where this slider
    // stands now.
    init->init_val         = slider->value;
    init->base_width       = static_cast<int16_t>(slider->trackWidth);
    init->base_height      = static_cast<int16_t>(slider->trackHeight);
    init->mark_width       = slider->knobWidth;
    init->mark_height      = slider->knobHeight;
    init->user_display     = slider->after;
}
