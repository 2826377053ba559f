// What every gadget type must keep, whichever are registered.
#include "gadget_context.h"

using testing::IsEmpty;

namespace
{
// What the types read through their type data, large enough for each.
struct T_TYPE_DATA
{
    char            text[64] = "Text";
    T_RGBA          rgb      = {10, 20, 30, 255};
    T_HSIA          hsi      = {};
    // Points into its own object, so a copied T_TYPE_DATA would still refer to the colours of the
    // original.
    T_COLOUR_GADGET colour   = {&rgb, &hsi, nullptr, CHANNEL_HUE, 0};
    T_TEXTURE_VIEW  view     = {};
};

// Puts each registered gadget type through the same treatment, without knowing what it is for.
// InitOf() gives common settings, AddFilled() adds content where a type can have some, and
// UseMouse() and UseKeys() send the same input to all. The tests then check what must hold for any
// type: nothing left behind, no reports while disabled, focus passed on, and a window that may
// vanish during a report.
class cGadgetTypesTest : public cGadgetTest
{
protected:
    // The index in the table is the type number, and entries without an init function are skipped.
    // A newly registered type thus joins the tests by itself.
    static std::vector<uint16_t> Types()
    {
        std::vector<uint16_t> types;
        for (uint16_t i = 0; i < _IntBase.gadgetTypes.count; ++i)
            if (_IntBase.gadgetTypes[i].init)
                types.push_back(i);
        return types;
    }

    // Types not named here get the text buffer. One that reads a structure through type_data needs
    // its own case, or it would take characters for its fields. The data is shared by the gadgets
    // of a test, so what one writes the next one finds.
    void* DataOf(uint16_t type)
    {
        switch (type)
        {
        case GADGET_TYPE_COLOUR_FLAT:
        case GADGET_TYPE_COLOUR_BAR:
        case GADGET_TYPE_COLOUR_BOX: return &m_data.colour;
        case GADGET_TYPE_TEXTURE:    return &m_data.view;
        default:                     return m_data.text;
        }
    }

    T_GADGETOBJECTINIT InitOf(uint16_t type, int16_t size)
    {
        return {.x = 20, .y = 20, .type = type, .base_height = size, .base_width = size, .mark_height = 4, .mark_width = 4,
                .value_count = 4,
                .item_code = ITEM, .max = 10, .type_data = DataOf(type), .data_size = sizeof(m_data.text)};
    }

    // With entries and inner gadgets, for those that have them.
    t_gadget* AddFilled(uint16_t type, int16_t size)
    {
        // The lists, trees and inner pages below belong to the gadget, so it has to exist first.
        t_gadget* gadget = Add("Gadget", InitOf(type, size));
        for (int i = 0; i < 20; ++i)
        {
            if (type == GADGET_TYPE_LIST_BOX)
                NewListEntry(m_gadgets, "A rather long entry of the list", {.type = type, .entry_list = &ListBoxOf(gadget)->entries});
            if (type == GADGET_TYPE_DROP_BOX)
                NewListEntry(m_gadgets, "Entry", {.type = type, .entry_list = &DropBoxOf(gadget)->entries});
            if (type == GADGET_TYPE_TREE)
                NewBranch(&TreeOf(gadget)->root, nullptr, "A rather long entry of the tree", 0);
        }
        t_List* inside = nullptr;
        if (type == GADGET_TYPE_COMBO)
            inside = &ComboOf(gadget)->contents;
        if (type == GADGET_TYPE_TABS)
            inside = &AddTabPage(gadget, "Page", nullptr)->gadgets;
        if (inside)
        {
            // Redirects Add() to the inner list. Without the restore below, gadgets added later
            // would end up inside this one.
            SaveSetGadgetList(m_gadgets, inside);
            // Larger than its container at all sizes tested. Its own item code keeps a search for
            // ITEM pointing at the outer gadget.
            Add("Inner", {.x = 4, .y = 4, .type = GADGET_TYPE_BUTTON, .base_height = 300, .base_width = 300, .item_code = ITEM + 1});
            RestoreGadgetList(m_gadgets);
        }
        Pass();
        return gadget;
    }

