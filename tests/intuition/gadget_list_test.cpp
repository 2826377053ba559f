// List boxes, drop boxes and trees.
#include "gadget_context.h"

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;
using testing::Pair;

namespace
{
// Drives list boxes, drop boxes and trees by mouse and keyboard and compares their cursor,
// selection and reports. The three fixtures build one gadget with known contents, and their
// helpers turn line numbers into points or read the state back as names. Points are derived from
// the line height, so the tests depend on the interface font having it. Entries belong to the
// gadgets and are freed when a list is emptied or refilled; pointers to them must be fetched again
// after that.
constexpr int16_t LINE = 17;        // pixels of a line in the interface font

class cListTest : public cGadgetTest
{
protected:
    // The height leaves room for five lines. Entries are named after their index, so a test can
    // compare names with positions.
    t_gadget* AddList(int count, uint32_t flags = 0)
    {
        t_gadget* list = Add("List", {.x = 10, .y = 10, .type = GADGET_TYPE_LIST_BOX, .base_height = 5 * LINE + 2, .base_width = 150,
                                      .item_code = ITEM, .flags = flags});
        for (int i = 0; i < count; ++i)
            NewListEntry(m_gadgets, std::to_string(i).c_str(), {.type = GADGET_TYPE_LIST_BOX, .icon = NO_ICON,
                                                                .entry_list = &ListBoxOf(list)->entries});
        Pass();
        return list;
    }

    // The names come in the order of the list, not in the order in which they were selected.
    static std::vector<std::string> Selected(const t_gadget* list)
    {
        std::vector<std::string> names;
        for (const T_LISTBOX_ENTRY* entry : ListBoxOf(list)->entries)
            if (entry->flags & ENTRY_SELECTED)
                names.push_back(entry->name);
        return names;
    }

