/*
 * Draws a push button and turns mouse and keyboard input into press and click reports. InitButton
 * hooks DisplayButton and ControlButton into the gadget; from then on the state lives in the
 * gadget's flags and in the hold that HoldGadget starts and LetGadgetGo ends. A press sets
 * GADGET_FLAGS_CURRENT and starts the hold, whose callback keeps that flag in step with the
 * pointer. A release clears both before the click is reported. HoldWhileOver and ClickByKey depend
 * on nothing particular to a push button, so other gadget types use them too.
 */
#include "intuition/gadget/button.h"

#include <algorithm>

#include "intuition/gadget/gadget_type.h"
#include "intuition/intuition_base.h"
#include "intuition/look/draw.h"
#include "intuition/window/clip.h"
#include "picasso/draw/draw.h"
#include "picasso/text/text.h"

constexpr uint32_t SOUND_RELEASE = 3;

t_Node* InitButton(t_gadget* gadget, const T_GADGETOBJECTINIT* init)
{
    constexpr int16_t MARGIN = 4;

    gadget->input     = ControlButton;
    gadget->display   = DisplayButton;
    gadget->colour[0] = SchemeColour(COLOUR_SYSTEM_AREA);
    SetGadgetActionMask(gadget, init, ACT_LMOUSE_UP | ACT_LMOUSE_DBL);
    // The width only grows but the height is replaced. With a font height of 16 and a name 50
    // wide, the height becomes 20 and the width at least 70.
    if (gadget->flags & GADGET_FLAGS_AUTOSIZE)
    {
        const int32_t height = GetActiveFontHeight() + MARGIN;
        gadget->rect.w       = static_cast<int16_t>(std::max<int32_t>(gadget->rect.w, GetStringWidth(gadget->name) + height));
        gadget->rect.h       = static_cast<int16_t>(height);
    }
    return nullptr;
}

// --- Look

// Returns by how much the face moves.
static int32_t DrawButtonFace(const t_Window* window, const t_gadget* gadget)
{
    const T_RPOS&  r      = gadget->screen;
    const uint32_t light  = SchemeColour(COLOUR_EDGE_HI);
    const uint32_t shade  = SchemeColour(COLOUR_EDGE_LO);
    const bool     sunken = IsHeldDown(window, gadget) || (gadget->flags & (GADGET_FLAGS_HILIGHT | GADGET_FLAGS_PUSHED));
    DrawRectangle(r.x, r.y, r.w, r.h, gadget->flags & GADGET_FLAGS_HILIGHT ? SchemeColour(COLOUR_SYSTEM_BACK) : gadget->colour[0]);
    // Without a frame the content stays in place even while the button is pressed.
    if (gadget->options & GADGET_OPTION_NO_FRAME)
        return 0;
    if (!sunken)
    {
        DrawWorkBorder(r.x, r.y, r.w, r.h, light, shade);
        return 0;
    }
    DrawInverseWorkBorder(r.x, r.y, r.w, r.h, shade, light);
    // Only a button with one of the push flags moves its content by a pixel; one that is sunken
    // for another reason keeps it still.
    return gadget->flags & (GADGET_FLAGS_PUSH | GADGET_FLAGS_PUSHED) ? 1 : 0;
}

static void DrawButtonText(const t_gadget* gadget, int32_t x, int32_t y, int32_t width)
{
    SetConsoleXY(x, y + (gadget->screen.h - GetActiveFontHeight()) / 2);
    SetConsoleColour(gadget->colour[1]);
    DisplayDDTextDisabled(gadget->name, gadget->flags & GADGET_FLAGS_DISABLED, width);
}

void DisplayButton(t_Window* window, t_gadget* gadget)
{
    constexpr int32_t MARGIN = 2;

    const T_RPOS& r         = gadget->screen;
    const int32_t shift     = DrawButtonFace(window, gadget);
    const int32_t x         = r.x + shift;
    const int32_t y         = r.y + shift;
    const int32_t textWidth = GetStringWidth(gadget->name);
    // The clip follows the unshifted rectangle, so text that is too long or has moved with the
    // press can't run over the left and right edges.
    ClipInsideWindow(r.x + MARGIN, r.y, r.x + r.w - MARGIN, r.y + r.h);
    if (gadget->flags & GADGET_FLAGS_ICON)
    {
        // The icon is a square that leaves the margin above and below. Beside a name it stands at
        // the left and the text starts one button height in; alone it is centred: in a button of
        // 100 by 20 it is 16 wide and starts at 42.
        const int32_t size = r.h - 2 * MARGIN;
        DrawIconResize(gadget->iconBank, gadget->icon, textWidth > 0 ? x + MARGIN : x + (r.w - size) / 2, y + MARGIN, size);
        DrawButtonText(gadget, x + r.h, y, r.w - r.h - MARGIN);
        return;
    }
    // The lower bound keeps the start of a long name visible. In a width of 100, a name of 39
    // starts at 30, while one of 120 would start at -10 and is put at 2 instead.
    const int32_t centred = std::max(x + (r.w - (textWidth + 1)) / 2, x + MARGIN);
    DrawButtonText(gadget, gadget->flags & GADGET_FLAGS_LEFT_JUSTIFY ? x + MARGIN : centred, y, r.w - 2 * MARGIN);
}

