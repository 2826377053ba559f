// Mouse, keys and hovers on their way to a window's gadgets.
#include "exec/core/text.h"
#include "intuition/gadget/combo.h"
#include "intuition/gadget/gadget_type.h"
#include "intuition/gadget/string_gadget.h"
#include "intuition/intuition_base.h"
#include "intuition/menu/menu.h"
#include "intuition/window/hover.h"

// The flag describes the latest message the gadget was given, so each call sets or clears it
// before the input function runs. GiveKeyUpToGadgets relies on it to tell a gadget held by the
// space bar from one held by the mouse.
uint32_t GiveToGadget(t_Window* window, t_gadget* gadget, T_MOUSE_MSG* message)
{
    const cGadgetFont font(gadget);
    SetGadgetFlag(gadget, GADGET_FLAGS_FROM_KEYBOARD, IsKeyMessage(message));
    return gadget->input(window, gadget, message);
}

// --- Mouse

static bool TakesMouse(const t_gadget* gadget)
{
    // Passive and clipped gadgets are out before anything else counts, so ALWAYS_HIT helps a
    // disabled gadget but not one of these.
    if (gadget->flags & (GADGET_FLAGS_PASSIVE | GADGET_FLAGS_CLIPPED))
        return false;
    return !(gadget->flags & GADGET_FLAGS_DISABLED) || (gadget->flags & GADGET_FLAGS_ALWAYS_HIT);
}

static bool IsHit(t_Window* window, t_gadget* gadget, const T_MOUSE_MSG* message)
{
    return TakesMouse(gadget) && GadgetCollisionCheck(window, gadget, message->x, message->y, false);
}

// The button of an event, as its press; 0 for the wheel and all else.
static uint16_t ButtonOf(uint16_t action)
{
    // Press, release and double click of one button share one bit, so the bit that PressGadget
    // notes for ACT_LMOUSE_DBL is the one that ReleaseOnGadget looks for on ACT_LMOUSE_UP.
    switch (action)
    {
    case ACT_LMOUSE_UP:
    case ACT_LMOUSE_DOWN:
    case ACT_LMOUSE_DBL: return ACT_LMOUSE_DOWN;
    case ACT_RMOUSE_UP:
    case ACT_RMOUSE_DOWN:
    case ACT_RMOUSE_DBL: return ACT_RMOUSE_DOWN;
    case ACT_MMOUSE_UP:
    case ACT_MMOUSE_DOWN:
    case ACT_MMOUSE_DBL: return ACT_MMOUSE_DOWN;
    default:             return 0;
    }
}

// A release belongs to the gadget that had the press, wherever the pointer is now.
static uint32_t ReleaseOnGadget(t_Gaget_Handler* handler, T_MOUSE_MSG* message)
{
    t_gadget* gadget = *CurrentSlot(handler);
    // Without its bit in pressed, the press went elsewhere and the current gadget must not see the
    // release. GiveMouseToGadgets clears the bit only after this has run.
    if (!gadget || !(handler->pressed & ButtonOf(message->action)))
        return 0;
    return GiveToGadget(WindowOf(handler), gadget, message);
}

// The context menu opens only when the button comes up over the current gadget. Without a menu,
// with GADGET_OPTION_OWN_MENU, or with the pointer elsewhere, the event is an ordinary release.
static uint32_t RightReleaseOnGadget(t_Gaget_Handler* handler, T_MOUSE_MSG* message)
{
    t_gadget* gadget = *CurrentSlot(handler);
    if (!gadget || !gadget->contextMenu || (gadget->options & GADGET_OPTION_OWN_MENU) || !IsHit(WindowOf(handler), gadget, message))
        return ReleaseOnGadget(handler, message);
    // Fetched before the context is dropped, so that nothing below has to look at the gadget
    // again.
    t_Menu* menu = gadget->contextMenu;
    LooseAllContext();
    OpenContextMenu(menu, message->x, message->y, nullptr, nullptr);
    return 1;
}

// The wheel changes neither the current gadget nor pressed, so scrolling over a gadget does not
// take the keyboard away from another. The first hit settles the result, even when that gadget
// answers 0.
static uint32_t TurnWheelOnGadget(t_Gaget_Handler* handler, T_MOUSE_MSG* message)
{
    for (t_gadget* gadget : NodesOf<t_gadget>(*handler->lists.current))
        if (IsHit(WindowOf(handler), gadget, message))
            return GiveToGadget(WindowOf(handler), gadget, message);
    return 0;
}

// GADGET_FLAGS_CURRENT moves together with the slot. Whatever gadget is held is let go before the
// slot changes hands; a second press on the same gadget leaves its hold alone.
static void ChangeCurrentGadget(t_Gaget_Handler* handler, t_gadget* gadget)
{
    t_gadget** slot = CurrentSlot(handler);
    if (*slot && *slot != gadget)
    {
        SetGadgetFlag(*slot, GADGET_FLAGS_CURRENT, false);
        LetGadgetGo(WindowOf(handler), nullptr);
    }
    *slot = gadget;
    SetGadgetFlag(gadget, GADGET_FLAGS_CURRENT, true);
}

