// Writes what the engine can make again from its own records: materials and the geometry of the top-level objects.
#include <array>
#include <cmath>
#include <numbers>
#include <vector>

#include "exec/core/log.h"
#include "picasso/texture/texture.h"
#include "vision/collision/collision_database.h"
#include "vision/file/scene_chunks.h"
#include "vision/file/scene_file.h"
#include "vision/scene/material.h"
#include "vision/scene/scene.h"
#include "vuzivov/matrix.h"

// Turns materials and meshes in memory into the chunks of a scene file. SaveSceneFile checks that
// the counts fit, writes the collision database and then lets WriteSceneChunks write the
// materials, the objects and their keyframer nodes. The vertex tables of an object are joined to
// one mesh, so positions, coordinates, faces and material lists must all walk the tables in the
// same order and skip the same ones. WriteMaterialContent and HasNamedMap also serve the update of
// an existing file.
void WriteColourChunk(T_RFILE* file, uint16_t tag, const T_FCOLOUR& colour)
{
    // Cuts off the fraction instead of rounding: 0.5 gives 127.5 and so 127. Parts must lie from 0
    // to 1 to fit into the byte.
    const auto byte = [](float part) { return static_cast<uint8_t>(static_cast<int32_t>(part * 255.0f)); };
    StartChunk(file, tag);
    WriteValueChunk(file, CHUNK_COLOUR_BYTES, byte(colour.r), byte(colour.g), byte(colour.b));
    EndChunk(file);
}

namespace
{
// --- Materials

uint16_t PercentOf(uint8_t byte)
{
    // The added half rounds to the nearest percent: 255 gives 100, and 128 gives 50.2 + 0.5, cut
    // to 50.
    return static_cast<uint16_t>(static_cast<float>(byte) * 100.0f / 255.0f + 0.5f);
}

// As the loader reads it back: bits to repeat and to mirror along each axis.
uint16_t TilingOf(const T_TEXTURE* texture)
{
    // Along U the bits are 1 to repeat and 4 to mirror; along V they move up by one to 2 and 8. A
    // texture that repeats along both has 3, one that mirrors U and repeats V has 4 | 2 = 6. Other
    // address modes set no bit.
    const auto bits = [](uint32_t address) { return address == ADDRESS_MIRROR ? 4 : address == ADDRESS_WRAP ? 1 : 0; };
    return static_cast<uint16_t>(bits(texture->addressU) | bits(texture->addressV) << 1);
}

// A slot that is empty or has no name to write leaves no chunk at all. The slot number also picks
// the tag, so MAP_CHUNKS must keep the order of the material's slots.
void WriteMap(T_RFILE* file, const T_MATERIAL* material, uint32_t slot)
{
    if (!HasNamedMap(material, slot))
        return;
    const T_TEXTURE* texture = material->slots[slot];
    const bool       isMadeAtRunTime = texture->textureFlags & TEXTURE_RENDER_TARGET;
    const uint16_t   amount = material->amounts[slot];
    StartChunk(file, MAP_CHUNKS[slot]);
    WriteValueChunk(file, CHUNK_PERCENT, amount);
    // The material counts from BUMP_AMOUNT_NONE, the file from 0. An amount 10 below it becomes
    // -10, which the 16 bits hold as 65526.
    if (slot == SLOT_BUMP)
        WriteValueChunk(file, CHUNK_BUMP_AMOUNT, static_cast<uint16_t>(amount - BUMP_AMOUNT_NONE));
    // A render target has no picture of its own, so a fixed name on the art drive stands for it.
    // The temporary string lives until the call is done, which is long enough for its c_str().
    WriteTextChunk(file, CHUNK_MAP_NAME, isMadeAtRunTime ? (std::string(ART_DRIVE) + "R_env.bmp").c_str() : texture->ownName.text);
    WriteValueChunk(file, CHUNK_MAP_TILING, TilingOf(texture));
    WriteValueChunk(file, CHUNK_MAP_BLUR_2, 0.0f);
    EndChunk(file);
}
}

