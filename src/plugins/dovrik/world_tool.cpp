// Opening and closing the scene tool, and the messages of its main window.
#include "plugins/dovrik/world_tool.h"

#include "intuition/intuition.h"
#include "plugins/dovrik/view/world_view.h"
#include "plugins/dovrik/windows/panel.h"
#include "tools/controls/controls.h"

// Creates the scene tool's main window and ties its parts together. Open restores the stored
// settings, builds the toolbar and viewports, loads a file if there is one and brings back the
// panels. Afterwards the small methods keep things in step: SceneChanged and SelectionChanged
// update their state and end in Redraw, which covers the title and all open viewports. On closing,
// whatever refers to the scene is let go before the scene itself.
extern "C" t_Window* Dll_OpenWorldToolWindow(T_CREATE_APPLICATION* create)
{
    return (new WorldToolState)->Open(create);
}

t_Window* WorldToolState::Open(const T_CREATE_APPLICATION* create)
{
    constexpr uint32_t mask = IDCMP_KEY | IDCMP_WINDOW_RESIZE | IDCMP_RECEIVE_OBJECT | IDCMP_QUERY_OBJECT | IDCMP_FIRSTTIME_RUN
                            | IDCMP_SELECTORS;
    constexpr int16_t  toolBarWidth = 720, firstWidth = 1100, firstHeight = 680;
    constexpr uint8_t  recentFiles = 4;

    if (!OpenTool(create, "Scene Tool", mask))
        return nullptr;
    // Keeps the window from being made narrower than its toolbar.
    Window()->minWidth = toolBarWidth;

    // A file that the user has asked for begins afresh.
    const std::string file = FileToOpen(create);
    cByteReader       stored = OpenSetup(create->instanceName);
    const size_t      size = stored.Size();
    // The stored settings are parsed only if no file was asked for or the session is being
    // restored; otherwise the && stops early and config keeps its defaults. Parsing can fail too,
    // which also counts as not kept.
    const bool        isKept = (file.empty() || create->sessionFlags & SESSION_START_RESTORED)
                            && ParseWorldToolConfig({stored.Take(size), size}, &config);

    AddRecentFileType(State(), RECENT_SCENES, recentFiles);
    AddCommands();
    GrowWithFont();
    AddToolBar();
    for (uint16_t number = 0; number < VIEWS; ++number)
        views[number] = cWorldView::Open(*this, number);
    // An empty setup means there is no earlier size to return to, so the window gets a roomy one.
    if (size == 0 || Window()->rect.w < toolBarWidth)
        GrowToAtLeast(*this, firstWidth, firstHeight);
    // Needs the toolbar and the viewports, and the final window size from the step before.
    ArrangeViews();

    if (!file.empty())
        LoadScene(file);
    // Kept viewports show the scene with their stored settings; otherwise they are reset to suit
    // what was loaded. Either way the file must have been loaded before.
    if (isKept)
        for (cWorldView* view : views)
            view->ShowScene();
    else
        ResetViews();
    if (m_edited)
        NoteFile();
    else
        ReopenWith("");     // a scene that is gone isn't missed again the next time
    // Comes after loading, so that the panels find the scene they show.
    RestoreWindows();
    ShowViews();
    Redraw();
    return Window();
}

void WorldToolState::OnFontsChanged()
{
    // The toolbar is removed and built again for the new font size, and then the viewports are
    // fitted to the space that is left.
    RemoveControls(*this);
    GrowWithFont();
    AddToolBar();
    ArrangeViews();
    cTool::OnFontsChanged();
}

void WorldToolState::OpenSubWindow(uint16_t number)
{
    WorldToolReopenWindow(*this, number);
}

void WorldToolState::KeepPlace(t_Window* window, uint16_t number)
{
    // Without a setup to write to, or a window to note, nothing is kept.
    if (window && Setup())
        AddToolSetupObject(Setup(), window, SETUP_WINDOW, number);
}

void WorldToolState::Redraw()
{
    SetWindowSubTitle(Window(), m_edited ? m_edited->description.c_str() : "");
    SetFlagsFromCondition(&Window()->state, m_edited && m_edited->isModified, WINDOW_MODIFIED);
    for (cWorldView* view : views)
        if (view)
            view->Redraw();
}

void WorldToolState::SceneChanged()
{
    if (m_edited)
        m_edited->isModified = true;
    Redraw();
}

void WorldToolState::MoveObjects(const std::function<void()>& move)
{
    // A copy, so move may change the selection without disturbing the loop. With nothing selected,
    // move isn't called and the scene stays unmodified.
    const std::vector<t_object*> objects = selection.Objects();
    if (objects.empty())
        return;
    // The old places must be noted before move runs, as they can't be found afterwards.
    for (t_object* object : objects)
        m_edited->RememberPlace(object);
    move();
    SceneChanged();
}

void WorldToolState::SceneUnchanged()
{
    if (m_edited)
        m_edited->isModified = false;
    Redraw();
}

void WorldToolState::SelectionChanged()
{
    // The viewports take in the new selection first, so that the redraw already shows it.
    for (cWorldView* view : views)
        if (view)
            view->FollowSelection();
    Redraw();
}

void WorldToolState::Draw()
{
    ShowToolBarState();
}

uint32_t WorldToolState::OnMessage(uint32_t item, uint32_t message, void* data)
{
    // Only the file selector of ID_OPEN is meant, and only while m_browsing is set; other selector
    // messages go on to the switch and the base class.
    if (IsSelectorMessage(message) && item == ID_OPEN && m_browsing)
    {
        const auto* selector = static_cast<const T_FILE_SELECTOR*>(data);
        OnBrowsing(message, selector->folder, selector->fileName);
        return 1;
    }

    switch (message)
    {
    case ACT_WINDOW_RESIZE:  ArrangeViews(); return 1;
    case ACT_QUERY_OBJECT:   return TakesFile(item, data);
    case ACT_RECEIVE_OBJECT: OpenDroppedFile(item, data); return 1;
    case ACT_FIRSTTIME_RUN:  ShowRecentFiles(); return 1;
    default:                 return cTool::OnMessage(item, message, data);
    }
}

// --- Closing

void WorldToolState::WriteSettings(cRecordWriter& settings)
{
    const T_STORED_CONFIG stored = StoreWorldToolConfig(config);
    settings.Write(stored.data(), stored.size());
}

void WorldToolState::OnTerminate()
{
    // The file selector is cancelled first, while the tool that takes its messages still exists.
    CancelRequester(Window(), ID_OPEN);
    cTool::OnTerminate();
}

void WorldToolState::OnClosed()
{
    // The selection refers to objects of the scene, so it is emptied before m_edited is released.
    // The base class comes last, when none of this is needed any more.
    selection.Clear();
    crashCurve.Clear();
    m_browsing.reset();
    m_edited.reset();
    cTool::OnClosed();
}
