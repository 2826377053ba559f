// The running applications and the desktop in a session's file.
#include <algorithm>
#include <string>
#include <vector>

#include "exec/exec.h"
#include "exec/script/script_user.h"
#include "intuition/application/application.h"
#include "intuition/application/command.h"
#include "intuition/application/recent_files.h"
#include "intuition/dialog/progress_bar.h"
#include "intuition/intuition_base.h"
#include "intuition/parts/title_bar.h"
#include "intuition/session/session.h"
#include "intuition/session/session_file.h"
#include "intuition/session/session_internal.h"
#include "intuition/session/user.h"
#include "intuition/window/clip.h"
#include "intuition/window/stored_place.h"
#include "intuition/window/window.h"
#include "picasso/text/text.h"

namespace
{
constexpr const char* APPLICATIONS = "Applications";

constexpr int16_t          RUN_FIELDS          = 9;
// ReadRun and WriteRun share one order of fields: name, x, y, w, h, flags, reopen text, priority,
// instance. A new field means changing both and RUN_FIELDS, and lines with the old count are then
// skipped.
constexpr T_SCRIPT_COMMAND RUN_COMMANDS[]      = {{"RUN", 0, RUN_FIELDS}, {}};
constexpr T_SCRIPT_COMMAND LEFT_OUT_COMMANDS[] = {{"LEFT_OUT", 0, 1}, {}};

// These bits are stored in session files. DescribeInstance takes the first two from the window
// state without converting them, so they must stay equal to WINDOW_MAXIMISED and WINDOW_HIDDEN.
enum T_RUN_FLAGS : uint16_t
{
    RUN_MAXIMISED = 0x1,
    RUN_HIDDEN    = 0x2,
    RUN_IN_FRONT  = 0x4,
    RUN_ACTIVE    = 0x8,
};

// One instance. The fields are copied: its open function may read scripts itself.
struct T_RUN
{
    std::string name;
    T_RPOS      rect;           // before it was maximised
    uint16_t    flags;
    std::string reopenText;
    int16_t     priority;       // not used: windows come back in the order of their opening
    uint32_t    instance;
};

// Of the open session: what failed this time, such as a game whose file is damaged, is tried again next time.
std::vector<T_RUN> notOpened;

// --- Reading

void ReadLeftOut(uint16_t, t_sList* fields)
{
    T_FIELD_CURSOR cursor = FirstField(fields);
    // A name that is no longer among the applications is passed over.
    if (t_Node* application = FindNode(_ApplicationBase.applications.head, GetScriptString(&cursor)))
        static_cast<T_APPLICATION*>(application)->leftOut = 1;
}

void ReadRun(uint16_t, t_sList* fields)
{
    if (CountSListEntries(fields) != RUN_FIELDS)        // the file ends in the line
        return;
    T_FIELD_CURSOR cursor = FirstField(fields);
    // The vector belongs to RestoreApplications, which puts its address into the script before
    // reading.
    auto*          runs   = UserOf<std::vector<T_RUN>>(cursor);
    T_RUN          run{};
    run.name = GetScriptString(&cursor);
    for (int16_t* value : {&run.rect.x, &run.rect.y, &run.rect.w, &run.rect.h})
        *value = static_cast<int16_t>(GetScriptNumber(&cursor));
    run.flags      = static_cast<uint16_t>(GetScriptNumber(&cursor));
    run.reopenText = GetScriptString(&cursor);
    run.priority   = static_cast<int16_t>(GetScriptNumber(&cursor));
    run.instance   = static_cast<uint32_t>(GetScriptNumber(&cursor));

    // A new user's sessions are copies of the default user's, and so are his documents.
    const std::string copied = MakeUserPath(DEFAULT_USER, nullptr);
    // Only the front of the text is exchanged: the default user's folder gives way to the current
    // user's, and the rest of the path stays. For the default user himself the two are the same
    // and nothing changes.
    if (run.reopenText.starts_with(copied))
        run.reopenText.replace(0, copied.size(), MakeUserPath(_SessionBase.userName, nullptr));
    runs->push_back(run);
}

// A document that has gone doesn't come back, so its application isn't kept.
t_Window* RestoreInstance(const T_RUN& run)
{
    // An application that isn't registered is not put into notOpened either, so the next save
    // drops its line.
    if (!FindRegisteredApplication(run.name.c_str()))
        return nullptr;
    // The file name points into the run, which must therefore outlive the call. An empty text is
    // passed as null: start without a document.
    T_CREATE_APPLICATION create{.file = run.reopenText.empty() ? nullptr : run.reopenText.c_str(), .x = run.rect.x, .y = run.rect.y,
                                .w = run.rect.w, .h = run.rect.h, .sessionFlags = SESSION_START_RESTORED, .instance = run.instance};
    t_Window* window = RunApplication(run.name.c_str(), &create);
    // The flags are looked at after the call, because RunApplication gets the structure by address
    // and can mark the instance as one not to be stored. Such an instance isn't kept for the next
    // time.
    if (!window && run.reopenText.empty() && !(create.sessionFlags & SESSION_START_UNSTORED))
        notOpened.push_back(run);
    if (!window)
        return nullptr;
    // Done before maximising, so that the place the window will later return to is corrected, not
    // the maximised one.
    BringOntoScreen(window);
    if (run.flags & RUN_MAXIMISED)
        MaxiFFWindow(window, true);
    // The stored flag counts only where the window lets this setting be changed.
    if ((run.flags & RUN_IN_FRONT) && (window->flags & WF_IN_FRONT_MODIFY))
    {
        window->flags |= WF_IN_FRONT;
        WindowToFront(window);
    }

    // What takes the whole screen hides the task bar too, which alone would bring it back.
    if ((run.flags & RUN_HIDDEN) && !(window->state & WINDOW_HIDDEN) && !(window->flags & WF_OPEN_FULLSCREEN))
        ToggleWindowHidden(window);
    return window;
}

// A single application is no progress to show: the bar would only lie over it while it starts.
t_Window* OpenProgress(uint32_t count)
{
    if (count < 2 || (_SessionBase.options & SESSION_NO_PROGRESS))
        return nullptr;
    t_Window* bar = NewProgressBar("", count);
    if (!bar)
        return nullptr;
    // A strip at the lower left, half the screen wide. With a font 16 high and a screen of 1920 by
    // 1080, it is 24 high, 960 wide and starts at y 1056.
    const int16_t height = static_cast<int16_t>(GetFontHeight(_IntBase.prefs.gadgetFont) + 8);
    const T_RPOS  place  = {0, static_cast<int16_t>(ScreenMaxY - height), static_cast<int16_t>(ScreenMaxX / 2), height};
    HideTitleBar(bar);
    ResizeWindow(bar, &place);
    return bar;
}
}

