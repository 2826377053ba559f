// Hoardex, the resource builder: blocks as documents, filled from a folder that is dropped on them.
#include "exec/file/file.h"
#include "intuition/intuition.h"
#include "plugins/hoardex/block.h"
#include "tools/frame/file_menu.h"
#include "tools/frame/frame.h"

namespace
{
// Shows blocks as trees in document windows and lets the user fill, trim and save them. The tool
// opens or creates a block and hands it to a new document, which from then on has to remove it.
// The branches of a document's tree point into the entry lists of its block, so each change to one
// is matched in the other, in an order that leaves no branch in use with a dead entry. What is
// dropped on the tool is opened as a file, while a folder dropped on a document is scanned into
// it.
enum T_ITEM : uint32_t
{
    ITEM_TREE = 1, ITEM_RECENT,
    ITEM_NEW = 257, ITEM_OPEN, ITEM_CLOSE, ITEM_SAVE, ITEM_SAVE_AS, ITEM_SAVE_ALL, ITEM_EXIT,
    ITEM_OPTION = 512,
    ITEM_ABOUT  = 0xB00,
    MENU_FILE = 0xE000, MENU_OPTIONS = 0xE002, MENU_HELP,
};

// The values are positions in the texts that cHoardex loads as "ResourceBuilder", so their order
// has to follow that of the texts.
enum T_TEXT : uint32_t
{
    TEXT_SAVE_TITLE, TEXT_SAVE, TEXT_CANCEL, TEXT_SCAN_TITLE, TEXT_BUILDING, TEXT_SCANNING, TEXT_QUESTION_TITLE,
    TEXT_QUESTION, TEXT_UNTITLED,
    TEXT_OPEN_TITLE, TEXT_OPEN, TEXT_ABOUT_TITLE, TEXT_ABOUT, TEXT_FILE, TEXT_NEW, TEXT_CLOSE, TEXT_SAVE_AS, TEXT_SAVE_ALL, TEXT_EXIT,
    TEXT_OPTIONS, TEXT_OPTION, TEXT_HELP, TEXT_ABOUT_ITEM, TEXT_NOT_OPENED,
};

// The third place is 0 because this tool has no item that closes all documents.
constexpr T_FILE_ITEMS FILE_ITEMS = {MENU_FILE, ITEM_CLOSE, 0, ITEM_SAVE, ITEM_SAVE_AS, ITEM_SAVE_ALL, ITEM_EXIT, ITEM_RECENT};

std::string BlocksFolder()
{
    return MakePathFromResources("Blocks")->text;
}

// --- A document

// Each branch has its entry as object, and the list of that as context.
void AddBranches(t_List* branches, T_BLOCK_ENTRIES* entries)
{
    constexpr uint16_t ICON_FOLDER = 5, ICON_FILE = 18;     // of the interface
    for (T_BLOCK_ENTRY& entry : *entries)
    {
        // Folders skip the lookup, so a folder called "notes.txt" still gets the folder icon. A
        // file whose extension is unknown, or has no icon bank, falls back to the plain file icon.
        const T_EXTENSION* kind    = entry.isFolder ? nullptr : FindExtension(ExtensionOf(entry.name).c_str());
        const bool         isKnown = kind && kind->iconBank;
        T_TREE_ENTRY*      branch  = NewBranch(branches, isKnown ? kind->iconBank : _IntBase.prefs.iconBank, entry.name.c_str(),
                                               isKnown ? kind->icon : entry.isFolder ? ICON_FOLDER : ICON_FILE);
        // Gives up only this list. The callers further up go on with their next entries.
        if (!branch)
            return;
        branch->object  = &entry;
        // DeleteCurrent needs the list as well as the entry, since an entry doesn't know which
        // list holds it.
        branch->context = entries;
        // The entries of a file are empty, so the recursion ends there.
        AddBranches(&branch->children, &entry.entries);
    }
}

// Takes over the block it is given: Open removes it when the window can't be opened, and OnClosed
// does so otherwise.
class cBlockDocument : public cDocumentWindow
{
public:
    cBlockDocument(cTool* tool, const cTexts& texts, T_BLOCK* block)
        : cDocumentWindow(tool, {"blk", BlocksFolder(), 1, texts[TEXT_QUESTION_TITLE], texts[TEXT_QUESTION], texts[TEXT_SAVE_TITLE]}),
          m_texts(texts), m_block(block)
    {
    }

    void Open(const std::string& path)
    {
        // Held in a local so that the failure path below reads no member after the window has
        // failed to open.
        T_BLOCK* block = m_block;
        // An empty path marks a block that was just created and has no file yet. Its resource name
        // serves as the title.
        if (path.empty())
            SetUntitled(block->name);
        else
            SetFile(path);
        if (!OpenDocumentWindow(IDCMP_RECEIVE_OBJECT | IDCMP_WINDOW_RESIZE))
        {
            RemoveResource(block);
            return;
        }
        // Until here m_tree is null, which is why OnMessage tests it before it places the tree on
        // a resize.
        m_tree = Add(GADGET_TYPE_TREE, "My Tree", ITEM_TREE, TreeArea());
        AddBranches(&TreeOf(m_tree)->root, &m_block->entries);
    }

private:
    T_RPOS TreeArea() const
    {
        constexpr int32_t MARGIN = 4;
        // A very small window would give a negative size: an inner width of 6 less the two margins
        // is -2, which becomes 1.
        return Area(MARGIN, MARGIN, std::max(Window()->user.w - 2 * MARGIN, 1), std::max(Window()->user.h - 2 * MARGIN, 1));
    }

