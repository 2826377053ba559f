#include "game/menu/title_vehicle.h"

#include <algorithm>
#include <utility>

#include "exec/core/log.h"
#include "exec/script/script.h"
#include "exec/script/script_user.h"
#include "game/game_base.h"
#include "game/level/game_vehicles.h"
#include "game/skin/skin_set.h"
#include "intuition/application/application.h"
#include "picasso/picasso_base.h"
#include "vision/file/scene_file.h"
#include "vision/render/environment_map.h"
#include "vision/render/shadow_map.h"
#include "vision/scene/light.h"
#include "vision/scene/scene.h"
#include "vision/vision_base.h"

// --- The script's section "TITLE"

namespace
{
enum T_TITLE_COMMAND : uint16_t
{
    TITLE_MODEL, TITLE_NAME, TITLE_REF, TITLE_MAKER, TITLE_STATS,
};
constexpr T_SCRIPT_COMMAND TITLE_COMMANDS[] = {{"MODEL", TITLE_MODEL, 1}, {"NAME", TITLE_NAME, 1}, {"REF", TITLE_REF, 1},
                                               {"CONSTRUCTER", TITLE_MAKER, 3}, {"STATS", TITLE_STATS, SCRIPT_ALL_FIELDS},
                                               {"PATATE", TITLE_STATS + 1, 5}, {}};
}

static void ReadTitleCommand(uint16_t id, t_sList* fields)
{
    T_FIELD_CURSOR cursor = FirstField(fields);
    auto*          title  = UserOf<T_TITLE_VEHICLE>(cursor);
    switch (id)
    {
    case TITLE_MODEL: AllocString(&title->model, GetScriptString(&cursor)); break;
    case TITLE_NAME:  AllocString(&title->shownName, GetScriptString(&cursor)); break;
    case TITLE_REF:   AllocString(&title->reference, GetScriptString(&cursor)); break;
    case TITLE_MAKER:
        AllocString(&title->maker, GetScriptString(&cursor));
        GetScriptString(&cursor);
        title->number = GetScriptNumber(&cursor);
        break;
    case TITLE_STATS:
        for (uint32_t count = CountSListEntries(fields); count > 0 && static_cast<T_SCRIPT_FIELD*>(cursor)->text.text; --count)
            NewNameTail(&title->figures, GetScriptString(&cursor));
        break;
    }
}

T_TITLE_VEHICLE* Game_LoadTitleVehicle(const char* vehicle)
{
    t_List& list = _GameBase.menu.titleVehicles;
    if (t_Node* known = FindNode(list.head, vehicle))
        return static_cast<T_TITLE_VEHICLE*>(known);
    t_Script* script = Game_OpenVehicleScript(vehicle);
    if (!script)
        return nullptr;

    auto* title = NewTailOf<T_TITLE_VEHICLE>(&list, "");
    if (title)
    {
        title->name = AllocString(&title->vehicle, vehicle);
        AllocString(&title->shownName, vehicle);
        InitList(&title->figures, "Figures", DelNameNode, 0);
        script->user1 = reinterpret_cast<uintptr_t>(title);
        ReadScriptCommands(script, "TITLE", TITLE_COMMANDS, ReadTitleCommand);
    }
    RemoveResource(script);
    return title;
}

// --- The list

void Game_ClearTitleVehicles()
{
    T_GAME_MENU& menu = _GameBase.menu;
    menu.titleCategory = nullptr;
    if (!menu.titleVehicles.head)
        return;
    for (T_TITLE_VEHICLE* title : menu.titleVehicles)
    {
        Game_FreeTitleVehicleModel(title);
        EmptyList(&title->figures, 0);
        for (STRING* text : {&title->vehicle, &title->shownName, &title->model, &title->reference, &title->maker})
            FreeString(text);
        DelNode(title);
    }
}

void ReloadTitleVehicleTextures()
{
    for (const t_Node* car : NodesOf<t_Node>(_GameBase.system.script.category->cars))
        Game_LoadTitleVehicle(car->name);
}

void ApplyTitleVehicleChoice()
{
    if (_GameBase.menu.titleCategory != _GameBase.system.script.category)
        Game_ClearTitleVehicles();
    _GameBase.menu.titleCategory = _GameBase.system.script.category;
    ReloadTitleVehicleTextures();
}

// --- The model

namespace
{
// Textures that are opened meanwhile are no larger than the player wants them.
class cTitleTextureLimit
{
public:
    cTitleTextureLimit() : m_before(_PicassoBase->maxTextureSize)
    {
        constexpr uint32_t LARGEST = 2048;
        _PicassoBase->maxTextureSize = std::min({m_before, LARGEST, Game_LocalPlayer()->graphics.textureSize});
        myprintf(3, "Title Vehicle textures resized to %u", _PicassoBase->maxTextureSize);
    }
    ~cTitleTextureLimit() { _PicassoBase->maxTextureSize = m_before; }
    cTitleTextureLimit(const cTitleTextureLimit&) = delete;
    cTitleTextureLimit& operator=(const cTitleTextureLimit&) = delete;

private:
    uint32_t m_before;
};
}

