#include "materials.h"

#include "pictures.h"
#include "texture_writer.h"

const std::vector<T_TRACK_MATERIAL> TrackMaterials = {
    {"Road", PaintRoad, SURFACE_ASPHALT},
    {"Kerb", PaintKerb, SURFACE_BUMPER},
    {"Apron", PaintApron, SURFACE_ASPHALT},
    {"Grass", PaintGrass, SURFACE_GRASS},
    {"Gravel", PaintGravel, SURFACE_GRAVEL},
    {"Wall", PaintWall, SURFACE_BARRIER},
    {"Hill", PaintHill},
    {"Out", nullptr, SURFACE_GAME_OVER},
};

void AddTrackMaterials(T_MODEL_SCENE* scene, const std::string& track)
{
    for (const T_TRACK_MATERIAL& source : TrackMaterials)
    {
        T_MODEL_MATERIAL material = {.name = track + source.name, .twoSided = source.isCutOut};
        const std::string picture = track + "\\" + material.name;
        if (source.paint)
            material.maps.push_back({SLOT_DIFFUSE, picture});
        if (source.isCutOut)
            material.maps.push_back({SLOT_OPACITY, picture});
        scene->AddMaterial(material);
    }
}

void WriteTrackTextures(const std::string& folder, const std::string& track)
{
    const cTextureWriter textures(folder + "/" + track);
    for (const T_TRACK_MATERIAL& material : TrackMaterials)
        if (material.paint)
            textures.Write(track + material.name, material.paint());
}
