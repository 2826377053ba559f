// The physics of a level: its dynamics objects, stepped by the control task and shown by the display task.
//
// Everything here takes the locks that it needs. A caller that deletes objects must hold the "Display" semaphore, since the display task
// may be drawing them.
#pragma once

#include "dynamics/object.h"

struct T_3D_CONTEXT;
struct t_scene;

struct T_DYNAMICS_SCENE
{
    T_LIST_OF<T_OBJECT_NODE> objects;   // owns the objects
    fvector                  gravity;   // m/s^2
    T_SLEEP_SETTINGS         sleep;     // for the bodies that are linked
    t_scene*                 scene;     // the level's; may be null

    // All may be null
    void          (*beforeStep)();
    void          (*afterStep)();
    T_3D_CONTEXT* (*afterDisplay)();            // also after a restart; gives the view that is shown, or null
};

T_DYNAMICS_SCENE* InitDynamicsScene(t_scene* scene);                // the one that the scene has, or a new one
void              KillDynamicsScene(T_DYNAMICS_SCENE* scene);       // with its objects

// --- Objects
T_OBJECT_NODE* LinkObject(T_DYNAMICS_SCENE* scene, cObject* object);            // for the first time
void           RelinkObject(T_DYNAMICS_SCENE* scene, T_OBJECT_NODE* node);      // an object that was unlinked
void           UnlinkObject(T_OBJECT_NODE* node);
uint32_t       CountObjectsOfKind(const t_List* objects, uint16_t kind);        // by the nodes' type
uint32_t       GetSceneStateSize(const T_DYNAMICS_SCENE* scene);                // bytes of one saved state of all objects

// --- Steps of 1/60 s
void StepDynamics(T_DYNAMICS_SCENE* scene);             // while the world runs and isn't paused
void SingleStepDynamics(T_DYNAMICS_SCENE* scene);       // one step of a paused world
void StoreObjectPoses(T_DYNAMICS_SCENE* scene);         // for the display; a step does it itself

// --- Start and restart
void ResetWorldObjects(T_DYNAMICS_SCENE* scene);        // the objects' state becomes the one they start with
void CallWorldObjects(T_DYNAMICS_SCENE* scene);         // and this takes them back to it
void ResetObjects(T_DYNAMICS_SCENE* scene);

// --- Once a drawn frame
void UpdateDynamics(T_DYNAMICS_SCENE* scene);
void FreezeSceneDisplay(T_DYNAMICS_SCENE* scene);       // for a pause: leaves the world paused and nothing blurred
void ApplyDisplayHierarchy(t_object* model, const FMATRIX* parent);     // absolute matrices of the whole subtree
