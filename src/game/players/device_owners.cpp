#include "game/players/device_owners.h"

#include <algorithm>

#include "dynamics/world.h"
#include "game/game_base.h"
#include "host/input/input.h"
#include "vehicles/car.h"
#include "vehicles/input/device_mapper.h"

using Owners  = std::span<const T_DEVICE_OWNER>;
using Devices = std::span<const t_device* const>;

static T_GAME_PLAYERS& players = _GameBase.players;

// --- Devices

static bool IsKeyboard(const t_device* device) { return device->classId == DEVICE_KEYBOARD; }
static bool IsPad(const t_device* device) { return device->kind == uint16_t(ControllerKind::Pad); }
bool Game_IsMergedDevice(const t_device* device) { return device->classId == DEVICE_CONTROLLER && device->kind == 0; }

std::vector<const t_device*> Game_DrivingDevices()
{
    std::vector<const t_device*> devices;
    for (const t_device* device : _DeviceBase.devices)
        if (IsKeyboard(device) || (device->classId == DEVICE_CONTROLLER && device->axisCount != 0))
            devices.push_back(device);
    return devices;
}

// --- The rule

static bool AreMerged(Owners owners)
{
    return std::ranges::any_of(owners, Game_IsMergedDevice, &T_DEVICE_OWNER::device);
}

static bool IsFree(const t_device* device, Owners owners)
{
    return !IsDeviceAway(device) && std::ranges::count(owners, device, &T_DEVICE_OWNER::device) == 0;
}

// The free controllers are left for a player who drives with all controllers as one.
static ptrdiff_t CountFreeControllers(Owners owners, Devices devices)
{
    return std::ranges::count_if(devices, [=](const t_device* device)
    {
        return !IsKeyboard(device) && !Game_IsMergedDevice(device) && IsFree(device, owners);
    });
}

// Players who have chosen their device come first. The others expect a free pad before the keyboard. Beside a player who drives with all
// controllers as one they get no wheel, which has no pedals before somebody binds them, and not the last pad.
static const t_device* DeviceAtSeat(size_t seat, Owners owners, Devices devices)
{
    const auto [own, isChosen] = owners[seat];
    std::vector<T_DEVICE_OWNER> others(owners.begin(), owners.begin() + seat);
    if (isChosen && IsFree(own, others))
        return own;
    std::ranges::copy_if(owners.subspan(seat + 1), std::back_inserter(others), &T_DEVICE_OWNER::hasChosenIt);
    const bool areMerged = AreMerged(others), isPadLeft = CountFreeControllers(others, devices) > 1;
    const auto isOpen    = [&](const t_device* device)
    {
        return IsFree(device, others) && !Game_IsMergedDevice(device) && (!areMerged || IsKeyboard(device) || (IsPad(device) && isPadLeft));
    };

    if (seat == 0 ? IsFree(own, others) : isOpen(own))
        return own;
    std::ranges::copy(owners.subspan(seat + 1), std::back_inserter(others));       // a player who has lost his takes nobody's
    auto found = std::ranges::find_if(devices, [&](const t_device* device) { return IsPad(device) && isOpen(device); });
    if (found == devices.end())
        found = std::ranges::find_if(devices, isOpen);
    return found == devices.end() ? own : *found;
}

std::vector<T_DEVICE_OWNER> ShareDevices(std::vector<T_DEVICE_OWNER> owners, Devices devices)
{
    for (size_t seat = 0; seat < owners.size(); ++seat)
        owners[seat].device = DeviceAtSeat(seat, owners, devices);
    return owners;
}

// --- A player's device

static bool HasOwnDevice(const T_PLAYER* player)
{
    const t_device* own = FindDevice(TextOf(player->deviceName));
    return own && !IsDeviceAway(own);
}

t_device* Game_GetPlayerDevice(const T_PLAYER* player)
{
    t_device* own = FindDevice(TextOf(player->deviceName));
    for (t_device* device : {own, player->standIn})
        if (device && !IsDeviceAway(device))
            return device;

    // On a shared screen the keyboard may be another's: there a player waits for his lost controller, or for what he is offered.
    return own && own->axisCount != 0 && players.activeCount > 1 ? own : FindDevice(KEYBOARD_DEVICE);
}

