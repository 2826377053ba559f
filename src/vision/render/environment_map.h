// Environment maps: what surrounds an object, drawn into a texture that the object mirrors.
#pragma once

#include <cstdint>

#include "vision/render/render_node.h"

enum T_ENVIRONMENT_MODE : int32_t
{
    ENVIRONMENT_OFF          = 0,   // the materials' own reflexions
    ENVIRONMENT_FLAT         = 1,   // drawn once
    ENVIRONMENT_CUBE         = 2,
    ENVIRONMENT_NEAREST_FLAT = 3,   // the nearest dynamic map is drawn in every frame
    ENVIRONMENT_NEAREST_CUBE = 4,
    ENVIRONMENT_ALL          = 5,   // every dynamic map is
};

void SetEnvMapMode(t_scene* scene, int32_t mode, uint32_t size);        // null scene: for those to come
void CompleteEnvMaps(t_scene* scene);                       // for objects that have come since its mode was set
void RenewEnvMaps(t_scene* scene);                          // after a loss of the device or a change of the program level
void RenderEnvMaps(t_scene* scene);                         // every map once
void UpdateDynamicEnvMaps(t_scene* scene);                  // once a frame
void BuildObjectEnvMap(t_scene* scene, t_object* object);
void AttachEnvNode(t_object* object, T_RENDER_NODE* node, bool withChildren);      // null: the materials' own reflexions
void RenderEnvNode(T_RENDER_NODE* node);
