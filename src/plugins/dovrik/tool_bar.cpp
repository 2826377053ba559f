// The three ways to a command: keys, menus and the tool bar.
#include "intuition/intuition.h"
#include "plugins/dovrik/view/world_view.h"
#include "plugins/dovrik/world_tool.h"
#include "tools/controls/controls.h"
#include "tools/frame/menus.h"

namespace
{
// Control keys are numbered in a row from KEY_CTRL_A: Ctrl('C') is KEY_CTRL_A + 2. The letter has
// to be a capital.
constexpr uint16_t Ctrl(char letter)
{
    return static_cast<uint16_t>(KEY_CTRL_A + letter - 'A');
}

// For commands whose name also serves as their longer text.
constexpr T_COMMAND_ROW Plain(const char* name, uint32_t item, uint16_t key = 0, uint16_t flags = 0)
{
    return {name, name, item, key, flags};
}

constexpr T_COMMAND_ROW FILE_COMMANDS[] = {
    {"Reset", "Reset the tool", ITEM_RESET},
    {"Open", "Open a scene", ITEM_OPEN, Ctrl('O')},
    Plain("ReOpen", ITEM_REOPEN),
    Plain("Save", ITEM_SAVE, Ctrl('S')),
    Plain("Save As", ITEM_SAVE_AS),
    {"Preferences", "Tool preferences", ITEM_PREFERENCES, Ctrl('P')},
    {"Summary Infos", "Summary informations", ITEM_SUMMARY, Ctrl('I')},
    {"Exit", "Exit the program", ITEM_EXIT},
};

constexpr T_COMMAND_ROW EDIT_COMMANDS[] = {
    {"Select All", "Select all objects", ITEM_SELECT_ALL, Ctrl('A')},
    {"Select None", "Select no objects", ITEM_SELECT_NONE, Ctrl('N')},
    {"Select Invert", "Select invert", ITEM_SELECT_INVERT},
    {"Properties", "Open properties window", ITEM_PROPERTIES},
    Plain("Create Grid", ITEM_CREATE_GRID),
};

constexpr T_COMMAND_ROW TOOL_COMMANDS[] = {
    {"Wind and waves", "Edit the scene's water", ITEM_WIND_WAVES},
    {"Keyboard", "Customise keyboard", ITEM_KEYBOARD, Ctrl('K')},
};

constexpr T_COMMAND_ROW ACTION_COMMANDS[] = {
    {"Materials", "Edit material", ITEM_MATERIALS, Ctrl('M')},
    Plain("Fit selection", ITEM_FIT_SELECTION, Ctrl('F')),
    Plain("Fit Viewport", ITEM_FIT_VIEW),
    {"Fit sel all", "Fit selection in all Viewport", ITEM_FIT_SELECTION_ALL},
    {"Fit all", "Fit all Viewports", ITEM_FIT_ALL},
    {"Maximize", "Maximize current Viewport", ITEM_MAXIMISE},
    Plain("Selection window", ITEM_SELECT_WINDOW),
    Plain("Light window", ITEM_LIGHTS, 'L'),
    {"Axis", "Toggle Axis display", ITEM_AXES, 'A'},
    {"Normals", "Toggle Axis display", ITEM_NORMALS, 'N'},
    {"WireFrame", "Toggle WireFrame display", ITEM_WIRE_FRAME, 'W'},
    {"Open Env", "Open Environment window", ITEM_ENVIRONMENT},
    {"Open Smooth", "Open Smooth Groups window", ITEM_SMOOTH_GROUPS},
    {"Open Pos", "Open Position window", ITEM_POSITION},
    {"Drop obj", "Drop object on ground", ITEM_ANIMATE, Ctrl('D')},
    Plain("Left View", ITEM_LEFT_VIEW, 'L', COMMAND_TO_KEY_WINDOW),
    Plain("Right View", ITEM_RIGHT_VIEW, Ctrl('R'), COMMAND_TO_KEY_WINDOW),
    Plain("Top View", ITEM_TOP_VIEW, 'T', COMMAND_TO_KEY_WINDOW),
    Plain("Bottom View", ITEM_BOTTOM_VIEW, 'B', COMMAND_TO_KEY_WINDOW),
    Plain("Front View", ITEM_FRONT_VIEW, 'F', COMMAND_TO_KEY_WINDOW),
    Plain("Pers View", ITEM_PERSPECTIVE_VIEW, 0, COMMAND_TO_KEY_WINDOW),
    Plain("View Options", ITEM_VIEW_OPTIONS, 0, COMMAND_TO_KEY_WINDOW),
    Plain("Cameras", ITEM_CAMERAS, 'C', COMMAND_TO_KEY_WINDOW),
    Plain("ResetSim", ITEM_CRASH_TEST, 'S', COMMAND_TO_KEY_WINDOW),
};

constexpr T_COMMAND_ROW MODE_COMMANDS[] = {
    Plain("Rotate", MODE_ROTATE, 'R'),
    Plain("Move", MODE_MOVE, 'M'),
    Plain("Zoom", MODE_ZOOM, 'Z'),
    Plain("Zoom All", MODE_ZOOM_ALL),
    Plain("Field", MODE_FIELD),
    Plain("Select Object", MODE_SELECT_OBJECT, 'O'),
    Plain("Select Triangle", MODE_SELECT_TRIANGLE, 'T'),
    Plain("Select Point", MODE_SELECT_POINT, 'P'),
};

// The first number is the depth: 0 begins a menu, 1 is a row in it. Rows without a text give only
// a command's item, and a bare {1} gives neither. File has to stay first, because ShowRecentFiles
// takes the first menu for it.
constexpr T_MENU_ROW MENUS[] = {
    {0, "File", ITEM_FILE_MENU, 'F'},
    {1, nullptr, ITEM_RESET}, {1, nullptr, ITEM_OPEN}, {1, nullptr, ITEM_REOPEN}, {1, nullptr, ITEM_SAVE}, {1, nullptr, ITEM_SAVE_AS}, {1},
    {1, nullptr, ITEM_PREFERENCES}, {1, nullptr, ITEM_SUMMARY}, {1},
    {1, nullptr, ITEM_EXIT},
    {0, "Edit", 0xFF01, 'E'},
    {1, nullptr, ITEM_SELECT_ALL}, {1, nullptr, ITEM_SELECT_NONE}, {1, nullptr, ITEM_SELECT_INVERT}, {1},
    {1, nullptr, ITEM_PROPERTIES}, {1},
    {1, nullptr, ITEM_CREATE_GRID},
    {0, "Tools", 0xFF02, 'T'},
    {1, nullptr, ITEM_WIND_WAVES}, {1, nullptr, ITEM_KEYBOARD},
    {0, "Help", 0xFF03, 'H'},
};

// The values double as gadget flags, so AddToolBar can pass a corner on as it is.
enum T_CORNER : uint32_t
{
    TOP_LEFT     = 0,
    TOP_RIGHT    = GADGET_FLAGS_FROM_RIGHT,
    BOTTOM_RIGHT = GADGET_FLAGS_FROM_RIGHT | GADGET_FLAGS_FROM_BOTTOM,
};

struct T_BUTTON
{
    // A command, or a mode or axis that is compared with the config. One that isn't in the command
    // tables needs a hint, as AddToolBar takes the name from its command otherwise.
    uint32_t    item;
    T_CORNER    corner;
    // Counted from the corner's side of the window, so it grows leftwards for the right-hand
    // corners.
    int16_t     x;
    uint16_t    icon;
    uint16_t    cameraIcon = 0;     // while the current viewport looks through a camera; 0: the same
    uint32_t    flag = 0;           // of T_WORLD_FLAGS, that shows it pressed
    const char* hint = nullptr;     // null: its command's name
};

// The order of the rows is free for the top line, where TopControls sorts by x. Two controls there
// must not share a position, or one would push the other out of the map.
constexpr T_BUTTON BUTTONS[] = {
    {ITEM_MAXIMISE, BOTTOM_RIGHT, 0, 13},
    {ITEM_FIT_SELECTION_ALL, BOTTOM_RIGHT, 20, 41},
    {ITEM_FIT_ALL, BOTTOM_RIGHT, 40, 11},
    {ITEM_FIT_SELECTION, BOTTOM_RIGHT, 60, 40},
    {ITEM_FIT_VIEW, BOTTOM_RIGHT, 80, 10},
    {MODE_ZOOM_ALL, BOTTOM_RIGHT, 110, 9, 43},
    {MODE_ZOOM, BOTTOM_RIGHT, 130, 2, 42},
    {MODE_ROTATE, BOTTOM_RIGHT, 150, 8, 45},
    {MODE_MOVE, BOTTOM_RIGHT, 170, 1},
    {MODE_FIELD, BOTTOM_RIGHT, 190, 12},
    {MODE_SELECT_OBJECT, TOP_LEFT, 50, 56},
    {MODE_SELECT_TRIANGLE, TOP_LEFT, 70, 57},
    {ITEM_SELECT_WINDOW, TOP_LEFT, 184, 30},
    {ITEM_SMOOTH_GROUPS, TOP_LEFT, 204, 24},
    {ITEM_ANIMATE, TOP_LEFT, 244, 60, 0, WORLD_ANIMATE, "Run the scene's animations"},
    {.item = MODE_OBJECT_MOVE, .corner = TOP_LEFT, .x = 304, .icon = 27, .hint = "Move the selected objects"},
    {.item = MODE_OBJECT_ROTATE, .corner = TOP_LEFT, .x = 324, .icon = 29, .hint = "Rotate the selected objects"},
    {.item = AXIS_X, .corner = TOP_LEFT, .x = 438, .icon = 61, .hint = "X"},
    {.item = AXIS_Y, .corner = TOP_LEFT, .x = 458, .icon = 62, .hint = "Y"},
    {.item = AXIS_Z, .corner = TOP_LEFT, .x = 478, .icon = 63, .hint = "Z"},
    {.item = AXIS_XY, .corner = TOP_LEFT, .x = 498, .icon = 64, .hint = "XY"},
    {ITEM_MATERIALS, TOP_RIGHT, 10, 4},
    {ITEM_LIGHTS, TOP_RIGHT, 30, 50},
    {ITEM_ENVIRONMENT, TOP_RIGHT, 50, 54},
    {ITEM_POSITION, TOP_RIGHT, 70, 0},
    {ITEM_NORMALS, TOP_RIGHT, 110, 47, 0, WORLD_NORMALS},
    {ITEM_AXES, TOP_RIGHT, 130, 46, 0, WORLD_AXES},
    {ITEM_WIRE_FRAME, TOP_RIGHT, 150, 53, 0, WORLD_WIRE_FRAME},
};

// The first line is for the statistics, the other three for the coordinates. Their items follow
// each other from ITEM_STATISTICS on.
constexpr uint32_t STATUS_LINES = 4;
constexpr int16_t  FRAME_X = 358, FRAME_WIDTH = 78;     // of the frame's drop box, at the top left
}

