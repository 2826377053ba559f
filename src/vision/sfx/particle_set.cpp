// A scene's own particle systems, those of the surfaces. They run with the scene's animations.
#include <algorithm>

#include "exec/exec_base.h"
#include "exec/memory/memory.h"
#include "vision/collision/collision_surface_pairs.h"
#include "vision/scene/animation.h"
#include "vision/scene/scene.h"
#include "vision/sfx/particle.h"

namespace
{
// Gives a scene its own list of particle systems and moves them from an animation on the scene's
// root. GetSceneParticleSet builds the set on its first call, loads the surface script into it and
// indexes the systems by position; later calls return the same list. At each animation update
// CountPeriods turns the time passed into whole control periods, and the systems are stepped once
// for each.
struct T_PARTICULE_SET
{
    T_LIST_OF<t_Particule_base> systems;
    uint32_t                    updated;        // microseconds; of the last period that ran
};

// Views come at any rate, particles move once a control period. After a long break they don't catch up.
uint32_t CountPeriods(T_PARTICULE_SET* set)
{
    constexpr uint32_t most = 6;
    if (_ExecBase.capture)
        return 1;
    const uint32_t period = std::max<uint32_t>(_ExecBase.controlTaskPeriod, 1) * 1000;
    const uint32_t now = GetTimeMicro(), passed = (now - set->updated) / period;
    // The rest of a period is kept for the next view. With a period of 10000, 25000 passed gives 2
    // steps and leaves 5000; 70000 would be 7, so 6 run and the rest is dropped.
    set->updated = passed > most ? now : set->updated + passed * period;
    return std::min(passed, most);
}

T_PARTICULE_SET* SetOf(const T_ANIM_KIND* kind)
{
    return static_cast<T_PARTICULE_SET*>(kind->data);
}

void UpdateParticuleSet(T_SCENE_ITEM* root, float)
{
    T_PARTICULE_SET* set = SetOf(root->animation->kind);
    for (uint32_t periods = CountPeriods(set); periods > 0; --periods)
        ControlParticuleSystem(&set->systems);
}

void DestroyParticuleSet(T_ANIM_KIND* kind)
{
    EmptyList(&SetOf(kind)->systems, 0);
}
}

t_List* GetSceneParticleSet(t_scene* scene, void* application)
{
    if (scene->particles)
        return scene->particles;
    T_ANIM_KIND* kind = NewAnimKind(ANIM_PARTICLES, sizeof(T_PARTICULE_SET));
    kind->update = UpdateParticuleSet;
    kind->destroy = DestroyParticuleSet;
    T_PARTICULE_SET* set = SetOf(kind);
    set->updated = GetTimeMicro();
    InitList(&set->systems, "", DestroyParticuleBase, 0);
    NewAnim(scene, "Particules", &scene->root, kind);
    scene->particles = &set->systems;

    if (SurfaceParticleScript.text)
        LoadParticules(application, SurfaceParticleScript.text, scene->particles);
    scene->particleCount = CountListEntries(scene->particles);
    // The extra entry keeps the size above zero for an empty list. Systems added to the list later
    // are not in this index.
    scene->particleIndex = static_cast<t_Particule_base**>(AllocMemC((scene->particleCount + 1) * sizeof(t_Particule_base*)));
    t_Particule_base** next = scene->particleIndex;
    for (t_Particule_base* system : *scene->particles)
        *next++ = system;
    return scene->particles;
}
