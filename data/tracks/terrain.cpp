// The meshes of the land: strips behind the walls that follow the road, and squares beyond, larger towards the horizon.
#include <algorithm>
#include <cmath>
#include <map>
#include <stdexcept>
#include <utility>

#include "land.h"
#include "pictures.h"
#include "track_scene.h"

namespace
{
constexpr float SQUARE = 20;                    // near the road, metres
constexpr float NEAR = 120;                     // so far around the road the squares are small
constexpr float GROWTH = 1.2f, LARGEST = 70;    // then each is so much larger, up to this
constexpr float HORIZON = 1500;

constexpr float BANK_WIDTH = 20;                // behind the wall
constexpr float SEAM = 0.4f;                    // the bank begins so far below the verge's edge, which has more rows
constexpr float OVERLAP = 2.5f;                 // where bank and squares meet, one dives so far below the other

constexpr float WOODS_FROM = 240, ROCKS_FROM = 150;             // metres from the road, and above it
constexpr float COVER_PATTERN = 5000;           // woods and rocks repeat after so many metres

// Gives a mesh another material on one side of a border, and cuts its faces there. The depth is above 0 on that side.
class cPaintedArea
{
public:
    template <class Function>
    cPaintedArea(T_MODEL_MESH* mesh, uint16_t material, const Function& depthAt) : m_mesh(*mesh), m_material(material)
    {
        for (const T_MODEL_VERTEX& vertex : mesh->vertices)
            m_depths.push_back(depthAt(vertex.position));
        for (const T_MODEL_FACE& face : std::exchange(mesh->faces, {}))
            Add(face);
    }

private:
    bool     Holds(uint32_t vertex) const { return m_depths[vertex] > 0; }
    void     Add(const T_MODEL_FACE& face);
    void     AddPart(const T_MODEL_FACE& face, uint32_t a, uint32_t b, uint32_t c, bool isWithin);
    uint32_t Cut(uint32_t from, uint32_t to);

    T_MODEL_MESH&                                     m_mesh;
    uint16_t                                          m_material;
    std::vector<float>                                m_depths;     // of the vertices that were there before
    std::map<std::pair<uint32_t, uint32_t>, uint32_t> m_cuts;       // faces share them as they share their edges
};

// The vertex where the border crosses an edge.
uint32_t cPaintedArea::Cut(uint32_t from, uint32_t to)
{
    const auto [found, isNew] = m_cuts.try_emplace(std::minmax(from, to), static_cast<uint32_t>(m_mesh.vertices.size()));
    if (isNew)
    {
        const T_MODEL_VERTEX a = m_mesh.vertices[from], b = m_mesh.vertices[to];
        const float          share = std::clamp(m_depths[from] / (m_depths[from] - m_depths[to]), 0.05f, 0.95f);
        m_mesh.vertices.push_back({a.position + (b.position - a.position) * share, std::lerp(a.u, b.u, share), std::lerp(a.v, b.v, share)});
    }
    return found->second;
}

void cPaintedArea::AddPart(const T_MODEL_FACE& face, uint32_t a, uint32_t b, uint32_t c, bool isWithin)
{
    m_mesh.faces.push_back({{a, b, c}, isWithin ? m_material : face.material, face.smoothing});
}

// A border that crosses a face cuts off the corner that is alone on its side.
void cPaintedArea::Add(const T_MODEL_FACE& face)
{
    for (uint32_t corner = 0; corner < 3; ++corner)
    {
        const uint32_t tip = face.corners[corner], next = face.corners[(corner + 1) % 3], last = face.corners[(corner + 2) % 3];
        if (Holds(tip) == Holds(next) || Holds(tip) == Holds(last))
            continue;
        const uint32_t right = Cut(tip, next), left = Cut(tip, last);
        AddPart(face, tip, right, left, Holds(tip));
        AddPart(face, right, next, last, Holds(next));
        AddPart(face, right, last, left, Holds(next));
        return;
    }
    AddPart(face, face.corners[0], face.corners[1], face.corners[2], Holds(face.corners[0]));
}

std::vector<float> MakeLines(float from, float to)
{
    std::vector<float> lines;
    for (float at = from - NEAR; at < to + NEAR + SQUARE; at += SQUARE)
        lines.push_back(at);
    float step = SQUARE;
    for (float away = 0; away < HORIZON; away += step)
    {
        step = std::min(step * GROWTH, LARGEST);
        lines.insert(lines.begin(), lines.front() - step);
        lines.push_back(lines.back() + step);
    }
    return lines;
}

class cTerrain
{
public:
    explicit cTerrain(cTrackScene* track) : m_track(*track), m_road(track->road), m_verge(track->track.verge), m_land(track->land) {}

    void AddBank(float side);
    void AddSquares();

private:
    float           BankWidth(const T_ROAD_POINT& point, float side) const;
    float           WoodsAt(const fvector& place) const;
    T_MODEL_MESH&   NewObject(const char* name);

