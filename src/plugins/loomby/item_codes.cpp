// Item codes, and the tab order that is written in them.
#include <algorithm>
#include <set>

#include "plugins/loomby/page_file.h"

// The first one with an item code for which the field has that value.
static T_PAGE_GADGET* FindCoded(const T_PAGE_GADGETS& gadgets, uint32_t T_PAGE_GADGET::*field, uint32_t value)
{
    const auto found = std::ranges::find_if(gadgets,
                                            [=](const T_PAGE_GADGET* gadget) { return gadget->itemCode != 0 && gadget->*field == value; });
    return found == gadgets.end() ? nullptr : *found;
}

// Gives the lowest code from 1 up that no gadget has, not a count: codes 1, 2 and 4 give 3, an
// empty list gives 1.
uint32_t PageCountItems(const T_PAGE_GADGETS& gadgets)
{
    uint32_t code = 1;
    while (FindCoded(gadgets, &T_PAGE_GADGET::itemCode, code))
        ++code;
    return code;
}

bool PageRemapItemCodes(const T_PAGE_GADGETS& gadgets)
{
    std::set<uint32_t> seen;
    bool               remapped = false;
    for (T_PAGE_GADGET* gadget : gadgets)
    {
        // Code 0 means none and may repeat. The first gadget with a code keeps it.
        if (gadget->itemCode == 0 || seen.insert(gadget->itemCode).second)
            continue;
        // Codes 5, 5, 1 become 5, 2, 1. The new code needn't go into the set, since it was chosen
        // as one that no gadget in the list has.
        gadget->itemCode = PageCountItems(gadgets);
        remapped         = true;
    }
    return remapped;
}

void PageTabLinks(const T_PAGE_GADGETS& gadgets)
{
    uint32_t highest = 0;
    for (const T_PAGE_GADGET* gadget : gadgets)
        if (gadget->itemCode != 0)
            highest = std::max(highest, gadget->tabNumber);
    // Falls back to the other end of the chain: after numbers 1, 2, 3 comes 1 again.
    const auto numbered = [&gadgets](uint32_t number, uint32_t otherwise)
    {
        const T_PAGE_GADGET* found = FindCoded(gadgets, &T_PAGE_GADGET::tabNumber, number);
        return found ? found : FindCoded(gadgets, &T_PAGE_GADGET::tabNumber, otherwise);
    };

    for (T_PAGE_GADGET* gadget : gadgets)
    {
        const uint32_t       number   = gadget->tabNumber;
        const T_PAGE_GADGET* previous = numbered(number == 1 ? highest : number - 1, highest);
        const T_PAGE_GADGET* next     = numbered(number + 1, 1);

        // Without a place in the order, Tab follows the list.
        const bool isLinked = gadget->itemCode != 0 && number != 0 && previous != gadget;
        // previous isn't null when isLinked holds, because highest then belongs to a gadget with a
        // code. Number 1 carries the start mark that PageNumberTabChain looks for.
        gadget->tab[0]      = isLinked ? previous->itemCode | (number == 1 ? TAB_CHAIN_START : 0) : 0;
        gadget->tab[1]      = isLinked && next ? next->itemCode : 0;
    }
}

// Turns the links back into numbers from 1. The numbers must be 0 before, as a numbered gadget
// ends the walk, which is also how a closed ring stops.
void PageNumberTabChain(const T_PAGE_GADGETS& gadgets)
{
    const auto first = std::ranges::find_if(gadgets, [](const T_PAGE_GADGET* gadget) { return gadget->tab[0] & TAB_CHAIN_START; });
    uint32_t   count = 0;
    for (T_PAGE_GADGET* gadget = first == gadgets.end() ? nullptr : *first; gadget && gadget->tabNumber == 0;
         gadget                = FindCoded(gadgets, &T_PAGE_GADGET::itemCode, gadget->tab[1]))
        gadget->tabNumber = ++count;
}
