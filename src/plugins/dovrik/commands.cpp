// What the commands of the main window do.
#include "intuition/intuition.h"
#include "plugins/dovrik/view/world_view.h"
#include "plugins/dovrik/windows/panel.h"
#include "plugins/dovrik/world_tool.h"
#include "tools/controls/controls.h"

// Mouse modes and axes are stored as their own item codes, so a range test is enough to pick the
// setting: item 0xF502 becomes AXIS_Z. Other codes pass through four handlers joined by ||. The
// first one that returns true ends the chain, and the result is 1 for a handled item and 0 for an
// unknown one.
uint32_t WorldToolState::OnItem(uint32_t item, uint32_t, void* data)
{
    if (IsMouseMode(item))
        config.mode = static_cast<uint16_t>(item);
    else if (item >= AXIS_X && item <= AXIS_XY)
        config.axis = static_cast<uint16_t>(item);
    else if (item == ITEM_FRAME)
        config.frame = static_cast<uint16_t>(ChoiceOf(Gadget(ITEM_FRAME)));
    else if (item == ITEM_EXIT)
        AskToClose();
    else
        return RunFileCommand(item, data) || RunViewCommand(item) || RunSelectCommand(item) || OpenWindowOf(item);
    return 1;
}

bool WorldToolState::RunFileCommand(uint32_t item, const void* data)
{
    // While the scene may not be changed, items are passed on from here: view and window commands
    // still work, and file commands end as 0 because no later handler knows them. ITEM_SAVE reads
    // m_edited->file below, so it must not get past this line without a scene.
    if (!MayChangeScene() || (!m_edited && (item == ITEM_SAVE || item == ITEM_SAVE_AS || item == ITEM_REOPEN)))
        return false;
    const bool isReplaced = item == ITEM_RESET || item == ITEM_OPEN || item == ITEM_REOPEN || item == ITEM_CREATE_GRID;
    // A refusal still counts as handled, so the later handlers are not asked.
    if (isReplaced && !MayDiscardScene())
        return true;

    switch (item)
    {
    case ITEM_RESET:       ResetTool(); return true;
    case ITEM_OPEN:        StartBrowsing(); return true;
    case ITEM_SAVE:        SaveScene(ScenePathOf(m_edited->file)); return true;
    case ITEM_SAVE_AS:     SaveSceneAs(); return true;
    case ITEM_REOPEN:      ReopenScene(); return true;
    case ITEM_CREATE_GRID: CreateGrid(); return true;
    case ITEM_RECENT_FILE:
        // The data is taken as a menu in this case alone, so the cast must stay inside it. Without
        // a path nothing is opened, yet the item counts as handled.
        if (const char* path = GetRecentFileOfItem(static_cast<const t_Menu*>(data)))
            OpenFile(path);
        return true;
    default:
        return false;
    }
}

// The display flags are flipped with ^=, so the same item switches them on and off. An item known
// here ends in Redraw and true, even when it left the views as they were.
bool WorldToolState::RunViewCommand(uint32_t item)
{
    T_VIEW_CONFIG& view = config.views[config.currentView];
    switch (item)
    {
    case ITEM_AXES:          config.flags ^= WORLD_AXES; break;
    case ITEM_NORMALS:       config.flags ^= WORLD_NORMALS; break;
    case ITEM_WIRE_FRAME:    config.flags ^= WORLD_WIRE_FRAME; break;
    case ITEM_ANIMATE:       config.flags ^= WORLD_ANIMATE; break;
    case ITEM_FIT_SELECTION:
    case ITEM_FIT_VIEW:
        CurrentView().Fit(item == ITEM_FIT_SELECTION);
        view.orbit.flags |= VP_FIT_SELECTION;
        break;
    case ITEM_FIT_SELECTION_ALL:
    case ITEM_FIT_ALL:
        // A maximised or camera view as the current one blocks the fitting of all four.
        if (!view.isMaximised && view.orbit.viewKind != VIEW_CAMERA)
            FitViews(item == ITEM_FIT_SELECTION_ALL);
        break;
    case ITEM_MAXIMISE:
        view.isMaximised = !view.isMaximised;
        ShowViews();
        break;
    default:
        return false;
    }
    Redraw();
    return true;
}

