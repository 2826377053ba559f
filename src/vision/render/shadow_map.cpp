// Which shadows a scene has: the pictures of its shadow boxes, the maps drawn from its sun, and who shows them.
#include "vision/render/shadow_map.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstdlib>
#include <string>
#include <utility>

#include "picasso/picasso_base.h"
#include "picasso/texture/texture.h"
#include "vision/render/vision_program.h"
#include "vision/scene/material.h"
#include "vision/scene/scene.h"
#include "vision/vision_base.h"
#include "vuzivov/matrix.h"

// Decides which shadow each object of a scene shows and keeps the nodes behind them. Boxes become
// nodes in the static list, with a picture and a fixed projection; maps become nodes in the
// dynamic list, with a render target of their own. RenewShadowNodes detaches and empties both
// lists and then builds them anew, boxes first, then the map of the scene, then those of single
// objects. Objects hold plain pointers to nodes, so these must be cleared or replaced whenever
// nodes are freed.
T_TIMEUNIT ShadowMapTime;

namespace
{
constexpr char     BOX_NAME[] = "ShadowBox";
constexpr uint32_t MOST_BOXES = 128;

using T_BOX_OBJECTS = std::array<t_object*, MOST_BOXES>;

// --- Shadow boxes

// By the number behind the name; without one a box is number 0.
T_BOX_OBJECTS FindShadowBoxes(const t_scene* scene)
{
    T_BOX_OBJECTS    boxes = {};
    constexpr size_t length = sizeof(BOX_NAME) - 1;
    for (t_object* object : ChildrenOf(&scene->root))
    {
        // Case does not matter. "shadowbox12" is number 12, while "ShadowBoxes" has no digits
        // behind the name and becomes 0. Shorter names fail the comparison, so the number is never
        // read past their end.
        if (CompareNoCase(std::string(object->name).substr(0, length).c_str(), BOX_NAME) != 0)
            continue;
        const unsigned long number = strtoul(object->name + length, nullptr, 10);
        // Numbers from 128 up are ignored. Of two boxes with the same number the later child wins.
        if (number < MOST_BOXES)
            boxes[number] = object;
    }
    return boxes;
}

T_TEXTURE* PictureOfBox(const t_object* box)
{
    const t_vt* table = FirstOf(*box->vertexTables);
    T_TEXTURE*  picture = table ? table->material->slots[SLOT_DIFFUSE] : nullptr;
    // A box without a table or a diffuse texture gets the white texture.
    return picture ? picture : _VisionBase.whiteTexture;
}

// The picture covers the box as seen from above, its upper edge where the box's y axis points.
void CalcBoxProjection(const t_object* box, FMATRIX* out)
{
    // Keeps a box without width or depth from dividing by zero.
    constexpr float thinnest = 0.001f;
    FMATRIX         intoBox;
    fvector         centre;
    GetObjectPlacement(box, &intoBox);
    InverseRigidFMatrix(&intoBox, &intoBox);
    GetObjectWorldPos(box, &centre);
    ApplyFMatrixFV(&intoBox, &centre, &centre);

    // With a half extent of 4, u is 0.125: the box's edges at 4 to either side of the centre land
    // on 0 and 1. The negative v puts the edge at +y on 0, the top of the picture.
    const float   u = 0.5f / std::max(box->halfExtents.x, thinnest), v = -0.5f / std::max(box->halfExtents.y, thinnest);
    const FMATRIX fromAbove = {{u, 0, 0, 0, 0, v, 0, 0, 0, 0, 1, 0, 0.5f - u * centre.x, 0.5f - v * centre.y, 0, 1}};
    MulFMatrix(&fromAbove, &intoBox, out);
}

// The boxes themselves are never drawn. Those without a usable picture leave no gap: objects count the others.
void MakeBoxNodes(t_scene* scene)
{
    for (t_object* box : FindShadowBoxes(scene))
    {
        if (!box)
            continue;
        // Hidden before the mode is looked at, so boxes stay out of sight even with shadows off.
        box->objectFlags |= OBJ_HIDDEN;
        T_TEXTURE* picture = scene->shadowMode >= SHADOWS_BOXES ? PictureOfBox(box) : nullptr;
        if (!picture || picture->textureFlags & TEXTURE_RENDER_TARGET)
            continue;
        T_RENDER_NODE* node = CreateRenderNode(&scene->staticShadows, box, nullptr);
        if (!node)
            return;
        // The picture belongs to the box's material, too. Freeing the node removes the texture
        // once, and this count makes up for it.
        ++picture->useCount;
        node->texture = picture;
        CalcBoxProjection(box, &node->projection);
    }
}

T_RENDER_NODE* FindBoxNode(const t_scene* scene, uint32_t index)
{
    for (T_RENDER_NODE* node : scene->staticShadows)
        if (index-- == 0)
            return node;
    return nullptr;
}

void AssignBoxes(const t_scene* scene, t_object* objects)
{
    ApplyFuncToObjectTree(objects, [scene](t_object* object)
    {
        object->shadowBoxNode = object->objectFlags & OBJ_DONT_RCV_SHADOW ? nullptr : FindBoxNode(scene, object->shadowBoxIndex);
    });
}

// --- Shadow maps

// The programs of level 2 compare distances texel by texel, so they need one exact level. Others look at smaller ones, too.
T_RENDER_NODE* MakeShadowMap(t_scene* scene, t_object* object, const char* name, uint32_t mode, uint32_t dropLevels)
{
    // More than any chain of levels has, so CreateRenderNodeTexture falls back to a single level.
    constexpr uint32_t oneLevel = 0xFFFF;
    const std::string  textureName = std::string(name) + "_shadow";
    T_RENDER_NODE*     node = CreateRenderNode(&scene->dynamicShadows, object, textureName.c_str());
    if (!node)
        return nullptr;
    const bool compares = _PicassoBase->shaderLevel == 2;
    T_TEXTURE* map = CreateRenderNodeTexture(node, textureName.c_str(), 0, compares ? mode : uint32_t{MODE_ARGB_8888}, scene->shadowSize,
                                             compares ? oneLevel : dropLevels);
    // The node is returned even when its texture could not be made. Its texture is then null,
    // which SetGroundShadow checks.
    if (map)
        map->programVariant = VARIANT_SHADOW_MAP;
    return node;
}

// Only the programs of level 2 can show it. Its distances need more than half floats.
T_RENDER_NODE* MakeSceneShadowMap(t_scene* scene)
{
    if (scene->shadowMode != SHADOWS_SCENE || _PicassoBase->shaderLevel < 2)
        return nullptr;
    return MakeShadowMap(scene, &scene->root, scene->name, MODE_R32F, 1);
}

T_RENDER_NODE* MakeObjectShadowMap(t_scene* scene, t_object* object)
{
    constexpr int32_t smallMapLevels = 6;
    // A size of 1024 has a bit width of 11, so 5 levels are dropped and 6 remain. A size of 32
    // would drop none, but the caller below asks for at least 1.
    const int32_t     drop = scene->shadowMode == SHADOWS_OBJECTS_SMALL ? std::bit_width(scene->shadowSize) - smallMapLevels : 1;
    return MakeShadowMap(scene, object, object->name, MODE_R16F, std::max(drop, 1));
}

// One that an object has brought along from another scene; null: none.
void RemoveShadowMap(t_scene* scene, T_RENDER_NODE* map)
{
    if (!map)
        return;
    // Without its object the node counts as lost, and the call below clears the scene's references
    // to it before freeing it.
    map->object = nullptr;
    RemoveLostRenderNodes(scene, &scene->dynamicShadows);
}

bool WantsShadowMap(const t_scene* scene, const t_object* object)
{
    return (scene->shadowMode == SHADOWS_OBJECTS || scene->shadowMode == SHADOWS_OBJECTS_SMALL) && object->objectFlags & OBJ_DYNAMIC_SHADOW;
}

// The ground under an object is its child "Shadow": it shows the object's map, or the picture of its own material.
void SetGroundShadow(t_object* object, const T_RENDER_NODE* map, bool hasPicture)
{
    auto* ground = static_cast<t_object*>(FindNode(object->subResources.head, "Shadow"));
    if (!ground || ground->objectFlags & OBJ_DONT_RCV_SHADOW)
        return;
    ApplyFuncToObjectAllLODVTList(ground, [=](t_vt* table)
    {
        T_TEXTURE* picture = hasPicture ? table->material->slots[SLOT_DIFFUSE] : nullptr;
        // The object's own map comes first, then the picture if pictures are wanted, else nothing.
        // Null also clears a texture left from an earlier mode.
        table->secondTexture = map && map->texture ? map->texture : picture;
    });
}

void SetShadowMap(t_object* object, T_RENDER_NODE* map)
{
    ApplyFuncToObjectTree(object, [=](t_object* part) { part->shadowNode = part->objectFlags & OBJ_DONT_RCV_SHADOW ? nullptr : map; });
}
}

