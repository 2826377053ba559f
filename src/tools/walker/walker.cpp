/*
 * Shows the engine's live lists as a tree beside a pane for the selected item. A display handler
 * calls Refresh on each pass, which rebuilds the tree when it is stale and, when the selection
 * changes, brings up the child window of the page that the item names. An item without a page is
 * described and drawn in the pane by Draw instead. Menus, keys and gadgets arrive in OnItem, which
 * changes the stored setup and passes what it doesn't know to the shown page. Engine objects are
 * read under a cEngineHold, but actions that may wait for the user run without it.
 */
#include "tools/walker/walker.h"

#include <algorithm>
#include <utility>

#include "exec/memory/memory.h"
#include "intuition/application/command.h"
#include "intuition/gadget/gadget_handler.h"
#include "intuition/gadget/tree.h"
#include "intuition/gadget/value_graph.h"
#include "intuition/intuition_base.h"
#include "intuition/parts/title_bar.h"
#include "intuition/window/release.h"
#include "picasso/draw/draw.h"
#include "tools/controls/controls.h"
#include "tools/frame/file_menu.h"
#include "tools/frame/menus.h"
#include "tools/walker/branches.h"
#include "tools/walker/page.h"

namespace
{
constexpr int32_t DIVIDER_WIDTH = 7, NARROWEST_TREE = 2, PANE_MARGIN = 16;      // pixels

// For capital letters: 'J' gives KEY_CTRL_A + 9.
constexpr uint16_t CtrlKey(char letter) { return static_cast<uint16_t>(KEY_CTRL_A + (letter - 'A')); }

constexpr T_COMMAND_ROW FILE_COMMANDS[] = {{"Exit", "Exit the Ferwick", WALKER_EXIT, CtrlKey('X')}};
constexpr T_COMMAND_ROW TOOL_COMMANDS[] = {{"Keyboard", "Customise keyboard", WALKER_KEYBOARD}};
constexpr T_COMMAND_ROW SETTINGS_COMMANDS[] = {
    {"Disable Memory checks", "Disable memory checks", WALKER_NO_MEMORY_CHECKS},
    {"Sort Tree", "Toggle tree sorting", WALKER_SORT},
    {"Show Anchor", "Add anchor to tree", WALKER_SHOW_ANCHOR},
    {"Show Main Handler", "Add Main Handler List to tree", WALKER_SHOW_MAIN_HANDLER},
    {"Show LODS", "Show level of detail elements", WALKER_SHOW_LODS},
};
constexpr T_COMMAND_ROW VIEW_COMMANDS[] = {
    {"Toggle Fullscreen", "Toggle fullscreen mode", WALKER_FULL_SCREEN, KEY_F1 + 8},
    {"Bookmarks", "Open the bookmarks window", WALKER_LIST_BOOKMARKS, CtrlKey('J')},
    {"Transparent window", "Display the walker as a seethrougb window", WALKER_SEE_THROUGH, KEY_F1 + 7},
};

// Rows without a text stand for commands by number, so those commands have to be registered before
// BuildMenus runs.
constexpr T_MENU_ROW MENUS[] = {
    {0, "File", 0xE000, 'F'}, {1, nullptr, WALKER_EXIT},
    {0, "Settings", 0xE001, 'S'}, {1, nullptr, WALKER_NO_MEMORY_CHECKS}, {1}, {1, nullptr, WALKER_SORT}, {1},
    {1, nullptr, WALKER_SHOW_ANCHOR}, {1, nullptr, WALKER_SHOW_MAIN_HANDLER}, {1, nullptr, WALKER_SHOW_LODS},
    {0, "View", 0xE002, 'V'}, {1, nullptr, WALKER_FULL_SCREEN}, {1}, {1, nullptr, WALKER_LIST_BOOKMARKS}, {1},
    {1, nullptr, WALKER_SEE_THROUGH},
    {0, "Tools", 0xE003, 'T'}, {1, nullptr, WALKER_KEYBOARD},
    {0, "Help", 0xE004, 'H'}, {1, "About", WALKER_ABOUT, 'A'},
};

// Ties a menu item to its bit in setup.flags. OnItem flips and ApplyFlags ticks by these rows.
struct T_TOGGLE
{
    uint32_t item;
    uint16_t flag;
};
constexpr T_TOGGLE TOGGLES[] = {{WALKER_SORT, WALKER_SORTED}, {WALKER_SHOW_ANCHOR, WALKER_ANCHOR}, {WALKER_SHOW_LODS, WALKER_LODS},
                                {WALKER_SHOW_MAIN_HANDLER, WALKER_MAIN_HANDLER}, {WALKER_SEE_THROUGH, WALKER_TRANSPARENT}};

void SetSeeThrough(t_Window* window, bool on)
{
    SetFlagsFromCondition(&window->flags, on, WF_SEETHROUGH);
    // Replaces the alpha and keeps the colour: 0xFF204060 becomes 0x7F204060 when it is switched
    // on.
    window->background = (window->background & 0xFFFFFF) | (on ? 0x7F000000 : 0xFF000000);
}

// Draws the divider pressed in while the mouse holds it.
void DrawDivider(t_Window* window, t_gadget* gadget)
{
    const T_RPOS& r = gadget->screen;
    const auto    draw = window->held == gadget ? DrawInverseWorkBorder : DrawWorkBorder;
    draw(r.x, r.y, r.w - 1, r.h - 1, SchemeColour(COLOUR_EDGE_HI), SchemeColour(COLOUR_EDGE_LO));
}
}