static uint32_t PressGadget(t_Gaget_Handler* handler, T_MOUSE_MSG* message)
{
    t_Window*      window  = WindowOf(handler);
    const uint16_t button  = ButtonOf(message->action);
    const t_List*  gadgets = handler->lists.current;
    // Forgotten before the search: if the press meets no gadget, its release must not reach the
    // one that is still current.
    handler->pressed &= static_cast<uint16_t>(~button);

    // The one on top was added last.
    for (t_Node* node = gadgets->tailPred; node->pred; node = node->pred)
    {
        t_gadget* gadget = static_cast<t_gadget*>(node);
        if (!IsHit(window, gadget, message))
            continue;
        // The gadget is made current before it gets the message, so its input function already
        // finds GADGET_FLAGS_CURRENT set.
        ChangeCurrentGadget(handler, gadget);
        // Replaced, not added to, because releases go to the current gadget and that may just have
        // changed. With left pressed on one gadget and then right on another, only right stays
        // noted, and the second gadget does not get the release of left.
        if (button != 0)
            handler->pressed = button;
        // The topmost hit decides alone; gadgets below it are not tried when it answers 0.
        return GiveToGadget(window, gadget, message);
    }
    return 0;
}

// Works on whichever list is current, so the same code can serve the window's own gadgets and the
// contents of a container.
uint32_t GadgetCollision(t_Gaget_Handler* handler, T_MOUSE_MSG* message)
{
    switch (message->action)
    {
    case ACT_LMOUSE_UP:
    case ACT_MMOUSE_UP:  return ReleaseOnGadget(handler, message);
    case ACT_RMOUSE_UP:  return RightReleaseOnGadget(handler, message);
    case ACT_WHEEL_UP:
    case ACT_WHEEL_DOWN: return TurnWheelOnGadget(handler, message);
    // Double clicks arrive here too, and so does any action without a button, which makes the
    // gadget current but leaves no bit in pressed.
    default:             return PressGadget(handler, message);
    }
}

// A press within the field only moves its cursor.
static void LeaveKeyGadgetAt(t_Window* window, const T_MOUSE_MSG* message)
{
    constexpr uint16_t RELEASES = ACT_LMOUSE_UP | ACT_RMOUSE_UP | ACT_MMOUSE_UP;
    t_gadget*          gadget   = GetKeyGadget(window);
    // Only a press or double click outside the field passes: ButtonOf gives 0 for the wheel, and
    // releases are ruled out by the mask.
    if (gadget && ButtonOf(message->action) && !(message->action & RELEASES)
        && !GadgetCollisionCheck(window, gadget, message->x, message->y, true))
        LeaveStringGadget(window);
}

uint32_t GiveMouseToGadgets(t_Gaget_Handler* handler, T_MOUSE_MSG* message)
{
    LeaveKeyGadgetAt(WindowOf(handler), message);
    // Leaving the field can end with the window closed. The event then counts as used, and the
    // handler is not touched again.
    if (!IsWindowOpen(WindowOf(handler)))
        return 1;
    const cCurrentList own(handler);
    const uint32_t     used = GadgetCollision(handler, message);
    // Cleared only after the gadgets have had the event, since ReleaseOnGadget needs the bit to
    // recognise the release as theirs.
    if (message->action & (ACT_LMOUSE_UP | ACT_RMOUSE_UP | ACT_MMOUSE_UP))
        handler->pressed &= static_cast<uint16_t>(~ButtonOf(message->action));

    // An event that nobody uses lets everything go: the wheel must not end a drag.
    const bool isWheelInDrag = (message->action & ACT_MOUSE_WHEEL) && handler->pressed != 0;
    return used || isWheelInDrag;
}

// --- Keys

static T_MOUSE_MSG MessageOf(const T_KEY_MSG* key, bool down)
{
    // A key travels as a mouse message with its code in action. Both direction bits are taken out
    // first and one is put back, so a message never says up and down at once, whatever the key
    // came with.
    constexpr uint16_t DIRECTIONS = QUALIFIER_DOWN | QUALIFIER_UP;
    const uint16_t     kept       = key->qualifiers & static_cast<uint16_t>(~DIRECTIONS);
    return {.qualifiers = static_cast<uint16_t>(kept | QUALIFIER_KEYBOARD | (down ? QUALIFIER_DOWN : QUALIFIER_UP)), .action = key->key};
}

