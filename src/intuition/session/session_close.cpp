// Saving and closing a session.
#include <string>

#include "exec/Platform/main_thread.h"
#include "exec/exec.h"
#include "intuition/application/application.h"
#include "intuition/application/extension.h"
#include "intuition/application/usage.h"
#include "intuition/dialog/message_box.h"
#include "intuition/dialog/requester.h"
#include "intuition/input/mouse.h"
#include "intuition/intuition_base.h"
#include "intuition/menu/menu.h"
#include "intuition/session/fade.h"
#include "intuition/session/session_file.h"
#include "intuition/session/session_internal.h"
#include "intuition/session/task_bar_internal.h"
#include "intuition/window/release.h"
#include "intuition/window/window.h"
#include "picasso/draw/draw.h"

// --- Saving

bool SaveSession()
{
    t_Script* script = OpenSessionScript();
    if (!script)
        return false;
    ExecFileError = FILE_OK;
    WriteDesktop(script);
    WriteSessionPassword(script);
    WriteColours(script);
    WritePreferences(script);
    WriteApplications(script);
    RemoveResource(script);
    const bool saved = ExecFileError == FILE_OK;
    SaveTaskBarSetup();
    if (saved && _SessionBase.state == SESSION_OPEN)
        _SessionBase.state = SESSION_SAVED;
    return saved;
}

// --- Windows

// A window that asks before it closes is blocked by its question.
static void WaitForAnswer(t_Window* window)
{
    while (MainLoop.running && IsWindowOpen(window) && (window->state & WINDOW_BLOCKED))
        RefreshWhileWaiting();
    if (IsWindowOpen(window) && (window->state & WINDOW_CANCELLED))
        _SessionBase.state = SESSION_REFUSED;
}

// False when the window refuses. A stopping engine waits for nobody.
static bool AskToClose(t_Window* window)
{
    SendWindowMessage(window, 0, ACT_TERMINATE, window);
    if (IsWindowOpen(window) && (window->state & WINDOW_BLOCKED))
        WaitForAnswer(window);
    return _SessionBase.state != SESSION_REFUSED || !MainLoop.running;
}

// The task bar stays up to the end: it has often asked for this.
static bool AskAllToClose(T_WINDOW_HANDLER* handler, bool onlyUnsaved)
{
    for (t_Window* window : WindowsIn(handler->windows))
    {
        if (!IsWindowOpen(window) || window == handler->taskBar || (onlyUnsaved && !HasUnsavedWork(window)))
            continue;
        if (!AskToClose(window))
            return false;
        if (IsWindowOpen(window) || !(_SessionBase.options & SESSION_REDRAW_CLOSE))
            continue;
        SendMessageToAllWindowList(&handler->windows, ACT_EXTERNAL_REBUILD);
        RefreshDisplay();
    }
    return true;
}

static bool CloseWindows(T_WINDOW_HANDLER* handler)
{
    // The dialogs that led here would cover the questions to come.
    if (handler->taskBar)
        for (t_Window* child : LiveNodesOf<t_Window>(handler->taskBar->children))
            if (!GetMenuOfWindow(child))
                SendWindowMessage(child, 0, ACT_TERMINATE, nullptr);

    // Windows with a question are asked first: a user who then changes his mind keeps the others, too.
    if (!AskAllToClose(handler, true))
        return false;

    // A window may open others while it closes.
    for (uint32_t rounds = CountListEntries(&handler->windows) + 1; rounds > 0; --rounds)
        if (!AskAllToClose(handler, false))
            return false;
    if (handler->taskBar)
        TerminateWindowList(&handler->taskBar->children);

    // What is left never listens.
    for (t_Window* window : LiveNodesOf<t_Window>(handler->windows))
        if (window != handler->taskBar)
            RemoveWindow(window);
    return true;
}

bool CloseAllSessionWindows()
{
    // Closed windows stay readable, whatever passes the questions run.
    EnterDisplayPass();
    T_WINDOW_HANDLER* handler = CurrentScreen()->windowHandler;
    const bool        closed  = !handler || CloseWindows(handler);
    LeaveDisplayPass();
    return closed;
}

static bool CloseWindowsOfSession()
{
    T_SESSION_BASE& base = _SessionBase;
    base.state           = SESSION_CLOSING;
    myprintf(3, "Closing session %s [%d]", base.currentName, int(base.openCounter));
    if (base.closeEffect.enabled && MainLoop.running)
        FadeOutAndWait();
    CloseQuickLaunch();
    if (CloseAllSessionWindows())
        return true;
    myprintf(3, "Closing session %s [%d] canceled, not all windows could be closed", base.currentName, int(base.openCounter));
    base.state = SESSION_OPEN;

    // The user goes on in the window that refused.
    t_Window* active = _IntBase.activeWindow;
    OpenQuickLaunch();
    if (IsWindowOpen(active))
        SetActiveWindow1(active);
    return false;
}

// --- The end

// A session that was only created has no windows; those of an open one may be closed already.
bool FreeSession(T_SESSION* session)
{
    const cUsage    usage;
    T_SESSION_BASE& base = _SessionBase;
    if (base.state != SESSION_NONE)
    {
        if (base.state != SESSION_CLOSING && !CloseWindowsOfSession())
            return false;
        CloseTaskBar();
        FlushDrawBuffers(nullptr, nullptr, true);
        ForgetInstances();
        EmptySessionApplications();
        ReleaseExtensionIcons();
        myprintf(3, "Closed session %s [%d] in %s", session->name, int(base.openCounter), usage.Time().text);
    }
    base.current     = nullptr;
    base.currentName = nullptr;
    base.desktop     = nullptr;
    base.state       = SESSION_NONE;
    FreeMem(session);
    return true;
}

// A stopping engine asks nobody; the log has the names of the files.
static bool MayCloseUnsaved()
{
    enum T_QUIT_TEXT : uint32_t { TITLE_UNSAVED = 2, TEXT_UNSAVED = 3 };

    if (!MainLoop.running || !AnyWindow())
        return true;
    const T_MTEXT* texts = &_SessionBase.quitTexts;
    t_Window*      box   = NewMsgBox(AnyWindow(), SessionText(texts, TITLE_UNSAVED), SessionText(texts, TEXT_UNSAVED),
                                     BOX_OK_CANCEL | BOX_ICON_WARNING | BOX_MODAL | BOX_WIDE, 0);
    return !box || (WaitUntilClosed(box) && _IntBase.messageBoxResult == ACT_REQUESTER_OK);
}

bool CloseSession(bool save)
{
    T_SESSION_BASE& base = _SessionBase;
    if (!base.current)
        return true;
    if (base.state == SESSION_OPENING || base.state == SESSION_CLOSING)
        return false;
    UnHideMouse();      // a race does without it; the questions to come don't
    if (save && !base.locked && !SaveResource(base.current) && !MayCloseUnsaved())
        return false;

    // First the windows, which may refuse; then there is nothing in the way.
    return CloseWindowsOfSession() && RemoveResource(base.current);
}
