/*
 * Keeps a folder for each user below "Users" in the system path, and switches the session from one
 * user to another. The paths are all built by MakeUserPath, and a new user's folders are filled
 * with copies of the default user's. SetCurrentUser runs the whole course: it checks and stores
 * the name, creates the folders, brings the name to the head of the list, and then rebuilds the
 * start menu, quick launch, desktop and key bindings. Returned paths lie in a buffer per thread
 * that the next call overwrites, so callers copy what they keep.
 */
#include "intuition/session/user.h"

#include <cstdio>
#include <cstring>
#include <string>

#include "exec/exec.h"
#include "intuition/application/application.h"
#include "intuition/application/command.h"
#include "intuition/intuition_base.h"
#include "intuition/session/session_internal.h"
#include "intuition/session/task_bar.h"
#include "intuition/session/task_bar_internal.h"
#include "intuition/window/window.h"

static constexpr const char* USER_FOLDERS[] = {"AppData", "Auth", "Desktop", "QuickLaunch", "Sessions", "StartMenu"};

// --- Paths

bool IsFolderName(const char* name)
{
    // The name becomes one step of a path, so it must not be empty, hold a separator or climb:
    // "a/b" and ".." are refused.
    return *name && !strpbrk(name, "\\/") && strcmp(name, ".") != 0 && strcmp(name, "..") != 0;
}

bool IsUserName(const char* name)
{
    // Strictly less, which leaves room for the closing zero.
    return IsFolderName(name) && strlen(name) < USER_NAME_SIZE;
}

const char* MakeUserPath(const char* user, const char* folder)
{
    thread_local std::string path;
    const std::string        users = MakePath(TextOf(_ResourceBase.systemPath), "Users")->text;
    path                           = MakePath(users.c_str(), user, folder)->text;
    return path.c_str();
}

const char* UserFilePath(const char* user)
{
    thread_local std::string path;
    // Appended as it is, so MakeUserPath has to end the folder with a separator when it gets no
    // sub-folder.
    path = std::string(MakeUserPath(user, nullptr)) + "user.ini";
    return path.c_str();
}

bool UserExists(const char* user)
{
    // The name is checked first, so a bad one never becomes a path.
    return IsUserName(user) && PlainFileExists(UserFilePath(user));
}

const char* GetUserAppDataPath(APPLICATION_STATE* state, const char* user)
{
    const char* path = MakeUserPath(user, FormatText("AppData\\%s", state->name));
    MakeEntireDirectory(path);
    return path;
}

// --- Folders

void CreateUserSubFolder(const char* user, const char* folder)
{
    // Copied into a string, because the next line reuses the buffer of MakeUserPath.
    const std::string source = MakeUserPath(DEFAULT_USER, folder);
    const std::string target = MakeUserPath(user, folder);
    MakeEntireDirectory(target.c_str());
    // For the default user source and target are the same, and nothing is copied onto itself.
    if (DirectoryExists(source.c_str()) && source != target)
        CopyDirectory(source.c_str(), target.c_str(), "*.*");
}

void CreateNewUser(const char* user)
{
    // A folder that exists is left alone, even without a user.ini in it.
    if (UserExists(user) || DirectoryExists(MakeUserPath(user, nullptr)))
        return;
    MakeEntireDirectory(MakeUserPath(user, nullptr));
    XR_CreateFile(UserFilePath(user));
    for (const char* folder : USER_FOLDERS)
        CreateUserSubFolder(user, folder);
}

// --- Logging in

void MoveNameToHead(t_List* names, const char* name)
{
    t_Node* known = FindNode(names->head, name);
    if (!known)
        known = NewNameTail(names, name);
    if (!known)
        return;
    // Taken out and put in at the head, so the list runs from the latest name to the oldest
    // without doubles.
    SubNode(known);
    AddHead(names, known);
}

static void LoadAllKeyBindings()
{
    for (APPLICATION_STATE* state : _ApplicationBase.states)
        LoadAppKeyBindings(state);
}

void SetCurrentUser(const char* user)
{
    if (!IsUserName(user))
    {
        myprintf(1, "SetCurrentUser: \"%s\" can't be a user's name", user);
        return;
    }
    const std::string name = user;          // often the text that is set here
    snprintf(_SessionBase.userName, sizeof(_SessionBase.userName), "%s", name.c_str());
    CreateNewUser(name.c_str());
    if (CompareNoCase(_SessionBase.loggedIn, name.c_str()) != 0)
        ReadUserLists();
    MoveNameToHead(&_SessionBase.users, name.c_str());

    // Noted before the windows below are closed and opened. It may be one of those that close,
    // hence the test at the end.
    t_Window* active = _IntBase.activeWindow;
    RebuildStartMenu();
    CloseQuickLaunch();
    OpenQuickLaunch();
    CloseDesktop();
    OpenDesktop(TextOf(_SessionBase.desktopApplication));
    LoadAllKeyBindings();

    // The user goes on in the window that was there before the new ones.
    if (IsWindowOpen(active))
        SetActiveWindow1(active);
}
