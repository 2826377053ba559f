// Page windows, and the values of their gadgets.
#include "game/menu/page_helpers.h"

#include <algorithm>
#include <cstring>
#include <string_view>

#include "exec/core/text.h"
#include "game/game_base.h"
#include "game/menu/menu_internal.h"
#include "intuition/gadget/combo.h"
#include "intuition/gadget/list_box.h"
#include "intuition/gadget/scroll_bar.h"
#include "intuition/gadget/slider.h"
#include "intuition/window/release.h"

// --- Windows

uint32_t Game_MenuPageMsg(t_Window* window, uint32_t, uint32_t message, void*)
{
    switch (message)
    {
    case ACT_RMOUSE_UP:
    case ACT_RMOUSE_DOWN:
    case ACT_LMOUSE_UP:
    case ACT_LMOUSE_DOWN:
        Game_ActivateMenu();
        return 0;
    case ACT_TERMINATE:
        RemoveWindow(window);
        return 1;
    default:
        return 0;
    }
}

t_Window* Game_OpenPageWindow(uint32_t identifier, t_Window* parent, const char* name, const T_RPOS* placement)
{
    constexpr uint32_t FLAGS = WF_CHILD | WF_NO_BACK | WF_SEETHROUGH;
    constexpr uint32_t MASK  = IDCMP_GAIN_CONTEXT | IDCMP_TERMINATE | IDCMP_KEY | IDCMP_WINDOW_RESIZE | IDCMP_FIRSTTIME_RUN
                             | IDCMP_REQUESTER_OK | IDCMP_REQUESTER_CANCEL;

    // The type is checked too, as a child that is no window may bear the same name.
    if (t_Node* open = FindNode(parent->children.head, name); open && open->type == NODE_WINDOW)
    {
        // Null here means that the page is open already, so the caller has nothing to fill.
        ISetActiveWindow(static_cast<t_Window*>(open));
        return nullptr;
    }
    // In a race the window covers the parent's user area, counted from its corner, and is clipped
    // to it. Otherwise it takes the interface area. A given placement replaces either.
    const bool   inRace = HasGameFlag(GAME_RACE_RUNS);
    const T_RPOS whole  = inRace ? T_RPOS{0, 0, parent->user.w, parent->user.h} : Game_InterfaceArea();
    t_Window*    window = NewWindow(name, {.rect = placement ? *placement : whole, .flags = inRace ? FLAGS | WF_CLIP_PARENT : FLAGS,
                                           .mask = MASK, .identifier = identifier, .message = Game_MenuPageMsg, .parent = parent});
    SetActiveMenuWindow(window);
    return window;
}

void Game_ForEachPageGadget(t_Window* window, void (*function)(t_Window* window, t_gadget* gadget))
{
    t_Gaget_Handler* handler = FindGadgetHandler(window);
    if (!handler)
        return;
    t_gadget* const current = handler->currentGadget;
    for (t_gadget* gadget : LiveNodesOf<t_gadget>(*handler->lists.current))
    {
        if (gadget->gadgetType == GADGET_TYPE_COMBO)
        {
            // While this object lives, the combo's contents are the handler's current list, which
            // is what the inner call walks through.
            const cCurrentList inside(handler, &ComboOf(gadget)->contents);
            Game_ForEachPageGadget(window, function);
            continue;
        }
        handler->currentGadget = gadget;
        function(window, gadget);
    }
    // The function may have released the gadget that was current before, and a released one must
    // not become current again.
    handler->currentGadget = current && current->type != NODE_RELEASED ? current : nullptr;
}

t_gadget* Game_MarkGadget(t_Window* window, uint32_t itemCode)
{
    t_gadget* gadget = FindGadgetByItemCode(window, itemCode);
    if (gadget)
        SetGadgetFlag(gadget, GADGET_FLAGS_NO_DISPLAY, true);
    return gadget;
}

void Game_AddListRows(t_Window* window, t_gadget* listBox, const t_List* names)
{
    // Entries that the box already has are not cleared, so a second call adds to them.
    for (const t_Node* node : NodesOf<t_Node>(*names))
        NewListEntry(window->gadgets, node->name,
                     {.type = GADGET_TYPE_LIST_BOX, .icon = NO_ICON, .entry_list = &ListBoxOf(listBox)->entries});
}

