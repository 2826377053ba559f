// Loomby's commands, menus, tool bar and settings window.
#include "intuition/intuition.h"
#include "plugins/loomby/page.h"
#include "tools/frame/file_menu.h"

namespace
{
// Brings the user's commands to the place that carries them out. Items from the menus and keys
// arrive in cLoomby::OnItem, which handles those of the program, offers the rest to the shared
// file menu code and then sends them to the window of the current page. The tool bar passes its
// messages to the main window and tells it which tool was chosen, while the settings window
// changes the configuration directly. UpdateMenus enables items by whether there is a page and a
// step to undo or redo.
constexpr T_FILE_ITEMS FILE_ITEMS = {MENU_FILE, ITEM_CLOSE, ITEM_CLOSE_ALL, ITEM_SAVE, ITEM_SAVE_AS, ITEM_SAVE_ALL, ITEM_EXIT, ITEM_RECENT};

constexpr uint16_t Ctrl(char letter)
{
    // Counts from A, so 'C' gives KEY_CTRL_A + 2. Works for capitals only, since small letters lie
    // 32 higher.
    return uint16_t(KEY_CTRL_A + letter - 'A');
}

const T_COMMAND_ROW FILE_COMMANDS[] = {
    {"Open", "Open a document", ITEM_OPEN, Ctrl('O')},
    {"Close", "Close the active document", ITEM_CLOSE},
    {"Close all", "Close all open documents", ITEM_CLOSE_ALL},
    {"Save", "Save the active document", ITEM_SAVE, Ctrl('S')},
    {"Save as", "Save the active document under a new name", ITEM_SAVE_AS, Ctrl('W')},
    {"Save all", "Save all open documents", ITEM_SAVE_ALL},
    {"Exit", "Exit the program", ITEM_EXIT},
};
const T_COMMAND_ROW EDIT_COMMANDS[] = {
    {"Undo", "Undo the last operation", ITEM_UNDO, Ctrl('Z')},
    {"Redo", "Redo the next undo operation", ITEM_REDO, Ctrl('Y')},
    {"Cut", "Cut the current object to the clipboard", ITEM_CUT, Ctrl('X')},
    {"Copy", "Copy the current object to the clipboard", ITEM_COPY, Ctrl('C')},
    {"Paste", "Paste the clipboards contents in the current document", ITEM_PASTE, Ctrl('V')},
    {"Select All", "Select all the objects in the current document", ITEM_SELECT_ALL, Ctrl('A')},
    {"Select None", "Select no objects in the current document", ITEM_SELECT_NONE},
    {"Inverse Selection", "Inverse all the objects selection", ITEM_INVERT_SELECTION},
    {"Re-order Item codes", "Reorder item codes, removing holes", ITEM_RENUMBER},
    {"Settings", "Loomby Settings", ITEM_SETTINGS, KEY_F10},
};
const T_COMMAND_ROW LAYOUT_COMMANDS[] = {
    {"Horizontal", "Centre object horizontally", ITEM_CENTRE_X},
    {"Vertical", "Centre object vertically", ITEM_CENTRE_Y},
    {"Size to content", "Size to object to its contents", ITEM_SIZE_TO_CONTENT},
    {"Flip Horizontal", "Flip selected objects horizontally", ITEM_FLIP},
    {"Tab order", "Define the tab order of the active document", ITEM_TAB_ORDER},
    {"Keyboard", "Customise keyboard", ITEM_KEYBOARD},
};

// A row with an item but a null title belongs to a command in the tables above. "Centre in window"
// and "About" are not in those tables, so they bring their own title.
const T_MENU_ROW MENUS[] = {
    {0, "File", MENU_FILE, 'F'},
    {1, nullptr, ITEM_OPEN}, {1, nullptr, ITEM_CLOSE}, {1, nullptr, ITEM_CLOSE_ALL}, {1},
    {1, nullptr, ITEM_SAVE}, {1, nullptr, ITEM_SAVE_AS}, {1, nullptr, ITEM_SAVE_ALL}, {1},
    {1, nullptr, ITEM_EXIT},
    {0, "Edit", MENU_EDIT, 'E'},
    {1, nullptr, ITEM_UNDO}, {1, nullptr, ITEM_REDO}, {1},
    {1, nullptr, ITEM_CUT, 0, MENU_DISABLED}, {1, nullptr, ITEM_COPY, 0, MENU_DISABLED}, {1, nullptr, ITEM_PASTE, 0, MENU_DISABLED}, {1},
    {1, nullptr, ITEM_SELECT_ALL}, {1, nullptr, ITEM_SELECT_NONE}, {1, nullptr, ITEM_INVERT_SELECTION}, {1},
    {1, nullptr, ITEM_RENUMBER}, {1},
    {1, nullptr, ITEM_SETTINGS},
    {0, "Layout", MENU_LAYOUT, 'L'},
    {1, "Centre in window", MENU_CENTRE, 'C'}, {2, nullptr, ITEM_CENTRE_X}, {2, nullptr, ITEM_CENTRE_Y},
    {1, nullptr, ITEM_SIZE_TO_CONTENT}, {1, nullptr, ITEM_FLIP, 0, MENU_DISABLED}, {1},
    {1, nullptr, ITEM_TAB_ORDER},
    {0, "Tools", MENU_TOOLS, 'T'},
    {1, nullptr, ITEM_KEYBOARD},
    {0, "Help", MENU_HELP, 'H'},
    {1, "About", ITEM_ABOUT, 'A'},
};

// These depend on nothing but an open page. Undo and redo are left out, because they also need a
// step, which NameStep looks at.
constexpr uint32_t PAGE_ITEMS[] = {ITEM_SELECT_ALL, ITEM_SELECT_NONE, ITEM_INVERT_SELECTION, ITEM_RENUMBER, MENU_CENTRE, ITEM_CENTRE_X,
                                   ITEM_CENTRE_Y, ITEM_SIZE_TO_CONTENT, ITEM_TAB_ORDER};

void NameStep(t_Window* window, uint32_t item, const std::string& verb, const t_Node* step)
{
    t_Menu* entry = FindMenuInHandler(window->menu, item);
    // A step named "Move" makes "Undo Move". Without a step the verb stands alone and the item is
    // disabled, so the name of an earlier step doesn't linger.
    entry->name   = AllocString(&entry->text, (step ? verb + ' ' + step->name : verb).c_str());
    EnableMenuItem(window, item, step != nullptr);
}

class cToolBar : public cToolWindow
{
public:
    explicit cToolBar(cLoomby* loomby) : m_loomby(loomby) {}