static void HandOverDevice(T_PLAYER* player)
{
    if (HasOwnDevice(player))
        player->standIn = nullptr;      // somebody else may need it next
    Game_PollPlayerDevices();
    Game_ApplyDeviceConfig(player);

    // A car in other hands finds the device when it is handed back. One that is out of time is still his, and after a replay the mode may
    // be that of the device before.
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

void Game_SetPlayerDevice(T_PLAYER* player, const char* name)
{
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    player->deviceChosen = true;
    AllocString(&player->deviceName, name);
    HandOverDevice(player);
}

// A player waits for his own device, unless he plays alone and never chose it: then he stays with the other pad that he has taken into his
// hands, though the empty one is charged here.
void Game_OfferPlayerDevice(T_PLAYER* player, const char* name)
{
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    t_device* const      offered   = FindDevice(name);
    const bool           isAwaited = !HasOwnDevice(player) && (player->deviceChosen || players.activeCount > 1 || IsKeyboard(offered));
    if (isAwaited)
        player->standIn = offered;
    else
        AllocString(&player->deviceName, name);
    player->deviceChosen &= isAwaited;
    HandOverDevice(player);
}

// --- All who play at this machine

static std::vector<T_PLAYER*> PlayersHere()
{
    std::vector<T_PLAYER*> here(players.active, players.active + std::clamp<uint32_t>(players.activeCount, 1, LOCAL_SLOTS));
    std::erase(here, nullptr);
    return here;
}

static std::vector<T_DEVICE_OWNER> OwnersHere()
{
    std::vector<T_DEVICE_OWNER> owners;
    for (const T_PLAYER* player : PlayersHere())
        owners.push_back({Game_GetPlayerDevice(player), player->deviceChosen && HasOwnDevice(player)});
    return owners;
}

void Game_ShareDevices()
{
    const std::vector<T_DEVICE_OWNER> before = OwnersHere(), after = ShareDevices(before, Game_DrivingDevices());
    for (size_t i = 0; i < after.size(); ++i)
        if (after[i].device != before[i].device)
            Game_OfferPlayerDevice(PlayersHere()[i], after[i].device->name);
}

// A player who confirms a page with a pad expects to drive with it. So does one with the keyboard, unless it only stands beside his wheel.
void Game_TakeDevice(const t_device* pressed)
{
    const std::vector<T_DEVICE_OWNER> owners = OwnersHere();
    if (owners.size() != 1 || owners[0].hasChosenIt || owners[0].device == pressed)
        return;
    if (!IsKeyboard(pressed) || IsKeyboard(owners[0].device) || IsPad(owners[0].device))
        Game_OfferPlayerDevice(Game_LocalPlayer(), pressed->name);
}

static bool IsMoved(const t_device* device, std::initializer_list<uint16_t> controls, float travel)
{
    const T_DEVICE_BINDING* binding = FindDeviceBinding(FindDeviceMapper(CAR_MAPPER), device->name, 0);
    return binding && !IsDeviceAway(device) && std::ranges::any_of(controls, [=](uint16_t control)
    {
        const T_BINDING_ENTRY* entry = FindDeviceMapperEntry(binding, control);
        return entry && ReadControlTravel(entry) > travel;
    });
}

// Beside a player who drives with all controllers as one, only the keyboard is spare.
static const t_device* FindSpareThatAccelerates(Owners owners)
{
    constexpr float MOST = 0.6f;        // a pedal that was never moved may tell the middle
    const auto drivesWithAll = [](const t_device* device) { return Game_IsMergedDevice(device) && Game_HasThrottle(device); };
    const bool areInUse      = std::ranges::any_of(owners, drivesWithAll, &T_DEVICE_OWNER::device);
    for (const t_device* device : Game_DrivingDevices())
    {
        const bool isSpare = IsFree(device, owners) && !Game_IsMergedDevice(device) && (!areInUse || IsKeyboard(device));
        if (isSpare && IsMoved(device, {IOCMD_ACCELERATE}, MOST))
            return device;
    }
    return nullptr;
}

// A truck obeys whoever wants to drive it, whatever the pages say: it goes to a spare device that accelerates when its driver's is lost, or
// when he has touched nothing for a second since the start or a pause. Once he has, no other takes it away.
void Game_GiveUntouchedTrucks(bool canDrive)
{
    constexpr uint32_t TOUCHED = UINT32_MAX, LONG_ENOUGH = 60;      // frames: a second
    constexpr float    LITTLE  = 0.2f;
    if (!canDrive)
        return players.controllers.untouchedFrames.fill(0);

    const cSemaphoreLock         lock(&DynamicsWorld->lock);
    const std::vector<T_PLAYER*> here = PlayersHere();
    for (size_t i = 0; i < here.size(); ++i)
    {
        const t_device* own    = Game_GetPlayerDevice(here[i]);
        uint32_t&       frames = players.controllers.untouchedFrames[i];
        if (!own || !here[i]->car)
            continue;
        if (IsMoved(own, {IOCMD_ACCELERATE, IOCMD_BRAKE, IOCMD_TURN}, LITTLE))
            frames = TOUCHED;
        else if (frames != TOUCHED && !here[i]->car->autopilotDrives)
            ++frames;
        if (IsDeviceAway(own) || (frames != TOUCHED && frames > LONG_ENOUGH))
            if (const t_device* spare = FindSpareThatAccelerates(OwnersHere()))
                Game_OfferPlayerDevice(here[i], spare->name);
    }
}

void Game_FollowDevices()
{
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    std::ranges::for_each(PlayersHere(), HandOverDevice);
}

T_PLAYER* Game_DriverWith(const t_device* device)
{
    const std::vector<T_PLAYER*> here  = PlayersHere();
    const auto                   found = std::ranges::find(here, device, Game_GetPlayerDevice);
    return found == here.end() ? nullptr : *found;
}

// The merged device overwrites the forces of its controllers with its own, so it is read only for somebody who drives with it,
// and leaves out those that others drive with.
void Game_PollPlayerDevices()
{
    for (t_device* device : _DeviceBase.devices)
        (Game_IsMergedDevice(device) ? SetDevicePolled : SetDeviceApart)(device, Game_DriverWith(device) != nullptr);
}

bool Game_HaveDevicesOfTheirOwn()
{
    const std::vector<T_DEVICE_OWNER> owners = OwnersHere();
    const auto hasOwn = [&](const T_DEVICE_OWNER& owner)
    {
        return !IsDeviceAway(owner.device) && std::ranges::count(owners, owner.device, &T_DEVICE_OWNER::device) == 1;
    };
    return players.activeCount < 2 || (std::ranges::count_if(owners, hasOwn) == players.activeCount &&
                                       (!AreMerged(owners) || CountFreeControllers(owners, Game_DrivingDevices()) > 0));
}

// A pad stays with the player who has chosen it: one who holds another shows that when he confirms a page.
void Game_TakeOverDevice(T_PLAYER* player, const T_PLAYER* previous)
{
    const t_device* device = Game_GetPlayerDevice(previous);
    const bool      stays  = previous->deviceChosen && device && (IsKeyboard(device) || IsPad(device));
    if (player != previous && device && !player->deviceChosen && !stays)
        AllocString(&player->deviceName, device->name);
}

std::vector<const t_device*> Game_DevicesOpenTo(const T_PLAYER* player)
{
    std::vector<const t_device*> devices = Game_DrivingDevices();
    std::erase_if(devices, [&, own = Game_GetPlayerDevice(player), isGuest = player != Game_LocalPlayer()](const t_device* device)
    {
        // Two trucks would drive with it. Before a race the first player gets what he wants, and a guest what nobody has chosen.
        const auto isTaken = [=](const T_DEVICE_OWNER& owner)
        {
            return owner.device == device && (Game_IsLevelLoaded() || (isGuest && owner.hasChosenIt));
        };
        const bool isUnbound = isGuest && Game_IsMergedDevice(device) && !Game_HasThrottle(device);      // guests can't bind its controls
        return device != own && (IsDeviceAway(device) || isUnbound || std::ranges::any_of(OwnersHere(), isTaken));
    });
    return devices;
}
