// A desk whose screen is really drawn, and ways to look at it.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "support/tool_desk.h"
#include "tools/controls/controls.h"

// Base for tests that run a tool on a desk of its own. Helpers put a control into its new state
// and then send the window the message a user's action would cause; TearDown closes the tool and
// compares what is loaded with what was there at the start.
class cStudio : public testing::Test
{
protected:
    using T_PICTURE = std::vector<uint32_t>;

    explicit cStudio(DisplayBackend backend) : m_desk(m_installation, backend) {}

    // Whatever a test did, the tool gives back all that it took.
    void TearDown() override
    {
        if (IsWindowOpen(m_tool))
        {
            // A modified document would ask whether to save, and nobody is there to answer.
            for (t_Window* child : m_tool->children)
                child->state &= ~uint32_t{WINDOW_MODIFIED};
            m_desk.Close(m_tool);
        }
        // Compared only after the tool is closed, since an open tool may still hold its textures
        // and scenes.
        EXPECT_EQ(Resources(), m_resources);
        EXPECT_EQ(m_desk.AnswersLeft(), 0u);
        EXPECT_THAT(cExecScope::boxes, testing::IsEmpty());
    }

    std::string Path(const std::string& resource) const { return m_installation.EnginePath("HVN/Resources/" + resource); }
    std::string Bytes(const std::string& resource) const { return m_installation.Read(m_installation.Resource(resource)); }

    static T_PICTURE Look(const T_RPOS& area)
    {
        T_PICTURE pixels(static_cast<size_t>(area.w) * area.h);
        // The pointer is moved away before the read, so that it doesn't show up in the picture.
        cToolDesk::MoveMouse(1023, 730);
        ReadRegion(pixels.data(), area.x, area.y, area.w, area.h, BUFFER_BACK);
        return pixels;
    }

    // Pixels that an eye would tell apart.
    static size_t Differences(const T_PICTURE& a, const T_PICTURE& b)
    {
        size_t count = 0;
        // Both pictures must have the same size. A pixel counts once however many channels differ,
        // and the top byte is ignored.
        for (size_t i = 0; i < a.size(); ++i)
            count += std::ranges::any_of(std::array{0, 8, 16}, [&](int shift)
            {
                // A step of 3 is tolerated: 0x10 and 0x13 count as equal, 0x10 and 0x14 don't.
                return abs(int(a[i] >> shift & 0xFF) - int(b[i] >> shift & 0xFF)) > 3;
            });
        return count;
    }

    // --- Controls by their item codes, inside a pane too

    static t_gadget* Control(const t_Window* window, uint32_t item, uint32_t number = 0)
    {
        return ControlIn(window->gadgets->gadgets, item, number);
    }

    static void Use(t_Window* window, uint32_t item, uint32_t action = ACT_LMOUSE_UP, uint32_t number = 0)
    {
        t_gadget* gadget = Control(window, item, number);
        ASSERT_TRUE(gadget && !(gadget->flags & GADGET_FLAGS_DISABLED)) << "item " << item;
        // The message goes straight to the window, so the state a real click would have changed is
        // set here first.
        if (gadget->gadgetType == GADGET_TYPE_CHECK_BOX)
            gadget->value = !gadget->value;
        if (gadget->gadgetType == GADGET_TYPE_RADIOBUTTON)
            SelectRadioButton(gadget);
        cToolDesk::Send(window, item, action, gadget);
    }

    static void Radio(t_Window* window, uint32_t item, uint32_t number) { Use(window, item, ACT_LMOUSE_UP, number); }

    static void Slide(t_Window* window, uint32_t item, int32_t position)
    {
        // The value is set before the message, because the window reads it while handling that
        // message.
        SliderOf(Control(window, item))->value = position;
        Use(window, item);
    }

    static void Select(t_Window* window, uint32_t item, int32_t choice)
    {
        UpdateDropBox(Control(window, item), choice);
        Use(window, item);
    }

    static void Enter(t_Window* window, uint32_t item, const char* text)
    {
        strcpy(StringOf(Control(window, item))->text, text);
        // A double click action is how a string gadget reports the Enter key.
        Use(window, item, ACT_LMOUSE_DBL);
    }

    static void ClickLine(t_Window* window, uint32_t item, int32_t line)
    {
        t_gadget* list = Control(window, item);
        ListBoxOf(list)->current = line;
        // Marks exactly one line, so an earlier selection never carries over.
        for (T_LISTBOX_ENTRY* entry : ListBoxOf(list)->entries)
            SetMarked(entry, entry == GetListBoxEntry(list, line));
        Use(window, item, ACT_LMOUSE_DOWN);
    }

    static void DropColour(t_Window* window, uint32_t item, uint32_t colour)
    {
        IntToRGBA(colour, static_cast<T_COLOUR_GADGET*>(Control(window, item)->data)->rgb);
        Use(window, item, ACT_LMOUSE_DROP);
    }

    // --- Selectors that stay open

    static t_Window* Selector(const t_Window* owner)
    {
        // Message boxes and selectors are children of the window they belong to. Null means none
        // is open, which tests also check for.
        for (t_Window* child : owner->children)
            if (RequesterOf(child))
                return child;
        return nullptr;
    }

    static void Answer(t_Window* owner, uint32_t button) { cToolDesk::Send(Selector(owner), button, ACT_LMOUSE_UP); }

    static void PreviewColour(t_Window* owner, uint32_t colour)
    {
        // Lives only until Send returns, so it serves for a single preview message.
        T_RGBA rgb;
        IntToRGBA(colour, &rgb);
        cToolDesk::Send(Selector(owner), DROPPED_COLOUR, ACT_RECEIVE_OBJECT, &rgb);
    }

    static void PreviewFile(t_Window* owner, const std::string& path)
    {
        // The selector stays open after the preview; the caller still has to confirm or cancel it.
        T_FILE_SELECTOR* selector = FileSelectorOf(Selector(owner));
        SetFieldText(selector->folder, FolderOf(path));
        SetFieldText(selector->fileName, NameOf(path));
        Answer(owner, REQUESTER_ITEM_PREVIEW);
    }

    // The order matters: the desk is built from the installation, and m_resources further down is
    // filled after both.
    const cToolInstallation m_installation;
    const cToolDesk         m_desk;
    t_Window*               m_tool = nullptr;

private:
    // Searches depth first, with number shared by reference so that matches inside panes count
    // too. For number 1 the first match lowers it to 0 and the second is returned.
    static t_gadget* ControlIn(const t_List& gadgets, uint32_t item, uint32_t& number)
    {
        for (t_gadget* gadget : NodesOf<t_gadget>(gadgets))
        {
            if (t_gadget* inner = IsCombo(gadget) ? ControlIn(ComboOf(gadget)->contents, item, number) : nullptr)
                return inner;
            if (gadget->itemCode == item && number-- == 0)
                return gadget;
        }
        return nullptr;
    }

    // Keeps names rather than nodes, so the list can be compared after nodes are freed. Order and
    // duplicates count.
    static std::vector<std::string> Resources()
    {
        std::vector<std::string> names;
        for (const t_List* list : T_LISTS{&_PicassoBase->textures, &_PicassoBase->textureBanks, &_VisionBase.scenes, &_IntBase.controlHandlers})
            for (const t_Node* node : NodesOf<t_Node>(*list))
                names.push_back(node->name);
        return names;
    }

    // Filled during construction, before a test can start its tool.
    const std::vector<std::string> m_resources = Resources();
};
