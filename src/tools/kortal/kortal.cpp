// Kortal's main window and its menus.
#include "tools/kortal/kortal.h"

#include "intuition/intuition.h"
#include "tools/frame/file_menu.h"
#include "tools/tools.h"

namespace
{
enum T_KORTAL_ITEM : uint32_t
{
    // OnItem tries a number as a window, a graph command and a command of its own in turn, so the
    // numbers must differ. ITEM_LOOK is a submenu, named here because KortalUpdateMenu enables it.
    ITEM_EXIT = 256,
    ITEM_MEMORY = 513, ITEM_DEVICES, ITEM_COUNTERS, ITEM_SOUND, ITEM_TIMES, ITEM_VALUES,
    ITEM_VERSIONS = 769,
    ITEM_AS_GRAPHS = 1024, ITEM_AS_METERS, ITEM_SOLID, ITEM_AVERAGE, ITEM_ADD, ITEM_REMOVE, ITEM_RESET,
    ITEM_ABOUT = 2816,
    ITEM_LOOK = 0xE006,
};

// The first number is the level: 0 for a menu, 1 for its rows, 2 for the rows of a submenu. A row
// with nothing but a level divides the groups.
constexpr T_MENU_ROW MENUS[] = {
    {0, "File", 0xE000, 'F'},
    {1, "Exit", ITEM_EXIT, 'x'},
    {0, "Systems", 0xE002, 'T'},
    {1, "Memory", ITEM_MEMORY, 'M'},
    {1, "Devices", ITEM_DEVICES, 'i'},
    {1, "Sound", ITEM_SOUND, 'A'},
    {0, "Statistics", 0xE004, 'S'},
    {1, "Display", ITEM_COUNTERS, 'D'},
    {1, "CPU", ITEM_TIMES, 'C'},
    {1, "User", ITEM_VALUES, 'U'},
    {0, "Graphs", 0xE005, 'G'},
    {1, "Display", ITEM_LOOK, 'D'},
    {2, "Show as graphs", ITEM_AS_GRAPHS, 'g'},
    {2, "Show as meters", ITEM_AS_METERS, 'S'},
    {2},
    {2, "Display solid graph", ITEM_SOLID, 'D'},
    {2, "Set average sample...", ITEM_AVERAGE, 'D'},
    {1},
    {1, "Add objects...", ITEM_ADD, 'A'},
    {1, "Remove objects...", ITEM_REMOVE, 'R'},
    {1},
    {1, "Reset graphs", ITEM_RESET, 'e'},
    {0, "Help", 0xE007, 'H'},
    {1, "Versions...", ITEM_VERSIONS, 'V'},
    {1},
    {1, "About", ITEM_ABOUT, 'A'},
};
constexpr T_MENU_ICON ICONS[] = {{ITEM_MEMORY, ICON_CHIP},     {ITEM_DEVICES, ICON_CHIP}, {ITEM_SOUND, ICON_CHIP},
                                 {ITEM_COUNTERS, ICON_SCREEN}, {ITEM_TIMES, ICON_GRAPH},  {ITEM_VALUES, ICON_GRAPH}};

// An item that is not in this table opens no window.
constexpr std::pair<uint32_t, uint16_t> WINDOW_OF_ITEM[] = {
    {ITEM_COUNTERS, KORTAL_COUNTERS}, {ITEM_TIMES, KORTAL_TIMES},   {ITEM_VALUES, KORTAL_VALUES}, {ITEM_DEVICES, KORTAL_DEVICES},
    {ITEM_VERSIONS, KORTAL_VERSIONS}, {ITEM_MEMORY, KORTAL_MEMORY}, {ITEM_SOUND, KORTAL_SOUND}};

// Owns the settings. The graph, memory and sound windows get a pointer to them, so this object
// must outlast those windows.
class cKortal : public cTool
{
public:
    t_Window* Open(const T_CREATE_APPLICATION* create)
    {
        if (!OpenTool(create, "Kortal", IDCMP_MENU_OPEN))
            return nullptr;
        Window()->background = SchemeColour(COLOUR_MENU_TEXTAPPLICATIONBACK);
        BuildMenus(Window(), MENUS, nullptr, ICONS);
        // The settings are read before the windows are restored, because a graph window makes its
        // graphs from them as it opens.
        m_settings.Read(OpenSetup("AppKortal"));
        RestoreWindows();
        return Window();
    }

private:
    // The one that was active last lies in front.
    cGraphWindow* CurrentGraphs() const
    {
        // Null when no graph window is open, which callers have to test.
        const std::vector<cGraphWindow*> windows = ToolsIn<cGraphWindow>(Window()->children);
        return windows.empty() ? nullptr : windows.front();
    }

    // There is one graph window of a kind at most: if it is already open it is made active, and no
    // second one is created.
    void ShowGraphs(uint16_t kind)
    {
        for (const cGraphWindow* graphs : ToolsIn<cGraphWindow>(Window()->children))
            if (graphs->Kind() == kind)
            {
                ISetActiveWindow(graphs->Window());
                return;
            }
        (new cGraphWindow(this, &m_settings, kind))->Open();
    }

