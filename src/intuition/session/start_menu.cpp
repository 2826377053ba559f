// The applications in the start menu: what lies in the user's folder "StartMenu", folders as sub-menus.
#include <cstring>
#include <string>
#include <vector>

#include "exec/exec.h"
#include "exec/script/script_user.h"
#include "intuition/application/application.h"
#include "intuition/intuition_base.h"
#include "intuition/menu/menu.h"
#include "intuition/session/session.h"
#include "intuition/session/task_bar_internal.h"
#include "intuition/session/user.h"
#include "picasso/texture/bank.h"

namespace
{
// Fills the applications sub-menu of the start menu from a folder of the user. RebuildStartMenu
// frees the old sub-menu, then BuildStartMenu adds a new one and walks the folder with AddEntry as
// callback. T_START_WALK carries a stack of menus through that walk, so a file lands in the
// sub-menu of the folder it lies in. A file becomes an application item, except "DirInfo", which
// gives its folder's menu an icon.
enum T_START_TEXT : uint32_t
{
    TEXT_APPLICATIONS = 2,
};

// The last menu receives the entries. Entering a folder pushes one menu and leaving it pops one,
// so the two must stay paired.
struct T_START_WALK
{
    T_TASKBAR*           bar;
    std::vector<t_Menu*> menus;         // the innermost last
};

t_Menu* AddSubMenu(t_Menu* parent, const char* name, uint32_t itemCode, uint16_t flags = 0)
{
    return AddMenuItem(parent, name, {.itemCode = itemCode, .type = MENU_SUBMENU, .flags = flags, .icon = -1});
}

// The name up to its first point.
void AddApplication(t_Menu* menu, const std::string& file)
{
    // "Paint.v2.txt" gives "Paint", and a name without a point stays whole. ".txt" gives an empty
    // name, for which no item is added.
    const std::string               name       = file.substr(0, file.find('.'));
    const T_REGISTERED_APPLICATION* registered = FindRegisteredApplication(name.c_str());
    T_TEXTURE_BANK*                 icons      = registered ? registered->iconBank : nullptr;
    // An application that is not registered still gets its item, only without an icon.
    const int16_t                   icon       = icons ? 0 : -1;
    if (!name.empty())
        AddMenuItem(menu, name.c_str(), {.iconBank = icons, .itemCode = CHOICE_APPLICATION, .type = MENU_ITEM, .icon = icon});
}

// --- "DirInfo": the icon of a folder

void ReadIcon(uint16_t, t_sList* fields)
{
    T_FIELD_CURSOR cursor = FirstField(fields);
    if (!cursor->succ)
        return;
    t_Menu* menu = UserOf<t_Menu>(cursor);
    // The first icon wins. Opening a second bank would overwrite the only pointer to the one that
    // the menu already owns.
    if (menu->flags & MENU_OWNS_ICONS)
        return;
    menu->iconBank = OpenIconBank(GetScriptString(&cursor));
    if (!menu->iconBank)
        return;
    menu->icon     = 0;
    // Set only once the bank is open, so the menu never claims to own a null bank.
    menu->flags |= MENU_OWNS_ICONS;
}

void ReadFolderInfo(t_Menu* menu, const char* path)
{
    static constexpr T_SCRIPT_COMMAND COMMANDS[] = {{"ICON", 1, 1}, {}};
    GenericReadScript(path, "MENU", COMMANDS, ReadIcon, 0, reinterpret_cast<uintptr_t>(menu));
}

// --- The walk

void AddFile(t_Menu* menu, const char* path)
{
    // The bare name cannot be longer than the path, so this size is enough. The later resize cuts
    // off the unused zeros, which would otherwise count as part of the name.
    std::string file(strlen(path) + 1, 0);
    StripPath(file.data(), path);
    file.resize(strlen(file.c_str()));
    if (CompareNoCase(file.substr(0, file.find('.')).c_str(), "DirInfo") == 0)
        ReadFolderInfo(menu, path);
    else
        AddApplication(menu, file);
}

void AddEntry(const char* name, uint32_t kind, void* user)
{
    T_START_WALK* walk = static_cast<T_START_WALK*>(user);
    t_Menu*       menu = walk->menus.back();
    switch (kind)
    {
    case ENTRY_FOLDER:
    {
        t_Menu* inner = AddSubMenu(menu, name, walk->bar->nextItemCode++);
        // If the sub-menu could not be made, its parent is pushed a second time: the folder's
        // files go there, and the pop on leaving still matches.
        walk->menus.push_back(inner ? inner : menu);
        break;
    }
    case ENTRY_FOLDER_LEFT: walk->menus.pop_back(); break;
    default:                AddFile(menu, name); break;
    }
}
}

static void RemoveStartMenuApplications(T_TASKBAR* bar)
{
    if (t_Menu* applications = FindMenuByItemCode(bar->startMenu, MENU_APPLICATIONS))
        FreeMenuItem(applications);
}

static void BuildStartMenu(T_TASKBAR* bar, const char* user)
{
    const std::string folder = MakeUserPath(user, "StartMenu");
    if (!DirectoryExists(folder.c_str()))
        return;
    const char* title        = GetFieldInMText(&_IntBase.startMenuTexts, TEXT_APPLICATIONS);
    t_Menu*     applications = AddSubMenu(bar->startMenu, title, MENU_APPLICATIONS, MENU_ADD_HEAD);
    if (!applications)
        return;

    // The walk changes the current folder.
    char before[512];
    // Without a known path the buffer holds nothing usable, hence the test before it is set again.
    const bool   known = GetCurrentPath(before);
    T_START_WALK walk  = {bar, {applications}};
    ApplyFuncToDirectory(folder.c_str(), "*.*", AddEntry, DIRECTORY_RECURSE | DIRECTORY_FULL_PATH, &walk);
    if (known)
        SetCurrentPath(before);
}

// The old sub-menu goes first, even if the folder no longer exists; the start menu is then left
// without applications.
void RebuildStartMenu()
{
    T_TASKBAR* bar = CurrentTaskBar();
    if (!bar)
        return;
    RemoveStartMenuApplications(bar);
    BuildStartMenu(bar, _SessionBase.userName);
}
