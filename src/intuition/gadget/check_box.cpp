/*
 * Implements check boxes and radio buttons, which keep their state in the gadget's value. Both
 * take hold of the gadget on a mouse press with HoldWhileOver, and a click changes the value
 * before it is reported, so the receiver already reads the new state. A radio group has no object
 * of its own: ForEachInGroup finds it by walking the gadget's list each time, and
 * SelectRadioButton rewrites the values of the whole group in one pass. A radio button therefore
 * has to be in its list before it is initialised or selected.
 */
#include "intuition/gadget/check_box.h"

#include <algorithm>

#include "intuition/gadget/button.h"
#include "intuition/gadget/gadget_type.h"
#include "intuition/intuition_base.h"
#include "intuition/look/draw.h"
#include "picasso/draw/draw.h"
#include "picasso/text/text.h"

// Here x is an offset from the gadget's left edge, not a position on the screen. The text is
// centred vertically.
static void DrawLabel(const t_gadget* gadget, int32_t x)
{
    const T_RPOS& r = gadget->screen;
    SetConsoleXY(r.x + x, r.y + (r.h - GetActiveFontHeight()) / 2);
    SetConsoleColour(gadget->colour[1]);
    DisplayTextDisabled(gadget->name, gadget->flags & GADGET_FLAGS_DISABLED);
}

static uint32_t FaceColour(const t_Window* window, const t_gadget* gadget)
{
    return SchemeColour(IsHeldDown(window, gadget) ? COLOUR_SYSTEM_AREA : COLOUR_WORK_AREA);
}

static uint32_t MarkColour(const t_gadget* gadget)
{
    return SchemeColour(gadget->flags & GADGET_FLAGS_DISABLED ? COLOUR_MENU_TEXTDISABLED : COLOUR_MENU_HI);
}

// --- Check boxes

static void DisplayCheckBox(t_Window* window, t_gadget* gadget)
{
    constexpr int32_t SMALL_BOX  = 12;
    constexpr int32_t LARGE_FONT = 18;
    constexpr int32_t GAP        = 4;

    const int32_t fontHeight = GetActiveFontHeight();
    // The two cases meet without a jump: a font height of 18 gives 12, the same as the small box,
    // and 20 gives 14.
    const int32_t size       = fontHeight >= LARGE_FONT ? fontHeight - 6 : SMALL_BOX;
    const int32_t x          = gadget->screen.x;
    const int32_t y          = gadget->screen.y + (gadget->screen.h - size) / 2;
    // A disabled box is not filled, so what lies behind it shows through.
    if (!(gadget->flags & GADGET_FLAGS_DISABLED))
        DrawRectangle(x, y, size, size, FaceColour(window, gadget));
    DrawInverseWorkBorder(x, y, size, size, SchemeColour(COLOUR_EDGE_LO), SchemeColour(COLOUR_EDGE_HI));
    // Keeps the mark inside the border: in a box of 12 it covers 9 pixels, starting 1 from the
    // left and top.
    if (gadget->value)
        DrawCheckMark(x + 1, y + 1, size - 3, size - 3, MarkColour(gadget));
    DrawLabel(gadget, size + GAP);
}

// Reports the key as ACT_LMOUSE_UP, the action that also ends a mouse click, so the receiver needs
// one case for both.
static void ToggleByKey(t_Window* window, t_gadget* gadget)
{
    gadget->value = !gadget->value;
    SetGadgetFlag(gadget, GADGET_FLAGS_CURRENT, false);
    SendGadgetMessage(window, gadget, ACT_LMOUSE_UP);
}

static void ReleaseCheckBox(t_Window* window, t_gadget* gadget, const T_MOUSE_MSG* message)
{
    SetGadgetFlag(gadget, GADGET_FLAGS_CURRENT, false);
    LetGadgetGo(window, gadget);
    // Released outside: the value stays as it was and nothing is reported.
    if (!GadgetCollisionCheck(window, gadget, message->x, message->y, false))
        return;
    // The sound is chosen by the value before the change: 0 when the box is being checked, 1 when
    // it is being cleared. Moving this below the next step would swap the two.
    PlayGadgetSound(gadget, static_cast<uint32_t>(gadget->value));
    gadget->value = !gadget->value;
    ReportGadgetAction(window, gadget, message->action);
}

