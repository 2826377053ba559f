// Opening a session.
#include <string>

#include "exec/exec.h"
#include "intuition/application/application.h"
#include "intuition/application/tool_setup.h"
#include "intuition/application/usage.h"
#include "intuition/dialog/message_box.h"
#include "intuition/intuition_base.h"
#include "intuition/session/fade.h"
#include "intuition/session/screen_saver.h"
#include "intuition/session/session_file.h"
#include "intuition/session/session_internal.h"
#include "intuition/session/task_bar_internal.h"
#include "intuition/session/user.h"
#include "intuition/window/release.h"
#include "intuition/window/window.h"
#include "picasso/draw/draw.h"

// --- Before

static void NoteMemory(T_SESSION_MEMORY* memory)
{
    // The first measurement stays in "first", where 0 means that there was none yet. Later calls
    // compare with the opening before: 500 MB then and 480 MB now make 20 MB lost. A gain comes
    // out negative, hence the signed casts.
    const uint64_t free = AvailableMem(MEM_MAIN);
    if (memory->first == 0)
        memory->first = free;
    else
        memory->lostLately = static_cast<int64_t>(memory->latest) - static_cast<int64_t>(free);
    memory->latest = free;
}

// Every window goes: those of the login, and what a refused session has left.
static void CloseWindowHandler()
{
    // Flushed while the windows still exist; the handler takes them along.
    FlushDrawBuffers(nullptr, nullptr, true);
    if (T_WINDOW_HANDLER* handler = CurrentScreen()->windowHandler)
        ReleaseHandler(handler);
    _SessionBase.desktop = nullptr;
    ForgetInstances();
}

// --- Look

// A file that isn't whole opens the session with the defaults in place of what is missing.
static bool ReadLook(t_Script* script, uint16_t* taskBar)
{
    const bool colours     = ReadColours(script);
    const bool preferences = ReadPreferences(script, taskBar);
    if (!colours)
        InitDefaultColourScheme(&_IntBase.prefs.colours);
    if (!preferences)
    {
        // The colours are part of the prefs and would be reset with them. They are put back
        // because they have a section of their own, which may have been read well.
        const T_WINCOLOURS kept = _IntBase.prefs.colours;
        InitDefaultIntuitionPrefs(&_IntBase.prefs);
        _IntBase.prefs.colours = kept;
    }
    return colours && preferences;
}

static void ReloadTexts()
{
    LoadSessionTexts();
    LoadInterfaceTexts();
}

static void ResetIdleTime()
{
    // The handler is found by its name; without it there is no idle time to reset.
    if (t_Node* saver = FindNode(_IntBase.displayHandlers->head, "Screen Saver"))
        ResetScreenSaverIdle(static_cast<t_Handler*>(saver));
}

// --- The session itself

static void MakeCurrent(T_SESSION* session, const char* name)
{
    // The name must be set first: currentName is no copy but points to the session's own, and is
    // good only as long as the session.
    SetResourceName(session, name);
    _SessionBase.current     = session;
    _SessionBase.currentName = session->name;
}

static void StartOpenEffect()
{
    // The session before may have ended with a fade. Without an opening effect to replace it, that
    // fade has to be taken away here.
    if (_SessionBase.openEffect.enabled)
        FadeIn(_SessionBase.openEffect.colour, nullptr);
    else
        RemoveFades();
}

static void ReportDamage(const char* name)
{
    enum T_TEXT : uint32_t { TEXT_DAMAGED = 0, TITLE_DAMAGED = 1 };

    myprintf(1, "Session %s is damaged: defaults take the place of what is missing", name);
    const std::string text = FormatText(CheckedFormat(SessionText(&_SessionBase.texts, TEXT_DAMAGED), "%s"), name);
    NewMsgBox(AnyWindow(), SessionText(&_SessionBase.texts, TITLE_DAMAGED), text.c_str(),
              BOX_OK | BOX_ICON_WARNING | BOX_FREESTANDING | BOX_WIDE | BOX_KEEPS_KEYS, 0);
}

static void BuildDesktop(t_Script* script, uint16_t taskBarPlacement)
{
    // The order matters: the task bar needs a window handler, and the applications to leave out
    // must be known before the others are registered. The start menu follows when that is settled.
    NewWindowHandler(_IntBase.displayHandlers);
    NewSessionTaskBar(taskBarPlacement);
    ReadLeftOutApplications(script);
    RegisterSessionApplications();
    RebuildStartMenu();
}

T_SESSION* OpenSession(const char* path)
{
    const cUsage    usage;
    T_SESSION_BASE& base = _SessionBase;
    // Room for the whole path, cut to the name afterwards: "a/Race.ini" starts with 11 characters
    // and ends with the 4 of "Race".
    std::string     name(strlen(path) + 1, 0);
    StripPathAndExt(name.data(), path);
    name.resize(strlen(name.c_str()));
    myprintf(3, "Opening session %s [%d]", name.c_str(), int(base.openCounter));
    if (!SessionExists(name.c_str()))
    {
        OfferNewSession(AnyWindow(), name.c_str());
        return nullptr;
    }
    t_Script*  script  = OpenScript(SessionFilePath(name.c_str()));
    T_SESSION* session = script ? AllocRecord<T_SESSION>() : nullptr;
    if (!session)
        return nullptr;

    // From here on the function no longer gives up. While this state lasts CloseSession returns
    // false, so a session that is half built can't be closed.
    base.state = SESSION_OPENING;
    AllocString(&base.folder, SessionFolderPath(name.c_str()));
    // A plain password from an old file is hashed here, so the next save writes its digest.
    KeepSessionPassword(ReadSessionPassword(name.c_str()));
    CloseWindowHandler();
    // Measured after the old windows have gone, so that they don't count as lost.
    NoteMemory(&base.memory);

    uint16_t   placement;
    const bool whole = ReadLook(script, &placement);
    ReloadTexts();
    ResetIdleTime();
    BuildDesktop(script, placement);
    MakeCurrent(session, name.c_str());
    OpenTaskBarSetup();

    // When the session names none, the application that came last keeps the keyboard; the task bar would take it.
    t_Window* named  = RestoreApplications(script);
    t_Window* active = named ? named : IGetActiveWindow();
    ReadDesktop(script);
    // ReadDesktop was the last to need the script.
    RemoveResource(script);
    MoveNameToHead(&base.recentSessions, session->name);
    StartOpenEffect();
    RestoreTaskBar();
    SetCurrentUser(base.userName);
    WriteUserLists();
    RefreshSessionsMenu();

    base.state = SESSION_OPEN;
    myprintf(3, "Opened session %s [%d] in %s using %s", session->name, int(base.openCounter), usage.Time().text, usage.Memory().text);
    // The steps since it was chosen may have closed the window.
    if (IsWindowOpen(active))
        ISetActiveWindow(active);
    // Told last, when the session is complete and the box has windows to appear among.
    if (!whole)
        ReportDamage(session->name);
    return session;
}