    void UseMouse(const t_gadget* gadget, int32_t x, int32_t y)
    {
        x += gadget->screen.x;          // the gadget may go at the first event
        y += gadget->screen.y;
        // Each press or double click is followed by its release, so no button is still down when
        // the drag begins.
        for (const uint16_t action : {ACT_LMOUSE_DOWN, ACT_LMOUSE_UP, ACT_LMOUSE_DBL, ACT_LMOUSE_UP, ACT_RMOUSE_DOWN, ACT_RMOUSE_UP,
                                      ACT_MMOUSE_DOWN,
                                      ACT_MMOUSE_UP, ACT_WHEEL_UP, ACT_WHEEL_DOWN})
            Mouse(action, x, y);
        // Ends to the right of even a gadget of size 150, so it is let go of outside.
        Drag(x, y, x + 180, y - 60);
    }

    void UseKeys()
    {
        for (const uint16_t key : {KEY_HOME, KEY_DOWN, KEY_RIGHT, KEY_PAGE_DOWN, KEY_END, KEY_UP, KEY_LEFT, KEY_PAGE_UP, KEY_DELETE,
                                   KEY_BACKSPACE,
                                   KEY_CTRL_C, KEY_CTRL_X, KEY_CTRL_V, KEY_CTRL_Z, KEY_ENTER, KEY_ESCAPE})
            Key(key);
        Type("é ");
        // Type() ended with a blank; its release is sent too, for gadgets that stay pressed as
        // long as the key is down.
        KeyUp(KEY_SPACE);
    }

