// Which element of the player's device does what, and how it feels.
#include <algorithm>

#include "dynamics/world.h"
#include "game/frontend/element_capture.h"
#include "game/frontend/pages.h"
#include "game/level/game_vehicles.h"
#include "host/threads/clock.h"
#include "network/drone/drone_link.h"
#include "vehicles/car.h"
#include "vehicles/input/device_mapper.h"

namespace
{
// Builds a row for each command from fixed tables and lets the player bind an element of his
// device to it. A row's button starts a capture, PollCapture asks it every frame, Bind enters the
// element that was moved, and EndCapture rebuilds the page with the new label. T_CONTROLS_STATE
// carries this from one build of the page to the next and notes whether the controller script must
// be saved when the page is left. Bindings are changed under the lock of DynamicsWorld.
struct T_CONTROL_ROW
{
    uint32_t           label;
    T_INPUT_COMMAND    command;
    T_ELEMENT_POSITION position = ELEMENT_MAIN;     // of a key or button; an axis is always the main element
};

// Both directions of steering are one command with two elements. The state and the callbacks keep
// pointers to rows and tell them apart by address, so these tables must outlive every page.
constexpr T_CONTROL_ROW MAIN_CONTROLS[] = {
    {TEXT_STEER_LEFT, IOCMD_TURN, ELEMENT_LEFT}, {TEXT_STEER_RIGHT, IOCMD_TURN, ELEMENT_RIGHT},
    {TEXT_ACCELERATE, IOCMD_ACCELERATE}, {TEXT_BRAKE, IOCMD_BRAKE},           {TEXT_HAND_BRAKE, IOCMD_HANDBRAKE},
};
constexpr T_CONTROL_ROW JET_CONTROLS[] = {{TEXT_BOOST, IOCMD_BOOST}};
constexpr T_CONTROL_ROW OTHER_CONTROLS[] = {
    {TEXT_GEAR_UP, IOCMD_UP_GEAR},       {TEXT_GEAR_DOWN, IOCMD_DOWN_GEAR},   {TEXT_CLUTCH, IOCMD_CLUTCH},
    {TEXT_CAMERA, IOCMD_CAMERA},
    {TEXT_LOOK_LEFT, IOCMD_LOOK_LEFT},   {TEXT_LOOK_RIGHT, IOCMD_LOOK_RIGHT}, {TEXT_LOOK_BACK, IOCMD_REAR_VIEW},  {TEXT_HORN, IOCMD_HORN},
    {TEXT_RESPAWN, IOCMD_RESPAWN},       {TEXT_NEXT_MUSIC, IOCMD_MUSIC},      {GAME_TEXT_PAUSE, IOCMD_START},
};

// What a drone or a model has beside them, and what some of them do to a drone.
constexpr T_CONTROL_ROW MODEL_CONTROLS[] = {
    {TEXT_MODEL_UP, IOCMD_PITCH_UP},             {TEXT_MODEL_DOWN, IOCMD_PITCH_DOWN},
    {TEXT_MODEL_LEFT, IOCMD_ROLL, ELEMENT_LEFT}, {TEXT_MODEL_RIGHT, IOCMD_ROLL, ELEMENT_RIGHT},
};
// These are commands of OTHER_CONTROLS under other labels: a new key for taking off is also the
// new key for shifting up.
constexpr T_CONTROL_ROW DRONE_CONTROLS[] = {
    {TEXT_TAKE_OFF, IOCMD_UP_GEAR}, {TEXT_LAND, IOCMD_DOWN_GEAR}, {TEXT_STOP_MOTORS, IOCMD_REAR_VIEW},
};

// The row and the capture are set and cleared together; whoever finds one may use the other.
struct T_CONTROLS_STATE
{
    const T_CONTROL_ROW*           waiting = nullptr;       // for its element
    std::optional<cElementCapture> capture;
    uint32_t                       since = 0;               // milliseconds
    bool                           isChanged = false;
};
}

static T_CONTROLS_STATE& StateOf(cMenuPage& page)
{
    return page.State<T_CONTROLS_STATE>();
}

static T_DEVICE_BINDING* BindingOf(t_device* device)
{
    // Looking and binding happen under one lock, so nobody can bind the device in between. It is
    // released on return, and callers that go on to change entries take it again.
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    T_DEVICE_MAPPER*     mapper = FindDeviceMapper(CAR_MAPPER);
    if (!FindDeviceBinding(mapper, device->name, 0))
        BindDeviceMapper(CAR_MAPPER, device, 0, nullptr);
    return FindDeviceBinding(mapper, device->name, 0);
}

// --- Binding

