// The registry of applications and their running instances.
#include "intuition/application/application.h"

#include <cstdio>

#include "exec/exec.h"
#include "intuition/application/command.h"
#include "intuition/application/recent_files.h"
#include "intuition/application/tool_setup.h"
#include "intuition/application/usage.h"
#include "intuition/look/preferences.h"
#include "intuition/window/release.h"
#include "intuition/window/window.h"
#include "intuition/window/window_watcher.h"
#include "picasso/hooks.h"
#include "picasso/texture/bank.h"
#include "picasso/texture/texture_convert.h"

// Holds three lists: the applications that the program knows, those registered for this session,
// and the states of running instances. Entries of the last two point to entries of the first,
// which must outlive them.
T_APPLICATION_BASE _ApplicationBase;

constexpr uint32_t MAX_INSTANCE       = 255;
constexpr size_t   INSTANCE_NAME_SIZE = 256;

// --- Registry

static void FreeApplication(t_Node* node)
{
    T_APPLICATION* application = static_cast<T_APPLICATION*>(node);
    FreeString(&application->text);
    FreeString(&application->iconBankName);
}

static void FreeRegistered(t_Node* node)
{
    if (T_TEXTURE_BANK* iconBank = static_cast<T_REGISTERED_APPLICATION*>(node)->iconBank)
        RemoveResource(iconBank);
}

T_APPLICATION* RegisterApplication(const char* name, T_OPEN_APPLICATION open, const char* iconBankName)
{
    T_APPLICATION* application = NewTailOf<T_APPLICATION>(&_ApplicationBase.applications, nullptr);
    if (!application)
        return nullptr;
    // The node's name belongs to application->text, so it lasts until FreeApplication frees that.
    application->name = AllocString(&application->text, name);
    application->open = open;
    AllocString(&application->iconBankName, iconBankName);
    return application;
}

void RegisterSessionApplications()
{
    // Emptied first, so that another call builds the list anew instead of adding the applications
    // twice.
    EmptySessionApplications();
    for (T_APPLICATION* application : _ApplicationBase.applications)
    {
        // One that is left out stays known, but RunApplication reports it as not present.
        if (application->leftOut)
            continue;
        auto* registered = NewTailOf<T_REGISTERED_APPLICATION>(&_ApplicationBase.registered, application->name);
        if (!registered)
            return;
        registered->application = application;
        const char* iconBank = TextOf(application->iconBankName);
        if (*iconBank)
            registered->iconBank = OpenIconBank(iconBank);
    }
}

void EmptySessionApplications()
{
    EmptyList(&_ApplicationBase.registered, sizeof(T_REGISTERED_APPLICATION));
}

T_REGISTERED_APPLICATION* FindRegisteredApplication(const char* name)
{
    return static_cast<T_REGISTERED_APPLICATION*>(FindNode(_ApplicationBase.registered.head, name));
}

// --- Instances

static void FreeState(t_Node* node)
{
    APPLICATION_STATE* state = static_cast<APPLICATION_STATE*>(node);
    FreeString(&state->resourceFolder);
    EmptyList(&state->recentFiles, sizeof(T_RECENT_FILE_TYPE));
    EmptyList(&state->commands, sizeof(t_App_Command));
    ReleaseNode(state);         // the message that closes an instance often came through one of its commands
}

void ForgetInstances()
{
    // The size is 0, unlike that of the other lists, because FreeState hands the node itself to
    // ReleaseNode. Nothing is saved here, in contrast to CloseSessionApplication.
    EmptyList(&_ApplicationBase.states, 0);
}

static bool IsInstanceTaken(const T_APPLICATION* application, uint32_t instance)
{
    for (const APPLICATION_STATE* state : _ApplicationBase.states)
        if (state->application == application && state->instance == instance)
            return true;
    return false;
}

static uint32_t GetFreeInstanceNumber(const T_APPLICATION* application)
{
    // The lowest free number, counted for each application by itself: with 1 and 3 running, the
    // next is 2.
    for (uint32_t instance = 1; instance <= MAX_INSTANCE; ++instance)
        if (!IsInstanceTaken(application, instance))
            return instance;
    return 0;
}

static APPLICATION_STATE* NewState(T_APPLICATION* application, const T_CREATE_APPLICATION* create)
{
    // A number in create is taken as given; 0 asks for a free one.
    const uint32_t     instance = create->instance ? create->instance : GetFreeInstanceNumber(application);
    APPLICATION_STATE* state    = NewTailOf<APPLICATION_STATE>(&_ApplicationBase.states, application->name);
    if (!state)
        return nullptr;
    state->application  = application;
    state->instance     = instance;
    state->sessionFlags = create->sessionFlags;
    InitList(&state->recentFiles, "Recent Files", FreeRecentFileType, 0);
    InitList(&state->commands, "Application Commands", FreeAppCommand, 0);
    return state;
}

T_CREATE_APPLICATION InFreeCorner(int32_t offset)
{
    T_RPOS area;
    GetMaximiseArea(&area);
    // With the area at 0, 20 and an offset of 30 the window goes to 30, 50. Different offsets keep
    // several windows from covering each other exactly.
    return {.x = static_cast<int16_t>(area.x + offset), .y = static_cast<int16_t>(area.y + offset), .w = 640, .h = 400};
}

