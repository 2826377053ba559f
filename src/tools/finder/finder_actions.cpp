// What happens to a Finder's objects: opening, dropping and deleting. Each works on a copy of what is marked, since a question
// or another tool lets passes run, and the folder may be read anew meanwhile.
#include "exec/exec.h"
#include "intuition/intuition.h"
#include "picasso/texture/bank.h"
#include "tools/finder/finder.h"

// Turns marked objects into work for the rest of the system: applications to start, files to
// transfer or delete, shortcut files to write. Marked and PathOf supply the objects and their full
// paths. QueryDrop chooses an action while the pointer moves and leaves its target in
// m_dropTarget; DropOn reads that target later, before EndGesture clears it. The file operations
// give their failures to Report, which also has the Finders scan again.
constexpr int32_t CASCADE = 16;     // pixels between windows that open together

std::vector<T_FINDER_OBJECT> cFinder::Marked() const
{
    std::vector<T_FINDER_OBJECT> marked;
    std::ranges::copy_if(m_view.objects, std::back_inserter(marked), &T_FINDER_OBJECT::marked);
    return marked;
}

// What isn't on disk has no folder to be joined to, so its name alone is the place.
std::string cFinder::PathOf(const T_FINDER_OBJECT& object) const
{
    return object.IsOnDisk() ? ChildPath(RealFolderOf(m_path), object.name) : object.name;
}

// --- Talking to the user

// A child of the desktop would lie behind all other windows.
uint32_t cFinder::BoxPlace() const
{
    return m_mode == FINDER_FOLDER ? 0u : BOX_FREESTANDING;
}

// Any answer but OK counts as a no. The window may close or show another folder while the question
// is up, so a caller has to check that again or use values it took before.
bool cFinder::Confirm(const std::string& title, const std::string& question)
{
    return Ask(title, question, BOX_YES_NO | BOX_ICON_QUESTION | BOX_DEFAULT_1 | BoxPlace()) == ACT_REQUESTER_OK;
}

// Each name brings its own line break, so the list can be put straight behind a question. Beyond
// eight paths the number is the total, not the rest: ten paths give eight names and "... (10)".
static std::string ListOfNames(const std::vector<std::string>& paths)
{
    constexpr size_t MOST = 8;

    std::string list;
    for (size_t i = 0; i < std::min(paths.size(), MOST); ++i)
        list += '\n' + NameOf(paths[i]);
    return paths.size() > MOST ? list + Formatted("\n... (%zu)", paths.size()) : list;
}

// The scan is asked for even if nothing failed, since a transfer that went well changes folders
// which other Finders may show.
void cFinder::Report(const T_FAILED_PATHS& failed)
{
    for (cFinder* finder : All())
        finder->m_mustScan = true;
    for (const std::string& path : failed)
        myprintf(1, "Finder: failed on %s", path.c_str());
    if (!failed.empty() && IsOpen())
        Tell(m_shared->texts[TEXT_FAILED_TITLE], m_shared->texts[TEXT_FAILED] + ListOfNames(failed), BOX_ICON_ERROR | BoxPlace());
}

// --- Opening

static t_Window* Start(const std::string& application, const std::string& file, int32_t offset)
{
    T_CREATE_APPLICATION create = InFreeCorner(offset);
    // The structure borrows the characters, so the string must live until RunApplication returns.
    create.file                 = file.empty() ? nullptr : file.c_str();
    t_Window* window            = RunApplication(application.c_str(), &create);
    if (!window)
        return nullptr;
    // A requester that the new window put up while opening loses its place when that window is
    // made active, so it is made active again. A box of some other window isn't.
    t_Window* message = IGetActiveWindow();     // about the file, perhaps
    ISetActiveWindow(window);
    if (message && message->parent == window && RequesterOf(message))
        ISetActiveWindow(message);
    return window;
}

// By its library, or a built-in one by its name.
static void StartApplication(const std::string& name)
{
    for (const T_REGISTERED_APPLICATION* registered : _ApplicationBase.registered)
    {
        const char* library = registered->application->library;
        // An application without a library is compared by its registered name. The first match
        // ends the search, even if its window doesn't open.
        if (CompareNoCase(library ? library : registered->name, name.c_str()) == 0)
        {
            Start(registered->name, "", 0);
            return;
        }
    }
    ReportMissingApplication(name.c_str(), SESSION_START_USER);
}