void CreateObjectShadowNode(t_scene* scene, t_object* object)
{
    // The pointer may lead to the scene's map or to that of another object. Only a node that names
    // this object is its own.
    T_RENDER_NODE* own = object->shadowNode && object->shadowNode->object == object ? object->shadowNode : nullptr;
    if (!WantsShadowMap(scene, object))
        RemoveShadowMap(scene, std::exchange(own, nullptr));
    else if (!own)
        own = MakeObjectShadowMap(scene, object);
    SetShadowMap(object, own ? own : scene->root.shadowNode);
    // Set again because SetShadowMap gives null to an object that does not receive shadows. It
    // must still be able to find the map it casts into, here at the next call and in the
    // visibility test.
    if (own)
        object->shadowNode = own;
    SetGroundShadow(object, own, scene->shadowMode >= SHADOWS_BOXES);
}

void JoinSceneShadows(t_scene* scene, t_object* object)
{
    AssignBoxes(scene, object);
    CreateObjectShadowNode(scene, object);
}

static void BuildShadowNodes(t_scene* scene)
{
    MakeBoxNodes(scene);
    // Assigning looks the boxes up in the static list, so their nodes must exist by now. The
    // scene's map comes before the loop because objects without a map of their own take it from
    // the root.
    AssignBoxes(scene, &scene->root);
    scene->root.shadowNode = MakeSceneShadowMap(scene);
    for (t_object* object : ChildrenOf(&scene->root))
        CreateObjectShadowNode(scene, object);
}