// A truck that brakes while it accelerates stands still, and its rear wheels lock when the hand brake comes with the brake. A stick's
// halves are two elements here.
static void ReleaseOtherPedals(const T_DEVICE_BINDING* binding, const T_BINDING_ENTRY& bound)
{
    constexpr T_INPUT_COMMAND PEDALS[] = {IOCMD_ACCELERATE, IOCMD_BRAKE, IOCMD_HANDBRAKE};
    if (std::ranges::find(PEDALS, bound.id) == std::end(PEDALS))
        return;
    // Same element and same direction: if accelerating takes the upper half of an axis, a brake on
    // that half loses it, while a brake on the lower half has the other "inverted" and stays. The
    // new entry is known by its address, so it must be the one in the binding, not a copy.
    for (const T_INPUT_COMMAND pedal : PEDALS)
        if (T_BINDING_ENTRY* other = FindDeviceMapperEntry(binding, pedal);
            other && other != &bound && other->elements[ELEMENT_MAIN] == bound.elements[ELEMENT_MAIN] && other->inverted == bound.inverted)
            other->elements[ELEMENT_MAIN] = NO_ELEMENT;
}

static void Bind(t_device* device, const T_CONTROL_ROW& row, const T_MOVED_ELEMENT& moved)
{
    T_DEVICE_BINDING*      binding = BindingOf(device);
    const cSemaphoreLock   lock(&DynamicsWorld->lock);
    const T_BINDING_ENTRY* before   = FindDeviceMapperEntry(binding, row.command);
    const bool             isPair   = row.position != ELEMENT_MAIN;
    // An axis steers both ways, so it becomes the main element whichever of the two rows was
    // chosen.
    const uint32_t         position = moved.isAxis ? ELEMENT_MAIN : row.position;

    uint16_t elements[BINDING_ELEMENTS] = {NO_ELEMENT, NO_ELEMENT, NO_ELEMENT};
    // A key for one side keeps the key of the other. The main element is not taken along, so an
    // axis that steered before is dropped.
    if (before && isPair && !moved.isAxis)
        std::copy(before->elements + ELEMENT_LEFT, std::end(before->elements), elements + ELEMENT_LEFT);
    // This must come before the new element is entered, or it would be wiped out as well. With 30
    // on the left and 32 on the right, 30 pressed for the right leaves the left empty and puts 30
    // in place of 32.
    std::ranges::replace(elements, moved.element, NO_ELEMENT);      // it steers to one side
    elements[position] = moved.element;

    // Low values mean left, high ones right or a pressed pedal. So an axis that fell for the left
    // row is not inverted, and one that fell for the right row or for a pedal is.
    const bool       inverted = moved.isAxis && moved.fell != (row.position == ELEMENT_LEFT);
    T_BINDING_ENTRY* entry    = BindControl(FindDeviceMapper(CAR_MAPPER), binding, nullptr, row.command, elements, isPair, inverted);
    if (!entry)
        return;

    // One half of a stick serves as a pedal. As a button it is down well before its end, which not every finger or stick reaches.
    const int32_t travel = GetDeviceMaximum(device, moved.element);
    // 11/20 lies just past the middle: of a travel of 1000 the first 550 are dead, and a stick at
    // rest at 500 doesn't press the pedal. A pedal that rests at its end gets 0, which also clears
    // what an earlier binding left.
    if (moved.isAxis && !isPair)
        entry->deadLow = static_cast<uint16_t>(moved.restsInMiddle ? travel * 11 / 20 : 0);
    if (moved.isAxis && entry->control->kind == CONTROL_BUTTON)
        entry->deadHigh = static_cast<uint16_t>(travel / 4);
    for (const uint32_t place : {ELEMENT_MAIN, ELEMENT_LEFT, ELEMENT_RIGHT})       // a key that steers may have shifted gears
        UnbindConflictingElements(CAR_MAPPER, device, 0, row.command, place, moved.element);
    ReleaseOtherPedals(binding, *entry);
}

static void EndCapture(cMenuPage& page)
{
    // The rebuild comes last because the rows read this state: with a row still waiting, the page
    // would ask for an element again.
    StateOf(page).waiting = nullptr;
    StateOf(page).capture.reset();
    _GameBase.players.controllers.captured = false;
    page.Rebuild();
}

static void BeginCapture(cMenuPage& page, t_device* device, const T_CONTROL_ROW* row)
{
    T_CONTROLS_STATE& state = StateOf(page);
    state.waiting           = row;
    state.since             = GetHostMilliseconds();
    state.capture.emplace(device);
    SetDevicePolled(device, true);
    _GameBase.players.controllers.captured = true;
}