    // A member because the gadgets keep using it long after the function that added them has
    // returned.
    T_TYPE_DATA m_data;
};

TEST_F(cGadgetTypesTest, AllAreThere)
{
    EXPECT_EQ(Types().size(), GADGET_TYPES - 2);        // not 0, and the 3D view comes with the scenes
}

// Nothing is held, locked, focused or found any more, and no memory is missing.
TEST_F(cGadgetTypesTest, WorkAtEverySizeAndLeaveNothingBehind)
{
    for (const uint16_t type : Types())
        for (const int16_t size : {0, 1, 2, 7, 16, 31, 150})
        {
            SCOPED_TRACE(testing::Message() << "type " << type << ", size " << size);
            // One whole life of a gadget, from adding to removal. A failed ASSERT inside leaves
            // only this lambda, not the test, so the remaining types and sizes still run.
            const auto use = [&]
            {
                t_gadget* gadget = AddFilled(type, size);
                ASSERT_EQ(FindGadgetByItemCode(m_window, ITEM), gadget);
                SetCurrentGadget(m_window, gadget);
                UseKeys();
                // With no area there is no point to press, and w - 1 would fall outside.
                if (gadget->screen.w > 0 && gadget->screen.h > 0)
                {
                    UseMouse(gadget, 0, 0);
                    UseMouse(gadget, gadget->screen.w / 2, gadget->screen.h / 2);
                    UseMouse(gadget, gadget->screen.w - 1, gadget->screen.h - 1);
                }
                EXPECT_EQ(m_window->heldCallback, nullptr);
                EXPECT_EQ(CurrentScreen()->mouseDisplay->flags & MOUSE_IMAGE_LOCKED, 0);
                RemoveGadget(m_window, gadget);
                // The input may have moved the focus to another window; each round has to begin
                // with this one active.
                SetActiveWindow1(m_window);
                Pass();
                EXPECT_EQ(FindGadgetByItemCode(m_window, ITEM), nullptr);
                EXPECT_EQ(GetKeyGadget(m_window), nullptr);
            };
            // The first run lets anything that is allocated once and kept settle. Memory is
            // measured only after it, so a difference after the second run is a real loss.
            use();
            const uint64_t memory = AvailableMem(MEM_MAIN);
            use();
            EXPECT_EQ(AvailableMem(MEM_MAIN), memory);
        }
}

TEST_F(cGadgetTypesTest, WorkWithoutTypeData)
{
    for (const uint16_t type : Types())
    {
        SCOPED_TRACE(type);
        T_GADGETOBJECTINIT init = InitOf(type, 60);
        // data_size still announces 64 bytes, so a type has to look at the pointer and not only at
        // the size.
        init.type_data          = nullptr;
        t_gadget* gadget        = Add("Gadget", init);
        ASSERT_NE(gadget, nullptr);
        SetCurrentGadget(m_window, gadget);
        UseKeys();
        UseMouse(gadget, 10, 10);
        RemoveGadget(m_window, gadget);
        SetActiveWindow1(m_window);
    }
}

TEST_F(cGadgetTypesTest, ReportNothingWhileDisabled)
{
    for (const uint16_t type : Types())
    {
        SCOPED_TRACE(type);
        t_gadget* gadget = AddFilled(type, 60);
        // Disabled only after it has been filled, so the content is the same as in the other
        // tests.
        gadget->flags |= GADGET_FLAGS_DISABLED;
        SetCurrentGadget(m_window, gadget);
        // Drops what adding and focusing have sent, so only the input below counts.
        TakeSent();
        UseMouse(gadget, 10, 10);
        // The mouse may have taken the focus away, and the keys must be aimed at the disabled
        // gadget again.
        SetCurrentGadget(m_window, gadget);
        UseKeys();
        // Inner gadgets count as well: a disabled container whose button still answers would show
        // up here.
        EXPECT_THAT(Reports(), IsEmpty());
        RemoveGadget(m_window, gadget);
    }
}

// Tab goes into each of them, and out again; only the editor types it.
TEST_F(cGadgetTypesTest, PassTheFocusOn)
{
    t_gadget* before = Add("Before", {.type = GADGET_TYPE_BUTTON, .base_height = 18, .base_width = 50});
    for (const uint16_t type : Types())
    {
        SCOPED_TRACE(type);
        t_gadget* gadget = AddFilled(type, 60);
        // Added anew for each type so that it follows the gadget in the order in which Tab goes
        // round.
        t_gadget* after  = Add("After", {.type = GADGET_TYPE_BUTTON, .base_height = 18, .base_width = 50});
        SetCurrentGadget(m_window, before);
        Key(KEY_TAB);
        const bool entered = GetKeyGadget(m_window) != after;
        // A passive gadget is skipped, so the first Tab already lands on the button after it.
        EXPECT_EQ(entered, !(gadget->flags & GADGET_FLAGS_PASSIVE));
        // Inner gadgets may take a Tab of their own, so up to three more are allowed. The editor
        // is left out because it would enter them as text.
        for (int i = 0; i < 3 && GetKeyGadget(m_window) != after && type != GADGET_TYPE_TEXT_EDITOR; ++i)
            Key(KEY_TAB);
        EXPECT_TRUE(GetKeyGadget(m_window) == after || type == GADGET_TYPE_TEXT_EDITOR);
        RemoveGadget(m_window, gadget);
        RemoveGadget(m_window, after);
    }
}

// The message function closes the window, whatever it hears, while the gadget is at work.
TEST_F(cGadgetTypesTest, MayCloseTheirWindowWhenTheyReport)
{
    for (const uint16_t type : Types())
        for (const uint16_t message : {ACT_LMOUSE_DOWN, ACT_LMOUSE_UP, ACT_LMOUSE_DBL})
            for (const bool byKey : {false, true})
            {
                SCOPED_TRACE(testing::Message() << "type " << type << ", message " << message);
                Answer(message, [](t_Window* window, uint32_t item, void*)
                {
                    // Item 0 is the window speaking for itself; only reports from a gadget close
                    // it.
                    if (item != 0)
                        RemoveWindow(window);
                    return 0u;
                });
                t_gadget* gadget = AddFilled(type, 60);
                // Together with the wide mask below, this lets the gadget report as much as it
                // can, so that the chosen message has a chance to come.
                gadget->flags |= GADGET_FLAGS_REPORT_DRAG;
                gadget->actionMask = 0x7FFF;
                // From here the window may close at any input, which leaves both gadget and
                // m_window dangling. Nothing after the input uses either of them.
                SetCurrentGadget(m_window, gadget);
                if (byKey)
                    UseKeys();
                else
                    UseMouse(gadget, 20, 20);
                // Replaces the answer first, so that the cleanup and the next gadget do not close
                // windows as well.
                Answer(message, [](t_Window*, uint32_t, void*) { return 0u; });

                // Looked up by name because m_window may point to a window that is already gone.
                RemoveWindow(IFindWindow("window"));
                m_window  = Open("window", {100, 100, 500, 400});
                // The old handler belonged to the old window, so both members are renewed before
                // the next round adds anything.
                m_gadgets = NewGadgetHandler(m_window);
                Pass();
            }
}
}
