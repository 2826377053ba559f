/*
 * Lists the materials a track needs and uses the list twice: AddTrackMaterials puts them into the
 * scene, and WriteTrackTextures paints their pictures into files. Both go through MaterialsOf,
 * which starts from fixed tables and fits them to winter, covers, lake, lane and tunnel. Both also
 * name pictures with PictureOf, so that a material finds the file written for it.
 */
#include "materials.h"

#include <algorithm>
#include <string_view>

#include "picasso/texture/texture.h"
#include "pictures.h"
#include "texture_writer.h"

// Standing pictures have no shape of their own: most of their light comes from no direction.
constexpr uint32_t PLANT_AMBIENT = 0x686868, PLANT_DIFFUSE = 0x808080;

// The bright ground lights walls from below, also those in the shade.
constexpr uint32_t WALL_AMBIENT = 0x38362E;

// Signs can be read from their shaded side, too.
constexpr uint32_t SIGN_AMBIENT = 0x585858, SIGN_DIFFUSE = 0xB8B8B8;

// Out has no painting, so it gets no maps and no texture. Whatever is cut out must have one, since
// the light map calls it untested.
constexpr T_TRACK_MATERIAL OF_EVERY_TRACK[] = {
    {"Road", PaintRoad, SURFACE_ASPHALT},
    {"Kerb", PaintKerb, SURFACE_BUMPER},
    {"Apron", PaintApron, SURFACE_ASPHALT},
    {"Grass", PaintGrass, SURFACE_GRASS},
    {"Gravel", PaintGravel, SURFACE_GRAVEL},
    {"Wall", PaintWall, SURFACE_BARRIER, false, WALL_AMBIENT},
    {"Tyres", PaintTyres, SURFACE_WALL_RUBBER},
    {.name = "Fence", .paint = PaintFence, .isCutOut = true, .ambient = PLANT_AMBIENT, .diffuse = PLANT_DIFFUSE},
    {"Hill", PaintHill},
    {"Woods", PaintWoods},
    {"Rocks", PaintRocks},
    {"Out", nullptr, SURFACE_GAME_OVER},
    {.name = "Tree", .paint = PaintTree, .isCutOut = true, .isCrossed = true},
    {.name = "Pine", .paint = PaintPine, .isCutOut = true, .isCrossed = true},
    {.name = "Forest", .paint = PaintForest, .isCutOut = true, .ambient = PLANT_AMBIENT, .diffuse = PLANT_DIFFUSE},
    {"Crowd", PaintCrowd},
    {"Pits", PaintPits},
    {.name = "Panel", .paint = PaintPanel, .ambient = WALL_AMBIENT},
    {.name = "Boards", .paint = PaintBoards, .ambient = SIGN_AMBIENT, .diffuse = SIGN_DIFFUSE},
    {.name = "Signs", .paint = PaintSigns, .ambient = SIGN_AMBIENT, .diffuse = SIGN_DIFFUSE},
    {.name = "Marks", .paint = PaintMarks, .isCutOut = true},
    {"Sky", PaintSky},
    {"Sun", PaintSun},
};

// In place of those with the same names.
constexpr T_TRACK_MATERIAL IN_WINTER[] = {
    {"Road", PaintClearedRoad, SURFACE_ASPHALT},
    {"Apron", PaintSnowyApron, SURFACE_SNOW},
    {"Grass", PaintSnow, SURFACE_SNOW},
    {"Gravel", PaintDeepSnow, SURFACE_SNOW},
};

constexpr T_TRACK_MATERIAL COVERS[] = {
    {"Packed", PaintPackedSnow, SURFACE_SNOW},
    {.name = "Ice", .paint = PaintIce, .surface = SURFACE_ICE, .mirror = 0.3f},
    {.name = "PackedFringe", .paint = PaintSnowFringe, .isSoft = true},
    {.name = "IceFringe", .paint = PaintIceFringe, .isSoft = true},
};

static bool IsSnowy(const T_TRACK_PLAN& track) { return track.look.isWinter || !track.covers.empty(); }

