// Artists describe sky, sun, fog and clear colour by objects with agreed names: their materials carry the settings. The
// markers are gone afterwards.
#include <cstring>

#include "picasso/texture/texture.h"
#include "vision/file/scene_loader.h"
#include "vision/mesh/generated_mesh.h"
#include "vision/render/background.h"
#include "vision/render/render.h"
#include "vision/scene/fog.h"
#include "vision/scene/material.h"
#include "vision/vision_base.h"

namespace
{
// Reads one kind of marker after the other into the scene's background, which GetBackground makes
// when the first of them needs it. The lights are looked up beforehand because the making takes
// them. m_hasSettings remembers whether a colour was taken, and Finish applies the lights only
// then.
class cMarkerReader
{
public:
    explicit cMarkerReader(T_SCENE_LOADER& loader) : m_loader(loader), m_scene(loader.scene)
    {
        m_lights.skyLight = FindLight("SkyLight");
        m_lights.sunLight = FindLight("SunLight");
        // Without a light called SunLight the first of the list takes its part; SkyLight has no
        // such substitute.
        if (!m_lights.sunLight)
            m_lights.sunLight = FirstOf(m_scene->lights);
    }

    void ReadSky();
    void ReadSun();
    void ReadLevel();
    void ReadFog();
    void Finish();

private:
    T_LIGHT* FindLight(const char* name) { return static_cast<T_LIGHT*>(FindNode(m_scene->lights.head, name)); }

    t_object* FindObject(const char* name) { return static_cast<t_object*>(FindResourceInTree(m_scene->root.subResources.head, name)); }

    t_backgnd* GetBackground() { return m_scene->background ? m_scene->background : CreateBackGnd(m_scene, &m_lights); }

    // Null for an object without geometry: it says nothing.
    static T_MATERIAL* MaterialOf(const t_object* object)
    {
        // Only the first vertex table counts; further materials of the marker are passed over.
        const t_vt* table = FirstOf(*object->vertexTables);
        return table ? table->material : nullptr;
    }

    void TakeColour(uint32_t entry, const T_FCOLOUR& colour)
    {
        FColourToRGBA(&colour, &GetBackground()->colours[entry]);
        m_hasSettings = true;
    }

    uint32_t  ReadSkyMaterial(T_MATERIAL* material);
    t_object* ChooseSkyObject(t_object* marker, T_MATERIAL* material);

