// Getting a level's scene ready to be shown: the player's settings, room for tyre marks, and a first unseen drawing.
#include <algorithm>
#include <utility>
#include <vector>

#include "exec/exec_base.h"
#include "game/game_base.h"
#include "game/view/view_internal.h"
#include "intuition/application/application.h"
#include "intuition/window/window.h"
#include "picasso/card_options.h"
#include "picasso/display/frame.h"
#include "picasso/picasso_base.h"
#include "picasso/texture/texture.h"
#include "vehicles/world_cars.h"
#include "vision/collision/collision_octree.h"
#include "vision/render/background.h"
#include "vision/render/environment_map.h"
#include "vision/render/render.h"
#include "vision/render/shadow_map.h"
#include "vision/scene/lod_bias.h"
#include "vision/scene/material.h"
#include "vision/scene/scene.h"
#include "vision/vision_base.h"
#include "vuzivov/matrix.h"

// --- Tyre marks

static T_MATERIAL* GetMarkMaterial(t_scene* scene)
{
    constexpr char     name[] = "TireMark";
    constexpr uint32_t translucentWhite = 0xFEFFFFFF;
    constexpr uint32_t flags = RES_ON_CARD | RES_CARD_ONLY | RES_OWN_NAME | RES_SHARE | RES_ACTIVATE;
    // Settings can be applied more than once to a scene; the name finds the material of the first
    // time instead of making a second.
    if (t_Node* own = FindNode(scene->materials.head, name))
        return static_cast<T_MATERIAL*>(own);
    auto*       tread = static_cast<T_TEXTURE*>(OpenAppResource(GameLink.application, &_PicassoBase->textures,
                                                                "Trucks\\TruckMark", flags, 0));
    // Made only once its texture is open, so a failure leaves no bare material in the scene's
    // list.
    T_MATERIAL* material = tread ? CreateColourMaterial(&scene->materials, name, translucentWhite) : nullptr;
    if (!material)
        return nullptr;
    material->zBias = 1;
    material->mode |= VT_FOGGED;        // the scene's own materials have got it already
    SetMaterialTextureAndMode(material, tread, SLOT_DIFFUSE);
    CalcMaterialColours(material);
    UpdateMaterialStages(material);
    return material;
}

static bool CanBeDrivenOn(const T_COLLISION_TRIANGLE& triangle)
{
    constexpr float steepest = 0.7f;
    // A normal's z is the cosine of the slope: 0.7 lets ground up to about 45 degrees pass, and
    // walls and ceilings fail.
    return triangle.normal.z > steepest && triangle.material->surface != SURFACE_UNDEFINED && !(triangle.owner->objectFlags & OBJ_HIDDEN);
}

static void MakeRoomForTyreMarks(t_scene* scene, uint32_t quads)
{
    // With no quads wanted or no octree to search, the material isn't even looked for, and the
    // null ends the work.
    T_MATERIAL* material = quads > 0 && scene->octree ? GetMarkMaterial(scene) : nullptr;
    if (!material)
        return;
    // Many triangles have the same owner. The first one fit for driving gets it its marks, and an
    // owner that has them is passed over.
    for (const T_COLLISION_TRIANGLE& triangle : std::span(scene->octree->triangles, scene->octree->triangleCount))
        if (!triangle.owner->tireMarks && CanBeDrivenOn(triangle))
            CreateTireMarks(scene, triangle.owner, material, quads);
}

// A single map for a whole level has pixels larger than a truck: the highest choice has finer maps of the trucks instead.
static void ApplyShadows(t_scene* scene, const T_GRAPHICS_PREFERENCES& graphics)
{
    const bool isHighest = graphics.shadowMode == SHADOWS_SCENE;
    // The shift by a bool doubles the size for the highest choice: 1024 becomes 2048 with
    // SHADOWS_SCENE and stays 1024 with the others.
    SetShadowMode(scene, isHighest ? int32_t{SHADOWS_OBJECTS} : graphics.shadowMode, graphics.shadowSize << isHighest);
}

void Game_ApplyGraphicsSettings(t_scene* scene)
{
    T_PLAYER* player = Game_LocalPlayer();
    if (!player)
        return;
    const T_GRAPHICS_PREFERENCES& graphics = player->graphics;
    const cSemaphoreLock          lock(&_ExecBase.control);
    Game_ApplyTextureFilter(player);
    GameLink.particleBudget = graphics.particles;
    GameLink.tyreMarks = graphics.tyreMarks != 0;
    // Without a scene the settings above still take effect; only those that belong to a scene are
    // left out.
    if (!scene)
        return;
    ApplyShadows(scene, graphics);
    SetEnvMapMode(scene, graphics.environmentMode, graphics.environmentSize);
    MakeRoomForTyreMarks(scene, graphics.tyreMarks);
}

