// Mouse and keyboard on colour gadgets: choosing a colour, and dragging a swatch onto another gadget or window.
#include <algorithm>

#include "intuition/gadget/button.h"
#include "intuition/gadget/colour_internal.h"
#include "intuition/gadget/combo.h"
#include "intuition/gadget/gadget_type.h"
#include "intuition/intuition_base.h"
#include "intuition/look/draw.h"
#include "picasso/draw/draw.h"
#include "picasso/raster/colour.h"

// --- Choosing

static void BringIntoLine(const T_COLOUR_GADGET* colour, uint16_t changed)
{
    // Channels from CHANNEL_HUE on belong to the HSI form, the ones before it to RGB. The form
    // that was changed is the source; naming a channel of the other form would overwrite the
    // change with the old colour.
    if (changed >= CHANNEL_HUE)
        HSIToRGB(colour->hsi, colour->rgb);
    else
        RGBToHSI(colour->rgb, colour->hsi);
    // The packed form is optional, but where there is one it must follow, because ShownColour
    // prefers it.
    if (colour->packed)
        *colour->packed = GetConstantTRGBA(colour->rgb);
}

static void ChooseAt(const t_gadget* gadget, int32_t x, int32_t y)
{
    const T_COLOUR_GADGET* colour = ColourGadgetOf(gadget);
    const T_RPOS&          r      = gadget->screen;
    // The clamp lets a drag run past the edge and stay at the end value; the lower bound of 1
    // avoids dividing by an empty width.
    const float            across = std::clamp(static_cast<float>(x - r.x) / std::max<int32_t>(r.w, 1), 0.0f, 1.0f);
    // Measured from the bottom edge: with the top at 100 and a height of 50, a y of 110 gives (150
    // - 110) / 50 = 0.8.
    const float            up     = std::clamp(static_cast<float>(r.y + r.h - y) / std::max<int32_t>(r.h, 1), 0.0f, 1.0f);
    if (IsColourFlat(gadget))
        return;
    if (IsColourBar(gadget))
    {
        // A quarter of the way along a hue bar gives 0.25 * 360 = 90 degrees.
        const float value = gadget->flags & GADGET_FLAGS_VERTICAL ? up : across;
        SetChannel(colour->rgb, colour->hsi, colour->channel, value * HighestValue(colour->channel));
        BringIntoLine(colour, colour->channel);
        return;
    }
    const T_COLOUR_PLANE plane = PlaneOf(colour->channel);
    SetChannel(colour->rgb, colour->hsi, plane.across, across * HighestValue(plane.across));
    SetChannel(colour->rgb, colour->hsi, plane.up, up * HighestValue(plane.up));
    // Naming one channel is enough, since PlaneOf pairs only channels of the same form.
    BringIntoLine(colour, plane.across);
}

// --- Dragging a swatch

void DrawDraggedColour(uint32_t colour, int32_t w, int32_t h)
{
    int16_t x, y;
    GetMouseXY(&x, &y);
    // Centred on the pointer: a swatch 40 wide with the pointer at 100 starts at 80.
    DrawRectangle(x - w / 2, y - h / 2, w, h, colour);
    DrawOutLineBox(x - w / 2, y - h / 2, w, h, ALPHA_OPAQUE | ContrastColourI(COLOUR_WHITE, colour));
}

static void DrawDraggedSwatch(void* data)
{
    const t_gadget* gadget = static_cast<t_gadget*>(data);
    DrawDraggedColour(ShownColour(gadget), gadget->screen.w - 1, gadget->screen.h - 1);
}

static void StartColourDrag(t_gadget* gadget)
{
    T_COLOUR_GADGET* colour = ColourGadgetOf(gadget);
    // HoldColour comes here again for as long as the swatch is held; the flag lets only the first
    // call set up the drawing and lock the pointer image.
    if (colour->flags & COLOUR_DRAGGED)
        return;
    colour->flags |= COLOUR_DRAGGED;
    SetMouseDisplayExtra(DrawDraggedSwatch, gadget);
    LockMouseImage();
}

// Another part of the window may have taken the drag's place: the swatch would go on being drawn.
void FreeColourGadget(t_Window* window, t_gadget* gadget)
{
    const T_MOUSE_DISPLAY* pointer = CurrentScreen()->mouseDisplay;
    // Compares the data so that the drag of another gadget is left alone.
    if (pointer && pointer->extraData == gadget)
    {
        SetMouseDisplayExtra(nullptr, nullptr);
        UnLockMouseImage();
    }
    // Comes last because DrawDraggedSwatch reads the data that is freed here.
    FreeTypeData(window, gadget);
}

