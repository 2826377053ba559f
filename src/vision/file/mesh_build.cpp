// Makes an object's vertex tables of the mesh that the scene file has for it.
#include "vision/file/mesh_build.h"

#include <algorithm>
#include <numeric>

#include "exec/Platform/time.h"
#include "exec/core/log.h"
#include "exec/exec_base.h"
#include "picasso/picasso_base.h"
#include "vision/scene/vertex_table.h"
#include "vision/vision_base.h"

namespace
{
constexpr uint32_t LOG_TIMES = 3;

// Tells the log where the time of a slow scene goes.
class cBuildLog
{
public:
    // Both clocks start here: LogStep stops and restarts the one for steps, while the other runs
    // on until LogWhole.
    explicit cBuildLog(const t_object* object) : m_name(object->name)
    {
        myprintf(LOG_TIMES, "Creating object %s", m_name.c_str());
        StartTimeUnit(&m_whole);
        StartTimeUnit(&m_step);
    }

    // Since the last one, in microseconds. The text goes on with the time.
    uint32_t LogStep(const char* text)
    {
        char           time[64];
        const uint32_t elapsed = StopTimeUnit(&m_step);
        myprintf(LOG_TIMES, "%s%s", text, TimeUnit(elapsed, time));
        StartTimeUnit(&m_step);
        return elapsed;
    }

    void LogWhole(uint32_t weldTime, uint32_t normalTime)
    {
        // One second. An object that took 1,500,000 microseconds is also reported at level 0.
        constexpr uint32_t slow = 1000000;
        char               whole[64], weld[64], normals[64];
        const uint32_t     elapsed = StopTimeUnit(&m_whole);
        TimeUnit(elapsed, whole);
        TimeUnit(normalTime, normals);
        // 0 stands for a mesh that wasn't welded, and the weld time is left out then.
        if (weldTime)
            myprintf(LOG_TIMES, "Time Creating object %s  : %s (weld : %s,normals %s)", m_name.c_str(), whole,
                     TimeUnit(weldTime, weld), normals);
        else
            myprintf(LOG_TIMES, "Time Creating object %s  : %s (normals %s)", m_name.c_str(), whole, normals);
        if (elapsed > slow)
            myprintf(0, "---------------------------------- WARNING : object %s creation time : %s", m_name.c_str(), whole);
    }

private:
    std::string m_name;                 // the object may be cut up meanwhile
    T_TIMEUNIT  m_whole = {};
    T_TIMEUNIT  m_step = {};
};

// --- What the file left out or got wrong

void CompleteMesh(T_FILE_MESH* mesh)
{
    // Added entries are 0, and each 0 becomes 1, the first smoothing group. A face with mask 0
    // would belong to none of the bits that BuildGroupTables goes through.
    mesh->smoothing.resize(mesh->faces.size());
    for (uint32_t& mask : mesh->smoothing)
        mask = mask ? mask : 1;
    // Empty means a mesh without texture coordinates and stays so; a table that is too short is
    // filled up to one entry per vertex.
    if (!mesh->uv.empty())
        mesh->uv.resize(mesh->positions.size());
    // One group with the default material takes all faces, so later steps can rely on a first
    // group.
    if (mesh->groups.empty())
    {
        std::vector<uint16_t> all(mesh->faces.size());
        std::iota(all.begin(), all.end(), uint16_t{0});
        mesh->groups.push_back({GetDefaultMaterial(), std::move(all)});
    }
    // Comes last, when every face has its smoothing mask and a group. With 8 positions a face with
    // corner 8 is dropped, as the highest valid index is 7.
    KeepFaces(mesh, [mesh](const T_MESH_FACE& face)
    {
        return std::all_of(face.corners, face.corners + 3, [mesh](uint16_t corner) { return corner < mesh->positions.size(); });
    });
}

// --- Tables

// Programs light white vertices; without them the material's colour has to be there.
void WhitenVertices(t_vt* table)
{
    if (_PicassoBase->shaderLevel == 0)
        return;
    // Only the first three bytes are set; whatever follows them in the colour stays.
    for (uint32_t i = 0; i < table->vertexCount; ++i)
        std::fill_n(table->vertices[i].colour, 3, uint8_t{255});
}

// A mesh without faces is a line through its vertices.
t_vt* CreateLineTable(const T_MESH_BUILD& build, T_VERTICE* points)
{
    T_MATERIAL*     material = build.mesh.groups[0].material;
    const auto      vertices = static_cast<uint32_t>(build.mesh.positions.size());
    const T_VT_INIT init = {.format = (material->mode & ~uint32_t{VT_PRIMITIVE_MASK}) | VT_LINE | VT_INDEXED, .vertexCount = vertices,
                            .faceCount = vertices - 1, .smoothingMask = 1, .material = material};
    t_vt* table = CreateVertexTable(build.scene, build.object, &init);
    for (uint32_t i = 0; i < vertices; ++i)
        table->vertices[i].point = &points[i];
    for (uint32_t i = 0; i < table->faceCount; ++i)
        table->faces[i] = {{static_cast<uint16_t>(i), static_cast<uint16_t>(i + 1), 0}, 0};
    return table;
}

// Smoothing groups only matter for the normals: their tables go together as far as 16-bit indexes reach.
void BuildGroupTables(const T_MESH_BUILD& build, const T_MESH_DESC& mesh, const T_MESH_GROUP& group, uint32_t smoothingMask,
                      const T_NORMALS_OF_GROUP& normalsOf, T_VERTICE* points)
{
    t_vt* first = nullptr;
    for (uint32_t bits = smoothingMask; bits; bits &= bits - 1)
    {
        // The lowest bit that is set; the loop then clears it. A mask of 10 gives 2, then 8.
        const uint32_t bit = bits & -bits;
        t_vt*          table = CreateMeshTable(build.scene, build.object, mesh, group, bit, normalsOf(bit), points);
        if (!table)
            continue;
        // Counted and whitened before merging, because the table isn't used any more once it has
        // gone into the first one.
        build.object->faceCount += table->faceCount;
        WhitenVertices(table);
        // When merging fails, the new table stays on its own and becomes the one that later tables
        // are merged into.
        if (!first || !MergeVertexTables(table, first))
            first = table;
    }
}

// Nearer surfaces, such as markings on a road, come first.
void SortTablesByMaterial(t_object* object)
{
    t_List tables;
    InitSimpleList(&tables);
    // The object's list must be empty first, so that AddQueue can place each table by its priority
    // among those already back.
    TransferList(object->vertexTables, &tables);
    while (t_Node* table = SubHead(&tables))
    {
        table->priority = static_cast<t_vt*>(table)->material->zBias;
        AddQueue(object->vertexTables, table);
    }
}
}