    // What was there stays when the scan is cancelled.
    void Scan(const std::string& folder)
    {
        // A dropped file ends here, before a progress window appears.
        if (!DirectoryExists(folder.c_str()))
            return;
        t_Window* progress = NewProgressBar(m_texts[TEXT_SCAN_TITLE], 3);
        UpdateProgressBar(progress, 1, m_texts[TEXT_SCANNING]);
        // UpdateProgressBar answers true to stop, while the scan goes on with true, hence the
        // negation.
        auto entries = ScanBlockFolder(folder,
                                       [progress](const std::string& name) { return !UpdateProgressBar(progress, 2, name.c_str()); });
        UpdateProgressBar(progress, 3, m_texts[TEXT_BUILDING]);
        // There is no result when the scan was given up. The document is asked again whether it is
        // open, since the tree and the block may only be touched while it is.
        if (entries && IsOpen())
        {
            t_Tree* tree = TreeOf(m_tree);
            // The branches go first, because the assignment below frees the entries they point at.
            EmptyList(&tree->root, 0);
            m_block->folder  = folder;
            m_block->entries = std::move(*entries);
            AddBranches(&tree->root, &m_block->entries);
            // The old position and scroll offset belonged to the tree that has gone.
            tree->current = tree->top = 0;
            tree->flags |= TREE_RECOUNT;
            SetModified();
        }
        // Reached with and without a result, so the progress window never outlives the scan.
        KillProgressBar(progress);
    }

    void DeleteCurrent()
    {
        t_Tree*       tree = TreeOf(m_tree);
        T_BRANCHINFO  way  = {};
        T_TREE_ENTRY* first  = FirstOf(tree->root);
        // An empty tree has no first branch and a negative position means no choice. In both cases
        // nothing is deleted.
        T_TREE_ENTRY* branch = first && tree->current >= 0 ? GetBranchEntry(first, uint32_t(tree->current), &way) : nullptr;
        if (!branch)
            return;
        auto* entries = static_cast<T_BLOCK_ENTRIES*>(branch->context);
        // Compares addresses, not names, so just the chosen entry goes, and with it everything
        // below it. The branch is removed afterwards, because its object is still needed for the
        // search.
        entries->remove_if([branch](const T_BLOCK_ENTRY& entry) { return &entry == branch->object; });
        RemoveTreeContents(branch);
        tree->flags |= TREE_RECOUNT;
        SetModified();
    }

    uint32_t OnMessage(uint32_t item, uint32_t message, void* data) override
    {
        // Only files and folders from outside are taken here. Other dropped objects go on to the
        // base class.
        if (message == ACT_RECEIVE_OBJECT && item == DROPPED_FILE)
            Scan(DroppedPath(item, data));
        else if (message == ACT_KEY && item == KEY_DELETE)
            DeleteCurrent();
        else if (message == ACT_WINDOW_RESIZE && m_tree)
            Place(m_tree, TreeArea());
        else
            return cDocumentWindow::OnMessage(item, message, data);
        return 1;
    }

    bool Write(const std::string& path) override { return SaveResourceAs(m_block, path.c_str()) != 0; }
    void OnClosed() override { RemoveResource(m_block); }

    cTexts    m_texts;
    T_BLOCK*  m_block;
    t_gadget* m_tree = nullptr;
};

// --- The tool

class cHoardex : public cTool
{
public:
    t_Window* Open(const T_CREATE_APPLICATION* create)
    {
        if (!OpenTool(create, "Resource builder", IDCMP_MENU_OPEN | IDCMP_RECEIVE_OBJECT | IDCMP_FIRSTTIME_RUN))
            return nullptr;
        AddRecentFileType(State(), 1, 4);
        // Comes before SetOption, which ticks an item in these menus.
        AddMenus();
        cByteReader settings = OpenSetup("AppResource");
        settings.Seek(OPTION_OFFSET);
        SetOption(settings.Read<uint32_t>() != 0);
        RestoreWindows();
        OpenDocument(FileToOpen(create));
        return Window();
    }

    void OpenDocument(const std::string& path)
    {
        // No path means that there is nothing to open, as when the tool is started without a file.
        // A file that already has a document is brought forward, so that two documents don't edit
        // the same one.
        if (path.empty() || ActivateDocument(this, path))
            return;
        if (auto* block = OpenResourceAs<T_BLOCK>(BlockList(), path.c_str(), RES_FULL_PATH | RES_OWN_NAME))
            (new cBlockDocument(this, m_texts, block))->Open(path);
        else
            Tell(Title(), m_texts.With(TEXT_NOT_OPENED, path), BOX_ICON_ERROR);
    }

private:
    // In the stored record; the rest means something only while the tool runs.
    static constexpr uint32_t SIZE_OFFSET = 12, OPTION_OFFSET = 24, RECORD_SIZE = 28;

