// Sessions: named working sets of a user. Opening the resource opens the session with its colours, preferences,
// desktop and applications; saving it writes "session.ini"; giving it back closes every window. One is open at a time.
#pragma once

#include <atomic>
#include <cstdint>

#include "exec/language.h"
#include "exec/list.h"
#include "exec/resource.h"
#include "exec/task.h"
#include "exec/text.h"

struct t_Window;

struct T_SESSION : T_RESOURCE
{
};

enum T_SESSION_STATE : uint32_t
{
    SESSION_NONE    = 0,
    SESSION_OPENING = 1,
    SESSION_OPEN    = 2,
    SESSION_CLOSING = 3,
    SESSION_SAVED   = 4,
    SESSION_REFUSED = 5,                // set by a window that refuses to close
};

enum T_SESSION_OPTIONS : uint32_t
{
    SESSION_NO_PROGRESS  = 0x1,         // no progress bar while applications are restored
    SESSION_REDRAW_CLOSE = 0x2,         // redraw after each window that a closing session closes
};

// A change of the screen mode, handed from the tool that asks to the control and the display task.
enum T_SCREEN_REQUEST : uint32_t
{
    SCREEN_REQUEST_NONE = 0,
    SCREEN_REQUEST_NEW  = 1,
};

struct T_SESSION_EFFECT
{
    uint32_t enabled;
    uint32_t colour;                    // 24 bits
};

struct T_SESSION_BASE
{
    T_RESOURCE_HANDLER*   handler;      // "Sessions"
    t_List                sessions;     // the open session
    T_SESSION*            current;
    const char*           currentName;  // null while none is open
    STRING                folder;       // of the current session, ends in "\"
    std::atomic<uint32_t> state;        // T_SESSION_STATE
    uint32_t              openCounter;

    t_List                recentSessions;       // most recent first
    t_List                debugSessions;
    t_List                users;                // most recent first
    t_List                startMenuFolders;
    char                  sessionName[128];     // edited by the login window
    char                  userName[64];         // the current user
    char                  newSessionName[128];
    STRING                lastClosed;

    uint32_t              autoLaunch;
    uint32_t              displayBackdrop;
    STRING                backdrop;
    T_SESSION_EFFECT      openEffect;
    T_SESSION_EFFECT      closeEffect;
    STRING                desktopApplication;
    t_Window*             desktop;
    uint32_t              locked;
    uint32_t              debugFlags;
    std::atomic<uint32_t> options;              // T_SESSION_OPTIONS
    std::atomic<uint32_t> reloadRequest;        // set by tools: the display task reloads the session
    std::atomic<uint32_t> screenRequest;        // T_SCREEN_REQUEST
    t_Semaphore           reload;               // "ReLoadCurrentSession"

    T_MTEXT               texts;                // "SessionSys", one section each
    T_MTEXT               quitTexts;
    T_MTEXT               newTexts;
    T_MTEXT               passwordTexts;
    T_MTEXT               viewTexts;
    T_MTEXT               debugTexts;
    T_MTEXT               errorTexts;
};
extern T_SESSION_BASE _SessionBase;

void _InitSessionSystem();
void KillSessionSystem();

T_SESSION* OpenSession(const char* name);
void       ReloadCurrentSession();
bool       SessionExists(const char* name);
void       ReadColourScheme(const char* session);       // into the preferences
void       OpenDesktop(const char* application);
void       CloseDesktop();
bool       CloseAllSessionWindows();                    // false when a window refused

// --- Paths, good until the next call of the same function
const char* SessionFolderPath(const char* name);
const char* SessionFilePath(const char* name);
const char* ToolSetupPath(const char* name);

t_Window* OpenLoginWindow(const char* session);           // null when the session opened at once
t_Window* OpenNewSessionWindow(t_Window* parent, bool saveAllowed);
