// A Finder's window: opening, layout, drawing and closing.
#include <set>

#include "exec/exec.h"
#include "host/files/files.h"
#include "intuition/intuition.h"
#include "intuition/window/stored_place.h"
#include "picasso/picasso.h"
#include "tools/finder/finder.h"
#include "tools/tools.h"

constexpr int32_t BUTTON_SIZE = 20;
constexpr int32_t GAP         = 4;

// --- What all share

std::shared_ptr<cFinderShared> cFinderShared::Get(const char* application)
{
    // Held weakly, so this pointer doesn't keep the shared part alive: when the last holder lets
    // go, the destructor stores the settings, and the next Get loads them again. The name counts
    // just when a new part is made; otherwise the caller gets the existing one with the name it
    // already has.
    static std::weak_ptr<cFinderShared> s_shared;

    std::shared_ptr<cFinderShared> shared = s_shared.lock();
    if (!shared)
        s_shared = shared = std::make_shared<cFinderShared>(application);
    return shared;
}

// Without a setup the settings keep their defaults and the destructor stores nothing. The
// selection handler is installed for as long as this object lives.
cFinderShared::cFinderShared(const char* name) : application(name), m_setup(LoadOrOpenToolSetup("AppFinder"))
{
    if (m_setup)
        settings.Read({m_setup->config, m_setup->configSize});
    SetIntuitionSelectionHandler(cFinder::ServeSelector);
}

cFinderShared::~cFinderShared()
{
    SetIntuitionSelectionHandler(nullptr);
    if (!m_setup)
        return;
    cRecordWriter record;
    // The whole record is built in memory before the setup's config is replaced. The setup must
    // still be loaded for both WriteToolConfig and SaveResource, so RemoveResource comes last.
    settings.Write(record);
    WriteToolConfig(m_setup, record.Data(), record.Size());
    if (_SessionBase.currentName)
        SaveResource(m_setup);
    RemoveResource(m_setup);
}

// Goes down into child windows as well, since the quick launch and selector Finders are opened
// with WF_CHILD and aren't among the top windows. A parent comes before its children.
static void CollectFinders(const t_List& windows, std::vector<cFinder*>* finders)
{
    for (const t_Window* window : NodesOf<t_Window>(windows))
    {
        if (cFinder* finder = ToolOf<cFinder>(window))
            finders->push_back(finder);
        CollectFinders(window->children, finders);
    }
}

std::vector<cFinder*> cFinder::All()
{
    std::vector<cFinder*> finders;
    CollectFinders(TopWindows(), &finders);
    return finders;
}

// Looks at windows of the folder mode alone. Two spellings of one folder match too, through
// IsSameFile, but that is asked only when both are full paths.
cFinder* cFinder::Showing(const std::string& place)
{
    for (cFinder* finder : All())
        if (finder->m_mode == FINDER_FOLDER &&
            (finder->m_path == place ||
             (IsFullPath(place) && IsFullPath(finder->m_path) && IsSameFile(finder->m_path.c_str(), place.c_str()))))
            return finder;
    return nullptr;
}

// --- Opening

static std::string PlaceOf(const std::string& text, const std::string& base)
{
    // The two special places match in any case and come back in the spelling of the constant. GoTo
    // and SetColumns rely on this, as they compare m_path with ==.
    for (const char* place : {COMPUTER_PATH, DESKTOP_PATH})
        if (CompareNoCase(text.c_str(), place) == 0)
            return place;
    return FullPath(text, base);
}

t_Window* OpenFinderWindow(T_CREATE_APPLICATION* create)
{
    return cFinder::Open(create);
}

