// The window in which the mouse actions that a gadget reports are chosen.
#include "intuition/intuition.h"
#include "plugins/loomby/page.h"

namespace
{
// Lets the user tick which mouse actions a gadget reports, in a left and a right column of check
// boxes. Each click is written to the gadget at once, and the boxes are then set again from the
// gadget, so the two stay equal. The actions found on opening are kept so that Cancel can put them
// back.
constexpr uint32_t FIRST_ACTION = 3, ITEM_DEFAULTS = 12, ITEM_OK = 13, ITEM_CANCEL = 14;

struct T_ACTION
{
    const char* label;
    uint32_t    bits;
};
// The index of a row gives its box the item FIRST_ACTION + index, so these nine take 3 to 11. A
// tenth would collide with ITEM_DEFAULTS at 12.
constexpr T_ACTION ACTIONS[] = {{"Left Down", ACT_LMOUSE_DOWN},  {"Left Up", ACT_LMOUSE_UP},   {"Left Double Click", ACT_LMOUSE_DBL},
                                {"Left Drop", ACT_LMOUSE_DROP},  {"Wheel", ACT_MOUSE_WHEEL},   {"Right Down", ACT_RMOUSE_DOWN},
                                {"Right Up", ACT_RMOUSE_UP},     {"Right Double Click", ACT_RMOUSE_DBL}, {"Right Drop", ACT_RMOUSE_DROP}};
// Rows 0 to 4 go to the left column, the wheel among them, and the rest to the right. A row added
// to the left part has to be counted here.
constexpr uint32_t LEFT_ACTIONS = 5;

class cActionEditor : public cDesignWindow
{
public:
    using cDesignWindow::cDesignWindow;

    void Open()
    {
        constexpr int32_t  WIDTH  = 150;
        constexpr uint32_t BUTTON = GADGET_FLAGS_AUTOSIZE | GADGET_FLAGS_PUSH | GADGET_FLAGS_FROM_BOTTOM;

        m_before = m_gadget->action;
        if (!OpenDialog("Action Edtior", {187, 173, 320, 200}))
            return;
        constexpr int32_t line = DIALOG_LINE, height = int32_t(LEFT_ACTIONS) * line + 10;
        AddColumn("Left Button", 1, Area(4, line + 6, WIDTH, height), 0, LEFT_ACTIONS);
        AddColumn("Right Button", 2, Area(WIDTH + 8, line + 6, WIDTH, height), LEFT_ACTIONS, std::size(ACTIONS));
        Add(GADGET_TYPE_BUTTON, "Defaults", ITEM_DEFAULTS, Area(4, 4), {.flags = BUTTON});
        Add(GADGET_TYPE_BUTTON, "Ok", ITEM_OK, Area(4, 4, 48), {.flags = BUTTON | GADGET_FLAGS_FROM_RIGHT});
        Add(GADGET_TYPE_BUTTON, "Cancel", ITEM_CANCEL, Area(60, 4), {.flags = BUTTON | GADGET_FLAGS_FROM_RIGHT});
        SetUserSize(2 * WIDTH + 12, 2 * line + height + 16);
    }

private:
    void AddColumn(const char* title, uint32_t item, const T_RPOS& area, uint32_t first, uint32_t end)
    {
        Add(GADGET_TYPE_TEXT, title, 0, Area(area.x + 2, 4), {.flags = GADGET_FLAGS_BOLD});
        t_gadget* combo = AddCombo(item, area);
        // The box is stored by its index in ACTIONS but placed by its distance from the first of
        // the column, so both columns start at the top.
        for (uint32_t i = first; i < end; ++i)
            m_boxes[i] = AddCheck(ACTIONS[i].label, FIRST_ACTION + i, 4, 4 + int32_t(i - first) * DIALOG_LINE, Has(ACTIONS[i]));
        EndCombo(combo);
    }

    // An action may stand for several bits, and counts as set only when all of them are.
    bool Has(const T_ACTION& action) const { return (m_gadget->action & action.bits) == action.bits; }

    uint32_t OnItem(uint32_t item, uint32_t, void*) override
    {
        uint32_t action = item == ITEM_CANCEL ? m_before : item == ITEM_DEFAULTS ? ACT_LMOUSE_UP | ACT_LMOUSE_DBL : m_gadget->action;
        // Other items fail the one comparison: 12 gives 9, which is past the end, and 2 wraps
        // round to a huge number.
        if (const uint32_t index = item - FIRST_ACTION; index < std::size(ACTIONS))
            SetBits(&action, ACTIONS[index].bits, m_boxes[index]->value != 0);
        // Called while the gadget still has its old actions, and not at all when the click altered
        // nothing.
        if (action != m_gadget->action)
            m_page->Change();
        m_gadget->action = action;
        // Defaults and Cancel change several actions at once, so all the boxes are set anew.
        for (size_t i = 0; i < std::size(ACTIONS); ++i)
            m_boxes[i]->value = Has(ACTIONS[i]);
        if (item == ITEM_OK || item == ITEM_CANCEL)
            AskToClose();
        return 1;
    }

    uint32_t  m_before = 0;
    t_gadget* m_boxes[std::size(ACTIONS)] = {};
};
}

void PageActionEditor(cPage* page, T_DESIGN* gadget)
{
    // A gadget that already has such a window gets it activated instead of a second one.
    if (!ActivateChild<cActionEditor>(page->Window(), gadget))
        (new cActionEditor(page, gadget))->Open();
}
