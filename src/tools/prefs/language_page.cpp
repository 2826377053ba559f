// The language of the interface.
#include "exec/exec.h"
#include "intuition/intuition.h"
#include "tools/prefs/pages.h"

namespace
{
// Lists the languages and switches to the one clicked. A row number serves directly as the
// language number, both when Open marks the current one and when OnItem sets the new one, so the
// rows must keep the order of the numbers.
constexpr uint32_t ITEM_LANGUAGES = 1;

class cLanguagePage : public cToolPage
{
public:
    explicit cLanguagePage(cTool* panel) : m_panel(panel) {}

    void Open()
    {
        if (!OpenPage(m_panel, "Lang", PAGE_LANGUAGE, {8, 8, 172, 240}, 1))
            return;
        t_gadget* list = AddRow(GADGET_TYPE_LIST_BOX, "List Box", ITEM_LANGUAGES, {.action = ACT_LMOUSE_UP}, 10 * LineHeight());
        RefreshListBoxEntries(&_ExecBase.languages, list);
        SetListBoxEntry(list, _ExecBase.language);
        FitToRows();
    }

private:
    uint32_t OnItem(uint32_t item, uint32_t, void*) override
    {
        if (item != ITEM_LANGUAGES)
            return 0;
        SetCurrentLanguage(static_cast<uint8_t>(ListBoxOf(Gadget(item))->current));
        // The language has been set by now; any answer but Ok only leaves out the request to
        // reload.
        if (Ask("System alert", "For the new language to take effect immediately, the session must be reloaded. Select Ok to reload.",
                BOX_OK_CANCEL | BOX_ICON_QUESTION) == ACT_REQUESTER_OK)
            _SessionBase.reloadRequest = 1;
        return 1;
    }

    cTool* m_panel;
};
}

void ShowLanguagePage(cTool* panel)
{
    ShowPage<cLanguagePage>(panel, panel);
}