uint32_t GiveKeyToGadgets(t_Gaget_Handler* handler, const T_KEY_MSG* key)
{
    const cCurrentList own(handler);
    t_Window*          window  = WindowOf(handler);
    t_gadget*          gadget  = handler->currentGadget;
    T_MOUSE_MSG        message = MessageOf(key, true);
    // With no current gadget there is nobody to type into, and the key can only serve to enter the
    // gadgets.
    if (!gadget)
        return EnterGadgetsByTab(handler, &message);
    if (gadget->flags & GADGET_FLAGS_PASSIVE)
        return 0;
    // A disabled gadget does not get the key, but the default keys below still work, so the focus
    // can be moved away from it.
    if (!(gadget->flags & GADGET_FLAGS_DISABLED) && GiveToGadget(window, gadget, &message))
        return 1;
    // The input function may have closed the window or released the gadget. The key then counts as
    // used, and the default handling, which needs both, is skipped.
    if (!IsWindowOpen(window) || gadget->type == NODE_RELEASED)
        return 1;

    // The focus stays while the mouse holds a gadget, which gets the release through it.
    if (window->held && (GetMouseButtons() & ACT_LMOUSE_DOWN))
        return 0;
    const t_gadget* before = GetKeyGadget(window);
    const uint32_t  used   = DoDefaultGadgetKeys(window, GetKeyGadget(window), &message);
    t_gadget*       now    = GetKeyGadget(window);
    // The focus has moved to a gadget that reports keys: its listener hears of the arrival, and
    // that answer replaces the result of the default handling.
    if (now && now != before && (now->options & GADGET_OPTION_REPORT_KEYS) && (now->flags & GADGET_FLAGS_CURRENT))
        return SendGadgetMessage(window, now, ACT_GAIN_CONTEXT);
    return used;
}

// Buttons click when the space bar comes up.
uint32_t GiveKeyUpToGadgets(t_Gaget_Handler* handler, const T_KEY_MSG* key)
{
    const cCurrentList own(handler);
    t_Window*          window = WindowOf(handler);
    t_gadget*          gadget = GetKeyGadget(window);
    // The release counts only for the gadget that the space bar itself holds. A button held by the
    // mouse has the keyboard flag cleared and is not clicked from here.
    if (!gadget || key->key != KEY_SPACE || window->held != gadget || !(gadget->flags & GADGET_FLAGS_FROM_KEYBOARD))
        return 0;
    T_MOUSE_MSG message = MessageOf(key, false);
    // Given to the window's current gadget, not to the key gadget: for a child in a container the
    // release goes in through the container, as the press did.
    return GiveToGadget(window, handler->currentGadget, &message);
}

// --- Hover

static uint32_t CountWords(const char* text)
{
    // A word starts where a non-space follows a space, and the initial space makes the first
    // letter count. "a  b" gives 2 and an empty text 0; tabs and line breaks do not separate
    // words.
    uint32_t words = 0;
    for (char before = ' '; *text; before = *text++)
        words += before == ' ' && *text != ' ' ? 1 : 0;
    return words;
}

// The innermost gadget at a point.
static t_gadget* FindGadgetAt(t_Window* window, const t_List* gadgets, int16_t x, int16_t y, bool passiveToo)
{
    for (t_gadget* gadget : NodesOf<t_gadget>(*gadgets))
    {
        if ((gadget->flags & GADGET_FLAGS_CLIPPED) || !GadgetCollisionCheck(window, gadget, x, y, passiveToo))
            continue;
        T_CONTENTS contents;
        // The container has been hit already, so it is the answer itself when none of its contents
        // lies at the point.
        t_gadget*  inner = GetContents(gadget, &contents) ? FindGadgetAt(window, contents.gadgets, x, y, passiveToo) : nullptr;
        return inner ? inner : gadget;
    }
    return nullptr;
}

// Passive gadgets are passed over here, but disabled ones are still found, as only TakesMouse
// looks at that flag. Null when nothing is hit.
t_gadget* ComboGadgetCollisionCheck(t_Window* window, t_List* gadgets, int16_t x, int16_t y)
{
    return FindGadgetAt(window, gadgets, x, y, false);
}

uint32_t ShowGadgetHover(t_Gaget_Handler* handler, const T_MOUSE_MSG* position)
{
    constexpr uint32_t LEAST_TIME = 1000;       // ms
    constexpr int16_t  ABOVE      = 16;         // pixels

    const cCurrentList own(handler);
    // Passive gadgets are included, so that a gadget which takes no mouse can still explain
    // itself.
    const t_gadget*    gadget = FindGadgetAt(WindowOf(handler), handler->lists.current, position->x, position->y, true);
    const char*        text   = gadget ? TextOf(gadget->hoverText) : "";
    if (*text == 0 || (gadget->options & GADGET_OPTION_NO_HOVER) || !CurrentScreen()->hoverHandler)
        return 0;
    // The text stays longer the more there is to read: five words at a reading speed of 300 give
    // 1000 + 5 * 300 = 2500 ms.
    ShowHoverText({.text = text, .time = LEAST_TIME + CountWords(text) * _IntBase.prefs.readingSpeed,
                   .x = position->x, .y = static_cast<int16_t>(position->y - ABOVE)});
    return 1;
}