// --- Opening and closing

t_Window* OpenWalkerWindow(T_CREATE_APPLICATION* create, T_OPEN_TRACK_PAGE openTrackPage)
{
    // There is one walker at a time. If one is running it is brought forward and the result is
    // null, as it also is when opening fails.
    return ActivateRunning<cWalker>() ? nullptr : (new cWalker)->Open(create, openTrackPage);
}

// The order matters: gadgets before the tree is used, setup before the pages look for their
// blocks, and pages before the flags and the layout are applied to them.
t_Window* cWalker::Open(const T_CREATE_APPLICATION* create, T_OPEN_TRACK_PAGE openTrackPage)
{
    constexpr int32_t usefulWidth = 1100, usefulHeight = 620;

    // OnClosed empties this list, so it is set up before the window opens.
    InitList(&m_graphs, "graphs", RemoveGraph, 0);
    if (!OpenTool(create, "Ferwick", IDCMP_KEY | IDCMP_WINDOW_RESIZE | IDCMP_FIRSTTIME_RUN | IDCMP_EXTERNAL_REBUILD))
        return nullptr;
    AddGadgets();
    AddCommands();
    const cByteReader stored = OpenSetup("AppFerwick");
    setup.Read(stored);
    // The tree isn't built yet; the first Refresh does that, and the wish waits until then.
    tree.Want(setup.selection);
    OpenPages(openTrackPage);
    // Without stored settings, the window gets a size in which both tree and page have room.
    if (stored.Size() == 0)
        GrowToAtLeast(*this, usefulWidth, usefulHeight);
    RestoreWindows();
    ApplyFlags();
    LayOut();
    ISetActiveWindow(Window());

    // Not in Draw: a window that its page covers isn't drawn.
    const t_HandlerRefresh refresh = [](t_Handler* handler) { static_cast<cWalker*>(handler->userData)->Refresh(); };
    // The handler carries a pointer to the walker, so OnClosed has to release it.
    m_refresher = NewHandler(_IntBase.displayHandlers, nullptr, refresh, "Walker", DISPLAY_TOOLS, sizeof(t_Handler), this);
    return Window();
}

