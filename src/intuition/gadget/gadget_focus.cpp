// The keyboard focus: which gadget has it, and how the keys move it on.
#include <cstdlib>

#include "intuition/gadget/gadget_type.h"
#include "intuition/gadget/string_gadget.h"
#include "intuition/gadget/tabs.h"
#include "intuition/intuition_base.h"

// --- Who has it. Every list keeps a current gadget: the window's in the handler, a container's in the container.

static t_gadget** SlotOf(t_Gaget_Handler* handler, t_List* gadgets)
{
    // Only a list of type LIST_TYPE_CONTENTS may be cast: it is a T_GADGET_LIST with a slot of its
    // own. Any other list uses the handler's slot.
    return gadgets->listType == LIST_TYPE_CONTENTS ? &static_cast<T_GADGET_LIST*>(gadgets)->keyChild : &handler->currentGadget;
}

t_gadget** CurrentSlot(t_Gaget_Handler* handler)
{
    return SlotOf(handler, handler->lists.current);
}

// Goes by the list that the gadget is in, which need not be the current one.
t_gadget** FocusSlotOf(t_Gaget_Handler* handler, const t_gadget* gadget)
{
    return SlotOf(handler, FindListFromNode(gadget));
}

// Enters the gadget in the slot of its list, then its container in the next list up, and so on to
// the window, which gives GetKeyGadget an unbroken path to follow down.
void GiveFocus(t_Gaget_Handler* handler, t_gadget* gadget)
{
    if (gadget->flags & GADGET_FLAGS_PASSIVE)
        return;
    T_CONTENTS contents;
    // A container that gets the focus itself must end the path, so its former child is forgotten.
    if (GetContents(gadget, &contents))
        contents.gadgets->keyChild = nullptr;
    for (; gadget; gadget = ContainerOf(gadget))
        *FocusSlotOf(handler, gadget) = gadget;
}

t_gadget* GetCurrentGadget(t_Window* window)
{
    return window->gadgets ? *CurrentSlot(window->gadgets) : nullptr;
}

// Starts at the window's own slot whichever list is current, and goes down until a gadget is no
// container or its container has no current child.
t_gadget* GetKeyGadget(t_Window* window)
{
    t_gadget*  gadget = window->gadgets ? window->gadgets->currentGadget : nullptr;
    T_CONTENTS contents;
    while (gadget && GetContents(gadget, &contents) && contents.gadgets->keyChild)
        gadget = contents.gadgets->keyChild;
    return gadget;
}

// Every window keeps its path, but only the active window's key gadget counts as focused.
bool HasFocus(const t_Window* window, const t_gadget* gadget)
{
    return window == _IntBase.activeWindow && GetKeyGadget(_IntBase.activeWindow) == gadget;
}

t_gadget* SetCurrentGadget(t_Window* window, t_gadget* gadget)
{
    t_Gaget_Handler* handler = window->gadgets;
    if (!handler)
        return gadget;
    // Has to happen before GiveFocus, which changes the path that leads to the old gadget.
    if (t_gadget* old = GetKeyGadget(window))
        SetGadgetFlag(old, GADGET_FLAGS_CURRENT, false);
    if (!gadget)
    {
        *CurrentSlot(handler) = nullptr;
        return nullptr;
    }
    GiveFocus(handler, gadget);
    SetGadgetFlag(gadget, GADGET_FLAGS_CURRENT, true);
    return gadget;
}

t_gadget* SetCurrentGadgetI(t_Window* window, uint32_t index)
{
    if (!window->gadgets || IsListEmpty(window->gadgets->lists.current))
        return nullptr;
    return SetCurrentGadget(window, static_cast<t_gadget*>(StepListEntries(window->gadgets->lists.current, index)));
}

// --- The next one

bool TakesFocus(const t_gadget* gadget)
{
    // A clipped gadget still qualifies, since TakeFocus calls ScrollToGadget for it.
    return !(gadget->flags & (GADGET_FLAGS_PASSIVE | GADGET_FLAGS_DISABLED | GADGET_FLAGS_NO_DISPLAY));
}

// The gadget that the application has named as neighbour.
static t_gadget* FindLinkedGadget(t_Window* window, const t_gadget* gadget, uint32_t direction)
{
    constexpr uint32_t CHAIN_START = 0x80000000;        // marks the first gadget of a chain, in the link to the previous one
    // A link of 0x80000005 leads to item code 5; the mark alone leaves 0, which means no link.
    const uint32_t     itemCode    = direction == FOCUS_PREVIOUS ? gadget->tab[0] & ~CHAIN_START : gadget->tab[1];
    return itemCode != 0 ? FindGadgetByItemCode(window, itemCode) : nullptr;
}

static t_gadget* FindInOrder(t_gadget* gadget, bool forward)
{
    t_Node* node = gadget;
    // The node beyond either end of the list has no further neighbour; reaching it continues at
    // the other end. The search stops at the starting gadget at the latest, so that one may come
    // back even if it does not take the focus itself.
    do
    {
        node = forward ? node->succ : node->pred;
        if (!(forward ? node->succ : node->pred))
            node = forward ? FindFirstNode(gadget) : FindLastNode(gadget);
    } while (node != gadget && !TakesFocus(static_cast<t_gadget*>(node)));
    return static_cast<t_gadget*>(node);
}

