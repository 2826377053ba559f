/*
 * Takes over a scene, opened from disk or built here as a grid, and supplies the lights,
 * background and fog that it lacks. WorldToolLoadScene and CreateGridScene both end in the
 * constructor of cEditedScene, which owns the scene until its destructor gives it back. While the
 * scene is open, old object places and changed materials gather in the object, and ChangesOfFile
 * weighs them against the present state and the file's content to see whether an update of that
 * file is enough. ApplyEnvironment switches the background between the scene's own sky and a dome
 * that is shaded here.
 */
#include "plugins/dovrik/scene/edited_scene.h"

#include <cstring>
#include <numbers>
#include <numeric>
#include <utility>
#include <vector>

#include "exec/exec.h"
#include "exec/resource/resource_path.h"
#include "intuition/application/application.h"
#include "intuition/dialog/progress_bar.h"
#include "intuition/window/window.h"
#include "picasso/picasso.h"
#include "plugins/dovrik/config.h"
#include "plugins/dovrik/scene/map_textures.h"
#include "tools/controls/resource_folders.h"
#include "tools/frame/paths.h"
#include "vision/vision.h"
#include "vuzivov/matrix.h"

constexpr uint32_t OPEN_SCENE = RES_OWN_NAME | RES_FULL_PATH;

// --- Installing

static std::string Describe(const t_scene* scene, const std::string& file)
{
    T_SCENE_INFO info = {.skip = {"Axis", "Normals"}};
    GetSceneInfo(scene, &info);
    return FormatText("%s (%u Vertices,%u Vertex, %u Faces)", BareNameOf(file).c_str(), info.objectVertices, info.tableVertices,
                      info.faces);
}

cEditedScene::cEditedScene(t_scene* loaded, const std::string& path, const WorldToolConfig& config)
    : scene(loaded), file(path), description(Describe(loaded, path))
{
    ReadFile();
    // Lights come before the background, because a new background takes the first light of the
    // list as its sky light.
    AddMissingLights();
    AddMissingBackground(config.backgroundColour);
    // Kept before ApplyEnvironment can put the dome in its place. The background exists by now in
    // every case.
    m_ownSky = scene->background->sky;
    if (!scene->fog)
        scene->fog = NewFog();
    if (!(config.loadOptions & LOAD_NO_LIGHTING))
        ShowStoredShadows();

    SetSceneAnimSpeed(scene, config.animationSpeed);
    ApplyFuncToObjectTree(&scene->root, StartObjectAnimation);
}

cEditedScene::~cEditedScene()
{
    // A map that is switched off lies in no slot of its material, so its use has to be given back
    // here.
    for (const auto& [map, texture] : unusedMaps)
        RemoveResource(texture);
    // The background must not point at the dome when that goes, and the scene gets its own sky
    // back before it is released.
    scene->background->sky = m_ownSky;
    if (m_dome)
        RemoveResource(m_dome);
    RemoveResource(scene);
}

// --- Its file, and what has changed since

void cEditedScene::ReadFile()
{
    // An empty result leaves the older content as it is, so a file that has vanished can still be
    // compared with what was last read.
    if (std::vector<uint8_t> now = SceneFileContent(ScenePathOf(file).c_str()); !now.empty())
        fileContent = std::move(now);
}

void cEditedScene::TakeFile(const std::string& path)
{
    // The saved state is the new starting point: with the notes emptied, the next move of an
    // object records its place as it is in this file.
    file = path;
    description = Describe(scene, path);
    changedMaterials.clear();
    movedObjects.clear();
    hasNewObjects = hasNewWaves = isModified = false;
    ReadFile();
}

void cEditedScene::RememberPlace(t_object* object)
{
    ApplyFuncToObjectTree(object, [this](const t_object* each)
    {
        FMATRIX place;
        GetObjectPlacement(each, &place);
        // The first place wins. An object that is moved three times is still compared with where
        // it was when the file was last loaded or saved, not with its place before the third move.
        movedObjects.try_emplace(each, place);
    });
}

// Only a mesh of its own has its place there: an animation has keys, a copy and a group of levels are placed by others.
static bool IsPlacedByItsMesh(const t_object* object)
{
    const bool isPlain = !(object->objectFlags & (OBJ_INSTANCE | OBJ_DUMMY | OBJ_LOD | OBJ_FILE_OBJECT));
    // Climbs until it meets an animation, on the object itself or on any parent. It ends at null
    // only if there is none, and that is what the result asks for.
    while (object && !object->animation)
        object = ParentOf(object);
    return isPlain && !object;
}