// The texture coordinates are a view into the mesh's own vector, so a description holds only until
// the mesh changes. That is why one is made again for the tables instead of being kept. Objects
// with OBJ_KILL don't get the collision flag, even with a collision mesh.
T_MESH_DESC DescribeMesh(const T_MESH_BUILD& build)
{
    const T_FILE_MESH& mesh = build.mesh;
    const bool         isSolid = build.object->collisionType == COLLISION_MESH && !(build.object->objectFlags & OBJ_KILL);
    return {.format = mesh.format | (isSolid ? uint32_t{VT_COLLISION} : 0),
            .positions = mesh.positions,
            .positionOf = build.positionOf,
            .uv = {reinterpret_cast<const float(*)[2]>(mesh.uv.data()), mesh.uv.size()},
            .faces = mesh.faces,
            .smoothing = mesh.smoothing};
}

void BuildMeshTables(T_SCENE_LOADER& loader, const T_MESH_BUILD& build, uint32_t smoothingMask, const T_NORMALS_OF_GROUP& normalsOf)
{
    t_object* object = build.object;
    object->objectNumber = loader.objectNumber++;
    const T_MESH_DESC mesh = DescribeMesh(build);
    // Added once; the tables of all groups refer to these points.
    T_VERTICE*        points = AddMeshPositions(object, mesh);
    if (mesh.faces.empty() && !mesh.positions.empty())
        CreateLineTable(build, points);
    for (const T_MAT_GROUP& group : build.mesh.groups)
        BuildGroupTables(build, mesh, {group.material, group.faces}, smoothingMask, normalsOf, points);
    if (loader.flags & SCENE_LOAD_COLLISION)
        SortTablesByMaterial(object);
    ChooseVisibilityTest(object);
}

static void ReportEmptyObject(const t_object* object)
{
    constexpr uint32_t signal = 2;
    ENGINE_FAULT("Object %s is empty ! please remove it from max scene", object->name);
    PlaySystemSound(signal);
}

static void PrepareTextureCoords(T_MESH_BUILD* build, cBuildLog* log)
{
    if (build->mesh.uv.empty())
        return;
    // The split works on the coordinates as the mapping left them, so the two can't change places.
    MapMeshTextures(build);
    log->LogStep("----- Transform texture : ");
    SplitTextureRanges(build);
    log->LogStep("----- Checking texture coords: ");
}

static void BuildObjects(T_SCENE_LOADER& loader, const T_MESH_BUILD& build, const cMeshNormals& normals, cBuildLog* log)
{
    // Cutting is tried only with the flag. When it succeeds, its pieces replace the object, and
    // the loader's pointer is cleared so that nothing uses the removed one.
    if (loader.flags & SCENE_LOAD_BLOCKS && CutMeshObject(loader, build, normals))
    {
        log->LogStep("----- Cutting object : ");
        RemoveLoadedObject(loader, build.object);
        loader.object = nullptr;
        return;
    }
    // The function reads the normals by reference, which is enough as it is used only during this
    // call.
    BuildMeshTables(loader, build, normals.SmoothingUnion(), [&](uint32_t bit) { return normals.OfGroup(bit); });
    log->LogStep("----- Created vertex table : ");
}

void BuildMeshObject(T_SCENE_LOADER& loader)
{
    cBuildLog    log(loader.object);
    // The mesh is moved out, so the loader's own must not be read after this.
    T_MESH_BUILD build = {loader.scene, loader.object, std::move(loader.mesh), {}};
    const bool   welds = loader.flags & SCENE_LOAD_WELD && !build.mesh.faces.empty();
    CompleteMesh(&build.mesh);
    // Only reported: the steps below still run, and have to bear a mesh without vertices.
    if (build.mesh.positions.empty())
        ReportEmptyObject(build.object);
    PrepareTextureCoords(&build, &log);

    uint32_t weldTime = 0;
    if (welds)
    {
        // A negative tolerance counts as 0.
        WeldMesh(&build, std::max(_VisionBase.weldTolerance, 0.0f));
        weldTime = log.LogStep("----- Weld points : ");
    }
    // Welding may have changed the mesh, so the normals get a description made after it.
    const cMeshNormals normals(build.object, DescribeMesh(build));
    const uint32_t     normalTime = log.LogStep("----- Calculate Normals : ");
    BuildObjects(loader, build, normals, &log);
    log.LogWhole(weldTime, normalTime);
}
