// The small windows that add graphs, remove them and set their averaging.
#include <deque>

#include "exec/exec.h"
#include "intuition/intuition.h"
#include "tools/kortal/kortal.h"

namespace
{
enum T_PICKER_ITEM : uint32_t { ITEM_CHOICE = 1, ITEM_OK };

// The common frame of the pickers: it opens beside the graph window, acts on it through m_graphs,
// and leaves closing by Escape to CloseByEscape.
class cPicker : public cToolPage
{
public:
    explicit cPicker(cGraphWindow* graphs) : m_graphs(graphs) {}

protected:
    // False means there is no window, and the caller must stop before it adds rows.
    bool OpenPicker(const char* title, const char* caption)
    {
        const T_RPOS& beside = m_graphs->Window()->rect;
        if (!OpenPage(m_graphs, title, 0, Area(beside.x + 48, beside.y + 32, 260, 234), NO_OWN_ICON, IDCMP_KEY,
                      PAGE_FLAGS & ~WF_CLIP_PARENT))
            return false;
        AddRow(GADGET_TYPE_TEXT, caption, 0, {.flags = GADGET_FLAGS_BOLD});
        return true;
    }

    // Comes after the other rows, since FitToRows sizes the window by the rows it has.
    void EndWithButton()
    {
        AddRow(GADGET_TYPE_BUTTON, "Ok", ITEM_OK, {.flags = GADGET_FLAGS_AUTOSIZE});
        FitToRows();
    }

    uint32_t OnMessage(uint32_t item, uint32_t message, void*) override { return CloseByEscape(this, item, message); }

    cGraphWindow* m_graphs;
};

// A list of graphs, of which the chosen ones are taken.
class cListPicker : public cPicker
{
protected:
    using cPicker::cPicker;

    // m_specs must be filled before this. Entries are added in its order, and OnItem finds the
    // spec of an entry by the same position.
    void OpenList(const char* title, const char* caption)
    {
        if (!OpenPicker(title, caption))
            return;
        t_gadget* list = AddRow(GADGET_TYPE_LIST_BOX, "Objects", ITEM_CHOICE,
                                {.init_val = -1, .action = ACT_LMOUSE_DBL}, 15 * LineHeight());
        SetListBoxFlags(ListBoxOf(list), LIST_MULTIPLE);
        for (const T_GRAPH_SPEC& spec : m_specs)
            AddEntry(list, (m_graphs->Kind() == KORTAL_TIMES ? spec.first + ',' + spec.second : spec.first).c_str());
        EndWithButton();
    }

    // Gets a spec from the picker's own m_specs, so it may change the graph window's list while
    // OnItem is still walking through the entries.
    virtual void Take(const T_GRAPH_SPEC& spec) = 0;

    uint32_t OnItem(uint32_t item, uint32_t, void*) override
    {
        if (item != ITEM_CHOICE && item != ITEM_OK)
            return 0;
        const T_LIST_BOX* list  = ListBoxOf(Gadget(ITEM_CHOICE));
        int32_t           index = 0;
        for (const T_LISTBOX_ENTRY* entry : list->entries)
        {
            // Ok takes the selected entries; a double click also takes the current one, selected
            // or not. With entries 0 and 2 selected, a double click on 2 takes both of them once.
            if ((entry->flags & ENTRY_SELECTED) || (item == ITEM_CHOICE && index == list->current))
                Take(m_specs[static_cast<size_t>(index)]);
            ++index;
        }
        AskToClose();
        return 1;
    }

    std::vector<T_GRAPH_SPEC> m_specs;
};

// Offers sources whether or not they already have a graph; AddGraph passes over those that do.
class cValuePicker : public cListPicker
{
public:
    explicit cValuePicker(cGraphWindow* graphs) : cListPicker(graphs) {}