static uint32_t ControlCheckBox(t_Window* window, t_gadget* gadget, T_MOUSE_MSG* message)
{
    if (IsKeyMessage(message))
    {
        if (message->action != KEY_ENTER && message->action != KEY_SPACE)
            return 0;
        // Key repeats are consumed but don't toggle; a held key would otherwise flip the box to
        // and fro.
        if (!(message->qualifiers & QUALIFIER_REPEATED))
            ToggleByKey(window, gadget);
        return 1;
    }
    switch (message->action)
    {
    case ACT_LMOUSE_DOWN:
    case ACT_LMOUSE_DBL:
        HoldGadget(window, gadget, HoldWhileOver);
        // A double click takes hold as a single press does but isn't reported as a press. The
        // release after either one toggles the box.
        if (message->action == ACT_LMOUSE_DOWN)
            ReportGadgetAction(window, gadget, message->action);
        return 1;
    case ACT_LMOUSE_UP:
        ReleaseCheckBox(window, gadget, message);
        return 1;
    default:
        return 0;
    }
}

t_Node* InitCheckBox(t_gadget* gadget, const T_GADGETOBJECTINIT* init)
{
    constexpr int16_t MARGIN = 2;

    const int32_t height = GetActiveFontHeight() + MARGIN;
    // The square of the line height makes room for the box. With a font height of 16 and a name 40
    // wide, the height is 18 and the width at least 18 + 40 + 2 = 60; a wider rectangle keeps its
    // width.
    gadget->rect.w       = static_cast<int16_t>(std::max<int32_t>(gadget->rect.w, height + GetStringWidth(gadget->name) + MARGIN));
    gadget->rect.h       = static_cast<int16_t>(height);
    // Any value other than zero becomes 1, since ReleaseCheckBox also uses the value as a sound
    // number.
    gadget->value        = init->init_val != 0;
    gadget->display      = DisplayCheckBox;
    gadget->input        = ControlCheckBox;
    SetGadgetActionMask(gadget, init, ACT_LMOUSE_UP | ACT_LMOUSE_DBL);
    return nullptr;
}

// --- Radio buttons

static uint32_t ControlRadioButton(t_Window* window, t_gadget* gadget, T_MOUSE_MSG* message);

// Calls the function with every button of the group and its place in it, from 1.
template <class Function>
static void ForEachInGroup(const t_gadget* gadget, Function function)
{
    int32_t place = 0;
    // The input handler marks a gadget as a radio button, so other gadgets with the same item code
    // are passed over and take no place. In a list of radio 5, check box 5, radio 5 and radio 6,
    // the group with code 5 has two buttons, at places 1 and 2.
    for (t_gadget* other : NodesOf<t_gadget>(*FindListFromNode(gadget)))
        if (other->input == ControlRadioButton && other->itemCode == gadget->itemCode)
            function(other, ++place);
}

// Gives the chosen button its place and clears the others: choosing the second of three leaves 0,
// 2, 0. It reports nothing; that is up to the caller.
void SelectRadioButton(t_gadget* gadget)
{
    ForEachInGroup(gadget, [gadget](t_gadget* other, int32_t place) { other->value = other == gadget ? place : 0; });
}