// Returns null when the window can't be opened, but also when a folder is already shown: that
// window is then activated instead of a second one being made.
t_Window* cFinder::Open(const T_CREATE_APPLICATION* create)
{
    // A mode beyond the last one becomes FINDER_IN_SELECTOR, which keeps m_mode usable as the
    // index into FLAGS in OpenWindowOf.
    const auto        mode  = static_cast<T_FINDER_MODE>(std::min<uint32_t>(create->mode, FINDER_IN_SELECTOR));
    const std::string place = mode == FINDER_DESKTOP ? DESKTOP_PATH : PlaceOf(FileToOpen(create), FullPath(TextOf(_ResourceBase.rootPath)));
    if (const cFinder* showing = mode == FINDER_FOLDER ? Showing(place) : nullptr)
    {
        ISetActiveWindow(showing->Window());
        return nullptr;
    }

    auto* finder     = new cFinder;
    finder->m_shared = cFinderShared::Get(create->application);
    finder->m_mode   = mode;
    finder->m_path   = place;
    // The record must be chosen before the window opens, as a folder's window takes its rectangle
    // from it. The parts must exist before GoTo, which fills the divider with columns.
    finder->ChooseFolderRecord(create);
    if (!finder->OpenWindowOf(create))
        return nullptr;
    finder->AddParts();
    finder->GoTo(place);
    return finder->Window();
}

void cFinder::ChooseFolderRecord(const T_CREATE_APPLICATION* create)
{
    cFinderSettings& settings = m_shared->settings;
    // These two modes get a record of their own that is in no list, so their look isn't written
    // with the settings and can't change that of a folder window.
    if (m_mode == FINDER_QUICK_LAUNCH || m_mode == FINDER_IN_SELECTOR)
    {
        m_ownFolder      = settings.NewFolder(m_path);
        m_ownFolder.look = m_mode == FINDER_QUICK_LAUNCH ? T_FOLDER_LOOK{.display = SHOW_ARRANGED, .view = VIEW_TINY_ICONS}
                                                         : T_FOLDER_LOOK{.display = SHOW_ARRANGED | SHOW_TOOL_BAR, .view = VIEW_LIST};
        m_folder         = &m_ownFolder;
        return;
    }
    // Must be asked first: the next line makes the record when it is missing.
    const bool isNew = !settings.FindFolder(m_path);
    m_folder         = settings.FinderObjectPositions(m_path);
    // GoTo leaves m_folder alone, so a window opened at A that went on to B still holds A's
    // record. When A is opened anew, the older window moves to B's record and this one takes A's.
    // This Finder has no window yet, so All doesn't return it.
    for (cFinder* other : All())
        if (other->m_folder == m_folder)        // it has gone on from here: two windows don't share their look and places
            other->m_folder = other->HandOnRecord();
    // The desktop keeps its sort mode and loses the rest of its stored look. A new folder takes
    // its position from the caller but its size from NewFolder.
    if (m_mode == FINDER_DESKTOP)
        m_folder->look = {.view = VIEW_LARGE_ICONS, .sortMode = m_folder->look.sortMode};
    else if (isNew)
        m_folder->window = Area(create->x, create->y, m_folder->window.w, m_folder->window.h);
}

// A stored place may be that on a larger screen.
static T_RPOS OnScreen(const T_RPOS& rect)
{
    // Least width and height in pixels: a stored 40 x 300 goes into FitInto as 96 x 300.
    constexpr int32_t LEAST = 96;

    T_RPOS room;
    GetMaximiseArea(&room);
    return FitInto(Area(rect.x, rect.y, std::max<int32_t>(rect.w, LEAST), std::max<int32_t>(rect.h, LEAST)), room);
}

bool cFinder::OpenWindowOf(const T_CREATE_APPLICATION* create)
{
    constexpr uint32_t MASK           = IDCMP_KEY | IDCMP_MENU_OPEN | IDCMP_RECEIVE_OBJECT | IDCMP_HOVER |
                                        IDCMP_GAIN_CONTEXT | IDCMP_LOOSE_CONTEXT;
    // Indexed by m_mode, so the order must be that of T_FINDER_MODE.
    constexpr uint32_t FLAGS[]        = {TOOL_WINDOW_FLAGS, WF_BACKDROP | WF_OPEN_FULLSCREEN,
                                         WF_RESIZE | WF_BORDER | WF_CHILD | WF_CLIP_PARENT,
                                         WF_CHILD | WF_CLIP_PARENT};
    constexpr int32_t  QUICK_LAUNCH_X = 16, QUICK_LAUNCH_WIDTH = 160;

    // The caller's rectangle holds for the desktop and the selector; the next two cases replace it
    // for the other modes.
    T_WINDOWOBJINIT init = {.rect = {create->x, create->y, create->w, create->h}, .flags = FLAGS[m_mode], .mask = MASK};
    if (m_mode == FINDER_FOLDER)
        init.rect = OnScreen(m_folder->window);
    if (m_mode == FINDER_QUICK_LAUNCH)
        init.rect = Area(QUICK_LAUNCH_X, 0, std::min<int32_t>(create->w, QUICK_LAUNCH_WIDTH), create->h);
    // A child window needs a parent: the owner when one is given, otherwise the window that is
    // active now.
    if (init.flags & WF_CHILD)
        init.parent = create->owner ? create->owner : IGetActiveWindow();
    if (!OpenTool(create, m_path, init))
        return false;
    if (m_mode == FINDER_QUICK_LAUNCH)
        RemoveBorderEdge(Window(), EDGE_TOP | EDGE_LEFT | EDGE_BOTTOM);
    return true;
}

