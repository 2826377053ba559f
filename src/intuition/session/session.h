// Sessions: named working sets of a user. Opening the resource opens the session with its colours, preferences,
// desktop and applications; saving it writes "session.ini"; giving it back closes every window. One is open at a time.
//
// Code that acts for the user calls SwitchSession, which asks what must be asked and leaves the old session as it was saved; CloseSession
// ends one. Giving back the resource itself can be refused too: its windows may stay.
#pragma once

#include <atomic>
#include <cstdint>

#include "exec/Platform/task.h"
#include "exec/core/list.h"
#include "exec/core/text.h"
#include "exec/language/language.h"
#include "exec/resource/resource.h"

struct t_Script;
struct t_Window;
struct T_TOOL_SETUP;

struct T_SESSION : T_RESOURCE
{
};

enum T_SESSION_STATE : uint32_t
{
    SESSION_NONE    = 0,
    SESSION_OPENING = 1,
    SESSION_OPEN    = 2,
    SESSION_CLOSING = 3,
    SESSION_SAVED   = 4,                // and still open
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
    SCREEN_REQUEST_NONE  = 0,
    SCREEN_REQUEST_NEW   = 1,           // set by the tool
    SCREEN_REQUEST_TOLD  = 2,           // the display task is to stand still
    SCREEN_REQUEST_READY = 3,           // it does
};

struct T_SESSION_EFFECT
{
    uint32_t enabled;
    uint32_t colour;                    // 24 bits
};

// Free memory when sessions were opened.
struct T_SESSION_MEMORY
{
    uint64_t first, latest;
    int64_t  lostLately;                // between the last two openings
};

constexpr size_t USER_NAME_SIZE    = 64;
constexpr size_t SESSION_NAME_SIZE = 128;

struct T_SESSION_BASE
{
    T_RESOURCE_HANDLER*   handler;      // "Sessions"
    t_List                sessions;     // the open session
    T_SESSION*            current;
    const char*           currentName;  // null while none is open
    STRING                folder;       // of the current session, ends in "\"
    std::atomic<uint32_t> state;        // T_SESSION_STATE
    uint32_t              openCounter;
    T_SESSION_MEMORY      memory;

    // Of the user who is logged in.
    t_List                recentSessions;                   // most recent first
    t_List                debugSessions;
    uint32_t              autoLaunch;
    uint32_t              debugFlags;
    uint32_t              locked;
    char                  loggedIn[USER_NAME_SIZE];

    t_List                users;                            // most recent first
    char                  sessionName[SESSION_NAME_SIZE];   // edited by the login window
    char                  userName[USER_NAME_SIZE];         // the current user; edited by the login window
    uint32_t              userGiven;                        // by the start options: no recent user takes its place
    uint32_t              lockAll;                          // by the launcher: whatever the users' files say
    char                  newSessionName[SESSION_NAME_SIZE];

    STRING                password;             // as HashPassword made it; empty: none
    uint32_t              displayBackdrop;
    STRING                backdrop;             // picture behind the desktop
    T_SESSION_EFFECT      openEffect;
    T_SESSION_EFFECT      closeEffect;
    STRING                desktopApplication;
    const char*           mainApplication;      // runs where a damaged file no longer tells which ones did; may be null
    const char*           mainSession;          // no start opens this one without it; may be null
    t_Window*             desktop;
    T_TOOL_SETUP*         taskBarSetup;
    std::atomic<uint32_t> options;              // T_SESSION_OPTIONS
    std::atomic<uint32_t> reloadRequest;        // set by tools: the display task reloads the session
    std::atomic<uint32_t> screenRequest;        // T_SCREEN_REQUEST
    t_Semaphore           reload;               // "ReLoadCurrentSession"

    T_MTEXT               texts;                // "SessionSys", one section each
    T_MTEXT               quitTexts;
    T_MTEXT               newTexts;
    T_MTEXT               passwordTexts;
    T_MTEXT               viewTexts;
    T_MTEXT               errorTexts;
    T_MTEXT               keyboardTexts;
};
extern T_SESSION_BASE _SessionBase;

void _InitSessionSystem();
void KillSessionSystem();

T_SESSION* OpenSession(const char* name);               // the resource's own open: everybody else uses SwitchSession
bool       CloseSession(bool save);                     // false when a window refused: the session stays open
void       ReloadCurrentSession();
bool       SessionExists(const char* name);
bool       MakeSessionName(char* out, size_t size, const char* typed);     // false when that can't be one
void       ReadColourScheme(const char* session);       // into the preferences
void       OpenDesktop(const char* application);
void       CloseDesktop();
void       ForgetSessionWindow(t_Window* window);        // it closes, whoever closes it
bool       IsSessionWindow(const t_Window* window);      // the desktop, or the icons in the task bar: only a new session opens them again
bool       CloseAllSessionWindows();                    // false when a window refused

// --- Paths, good until the next call of the same function
const char* SessionFolderPath(const char* name);
const char* SessionFilePath(const char* name);
const char* ToolSetupPath(const char* name);
t_Script*   OpenSessionScript();                        // to write into; null while none is open or nothing is saved

// --- Going to another session. Asks the owner whether to create a missing one, and for a password; its message
// function hands the answers on.
void     SwitchSession(t_Window* owner, const char* name, bool save);
uint32_t AnswerSessionQuestion(t_Window* owner, uint32_t item, uint32_t message);

void ReportMissingApplication(const char* name, uint32_t sessionFlags);     // to the log, and to the user who started it

t_Window* AnyWindow();                                  // to ask on: the active one, else the front one; null without any
t_Window* OpenLoginWindow(const char* session);         // null when the session opened at once
t_Window* OpenNewSessionWindow(t_Window* parent, bool saveAllowed);
