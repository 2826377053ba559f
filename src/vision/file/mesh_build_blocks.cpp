// Large meshes are cut along a grid, so that only what is near is drawn.
#include <algorithm>

#include "vision/collision/collision_blocks.h"
#include "vision/file/mesh_build.h"
#include "vuzivov/matrix.h"

namespace
{
using T_CELL = std::array<int32_t, 3>;

T_CELL CellOf(const T_BLOCK_GRID& grid, const fvector& point)
{
    T_CELL cell;
    GetBlockCoords(&grid, &point, &cell[0], &cell[1], &cell[2]);
    return cell;
}

// Takes the box around all positions and lays cells of 128 over it. There has to be at least one
// position, which CutMeshObject ensures by refusing a mesh without faces. The margin gives a flat
// mesh some depth and keeps its outermost corners off the border: heights that are all 5 become a
// box from 4 to 6.
T_BLOCK_GRID MakeGrid(const T_FILE_MESH& mesh)
{
    constexpr float edge = 128.0f, margin = 1.0f;       // metres
    fvector low = mesh.positions[0], high = low;
    for (const fvector& p : mesh.positions)
    {
        low = {std::min(low.x, p.x), std::min(low.y, p.y), std::min(low.z, p.z)};
        high = {std::max(high.x, p.x), std::max(high.y, p.y), std::max(high.z, p.z)};
    }
    low -= {margin, margin, margin};
    high += {margin, margin, margin};
    T_BLOCK_GRID grid = {};
    InitBlockGrid(&grid, &low, &high, edge);
    return grid;
}

// Each face belongs to the first cell that holds one of its corners.
std::map<T_CELL, std::vector<uint16_t>> SortFaces(const T_MESH_BUILD& build, const T_BLOCK_GRID& grid)
{
    const T_MESH_DESC mesh = DescribeMesh(build);
    std::map<T_CELL, std::vector<uint16_t>> cells;
    for (size_t face = 0; face < mesh.faces.size(); ++face)
    {
        const auto cellOfCorner = [&](int corner)
        {
            return CellOf(grid, mesh.positions[mesh.PositionOf(mesh.faces[face].corners[corner])]);
        };
        // Cells compare by x index, then y, then z, so corners in {2,0,0}, {1,5,0} and {1,3,7} put
        // the face into {1,3,7}. Each face is listed once, in rising order, and a cell without
        // faces gets no entry.
        cells[std::min({cellOfCorner(0), cellOfCorner(1), cellOfCorner(2)})].push_back(static_cast<uint16_t>(face));
    }
    return cells;
}

t_object* CreateBlockObject(T_SCENE_LOADER& loader, const t_object* whole, const T_BLOCK_GRID& grid, const T_CELL& cell, uint32_t number)
{
    // Room for MOST_NAME characters, the ten digits of the largest number and the closing zero.
    // Block 3 of "Ground" is called "Ground03".
    char name[MOST_NAME + 16];
    snprintf(name, sizeof(name), "%s%02lu", whole->name, static_cast<unsigned long>(number));
    T_OBJECT_INIT init;
    SetDefaultObjectInit(&init);
    init.flags = OBJ_INHERIT_V | OBJ_SPHERE_TEST | (whole->objectFlags & (OBJ_FROZEN | OBJ_HIDDEN));
    // With an origin of -1, a cell of 128 and a halfCell of 64, index 2 has its middle at -1 + 256
    // + 64 = 319.
    const auto middle = [&](float origin, int32_t index) { return origin + static_cast<float>(index) * grid.cell + grid.halfCell; };
    PositionOf(init.matrix) = {middle(grid.origin.x, cell[0]), middle(grid.origin.y, cell[1]), middle(grid.origin.z, cell[2])};
    t_object* block = CreateSubObject(&loader.scene->root, name, &init);
    block->collisionType = whole->collisionType;
    return block;
}

// The part of a list that the numbers name, in their order.
template <class T>
std::vector<T> Select(std::span<const T> all, const std::vector<uint16_t>& numbers)
{
    // Every number has to lie within the list. Callers spell out T because it can't be deduced
    // from a vector that is passed for a span.
    std::vector<T> selected;
    for (const uint16_t number : numbers)
        selected.push_back(all[number]);
    return selected;
}

// Numbers what is marked anew and returns the old numbers in order.
std::vector<uint16_t> NumberUsed(std::vector<uint16_t>* marks)
{
    // Marks {0,1,0,1,1} become {0,0,0,1,2} and the result is {1,3,4}. An unmarked entry stays 0,
    // which is also the first new number, so afterwards the marks may only be read for what was
    // marked.
    std::vector<uint16_t> used;
    for (size_t old = 0; old < marks->size(); ++old)
    {
        if (!(*marks)[old])
            continue;
        (*marks)[old] = static_cast<uint16_t>(used.size());
        used.push_back(static_cast<uint16_t>(old));
    }
    return used;
}

struct T_MESH_BLOCK
{
    T_MESH_BUILD          build;
    std::vector<uint16_t> positions;            // numbers in the whole mesh
};

T_MESH_BLOCK TakePart(const T_MESH_BUILD& whole, t_object* block, const std::vector<uint16_t>& faces)
{
    const T_MESH_DESC     mesh = DescribeMesh(whole);
    // Vertices and positions are marked apart, since several vertices can share one position.
    // After NumberUsed both lists turn old numbers into those of the part.
    std::vector<uint16_t> vertexMarks(mesh.VertexCount()), positionMarks(mesh.positions.size());
    for (const uint16_t face : faces)
        for (const uint16_t corner : mesh.faces[face].corners)
            vertexMarks[corner] = positionMarks[mesh.PositionOf(corner)] = 1;
    const std::vector<uint16_t> vertices = NumberUsed(&vertexMarks);

    T_MESH_BLOCK part = {{whole.scene, block, {}, {}}, NumberUsed(&positionMarks)};
    T_FILE_MESH& out = part.build.mesh;
    out.format = whole.mesh.format;
    out.positions = Select<fvector>(whole.mesh.positions, part.positions);
    out.faces = Select<T_MESH_FACE>(whole.mesh.faces, faces);
    out.smoothing = Select<uint32_t>(whole.mesh.smoothing, faces);
    if (!whole.mesh.uv.empty())
        out.uv = Select<std::array<float, 2>>(whole.mesh.uv, vertices);
    // Filled even when the whole mesh has no such table, so a part can always be read by vertex.
    // Vertices that shared a position in the whole still share it here.
    for (const uint16_t vertex : vertices)
        part.build.positionOf.push_back(positionMarks[mesh.PositionOf(vertex)]);
    for (T_MESH_FACE& face : out.faces)
        for (uint16_t& corner : face.corners)
            corner = vertexMarks[corner];

    // The size is taken before the entry goes in, so faces {3,8} get the numbers 0 and 1, the
    // order in which Select copied them.
    std::map<uint16_t, uint16_t> numberOf;
    for (const uint16_t face : faces)
        numberOf.emplace(face, static_cast<uint16_t>(numberOf.size()));
    for (const T_MAT_GROUP& group : whole.mesh.groups)
    {
        T_MAT_GROUP own = {group.material, {}};
        for (const uint16_t face : group.faces)
            if (const auto found = numberOf.find(face); found != numberOf.end())
                own.faces.push_back(found->second);
        // A material without faces in this block would only leave an empty group.
        if (!own.faces.empty())
            out.groups.push_back(std::move(own));
    }
    return part;
}
}

bool CutMeshObject(T_SCENE_LOADER& loader, const T_MESH_BUILD& build, const cMeshNormals& normals)
{
    if (build.mesh.faces.empty() || build.object->objectFlags & OBJ_LOD_GROUP)
        return false;
    const T_BLOCK_GRID grid = MakeGrid(build.mesh);
    if (grid.total <= 1)
        return false;
    uint32_t number = 0;
    for (const auto& [cell, faces] : SortFaces(build, grid))
    {
        const T_MESH_BLOCK    part = TakePart(build, CreateBlockObject(loader, build.object, grid, cell, ++number), faces);
        std::vector<fvector> ownNormals;
        BuildMeshTables(loader, part.build, normals.SmoothingUnion(), [&](uint32_t bit)
        {
            // The normals have to match the positions of the whole mesh one to one. Each call
            // refills the same vector, so a returned pointer holds only until the next call.
            ownNormals = Select<fvector>({normals.OfGroup(bit), build.mesh.positions.size()}, part.positions);
            return ownNormals.data();
        });
    }
    return true;
}
