#include "game/level/level_windows.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "exec/exec.h"
#include "game/game_base.h"
#include "game/level/level_internal.h"
#include "game/online/online.h"
#include "game/replay/game_replay.h"
#include "intuition/intuition.h"

void (*TakeTuningOff)(cCar* car) = nullptr;

namespace
{
constexpr const char* WINDOW_NAMES[LOCAL_SLOTS] = {"Game Window 0", "Game Window 1", "Game Window 2", "Game Window 3"};

constexpr uint32_t PLAIN_FLAGS  = WF_CHILD | WF_NO_BACK | WF_MOVE | WF_RESIZE;
constexpr uint32_t FRAMED_FLAGS = WF_CHILD | WF_CLEAR_ZBUFFER | WF_MAXIMISE | WF_BORDER | WF_MOVE | WF_TITLE | WF_RESIZE;
constexpr uint32_t MESSAGES     = IDCMP_TERMINATE | IDCMP_KEY | IDCMP_FIRSTTIME_RUN | IDCMP_SCREENSHOT;

constexpr int16_t SMALL_SIDE    = 128;          // pixels, until the windows are tiled
constexpr T_RPOS  CAPTURE_PLACE = {0, 0, 640, 480};

// --- The context menu

struct T_ITEM
{
    T_IN_GAME_ITEM code;
    const char*    text;
    char           hotKey;
};

constexpr T_ITEM ITEMS[] = {
    {IN_GAME_DYNAMICS_DEBUG, "Dynamics Debug", 'D'},   {IN_GAME_DEMO, "Demo", 'D'},
    {IN_GAME_SURFACES_EDITOR, "Surfaces Editor", 'S'}, {IN_GAME_ACOUSTIC_EDITOR, "Acoustic Editor", 'A'},
    {IN_GAME_CAMERA_EDITOR, "Camera Editor", 'P'},     {IN_GAME_WORLD_EDITOR, "World Editor", 'W'},
    {IN_GAME_VEHICLE_EDITOR, "Vehicle Editor", 'V'},
};

struct T_CONTEXT_PART : t_Handler
{
    t_Menu menu;
    bool   isPressed;       // by the left button
    bool   hasShownMenu;    // with the pointer
};

// Editors are the window's children, and so is the menu once it is torn off.
void TakePointerBack(t_Handler* handler)
{
    auto* part = static_cast<T_CONTEXT_PART*>(handler);
    if (!part->hasShownMenu || part->menu.flags & MENU_OPEN)
        return;
    part->hasShownMenu = false;
    if (IsListEmpty(&WindowOf(handler)->children) && Game_IsRaceInFront())
        HideGamePointer();
}

// A click pauses: whoever has only a mouse finds no other way out of a race. With an editor open it belongs to that.
bool PauseByClick(const t_Window* window)
{
    if (FindNode(window->parts.head, "DockLeft") || Game_IsMenuOpen() || Game_AreReplayControlsOpen() || HasGameFlag(GAME_ATTRACT) ||
        Game_MayAnswerLateVote())
        return false;
    Game_TogglePauseMenu();
    return true;
}

uintptr_t ContextCommand(t_Handler* handler, uint32_t command, T_HANDLER_ARGS* args)
{
    auto*   part = static_cast<T_CONTEXT_PART*>(handler);
    t_Menu* menu = &part->menu;
    if (command == HANDLER_KILL)
        EmptyList(&menu->items, 0);

    const auto* mouse = reinterpret_cast<const T_MOUSE_MSG*>(args ? args->value : 0);
    if (command != COMMAND_MOUSE || IsKeyMessage(mouse))
        return 0;
    if (mouse->action == ACT_LMOUSE_DOWN)
        part->isPressed = true;
    if (mouse->action == ACT_LMOUSE_UP)          // not of the click on a page that has started the race
        return std::exchange(part->isPressed, false) && PauseByClick(WindowOf(handler));
    if (mouse->action != ACT_RMOUSE_UP)
        return 0;
    ISetActiveWindow(WindowOf(handler));        // it gets the choice
    UnHideMouse();
    OpenContextMenu(menu, mouse->x, mouse->y, nullptr, nullptr);
    part->hasShownMenu = true;
    return 1;
}

// A network race belongs to all its drivers: nobody turns it into a demonstration.
bool IsOffered(uint32_t item)
{
    if (HasGameFlag(GAME_NETWORK) && (item == IN_GAME_DEMO || item == IN_GAME_CAMERA_EDITOR))
        return false;
    return item == IN_GAME_DEMO || OpenInGameEditor;
}

void InGameContextMenu(t_Window* window)
{
    constexpr int16_t behindAllParts = -100;
    auto* part = static_cast<T_CONTEXT_PART*>(
        NewHandler(&window->parts, ContextCommand, TakePointerBack, "InGame Context", behindAllParts, sizeof(T_CONTEXT_PART), window));
    if (!part)
        return;
    InitContextMenu(&part->menu, "InGame Context");
    for (const T_ITEM& item : ITEMS)
    {
        const uint16_t flags = IsOffered(item.code) ? 0 : MENU_DISABLED;
        AddMenuItem(&part->menu, item.text, {.itemCode = item.code, .type = MENU_ITEM, .flags = flags, .icon = -1, .hotKey = item.hotKey});
    }
}

// One at a time: each docks at the left.
void OpenEditor(t_Window* window, T_IN_GAME_ITEM item)
{
    if (FindNode(window->parts.head, "DockLeft"))
        return;
    if (item == IN_GAME_CAMERA_EDITOR)
        Game_StartDemoRun();
    OpenInGameEditor(window, item);
}

bool ChooseItem(t_Window* window, uint32_t item)
{
    if (item == IN_GAME_PAUSE)
        Game_SetPause(PAUSE_TOGGLE);
    else if (item == IN_GAME_REPLAY_CONTROLS)
        Game_OpenReplayControlsWindow();
    else if (std::ranges::count(ITEMS, item, &T_ITEM::code) == 0)
        return false;
    else if (!IsOffered(item))
        return true;
    else if (item == IN_GAME_DEMO)
        Game_InitLevelObjects(STAGE_DEMONSTRATION, false);
    else
        OpenEditor(window, static_cast<T_IN_GAME_ITEM>(item));
    return true;
}

// --- Their places

struct T_LAYOUT_HANDLER : t_Handler
{
    T_RPOS area;        // that they were last tiled over
};

// A line-up of its own, such as a saved replay or a demonstration, has one spectator.
uint32_t CountViews()
{
    return _GameBase.race.setup.lineUp.empty() ? _GameBase.players.activeCount : 1;
}

// Two players sit above each other, so that both have the width of the road; three and four take the corners. On a screen as wide as two
// or three monitors two sit side by side: the edge between the monitors would cross both views.
T_RPOS TileOf(const T_RPOS& area, uint32_t slot, uint32_t count)
{
    const bool    isVeryWide = area.w > 3 * area.h;
    const int32_t columns = count > (isVeryWide ? 1 : 2) ? 2 : 1, rows = count > (isVeryWide ? 2 : 1) ? 2 : 1;
    const int32_t column = static_cast<int32_t>(slot) % columns, row = static_cast<int32_t>(slot) / columns;
    const int32_t left = area.w * column / columns, right = area.w * (column + 1) / columns;
    const int32_t top = area.h * row / rows, bottom = area.h * (row + 1) / rows;
    return {static_cast<int16_t>(area.x + left), static_cast<int16_t>(area.y + top), static_cast<int16_t>(right - left),
            static_cast<int16_t>(bottom - top)};
}

void FollowGameWindow(t_Handler* handler)
{
    T_RPOS&       tiled = static_cast<T_LAYOUT_HANDLER*>(handler)->area;
    const T_RPOS& area  = _GameBase.system.window->user;
    if (memcmp(&tiled, &area, sizeof(area)) == 0)
        return;
    tiled = area;
    for (uint32_t slot = 0; slot < LOCAL_SLOTS; ++slot)
        if (t_Window* window = _GameBase.level.windows[slot])
        {
            const T_RPOS tile = TileOf(_ExecBase.capture ? CAPTURE_PLACE : area, slot, CountViews());
            ResizeWindow(window, &tile);
        }
    Game_FitReplayControls();
}

// A click makes the picture the active window, which has no use for the keys while a replay plays.
bool PassToReplayControls(const T_KEY_MSG& key)
{
    if (!Game_AreReplayControlsOpen() || Game_IsMenuOpen() || !ISetActiveWindow(_GameBase.replay.controls))
        return false;
    PostKeyMessage(key.key, key.qualifiers, key.letter);
    return true;
}

// The level lives as long as one of its windows.
void CloseInGameWindow(t_Window* window)
{
    T_GAME_LEVEL& level = _GameBase.level;
    t_Window**    slot  = std::ranges::find(level.windows, window);
    if (slot != std::end(level.windows) && level.openWindows == 1)
    {
        Game_CloseLevel(true);
        return;
    }
    if (slot != std::end(level.windows))
    {
        *slot = nullptr;
        --level.openWindows;
    }
    const cControlPause pause;
    RemoveWindow(window);
}
}