// Data goes both ways through create: the caller's wishes come in, and the instance's name,
// number, state and icons are added for the application's open function. The result is null when
// the application isn't registered, no state can be made or no window opens.
t_Window* RunApplication(const char* name, T_CREATE_APPLICATION* create)
{
    const T_REGISTERED_APPLICATION* registered = FindRegisteredApplication(name);
    if (!registered)
    {
        myprintf(1, "RunApplication: Application %s is not present in this session", name);
        return nullptr;
    }
    T_APPLICATION*     application = registered->application;
    APPLICATION_STATE* state       = NewState(application, create);
    if (!state)
        return nullptr;

    char instanceName[INSTANCE_NAME_SIZE];
    snprintf(instanceName, sizeof(instanceName), "%s%u", application->name, state->instance);
    create->iconBank     = registered->iconBank;
    create->application  = application->name;
    create->instanceName = instanceName;
    create->state        = state;
    create->instance     = state->instance;

    const cUsage usage;
    myprintf(3, "Starting application %s [%d]", name, int(state->instance));
    t_Window* window = application->open ? application->open(create) : nullptr;
    myprintf(3, "Application %s [%d] Allocated %s in %s", name, int(state->instance), usage.Memory().text, usage.Time().text);

    // The name lies on this function's stack, so the pointer must not outlive the call.
    create->instanceName = nullptr;
    // From here on FindAppWindow and FindApplicationState can find the instance by its window.
    state->window        = window;
    if (!window)
    {
        // The state is released next, so the caller must not find it in create.
        create->state = nullptr;
        FreeState(state);
        return nullptr;
    }

    // Every instance writes these when it closes.
    ReadAppliRecentFiles(state);
    LoadAppKeyBindings(state);
    return window;
}

t_Window* FindAppWindow(const char* name)
{
    // New states join at the tail, so the instance that started first answers if several have a
    // window. Upper and lower case count as the same.
    for (const APPLICATION_STATE* state : _ApplicationBase.states)
        if (state->window && CompareNoCase(state->name, name) == 0)
            return state->window;
    return nullptr;
}

APPLICATION_STATE* FindApplicationState(const t_Window* window)
{
    // An instance has no window while it is opening or after its window has gone. Without the test
    // for null, a null window would match such an instance.
    for (APPLICATION_STATE* state : _ApplicationBase.states)
        if (window && state->window == window)
            return state;
    return nullptr;
}

void ForgetApplicationWindow(t_Window* window)
{
    // The state stays in the list without a window, so an old pointer, or a new window at the same
    // address, no longer leads to it.
    if (APPLICATION_STATE* state = FindApplicationState(window))
        state->window = nullptr;
    ForgetToolSetupWindow(window);
}

// --- Closing

bool CloseSessionApplication(t_Window* window)
{
    // Looked up before RemoveWindow, since a closing window is cleared from its state by
    // ForgetApplicationWindow and could not be found afterwards.
    APPLICATION_STATE* state = FindApplicationState(window);
    // Saved while the window still exists. An instance whose window is a child saves neither.
    if (state && !(window->flags & WF_CHILD))
    {
        WriteAppliRecentFiles(state);
        SaveAppKeyBindings(state);
    }
    RemoveWindow(window);
    // The window is removed in any case; false only says that it belonged to no instance.
    if (!state)
        return false;

    // A child window may have closed the instance on its own way out.
    if (state->type == NODE_RELEASED)
        return true;
    myprintf(3, "Closing application %s [%d]", state->name, int(state->instance));
    FreeState(state);
    return true;
}

void SaveAndCloseSessionApplication(t_Window* window, T_TOOL_SETUP* setup)
{
    // The setup is saved before it is given up, and both happen before the window goes. The caller
    // must use neither afterwards.
    SaveResource(setup);
    RemoveResource(setup);
    CloseSessionApplication(window);
}

void SetApplicationCommandLine(APPLICATION_STATE* state, const char* text)
{
    state->reopenText = text;
}

// --- Start and stop

// Textures made from pictures look for them as all resources of an application.
static T_RESOURCE* OpenBitmap(void* application, t_List* list, const char* path, uint32_t flags, uintptr_t argument)
{
    // The hook's pointer has no type, so whoever passes it must pass an APPLICATION_STATE.
    return OpenAppResource(static_cast<APPLICATION_STATE*>(application), list, path, flags, argument);
}

void _InitApplicationSystem()
{
    const cUsage usage;
    AddList(&_ApplicationBase.states, "Application States", FreeState, 0);
    AddList(&_ApplicationBase.registered, "Registered Applications", FreeRegistered, 0);
    AddList(&_ApplicationBase.applications, "Applications", FreeApplication, 0);
    InitToolSetups();
    OpenApplicationBitmap                = OpenBitmap;
    // Clears the window from its instance also when it closes by another way than
    // CloseSessionApplication.
    WindowWatchers[WATCHER_APPLICATIONS] = {.closed = ForgetApplicationWindow};
    myprintf(3, "_InitApplicationSystem Allocated %s", usage.Memory().text);
}

void KillApplicationSystem()
{
    // The hooks go before the lists, so that a window closing later doesn't search them.
    OpenApplicationBitmap                = nullptr;
    WindowWatchers[WATCHER_APPLICATIONS] = {};
    // The states and the session's entries point to applications, so that list goes last.
    SubList(&_ApplicationBase.states, 0);
    SubList(&_ApplicationBase.registered, sizeof(T_REGISTERED_APPLICATION));
    SubList(&_ApplicationBase.applications, sizeof(T_APPLICATION));
}
