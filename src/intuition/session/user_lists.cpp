// The section "Session" of a user's "user.ini": recent sessions and users, and how the program starts for the user.
#include <cstdio>
#include <string>
#include <vector>

#include "exec/exec.h"
#include "exec/script/script_user.h"
#include "host/files/files.h"
#include "intuition/application/application.h"
#include "intuition/session/session_internal.h"
#include "intuition/session/user.h"

namespace
{
// Reading and writing both go by this name, so a changed name would leave the settings already
// saved in users' files unread.
constexpr const char* SECTION = "Session";

// An id ties three places together: its row in COMMANDS, its case in ReadUserCommand and its line
// in WriteUserSection. A new setting needs all three, and a field in T_USER_SECTION, to survive a
// round through the file.
enum T_USER_COMMAND : uint16_t
{
    RECENT_SESSIONS = 0,
    AUTOLAUNCH      = 1,
    DEBUG_SESSIONS  = 2,
    DEBUG_FLAGS     = 3,
    RECENT_USERS    = 4,
    LOCK_SESSIONS   = 5,
};

constexpr T_SCRIPT_COMMAND COMMANDS[] = {
    {"RECENT_SESSIONS", RECENT_SESSIONS, SCRIPT_ALL_FIELDS}, {"AUTOLAUNCH", AUTOLAUNCH, 1},
    {"DEBUG_SESSIONS", DEBUG_SESSIONS, SCRIPT_ALL_FIELDS},   {"DEBUG_FLAGS", DEBUG_FLAGS, 1},
    {"RECENT_USERS", RECENT_USERS, SCRIPT_ALL_FIELDS},       {"LOCK_SESSIONS", LOCK_SESSIONS, 1},
    {},
};

using T_NAMES = std::vector<std::string>;

// One user's section on its way between the file and _SessionBase. It starts with empty lists and
// zeros; isWritten turns true at the first command that has a field, so that ReadStartSection can
// tell a lost or emptied file from one whose values are simply zero.
struct T_USER_SECTION
{
    T_NAMES  recentSessions;
    T_NAMES  debugSessions;
    T_NAMES  recentUsers;
    uint32_t autoLaunch;
    uint32_t debugFlags;
    uint32_t locked;
    bool     isWritten;
};

// --- The file

void ReadNames(T_FIELD_CURSOR cursor, T_NAMES* names)
{
    // GetScriptString moves the cursor on; the node without a successor is the end of the list and
    // not a name.
    while (cursor->succ)
        names->push_back(GetScriptString(&cursor));
}

void ReadUserCommand(uint16_t id, t_sList* fields)
{
    constexpr uint32_t DEBUGGER_RUNS = 1;       // of this run only

    T_FIELD_CURSOR cursor = FirstField(fields);
    // A command without fields is dropped before UserOf is asked with the cursor, and so it
    // doesn't count as written.
    if (!cursor->succ)
        return;
    auto* section = UserOf<T_USER_SECTION>(cursor);
    section->isWritten = true;
    switch (id)
    {
    case RECENT_SESSIONS: ReadNames(cursor, &section->recentSessions); break;
    case AUTOLAUNCH:      section->autoLaunch = static_cast<uint32_t>(GetScriptNumber(&cursor)); break;
    case DEBUG_SESSIONS:  ReadNames(cursor, &section->debugSessions); break;
    // Bit 0 is cleared on reading: a saved 5 comes back as 4.
    case DEBUG_FLAGS:     section->debugFlags = static_cast<uint32_t>(GetScriptNumber(&cursor)) & ~DEBUGGER_RUNS; break;
    case RECENT_USERS:    ReadNames(cursor, &section->recentUsers); break;
    case LOCK_SESSIONS:   section->locked = static_cast<uint32_t>(GetScriptNumber(&cursor)); break;
    }
}

T_USER_SECTION ReadUserSection(const char* user)
{
    // For a user who doesn't exist the section stays empty. Otherwise its address goes along with
    // the script and comes back to ReadUserCommand through UserOf.
    T_USER_SECTION section{};
    if (UserExists(user))
        GenericReadScript(UserFilePath(user), SECTION, COMMANDS, ReadUserCommand, 0, reinterpret_cast<uintptr_t>(&section));
    return section;
}

void WriteNames(t_sList* list, uint16_t id, const T_NAMES& names)
{
    // An empty list gets no line; read back, the missing line leaves the list empty as well.
    if (names.empty())
        return;
    T_SCRIPT_COMMAND_SAVE* line = WriteScriptCommand(list, COMMANDS, id);
    for (const std::string& name : names)
        WriteScriptString(line, name.c_str());
}

void WriteUserSection(const char* user, const T_USER_SECTION& section)
{
    t_Script* script = UserExists(user) ? OpenScript(UserFilePath(user)) : nullptr;
    if (!script)
        return;
    // The three numbers are written even when they are zero. So a section with empty lists still
    // has commands with fields, and isWritten is true when it is read again.
    t_sList* list = StartWriteScript(script, SECTION);
    WriteNames(list, RECENT_SESSIONS, section.recentSessions);
    WriteScriptULong(WriteScriptCommand(list, COMMANDS, AUTOLAUNCH), section.autoLaunch);
    WriteNames(list, DEBUG_SESSIONS, section.debugSessions);
    WriteScriptULong(WriteScriptCommand(list, COMMANDS, DEBUG_FLAGS), section.debugFlags);
    WriteNames(list, RECENT_USERS, section.recentUsers);
    WriteScriptULong(WriteScriptCommand(list, COMMANDS, LOCK_SESSIONS), section.locked);
    FinishWriteScript(script);
    RemoveResource(script);
}

// Of the default user's file, as the program starts. Had it been lost or emptied, the user would stand before a login that he can't
// answer: then it is that of a first start, with all sessions.
T_USER_SECTION ReadStartSection()
{
    if (const T_USER_SECTION saved = ReadUserSection(DEFAULT_USER); saved.isWritten)
        return saved;
    std::vector<T_FILE_INFO> sessions;
    ListFolder(MakeUserPath(DEFAULT_USER, "Sessions"), &sessions);
    // With autoLaunch at 1 and the folder's files as recent sessions, ProposeSession has a first
    // entry to open; the recent users stay empty, the flags and the lock zero.
    T_USER_SECTION section{.autoLaunch = 1};
    for (const T_FILE_INFO& session : sessions)
        section.recentSessions.push_back(session.name);
    return section;
}

// --- The lists

void AddExisting(t_List* list, const T_NAMES& names, bool (*exists)(const char* name))
{
    // Appends in the order of the names, so in an empty list the first one that still exists
    // becomes the head, which ProposeSession and ReadStartUser pick. Names already listed are
    // skipped.
    for (const std::string& name : names)
        if (exists(name.c_str()) && !FindNode(list->head, name.c_str()))
            NewNameTail(list, name.c_str());
}

T_NAMES NamesIn(const t_List& list)
{
    T_NAMES names;
    for (const t_Node* node : NodesOf<t_Node>(list))
        names.push_back(node->name);
    return names;
}

void TakeUserLists(const T_USER_SECTION& section)
{
    T_SESSION_BASE& base = _SessionBase;
    // Remembers whose lists the base now holds. WriteUserLists saves under this name, so a later
    // change of userName doesn't send them to another user's file.
    snprintf(base.loggedIn, sizeof(base.loggedIn), "%s", base.userName);
    EmptyList(&base.recentSessions, 0);
    EmptyList(&base.debugSessions, 0);
    AddExisting(&base.recentSessions, section.recentSessions, SessionExists);
    AddExisting(&base.debugSessions, section.debugSessions, SessionExists);
    base.autoLaunch         = section.autoLaunch;
    base.debugFlags         = section.debugFlags;
    // Either lock is enough: 0 in the file and 1 in lockAll give 1.
    base.locked             = section.locked | base.lockAll;
    _ApplicationBase.locked = base.locked;
    if (base.locked)
        myprintf(1, "Sessions are locked, no session or application information will be saved.");
}

// A session that is to open by itself is asked for even when it is gone: the user hears of it then.
void ProposeSession(const T_USER_SECTION& section)
{
    T_SESSION_BASE& base = _SessionBase;
    // A name that is already set wins. ReadStartUser relies on it when it proposes twice: the
    // second call fills in only what the first left empty.
    if (base.sessionName[0])
        return;
    if (const t_Node* first = FirstOf(base.recentSessions))
        MakeSessionName(base.sessionName, sizeof(base.sessionName), first->name);
    else if (base.autoLaunch && !section.recentSessions.empty())
        MakeSessionName(base.sessionName, sizeof(base.sessionName), section.recentSessions[0].c_str());
}
}