t_Window* OpenInGameWindow(t_Window* owner, uint32_t slot, t_WindowMessage message)
{
    const T_WINDOWOBJINIT init = {.rect     = {static_cast<int16_t>(slot * SMALL_SIDE), 0, SMALL_SIDE, SMALL_SIDE},
                                  .flags    = _GameBase.system.isFramed ? FRAMED_FLAGS : PLAIN_FLAGS,
                                  .mask     = MESSAGES,
                                  .iconBank = owner->iconBank,
                                  .message  = message,
                                  .parent   = owner};
    t_Window* window = NewWindow(WINDOW_NAMES[slot], init);
    if (!window || slot >= _GameBase.players.activeCount || !_GameBase.players.active[slot])
        return window;

    window->background = owner->background;
    window->userData   = NewXGameHandler(window, slot);
    InGameContextMenu(window);
    _GameBase.level.windows[slot] = window;
    ++_GameBase.level.openWindows;
    GameLink.flags &= ~GAME_NEW_GHOST;
    return window;
}

uint32_t GameControlMsg(t_Window* window, uint32_t item, uint32_t message, void* data)
{
    if (message == ACT_TERMINATE)
    {
        CloseInGameWindow(window);
        return 1;
    }
    if (message == ACT_KEY && HasGameFlag(GAME_ATTRACT))
        return _GameBase.replay.mustLeave = true;
    if (message == ACT_LMOUSE_UP && ChooseItem(window, item))
        return 1;
    if (message == ACT_KEY && PassToReplayControls(*static_cast<const T_KEY_MSG*>(data)))
        return 1;

    // A key that is held was pressed for the truck or on a page that has closed. Only the chat repeats its letters.
    if (message == ACT_KEY && (static_cast<const T_KEY_MSG*>(data)->qualifiers & QUALIFIER_REPEATED) && !(GameLink.inputHold & HOLD_CHAT))
        return 1;
    const t_WindowMessage frontEnd = _GameBase.system.init.gameControl;
    return frontEnd ? frontEnd(window, item, message, data) : 0;
}

void OpenLevelWindows()
{
    for (uint32_t slot = 0; slot < CountViews(); ++slot)
        if (_GameBase.players.active[slot])
            OpenInGameWindow(_GameBase.system.window, slot, GameControlMsg);

    t_Handler* layout = NewHandler(_IntBase.displayHandlers, nullptr, FollowGameWindow, "Game Layout", DISPLAY_GAME_LAYOUT,
                                   sizeof(T_LAYOUT_HANDLER));
    _GameBase.level.layoutHandler = layout;
    if (layout)
        FollowGameWindow(layout);
}

// Editors point into the level, and one saves as it closes: they go first.
void CloseLevelWindows()
{
    T_GAME_LEVEL& level = _GameBase.level;
    if (t_Handler* layout = std::exchange(level.layoutHandler, nullptr))
        DelHandler(layout);
    for (t_Window*& window : level.windows)
    {
        if (window)
            TerminateWindowList(&window->children);
        RemoveWindow(std::exchange(window, nullptr));
    }
    level.openWindows = 0;
}