// Has to run before AddToolBar, which looks up commands by item, and before ShowRecentFiles, which
// needs the menus.
void WorldToolState::AddCommands()
{
    RegisterCommands(State(), "File", FILE_COMMANDS);
    RegisterCommands(State(), "Edit", EDIT_COMMANDS);
    RegisterCommands(State(), "Tools", TOOL_COMMANDS);
    RegisterCommands(State(), "Actions", ACTION_COMMANDS);
    RegisterCommands(State(), "Modes", MODE_COMMANDS);
    BuildMenus(Window(), MENUS, State());
}

void WorldToolState::ShowRecentFiles()
{
    t_Menu* file = FirstOf(Window()->menu->menus);
    AddRecentFilesToMenu(file, State(), RECENT_SCENES, ITEM_RECENT_FILE);
    ReopenMenuAsWindow(Window(), file);
}

void WorldToolState::AddToolBar()
{
    // Buttons of the top right are made as top left ones: ArrangeTopLines works out their x
    // itself, so that they can move to a further line. Those at the bottom hold on to their corner
    // through the flags.
    for (const T_BUTTON& button : BUTTONS)
        AddIconButton(*this, button.hint ? button.hint : FindAppCommandById(State(), button.item)->name, button.item,
                      Area(button.x, 0, TOOL_BAR_HEIGHT, TOOL_BAR_HEIGHT), button.icon, button.corner == BOTTOM_RIGHT ? BOTTOM_RIGHT : TOP_LEFT);
    UpdateDropBox(AddDropBox(*this, "Dropbox", ITEM_FRAME, {FRAME_X, 0, FRAME_WIDTH}, {"View", "Screen", "World", "Parent", "Local"}), config.frame);
    // The width of 1 is only a start; ArrangeToolBar sets the real one.
    for (uint32_t line = 0; line < STATUS_LINES; ++line)
        Add(GADGET_TYPE_BUTTON, "", ITEM_STATISTICS + line, {0, 3, 1, 14},          // which cuts a text that is too long
            {.flags = GADGET_FLAGS_FROM_BOTTOM | GADGET_FLAGS_PASSIVE | GADGET_FLAGS_LEFT_JUSTIFY})->options |= GADGET_OPTION_NO_FRAME;
}

