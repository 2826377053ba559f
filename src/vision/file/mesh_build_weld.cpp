// Vertices of a mesh that lie in one place become one.
#include <algorithm>
#include <cmath>
#include <numeric>
#include <unordered_map>

#include "exec/core/log.h"
#include "vision/file/mesh_build.h"

namespace
{
constexpr float FARTHEST = 1.0e10f;         // no world is that large: the exporter failed

// Sets of vertices that became one. The lowest number stands for the set.
class cVertexSets
{
public:
    explicit cVertexSets(size_t count) : m_parent(count) { std::iota(m_parent.begin(), m_parent.end(), uint16_t{0}); }

    // Follows the parents up to the one that is its own and shortens the path on the way: with 5
    // under 3 and 3 under 1, Find(5) puts 5 directly under 1 and returns 1.
    uint16_t Find(uint16_t vertex)
    {
        while (m_parent[vertex] != vertex)
            vertex = m_parent[vertex] = m_parent[m_parent[vertex]];
        return vertex;
    }

    // Links the roots, not the vertices, so whole sets merge, and joining two of the same set
    // changes nothing. The lower root wins; Compact depends on that.
    void Join(uint16_t a, uint16_t b)
    {
        a = Find(a);
        b = Find(b);
        m_parent[std::max(a, b)] = std::min(a, b);
    }

private:
    std::vector<uint16_t> m_parent;
};

// Finds vertices that may lie within reach of a point. Cells are so much larger that one is mostly enough.
class cVertexCells
{
public:
    // The lower limit keeps the division by the cell size away from zero when the reach is 0. A
    // reach of 0.01 gives cells of 0.08.
    cVertexCells(float reach, size_t vertices) : m_reach(reach), m_cell(std::max(8.0f * reach, 1.0e-3f)), m_next(vertices)
    {
        m_first.reserve(vertices);
    }

    // Each cell is a chain with the latest vertex in front: after 4 and then 9 in one cell,
    // m_first gives 9, m_next[9] is 4 and m_next[4] is NONE. The old front must be saved in m_next
    // before it is replaced. A vertex may be added only once.
    void Add(uint16_t vertex, const fvector& p)
    {
        const auto [first, isNew] = m_first.try_emplace(Key(Number(p.x), Number(p.y), Number(p.z)), vertex);
        m_next[vertex] = isNew ? NONE : first->second;
        first->second = vertex;
    }

    template <class Function>
    void VisitNear(const fvector& p, const Function& function) const
    {
        // Walks the cells that the cube around the point touches. The function gets candidates,
        // some beyond reach, and could get one twice when two of these cells share a key.
        for (int64_t x = Number(p.x - m_reach); x <= Number(p.x + m_reach); ++x)
            for (int64_t y = Number(p.y - m_reach); y <= Number(p.y + m_reach); ++y)
                for (int64_t z = Number(p.z - m_reach); z <= Number(p.z + m_reach); ++z)
                    VisitCell(Key(x, y, z), function);
    }

private:
    static constexpr uint32_t NONE = 0xFFFFFFFF;

    // Floor, unlike a plain cast, keeps -0.5 and 0.5 in different cells. Coordinates up to
    // FARTHEST give at most about 1e13, which fits the integer; larger ones have to be kept out by
    // the caller.
    int64_t Number(float coordinate) const { return static_cast<int64_t>(std::floor(coordinate / m_cell)); }

    // Distant cells may share a key: the distance decides in any case.
    static uint64_t Key(int64_t x, int64_t y, int64_t z)
    {
        return static_cast<uint64_t>(x) * 0x9E3779B97F4A7C15u ^ static_cast<uint64_t>(y) * 0xC2B2AE3D27D4EB4Fu ^ static_cast<uint64_t>(z);
    }

    template <class Function>
    void VisitCell(uint64_t key, const Function& function) const
    {
        const auto first = m_first.find(key);
        for (uint32_t vertex = first == m_first.end() ? NONE : first->second; vertex != NONE; vertex = m_next[vertex])
            function(static_cast<uint16_t>(vertex));
    }

