// How scenes come and go: opened, previewed in the file selector, saved.
#include "exec/file/file.h"
#include "host/files/files.h"
#include "intuition/intuition.h"
#include "plugins/dovrik/scene/map_textures.h"
#include "plugins/dovrik/view/world_view.h"
#include "plugins/dovrik/windows/panel.h"
#include "plugins/dovrik/world_tool.h"
#include "tools/controls/resource_folders.h"
#include "tools/frame/frame.h"
#include "tools/frame/paths.h"

constexpr char BOX_TITLE[] = "Scene tool";

// Puts edited in as the current scene and hands back the one before it, which dies with the
// returned pointer unless the caller keeps it. Null leaves the tool without a scene.
std::unique_ptr<cEditedScene> WorldToolState::ReplaceScene(std::unique_ptr<cEditedScene> edited)
{
    // Open panels, the selection and currentObject let go of the old scene before the swap, since
    // it may be destroyed as soon as this returns.
    for (cWorldPanel* panel : ToolsIn<cWorldPanel>(Window()->children))
        if (panel->IsOpen())
            panel->ForgetScene();
    selection.Clear();
    currentObject = nullptr;

    std::swap(edited, m_edited);
    if (m_edited)
        WorldToolApplyLightMask(config, Scene());
    for (cWorldView* view : views)
        view->TakeScene();
    return edited;
}

// Kept apart from ReplaceScene so that callers can reset, fit or restore the views in between.
void WorldToolState::RebuildWindows()
{
    for (cWorldView* view : views)
        view->ShowScene();
    for (cWorldPanel* panel : ToolsIn<cWorldPanel>(Window()->children))
        if (panel->IsOpen())
            SendWindowMessage(panel->Window(), 0, ACT_INTERNAL_REBUILD, nullptr);
    Redraw();
}

// --- Opening

// The old scene goes first: textures that it shares with the new one may have been changed here.
void WorldToolState::LoadScene(const std::string& file)
{
    ReplaceScene(nullptr);
    ReplaceScene(WorldToolLoadScene(State(), config, file));
    // The name is noted even when loading fails; m_edited is null then, and that is what callers
    // test.
    config.sceneFile = file;
    if (!m_edited)
        Tell(BOX_TITLE, FillIn("'%s' can't be opened as a scene.", file), BOX_ICON_ERROR);
}

// Needs a scene: callers make sure that m_edited isn't null.
void WorldToolState::NoteFile()
{
    config.sceneFile = m_edited->file;
    AddRecentFile(State(), config.sceneFile.c_str(), RECENT_SCENES);
    ShowRecentFiles();
    ReopenWith(m_edited->file);
}

void WorldToolState::ShowOpenedScene()
{
    if (m_edited)
        NoteFile();
    else
        ReopenWith("");
    ResetViews();
    RebuildWindows();
}

// Another file is tried as a preview is: one that can't be read costs no work.
void WorldToolState::OpenFile(const std::string& path)
{
    if (!MayDiscardScene())
        return;
    // The file that is open already is loaded afresh by LoadScene, which frees the old scene
    // first. The way of a preview would keep the old one alive beside the new one.
    if (m_edited && IsSameFile(ScenePathOf(m_edited->file).c_str(), path.c_str()))
    {
        LoadScene(path);
        return ShowOpenedScene();
    }
    // This fills m_browsing, which KeepPreview relies on.
    SetSceneAside();
    KeepPreview(path);
}

bool WorldToolState::TakesFile(uint32_t item, const void* data)
{
    const std::string extension = ExtensionOf(DroppedPath(item, data));
    return extension == "vsf" || extension == "3ds";
}

void WorldToolState::OpenDroppedFile(uint32_t item, const void* data)
{
    if (TakesFile(item, data) && MayChangeScene())
        OpenFile(DroppedPath(item, data));
}

void WorldToolState::ReopenScene()
{
    // A copy, since LoadScene destroys m_edited and its string with it. The file is looked for
    // before that, so that a missing one doesn't cost the scene.
    const std::string file = m_edited->file;
    if (!FileExists(ScenePathOf(file).c_str()))
        return Tell(BOX_TITLE, FillIn("There is no file '%s'.", file), BOX_ICON_ERROR);
    LoadScene(file);
    RebuildWindows();
}

void WorldToolState::ResetTool()
{
    ReplaceScene(nullptr);
    config.sceneFile.clear();
    ShowOpenedScene();
}

