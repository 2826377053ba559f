/*
 * Keeps a list of recently opened files for each file type of an application instance, and shows
 * and stores it. A type needs an entry with a maximum before files can go in; the newest file sits
 * at the tail, and the head gives way when the list is full. An added file goes into the lists of
 * all instances of the same application. The menu is built from a list in reverse, while the
 * session's script stores it in list order, so that adding the paths again on reading restores
 * that order.
 */
#include "intuition/application/recent_files.h"

#include <string>

#include "exec/exec.h"
#include "exec/script/script_user.h"
#include "intuition/application/application.h"
#include "intuition/menu/menu.h"
#include "intuition/session/session.h"

constexpr uint8_t DEFAULT_MAXIMUM = 4;          // of a type that only the session knows

// Reading and writing share this table, so the keyword can't differ between them; the writer picks
// it by its index 0.
static const T_SCRIPT_COMMAND FILES_COMMANDS[] = {{"FILES", 0, SCRIPT_ALL_FIELDS}, {}};

// --- Lists

static void FreeRecentFile(t_Node* node)
{
    // Releases the texts but not the node. The node's name points into the path, so it is gone as
    // well.
    T_RECENT_FILE* file = static_cast<T_RECENT_FILE*>(node);
    FreeString(&file->path);
    FreeString(&file->display);
}

void FreeRecentFileType(t_Node* node)
{
    EmptyList(&static_cast<T_RECENT_FILE_TYPE*>(node)->files, sizeof(T_RECENT_FILE));
}

T_RECENT_FILE_TYPE* FindRecentFileType(const APPLICATION_STATE* state, uint8_t type)
{
    for (T_RECENT_FILE_TYPE* entry : state->recentFiles)
        if (entry->fileType == type)
            return entry;
    return nullptr;
}

// The oldest ones go.
static void KeepMostRecent(T_RECENT_FILE_TYPE* type, uint32_t count)
{
    // New files are added at the tail, so the head is the oldest. With six entries and a count of
    // 4, two go; a count of 0 empties the list.
    for (uint32_t left = CountListEntries(&type->files); left > count; --left)
    {
        // The texts must go while the node that holds them still exists.
        FreeRecentFile(type->files.head);
        DelNode(type->files.head);
    }
}

// For a type that is already there only the maximum changes. Files that the session brought in
// earlier survive, down to the newest ones that fit.
T_RECENT_FILE_TYPE* AddRecentFileType(APPLICATION_STATE* state, uint8_t type, uint8_t maximum)
{
    T_RECENT_FILE_TYPE* entry = FindRecentFileType(state, type);
    if (!entry)
    {
        entry = NewTailOf<T_RECENT_FILE_TYPE>(&state->recentFiles, "recent file type list");
        if (!entry)
            return nullptr;
        InitList(&entry->files, "Recent Files", FreeRecentFile, 0);
        entry->fileType = type;
    }
    entry->maximum = maximum;
    KeepMostRecent(entry, maximum);
    return entry;
}

// Drive and file name of a long path: "C:\..\track.tti".
static void SetDisplayText(T_RECENT_FILE* file, const char* path)
{
    constexpr size_t DRIVE = 3;

    const std::string whole     = path;
    // Either kind of slash counts. "C:\Music\Live\track.tti" keeps "C:\" and "track.tti"; a path
    // without a separator is shown whole.
    const size_t      separator = whole.find_last_of("\\/");
    if (separator == std::string::npos)
        AllocString(&file->display, path);
    else
        AllocString(&file->display, (whole.substr(0, DRIVE) + "..\\" + whole.substr(separator + 1)).c_str());
}

static T_RECENT_FILE* AddToList(APPLICATION_STATE* state, const char* path, uint8_t type)
{
    T_RECENT_FILE_TYPE* entry = FindRecentFileType(state, type);
    // A maximum of 0 has to stop here: further down, 0 - 1u would wrap to a huge count and the
    // file would be added after all.
    if (!entry || entry->maximum == 0)
        return nullptr;
    T_RECENT_FILE* file = static_cast<T_RECENT_FILE*>(FindNode(entry->files.head, path));
    if (file)
    {
        // A known path moves to the tail with its node and texts kept, so it never appears twice.
        SubNode(file);
        AddTail(&entry->files, file);
        return file;
    }
    // Room is made before the new node exists: with a maximum of 4 and a full list one file goes,
    // three stay, and the new one is the fourth.
    KeepMostRecent(entry, entry->maximum - 1u);
    file = NewTailOf<T_RECENT_FILE>(&entry->files, nullptr);
    if (!file)
        return nullptr;
    // The name shares the text of the path; FindNode compares with it when the file is added
    // again.
    file->name = AllocString(&file->path, path);
    SetDisplayText(file, path);
    return file;
}