    float m_reach;
    float m_cell;
    std::unordered_map<uint64_t, uint32_t> m_first;
    std::vector<uint32_t>                  m_next;
};

bool SameMapping(const T_MATERIAL* a, const T_MATERIAL* b)
{
    if (a == b)
        return true;
    // A missing texture agrees with any other; then only scale, offset and angle decide.
    const T_TEXTURE *first = a->stages[0], *second = b->stages[0];
    return (!first || !second || first == second) && a->uScale == b->uScale && a->vScale == b->vScale && a->uOffset == b->uOffset &&
           a->vOffset == b->vOffset && a->angle == b->angle;
}

// Vertices that materials with different mappings use keep their texture coordinates to themselves.
std::vector<bool> FindMixedVertices(const T_FILE_MESH& mesh)
{
    std::vector<const T_MATERIAL*> user(mesh.positions.size());
    std::vector<bool>              isMixed(mesh.positions.size());
    for (const T_MAT_GROUP& group : mesh.groups)
    {
        for (const uint16_t face : group.faces)
        {
            for (const uint16_t corner : mesh.faces[face].corners)
            {
                // No user yet means no conflict. Once set, the mark stays, whatever materials
                // follow.
                isMixed[corner] = isMixed[corner] || (user[corner] && !SameMapping(user[corner], group.material));
                user[corner] = group.material;
            }
        }
    }
    return isMixed;
}

// Coordinates are joined only after the positions of the same pair, so each set of coordinates
// lies within one set of positions. WeldMesh needs this to give a vertex a single position.
struct T_WELD
{
    cVertexSets positions;
    cVertexSets coordinates;
};

T_WELD FindCoincidentVertices(const T_MESH_BUILD* build, float tolerance)
{
    const T_FILE_MESH&      mesh = build->mesh;
    const auto              count = static_cast<uint16_t>(mesh.positions.size());
    const std::vector<bool> isMixed = FindMixedVertices(mesh);
    T_WELD                  weld = {cVertexSets(count), cVertexSets(count)};
    // The tolerance is a squared distance, the reach a plain one: 0.0001 gives 0.01.
    cVertexCells            cells(std::sqrt(tolerance), count);
    bool                    isSound = true;
    for (uint16_t vertex = 0; vertex < count; ++vertex)
    {
        const fvector& position = mesh.positions[vertex];
        if (std::max({std::fabs(position.x), std::fabs(position.y), std::fabs(position.z)}) > FARTHEST)
        {
            isSound = false;
            // Such a vertex never enters the cells and so stays a set of its own; the faces that
            // use it remain valid.
            continue;
        }
        // The vertex is added only after the visit, so it meets lower numbers alone and never
        // itself.
        cells.VisitNear(position, [&](uint16_t other)
        {
            const fvector way = mesh.positions[other] - position;
            if (FDotProduct(way, way) > tolerance)
                return;
            // Joining carries on from neighbour to neighbour: at a reach of 0.01, vertices at 0,
            // 0.008 and 0.016 all become one, though the outer two are farther apart.
            weld.positions.Join(vertex, other);
            if (mesh.uv.empty() || isMixed[vertex] || isMixed[other])
                return;
            const float u = mesh.uv[vertex][0] - mesh.uv[other][0], v = mesh.uv[vertex][1] - mesh.uv[other][1];
            if (u * u + v * v < tolerance)
                weld.coordinates.Join(vertex, other);
        });
        cells.Add(vertex, position);
    }
    if (!isSound)
        ENGINE_FAULT("Export problem on object '%s', try to reexport the scene", build->object->name);
    return weld;
}

// Keeps the entries that stand for their sets. Gives each vertex the place of its own.
template <class Entry>
std::vector<uint16_t> Compact(std::vector<Entry>* entries, cVertexSets* sets)
{
    // Roots {0,1,0,3} give the places {0,1,0,2}. A root is the lowest of its set, so its place is
    // known before the others ask for it, and kept never passes vertex, so no entry is overwritten
    // before it is read.
    std::vector<uint16_t> placeOf(entries->size());
    uint16_t              kept = 0;
    for (uint16_t vertex = 0; vertex < placeOf.size(); ++vertex)
    {
        const uint16_t first = sets->Find(vertex);
        if (first == vertex)
            (*entries)[kept] = (*entries)[vertex];
        placeOf[vertex] = first == vertex ? kept++ : placeOf[first];
    }
    entries->resize(kept);
    return placeOf;
}
}

void WeldMesh(T_MESH_BUILD* build, float tolerance)
{
    T_FILE_MESH&                mesh = build->mesh;
    T_WELD                      weld = FindCoincidentVertices(build, tolerance);
    const std::vector<uint16_t> position = Compact(&mesh.positions, &weld.positions);
    if (mesh.uv.empty())
    {
        for (T_MESH_FACE& face : mesh.faces)
            for (uint16_t& corner : face.corners)
                corner = position[corner];
    }
    else
    {
        // From here on a vertex is an entry of uv, and positionOf leads from it to its position.
        // Without coordinates the faces refer to positions directly.
        const std::vector<uint16_t> vertex = Compact(&mesh.uv, &weld.coordinates);
        build->positionOf.resize(mesh.uv.size());
        for (size_t old = 0; old < vertex.size(); ++old)
            build->positionOf[vertex[old]] = position[old];
        for (T_MESH_FACE& face : mesh.faces)
            for (uint16_t& corner : face.corners)
                corner = vertex[corner];
    }
    const T_MESH_DESC whole = DescribeMesh(*build);
    KeepFaces(&mesh, [&](const T_MESH_FACE& face)
    {
        const uint32_t a = whole.PositionOf(face.corners[0]), b = whole.PositionOf(face.corners[1]), c = whole.PositionOf(face.corners[2]);
        // Compared by position, because corners with different coordinates can lie in one place:
        // positions 2, 2 and 3 leave no area, even if the three vertices differ.
        return a != b && b != c && c != a;
    });
}