std::optional<T_SCENE_CHANGES> cEditedScene::ChangesOfFile()
{
    ReadFile();         // another program may have changed it
    T_SCENE_CHANGES changes = {.materials = {changedMaterials.begin(), changedMaterials.end()}};
    for (const auto& [object, before] : movedObjects)
    {
        FMATRIX now, way;
        GetObjectPlacement(object, &now);
        // Compared bit by bit. An object that went back to exactly its old place is no change, and
        // doesn't stand in the way of an update either.
        if (memcmp(&now, &before, sizeof(now)) == 0)
            continue;
        // A result of zero means that the old place has no inverse, so no way from it to the new
        // one can be given.
        if (!IsPlacedByItsMesh(object) || InverseFMatrix(&before, &way) == 0.0f)
            return {};
        // The new place times the inverse of the old one: applied to points that already lie at
        // the old place, it brings them to the new one. For a mere shift from x = 5 to x = 8 it is
        // a shift by 3.
        MulFMatrix(&now, &way, &changes.ways[object->name]);
    }
    if (hasNewObjects || !CanUpdateScene(fileContent, changes))
        return {};
    return changes;
}

// --- What a file may lack

void cEditedScene::AddMissingLights()
{
    if (!IsListEmpty(&scene->lights))
        return;
    CreateResource(&scene->lights, "Front Light", nullptr, RES_OWN_NAME);
    if (auto* back = static_cast<T_LIGHT*>(CreateResource(&scene->lights, "Back Light", nullptr, RES_OWN_NAME)))
    {
        // Turned round the origin: a light at (0, -10, 5) that shines along (0, 1, 0) comes to (0,
        // 10, -5) and shines along (0, -1, 0).
        back->position = -back->position;
        back->direction = -back->direction;
    }
}

void cEditedScene::AddMissingBackground(uint32_t colour)
{
    if (scene->background)
        return;
    T_LIGHT*             first = FirstOf(scene->lights);
    auto*                sun = static_cast<T_LIGHT*>(FindNode(scene->lights.head, "SunLight"));
    // Without a light of the name "SunLight" the first one serves as both, so a new background has
    // a sun for ApplyEnvironment and for the shadows.
    const T_BACKGND_INIT lights = {.skyLight = first, .sunLight = sun ? sun : first};
    IntToRGBA(colour, &CreateBackGnd(scene, &lights)->colours[BACKGND_SKY_DIFFUSE]);
}

// The engine would give the same mode to the next scene that anybody loads.
void cEditedScene::ShowStoredShadows()
{
    const int32_t modeOfNextLoad = _VisionBase.shadowMode;
    // Only a scene without shadows is switched to boxes. One that has a mode keeps it and gets its
    // nodes anew, so this may be called again at any time.
    if (scene->shadowMode == SHADOWS_OFF)
        SetShadowMode(scene, SHADOWS_BOXES, _VisionBase.shadowSize);
    else
        RenewShadowNodes(scene);
    _VisionBase.shadowMode = modeOfNextLoad;
}

void WorldToolApplyLightMask(WorldToolConfig& config, t_scene* scene)
{
    constexpr uint32_t masked = 32;
    const uint32_t     count = CountListEntries(&scene->lights);
    // Only bits of lights that exist count. With 3 lights they are 7, so a mask of 8 would leave
    // all dark, and the selection is dropped instead. A shift by 32 is undefined, hence the full
    // mask from 32 lights on.
    if (!(config.lightMask & (count < masked ? (1u << count) - 1 : ~0u)))
        config.flags &= ~uint32_t{WORLD_SELECTED_LIGHTS};

    uint32_t number = 0;
    for (T_LIGHT* light : scene->lights)
    {
        // Lights beyond the 32 bits of the mask stay on. The test of the number also has to stand
        // before the shift.
        const bool isOff = config.flags & WORLD_SELECTED_LIGHTS && number < masked && !(config.lightMask >> number & 1);
        SetFlagsFromCondition(&light->type, isOff, LIGHT_DARK);
        ++number;
    }
}

// --- The sky

T_TEXTURE* cEditedScene::SkyTexture() const
{
    // Asks the sky as it was loaded, since the background may be holding the dome at the moment.
    const t_vt* table = m_ownSky ? FirstOf(*m_ownSky->vertexTables) : nullptr;
    return table ? MapOf(table->material, SLOT_DIFFUSE) : nullptr;
}