// All instances share one section of the session's file: the one that closes last must know the file too.
T_RECENT_FILE* AddRecentFile(APPLICATION_STATE* state, const char* path, uint8_t type)
{
    const std::string copy = path;          // often the name of an entry that goes
    for (APPLICATION_STATE* instance : _ApplicationBase.states)
        if (instance != state && instance->application == state->application)
            AddToList(instance, copy.c_str(), type);
    // The instance's own list comes last because its entry is the result; those of the others are
    // ignored.
    return AddToList(state, copy.c_str(), type);
}

// --- In a menu

// In front of the last group of items, which is that of "Exit".
static t_Menu* PlaceInMenu(const t_Menu* menu)
{
    t_Menu* last = nullptr;
    for (t_Menu* item : menu->items)
        if (item->menuType == MENU_SEPARATOR)
            last = item;
    return last;
}

void AddRecentFilesToMenu(t_Menu* menu, const APPLICATION_STATE* state, uint8_t type, uint32_t itemCode)
{
    // Old items go first, so a repeated call rebuilds the group instead of doubling it. Hence no
    // other item of this menu may use the same code.
    for (t_Menu* item : menu->items)
        if (item->itemCode == itemCode)
            FreeMenuItem(item);
    const T_RECENT_FILE_TYPE* entry = FindRecentFileType(state, type);
    if (!entry)
        return;
    t_Menu* before = PlaceInMenu(menu);
    for (const T_RECENT_FILE* file : entry->files)
    {
        t_Menu* item = AddMenuItem(menu, TextOf(file->display), {.before = before, .itemCode = itemCode, .type = MENU_ITEM,
                                                                 .flags = MENU_INSERT, .icon = -1});
        if (!item)
            return;
        STRING path{};
        item->drawData     = AllocString(&path, file->name);        // the shown names are often the same
        // The text passes to the item, and the local STRING was only needed to allocate it. The
        // path can thus still be read when its list entry has gone.
        item->ownsDrawData = 1;
        // The next, newer file goes in front of this one: A, B, C in the list become C, B, A in
        // the menu.
        before             = item;
    }
}

// The text belongs to the item, so it has to be copied before the menu is rebuilt.
const char* GetRecentFileOfItem(const t_Menu* item)
{
    return static_cast<const char*>(item->drawData);
}

// --- In the session's file

// The file that the instance was started with is more recent. What it has opened again before that was in the list then, if at all.
static void ReadFiles(uint16_t, t_sList* fields)
{
    T_FIELD_CURSOR cursor = FirstField(fields);
    if (!cursor->succ)
        return;
    auto*                     state = UserOf<APPLICATION_STATE>(cursor);
    // The type is the first field and must be read first, as this moves the cursor on to the
    // paths.
    const uint8_t             type  = static_cast<uint8_t>(GetScriptNumber(&cursor));
    const T_RECENT_FILE_TYPE* entry = FindRecentFileType(state, type);
    if (!entry && !(entry = AddRecentFileType(state, type, DEFAULT_MAXIMUM)))
        return;
    // Ends up with the newest name, as a copy, because the entry itself may be dropped by the
    // additions below.
    std::string latest;
    for (const T_RECENT_FILE* file : entry->files)
        latest = file->name;
    while (cursor->succ)
        AddToList(state, GetScriptString(&cursor), type);
    // With X in the list and A, X, B in the session, the loop leaves A, X, B; this puts X last
    // again: A, B, X.
    if (!latest.empty())
        AddToList(state, latest.c_str(), type);
}

void ReadAppliRecentFiles(APPLICATION_STATE* state)
{
    if (_SessionBase.currentName)
        GenericReadScript(SessionFilePath(_SessionBase.currentName), state->name, FILES_COMMANDS, ReadFiles, 0,
                          reinterpret_cast<uintptr_t>(state));
}

void WriteAppliRecentFiles(APPLICATION_STATE* state)
{
    t_Script* script = OpenSessionScript();
    if (!script)
        return;
    t_sList* section = StartWriteScript(script, state->name);
    for (const T_RECENT_FILE_TYPE* type : state->recentFiles)
    {
        // One line for each type, the number before the paths, as ReadFiles takes them.
        T_SCRIPT_COMMAND_SAVE* line = WriteScriptCommand(section, FILES_COMMANDS, 0);
        WriteScriptUByte(line, type->fileType);
        for (const T_RECENT_FILE* file : type->files)
            WriteScriptString(line, file->name);
    }
    FinishWriteScript(script);
    RemoveResource(script);
}
