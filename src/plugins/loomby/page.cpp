// A page as a document: opening, saving, and what its window hears.
#include "plugins/loomby/page.h"

#include <algorithm>

#include "exec/exec.h"
#include "intuition/intuition.h"
#include "intuition/parts/border.h"
#include "picasso/images/bitmap.h"

// --- Opening and closing

// These would take the page out of the designer's hands. They are only written.
constexpr uint32_t UNSHOWN_FLAGS = WF_OPEN_FULLSCREEN | WF_DEPENDANT | WF_TASKBAR;

static const T_MENU_ROW WINDOW_MENU[] = {
    {1, "Resize to contents", ITEM_FIT_WINDOW, 'R'}, {1, "Delete", ITEM_DELETE, 'D'}, {1},
    {1, "Window Properties", ITEM_WINDOW_PROPERTIES, 'W'}};

// The size, align and same-dimension items have no case of their own in OnItem and go on to
// Arrange.
static const T_MENU_ROW GADGET_MENU[] = {
    {1, "Cut", ITEM_CUT, 'X', MENU_DISABLED}, {1, "Copy", ITEM_COPY, 'C', MENU_DISABLED}, {1, "Paste", ITEM_PASTE, 'V', MENU_DISABLED}, {1},
    {1, "Size to contents", ITEM_SIZE_TO_TEXT, 'z'}, {1, "Align left edges", ITEM_ALIGN_LEFT, 'l'},
    {1, "Align top edges", ITEM_ALIGN_TOP, 't'}, {1, "Apply same dimensions", ITEM_SAME_SIZE, 's'}, {1},
    {1, "Properties", ITEM_PROPERTIES, 'P'}, {1, "Actions...", ITEM_ACTIONS, 'A'}, {1, "Choose Font...", ITEM_FONT, 'F'},
    {1, "Delete...", ITEM_DELETE, 'D'}, {1},
    {1, "Window Properties", ITEM_WINDOW_PROPERTIES, 'W'}};

cPage::cPage(cLoomby* loomby, const T_PAGE_WINDOW& window)
    : cDocumentWindow(loomby, {"cpp", "", 1, "Loomby query", "The Page '%s' has not been saved, save before closing ?", "Save Source as"}),
      design(window), m_loomby(loomby)
{
    // Makes the page a child clipped to the designer's window. The flags are set in the design
    // itself, so Write passes them on too.
    design.flags |= WF_CHILD | WF_CLIP_PARENT;
    InitUndoHistory(&m_history, "Page");
}

// Returns null if the size is below 32 by 12 or the window can't be opened. The size is checked
// before anything is created.
cPage* cPage::Open(cLoomby* loomby, const T_PAGE_FILE& file, const std::string& path, int32_t x, int32_t y)
{
    constexpr int32_t  LEAST_WIDTH = 32, LEAST_HEIGHT = 12;
    constexpr uint32_t MASK = IDCMP_WINDOW_RESIZE | IDCMP_WINDOW_MOVE | IDCMP_RECEIVE_OBJECT | IDCMP_REQUESTER_CANCEL
                            | IDCMP_REQUESTER_PREVIEW | IDCMP_REQUESTER_TERMINATE;

    const T_RPOS& size = file.window.rect;
    if (size.w < LEAST_WIDTH || size.h < LEAST_HEIGHT)
        return nullptr;
    auto* page = new cPage(loomby, file.window);
    if (!path.empty())
        page->SetFile(path);
    // The flags held back here stay in the design, so a save still writes them.
    if (!page->OpenDocumentWindow(MASK, Area(x, y, size.w, size.h), page->design.flags & ~UNSHOWN_FLAGS))
        return nullptr;
    page->AttachPart(page->Window(), "WinEdit", -10);
    AddMenuRows(InitContextMenu(&page->m_windowMenu, "WindowBase"), WINDOW_MENU);
    AddMenuRows(InitContextMenu(&page->m_gadgetMenu, "Multiple Modify"), GADGET_MENU);
    SetWindowBitmap(page->Window(), file.window.bitmap.c_str());
    page->ShowWindowDesign();
    page->AddGadgets(file.gadgets);
    return page;
}