    T_SCENE_LOADER& m_loader;
    t_scene*        m_scene;
    T_BACKGND_INIT  m_lights = {};
    bool            m_hasSettings = false;
};

// The mode that the sky is drawn in.
uint32_t cMarkerReader::ReadSkyMaterial(T_MATERIAL* material)
{
    // The colours go to the background first, since a picture turns ambient and diffuse white
    // below.
    TakeColour(BACKGND_SKY_AMBIENT, material->ambient);
    TakeColour(BACKGND_SKY_DIFFUSE, material->diffuse);
    TakeColour(BACKGND_SKY_SPECULAR, material->specular);
    const bool     hasPicture = material->slots[SLOT_DIFFUSE] && material->slots[SLOT_DIFFUSE] != _VisionBase.whiteTexture;
    // The shared white texture doesn't count as a picture. Without one VT_CULLED has no say and
    // the mode is BACKGND_GOURAUD; with one, a culled material gives BACKGND_SPHERICAL, another
    // BACKGND_LAMBERT. The flag has to be read here, as it is cleared before the return.
    const uint32_t mode = !hasPicture ? BACKGND_GOURAUD : material->mode & VT_CULLED ? BACKGND_SPHERICAL : BACKGND_LAMBERT;
    if (hasPicture)
    {
        IntToFColour(COLOUR_WHITE, &material->ambient);
        IntToFColour(COLOUR_WHITE, &material->diffuse);
        CalcMaterialColours(material);
    }
    material->mode = (material->mode & ~uint32_t{VT_CULLED}) | VT_WRAP_S | VT_WRAP_T;
    return mode;
}

// A marker that is not called exactly so only has the material: a dome takes its place.
t_object* cMarkerReader::ChooseSkyObject(t_object* marker, T_MATERIAL* material)
{
    // The longitudes span 7.853982 - 1.5707964, a full turn in radians; the latitudes run from
    // just below the horizon to the zenith.
    constexpr T_DOME_PARAMS dome = {.slices = 8, .rings = 5, .width = 2000.0f, .height = 2000.0f, .fromLongitude = 1.5707964f,
                                    .toLongitude = 7.853982f, .fromLatitude = -0.04f, .toLatitude = 1.5707964f};
    if (strcmp(marker->name, "SkyBox") == 0)
    {
        UpdateMaterialInObject(marker, material, UPDATE_PARAMETERS);
        return marker;
    }
    // The dome uses the material after the marker is removed, so the removal must leave the
    // material alive.
    RemoveLoadedObject(m_loader, marker);
    return CreateDomeObject(m_scene, material, "Sky", &dome);
}

void cMarkerReader::ReadSky()
{
    // An old Sky goes even when there is no SkyBox to take its place.
    if (t_object* old = FindObject("Sky"))
        RemoveLoadedObject(m_loader, old);
    t_object* marker = FindObject("SkyBox");
    if (!marker)
        return;
    SetObjectShadowFlags(marker, OBJ_DONT_CAST_SHADOW | OBJ_DONT_RCV_SHADOW);
    t_backgnd*  background = GetBackground();
    T_MATERIAL* material = MaterialOf(marker);
    if (!material)
    {
        RemoveLoadedObject(m_loader, marker);
        return;
    }
    background->mode = ReadSkyMaterial(material);
    t_object* sky = ChooseSkyObject(marker, material);
    UnfreezeObject(sky);
    sky->objectFlags = (sky->objectFlags & ~uint32_t{OBJ_VISIBILITY_MASK}) | OBJ_ALWAYS_CLIPPED;
    PrepareObjectRender(m_scene, sky);
    DetachObject(sky);
    background->sky = sky;
}

void cMarkerReader::ReadSun()
{
    t_object* marker = FindObject("Sun");
    if (!marker)
        return;
    t_backgnd* background = GetBackground();
    if (const T_MATERIAL* material = MaterialOf(marker))
    {
        T_TEXTURE* picture = material->slots[SLOT_DIFFUSE];
        if (picture && picture != _VisionBase.whiteTexture)
        {
            // Counts the background as a user of the texture, so its hold doesn't depend on the
            // marker, which is removed below.
            ++picture->useCount;
            background->sunTexture = picture;
        }
        TakeColour(BACKGND_SUN, material->diffuse);
        TakeColour(BACKGND_SUN_SECOND, material->specular);
    }
    RemoveLoadedObject(m_loader, marker);
}

void cMarkerReader::ReadLevel()
{
    t_object* marker = FindObject("Level");
    if (!marker)
        return;
    t_backgnd* background = GetBackground();
    if (const T_MATERIAL* material = MaterialOf(marker))
    {
        TakeColour(BACKGND_LEVEL, material->ambient);
        // If there was a sky, ReadSky has set another mode by now. Where it is still
        // BACKGND_CLEAR, the level's colour serves as the sky's diffuse colour too.
        if (background->mode == BACKGND_CLEAR)
            TakeColour(BACKGND_SKY_DIFFUSE, material->ambient);
    }
    RemoveLoadedObject(m_loader, marker);
}

void cMarkerReader::ReadFog()
{
    // Made even without a marker, since Finish copies the scene's fog without asking whether there
    // is one.
    if (!m_scene->fog)
        m_scene->fog = NewFog();
    t_object* marker = FindObject("Fog");
    if (!marker)
        return;
    GetBackground();
    float    value = 64.0f;
    uint32_t colour = 0x808080;
    if (const T_MATERIAL* material = MaterialOf(marker))
    {
        value = material->diffuse.r;
        colour = FColourToInt(&material->specular);
        TakeColour(BACKGND_FOG, material->specular);
    }
    // The red of the diffuse colour sets the density: 0.5 gives 1.5 for FOG_KIND_RANGE, and 0.5 to
    // the fourth power, 0.0625, for other kinds.
    const float density = m_scene->fog->kind == FOG_KIND_RANGE ? value + 1.0f : value * value * value * value;
    GenerateFog(m_scene->fog, 255, density);
    m_scene->fog->colour = colour;
    RemoveLoadedObject(m_loader, marker);
    EnableSceneFog(m_scene);
}

void cMarkerReader::Finish()
{
    constexpr float worldDensity = 0.001f;
    t_backgnd*      background = m_scene->background;
    if (!background)
        return;
    // The background starts from a copy of the scene's fog, colour included, which is then
    // generated anew with a fixed density.
    background->worldFog = *m_scene->fog;
    GenerateFog(&background->worldFog, 255, worldDensity);
    if (m_hasSettings)
        ApplyLightToBackGnd(background);
}
}

void ApplySceneEnvironment(T_SCENE_LOADER& loader)
{
    SortListByName(loader.scene->materials.head);
    // The order matters: ReadLevel asks for the mode that ReadSky sets, and Finish needs the fog
    // that ReadFog makes.
    cMarkerReader markers(loader);
    markers.ReadSky();
    markers.ReadSun();
    markers.ReadLevel();
    markers.ReadFog();
    markers.Finish();
}