namespace
{
// From one gadget to another, along the direction of an arrow key and across it.
struct T_STEP
{
    int64_t along, across;
};
}

// A positive "along" means that the gadget lies in the direction asked for: from y 50 to y 30,
// FOCUS_UP gives 20 and FOCUS_DOWN gives -20.
static T_STEP StepTo(const t_gadget* from, const t_gadget* to, uint32_t direction)
{
    const int32_t dx = to->screen.x - from->screen.x;
    const int32_t dy = to->screen.y - from->screen.y;
    switch (direction)
    {
    case FOCUS_UP:   return {-dy, dx};
    case FOCUS_DOWN: return {dy, dx};
    case FOCUS_LEFT: return {-dx, dy};
    default:         return {dx, dy};
    }
}

static t_gadget* FindNearest(t_gadget* gadget, uint32_t direction)
{
    constexpr int64_t ACROSS_WEIGHT = 3;        // a gadget in the same row or column comes before a nearer one beside it

    t_gadget* nearest  = nullptr;
    int64_t   shortest = INT64_MAX;
    for (t_gadget* other : NodesOf<t_gadget>(*FindListFromNode(gadget)))
    {
        const T_STEP  step     = StepTo(gadget, other, direction);
        // Going right, a gadget 30 along and 0 across scores 900, one 10 along and 20 across 100 +
        // 3 * 400 = 1300, so the one in the same row wins.
        const int64_t distance = step.along * step.along + ACROSS_WEIGHT * step.across * step.across;
        // The test on "along" also rules out the starting gadget. At equal distance the later one
        // in the list wins.
        if (!TakesFocus(other) || step.along <= 0 || distance > shortest)
            continue;
        nearest  = other;
        shortest = distance;
    }
    return nearest;
}

// Called when nothing lies ahead, so the largest distance belongs to the gadget farthest back,
// where a wrapped row begins again. Without a candidate the gadget itself is the result.
static t_gadget* FindFarthest(t_gadget* gadget, uint32_t direction)
{
    t_gadget* farthest = gadget;
    int64_t   longest  = 0;
    for (t_gadget* other : NodesOf<t_gadget>(*FindListFromNode(gadget)))
    {
        const int64_t distance = llabs(StepTo(gadget, other, direction).along);
        if (!TakesFocus(other) || distance <= longest)
            continue;
        farthest = other;
        longest  = distance;
    }
    return farthest;
}

t_gadget* FindNextGadget(t_Window* window, t_gadget* gadget, uint32_t direction)
{
    // FOCUS_PREVIOUS and FOCUS_NEXT have to stay the lowest direction values: this test, like
    // those in DoDefaultGadgetKeys, tells Tab from the arrow keys by it.
    if (direction <= FOCUS_NEXT)
    {
        t_gadget* linked = FindLinkedGadget(window, gadget, direction);
        return linked ? linked : FindInOrder(gadget, direction == FOCUS_NEXT);
    }
    if (t_gadget* nearest = FindNearest(gadget, direction))
        return nearest;
    // Returning the gadget itself means that there is nowhere to go.
    return gadget->flags & GADGET_FLAGS_WRAP ? FindFarthest(gadget, direction) : gadget;
}

// --- Moving it

static bool GoesRound(const t_gadget* from, const t_gadget* to, uint32_t direction)
{
    const t_List* gadgets = FindListFromNode(from);
    const int32_t step    = GetNodePosition(gadgets, to) - GetNodePosition(gadgets, from);
    // A step of 0 counts as going round too: the gadget is then the only one in its list that can
    // be reached.
    return direction == FOCUS_NEXT ? step <= 0 : step >= 0;
}

// The first or the last one that takes the focus, or null.
static t_gadget* FindAtEnd(const t_List* gadgets, bool first)
{
    if (IsListEmpty(gadgets))
        return nullptr;
    t_gadget* gadget = static_cast<t_gadget*>(first ? gadgets->head : gadgets->tailPred);
    if (!TakesFocus(gadget))
        gadget = FindInOrder(gadget, first);
    // Tested again because FindInOrder may have come back to where it started.
    return TakesFocus(gadget) ? gadget : nullptr;
}

static t_gadget* FindInside(const t_gadget* container, bool first)
{
    T_CONTENTS contents;
    return GetContents(container, &contents) ? FindAtEnd(contents.gadgets, first) : nullptr;
}

// Tabs come before the page that they show: there the arrow keys choose another one.
static t_gadget* EnterContainer(t_gadget* gadget, bool forward)
{
    // Forward, the way down stops at a tab gadget; backward, it goes on to the last gadget of the
    // page, since the tabs come before it.
    while (!forward || !IsTabGadget(gadget))
    {
        t_gadget* inner = FindInside(gadget, forward);
        if (!inner)
            break;
        gadget = inner;
    }
    return gadget;
}

