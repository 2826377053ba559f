// The session system: its record, its start and stop, and the resource that a session is.
#include "intuition/session/session.h"

#include <cstdio>
#include <cstring>
#include <memory>
#include <string>

#include "exec/exec.h"
#include "intuition/application/application.h"
#include "intuition/application/usage.h"
#include "intuition/input/keyboard.h"
#include "intuition/intuition_base.h"
#include "intuition/session/screenshot.h"
#include "intuition/session/session_internal.h"
#include "intuition/session/user.h"
#include "intuition/window/window_watcher.h"

T_SESSION_BASE _SessionBase;

constexpr uint32_t SESSION_TAG = 0x5B53435D;

// --- Paths

// The resource system takes everything from a point on for an extension.
bool MakeSessionName(char* out, size_t size, const char* typed)
{
    // Cuts at the first point: "Work.old" becomes "Work", and ".ini" becomes empty. The typed text
    // and the cut name must both pass as folder names. The length test leaves room for the closing
    // zero, and on failure the buffer stays untouched.
    const std::string name(typed, strcspn(typed, "."));
    if (!IsFolderName(typed) || !IsFolderName(name.c_str()) || name.size() >= size)
        return false;
    memcpy(out, name.c_str(), name.size() + 1);
    return true;
}

const char* SessionFolderPath(const char* name)
{
    // One buffer for each thread, so calls on different threads don't overwrite each other's
    // result.
    thread_local std::string path;
    const std::string        sessions = MakeUserPath(_SessionBase.userName, "Sessions");
    path                              = MakePath(sessions.c_str(), name)->text;
    return path.c_str();
}

const char* SessionFilePath(const char* name)
{
    thread_local std::string path;
    // This calls SessionFolderPath, so it also replaces the text that an earlier call of that
    // function returned on this thread.
    path = std::string(SessionFolderPath(name)) + "session.ini";
    return path.c_str();
}

const char* ToolSetupPath(const char* name)
{
    thread_local std::string path;
    // Stripping a path can't make the name longer, so its own length plus the closing zero is
    // enough. The string keeps its full size afterwards, which is why it is read through c_str()
    // below: that stops at the first zero.
    std::string              bare(strlen(name) + 1, 0);
    StripPath(bare.data(), name);
    path = std::string(TextOf(_SessionBase.folder)) + bare.c_str();
    // A name that brings its own extension keeps it.
    if (!ExtensionExists(bare.c_str()))
        path += ".icfg";
    return path.c_str();
}

bool SessionExists(const char* name)
{
    // The name is tested first, so text that can't be a folder name is never made into a path.
    return IsFolderName(name) && PlainFileExists(SessionFilePath(name));
}

t_Script* OpenSessionScript()
{
    return _SessionBase.currentName && !_SessionBase.locked ? OpenScript(SessionFilePath(_SessionBase.currentName)) : nullptr;
}

// --- Texts

void LoadSessionTexts()
{
    struct T_SECTION
    {
        T_MTEXT*    texts;
        const char* name;
    };
    constexpr uint32_t ENTRIES = 16;

    T_SESSION_BASE& base = _SessionBase;
    // KillSessionSystem frees the same seven texts from a list of its own; a section added here
    // must be added there too.
    for (const T_SECTION& section : {T_SECTION{&base.texts, "Common"}, {&base.quitTexts, "Quit"}, {&base.newTexts, "New"},
                                     {&base.passwordTexts, "Password"}, {&base.viewTexts, "Views"},
                                     {&base.errorTexts, "Error"}, {&base.keyboardTexts, "Keyboard"}})
    {
        InitMText(section.texts, ENTRIES);
        InstallMTextByName(section.texts, "SessionSys", section.name);
    }
}

const char* SessionText(const T_MTEXT* texts, uint32_t number)
{
    const char* text = GetFieldInMText(texts, number);
    // Callers get an empty text instead of null, so the result can be used without a test.
    return text ? text : "";
}

// --- The resource

static uintptr_t InitNewSession(T_SESSION* session, const char* name)
{
    T_SESSION_BASE& base = _SessionBase;
    // The folder comes before the file that lies in it. A failure leaves before anything in the
    // session record changes.
    if (!session || !MakeEntireDirectory(SessionFolderPath(name)) || !XR_CreateFile(SessionFilePath(name)))
        return 0;
    SetResourceName(session, name);
    AllocString(&base.folder, SessionFolderPath(name));
    AllocString(&base.desktopApplication, DEFAULT_DESKTOP);
    AllocString(&base.backdrop, "");
    base.displayBackdrop = 0;
    base.openEffect      = {};
    base.closeEffect     = {};
    base.current     = session;
    // Points to the name inside the resource, not to a copy, so it follows SetResourceName and is
    // good only while the session exists.
    base.currentName = session->name;
    return reinterpret_cast<uintptr_t>(session);
}