// An element that was moved counts once it is back at rest. After a while the page takes it as it is, and stops waiting: a wheel that has
// no forces here stays where it was turned, and a player may have no Escape key.
static void PollCapture(cMenuPage& page)
{
    constexpr uint32_t PATIENCE = 6000;     // milliseconds
    T_CONTROLS_STATE&  state    = StateOf(page);
    // The capture is told when time is up, so that it can give an element that never came back to
    // rest. If nothing has moved, the old binding stays.
    const bool         isLate   = GetHostMilliseconds() - state.since > PATIENCE;
    const auto         moved    = state.capture->Poll(isLate);
    if (moved)
    {
        Bind(state.capture->Device(), *state.waiting, *moved);      // the page may show the keyboard by now: a cable was pulled
        state.isChanged = true;
    }
    if (moved || isLate)
        EndCapture(page);
}

static uint32_t ControlsMessage(t_Window* window, uint32_t item, uint32_t message, void* data)
{
    cMenuPage& page      = *cMenuPage::Of(window);
    // Read before EndCapture clears it. While a row waits, a key is reported as handled, so the
    // key being bound doesn't also work the menu, and Escape ends the wait without leaving the
    // page.
    const bool isWaiting = StateOf(page).waiting != nullptr;
    if (message == ACT_TERMINATE || (message == ACT_KEY && item == KEY_ESCAPE))
        EndCapture(page);
    // Set by new bindings and by the settings of an axis; a page that was only looked at writes no
    // script.
    if (message == ACT_TERMINATE && StateOf(page).isChanged && !Game_SaveControllerScript())
        SetMenuNoticeIfNone(GAME_TEXT_NOT_SAVED);
    SaveWhenLeft(window, item, message, data);
    return message == ACT_KEY && isWaiting;
}

// --- Rows

static cLabel ElementLabel(const t_device* device, const T_BINDING_ENTRY* entry, const T_CONTROL_ROW& row)
{
    const uint32_t position = entry && entry->analog ? ELEMENT_MAIN : row.position;
    const uint16_t element  = entry ? entry->elements[position] : NO_ELEMENT;
    // Element 0 is a real one only as the main element of a device without keys; elsewhere it
    // counts as unbound.
    const bool     isNone   = element == NO_ELEMENT || (element == 0 && (position != ELEMENT_MAIN || device->keys));
    return isNone ? "–" : Game_GetElementName(device, element);
}

static void AddAxisRows(cMenuPage& page, t_device* device, const T_BINDING_ENTRY& entry)
{
    // The upper end has room for the 55 percent that Bind gives to a stick used as a pedal.
    constexpr T_AMOUNT_RANGE DEAD_ZONE = {0, 60};       // percent of the axis
    const int32_t            travel    = std::max(GetDeviceMaximum(device, entry.elements[ELEMENT_MAIN]), 1);
    // Looks the entry up by its command at each edit instead of keeping a reference to it, since
    // the binding may have changed after the page was built.
    const auto               change    = [&page, device, id = entry.id](const std::function<void(T_BINDING_ENTRY&)>& edit)
    {
        T_DEVICE_BINDING*    binding = BindingOf(device);
        const cSemaphoreLock lock(&DynamicsWorld->lock);
        edit(*FindDeviceMapperEntry(binding, id));
        StateOf(page).isChanged = true;
    };
    const auto addDeadZone = [&](cLabel label, uint16_t T_BINDING_ENTRY::* zone)
    {
        // Half the travel is added to round to the nearest percent, or the setting would creep
        // down. With a travel of 255, 30 percent is stored as 76, which is 29.8 percent and would
        // show as 29.
        page.Amount(std::move(label), (entry.*zone * 100 + travel / 2) / travel, DEAD_ZONE, Game_ShowPercent,
                    [change, zone, travel](int32_t percent)
        {
            change([=](T_BINDING_ENTRY& changed) { changed.*zone = static_cast<uint16_t>(percent * travel / 100); });
        }).Indent();
    };

    page.Switch(TEXT_INVERTED, entry.inverted,
                [change](bool on) { change([on](T_BINDING_ENTRY& changed) { changed.inverted = on; }); }).Indent();
    addDeadZone(TEXT_DEAD_START, &T_BINDING_ENTRY::deadLow);
    if (entry.control->bipolar)
        addDeadZone(TEXT_DEAD_MIDDLE, &T_BINDING_ENTRY::deadCentre);
    addDeadZone(TEXT_DEAD_END, &T_BINDING_ENTRY::deadHigh);
}

