// The file selector's own list: the drive, the folder, what is in it.
#include <algorithm>
#include <cstdio>
#include <cstring>
#include <string>
#include <vector>

#include "exec/core/log.h"
#include "exec/file/file.h"
#include "host/files/files.h"
#include "intuition/application/extension.h"
#include "intuition/dialog/message_box.h"
#include "intuition/gadget/drop_box.h"
#include "intuition/gadget/gadget_handler.h"
#include "intuition/gadget/list_box.h"
#include "intuition/gadget/string_gadget.h"
#include "intuition/selectors/file_selector_internal.h"
#include "intuition/selectors/selector_texts.h"
#include "picasso/text/text.h"

// Fills the selector with the contents of one folder and turns clicks, typed letters and typed
// paths into a change of folder or a file name. Folder changes made here run through
// OpenSelectorFolder, which resolves the target, stores its full path in the selector's record and
// scans it; the scan filters, sorts and refills the list box. A choice in the list copies the
// selected names into the record's fileName, and the answer or preview works from there. The list
// gadget exists only after AddFileBrowser, and not at all with a view, so code that can run
// without it tests fileList for null.
constexpr uint16_t FILE_ENTRY_FOLDER = 0x100;       // among the flags of a list entry

// Of the interface's icon bank.
constexpr uint16_t ICON_PARENT      = 2;
constexpr uint16_t ICON_FOLDER      = 5;
constexpr uint16_t ICON_FILE        = 18;
// The drive type is added to this number: type 3 gives icon 25. The bank's drive icons must
// therefore stand in the order of the types.
constexpr uint16_t ICON_FIRST_DRIVE = 22;           // by T_DISK_DRIVE::driveType

// --- The list

static bool IsListed(const T_FILE_INFO& entry, const char* pattern)
{
    // The pattern filters files only. Folders have to stay visible under "*.tex" too, or there
    // would be no way down to the files inside them.
    return entry.isFolder ? entry.name != ".svn" : MatchesPattern(entry.name.c_str(), pattern);
}

// Folders come before files, and within each group names are compared without regard to case.
// Names that differ only in case count as equal, and the stable sort leaves those in the order in
// which the folder was read.
static bool ComesBefore(const T_FILE_INFO& a, const T_FILE_INFO& b)
{
    return a.isFolder != b.isFolder ? a.isFolder : CompareNoCase(a.name.c_str(), b.name.c_str()) < 0;
}

static void AddFileEntry(t_gadget* list, const T_FILE_INFO& file)
{
    T_GADGETOBJECTINIT init = {.icon = file.isFolder ? ICON_FOLDER : ICON_FILE, .icon_bank = _IntBase.prefs.iconBank};
    // An extension is never longer than the name it comes from, so the name's length plus the
    // terminator is room enough.
    std::string        extension(file.name.size() + 1, 0);
    GetExtension(extension.data(), file.name.c_str());
    const T_EXTENSION* known = file.isFolder ? nullptr : FindExtension(extension.c_str());
    // An extension without an icon bank of its own keeps the general file icon that was set above.
    if (known && known->iconBank)
    {
        init.icon      = known->icon;
        init.icon_bank = known->iconBank;
    }
    T_LISTBOX_ENTRY* entry = static_cast<T_LISTBOX_ENTRY*>(AddListBoxEntry(&init, &ListBoxOf(list)->entries));
    if (!entry)
        return;
    SetListBoxEntryText(entry, file.name.c_str());
    // The mark is what IsFolderEntry tests later; the entry keeps no other sign that it is a
    // folder.
    entry->flags |= file.isFolder ? FILE_ENTRY_FOLDER : 0;
}

// Without such an entry none is selected.
static void ShowEntry(t_gadget* list, const char* name)
{
    // The position counts within the list box, so this works only once the list has been filled.
    const t_List* entries = &ListBoxOf(list)->entries;
    const t_Node* entry   = FindNode(entries->head, name);
    SetListBoxEntry(list, entry ? GetNodePosition(entries, entry) : -1);
}

void ScanFileSelectorFolder(T_FILE_SELECTOR* selector)
{
    std::vector<T_FILE_INFO> entries;
    if (selector->hasView)
        _IntBase.selectionHandler(&selector->view, FILE_VIEW_SCAN);
    // Null with a view, which has just been told to scan for itself, and also while the record is
    // being set up, before there are gadgets. NewFileSelector scans again at its end for that
    // reason.
    if (!selector->fileList)
        return;
    ListFolder(selector->folder, &entries);
    std::erase_if(entries, [selector](const T_FILE_INFO& entry) { return !IsListed(entry, selector->pattern); });
    std::stable_sort(entries.begin(), entries.end(), ComesBefore);

    // This drops the old entries, so a pointer to one of them must not be used after a scan.
    EmptyListBox(selector->fileList);
    for (const T_FILE_INFO& entry : entries)
        AddFileEntry(selector->fileList, entry);
    // Marks the file in the name field again if the new contents still have it.
    ShowEntry(selector->fileList, selector->fileName);
}