void ReadLeftOutApplications(t_Script* script)
{
    // The flags live in the applications, not in the session, so those of the session before must
    // go first: the file names only what is left out and can't clear a flag.
    for (T_APPLICATION* application : _ApplicationBase.applications)
        application->leftOut = 0;
    ReadScriptCommands(script, APPLICATIONS, LEFT_OUT_COMMANDS, ReadLeftOut);
}

// The main application starts even if the user closed it by its frame: otherwise every start would show him a bare desktop. A session that
// is only reloaded goes on without it.
static bool LacksMainApplication(t_Script* script, const std::vector<T_RUN>& runs)
{
    const T_SESSION_BASE& base = _SessionBase;
    // Without a main application, or with one among the stored runs, there is nothing to add.
    if (!base.mainApplication || std::ranges::find(runs, base.mainApplication, &T_RUN::name) != runs.end())
        return false;
    // True only for the first opening since the start, so the counter must not be raised before
    // the applications are restored.
    const bool starts = base.openCounter == 0;
    // A file without the section gets the main application at any opening. A file that has the
    // section but no line for it gets it only at the start, and only in the main session, whose
    // name is compared without regard to case.
    return !FindMarker(script, APPLICATIONS) || (starts && base.mainSession && CompareNoCase(base.currentName, base.mainSession) == 0);
}

