#include "levels_of_detail.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <numeric>
#include <span>

namespace
{
struct T_LEVEL
{
    int   below;        // percent of the view's height, as the game measures a truck with its shadow
    float cell;         // metres: about two pixels at that size
    bool  hasPipes;     // those thinner than a cell; else they are left out
};
constexpr T_LEVEL LEVELS[] = {{45, 0.09f, true}, {20, 0.2f, false}};

// Where the picture of a face has a point that lies beside its corners.
void MoveTexture(const T_MODEL_MESH& mesh, const T_MODEL_FACE& face, T_MODEL_VERTEX* vertex)
{
    const T_MODEL_VERTEX &a = mesh.vertices[face.corners[0]], &b = mesh.vertices[face.corners[1]], &c = mesh.vertices[face.corners[2]];
    const fvector         ab = b.position - a.position, ac = c.position - a.position, to = vertex->position - a.position;
    const float           bb = FDotProduct(ab, ab), bc = FDotProduct(ab, ac), cc = FDotProduct(ac, ac), area = bb * cc - bc * bc;
    if (area <= 0)
        return;
    const float toB = FDotProduct(to, ab), toC = FDotProduct(to, ac);
    const float alongB = (cc * toB - bc * toC) / area, alongC = (bb * toC - bc * toB) / area;
    vertex->u = a.u + alongB * (b.u - a.u) + alongC * (c.u - a.u);
    vertex->v = a.v + alongB * (b.v - a.v) + alongC * (c.v - a.v);
}

float AreaOf(const T_MODEL_MESH& mesh, const T_MODEL_FACE& face)
{
    const fvector& a = mesh.vertices[face.corners[0]].position;
    const fvector  normal = FCrossProduct(mesh.vertices[face.corners[1]].position - a, mesh.vertices[face.corners[2]].position - a);
    return FVectorNorm(&normal) / 2;
}

// For each corner the largest face that it belongs to.
std::vector<const T_MODEL_FACE*> FindLargestFaces(const T_MODEL_MESH& mesh)
{
    std::vector<const T_MODEL_FACE*> largest(mesh.vertices.size());
    std::vector<float>               areas(mesh.vertices.size(), -1);
    for (const T_MODEL_FACE& face : mesh.faces)
    {
        const float area = AreaOf(mesh, face);
        for (const uint32_t corner : face.corners)
            if (area > areas[corner])
            {
                areas[corner] = area;
                largest[corner] = &face;
            }
    }
    return largest;
}

// For each face the number of its piece: those that share a corner are one.
std::vector<uint32_t> FindPieces(const T_MODEL_MESH& mesh)
{
    std::vector<uint32_t> next(mesh.vertices.size());
    std::iota(next.begin(), next.end(), 0);
    const auto pieceOf = [&next](uint32_t vertex)
    {
        while (next[vertex] != vertex)
            vertex = next[vertex] = next[next[vertex]];
        return vertex;
    };
    for (const T_MODEL_FACE& face : mesh.faces)
        for (const uint32_t corner : face.corners)
            next[pieceOf(corner)] = pieceOf(face.corners[0]);
    std::vector<uint32_t> pieces;
    for (const T_MODEL_FACE& face : mesh.faces)
        pieces.push_back(pieceOf(face.corners[0]));
    return pieces;
}

// Whether each face belongs to a pipe that is thinner than a cell, such as a wiper: of those, splinters would be left.
std::vector<bool> FindThinPipes(const T_MODEL_MESH& mesh, float cell)
{
    struct T_PIECE { int faces = 0; float area = 0; fvector low, high; };
    constexpr int               fewestFaces = 8;
    constexpr float             shortest = 2.4f;        // cells; headlamps are shorter
    const std::vector<uint32_t> numbers = FindPieces(mesh);
    std::map<uint32_t, T_PIECE> pieces;
    for (size_t i = 0; i < mesh.faces.size(); ++i)
    {
        const T_MODEL_FACE& face = mesh.faces[i];
        const auto [entry, isNew] = pieces.try_emplace(numbers[i]);
        T_PIECE& piece = entry->second;
        if (isNew)
            piece.low = piece.high = mesh.vertices[face.corners[0]].position;
        ++piece.faces;
        piece.area += AreaOf(mesh, face);
        for (const uint32_t corner : face.corners)
        {
            const fvector& place = mesh.vertices[corner].position;
            piece.low = {std::min(piece.low.x, place.x), std::min(piece.low.y, place.y), std::min(piece.low.z, place.z)};
            piece.high = {std::max(piece.high.x, place.x), std::max(piece.high.y, place.y), std::max(piece.high.z, place.z)};
        }
    }
    std::vector<bool> isThin;
    for (const uint32_t number : numbers)
    {
        const T_PIECE& piece = pieces[number];
        const float    length = FDist(&piece.low, &piece.high);
        isThin.push_back(piece.faces >= fewestFaces && length > shortest * cell && piece.area < length * cell);
    }
    return isThin;
}

// Vertex clustering: all corners of one material in a cell of a grid move to their mean, and faces without area go.
// What lies on the panels stands off by more than those may bulge, so that no lamp or grille sinks into them.
class cCoarseMesh
{
public:
    cCoarseMesh(const T_MODEL_MESH& fine, float cell, std::span<const uint16_t> onPanels)
        : m_fine(fine), m_cell(cell), m_onPanels(onPanels), m_largest(FindLargestFaces(fine)) {}

    // All of those that AddClustered gets afterwards.
    void Gather(const T_MODEL_FACE& face)
    {
        for (int corner = 0; corner < 3; ++corner)
        {
            T_CLUSTER* cluster = ClusterOf(face, corner);
            *cluster = {cluster->sum + m_fine.vertices[face.corners[corner]].position, cluster->count + 1};
        }
    }