// A render target counts even without a name, because WriteMap gives it one. An update asks the
// same question to learn which maps WriteMap has written already.
bool HasNamedMap(const T_MATERIAL* material, uint32_t slot)
{
    const T_TEXTURE* texture = material->slots[slot];
    return texture && (texture->textureFlags & TEXTURE_RENDER_TARGET || texture->ownName.text);
}

void WriteMaterialContent(T_RFILE* file, const T_MATERIAL* material)
{
    constexpr uint16_t shading = 3;
    WriteTextChunk(file, CHUNK_MATERIAL_NAME, material->name);
    WriteColourChunk(file, CHUNK_AMBIENT, material->ambient);
    WriteColourChunk(file, CHUNK_DIFFUSE, material->diffuse);
    WriteColourChunk(file, CHUNK_SPECULAR, material->specular);
    WritePercentChunk(file, CHUNK_GLOSSINESS, PercentOf(material->glossiness));
    // Already a percentage, unlike the bytes around it, so it isn't converted.
    WritePercentChunk(file, CHUNK_SPECULAR_LEVEL, material->specularLevel);
    // The file holds transparency, the material opacity: 255 becomes 0 percent and 0 becomes 100.
    WritePercentChunk(file, CHUNK_TRANSPARENCY, PercentOf(static_cast<uint8_t>(255 - material->opacity)));
    // The byte is read as signed and loses its sign here; whether the fall goes inwards is told
    // apart by CHUNK_FALL_IN, from the mode.
    WritePercentChunk(file, CHUNK_FALLOFF, PercentOf(static_cast<uint8_t>(std::abs(static_cast<int8_t>(material->transparencyFalloff)))));
    WritePercentChunk(file, CHUNK_REFLEXION_BLUR, 0);
    WriteValueChunk(file, CHUNK_U_SCALE, material->uScale);
    WriteValueChunk(file, CHUNK_V_SCALE, material->vScale);
    WriteValueChunk(file, CHUNK_U_OFFSET, material->uOffset);
    WriteValueChunk(file, CHUNK_V_OFFSET, material->vOffset);
    WriteValueChunk(file, CHUNK_MAP_ANGLE, material->angle);
    WriteValueChunk(file, CHUNK_SHADING, shading);
    WritePercentChunk(file, CHUNK_SELF_ILLUM, PercentOf(material->selfIllumination));
    if (material->mode & VT_LINE)               // as a loaded wire frame has it
        WriteEmptyChunk(file, CHUNK_WIRE_FRAME);
    // The chunk says the opposite of the flag: it is there when back faces are not culled.
    if (!(material->mode & VT_CULLED))
        WriteEmptyChunk(file, CHUNK_TWO_SIDED);
    if (material->mode & VT_FALL_IN)
        WriteEmptyChunk(file, CHUNK_FALL_IN);
    if (material->additive)
        WriteEmptyChunk(file, CHUNK_ADDITIVE);
    WriteValueChunk(file, CHUNK_WIRE_SIZE, static_cast<float>(material->lineWidth));
    for (uint32_t slot = 0; slot < MATERIAL_SLOTS; ++slot)
        WriteMap(file, material, slot);
}