static void AddControlRows(cMenuPage& page, t_device* device, std::span<const T_CONTROL_ROW> rows)
{
    const T_DEVICE_BINDING* binding = BindingOf(device);
    for (const T_CONTROL_ROW& row : rows)
    {
        const T_BINDING_ENTRY* entry = binding ? FindDeviceMapperEntry(binding, row.command) : nullptr;
        page.Button(row.label, [&page, device, &row] { BeginCapture(page, device, &row); })
            .Detail(StateOf(page).waiting == &row ? cLabel(TEXT_PRESS_NOW) : ElementLabel(device, entry, row))
            .Hint(TEXT_BIND_HINT);
        // Only the waiting row polls, so PollCapture can count on a capture being there.
        if (StateOf(page).waiting == &row)
            page.EachFrame([&page] { PollCapture(page); });

        const bool isOnAxis = entry && entry->analog && entry->elements[ELEMENT_MAIN] < device->axisCount;
        // The left and right rows share one entry, so its settings appear once, below the right
        // one.
        if (isOnAxis && entry->control->kind == CONTROL_AXIS && row.position != ELEMENT_LEFT)
            AddAxisRows(page, device, *entry);
    }
}

static void AddForceRows(cMenuPage& page, T_PLAYER* player, T_FORCE_SETTINGS* forces)
{
    constexpr int32_t PERCENT = FULL_FORCE / 100;
    const std::pair<uint32_t, int16_t*> gains[] = {{TEXT_STRENGTH, &forces->level}, {TEXT_DAMPING, &forces->dampingGain},
                                                   {TEXT_SPRING, &forces->springGain},
                                                   {TEXT_PULL, &forces->constantForceGain}, {TEXT_VIBRATION, &forces->vibrationGain}};
    page.Heading(TEXT_FORCES);
    // Each gain points into the player's configuration and is told from the strength by its
    // address; only the strength may go below zero.
    for (const auto& [label, gain] : gains)
        page.Amount(label, *gain / PERCENT, {gain == &forces->level ? -100 : 0, 100, 5}, Game_ShowPercent,
                    [player, gain = gain](int32_t percent)
        {
            *gain = static_cast<int16_t>(percent * PERCENT);
            Game_ApplyDeviceConfig(player);
        });
}

// "All controllers" passes them on.
static bool HasForces(const t_device* device)
{
    const auto hasForces = [](const t_device* single) { return (single->flags & DEVICE_HAS_FORCES) != 0; };
    return Game_IsMergedDevice(device) ? std::ranges::any_of(Game_DrivingDevices(), hasForces) : hasForces(device);
}

void AddControls(cMenuPage& page, T_PLAYER* player)
{
    t_device* device = Game_GetPlayerDevice(player);
    // Added before the test for a device, so that a player without one can still choose. It is
    // locked during a capture, which belongs to the device it began with.
    AddDeviceChoice(page, player).Enable(!StateOf(page).waiting && _GameBase.system.style != STYLE_VENUE);
    T_CAR_DEVICE_CONFIG* config = Game_UpdatePlayerDeviceConfig(player);
    if (!device || !config)
        return;

    page.Amount(TEXT_SENSITIVITY, config->level, {0, 100, 5}, Game_ShowPercent, [player, config](int32_t percent)
    {
        config->level = static_cast<uint16_t>(percent);
        Game_ApplyDeviceConfig(player);
    });
    AddControlRows(page, device, MAIN_CONTROLS);
    if (Game_ReadHasJet(TextOf(player->objConfig->car)))
        AddControlRows(page, device, JET_CONTROLS);
    AddControlRows(page, device, OTHER_CONTROLS);
    if (HasForces(device))
        AddForceRows(page, player, &config->forces);
}

static void CreateControlsPage(cMenuPage& page)
{
    page.Subtitle(Game_LocalPlayer()->name);
    AddControls(page, Game_LocalPlayer());
}

const T_MENU_PAGE ControlsPage = {.title = PAGE_CONTROLS, .id = PAGE_CONTROLS, .create = CreateControlsPage, .message = ControlsMessage};

// --- The same for what his truck drives outside the game

static void CreateModelPage(cMenuPage& page)
{
    T_PLAYER* player = Game_LocalPlayer();
    t_device* device = Game_GetPlayerDevice(player);
    page.Subtitle(DeviceLabel(device->name));
    if (FliesDrone(player->car))
        AddControlRows(page, device, DRONE_CONTROLS);
    AddControlRows(page, device, MODEL_CONTROLS);
    if (FliesDrone(player->car) && HasDroneRestart())
        page.Button(GAME_TEXT_RESTART, DroneRestart);
}

// It can share the message handler because its rows keep the same T_CONTROLS_STATE: captures end
// and changes are saved as on the controls page.
const T_MENU_PAGE ModelPage = {.title = PAGE_MODEL, .id = PAGE_MODEL, .create = CreateModelPage, .message = ControlsMessage};
