// The property text that the modelling exporter gave to an object, camera or light, and what its lines mean.
#pragma once

#include <cstdint>

#include "vision/scene/object.h"

// Replaces the item's text and applies its sections DISPLAY, COLLISION and MATERIAL.
void SetObjectUserProperties(t_scene* scene, T_SCENE_ITEM* item, const char* text, uint32_t length);
void ReadOcclusionSection(t_scene* scene, t_object* object);
void RemoveFlaggedObjects(t_List* objects);         // those marked OBJ_KILL; not what is below them

// --- Events: objects name them, the game answers them with its own functions
void BindEventHandler(t_scene* scene, const char* name, uint16_t id, t_HandlerCommand function);
void BindEventHandlerToObject(t_object* object, t_HandlerCommand function);