void cWalker::AddGadgets()
{
    constexpr uint16_t clicks = ACT_LMOUSE_UP | ACT_LMOUSE_DOWN | ACT_LMOUSE_DBL;
    // The areas here are provisional; LayOut sets the real ones.
    t_gadget* gadget = Add(GADGET_TYPE_TREE, "My Tree", WALKER_TREE, Area(0, 0, 128, 128),
                           {.flags = GADGET_FLAGS_NO_BORDER, .action = clicks});
    Add(GADGET_TYPE_USER, "", WALKER_DIVIDER, Area(128, 0, DIVIDER_WIDTH, 128),
        {.cursor = POINTER_COLUMN, .flags = GADGET_FLAGS_NO_BORDER | GADGET_FLAGS_CURSOR | GADGET_FLAGS_REPORT_DRAG, .action = clicks,
         .hover_text = "Drag to adjust width", .user_display = DrawDivider});
    tree.Attach(TreeOf(gadget), Window()->iconBank);
    SetCurrentGadget(Window(), gadget);
}

void cWalker::AddCommands()
{
    RegisterCommands(State(), "File", FILE_COMMANDS);
    RegisterCommands(State(), "Settings", SETTINGS_COMMANDS);
    RegisterCommands(State(), "View", VIEW_COMMANDS);
    for (uint32_t slot = 0; slot < WALKER_BOOKMARKS; ++slot)
    {
        // Numbers the slots as the digit keys lie: the first slot gets 1, and the last wraps round
        // to 0.
        const uint32_t digit = (slot + 1) % WALKER_BOOKMARKS;
        RegisterAppCommand(State(), Formatted("Set Bookmark %u", digit).c_str(), Formatted("Set bookmark %u", digit).c_str(),
                           WALKER_SET_BOOKMARK + slot, static_cast<uint16_t>(KEY_CTRL_0 + digit), 0);
        RegisterAppCommand(State(), Formatted("Goto Bookmark %u", digit).c_str(), Formatted("Goto bookmark %u", digit).c_str(),
                           WALKER_GOTO_BOOKMARK + slot, static_cast<uint16_t>('0' + digit), 0);
    }
    RegisterCommands(State(), "Tools", TOOL_COMMANDS);
    // Comes last, since the menu rows take their commands from what was registered above.
    BuildMenus(Window(), MENUS, State());
}

// An older block makes way for the first that is written after it.
T_PAGE_BLOCK* cWalker::BlockOf(const cWalkerPage& page, size_t size)
{
    // Looks for a block of exactly this size first, and for the older size only if the page has
    // one. The pointer leads into the setup's blocks, so it is not to be kept while blocks are
    // added.
    T_PAGE_BLOCK* block = setup.FindBlock(page.Id(), size);
    return block || !page.OlderSettings() ? block : setup.FindBlock(page.Id(), page.OlderSettings());
}

void cWalker::OpenPages(T_OPEN_TRACK_PAGE openTrackPage)
{
    trackPage = openTrackPage ? openTrackPage(*this) : nullptr;
    soundPage = OpenSoundPage(*this);
    spatialPage = OpenSpatialPage(*this);
    texturePage = OpenTexturePage(*this);
    visionPage = OpenVisionPage(*this);
    for (cWalkerPage* page : Pages())
    {
        // What the page writes with its defaults is thrown away; only its size is used, to find
        // the block in the present layout. Without a block the page keeps its defaults.
        cRecordWriter usual;
        page->WriteSettings(usual);
        if (const T_PAGE_BLOCK* block = BlockOf(*page, usual.Size()))
            page->ReadSettings({block->bytes.data(), block->bytes.size()});
    }
    // All pages start hidden, until ShowPageOf uncovers the one that the selection needs.
    HideChildren(Window());
}

std::vector<cWalkerPage*> cWalker::Pages() const
{
    return ToolsIn<cWalkerPage>(Window()->children);
}

// Collects the state of the pages that are open. The block of a page that isn't open stays in the
// setup untouched, and a page that writes nothing gets no new block.
void cWalker::WriteSettings(cRecordWriter& writer)
{
    setup.selection = tree.SelectedPath();
    for (cWalkerPage* page : Pages())
    {
        cRecordWriter settings;
        page->WriteSettings(settings);
        const std::vector<uint8_t> bytes(settings.Data(), settings.Data() + settings.Size());
        if (T_PAGE_BLOCK* block = BlockOf(*page, bytes.size()))
            block->bytes = bytes;
        else if (!bytes.empty())
            setup.blocks.push_back({page->Id(), bytes});
    }
    setup.Write(writer);
}

