// How a player's input device feels, and who drives his car.
#include <algorithm>

#include "dynamics/world.h"
#include "game/game_base.h"
#include "vehicles/car.h"

// Keeps a player's settings per input device and hands his car over between him and the autopilot.
// Game_UpdatePlayerDeviceConfig finds or makes the settings for what he drives with now, and
// Game_ApplyDeviceConfig sends them to the device. Both switches work under the world's lock: the
// autopilot gets automatic gears and clutch, and the driver gets his own helps and sensitivity
// back.
constexpr uint16_t DEFAULT_SENSITIVITY = 50;
constexpr uint32_t MOST_SENSITIVE      = 100;
constexpr uint32_t UNSCALED_AXIS       = 30000;

T_CAR_DEVICE_CONFIG* Game_UpdatePlayerDeviceConfig(T_PLAYER* player)
{
    // The first test also keeps a missing device from matching a null standIn, whose name is read
    // next.
    const bool  isAway = player->standIn && Game_GetPlayerDevice(player) == player->standIn;
    const char* name   = isAway ? player->standIn->name : TextOf(player->deviceName);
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
    // Game_SwitchCarToDriver calls this with the lock held, so the lock must nest.
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    if (const T_CAR_DEVICE_CONFIG* config = Game_UpdatePlayerDeviceConfig(player))
        SetDeviceEffect(Game_GetPlayerDevice(player), config->level, UNSCALED_AXIS, UNSCALED_AXIS, &config->forces);
}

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
    // Taken before the attach, which can change the device compared here.
    const bool isOtherDevice = car->device.device != device;
    car->device.AttachVehicleDevice(device->name);
    Game_ApplyDeviceConfig(player);
    cGearBox& gearbox = car->drivetrain.gearbox;
    SetDrivetrainFlags(&gearbox.mMode, player->helps.automaticGearbox, player->helps.automaticClutch);
    // A gear below the first becomes the first, and a higher one stays. With swapped pedals the
    // gear is left alone.
    if (car->autopilotDrives && !(gearbox.mMode & GEARBOX_PEDALS_SWAPPED))      // it may have been backing off
        gearbox.mGear = std::max<int16_t>(gearbox.mGear, GEAR_FIRST);
    // A different device needs this even when no reset was asked for.
    if (reset || isOtherDevice)
        car->device.InitByType(car);
}

bool Game_IsCarFinished(const T_PLAYER* player)
{
    return player->car && player->car->resultMessage != 0;
}
