/*
 * Keeps a fog's settings, turns them into one density for the renderer, and marks a scene's
 * geometry and materials as fogged. Fog given by a range is converted to an equivalent density, so
 * drawing needs only one formula. Applying a fog sets the render state; enabling it changes the
 * scene's own tables and materials.
 */
#include "vision/scene/fog.h"

#include <algorithm>

#include "exec/memory/memory.h"
#include "picasso/display/render_state.h"
#include "picasso/raster/colour.h"
#include "vision/render/render.h"
#include "vision/scene/material.h"
#include "vision/scene/scene.h"
#include "vision/vision_base.h"

T_FOG* NewFog()
{
    T_FOG* fog = AllocRecord<T_FOG>();
    fog->kind = FOG_KIND_DENSITY;
    fog->colour = COLOUR_WHITE;
    return fog;
}

void GenerateFog(T_FOG* fog, uint8_t, float density)
{
    fog->density = density;
    // For this kind the argument is a distance: 101 puts the end at 100.
    if (fog->kind == FOG_KIND_RANGE)
        fog->end = density - 1.0f;
}

float GetFogDensity(const T_FOG* fog)
{
    constexpr float denseAtEnd = 2.15f;         // exp(-2.15^2) is 1 %
    if (!fog || fog->kind == FOG_KIND_NONE)
        return 0.0f;
    // An end of 215 gives a density of 0.01. The lower bound of 1 avoids dividing by zero.
    return fog->kind == FOG_KIND_RANGE ? denseAtEnd / std::max(fog->end, 1.0f) : fog->density;
}

void ApplySceneFog(T_FOG* fog)
{
    _VisionBase.fog = fog;
    if (!fog)
        return;
    SetFogColour(fog->colour);
    SetFogVertexMode();
    if (fog->kind != FOG_KIND_NONE)
        SetFogDensity(GetFogDensity(fog));
}

void EnableSceneFog(t_scene* scene)
{
    _VisionBase.scene = scene;
    ApplyFuncToObjectTree(&scene->root, [scene](t_object* object)
    {
        ApplyFuncToObjectAllLODVTList(object, [scene](t_vt* table)
        {
            table->format |= VT_FOGGED;
            // The routines are selected again after the format has changed. Tables added to the
            // scene later are not reached by this pass.
            SelectVertexTableRoutines(scene, table);
        });
    });
    for (T_MATERIAL* material : scene->materials)
        material->mode |= VT_FOGGED;
}