void WorldToolState::CreateGrid()
{
    // A grid comes from no file, so its name goes to the config alone and nothing is left to
    // reopen.
    ReplaceScene(CreateGridScene(config));
    config.sceneFile = "Grid";
    ReopenWith("");
    if (m_edited)
        crashCurve.BuildOnce(FirstOf<t_object>(Scene()->root.subResources));
    FitViews(false);
    RebuildWindows();
}

// --- Saving

bool WorldToolState::MayDiscardScene()
{
    // Comes before the test of isModified, so that a colour taken over here can still count as a
    // change.
    TakeShownColours(Window());
    if (!m_edited || !m_edited->isModified)
        return true;
    const std::string question = FillIn("The scene '%s' has been changed. Save it?", BareNameOf(m_edited->file));
    const uint32_t    answer = Ask(BOX_TITLE, question, BOX_YES_NO_CANCEL | BOX_ICON_QUESTION);
    // ACT_REQUESTER_ABORT lets the changes go, ACT_REQUESTER_OK needs a save that succeeds. Any
    // other answer, or a failed save, keeps the scene and the session.
    if (answer == ACT_REQUESTER_ABORT || (answer == ACT_REQUESTER_OK && SaveScene(ScenePathOf(m_edited->file))))
        return true;
    RefuseClosingSession();
    return false;
}

// The scene itself is written last: when its maps or its water fail, the scene file is still
// untouched, though what was written before the failure stays.
bool WorldToolState::WriteScene(const std::string& path, const std::optional<T_SCENE_CHANGES>& changes)
{
    {
        const cResourceFolder beside(GetAppResourceFolder(State(), ""));
        if (!SaveNewMaps(Scene()))
            return false;
    }
    // The next race replaces a collision file that it can't read. So does a friend's, who gets this one with the scene: the dates of two
    // computers wouldn't tell that his own is too old. It holds the time, since only files that differ from the last ones are given away.
    if (const std::string collision = JoinPath(FolderOf(path), BareNameOf(path)) + ".cdb"; FileExists(collision.c_str()))
    {
        const std::string now = std::to_string(time(nullptr));
        SaveFile(collision.c_str(), now.data(), now.size());
    }
    if (m_edited->hasNewWaves && !SaveSceneWater(Scene(), FolderOf(path)))
        return false;
    // With a list of changes the content of the scene's own file is updated and written to path;
    // without one the scene is written from memory.
    if (changes)
        return SaveUpdatedScene(path.c_str(), m_edited->fileContent, *changes);

    // The file gets each object's current level, which is the one that a viewport has drawn last.
    for (t_object* object : ChildrenOf(&Scene()->root))
        SetLOD(object, 0);
    return SaveResourceAs(Scene(), path.c_str()) != 0;
}

// The scene's own file has more than the writer of scenes knows. It is kept as long as it has a place for each change.
bool WorldToolState::SaveScene(const std::string& path)
{
    constexpr char replacing[] = "There is a file '%s' already. Replace it?";
    constexpr char losing[] = "'%s' will hold only the materials and the geometry of the top-level objects. Everything else will be "
                              "missing there, whatever it holds now: lights, cameras, the sky, child objects, levels of detail, "
                              "properties and animations. Save it?";
    constexpr uint32_t noFirst = BOX_YES_NO | BOX_ICON_WARNING | BOX_DEFAULT_1;

    TakeShownColours(Window());
    const std::optional<T_SCENE_CHANGES> changes = m_edited->ChangesOfFile();
    const bool isOwn = IsSameFile(ScenePathOf(m_edited->file).c_str(), path.c_str()), isNew = !FileExists(path.c_str());
    // With changes that fit the file, only replacing some other existing file needs a question.
    // Without them even the scene's own file does, and so does a new path if the scene has file
    // content to lose.
    const bool isSafe = changes ? isNew || isOwn : isNew && m_edited->fileContent.empty();
    if (!isSafe && Ask(BOX_TITLE, FillIn(changes ? replacing : losing, NameOf(path)), noFirst) != ACT_REQUESTER_OK)
        return false;

    // Resources are looked for beside the new path while writing. A failure goes back to the
    // folder of the scene's present file, which TakeFile hasn't changed yet.
    UseResourcesBeside(State(), path);
    if (MayWriteFile(path.c_str()) && WriteScene(path, changes))
    {
        m_edited->TakeFile(path);       // "Save" goes there from now on
        Redraw();
        return true;
    }
    UseResourcesBeside(State(), m_edited->file);
    Tell(BOX_TITLE, FillIn("The scene could not be saved as '%s'.", path), BOX_ICON_ERROR);
    return false;
}

