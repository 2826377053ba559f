// The main window and its menu. Commands work on the project whose window is in front.
#include "plugins/tessary/tessary.h"

#include <algorithm>

#include "exec/file/file.h"
#include "intuition/intuition.h"
#include "tools/frame/file_menu.h"

namespace
{
// The values from ITEM_CLOSE to ITEM_SINGLE_LANGUAGE, 3 to 6, must stay together: OnItem tests
// them as one range, and those are the commands that need a project window.
enum T_ITEM : uint32_t
{
    ITEM_NEW = 1, ITEM_OPEN, ITEM_CLOSE, ITEM_ADD, ITEM_BUILD, ITEM_SINGLE_LANGUAGE,
    ITEM_ABOUT = 22,
};

const T_MENU_ROW MENUS[] = {
    {0, "Project", 61440, 'P'},
    {1, "New...", ITEM_NEW, 'N'}, {1, "Open Project", ITEM_OPEN, 'P'}, {1, "Close Project", ITEM_CLOSE, 'O'}, {1},
    {1, "Add files to project", ITEM_ADD, 'R'}, {1},
    {1, "Build project", ITEM_BUILD, 'b'}, {1, "Make single language", ITEM_SINGLE_LANGUAGE, 'l'},
    {0, "Help", 61442, 'H'},
    {1, "About", ITEM_ABOUT, 'A'},
};

class cTessary : public cTool
{
public:
    // Nothing is built when the tool can't open. The folder is read before RestoreWindows runs, so
    // restored windows find the settings in place.
    t_Window* Open(const T_CREATE_APPLICATION* create)
    {
        if (!OpenTool(create, "Tessary manager", IDCMP_MENU_OPEN))
            return nullptr;
        BuildMenus(Window(), MENUS);
        // Reads what WriteSettings wrote, in the same order: four bytes that carry nothing, then
        // the folder in its fixed field. The rest of the record isn't needed.
        cByteReader settings = OpenSetup("AppGrabText");
        settings.Skip(4);
        m_folder = ReadTextField(settings, FOLDER_SIZE);
        RestoreWindows();
        return Window();
    }

private:
    static constexpr uint32_t FOLDER_SIZE = 256, RECORD_SIZE = 268;

    // The fields must add up to RECORD_SIZE: 4 + 256 + 4 + 4 = 268 bytes. A change of order or
    // width here has to be made in Open too.
    void WriteSettings(cRecordWriter& record) override
    {
        record.Zeros(4);
        record.Field(m_folder, FOLDER_SIZE);
        record.Write(RECORD_SIZE);
        record.Zeros(4);
    }

    // The first project window among the children counts as the current one. Null when no project
    // is open, which CanDo turns into a refusal.
    cProjectWindow* Current() const
    {
        const std::vector<cProjectWindow*> windows = ToolsIn<cProjectWindow>(Window()->children);
        return windows.empty() ? nullptr : windows.front();
    }

    // An empty error means success and shows nothing, so callers can pass on a result without
    // testing it.
    void Report(const char* title, const T_GRABTEXT_ERROR& error)
    {
        if (!error.empty())
            Tell(title, error, BOX_ICON_ERROR);
    }

    void OpenProject()
    {
        // The remembered folder may be empty at the first start, or deleted since. In both cases
        // the dialog begins at the root path.
        const std::string folder = DirectoryExists(m_folder.c_str()) && !m_folder.empty() ? m_folder : TextOf(_ResourceBase.rootPath);
        const std::string path   = AskForFile({.title = "Open project", .okText = "Open", .cancelText = "Cancel", .folder = folder.c_str(),
                                               .defaultPattern = "*.ini"});
        if (path.empty())
            return;
        // Stored before the project is read, so the next dialog starts here even if this project
        // can't be opened.
        m_folder = FolderOf(path);
        T_GRABTEXT_PROJECT     project;
        const T_GRABTEXT_ERROR error = GrabTextReadProject(m_folder, NameOf(path), &project);
        if (error.empty())
            cProjectWindow::Open(this, std::move(project));
        Report("Project open error", error);
    }

