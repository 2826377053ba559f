// "Select Objects": the selection by names. The viewports show it at once; "Cancel" brings back the one from before.
#include <utility>

#include "plugins/dovrik/windows/panel.h"

namespace
{
// A list of the scene's objects whose marks are the tool's selection. AddGadgets saves the old
// selection and starts with an empty one; from then on a click in the list or on "All", "None" or
// "Invert" makes SelectMarked rebuild the selection from the marks. "Select" therefore has nothing
// left to do but close, while "Cancel" first puts the saved objects back. Refresh goes the other
// way and makes the lines, with marks, from the scene and the selection.
enum T_ITEM : uint32_t
{
    ITEM_FILTER = 1, ITEM_LIST, ITEM_SORT, ITEM_ALL = 17, ITEM_NONE, ITEM_INVERT, ITEM_SUBTREE, ITEM_SELECT = 22, ITEM_CANCEL,
};

// The list is always all objects in their order.
constexpr T_FIXED_CONTROL FIXED[] = {
    {GADGET_TYPE_GROUP, "Sort By:", {204, 2, 170, 72}},
    {GADGET_TYPE_RADIOBUTTON, "Name", {214, 18}, ITEM_SORT},
    {GADGET_TYPE_RADIOBUTTON, "Type", {214, 35}, ITEM_SORT},
    {GADGET_TYPE_RADIOBUTTON, "Colour", {214, 52}, ITEM_SORT},
    {GADGET_TYPE_GROUP, "List Display", {204, 78, 170, 140}},
    {GADGET_TYPE_CHECK_BOX, "Geometry", {214, 95}, 9},
    {GADGET_TYPE_CHECK_BOX, "Shapes", {214, 112}, 10},
    {GADGET_TYPE_CHECK_BOX, "Lights", {214, 129}, 11},
    {GADGET_TYPE_CHECK_BOX, "Cameras", {214, 146}, 12},
    {GADGET_TYPE_CHECK_BOX, "Helpers", {214, 163}, 13},
    {GADGET_TYPE_CHECK_BOX, "Space Warp", {214, 180}, 14},
    {GADGET_TYPE_CHECK_BOX, "Groups", {214, 197}, 15},
    {GADGET_TYPE_BUTTON, "All", {316, 96, 50, 19}, 6},
    {GADGET_TYPE_BUTTON, "None", {316, 120, 50, 19}, 7},
    {GADGET_TYPE_BUTTON, "Invert", {316, 144, 50, 19}, 8},
    {GADGET_TYPE_GROUP, "Selection Sets", {204, 222, 170, 42}},
    {GADGET_TYPE_DROP_BOX, "My DropBox", {214, 238, 152}, 16},
    {GADGET_TYPE_CHECK_BOX, "Case Sensitive", {126, 274}, 21},
};

class cSelectObjects : public cWorldPanel
{
public:
    using cWorldPanel::cWorldPanel;

    void ForgetScene() override;

private:
    void     AddGadgets() override;
    void     Refresh() override;
    uint32_t OnItem(uint32_t item, uint32_t action, void* data) override;

    void AddObjects(t_object* parent, const std::string& indent);
    void AddObject(t_object* object, const std::string& indent);
    void SelectMarked();

