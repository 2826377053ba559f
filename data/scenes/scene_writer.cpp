/*
 * Checks a T_MODEL_SCENE and writes it as a file of nested chunks. CheckScene runs first and
 * reports problems to stderr; the file is written only if there are none, and the writers rely on
 * this when they index materials, shift by smoothing groups or cut numbers to 16 bits. The content
 * chunk holds materials, lights, meshes and cameras. The keyframer after it holds the hierarchy,
 * copies and animations, and refers to the content by name.
 */
#include "scene_writer.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <map>
#include <numbers>
#include <set>

#include "vision/file/scene_chunks.h"
#include "vuzivov/matrix.h"
#include "vuzivov/quaternion.h"

constexpr size_t   MOST_ENTRIES = 65535;        // counts and indexes are 16-bit
constexpr uint16_t NO_NODE_FLAGS = 0;

// The number returned is the place in materials, so the list must not be reordered once faces use
// it. Names should differ, because faces refer to materials by name in the file.
uint16_t T_MODEL_SCENE::AddMaterial(const T_MODEL_MATERIAL& material)
{
    materials.push_back(material);
    return static_cast<uint16_t>(materials.size() - 1);
}

// The parent may be added later: CheckScene and WriteKeyframer collect the names before they look
// one up. An empty parent means none.
T_MODEL_OBJECT& T_MODEL_SCENE::AddObject(const std::string& name, const std::string& parent)
{
    T_MODEL_OBJECT& object = objects.emplace_back();
    object.name = name;
    object.parent = parent;
    return object;
}

namespace
{
// An array of 16-bit count and entries, written at once.
class cCountedArray
{
public:
    // The count is fixed here and not compared with what follows; the caller must add exactly that
    // many entries.
    explicit cCountedArray(size_t count) { Add(static_cast<uint16_t>(count)); }

    // Appends the bytes of the values in order, without gaps. The type of an argument decides its
    // width: uint16_t{0} takes two bytes, a plain 0 would take four.
    template <class... Values>
    void Add(const Values&... values)
    {
        (m_bytes.append(reinterpret_cast<const char*>(&values), sizeof(values)), ...);
    }

    // Without a chunk of its own, for arrays that stand inside a larger chunk.
    void Write(T_RFILE* file) const { WriteStruct(file, m_bytes.data(), static_cast<uint32_t>(m_bytes.size())); }
    void WriteChunk(T_RFILE* file, uint16_t tag) const
    {
        StartChunk(file, tag);
        Write(file);
        EndChunk(file);
    }

private:
    std::string m_bytes;
};

// --- What the engine couldn't load

struct T_CHECK
{
    const char* path;
    bool        good = true;