    static void ClickLine(const t_gadget* list, int line, uint16_t qualifiers = 0)
    {
        SetKeyboardFlags(qualifiers);
        ClickOn(list, 20, LINE * line + LINE / 2);
        SetKeyboardFlags(0);
    }
};

TEST_F(cListTest, KeysMoveTheCursorAndKeepItInView)
{
    t_gadget*         list = AddList(20);
    const T_LIST_BOX* box  = ListBoxOf(list);
    // Page down moves by the five visible lines, from 1 to 6. The second KEY_DOWN and the last
    // KEY_UP meet the ends of the list: the cursor stays where it is, but a report is still
    // expected.
    const std::pair<uint16_t, int32_t> keys[] = {{KEY_DOWN, 1}, {KEY_PAGE_DOWN, 6}, {KEY_END, 19}, {KEY_DOWN, 19}, {KEY_UP, 18},
                                                 {KEY_HOME, 0}, {KEY_UP, 0}};
    for (const auto& [key, current] : keys)
    {
        Key(key);
        EXPECT_EQ(box->current, current);
        EXPECT_TRUE(box->top <= current && current < box->top + box->visibleLines);
        EXPECT_THAT(Selected(list), ElementsAre(std::to_string(current)));
        EXPECT_THAT(Reports(), ElementsAre(Pair(ITEM, ACT_LMOUSE_DOWN)));
    }
    Key(KEY_ENTER);
    EXPECT_THAT(Reports(), ElementsAre(Pair(ITEM, ACT_LMOUSE_DBL)));
}

TEST_F(cListTest, ShiftAndCtrlSelectSeveral)
{
    t_gadget* list = AddList(5);
    SetListBoxFlags(ListBoxOf(list), LIST_MULTIPLE | LIST_CHANGED);
    ClickLine(list, 1);
    // Shift selects everything from the last click to this line. Ctrl then takes out a single
    // entry, and a plain click replaces the whole selection.
    ClickLine(list, 3, QUALIFIER_SHIFT);
    EXPECT_THAT(Selected(list), ElementsAre("1", "2", "3"));
    ClickLine(list, 2, QUALIFIER_CTRL);
    EXPECT_THAT(Selected(list), ElementsAre("1", "3"));
    ClickLine(list, 4);
    EXPECT_THAT(Selected(list), ElementsAre("4"));
}

TEST_F(cListTest, WheelAndBarScrollWithinTheEntries)
{
    t_gadget*         list = AddList(8);
    const T_LIST_BOX* box  = ListBoxOf(list);
    for (int i = 0; i < 6; ++i)
        MouseOn(list, ACT_WHEEL_DOWN, 20, 20);
    // Eight entries with five visible leave 3 as the last possible top, so the remaining turns of
    // the wheel have no effect.
    EXPECT_EQ(box->top, 3);
    ClickOn(list, 145, 5);                          // the bar's upper arrow
    EXPECT_EQ(box->top, 2);
    EXPECT_THAT(Reports(), IsEmpty());

    EmptyListBox(list);                             // fewer entries than before
    NewListEntry(m_gadgets, "only", {.type = GADGET_TYPE_LIST_BOX, .entry_list = &ListBoxOf(list)->entries});
    Pass();
    EXPECT_EQ(box->top, 0);
    // A width of 0 means that the bar is gone, as a single entry needs none.
    EXPECT_EQ(box->vertical.screen.w, 0);
}

TEST_F(cListTest, EntriesComeFromAnyListWithoutLineEnds)
{
    t_List names;
    InitList(&names, "names", DelNode, 0);
    NewTail(&names, sizeof(t_Node), "two\r\nlines");
    t_Node* last = NewTail(&names, sizeof(t_Node), "Truck");
    t_gadget* list = AddList(3);
    // Replaces the three old entries with one for each node, which is why index 2 finds nothing.
    // userWord keeps the address of the source node, so an entry leads back to it while the source
    // list lives.
    RefreshListBoxEntries(&names, list);
    EXPECT_STREQ(GetListBoxEntry(list, 0)->name, "twolines");
    EXPECT_EQ(GetListBoxEntry(list, 1)->userWord, reinterpret_cast<uintptr_t>(last));
    EXPECT_EQ(GetListBoxEntry(list, 2), nullptr);
    // Upper and lower case are treated alike: "tR" fits "Truck", while "twolines" differs in its
    // second letter.
    SelectListBoxEntriesByPrefix(list, "tR");
    EXPECT_THAT(Selected(list), ElementsAre("Truck"));
    EXPECT_EQ(ListBoxOf(list)->current, 1);
    EmptyList(&names, 0);
}

// --- Drop boxes

class cDropBoxTest : public cGadgetTest
{
protected:
    t_gadget* AddDropBox(int16_t y = 10)
    {
        m_box = Add("Drop box", {.x = 10, .y = y, .type = GADGET_TYPE_DROP_BOX, .base_width = 100, .item_code = ITEM});
        for (const char* text : {"a", "b", "c", "d"})
            NewListEntry(m_gadgets, text, {.type = GADGET_TYPE_DROP_BOX, .entry_list = &DropBoxOf(m_box)->entries});
        Pass();
        return m_box;
    }

    t_Window*   Popup() const { return DropBoxOf(m_box)->popup; }
    const char* Choice() const { return GetDropBoxEntry(m_box)->name; }
    // Needs an open popup, since the point is computed from its rectangle.
    T_POINT     Entry(int line) const
    {
        const T_RPOS& rect = Popup()->rect;
        return {static_cast<int16_t>(rect.x + 20), static_cast<int16_t>(rect.y + LINE * line + LINE / 2)};
    }

