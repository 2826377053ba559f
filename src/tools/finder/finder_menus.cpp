// A Finder's menus and commands, and its settings window.
#include <utility>

#include "intuition/intuition.h"
#include "tools/finder/finder.h"
#include "tools/finder/project_tools.h"
#include "tools/frame/file_menu.h"

// --- The settings window

namespace
{
// The settings window of one Finder, known by a bare pointer. Open builds the gadgets from a
// table, OnItem acts on them, and OnTerminate does what waits for the close. The choice of
// sameWindow is written as soon as its box changes, while the folder's look becomes the default
// only at the end. As the pointer is used until then, the window must not outlive its Finder;
// CloseSettings removes it.
class cFinderSettingsWindow : public cToolWindow
{
public:
    explicit cFinderSettingsWindow(cFinder* finder) : m_finder(finder) {}

    bool IsFor(const cFinder* finder) const { return finder == m_finder; }

    void Open(bool asChild)
    {
        const uint32_t    flags = WF_CLOSE | WF_TITLE | WF_MOVE | WF_BORDER | (asChild ? WF_CHILD : WF_TASKBAR);
        constexpr int32_t GAP   = 8;

        const cTexts& texts = m_finder->Shared().texts;
        // The size is provisional, as SetUserSize fits the window to its gadgets further down.
        // Without a window no gadget is added.
        if (!OpenWindow(texts[TEXT_SETTINGS_TITLE],
                        {.rect = Area(64, 64, 242, 177), .flags = flags, .iconBank = m_finder->Window()->iconBank,
                         .parent = m_finder->Window()}))
            return;
        // The order here is the order from top to bottom, and a hover of 0 means no hover text.
        const struct
        {
            uint16_t type;
            uint32_t item, text, hover;
        } rows[] = {{GADGET_TYPE_CHECK_BOX, ITEM_SAME_WINDOW, TEXT_SAME_WINDOW, TEXT_SAME_WINDOW_HOVER},
                    {GADGET_TYPE_CHECK_BOX, ITEM_AS_DEFAULT, TEXT_AS_DEFAULT, TEXT_AS_DEFAULT_HOVER},
                    {GADGET_TYPE_BUTTON, ITEM_REMOVE_SHORTCUTS, TEXT_REMOVE_SHORTCUTS, 0},
                    {GADGET_TYPE_BUTTON, ITEM_RESET_FOLDERS, TEXT_RESET_FOLDERS, TEXT_RESET_FOLDERS_HOVER},
                    {GADGET_TYPE_BUTTON, ITEM_OK, TEXT_OK, 0}};
        int32_t y = GAP, width = 0;
        for (const auto& row : rows)
        {
            const t_gadget* gadget = Add(row.type, texts[row.text], row.item, Area(GAP, y),
                                         {.flags = GADGET_FLAGS_AUTOSIZE, .hover_text = row.hover ? texts[row.hover] : nullptr});
            // Ends one gap below the last gadget and so serves as the height: five rows of 20
            // pixels would give 8 + 5 * 28 = 148.
            y += gadget->base.h + GAP;
            width = std::max<int32_t>(width, gadget->base.w);
        }
        // The widest row is known only after all are added, check boxes included, so the buttons
        // get their common width in a second pass.
        for (const uint32_t button : {ITEM_REMOVE_SHORTCUTS, ITEM_RESET_FOLDERS, ITEM_OK})
            ResizeGadget(Gadget(button), width, Gadget(button)->base.h);
        // This box shows a stored setting. ITEM_AS_DEFAULT isn't filled in from one, as it is a
        // wish for the close.
        Gadget(ITEM_SAME_WINDOW)->value = m_finder->Shared().settings.sameWindow;
        SetUserSize(width + 2 * GAP, y);
        ISetActiveWindow(Window());
    }

private:
    enum T_ITEM : uint32_t { ITEM_SAME_WINDOW = 1, ITEM_OK, ITEM_AS_DEFAULT = 4, ITEM_REMOVE_SHORTCUTS, ITEM_RESET_FOLDERS };

    bool Confirm(uint32_t question)
    {
        const cTexts& texts = m_finder->Shared().texts;
        return Ask(texts[TEXT_QUESTION_TITLE], texts[question], BOX_YES_NO | BOX_ICON_WARNING | BOX_DEFAULT_1) == ACT_REQUESTER_OK;
    }

