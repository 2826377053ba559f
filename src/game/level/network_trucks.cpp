// The trucks of network players. A race doesn't wait for one to load: its driver starts on a stored truck, which a job of the
// loading task exchanges.
#include <string>

#include "exec/exec.h"
#include "game/game_base.h"
#include "game/level/game_vehicles.h"
#include "game/level/level_internal.h"
#include "game/skin/skin_set.h"
#include "network/network.h"
#include "vehicles/world_cars.h"

namespace
{
T_LOAD_QUEUE swapQueue;     // outlives every game: the engine ends its task

// Any that no person drives.
cCar* FindStandIn()
{
    for (cCar* car : CarsOf(GameLink.storeWorld))
        if (!car->player || car->device.playerKind == PLAYER_COMPUTER)
            return car;
    return nullptr;
}

void GiveBackStandIn(cCar* standIn, cCar* successor)
{
    for (T_XGAME_HANDLER* view : _GameBase.views.handlers)
        if (view && view->car == standIn)
            Game_FollowObject(view, successor);
    standIn->player = nullptr;
    Game_MoveCarToStoreWorld(standIn);
    Game_GiveCarToComputerPlayer(standIn);
}

// The job knows its player by his network id: he, the level or the game may be gone by now.
void Game_SwapNetworkPlayerCar(void* netId)
{
    const cSemaphoreLock display(&_ExecBase.display);
    T_PLAYER* player = Game_IsLevelLoaded() ? GetPlayerByNetID(static_cast<int32_t>(reinterpret_cast<intptr_t>(netId))) : nullptr;
    cCar*     car    = player && IsPlayerRacing(player) ? Game_LoadVehicle(GetPlayerCarName(player)) : nullptr;
    if (!car)
        return;

    const cSemaphoreLock control(&_ExecBase.control);
    cCar*                standIn = player->car;
    Game_AttachPlayerToCar(car, player, PLAYER_NETWORK, true);
    PutCarOnGrid(car);
    if (standIn)
        GiveBackStandIn(standIn, car);
    GameLink.flags |= GAME_CAR_EXCHANGED;
}
}

void SetUpNetworkCars(std::vector<T_PLAYER*>* late)
{
    for (T_PLAYER* player : _GameBase.players.network)
    {
        if (!IsPlayerRacing(player))
            continue;
        cCar*      car   = player->car ? player->car : Game_FindStoredCar(GetPlayerCarName(player));
        const bool isOwn = car != nullptr;
        if (!isOwn)
        {
            car = FindStandIn();
            late->push_back(player);
        }
        if (!car)
            continue;
        Game_AttachPlayerToCar(car, player, PLAYER_NETWORK, isOwn);
        PutCarOnGrid(car);
    }
}

void LoadLateCars(const std::vector<T_PLAYER*>& late)
{
    Game_RequestNetworkSkins();     // a truck that comes later is dressed in what has arrived by then
    if (!late.empty() && !swapQueue.ready)
        InitLoadQueue(&swapQueue, 2 * MAX_RACERS, nullptr);
    for (const T_PLAYER* player : late)
        AddLoadJob(&swapQueue, reinterpret_cast<void*>(intptr_t{player->netId}), Game_SwapNetworkPlayerCar);
}

// --- Their skins

// Two of one name may each have a "New Skin".
std::string Game_NetworkSkinName(const T_PLAYER* player)
{
    return std::string("AA_SKIN_") + player->name + "_" + TextOf(player->objConfig->skin) + "_" + std::to_string(player->netId);
}

static T_SKIN_ENTRY* FindReceivedSkin(const T_PLAYER* player)
{
    T_SKIN_ENTRY* skin = player->objConfig ? FindVehicleSkin(GetPlayerCarName(player), Game_NetworkSkinName(player).c_str()) : nullptr;
    return skin && !skin->picture.text ? skin : nullptr;
}

T_SKIN_ENTRY* Game_FindPlayerSkin(const T_PLAYER* player)
{
    T_SKIN_ENTRY* installed = player->objConfig ? FindVehicleSkin(GetPlayerCarName(player), TextOf(player->objConfig->skin)) : nullptr;

    // What somebody else has painted is not the skin of that name here: everybody has a "New Skin".
    const bool isRemote = Game_IsNodeInList(&_GameBase.players.network, player);
    return installed && (installed->isShipped || !isRemote) ? installed : FindReceivedSkin(player);
}

void Game_RequestNetworkSkins()
{
    for (const T_PLAYER* player : _GameBase.players.network)
        if (player->objConfig && !Game_FindPlayerSkin(player))
            UDPSession.RequestCustomData(player->netId, CUSTOM_DATA_SKIN, GetPlayerCarName(player), TextOf(player->objConfig->skin));
}

void Game_DropPlayerNetworkSkin(T_PLAYER* player)
{
    if (T_SKIN_ENTRY* received = FindReceivedSkin(player))
        Game_FreeSkin(received);
}
