// The materials of a track: one table for the scene, the textures and what wheels feel.
#pragma once

#include <filesystem>

#include "painting.h"
#include "scene_writer.h"
#include "track_plan.h"
#include "vision/collision/collision_surface.h"

struct T_TRACK_MATERIAL
{
    const char*    name;                    // behind the track's name
    cPainting    (*paint)(const T_TRACK_PLAN& track) = nullptr;      // null: a plain colour
    T_SURFACE_TYPE surface = SURFACE_UNDEFINED;
    bool           isCutOut = false;        // with holes, and seen from both sides
    uint32_t       ambient = 0x1C1C1E;      // 0xRRGGBB: shines without any light
    uint32_t       diffuse = 0xFFFFFF;      // in the light of sky and sun
    bool           isCrossed = false;       // two pictures for one tree: it would be bright on one and dark on the other
    float          mirror = 0;              // how much of the sky it shows
    bool           isSoft = false;          // what lies below shows through where the picture is translucent
};

std::vector<T_TRACK_MATERIAL> MaterialsOf(const T_TRACK_PLAN& track);

void AddTrackMaterials(T_MODEL_SCENE* scene, const T_TRACK_PLAN& track);

// Below the game's resources folder. Throws std::runtime_error when one can't be written.
void WriteTrackTextures(const std::filesystem::path& resources, const T_TRACK_PLAN& track, const cPainting& lightMap);