void cWalker::OnClosed()
{
    // Goes first, so that no display pass calls Refresh while the lists and the tree are being
    // taken down.
    if (m_refresher)
        ReleaseHandler(m_refresher);
    EmptyList(&m_graphs, 0);
    tree.Clear();
    cTool::OnClosed();
}

// --- Every display pass

void cWalker::AddBranches(const cBranch& top)
{
    if (HasFlag(WALKER_ANCHOR))
        AddAnchorBranch(*this, top);
    if (HasFlag(WALKER_MAIN_HANDLER))
        AddHandlers(*this, top.Add("Main Handler List", {WALKER_ICON_LIST}), *_IntBase.displayHandlers);
    AddObjectBranch(top);
    if (trackPage)
        trackPage->AddBranch(top);
    AddVertexHandlerBranch(top);
    AddResourceBranch(*this, top);
}

void cWalker::Refresh()
{
    // Nothing is rebuilt for a hidden window; a stale tree stays so until it is shown again.
    if (Window()->state & WINDOW_HIDDEN)
        return;
    const cEngineHold hold;
    if (tree.IsStale())
        tree.Rebuild(HasFlag(WALKER_SORTED), [this](const cBranch& top) { AddBranches(top); });

    const T_WALKER_ITEM* item = tree.Selected();
    // Compares what the item stands for and not its address, as a rebuild makes new items for the
    // same objects. So a rebuild alone doesn't count as a new selection and leaves the page's view
    // alone.
    const T_IDENTITY     identity = item ? T_IDENTITY{item->page, item->object, item->number, item->subNumber} : T_IDENTITY{};
    if (std::exchange(m_shown, identity) == identity)
        return;
    SetWindowSubTitle(Window(), item ? item->listName.c_str() : "");
    ShowPageOf(item);
    // A page is shown only when there is an item, so the item isn't null here. The page's window
    // is uncovered before the page hears of the selection.
    if (m_shownPage)
        m_shownPage->OnSelect(*item);
}

void cWalker::ShowPageOf(const T_WALKER_ITEM* item)
{
    // An item may name a page whose window has been closed, so the page must still be among the
    // children.
    cWalkerPage* page = item && item->page && std::ranges::count(Pages(), item->page) ? item->page : nullptr;
    if (page == m_shownPage)
        return;
    // The focus goes back to the walker before the old page is hidden, or keys would go to a
    // window that can't be seen.
    if (m_shownPage && IGetActiveWindow() == m_shownPage->Window())
        ISetActiveWindow(Window());
    m_shownPage = page;
    HideChildren(Window());
    if (page)
        page->Window()->state &= ~uint32_t{WINDOW_HIDDEN | WINDOW_COVERED};
    RebuildScreenLayout();
}

void cWalker::Draw()
{
    const cEngineHold    hold;
    const T_WALKER_ITEM* item = tree.Selected();
    // An item with a page is shown by that page, so the pane stays empty here.
    if (!item || item->page)
        return;
    const T_RPOS& user = Window()->user;
    const int32_t x = user.x + Gadget(WALKER_TREE)->base.w + DIVIDER_WIDTH + PANE_MARGIN, top = user.y + PANE_MARGIN;
    const int32_t y = PrintColumns(item->describe ? item->describe() : T_COLUMNS{}, x, top) + PANE_MARGIN / 2;
    // What is left below the text. With a tree of 300 in a user area of 1100 from 0, x is 323 and
    // the width 1100 - 16 - 323 = 761. A small window can make it negative, hence the test below.
    const T_RPOS  rest = Area(x, y, user.x + user.w - PANE_MARGIN - x, user.y + user.h - PANE_MARGIN - y);
    if (item->draw && rest.w > 0 && rest.h > 0)
        item->draw(rest);
}

