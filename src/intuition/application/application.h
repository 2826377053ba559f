// Applications: everything that opens a window of its own. They are registered at start-up, a session chooses which of
// them can be started, and each running instance has a state.
#pragma once

#include <cstdint>

#include "exec/core/list.h"
#include "exec/core/text.h"
#include "exec/language/language.h"
#include "exec/resource/resource.h"

struct t_App_Command;
struct T_APPLICATION;
struct T_RECENT_FILE_TYPE;
struct T_TEXTURE_BANK;
struct T_TOOL_SETUP;
struct t_Window;

enum T_SESSION_FLAGS : uint32_t
{
    SESSION_START_USER     = 0,
    SESSION_START_UNSTORED = 0x1,       // not written to the session
    SESSION_START_RESTORED = 0x2,       // from the session's file; keeps the stored configuration when a file is given
};

struct APPLICATION_STATE : t_Node       // named like the application
{
    STRING                        resourceFolder;   // of the instance's own resources, below the resource root
    T_APPLICATION*                application;
    t_Window*                     window;           // null while the open function runs
    T_LIST_OF<T_RECENT_FILE_TYPE> recentFiles;      // "Recent Files"
    T_LIST_OF<t_App_Command>      commands;         // "Application Commands"
    uint32_t                      instance;         // 1 to 255; 0 when all were taken
    uint32_t                      sessionFlags;     // T_SESSION_FLAGS
    const char*                   reopenText;       // with which the session starts it again; the application's
    const char*                   commandGroup;     // of the commands registered next; the application's
};

// The argument of every open function. Zero bytes are a valid start.
struct T_CREATE_APPLICATION
{
    T_TEXTURE_BANK*    iconBank;        // filled in by RunApplication, as the next
    const char*        application;
    const char*        file;            // to open; may be null
    const char*        instanceName;    // "Console1"; only during the call
    APPLICATION_STATE* state;           // filled in by RunApplication
    t_Window*          owner;
    int16_t            x, y, w, h;      // 0, 0, 640, 400 without a stored place
    uint32_t           mode;            // the open function's own
    uint32_t           sessionFlags;    // T_SESSION_FLAGS
    uint32_t           instance;        // 0: the lowest free one
};

// Registers commands and recent-file types on the state, opens the window and returns it; null when nothing opens.
using T_OPEN_APPLICATION = t_Window* (*)(T_CREATE_APPLICATION* create);

struct T_APPLICATION : t_Node
{
    T_OPEN_APPLICATION open;
    STRING             text;            // also the node's name
    STRING             iconBankName;
    const char*        library;         // file name of a plug-in; null for one that is built in
    uint32_t           leftOut;         // the current session does without it
};

struct T_REGISTERED_APPLICATION : t_Node
{
    T_APPLICATION*  application;
    T_TEXTURE_BANK* iconBank;           // may be null
};

struct T_APPLICATION_BASE
{
    T_LIST_OF<T_TOOL_SETUP>             toolSetups;     // resources of type RESOURCE_TOOL_SETUP
    T_LIST_OF<APPLICATION_STATE>        states;         // "Application States"
    T_LIST_OF<T_REGISTERED_APPLICATION> registered;     // "Registered Applications": of the current session
    T_LIST_OF<T_APPLICATION>            applications;   // "Applications": all that the program knows
    uint32_t                            locked;         // nothing of sessions and applications is saved
};
extern T_APPLICATION_BASE _ApplicationBase;

void _InitApplicationSystem();
void KillApplicationSystem();

T_APPLICATION* RegisterApplication(const char* name, T_OPEN_APPLICATION open, const char* iconBankName);

// --- Of the current session
void                      RegisterSessionApplications();       // those that it wants, with their icons
void                      EmptySessionApplications();
T_REGISTERED_APPLICATION* FindRegisteredApplication(const char* name);     // null when the session doesn't have it

// --- Instances
T_CREATE_APPLICATION InFreeCorner(int32_t offset = 0);      // a start at the usual size, that many pixels inside what the task bar leaves
t_Window*          RunApplication(const char* name, T_CREATE_APPLICATION* create);
t_Window*          FindAppWindow(const char* name);
APPLICATION_STATE* FindApplicationState(const t_Window* window);       // whose main window it is; null for any other
bool               CloseSessionApplication(t_Window* window);   // false for a window of no instance; it is closed all the same
void               SaveAndCloseSessionApplication(t_Window* window, T_TOOL_SETUP* setup);
void               ForgetApplicationWindow(t_Window* window);   // it closes, whoever closes it
void               ForgetInstances();                           // their windows are gone

void SetApplicationCommandLine(APPLICATION_STATE* state, const char* text);
void SetApplicationResourcePath(APPLICATION_STATE* state, const char* folder);
void SetAppPathFromName(APPLICATION_STATE* state, const char* path);       // the folder of the application that the file belongs to
bool AppInstallMTextFromScript(APPLICATION_STATE* state, T_MTEXT* texts, const char* section, const char* name);

// --- Resources of an instance's own folder. Without a state they work as the plain resource calls.
T_RESOURCE* OpenAppResource(APPLICATION_STATE* state, t_List* list, const char* name, uint32_t flags, uintptr_t argument);
uintptr_t   SaveAppResource(APPLICATION_STATE* state, T_RESOURCE* resource);
bool        AppResourceExists(APPLICATION_STATE* state, t_List* list, const char* name, uint32_t flags);
const char* GetAppResourceFolder(APPLICATION_STATE* state, const char* folder);        // good until the next call
void        AppFolderFromPath(char* out, uint32_t size, const char* path);
