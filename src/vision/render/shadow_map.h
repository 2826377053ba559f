// Shadows: pictures of shadow boxes that lie over the scene and never change, and shadow maps drawn from the sun light.
#pragma once

#include <cstdint>

#include "exec/Platform/time.h"
#include "vision/render/render_node.h"

struct T_LIGHT;

enum T_SHADOW_MODE : int32_t
{
    SHADOWS_OFF            = 0,
    SHADOWS_BOXES          = 1,
    SHADOWS_OBJECTS        = 2,     // and a map for each object that asks for one
    SHADOWS_OBJECTS_SMALL  = 3,     // ... with few mip levels
    SHADOWS_SCENE          = 4,     // and one map for all
};

void SetShadowMode(t_scene* scene, int32_t mode, uint32_t size);        // null scene: for those to come
extern T_TIMEUNIT ShadowMapTime;        // of drawing the maps for a view

void SetShadowRefreshPeriod(t_scene* scene, int32_t period);

void RenewShadowNodes(t_scene* scene);                                  // after a change of the program level
void CreateObjectShadowNode(t_scene* scene, t_object* object);
void JoinSceneShadows(t_scene* scene, t_object* object);                // one that came into the scene after its mode was set
void AttachShadowNode(t_object* object, T_RENDER_NODE* node);           // null: none
void DetachShadowNodes(t_List* nodes);

constexpr float GRAZING_LIGHT = 0.1f;       // sine of the angle between light and ground from which a shadow shows

// A sphere round the shadow that an object throws on the ground: the lower the light, the farther it reaches.
struct T_SHADOW_REACH
{
    fvector middle;
    float   radius;
};
T_SHADOW_REACH FindShadowReach(const t_object* object, const fvector& light);

void RenderShadowNode(T_RENDER_NODE* node, t_scene* scene, const T_LIGHT* light);
void SetShadowCamera(T_3D_CONTEXT* context, const t_object* object, const T_LIGHT* light);