static void DisplayRadioButton(t_Window* window, t_gadget* gadget)
{
    constexpr uint32_t SEGMENTS = 12;
    constexpr uint32_t QUALITY  = 2;

    const int32_t fontHeight = GetActiveFontHeight();
    // From here on x and y are the centre of the circle. A font height of 16 puts it 8 from the
    // left, with a rim of radius 7.5, a face of 6.5, a mark of 5 and the label starting at 18.
    const int32_t x          = gadget->screen.x + fontHeight / 2;
    const int32_t y          = gadget->screen.y + gadget->screen.h / 2;
    const float   radius     = static_cast<float>(fontHeight - 1) / 2;
    if (!(gadget->flags & GADGET_FLAGS_DISABLED))
        DrawFilledCircle(x, y, radius - 1, FaceColour(window, gadget), QUALITY);
    DrawTwoToneCircle(x, y, radius, SchemeColour(COLOUR_EDGE_LO), SchemeColour(COLOUR_EDGE_HI), SEGMENTS);      // sunken
    if (gadget->value)
        DrawFilledCircle(x, y, static_cast<float>((fontHeight - 6) / 2), MarkColour(gadget), QUALITY);
    DrawLabel(gadget, fontHeight + 2);
}

// Serves the mouse and Space alike, so a press by key is also reported as ACT_LMOUSE_DOWN.
static uint32_t HoldRadioButton(t_Window* window, t_gadget* gadget)
{
    SetGadgetFlag(gadget, GADGET_FLAGS_CURRENT, true);
    HoldGadget(window, gadget, HoldWhileOver);
    ReportGadgetAction(window, gadget, ACT_LMOUSE_DOWN);
    return 1;
}

// The hold ends in either case; without choose the group keeps its selection and nothing is
// reported. The selection comes before the report because the receiver may read the values at
// once.
static uint32_t ReleaseRadioButton(t_Window* window, t_gadget* gadget, bool choose)
{
    SetGadgetFlag(gadget, GADGET_FLAGS_CURRENT, false);
    LetGadgetGo(window, gadget);
    if (!choose)
        return 1;
    SelectRadioButton(gadget);
    ReportGadgetAction(window, gadget, ACT_LMOUSE_UP);
    return 1;
}

static uint32_t ControlRadioButton(t_Window* window, t_gadget* gadget, T_MOUSE_MSG* message)
{
    if (IsKeyMessage(message))
    {
        // Enter is left unused here, unlike in a check box.
        if (message->action != KEY_SPACE)
            return 0;
        // Space chooses when it comes up. A key has no position, so there is no test of where the
        // pointer is.
        return message->qualifiers & QUALIFIER_DOWN ? HoldRadioButton(window, gadget) : ReleaseRadioButton(window, gadget, true);
    }
    switch (message->action)
    {
    case ACT_LMOUSE_DOWN:
        return HoldRadioButton(window, gadget);
    case ACT_LMOUSE_UP:
        LooseAllContext();
        return ReleaseRadioButton(window, gadget, GadgetCollisionCheck(window, gadget, message->x, message->y, false));
    default:
        return 1;
    }
}

t_Node* InitRadioButton(t_gadget* gadget, const T_GADGETOBJECTINIT* init)
{
    constexpr int32_t MARGIN = 2;

    const int32_t height = GetActiveFontHeight() + MARGIN;
    gadget->rect.w       = static_cast<int16_t>(GetStringWidth(gadget->name) + height + 2 * MARGIN);
    gadget->rect.h       = static_cast<int16_t>(height);
    gadget->display      = DisplayRadioButton;
    // Must be set before the group is walked below: ForEachInGroup recognises radio buttons by
    // this handler and would otherwise leave this one out of the count.
    gadget->input        = ControlRadioButton;
    SetGadgetActionMask(gadget, init, ACT_LMOUSE_UP | ACT_LMOUSE_DBL);

    // The first value names the chosen button by its place; the others don't know yet how many will follow.
    int32_t place = 0;
    ForEachInGroup(gadget, [&place](const t_gadget*, int32_t last) { place = last; });
    // When buttons are added one after another at the end of the list, each finds its own place as
    // the last one so far. With a first value of 2, the first button sees 1 and stays off, the
    // second sees 2 and is chosen, and the third sees 3. A first value of 0 chooses none.
    if (init->init_val == place)
        gadget->value = place;
    return nullptr;
}
