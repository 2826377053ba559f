// The Finder: a window on one folder. The same code is the desktop, the quick-launch bar of the task bar and the list of
// every file selector.
//
// finder_window.cpp opens, lays out and draws it, finder_input.cpp has mouse and keys, finder_actions.cpp what happens to
// objects, finder_menus.cpp the commands and the settings. What it shows is a cIconView.
#pragma once

#include <chrono>

#include "host/files/transfer.h"
#include "tools/finder/finder_texts.h"
#include "tools/finder/icon_view.h"
#include "tools/frame/frame.h"

struct T_DIVIDER_HANDLER;
struct T_FILE_VIEW;

enum T_FINDER_MODE : uint32_t       // T_CREATE_APPLICATION::mode
{
    FINDER_FOLDER, FINDER_DESKTOP, FINDER_QUICK_LAUNCH, FINDER_IN_SELECTOR,
};

enum T_FINDER_ITEM : uint32_t
{
    ITEM_OBJECTS = 2,
    ITEM_BY_NAME = 176, ITEM_TYPE_COLUMN, ITEM_TOTAL_COLUMN, ITEM_FREE_COLUMN, ITEM_BY_SIZE, ITEM_REST_COLUMN,
    ITEM_CLOSE_FINDER = 256, ITEM_RESET_DATES, ITEM_DELETE_ODD,
    ITEM_SORT = 272,
    ITEM_STATUS_BAR = 770, ITEM_FIRST_VIEW, ITEM_AUTO_ARRANGE = 775, ITEM_TOOL_BAR, ITEM_SETTINGS,
    ITEM_SELECT_ALL = 1025, ITEM_INVERT,
    ITEM_PARENT = 1280, ITEM_PATH,
    ITEM_CONTEXT_SETTINGS = 1536,
    ITEM_ABOUT_FINDER = 2816,
    ITEM_TO_DATABASE = 61440, ITEM_MAKE_UPDATE,
};

// Of all Finders, from the first one's opening to the last one's closing.
class cFinderShared
{
public:
    static std::shared_ptr<cFinderShared> Get(const char* application);

    explicit cFinderShared(const char* application);
    ~cFinderShared();

    const std::string application;      // as which further Finders are started
    const cTexts      texts{"Finder"};
    cFinderSettings   settings;

private:
    T_TOOL_SETUP* m_setup;
};

class cFinder : public cTool
{
public:
    static t_Window*             Open(const T_CREATE_APPLICATION* create);
    static std::vector<cFinder*> All();
    static uintptr_t             ServeSelector(T_FILE_VIEW* view, uint32_t command);

    const std::string& Path() const { return m_path; }
    const cIconView&   View();                              // up to date
    T_RPOS             ViewArea() const;                    // on the screen, without scroll bars

    // --- For the settings window
    cFinderShared& Shared() const { return *m_shared; }
    void           TakeLookAsDefault();
    void           ResetAllFolders();
    void           RemoveAllShortcuts();

private:
    // --- finder_window.cpp
    static cFinder*  Showing(const std::string& place);
    static uintptr_t PartCommand(t_Handler* part, uint32_t command, T_HANDLER_ARGS* args);
    static void      TakeRoomForBars(t_Window* window, t_Handler* part, T_RPOS* rect);
    bool             OpenWindowOf(const T_CREATE_APPLICATION* create);
    void             ChooseFolderRecord(const T_CREATE_APPLICATION* create);
    void             AddParts();
    void             GoTo(const std::string& place);
    void             FinderLayout();
    void             SetColumns();
    void             FinderClearView();
    void             Arrange();
    void             BringUpToDate();
    T_FINDER_FOLDER* HandOnRecord() const;
    void             RememberWindow();
    T_VIEW_STYLE     Style() const;
    void             Draw() override;
    void             DrawBars() const;
    void             DrawScrollBars();
    uint32_t         OnMessage(uint32_t item, uint32_t message, void* data) override;
    void             OnClosed() override;