void cPage::AddGadgets(const std::vector<T_PAGE_GADGET>& gadgets)
{
    for (const T_PAGE_GADGET& read : gadgets)
        if (T_DESIGN* gadget = AdoptDesign(read); gadget && !MakeLive(gadget))
            myprintf(0, "ReadGadgetsFromFile: Could not create gadget %s\n", read.name.c_str());
    // Tab links name item codes. As the first gadget with a code keeps it, a link still finds the
    // same gadget after the remapping.
    const bool remapped = PageRemapItemCodes(Designs());
    PageNumberTabChain(Designs());
    if (!remapped)
        return;
    // The file still has the duplicates, so the page counts as modified until it is saved.
    Change();
    Tell("Loomby warning", "Duplicate item codes were found in this page, duplicate item codes have been remapped.", BOX_ICON_INFORMATION);
}

void cPage::OnClosed()
{
    // Ends whatever drag is going on before the history and the rows of the two menus, filled in
    // Open, are emptied.
    OnLetGo();
    ClearUndoHistory(&m_history);
    EmptyList(&m_windowMenu.items, 0);
    EmptyList(&m_gadgetMenu.items, 0);
}

// --- The window's design

void cPage::OnRenamed()
{
    cDocumentWindow::OnRenamed();
    // Before the window is open there is nothing to label. ShowWindowDesign calls this again
    // later.
    if (IsOpen())
        SetTitleBarHoverTitle(Window(), HasFile() ? Path().c_str() : "New document");
}

// Brings the real window in line with the design. Only the differences are acted on, so it can be
// called after any change without making a second title bar or border.
void cPage::ShowWindowDesign()
{
    t_Window*      window  = Window();
    // Both differences must be taken before the window's flags are overwritten below.
    const uint32_t added   = design.flags & ~window->flags;
    const uint32_t removed = window->flags & ~design.flags;
    // The assignment replaces the whole set, so WF_OPEN is added again to keep the window marked
    // as open.
    window->flags          = (design.flags & ~UNSHOWN_FLAGS) | WF_OPEN;
    window->background     = design.background.value_or(SchemeColour(COLOUR_SYSTEM_AREA));
    if (added & WF_TITLE)
        NewTitleBarHandler(window);
    if (removed & WF_TITLE)
        ReleaseHandler(FindTitleBar(window));
    if (added & WF_BORDER)
        NewBorderHandler(window);
    if (removed & WF_BORDER)
    {
        ReleaseHandler(FindNode(window->parts.head, "border"));
        // Cleared so that RecalcUserSize leaves no room for the border that is gone.
        window->borderWidth = 0;
    }
    if (added & WF_BACKDROP)
        WindowToBack(window);
    // Gives a title bar that was just made its hover text.
    OnRenamed();
    // Comes last, because the title bar and border decide what is left for the user area.
    RecalcUserSize(window);
}

// The other forms of Change end here. Write sets m_historyIsWhole again, and only if the history
// has no current entry.
void cPage::Change()
{
    SetModified();
    m_historyIsWhole = false;
}

void cPage::Change(T_DESIGN* gadget)
{
    Show(gadget);
    Change();
}

void cPage::ChangeWindow()
{
    ShowWindowDesign();
    Change();
}

// A colour or a picture for the background. One of the installation's pictures goes by its name.
void cPage::Receive(uint32_t item, const void* data)
{
    const std::string path = DroppedPath(item, data);
    // The dropped colour is made opaque, whatever alpha it came with.
    if (item == DROPPED_COLOUR)
        design.background = ALPHA_OPAQUE | GetConstantTRGBA(static_cast<const T_RGBA*>(data));
    else if (GetResourceFormat(path.c_str(), RESOURCE_BITMAP))
    {
        // Both folders go through FullPath, so that they are compared in the same form.
        design.bitmap = FullPath(FolderOf(path)) == FullPath(MakePathFromResources("Bitmaps")->text) ? NameOf(path) : path;
        SetWindowBitmap(Window(), design.bitmap.c_str());
    }
    else
        return;
    ChangeWindow();
}

// --- Saving

std::string cPage::AskForPath()
{
    // The dialog starts in the folder that is shared with opening files. A cancelled dialog gives
    // an empty path and leaves that folder alone.
    m_kind.folder          = m_loomby->config.lastFolder;
    const std::string path = cDocumentWindow::AskForPath();
    if (!path.empty())
        m_loomby->config.lastFolder = FolderOf(path);
    return path;
}

// The highest type comes first, and the page stays so.
void cPage::OrderByType()
{
    std::vector<T_DESIGN*> gadgets = Gadgets();
    // Stable, so gadgets of one type keep their order: types 3, 1, 3 become 3, 3, 1.
    std::ranges::stable_sort(gadgets, std::greater{}, &T_DESIGN::type);
    for (T_DESIGN* gadget : gadgets)
    {
        // Taking each gadget out and adding it at the end rebuilds the whole list in sorted order.
        // The loop walks the vector, since the list itself changes.
        SubNode(gadget->live);
        AddTail(&Window()->gadgets->gadgets, gadget->live);
    }
}