    cToolWindow* Open()
    {
        // By T_PAGE_TOOL.
        static constexpr std::pair<const char*, uint16_t> TOOLS[] = {
            {"Selector", 3}, {"Checkbox", 0}, {"Listbox", 2}, {"Radio button", 4}, {"Horizontal Slider", 15},
            {"Vertical Slider", 5}, {"Text", 6},
            {"String entry", 7}, {"Tree", 9}, {"Vertical scrollbar", 11}, {"Horizontal scrollbar", 10}, {"Group", 12},
            {"Button", 13}, {"Dropbox", 14}};
        constexpr int32_t  SIDE  = 20;
        constexpr uint32_t FLAGS = WF_TITLE | WF_MOVE | WF_BORDER | WF_CHILD | WF_CLIP_PARENT | WF_DEPENDANT | WF_IN_FRONT;

        t_Window* parent = m_loomby->Window();
        if (!OpenWindow("loombytoolbar",
                        {.rect = {0, parent->user.h, 100, 100}, .flags = FLAGS, .mask = IDCMP_KEY, .iconBank = parent->iconBank,
                         .parent = parent}))
            return nullptr;
        // The place in TOOLS becomes the item, and OnItem turns it back into the tool number, so
        // the order of the table matters. Button 3 starts at 2 + 3 * 22 = 68, and its side of 20
        // leaves a gap of 2.
        for (uint32_t i = 0; i < std::size(TOOLS); ++i)
            Add(GADGET_TYPE_BUTTON, "", FIRST_TOOL_ITEM + i, Area(2 + int32_t(i) * STEP, 2, SIDE, SIDE),
                {.icon = TOOLS[i].second, .flags = GADGET_FLAGS_ICON | GADGET_FLAGS_NO_BORDER, .icon_bank = parent->iconBank,
                 .hover_text = TOOLS[i].first});
        // The window was opened just below the visible part of its parent with a makeshift size.
        // This gives it its real size and lifts it until it rests on the lower edge.
        OnFontsChanged();
        return this;
    }

private:
    static constexpr int32_t STEP = 22;     // from one button to the next

    // A higher title takes no room from the buttons, and doesn't push them out of the tool.
    void OnFontsChanged() override
    {
        // With 14 buttons the inner size is 2 + 14 * 22 = 310 by 24. It has to be set first,
        // because the next line uses the outer height that results.
        SetUserSize(2 + int32_t(CountListEntries(&Window()->gadgets->gadgets)) * STEP, 2 + STEP);
        // In a parent 600 high, a bar of 44 may start at 556 at the lowest. One that is higher up
        // stays where it is, and a parent lower than the bar gives 0.
        const int32_t lowest = std::max(m_loomby->Window()->user.h - Window()->rect.h, 0);
        IMoveWindow(Window(), Window()->relative.x, int16_t(std::min<int32_t>(Window()->relative.y, lowest)), true);
    }

    uint32_t OnMessage(uint32_t item, uint32_t message, void* data) override
    {
        // A key pressed while the tool bar has the focus works as if it had been pressed in the
        // main window.
        return SendWindowMessage(m_loomby->Window(), item, message, data);
    }

    void OnTerminate() override {}      // it goes with the main window

    uint32_t OnItem(uint32_t item, uint32_t, void*) override
    {
        // The subtraction is only valid from FIRST_TOOL_ITEM on, as a smaller item would wrap
        // round.
        if (item >= FIRST_TOOL_ITEM)
            m_loomby->ChooseTool(uint16_t(item - FIRST_TOOL_ITEM));
        return 1;
    }

