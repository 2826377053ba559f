// Loading vehicles, and giving them to drivers.
#include "game/level/game_vehicles.h"

#include <string>

#include "exec/exec.h"
#include "game/game_base.h"
#include "game/level/level_internal.h"
#include "game/online/online.h"
#include "game/skin/skin_set.h"
#include "picasso/display/display.h"
#include "vehicles/world_cars.h"

// --- Loading

namespace
{
// Cars are built here by name and then handed to drivers. Game_LoadVehicle wraps
// Game_CreateVehicle in a texture size limit and a log of the memory it took; the type read for
// the name picks the row of BUILDS that sets the wheel count and the lean limits.
// Game_AttachPlayerToCar links a car and a player, chooses the input device by the kind of player,
// and installs the callback through which the car reports its events. Skins and stored cars are
// matched by kind, which is a car's name up to its last underscore.
struct T_BUILD
{
    uint32_t wheelsPerAxle;
    float    rollLimit;         // sines of the largest lean; 1: none
    float    pitchLimit;
};

// By T_VEHICLE_TYPE.
constexpr T_BUILD BUILDS[] = {{2, 1.0f, 1.0f}, {1, 1.0f, 1.0f}, {2, 0.1f, 1.0f}, {0, 0.6f, 0.6f}};

struct T_MEMORY_IN_USE
{
    static constexpr uint32_t TEXTURES = 1, MESHES = 2;     // kinds of video memory

    // The default initialisers take the readings, so declaring a T_MEMORY_IN_USE is the
    // measurement itself.
    uint64_t main     = TotalMemType(MEM_MAIN) - AvailableMem(MEM_MAIN);
    uint64_t textures = GetVideoMemoryUsed(TEXTURES);
    uint64_t meshes   = GetVideoMemoryUsed(MESHES);
};

void LogGrowth(const char* name, const T_MEMORY_IN_USE& before)
{
    const T_MEMORY_IN_USE after;
    // The totals are unsigned, so one that fell during the load is given as 0 instead of wrapping
    // round to a huge number.
    const auto            growth = [](uint64_t from, uint64_t to, char* text) { return MemUnit(to > from ? to - from : 0, text); };
    char                  main[64], textures[64], meshes[64];
    myprintf(3, "Vehicle %s allocated %s main ram, %s texture ram, %s mesh ram", name, growth(before.main, after.main, main),
             growth(before.textures, after.textures, textures), growth(before.meshes, after.meshes, meshes));
}
}

cCar* Game_CreateVehicle(const char* name, const char* setupFolder)
{
    const T_VEHICLE_TYPE type = Game_ReadVehicleType(name);
    // BUILDS has rows for types 0 to 3. VEHICLE_HELICOPTER (4) and VEHICLE_PLANE (5) must leave
    // here, before the table is indexed.
    if (type >= std::size(BUILDS))
        return nullptr;
    const T_BUILD& build = BUILDS[type];
    cCar*          car   = new cCar(name, setupFolder, build.wheelsPerAxle, build.wheelsPerAxle);
    // A constructor can't return a failure, so a load that went wrong shows as a missing model or
    // shape.
    if (!car || !car->model || !car->shape)
    {
        delete car;
        return nullptr;
    }
    // As sines, a truck's roll limit of 0.1 is about 5.7 degrees, and a boat's 0.6 is about 37
    // degrees in both directions.
    car->body->rollLimit  = build.rollLimit;
    car->body->pitchLimit = build.pitchLimit;
    if (type == VEHICLE_TRUCK)
        for (cSuspension& suspension : car->chassis.suspensions)
            suspension.kind = SUSPENSION_RIGID_AXLE;
    car->Reset();
    return car;
}

cCar* Game_LoadVehicle(const char* name)
{
    myprintf(3, "Loading Vehicle %s", name);
    const T_MEMORY_IN_USE   before;
    const cTextureSizeLimit limit;
    // The level's name serves as the set-up folder, so it must be set before a vehicle is loaded.
    cCar*                   car = Game_CreateVehicle(name, _GameBase.level.name.text);
    if (car)
        LogGrowth(name, before);
    else
        myprintf(0, "Could not load the vehicle %s", name);
    return car;
}

// --- Drivers

// The name of a network player's car comes from another machine, and goes into paths.
const char* GetPlayerCarName(const T_PLAYER* player)
{
    const char* name = player->objConfig ? TextOf(player->objConfig->car) : "";
    // The fallback is the first car of the current category, which therefore has to list at least
    // one.
    return Game_IsKnownCar(name) ? name : _GameBase.system.script.category->cars.head->name;
}

