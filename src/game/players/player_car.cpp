// A player's input device, and who drives his car.
#include <algorithm>
#include <span>

#include "dynamics/world.h"
#include "game/game_base.h"
#include "vehicles/car.h"

constexpr uint16_t DEFAULT_SENSITIVITY = 50;
constexpr uint32_t MOST_SENSITIVE      = 100;
constexpr uint32_t UNSCALED_AXIS       = 30000;

// --- The device

static t_device* FindPresentDevice(const char* name)
{
    t_device* device = FindDevice(name);
    return device && Game_IsDeviceThere(device) ? device : nullptr;
}

t_device* Game_GetPlayerDevice(const T_PLAYER* player)
{
    for (const char* name : {TextOf(player->deviceName), TextOf(player->standIn)})
        if (t_device* device = FindPresentDevice(name))
            return device;

    // On a shared screen the keyboard may be another's. Who has lost his controller there waits for it, or for what he is offered.
    t_device* lost = _GameBase.players.activeCount > 1 ? FindDevice(TextOf(player->deviceName)) : nullptr;
    return lost && lost->axisCount != 0 ? lost : FindDevice(KEYBOARD_DEVICE);
}

bool Game_HasChosenDevice(const T_PLAYER* player)
{
    return player->deviceChosen && FindPresentDevice(TextOf(player->deviceName));
}

bool Game_HaveDevicesOfTheirOwn()
{
    const std::span players(_GameBase.players.active, _GameBase.players.activeCount);
    const auto      deviceOf = [](const T_PLAYER* player) { return player ? Game_GetPlayerDevice(player) : nullptr; };
    const auto      usersOf  = [&](const t_device* device) { return std::ranges::count(players, device, deviceOf); };

    // All controllers as one may be a wheel and its pedals beside somebody's pad, but not that pad alone.
    bool isOneLeft = false;
    for (const t_device* device : _DeviceBase.devices)
        isOneLeft |= device->classId == DEVICE_CONTROLLER && !Game_IsMergedDevice(device) && Game_IsDeviceThere(device) &&
                     usersOf(device) == 0;

    return players.size() < 2 || std::ranges::all_of(players, [&](const T_PLAYER* player)
    {
        const t_device* device = deviceOf(player);
        return device && Game_IsDeviceThere(device) && usersOf(device) == 1 && (isOneLeft || !Game_IsMergedDevice(device));
    });
}

T_CAR_DEVICE_CONFIG* Game_UpdatePlayerDeviceConfig(T_PLAYER* player)
{
    const bool  isAway = !FindPresentDevice(TextOf(player->deviceName)) && FindPresentDevice(TextOf(player->standIn));
    const char* name   = TextOf(isAway ? player->standIn : player->deviceName);
    auto*       config = static_cast<T_CAR_DEVICE_CONFIG*>(FindNode(player->deviceConfigs.head, name));
    if (!config && (config = NewTailOf<T_CAR_DEVICE_CONFIG>(&player->deviceConfigs, nullptr)))
    {
        config->name  = AllocString(&config->device, name);
        config->level = DEFAULT_SENSITIVITY;
        ResetDeviceRanges(&config->forces);
    }
    return player->deviceConfig = config;
}

T_CAR_DEVICE_CONFIG* Game_GetDeviceConfig(const T_PLAYER* player)
{
    return player->deviceConfig;
}

void Game_ApplyDeviceConfig(T_PLAYER* player)
{
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    if (const T_CAR_DEVICE_CONFIG* config = Game_UpdatePlayerDeviceConfig(player))
        SetDeviceEffect(Game_GetPlayerDevice(player), config->level, UNSCALED_AXIS, UNSCALED_AXIS, &config->forces);
}