void cFinder::AddParts()
{
    constexpr int16_t REBUILD_BARS = -48;       // below the menus, above the columns' titles

    t_Window*  window = Window();
    // This part brings PartCommand the window's commands, such as a changed font, and is also the
    // one for which TakeRoomForBars is registered.
    t_Handler* part   = NewHandler(&window->parts, PartCommand, nullptr, "Finder", 0, sizeof(t_Handler), window);
    NewWindowRebuild(window, part, REBUILD_BARS, TakeRoomForBars);
    // Column widths changed at the divider go straight into the folder's look, from which they are
    // stored. The objects are arranged again at the next BringUpToDate.
    m_divider = NewDividerHandler(window, [](t_Window* of, const int16_t*)
    {
        cFinder* finder = ToolOf<cFinder>(of);
        WriteDividerPosToTable(finder->m_divider, finder->m_folder->look.columns.data());
        finder->m_mustArrange = true;
    });

    // One gadget covers the whole user area and takes the input for all objects, which are no
    // gadgets themselves. Its display function draws just the scroll bars; Draw paints the
    // objects.
    m_objects        = Add(GADGET_TYPE_USER, "Combo", ITEM_OBJECTS, window->user,
                           {.flags = GADGET_FLAGS_NO_BORDER,
                            .user_display = [](t_Window* of, t_gadget*) { ToolOf<cFinder>(of)->DrawScrollBars(); }});
    m_objects->input = Input;
    m_objects->options |= GADGET_OPTION_ONLY_TAB;
    // Carries a moved bar's position to the view. DrawScrollBars does the reverse, and
    // BringUpToDate limits the values before they are used for drawing.
    const auto scrolled = [](t_Window* of, t_gadget*)
    {
        cFinder* finder        = ToolOf<cFinder>(of);
        finder->m_view.scrollX = ScrollBarOf(&finder->m_across)->position;
        finder->m_view.scrollY = ScrollBarOf(&finder->m_down)->position;
    };
    InitOwnScrollBar(&m_across, m_objects, GADGET_FLAGS_HORIZONTAL, scrolled);
    InitOwnScrollBar(&m_down, m_objects, GADGET_FLAGS_VERTICAL, scrolled);

    // The button and the path field lie in the tool bar, outside the user area, hence the window
    // option. Their places here are provisional: TakeRoomForBars sets them at each rebuild.
    Add(GADGET_TYPE_BUTTON, "", ITEM_PARENT, Area(0, 0, BUTTON_SIZE, BUTTON_SIZE),
        {.icon = ICON_PARENT, .flags = GADGET_FLAGS_NO_BORDER | GADGET_FLAGS_ICON,
         .icon_bank = window->iconBank})->options |= GADGET_OPTION_WINDOW_RECT;
    Add(GADGET_TYPE_STRING, "Path", ITEM_PATH, Area(0, 0, BUTTON_SIZE, 0),
        {.max = sizeof(m_pathField) - 1, .flags = GADGET_FLAGS_NO_BORDER, .type_data = m_pathField, .data_size = sizeof(m_pathField)})
        ->options |= GADGET_OPTION_WINDOW_RECT;
    SetCurrentGadget(window, m_objects);
    FinderMenu();
}

// --- What it shows