// "Anvil" for the car "Anvil_01".
static std::string KindOf(const cCar* car)
{
    const std::string name = TextOf(car->name);
    // Without an underscore rfind gives npos, and substr keeps the whole name. With several only
    // the last part goes: "Big_Rig_02" gives "Big_Rig".
    return name.substr(0, name.rfind('_'));
}

// What data points to depends on the event: a uint32_t for the controls, a T_LAP_PASSAGE for a
// lap. The kind of driver is read anew each time, so the callback stays right when the car changes
// hands.
static void Game_OnVehicleEvent(cVehicle* vehicle, T_VEHICLE_EVENT event, uint32_t tag, void* data)
{
    auto*               car  = static_cast<cCar*>(vehicle);
    const T_PLAYER_KIND kind = car->device.playerKind;
    if (event == VEHICLE_CONTROLS && kind == PLAYER_LOCAL)
        Game_OnCarControls(car, *static_cast<const uint32_t*>(data));
    if (event == VEHICLE_SEND_STATE)
        Game_SendCarState(car);
    if (event == VEHICLE_LAP && kind != PLAYER_GHOST)
        Game_OnLapPassed(car, tag, static_cast<const T_LAP_PASSAGE*>(data));
}

static void AttachDevice(cCar* car, T_PLAYER* player, T_PLAYER_KIND kind)
{
    car->device.playerKind = kind;
    // Drivers other than local ones have no input device here. They get "Null", and the mode says
    // who moves the car.
    if (kind != PLAYER_LOCAL)
    {
        car->device.Attach("Null");
        car->device.SetVehicleDeviceMode(kind == PLAYER_GHOST     ? DRIVING_GHOST
                                         : kind == PLAYER_NETWORK ? DRIVING_NETWORK
                                                                  : DRIVING_AUTOPILOT);
        return;
    }
    const t_device* device = Game_GetPlayerDevice(player);
    car->device.Attach(device ? device->name : "Null");
    Game_ApplyDeviceConfig(player);
}

void Game_AttachPlayerToCar(cCar* car, T_PLAYER* player, T_PLAYER_KIND kind, bool dress)
{
    player->car        = car;
    car->eventCallback = Game_OnVehicleEvent;
    car->SetPlayer(player);
    Game_UpdatePlayerDeviceConfig(player);
    AttachDevice(car, player, kind);
    car->body->mFlags &= ~BODY_REMOTE;

    // Two static objects never collide.
    car->flags &= ~DYNOBJ_STATIC;
    // The flag has just been cleared, so a car that was static in an earlier network race doesn't
    // keep it in a race with collisions.
    if (HasGameFlag(GAME_NETWORK) && !HasRaceOption(RACE_NETWORK_COLLISIONS))
        car->flags |= DYNOBJ_STATIC;
    if (dress)
        Game_DressCar(car, player);
}

// A stand-in is of another kind than its driver's own car: it wears his skin when it has one of that name.
void Game_DressCar(cCar* car, T_PLAYER* player)
{
    const T_VEHICLE_SKINS* set = FindVehicleSkinSet(KindOf(car).c_str());
    if (const T_SKIN_ENTRY* skin = Game_FindPlayerSkin(player); skin && set == FindVehicleSkinSet(GetPlayerCarName(player)))
        ApplySkinToModel(set, car->model, skin);
    else if (player->objConfig)
        ApplyNamedSkin(set, car->model, TextOf(player->objConfig->skin));
    Game_GiveNumberPlate(car->model, player->plate);
    // The bias is the local player's whoever drives, as the detail is drawn on his screen.
    Game_SetCarLodBias(car, Game_LocalPlayer()->graphics.lodBias);
}

bool Game_GiveCarToComputerPlayer(cCar* car)
{
    // A computer player's car pointer is what finds him again, after somebody else has had the
    // car. His car isn't dressed anew; false means that no computer player points to it.
    for (T_PLAYER* player : _GameBase.players.computer)
        if (player->car == car)
        {
            Game_AttachPlayerToCar(car, player, PLAYER_COMPUTER, false);
            return true;
        }
    return false;
}

cCar* Game_FindStoredCar(const char* name)
{
    cCar* borrowed = nullptr;
    for (cCar* car : CarsOf(GameLink.storeWorld))
    {
        if (CompareNoCase(KindOf(car).c_str(), name) != 0)
            continue;
        if (!car->player)
            return car;
        // A computer driver's car is only remembered, because a free one may still follow in the
        // list. With a computer's car first and a free one third, the third is returned; without
        // the third, the first.
        if (!borrowed && car->device.playerKind == PLAYER_COMPUTER)
            borrowed = car;
    }
    return borrowed;
}