// The controls of the top line by their x in one long line, so that going through the map runs
// from left to right.
std::map<int32_t, t_gadget*> WorldToolState::TopControls() const
{
    constexpr int32_t            shortest = 700;
    // Right-hand buttons stop moving left below 700. One with x 10 begins at 990 less its width in
    // a room of 1000, and at 690 less its width in a room of 600 or 700.
    const int32_t                line = std::max<int32_t>(Room().w, shortest);
    std::map<int32_t, t_gadget*> controls = {{FRAME_X, Gadget(ITEM_FRAME)}};
    for (const T_BUTTON& button : BUTTONS)
        if (button.corner != BOTTOM_RIGHT)
            controls[button.corner == TOP_LEFT ? button.x : line - TOOL_BAR_HEIGHT - button.x] = Gadget(button.item);
    return controls;
}

// In a narrow window the controls at the top go on in further lines, groups as a whole.
void WorldToolState::ArrangeTopLines()
{
    constexpr int32_t gap = 4;      // a wider one is between groups
    const auto        controls = TopControls();

    m_topLines = 1;
    // The x in the long line at which the current line of the window begins.
    int32_t start = 0;
    for (auto control = controls.begin(); control != controls.end();)
    {
        const int32_t group = control->first;
        int32_t       end = group;
        auto          next = control;
        // A control belongs to the group if it begins at most gap behind the end so far. The
        // frame's box ends at 358 + 78 = 436, so the X button at 438 stays with it.
        for (; next != controls.end() && next->first <= end + gap; ++next)
            end = next->first + (next->first == FRAME_X ? FRAME_WIDTH : TOOL_BAR_HEIGHT);
        // The whole group moves down if its end, measured from the start of the line, lies outside
        // the room. Its first control then becomes x 0 of the new line.
        if (end - start > Room().w && group > start)
        {
            start = group;
            ++m_topLines;
        }
        for (; control != next; ++control)
            Place(control->second, Area(control->first - start, (m_topLines - 1) * TOOL_BAR_HEIGHT));
    }
}