void cWalker::DrawTimeGraph(const t_Node* node, uint32_t time, const T_RPOS& area, uint16_t graphFlags)
{
    constexpr T_RGBA   blue = {0, 0, 160, 255};
    constexpr uint32_t samples = 256;

    // The graph is given the address of this member, so the value has to be set before UpdateGraph
    // takes its sample.
    m_graphValue = static_cast<int32_t>(time);
    // Another node starts a new graph, so the samples of two nodes don't mix.
    if (std::exchange(m_graphed, node) != node)
    {
        EmptyList(&m_graphs, 0);
        if (T_GRAPH* graph = NewGraph(&m_graphs, &blue, node->name, node->name, &m_graphValue, samples, 0, sizeof(T_GRAPH), GRAPH_TIME))
            graph->flags |= graphFlags;
    }
    for (T_GRAPH* graph : NodesOf<T_GRAPH>(m_graphs))
    {
        UpdateGraph(graph, false);
        DisplayGraph(graph, &area, GRAPH_LINES | GRAPH_FILLED);
    }
}

// --- Places

void cWalker::LayOut()
{
    const T_RPOS  user = Window()->user;
    // The limit applies to the layout and not to the setup, so a wider window brings the wanted
    // width back. 2000 in a window of 1100 gives 1093. The minimum is applied last and wins in a
    // very narrow window.
    const int32_t width = std::max(std::min<int32_t>(setup.treeWidth, user.w - DIVIDER_WIDTH), NARROWEST_TREE);
    // In full screen the page starts at 0 and lies over the tree and the divider.
    const int32_t pageX = m_isFullScreen ? 0 : width + DIVIDER_WIDTH;
    Place(Gadget(WALKER_TREE), Area(0, 0, width, user.h));
    Place(Gadget(WALKER_DIVIDER), Area(width, 0, DIVIDER_WIDTH, user.h));
    for (cWalkerPage* page : Pages())
        page->PlaceAt(Area(pageX, 0, std::max(user.w - pageX, 1), user.h), m_isFullScreen);
    Rearrange();
}

void cWalker::DragDivider(uint32_t action)
{
    constexpr int32_t scrollBarRoom = 20;
    int32_t           width = setup.treeWidth;
    // Releasing the divider gives the keys back to the tree. A double click fits the widest line,
    // and a drag puts the divider's middle under the mouse: 303 gives a width of 300.
    if (action == ACT_LMOUSE_UP)
        SetCurrentGadget(Window(), Gadget(WALKER_TREE));
    else if (action == ACT_LMOUSE_DBL)
        width = TreeOf(Gadget(WALKER_TREE))->widest + scrollBarRoom;
    else
        width = Window()->mouseX - Window()->user.x - DIVIDER_WIDTH / 2;
    // The limit comes before the cast, because a negative width would wrap: -5 would be stored as
    // 65531.
    setup.treeWidth = static_cast<uint16_t>(std::max(width, NARROWEST_TREE));
    LayOut();
}

void cWalker::ToggleFullScreen()
{
    // Entering needs a page to fill the screen, but leaving has to work even when the page has
    // gone meanwhile.
    if (!m_shownPage && !m_isFullScreen)
        return;
    m_isFullScreen = !m_isFullScreen;
    (m_isFullScreen ? HideTitleBar : UnHideTitleBar)(Window());
    (m_isFullScreen ? HideMenuStrip : ShowMenuStrip)(Window());
    SetFlagsFromCondition(&Window()->flags, !m_isFullScreen, WF_BORDER);
    // The member holds the width for the other state, so a second toggle brings the border back.
    std::swap(Window()->borderWidth, m_borderWidth);
    // LayOut reads the user area, so it has to be worked out from the new border first.
    RecalcUserSize(Window());
    LayOut();
}