    // The two commands that reach beyond this window ask first. The item is compared before the
    // question, so no other item brings the question up.
    uint32_t OnItem(uint32_t item, uint32_t, void*) override
    {
        if (item == ITEM_SAME_WINDOW)
            m_finder->Shared().settings.sameWindow = Gadget(item)->value != 0;
        else if (item == ITEM_OK)
            AskToClose();
        else if (item == ITEM_REMOVE_SHORTCUTS && Confirm(TEXT_REMOVE_SHORTCUTS_QUESTION))
        {
            RemoveWindow(Window());
            m_finder->RemoveAllShortcuts();
        }
        else if (item == ITEM_RESET_FOLDERS && Confirm(TEXT_RESET_FOLDERS_QUESTION))
        {
            AskToClose();
            m_finder->ResetAllFolders();
        }
        return 1;
    }

    void OnTerminate() override
    {
        // Read before RemoveWindow, while the gadget is still there.
        if (Gadget(ITEM_AS_DEFAULT)->value)
            m_finder->TakeLookAsDefault();
        RemoveWindow(Window());
    }

    cFinder* m_finder;
};

// Both lists are searched, because OpenSettings makes a child window for a folder's Finder and a
// free one otherwise. Other Finders' settings may be open too, so IsFor decides; null means that
// this one has none.
cFinderSettingsWindow* FindSettings(const cFinder* finder)
{
    for (const t_List* windows : std::initializer_list<const t_List*>{&std::as_const(finder->Window()->children), &TopWindows()})
        for (cFinderSettingsWindow* settings : ToolsIn<cFinderSettingsWindow>(*windows))
            if (settings->IsFor(finder))
                return settings;
    return nullptr;
}
}

// Each Finder has at most one settings window: if it is open already, it is only made active.
void cFinder::OpenSettings()
{
    if (const cFinderSettingsWindow* open = FindSettings(this))
        ISetActiveWindow(open->Window());
    else
        (new cFinderSettingsWindow(this))->Open(BoxPlace() != BOX_FREESTANDING);
}

// The desktop's isn't its child.
void cFinder::CloseSettings()
{
    if (const cFinderSettingsWindow* open = FindSettings(this))
        RemoveWindow(open->Window());
}

void cFinder::TakeLookAsDefault()
{
    // The look covers the view, the sort mode and the display flags of the folder that is shown
    // now.
    m_shared->settings.defaults = m_folder->look;
}

void cFinder::RemoveAllShortcuts()
{
    Report(DeleteAllShortcuts());
}

// The folder windows must fetch their entries anew, since m_folder may point to one that has just
// been forgotten. That is finished for all of them before the first GoTo shows a folder again.
void cFinder::ResetAllFolders()
{
    m_shared->settings.ForgetFoldersBut(DESKTOP_PATH);
    const std::vector<cFinder*> finders = All();
    for (cFinder* finder : finders)
        if (finder->m_mode == FINDER_FOLDER)
            finder->m_folder = m_shared->settings.FinderObjectPositions(finder->m_path);
    for (cFinder* finder : finders)
        finder->GoTo(finder->m_path);
}

// --- Menus

