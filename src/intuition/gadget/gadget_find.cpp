// Finding gadgets.
#include <algorithm>

#include "intuition/gadget/gadget_type.h"

// Looks gadgets up by item code or name, measures them, runs a function over them and keeps the
// page editor's marks. The lookups start from the handler's lists, and the width search and
// ApplyToAllGadgets also go down into containers. The mark functions take a gadget instead and
// work on the whole list that it is in.
static t_gadget* FindInList(const t_List* gadgets, uint32_t itemCode)
{
    for (t_gadget* gadget : NodesOf<t_gadget>(*gadgets))
        if (gadget->itemCode == itemCode || (gadget->secondItemCode != 0 && gadget->secondItemCode == itemCode))
            return gadget;
    return nullptr;
}

t_gadget* FindGadgetByItemCode(t_Window* window, uint32_t itemCode)
{
    if (!window->gadgets)
        return nullptr;
    const T_GADGET_LIST_STACK& lists = window->gadgets->lists;
    // Saved lists come first, the oldest at index 0, so a code used both there and in the current
    // list finds the gadget of the saved one.
    for (int32_t i = 0; i < lists.savedCount; ++i)
        if (t_gadget* gadget = FindInList(lists.saved[i], itemCode))
            return gadget;
    return FindInList(lists.current, itemCode);
}

t_gadget* FindGadget(t_Window* window, const char* name)
{
    return window->gadgets ? static_cast<t_gadget*>(FindNode(window->gadgets->lists.current->head, name)) : nullptr;
}

// Type 0 measures every gadget. Containers are searched whatever their own type is, and an empty
// list gives 0.
static int16_t LargestWidth(const t_List* gadgets, uint16_t type)
{
    int16_t widest = 0;
    for (const t_gadget* gadget : NodesOf<t_gadget>(*gadgets))
    {
        if (type == 0 || gadget->gadgetType == type)
            widest = std::max(widest, gadget->rect.w);
        T_CONTENTS contents;
        if (GetContents(gadget, &contents))
            widest = std::max(widest, LargestWidth(contents.gadgets, type));
    }
    return widest;
}

int16_t GetLargestGadgetWidth(t_Window* window, uint16_t type)
{
    return window->gadgets ? LargestWidth(window->gadgets->lists.current, type) : int16_t{0};
}

void ApplyToAllGadgets(t_Window* window, void (*function)(t_Window* window, t_gadget* gadget))
{
    t_Gaget_Handler* handler = window->gadgets;
    if (!handler)
        return;
    for (t_gadget* gadget : NodesOf<t_gadget>(*handler->lists.current))
    {
        T_CONTENTS contents;
        if (GetContents(gadget, &contents))
        {
            // The nested call reads the list from the handler, so the contents become the current
            // list until this object is destroyed. The container itself gets its call after its
            // contents.
            const cCurrentList inside(handler, contents.gadgets);
            ApplyToAllGadgets(window, function);
        }
        function(window, gadget);
    }
}

// --- Marks of the page editor

static uint32_t CountFlagged(t_gadget* first, uint32_t flag)
{
    uint32_t count = 0;
    for (const t_gadget* gadget : NodesOf<t_gadget>(*FindListFromNode(first)))
        count += gadget->flags & flag ? 1 : 0;
    return count;
}

uint32_t CountMarkedGadgets(t_gadget* first)
{
    return CountFlagged(first, GADGET_FLAGS_MARKED);
}

uint32_t CountMovedGadgets(t_gadget* first)
{
    return CountFlagged(first, GADGET_FLAGS_MOVED);
}

void ClearAllMarkedGadgets(t_gadget* first)
{
    for (t_gadget* gadget : NodesOf<t_gadget>(*FindListFromNode(first)))
        gadget->flags &= ~uint32_t{GADGET_FLAGS_MARKED | GADGET_FLAGS_MOVED};
}

// Each call works from the state stored by the first one, not from the last result, so the area
// can grow and shrink. A gadget marked before is unmarked while the area meets it and marked again
// once the area leaves it; a group is marked whenever it is met. The result counts the gadgets
// met, not those marked.
uint32_t MarkGadgetsInArea(t_gadget* first, const T_RPOS* area, bool firstCall)
{
    uint32_t count = 0;
    for (t_gadget* gadget : NodesOf<t_gadget>(*FindListFromNode(first)))
    {
        if (firstCall)
            SetGadgetFlag(gadget, GADGET_FLAGS_WAS_MARKED, gadget->flags & GADGET_FLAGS_MARKED);
        const bool wasMarked = gadget->flags & GADGET_FLAGS_WAS_MARKED;
        const bool isMet     = GadgetMeetsArea(gadget, area);
        SetGadgetFlag(gadget, GADGET_FLAGS_MARKED, isMet ? IsGroupGadget(gadget) || !wasMarked : wasMarked);
        count += isMet ? 1 : 0;
    }
    return count;
}
