// The lake: a few large cells, in place of which the engine draws its waves. The land hides them beyond the shore.
#include <cmath>

#include "pictures.h"
#include "track_scene.h"

void cTrackScene::AddLake()
{
    constexpr float cell = 128, shore = 1.2f;       // metres; and how far the bays reach beyond the ellipse
    if (!track.lake)
        return;
    const T_LAKE& lake = *track.lake;
    const float   halfX = std::ceil(2 * shore * lake.halfX / cell) * cell / 2, halfY = std::ceil(2 * shore * lake.halfY / cell) * cell / 2;

    T_MODEL_OBJECT& water = scene.AddObject("Lake");
    water.placement = At({lake.x, lake.y, lake.level});
    water.castsShadow = water.receivesShadow = false;
    if (track.look.isWinter)
        return water.mesh.Add(MakeGround({-halfX, -halfY, halfX, halfY, cell, FROZEN_LAKE_PICTURE}), Material("FrozenLake"));
    water.properties = "[DISPLAY]\nMESH_ANIM=WATER\n";
    const std::string pictures = track.name + "\\" + track.name;
    const T_MODEL_MAP depth = {SLOT_DIFFUSE, pictures + "Depth", 0.15f}, ripples = {SLOT_BUMP, pictures + "Ripples"};
    const uint16_t    material =
        scene.AddMaterial({.name = track.name + "Water", .maps = {depth, ripples, {SLOT_REFLEXION, pictures + "Mirrored"}}});
    water.mesh.Add(MakeGround({-halfX, -halfY, halfX, halfY, cell, 4}), material);
}