void cFinder::FinderMenu()
{
    constexpr uint16_t VIEWS = 1;       // the radio group

    // Made in every mode, while the strip further down is only for a folder's window.
    // OpenContextMenuAt shows this menu, so it has to be filled before that is called.
    InitContextMenu(&m_contextMenu, "Finder context");
    const cTexts&    texts     = m_shared->texts;
    // The views must stand in the order of their values, as OnItem subtracts ITEM_FIRST_VIEW to
    // get the view: Details gives 3. The strip uses the same items, so both menus end in the same
    // code.
    const T_MENU_ROW context[] = {
        {1, "Display"},
        {2, "Large icons", ITEM_FIRST_VIEW + 0}, {2, "Small icons", ITEM_FIRST_VIEW + 1}, {2, "List", ITEM_FIRST_VIEW + 2},
        {2, "Details", ITEM_FIRST_VIEW + 3},
        {1},
        {1, texts[TEXT_CONTEXT_SETTINGS], ITEM_CONTEXT_SETTINGS},
    };
    AddMenuRows(&m_contextMenu, context);
    if (m_mode != FINDER_FOLDER)
        return;

    const T_MENU_ROW strip[] = {
        {0, texts[TEXT_FILE], 0xE000, 'F'},
        {1, "Reset file dates", ITEM_RESET_DATES, 'R'},
        {1, "Delete Odd Files", ITEM_DELETE_ODD, 'D'},
        {1, texts[TEXT_CLOSE], ITEM_CLOSE_FINDER, 'x'},
        {0, texts[TEXT_EDIT], 0xE001, 'E'},
        {1, texts[TEXT_SELECT_ALL], ITEM_SELECT_ALL, 'A'},
        {1, texts[TEXT_INVERT], ITEM_INVERT, 'I'},
        {0, texts[TEXT_VIEW], 0xE002, 'V'},
        {1, texts[TEXT_STATUS_BAR], ITEM_STATUS_BAR, 'S'},
        {1, "Tool bar", ITEM_TOOL_BAR, 'T'},
        {1},
        {1, texts[TEXT_LARGE_ICONS], ITEM_FIRST_VIEW + 0, 'L', 0, VIEWS},
        {1, texts[TEXT_SMALL_ICONS], ITEM_FIRST_VIEW + 1, 'm', 0, VIEWS},
        {1, texts[TEXT_LIST], ITEM_FIRST_VIEW + 2, 'i', 0, VIEWS},
        {1, texts[TEXT_DETAILS], ITEM_FIRST_VIEW + 3, 'D', 0, VIEWS},
        {1},
        {1, texts[TEXT_SORT], ITEM_SORT, 'D'},
        {2, texts[TEXT_BY_NAME], ITEM_BY_NAME},
        {2, texts[TEXT_BY_SIZE], ITEM_BY_SIZE},
        {1},
        {1, texts[TEXT_AUTO_ARRANGE], ITEM_AUTO_ARRANGE, 'A'},
        {1},
        {1, texts[TEXT_SETTINGS], ITEM_SETTINGS, 'S'},
        {0, "Tools", 0xE005, 'T'},
        {1, "Update project to database", ITEM_TO_DATABASE, 'U'},
        {1, "Make update", ITEM_MAKE_UPDATE, 'U'},
        {0, texts[TEXT_HELP], 0xE004, 'H'},
        {1, texts[TEXT_ABOUT_ITEM], ITEM_ABOUT_FINDER, 'A'},
    };
    BuildMenus(Window(), strip);
}

void cFinder::UpdateMenuMarks()
{
    const T_FOLDER_LOOK& look = m_folder->look;
    ChooseMenuItem(Window(), ITEM_FIRST_VIEW + look.view);
    CheckMenuItem(Window(), ITEM_STATUS_BAR, look.display & SHOW_STATUS_BAR);
    CheckMenuItem(Window(), ITEM_TOOL_BAR, look.display & SHOW_TOOL_BAR);
    // In the list and details views the item has no tick and can't be chosen, but SHOW_ARRANGED
    // stays set. The tick is back as soon as an icon view is.
    CheckMenuItem(Window(), ITEM_AUTO_ARRANGE, (look.display & SHOW_ARRANGED) && look.view <= VIEW_SMALL_ICONS);
    EnableMenuItem(Window(), ITEM_AUTO_ARRANGE, look.view <= VIEW_SMALL_ICONS);
    // These two go through the whole folder, so they are offered only where OnItem would carry
    // them out.
    for (const uint32_t item : {ITEM_RESET_DATES, ITEM_DELETE_ODD})
        EnableMenuItem(Window(), item, IsOrdinaryFolder());
}

void cFinder::OpenContextMenuAt(int16_t x, int16_t y)
{
    OpenContextMenu(&m_contextMenu, x, y, "finder context menu", nullptr);
}

// --- Commands

// What works on all files below a folder leaves drives and the desktop alone.
bool cFinder::IsOrdinaryFolder() const
{
    // The root of a drive is a full path as well, but its name is empty, which the second test
    // catches.
    return IsFullPath(m_path) && !NameOf(m_path).empty();
}

