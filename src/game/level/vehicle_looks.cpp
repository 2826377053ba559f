// A car's shadow, its opacity and its levels of detail.
#include <algorithm>

#include "game/game_base.h"
#include "game/level/game_vehicles.h"
#include "game/skin/skin_set.h"
#include "vehicles/world_cars.h"
#include "vision/render/shadow_map.h"
#include "vision/scene/fog.h"
#include "vision/scene/material.h"
#include "vision/scene/scene.h"

void Game_CreateObjectShadow(t_scene* scene, t_object* model)
{
    if (!model->shadowNode)
        JoinSceneShadows(scene, model);
}

// What a mirror's glass shows is as light as what the level fades into.
void Game_LightMirrorGlass(const t_scene* scene, t_object* model)
{
    T_MATERIAL* glass = scene && scene->fog ? FindModelMaterial(model, "Mirror") : nullptr;
    if (!glass)
        return;
    IntToFColour(scene->fog->colour, &glass->ambient);
    CalcMaterialColours(glass);
}

// All of the car: what is left solid of one that shines through looks like wreckage.
void Game_SetCarBodyMaterialValue(cCar* car, uint8_t opacity)
{
    for (T_MATERIAL* material : car->display.materials)
    {
        SetMaterialOpacity(material, static_cast<uint8_t>(material->opacity * opacity / 255));
        UpdateMaterialInObject(car->model, material, UPDATE_ALL);
    }
}

// Below 0 the finer levels last longer; above, the finest ones are left out.
void Game_SetCarLodBias(cCar* car, int32_t bias)
{
    T_LOD_RECORD* lod = car->model->lod;
    if (!lod)
        return;
    lod->bias    = std::min(bias, 0);
    lod->minimum = static_cast<uint32_t>(std::max(bias, 0));
}

static void ApplyLodBiases(const T_PLAYER* player)
{
    for (cCar* car : CarsOf(GameLink.raceWorld))
        Game_SetCarLodBias(car, player->graphics.lodBias);
    for (const T_XGAME_HANDLER* view : _GameBase.views.handlers)
        if (view && view->car && view->car == player->car && (view->kind == CAMERA_INSIDE || view->kind == CAMERA_HEAD))
            Game_SetCarLodBias(view->car, player->graphics.interiorLodBias);
}

void Game_SetPlayerLodBias(T_PLAYER* player, int32_t bias)
{
    player->graphics.lodBias = static_cast<int8_t>(bias);
    ApplyLodBiases(player);
}

void Game_SetPlayerInteriorLodBias(T_PLAYER* player, int32_t bias)
{
    player->graphics.interiorLodBias = static_cast<int8_t>(bias);
    ApplyLodBiases(player);
}
