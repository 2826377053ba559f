// The scene tool: a scene in four viewports, and small windows that edit its objects, materials, light and sky.
//
// Whatever points into the scene lets go in ReplaceScene, the one place where the scene changes. After any change that
// the viewports must show, call Redraw.
#pragma once

#include <functional>
#include <map>
#include <optional>
#include <utility>

#include "plugins/dovrik/config.h"
#include "plugins/dovrik/items.h"
#include "plugins/dovrik/scene/crash_test.h"
#include "plugins/dovrik/scene/edited_scene.h"
#include "plugins/dovrik/scene/selection.h"
#include "tools/frame/tool.h"

class cWorldView;

class WorldToolState : public cTool
{
public:
    t_Window* Open(const T_CREATE_APPLICATION* create);

    cEditedScene* Edited() const { return m_edited.get(); }     // null without a scene, as the next one
    t_scene*      Scene() const { return m_edited ? m_edited->scene : nullptr; }
    cWorldView&   CurrentView() const { return *views[config.currentView]; }
    bool          HasFlag(T_WORLD_FLAGS flag) const { return config.flags & flag; }
    void          SetFlag(T_WORLD_FLAGS flag, bool set) { SetFlagsFromCondition(&config.flags, set, flag); }

    void Redraw();
    void SceneChanged();        // in what its file can hold
    void MoveObjects(const std::function<void()>& move);        // the selected ones
    void SceneUnchanged();      // it is as its file has it
    void SelectionChanged();
    void OpenFile(const std::string& path);
    void OpenDroppedFile(uint32_t item, const void* data);
    static bool TakesFile(uint32_t item, const void* data);     // one that is dragged over a window
    void KeepPlace(t_Window* window, uint16_t number);          // of any window; null does nothing
    void ShowStatus(uint32_t line, const std::string& text);    // 0 the statistics, 1 to 3 the coordinates

    T_RPOS ViewArea() const;    // between the tool bars, on the screen

    WorldToolConfig config;
    cWorldView*     views[VIEWS] = {};
    cSelection      selection;
    t_object*       currentObject = nullptr;        // that the context menu and "Properties" mean
    T_CRASH_TEST    crashTest;
    cCrashCurve     crashCurve;
    float           longitude = 0, latitude = 0;    // of the scene on the globe, radians

private:
    uint32_t OnMessage(uint32_t item, uint32_t message, void* data) override;
    uint32_t OnItem(uint32_t item, uint32_t action, void* data) override;
    bool     MayClose() override { return MayDiscardScene() && cTool::MayClose(); }
    void     OnTerminate() override;
    void     OnClosed() override;
    void     Draw() override;
    void     WriteSettings(cRecordWriter& settings) override;
    void     OpenSubWindow(uint16_t number) override;
    void     OnFontsChanged() override;

    // --- tool_bar.cpp
    void AddCommands();
    void AddToolBar();
    void ArrangeToolBar();
    void ArrangeTopLines();
    std::map<int32_t, t_gadget*> TopControls() const;       // by their places in one line
    void ShowToolBarState();
    void ShowRecentFiles();

    // --- commands.cpp
    bool RunFileCommand(uint32_t item, const void* data);
    bool RunViewCommand(uint32_t item);
    bool RunSelectCommand(uint32_t item);
    bool OpenWindowOf(uint32_t item);
    void FitViews(bool toSelection);
    void ResetViews();
    void ArrangeViews();
    void ShowViews();

    // --- scene_files.cpp
    std::unique_ptr<cEditedScene> ReplaceScene(std::unique_ptr<cEditedScene> edited);      // returns the one before
    void                          RebuildWindows();
    bool                          MayChangeScene() const { return !m_browsing && !IsAsking(); }
    bool                          MayDiscardScene();        // asks when it is modified
    void                          LoadScene(const std::string& file);
    void                          NoteFile();             // of the scene: a recent one, and the next session's
    void                          ShowOpenedScene();
    void                          ResetTool();
    void                          ReopenScene();
    void                          CreateGrid();
    bool                          SaveScene(const std::string& path);       // asks before anything is lost
    bool                          WriteScene(const std::string& path, const std::optional<T_SCENE_CHANGES>& changes);
    void                          SaveSceneAs();
    void                          StartBrowsing();
    void                          SetSceneAside();
    void                          OnBrowsing(uint32_t message, const std::string& folder, const std::string& name);
    void                          Preview(const std::string& path);
    void                          KeepPreview(const std::string& path);
    void                          GiveUpPreview();

    // While other files are tried: mostly, while the file selector is open.
    struct T_BROWSING
    {
        std::vector<t_object*>        selection;
        T_VIEW_CONFIG                 views[VIEWS] = {};
        bool                          usedSelectedLights;
        std::string                   previewed = {};       // empty until the first file is shown
        std::unique_ptr<cEditedScene> kept = {};            // the scene from before, from then on
    };

    static constexpr uint32_t ID_OPEN = 0;      // of the file selector
    static constexpr uint8_t  RECENT_SCENES = 1;

    int32_t                       m_topLines = 1;       // of the tool bar
    std::unique_ptr<cEditedScene> m_edited;
    std::optional<T_BROWSING>     m_browsing;
};