void AttachShadowNode(t_object* object, T_RENDER_NODE* node)
{
    ApplyFuncToObjectTree(object, [node](t_object* part)
    {
        part->shadowNode = node;
        // No picture is offered here, so a null node leaves the ground without a second texture.
        SetGroundShadow(part, node, false);
    });
}

void DetachShadowNodes(t_List* nodes)
{
    for (const T_RENDER_NODE* node : NodesOf<T_RENDER_NODE>(*nodes))
        if (node->object)
            AttachShadowNode(node->object, nullptr);
}

void SetShadowMode(t_scene* scene, int32_t mode, uint32_t size)
{
    // Noted even without a scene. An existing scene rebuilds its nodes only if mode or size really
    // changes.
    _VisionBase.shadowMode = mode;
    _VisionBase.shadowSize = size;
    if (!scene || (scene->shadowMode == mode && scene->shadowSize == size))
        return;
    scene->shadowMode = mode;
    scene->shadowSize = size;
    RenewShadowNodes(scene);
}

void RenewShadowNodes(t_scene* scene)
{
    AddUserTimeObject(&ShadowMapTime.elapsed, "Shadow Map Render Time");
    for (t_List* nodes : {&scene->staticShadows, &scene->dynamicShadows})
    {
        // Objects must let go of the maps before the list is emptied. Their box pointers are not
        // cleared here; AssignBoxes overwrites them for the whole tree during the rebuild.
        DetachShadowNodes(nodes);
        EmptyList(nodes, 0);
    }
    BuildShadowNodes(scene);
    _VisionBase.shadowFrame = 0;
}

void SetShadowRefreshPeriod(t_scene* scene, int32_t period)
{
    scene->shadowPeriod = period;
}