// Returns the window to activate, or null when none was marked or the marked one didn't open. If
// several lines carry the mark, the last one that opens wins.
t_Window* RestoreApplications(t_Script* script)
{
    std::vector<T_RUN> runs;
    // Gives ReadRun the place to collect in. All lines are read before the first application
    // starts.
    script->user1 = reinterpret_cast<uintptr_t>(&runs);
    ReadScriptCommands(script, APPLICATIONS, RUN_COMMANDS, ReadRun);
    if (LacksMainApplication(script, runs))
        runs.insert(runs.begin(),
                    {.name = _SessionBase.mainApplication, .rect = {0, 0, 640, 400}, .flags = RUN_MAXIMISED, .instance = 1});

    // RestoreInstance fills this again below. Without clearing it, failures of the session before
    // would be written into this one's file.
    notOpened.clear();
    t_Window* active   = nullptr;
    // The count includes a main application added above, so one stored line plus that one is
    // enough for a bar.
    t_Window* progress = OpenProgress(static_cast<uint32_t>(runs.size()));
    for (const T_RUN& run : runs)
    {
        if (progress)
            UpdateProgressBar(progress, PROGRESS_STEP, run.name.c_str());
        // The bar has already moved on, so an application that fails to open counts as a step too.
        t_Window* window = RestoreInstance(run);
        if (window && (run.flags & RUN_ACTIVE))
            active = window;
    }
    if (progress)
        KillProgressBar(progress);
    return active;
}

// --- Writing

// The user may be in the task bar by now, to quit: then it is the one in front.
static const t_Window* LastActivated()
{
    const t_Window* active = _IntBase.activeWindow;
    // Climbs to the outermost window, so that an active dialog counts for the application it
    // belongs to.
    while (active && active->parent)
        active = active->parent;
    if (FindApplicationState(active))
        return active;
    // The active window belongs to no application, so the first visible application window in the
    // display's list is taken.
    for (const t_Window* window : CurrentScreen()->windowHandler->windows)
        if (!(window->state & WINDOW_HIDDEN) && FindApplicationState(window))
            return window;
    return nullptr;
}

static T_RUN DescribeInstance(const APPLICATION_STATE* state, const t_Window* active)
{
    const t_Window* window = state->window;
    // Other state bits are masked out, since they could be mistaken for RUN_IN_FRONT or
    // RUN_ACTIVE. A maximised window that is also the active one gives 0x1 + 0x8 = 0x9.
    uint32_t        flags  = window->state & (WINDOW_MAXIMISED | WINDOW_HIDDEN);
    if (window->flags & WF_IN_FRONT)
        flags |= RUN_IN_FRONT;
    if (window == active)
        flags |= RUN_ACTIVE;
    // A maximised window is stored with the place it had before. One of 800 by 600 that now fills
    // the screen is written as 800 by 600 with RUN_MAXIMISED, and RestoreInstance opens it small
    // and then enlarges it. A null reopen text becomes empty, because a std::string can't be made
    // from null.
    return {.name = state->name, .rect = window->state & WINDOW_MAXIMISED ? window->savedRect : window->rect,
            .flags = static_cast<uint16_t>(flags), .reopenText = state->reopenText ? state->reopenText : "", .priority = window->priority,
            .instance = state->instance};
}

// Every field is written, even an empty text, because ReadRun refuses a line that hasn't all nine.
static void WriteRun(t_sList* list, const T_RUN& run)
{
    T_SCRIPT_COMMAND_SAVE* line = WriteScriptCommand(list, RUN_COMMANDS, 0);
    WriteScriptString(line, run.name.c_str());
    for (const int16_t value : {run.rect.x, run.rect.y, run.rect.w, run.rect.h})
        WriteScriptWord(line, value);
    WriteScriptULong(line, run.flags);
    WriteScriptString(line, run.reopenText.c_str());
    WriteScriptWord(line, run.priority);
    WriteScriptULong(line, run.instance);
}

void WriteApplications(t_Script* script)
{
    t_sList* list = StartWriteScript(script, APPLICATIONS);
    // Both kinds of line share one section. Each reader passes only its own command table, so
    // ReadLeftOutApplications and RestoreApplications go through the section separately.
    for (const T_APPLICATION* application : _ApplicationBase.applications)
        if (application->leftOut)
            WriteScriptString(WriteScriptCommand(list, LEFT_OUT_COMMANDS, 0), application->name);
    const t_Window* active = LastActivated();
    // Instances marked as unstored, and those whose window is no longer open, don't come back next
    // time.
    for (const APPLICATION_STATE* state : _ApplicationBase.states)
        if (!(state->sessionFlags & SESSION_START_UNSTORED) && IsWindowOpen(state->window))
            WriteRun(list, DescribeInstance(state, active));
    for (const T_RUN& run : notOpened)
        if (!FindNode(_ApplicationBase.states.head, run.name.c_str()))      // the user may have opened it since
            WriteRun(list, run);
    FinishWriteScript(script);
}