    void Open()
    {
        if (m_graphs->Kind() == KORTAL_COUNTERS)
            m_specs = m_graphs->Settings().counters;
        else
        {
            // The lock is needed just while the values are walked. Their names are copied into the
            // specs, so the list can be opened and used after it is released.
            const cSemaphoreLock lock(&_ExecBase.control);
            for (const T_USER_VALUE* value : _ExecBase.userValues)
                m_specs.push_back({.first = value->name, .history = 256, .minimum = value->minimum, .maximum = value->maximum});
        }
        OpenList(m_graphs->Kind() == KORTAL_COUNTERS ? "Add GPU object" : "Add User object", "Objects");
    }

private:
    void Take(const T_GRAPH_SPEC& spec) override { m_graphs->AddGraph(spec); }
};

class cRemovePicker : public cListPicker
{
public:
    explicit cRemovePicker(cGraphWindow* graphs) : cListPicker(graphs) {}

    void Open()
    {
        // A copy, because DropGraph erases from the original while the picker goes through its
        // entries.
        m_specs = m_graphs->Set().graphs;
        OpenList("Remove objects", "Active objects");
    }

private:
    void Take(const T_GRAPH_SPEC& spec) override { m_graphs->DropGraph(spec); }
};

// Shows the time sources as a tree. It has no Ok button and stays open after a double click, so
// several graphs can be added one after another.
class cTimePicker : public cPicker
{
public:
    using cPicker::cPicker;

    void Open()
    {
        if (!OpenPicker("Add CPU object", "Objects"))
            return;
        t_List* root = &TreeOf(AddRow(GADGET_TYPE_TREE, "Objects", ITEM_CHOICE, {.action = ACT_LMOUSE_DBL}, 20 * LineHeight()))->root;
        FitToRows();
        AddWindows(Branch(root, "Windows", ICON_WINDOW), TopWindows());
        AddNodes(Branch(root, "Handlers", ICON_HANDLER), *_IntBase.displayHandlers, _IntBase.displayHandlers->name,
                 TIME_OF_DISPLAY_HANDLER);

        // Held until the end of Open, for the two lists that ReadTime also reads under this
        // semaphore.
        const cSemaphoreLock lock(&_ExecBase.control);
        AddNodes(Branch(root, "Base handlers", ICON_HANDLER), _IntBase.controlHandlers, _IntBase.controlHandlers.name,
                 TIME_OF_CONTROL_HANDLER);
        AddNodes(Branch(root, "User timeable values", ICON_CLOCK), _ExecBase.userTimes, "User", TIME_OF_USER);
    }

private:
    // Without a spec the entry is just a heading. The returned list of children is where the next
    // level goes.
    t_List* Branch(t_List* list, const char* name, int16_t icon, T_GRAPH_SPEC* spec = nullptr) const
    {
        T_TREE_ENTRY* entry = NewBranch(list, m_graphs->Window()->iconBank, name ? name : "", static_cast<uint16_t>(icon));
        entry->object       = spec;
        return &entry->children;
    }

    void AddSource(t_List* list, const char* first, const char* second, T_TIME_SOURCE source)
    {
        m_specs.push_back({.first = first, .second = second ? second : "", .history = 128, .source = source});
        Branch(list, second, source == TIME_OF_WINDOW ? ICON_WINDOW : source == TIME_OF_USER ? ICON_CLOCK : ICON_HANDLER, &m_specs.back());
    }

    // The meaning of first depends on the source: for parts of a window it is the path by which
    // ReadTime finds the window, for the other handlers and the user times it is just a label.
    void AddNodes(t_List* list, const t_List& nodes, const char* first, T_TIME_SOURCE source)
    {
        for (const t_Node* node : NodesOf<t_Node>(nodes))
            AddSource(list, first, node->name, source);
    }

    void AddWindows(t_List* list, const t_List& windows)
    {
        for (const t_Window* window : NodesOf<t_Window>(windows))
        {
            char path[1024];
            MakeWindowHierarchyName(window, path, sizeof(path));
            t_List* branch = Branch(list, window->name, ICON_WINDOW);
            // "Total" is a label as well: ReadTime finds a window by its path alone. The spec
            // keeps its own copy of the path, so the buffer may go at the end of the turn.
            AddSource(branch, path, "Total", TIME_OF_WINDOW);
            AddNodes(branch, window->parts, path, TIME_OF_WINDOW_PART);
            AddWindows(branch, window->children);
        }
    }