void DropColour(T_RGBA* rgb, const T_HSIA* hsi, int16_t x, int16_t y)
{
    t_Window* window = FindWindowAtPoint(&CurrentScreen()->windowHandler->windows, x, y);
    // Over no window or a blocked one the drop has no effect.
    if (!window || (window->state & WINDOW_BLOCKED))
        return;
    t_gadget* target = window->gadgets ? ComboGadgetCollisionCheck(window, &window->gadgets->gadgets, x, y) : nullptr;
    // Anything but a colour gadget leaves the drop to the window, which receives the pointer to
    // the dragged colour itself.
    if (!target || !IsColourGadget(target))
    {
        constexpr uint32_t KIND_COLOUR = 1;
        SendWindowMessage(window, KIND_COLOUR, ACT_RECEIVE_OBJECT, rgb);
        return;
    }
    // Writes through the target's pointers into the values it was set up with. Both forms are
    // copied, so no conversion is needed as long as the source's two forms agree.
    const T_COLOUR_GADGET* other = ColourGadgetOf(target);
    *other->rgb                  = *rgb;
    *other->hsi                  = *hsi;
    if (other->packed)
        *other->packed = GetConstantTRGBA(other->rgb);
    SendGadgetMessage(window, target, ACT_LMOUSE_DROP);
}

// --- Events

static void HoldColour(t_Window* window, void* held)
{
    t_gadget* gadget = static_cast<t_gadget*>(held);
    HoldWhileOver(window, held);
    // A hold by key only shows the gadget pressed: the pointer may be anywhere and must not choose
    // a colour or start a drag.
    if (!(gadget->flags & GADGET_FLAGS_REPORT_DRAG) || (gadget->flags & GADGET_FLAGS_FROM_KEYBOARD))
        return;
    if (IsColourFlat(gadget))
    {
        StartColourDrag(gadget);
        return;
    }
    // Bars and boxes follow the pointer for as long as they are held and report each new choice as
    // another press.
    ChooseAt(gadget, window->mouseX, window->mouseY);
    SendGadgetMessage(window, gadget, ACT_LMOUSE_DOWN);
}

static uint32_t ReleaseColour(t_Window* window, t_gadget* gadget, const T_MOUSE_MSG* message)
{
    T_COLOUR_GADGET* colour  = ColourGadgetOf(gadget);
    // Has to be worked out before the flag is cleared and the hold ends below.
    const bool       dragged = (colour->flags & COLOUR_DRAGGED) != 0 && window->held == gadget;
    colour->flags &= static_cast<uint16_t>(~COLOUR_DRAGGED);
    SetGadgetFlag(gadget, GADGET_FLAGS_CURRENT, false);
    LetGadgetGo(window, gadget);
    // A swatch let go over itself counts as an ordinary click. After a drop elsewhere, the source
    // reports no release of its own.
    if (dragged && !GadgetCollisionCheck(window, gadget, message->x, message->y, false))
        DropColour(colour->rgb, colour->hsi, message->x, message->y);
    else
        ReportGadgetAction(window, gadget, message->action);
    return 1;
}

uint32_t ControlColour(t_Window* window, t_gadget* gadget, T_MOUSE_MSG* message)
{
    if (IsKeyMessage(message))
        return ClickByKey(window, gadget, message, HoldColour);
    switch (message->action)
    {
    case ACT_LMOUSE_DOWN:
    case ACT_LMOUSE_DBL:
        // The colour is chosen before the press is reported, so the receiver reads the new one.
        ChooseAt(gadget, message->x, message->y);
        // Clears what an earlier drag may have left; with the flag still set, StartColourDrag
        // would do nothing during the new hold.
        ColourGadgetOf(gadget)->flags &= static_cast<uint16_t>(~COLOUR_DRAGGED);
        HoldGadget(window, gadget, HoldColour);
        ReportGadgetAction(window, gadget, message->action);
        return 1;
    case ACT_LMOUSE_UP:
        return ReleaseColour(window, gadget, message);
    case ACT_RMOUSE_UP:
        ReportGadgetAction(window, gadget, message->action);
        return 1;
    default:
        return 0;
    }
}
