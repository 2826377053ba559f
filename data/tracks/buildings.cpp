// Stands, pits and the gantry over the finish line.
#include <cmath>

#include "panels.h"
#include "track_scene.h"
#include "vuzivov/matrix.h"

namespace
{
// Where the verge ends at the wall when it is at least 12 m wide; a narrower one falls less and
// ends higher.
constexpr float GROUND = -VERGE_DROP;
constexpr float FOUNDATION = -5;                // hills may fall behind the walls

// A stand seen from its end: y is behind the wall, z above the road.
constexpr float STAND_FRONT = 3, FIRST_ROW = 1.6f, LAST_ROW = 8.4f;
constexpr float ROOF_FRONT = 2, EAVES = 11.2f, RIDGE = 12.4f;

constexpr float BEFORE_WALL = 0.25f;            // boards stand so far before one: seen from afar, nearer ones flicker

// Builds in the building's own metres: x along the wall, y away from the road, z up, until the
// object's placement puts it beside the road. A panel starts at a corner and is seen from the side
// where right cross up points, so a reversed right turns it round.
class cBuilder
{
public:
    explicit cBuilder(cTrackScene* track) : m_track(*track), m_road(track->road), m_verge(track->track.verge) {}

    void AddStand(const T_BUILDING& building);
    void AddPits(const T_BUILDING& building);
    void AddGantry();

private:
    T_MODEL_MESH& NewBuilding(const T_BUILDING& building, const char* name);
    void          AddStandEnd(T_MODEL_MESH* mesh, float x, float outwards) const;
    void          AddStandRoof(T_MODEL_MESH* mesh, float length) const;
    void          AddRoofSnow(T_MODEL_MESH* mesh, const fvector& corner, const fvector& right, const fvector& up) const;
    uint16_t      Material(const char* name) const { return m_track.Material(name); }

