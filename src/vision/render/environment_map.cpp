// Which objects have an environment map, of what kind, and which map is drawn anew for a view.
#include "vision/render/environment_map.h"

#include <algorithm>
#include <bit>
#include <string>

#include "picasso/picasso_base.h"
#include "picasso/texture/card_texture.h"
#include "picasso/texture/texture.h"
#include "vision/render/vision_program.h"
#include "vision/scene/material.h"
#include "vision/scene/scene.h"
#include "vision/vision_base.h"
#include "vuzivov/matrix.h"

namespace
{
// Gives mirroring objects their environment maps and decides which map is redrawn for a view. Maps
// live in two lists of the scene, static and dynamic, and an object's tables refer to the texture
// of its node. A change of mode or size releases every map, builds new ones and draws them;
// objects that arrive later are picked up by CompleteEnvMaps. In the nearest modes
// UpdateDynamicEnvMaps keeps one map in the dynamic list and moves the others to the static one.
const T_MATERIAL* FindMirror(const t_object* object)
{
    // The first table with a reflexion speaks for the whole object.
    for (const t_vt* table : *object->vertexTables)
        if (table->material->slots[SLOT_REFLEXION])
            return table->material;
    return nullptr;
}

// Dynamic maps turn with the view, the others stand still.
uint32_t ChooseTextureFlags(int32_t mode, bool isDynamic, const T_MATERIAL* mirror)
{
    // A dynamic map is a cube in ENVIRONMENT_NEAREST_CUBE only, while a static one is a cube in
    // every mode but ENVIRONMENT_FLAT.
    const bool isCube = isDynamic ? mode == ENVIRONMENT_NEAREST_CUBE : mode != ENVIRONMENT_FLAT;
    const bool canBeCube = _PicassoBase->shaderLevel > 1 || !mirror->slots[SLOT_BUMP];
    return TEXTURE_LINEAR | (isDynamic ? 0 : uint32_t{TEXTURE_WORLD_ALIGNED}) | (isCube && canBeCube ? uint32_t{TEXTURE_CUBE} : 0);
}

uint32_t FitMapSize(uint32_t size)
{
    const uint32_t screenHeight = _PicassoBase->y1 - _PicassoBase->y0;
    // Rounds down to a power of two: a size of 1024 on a screen 768 high, with textures up to
    // 2048, gives 512.
    return std::bit_floor(std::min({size, screenHeight, _PicassoBase->maxTextureSize}));
}
}

void BuildObjectEnvMap(t_scene* scene, t_object* object)
{
    const T_MATERIAL* mirror = FindMirror(object);
    if (!mirror || !(object->objectFlags & OBJ_ENV_MAP) || scene->environmentMode == ENVIRONMENT_OFF)
        return;
    const bool     isDynamic = object->objectFlags & OBJ_DYNAMIC_ENV && scene->environmentMode >= ENVIRONMENT_NEAREST_FLAT;
    T_RENDER_NODE* node = CreateRenderNode(isDynamic ? &scene->dynamicEnvironment : &scene->staticEnvironment, object, nullptr);
    if (!node)
        return;
    const std::string name = std::string(object->name) + "_env";
    const uint32_t    flags = ChooseTextureFlags(scene->environmentMode, isDynamic, mirror);
    // If the texture can't be made, the node is still attached without one, so CompleteEnvMaps
    // doesn't try this object again.
    if (T_TEXTURE* map = CreateRenderNodeTexture(node, name.c_str(), flags, MODE_SCREEN, FitMapSize(scene->environmentSize), 1))
        SetTextureProgramVariant(map);
    // Below ENVIRONMENT_ALL the object's children mirror its map too.
    AttachEnvNode(object, node, scene->environmentMode < ENVIRONMENT_ALL);
}

// Tables at all levels of detail are changed, but only those whose material has a reflexion. With
// withChildren the whole tree below the object follows.
void AttachEnvNode(t_object* object, T_RENDER_NODE* node, bool withChildren)
{
    object->environmentNode = node;
    ApplyFuncToObjectAllLODVTList(object, [node](t_vt* table)
    {
        if (table->material->slots[SLOT_REFLEXION])
            table->secondTexture = node ? node->texture : nullptr;
    });
    if (withChildren)
        for (t_object* child : ChildrenOf(object))
            AttachEnvNode(child, node, true);
}

// --- The mode

static void ReleaseMaps(t_List* nodes)
{
    // Objects let go of their nodes before the list is emptied, or they would go on pointing at
    // nodes that are no longer in it.
    for (const T_RENDER_NODE* node : NodesOf<T_RENDER_NODE>(*nodes))
        if (node->object)
            AttachEnvNode(node->object, nullptr, true);
    EmptyList(nodes, 0);
}

void RenewEnvMaps(t_scene* scene)
{
    // The remembered nodes are about to be released. Null also makes the next update choose its
    // nearest map afresh.
    for (T_3D_CONTEXT* context : scene->contexts)
        context->nearestEnvironment = nullptr;
    ReleaseMaps(&scene->staticEnvironment);
    ReleaseMaps(&scene->dynamicEnvironment);
    for (t_object* object : ChildrenOf(&scene->root))
        BuildObjectEnvMap(scene, object);
    RenderEnvMaps(scene);
}

