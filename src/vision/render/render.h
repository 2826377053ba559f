// Drawing a scene through a 3D context.
//
// A frame: the context becomes active, ProjectScene refreshes animations and maps, RenderSceneObjects walks the objects
// and queues what is visible, RefreshVertexHandlers draws it. RenderScene does all of that with effects, particles and
// the sun's flare.
#pragma once

#include <cstdint>

struct t_object;
struct t_scene;
struct t_vt;
struct T_3D_CONTEXT;
struct T_TEXTURE;

// Effects are T_EFFECTS. Into the target texture, or the back buffer when it is null.
void RenderScene(t_scene* scene, T_3D_CONTEXT* context, uint32_t effects, T_TEXTURE* target);

void ProjectScene(t_scene* scene);
void RenderDynamicShadows(t_scene* scene);
void RenderSceneObjects(t_scene* scene);
void RenderSceneCasters(t_scene* scene);                    // those that cast shadows alone, without background
void RefreshVertexHandlers(t_scene* scene, bool flush3D);   // true: buffered 3D lines and triangles too
void RefreshVertexHandlersPlain(t_scene* scene);            // all tables with the overriding programs, without textures

// --- Objects
bool     RenderObject(t_object* object);            // with its children; whether the object itself was drawn
void     RenderObjectDefault(t_object* object);     // the render function of every new object
void     RenderObjectTables(t_object* object);      // queues the tables of the current level
bool     IsObjectDrawn(const t_scene* scene, const t_object* object);      // in the frame of the scene that was drawn last
bool     IsObjectVisible(t_object* object);         // through the active context, by its box
uint32_t TestObjectInView(t_object* object);        // the same by its own test, a T_VISIBILITY; chooses its level of detail, too
uint32_t SelectObjectLOD(t_object* object);
void     DetachObjectFromScene(t_object* object);   // neither drawn nor in the tree any more
void     ProjectObjectCentre(t_object* object);     // with total_mat

// --- Binding to a scene's vertex handlers
void PrepareObjectRender(t_scene* scene, t_object* object);
void SelectVertexTableRoutines(t_scene* scene, t_vt* table);       // null scene: the table is not drawn by one

// --- Wire frame
void ForceSceneInWireFrame(t_scene* scene);
void RestoreSceneTriangleModes(t_scene* scene);
void ForceObjectInWireFrame(t_object* object);
void RestoreObjectTriangleModes(t_object* object);
