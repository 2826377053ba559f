// The session system on an installation of the test's own, with an application that records what happens to it.
#pragma once

#include "support/interface.h"
#include "intuition/session/session_internal.h"
#include "intuition/session/task_bar_internal.h"
#include "support/own_installation.h"

// One run of the program, from its start to its end.
class cDesk : public cInterface
{
public:
    // The steps build on one another: both systems are set up first, then the applications are
    // registered, then a desktop is opened, and the login comes last because it may open a session
    // that starts applications by name. Two passes of the main loop at the end let the new windows
    // settle before a test looks at them.
    explicit cDesk(const cOwnInstallation& installation, DisplayBackend backend = DisplayBackend::Null, const char* session = "",
                   const char* user = nullptr)
        : cInterface(installation.Path().c_str(), backend)
    {
        MainLoop.starting = 0;
        _InitSessionSystem();
        _InitApplicationSystem();
        RegisterApplication("Notes", OpenNotes, "AppConsoleIcons");
        // Finder has no function that opens it, so starting it fails. A test uses this for an
        // application that can't be opened.
        RegisterApplication("Finder", nullptr, "AppFinderIcons");
        _SessionBase.mainApplication = "Notes";
        _SessionBase.mainSession     = "Zell";
        OpenDesktop(nullptr);
        if (user)
        {
            // The name and the flag have to be there before the login window opens, since the
            // login goes by them. A name too long for the buffer is cut.
            snprintf(_SessionBase.userName, sizeof(_SessionBase.userName), "%s", user);
            _SessionBase.userGiven = 1;
        }
        OpenLoginWindow(session);
        if (!_SessionBase.current)
            SetCurrentUser(_SessionBase.userName);
        Pass(2);
    }

    // Ending the scope of a desk is the end of the program's run. The session is closed first,
    // while the applications and handlers it needs still exist; the systems go afterwards, and the
    // base class last. Tests therefore read the files after the inner block.
    ~cDesk()
    {
        CloseSession(true);
        EmptyList(_IntBase.displayHandlers, 0);
        EmptyList(&_IntBase.controlHandlers, 0);
        KillApplicationSystem();
        KillSessionSystem();
    }

    // --- The application: a window with two commands, recent files and a tool setup
    inline static bool s_refuses;           // asks the user, who says no

    static t_Window* OpenNotes(T_CREATE_APPLICATION* create)
    {
        SetAppCommandGroup(create->state, "Files");
        // 'S' - 'A' is 18, so the key lies 18 places behind Ctrl+A. Print starts with key 0, and a
        // test gives it one later.
        RegisterAppCommand(create->state, "Save", "Save the notes", 101, KEY_CTRL_A + 'S' - 'A', 0);
        RegisterAppCommand(create->state, "Print", "Print the notes", 102, 0, 0);
        AddRecentFileType(create->state, 1, 4);
        t_Window* window = NewWindow("Notes", {.rect = {create->x, create->y, create->w, create->h},
                                               .flags = WF_TITLE | WF_BORDER | WF_MOVE | WF_CLOSE | WF_MAXIMISE | WF_MINIMISE | WF_TASKBAR,
                                               .iconBank = create->iconBank, .message = NotesMessage});
        // StateOf() reads the state back from here, so nothing else may be stored in userData.
        window->userData = create->state;
        if (create->file)
        {
            SetWindowSubTitle(window, create->file);
            AddRecentFile(create->state, create->file, 1);
        }
        return window;
    }

    // Answers only the request to terminate, and returns 1 for it whether it closes or refuses. A
    // refusal is told through the state of the session, not through the return value.
    static uint32_t NotesMessage(t_Window* window, uint32_t, uint32_t message, void*)
    {
        if (message != ACT_TERMINATE)
            return 0;
        if (s_refuses)
            _SessionBase.state = SESSION_REFUSED;
        else
            CloseSessionApplication(window);
        return 1;
    }

    static t_Window* StartNotes(int16_t x, int16_t y, const char* file = nullptr)
    {
        T_CREATE_APPLICATION create{.file = file, .x = x, .y = y, .w = 300, .h = 200};
        return RunApplication("Notes", &create);
    }

    static APPLICATION_STATE* StateOf(const t_Window* window) { return static_cast<APPLICATION_STATE*>(window->userData); }

    static t_Window* Find(const char* name) { return FindWindowInList(&CurrentScreen()->windowHandler->windows, name); }
};