// Works in place: kept never gets ahead of the character being read, so nothing is overwritten
// unread. "a§b:" becomes "ab", and the result is false.
static bool TakeOut(std::string_view forbidden, char* text)
{
    constexpr std::string_view PARAGRAPH = "§";

    char*            kept = text;
    std::string_view rest = text;
    const size_t     length = rest.size();
    while (!rest.empty())
    {
        // The sign takes more than one byte in UTF-8, and its bytes also occur in other
        // characters. It is therefore matched as a whole and not byte by byte among the forbidden
        // ones.
        const bool isParagraph = rest.starts_with(PARAGRAPH);
        if (!isParagraph && forbidden.find(rest.front()) == std::string_view::npos)
            *kept++ = rest.front();
        rest.remove_prefix(isParagraph ? PARAGRAPH.size() : 1);
    }
    *kept = 0;
    return kept == text + length;
}

bool Game_CleanName(char* text)
{
    return TakeOut("?:./\\*\"<>`';|", text);
}

bool Game_CleanPlayerName(char* text)
{
    const bool wasClean = TakeOut("?:./\\*\"<>`;|", text);
    // Blanks go last, since taking out a character can bring one to the front: ": Tom" becomes "
    // Tom" and then "Tom". Blanks alone don't make the result false.
    StripLeadingSpaces(text, static_cast<uint32_t>(strlen(text) + 1));
    StripTrailingSpaces(text);
    return wasClean;
}

// --- Values

static T_SCROLLBAR* BarOf(const t_gadget* gadget)
{
    // Null for other types, so callers can try BarOf and then KnobOf without looking at the type
    // themselves.
    return gadget->gadgetType == GADGET_TYPE_SCROLLBAR ? ScrollBarOf(gadget) : nullptr;
}

static T_SLIDER* KnobOf(const t_gadget* gadget)
{
    return gadget->gadgetType == GADGET_TYPE_SLIDER ? SliderOf(gadget) : nullptr;
}

static int32_t NearestMultiple(int32_t value, int32_t step)
{
    // Division cuts towards zero, so half a step is added away from zero first. With step 5, 12
    // gives 10, 13 gives 15 and -13 gives -15. Multiples count from 0, not from the minimum. A
    // step of 0 or less leaves the value as it is.
    return step > 0 ? (value + (value < 0 ? -step : step) / 2) / step * step : value;
}

int32_t Game_GetSliderValue(const t_gadget* gadget)
{
    if (const T_SCROLLBAR* bar = BarOf(gadget))
        return bar->position;
    return KnobOf(gadget) ? KnobOf(gadget)->value : 0;
}

int32_t Game_SetSliderValue(t_gadget* gadget, int32_t value)
{
    // The value is not held within the range; cMenuPage::SetValue does that itself afterwards.
    if (T_SCROLLBAR* bar = BarOf(gadget))
        return bar->position = NearestMultiple(value, bar->step);
    if (T_SLIDER* slider = KnobOf(gadget))
        return slider->value = NearestMultiple(value, slider->step);
    return 0;
}

void Game_SetSliderRange(t_gadget* gadget, int32_t minimum, int32_t maximum, int32_t step)
{
    // The present value is left alone, so set it after the range.
    if (T_SCROLLBAR* bar = BarOf(gadget))
    {
        bar->min   = minimum;
        // A scroll bar's max is one past the last position, a slider's is the last itself. A
        // switch from 0 to 1 thus has max 2, and IsHeldOnSwitch knows it by that difference of 2.
        bar->max   = maximum + 1;
        bar->step  = step;
        // The flag is also cleared, as the same bar may get a longer range later.
        bar->state = static_cast<uint16_t>(maximum - minimum == 1 ? bar->state | SCROLL_STATE_WRAP : bar->state & ~SCROLL_STATE_WRAP);
    }
    else if (T_SLIDER* slider = KnobOf(gadget))
    {
        slider->min  = minimum;
        slider->max  = maximum;
        slider->step = step;
    }
}

void Game_SetGadgetStep(t_gadget* gadget, int32_t page)
{
    // The page is stored in 16 bits, and for a slider it is the width of the knob.
    if (T_SCROLLBAR* bar = BarOf(gadget))
        bar->page = static_cast<int16_t>(page);
    else if (T_SLIDER* slider = KnobOf(gadget))
        slider->knobWidth = static_cast<int16_t>(page);
}

const char* Game_SetGadgetText(t_gadget* gadget, const char* text)
{
    // The result is read from the gadget after the change, and need not be the pointer that was
    // passed in.
    SetGadgetText(gadget, text);
    return gadget->name;
}