void WorldToolState::SaveSceneAs()
{
    const std::string folder = StartFolder(config.scenesFolder, "Scenes"), name = BareNameOf(m_edited->file) + ".vsf";
    std::string       path = AskForFile({.title = "Save scene", .okText = "Save", .cancelText = "Cancel", .folder = folder.c_str(),
                                         .fileName = name.c_str(), .defaultPattern = "*.vsf"});
    if (path.empty())
        return;
    // Done before SaveScene, so that its question about an existing file concerns the name that is
    // really written.
    path = WithExtension(path, "vsf");
    if (SaveScene(path))
        NoteFile();
}

// --- The file selector shows each file that is chosen in it

void WorldToolState::StartBrowsing()
{
    const std::string folder = StartFolder(config.scenesFolder, "Scenes"), name = m_edited ? BareNameOf(m_edited->file) + ".vsf" : "";
    t_List            patterns;
    t_Node            models{.name = "*.3ds"};
    InitList(&patterns, "Patterns", nullptr, 0);
    AddTail(&patterns, &models);
    const T_FILE_REQUESTER_INIT init = {.owner = Window(), .id = ID_OPEN, .filterList = &patterns, .title = "Open scene",
                                        .okText = "Open", .cancelText = "Cancel", .folder = folder.c_str(), .fileName = name.c_str(),
                                        .defaultPattern = "*.vsf"};
    // Only a selector that has opened can report an end to the browsing, so nothing is set aside
    // without one.
    if (NewFileSelector(&init))
        SetSceneAside();
}

void WorldToolState::SetSceneAside()
{
    // The scene stays in m_edited until the first preview; here only the selection, the views and
    // the light flag are remembered, for GiveUpPreview.
    m_browsing = T_BROWSING{.selection = selection.Objects(), .usedSelectedLights = HasFlag(WORLD_SELECTED_LIGHTS)};
    std::ranges::copy(config.views, m_browsing->views);
    selection.Clear();
    Redraw();
}

void WorldToolState::Preview(const std::string& path)
{
    // Also spares a second try at a file that has just failed, as the path is noted before
    // loading.
    if (path == m_browsing->previewed)
        return;
    // Only the first preview keeps the scene that was being edited. With A open, choosing B and
    // then C puts A into kept and destroys B before C is loaded.
    if (m_browsing->previewed.empty())
        m_browsing->kept = ReplaceScene(nullptr);
    else
        ReplaceScene(nullptr);

    m_browsing->previewed = path;
    SetFlag(WORLD_SELECTED_LIGHTS, m_browsing->usedSelectedLights);
    ReplaceScene(WorldToolLoadScene(State(), config, path));
    FitViews(false);
    RebuildWindows();
}

void WorldToolState::GiveUpPreview()
{
    // Needs a browsing under way. It is taken out of m_browsing first, so the tool is no longer
    // browsing while the old state returns.
    T_BROWSING browsing = *std::exchange(m_browsing, std::nullopt);
    // Without a preview the scene never left m_edited, and only its selection has to come back.
    if (!browsing.previewed.empty())
    {
        SetFlag(WORLD_SELECTED_LIGHTS, browsing.usedSelectedLights);
        for (uint32_t number = 0; number < VIEWS; ++number)
            views[number]->GoBackTo(browsing.views[number]);
        ReplaceScene(std::move(browsing.kept));
        if (m_edited)
            UseResourcesBeside(State(), m_edited->file);
        FitViews(false);
    }
    // After ReplaceScene, which clears the selection. The pointers still hold because the scene
    // was kept alive.
    for (t_object* object : browsing.selection)
        selection.Add(object);
    RebuildWindows();
}

void WorldToolState::OnBrowsing(uint32_t message, const std::string& folder, const std::string& name)
{
    const std::string path = name.empty() ? "" : JoinPath(folder, name);
    if (message == ACT_REQUESTER_PREVIEW)
    {
        // A name without a file leaves the picture as it is.
        if (FileExists(path.c_str()))
            Preview(path);
        return;
    }
    if (message != ACT_REQUESTER_OK || path.empty())
        return GiveUpPreview();

    config.scenesFolder = folder;
    KeepPreview(path);
}

void WorldToolState::KeepPreview(const std::string& path)
{
    if (FileExists(path.c_str()))
        Preview(path);
    // False when the file is missing, as previewed then names another one, and when it couldn't be
    // read, as m_edited is null then.
    if (path == m_browsing->previewed && m_edited)
    {
        // Destroys the scene that was kept; from here on there is no way back to it.
        m_browsing.reset();
        return ShowOpenedScene();
    }
    GiveUpPreview();
    Tell(BOX_TITLE, FillIn("'%s' can't be opened as a scene.", path), BOX_ICON_ERROR);
}