    // --- finder_input.cpp
    static uint32_t  Input(t_Window* window, t_gadget* gadget, T_MOUSE_MSG* message);
    T_FINDER_OBJECT* ObjectAtPointer(bool markedToo);
    uint32_t         Mouse(T_MOUSE_MSG* message);
    void             PressObject(T_FINDER_OBJECT* object, const T_MOUSE_MSG& message);
    void             PressBackground(const T_MOUSE_MSG& message);
    void             Hold();
    void             MoveBand();
    void             MoveDrag();
    void             Release(const T_MOUSE_MSG& message);
    void             EndGesture();
    void             DrawDrag() const;
    T_VIEW_RECT      Band() const;
    void             PlaceMarked(const cFinder& source, int32_t dx, int32_t dy);
    uint32_t         Hover(const T_MOUSE_MSG& position);
    uint32_t         Key(uint16_t key, uint16_t qualifiers);
    void             TypeAhead(char letter);
    void             Select(size_t index, uint16_t qualifiers);
    void             FinderPreview();

    // --- finder_actions.cpp
    std::vector<T_FINDER_OBJECT> Marked() const;
    std::string                  PathOf(const T_FINDER_OBJECT& object) const;
    T_DROP_ACTION                QueryDrop(const T_FINDER_OBJECT& dragged, bool isOwn);
    void                         DropOn(t_Window* window, T_DROP_ACTION action);
    void                         Transfer(const std::vector<std::string>& paths, const std::string& folder, bool move);
    void                         MakeShortcuts(const std::string& folder);
    void                         OpenMarked();
    void                         OpenTarget(uint16_t kind, const std::string& path, int32_t offset);
    void                         OpenFolder(const std::string& place, int32_t offset);
    void                         OpenParent();
    void                         DeleteMarked();
    bool                         Confirm(const std::string& title, const std::string& question);
    void                         Report(const T_FAILED_PATHS& failed);      // and shows every folder anew
    uint32_t                     BoxPlace() const;

    // --- finder_menus.cpp
    void     FinderMenu();
    void     UpdateMenuMarks();
    void     OpenContextMenuAt(int16_t x, int16_t y);
    bool     IsOrdinaryFolder() const;
    void     SortBy(uint16_t mode);
    void     ToggleDisplay(uint16_t flag);
    void     OpenSettings();
    void     CloseSettings();
    uint32_t OnItem(uint32_t item, uint32_t action, void* data) override;

    enum class Gesture { None, Pressed, Dragging, Banding };

    std::shared_ptr<cFinderShared> m_shared;
    T_FINDER_MODE                  m_mode = FINDER_FOLDER;
    std::string                    m_path;                  // full, or one of the two places that are no folders
    std::string                    m_pattern = "*.*";
    T_FINDER_FOLDER*               m_folder = nullptr;      // of the folder that it was opened on, until another window opens there
    T_FINDER_FOLDER                m_ownFolder{};           // that, where the look isn't the user's choice
    T_FILE_VIEW*                   m_selector = nullptr;

    cIconView m_view;
    bool      m_mustScan = true;        // both wait until it is drawn or asked: behind a race it costs nothing
    bool      m_mustArrange = true;
    bool      m_readable = true;
    bool      m_scrollsAcross = false, m_scrollsDown = false;
    T_RPOS    m_arrangedIn{};

    t_gadget*          m_objects = nullptr;
    t_gadget           m_across{}, m_down{};
    T_DIVIDER_HANDLER* m_divider = nullptr;
    T_RPOS             m_toolBar{}, m_statusBar{};
    char               m_pathField[4096] = {};
    t_Menu             m_contextMenu{};

    Gesture          m_gesture = Gesture::None;
    int32_t          m_pressX = 0, m_pressY = 0;    // in the view
    uint32_t         m_bandPhase = 0;
    T_DROP_ACTION    m_dropAction = DROP_NOTHING;   // of the drag that began here
    T_FINDER_OBJECT* m_dropTarget = nullptr;        // of a drag over this window; null: the folder itself

    std::string                           m_typed;
    std::chrono::steady_clock::time_point m_typedAt;
};
