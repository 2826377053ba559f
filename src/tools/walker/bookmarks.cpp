// The window that lists the Ferwick's bookmarks.
#include "intuition/application/command.h"
#include "tools/controls/controls.h"
#include "tools/frame/page.h"
#include "tools/walker/walker.h"

namespace
{
constexpr uint32_t ITEM_LIST = 1;

class cBookmarks : public cToolPage
{
public:
    explicit cBookmarks(cWalker* walker) : m_walker(*walker) {}

    void Open()
    {
        if (!OpenPage(&m_walker, "Bookmarks", 0, Area(32, 32, 300, 200), 0, IDCMP_KEY, PAGE_FLAGS | WF_IN_FRONT))
            return;
        Add(GADGET_TYPE_LIST_BOX, "bop", ITEM_LIST, Area(0, 0, Window()->user.w, Window()->user.h), {.action = ACT_LMOUSE_DBL});
        Fill();
    }

    // Rebuilds the whole list, so it can be called again after each change. Empty slots get no
    // line, so a line's position isn't its slot: the slot number travels in userWord, from which
    // OnItem() finds the bookmark again.
    void Fill()
    {
        EmptyListBox(Gadget(ITEM_LIST));
        for (uint32_t slot = 0; slot < WALKER_BOOKMARKS; ++slot)
        {
            std::string path;
            // Steps "A" and "B" in slot 0 become the line "1 - A:B".
            for (const T_PATH_STEP& step : m_walker.setup.bookmarks[slot])
                path += (path.empty() ? "" : ":") + step.name;
            if (!path.empty())
                AddListLine(*this, Gadget(ITEM_LIST), Formatted("%u - %s", slot + 1, path.c_str()).c_str())->userWord = slot;
        }
    }

private:
    uint32_t OnMessage(uint32_t item, uint32_t message, void* data) override
    {
        if (message != ACT_KEY)
            return 0;
        // The application's commands come first: Escape closes the window only when no command has
        // taken the key.
        if (!ExecuteAppCommand(m_walker.State(), nullptr, static_cast<const T_KEY_MSG*>(data)) && item == KEY_ESCAPE)
            AskToClose();
        return 1;
    }

    uint32_t OnItem(uint32_t, uint32_t, void*) override
    {
        // Null without a current line; the double click then leaves the tree's selection alone.
        if (const T_LISTBOX_ENTRY* line = GetListBoxCurrentEntry(Gadget(ITEM_LIST)))
            m_walker.tree.Select(m_walker.setup.bookmarks[line->userWord]);
        return 1;
    }

    cWalker& m_walker;
};
}

void WalkerBookmarkWindow(cWalker& walker)
{
    ShowPage<cBookmarks>(&walker, &walker);
}

void WalkerBookmarkList(cWalker& walker)
{
    // Without an open bookmark window the loop has nothing to do.
    for (cBookmarks* window : ToolsIn<cBookmarks>(walker.Window()->children))
        window->Fill();
}
