// Windows in their states, menus, hover texts and message boxes.
#include "gallery.h"

namespace
{
// Builds gallery pages that show windows, menus, hover texts, message boxes, docks and graphs in
// fixed states. Each Show function sets up one page, and the table at the end ties it to a name.
// Plain windows come from Open, which gives them a message handler that answers 0, so no page
// reacts to its own menus. Pages that click or read a menu title's rectangle let the interface
// pass first. Strings, fields and lists that windows may use after a page function has returned
// are static.
constexpr uint32_t FULL_WINDOW = WF_TITLE | WF_BORDER | WF_MOVE | WF_RESIZE | WF_CLOSE | WF_MAXIMISE | WF_MINIMISE | WF_IN_FRONT_MODIFY;

uint32_t Ignore(t_Window*, uint32_t, uint32_t, void*)
{
    return 0;
}

// A parent adds WF_CHILD here, so callers pass only the parent and their own flags.
t_Window* Open(const char* name, T_RPOS rect, uint32_t flags = FULL_WINDOW, t_Window* parent = nullptr)
{
    return NewWindow(name, {.rect = rect, .flags = flags | (parent ? WF_CHILD : 0u), .message = Ignore, .parent = parent});
}

// ShowMenu takes the first title of the strip and ShowCheckedMenu the second, so File and View
// have to stay the first two created, in this order.
void AddMenus(t_Window* window)
{
    T_MENU_HANDLER* strip = NewMenuHandler(window);
    t_Menu*         file  = static_cast<t_Menu*>(NewMenuObject(strip, "File", {.icon = -1, .hotKey = 'F'}));
    AddMenuItem(file, "New", {.itemCode = 1, .type = MENU_ITEM, .icon = -1, .hotKey = 'N'});
    AddMenuItem(file, "Open...", {.rightText = "Ctrl+O", .itemCode = 2, .type = MENU_ITEM, .icon = -1, .hotKey = 'O'});
    // The returned entry becomes the parent of the two items that follow, which is how the submenu
    // gets its content. It has no item code of its own.
    t_Menu* recent = AddMenuItem(file, "Recent files", {.type = MENU_SUBMENU, .icon = -1, .hotKey = 'R'});
    AddMenuItem(recent, "C:\\..\\track.tti", {.itemCode = 10, .type = MENU_ITEM, .icon = -1});
    AddMenuItem(recent, "C:\\..\\Jumps über den Fluss.tti", {.itemCode = 11, .type = MENU_ITEM, .icon = -1});
    AddMenuItem(file, "Save", {.rightText = "Ctrl+S", .itemCode = 3, .type = MENU_ITEM, .flags = MENU_DISABLED, .icon = -1, .hotKey = 'S'});
    AddMenuItem(file, "", {.type = MENU_SEPARATOR, .icon = -1});
    AddMenuItem(file, "Quit", {.rightText = "Alt+F4", .itemCode = 4, .type = MENU_ITEM, .icon = -1, .hotKey = 'Q'});

    t_Menu* view = static_cast<t_Menu*>(NewMenuObject(strip, "View", {.icon = -1, .hotKey = 'V'}));
    AddMenuItem(view, "Grid", {.itemCode = 20, .type = MENU_ITEM, .flags = MENU_CHECKED, .icon = -1, .hotKey = 'G'});
    // Top and Front share radio group 1, and just one of them carries MENU_RADIO, so the page
    // shows a chosen and an unchosen entry side by side.
    AddMenuItem(view, "Top", {.itemCode = 21, .type = MENU_ITEM, .flags = MENU_RADIO, .radioGroup = 1, .icon = -1});
    AddMenuItem(view, "Front", {.itemCode = 22, .type = MENU_ITEM, .radioGroup = 1, .icon = -1});
    NewMenuObject(strip, "Help", {.icon = -1, .hotKey = 'H'});
}

void ShowStates()
{
    Open("Inactive", {60, 60, 300, 180});
    t_Window* modified = Open("Text editor", {200, 150, 340, 200});
    SetWindowSubTitle(modified, "Notes on a rather long name that has to be cut.txt");
    modified->state |= WINDOW_MODIFIED;
    Open("Thin border, no buttons", {60, 400, 300, 120}, WF_TITLE | WF_BORDER | WF_THIN_BORDER);
    t_Window* front = Open("Kept in front", {600, 60, 300, 180});
    // FULL_WINDOW holds WF_IN_FRONT_MODIFY but not WF_IN_FRONT, so the state itself is set after
    // the window is there.
    front->flags |= WF_IN_FRONT;
    t_Window* parent = Open("With a maximised document", {420, 380, 500, 320});
    AddMenus(parent);
    // The 100 by 100 rectangle is just a starting size, as the child is maximised inside its
    // parent at once.
    MaxiFFWindow(Open("Document 1", {0, 0, 100, 100}, FULL_WINDOW | WF_CLIP_PARENT, parent), false);
    t_Window* clipped = Open("With a clipped child", {60, 560, 300, 160});
    // The child reaches past its parent on two sides: 180 + 160 = 340 in a width of 300, and 60 +
    // 120 = 180 in a height of 160. WF_CLIP_PARENT has something to cut that way.
    Open("Child", {180, 60, 160, 120}, FULL_WINDOW | WF_CLIP_PARENT, clipped);
    // Comes last because windows are opened after this one, and the page wants the modified window
    // to be the active one.
    ISetActiveWindow(modified);
}

void ShowMenu()
{
    t_Window* window = Open("Menus", {100, 60, 420, 260});
    AddMenus(window);
    cInterface::Pass(2);
    // A copy of the rectangle, taken after the two passes, from which the click is placed 10 and 5
    // inside the title.
    const T_RPOS title = FirstOf(window->menu->menus)->rect;
    cInterface::Click(title.x + 10, title.y + 5);
    // Three steps down lead over New and Open to Recent files, the third entry, and the step right
    // goes into its submenu. An entry added above it changes the count.
    cInterface::Key(KEY_DOWN);
    cInterface::Key(KEY_DOWN);
    cInterface::Key(KEY_DOWN);
    cInterface::Key(KEY_RIGHT);
}

void ShowCheckedMenu()
{
    t_Window* window = Open("Menus", {100, 60, 420, 260});
    AddMenus(window);
    cInterface::Pass(2);
    const T_RPOS title = NextOf(FirstOf(window->menu->menus))->rect;
    cInterface::Click(title.x + 10, title.y + 5);
    // File is opened as a window at 600, 100 between two clicks on the same View title, so the
    // page has both a menu of the strip and a detached one.
    OpenMenuAsWindow(window, FirstOf(window->menu->menus), 600, 100);
    cInterface::Click(title.x + 10, title.y + 5);
}

void ShowContextMenu()
{
    t_Window* window = Open("Context menu", {100, 60, 420, 260});
    cInterface::Pass(2);
    OpenTitleContextMenu(window, 110, 90);
}

void ShowHover()
{
    Open("Hover", {100, 60, 420, 260});
    cInterface::Pass(2);
    ShowHoverText({.text = "Marks the point of the track where the truck leaves the ground, for the next race and all that follow it.",
                   .time = 100000, .x = 160, .y = 120});
    ShowHoverText({.text = "Marks the point of the track where the truck leaves the ground, for the next race and all that follow it.",
                   .time = 100000, .x = 160, .y = 120});
}

void ShowMessageBoxes()
{
    // The title buffer and the loop take their size from this array, so a further kind of box
    // needs one entry here. The third entry goes without an icon.
    constexpr uint32_t TYPES[] = {BOX_OK | BOX_ICON_INFORMATION, BOX_OK_CANCEL | BOX_ICON_WARNING, BOX_ABORT_RETRY_IGNORE,
                                  BOX_YES_NO_CANCEL | BOX_ICON_QUESTION, BOX_YES_NO | BOX_ICON_QUESTION | BOX_DEFAULT_1,
                                  BOX_RETRY_CANCEL | BOX_ICON_WARNING, BOX_YES_NO_OTHER | BOX_ICON_QUESTION};
    // Static, so that the titles stay valid after the function returns, even for a box that keeps
    // the pointer.
    static char titles[std::size(TYPES)][32];
    for (uint32_t i = 0; i < std::size(TYPES); ++i)
    {
        // Four owners to a row. For i = 5 this gives x = 20 + 250 * 1 = 270 and y = 20 + 300 * 1 =
        // 320. The casts are needed because braces refuse to narrow an unsigned value.
        t_Window* owner = Open("Owner", {int16_t(20 + 250 * (i % 4)), int16_t(20 + 300 * (i / 4)), 240, 60}, WF_TITLE | WF_BORDER);
        snprintf(titles[i], sizeof(titles[i]), "Message box %u", i);
        t_Window* box = NewMsgBox(owner, titles[i], "The document \"Jumps\" has not been saved, save before closing ?", TYPES[i], i);
        // The owner is 60 high, so 80 below its top leaves a gap of 20 between it and its box.
        IMoveWindow(box, owner->rect.x, int16_t(owner->rect.y + 80), true);
    }
}

void ShowFieldBoxes()
{
    static char                user[64] = "Zoé", password[64] = "secret";
    // The fields point into the two buffers above, so all of them have to outlive this function.
    // The password field serves both boxes, which therefore share one buffer.
    static T_MESSAGE_BOX_FIELD fields[] = {{user, 31, sizeof(user)}, {password, 31, sizeof(password)}};
    t_Window*                  owner    = Open("Owner", {20, 20, 240, 60}, WF_TITLE | WF_BORDER);
    t_Window* two = NewMsgBoxEx(owner, "Two fields", "Log in to the server", BOX_TWO_FIELDS | BOX_WIDE | BOX_ICON_QUESTION, 1,
                                &fields[0], &fields[1], nullptr);
    IMoveWindow(two, 100, 150, true);
    t_Window* one = NewMsgBoxEx(owner, "One field", "This session is protected. Enter its password.", BOX_ONE_FIELD | BOX_ICON_WARNING, 1,
                                &fields[1], nullptr, nullptr);
    IMoveWindow(one, 100, 400, true);
}

void ShowDividerAndProgress()
{
    t_Window*          window  = Open("Files", {60, 60, 420, 260});
    T_DIVIDER_HANDLER* divider = NewDividerHandler(window, nullptr);
    NewDividerColumn(divider, "Name", {1, 160});
    NewDividerColumn(divider, "Size", {2, 60});
    NewDividerColumn(divider, "Changed last", {3, 60});
    SetDividerVisible(divider, true);

    t_Window*      bar      = NewProgressBar("Copying", 100);
    const uint32_t maxima[] = {100, 100};
    ExtendProgressBar(bar, 3, maxima);
    // Bar 0 stands at 70 of 100 with a file name, bar 1 at 30 of 100 without a text.
    UpdateExtendProgressBar(bar, 70, "Resources\\Textures\\Mud.tex", 0);
    UpdateExtendProgressBar(bar, 30, nullptr, 1);
    IMoveWindow(bar, 560, 100, true);
}

void ShowDocks()
{
    t_Window* owner = Open("Owner of docks", {60, 60, 700, 500});
    AddMenus(owner);
    cInterface::Pass();
    // The tools and the log get a title and a close button through the dock flags, not through
    // Open. The buttons pass 0 and show a dock without either.
    DockWindow(Open("Tools", {0, 0, 120, 100}, WF_BORDER, owner), DOCK_LEFT, WF_BORDER | WF_TITLE | WF_CLOSE);
    DockWindow(Open("Log", {0, 0, 200, 90}, WF_BORDER, owner), DOCK_BOTTOM, WF_BORDER | WF_TITLE | WF_CLOSE);
    DockWindow(Open("Buttons", {0, 0, 200, 40}, WF_BORDER, owner), DOCK_TOP, 0);
}

// Both graphs keep a pointer to this value, so it lives outside the function that fills them.
int32_t s_wave;

void ShowGraphs()
{
    // Static for two reasons: Draw runs after this function has returned, and a member of a local
    // class can use no other kind of local variable.
    static t_List graphs;
    InitList(&graphs, "graphs", RemoveGraph, 0);
    const T_RGBA red = {200, 40, 40, 255}, blue = {40, 60, 200, 255};
    T_GRAPH*     a   = NewGraph(&graphs, &red, "Frame", "", &s_wave, 100, 0, sizeof(T_GRAPH), GRAPH_TIME);
    T_GRAPH*     b   = NewGraph(&graphs, &blue, "Memory", "", nullptr, 100, 0, sizeof(T_GRAPH), GRAPH_MEMORY);
    b->source        = &s_wave;
    for (int32_t i = 0; i < 100; ++i)
    {
        // Four rising curves over 100 samples: each starts at 0 and ends at 24 * 24 * 40 = 23040.
        // The value has to be set before the two updates that follow it.
        s_wave = (i % 25) * (i % 25) * 40;
        UpdateGraph(a, true);
        UpdateGraph(b, true);
    }
    struct T_VIEW
    {
        static void Draw(t_Handler* part)
        {
            t_Window* window = static_cast<t_Window*>(part->userData);
            // The window's identifier carries the graph flags, so one Draw serves all three
            // windows.
            RefreshGraphList(window, &graphs, window->identifier, nullptr,
                             [](t_Window*, T_GRAPH* graph, int16_t) { SetConsoleColour(0); Print("%s", graph->name); }, 4);
        }
    };
    // The 0u makes each element unsigned, since a braced list in a range loop needs elements of
    // one type.
    for (const uint32_t flags : {GRAPH_LINES | 0u, GRAPH_LINES | GRAPH_FILLED | 0u, 0u})
    {
        t_Window* window   = Open("Graphs", {int16_t(20 + 100 * flags), 60, 320, 260});
        window->identifier = flags;
        NewHandler(&window->parts, nullptr, T_VIEW::Draw, "view", 0, sizeof(t_Handler), window);
    }
    // All three windows bear this name, so the one that the search returns is moved.
    IMoveWindow(IFindWindow("Graphs"), 20, 360, true);
}
}

// The empty entry closes the table, so new pages go in before it.
const T_GALLERY_PAGE WindowPages[] = {
    {"windows", ShowStates},
    {"menu", ShowMenu},
    {"menu_checked", ShowCheckedMenu},
    {"menu_context", ShowContextMenu},
    {"hover", ShowHover},
    {"message_boxes", ShowMessageBoxes},
    {"message_fields", ShowFieldBoxes},
    {"divider_progress", ShowDividerAndProgress},
    {"docks", ShowDocks},
    {"graphs", ShowGraphs},
    {},
};
