// A user who clicks and types at random, in a window whose message function adds, removes and closes at random.
// Nothing to expect but that it goes on: the address sanitizer watches. HVN_CHAOS=seed plays another game.
#include <cstdlib>
#include <random>

#include "gadget_context.h"

namespace
{
// Plays a repeatable random game against the gadget code. One seeded generator decides both what
// the user does and what the message function answers, so gadgets can vanish, appear or lose their
// window while an event is still being handled. The main loop looks the window up by name at the
// start of a step, then closes it when it is overfull, acts on it, or opens a new one with fresh
// gadgets. m_window and m_gadgets are stale once the window is closed, which is why the lookup
// comes first.
constexpr int EVENTS = 3000;
constexpr int ITEMS  = 40;

class cChaosTest : public cGadgetTest
{
protected:
    // Gives 0 to below - 1, so below must be at least 1: a remainder by 0 is undefined.
    int      Random(int below) { return static_cast<int>(m_random() % static_cast<uint32_t>(below)); }
    bool     OneIn(int chances) { return Random(chances) == 0; }
    uint32_t AnyItem() { return 1 + static_cast<uint32_t>(Random(ITEMS)); }

    template <class T, size_t N>
    T OneOf(const T (&values)[N])
    {
        return values[Random(N)];
    }

    // --- Gadgets

    void* DataOf(uint16_t type)
    {
        switch (type)
        {
        case GADGET_TYPE_COLOUR_FLAT:
        case GADGET_TYPE_COLOUR_BAR:
        case GADGET_TYPE_COLOUR_BOX: return &m_colour;
        case GADGET_TYPE_TEXTURE:    return nullptr;
        default:                     return m_text;
        }
    }

    // The type is tested in the loop conditions, so three numbers are drawn whatever the type, and
    // at most one of these loops adds its 0 to 29 entries.
    void Fill(t_gadget* gadget, uint16_t type, int depth)
    {
        for (int i = Random(30); i > 0 && type == GADGET_TYPE_LIST_BOX; --i)
            NewListEntry(m_gadgets, "An entry of the list", {.type = type, .entry_list = &ListBoxOf(gadget)->entries});
        for (int i = Random(30); i > 0 && type == GADGET_TYPE_DROP_BOX; --i)
            NewListEntry(m_gadgets, "Entry", {.type = type, .entry_list = &DropBoxOf(gadget)->entries});
        for (int i = Random(30); i > 0 && type == GADGET_TYPE_TREE; --i)
            NewBranch(&NewBranch(&TreeOf(gadget)->root, nullptr, "Branch", 0)->children, nullptr, "Leaf", 0);
        if (type == GADGET_TYPE_COMBO)
            FillList(&ComboOf(gadget)->contents, depth);
        for (int i = 0; i < 2 && type == GADGET_TYPE_TABS; ++i)
            FillList(&AddTabPage(gadget, "Page", nullptr)->gadgets, depth);
    }

    void FillList(t_List* list, int depth)
    {
        // AddAny, Fill and FillList call each other, and this limit ends the recursion: containers
        // at depth 0, 1 and 2 get four gadgets per list, one at depth 3 stays empty.
        constexpr int DEEPEST = 3;
        SaveSetGadgetList(m_gadgets, list);
        for (int i = 0; i < 4 && depth < DEEPEST; ++i)
            AddAny(depth + 1);
        RestoreGadgetList(m_gadgets);
    }

    void AddAny(int depth = 0)
    {
        const uint16_t     type = static_cast<uint16_t>(1 + Random(GADGET_TYPES - 1));
        T_GADGETOBJECTINIT init = {.type = type, .item_code = AnyItem(), .max = 60, .type_data = DataOf(type),
                                   .data_size = sizeof(m_text)};
        for (int16_t* size : {&init.x, &init.y, &init.base_width, &init.base_height, &init.mark_width, &init.mark_height})
            *size = static_cast<int16_t>(Random(300));
        // One gadget in four gets random bits in all its flags, so combinations that no sensible
        // caller would ask for occur too.
        init.flags  = GADGET_FLAGS_XY | (OneIn(4) ? static_cast<uint32_t>(m_random()) : 0);
        if (OneIn(2))
            init.flags |= GADGET_FLAGS_REPORT_DRAG;
        init.tab[1] = OneIn(4) ? AnyItem() : 0;
        if (t_gadget* gadget = NewGadget(m_gadgets, "Gadget", init))
            Fill(gadget, type, depth);
    }

