// The chunks of objects with their meshes, of lights, cameras and fog.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "exec/memory/memory.h"
#include "vision/file/object_properties.h"
#include "vision/file/scene_chunks.h"
#include "vision/file/scene_loader.h"
#include "vision/scene/fog.h"
#include "vuzivov/matrix.h"

// Creates objects, lights, cameras and fog from their chunks. An object chunk leaves its name,
// shadow flags and user properties in the loader, and the mesh, light or camera chunk inside it
// makes the item from them. Mesh chunks gather their arrays in loader.mesh until FinishMesh has
// the object built. Light chunks work on loader.light, which is set only while the light's own
// chunks are read. Places are stored as the file gives them, and BuildSceneHierarchy makes them
// relative to parents later.
static fvector ReadVector(cByteReader& chunk)
{
    const auto x = chunk.Read<float>(), y = chunk.Read<float>(), z = chunk.Read<float>();
    return {x, y, z};
}

static bool IsFinite(const fvector& v)
{
    return std::isfinite(v.x) && std::isfinite(v.y) && std::isfinite(v.z);
}

// An array of so many entries, or none with a bad reader when the chunk is too short for them.
template <class T>
static std::vector<T> ReadArray(cByteReader& chunk, size_t count)
{
    const uint8_t* bytes = chunk.Take(count * sizeof(T));
    std::vector<T> entries(bytes ? count : 0);
    // With no entries there may be no valid pointers, which memcpy demands even for a length of
    // zero.
    if (!entries.empty())
        memcpy(static_cast<void*>(entries.data()), bytes, count * sizeof(T));
    return entries;
}

// --- What stands in front of any item

static void StartObject(T_SCENE_LOADER& loader, cByteReader& chunk)
{
    // The kind of item is not known yet, so the name waits here, and whatever the previous object
    // left behind is cleared.
    loader.name = ReadChunkText(chunk);
    loader.object = nullptr;
    loader.shadowFlags = 0;
    loader.properties = {};
}

static void FinishObject(T_SCENE_LOADER& loader)
{
    // Applied at the end, so the shadow chunks may stand before or after the mesh. Lights and
    // cameras do not set loader.object, and flags beside them have no effect.
    if (loader.object)
        loader.object->objectFlags |= loader.shadowFlags;
}

template <uint32_t Flag>
static void SetShadowFlag(T_SCENE_LOADER& loader, cByteReader&)
{
    loader.shadowFlags |= Flag;
}

static void ReadProperties(T_SCENE_LOADER& loader, cByteReader& chunk)
{
    const auto     length = chunk.Read<uint16_t>();
    const uint8_t* text = chunk.Take(length);
    // Waits until ApplyPendingUserProperties gives it to the next item; StartObject drops what
    // nobody took. A length that runs past the chunk leaves it empty.
    loader.properties = {reinterpret_cast<const char*>(text), text ? length : size_t{0}};
}

void ApplyPendingUserProperties(T_SCENE_LOADER& loader, T_SCENE_ITEM* item)
{
    if (!loader.properties.empty())
        SetObjectUserProperties(loader.scene, item, loader.properties.data(), static_cast<uint32_t>(loader.properties.size()));
    // Cleared so that a second item under the same object does not receive the same properties.
    loader.properties = {};
}

// --- Meshes

static void StartMesh(T_SCENE_LOADER& loader, cByteReader&)
{
    loader.mesh = {};
    // When the object comes from a file of its own, the mesh chunks are still read, but FinishMesh
    // builds nothing from them.
    loader.isFromFile = TakeObjectFromFile(loader);
    if (loader.isFromFile)
        return;
    T_OBJECT_INIT init;
    SetDefaultObjectInit(&init);
    init.flags = OBJ_INHERIT_V | OBJ_SPHERE_TEST | (loader.flags & SCENE_LOAD_FROZEN ? uint32_t{OBJ_FROZEN} : 0);
    // Everything starts directly below the root; parents are known only once the keyframe nodes
    // have been read.
    loader.object = CreateSubObject(&loader.scene->root, loader.name.c_str(), &init);
    ApplyPendingUserProperties(loader, loader.object);
}

static void FinishMesh(T_SCENE_LOADER& loader)
{
    // Building waits for the end because positions, faces, coordinates and materials come in
    // separate chunks.
    if (!loader.isFromFile && loader.object)
        BuildMeshObject(loader);
    loader.mesh = {};
    ReportProgress(loader);
}

static void ReadVertices(T_SCENE_LOADER& loader, cByteReader& chunk)
{
    loader.mesh.format |= VT_TRIANGLE;
    std::vector<fvector> positions = ReadArray<fvector>(chunk, chunk.Read<uint16_t>());
    // Cuts the list at the first vertex that is not finite. With a bad vertex 4 among 10, vertices
    // 0 to 3 remain; taking out just the bad one would shift the indices that faces use for those
    // after it.
    positions.erase(std::find_if_not(positions.begin(), positions.end(), IsFinite), positions.end());
    loader.mesh.positions = std::move(positions);
}

