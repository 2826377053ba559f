// Controllers lead through the pages: the mapper "Menu" turns their buttons into the keys that a keyboard would send.
#include <algorithm>
#include <bit>
#include <utility>

#include "dynamics/device/device.h"
#include "dynamics/world.h"
#include "exec/exec_base.h"
#include "game/game_base.h"
#include "game/menu/page.h"
#include "game/players/controllers_internal.h"
#include "host/input/input.h"
#include "intuition/intuition.h"
#include "vehicles/input/car_device.h"
#include "vehicles/input/device_mapper.h"

constexpr uint16_t REPEAT_DELAY    = 400;       // milliseconds, as the next
constexpr uint16_t REPEAT_INTERVAL = 25;
constexpr uint32_t ENTER_SCAN_CODE = 0x1C;

constexpr struct
{
    const char* name;
    uint16_t    command;
    uint16_t    key;
    bool        alsoInRace;     // while no page or box is open
} MENU_CONTROLS[] = {
    {"Up",       IOCMD_MENU_UP,    KEY_UP,         false},
    {"Down",     IOCMD_MENU_DOWN,  KEY_DOWN,       false},
    {"Left",     IOCMD_MENU_LEFT,  KEY_LEFT,       false},
    {"Right",    IOCMD_MENU_RIGHT, KEY_RIGHT,      false},
    {"OK",       IOCMD_MENU_OK,    GAME_KEY_OK,    false},
    {"Start",    IOCMD_MENU_START, GAME_KEY_PAUSE, true},
    {"Back",     IOCMD_MENU_BACK,  KEY_ESCAPE,     false},
    {"Next",     IOCMD_MENU_NEXT,  KEY_PAGE_DOWN,  false},
    {"Previous", IOCMD_MENU_PREV,  KEY_PAGE_UP,    false},
    {"Vote",     IOCMD_VOTE,       GAME_KEY_VOTE,  true},
    {"Quit",     IOCMD_QUIT,       GAME_KEY_LEAVE, true},
};

constexpr uint32_t BitOf(uint16_t command) { return 1u << command; }
constexpr uint32_t ENTER  = BitOf(0);      // the keyboard's; no command has this number
constexpr uint32_t TAKE_PAD = BitOf(IOCMD_MENU_OK) | BitOf(IOCMD_MENU_START) | BitOf(IOCMD_MENU_BACK);     // they show who holds it
constexpr uint32_t ARROWS = BitOf(IOCMD_MENU_UP) | BitOf(IOCMD_MENU_DOWN) | BitOf(IOCMD_MENU_LEFT) | BitOf(IOCMD_MENU_RIGHT);

static T_CONTROLLERS& controllers = _GameBase.players.controllers;

void Game_InitMenuMapper()
{
    if (T_DEVICE_MAPPER* mapper = NewDeviceMapper(MENU_MAPPER))
        for (const auto& control : MENU_CONTROLS)
            DefineButtonControl(mapper, control.name, true, control.command, BitOf(control.command));
}

void Game_SetMenuDevice(const char* name)
{
    BindDeviceMapper(MENU_MAPPER, FindDevice(name), 0, nullptr);
    T_DEVICE_MAPPER* mapper = FindDeviceMapper(MENU_MAPPER);
    if (T_DEVICE_BINDING* binding = mapper ? FindDeviceBinding(mapper, name, 0) : nullptr)
        for (const auto& control : MENU_CONTROLS)
            BindControl(mapper, binding, &binding->buttons, control.command);
}

// Alone, a player takes the device that he confirms a page with. Of those who share the screen only the first one counts the players: a
// guest's press says that he is here.
static void HearConfirmation(const t_device* device)
{
    if (Game_IsMenuOpen())
        Game_TakeDevice(device);
    const cMenuPage* page = cMenuPage::Of(Game_CurrentPage());
    if (page && page->IsCountChosen() && _GameBase.players.activeCount > 1 && Game_DriverWith(device) != Game_LocalPlayer())
        controllers.menuButtons |= BitOf(IOCMD_MENU_OK);
}

static const cMenuPage* FrontPage()
{
    return cMenuPage::Of(_GameBase.menu.box ? _GameBase.menu.box : Game_CurrentPage());
}

// What Enter does there confirms no page: it begins and ends a name or a line of the chat.
static bool IsAtField()
{
    const cPageRow* row = FrontPage() ? FrontPage()->ChosenRow() : nullptr;
    return row && row->GetKind() == cPageRow::Kind::Field;
}

static uint32_t ReadMenuButtons()
{
    uint32_t held = 0;
    for (T_DEVICE_BINDING* binding : FindDeviceMapper(MENU_MAPPER)->bindings[0])
    {
        const uint32_t before = binding->buttons;
        RefreshDeviceBinding(binding);
        held |= binding->buttons;
        if (binding->buttons & ~before & TAKE_PAD && binding->device->kind == uint16_t(ControllerKind::Pad))
            HearConfirmation(binding->device);
    }

    // A key that waits may be newer than the device's last refresh, and close the page or the chat line at once.
    t_device* keyboard = FindDeviceById(DEVICE_KEYBOARD);
    if (keyboard && (Game_IsMenuOpen() || GameLink.inputHold) && KeyMessagePending())
    {
        const cSemaphoreLock lock(&_ExecBase.control);
        RefreshDevice(keyboard);
    }
    if (keyboard && GetDeviceValue(keyboard, ENTER_SCAN_CODE))
        held |= ENTER;
    if (held & ~controllers.menuButtons & ENTER && !IsAtField())
        HearConfirmation(keyboard);
    return held;
}

