// What the 3D layer needs of the physics, which sets them before InitVision and keeps them over it. Each may be null.
#pragma once

struct t_object;
struct t_scene;
struct T_DYNAMICS_SCENE;
struct T_WATER;

struct T_VISION_HOOKS
{
    void (*freeDynamicsScene)(T_DYNAMICS_SCENE* scene);
    bool (*isPhysicsPaused)();
    void (*makeWaterObject)(t_scene* scene, t_object* object, T_WATER* water);
    void (*freeReplay)(void* replay);
};
extern T_VISION_HOOKS VisionHooks;