// Carries setup.flags over to the menu, the windows and the tree. Needed after any change to the
// flags, and once at opening.
void cWalker::ApplyFlags()
{
    for (const T_TOGGLE& toggle : TOGGLES)
        CheckMenuItem(Window(), toggle.item, HasFlag(toggle.flag));
    SetSeeThrough(Window(), HasFlag(WALKER_TRANSPARENT));
    for (const cWalkerPage* page : Pages())
        SetSeeThrough(page->Window(), HasFlag(WALKER_TRANSPARENT));
    RebuildScreenLayout();
    tree.AskForRebuild();
}

// --- Messages

// Not with the engine held: a window that is asked to close may wait for the user.
bool cWalker::RemoveSelected()
{
    std::function<void()> remove;
    // Copies the function under the hold, which ends with this statement. The copy stays valid if
    // the tree is rebuilt, and the item goes, while the removal waits for an answer.
    if (const cEngineHold hold; const T_WALKER_ITEM* item = tree.Selected())
        remove = item->remove;
    if (!remove)
        return false;
    tree.AskForRebuild();
    remove();
    return true;
}

uint32_t cWalker::OnMessage(uint32_t item, uint32_t message, void* data)
{
    // The base has first claim on a key; Delete removes the selected item only if the base didn't
    // use it.
    if (message == ACT_KEY)
        return cTool::OnMessage(item, message, data) || (item == KEY_DELETE && RemoveSelected());
    // A resize can arrive before the gadgets exist. The divider is added after the tree, so once
    // it is there LayOut has both.
    if (message == ACT_EXTERNAL_REBUILD)
        tree.AskForRebuild();
    else if ((message == ACT_WINDOW_RESIZE || message == ACT_FIRSTTIME_RUN) && Gadget(WALKER_DIVIDER))
        LayOut();
    return 0;
}

// False means that the number isn't one of the walker's own, and OnItem then offers it to the
// shown page.
bool cWalker::OnCommand(uint32_t item)
{
    switch (item)
    {
    case WALKER_EXIT:             AskToClose(); break;
    case WALKER_NO_MEMORY_CHECKS: ClearExecMemDebugMode(); break;
    case WALKER_FULL_SCREEN:      ToggleFullScreen(); break;
    case WALKER_KEYBOARD:         OpenApplicationCmdEditWindow(Window(), State()); break;
    case WALKER_LIST_BOOKMARKS:   WalkerBookmarkWindow(*this); break;
    case WALKER_ABOUT:            TellAbout(this, "About Ferwick", "Ferwick shows the lists of the running engine."); break;
    default:                      return false;
    }
    return true;
}

uint32_t cWalker::OnItem(uint32_t item, uint32_t action, void*)
{
    // The bookmark tests further on rely on unsigned wrapping: a number below the first slot
    // becomes huge and fails the one comparison.
    if (const T_TOGGLE* toggle = std::ranges::find(TOGGLES, item, &T_TOGGLE::item); toggle != std::end(TOGGLES))
    {
        setup.flags ^= toggle->flag;
        ApplyFlags();
    }
    else if (item - WALKER_SET_BOOKMARK < WALKER_BOOKMARKS)
    {
        setup.bookmarks[item - WALKER_SET_BOOKMARK] = tree.SelectedPath();
        WalkerBookmarkList(*this);
    }
    else if (item - WALKER_GOTO_BOOKMARK < WALKER_BOOKMARKS)
        tree.Select(setup.bookmarks[item - WALKER_GOTO_BOOKMARK]);
    else if (item == WALKER_DIVIDER)
        DragDivider(action);
    else if (item == WALKER_TREE)
    {
        // The hold lasts through the double click, so the object can't change under the page that
        // handles it.
        if (const cEngineHold hold; const T_WALKER_ITEM* selected = tree.Selected())
            if (action == ACT_LMOUSE_DBL && selected->page)
                selected->page->OnDoubleClick(*selected);
    }
    else if (!OnCommand(item) && m_shownPage)
        return SendWindowMessage(m_shownPage->Window(), item, action, nullptr);
    // A number that nobody knows also ends here when no page is shown.
    return 1;
}