static void ReadFaces(T_SCENE_LOADER& loader, cByteReader& chunk)
{
    loader.mesh.format |= VT_INDEXED;
    loader.mesh.faces = ReadArray<T_MESH_FACE>(chunk, chunk.Read<uint16_t>());
    // The flags stored in the file are not used.
    for (T_MESH_FACE& face : loader.mesh.faces)
        face.flags = 0;
}

static void ReadFaceMaterial(T_SCENE_LOADER& loader, cByteReader& chunk)
{
    const std::string name = ReadChunkText(chunk);
    // Materials are found by name among those already loaded, so they have to come earlier in the
    // file. An unknown name gets the default material.
    t_Node* material = FindNode(loader.scene->materials.head, name.c_str());
    std::vector<uint16_t> faces = ReadArray<uint16_t>(chunk, chunk.Read<uint16_t>());
    loader.mesh.groups.push_back({material ? static_cast<T_MATERIAL*>(material) : GetDefaultMaterial(), std::move(faces)});
}

// Kept around the middle of the picture, where the material's mapping turns and scales them.
static void ReadTextureCoords(T_SCENE_LOADER& loader, cByteReader& chunk)
{
    loader.mesh.uv = ReadArray<std::array<float, 2>>(chunk, chunk.Read<uint16_t>());
    for (auto& [u, v] : loader.mesh.uv)
    {
        // A coordinate of (0.75, 0.75) becomes (0.25, -0.25), since v also changes direction.
        // Values that are not finite go to the middle, 0.
        u = std::isfinite(u) ? u - 0.5f : 0.0f;
        v = std::isfinite(v) ? 0.5f - v : 0.0f;
    }
}

static void ReadSmoothing(T_SCENE_LOADER& loader, cByteReader& chunk)
{
    // The chunk has no count of its own and holds one entry per face, so the faces must have been
    // read before it.
    loader.mesh.smoothing = ReadArray<uint32_t>(chunk, loader.mesh.faces.size());
}

static void ReadPlacement(T_SCENE_LOADER& loader, cByteReader& chunk)
{
    FMATRIX placement = *GetIdentityMatrix();
    bool    isFinite = true;
    // Three axes, then the position.
    for (int row = 0; row < 4; ++row)
    {
        AxisOf(placement, row) = ReadVector(chunk);
        isFinite = isFinite && IsFinite(AxisOf(placement, row));
    }
    // The length of the first axis stands for the scale of the whole object. With a length of 2,
    // the three axes are multiplied by 0.5 and the 2 is remembered in loader.scales; the position
    // keeps its size.
    const float scale = FVectorNorm(&AxisOf(placement, 0));
    // A zero length would make the division below meaningless; the object then keeps the matrix it
    // has.
    if (!loader.object || !isFinite || scale == 0.0f)
        return;
    for (int row = 0; row < 3; ++row)
        AxisOf(placement, row) *= 1.0f / scale;
    loader.object->relativeMatrix = placement;
    loader.scales[loader.object] = scale;
}

// --- Lights and cameras

static void ReadLight(T_SCENE_LOADER& loader, cByteReader& chunk)
{
    const fvector position = ReadVector(chunk);
    auto* light = chunk.Good() ? static_cast<T_LIGHT*>(CreateSceneItem(&loader.scene->lights, loader.name.c_str())) : nullptr;
    // Set on failure too: ReadContent skips CheckLightColour when the chunk is too short, and an
    // earlier light must not stay selected.
    loader.light = light;
    if (!light)
        return;
    light->type = LIGHT_POINT;
    light->position = position;
    light->camera.matrix = *GetIdentityMatrix();
    PositionOf(light->camera.matrix) = position;
    // The colour chunk nested in the light writes through this pointer.
    loader.colour = &light->diffuse;
    ApplyPendingUserProperties(loader, light);
}

static void CheckLightColour(T_SCENE_LOADER& loader)
{
    if (!loader.light)
        return;
    const T_FCOLOUR& colour = loader.light->diffuse;
    // Tested after the nested chunks, as a multiplier of 0 can also make the light black. The flag
    // has to be added last because ReadSpot assigns the whole type.
    if (colour.r == 0.0f && colour.g == 0.0f && colour.b == 0.0f)
        loader.light->type |= LIGHT_DARK;
    loader.light = nullptr;
    loader.colour = nullptr;
}