    cTrackScene& m_track;
    const cRoad& m_road;
    float        m_verge;
    // Counts stands and pits together, which keeps their names apart: Stand1, Pits2, Stand3.
    int          m_count = 0;
};

// Takes places every 10 m along the building, 11 m behind the wall: a length of 60 gives 7, from
// -30 to 30. The mesh returned belongs to the scene's new object, and the callers fill it before
// another is added.
T_MODEL_MESH& cBuilder::NewBuilding(const T_BUILDING& building, const char* name)
{
    constexpr float depth = 22, spacing = 10;
    for (float along = -building.length / 2; along <= building.length / 2; along += spacing)
        m_track.TakePlace(m_road.Beside(building.distance + along, building.side * (m_verge + depth / 2)), depth);
    T_MODEL_OBJECT& object = m_track.scene.AddObject(name + std::to_string(++m_count));
    object.placement = PlaceBeside(m_road, building.distance, building.side, m_verge);
    object.receivesShadow = false;
    return object.mesh;
}

// In winter, on a surface that is seen from above: with an edge that faces the road.
void cBuilder::AddRoofSnow(T_MODEL_MESH* mesh, const fvector& corner, const fvector& right, const fvector& up) const
{
    constexpr fvector thickness = {0, 0, 0.22f};
    if (!m_track.track.look.isWinter)
        return;
    const float length = FVectorNorm(&right) / GRASS_PICTURE;
    AddPanel(mesh, Material("Grass"), corner + thickness, right, up, {0, 0, length, FVectorNorm(&up) / GRASS_PICTURE});
    // Right has to run along the edge that faces the road, since only that side gets this second,
    // upright panel.
    AddPanel(mesh, Material("Grass"), corner, right, thickness, {0, 0, length, 0.03f});
}

// --- Stands: rows of people that rise away from the road, below a roof on posts

void cBuilder::AddStandEnd(T_MODEL_MESH* mesh, float x, float outwards) const
{
    // A wall with one face, whose top climbs with the rows: 2.5 m at the front and 9.3 m at the
    // back.
    constexpr float parapet = 0.9f, picture = 4;
    T_MODEL_MESH    end;
    for (const auto& [y, z] : {std::pair{STAND_FRONT, FOUNDATION}, {STAND_BACK, FOUNDATION}, {STAND_BACK, LAST_ROW + parapet},
                               {STAND_FRONT, FIRST_ROW + parapet}})
        end.vertices.push_back({{x, y, z}, y / picture, -z / picture});
    // The corners run anticlockwise seen from positive x; the reverse order shows the face to
    // negative x.
    if (outwards > 0)
        end.AddQuad(0, 1, 2, 3);
    else
        end.AddQuad(3, 2, 1, 0);
    mesh->Add(end, Material("Panel"));
}

void cBuilder::AddStandRoof(T_MODEL_MESH* mesh, float length) const
{
    constexpr float  thickness = 0.3f, trim = 0.8f, postEvery = 12, postRadius = 0.14f;
    constexpr T_PART red = {0.02f, 0.66f, 0.05f, 0.72f};
    const uint16_t   panel = Material("Panel");
    const float      half = length / 2;
    const fvector    slope = {0, STAND_BACK - ROOF_FRONT, RIDGE - EAVES};
    AddPanel(mesh, panel, {-half, ROOF_FRONT, EAVES + thickness}, {length, 0, 0}, slope, {0, 0, length / 4, 3});
    // The underside: right runs the other way, so this panel faces down.
    AddPanel(mesh, panel, {half, ROOF_FRONT, EAVES}, {-length, 0, 0}, slope, {0, 0, length / 4, 3});
    AddRoofSnow(mesh, {-half, ROOF_FRONT, EAVES + thickness}, {length, 0, 0}, slope);
    AddPanel(mesh, Material("Boards"), {-half, ROOF_FRONT, EAVES + thickness - trim}, {length, 0, 0}, {0, 0, trim}, red);
    // The first post stands 1 m from the end, then one every 12 m: 60 m gets five, at -29, -17,
    // -5, 7 and 19. They reach from 1.6 to 11.2, centred at 6.4.
    for (float x = -half + 1; x < half; x += postEvery)
        mesh->Add(MakeCylinder(postRadius, EAVES - FIRST_ROW, 6), panel, At({x, STAND_FRONT + 0.5f, (EAVES + FIRST_ROW) / 2}));
}

void cBuilder::AddStand(const T_BUILDING& building)
{
    constexpr float crowdWidth = 14, crowdPictures = 1.75f, board = 12, thickness = 0.3f;
    const float     half = building.length / 2, length = building.length;
    const uint16_t  panel = Material("Panel");
    T_MODEL_MESH&   mesh = NewBuilding(building, "Stand");
    AddPanel(&mesh, panel, {-half, STAND_FRONT, FOUNDATION}, {length, 0, 0}, {0, 0, FIRST_ROW - FOUNDATION}, {0, 0, length / 4, 1});
    AddPanel(&mesh, Material("Crowd"), {-half, STAND_FRONT, FIRST_ROW}, {length, 0, 0}, {0, STAND_BACK - STAND_FRONT, LAST_ROW - FIRST_ROW},
             {0, 0, length / crowdWidth, crowdPictures});
    AddHouse(&mesh, panel, {-half, STAND_BACK, FOUNDATION}, {half, STAND_BACK + thickness, RIDGE}, 4);
    // Each end needs two faces 0.3 m apart, one seen from outside and one from within the stand.
    for (const float side : {-1.0f, 1.0f})
    {
        AddStandEnd(&mesh, side * half, side);
        AddStandEnd(&mesh, side * (half - thickness), -side);
    }
    // Whole boards only: 65 m holds five and leaves 5 m bare at one end. The remainder keeps to
    // the parts before BOARD_TITLE, so the circuit's name stays off these boards.
    for (int i = 0; i < static_cast<int>(length / board); ++i)
        AddPanel(&mesh, Material("Boards"), {-half + board * static_cast<float>(i), STAND_FRONT - BEFORE_WALL, 0.2f}, {board, 0, 0},
                 {0, 0, 1.3f}, BoardPart(i % BOARD_TITLE));
    AddStandRoof(&mesh, length);
}

// --- The others

void cBuilder::AddPits(const T_BUILDING& building)
{
    constexpr float front = 9, height = 7.6f, picture = 24;
    constexpr float lane = 12, eaves = 2.2f, overhang = 0.6f, roof = 0.45f;
    const float     half = building.length / 2, length = building.length;
    const uint16_t  panel = Material("Panel");
    T_MODEL_MESH&   mesh = NewBuilding(building, "Pits");
    AddPanel(&mesh, Material("Apron"), {-half - lane, 0.2f, GROUND + 0.05f}, {length + 2 * lane, 0, 0},
             {0, front - 0.2f, 0}, {0, 0, length / 8, 1});
    AddHouse(&mesh, panel, {-half, front, FOUNDATION}, {half, PITS_BACK, height}, 5, false);
    // The front is made of two panels, a plain one down in the ground and the picture above it, so
    // that the picture starts at GROUND and not at the foundation.
    AddPanel(&mesh, panel, {-half, front, FOUNDATION}, {length, 0, 0}, {0, 0, GROUND - FOUNDATION}, {0, 0, length / 5, 1});
    // Whole pictures only: 100 m / 24 rounds to 4, each 25 m wide. A length below 12 m would round
    // to 0.
    AddPanel(&mesh, Material("Pits"), {-half, front, GROUND}, {length, 0, 0}, {0, 0, height - GROUND},
             {0, 0, std::round(length / picture), 1});
    AddHouse(&mesh, panel, {-half - overhang, front - eaves, height}, {half + overhang, PITS_BACK + overhang, height + roof}, 5);
    AddPanel(&mesh, panel, {half + overhang, front - eaves, height}, {-length - 2 * overhang, 0, 0}, {0, eaves, 0},
             {0, 0, length / 5, 0.5f});
    AddRoofSnow(&mesh, {-half - overhang, front - eaves, height + roof}, {length + 2 * overhang, 0, 0},
                {0, PITS_BACK + overhang + eaves - front, 0});
    AddPanel(&mesh, Material("Boards"), {-12, front - eaves - 0.05f, height + roof}, {24, 0, 0}, {0, 0, 2.6f}, BoardPart(BOARD_TITLE));
}

// Two posts behind the walls and a bridge between them, with the circuit's name on both sides.
void cBuilder::AddGantry()
{
    constexpr float low = 7.2f, high = 9.4f, half = 0.5f, edge = 0.1f, title = 9, wing = 8;
    const float     reach = m_verge + 1.4f;
    // 2 m high, which leaves 0.1 m of the bridge free above and below the boards.
    const fvector   up = {0, 0, high - low - 2 * edge};
    const uint16_t  panel = Material("Panel"), boards = Material("Boards");
    T_MODEL_OBJECT& gantry = m_track.scene.AddObject("Gantry");
    gantry.placement = PlaceBeside(m_road, 0, 1, 0);
    gantry.receivesShadow = false;
    gantry.mesh.Add(MakeBox({half, reach, (high - low) / 2}), panel, At({0, 0, (high + low) / 2}));
    // The side picks a post across the road and, independently, the face of the bridge along the
    // road that gets boards.
    for (const float side : {-1.0f, 1.0f})
    {
        const fvector right = {0, side, 0}, middle = {side * (half + BEFORE_WALL), 0, low + edge};
        gantry.mesh.Add(MakeBox({half, half, (high - FOUNDATION) / 2}), panel, At({0, side * reach, (high + FOUNDATION) / 2}));
        // Covers half the bridge's depth, from this face to the middle; the other round does the
        // rest.
        AddRoofSnow(&gantry.mesh, {side * half, -side * reach, high}, right * (2 * reach), {-side * half, 0, 0});
        // Along right, the boards run without a gap: finish from -17 to -9, title to 9, finish to
        // 17.
        AddPanel(&gantry.mesh, boards, middle - right * title, right * (2 * title), up, BoardPart(BOARD_TITLE));
        AddPanel(&gantry.mesh, boards, middle - right * (title + wing), right * wing, up, BoardPart(BOARD_FINISH));
        AddPanel(&gantry.mesh, boards, middle + right * title, right * wing, up, BoardPart(BOARD_FINISH));
    }
}
}

void cTrackScene::AddBuildings()
{
    cBuilder builder(this);
    for (const T_BUILDING& building : track.buildings)
        building.isPits ? builder.AddPits(building) : builder.AddStand(building);
    // Every track gets one, with or without buildings.
    builder.AddGantry();
}
