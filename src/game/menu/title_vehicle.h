// Title vehicles: the trucks of the current category as the pages show them, each a scene of its own on a stage.
#pragma once

#include <cstdint>
#include <string>

#include "exec/core/list.h"
#include "exec/core/text.h"
#include "vision/follow/follow_value.h"

struct t_gadget;
struct T_PLAYER;
struct T_SKIN_ENTRY;

struct T_TITLE_VEHICLE : t_Node         // named like its script
{
    STRING              vehicle;
    STRING              shownName;
    STRING              model;          // its scene's file
    STRING              reference;      // the maker's type number
    STRING              maker;
    int32_t             number;         // what the follow value "BRAKE" reads
    t_List              figures;        // name nodes: power and top speed
    t_scene*            scene;          // null until it is loaded
    T_FOLLOW_VALUE_LIST followValues;
};

// --- The list, _GameBase.menu.titleVehicles
T_TITLE_VEHICLE* Game_LoadTitleVehicle(const char* vehicle);        // its script's data; null without a script
void             ApplyTitleVehicleChoice();                         // the list holds the current category's trucks
void             ReloadTitleVehicleTextures();
void             Game_ClearTitleVehicles();

// --- The model
t_scene*  Game_LoadTitleVehicleModel(T_TITLE_VEHICLE* title);       // null when it is missing or damaged
void      Game_FreeTitleVehicleModel(T_TITLE_VEHICLE* title);
t_object* Game_FindTitleTarget(t_scene* scene);                     // what the camera turns round; may be null
void      Game_ApplySkinToTitleModel(T_TITLE_VEHICLE* title, const char* skin);
void      Game_ApplyPlayerSkinToTitleModel(T_TITLE_VEHICLE* title, const T_PLAYER* player);

// --- Thumbnails of the skins, taken for the screen's size and again when model or skin have changed
std::string Game_TitleImagePath(const char* model, const char* skin);
bool        Game_UpdateTitleImage(const T_TITLE_VEHICLE* title, const T_SKIN_ENTRY* skin);      // whether it must be taken
void        Game_MakeTitleImages(T_TITLE_VEHICLE* title, t_gadget* display);       // while its window is drawn; leaves traces in the frame