// --- The folder

// A long path shows its end.
static void ShowFolderPath(T_FILE_SELECTOR* selector)
{
    constexpr int32_t MARGINS = 8;

    T_STRING_GADGET* field = StringOf(selector->folderField);
    const char*      first = selector->folder;
    // Drops one leading part of the path at a time until the rest fits. "C:\Work\Tracks" is tried
    // whole, then as "\Work\Tracks" from offset 2, then as "\Tracks" from offset 7. If not even
    // the last part fits, first ends at the terminator and the field shows the path from its
    // start.
    while (*first && GetFontStringWidth(selector->folderField->font, first) > selector->folderField->rect.w - MARGINS)
        first += strcspn(first + 1, "\\") + 1;
    field->firstVisible = static_cast<int16_t>(*first ? first - selector->folder : 0);
}

// Takes full and relative paths, ".." included, the latter seen from the selector's own folder. On
// false the record and the list are as they were, though the thread's current folder may have
// moved; the next call sets it again before it resolves anything.
bool OpenSelectorFolder(T_FILE_SELECTOR* selector, const char* folder)
{
    // The current folder is the thread's: others may have changed it.
    SetCurrentPath(selector->folder);
    if (!SetCurrentPath(folder))
        return false;
    // Reading the path back turns a relative one into the full path that the record has to hold.
    const std::string path = GetCurrentFolder();
    if (path.size() >= sizeof(selector->folder))
        return false;

    // A copy, because the next line overwrites the folder and the old one is needed below to find
    // where the user came from.
    const std::string left = selector->folder;
    snprintf(selector->folder, sizeof(selector->folder), "%s", path.c_str());
    ScanFileSelectorFolder(selector);
    if (!selector->fileList)
        return true;
    ShowFolderPath(selector);
    // On the way up, the folder just left is selected: from "C:\Work\Tracks" to "C:\Work" the
    // entry "Tracks" is marked. This has to follow the scan, which selects by file name and would
    // undo it.
    if (left.size() > path.size() && left.starts_with(path))
        ShowEntry(selector->fileList, left.substr(left.rfind('\\') + 1).c_str());
    return true;
}

// "Green" means "Green.vsf" where that is the type and the only one that exists.
static void CompleteFileName(T_FILE_SELECTOR* selector)
{
    // The part of the pattern from its first dot is appended: "*.vsf" gives ".vsf". A pattern
    // without a dot appends nothing, and the name stays as it is.
    const std::string whole  = std::string(selector->fileName) + (selector->pattern + strcspn(selector->pattern, "."));
    const auto        exists = [selector](const char* name) { return FileExists(MakeFilename(selector->folder, name)->text); };
    // If neither name exists the typed one is kept, so a new file to be saved gets no extension
    // here.
    if (!exists(selector->fileName) && exists(whole.c_str()))
        snprintf(selector->fileName, sizeof(selector->fileName), "%s", whole.c_str());
}

static void TellFolderError(t_Window* window, const std::string& folder)
{
    // Text 4 is a format string and must have one %s, for the folder.
    NewMsgBox(window, SelectorText(SELECTOR_FILE, 3), FormatText(SelectorText(SELECTOR_FILE, 4), folder.c_str()),
              BOX_OK | BOX_WIDE | BOX_ICON_ERROR, 0);
}

// Returns true when fileName is left holding a name to answer with. False means that the selector
// stays open: the field was empty, the text was a folder that is now shown, or its folder part
// could not be opened and the user has been told.
bool TakeTypedPath(t_Window* window, T_FILE_SELECTOR* selector)
{
    char* name = selector->fileName;
    if (*name == 0)
        return false;
    // The whole text is tried as a folder first, so ".." or "Tracks" moves the list instead of
    // being answered as a file.
    if (OpenSelectorFolder(selector, name))
    {
        *name = 0;
        return false;
    }
    // A copy, since the name is later written back into the buffer it was read from.
    const std::string typed = name;
    const size_t      end   = typed.find_last_of("\\/");
    if (end != std::string::npos)
    {
        // The separator stays on the folder part, so "\Green.tex" opens "\" and not an empty path.
        // The message below leaves it out.
        if (!OpenSelectorFolder(selector, typed.substr(0, end + 1).c_str()))
        {
            TellFolderError(window, typed.substr(0, end));
            return false;
        }
        // "Tracks\Green.tex" has by now opened "Tracks", and only "Green.tex" remains in the
        // field.
        snprintf(name, sizeof(selector->fileName), "%s", typed.c_str() + end + 1);
    }
    CompleteFileName(selector);
    return true;
}