// Tab treats nested lists as one order: it goes from the tabs into their page, out of a container
// at its end, and into the container that comes next.
static t_gadget* FindByTab(t_Window* window, t_gadget* gadget, uint32_t direction)
{
    const bool forward = direction == FOCUS_NEXT;
    if (t_gadget* inner = forward && IsTabGadget(gadget) ? FindInside(gadget, true) : nullptr)
        return EnterContainer(inner, true);

    t_gadget* next = FindNextGadget(window, gadget, direction);
    // Climbs one container at a time while the step would only start the same list again. The link
    // is tested before GoesRound because a linked gadget may be in another list, where positions
    // cannot be compared.
    while (ContainerOf(gadget) && !FindLinkedGadget(window, gadget, direction) && GoesRound(gadget, next, direction))
    {
        gadget = ContainerOf(gadget);
        // Going backward out of a page, the tabs themselves are the next stop; EnterContainer
        // would lead straight back into the page.
        if (!forward && IsTabGadget(gadget))
            return gadget;
        next = FindNextGadget(window, gadget, direction);
    }
    return EnterContainer(next, forward);
}

static void TakeFocus(t_Window* window, t_gadget* gadget)
{
    T_MOUSE_MSG gained{.action = ACT_GAIN_CONTEXT};
    ScrollToGadget(window, gadget);
    SetCurrentGadget(window, gadget);
    // Sent last, so that the gadget's input function finds the focus already in place.
    GiveToGadget(window, gadget, &gained);
}

// Links both ways, so that Tab also leads back. Both windows need their gadget handler before this
// call, and each has one partner at a time.
void JoinTabOrder(t_Window* window, t_Window* child)
{
    window->gadgets->tabWindow = child;
    child->gadgets->tabWindow  = window;
}

static bool GoOnToJoinedWindow(t_Window* window, t_gadget* gadget, uint32_t direction)
{
    const bool forward = direction == FOCUS_NEXT;
    t_Window*  joined  = window->gadgets->tabWindow;
    // Only a gadget in the window's own list can leave the window, and only where Tab would
    // otherwise start again at the other end.
    if (!IsWindowOpen(joined) || ContainerOf(gadget) || !GoesRound(gadget, FindNextGadget(window, gadget, direction), direction))
        return false;
    t_gadget* next = FindAtEnd(&joined->gadgets->gadgets, forward);
    if (!next)
        return false;
    ISetActiveWindow(joined);
    TakeFocus(joined, EnterContainer(next, forward));
    return true;
}

static bool DirectionOf(const T_MOUSE_MSG* message, uint32_t* direction)
{
    switch (message->action)
    {
    case KEY_TAB:       *direction = message->qualifiers & QUALIFIER_SHIFT ? FOCUS_PREVIOUS : FOCUS_NEXT; return true;
    case KEY_PAGE_UP:
    case KEY_LEFT:      *direction = FOCUS_LEFT; return true;
    case KEY_PAGE_DOWN:
    case KEY_RIGHT:     *direction = FOCUS_RIGHT; return true;
    case KEY_UP:        *direction = FOCUS_UP; return true;
    case KEY_DOWN:      *direction = FOCUS_DOWN; return true;
    default:            return false;
    }
}

uint32_t DoDefaultGadgetKeys(t_Window* window, t_gadget* gadget, const T_MOUSE_MSG* message)
{
    uint32_t direction;
    // 0 tells the caller that the key was not used; from here on a key that moves the focus gives
    // 1.
    if ((gadget->options & GADGET_OPTION_NO_NAVIGATION) || !DirectionOf(message, &direction))
        return 0;
    if ((gadget->options & GADGET_OPTION_ONLY_TAB) && direction > FOCUS_NEXT)
        return 0;
    // Leaving a text field may report to the application, which may close the window or remove the
    // gadget. The key then still counts as used.
    LeaveStringGadget(window);
    if (!IsWindowOpen(window) || gadget->type == NODE_RELEASED)
        return 1;
    if (direction <= FOCUS_NEXT && GoOnToJoinedWindow(window, gadget, direction))
        return 1;
    // Only Tab leaves a container by itself; the arrow keys look in the gadget's own list and
    // enter a container that they reach.
    TakeFocus(window, direction <= FOCUS_NEXT ? FindByTab(window, gadget, direction)
                                              : EnterContainer(FindNextGadget(window, gadget, direction), true));
    return 1;
}

// Begins at the first gadget of the window's own list, or with Shift at the last. Gives 0 for
// other keys and when no gadget takes the focus.
uint32_t EnterGadgetsByTab(t_Gaget_Handler* handler, const T_MOUSE_MSG* message)
{
    const bool forward = !(message->qualifiers & QUALIFIER_SHIFT);
    t_gadget*  gadget  = message->action == KEY_TAB ? FindAtEnd(&handler->gadgets, forward) : nullptr;
    if (gadget)
        TakeFocus(WindowOf(handler), EnterContainer(gadget, forward));
    return gadget != nullptr;
}