// --- Input

void HoldWhileOver(t_Window* window, void* held)
{
    t_gadget* gadget = static_cast<t_gadget*>(held);
    // A hold by key counts as pressed wherever the pointer is.
    SetGadgetFlag(gadget, GADGET_FLAGS_CURRENT, (gadget->flags & GADGET_FLAGS_FROM_KEYBOARD) || IsPointerOver(window, gadget));
}

bool ClickByKey(t_Window* window, t_gadget* gadget, const T_MOUSE_MSG* message, void (*hold)(t_Window* window, void* gadget))
{
    if (message->action != KEY_ENTER && message->action != KEY_SPACE)
        return false;
    if (message->action == KEY_SPACE && (message->qualifiers & QUALIFIER_DOWN))
    {
        SetGadgetFlag(gadget, GADGET_FLAGS_CURRENT, true);
        HoldGadget(window, gadget, hold);
        return true;
    }
    // Repeats are consumed without a click; otherwise a held Enter would click again and again.
    if (message->qualifiers & QUALIFIER_REPEATED)
        return true;
    LetGadgetGo(window, gadget);
    SendGadgetMessage(window, gadget, ACT_LMOUSE_UP);
    return true;
}

static void PressButton(t_Window* window, t_gadget* gadget)
{
    SetGadgetFlag(gadget, GADGET_FLAGS_CURRENT, true);
    HoldGadget(window, gadget, HoldAndReport<ACT_LMOUSE_DOWN>);
}

static void ReleaseButton(t_Window* window, t_gadget* gadget)
{
    SetGadgetFlag(gadget, GADGET_FLAGS_CURRENT, false);
    LetGadgetGo(window, gadget);
}

// Lets go before it reports, so whoever receives the click no longer finds the button pressed.
static uint32_t ClickButton(t_Window* window, t_gadget* gadget)
{
    ReleaseButton(window, gadget);
    ReportGadgetAction(window, gadget, ACT_LMOUSE_UP);
    return 1;
}

static uint32_t KeyOnButton(t_Window* window, t_gadget* gadget, const T_MOUSE_MSG* message)
{
    constexpr uint16_t KEYPAD_ENTER = 98;       // as a character it is a "b"

    // A typed "b" carries QUALIFIER_CHARACTER and therefore goes on to ReportGadgetKey like other
    // characters.
    if (message->action == KEY_ENTER || (message->action == KEYPAD_ENTER && !(message->qualifiers & QUALIFIER_CHARACTER)))
        return message->qualifiers & QUALIFIER_REPEATED ? 1 : ClickButton(window, gadget);
    if (message->action != KEY_SPACE)
        return ReportGadgetKey(window, gadget, message);
    if (!(message->qualifiers & QUALIFIER_DOWN))
        return ClickButton(window, gadget);
    PressButton(window, gadget);
    return 1;
}

uint32_t ControlButton(t_Window* window, t_gadget* gadget, T_MOUSE_MSG* message)
{
    if (IsKeyMessage(message))
        return KeyOnButton(window, gadget, message);
    switch (message->action)
    {
    case ACT_LMOUSE_UP:
    case ACT_RMOUSE_UP:
        // The hold ends wherever the pointer is. Letting go outside the button is how the user
        // takes a press back: no sound and no report follow.
        ReleaseButton(window, gadget);
        // With GADGET_FLAGS_REPORT_DRAG the release is reported from outside as well, because the
        // receiver has been getting repeated presses and must learn that they ended.
        if (GadgetCollisionCheck(window, gadget, message->x, message->y, false) || (gadget->flags & GADGET_FLAGS_REPORT_DRAG))
        {
            PlayGadgetSound(gadget, SOUND_RELEASE);
            ReportGadgetAction(window, gadget, message->action);
        }
        return 1;
    case ACT_LMOUSE_DOWN:
    case ACT_RMOUSE_DOWN:
        PressButton(window, gadget);
        ReportGadgetAction(window, gadget, message->action);
        return 1;
    // The second press of a double click is not reported here; the release after it is reported as
    // usual.
    case ACT_LMOUSE_DBL:
        PressButton(window, gadget);
        return 1;
    default:
        return 0;
    }
}