    cTrackScene& m_track;
    const cRoad& m_road;
    float        m_verge;
    const cLand& m_land;
};

T_MODEL_MESH& cTerrain::NewObject(const char* name)
{
    T_MODEL_OBJECT& object = m_track.scene.AddObject(name);
    object.castsShadow = false;
    return object.mesh;
}

// Inside a bend the strip would fold over itself beyond the bend's middle.
float cTerrain::BankWidth(const T_ROAD_POINT& point, float side) const
{
    const float inwards = point.bend * side;
    return inwards > 0 ? std::min(BANK_WIDTH, 0.7f * (1 / inwards - m_verge)) : BANK_WIDTH;
}

void cTerrain::AddBank(float side)
{
    constexpr size_t                         every = 2;
    const size_t                             count = m_road.Points().size();
    std::vector<std::vector<T_MODEL_VERTEX>> rows;
    for (size_t row = 0; row < count + every; row += every)
    {
        const T_ROAD_POINT& point = m_road.Point(std::min(row, count));
        const float         width = BankWidth(point, side);
        auto&               vertices = rows.emplace_back();
        for (const float behind : {0.0f, width * 0.25f, width * 0.6f, width})
        {
            fvector place = point.position + point.left * (side * (m_verge + behind - SEAM));
            place.z = behind == 0 ? place.z - VERGE_DROP - SEAM / 8 : m_land.HeightAt(place.x, place.y) - (behind == width ? OVERLAP : 0);
            vertices.push_back({place, place.x / HILL_PICTURE, -place.y / HILL_PICTURE});
        }
        if (side > 0)
            std::reverse(vertices.begin(), vertices.end());
    }
    NewObject(side > 0 ? "BankLeft" : "BankRight").Add(MakeSurface(rows), m_track.Material("Hill"));
}

// Above 0 in the woods, which grow in large patches away from the road.
float cTerrain::WoodsAt(const fvector& place) const
{
    const float patches = Clouds(place.x / COVER_PATTERN, place.y / COVER_PATTERN, {16, 16}, 4, 111) - 0.45f;
    return std::min(patches, m_road.Nearest(place.x, place.y).away / WOODS_FROM - 1);
}

// Above 0 on the heights, which are bare.
float RocksAt(const fvector& place)
{
    return place.z + 90 * (Clouds(place.x / COVER_PATTERN, place.y / COVER_PATTERN, {24, 24}, 2, 112) - 0.5f) - ROCKS_FROM;
}

void cTerrain::AddSquares()
{
    const auto& points = m_road.Points();
    const auto [west, east] = std::minmax_element(points.begin(), points.end(),
                                                  [](auto& a, auto& b) { return a.position.x < b.position.x; });
    const auto [south, north] = std::minmax_element(points.begin(), points.end(),
                                                    [](auto& a, auto& b) { return a.position.y < b.position.y; });
    const std::vector<float> xs = MakeLines(west->position.x, east->position.x), ys = MakeLines(south->position.y, north->position.y);

    T_MODEL_MESH mesh;
    for (const float y : ys)
    {
        for (const float x : xs)
        {
            const float below = OVERLAP * Ramp(BANK_WIDTH * 0.9f, BANK_WIDTH * 0.45f, m_road.Nearest(x, y).away - m_verge);
            mesh.vertices.push_back({{x, y, m_land.HeightAt(x, y) - below}, x / HILL_PICTURE, -y / HILL_PICTURE});
        }
    }
    const auto width = static_cast<uint32_t>(xs.size());
    for (uint32_t row = 1; row < ys.size(); ++row)
    {
        for (uint32_t column = 1; column < width; ++column)
        {
            const uint32_t corner = row * width + column;
            const fvector  middle = (mesh.vertices[corner].position + mesh.vertices[corner - width - 1].position) * 0.5f;
            if (m_road.Nearest(middle.x, middle.y).away > m_verge * 0.55f)          // else it lies below the road
                mesh.AddQuad(corner - width - 1, corner - width, corner, corner - 1);
        }
    }
    for (T_MODEL_FACE& face : mesh.faces)
        face.material = m_track.Material("Hill");
    cPaintedArea(&mesh, m_track.Material("Woods"), [this](const fvector& place) { return WoodsAt(place); });
    cPaintedArea(&mesh, m_track.Material("Rocks"), RocksAt);
    constexpr size_t mostFaces = 65535;             // that a scene's file holds of an object
    if (mesh.faces.size() > mostFaces)
        throw std::runtime_error("the land around the road is too large: move the corners nearer together");
    NewObject("Terrain").Add(mesh);
}
}

void cTrackScene::AddTerrain()
{
    cTerrain terrain(this);
    terrain.AddBank(1);
    terrain.AddBank(-1);
    terrain.AddSquares();
}
