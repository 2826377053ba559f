// The session's side of the task bar: what is chosen in its menus, and the quick-launch window.
#include <string>

#include "exec/exec.h"
#include "intuition/application/application.h"
#include "intuition/dialog/message_box.h"
#include "intuition/dialog/requester.h"
#include "intuition/intuition_base.h"
#include "intuition/menu/menu.h"
#include "intuition/session/session_internal.h"
#include "intuition/session/task_bar_internal.h"
#include "intuition/session/user.h"
#include "intuition/window/clip.h"
#include "intuition/window/release.h"
#include "intuition/window/window_pass.h"

// --- Applications

static void StartApplication(const t_Menu* item)
{
    // The size is adjusted to the gadget font before the start, since the application receives it
    // through this structure.
    T_CREATE_APPLICATION create = InFreeCorner();
    AdjustSizeFromFont(&create.w, &create.h, _IntBase.prefs.gadgetFont);
    // There are three outcomes: a window, which becomes active; no window from a registered
    // application, which is passed over in silence; and an unknown name, which is reported to the
    // user.
    if (t_Window* window = RunApplication(item->name, &create))
        ISetActiveWindow(window);
    else if (!FindRegisteredApplication(item->name))
        ReportMissingApplication(item->name, SESSION_START_USER);
}

void ReportMissingApplication(const char* name, uint32_t sessionFlags)
{
    enum T_COMMON_TEXT : uint32_t { TEXT_NO_APPLICATION = 2 };

    myprintf(1, "Application %s is not available", name);
    // This compares the whole value and does not test a bit. With any other flags the message goes
    // to the log alone.
    if (sessionFlags != SESSION_START_USER)
        return;

    // The format comes from a text catalog, so it is checked against the single "%s" that the name
    // fills.
    const std::string text = FormatText(CheckedFormat(SessionText(&_SessionBase.texts, TEXT_NO_APPLICATION), "%s"), name);
    NewMsgBox(AnyWindow(), name, text.c_str(), BOX_OK | BOX_ICON_INFORMATION | BOX_FREESTANDING, 0);
}

// --- Windows

static void TileWindows(uint32_t mode)
{
    T_RPOS area;
    GetMaximiseArea(&area);
    t_List& windows = CurrentScreen()->windowHandler->windows;
    TileAllWindows(&windows, &area, mode);

    // The menu has made the bar active, but the user goes on in what lies in front.
    for (t_Window* window : LiveNodesOf<t_Window>(windows))
        if (TakesOverFocus(window))
            return ActivateOrItsQuestion(window);
}

static void HideAllWindows()
{
    // ToggleWindowHidden works both ways, so windows already hidden must be skipped or they would
    // come back. Windows without WF_MINIMISE stay as they are.
    for (t_Window* window : LiveNodesOf<t_Window>(CurrentScreen()->windowHandler->windows))
        if ((window->flags & WF_MINIMISE) && !(window->state & WINDOW_HIDDEN))
            ToggleWindowHidden(window);
}

// --- Views

static void AddView(t_Window* window)
{
    // A new view starts with type 0, the first one registered. Without a view there is nothing to
    // set.
    if (T_TASKBAR_VIEW* view = AddTaskBarView(window))
        SetTaskBarView(TaskBarOf(window), view, 0);
}

static void DeleteView(T_TASKBAR* bar)
{
    if (bar->viewUnderMouse)
        DelNode(bar->viewUnderMouse);
    // The node is gone, and a later choice of a view type would otherwise still use this pointer.
    bar->viewUnderMouse = nullptr;
    NoteWindowListChanged();
}

// --- Choices