static void ReadSpot(T_SCENE_LOADER& loader, cByteReader& chunk)
{
    constexpr float degree = std::numbers::pi_v<float> / 180.0f;
    T_LIGHT*        light = loader.light;
    const fvector   target = ReadVector(chunk);
    const auto      innerCone = chunk.Read<float>(), outerCone = chunk.Read<float>();
    if (!light || !chunk.Good())
        return;
    light->innerCone = innerCone * degree;
    light->outerCone = outerCone * degree;
    // Turns the matrix in which ReadLight has put the position; the direction is then taken from
    // its third axis, so the order matters.
    AimFTarget(&light->camera.matrix, &target);
    light->direction = AxisOf(light->camera.matrix, 2);
    light->type = LIGHT_DIRECTIONAL;
}

static void ReadMultiplier(T_SCENE_LOADER& loader, cByteReader& chunk)
{
    const auto factor = chunk.Read<float>();
    if (!loader.light || !std::isfinite(factor))
        return;
    T_FCOLOUR& colour = loader.light->diffuse;
    // Works on the colour read so far, so the colour chunk has to come first. A part of 0.6 with
    // factor 2 is held at 1, and a negative factor gives 0.
    const auto scale = [factor](float part) { return std::clamp(part * factor, 0.0f, 1.0f); };
    colour = {scale(colour.r), scale(colour.g), scale(colour.b), colour.a};
}

static void ReadCamera(T_SCENE_LOADER& loader, cByteReader& chunk)
{
    constexpr float lensOfOneDegree = 2400.0f;
    const fvector position = ReadVector(chunk), target = ReadVector(chunk);
    const auto    bank = chunk.Read<float>(), lens = chunk.Read<float>();
    // Position and target must be usable before a context is created; a bad bank or lens is merely
    // replaced or ignored below.
    if (!chunk.Good() || !IsFinite(position) || !IsFinite(target))
        return;
    auto* context = static_cast<T_3D_CONTEXT*>(CreateSceneItem(&loader.scene->contexts, loader.name.c_str()));
    if (!context)
        return;
    // The position goes in first, since AimFTarget gets nothing but the matrix and the target.
    PositionOf(context->camera.matrix) = position;
    AimFTarget(&context->camera.matrix, &target);
    context->aim = target;
    context->bank = std::isfinite(bank) ? std::trunc(bank) : 0.0f;
    // A lens of 48 gives 50 degrees. A lens of 10 would give 240 and is refused, as are zero,
    // negative and NaN lenses; the context then keeps its field of view.
    if (const float degrees = lensOfOneDegree / lens; degrees > 0.0f && degrees < 180.0f)
        context->camera.fieldOfView = degrees;
    ApplyPendingUserProperties(loader, context);
}

// --- Fog

static void ReadFog(T_SCENE_LOADER& loader, cByteReader& chunk)
{
    constexpr size_t densityOffset = 28;
    const T_FCOLOUR  colour = ReadChunkColour(chunk);
    chunk.Seek(densityOffset);
    const auto density = chunk.Read<float>();
    // Checked before the old fog is freed, so a chunk that is too short leaves it in place.
    if (!chunk.Good())
        return;
    // A scene has one fog, and a later chunk replaces it.
    if (loader.scene->fog)
        FreeMem(loader.scene->fog);
    loader.scene->fog = NewFog();
    loader.scene->fog->colour = FColourToInt(&colour) & 0xFFFFFF;
    GenerateFog(loader.scene->fog, 255, density);
}

static void MarkFogged(T_SCENE_LOADER& loader, cByteReader&)
{
    // Counts only inside a mesh chunk, because StartMesh clears the format.
    loader.mesh.format |= VT_FOGGED;
}

// Faces are marked as having nested chunks so that chunks placed behind the face list are reached.
static constexpr T_CHUNK_RULE rules[] = {
    {CHUNK_OBJECT, StartObject, true, FinishObject},
    {CHUNK_NO_SHADOW_CAST, SetShadowFlag<OBJ_DONT_CAST_SHADOW>},
    {CHUNK_NO_SHADOW_RCV, SetShadowFlag<OBJ_DONT_RCV_SHADOW>},
    {CHUNK_PROPERTIES, ReadProperties},
    {CHUNK_MESH, StartMesh, true, FinishMesh},
    {CHUNK_VERTICES, ReadVertices},
    {CHUNK_FACES, ReadFaces, true},
    {CHUNK_FACE_MATERIAL, ReadFaceMaterial},
    {CHUNK_TEXTURE_COORDS, ReadTextureCoords},
    {CHUNK_SMOOTHING, ReadSmoothing},
    {CHUNK_PLACEMENT, ReadPlacement},
    {CHUNK_LIGHT, ReadLight, true, CheckLightColour},
    {CHUNK_SPOT, ReadSpot},
    {CHUNK_LIGHT_MULTIPLIER, ReadMultiplier},
    {CHUNK_CAMERA, ReadCamera},
    {CHUNK_FOG, ReadFog},
    {CHUNK_FOGGED, MarkFogged},
};
constinit const std::span<const T_CHUNK_RULE> ObjectChunks = rules;