    void AddFile(cProjectWindow* window)
    {
        T_GRABTEXT_PROJECT& project = window->project;
        const std::string   path    =
            AskForFile({.title = "Add source files", .okText = "Add", .cancelText = "Cancel", .folder = project.folder.c_str(),
                        .defaultPattern = "*.cpp"});
        // The project belongs to the window, so its sources are looked at only once the window is
        // known to be open still after the dialog. A name that is already listed is passed over
        // without a message.
        if (path.empty() || !window->IsOpen() || std::ranges::count(project.sources, NameOf(path)) > 0)
            return;
        // Sources are kept by name alone, so they must lie in the project's own folder. Both sides
        // go through FullPath, so that two spellings of one folder compare equal.
        if (FullPath(FolderOf(path)) != FullPath(project.folder) || !PlainFileExists(path.c_str()))
            return Report("Project error", "The sources of this project lie in " + project.folder + ".");
        GrabTextAddSource(&project, NameOf(path));
        window->SetChanged(true);
    }

    // The changed mark goes only when the script was written. After an error it stays, and the
    // project still counts as changed.
    void Build(cProjectWindow* window)
    {
        const T_GRABTEXT_ERROR error = GrabTextWriteScript(&window->project);
        if (error.empty())
            window->SetChanged(false);
        Report("Project build error", error);
    }

    // Without a window nothing can be done. Files can be added only until the project is built,
    // and a single language made only afterwards; closing and building need just the window.
    bool CanDo(uint32_t item) const
    {
        const cProjectWindow* window = Current();
        return window && (item != ITEM_ADD || !window->project.built) && (item != ITEM_SINGLE_LANGUAGE || window->project.built);
    }

    // Brings the menu's rows up to date at each message. Open asks for IDCMP_MENU_OPEN, so this
    // happens as a menu opens.
    uint32_t OnMessage(uint32_t, uint32_t, void*) override
    {
        for (const uint32_t item : {ITEM_CLOSE, ITEM_ADD, ITEM_BUILD, ITEM_SINGLE_LANGUAGE})
            EnableMenuItem(Window(), item, CanDo(item));
        return 0;
    }

    uint32_t OnItem(uint32_t item, uint32_t, void*) override
    {
        // Tested again here, since the state may have changed after the rows were last enabled.
        // The cases below rely on it: they use the window without a null check.
        if (item >= ITEM_CLOSE && item <= ITEM_SINGLE_LANGUAGE && !CanDo(item))
            return 0;
        cProjectWindow* window = Current();
        switch (item)
        {
        case ITEM_NEW:             GrabTextNewProject(this, MakePathFromRoot("projects")->text); break;
        case ITEM_OPEN:            OpenProject(); break;
        case ITEM_CLOSE:           window->AskToClose(); break;
        case ITEM_ADD:             AddFile(window); break;
        case ITEM_BUILD:           Build(window); break;
        case ITEM_SINGLE_LANGUAGE: Report("Project error", GrabTextMakeSingleLanguage(&window->project)); break;
        case ITEM_ABOUT:           TellAbout(this, "About Tessary", "Tessary lifts the texts out of sources for translation."); break;
        }
        // This is the window that was in front before the command. It may be missing, or closed by
        // the command, and then there is no tree to fill.
        if (window && window->IsOpen())
            window->FillTree();
        return 1;
    }

    std::string m_folder;       // of the project that was opened last
};
}

extern "C" t_Window* Dll_OpenGrabTextWindow(T_CREATE_APPLICATION* create)
{
    // A running Tessary is brought forward instead of a second one being made, and the caller then
    // gets null.
    return ActivateRunning<cTessary>() ? nullptr : (new cTessary)->Open(create);
}