std::vector<T_TRACK_MATERIAL> MaterialsOf(const T_TRACK_PLAN& track)
{
    std::vector materials(std::begin(OF_EVERY_TRACK), std::end(OF_EVERY_TRACK));
    // A winter material takes the place of its namesake, so the order of the list stays. Its name
    // must be in the first table, as the result of the search is used untested; the string_view
    // makes the search compare text instead of pointers.
    for (const T_TRACK_MATERIAL& snowy : IN_WINTER)
        if (track.look.isWinter)
            *std::ranges::find(materials, std::string_view(snowy.name), &T_TRACK_MATERIAL::name) = snowy;
    if (IsSnowy(track))
        materials.insert(materials.end(), std::begin(COVERS), std::end(COVERS));
    if (track.lake && track.look.isWinter)
        materials.push_back({.name = "FrozenLake", .paint = PaintFrozenLake, .mirror = 0.25f});
    // In winter the list has no Lane, even if the track has one.
    if (track.lane && !track.look.isWinter)
        materials.push_back({"Lane", PaintLane, SURFACE_ASPHALT});
    if (track.tunnel)
        materials.push_back({.name = "Lining", .paint = PaintLining, .ambient = 0xFFFFFF, .diffuse = 0});      // its light is painted
    return materials;
}

// The engine tells adverts by their folder, and can count how long they are seen.
static std::string PictureOf(const T_TRACK_MATERIAL& material, const T_TRACK_PLAN& track)
{
    // On a track called Ring, Road becomes Ring\RingRoad, and Boards becomes Adverts\RingBoards.
    return (material.paint == PaintBoards ? "Adverts" : track.name) + "\\" + track.name + material.name;
}

// Some of the sun, from no direction. Snow on the ground throws much of it back.
static uint32_t LightOfCrossed(const T_TRACK_LOOK& look)
{
    const T_FCOLOUR light = Mix(Colour(look.isWinter ? 0xA0A8B8 : PLANT_AMBIENT), Colour(look.sunLight), 0.4f);
    // The mask keeps the three colour bytes and drops the one above them.
    return FColourToInt(&light) & 0xFFFFFF;
}

void AddTrackMaterials(T_MODEL_SCENE* scene, const T_TRACK_PLAN& track)
{
    for (const T_TRACK_MATERIAL& source : MaterialsOf(track))
    {
        // Cut-outs are flat pictures and must show from behind as well.
        T_MODEL_MATERIAL material = {.name = track.name + source.name, .ambient = source.ambient, .diffuse = source.diffuse,
                                     .transparency = source.isSoft, .twoSided = source.isCutOut};
        // Crossed pictures face different ways. Diffuse light would make one brighter than the
        // other and give the cross away, so they get ambient light alone.
        if (source.isCrossed)
        {
            material.ambient = LightOfCrossed(track.look);
            material.diffuse = 0;
        }
        const std::string picture = PictureOf(source, track);
        if (source.paint)
            material.maps.push_back({.slot = SLOT_DIFFUSE, .picture = picture, .tiling = source.isSoft ? uint16_t{1} : uint16_t{3}});
        // Opacity comes from the same picture as the colours, so one file serves both.
        if (source.isCutOut)
            material.maps.push_back({SLOT_OPACITY, picture});
        // All mirrors of a track share this picture, which doesn't come from the list:
        // WriteTrackTextures adds it.
        if (source.mirror > 0)
            material.maps.push_back({SLOT_REFLEXION, track.name + "\\" + track.name + "Mirrored", source.mirror});
        scene->AddMaterial(material);
    }
}

void WriteTrackTextures(const std::filesystem::path& resources, const T_TRACK_PLAN& track, const cPainting& lightMap)
{
    const std::filesystem::path folder = resources / "Textures";
    // The folders come before any picture is written; those that exist already are left alone.
    for (const std::string& name : {track.name, std::string("Adverts")})
        std::filesystem::create_directories(folder / name);
    const cTextureWriter textures(folder);
    for (const T_TRACK_MATERIAL& material : MaterialsOf(track))
        if (material.paint)
            textures.Write(PictureOf(material, track), material.paint(track));
    const std::string own = track.name + "\\" + track.name;
    // The name must match the picture that AddBox gives its material.
    textures.Write(own + "Light", lightMap);
    // Ice comes with a snowy track and FrozenLake with a lake, so under this condition each mirror
    // in the list has its picture. Open water uses it, too.
    if (track.lake || IsSnowy(track))
        textures.Write(own + "Mirrored", PaintMirroredSky(track), TEXTURE_WORLD_ALIGNED);
    // Only open water needs the next two pictures; a frozen lake has its own from the list.
    if (!track.lake || track.look.isWinter)
        return;
    // One colour all over, so a few pixels are enough.
    textures.Write(own + "Depth", cPainting(8, 8, DEEP_WATER));
    textures.Write(own + "Ripples", cPainting(8, 8, 0x8080FF));      // flat: the engine puts its waves in this one's place
}