void CompleteEnvMaps(t_scene* scene)
{
    if (_PicassoBase->skipDrawing)
        return;
    for (t_List* nodes : {&scene->staticEnvironment, &scene->dynamicEnvironment})
    {
        RemoveLostRenderNodes(scene, nodes);
        if (scene->environmentMode == ENVIRONMENT_OFF)      // those that objects have brought along from another scene
            ReleaseMaps(nodes);
    }
    bool hasNew = false;
    for (t_object* object : ChildrenOf(&scene->root))
    {
        if (object->environmentNode)
            continue;
        BuildObjectEnvMap(scene, object);
        // Objects that don't qualify come back without a node, so they alone don't cause a redraw
        // of all maps.
        hasNew = hasNew || object->environmentNode;
    }
    if (hasNew)
        RenderEnvMaps(scene);
}

void SetEnvMapMode(t_scene* scene, int32_t mode, uint32_t size)
{
    // Kept even without a scene, and before the test for a change that may end the call early.
    _VisionBase.environmentMode = mode;
    _VisionBase.environmentSize = size;
    if (!scene || (scene->environmentMode == mode && scene->environmentSize == size))
        return;
    scene->environmentMode = mode;
    scene->environmentSize = size;
    if (mode > ENVIRONMENT_OFF)
        SetEnvironmentMapSize(size);
    RenewEnvMaps(scene);
}

// --- For a view

static T_RENDER_NODE* FindNearestEnvNode(const t_List* nodes, T_RENDER_NODE* best, const T_CAMERA& camera, float* bestSquare)
{
    for (T_RENDER_NODE* node : NodesOf<T_RENDER_NODE>(*nodes))
    {
        if (!node->object || node->object->objectFlags & OBJ_HIDDEN)
            continue;
        fvector centre;
        GetObjectWorldPos(node->object, &centre);
        const fvector way = centre - PositionOf(camera.matrix);
        const float   square = FDotProduct(way, way);
        // Squared distances spare the root: 30 metres compare as 900. On a tie the node found
        // earlier stays, and the frustum is tested only for those that are nearer.
        if (square >= *bestSquare || !SphereTouchesFrustum(&camera, &centre, node->object->radius))
            continue;
        *bestSquare = square;
        best = node;
    }
    return best;
}

static void AlignMap(T_RENDER_NODE* node, bool toWorld)
{
    if (!node->texture)
        return;
    uint32_t& flags = node->texture->textureFlags;
    flags = toWorld ? flags | TEXTURE_WORLD_ALIGNED : flags & ~uint32_t{TEXTURE_WORLD_ALIGNED};
    // The program variant is set again because the flags have just changed.
    SetTextureProgramVariant(node->texture);
}

// The one before is drawn a last time as a map that stands still.
static void ChangeNearest(t_scene* scene, T_RENDER_NODE* nearest)
{
    for (T_RENDER_NODE* node : scene->dynamicEnvironment)
    {
        if (node == nearest || !node->object)
            continue;
        // Has to come before the drawing, as RenderEnvNode reads this flag to choose between the
        // world's axes and the view's.
        AlignMap(node, true);
        RenderEnvNode(node);
    }
    // The nearest may come from either list. Once all are in the static one, it can be taken out
    // and made the only dynamic map.
    TransferList(&scene->dynamicEnvironment, &scene->staticEnvironment);
    SubNode(nearest);
    AddTail(&scene->dynamicEnvironment, nearest);
    AlignMap(nearest, false);
}

void UpdateDynamicEnvMaps(t_scene* scene)
{
    constexpr float farthestSquare = 1000.0f * 1000.0f;
    if (scene->environmentMode < ENVIRONMENT_NEAREST_FLAT)
        return;
    RemoveLostRenderNodes(scene, &scene->staticEnvironment);
    RemoveLostRenderNodes(scene, &scene->dynamicEnvironment);
    PrepareRenderNodes(scene, &scene->dynamicEnvironment, OBJ_ENV_RENDERED);
    if (scene->environmentMode >= ENVIRONMENT_ALL)
        return ForEachRenderNode(scene, &scene->dynamicEnvironment, RenderEnvNode);

    T_3D_CONTEXT*  context = _VisionBase.context;
    float          square = farthestSquare;
    T_RENDER_NODE* nearest = FindNearestEnvNode(&scene->dynamicEnvironment, nullptr, context->camera, &square);
    // Carries on with the best node and distance of the first search, so a static map wins only if
    // it is nearer still.
    nearest = FindNearestEnvNode(&scene->staticEnvironment, nearest, context->camera, &square);
    // With no map in view nothing is drawn, and the context keeps its former nearest.
    if (!nearest)
        return;
    const bool hasNewMaps = CountListEntries(&scene->dynamicEnvironment) > 1;       // of a new mode or object: never drawn
    if (hasNewMaps || nearest != context->nearestEnvironment)
        ChangeNearest(scene, nearest);
    context->nearestEnvironment = nearest;
    RenderEnvNode(nearest);
}
