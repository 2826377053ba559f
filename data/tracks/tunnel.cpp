// The tunnel: its lining, the portals, and the hill that it goes through.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "pictures.h"
#include "track_scene.h"

namespace
{
// Must stay below the 0.35 by which the fence stands behind the wall's front: at 0.3 the lining
// passes 5 cm before it.
constexpr float BEHIND_WALL = 0.3f;     // the lining hides the fence
constexpr float SPRING = 3, CROWN = 8;  // heights at which the arch begins and ends
constexpr float FOOT = -0.5f;
constexpr float RING = 1.1f;            // width of the concrete round a portal
constexpr float ROCK_PICTURE = 22;      // metres
constexpr float ROW_LENGTH = 6;
constexpr float HAIR = 0.01f;           // so far before a portal the cutting ends

using T_ROW = std::vector<T_MODEL_VERTEX>;

struct T_ARCH_POINT
{
    float aside, up;
};

class cTunnel
{
public:
    // The track must have a tunnel, since its stretch is copied here; AddTunnel asks first.
    explicit cTunnel(cTrackScene* track) : m_track(*track), m_road(track->road), m_tunnel(*track->track.tunnel) {}

    void AddLining();
    void AddHill();

private:
    std::vector<T_ARCH_POINT> Arch(float wider) const;
    std::vector<float>        Distances(float from, float to) const;
    T_ROW                     HillRow(float distance, float side) const;
    void                      AddSlopes(T_MODEL_MESH* mesh, float from, float to) const;
    void                      AddPortal(T_MODEL_MESH* mesh, float distance, float outwards) const;