static uintptr_t SessionCommand(t_Handler*, uint32_t command, T_HANDLER_ARGS* args)
{
    switch (command)
    {
    case HANDLER_CREATE:
        return reinterpret_cast<uintptr_t>(AllocRecord<T_SESSION>());
    case HANDLER_KILL:
        SubResourceList(&_SessionBase.sessions, sizeof(T_SESSION));
        return 0;
    case HANDLER_INIT:
        return InitNewSession(reinterpret_cast<T_SESSION*>(args->object), reinterpret_cast<const char*>(args->extra));
    case RESOURCE_COMMAND_FREE:
        // The result is turned round: FreeSession gives true for success, but the command answers
        // 0 for success and 1 when the session stays.
        return FreeSession(reinterpret_cast<T_SESSION*>(args->value)) ? 0 : 1;
    case RESOURCE_COMMAND_SAVE:
        return SaveSession();
    case RESOURCE_COMMAND_OPEN:
        return reinterpret_cast<uintptr_t>(OpenSession(reinterpret_cast<const char*>(args->value)));
    default:
        return 0;
    }
}

// --- Start and stop

void _InitSessionSystem()
{
    // Created before anything else, so that the figure in the last log line covers the whole
    // start.
    const cUsage    usage;
    T_SESSION_BASE& base = _SessionBase;
    std::destroy_at(&base);
    // The record holds atomics and can't be assigned as a whole, so it is rebuilt in place. This
    // also sets its plain fields to zero, which means no current session, SESSION_NONE and no open
    // requests after a restart.
    std::construct_at(&base);

    const T_RESOURCEH_INIT init{
        .type      = RESOURCE_SESSION,
        .version   = 0,
        .tag       = SESSION_TAG,
        .command   = SessionCommand,
        .name      = "Sessions",
        .folder    = "Sessions\\",
        .extension = ".ini",
    };
    base.handler = NewResourceHandler(&init);
    AddList(&base.recentSessions, "Recent Sessions", DelNameNode, 0);
    InitList(&base.debugSessions, "Debug Sessions", DelNameNode, 0);
    InitList(&base.users, "Users", DelNameNode, 0);
    AddResourceList(&base.sessions, "Sessions", nullptr, RESOURCE_SESSION);
    InitSemaphore(&base.reload, "ReLoadCurrentSession");
    SetExecErrorHook(ExecErrorScreen);
    WindowWatchers[WATCHER_SESSION] = {.closed = ForgetSessionWindow};
    SetKeyboardHook(ScreenShotKeyHook);
    LoadSessionTexts();
    // Set before any session path is made, since SessionFolderPath builds on the user name. A
    // longer name would be cut, but still closed with a zero.
    snprintf(base.userName, sizeof(base.userName), "%s", DEFAULT_USER);
    myprintf(3, "_InitSessionSystem Allocated %s", usage.Memory().text);
}

void KillSessionSystem()
{
    T_SESSION_BASE& base = _SessionBase;
    myprintf(3, "Session: Removing...");
    // The hooks go first, so that no key or error calls into the session system while its lists
    // and texts are being freed.
    SetExecErrorHook(nullptr);
    SetKeyboardHook(nullptr);
    WindowWatchers[WATCHER_SESSION] = {};
    // Has to come before the lists are emptied, while they still hold their entries.
    WriteUserLists();

    // This list was added with AddList and so is taken out with SubList; the two below were only
    // initialised, and are just emptied.
    SubList(&base.recentSessions, 0);
    EmptyList(&base.debugSessions, 0);
    EmptyList(&base.users, 0);
    for (STRING* text : {&base.folder, &base.password, &base.backdrop, &base.desktopApplication})
        FreeString(text);
    for (T_MTEXT* texts : {&base.texts, &base.quitTexts, &base.newTexts, &base.passwordTexts, &base.viewTexts,
                           &base.errorTexts, &base.keyboardTexts})
        FreeMText(texts);
    FreeSemaphore(&base.reload);
}