void cFinder::GoTo(const std::string& text)
{
    // A relative text is taken from the folder shown so far, so m_path must still hold the old
    // place here. Nothing is scanned yet: m_mustScan leaves that to the next BringUpToDate.
    m_path = PlaceOf(text, RealFolderOf(m_path));
    snprintf(m_pathField, sizeof(m_pathField), "%s", m_path.c_str());
    // A root has no last name in its path, so the title shows the path itself.
    const bool isRoot = NameOf(m_path).empty();
    SetTitle(isRoot ? m_path : NameOf(m_path));
    SetTitleBarHoverTitle(Window(), m_path.c_str());
    ReopenWith(m_path);
    Window()->icon = m_path == COMPUTER_PATH  ? ICON_COMPUTER
                     : m_path == DESKTOP_PATH ? ICON_DESKTOP
                     : isRoot                 ? ICON_DISK
                                              : ICON_OPEN_FOLDER;

    // The drop target is the address of an object in the view, so it must be dropped together with
    // the objects.
    EndGesture();
    m_view       = {};
    m_dropTarget = nullptr;
    m_mustScan   = true;
    SetColumns();
    FinderLayout();
    // The selector's buffer is written only if the folder exists and fits with its closing zero;
    // otherwise it keeps its former path.
    const std::string folder = RealFolderOf(m_path);
    if (m_selector && !folder.empty() && folder.size() < m_selector->pathSize && DirectoryExists(folder.c_str()))
        snprintf(m_selector->path, m_selector->pathSize, "%s", folder.c_str());
}

// Both tables have four columns and take the first four widths of the look in order, so drives and
// files share the widths. The cells in cIconView::DrawColumns must follow the same order.
void cFinder::SetColumns()
{
    using T_COLUMNS = std::array<std::pair<uint32_t, uint32_t>, 4>;     // item code and title
    static constexpr T_COLUMNS OF_DRIVES =
        {{{ITEM_BY_NAME, TEXT_NAME}, {ITEM_TYPE_COLUMN, TEXT_TYPE}, {ITEM_TOTAL_COLUMN, TEXT_TOTAL_SPACE},
          {ITEM_FREE_COLUMN, TEXT_FREE_SPACE}}};
    static constexpr T_COLUMNS OF_FILES  = {{{ITEM_BY_NAME, TEXT_NAME}, {ITEM_BY_SIZE, TEXT_SIZE}, {ITEM_TYPE_COLUMN, TEXT_TYPE},
                                             {ITEM_REST_COLUMN, TEXT_REST}}};

    EmptyDividerHandler(m_divider);
    const int16_t* width = m_folder->look.columns.data();
    for (const auto& [item, title] : m_path == COMPUTER_PATH ? OF_DRIVES : OF_FILES)
        NewDividerColumn(m_divider, m_shared->texts[title], {item, *width++});
}

// Only asks for a new arrangement; the work is done in BringUpToDate, so several changes before a
// drawing cost one pass.
void cFinder::FinderLayout()
{
    SetDividerVisible(m_divider, m_folder->look.view == VIEW_DETAILS);
    m_mustArrange = true;
}

// What was marked stays so.
void cFinder::FinderClearView()
{
    // Marks are carried over by name, as the scan fills the list anew. An object that was renamed
    // meanwhile loses its mark.
    std::set<std::string> marked;
    for (const T_FINDER_OBJECT& object : m_view.objects)
        if (object.marked)
            marked.insert(object.name);

    EndGesture();
    m_dropTarget = nullptr;
    // When the place can't be read, BringUpToDate shows it by another background colour.
    m_readable   = ScanPlace(m_path, m_pattern, Window()->iconBank, &m_view.objects);
    SortObjects(&m_view.objects, m_folder->look.sortMode);
    for (T_FINDER_OBJECT& object : m_view.objects)
        object.marked = marked.contains(object.name);
    // The current object is kept as an index, not by name: 7 of a list that now has 5 becomes 0.
    // It is also 0 for an empty list, so check the size before using it.
    m_view.current = m_view.current < m_view.objects.size() ? m_view.current : 0;
    m_mustScan     = false;
    m_mustArrange  = true;
}

// Depends on the two scroll flags, which is why Arrange asks for it again in each round.
T_RPOS cFinder::ViewArea() const
{
    const T_RPOS& user = Window()->user;
    const int32_t bar  = _IntBase.prefs.scrollBarWidth;
    return Area(user.x, user.y, std::max(user.w - (m_scrollsDown ? bar : 0), 0), std::max(user.h - (m_scrollsAcross ? bar : 0), 0));
}