// --- The desktop

namespace
{
// The values are the positions in DESKTOP_COMMANDS as well. Keep the two in step, since the
// writers pass such a value together with the whole table.
enum T_DESKTOP_COMMAND : uint16_t
{
    DISPLAY_BACKDROP = 0,
    OPEN_EFFECT      = 1,
    CLOSE_EFFECT     = 2,
    APPLICATION      = 3,
    BACKDROP         = 4,
};

constexpr const char* DESKTOP = "Desktop";

constexpr T_SCRIPT_COMMAND DESKTOP_COMMANDS[] = {{"DISPLAY_BACKDROP", DISPLAY_BACKDROP, 1}, {"OPEN_EFFECT", OPEN_EFFECT, 2},
                                                 {"CLOSE_EFFECT", CLOSE_EFFECT, 2}, {"APPLICATION", APPLICATION, 1},
                                                 {"BACKDROP", BACKDROP, 1}, {}};

T_SESSION_EFFECT ReadEffect(T_FIELD_CURSOR* cursor)
{
    // Read in a statement of its own, to show that the first field is the switch and the second
    // the colour.
    const uint32_t enabled = static_cast<uint32_t>(GetScriptNumber(cursor));
    // Keeps the lower 24 bits: 0xFF102030 becomes 0x102030.
    return {enabled, static_cast<uint32_t>(GetScriptNumber(cursor)) & 0xFFFFFF};
}

// Writes straight into the session record. A command missing from the file leaves the default that
// ReadDesktop set, and of a repeated one the last counts.
void ReadDesktopCommand(uint16_t id, t_sList* fields)
{
    T_SESSION_BASE& base   = _SessionBase;
    T_FIELD_CURSOR  cursor = FirstField(fields);
    switch (id)
    {
    case DISPLAY_BACKDROP: base.displayBackdrop = static_cast<uint32_t>(GetScriptNumber(&cursor)); break;
    case OPEN_EFFECT:      base.openEffect = ReadEffect(&cursor); break;
    case CLOSE_EFFECT:     base.closeEffect = ReadEffect(&cursor); break;
    case APPLICATION:      AllocString(&base.desktopApplication, GetScriptString(&cursor)); break;
    case BACKDROP:         AllocString(&base.backdrop, GetScriptString(&cursor)); break;
    }
}

void WriteEffect(t_sList* list, uint16_t id, const T_SESSION_EFFECT& effect)
{
    T_SCRIPT_COMMAND_SAVE* line = WriteScriptCommand(list, DESKTOP_COMMANDS, id);
    // Written as 0 or 1, whatever non-zero number was read.
    WriteScriptULong(line, effect.enabled ? 1 : 0);
    WriteScriptULong(line, effect.colour);
}
}

void ReadDesktop(t_Script* script)
{
    T_SESSION_BASE& base = _SessionBase;
    // The defaults are set before reading, because the record still holds the values of the
    // session before; a file without a backdrop line would otherwise show the old picture.
    base.displayBackdrop = 0;
    base.openEffect      = {};
    base.closeEffect     = {};
    AllocString(&base.backdrop, "");
    AllocString(&base.desktopApplication, DEFAULT_DESKTOP);
    ReadScriptCommands(script, DESKTOP, DESKTOP_COMMANDS, ReadDesktopCommand);
}

void WriteDesktop(t_Script* script)
{
    const T_SESSION_BASE& base = _SessionBase;
    t_sList*              list = StartWriteScript(script, DESKTOP);
    // All five commands are written, even with default values, so a saved section is complete.
    // Their order is free, because each line is recognised by its command.
    WriteEffect(list, OPEN_EFFECT, base.openEffect);
    WriteEffect(list, CLOSE_EFFECT, base.closeEffect);
    WriteScriptULong(WriteScriptCommand(list, DESKTOP_COMMANDS, DISPLAY_BACKDROP), base.displayBackdrop ? 1 : 0);
    WriteScriptString(WriteScriptCommand(list, DESKTOP_COMMANDS, APPLICATION), TextOf(base.desktopApplication));
    WriteScriptString(WriteScriptCommand(list, DESKTOP_COMMANDS, BACKDROP), TextOf(base.backdrop));
    FinishWriteScript(script);
}