    t_gadget*              m_list = nullptr;
    char                   m_filter[33] = {};
    std::vector<t_object*> m_before;
};

void cSelectObjects::AddGadgets()
{
    AddFixedControls(*this, FIXED);
    ChooseRadioButton(*this, ITEM_SORT, 0);
    SetEnabled(AddTextField(*this, "Name", ITEM_FILTER, {6, 8, 192}, m_filter), false);
    m_list = AddListBox(*this, "ObjectList", ITEM_LIST, {6, 28, 192, 210}, LIST_MULTIPLE);
    AddButton(*this, "All", ITEM_ALL, {6, 243, 60, 20});
    AddButton(*this, "None", ITEM_NONE, {72, 243, 60, 20});
    AddButton(*this, "Invert", ITEM_INVERT, {138, 243, 60, 20});
    AddCheckBox(*this, "Display Subtree", ITEM_SUBTREE, {6, 274}, m_tool.HasFlag(WORLD_SUBTREE));
    AddButton(*this, "Select", ITEM_SELECT, {252, 272, 58, 20});
    AddButton(*this, "Cancel", ITEM_CANCEL, {316, 272, 58, 20});

    // Copied before Clear, as "Cancel" has no other source for the old selection.
    m_before = m_tool.selection.Objects();
    m_tool.selection.Clear();
    m_tool.Redraw();
}

void cSelectObjects::ForgetScene()
{
    // These pointers and those in the list's lines lead to objects of the scene that is going.
    // With both emptied, a later "Cancel" or click can't reach them.
    m_before.clear();
    EmptyListBox(m_list);
}

void cSelectObjects::AddObject(t_object* object, const std::string& indent)
{
    // The object goes along as the line's userWord, from which SelectMarked gets it back. Marking
    // by the selection keeps the marks when the list is made anew.
    SetMarked(AddListLine(*this, m_list, (indent + object->name).c_str(), ICON_OBJECT, object), m_tool.selection.Has(object));
}

// Depth first, so children follow directly below their parent, two blanks further in. Without
// WORLD_SUBTREE it stops at the direct children.
void cSelectObjects::AddObjects(t_object* parent, const std::string& indent)
{
    for (t_object* object : ChildrenOf(parent))
    {
        AddObject(object, indent);
        if (m_tool.HasFlag(WORLD_SUBTREE))
            AddObjects(object, indent + "  ");
    }
}

void cSelectObjects::Refresh()
{
    EmptyListBox(m_list);
    if (!m_tool.Scene())
        return;
    AddObjects(&m_tool.Scene()->root, "");
    // The root has to be the last line: OnItem recognises it by having no line after it.
    AddObject(&m_tool.Scene()->root, "");
}

void cSelectObjects::SelectMarked()
{
    // The selection is built from the listed lines alone. A child selected earlier and hidden
    // since by switching off "Display Subtree" drops out at the next click.
    m_tool.selection.Clear();
    for (const T_LISTBOX_ENTRY* entry : ListBoxOf(m_list)->entries)
        if (entry->flags & ENTRY_SELECTED)
            m_tool.selection.Add(m_tool.currentObject = reinterpret_cast<t_object*>(entry->userWord));
}

uint32_t cSelectObjects::OnItem(uint32_t item, uint32_t action, void*)
{
    switch (item)
    {
    case ITEM_ALL:
    case ITEM_NONE:
    case ITEM_INVERT:
        for (T_LISTBOX_ENTRY* entry : ListBoxOf(m_list)->entries)
        {
            // The root is the last line, and these three buttons never leave it marked; it can
            // still be clicked by hand.
            const bool isRoot = !NextOf(entry);
            // "All" marks, "Invert" marks what wasn't, and for "None" both conditions fail, which
            // clears the mark.
            SetMarked(entry, !isRoot && (item == ITEM_ALL || (item == ITEM_INVERT && !(entry->flags & ENTRY_SELECTED))));
        }
        SelectMarked();
        break;
    case ITEM_LIST:
        // In a list with multiple choice the clicks may have left the line unmarked, so a double
        // click marks it explicitly before the selection is taken.
        if (T_LISTBOX_ENTRY* entry = GetListBoxCurrentEntry(m_list); entry && action == ACT_LMOUSE_DBL)
            SetMarked(entry, true);
        SelectMarked();
        break;
    case ITEM_SUBTREE:
        // The flag belongs to the tool, so the box has the same state when the panel is next
        // opened. Refresh makes the list anew, as other lines are needed.
        m_tool.SetFlag(WORLD_SUBTREE, Gadget(item)->value);
        Refresh();
        break;
    case ITEM_CANCEL:
        m_tool.selection.Clear();
        for (t_object* object : m_before)
            m_tool.selection.Add(object);
        break;
    }

    // Runs for each item, so the viewports follow the selection before the panel closes.
    m_tool.SelectionChanged();
    if (item == ITEM_SELECT || item == ITEM_CANCEL || (item == ITEM_LIST && action == ACT_LMOUSE_DBL))
        AskToClose();
    return 1;
}
}

void WorldToolSelectWindow(WorldToolState& tool)
{
    ShowPanel<cSelectObjects>(tool, {"Select Objects", {4, 79, 380, 298}, ICON_LIST, PANEL_SELECT});
}