void ReadUserLists()
{
    const T_USER_SECTION section = ReadUserSection(_SessionBase.userName);
    TakeUserLists(section);
    ProposeSession(section);
}

void ReadStartUser()
{
    T_SESSION_BASE&      base  = _SessionBase;
    const T_USER_SECTION start = ReadStartSection();
    AddExisting(&base.users, start.recentUsers, UserExists);

    // The one who was here last goes on.
    const t_Node* latest = FirstOf(base.users);
    // The list keeps only users who still exist, so the latest may be the second name in the file.
    // With no one left, or a user given beforehand, userName stays.
    if (latest && !base.userGiven)
        snprintf(base.userName, sizeof(base.userName), "%s", latest->name);
    // Has to come before the reading, as ReadUserSection returns an empty section for a user who
    // doesn't exist.
    CreateNewUser(base.userName);
    ReadUserLists();

    // A user who is here for the first time begins where the default user would.
    base.autoLaunch = start.autoLaunch;
    // base.autoLaunch is the default user's by now. A user without a recent session thus gets the
    // first one of the default user, if that value isn't zero.
    ProposeSession(start);
}

void WriteUserLists()
{
    const T_SESSION_BASE& base = _SessionBase;
    // An empty loggedIn means that no user's lists have been taken yet, so there is nothing to
    // save.
    if (base.locked || !base.loggedIn[0])
        return;
    const T_USER_SECTION section = {.recentSessions = NamesIn(base.recentSessions), .debugSessions = NamesIn(base.debugSessions),
                                    .recentUsers = NamesIn(base.users), .autoLaunch = base.autoLaunch,
                                    .debugFlags = base.debugFlags, .locked = base.locked};
    WriteUserSection(base.loggedIn, section);

    // The program starts as the default user's file says, whoever was here last.
    if (CompareNoCase(base.loggedIn, DEFAULT_USER) == 0)
        return;
    // Read afresh so that only the recent users change: the default user's own sessions, flags and
    // lock go back as they were read.
    T_USER_SECTION start = ReadStartSection();
    start.recentUsers    = section.recentUsers;
    WriteUserSection(DEFAULT_USER, start);
}
