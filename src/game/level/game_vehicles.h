// Vehicles by name, and their drivers. Every car is made in the store world, where it waits; it is driven only in the race world.
#pragma once

#include <cstdint>
#include <string>

#include "vehicles/vehicle.h"

class cCar;
struct t_Script;
struct T_SKIN_ENTRY;

enum T_VEHICLE_TYPE : uint32_t { VEHICLE_CAR, VEHICLE_BIKE, VEHICLE_TRUCK, VEHICLE_BOAT, VEHICLE_HELICOPTER, VEHICLE_PLANE };

// --- Loading
t_Script*      Game_OpenVehicleScript(const char* name);        // null when it is missing; given back with RemoveResource
T_VEHICLE_TYPE Game_ReadVehicleType(const char* name);
bool           Game_ReadHasJet(const char* name);
cCar*          Game_CreateVehicle(const char* name, const char* setupFolder);      // null for what flies, and without a model
cCar*          Game_LoadVehicle(const char* name);              // with the loaded level's set-up
t_object*      Game_FindVehicleBody(t_scene* scene);            // the largest object stands in for a missing one

// --- Drivers. Dressing puts the player's skin and number plate on the car.
void  Game_AttachPlayerToCar(cCar* car, T_PLAYER* player, T_PLAYER_KIND kind, bool dress);
void  Game_DressCar(cCar* car, T_PLAYER* player);
bool  Game_GiveCarToComputerPlayer(cCar* car);
cCar* Game_FindStoredCar(const char* name);                     // without a driver, else a computer driver's; null: none

// --- The two worlds
void     Game_MoveCarToRaceWorld(cCar* car);
void     Game_MoveCarToStoreWorld(cCar* car);
void     Game_StoreAllCars();
void     Game_DropCarOnGround(cCar* car, FMATRIX* placement);
void     Game_PlaceCarAtStart(cCar* car, uint32_t startIndex, bool align);      // align: sideways onto the ideal line
uint32_t Game_CountRacingPlayers();
void     Game_SetUpRaceVehicles();      // puts the computer drivers in front of the players' start positions, and all on the grid

// --- Network players
constexpr uint32_t CUSTOM_DATA_SKIN = 0;        // what the session is asked for, with the names of the car and the skin

std::string   Game_NetworkSkinName(const T_PLAYER* player);      // under which his is kept once it has come
T_SKIN_ENTRY* Game_FindPlayerSkin(const T_PLAYER* player);      // this machine's own of that name, else the one that came; or null
void          Game_RequestNetworkSkins();                       // those that are neither
void          Game_DropPlayerNetworkSkin(T_PLAYER* player);

// --- Looks
void Game_CreateObjectShadow(t_scene* scene, t_object* model);
void Game_LightMirrorGlass(const t_scene* scene, t_object* model);
void Game_GiveNumberPlate(t_object* model, const char* text);
void Game_SetCarBodyMaterialValue(cCar* car, uint8_t opacity);
void Game_SetCarLodBias(cCar* car, int32_t bias);
void Game_SetPlayerLodBias(T_PLAYER* player, int32_t bias);
void Game_SetPlayerInteriorLodBias(T_PLAYER* player, int32_t bias);