// "Low" at the horizon, "Med" a third of the way up, "Top" above.
static void ShadeByHeight(t_object* dome, float height, const T_RGBA* colours)
{
    constexpr float middle = 1.0f / 3.0f;
    for (t_vt* table : *dome->vertexTables)
    {
        for (T_STATIC_VERTEX& vertex : std::span(table->vertices, table->vertexCount))
        {
            // Vertices below the horizon count as 0, those above the given height as 1.
            const float up = std::clamp(vertex.point->position.z / height, 0.0f, 1.0f);
            // The share is 1 a third of the way up and falls to 0 at the horizon and at the top:
            // heights of 1/6 and of 2/3 both give 0.5.
            const float share = up < middle ? up / middle : (1.0f - up) / (1.0f - middle);
            T_RGBA      colour = {.a = 255.0f};
            const auto  end = up < middle ? BACKGND_SKY_SPECULAR : BACKGND_SKY_AMBIENT;
            LerpRGB(&colours[BACKGND_SKY_DIFFUSE].r, &colours[end].r, share, &colour.r);
            WriteLongLE(GetConstantTRGBA(&colour), vertex.colour);
        }
        // The colours were changed in the vertices in memory, so the buffer that is drawn from has
        // to be built again.
        BuildVertexBuffer(table);
    }
}

t_object* cEditedScene::ShadedDome()
{
    constexpr float         pi = std::numbers::pi_v<float>;
    constexpr T_DOME_PARAMS shape = {.slices = 16, .rings = 12, .width = 2000.0f, .height = 2000.0f, .toLongitude = 2.0f * pi,
                                     .fromLatitude = -0.04f, .toLatitude = pi / 2.0f};
    // Built once, at the first shaded sky. Later calls only colour it again.
    if (!m_dome)
    {
        InitMaterialRecord(&m_domeMaterial);
        m_domeMaterial.name = "Sky";
        m_domeMaterial.mode &= ~uint32_t{VT_CULLED};
        m_domeMaterial.ambient = {};
        IntToFColour(COLOUR_WHITE, &m_domeMaterial.diffuse);
        SetMaterialSelfIllum(&m_domeMaterial, 255);

        m_dome = CreateDomeObject(scene, &m_domeMaterial, "Sky", &shape);
        m_dome->objectFlags = (m_dome->objectFlags & ~uint32_t{OBJ_VISIBILITY_MASK}) | OBJ_ALWAYS_CLIPPED;
        PrepareObjectRender(scene, m_dome);
        // It was created below the scene's root and prepared there. From here on it isn't one of
        // the scene's objects, which is why the destructor removes it by itself.
        DetachObject(m_dome);
    }
    // The top colour is reached at 2000 / 2 = 1000.
    ShadeByHeight(m_dome, shape.height / 2.0f, scene->background->colours);
    return m_dome;
}

void cEditedScene::ApplyEnvironment()
{
    t_backgnd* background = scene->background;
    // Chosen anew at each call, so leaving the shaded mode brings the own sky back, or null if the
    // scene came without one.
    background->sky = background->mode == BACKGND_GOURAUD ? ShadedDome() : m_ownSky;
    ApplyLightToBackGnd(background);
    if (groundMode == GROUND_DISABLED)
        background->clearColour = background->colours[BACKGND_SKY_DIFFUSE];
    if (background->sunLight)
        background->sunLight->glimmet.colour = GetConstantTRGBA(&background->secondSunColour);
}

// --- Loading

std::string ScenePathOf(const std::string& file)
{
    return ResourcePath(FindResourceHandler(RESOURCE_SCENE), file.c_str(), 0);
}

t_scene* OpenSystemScene(const char* name)
{
    // Never used by name: what counts is that it lives until the scene has been found and opened.
    const cResourceFolder system(TextOf(_ResourceBase.systemPath));
    return OpenResourceAs<t_scene>(&_VisionBase.scenes, ScenePathOf(name).c_str(), OPEN_SCENE | RES_QUIET, SCENE_LOAD_TEXTURES);
}