// A scroll bar takes room, which moves the objects and may call for the other one.
void cFinder::Arrange()
{
    // The desktop and the quick launch have no scroll bars, so whatever doesn't fit there can't be
    // scrolled to.
    const bool scrolls = m_mode == FINDER_FOLDER || m_mode == FINDER_IN_SELECTOR;
    m_scrollsAcross = m_scrollsDown = false;
    // Within the loop a flag goes from false to true but not back, so it ends after three rounds
    // at most. With room for 300 x 200, bars of 16 and a view of 290 x 240, the first round adds
    // the bar beside. If the view is still 290 wide in the remaining 284, the second adds the one
    // below, and the third finds nothing to change.
    for (bool settled = false; !settled;)
    {
        const T_RPOS area = ViewArea();
        m_view.Arrange(*m_folder, area.w, area.h);
        const bool across = m_scrollsAcross || (scrolls && m_view.width > area.w && m_folder->look.view != VIEW_DETAILS);
        const bool down   = m_scrollsDown || (scrolls && m_view.height > area.h);
        settled           = across == m_scrollsAcross && down == m_scrollsDown;
        m_scrollsAcross   = across;
        m_scrollsDown     = down;
    }
    m_arrangedIn  = Window()->user;
    m_mustArrange = false;
}

// The order matters: a scan asks for an arrangement, and the arrangement gives the sizes by which
// the scroll position is limited. Draw and View both come through here, so other code need only
// set the flags.
void cFinder::BringUpToDate()
{
    if (m_mustScan)
        FinderClearView();
    if (m_mustArrange || m_arrangedIn.w != Window()->user.w || m_arrangedIn.h != Window()->user.h)
        Arrange();

    const T_RPOS area = ViewArea();
    // The GAP leaves a margin behind the last object: a view 400 wide in an area of 300 scrolls up
    // to 104. The inner max keeps the upper limit from falling below 0, which std::clamp doesn't
    // allow.
    m_view.scrollX    = m_scrollsAcross ? std::clamp(m_view.scrollX, 0, std::max(m_view.width + GAP - area.w, 0)) : 0;
    m_view.scrollY    = m_scrollsDown ? std::clamp(m_view.scrollY, 0, std::max(m_view.height + GAP - area.h, 0)) : 0;

    const uint32_t own   = m_mode == FINDER_DESKTOP        ? SchemeColour(COLOUR_DESKTOP)
                         : m_mode == FINDER_QUICK_LAUNCH ? SchemeColour(COLOUR_SYSTEM_AREA) : m_folder->background;
    Window()->background = m_readable || m_mode == FINDER_QUICK_LAUNCH ? own : SchemeColour(COLOUR_SYSTEM_BACK);
}

// Gives the view after any pending scan and arrangement. Code that works with m_view directly may
// see objects of an earlier state.
const cIconView& cFinder::View()
{
    BringUpToDate();
    return m_view;
}

// --- The bars

void cFinder::TakeRoomForBars(t_Window* window, t_Handler*, T_RPOS* rect)
{
    cFinder* finder = ToolOf<cFinder>(window);
    // A rebuild may come before AddParts has finished. The path field is added last, so once it is
    // there the parent button is too.
    if (!finder || !finder->Gadget(ITEM_PATH))
        return;
    const uint16_t display = finder->m_folder->look.display;
    const int32_t  font    = GetFontHeight(_IntBase.prefs.gadgetFont);
    // The tool bar takes its room first and the status bar gets what is left. With a font of 12
    // they want 24 and 16; of a height of 30 they get 24 and 6, and the objects none.
    const int32_t  tools   = std::clamp<int32_t>(rect->h, 0, display & SHOW_TOOL_BAR ? std::max(font + 10, BUTTON_SIZE + GAP) : 0);
    const int32_t  status  = std::clamp<int32_t>(rect->h - tools, 0, display & SHOW_STATUS_BAR ? font + GAP : 0);
    finder->m_toolBar      = Area(rect->x, rect->y, rect->w, tools);
    finder->m_statusBar    = Area(rect->x, rect->y + rect->h - status, rect->w, status);

    // The rectangle is in screen coordinates, while these gadgets are placed relative to the
    // window.
    const int32_t x = rect->x - window->rect.x + GAP, y = rect->y - window->rect.y;
    t_gadget *    parent = finder->Gadget(ITEM_PARENT), *field = finder->Gadget(ITEM_PATH);
    finder->Place(parent, Area(x, y + (tools - BUTTON_SIZE + 1) / 2));
    const int32_t height = font + 2;
    // The three gaps are those before the button, between it and the field, and after the field.
    finder->Place(field, Area(x + BUTTON_SIZE + GAP, y + (tools - height + 1) / 2, std::max(rect->w - BUTTON_SIZE - 3 * GAP, 1), height));
    // Without a tool bar the gadgets still exist and have a place, so they must be neither drawn
    // nor reachable.
    constexpr uint32_t AWAY = GADGET_FLAGS_NO_DISPLAY | GADGET_FLAGS_PASSIVE;
    for (t_gadget* gadget : {parent, field})
        gadget->flags = tools > 0 ? gadget->flags & ~AWAY : gadget->flags | AWAY;

    *rect = Area(rect->x, rect->y + tools, rect->w, rect->h - tools - status);
}