    cTrackScene&    m_track;
    const cRoad&    m_road;
    const T_STRETCH m_tunnel;
};

// From the right foot over to the left one.
std::vector<T_ARCH_POINT> cTunnel::Arch(float wider) const
{
    // Two feet and 13 points of half an ellipse make 15 points. At angle 0 the height is SPRING;
    // at i = 6 it is 3 + 5 = 8 for the lining and 9.1 for the ring's outer edge. One width, taken
    // at the tunnel's middle, serves the whole length, so the walls must keep their distance from
    // the road in there.
    constexpr int             parts = 12;
    const float               half = m_road.At(m_tunnel.Middle()).wall + BEHIND_WALL + wider;
    std::vector<T_ARCH_POINT> arch = {{-half, FOOT}};
    for (int i = 0; i <= parts; ++i)
    {
        const float angle = std::numbers::pi_v<float> * static_cast<float>(i) / parts;
        arch.push_back({-half * std::cos(angle), SPRING + (CROWN + wider - SPRING) * std::sin(angle)});
    }
    arch.push_back({half, FOOT});
    return arch;
}

std::vector<float> cTunnel::Distances(float from, float to) const
{
    // Rounded up, so that no row is longer than ROW_LENGTH: 20 m give 4 rows of 5 m, thus 5
    // distances. The end must lie beyond the start, or the share would be 0 / 0. std::lerp returns
    // both ends exactly, which lets neighbouring surfaces meet.
    const float        rows = std::ceil((to - from) / ROW_LENGTH);
    std::vector<float> distances;
    for (float row = 0; row <= rows; ++row)
        distances.push_back(std::lerp(from, to, row / rows));
    return distances;
}

void cTunnel::AddLining()
{
    const std::vector<T_ARCH_POINT> arch = Arch(0);
    std::vector<T_ROW>              rows;
    for (const float distance : Distances(m_tunnel.from, m_tunnel.to))
    {
        T_ROW& row = rows.emplace_back();
        for (const T_ARCH_POINT& point : arch)
        {
            // The straight walls take twice as much of the picture as a part of the arch.
            const float part = row.empty() ? 0 : static_cast<float>(row.size() + 1 + (row.size() + 1 == arch.size()));
            // The 15 points get 0, 2/16, 3/16 and so on up to 14/16, then 16/16. Along the road
            // one picture is LAMP_SPACING long.
            row.push_back({m_road.Beside(distance, point.aside, point.up), part / static_cast<float>(arch.size() + 1),
                           (distance - m_tunnel.from) / LAMP_SPACING});
        }
    }
    T_MODEL_OBJECT& lining = m_track.scene.AddObject("Tunnel");
    lining.receivesShadow = false;
    lining.mesh.Add(MakeSurface(rows), m_track.Material("Lining"));
}

// From left to right. Over the tunnel the two sides meet; before it they end behind the walls.
T_ROW cTunnel::HillRow(float distance, float side) const
{
    const float foot = m_road.At(distance).wall + BEHIND_WALL + RING;
    T_ROW       row;
    for (const float share : {0.0f, 0.04f, 0.1f, 0.19f, 0.3f, 0.42f, 0.55f, 0.7f, 0.85f, 1.0f})
    {
        const float aside = side * std::lerp(foot, SPUR_WIDTH, share);
        fvector     place = m_road.Beside(distance, aside);
        place.z = m_track.land.SpurAt(distance, aside);
        row.push_back({place});
    }
    // Makes 11 points inside the tunnel but 10 outside, so one surface must not mix rows of both
    // kinds.
    if (m_tunnel.Holds(distance))
    {
        const fvector middle = m_road.Beside(distance, 0);
        row.insert(row.begin(), T_MODEL_VERTEX{{middle.x, middle.y, m_track.land.SpurAt(distance, 0)}});
    }
    // The points were gathered from the road outwards, which on the left side is from right to
    // left.
    if (side > 0)
        std::ranges::reverse(row);
    return row;
}

// Rock where it is steep, with the picture upright; else the land's own grass.
void AddGround(T_MODEL_MESH* mesh, const T_MODEL_MESH& surface, const cTrackScene& track)
{
    // A normal of height 0.8 belongs to a slope of about 37 degrees, one of 0.1 to about 84.
    constexpr float steep = 0.8f, upright = 0.1f;       // heights of the normal
    for (const T_MODEL_FACE& face : surface.faces)
    {
        const auto corner = [&](int i) { return surface.vertices[face.corners[i]].position; };
        fvector    normal = FCrossProduct(corner(1) - corner(0), corner(2) - corner(0));
        FVectorNormal(&normal, &normal);
        // Every triangle brings its own corners, as its neighbour may have another material and
        // other places in the picture.
        T_MODEL_MESH triangle;
        for (int i = 0; i < 3; ++i)
        {
            const auto [x, y, z] = corner(i);
            // Measured along the axis that the face follows more closely, or the rock would be
            // stretched on a face that looks along the other.
            const float along = std::abs(normal.x) > std::abs(normal.y) ? y : x;
            triangle.vertices.push_back(normal.z < steep ? T_MODEL_VERTEX{corner(i), along / ROCK_PICTURE, -z / ROCK_PICTURE}
                                                         : T_MODEL_VERTEX{corner(i), x / HILL_PICTURE, -y / HILL_PICTURE});
        }
        triangle.AddTriangle(0, 1, 2, normal.z < upright);     // a cliff has a sharp edge
        mesh->Add(triangle, track.Material(normal.z < steep ? "Rocks" : "Hill"));
    }
}

void cTunnel::AddSlopes(T_MODEL_MESH* mesh, float from, float to) const
{
    for (const float side : {1.0f, -1.0f})
    {
        std::vector<T_ROW> rows;
        for (const float distance : Distances(from, to))
            rows.push_back(HillRow(distance, side));
        AddGround(mesh, MakeSurface(rows), m_track);
    }
}

// A ring of concrete in a cliff, which reaches from the ring and the cutting up to the hill.
void cTunnel::AddPortal(T_MODEL_MESH* mesh, float distance, float outwards) const
{
    constexpr float ringPicture = 4;
    // Swapping the rows turns the faces round: the portal at the tunnel's start looks back along
    // the road, the one at its end looks ahead.
    const auto      facing = [outwards](const T_ROW& lower, const T_ROW& upper)
    { return MakeSurface(outwards < 0 ? std::vector{lower, upper} : std::vector{upper, lower}); };

    T_ROW inner, outer, top;
    for (auto [wider, row] : {std::pair{0.0f, &inner}, {RING, &outer}})
        for (const T_ARCH_POINT& point : Arch(wider))
            row->push_back({m_road.Beside(distance, -point.aside, point.up), point.aside / ringPicture, -point.up / ringPicture});
    mesh->Add(facing(inner, outer), m_track.Material("Panel"));

    // Both rows need the middle point of the tunnel: it is the last of left and the first of
    // right, and the point over the ring's side is next to it.
    const T_ROW left = HillRow(distance, 1), right = HillRow(distance, -1);
    for (const T_ARCH_POINT& point : Arch(RING))
    {
        // The hill's edge is one straight line from its middle to the point over the ring's side.
        // Each point takes the same share of it as of the arch's width, so that the cliff meets
        // the hill without a gap.
        const fvector edge = (point.aside < 0 ? left.end()[-2] : right[1]).position, middle = right[0].position;
        top.push_back({middle + (edge - middle) * std::abs(point.aside / Arch(RING).back().aside)});
    }
    AddGround(mesh, facing(outer, top), m_track);
    // A hair outside the tunnel a row has 10 points, so left and right give up their middle one to
    // match.
    AddGround(mesh, facing(HillRow(distance + outwards * HAIR, 1), {left.begin(), left.end() - 1}), m_track);
    AddGround(mesh, facing(HillRow(distance + outwards * HAIR, -1), {right.begin() + 1, right.end()}), m_track);
}

void cTunnel::AddHill()
{
    T_MODEL_OBJECT& hill = m_track.scene.AddObject("Spur");
    hill.receivesShadow = false;
    // Stops where rows still lack the middle point; AddPortal starts its cliff beside the cutting
    // from this same distance.
    AddSlopes(&hill.mesh, m_tunnel.from - SPUR_RUN_OUT, m_tunnel.from - HAIR);
    AddSlopes(&hill.mesh, m_tunnel.from, m_tunnel.to);
    AddSlopes(&hill.mesh, m_tunnel.to + HAIR, m_tunnel.to + SPUR_RUN_OUT);
    AddPortal(&hill.mesh, m_tunnel.from, -1);
    AddPortal(&hill.mesh, m_tunnel.to, 1);
}
}

void cTrackScene::AddTunnel()
{
    if (!track.tunnel)
        return;
    cTunnel tunnel(this);
    tunnel.AddLining();
    tunnel.AddHill();
}