    void AddMenus()
    {
        const cTexts&    t       = m_texts;
        const T_MENU_ROW menus[] = {
            {0, t[TEXT_FILE], MENU_FILE, 'F'},
            {1, t[TEXT_NEW], ITEM_NEW, 'N'}, {1, t[TEXT_OPEN], ITEM_OPEN, 'O'}, {1, t[TEXT_CLOSE], ITEM_CLOSE, 'C'}, {1},
            {1, t[TEXT_SAVE], ITEM_SAVE, 'S'}, {1, t[TEXT_SAVE_AS], ITEM_SAVE_AS, 'a'}, {1, t[TEXT_SAVE_ALL], ITEM_SAVE_ALL, 'l'}, {1},
            {1, t[TEXT_EXIT], ITEM_EXIT, 'x'},
            {0, t[TEXT_OPTIONS], MENU_OPTIONS, 'O'},
            {1, t[TEXT_OPTION], ITEM_OPTION, 'C'},
            {0, t[TEXT_HELP], MENU_HELP, 'H'},
            {1, t[TEXT_ABOUT_ITEM], ITEM_ABOUT, 'A'},
        };
        BuildMenus(Window(), menus);
    }

    void WriteSettings(cRecordWriter& record) override
    {
        // Writes the layout that Open reads: zeros up to 12, the size 28 in bytes 12 to 15, 24 -
        // 16 = 8 more zeros, and the option in bytes 24 to 27. That makes 28 bytes, so RECORD_SIZE
        // has to grow with any field added behind.
        record.Zeros(SIZE_OFFSET);
        record.Write(RECORD_SIZE);
        record.Zeros(OPTION_OFFSET - record.Size());
        // Widened to 32 bits, because Open reads it back as such.
        record.Write(uint32_t{m_option});
    }

    void SetOption(bool on)
    {
        // Changes the member and the tick together, so that the menu can't disagree with what
        // WriteSettings stores.
        m_option = on;
        CheckMenuItem(Window(), ITEM_OPTION, on);
    }

    void NewDocument()
    {
        // Counts up before use, so the first name ends in "-1". Numbers are not used again while
        // the tool runs.
        const std::string name = Formatted("%s-%d", m_texts[TEXT_UNTITLED], ++m_untitled);
        if (auto* block = static_cast<T_BLOCK*>(CreateResource(BlockList(), name.c_str(), nullptr, RES_OWN_NAME)))
            (new cBlockDocument(this, m_texts, block))->Open({});
    }

    void AskAndOpen()
    {
        const std::string folder = BlocksFolder();
        // Makes sure that the folder the dialog starts in exists, even before a first block has
        // been saved.
        MakeEntireDirectory(folder.c_str());
        OpenDocument(AskForFile({.title = m_texts[TEXT_OPEN_TITLE], .okText = m_texts[TEXT_OPEN], .cancelText = m_texts[TEXT_CANCEL],
                                 .folder = folder.c_str(), .defaultPattern = "*.blk"}));
    }

    uint32_t OnMessage(uint32_t item, uint32_t message, void* data) override
    {
        if (message == ACT_RECEIVE_OBJECT)
            OpenDocument(DroppedPath(item, data));
        else if (message == ACT_MENU_OPEN || message == ACT_FIRSTTIME_RUN)
            UpdateFileMenu(this, FILE_ITEMS);
        return 0;
    }

    uint32_t OnItem(uint32_t item, uint32_t, void* data) override
    {
        switch (item)
        {
        case ITEM_NEW:    NewDocument(); break;
        case ITEM_OPEN:   AskAndOpen(); break;
        case ITEM_RECENT: OpenDocument(RecentFileOf(FILE_ITEMS, item, data)); break;
        case ITEM_OPTION: SetOption(!m_option); break;
        case ITEM_ABOUT:  TellAbout(this, m_texts[TEXT_ABOUT_TITLE], m_texts[TEXT_ABOUT]); break;
        // Close, save and exit are left to the shared file menu code, and its answer tells whether
        // the item was known.
        default:          return RunFileItem(this, FILE_ITEMS, item);
        }
        return 1;
    }

    cTexts  m_texts{"ResourceBuilder"};
    int32_t m_untitled = 0;
    bool    m_option = false;       // is only kept
};
}

extern "C" t_Window* Dll_OpenAppResourceWindow(T_CREATE_APPLICATION* create)
{
    // A second start makes no window: the running tool gets the file, and the caller gets null.
    cHoardex* running = ActivateRunning<cHoardex>();
    if (!running)
        return (new cHoardex)->Open(create);
    running->OpenDocument(FileToOpen(create));
    return nullptr;
}