    void OpenSubWindow(uint16_t number) override
    {
        switch (number)
        {
        case KORTAL_COUNTERS:
        case KORTAL_TIMES:
        case KORTAL_VALUES:   ShowGraphs(number); break;
        case KORTAL_DEVICES:  ShowDevices(this); break;
        case KORTAL_VERSIONS: ShowVersions(this); break;
        case KORTAL_MEMORY:   ShowMemoryExplorer(this, &m_settings); break;
        case KORTAL_SOUND:    OpenSoundWindow(this, &m_settings); break;
        }
    }

    // Also in every pass, for a menu that is torn off.
    void KortalUpdateMenu() const
    {
        const cGraphWindow* graphs = CurrentGraphs();
        // Without a graph window the flags count as plain lines. That leaves averaging disabled
        // and the marks for meters and solid graphs off, while the test of graphs below keeps
        // "Show as graphs" unmarked.
        const uint32_t      flags  = graphs ? graphs->Set().flags : uint32_t{GRAPH_LINES};
        const bool          lines  = (flags & GRAPH_LINES) != 0;
        for (const uint32_t item : {ITEM_LOOK, ITEM_AS_GRAPHS, ITEM_AS_METERS, ITEM_SOLID, ITEM_ADD, ITEM_REMOVE, ITEM_RESET})
            EnableMenuItem(Window(), item, graphs);
        // The number of samples can be set while meters are shown, not for graphs.
        EnableMenuItem(Window(), ITEM_AVERAGE, !lines);
        CheckMenuItem(Window(), ITEM_AS_GRAPHS, graphs && lines);
        CheckMenuItem(Window(), ITEM_AS_METERS, !lines);
        // One menu item serves two flags: filling for graphs, averaging for meters.
        // RunGraphCommand must choose between them in the same way, or the mark would show a
        // different flag from the one a click changes.
        CheckMenuItem(Window(), ITEM_SOLID, flags & (lines ? GRAPH_FILLED : GRAPH_AVERAGE));
        t_Menu* solid = FindMenuInHandler(Window()->menu, ITEM_SOLID);
        // Compared first, since this runs in every pass and the text should be allocated again
        // just when it changes.
        if (const char* text = lines ? "Display solid graph" : "Average meters"; strcmp(solid->name, text) != 0)
            solid->name = AllocString(&solid->text, text);
    }

    void Draw() override { KortalUpdateMenu(); }

    uint32_t OnMessage(uint32_t, uint32_t message, void*) override
    {
        if (message == ACT_MENU_OPEN)
            KortalUpdateMenu();
        return 1;
    }

    static void RunGraphCommand(cGraphWindow* graphs, uint32_t item)
    {
        // A reference into the graph window's set, so a change shows when that window is next
        // drawn.
        uint32_t& flags = graphs->Set().flags;
        switch (item)
        {
        case ITEM_AS_GRAPHS: flags |= GRAPH_LINES; break;
        case ITEM_AS_METERS: flags &= ~uint32_t{GRAPH_LINES}; break;
        // Turns over the flag that suits the present look and leaves the other alone: with lines
        // shown, GRAPH_FILLED changes and GRAPH_AVERAGE keeps its value for when the meters
        // return.
        case ITEM_SOLID:     flags ^= flags & GRAPH_LINES ? GRAPH_FILLED : GRAPH_AVERAGE; break;
        case ITEM_AVERAGE:   graphs->PickAverage(); break;
        case ITEM_ADD:       graphs->PickSources(); break;
        case ITEM_REMOVE:    graphs->PickGraphsToRemove(); break;
        case ITEM_RESET:     graphs->ResetGraphs(); break;
        }
    }

    uint32_t OnItem(uint32_t item, uint32_t, void*) override
    {
        for (const auto& [ofItem, number] : WINDOW_OF_ITEM)
            if (ofItem == item)
                OpenSubWindow(number);
        // Runs for items of other menus too; RunGraphCommand has no case for them and does
        // nothing. Without a graph window the graph commands are passed over.
        if (cGraphWindow* graphs = CurrentGraphs())
            RunGraphCommand(graphs, item);
        if (item == ITEM_ABOUT)
        {
            const cTexts texts("Kortal");
            TellAbout(this, texts[0], texts[1]);
        }
        if (item == ITEM_EXIT)
            AskToClose();
        return 1;
    }

    void WriteSettings(cRecordWriter& writer) override { m_settings.Write(writer); }

    T_KORTAL_SETTINGS m_settings;
};
}

t_Window* OpenKortalWindow(T_CREATE_APPLICATION* create)
{
    // Null does not have to mean failure: when Kortal is already running, that one is activated
    // and no new window is made.
    return ActivateRunning<cKortal>() ? nullptr : (new cKortal)->Open(create);
}