    uint32_t OnItem(uint32_t item, uint32_t action, void*) override
    {
        static constexpr uint32_t COLOURS[] = {0xDA9999, 0xC499DA, 0x99DAD7, 0xD0DA99, 0xDA99C3, 0x70DD99, 0x47C4DA, 0x81DA47,
                                               0x4747DA, 0xDA8B47, 0xDA47CA, 0x99DAD1, 0xE73949, 0xE6E739, 0x39CDE7};
        if (item != ITEM_CHOICE || action != ACT_LMOUSE_DBL)
            return 0;
        const t_Tree*       tree = TreeOf(Gadget(item));
        T_BRANCHINFO        way{};
        const T_TREE_ENTRY* entry = GetBranchEntry(FirstOf(tree->root), static_cast<uint32_t>(tree->current), &way);
        // Headings such as "Handlers" carry no spec, and a double click on them adds nothing.
        if (!entry || !entry->object)
            return 0;
        T_GRAPH_SPEC spec = *static_cast<const T_GRAPH_SPEC*>(entry->object);
        // The colour follows from the number of graphs, going round the 15 entries: the first
        // graph takes entry 14, the second entry 0, the sixteenth entry 14 again. Adding 14
        // instead of subtracting 1 keeps an unsigned 0 from wrapping. The spec is a copy, so the
        // one in the tree keeps its colour.
        spec.colour       = COLOURS[(m_graphs->Set().graphs.size() + std::size(COLOURS) - 1) % std::size(COLOURS)];
        m_graphs->AddGraph(spec);
        return 1;
    }

    // A deque leaves its elements in place when one is added at the end. A vector would move them
    // as it grows, and the pointers in the tree would dangle.
    std::deque<T_GRAPH_SPEC> m_specs;       // the tree points at them
};

class cAveragePicker : public cPicker
{
public:
    using cPicker::cPicker;

    void Open()
    {
        constexpr int32_t MOST = 64;

        if (!OpenPicker("Set Average Sampling quanity", "Number of samples"))
            return;
        // Add does not move m_nextRow on, so "Few" comes on the same row, at the other end.
        Add(GADGET_TYPE_TEXT, "Many", 0, Area(PAGE_GAP, m_nextRow), {.flags = GADGET_FLAGS_FROM_RIGHT});
        AddRow(GADGET_TYPE_TEXT, "Few", 0);
        t_gadget* bar = AddRow(GADGET_TYPE_SCROLLBAR, "", ITEM_CHOICE,
                               {.min = 1, .step = 1, .flags = GADGET_FLAGS_HORIZONTAL | GADGET_FLAGS_REPORT_DRAG}, 16);
        SetScrollBar(bar, static_cast<int32_t>(m_graphs->averagedSamples), MOST + 1, 1);
        EndWithButton();
    }

private:
    uint32_t OnItem(uint32_t item, uint32_t, void*) override
    {
        // Any message from the bar or the button copies the position, so the graphs follow while
        // the bar is dragged. Ok merely closes the window, and closing by Escape keeps the last
        // number too.
        m_graphs->averagedSamples = static_cast<uint32_t>(ScrollBarOf(Gadget(ITEM_CHOICE))->position);
        if (item == ITEM_OK)
            AskToClose();
        return 1;
    }
};
}

void cGraphWindow::PickSources()
{
    // Times need the tree, since windows nest; counters and user values fit a flat list.
    if (m_kind == KORTAL_TIMES)
        ShowPage<cTimePicker>(this, this);
    else
        ShowPage<cValuePicker>(this, this);
}

void cGraphWindow::PickGraphsToRemove()
{
    ShowPage<cRemovePicker>(this, this);
}

void cGraphWindow::PickAverage()
{
    ShowPage<cAveragePicker>(this, this);
}
