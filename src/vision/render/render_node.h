// A render node ties an object to a texture that is drawn apart from the main view: an environment map, a shadow map or
// the picture of a shadow box. Nodes live in four lists of the scene.
#pragma once

#include <cstdint>

#include "exec/core/list.h"
#include "exec/core/types.h"
#include "vision/scene/context.h"

struct T_TEXTURE;

struct T_RENDER_NODE : t_Node       // its name is the object's
{
    T_RPOS     area;                // of the texture that is drawn into, pixels
    t_object*  object;              // null once it is gone: passes leave the node out
    T_CAMERA   camera;              // of the last drawing
    FMATRIX    projection;          // world to texture coordinates
    float      texelSize;           // of a shadow map where its object stands, metres
    T_TEXTURE* texture;             // owned, or null
};

void           InitRenderNodeList(t_List* list, const char* name);
T_RENDER_NODE* CreateRenderNode(t_List* list, t_object* object, const char* name);     // null: the object's name
void           ForgetRenderNodeObject(const t_object* object);                         // it is about to be freed
void           RemoveLostRenderNodes(t_scene* scene, t_List* list);                    // those whose object is gone, with their textures

// A square texture, at most as large as the screen is high; dropLevels 1 gives mip levels down to 2 x 2.
T_TEXTURE* CreateRenderNodeTexture(T_RENDER_NODE* node, const char* name, uint32_t textureFlags, uint32_t mode, uint32_t size,
                                   uint32_t dropLevels);

// Once a frame before a list's maps are drawn: clears the objects' flag of the pass and tests which objects are in view.
void PrepareRenderNodes(t_scene* scene, t_List* list, uint32_t clearFlag);

using T_RENDER_NODE_FUNCTION = void (*)(T_RENDER_NODE* node);
void ForEachRenderNode(t_scene* scene, t_List* list, T_RENDER_NODE_FUNCTION function);
void ForEachVisibleRenderNode(t_scene* scene, t_List* list, T_RENDER_NODE_FUNCTION function);