static void HandOverDevice(T_PLAYER* player)
{
    Game_PollPlayerDevices();
    Game_ApplyDeviceConfig(player);

    // A car in other hands finds the device when it is handed back. One that is out of time is still his, and after a replay the mode may be
    // that of the device before.
    const t_device* device = Game_GetPlayerDevice(player);
    cCarDevice*     driven = player->car ? &player->car->device : nullptr;
    if (!device || !driven || !driven->device || driven->device == device ||
        (driven->mode >= DRIVING_RECORD && driven->mode != DRIVING_OVERTIME))
        return;

    // No step takes its forces off any more: a stand-in would hum on, and a lost wheel pull as soon as it is back.
    T_FORCE_INPUT& forces = driven->device->forceInput;
    ClearDeviceState(&forces);
    forces.constantForce = {};
    driven->Attach(device->name);
}

static void ChangeDevice(T_PLAYER* player, STRING* own, const char* name)
{
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    AllocString(own, name);
    HandOverDevice(player);
}

void Game_FollowDevices()
{
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    for (T_PLAYER* player : _GameBase.players.active)
        if (player)
        {
            Game_EndStandIn(player);        // somebody else may need it next
            HandOverDevice(player);
        }
}

void Game_SetPlayerDevice(T_PLAYER* player, const char* name)
{
    player->deviceChosen = true;
    ChangeDevice(player, &player->deviceName, name);
}

// Who plays alone and never chose a device stays with another pad that he has taken into his hands, though the empty one is charged here.
// And one that wasn't there at the start may never be again: a pad has another name with its cable in.
static bool IsOwnDeviceAwaited(const T_PLAYER* player, const char* offered)
{
    const char* own        = TextOf(player->deviceName);
    const bool  isReplaced = _GameBase.players.activeCount < 2 && (!FindDevice(own) || CompareNoCase(offered, KEYBOARD_DEVICE) != 0);
    return !FindPresentDevice(own) && (player->deviceChosen || !isReplaced);
}

void Game_OfferPlayerDevice(T_PLAYER* player, const char* name)
{
    STRING* own = IsOwnDeviceAwaited(player, name) ? &player->standIn : &player->deviceName;
    if (!Game_HasChosenDevice(player) && CompareNoCase(TextOf(*own), name) != 0)
        ChangeDevice(player, own, name);
}

void Game_EndStandIn(T_PLAYER* player)
{
    if (FindPresentDevice(TextOf(player->deviceName)))
        FreeString(&player->standIn);
}

// --- The car

void Game_SwitchCarToAutopilot(T_PLAYER* player, bool reset)
{
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    cCar*                car = player->car;
    if (!car)
        return;
    car->flags |= DYNOBJ_AUTOPILOT2;
    if (!HasGameFlag(GAME_REPLAYING))       // after which he may drive on
        SetDeviceEffect(car->device.device, MOST_SENSITIVE, UNSCALED_AXIS, UNSCALED_AXIS, nullptr);
    car->device.SetVehicleDeviceMode(DRIVING_AUTOPILOT);
    SetDrivetrainFlags(&car->drivetrain.gearbox.mMode, true, true);
    if (reset)
        car->device.InitByType(car);
}

void Game_SwitchCarToDriver(T_PLAYER* player, bool reset)
{
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    cCar*                car    = player->car;
    const t_device*      device = Game_GetPlayerDevice(player);
    if (!car || !device)
        return;
    car->flags &= ~DYNOBJ_AUTOPILOT2;
    const bool isOtherDevice = car->device.device != device;
    car->device.AttachVehicleDevice(device->name);
    Game_ApplyDeviceConfig(player);
    cGearBox& gearbox = car->drivetrain.gearbox;
    SetDrivetrainFlags(&gearbox.mMode, player->helps.automaticGearbox, player->helps.automaticClutch);
    if (car->autopilotDrives && !(gearbox.mMode & GEARBOX_PEDALS_SWAPPED))      // it may have been backing off
        gearbox.mGear = std::max<int16_t>(gearbox.mGear, GEAR_FIRST);
    if (reset || isOtherDevice)
        car->device.InitByType(car);
}

bool Game_IsCarFinished(const T_PLAYER* player)
{
    return player->car && player->car->resultMessage != 0;
}