    // --- The application

    uint32_t AnswerAnyhow(t_Window* window)
    {
        // 5 to 7 do nothing. The window closes in 1 of 8 times 1 of 5, thus 1 of 40 answers, while
        // the event that led here is still on its way.
        switch (Random(8))
        {
        case 0: RemoveGadget(window, FindGadgetByItemCode(window, AnyItem())); break;
        case 1: AddAny(); break;
        case 2: LooseAllContext(); break;
        case 3: Pass(); break;
        case 4: if (OneIn(5)) RemoveWindow(window); break;
        }
        return 0;
    }

    // --- The user

    void DoAnything()
    {
        // Repeated values weigh more: a left press or release makes up 4 of the 11 actions.
        constexpr uint16_t ACTIONS[] = {ACT_LMOUSE_DOWN, ACT_LMOUSE_UP, ACT_LMOUSE_DOWN, ACT_LMOUSE_UP, ACT_LMOUSE_DBL,
                                        ACT_RMOUSE_DOWN, ACT_RMOUSE_UP, ACT_WHEEL_UP, ACT_WHEEL_DOWN, ACT_MMOUSE_DOWN, ACT_MMOUSE_UP};
        constexpr uint16_t KEYS[]    = {KEY_TAB, KEY_TAB, KEY_ENTER, KEY_ESCAPE, KEY_BACKSPACE, KEY_HOME, KEY_END, KEY_LEFT, KEY_RIGHT,
                                        KEY_UP, KEY_DOWN, KEY_PAGE_UP, KEY_PAGE_DOWN, KEY_DELETE, KEY_CTRL_X,
                                        KEY_CTRL_V, KEY_CTRL_Z, KEY_CTRL_Y};
        constexpr uint16_t QUALIFIERS[] = {0, 0, QUALIFIER_SHIFT, QUALIFIER_CTRL};
        switch (Random(10))
        {
        case 0:  Key(OneOf(KEYS), OneOf(QUALIFIERS)); break;
        case 1:  Type("é "); break;
        case 2:  KeyUp(KEY_SPACE); break;
        case 3:  SizeWindow(m_window, static_cast<int16_t>(100 + Random(600)), static_cast<int16_t>(60 + Random(500))); break;
        case 4:  AddAny(); break;
        // Half of all steps end here. Points run from 80 to 619 and 80 to 519, so some miss a
        // window that covers 100 to 600 and 100 to 500.
        default: Mouse(OneOf(ACTIONS), 80 + Random(540), 80 + Random(440)); break;
        }
    }

    void OpenAnother()
    {
        m_window  = Open("window", {100, 100, 500, 400});
        m_gadgets = NewGadgetHandler(m_window);
        for (int i = 0; i < 10; ++i)
            AddAny();
    }

    std::mt19937    m_random{static_cast<uint32_t>(getenv("HVN_CHAOS") ? atoi(getenv("HVN_CHAOS")) : 1)};
    char            m_text[64] = "Text";
    T_RGBA          m_rgb      = {10, 20, 30, 255};
    T_HSIA          m_hsi      = {};
    T_COLOUR_GADGET m_colour   = {&m_rgb, &m_hsi, nullptr, CHANNEL_HUE, 0};
};

TEST_F(cChaosTest, GadgetsSurviveIt)
{
    constexpr uint32_t MOST_GADGETS = 40;

    // Actions are single bits, so shifting walks through the whole range and gives each one the
    // same answer.
    for (uint32_t action = ACT_RMOUSE_UP; action <= ACT_MMOUSE_DBL; action <<= 1)
        Answer(action, [this](t_Window* window, uint32_t item, void*)
        {
            // The lambda reads m_window through this, so it also serves windows opened later;
            // other windows, and messages without an item, get 0.
            return item != 0 && window == m_window ? AnswerAnyhow(window) : 0u;
        });
    for (int i = 0; i < EVENTS; ++i)
    {
        const t_Window* window = IFindWindow("window");
        // Only the top list counts here, not what lies inside containers; the step after the
        // removal opens a new window.
        if (window && CountListEntries(&m_gadgets->gadgets) > MOST_GADGETS)
            RemoveWindow(m_window);
        else if (window)
            DoAnything();
        else
            OpenAnother();
        TakeSent();
    }
}
}