uint32_t TaskBarChoice(t_Window* window, uint32_t item, uint32_t message, void* data)
{
    // Answers to questions are sorted out first, before the data is taken for a menu item.
    if (message >= ACT_REQUESTER_OK && message <= ACT_REQUESTER_TERMINATE)
        return AnswerSessionQuestion(window, item, message);
    if (message >= ACT_LOOSE_CONTEXT)
        return 0;

    T_TASKBAR*    bar    = TaskBarOf(window);
    // Null when quitting from the keyboard. Only the choices of an application, a session or a
    // view type read it.
    const t_Menu* chosen = static_cast<const t_Menu*>(data);
    switch (item)
    {
    case CHOICE_NEW_SESSION:  OpenNewSessionWindow(window, true); return 1;
    case CHOICE_END_SESSION:  EndSession(); return 1;
    case CHOICE_QUIT:         AskToQuit(window); return 1;
    case CHOICE_APPLICATION:  StartApplication(chosen); return 1;
    case CHOICE_SESSION:
        // Choosing the session that already runs, in whatever case it is written, does nothing but
        // still counts as handled.
        if (CompareNoCase(chosen->name, _SessionBase.currentName) != 0)
            SwitchSession(window, chosen->name, true);
        return 1;
    case CHOICE_CASCADE:      TileWindows(TILE_CASCADE); return 1;
    case CHOICE_TILE_ROWS:    TileWindows(TILE_COLUMNS); return 1;
    case CHOICE_TILE_COLUMNS: TileWindows(TILE_ROWS); return 1;
    case CHOICE_HIDE_ALL:     HideAllWindows(); return 1;
    case CHOICE_ADD_VIEW:     AddView(window); return 1;
    // Flips one bit and leaves the edge alone: 0x10 becomes 0x410, and the next choice makes it
    // 0x10 again.
    case CHOICE_AUTO_HIDE:    bar->flags ^= TASKBAR_AUTO_HIDE; return 1;
    case CHOICE_DELETE_VIEW:  DeleteView(bar); return 1;
    case CHOICE_VIEW_TYPE:
        if (bar->viewUnderMouse)
            SetTaskBarView(bar, bar->viewUnderMouse, chosen->value);
        return 1;
    default:
        return 0;
    }
}

void NewSessionTaskBar(uint16_t placement)
{
    // TaskBarChoice becomes the bar's owner, which is how messages that TaskBarMessage does not
    // handle arrive there.
    t_Window* window = NewTaskBar(CurrentScreen()->windowHandler, TaskBarChoice, placement);
    if (window)
        AddTaskBarViewTypes(window);
}

// --- Quick launch: the finder shows the user's folder of that name in the bar

void OpenQuickLaunch()
{
    constexpr uint32_t QUICK_LAUNCH_MODE = 2;

    T_TASKBAR* bar = CurrentTaskBar();
    // At most one quick-launch window: a second call changes nothing while the first is noted in
    // the bar.
    if (!bar || bar->quickLaunch)
        return;
    std::string path = MakeUserPath(_SessionBase.userName, "QuickLaunch");
    // This edits the characters in place and leaves the string's own length as it was, so the path
    // is used through c_str() from here on. The string must outlive the call of RunApplication, as
    // the structure only points into it.
    StripTrailingSlash(path.data());
    SetActiveWindow1(static_cast<t_Window*>(bar->userData));
    T_CREATE_APPLICATION create{.file = path.c_str(), .w = bar->quickLaunchWidth, .h = bar->barHeight, .mode = QUICK_LAUNCH_MODE,
                                .sessionFlags = SESSION_START_UNSTORED};
    // If the start fails this stays null, and a later call tries again.
    bar->quickLaunch = RunApplication("Finder", &create);
    NoteWindowListChanged();
}

void CloseQuickLaunch()
{
    T_TASKBAR* bar = CurrentTaskBar();
    if (!bar || !bar->quickLaunch)
        return;
    t_Window* window = bar->quickLaunch;
    // Cleared before the message is sent, so that code reached while the window closes finds no
    // quick launch. The window may also have closed by itself, hence the test.
    bar->quickLaunch = nullptr;
    if (IsWindowOpen(window))
        SendWindowMessage(window, 0, ACT_TERMINATE, window);
}