bool WorldToolState::RunSelectCommand(uint32_t item)
{
    if (item != ITEM_SELECT_ALL && item != ITEM_SELECT_NONE && item != ITEM_SELECT_INVERT)
        return false;
    // Selecting all relies on Toggle adding what is not yet selected, so the selection must be
    // emptied first. Inverting skips that: with A and B selected among A, B and C, only C remains.
    // The loop toggles the root's direct children, not objects deeper in the tree.
    if (item != ITEM_SELECT_INVERT)
        selection.Clear();
    if (item != ITEM_SELECT_NONE && m_edited)
        for (t_object* object : ChildrenOf(&Scene()->root))
            selection.Toggle(object);
    SelectionChanged();
    return true;
}

bool WorldToolState::OpenWindowOf(uint32_t item)
{
    // The lambda captures nothing, so it converts to the plain function pointer that the table
    // holds. A new row works only if no earlier handler in OnItem takes its item.
    constexpr std::pair<uint32_t, void (*)(WorldToolState&)> windows[] = {
        {ITEM_MATERIALS, WorldToolMaterialOpen},        {ITEM_SELECT_WINDOW, WorldToolSelectWindow},
        {ITEM_LIGHTS, WorldToolLightingWindow},         {ITEM_ENVIRONMENT, WorldToolEnvironmentWindow},
        {ITEM_SMOOTH_GROUPS, WorldToolSmoothGroups},    {ITEM_POSITION, WorldToolDateWindow},
        {ITEM_CRASH_TEST, WorldToolCrashTestWindow},    {ITEM_PREFERENCES, WorldToolPreferencesWindow},
        {ITEM_SUMMARY, WorldToolSummaryWindow},         {ITEM_PROPERTIES, WorldToolPropertiesWindow},
        {ITEM_WIND_WAVES, WorldToolWindWavesWindow},
        {ITEM_KEYBOARD, [](WorldToolState& tool) { OpenApplicationCmdEditWindow(tool.Window(), tool.State()); }}};

    for (const auto& [command, open] : windows)
        if (command == item)
            return open(*this), true;
    return false;
}

// --- All four viewports

void WorldToolState::FitViews(bool toSelection)
{
    for (cWorldView* view : views)
        view->Fit(toSelection);
}

// Must run after the views have been created, as it calls SetKind on them. ShowViews comes before
// FitViews so that the fitting works on views already arranged.
void WorldToolState::ResetViews()
{
    constexpr T_VIEWPORT_KIND kinds[VIEWS] = {VIEW_TOP, VIEW_FRONT, VIEW_PERSPECTIVE, VIEW_LEFT};
    constexpr float           distance = 4096.0f;

    config.currentView = VIEWS - 1;
    for (uint16_t number = 0; number < VIEWS; ++number)
    {
        T_VIEW_CONFIG& view = config.views[number];
        view.isMaximised = number == config.currentView;
        view.orbit.distance = distance;
        view.orbit.fieldOfView = config.fieldOfView;
        views[number]->SetKind(kinds[number]);
    }
    ShowViews();
    FitViews(false);

    config.materials.slot = config.materials.colour = 0;
    std::ranges::fill(config.materials.names, "");
}

void WorldToolState::ArrangeViews()
{
    // Testing the last entry alone relies on the views being created in index order.
    if (!views[VIEWS - 1])      // the menu strip resizes the window before there are any
        return;
    ArrangeToolBar();
    for (cWorldView* view : views)
        view->Arrange();
}

// The maximised one covers the others. It takes the tool along to the front: a change of size alone mustn't do that.
void WorldToolState::ShowViews()
{
    // ITEM_MAXIMISE changes the mark of the current view alone, so several can be marked. The last
    // of them in index order is then brought to the front last.
    ArrangeViews();
    for (const cWorldView* view : views)
        if (view->Config().isMaximised)
            WindowToFront(view->Window());
}