static void DrawBar(const T_RPOS& bar)
{
    // ClipWindow takes two corners, whereas DrawRectangle takes a size. The clipping stays set, so
    // Draw sets it again for the objects.
    ClipWindow(bar.x, bar.y, bar.x + bar.w, bar.y + bar.h);
    DrawRectangle(bar.x, bar.y, bar.w, bar.h, SchemeColour(COLOUR_SYSTEM_AREA));
    DrawWorkLine(bar.x, bar.y, bar.x + bar.w, bar.y, SchemeColour(COLOUR_EDGE_LO), SchemeColour(COLOUR_EDGE_HI));
}

void cFinder::DrawBars() const
{
    if (m_toolBar.h > 0)
        DrawBar(m_toolBar);
    if (m_statusBar.h == 0)
        return;
    DrawBar(m_statusBar);
    const size_t marked = m_view.CountMarked();
    SetConsoleXY(m_statusBar.x + 3, m_statusBar.y + 2);
    SetConsoleColour(SchemeColour(COLOUR_SYSTEM_TEXT));
    // The text comes from a table, so its format is checked against the one argument, an int;
    // hence the cast.
    Print(CheckedFormat(m_shared->texts[marked > 0 ? TEXT_MARKED : TEXT_OBJECTS], "%d"),
          static_cast<int>(marked > 0 ? marked : m_view.objects.size()));
}

void cFinder::DrawScrollBars()
{
    constexpr int32_t STEP = 16;

    const T_RPOS  area   = ViewArea();
    const int32_t thick  = _IntBase.prefs.scrollBarWidth;
    const T_RPOS  below  = Area(area.x, area.y + area.h, area.w, thick);
    const T_RPOS  beside = Area(area.x + area.w, area.y, thick, area.h);
    // The lengths include the same GAP as the limits in BringUpToDate, so the end of a bar is the
    // furthest scroll position.
    SetScrollBar(&m_across, m_view.scrollX, m_view.width + GAP, area.w);
    SetScrollBar(&m_down, m_view.scrollY, m_view.height + GAP, area.h);
    ScrollBarOf(&m_across)->step = m_folder->look.view == VIEW_DETAILS ? STEP : 4 * STEP;
    ScrollBarOf(&m_down)->step   = m_folder->look.view == VIEW_LARGE_ICONS ? 4 * STEP : STEP;
    // With both bars shown, the corner between them belongs to neither and has to be filled here.
    if (m_scrollsAcross && m_scrollsDown)
        DrawRectangle(beside.x, below.y, thick, thick, SchemeColour(COLOUR_SYSTEM_AREA));
    ShowOwnScrollBar(Window(), &m_across, m_scrollsAcross ? &below : nullptr);
    ShowOwnScrollBar(Window(), &m_down, m_scrollsDown ? &beside : nullptr);
}

// --- Drawing