    t_gadget* m_box = nullptr;
};

TEST_F(cDropBoxTest, PicksByClickOrByDrag)
{
    AddDropBox();
    ClickOn(m_box);
    ASSERT_NE(Popup(), nullptr);
    Click(Entry(2).x, Entry(2).y);
    EXPECT_EQ(Popup(), nullptr);
    EXPECT_STREQ(Choice(), "c");
    EXPECT_EQ(IGetActiveWindow(), m_window);
    EXPECT_EQ(m_window->state & WINDOW_TITLE_ACTIVE, 0u);
    EXPECT_THAT(Reports(), ElementsAre(Pair(ITEM, ACT_LMOUSE_DOWN)));

    MouseOn(m_box, ACT_LMOUSE_DOWN, 5, 5);
    Pass();
    // Taken before the release, while the popup is still there. Picking by drag is reported as a
    // release, picking by two clicks as a press.
    const T_POINT last = Entry(3);
    MoveMouse(last.x, last.y);
    Mouse(ACT_LMOUSE_UP, last.x, last.y);
    EXPECT_STREQ(Choice(), "d");
    EXPECT_THAT(Reports(), ElementsAre(Pair(ITEM, ACT_LMOUSE_UP)));
}

TEST_F(cDropBoxTest, WorksByKeyboard)
{
    AddDropBox();
    // With the popup closed, an arrow changes the choice at once and reports it. With it open,
    // arrows only move the highlight: two steps from b lead to d, but the choice waits for Enter.
    Key(KEY_DOWN);
    EXPECT_STREQ(Choice(), "b");
    Key(KEY_ENTER);
    Pass();
    Key(KEY_DOWN);
    Key(KEY_DOWN);
    EXPECT_STREQ(Choice(), "b");
    Key(KEY_ENTER);
    EXPECT_STREQ(Choice(), "d");
    EXPECT_THAT(Reports(), ElementsAre(Pair(ITEM, ACT_LMOUSE_UP), Pair(ITEM, ACT_LMOUSE_UP)));
    Key(KEY_ENTER);
    Key(KEY_HOME);
    // Escape drops the highlight that Home has moved, so the choice remains d and nothing more is
    // reported.
    Key(KEY_ESCAPE);
    EXPECT_EQ(Popup(), nullptr);
    EXPECT_STREQ(Choice(), "d");
}

TEST_F(cDropBoxTest, ClickOnTheFieldClosesAndTheNextOneOpens)
{
    AddDropBox();
    ClickOn(m_box);
    // This press closes the popup and must not open it again in the same go.
    ClickOn(m_box);
    EXPECT_EQ(Popup(), nullptr);
    ClickOn(m_box);
    EXPECT_NE(Popup(), nullptr);

    Click(m_window->rect.x + 300, m_window->rect.y + 200);      // beside it
    EXPECT_EQ(Popup(), nullptr);
    // After a click elsewhere has closed the popup, the very next click on the field must open it;
    // none may be swallowed.
    ClickOn(m_box);
    EXPECT_NE(Popup(), nullptr);
}

TEST_F(cDropBoxTest, OpensAboveWhenThereIsNoRoomBelow)
{
    IMoveWindow(m_window, 100, 700, true);
    AddDropBox();
    ClickOn(m_box);
    EXPECT_EQ(Popup()->rect.y + Popup()->rect.h, m_box->screen.y);
}

TEST_F(cDropBoxTest, PopupGoesWithItsField)
{
    AddDropBox();
    ClickOn(m_box);
    RemoveGadget(m_window, m_box);
    // Searched by name, because the gadget through which Popup() would look is already gone.
    EXPECT_EQ(IFindWindow("Popup gad"), nullptr);
    AddDropBox();
    ClickOn(m_box);
    RemoveWindow(m_window);
    EXPECT_EQ(IFindWindow("Popup gad"), nullptr);
}

// --- Trees

class cTreeTest : public cGadgetTest
{
protected:
    cTreeTest()
    {
        m_gadget = Add("Tree", {.x = 10, .y = 10, .type = GADGET_TYPE_TREE, .base_height = 10 * LINE + 2, .base_width = 200,
                                .item_code = ITEM});
        m_tree   = TreeOf(m_gadget);
        Fill();
    }

    // a (a1, same, same (x)), b
    void Fill()
    {
        // Frees the old entries, so pointers into the tree from before this call are invalid. The
        // new branches start closed, which leaves only a and b as lines.
        EmptyList(&m_tree->root, 0);
        T_TREE_ENTRY* a = NewBranch(&m_tree->root, nullptr, "a", 0);
        NewBranch(&a->children, nullptr, "a1", 0);
        NewBranch(&a->children, nullptr, "same", 0);
        NewBranch(&NewBranch(&a->children, nullptr, "same", 0)->children, nullptr, "x", 0);
        NewBranch(&m_tree->root, nullptr, "b", 0);
        m_tree->current = 0;
        Pass();
    }

    // The name is given only if the entry under the cursor is also selected, so one comparison
    // checks both.
    const char* Current() const
    {
        T_BRANCHINFO        info;
        const T_TREE_ENTRY* entry = GetBranchEntry(FirstOf(m_tree->root), static_cast<uint32_t>(m_tree->current), &info);
        return entry && (entry->flags & TREE_SELECTED) ? entry->name : "not selected";
    }

