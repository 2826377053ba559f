// The materials of a track: one table for the scene, the textures and what wheels feel.
#pragma once

#include "painting.h"
#include "scene_writer.h"
#include "vision/collision_surface.h"

struct T_TRACK_MATERIAL
{
    const char*    name;                    // behind the track's name
    cPainting    (*paint)() = nullptr;      // null: a plain colour that nobody sees
    T_SURFACE_TYPE surface = SURFACE_UNDEFINED;
    bool           isCutOut = false;        // with holes, and seen from both sides
};

extern const std::vector<T_TRACK_MATERIAL> TrackMaterials;

void AddTrackMaterials(T_MODEL_SCENE* scene, const std::string& track);
void WriteTrackTextures(const std::string& folder, const std::string& track);      // throws when one can't be written