    void AddClustered(const T_MODEL_FACE& face)
    {
        const T_CORNERS corners = {ClusterOf(face, 0), ClusterOf(face, 1), ClusterOf(face, 2)};
        if (corners[0] != corners[1] && corners[1] != corners[2] && corners[2] != corners[0])
            Add(face, corners);
    }

    void AddUnchanged(const T_MODEL_FACE& face) { Add(face, {}); }

    T_MODEL_MESH mesh;

private:
    struct T_CLUSTER { fvector sum; float count; };
    using T_CORNERS = std::array<const T_CLUSTER*, 3>;      // null where a corner keeps its place

    T_CLUSTER* ClusterOf(const T_MODEL_FACE& face, int corner)
    {
        const fvector& p = m_fine.vertices[face.corners[corner]].position;
        return &m_clusters[{std::lround(p.x / m_cell), std::lround(p.y / m_cell), std::lround(p.z / m_cell), face.material}];
    }

    fvector StandOff(const fvector& place) const
    {
        constexpr float cab = -1.7f, distance = 0.35f;      // its middle, and cells
        const fvector   outwards = place - fvector{0, place.y < cab ? 0 : cab, 1.3f};      // the cab's rear wall has louvres
        return outwards * (distance * m_cell / FVectorNorm(&outwards));
    }

    void AddVertex(const T_MODEL_FACE& face, int corner, const T_CLUSTER* cluster)
    {
        const uint32_t  number = face.corners[corner];
        T_MODEL_VERTEX& vertex = mesh.vertices.emplace_back(m_fine.vertices[number]);
        if (cluster)
            vertex.position = cluster->sum * (1 / cluster->count);
        MoveTexture(m_fine, *m_largest[number], &vertex);
        if (std::ranges::count(m_onPanels, face.material) > 0)
            vertex.position += StandOff(vertex.position);       // with its texture: beside that, the picture has other parts
    }

    void Add(T_MODEL_FACE face, const T_CORNERS& corners)
    {
        for (int corner = 0; corner < 3; ++corner)
        {
            const auto next = static_cast<uint32_t>(mesh.vertices.size());
            const auto [entry, isNew] = m_taken.try_emplace({face.corners[corner], corners[corner]}, next);
            if (isNew)
                AddVertex(face, corner, corners[corner]);
            face.corners[corner] = entry->second;
        }
        mesh.faces.push_back(face);
    }

    const T_MODEL_MESH&                                       m_fine;
    const float                                               m_cell;
    const std::span<const uint16_t>                           m_onPanels;
    const std::vector<const T_MODEL_FACE*>                    m_largest;
    std::map<std::array<long, 4>, T_CLUSTER>                  m_clusters;
    std::map<std::pair<uint32_t, const T_CLUSTER*>, uint32_t> m_taken;      // the new number of an old vertex in that cluster
};

T_MODEL_MESH Coarsen(const T_MODEL_MESH& mesh, const T_LEVEL& level, std::span<const uint16_t> onPanels)
{
    const std::vector<bool> isThin = FindThinPipes(mesh, level.cell);
    cCoarseMesh             coarse(mesh, level.cell, onPanels);
    for (size_t i = 0; i < mesh.faces.size(); ++i)
        if (!isThin[i])
            coarse.Gather(mesh.faces[i]);
    for (size_t i = 0; i < mesh.faces.size(); ++i)
    {
        if (!isThin[i])
            coarse.AddClustered(mesh.faces[i]);
        else if (level.hasPipes)
            coarse.AddUnchanged(mesh.faces[i]);
    }
    return std::move(coarse.mesh);
}

// Small parts keep their one level, but for what lies on the panels.
bool IsWorthCoarsening(const T_MODEL_OBJECT& part, std::span<const uint16_t> onPanels)
{
    constexpr size_t fewFaces = 200;
    const auto       isOnPanel = [onPanels](const T_MODEL_FACE& face) { return std::ranges::count(onPanels, face.material) > 0; };
    return part.mesh.faces.size() > fewFaces || std::ranges::any_of(part.mesh.faces, isOnPanel);
}
}

void AddLevelsOfDetail(T_MODEL_SCENE* scene, const std::string& name, std::span<const uint16_t> onPanels)
{
    const std::deque<T_MODEL_OBJECT> originals = scene->objects;
    const std::string                first = name + "1";
    for (T_MODEL_CAMERA& camera : scene->cameras)
        camera.parent = camera.parent == name ? first : camera.parent;
    for (T_MODEL_OBJECT& object : scene->objects)
        object.parent = object.parent == name ? first : object.parent;
    T_MODEL_OBJECT& finest = *std::ranges::find(scene->objects, name, &T_MODEL_OBJECT::name);
    finest.name = first;
    finest.parent = name;
    finest.properties += "INHERIT_LOD=1\n";
    scene->AddObject(name).kind = MODEL_KIND::LOD_GROUP;

    int number = 0;
    for (const T_LEVEL& level : LEVELS)
    {
        finest.properties += "LOD_SIZE=" + std::to_string(number++) + "," + std::to_string(level.below) + "\n";
        const std::string suffix = std::to_string(number + 1);
        for (const T_MODEL_OBJECT& part : originals)
        {
            if (part.name != name && (part.parent != name || !IsWorthCoarsening(part, onPanels)))
                continue;
            T_MODEL_MESH coarse = Coarsen(part.mesh, level, onPanels);
            if (coarse.faces.empty())
                continue;
            T_MODEL_OBJECT& copy = scene->AddObject(part.name + suffix, part.name == name ? name : name + suffix);
            copy.placement = part.placement;
            copy.mesh = std::move(coarse);
        }
    }
}