    t_gadget* m_gadget;
    t_Tree*   m_tree;
};

TEST_F(cTreeTest, KeysWalkOpenAndClose)
{
    // Right opens a closed branch first and enters it only on the next press; Left closes an open
    // one, or else goes to the parent. At the end b has neither children nor a parent, and Left
    // goes up to a.
    const std::pair<uint16_t, const char*> keys[] = {
        {KEY_DOWN, "b"}, {KEY_UP, "a"}, {KEY_RIGHT, "a"}, {KEY_RIGHT, "a1"}, {KEY_END, "b"}, {KEY_UP, "same"}, {KEY_RIGHT, "same"},
        {KEY_RIGHT, "x"}, {KEY_LEFT, "same"}, {KEY_LEFT, "same"}, {KEY_LEFT, "a"}, {KEY_LEFT, "a"}, {KEY_DOWN, "b"}, {KEY_LEFT, "a"},
    };
    for (const auto& [key, name] : keys)
    {
        Key(key);
        EXPECT_STREQ(Current(), name);
    }
    Key(KEY_ENTER);
    // The keys in the loop reported nothing, or it would show here. Enter reports even on a
    // branch, unlike the double click, which opens it.
    EXPECT_THAT(Reports(), ElementsAre(Pair(ITEM, ACT_LMOUSE_DBL)));
}

TEST_F(cTreeTest, DoubleClickOpensBranchesAndReportsLeaves)
{
    DoubleClickOn(m_gadget, 60, 8);
    EXPECT_THAT(Reports(), Not(Contains(Pair(ITEM, ACT_LMOUSE_DBL))));
    // The lines are a, a1, same, same and b; x is not counted while its branch is closed.
    EXPECT_EQ(m_tree->count, 5);
    DoubleClickOn(m_gadget, 80, 8 + LINE);
    EXPECT_STREQ(Current(), "a1");
    EXPECT_THAT(Reports(), Contains(Pair(ITEM, ACT_LMOUSE_DBL)));
    ClickOn(m_gadget, 23, 8);                       // the box with the sign
    EXPECT_EQ(m_tree->count, 2);
}

TEST_F(cTreeTest, SearchIndexFindsAnEntryOfTheRebuiltTree)
{
    T_TREE_ENTRY* parent = FirstOf(m_tree->root);
    T_TREE_ENTRY* second = static_cast<T_TREE_ENTRY*>(parent->children.tailPred);
    t_List*       index  = MakeTreeSearchIndex(m_tree, FirstOf(second->children));
    // Builds new entries, so the index has to find its way without the old ones. It must also tell
    // the two branches called "same" apart, as only the second holds x.
    Fill();
    uint32_t complete;
    EXPECT_STREQ(SetTreeFromSearchIndex(m_tree, index, &complete)->name, "x");
    EXPECT_EQ(complete, 1u);
    EXPECT_STREQ(Current(), "x");

    Fill();
    parent = FirstOf(m_tree->root);
    second = static_cast<T_TREE_ENTRY*>(parent->children.tailPred);
    EmptyList(&second->children, 0);                // "x" is gone
    // When the path ends early, the deepest entry still found is returned and becomes the current
    // line, 3 in a, a1, same, same, but it is not selected.
    EXPECT_EQ(SetTreeFromSearchIndex(m_tree, index, &complete), second);
    EXPECT_EQ(complete, 0u);
    EXPECT_EQ(m_tree->current, 3);
    EXPECT_STREQ(Current(), "not selected");
    RemoveTreeSearchIndex(index);
}

TEST_F(cTreeTest, DeepTreesAreWalkedAndDrawn)
{
    t_List* level = &m_tree->root;
    for (int i = 0; i < 100; ++i)
    {
        T_TREE_ENTRY* entry = NewBranch(level, nullptr, "deep", 0);
        entry->flags |= TREE_OPEN;
        level = &entry->children;
    }
    Key(KEY_END);
    EXPECT_EQ(m_tree->current, 101);
    EXPECT_STREQ(Current(), "deep");
}
}