T_VIEW_STYLE cFinder::Style() const
{
    T_VIEW_STYLE style = {Window()->iconBank, &m_shared->texts, Window()->background, IGetActiveWindow() == Window(), m_dropTarget, {}};
    // Collects the folders in this place that have a window of their own, for DrawIcon to show
    // them open: if another window shows the folder Docs inside this one, "Docs" is added.
    const std::string folder = RealFolderOf(m_path);
    for (const cFinder* other : All())
        if (other->m_mode == FINDER_FOLDER && FolderOf(other->m_path) == folder)
            style.openFolders.push_back(NameOf(other->m_path));
    return style;
}

void cFinder::Draw()
{
    BringUpToDate();
    // The gadget follows the user area here, at the first drawing after a change of size.
    if (m_objects->base.w != Window()->user.w || m_objects->base.h != Window()->user.h || m_objects->base.x != 0)
    {
        Place(m_objects, Area(0, 0, Window()->user.w, Window()->user.h));
        ReconstructGadgets(Window()->gadgets);
    }
    _FontBase.activeFont = _IntBase.prefs.gadgetFont;
    SetFontStyle(0);
    DrawBars();

    // Asked after BringUpToDate, which may have switched the scroll bars. The clipping keeps
    // objects that are partly scrolled out from painting over bars.
    const T_RPOS area = ViewArea();
    ClipWindow(area.x, area.y, area.x + area.w, area.y + area.h);
    m_view.Draw(area, Style());
    if (m_gesture != Gesture::Banding)
        return;

    // Only as much as can be seen: its far corner may have scrolled thousands of pixels away.
    const T_VIEW_RECT band = Band();
    // A side outside the area is put one pixel beyond it, where the clipping hides it. A band from
    // 50 with a width of 5000, scrolled by 1000 in an area of 300, is drawn from -1 to 301.
    const int32_t     left = std::max(band.x - m_view.scrollX, -1), top = std::max(band.y - m_view.scrollY, -1);
    DrawDottedBox(area.x + left, area.y + top, std::min(band.x + band.w - m_view.scrollX, area.w + 1) - left,
                  std::min(band.y + band.h - m_view.scrollY, area.h + 1) - top,
                  ContrastColourH(Window()->background) | ALPHA_OPAQUE, m_bandPhase / 8);
    m_bandPhase = (m_bandPhase + 1) % 33;
}

// --- Messages

uintptr_t cFinder::PartCommand(t_Handler* part, uint32_t command, T_HANDLER_ARGS*)
{
    // A lost context ends a gesture that is under way. Fonts and screen change the sizes on which
    // the arrangement rests, so it is made anew.
    cFinder* finder = ToolOf<cFinder>(WindowOf(part));
    if (finder && command == COMMAND_LOOSE_CONTEXT)
        finder->EndGesture();
    if (finder && (command == COMMAND_FONTS_CHANGED || command == COMMAND_SCREEN_CHANGED))
        finder->FinderLayout();
    return 0;
}

uint32_t cFinder::OnMessage(uint32_t item, uint32_t message, void* data)
{
    switch (message)
    {
    case ACT_KEY:       return Key(static_cast<uint16_t>(item), static_cast<const T_KEY_MSG*>(data)->qualifiers);
    case ACT_HOVER:     return Hover(*static_cast<const T_MOUSE_MSG*>(data));
    case ACT_MENU_OPEN: UpdateMenuMarks(); break;
    case ACT_GAIN_CONTEXT:
    case ACT_LOOSE_CONTEXT:
        // The selector around the list keeps its active title.
        if (uint32_t* state = m_selector ? &Window()->parent->state : nullptr)
            *state = message == ACT_GAIN_CONTEXT ? *state | WINDOW_TITLE_ACTIVE : *state & ~uint32_t{WINDOW_TITLE_ACTIVE};
        break;
    case ACT_RECEIVE_OBJECT:
        // A colour dropped on the desktop goes into the preferences, any other into the folder's
        // record; BringUpToDate reads both. The data is taken as a colour for this kind of object
        // alone.
        if (item == DROPPED_COLOUR)
            (m_mode == FINDER_DESKTOP ? _IntBase.prefs.colours.colour[COLOUR_DESKTOP] : m_folder->background) =
                GetConstantTRGBA(static_cast<const T_RGBA*>(data)) | ALPHA_OPAQUE;
        break;
    }
    return 1;
}