    cLoomby* m_loomby;
};

class cSettings : public cToolWindow
{
public:
    void Open(cLoomby* loomby)
    {
        static constexpr std::pair<const char*, const char*> BOXES[] = {
            {"Optimise source generation", "Checking this will only generate the differences between each gadget."},
            {"Order gadgets by type", "Checking this will save the gadgets ordered by type."},
            {"Save backups", "Checking this will save backups when document is saved."}};

        // Points into the main window's own configuration, so a ticked box counts at once and
        // there is nothing to confirm or take back.
        m_config         = &loomby->config;
        t_Window* parent = loomby->Window();
        GrowWithFont();
        if (!OpenWindow("Settings for Loomby", {.rect = {236, 223, 340, 160}, .flags = DIALOG_FLAGS | WF_IN_FRONT | WF_RESIZE,
                                                .iconBank = parent->iconBank, .parent = parent}))
            return;
        int32_t y = 8;
        // Box i shows bit i of the flags and has the item i + 1, which leaves 0 to the texts. A
        // new box also needs the range in OnItem to be widened.
        for (uint32_t i = 0; i < std::size(BOXES); ++i, y += DIALOG_LINE)
            Add(GADGET_TYPE_CHECK_BOX, BOXES[i].first, i + 1, Area(8, y),
                {.init_val = int32_t(m_config->flags >> i & 1), .hover_text = BOXES[i].second});
        Add(GADGET_TYPE_TEXT, "Backup path", 0, Area(8, y + 4), {.flags = GADGET_FLAGS_BOLD});
        // One character less than the buffer holds, to leave room for the closing zero.
        Add(GADGET_TYPE_STRING, "string", 50, Area(8, y + 4 + DIALOG_LINE, 300),
            {.max = sizeof(m_config->backupPath) - 1, .hover_text = "enter relative or absolute path",
             .type_data = m_config->backupPath, .data_size = sizeof(m_config->backupPath)});
    }

private:
    uint32_t OnItem(uint32_t item, uint32_t, void*) override
    {
        // Turns the item back into its bit: item 3 changes 1 << 2, the backup flag. The path has
        // item 50 and is not a flag, so it must not get to the shift.
        if (item >= 1 && item <= 3)
            SetBits(&m_config->flags, 1u << (item - 1), Gadget(item)->value != 0);
        return 1;
    }

    T_LOOMBY_CONFIG* m_config = nullptr;
};
}

cToolWindow* LoombyToolBar(cLoomby* loomby)
{
    return (new cToolBar(loomby))->Open();
}

void LoombySettingsWindow(cLoomby* loomby)
{
    // There is one settings window at most, and asking again brings it forward.
    if (!ActivateChild<cSettings>(loomby->Window()))
        (new cSettings)->Open(loomby);
}

void cLoomby::AddMenus()
{
    // The commands are registered before BuildMenus, whose rows refer to them by item.
    RegisterCommands(State(), "File", FILE_COMMANDS);
    RegisterCommands(State(), "Edit", EDIT_COMMANDS);
    RegisterCommands(State(), "Layout", LAYOUT_COMMANDS);
    BuildMenus(Window(), MENUS, State());
    // The entries can be looked up only after BuildMenus has made them. All three save items share
    // one icon.
    for (const uint32_t item : {ITEM_SAVE, ITEM_SAVE_AS, ITEM_SAVE_ALL})
    {
        constexpr int16_t ICON_SAVE = 16;
        t_Menu*           entry     = FindMenuInHandler(Window()->menu, item);
        entry->iconBank             = _IntBase.prefs.iconBank;
        entry->icon                 = ICON_SAVE;
    }
}

void cLoomby::UpdateMenus()
{
    // Null when no page is open, which disables the page items and both steps below.
    const cPage* page = CurrentDocument<cPage>(this);
    UpdateFileMenu(this, FILE_ITEMS);
    for (const uint32_t item : PAGE_ITEMS)
        EnableMenuItem(Window(), item, page != nullptr);
    NameStep(Window(), ITEM_UNDO, "Undo", page ? page->StepToUndo() : nullptr);
    NameStep(Window(), ITEM_REDO, "Redo", page ? page->StepToRedo() : nullptr);
}

uint32_t cLoomby::OnItem(uint32_t item, uint32_t action, void* data)
{
    // Fetched for each item, as the current page may have changed or closed since the last one.
    const cPage* page = CurrentDocument<cPage>(this);
    switch (item)
    {
    case ITEM_OPEN:     AskAndOpen(); return 1;
    case ITEM_RECENT:   OpenPage(RecentFileOf(FILE_ITEMS, item, data)); return 1;
    case ITEM_SETTINGS: LoombySettingsWindow(this); return 1;
    case ITEM_KEYBOARD: OpenApplicationCmdEditWindow(Window(), State()); return 1;
    case ITEM_ABOUT:    TellAbout(this, "About Loomby", "Loomby designs windows: drag out a page, and draw its gadgets."); return 1;
    }
    // The file items are tried first, so a page gets only what they don't know. Item 0, used for
    // plain texts, is not sent on, and the page's answer is reduced to 0 or 1.
    return RunFileItem(this, FILE_ITEMS, item) || (page && item != 0 && SendWindowMessage(page->Window(), item, action, data));
}