static t_scene* OpenOwnScene(const char* name)
{
    return static_cast<t_scene*>(OpenAppResource(_GameBase.menu.application, &_VisionBase.scenes, name,
                                                 RES_OWN_NAME | RES_HIERARCHICAL | RES_QUIET, SCENE_LOAD_VEHICLE));
}

static t_object* FindObject(t_scene* scene, const char* name)
{
    return static_cast<t_object*>(FindResourceInTree(scene->root.subResources.head, name));
}

static void PutOnStage(t_scene* scene)
{
    if (t_scene* stage = OpenOwnScene("Titles\\Vehicule_title"))
    {
        MergeScene(stage, scene);
        RemoveResource(stage);
        fvector centre, halfExtents;
        CalcSceneBoundingVolume(scene, &centre, &halfExtents);
    }
    for (const char* driver : {"Pilot", "Head"})
        if (t_object* object = FindObject(scene, driver))
            HideObject(object);
}

static void SetTitleVehicleFollowValues(T_TITLE_VEHICLE* title)
{
    constexpr float BRAKE_RANGE = 127;
    InitFollowValueList(&title->followValues, title->scene, "TitleVehicleFV");
    title->followValues.report = false;
    if (T_FOLLOW_VALUE* brake = NewFollowValue(&title->followValues.sources, "BRAKE"))
    {
        brake->data        = &title->number;
        brake->dataType    = FOLLOW_S32;
        brake->naturalHigh = BRAKE_RANGE;
    }
    BindFollowValues(&title->scene->root.subResources, &title->followValues);
    RemoveFollowValues(&title->followValues);
    for (T_FOLLOW_VALUE* source : title->followValues.sources)
        RefreshFollowValue(source);
}

// The sun of the stage keeps its own, as all does in a design without that colour.
static void Game_ApplyTitleSceneColour(T_TITLE_VEHICLE* title)
{
    const uint32_t colour = Game_Colour(INK_STAGE_LIGHT);
    auto*          sky    = FirstOf(title->scene->lights);
    if (!sky || colour == 0)
        return;
    IntToFColour(colour, &sky->diffuse);
    sky->ambient = sky->specular = sky->diffuse;
}

t_scene* Game_LoadTitleVehicleModel(T_TITLE_VEHICLE* title)
{
    if (title->scene)
        return title->scene;
    Game_DisplayAlert(Game_Text(GAME_TEXT_PLEASE_WAIT));
    const cTitleTextureLimit limit;
    title->scene = OpenOwnScene(TextOf(title->model));
    if (!title->scene)
        return nullptr;

    // Scenes are shared by name, and the trucks of a race must not find this one.
    SetResourceName(title->scene, (std::string("Title ") + title->name).c_str());
    if (!FindObject(title->scene, "Ground"))
        PutOnStage(title->scene);
    const T_GRAPHICS_PREFERENCES& graphics = Game_LocalPlayer()->graphics;
    SetShadowMode(title->scene, graphics.shadowMode, graphics.shadowSize);
    SetTitleVehicleFollowValues(title);
    Game_ApplyTitleSceneColour(title);
    return title->scene;
}

void Game_FreeTitleVehicleModel(T_TITLE_VEHICLE* title)
{
    if (!title->scene)
        return;
    EmptyList(&title->followValues.sources, 0);
    RemoveResource(std::exchange(title->scene, nullptr));
}

t_object* Game_FindTitleTarget(t_scene* scene)
{
    t_object* object = FindObject(scene, "Target");
    if (!object)
        object = Game_FindVehicleBody(scene);
    t_Node* inner = object ? FindNode(object->subResources.head, "Target") : nullptr;
    return inner ? static_cast<t_object*>(inner) : object;
}

// --- Skins

void Game_ApplySkinToTitleModel(T_TITLE_VEHICLE* title, const char* skin)
{
    const T_VEHICLE_SKINS* set  = FindVehicleSkinSet(title->name);
    t_object*              body = set && title->scene ? Game_FindVehicleBody(title->scene) : nullptr;
    if (!body)
        return;
    const cTitleTextureLimit limit;
    ApplyNamedSkin(set, body, skin);
}

void Game_ApplyPlayerSkinToTitleModel(T_TITLE_VEHICLE* title, const T_PLAYER* player)
{
    const T_VEHICLE_SKINS* set    = FindVehicleSkinSet(title->name);
    const t_Node*          first  = set ? FirstOf(set->entries) : nullptr;
    auto*                  config = static_cast<T_OBJCONFIG*>(FindNode(player->objConfigs.head, title->name));
    if (!first)
        return;
    if (config && !*TextOf(config->skin))
        AllocString(&config->skin, first->name);
    Game_ApplySkinToTitleModel(title, config ? TextOf(config->skin) : first->name);
    if (t_object* body = title->scene ? Game_FindVehicleBody(title->scene) : nullptr)
        Game_GiveNumberPlate(body, player->plate);
}