// --- Choosing

static bool IsFolderEntry(const T_LISTBOX_ENTRY* entry)
{
    return (entry->flags & FILE_ENTRY_FOLDER) != 0;
}

// The selected files go into the name field. Returns their number.
static uint32_t TakeSelectedNames(T_FILE_SELECTOR* selector)
{
    std::string names;
    uint32_t    count = 0;
    for (const T_LISTBOX_ENTRY* entry : ListBoxOf(selector->fileList)->entries)
    {
        // The 1 stands for the comma, and ">=" keeps a byte for the terminator. A name that
        // doesn't fit is left out whole, while a shorter one after it may still go in.
        if (!(entry->flags & ENTRY_SELECTED) || IsFolderEntry(entry) ||
            names.size() + strlen(entry->name) + 1 >= sizeof(selector->fileName))
            continue;
        names += (count++ > 0 ? "," : "") + std::string(entry->name);
    }
    // With no file selected, as after a click on a folder, the name field keeps its text.
    if (count > 0)
        snprintf(selector->fileName, sizeof(selector->fileName), "%s", names.c_str());
    return count;
}

// Handles a single click, a typed letter (open is false) and a double click (open is true).
// Returns 0 only if no entry is current or the answer itself yields 0.
static uint32_t ChooseInList(t_Window* window, T_FILE_SELECTOR* selector, bool open)
{
    t_gadget*        list    = selector->fileList;
    T_LISTBOX_ENTRY* current = GetListBoxCurrentEntry(list);
    if (!current)
        return 0;
    if (open && IsFolderEntry(current))
    {
        // The name is passed as a copy because the entry disappears when the folder is scanned.
        OpenSelectorFolder(selector, std::string(current->name).c_str());
        return 1;
    }

    // A second click on the only choice would take it back.
    if (!(selector->flags & FILE_SELECTOR_MULTIPLE))
        SetListBoxEntry(list, ListBoxOf(list)->current);
    // This must come before the answer, which reads its name from the field filled here.
    const uint32_t count = TakeSelectedNames(selector);
    if (open)
        return AnswerFileSelector(window, selector);
    // A preview is asked for exactly one file; folders and multiple selections raise none.
    if (count == 1)
        GenerateRequesterPreview(window);
    return 1;
}

// Selects the next entry that begins with the character. It returns 0 if the list isn't the
// current gadget or nothing matches, so that the key can be used elsewhere.
uint32_t TypeInFileList(t_Window* window, T_FILE_SELECTOR* selector, char character)
{
    t_gadget* list = selector->fileList;
    if (!list || GetCurrentGadget(window) != list)
        return 0;
    const T_LIST_BOX* box   = ListBoxOf(list);
    const int32_t     count = static_cast<int32_t>(CountListEntries(&box->entries));
    for (int32_t step = 1; step <= count; ++step)
    {
        // The search starts after the current entry and wraps: from 4 among 6 it looks at 5, 0, 1,
        // 2, 3 and finally 4 itself. Typing the same letter again thus steps through its entries.
        // An empty list never enters the loop, so the division by count is sound.
        const int32_t index = (box->current + step) % count;
        if (ToLowerChar(GetListBoxEntry(list, index)->name[0]) != ToLowerChar(character))
            continue;
        SetListBoxEntry(list, index);
        return ChooseInList(window, selector, false);
    }
    return 0;
}

// --- Drives

static void FillDriveBox(t_Gaget_Handler* gadgets, t_gadget* box)
{
    constexpr uint32_t LETTER_ZERO = '@';       // drive 1 is A:

    int32_t current = 0;
    int32_t place   = 0;
    // Entries are added in the order of the drive list, so a position in the box is also a
    // position in that list. ChooseDrive relies on this.
    for (const T_DISK_DRIVE* drive = GetFirstDrive(); drive; drive = NextOf(drive), ++place)
    {
        // Drive number 3 gives '@' + 3, which is 'C'.
        NewListEntry(gadgets, FormatText("%s (%c:)", drive->label, static_cast<char>(drive->number + LETTER_ZERO)),
                     {.type = GADGET_TYPE_DROP_BOX, .icon = static_cast<uint16_t>(ICON_FIRST_DRIVE + drive->driveType),
                      .icon_bank = _IntBase.prefs.iconBank, .entry_list = &DropBoxOf(box)->entries});
        if (drive->number == GetCurrentDrive())
            current = place;
    }
    UpdateDropBox(box, current);
}