// In a text the key of the vote would paste.
static bool IsTyping()
{
    return GameLink.inputHold || (FrontPage() && FrontPage()->IsEditing());
}

// What is typed into a field or answers a question would else change the camera or put the truck back onto the road.
static void HoldTrucksForTools()
{
    t_Window*       active = IGetActiveWindow();
    const t_gadget* gadget = active ? GetKeyGadget(active) : nullptr;
    if ((gadget && gadget->gadgetType == GADGET_TYPE_STRING) || (active && RequesterOf(active)))
        GameLink.inputHold |= HOLD_TOOL;
    else
        GameLink.inputHold &= ~HOLD_TOOL;
}

// --- The button that pauses from a truck. It is the pages' Start, and often the same button: then its press has been heard already.

static uint32_t TakePauseOfTruck(uint32_t heard)
{
    return _GameBase.race.pauseMenuRequested.exchange(false) ? BitOf(IOCMD_MENU_START) & ~heard : 0;
}

static bool HoldsPauseButton(const T_PLAYER* player)
{
    t_device*               device  = player ? Game_GetPlayerDevice(player) : nullptr;
    const T_DEVICE_BINDING* binding = device ? FindDeviceBinding(FindDeviceMapper(CAR_MAPPER), device->name, 0) : nullptr;
    const T_BINDING_ENTRY*  pause   = binding ? FindDeviceMapperEntry(binding, IOCMD_START) : nullptr;
    return pause && pause->elements[ELEMENT_MAIN] != NO_ELEMENT && GetDeviceValue(device, pause->elements[ELEMENT_MAIN]) > 0;
}

// The trucks themselves read no controls in a pause.
static uint32_t ReadPauseInPause()
{
    if (!Game_IsPaused() || HasGameFlag(GAME_NETWORK) || HasGameFlag(GAME_REPLAYING) || IsTyping())
        return 0;
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    return std::ranges::any_of(_GameBase.players.active, HoldsPauseButton) ? BitOf(IOCMD_MENU_START) : 0;
}

// --- The keys

// A thumb that has slipped may let the neighbour go last: that one counts only once it is held by itself.
static bool IsRestOfSlip(uint32_t arrows)
{
    constexpr uint8_t letGo = 4;        // passes
    const bool        isOne = std::has_single_bit(arrows);
    if (!isOne)
        controllers.slipped = arrows ? letGo : uint8_t{};
    if (!isOne || (arrows & controllers.menuButtons) || controllers.slipped == 0)
        return false;
    --controllers.slipped;
    return true;
}

// A thumb that slips on the cross holds a neighbour too: the arrow that was there first counts, or else up and down.
static uint32_t KeepOneArrow(uint32_t held)
{
    constexpr uint32_t UP_AND_DOWN = BitOf(IOCMD_MENU_UP) | BitOf(IOCMD_MENU_DOWN);
    if (IsRestOfSlip(held & ARROWS))
        return held & ~ARROWS;
    const uint32_t first  = held & controllers.menuButtons & ARROWS;
    const uint32_t arrows = first ? first : held & ARROWS;
    return (held & ~ARROWS) | (arrows & UP_AND_DOWN ? arrows & UP_AND_DOWN : arrows);
}

void PostControllerKeys()
{
    if (const uint32_t changes = _DeviceBase.lossesAndReturns; std::exchange(controllers.lossesAndReturns, changes) != changes)
    {
        Game_FollowDevices();
        if (cMenuPage* page = cMenuPage::Of(Game_CurrentPage()))
            page->Rebuild();        // it may show who has which
    }
    HoldTrucksForTools();

    // While an element is being bound everything counts as held, so that the chosen button isn't a new press afterwards.
    const uint32_t held = controllers.captured ? ~0u : KeepOneArrow(ReadMenuButtons()) | ReadPauseInPause();
    _GameBase.views.arePagesOpen = Game_IsMenuOpen();
    const uint32_t asked   = TakePauseOfTruck(held | controllers.menuButtons);
    const uint32_t pressed = (held & ~std::exchange(controllers.menuButtons, held | asked)) | asked;
    if (controllers.captured || (pressed & ARROWS))
        InitKeyRepeat(&controllers.repeat, REPEAT_DELAY, REPEAT_INTERVAL);
    if (controllers.captured)
        return;

    uint32_t posted = pressed | ((held & ARROWS) && TestKeyRepeat(&controllers.repeat) ? held & ARROWS : 0);
    if (IsTyping())
        posted &= ~BitOf(IOCMD_VOTE);
    const bool areAllHeard = Game_IsMenuOpen() || Game_AreReplayControlsOpen() || HasGameFlag(GAME_ATTRACT);
    for (const auto& control : MENU_CONTROLS)
        if ((posted & BitOf(control.command)) && (control.alsoInRace || areAllHeard))
            PostKeyMessage(control.key, pressed & BitOf(control.command) ? 0 : +QUALIFIER_REPEATED);
}
