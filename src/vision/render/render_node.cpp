// Render nodes: their life, their textures, and which of them are in view.
#include "vision/render/render_node.h"

#include <algorithm>

#include "exec/memory/memory.h"
#include "picasso/card_options.h"
#include "picasso/picasso_base.h"
#include "picasso/texture/texture.h"
#include "vision/render/environment_map.h"
#include "vision/render/render.h"
#include "vision/scene/scene.h"
#include "vision/scene/vertex_table.h"
#include "vision/vision_base.h"
#include "vuzivov/matrix.h"

// Keeps the nodes that tie objects to textures drawn apart from the main view. A node is created
// at the tail of a list and may then get a render target of its own. When its object goes,
// ForgetRenderNodeObject only clears the pointer; the node stays in its list, skipped by the
// walks, until RemoveLostRenderNodes clears the references to it and frees it with its texture.
// PrepareRenderNodes settles each object's visibility before the maps are drawn, and
// ForEachVisibleRenderNode relies on that result.
static void FreeRenderNode(t_Node* node)
{
    if (T_TEXTURE* texture = static_cast<T_RENDER_NODE*>(node)->texture)
        RemoveResource(texture);
    DelNameNode(node);
}

void InitRenderNodeList(t_List* list, const char* name)
{
    InitList(list, name, FreeRenderNode, 0);
}

T_RENDER_NODE* CreateRenderNode(t_List* list, t_object* object, const char* name)
{
    char*    copy;
    uint32_t size;
    allocString(name ? name : object->name, &copy, &size);
    auto* node = NewTailOf<T_RENDER_NODE>(list, copy);
    if (!node)
        return nullptr;
    node->object = object;
    SetDefaultCamera(&node->camera);
    // The identity stands in until the owner of the node computes a real projection.
    node->projection = *GetIdentityMatrix();
    return node;
}

void ForgetRenderNodeObject(const t_object* object)
{
    // An object can have nodes in several lists, so all four lists of every scene are searched.
    for (t_scene* scene : _VisionBase.scenes)
        for (t_List* list : {&scene->staticEnvironment, &scene->dynamicEnvironment, &scene->staticShadows, &scene->dynamicShadows})
            for (T_RENDER_NODE* node : NodesOf<T_RENDER_NODE>(*list))
                if (node->object == object)
                    node->object = nullptr;
}

// Others may show the map of an object that is gone.
static void ForgetRenderNode(t_scene* scene, const T_RENDER_NODE* node)
{
    ApplyFuncToObjectTree(&scene->root, [node](t_object* object)
    {
        for (T_RENDER_NODE** reference : {&object->environmentNode, &object->shadowNode, &object->shadowBoxNode})
            if (*reference == node)
                *reference = nullptr;
        ApplyFuncToObjectAllLODVTList(object, [node](t_vt* table)
        {
            // The table holds the bare texture, not the node, so it has to be found by comparing
            // textures.
            if (table->secondTexture == node->texture)
                table->secondTexture = nullptr;
        });
    });
}

void RemoveLostRenderNodes(t_scene* scene, t_List* list)
{
    for (T_RENDER_NODE* node : NodesOf<T_RENDER_NODE>(*list))
    {
        if (node->object)
            continue;
        // References go first: the search compares the node's address and its texture, and both
        // are given up by the next call.
        ForgetRenderNode(scene, node);
        FreeRenderNode(node);
    }
}

T_TEXTURE* CreateRenderNodeTexture(T_RENDER_NODE* node, const char* name, uint32_t textureFlags, uint32_t mode, uint32_t size,
                                   uint32_t dropLevels)
{
    const uint32_t screenHeight = _PicassoBase->y1 - _PicassoBase->y0;
    // Halving keeps a power of two: 2048 on a screen 1080 high becomes 1024.
    while (size > screenHeight)
        size /= 2;
    const uint32_t exponent = GetPowerOfTwoExponent(size);
    // A size of 1024 has exponent 10 and a full chain of 11 levels. With dropLevels 1 it keeps 10,
    // from firstLevel 1 to lastLevel 10. A dropLevels beyond the chain leaves one level; the
    // comparison comes first because the unsigned difference would wrap.
    const uint32_t levels = exponent + 1 > dropLevels ? exponent + 1 - dropLevels : 1;
    const T_TEXTURE_INIT init = {.flags = textureFlags | TEXTURE_RENDER_TARGET, .addressU = ADDRESS_CLAMP, .addressV = ADDRESS_CLAMP,
                                 .firstLevel = exponent + 1 - std::min(levels, exponent + 1), .lastLevel = exponent,
                                 .mode = mode, .levelCount = levels};
    auto* texture = static_cast<T_TEXTURE*>(CreateResource(&_PicassoBase->textures, name, &init,
                                                           RES_OWN_NAME | RES_ON_CARD | RES_CARD_ONLY));
    // A texture that can't be activated is given back at once. The node then has a null texture
    // and an empty area, and the caller gets null.
    if (texture && !ActivateResource(texture))
    {
        RemoveResource(texture);
        texture = nullptr;
    }
    node->texture = texture;
    node->area = texture ? T_RPOS{0, 0, static_cast<int16_t>(texture->width), static_cast<int16_t>(texture->height)} : T_RPOS{};
    return texture;
}

// --- Walks

void ForEachRenderNode(t_scene* scene, t_List* list, T_RENDER_NODE_FUNCTION function)
{
    _VisionBase.scene = scene;
    for (T_RENDER_NODE* node : NodesOf<T_RENDER_NODE>(*list))
        if (node->object)
            function(node);
}

void ForEachVisibleRenderNode(t_scene* scene, t_List* list, T_RENDER_NODE_FUNCTION function)
{
    _VisionBase.scene = scene;
    for (T_RENDER_NODE* node : NodesOf<T_RENDER_NODE>(*list))
        if (node->object && node->object->visibility != VISIBILITY_INVISIBLE)
            function(node);
}

// The walk over the objects then needs no other test.
static void KeepVisibility(t_object* object, uint32_t code)
{
    object->visibility = code;
    // TestVisibility takes the stored code once and clears this flag, so the result holds for one
    // test only.
    object->objectFlags |= OBJ_KEEP_VISIBILITY;
}

void PrepareRenderNodes(t_scene* scene, t_List* list, uint32_t clearFlag)
{
    _VisionBase.scene = scene;
    // Without a context there is no camera to test against, so every object counts as inside.
    const bool drawsAll = !_VisionBase.context || scene->environmentMode >= ENVIRONMENT_NEAREST_FLAT;
    for (T_RENDER_NODE* node : NodesOf<T_RENDER_NODE>(*list))
    {
        t_object* object = node->object;
        if (!object)
            continue;
        // The flag is cleared for objects out of view as well, before the visibility is known.
        object->objectFlags &= ~clearFlag;
        KeepVisibility(object, drawsAll ? VISIBILITY_INSIDE : TestObjectInView(object));
    }
}