    // Goes on after a failure, so that one run can report several problems. A later success does
    // not set good back.
    void Expect(bool condition, const char* problem, const std::string& name)
    {
        if (condition)
            return;
        fprintf(stderr, "%s: %s: \"%s\"\n", path, problem, name.c_str());
        good = false;
    }
};

// The collision database keeps cutting the world until a cell holds no more than that.
bool IsFitForCollision(const T_MODEL_MESH& mesh)
{
    constexpr int   mostAtPoint = 20;
    constexpr float perMetre = 1000;            // the engine welds what is nearer than a millimetre
    // Counts by place and not by vertex number, so doubled vertices at edges and texture seams add
    // up. The key is the position in whole millimetres: 1.2344 metres becomes 1234.
    std::map<std::array<long, 3>, int> triangles;
    for (const T_MODEL_FACE& face : mesh.faces)
    {
        for (const uint32_t corner : face.corners)
        {
            const fvector& p = mesh.vertices[corner].position;
            // Counts first, then compares: 20 triangles pass, the 21st fails.
            if (++triangles[{std::lround(p.x * perMetre), std::lround(p.y * perMetre), std::lround(p.z * perMetre)}] > mostAtPoint)
                return false;
        }
    }
    return true;
}

void CheckMesh(T_CHECK* check, const T_MODEL_SCENE& scene, const T_MODEL_OBJECT& object)
{
    const T_MODEL_MESH& mesh = object.mesh;
    check->Expect(mesh.vertices.size() <= MOST_ENTRIES && mesh.faces.size() <= MOST_ENTRIES,
                  "more than 65535 vertices or faces", object.name);
    for (const T_MODEL_FACE& face : mesh.faces)
    {
        // WriteFaceMaterials uses the material as an index, and WriteFaces shifts a 32-bit one by
        // the group.
        const bool isSound = face.material < scene.materials.size() && face.smoothing < 32 &&
                             std::all_of(face.corners, face.corners + 3, [&](uint32_t corner) { return corner < mesh.vertices.size(); });
        check->Expect(isSound, "face with a wrong corner, material or smoothing group", object.name);
        // One report per mesh is enough, and IsFitForCollision must not run on corners that point
        // outside the vertices.
        if (!isSound)
            return;
    }
    // A plain search for the exact text: other spacing or small letters would skip the check.
    if (object.properties.find("TYPE=MESH") != std::string::npos)
        check->Expect(IsFitForCollision(mesh), "more than 20 collision triangles meet in a point", object.name);
}

bool CheckScene(const char* path, const T_MODEL_SCENE& scene)
{
    T_CHECK check = {path};
    std::set<std::string> names;
    // All names are gathered before the next loop, so an object may stand before its parent or
    // original. Names must be unique because WriteKeyframer finds nodes by them.
    for (const T_MODEL_OBJECT& object : scene.objects)
        check.Expect(names.insert(object.name).second, "two objects of one name", object.name);
    for (const T_MODEL_OBJECT& object : scene.objects)
    {
        check.Expect(object.parent.empty() || names.contains(object.parent), "parent missing", object.name);
        check.Expect(object.kind != MODEL_KIND::COPY || names.contains(object.original), "original missing", object.name);
        // Other kinds appear only in the keyframer, where a mesh or properties would be lost
        // without a word.
        check.Expect(object.kind == MODEL_KIND::MESH || (object.mesh.vertices.empty() && object.properties.empty()),
                     "only objects of their own have a mesh and properties", object.name);
        CheckMesh(&check, scene, object);
    }
    for (const T_MODEL_CAMERA& camera : scene.cameras)
        check.Expect(camera.parent.empty() || names.contains(camera.parent), "parent missing", camera.name);
    return check.good;
}

// --- Materials

void WriteColour(T_RFILE* file, uint16_t tag, uint32_t colour)
{
    StartChunk(file, tag);
    // Red, green, blue: 0xC03828 becomes 192, 56, 40.
    WriteValueChunk(file, CHUNK_COLOUR_BYTES, static_cast<uint8_t>(colour >> 16), static_cast<uint8_t>(colour >> 8),
                    static_cast<uint8_t>(colour));
    EndChunk(file);
}

void WriteMap(T_RFILE* file, const T_MODEL_MAP& map)
{
    constexpr float bumpSteps = 10;             // from flat to full
    StartChunk(file, MAP_CHUNKS[map.slot]);
    // The strength runs from 0 to 1: 0.5 is written as 50 percent, and for a bump map also as 5
    // steps.
    WriteValueChunk(file, CHUNK_PERCENT, static_cast<uint16_t>(std::lround(map.strength * 100)));
    if (map.slot == SLOT_BUMP)
        WriteValueChunk(file, CHUNK_BUMP_AMOUNT, static_cast<uint16_t>(std::lround(map.strength * bumpSteps)));
    // The picture is named without its ending, which is added here.
    WriteTextChunk(file, CHUNK_MAP_NAME, (ART_DRIVE + map.picture + ".png").c_str());
    WriteValueChunk(file, CHUNK_MAP_TILING, map.tiling);
    EndChunk(file);
}

void WriteMaterial(T_RFILE* file, const T_MODEL_MATERIAL& material)
{
    StartChunk(file, CHUNK_MATERIAL);
    WriteTextChunk(file, CHUNK_MATERIAL_NAME, material.name.c_str());
    WriteColour(file, CHUNK_AMBIENT, material.ambient);
    WriteColour(file, CHUNK_DIFFUSE, material.diffuse);
    WriteColour(file, CHUNK_SPECULAR, material.specular);
    WritePercentChunk(file, CHUNK_GLOSSINESS, material.glossiness);
    WritePercentChunk(file, CHUNK_SPECULAR_LEVEL, material.specularLevel);
    WritePercentChunk(file, CHUNK_TRANSPARENCY, material.transparency);
    WritePercentChunk(file, CHUNK_SELF_ILLUM, material.selfIllumination);
    // A flag chunk has no content; being there is what sets the flag.
    if (material.twoSided)
        WriteEmptyChunk(file, CHUNK_TWO_SIDED);
    if (material.additive)
        WriteEmptyChunk(file, CHUNK_ADDITIVE);
    for (const T_MODEL_MAP& map : material.maps)
        WriteMap(file, map);
    EndChunk(file);
}

// --- Objects, lights and cameras

// With the line ends that the engine's own exporter writes.
void WriteProperties(T_RFILE* file, std::string text)
{
    // The text is a copy, as it is changed below. Without properties there is no chunk at all.
    if (text.empty())
        return;
    if (text.back() != '\n')
        text += '\n';
    // After the insertion the line feed stands at end + 1, so the search goes on behind it;
    // starting one earlier would find the same one for ever. The text should come with bare line
    // feeds: "A\nB\n" grows from 4 to 6 characters.
    for (size_t end = text.find('\n'); end != std::string::npos; end = text.find('\n', end + 2))
        text.insert(end, 1, '\r');
    StartChunk(file, CHUNK_PROPERTIES);
    // The length includes the added characters and has 16 bits. No closing zero follows.
    WriteValues(file, static_cast<uint16_t>(text.size()));
    WriteStruct(file, text.data(), static_cast<uint32_t>(text.size()));
    EndChunk(file);
}

void WriteVertices(T_RFILE* file, const T_MODEL_OBJECT& object)
{
    const std::vector<T_MODEL_VERTEX>& vertices = object.mesh.vertices;
    cCountedArray positions(vertices.size()), coordinates(vertices.size());
    for (const T_MODEL_VERTEX& vertex : vertices)
    {
        fvector position;
        // The file holds the positions with the placement applied; WriteObject writes the
        // placement itself beside them.
        ApplyFMatrixFV(&object.placement, &vertex.position, &position);
        positions.Add(position);
        // The mesh counts v from the top of the picture, the file from the bottom.
        coordinates.Add(vertex.u, 1 - vertex.v);
    }
    positions.WriteChunk(file, CHUNK_VERTICES);
    coordinates.WriteChunk(file, CHUNK_TEXTURE_COORDS);
}

void WriteFaceMaterials(T_RFILE* file, const T_MODEL_SCENE& scene, const std::vector<T_MODEL_FACE>& faces)
{
    // Faces go by their place in the list, so the numbers fit only the order in which WriteFaces
    // writes them. Materials 1, 0, 1 give face 1 to material 0 and faces 0 and 2 to material 1.
    // Unused materials get no chunk.
    std::map<uint16_t, std::vector<uint16_t>> groups;
    for (size_t face = 0; face < faces.size(); ++face)
        groups[faces[face].material].push_back(static_cast<uint16_t>(face));
    for (const auto& [material, group] : groups)
    {
        cCountedArray numbers(group.size());
        for (const uint16_t face : group)
            numbers.Add(face);
        StartChunk(file, CHUNK_FACE_MATERIAL);
        WriteText(file, scene.materials[material].name.c_str());
        numbers.Write(file);
        EndChunk(file);
    }
}

void WriteFaces(T_RFILE* file, const T_MODEL_SCENE& scene, const std::vector<T_MODEL_FACE>& faces)
{
    if (faces.empty())
        return;             // a path: the engine draws a line through the vertices
    cCountedArray         corners(faces.size());
    std::vector<uint32_t> smoothing;
    for (const T_MODEL_FACE& face : faces)
    {
        for (const uint32_t corner : face.corners)
            corners.Add(static_cast<uint16_t>(corner));
        // Fills the fourth 16-bit value of the entry, which makes 8 bytes a face.
        corners.Add(uint16_t{0});
        // The file wants a bit mask: group 3 becomes 8.
        smoothing.push_back(1u << face.smoothing);
    }
    StartChunk(file, CHUNK_FACES);
    corners.Write(file);
    // Material lists and smoothing stand inside the faces chunk, behind the corners. The smoothing
    // has no count; it holds one 32-bit mask per face in the same order.
    WriteFaceMaterials(file, scene, faces);
    StartChunk(file, CHUNK_SMOOTHING);
    WriteStruct(file, smoothing.data(), static_cast<uint32_t>(smoothing.size() * sizeof(uint32_t)));
    EndChunk(file);
    EndChunk(file);
}

void WriteObject(T_RFILE* file, const T_MODEL_SCENE& scene, const T_MODEL_OBJECT& object)
{
    const FMATRIX& placement = object.placement;
    StartChunk(file, CHUNK_OBJECT);
    WriteText(file, object.name.c_str());
    WriteProperties(file, object.properties);
    StartChunk(file, CHUNK_MESH);
    WriteVertices(file, object);
    WriteValueChunk(file, CHUNK_PLACEMENT, AxisOf(placement, 0), AxisOf(placement, 1), AxisOf(placement, 2), PositionOf(placement));
    WriteFaces(file, scene, object.mesh.faces);
    EndChunk(file);
    // Shadows are the normal case and write nothing; a chunk appears only to switch them off.
    if (!object.castsShadow)
        WriteEmptyChunk(file, CHUNK_NO_SHADOW_CAST);
    if (!object.receivesShadow)
        WriteEmptyChunk(file, CHUNK_NO_SHADOW_RCV);
    EndChunk(file);
}

void WriteLight(T_RFILE* file, const T_MODEL_LIGHT& light)
{
    constexpr float hotspot = 44, falloff = 45;         // degrees; the engine's lights of this kind have no edge
    StartChunk(file, CHUNK_OBJECT);
    WriteText(file, light.name.c_str());
    StartChunk(file, CHUNK_LIGHT);
    WriteValues(file, light.position);
    WriteValueChunk(file, CHUNK_COLOUR_BYTES, static_cast<uint8_t>(light.colour >> 16), static_cast<uint8_t>(light.colour >> 8),
                    static_cast<uint8_t>(light.colour));
    WriteValueChunk(file, CHUNK_SPOT, light.target, hotspot, falloff);
    EndChunk(file);
    EndChunk(file);
}

void WriteCamera(T_RFILE* file, const T_MODEL_CAMERA& camera)
{
    constexpr float lensOfOneDegree = 2400, bank = 0;
    StartChunk(file, CHUNK_OBJECT);
    WriteText(file, camera.name.c_str());
    WriteProperties(file, camera.properties);
    // The file holds a lens length in place of an angle: 60 degrees give 40. The field of view
    // must not be 0.
    WriteValueChunk(file, CHUNK_CAMERA, camera.position, camera.target, bank, lensOfOneDegree / camera.fieldOfView);
    EndChunk(file);
}

// --- The keyframer: hierarchy, copies and animations

void StartTrack(T_RFILE* file, uint16_t tag, size_t keys)
{
    // The chunk stays open: the caller writes exactly as many keys as announced and then ends it.
    constexpr uint8_t unused[8] = {};
    StartChunk(file, tag);
    WriteValues(file, NO_NODE_FLAGS, unused, static_cast<uint32_t>(keys));
}

void WritePlaceTrack(T_RFILE* file, const std::vector<T_MODEL_PLACE_KEY>& keys)
{
    StartTrack(file, CHUNK_POSITION_TRACK, keys.size());
    for (const T_MODEL_PLACE_KEY& key : keys)
        WriteValues(file, key.frame, NO_NODE_FLAGS, key.position);
    EndChunk(file);
}

// Scene files count turns the other way round.
void WriteTurnTrack(T_RFILE* file, const std::vector<T_MODEL_TURN_KEY>& keys)
{
    constexpr float degree = std::numbers::pi_v<float> / 180;
    StartTrack(file, CHUNK_ROTATION_TRACK, keys.size());
    // Degrees become radians here, with the sign reversed.
    for (const T_MODEL_TURN_KEY& key : keys)
        WriteValues(file, key.frame, NO_NODE_FLAGS, -key.degrees * degree, key.axis);
    EndChunk(file);
}

T_MODEL_TURN_KEY TurnOf(const FMATRIX& placement)
{
    FQUATERNION turn;
    FMatrixToFQuaternion(&placement, &turn);
    // The quaternion holds the cosine of half the angle in w and the axis times its sine in x, y
    // and z. Rounding can lift w a little above 1, hence the limit before the root.
    const float sine = std::sqrt(std::max(0.0f, 1 - turn.w * turn.w));
    // Without a turn there is no axis to divide out, so a turn of 0 about z stands in.
    if (sine < 1e-6f)
        return {0, 0, {0, 0, 1}};
    const float degrees = 2 * std::atan2(sine, turn.w) * 180 / std::numbers::pi_v<float>;
    // This minus and the one in WriteTurnTrack cancel out: with w = 0.966 the angle is 30, -30 is
    // returned and +0.524 is written. Change them only together.
    return {0, -degrees, {turn.x / sine, turn.y / sine, turn.z / sine}};
}

void WriteNodeHeader(T_RFILE* file, const char* name, uint16_t parent)
{
    StartChunk(file, CHUNK_NODE_HEADER);
    WriteText(file, name);
    WriteValues(file, NO_NODE_FLAGS, NO_NODE_FLAGS, parent);
    EndChunk(file);
}

void WriteObjectNode(T_RFILE* file, const T_MODEL_OBJECT& object, uint16_t id, uint16_t parent)
{
    const bool isCopy = object.kind == MODEL_KIND::COPY, hasMesh = object.kind == MODEL_KIND::MESH;
    StartChunk(file, CHUNK_OBJECT_NODE);
    WriteValueChunk(file, CHUNK_NODE_ID, id);
    // A copy carries the name of its original here and its own in the instance name; the remaining
    // kinds use the dummy name. A LOD group "Trees" becomes "_Trees".
    WriteNodeHeader(file, hasMesh ? object.name.c_str() : isCopy ? object.original.c_str() : DUMMY_NODE_NAME, parent);
    if (!hasMesh)
    {
        WriteTextChunk(file, CHUNK_INSTANCE_NAME, ((object.kind == MODEL_KIND::LOD_GROUP ? "_" : "") + object.name).c_str());
        // There is no mesh chunk to hold the placement of such an object, so it becomes a single
        // key at frame 0.
        WritePlaceTrack(file, {{0, PositionOf(object.placement)}});
        WriteTurnTrack(file, {TurnOf(object.placement)});
    }
    if (!object.places.empty())
        WritePlaceTrack(file, object.places);
    if (!object.turns.empty())
        WriteTurnTrack(file, object.turns);
    EndChunk(file);
}

void WriteKeyframer(T_RFILE* file, const T_MODEL_SCENE& scene)
{
    // The empty name stands for no parent, so objects without one need no special case. It takes
    // up one entry, hence the minus 1: the first object gets 0.
    std::map<std::string, uint16_t> ids = {{"", NO_PARENT_NODE}};
    for (const T_MODEL_OBJECT& object : scene.objects)
        ids.emplace(object.name, static_cast<uint16_t>(ids.size() - 1));

    StartChunk(file, CHUNK_KEYFRAMER);
    WriteValueChunk(file, CHUNK_FRAME_RATE, scene.frameRate);
    // The brackets would quietly add a missing name with number 0; CheckScene has made sure that
    // parents exist.
    for (const T_MODEL_OBJECT& object : scene.objects)
        WriteObjectNode(file, object, ids[object.name], ids[object.parent]);
    for (const T_MODEL_CAMERA& camera : scene.cameras)
    {
        if (camera.parent.empty())
            continue;
        StartChunk(file, CHUNK_CAMERA_NODE);
        // A camera gets no number of its own, since ids holds only objects and nothing can have a
        // camera as its parent.
        WriteValueChunk(file, CHUNK_NODE_ID, NO_PARENT_NODE);
        WriteNodeHeader(file, camera.name.c_str(), ids[camera.parent]);
        EndChunk(file);
    }
    EndChunk(file);
}

// Materials and objects come first: what follows refers to them by name.
void WriteSceneContent(T_RFILE* file, const T_MODEL_SCENE& scene)
{
    StartChunk(file, CHUNK_SCENE_FILE);
    WriteValueChunk(file, CHUNK_FILE_VERSION, SCENE_FILE_VERSION);
    StartChunk(file, CHUNK_CONTENT);
    for (const T_MODEL_MATERIAL& material : scene.materials)
        WriteMaterial(file, material);
    for (const T_MODEL_LIGHT& light : scene.lights)
        WriteLight(file, light);
    for (const T_MODEL_OBJECT& object : scene.objects)
        if (object.kind == MODEL_KIND::MESH)
            WriteObject(file, scene, object);
    for (const T_MODEL_CAMERA& camera : scene.cameras)
        WriteCamera(file, camera);
    EndChunk(file);
    WriteKeyframer(file, scene);
    EndChunk(file);
}
}

bool WriteScene(const char* path, const T_MODEL_SCENE& scene)
{
    // If the check fails, WriteChunkFile is not called and nothing is written to the path.
    return CheckScene(path, scene) && WriteChunkFile(path, [&](T_RFILE* file) { WriteSceneContent(file, scene); });
}