bool cPage::Write(const std::string& path)
{
    const T_LOOMBY_CONFIG& config = m_loomby->config;
    // A file that doesn't exist yet needs no backup. If the backup fails, the save stops while the
    // old file is still untouched.
    if ((config.flags & LOOMBY_BACKUPS) && PlainFileExists(path.c_str()) && !PageBackup(path, config.backupPath))
    {
        Ask("Document Save error",
            "A backup copy of the document could not be saved. Saving will be aborted. Check file and path destinations, "
            "and check there is enough free memory for this operation.", BOX_OK | BOX_ICON_ERROR);
        return false;
    }
    if (config.flags & LOOMBY_ORDER_BY_TYPE)
        OrderByType();
    // Works out the links from the tab numbers and current item codes. It must come before the
    // designs are copied into the file below.
    PageTabLinks(Designs());

    T_PAGE_FILE file = {design};
    // A background equal to the scheme's is written as none. ShowWindowDesign then fills in the
    // scheme colour of the day when the page is opened again.
    if (design.background == SchemeColour(COLOUR_SYSTEM_AREA))
        file.window.background.reset();
    for (const T_DESIGN* gadget : Gadgets())
        file.gadgets.push_back(*gadget);
    const std::string text = PageWriteText(file, config.flags & LOOMBY_OPTIMISE);
    // On failure the page stays modified as far as this method goes, and m_historyIsWhole keeps
    // its value.
    if (SaveFile(path.c_str(), text.data(), text.size()) != FILE_OK)
        return false;
    m_historyIsWhole = !m_history.current;
    return true;
}

// --- Messages

uint32_t cPage::OnMessage(uint32_t item, uint32_t message, void* data)
{
    const T_RPOS& rect = Window()->rect;
    // A move is noted in the design but doesn't mark the page as modified.
    if (message == ACT_WINDOW_MOVE)
        design.rect = {rect.x, rect.y, design.rect.w, design.rect.h};
    else if (message == ACT_WINDOW_RESIZE && (rect.w != design.rect.w || rect.h != design.rect.h))
    {
        // Reached only if the size differs from the design, so a resize that merely applies the
        // design is no change.
        design.rect = {design.rect.x, design.rect.y, rect.w, rect.h};
        Change();
    }
    else if (message == ACT_RECEIVE_OBJECT)
        Receive(item, data);
    else if (message >= ACT_REQUESTER_OK && message <= ACT_REQUESTER_TERMINATE && item == ITEM_FONT)
        OnFontSelector(message, data);
    // The base class hears each message as well, handled or not.
    return cDocumentWindow::OnMessage(item, message, data);
}

uint32_t cPage::OnItem(uint32_t item, uint32_t, void*)
{
    switch (item)
    {
    case ITEM_UNDO:
    case ITEM_REDO:              StepHistory(item == ITEM_REDO); return 1;
    case ITEM_RENUMBER:          Renumber(); return 1;
    case ITEM_TAB_ORDER:         StartTabOrder(); return 1;
    case ITEM_DELETE:            Delete(); return 1;
    case ITEM_FIT_WINDOW:        FitWindow(); return 1;
    case ITEM_FONT:              ChooseFont(); return 1;
    case ITEM_WINDOW_PROPERTIES: PageWindowProperties(this); return 1;
    case ITEM_PROPERTIES:
    case ITEM_ACTIONS:
        // Both functions take the page and a gadget, so one call serves the two items. Without a
        // current gadget nothing opens.
        if (m_current)
            (item == ITEM_ACTIONS ? PageActionEditor : PagePropertiesWindow)(this, m_current);
        return 1;
    case ITEM_SELECT_ALL:
    case ITEM_SELECT_NONE:
    case ITEM_INVERT_SELECTION:
        // Inverting looks at each gadget's own mark. Otherwise the comparison gives true for
        // selecting all and false for none.
        for (T_DESIGN* gadget : Gadgets())
            gadget->Mark(item == ITEM_INVERT_SELECTION ? !gadget->IsMarked() : item == ITEM_SELECT_ALL);
        return 1;
    default:
        // Whatever has no case above is passed on, the layout commands among them.
        return Arrange(item);
    }
}