// A second time turns the order round.
void cFinder::SortBy(uint16_t mode)
{
    // A reference into the folder's look, so the order stays with the folder. Choosing size three
    // times gives size, size reversed, size: by the third time the stored mode has the reversed
    // bit and no longer equals the plain one.
    uint16_t& sortMode = m_folder->look.sortMode;
    sortMode           = sortMode == mode ? mode | SORT_REVERSED : mode;
    SortObjects(&m_view.objects, sortMode);
    m_mustArrange = true;
}

void cFinder::ToggleDisplay(uint16_t flag)
{
    // The flag changes first, since both the layout and the menu's ticks are made from it.
    m_folder->look.display ^= flag;
    FinderLayout();
    UpdateMenuMarks();
}

// Takes items from the menus and the window's gadgets, and from Key, which sends Ctrl+A here as
// ITEM_SELECT_ALL. It returns 1 for an unknown item too.
uint32_t cFinder::OnItem(uint32_t item, uint32_t action, void*)
{
    const cTexts& texts = m_shared->texts;
    // The views are a range and not single cases. ITEM_AUTO_ARRANGE marks its end, so an item
    // numbered between the two would be taken as a view.
    if (item >= ITEM_FIRST_VIEW && item < ITEM_AUTO_ARRANGE)
    {
        m_folder->look.view = static_cast<uint16_t>(item - ITEM_FIRST_VIEW);
        FinderLayout();
    }
    switch (item)
    {
    case ITEM_BY_NAME:          SortBy(SORT_BY_NAME); break;
    case ITEM_FREE_COLUMN:
    case ITEM_BY_SIZE:          SortBy(SORT_BY_SIZE); break;
    case ITEM_CLOSE_FINDER:     AskToClose(); break;
    case ITEM_STATUS_BAR:       ToggleDisplay(SHOW_STATUS_BAR); break;
    case ITEM_TOOL_BAR:         ToggleDisplay(SHOW_TOOL_BAR); break;
    case ITEM_AUTO_ARRANGE:     ToggleDisplay(SHOW_ARRANGED); break;
    case ITEM_SETTINGS:
    case ITEM_CONTEXT_SETTINGS: OpenSettings(); break;
    case ITEM_PARENT:           SetCurrentGadget(Window(), m_objects); OpenParent(); break;
    case ITEM_MAKE_UPDATE:      Report(FinderMakeUpdate()); break;
    case ITEM_ABOUT_FINDER:     TellAbout(this, texts[TEXT_ABOUT_TITLE], texts[TEXT_ABOUT]); break;
    case ITEM_SELECT_ALL:
    case ITEM_INVERT:
        // A folder that is due to be read must be read first, or the marks would go to objects
        // that are about to be replaced.
        BringUpToDate();
        // For ITEM_SELECT_ALL the left side is true whatever the mark was. For ITEM_INVERT it is
        // false, so the mark is turned round.
        for (T_FINDER_OBJECT& object : m_view.objects)
            object.marked = item == ITEM_SELECT_ALL || !object.marked;
        FinderPreview();
        break;
    case ITEM_PATH:
        // Other actions on the path field, such as a single click, leave the folder as it is.
        if (action == ACT_LMOUSE_DBL)
            GoTo(m_pathField);
        break;
    case ITEM_TO_DATABASE:
        if (Confirm(texts[TEXT_QUESTION_TITLE], texts[TEXT_TO_DATABASE]))
            Report(FinderUpdateToDatabase());
        break;
    case ITEM_RESET_DATES:
        // The path is copied because m_path may change while the question is up: the folder named
        // in the question is the one that is worked on. The test for an ordinary folder comes
        // first, so elsewhere nothing is asked.
        if (const std::string folder = m_path; IsOrdinaryFolder() && Confirm(texts[TEXT_QUESTION_TITLE], texts.With(TEXT_RESET_DATES, folder)))
            Report(ResetFileDates(folder));
        break;
    case ITEM_DELETE_ODD:
        // Again a copy of the path, as the deletion must hit the folder that the user said yes to.
        if (const std::string folder = m_path; IsOrdinaryFolder() && Confirm(texts[TEXT_DELETE_TITLE], texts.With(TEXT_DELETE_ODD, folder)))
            Report(DeleteOddFiles(folder));
        break;
    }
    return 1;
}