// --- The first drawing. A card's driver builds a program when it first meets it with its states, which can take half a second.

// Brake lights and the like.
static std::vector<t_object*> ShowHiddenCarParts()
{
    std::vector<t_object*> hidden;
    for (const cCar* car : CarsOf(GameLink.raceWorld))
        ApplyFuncToObjectTree(car->model, [&hidden](t_object* part)
        {
            // Noted before it is shown, since the flag is the only sign that it was hidden. The
            // caller hides just these again.
            if (part->objectFlags & OBJ_HIDDEN)
                hidden.push_back(part);
            ShowObject(part);
        });
    return hidden;
}

static void LeaveEveryTrace(t_scene* scene, const fvector& place)
{
    if (scene->particles)
        for (t_Particule_base* system : *scene->particles)
            EmitParticules(system, system->owner ? &system->owner->centre.position : &place, nullptr, 0, 0);
    ApplyFuncToObjectTree(&scene->root, [&place](t_object* ground)
    {
        // A strip that has already begun, whose last edge and new edge are the same point: the
        // mark has no area, yet there is one to draw.
        T_MARK_CURSOR  strip = {.started = true, .last = {place, place}};
        T_MARK_EMITTER emitter = {.cursor = &strip, .object = ground, .edge = strip.last, .normal = {0, 0, 1}};
        AddTireMark(&emitter);
    });
    UpdateTireMarks(scene);
}

// From high above, into a few pixels: all that stands on the ground, then the sun with its flare.
static void DrawWholeLevel(t_scene* scene, const T_XGAME_HANDLER* view)
{
    constexpr int16_t pixels = 16;
    constexpr float   fieldOfView = 90.0f, heightInRadii = 1.5f;
    const t_object&   all = scene->root;
    const T_RPOS      corner = {view->window->user.x, view->window->user.y, pixels, pixels};
    // A copy: the view's own camera and area stay untouched.
    T_3D_CONTEXT      context = view->context;
    Set3DContextFromRpos(&corner, &context);
    context.hidden = nullptr;
    context.camera.fieldOfView = fieldOfView;
    // Eye 1.5 radii above the centre, far plane at 3: for a radius of 1000 m the lowest point of
    // the sphere is 2500 m away and the plane 3000 m. The sphere takes up about 42 degrees to each
    // side, within the 45 of this field of view.
    context.camera.farZ = 2.0f * heightInRadii * all.radius;
    const fvector     eye = all.centre.position + fvector{0, 0, heightInRadii * all.radius};
    const auto        drawTowards = [&](const fvector& target)
    {
        AimFTarget(&context.camera.matrix, &target);
        RenderScene(scene, &context, Game_GetViewEffects(PlayerOf(view)), nullptr);
    };
    // Before the first aiming, which turns the camera from where it stands.
    PositionOf(context.camera.matrix) = eye;
    const int16_t lodBias = std::exchange(_VisionBase.lodBias, FINEST_LEVELS);
    drawTowards(all.centre.position);
    if (scene->background && scene->background->sunLight)
        drawTowards(eye + scene->background->sunDirection);
    _VisionBase.lodBias = lodBias;
    SetActive3DContext(nullptr);
}

void Game_WarmUpViews()
{
    t_scene*         scene = _GameBase.level.scene;
    T_XGAME_HANDLER* first = _GameBase.views.handlers[0];
    // BeginScene stands last, so it is called only when all else is in order; after it there is no
    // return before EndScene.
    if (!scene || !first || !first->car || !PlayerOf(first) || _PicassoBase->skipDrawing || !BeginScene())
        return;
    UpdateDynamics(GameLink.raceWorld);
    // Traces and hidden parts have to be there before the drawing, or their materials would first
    // be met during the race.
    LeaveEveryTrace(scene, PositionOf(first->car->model->relativeMatrix));
    const std::vector<t_object*> hidden = ShowHiddenCarParts();
    DrawWholeLevel(scene, first);
    // Both undo the preparations: the parts are hidden again, then the marks and particles go,
    // before the player sees a picture.
    std::ranges::for_each(hidden, HideObject);
    Game_ForgetWhatWasShown();

    // The player sees this one until the next frame is ready.
    Game_LoadHudFonts(first);
    Game_DrawView(first);
    // Game_DrawView has cleared it, but the race's first frame doesn't follow from this picture.
    first->isCut = true;
    EndScene();
}