// Counts the lines that ArrangeTopLines has found, so it is right only after that has run. The
// bottom takes one line whatever the width, and a window that is too low gives a height of 0
// instead of a negative one.
T_RPOS WorldToolState::ViewArea() const
{
    const T_RPOS& user = Window()->user;
    const int32_t top = Grown({0, 0, 0, static_cast<int16_t>(m_topLines * TOOL_BAR_HEIGHT)}).h;
    const int32_t bottom = Grown({0, 0, 0, TOOL_BAR_HEIGHT}).h;
    return Area(user.x, user.y + top, user.w, std::max(user.h - top - bottom, 0));
}

// The statistics take one half of what the buttons leave, the three coordinates the other.
void WorldToolState::ArrangeToolBar()
{
    constexpr int32_t buttons = 220, margin = 4;
    // In a room of 1000, left and half are 390: the statistics get 382 from x 4 on, and the
    // coordinates begin at 390, 520 and 650 with 126 each. The lower bound of 15 leaves each
    // coordinate a width of 1 when the room is too narrow.
    const int32_t     left = (Room().w - buttons) / 2, half = std::max(left, 3 * margin + 3);
    ArrangeTopLines();
    Place(Gadget(ITEM_STATISTICS), Area(margin, 3, std::max(left - 2 * margin, 1)));
    for (int32_t axis = 0; axis < 3; ++axis)
        Place(Gadget(ITEM_STATISTICS + 1 + axis), Area(half + axis * (half / 3), 3, half / 3 - margin));
    Rearrange();
}

void WorldToolState::ShowStatus(uint32_t line, const std::string& text)
{
    // The text is set only when it differs, which spares the gadget needless updates. The line has
    // to be below STATUS_LINES, for there is no gadget beyond.
    if (t_gadget* gadget = Gadget(ITEM_STATISTICS + line); text != TextOf(gadget->text))
        SetGadgetText(gadget, text.c_str());
}

void WorldToolState::ShowToolBarState()
{
    const T_VIEW_CONFIG& view = config.views[config.currentView];
    for (const T_BUTTON& button : BUTTONS)
    {
        t_gadget* gadget = Gadget(button.item);
        // Chosen anew each time, so the usual icon returns once the viewport leaves the camera.
        // MODE_ZOOM, for one, changes between 2 and 42.
        gadget->icon = button.cameraIcon && view.orbit.viewKind == VIEW_CAMERA ? button.cameraIcon : button.icon;
        // A button with flag 0 can't be pressed through the flags, as the mask gives 0; then its
        // item has to be the current mode or axis. Maximising belongs to the current viewport and
        // is asked there.
        SetPressed(gadget, button.item == config.mode || button.item == config.axis || config.flags & button.flag
                               || (button.item == ITEM_MAXIMISE && view.isMaximised));
    }
    // The loop runs only without a scene, to clear what the last one left in the lines.
    for (uint32_t line = 0; line < STATUS_LINES && !m_edited; ++line)
        ShowStatus(line, "");
}