void cFinder::OpenFolder(const std::string& place, int32_t offset)
{
    // A file selector goes there in place whatever the setting says, a folder's window only with
    // sameWindow. In the other modes a new Finder starts, and this one stays where it is.
    if (m_mode == FINDER_IN_SELECTOR || (m_mode == FINDER_FOLDER && m_shared->settings.sameWindow))
        GoTo(place);
    else
        Start(m_shared->application, place, offset);
}

// The kind may come from a shortcut's file, and be none.
void cFinder::OpenTarget(uint16_t kind, const std::string& path, int32_t offset)
{
    if (kind == OBJECT_DRIVE || kind == OBJECT_FOLDER || kind == OBJECT_COMPUTER)
        OpenFolder(path, offset);
    if (kind == OBJECT_APPLICATION)
        StartApplication(NameOf(path));
    const T_EXTENSION* extension = kind == OBJECT_FILE ? FindExtension(ExtensionOf(path).c_str()) : nullptr;
    if (extension && extension->application)
        Start(extension->application->name, path, offset);
}

// The loop stops once this Finder has closed or shows another folder than at the start. With
// sameWindow set, the first of three marked folders is entered and the other two are left.
void cFinder::OpenMarked()
{
    constexpr size_t MANY = 100;        // thousands of pictures, each in its window, take all memory

    const std::vector<T_FINDER_OBJECT> marked = Marked();
    const std::string                  place  = m_path;
    // In a file selector, opening a file means choosing it: its name is filled in first, then the
    // parent gets an OK. With only folders marked the code goes on and enters one.
    if (m_selector && std::ranges::any_of(marked,
                                          [](const T_FINDER_OBJECT& object) { return object.kind >= OBJECT_FILE && object.IsOnDisk(); }))
    {
        FinderPreview();
        if (IsOpen())
            SendWindowMessage(Window()->parent, REQUESTER_ITEM_OK, ACT_LMOUSE_UP, nullptr);
        return;
    }
    // Exactly 100 objects still open without a question, 101 don't.
    if (marked.size() > MANY &&
        !Confirm(m_shared->texts[TEXT_QUESTION_TITLE],
                 Formatted(CheckedFormat(m_shared->texts[TEXT_MARKED], "%d"), static_cast<int>(marked.size()))))
        return;
    int32_t offset = 0;
    for (const T_FINDER_OBJECT& object : marked)
    {
        if (!IsOpen() || m_path != place)
            return;
        // Runs 16, 32 and so on to 256; then 256 % 256 + 16 starts again at 16, so the windows
        // don't wander off ever farther.
        offset = offset % (16 * CASCADE) + CASCADE;
        if (object.shortcut)
            OpenTarget(object.shortcut->kind, JoinPath(object.shortcut->folder, object.shortcut->name), offset);
        else
            OpenTarget(object.kind, PathOf(object), offset);
    }
}

// The root of a drive has an empty last name, so its parent is COMPUTER_PATH. Other paths lose
// their last part.
void cFinder::OpenParent()
{
    if (m_mode == FINDER_DESKTOP || m_mode == FINDER_QUICK_LAUNCH || m_path == DESKTOP_PATH)
        return;
    if (m_path == COMPUTER_PATH)
        Tell(COMPUTER_PATH, "You are at the root of your machine. To see the desktop, minimise all open windows.",
             BOX_ICON_INFORMATION | BoxPlace());
    else
        OpenFolder(NameOf(m_path).empty() ? COMPUTER_PATH : FolderOf(m_path), 0);
}

// --- Dropping

// There is one drive, so a plain drag is a move.
T_DROP_ACTION cFinder::QueryDrop(const T_FINDER_OBJECT& dragged, bool isOwn)
{
    // Over its own window the marked objects are passed over, or the dragged object would be found
    // as its own target.
    T_FINDER_OBJECT* target = ObjectAtPointer(!isOwn);
    const bool       isFile = dragged.kind == OBJECT_FILE || dragged.kind == OBJECT_FOLDER;
    const bool       takes  = target ? target->kind == OBJECT_FOLDER || target->kind == OBJECT_DRIVE : !isOwn && m_path != COMPUTER_PATH;
    T_DROP_ACTION    action = DROP_NOTHING;
    // A file under the pointer is tested first, so dropping there means opening even with Ctrl
    // held. Where the place takes objects, whatever is neither file nor folder becomes a shortcut.
    if (target && target->kind == OBJECT_FILE && dragged.kind != OBJECT_COMPUTER)
        action = DROP_OPEN;
    else if (takes && isFile && m_mode != FINDER_QUICK_LAUNCH)
        action = GetKeyboardFlags() & QUALIFIER_CTRL ? DROP_COPY : DROP_MOVE;
    else if (takes)
        action = DROP_SHORTCUT;
    m_dropTarget = action == DROP_NOTHING ? nullptr : target;
    return action;
}