std::unique_ptr<cEditedScene> WorldToolLoadScene(APPLICATION_STATE* application, const WorldToolConfig& config, const std::string& file)
{
    const std::string path = ScenePathOf(file);
    // The engine's setting is a squared distance: 0.5 becomes 0.25. It holds for all loading, so
    // the old value is put back below, before the result is looked at.
    const float       tolerance = std::exchange(_VisionBase.weldTolerance, config.weldDistance * config.weldDistance);
    t_Window*         active = IGetActiveWindow();
    t_Window*         progress = NewProgressBar("Loading object...", 1);
    UpdateProgressBar(progress, 0, GetPathPartial(path.c_str()));

    T_TIMEUNIT watch;
    StartTimeUnit(&watch);
    // Has to come before the scene is opened, as its textures are loaded with it.
    UseResourcesBeside(application, path);
    T_RESOURCE* scene = OpenAppResource(application, &_VisionBase.scenes, path.c_str(), OPEN_SCENE | RES_QUIET,
                                        config.loadOptions | SCENE_LOAD_TEXTURES);
    StopTimeUnit(&watch);

    _VisionBase.weldTolerance = tolerance;
    KillProgressBar(progress);
    if (IsWindowOpen(active))
        SetActiveWindow1(active);       // a file selector goes on with its keys
    // Only now, so that a failure too leaves the tolerance, the progress bar and the active window
    // in order.
    if (!scene)
        return nullptr;
    auto edited = std::make_unique<cEditedScene>(static_cast<t_scene*>(scene), file, config);
    edited->loadTime = watch.elapsed;
    return edited;
}

// --- The grid

// Squares of one metre round the origin; the picture covers four by four of them.
static void BuildGrid(t_scene* scene, t_object* grid, T_MATERIAL* material)
{
    constexpr uint16_t squares = 64, side = squares + 1;
    constexpr float    half = squares / 2, picture = 4.0f;

    std::vector<fvector>     positions;
    const auto               uv = std::make_unique<float[][2]>(side * side);
    std::vector<T_MESH_FACE> faces;
    for (uint16_t point = 0; point < side * side; ++point)
    {
        // Points are numbered row by row, 65 to a row. The square at point 0 has the corners 0, 1,
        // 66 and 65 and becomes the triangles 0, 1, 66 and 0, 66, 65. All 4225 points fit into 16
        // bits.
        const uint16_t x = point % side, y = point / side, right = point + 1, above = point + side, across = above + 1;
        positions.push_back({x - half, y - half, 0.0f});
        uv[point][0] = x / picture;
        uv[point][1] = y / picture;
        // The last point of a row and the whole last row only close squares and begin none.
        if (x < squares && y < squares)
            faces.insert(faces.end(), {{{point, right, across}}, {{point, across, above}}});
    }

    // One group with the numbers of all 8192 faces. The spans below refer to these local vectors,
    // which outlive the call.
    std::vector<uint16_t> all(faces.size());
    std::iota(all.begin(), all.end(), 0);
    const T_MESH_GROUP group = {material, all};
    BuildMeshGroups(scene, grid, {.format = VT_TRIANGLE | VT_INDEXED, .positions = positions, .uv = {uv.get(), positions.size()},
                                  .faces = faces, .groups = {&group, 1}});
}

static T_MATERIAL* MakePaper(t_scene* scene)
{
    const cResourceFolder system(TextOf(_ResourceBase.systemPath));
    T_MATERIAL*           material = CreateColourMaterial(&scene->materials, "Ground", 0xFF808080);
    material->mode &= ~uint32_t{VT_CULLED};
    // If the picture can't be opened, the ground stays plain grey.
    if (auto* paper = OpenResourceAs<T_TEXTURE>(&_PicassoBase->textures, "Paper", OPEN_TO_DRAW | RES_SHARE))
    {
        NameSourcePicture(paper, "Paper");
        SetMaterialTextureAndMode(material, paper, SLOT_DIFFUSE);
    }
    UpdateMaterialStages(material);
    return material;
}

std::unique_ptr<cEditedScene> CreateGridScene(const WorldToolConfig& config)
{
    auto* scene = static_cast<t_scene*>(CreateResource(&_VisionBase.scenes, "Grid", nullptr, RES_OWN_NAME));
    if (!scene)
        return nullptr;

    T_OBJECT_INIT init;
    SetDefaultObjectInit(&init);
    BuildGrid(scene, CreateSubObject(&scene->root, "Grid", &init), MakePaper(scene));
    // Follows the mesh, as the boxes are made from what the objects contain.
    ApplyFuncToObjectTree(&scene->root, CreateBoundingBoxObject);
    return std::make_unique<cEditedScene>(scene, "Grid", config);
}