namespace
{
// --- Geometry

bool HasFaces(const t_vt* table)
{
    // The format decides what a table draws, so a pointer to faces alone is not enough.
    return HasTriangles(table->format) && table->faces;
}

// Sums over all tables of an object. They are 32-bit so that FitsIntoFile can see a total that 16
// bits would cut.
struct T_MESH_SIZE
{
    uint32_t vertices;
    uint32_t faces;
};

// Counts by the same rules as the writers below: a table without vertices adds nothing, not even
// its faces. If a writer's rule changes, this one must too, or the check for 16-bit counts no
// longer covers what is written.
T_MESH_SIZE SizeOf(const t_object* object)
{
    T_MESH_SIZE size = {};
    for (const t_vt* table : *object->vertexTables)
    {
        size.vertices += table->vertices ? table->vertexCount : 0;
        size.faces += table->vertices && HasFaces(table) ? table->faceCount : 0;
    }
    return size;
}

// Gives the order of vertices in the file. Positions and texture coordinates both come from this
// walk, so entry n of each belongs to the same vertex.
template <class Function>
void ForEachVertex(const t_object* object, const Function& function)
{
    for (const t_vt* table : *object->vertexTables)
        for (uint32_t i = 0; table->vertices && i < table->vertexCount; ++i)
            function(table, table->vertices[i]);
}

// Entries are written as they lie in memory, so Entry must have exactly the file's layout, without
// padding. The count is cut to 16 bits; FitsIntoFile has refused larger meshes before.
template <class Entry>
void WriteArrayChunk(T_RFILE* file, uint16_t tag, const std::vector<Entry>& entries)
{
    StartChunk(file, tag);
    WriteValues(file, static_cast<uint16_t>(entries.size()));
    WriteStruct(file, entries.data(), static_cast<uint32_t>(entries.size() * sizeof(Entry)));
    EndChunk(file);
}

void WritePositions(T_RFILE* file, const t_object* object)
{
    std::vector<fvector> positions;
    ForEachVertex(object, [&](const t_vt*, const T_STATIC_VERTEX& vertex)
    {
        // A copy, as the transformation below must not move the vertex of the running scene.
        fvector position = vertex.point->position;
        if (!(object->objectFlags & OBJ_FROZEN))        // else it is in the world already
            ApplyFMatrixFV(&object->relativeMatrix, &position, &position);
        positions.push_back(position);
    });
    WriteArrayChunk(file, CHUNK_VERTICES, positions);
}

// What the loader turns into the vertex's coordinates again when it applies the material's mapping.
std::array<float, 2> UndoMapping(const T_MATERIAL* material, const float uv[2])
{
    // Goes backwards through the mapping: away from the centre 0.5, divided by the scale, turned,
    // then shifted, with V upside down. With scale 2, angle 0 and no offset, (1.5, 1.0) becomes
    // 0.5 and 0.25 around the centre, and so (1.0, 0.25) in the file.
    const float angle = material->angle * std::numbers::pi_v<float> / 180.0f;
    const float s = std::sin(angle), c = std::cos(angle);
    // A scale of 0 has put all coordinates on one point and can't be divided out; the vertex then
    // gets the centre, moved by the offset.
    const bool  isSingular = material->uScale == 0.0f || material->vScale == 0.0f;
    const float u = isSingular ? 0.0f : (uv[0] - 0.5f) / material->uScale, v = isSingular ? 0.0f : (uv[1] - 0.5f) / material->vScale;
    return {material->uOffset + c * u + s * v + 0.5f, 0.5f - (material->vOffset + c * v - s * u)};
}

void WriteTextureCoords(T_RFILE* file, const t_object* object)
{
    bool                              isTextured = false;
    std::vector<std::array<float, 2>> coordinates;
    ForEachVertex(object, [&](const t_vt* table, const T_STATIC_VERTEX& vertex)
    {
        isTextured = isTextured || table->material->mode & VT_COMBINE_MASK;
        // Collected even for tables without a texture, since the list must have one entry for each
        // position. It is written as soon as one table of the object uses textures.
        coordinates.push_back(UndoMapping(table->material, vertex.uv[0]));
    });
    if (isTextured)
        WriteArrayChunk(file, CHUNK_TEXTURE_COORDS, coordinates);
}

// Face numbers count on from table to table.
void WriteFaceMaterials(T_RFILE* file, const t_object* object)
{
    uint32_t number = 0;
    for (const t_vt* table : *object->vertexTables)
    {
        if (!table->vertices || !HasFaces(table))
            continue;
        std::vector<uint16_t> faces(table->faceCount);
        // A first table with 2 faces gets 0 and 1, the next one with 3 gets 2, 3 and 4. This
        // matches WriteFaces only because both skip the same tables.
        for (uint16_t& face : faces)
            face = static_cast<uint16_t>(number++);
        StartChunk(file, CHUNK_FACE_MATERIAL);
        // The table's name links its faces to a material.
        WriteText(file, table->name);
        WriteValues(file, static_cast<uint16_t>(faces.size()));
        WriteStruct(file, faces.data(), static_cast<uint32_t>(faces.size() * sizeof(uint16_t)));
        EndChunk(file);
    }
}

void WriteFaces(T_RFILE* file, const t_object* object)
{
    std::vector<T_VIT_ENTRY> faces;
    std::vector<uint32_t>    smoothing;
    uint32_t                 firstVertex = 0;
    for (const t_vt* table : *object->vertexTables)
    {
        if (!table->vertices)
            continue;
        for (uint32_t i = 0; HasFaces(table) && i < table->faceCount; ++i)
        {
            // The face is copied, so the shift of its corners stays out of the running scene.
            T_VIT_ENTRY& face = faces.emplace_back(table->faces[i]);
            // Corners count within their table, in the file within the whole mesh. After a table
            // with 4 vertices, a face 0, 1, 2 becomes 4, 5, 6.
            for (uint16_t& corner : face.corners)
                corner = static_cast<uint16_t>(corner + firstVertex);
            face.flags = 0;
            smoothing.push_back(table->smoothingMask);
        }
        // Moves on for a table without faces too, because its vertices were written as well.
        firstVertex += table->vertexCount;
    }
    if (faces.empty())
        return;
    StartChunk(file, CHUNK_FACES);
    WriteValues(file, static_cast<uint16_t>(faces.size()));
    WriteStruct(file, faces.data(), static_cast<uint32_t>(faces.size() * sizeof(T_VIT_ENTRY)));
    // Materials and smoothing are parts of the face chunk, so both come before it is closed.
    // Smoothing has one mask for each face, in the order of the faces, and no count of its own.
    WriteFaceMaterials(file, object);
    StartChunk(file, CHUNK_SMOOTHING);
    WriteStruct(file, smoothing.data(), static_cast<uint32_t>(smoothing.size() * sizeof(uint32_t)));
    EndChunk(file);
    EndChunk(file);
}

void WriteObject(T_RFILE* file, const t_object* object)
{
    const FMATRIX& matrix = object->relativeMatrix;
    StartChunk(file, CHUNK_OBJECT);
    WriteText(file, object->name);
    StartChunk(file, CHUNK_MESH);
    WritePositions(file, object);
    WriteTextureCoords(file, object);
    // Three axes and the position, 12 floats in all. The positions above are in the world, so a
    // reader needs this to find the object's own axes.
    WriteValueChunk(file, CHUNK_PLACEMENT, AxisOf(matrix, 0), AxisOf(matrix, 1), AxisOf(matrix, 2), PositionOf(matrix));
    WriteFaces(file, object);
    EndChunk(file);
    EndChunk(file);
}

// --- The keyframer: a node without animation for each object

template <class... Values>
void WriteSingleKey(T_RFILE* file, uint16_t tag, const Values&... values)
{
    constexpr uint8_t  unused[8] = {};
    constexpr uint16_t noFlags = 0;
    constexpr uint32_t frame = 0, count = 1;
    // A track is 2 bytes of flags, 8 unused ones and the number of keys; each key is its frame,
    // its flags and its value. For a position that makes 14 + 6 + 12 = 32 bytes of content.
    WriteValueChunk(file, tag, noFlags, unused, count, frame, noFlags, values...);
}

void WriteNode(T_RFILE* file, const t_object* object)
{
    constexpr uint16_t revision = 5, noFlags = 0;
    constexpr uint32_t first = 0, last = 100;
    constexpr fvector  zero = {};
    StartChunk(file, CHUNK_KEYFRAMER_HEADER);
    WriteValues(file, revision);
    WriteText(file, "MAXSCENE");
    WriteValues(file, last);
    EndChunk(file);
    WriteValueChunk(file, CHUNK_SEGMENT, first, last);
    WriteValueChunk(file, CHUNK_CURRENT_FRAME, first);

    StartChunk(file, CHUNK_OBJECT_NODE);
    WriteValueChunk(file, CHUNK_NODE_ID, object->objectNumber);
    StartChunk(file, CHUNK_NODE_HEADER);
    WriteText(file, object->name);
    // The node finds its mesh by the name just written. Only objects directly below the root are
    // saved, so none has a parent.
    WriteValues(file, noFlags, noFlags, NO_PARENT_NODE);
    EndChunk(file);
    WriteValueChunk(file, CHUNK_PIVOT, zero);
    WriteSingleKey(file, CHUNK_POSITION_TRACK, zero);
    WriteSingleKey(file, CHUNK_ROTATION_TRACK, 0.0f, zero);
    WriteSingleKey(file, CHUNK_SCALE_TRACK, zero);
    EndChunk(file);
}

// Those without geometry, such as an animated camera's target, would be nothing but empty objects there.
std::vector<const t_object*> SavedObjects(const t_scene* scene)
{
    std::vector<const t_object*> objects;
    for (const t_object* object : ChildrenOf(&scene->root))
        if (SizeOf(object).vertices > 0)
            objects.push_back(object);
    return objects;
}

void WriteSceneChunks(T_RFILE* file, const t_scene* scene)
{
    // Meshes and nodes are written from the same list, so each saved mesh gets a node.
    const std::vector<const t_object*> objects = SavedObjects(scene);
    StartChunk(file, CHUNK_SCENE_FILE);
    WriteValueChunk(file, CHUNK_FILE_VERSION, SCENE_FILE_VERSION);
    StartChunk(file, CHUNK_CONTENT);
    WriteValueChunk(file, CHUNK_CONTENT_VERSION, SCENE_FILE_VERSION);
    for (const T_MATERIAL* material : scene->materials)
    {
        StartChunk(file, CHUNK_MATERIAL);
        WriteMaterialContent(file, material);
        EndChunk(file);
    }
    WriteValueChunk(file, CHUNK_SCALE, 1.0f);
    for (const t_object* object : objects)
        WriteObject(file, object);
    StartChunk(file, CHUNK_KEYFRAMER);
    for (const t_object* object : objects)
        WriteNode(file, object);
    EndChunk(file);
    EndChunk(file);
    EndChunk(file);
}

// Counts are 16-bit.
bool FitsIntoFile(const t_scene* scene)
{
    constexpr uint32_t most = 65535;
    for (const t_object* object : ChildrenOf(&scene->root))
    {
        // The limit is for the object as a whole, not for each table: two tables with 40000
        // vertices each make 80000 and are refused.
        const T_MESH_SIZE size = SizeOf(object);
        if (size.vertices <= most && size.faces <= most)
            continue;
        myprintf(0, "Scene %s can't be saved: object %s has more than 65535 vertices or faces", scene->name, object->name);
        return false;
    }
    return true;
}
}

// The collision database first: the scene file is then newer, and the next load builds it anew.
bool SaveSceneFile(t_scene* scene)
{
    // SaveResource comes back here through RESOURCE_COMMAND_SAVE, then with a path as the name,
    // and goes on below. Without the test for the backslash the two would call each other without
    // end.
    if (scene->file.text && !strchr(scene->name, '\\'))      // only during a save through the resource layer is its name a path
        return SaveResource(scene) != 0;
    // Before anything is written, so that a scene that doesn't fit leaves the collision database
    // alone too.
    if (!FitsIntoFile(scene))
        return false;
    WriteCollisionDataBase(scene);
    return WriteChunkFile(scene->name, [scene](T_RFILE* file) { WriteSceneChunks(file, scene); });
}