// Answers a creation with the new window, or 0 if there is none, and other commands with 1, or 0
// if the window has no Finder. At creation view->window is the selector's own window; for the
// later commands it must be the list's.
uintptr_t cFinder::ServeSelector(T_FILE_VIEW* view, uint32_t command)
{
    if (command == FILE_VIEW_CREATE)
    {
        T_CREATE_APPLICATION create{.file = view->folder, .owner = view->window, .x = view->x, .y = view->y, .w = view->w, .h = view->h,
                                    .mode = FINDER_IN_SELECTOR, .sessionFlags = SESSION_START_UNSTORED};
        // The handler is installed by the shared part, so Get finds that one and the name passed
        // here isn't used.
        t_Window* window = RunApplication(cFinderShared::Get("")->application.c_str(), &create);
        if (cFinder* finder = ToolOf<cFinder>(window))
            finder->m_selector = view;
        SetActiveWindow1(view->window);
        return reinterpret_cast<uintptr_t>(window);
    }
    cFinder* finder = ToolOf<cFinder>(view->window);
    if (!finder)
        return 0;
    if (command == FILE_VIEW_PARENT)
        finder->OpenParent();
    if (command == FILE_VIEW_SCAN)
        finder->GoTo(view->folder);
    if (command == FILE_VIEW_LAYOUT)
    {
        // The selector gives the place relative to its user area, and ResizeWindow gets it with
        // the origin of that area added.
        const T_RPOS& user = view->window->parent->user;
        const T_RPOS  rect = Area(user.x + view->x, user.y + view->y, view->w, view->h);
        ResizeWindow(view->window, &rect);
        // Must be compared before the new pattern is taken over. A mere change of size needs no
        // scan.
        finder->m_mustScan |= finder->m_pattern != view->pattern;
        finder->m_pattern = view->pattern;
    }
    return 1;
}

// --- Closing

// Others of the folder keep the places that they have there.
static void HandOnPositions(const T_FINDER_FOLDER& from, const std::vector<T_FINDER_OBJECT>& objects, T_FINDER_FOLDER* folder)
{
    for (const T_FINDER_OBJECT& object : objects)
    {
        // An object that was never placed has no entry, and then the inner loop doesn't run. A
        // view without a place is left out, so that it doesn't wipe out one the target already
        // has: if only view 0 was placed, view 1 of the target stays as it was.
        const auto placed = from.positions.find({object.name, object.kind});
        for (size_t view = 0; placed != from.positions.end() && view < std::size(placed->second.inView); ++view)
            if (placed->second.inView[view].x != T_FINDER_POSITION::NONE)
                folder->positions[placed->first].inView[view] = placed->second.inView[view];
    }
}

// The record of the folder that is shown now, to which the window has gone on.
T_FINDER_FOLDER* cFinder::HandOnRecord() const
{
    // Needs the objects in m_view to know whose positions to copy. The window's rectangle isn't
    // copied; RememberWindow sets it.
    T_FINDER_FOLDER* folder = m_shared->settings.FinderObjectPositions(m_path);
    folder->look            = m_folder->look;
    folder->background      = m_folder->background;
    HandOnPositions(*m_folder, m_view.objects, folder);
    return folder;
}

// A window that has gone on to another folder leaves its place to that one, but only for a session that starts it again there.
void cFinder::RememberWindow()
{
    T_FINDER_FOLDER* folder = m_folder;
    if (CompareNoCase(m_path.c_str(), m_folder->name) != 0)
    {
        if (_SessionBase.state != SESSION_CLOSING)
            return;
        folder = HandOnRecord();
    }
    // For a maximised window the rectangle from before is stored, so that it doesn't come back as
    // an ordinary window of full size.
    folder->window = Window()->state & WINDOW_MAXIMISED ? Window()->savedRect : Window()->rect;
}

void cFinder::OnClosed()
{
    EndGesture();
    CloseSettings();
    // Must come before the view is emptied and the shared part released, as it uses the objects
    // and the record.
    if (m_mode == FINDER_FOLDER)
        RememberWindow();
    for (t_gadget* bar : {&m_across, &m_down})
        FreeOwnScrollBar(Window(), bar);
    EmptyList(&m_contextMenu.items, 0);
    m_view = {};
    // If this was the last holder, the settings are written and destroyed here, and m_folder may
    // no longer be used.
    m_shared.reset();
    cTool::OnClosed();
}
