// Every gadget type in its states.
#include <cmath>
#include <string>

#include "exec/core/log.h"
#include "gallery.h"

namespace
{
// Answers each message with 0, so the windows of these pages take no action of their own when a
// gadget is used.
uint32_t Ignore(t_Window*, uint32_t, uint32_t, void*)
{
    return 0;
}

// The rectangle holds left, top, width and height: {520, 40, 200, 80} is a window 200 wide that
// starts at 520. The pages get the window back from the handler's userData.
t_Gaget_Handler* OpenWithGadgets(const char* name, T_RPOS rect)
{
    t_Window* window = NewWindow(name, {.rect = rect, .flags = WF_TITLE | WF_BORDER | WF_MOVE | WF_CLOSE, .message = Ignore});
    return NewGadgetHandler(window);
}

// Type, place and size in init are overwritten by the arguments, while flags are added to those
// that init already has. As init comes by value, a caller can pass the same one for several
// gadgets, as ShowSampleGraph does. Places count from the corner of whatever list the handler is
// filling, which SaveSetGadgetList can change. Pages pass 0 for a width or height that they leave
// to the gadget.
t_gadget* Add(t_Gaget_Handler* handler, const char* text, uint16_t type, int16_t x, int16_t y, int16_t w, int16_t h,
              uint32_t flags = 0, T_GADGETOBJECTINIT init = {})
{
    init.type        = type;
    init.x           = x;
    init.y           = y;
    init.base_width  = w;
    init.base_height = h;
    init.flags |= flags;
    return NewGadget(handler, text, init);
}

// --- Buttons and labels

void ShowButtons()
{
    t_Gaget_Handler* gadgets = OpenWithGadgets("Buttons", {40, 40, 460, 300});
    T_TEXTURE_BANK*  icons   = _IntBase.prefs.iconBank;
    Add(gadgets, "Plain", GADGET_TYPE_BUTTON, 12, 12, 90, 18);
    Add(gadgets, "Disabled", GADGET_TYPE_BUTTON, 112, 12, 90, 18, GADGET_FLAGS_DISABLED);
    Add(gadgets, "Highlighted", GADGET_TYPE_BUTTON, 212, 12, 90, 18, GADGET_FLAGS_HILIGHT);
    Add(gadgets, "Pushed in", GADGET_TYPE_BUTTON, 312, 12, 90, 18, GADGET_FLAGS_PUSHED);
    Add(gadgets, "Bold", GADGET_TYPE_BUTTON, 12, 40, 90, 18, GADGET_FLAGS_BOLD);
    Add(gadgets, "Italics", GADGET_TYPE_BUTTON, 112, 40, 90, 18, GADGET_FLAGS_ITALICS);
    Add(gadgets, "To the left", GADGET_TYPE_BUTTON, 212, 40, 90, 18, GADGET_FLAGS_LEFT_JUSTIFY);
    Add(gadgets, "Much too long for its width", GADGET_TYPE_BUTTON, 312, 40, 90, 18);
    Add(gadgets, "Open", GADGET_TYPE_BUTTON, 12, 68, 90, 20, GADGET_FLAGS_ICON, {.icon = 2, .icon_bank = icons});
    // Without a text the icon stands alone, so 24 pixels of width will do.
    Add(gadgets, "", GADGET_TYPE_BUTTON, 112, 68, 24, 20, GADGET_FLAGS_ICON, {.icon = 2, .icon_bank = icons});
    Add(gadgets, "As wide as its text", GADGET_TYPE_BUTTON, 212, 68, 0, 0, GADGET_FLAGS_AUTOSIZE);
    t_gadget* pressed = Add(gadgets, "Pressed", GADGET_TYPE_BUTTON, 12, 100, 90, 18);
    t_gadget* pushed  = Add(gadgets, "Focus", GADGET_TYPE_BUTTON, 112, 100, 90, 18);

    Add(gadgets, "A label", GADGET_TYPE_TEXT, 12, 130, 0, 0);
    Add(gadgets, "A disabled label", GADGET_TYPE_TEXT, 112, 130, 0, 0, GADGET_FLAGS_DISABLED);
    Add(gadgets, "Group of choices", GADGET_TYPE_GROUP, 12, 152, 190, 90);
    // The three radio buttons share item code 7 and get the same init_val. It says which button of
    // the group is chosen, not whether this one is; for the check boxes below, 1 means on.
    Add(gadgets, "First", GADGET_TYPE_RADIOBUTTON, 24, 170, 0, 0, 0, {.item_code = 7, .init_val = 2});
    Add(gadgets, "Second, chosen", GADGET_TYPE_RADIOBUTTON, 24, 192, 0, 0, 0, {.item_code = 7, .init_val = 2});
    Add(gadgets, "Disabled", GADGET_TYPE_RADIOBUTTON, 24, 214, 0, 0, GADGET_FLAGS_DISABLED, {.item_code = 7, .init_val = 2});
    Add(gadgets, "Group of boxes", GADGET_TYPE_GROUP, 212, 152, 190, 90);
    Add(gadgets, "Off", GADGET_TYPE_CHECK_BOX, 224, 170, 0, 0);
    Add(gadgets, "On", GADGET_TYPE_CHECK_BOX, 224, 192, 0, 0, 0, {.init_val = 1});
    Add(gadgets, "Disabled and on", GADGET_TYPE_CHECK_BOX, 224, 214, 0, 0, GADGET_FLAGS_DISABLED, {.init_val = 1});

    // The passes come before the mouse is used, because the press further down is aimed with the
    // button's screen position.
    cInterface::Pass(2);
    t_Window* window = static_cast<t_Window*>(gadgets->userData);
    // The focus is given in this window first, then a second window opens and this one is made
    // active again, so the page also covers a focus that moves on after a change of windows.
    SetCurrentGadget(window, pushed);
    OpenWithGadgets("Button held down", {520, 40, 200, 80});
    ISetActiveWindow(window);
    SetCurrentGadget(window, pressed);
    // There is no matching ACT_LMOUSE_UP, so the button is still held down when the picture is
    // taken. The point 60, 12 lies inside its 90 by 18 pixels.
    cInterface::Mouse(ACT_LMOUSE_DOWN, pressed->screen.x + 60, pressed->screen.y + 12);
}

void ShowFocusedButton()
{
    t_Gaget_Handler* gadgets = OpenWithGadgets("Focus", {40, 40, 320, 120});
    t_Window*        window  = static_cast<t_Window*>(gadgets->userData);
    Add(gadgets, "Plain", GADGET_TYPE_BUTTON, 12, 12, 90, 18);
    t_gadget* focus = Add(gadgets, "Focus", GADGET_TYPE_BUTTON, 112, 12, 90, 18);
    Add(gadgets, "Check box", GADGET_TYPE_CHECK_BOX, 12, 40, 0, 0);
    // The focus is set directly and not by a click, so no mouse press plays a part in how the
    // button looks.
    SetCurrentGadget(window, focus);
}

// --- Fields

void ShowFields()
{
    // The fields get pointers to these buffers, and the picture is taken after this function has
    // returned, so the buffers have to be static. Each has 64 bytes, more than the max of 60 given
    // below.
    static char texts[6][64] = {"Plain text", "Zoé, Jürgen et Łukasz", "secret words", "Disabled", "Some selected words",
                                "C:\\a long path\\that does not fit\\into the field.tti"};
    t_Gaget_Handler* gadgets = OpenWithGadgets("Fields", {40, 40, 420, 340});
    const uint32_t   flags[] = {0, 0, GADGET_FLAGS_SECRET, GADGET_FLAGS_DISABLED, 0, 0};
    t_gadget*        fields[6];
    // Fills two columns from left to right: field 3 has column 1 and row 1, so it lies at 212, 38,
    // and field 4 starts the third row at 12, 64. The index also picks the flags and the buffer,
    // so the three arrays must keep the same length and order.
    for (int i = 0; i < 6; ++i)
        fields[i] = Add(gadgets, "Field", GADGET_TYPE_STRING, int16_t(12 + 200 * (i % 2)), int16_t(12 + 26 * (i / 2)), 180, 0, flags[i],
                        {.max = 60, .type_data = texts[i], .data_size = sizeof(texts[i])});

    t_gadget* boxes[3];
    for (int i = 0; i < 3; ++i)
    {
        // Box i starts on entry i, a number that is given before the entries exist; each box
        // therefore needs at least i + 1 of them from the loop below. Adding 0u makes the flag a
        // plain unsigned number, like the other branch of the condition.
        boxes[i] = Add(gadgets, "Drop box", GADGET_TYPE_DROP_BOX, int16_t(12 + 130 * i), 96, 120, 0,
                       i == 1 ? GADGET_FLAGS_DISABLED + 0u : 0u, {.init_val = i});
        for (const char* text : {"Dirt", "Ice on the lake of the north", "Asphalt"})
            NewListEntry(gadgets, text, {.type = GADGET_TYPE_DROP_BOX, .icon = NO_ICON, .entry_list = &DropBoxOf(boxes[i])->entries});
    }
    t_gadget* editor = Add(gadgets, "Editor", GADGET_TYPE_TEXT_EDITOR, 12, 124, 380, 170, 0,
                           {.type_data = const_cast<char*>("// A script\r\nTRACK \"Jumps über den Fluss\"\r\n{\r\n\tLAPS\t4\r\n\tWEATHER\train\r\n}\r\n")});
    // The flag can't be passed to Add, as it belongs to the editor behind the gadget. It is set
    // before the passes that first show the text.
    TextEditorOf(editor)->flags |= EDITOR_LINE_BREAK;
    cInterface::Pass(2);
    // The click gives the field the keyboard and puts the cursor near its left edge. From before
    // the first letter, four steps right lead behind "Some", and nine more with shift select "
    // selected", the space included.
    cInterface::Click(fields[4]->screen.x + 4, fields[4]->screen.y + 5);
    for (int i = 0; i < 4; ++i)
        cInterface::Key(KEY_RIGHT);
    for (int i = 0; i < 9; ++i)
        cInterface::Key(KEY_RIGHT, QUALIFIER_SHIFT);
}

void ShowEditorSelection()
{
    t_Gaget_Handler* gadgets = OpenWithGadgets("Editor", {40, 40, 420, 240});
    t_gadget*        editor  = Add(gadgets, "Editor", GADGET_TYPE_TEXT_EDITOR, 12, 12, 380, 190, 0,
                                   {.type_data = const_cast<char*>("First line of the text\r\n\r\n\tIndented by a tab\r\nÀ la fin: déjà vu\r\n")});
    cInterface::Pass(2);
    // The drag ends 40 pixels lower and 30 further right than it began, so the selection has to
    // cope with line ends and not just with letters of a single line.
    cInterface::Drag(editor->screen.x + 40, editor->screen.y + 6, editor->screen.x + 70, editor->screen.y + 46);
}

void ShowOpenDropBox()
{
    t_Gaget_Handler* gadgets = OpenWithGadgets("Drop box", {40, 40, 320, 120});
    t_gadget*        box     = Add(gadgets, "Drop box", GADGET_TYPE_DROP_BOX, 12, 12, 160, 0, 0, {.init_val = 1});
    for (const char* text : {"Dirt", "Ice", "Asphalt", "Snow", "Sand"})
        NewListEntry(gadgets, text, {.type = GADGET_TYPE_DROP_BOX, .icon = NO_ICON, .entry_list = &DropBoxOf(box)->entries});
    cInterface::Pass(2);
    // This one click opens the list. Nothing is clicked afterwards, as a further click could close
    // it before the picture.
    cInterface::Click(box->screen.x + 20, box->screen.y + 8);
}

// --- Lists

void FillList(t_Gaget_Handler* gadgets, t_gadget* list, int count, const char* format)
{
    // The format must take exactly one int, the entry's number. Each entry gets an icon from 0 to
    // 3 in turn, also in lists without GADGET_FLAGS_ICON, so the same helper serves both kinds.
    for (int i = 0; i < count; ++i)
        NewListEntry(gadgets, FormatText(format, i), {.type = GADGET_TYPE_LIST_BOX, .icon = uint16_t(i % 4),
                                                      .icon_bank = _IntBase.prefs.iconBank, .entry_list = &ListBoxOf(list)->entries});
}

void ShowLists()
{
    t_Gaget_Handler* gadgets = OpenWithGadgets("Lists", {40, 40, 640, 420});
    t_gadget*        plain   = Add(gadgets, "Plain", GADGET_TYPE_LIST_BOX, 12, 12, 180, 170);
    FillList(gadgets, plain, 4, "Truck %d");
    t_gadget* icons = Add(gadgets, "Icons", GADGET_TYPE_LIST_BOX, 212, 12, 180, 170, GADGET_FLAGS_ICON, {.init_val = 3});
    FillList(gadgets, icons, 30, "Resource number %d.tex");
    t_gadget* wide = Add(gadgets, "Wide", GADGET_TYPE_LIST_BOX, 412, 12, 180, 170);
    FillList(gadgets, wide, 30, "A line that is wider than the list, number %d");
    t_gadget* fields = Add(gadgets, "Several", GADGET_TYPE_LIST_BOX, 12, 200, 180, 170, GADGET_FLAGS_ICON);
    FillList(gadgets, fields, 6, "Colour %d");
    SetListBoxFlags(ListBoxOf(fields), LIST_MULTIPLE | LIST_CHANGED);
    int i = 0;
    // Takes back the icons that FillList gave and colours the entries instead. The shift moves
    // 0x2F through the red byte: entry 0 gets 0xFF2F0000, entry 1 0xFF5E0000. From entry 3 on,
    // bits run over into the top byte, which is already 0xFF, so the result is 0xFF780000. i goes
    // up in the last statement, after the colour has used it; entries 1, 3 and 5 get the lowest
    // flag bit.
    for (T_LISTBOX_ENTRY* entry : ListBoxOf(fields)->entries)
    {
        entry->icon   = NO_ICON;
        entry->colour = 0xFF000000 | uint32_t(0x2F0000 << i);
        entry->flags |= i++ % 2;
    }

    t_gadget* tree  = Add(gadgets, "Tree", GADGET_TYPE_TREE, 212, 200, 180, 170);
    // A branch is placed by the list it is added to: the root's for a top branch, the parent's
    // children for the rest. That is why a and b are kept while the tree grows.
    T_TREE_ENTRY* a = NewBranch(&TreeOf(tree)->root, _IntBase.prefs.iconBank, "Tracks", 2);
    T_TREE_ENTRY* b = NewBranch(&a->children, _IntBase.prefs.iconBank, "Jumps", 2);
    NewBranch(&b->children, _IntBase.prefs.iconBank, "River.tti", 18);
    NewBranch(&b->children, _IntBase.prefs.iconBank, "Canyon.tti", 18);
    // "Rallies" is never opened here, so its child stays hidden and the picture has a closed
    // branch beside the open ones. The child has no icon bank.
    NewBranch(&NewBranch(&a->children, _IntBase.prefs.iconBank, "Rallies", 2)->children, nullptr, "Closed", 0);
    NewBranch(&TreeOf(tree)->root, _IntBase.prefs.iconBank, "Trucks", 2)->flags |= TREE_BOLD;
    // Both levels need opening: "Jumps" lies within "Tracks", so its two files show only if both
    // are open.
    OpenTreeBranch(a);
    OpenTreeBranch(b);
    t_gadget* disabled = Add(gadgets, "Disabled", GADGET_TYPE_LIST_BOX, 412, 200, 180, 170, GADGET_FLAGS_DISABLED);
    FillList(gadgets, disabled, 4, "Not now %d");
    cInterface::Pass(2);
    cInterface::Click(tree->screen.x + 60, tree->screen.y + 45);
    // Entries are chosen by number from 0, after the lists were filled: 1 of the 4 in the first,
    // 12 of the 30 in the second.
    SetListBoxEntry(plain, 1);
    SetListBoxEntry(icons, 12);
}

// --- Values

void ShowValues()
{
    // The meters are handed pointers to these levels, which must outlive the function. value_count
    // has to match the length, 6 here and 4 below, and the levels stay under each meter's max of
    // 1000 or 100.
    static const int16_t levels16[] = {100, 400, 250, 900, 700, 30};
    static const int32_t levels32[] = {10, 40, 90, 60};
    t_Gaget_Handler*     gadgets    = OpenWithGadgets("Values", {40, 40, 520, 260});
    Add(gadgets, "", GADGET_TYPE_SLIDER, 12, 12, 200, 6, GADGET_FLAGS_HORIZONTAL,
        {.mark_height = 16, .mark_width = 10, .init_val = 30, .max = 100, .step = 5});
    Add(gadgets, "", GADGET_TYPE_SLIDER, 230, 12, 6, 150, GADGET_FLAGS_VERTICAL,
        {.mark_height = 10, .mark_width = 16, .init_val = 70, .max = 100, .step = 5});
    Add(gadgets, "", GADGET_TYPE_SCROLLBAR, 12, 40, 200, 0, GADGET_FLAGS_HORIZONTAL,
        {.mark_width = 30, .init_val = 20, .max = 100, .step = 5});
    Add(gadgets, "", GADGET_TYPE_SCROLLBAR, 270, 12, 0, 150, GADGET_FLAGS_VERTICAL,
        {.mark_width = 60, .init_val = 20, .max = 100, .step = 5});
    Add(gadgets, "", GADGET_TYPE_SCROLLBAR, 12, 64, 200, 0, GADGET_FLAGS_HORIZONTAL | GADGET_FLAGS_BOLD,
        {.init_val = 50, .max = 100, .step = 5});
    // Repeats the values of the bar at 12, 40 in a width of 24 instead of 200, to show what is
    // left of a scrollbar with hardly any room.
    Add(gadgets, "", GADGET_TYPE_SCROLLBAR, 12, 88, 24, 0, GADGET_FLAGS_HORIZONTAL,
        {.mark_width = 30, .init_val = 20, .max = 100, .step = 5});
    Add(gadgets, "Left and right", GADGET_TYPE_VU_16, 310, 12, 80, 100, 0,
        {.value_count = 6, .max = 1000, .type_data = const_cast<int16_t*>(levels16), .bar_colour = 0xFF008000});
    Add(gadgets, "Disks", GADGET_TYPE_VU_32, 410, 12, 60, 100, 0, {.value_count = 4, .max = 100,
                                                                   .type_data = const_cast<int32_t*>(levels32), .bar_colour = 0xFF800000});
}

void ShowSampleGraph()
{
    // Static, since the graphs are still drawn from it after the function returns; its 80000 bytes
    // also stay off the stack that way.
    static int16_t   samples[40000];
    t_Gaget_Handler* gadgets = OpenWithGadgets("Graph", {40, 40, 620, 460});
    // A fast wave of about 314 samples swells and fades under a slow one of about 21000, so both
    // the overall shape and the single waves can be seen. The peak of 26000 fits into an int16_t.
    for (size_t i = 0; i < std::size(samples); ++i)
        samples[i] = int16_t(26000 * std::sin(i * 0.02) * std::sin(i * 0.0003));
    // data_size counts bytes, not samples: 80000 for 40000 values. Both graphs are made from this
    // one description and differ in what is done to them later.
    const T_GADGETOBJECTINIT init = {.min = INT16_MIN, .max = INT16_MAX, .step = 2, .type_data = samples, .data_size = sizeof(samples),
                                     .data_type = SAMPLE_S16};
    Add(gadgets, "Sound", GADGET_TYPE_SAMPLE_GRAPH, 12, 12, 580, 180, GADGET_FLAGS_SCALES, init);
    t_gadget* whole = Add(gadgets, "Sound", GADGET_TYPE_SAMPLE_GRAPH, 12, 210, 580, 180, GADGET_FLAGS_SCALES, init);
    cInterface::Pass(2);
    // Just the lower graph is zoomed and dragged over; the upper one keeps its first view for
    // comparison.
    ZoomExtendGraph(whole);
    cInterface::Drag(whole->screen.x + 200, whole->screen.y + 60, whole->screen.x + 300, whole->screen.y + 80);
}

// --- Pictures and containers

void ShowColours()
{
    static T_RGBA   rgb = {200, 120, 40, 255};
    static T_HSIA   hsi;
    static uint32_t packed;
    // The gadgets get the same colour in three forms, so hsi and packed are worked out from rgb
    // before any gadget is made. The three are static because the gadgets point to them after the
    // function has returned.
    RGBToHSI(&rgb, &hsi);
    packed = GetConstantTRGBA(&rgb);
    t_Gaget_Handler* gadgets = OpenWithGadgets("Colours", {40, 40, 640, 420});
    T_COLOUR_GADGET  colour  = {&rgb, &hsi, &packed, 0, 0};
    Add(gadgets, "Flat", GADGET_TYPE_COLOUR_FLAT, 12, 12, 60, 40, 0, {.type_data = &colour});
    for (uint16_t i = 0; i < 6; ++i)
    {
        // One local struct serves all these gadgets and just its channel changes, so NewGadget
        // must have read it by the time it returns. The same goes for view below. Six channels
        // fill the page: the last horizontal bar ends at 12 + 22 * 5 + 14 = 136, level with the
        // foot of the vertical ones.
        colour.channel = i;
        Add(gadgets, "Bar", GADGET_TYPE_COLOUR_BAR, 90, int16_t(12 + 22 * i), 200, 14, 0, {.type_data = &colour});
        Add(gadgets, "Bar", GADGET_TYPE_COLOUR_BAR, int16_t(310 + 24 * i), 12, 14, 124, GADGET_FLAGS_VERTICAL, {.type_data = &colour});
        Add(gadgets, "Box", GADGET_TYPE_COLOUR_BOX, int16_t(12 + 102 * i), 160, 92, 92, 0, {.type_data = &colour});
    }
    T_TEXTURE_VIEW view = {.bank = _IntBase.prefs.iconBank, .mode = VIEW_BANK_GRID};
    Add(gadgets, "Bank", GADGET_TYPE_TEXTURE, 12, 270, 200, 100, 0, {.type_data = &view});
    view.mode  = VIEW_BANK_IMAGE;
    view.image = 2;
    Add(gadgets, "Image", GADGET_TYPE_TEXTURE, 230, 270, 100, 100, 0, {.type_data = &view});
}

void ShowContainers()
{
    t_Gaget_Handler* gadgets = OpenWithGadgets("Containers", {40, 40, 640, 320});
    t_gadget*        combo   = Add(gadgets, "Area", GADGET_TYPE_COMBO, 12, 12, 260, 200, GADGET_FLAGS_XY);
    // From here to RestoreGadgetList, new gadgets go into the area's own list and not into the
    // window's. Without the restore, the tabs below would land in the area too.
    SaveSetGadgetList(gadgets, &ComboOf(combo)->contents);
    for (int i = 0; i < 12; ++i)
    {
        // The contents are larger than the area both ways: the last row starts at 6 + 24 * 11 =
        // 270 in a height of 200, and the buttons reach 200 + 120 = 320 in a width of 260. Options
        // 0, 3, 6 and 9 are on.
        Add(gadgets, FormatText("Option %d", i), GADGET_TYPE_CHECK_BOX, 8, int16_t(6 + 24 * i), 0, 0, 0, {.init_val = i % 3 == 0});
        Add(gadgets, "Change", GADGET_TYPE_BUTTON, 200, int16_t(6 + 24 * i), 120, 18);
    }
    RestoreGadgetList(gadgets);

    t_gadget*   tabs = Add(gadgets, "Pages", GADGET_TYPE_TABS, 300, 12, 300, 200);
    T_TAB_PAGE* page = nullptr;
    for (const char* title : {"Engine", "Gearbox", "Wheels", "Paint"})
    {
        T_TAB_PAGE* added = AddTabPage(tabs, title, nullptr);
        // Keeps the first page added, "Engine", so that NextOf gives "Gearbox" after the loop.
        page              = page ? page : added;
        // Each page has a list of its own, so the gadgets can use the same places on each without
        // meeting.
        SaveSetGadgetList(gadgets, &added->gadgets);
        Add(gadgets, title, GADGET_TYPE_GROUP, 4, 4, 280, 120);
        Add(gadgets, "Automatic", GADGET_TYPE_CHECK_BOX, 16, 26, 0, 0);
        Add(gadgets, "Reset", GADGET_TYPE_BUTTON, 16, 50, 80, 18);
        RestoreGadgetList(gadgets);
    }
    SelectTabPage(static_cast<t_Window*>(gadgets->userData), tabs, NextOf(page));
    cInterface::Pass(2);
}
}

const T_GALLERY_PAGE GadgetPages[] = {
    {"gadget_buttons", ShowButtons},
    {"gadget_focus", ShowFocusedButton},
    {"gadget_fields", ShowFields},
    {"gadget_editor", ShowEditorSelection},
    {"gadget_drop_box", ShowOpenDropBox},
    {"gadget_lists", ShowLists},
    {"gadget_values", ShowValues},
    {"gadget_graph", ShowSampleGraph},
    {"gadget_colours", ShowColours},
    {"gadget_containers", ShowContainers},
    {},
};