// A drive opens at its root.
static void ChooseDrive(T_FILE_SELECTOR* selector)
{
    // The box's current position is used as the number of steps into the drive list; the two must
    // keep the same order.
    const t_List*       drives = FindListFromNode(GetFirstDrive());
    const T_DISK_DRIVE* drive  =
        static_cast<T_DISK_DRIVE*>(StepListEntries(drives, static_cast<uint32_t>(DropBoxOf(selector->driveBox)->current)));
    if (SetCurrentDrive(drive->number))
        OpenSelectorFolder(selector, "\\");
}

// Expects the file list's item or the drive box's: whatever isn't the list is taken as a choice of
// drive.
uint32_t FileBrowserMessage(t_Window* window, T_FILE_SELECTOR* selector, uint32_t item, uint32_t message)
{
    // The list box reports only button-down and double click, so what isn't a double click is a
    // plain selection.
    if (item == FILE_ITEM_FILES)
        return ChooseInList(window, selector, message == ACT_LMOUSE_DBL);
    ChooseDrive(selector);
    return 1;
}

// --- Creation

void AddFileBrowser(t_Window* window, T_FILE_SELECTOR* selector)
{
    constexpr int16_t PARENT_WIDTH = 24;

    t_Gaget_Handler* gadgets = FindGadgetHandler(window);
    const int16_t    height  = static_cast<int16_t>(SelectorRowHeight());
    selector->parentButton   =
        NewGadget(gadgets, "", {.type = GADGET_TYPE_BUTTON, .base_height = height, .base_width = PARENT_WIDTH, .icon = ICON_PARENT,
                                .item_code = FILE_ITEM_PARENT, .flags = GADGET_FLAGS_ICON, .icon_bank = _IntBase.prefs.iconBank,
                                .hover_text = SelectorText(SELECTOR_FILE, 2)});
    // Passive and without an item code: it only displays the record's folder.
    selector->folderField    = NewGadget(gadgets, "Folder",
                                         {.type = GADGET_TYPE_STRING, .max = sizeof(selector->folder) - 1, .flags = GADGET_FLAGS_PASSIVE,
                                          .type_data = selector->folder, .data_size = sizeof(selector->folder)});
    selector->driveBox       = NewGadget(gadgets, "Drive",
                                         {.type = GADGET_TYPE_DROP_BOX, .item_code = FILE_ITEM_DRIVE, .flags = GADGET_FLAGS_ICON});
    selector->fileList       = NewGadget(gadgets, "List Box",
                                         {.type = GADGET_TYPE_LIST_BOX, .base_height = height, .item_code = FILE_ITEM_FILES,
                                          .flags = GADGET_FLAGS_ICON, .action = ACT_LMOUSE_DOWN | ACT_LMOUSE_DBL});
    // Only the drives are filled in here. The files come with the scan at the end of
    // NewFileSelector, after the gadgets have been laid out.
    FillDriveBox(gadgets, selector->driveBox);
    SetListBoxFlags(ListBoxOf(selector->fileList), selector->flags & FILE_SELECTOR_MULTIPLE ? LIST_MULTIPLE : 0);
}

static void PlaceInArea(t_gadget* gadget, int32_t x, int32_t y, int32_t w, int32_t h)
{
    gadget->base.x = static_cast<int16_t>(x);
    gadget->base.y = static_cast<int16_t>(y);
    ResizeGadget(gadget, w, h);
}

// Two rows above the files: the drive with the way up, below it the folder.
void LayoutFileBrowser(T_FILE_SELECTOR* selector, const T_RPOS& area)
{
    const int32_t row     = SelectorRowHeight();
    const int32_t button  = selector->parentButton->rect.w;
    // With rows of 20, a margin of 4 and an area 200 high from y 10, the folder stands at 34, the
    // list at 58, and the list gets the remaining 152.
    const int32_t folderY = area.y + row + SELECTOR_MARGIN;
    const int32_t listY   = folderY + row + SELECTOR_MARGIN;
    PlaceInArea(selector->driveBox, area.x, area.y, area.w - button - SELECTOR_MARGIN, row);
    PlaceInArea(selector->parentButton, area.x + area.w - button, area.y, button, row);
    PlaceInArea(selector->folderField, area.x, folderY, area.w, selector->folderField->rect.h);
    PlaceInArea(selector->fileList, area.x, listY, area.w, area.y + area.h - listY);
    // The field's width may have changed, and with it how much of the path fits.
    ShowFolderPath(selector);
}