void cFinder::DropOn(t_Window* window, T_DROP_ACTION action)
{
    cFinder*          finder = ToolOf<cFinder>(window);
    // Has to come before EndGesture, which sets m_dropTarget to null: a drop on a folder's icon
    // would otherwise land in the folder around it.
    const std::string into   = !finder ? "" : finder->m_dropTarget ? finder->PathOf(*finder->m_dropTarget) : RealFolderOf(finder->m_path);
    EndGesture();

    std::vector<std::string> paths;
    for (const T_FINDER_OBJECT& object : Marked())
        if (object.IsOnDisk())
            paths.push_back(PathOf(object));
    if (action == DROP_COPY || action == DROP_MOVE)
        Transfer(paths, into, action == DROP_MOVE);
    else if (action == DROP_SHORTCUT)
        MakeShortcuts(into);
    else if (action == DROP_OPEN && finder)
        OpenMarked();
    else if (action == DROP_OPEN)
        SendDroppedFiles(window, paths);
}

void cFinder::Transfer(const std::vector<std::string>& paths, const std::string& folder, bool move)
{
    T_TRANSFER transfer = {.sources = paths, .folder = folder, .move = move};
    // The question comes before TransferFiles. Yes replaces the namesakes, No goes on with replace
    // false, and Cancel leaves with nothing transferred or scanned.
    if (const std::vector<std::string> namesakes = FindNamesakes(transfer); !namesakes.empty())
    {
        const uint32_t answer = Ask(m_shared->texts[TEXT_REPLACE_TITLE], m_shared->texts[TEXT_REPLACE] + ListOfNames(namesakes),
                                    BOX_YES_NO_CANCEL | BOX_ICON_QUESTION | BOX_DEFAULT_2 | BoxPlace());
        if (answer == ACT_REQUESTER_CANCEL)
            return;
        transfer.replace = answer == ACT_REQUESTER_OK;
    }
    Report(TransferFiles(transfer));
}

// None replaces a file.
void cFinder::MakeShortcuts(const std::string& folder)
{
    T_FAILED_PATHS failed;
    for (const T_FINDER_OBJECT& object : Marked())
    {
        // A shortcut made from a shortcut copies the inner target, so no chain arises. Otherwise
        // the target is split into folder and name, which OpenMarked joins again.
        const T_SHORTCUT  shortcut = object.shortcut ? *object.shortcut
                                                     : T_SHORTCUT{.name = object.name,
                                                                  .folder = object.IsOnDisk() ? RealFolderOf(m_path) : "",
                                                                  .iconBank = object.iconBank->name,
                                                                  .icon = object.icon, .kind = object.kind};
        const std::string path     = ChildPath(folder, object.label + ".short");
        // A file that is there already counts as a failure, and the other shortcuts are still
        // written.
        if (FileExists(path.c_str()) || !FinderWriteShortcut(path, shortcut))
            failed.push_back(path);
    }
    Report(failed);
}

// --- Deleting

void cFinder::DeleteMarked()
{
    std::vector<std::string> paths;
    for (const T_FINDER_OBJECT& object : Marked())
    {
        if (object.kind == OBJECT_DRIVE)
        {
            Confirm("Drive deletion", "Do you really want to format this drive?");      // whatever the answer, nothing is
            return;
        }
        if (object.IsOnDisk())
            paths.push_back(PathOf(object));
    }
    if (paths.empty())
        return;
    const cTexts&     texts    = m_shared->texts;
    // One object is named in the sentence, several are counted and listed. The deletion takes the
    // whole of paths, including those beyond the eighth name.
    const std::string question = paths.size() == 1 ? texts.With(TEXT_DELETE_ONE, NameOf(paths[0]))
                                                   : Formatted(CheckedFormat(texts[TEXT_DELETE_SEVERAL], "%d"),
                                                               static_cast<int>(paths.size())) + ListOfNames(paths);
    if (Confirm(texts[TEXT_DELETE_TITLE], question))
        Report(DeleteFiles(paths));
}
