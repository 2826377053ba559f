// Stands, pits, the gantry over the finish line, and signs along the road.
#include <algorithm>
#include <cmath>

#include "pictures.h"
#include "track_scene.h"
#include "vuzivov/matrix.h"

namespace
{
constexpr float GROUND = -VERGE_DROP;
constexpr float FOUNDATION = -5;                // the land behind the walls lies lower

constexpr float TIGHT_BEND = 1 / 75.0f;         // signs tell of it

// A part of a picture: its corners at the upper left and the lower right.
struct T_PART
{
    float u0 = 0, v0 = 0, u1 = 1, v1 = 1;
};

constexpr T_PART BoardPart(int row) { return {0, static_cast<float>(row) / BOARD_ROWS, 1, static_cast<float>(row + 1) / BOARD_ROWS}; }

// A flat piece, seen from the side where "right" runs to the right and "up" upwards.
void AddPanel(T_MODEL_MESH* mesh, uint16_t material, const fvector& corner, const fvector& right, const fvector& up, const T_PART& part = {})
{
    T_MODEL_MESH panel;
    panel.vertices = {{corner, part.u0, part.v1}, {corner + right, part.u1, part.v1}, {corner + right + up, part.u1, part.v0}, {corner + up, part.u0, part.v0}};
    panel.AddQuad(0, 1, 2, 3);
    mesh->Add(panel, material);
}

// Walls all round and a roof; each side shows so many metres of the picture.
void AddHouse(T_MODEL_MESH* mesh, uint16_t material, const fvector& low, const fvector& high, float picture)
{
    const fvector size = high - low, up = {0, 0, size.z};
    const T_PART  length = {0, 0, size.x / picture, size.z / picture}, depth = {0, 0, size.y / picture, size.z / picture};
    AddPanel(mesh, material, low, {size.x, 0, 0}, up, length);
    AddPanel(mesh, material, {high.x, high.y, low.z}, {-size.x, 0, 0}, up, length);
    AddPanel(mesh, material, {high.x, low.y, low.z}, {0, size.y, 0}, up, depth);
    AddPanel(mesh, material, {low.x, high.y, low.z}, {0, -size.y, 0}, up, depth);
    AddPanel(mesh, material, {low.x, low.y, high.z}, {size.x, 0, 0}, {0, size.y, 0}, {0, 0, size.x / picture, size.y / picture});
}

// Beside the road at the height of its surface: x runs to the right of who looks from the road, y away from it.
FMATRIX PlaceBeside(const cRoad& road, float distance, float side, float aside)
{
    const T_ROAD_POINT point = road.At(distance);
    FMATRIX            place = *GetIdentityMatrix();
    AxisOf(place, 0) = point.ahead * side;
    AxisOf(place, 1) = point.left * side;
    PositionOf(place) = road.Beside(distance, side * aside);
    return place;
}

class cBuilder
{
public:
    explicit cBuilder(cTrackScene* track) : m_track(*track), m_road(track->road), m_verge(track->track.verge) {}

    void AddStand(const T_BUILDING& building);
    void AddPits(const T_BUILDING& building);
    void AddGantry();
    void AddArrows();
    void AddDistances();
    void AddAdverts();
    void AddMarks();

private:
    T_MODEL_MESH& NewBuilding(const T_BUILDING& building, const char* name);
    void          AddBoard(T_MODEL_MESH* mesh, float distance, float side, float width, int row, bool isFlipped = false);
    uint16_t      Material(const char* name) const { return m_track.Material(name); }

    cTrackScene& m_track;
    const cRoad& m_road;
    float        m_verge;
    int          m_count = 0;
};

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

// Rows of people that rise away from the road, below a roof on posts.
void cBuilder::AddStand(const T_BUILDING& building)
{
    constexpr float front = 3, back = 14, firstRow = 1.6f, lastRow = 8.4f, crowdWidth = 14, crowdRows = 8;     // metres; 8 rows in a picture
    constexpr float eaves = 11.2f, ridge = 12.4f, roofFront = 2, postEvery = 12;
    const float     half = building.length / 2, length = building.length;
    const uint16_t  panel = Material("Panel"), crowd = Material("Crowd"), boards = Material("Boards");
    T_MODEL_MESH&   mesh = NewBuilding(building, "Stand");

    AddPanel(&mesh, panel, {-half, front, FOUNDATION}, {length, 0, 0}, {0, 0, firstRow - FOUNDATION}, {0, 0, length / 4, 1});
    AddPanel(&mesh, crowd, {-half, front, firstRow}, {length, 0, 0}, {0, back - front, lastRow - firstRow}, {0, 0, length / crowdWidth, 14 / crowdRows});
    AddHouse(&mesh, panel, {-half, back, FOUNDATION}, {half, back + 0.4f, ridge}, 4);
    for (const float end : {-half, half - 0.3f})
    {
        T_MODEL_MESH side;
        const auto   corner = [end](float x, float y, float z) { return T_MODEL_VERTEX{{end + x, y, z}, y / 4, -z / 4}; };
        for (const float x : {0.0f, 0.3f})
        {
            const auto first = static_cast<uint32_t>(side.vertices.size());
            side.vertices.insert(side.vertices.end(), {corner(x, front, FOUNDATION), corner(x, back, FOUNDATION), corner(x, back, lastRow + 0.9f), corner(x, front, firstRow + 0.9f)});
            if (x > 0)
                side.AddQuad(first, first + 1, first + 2, first + 3);
            else
                side.AddQuad(first + 3, first + 2, first + 1, first);
        }
        mesh.Add(side, panel);
    }
    for (int i = 0; i < static_cast<int>(length / 12); ++i)
        AddPanel(&mesh, boards, {-half + 12 * static_cast<float>(i), front - 0.05f, 0.2f}, {12, 0, 0}, {0, 0, 1.3f}, BoardPart(i % BOARD_TITLE));

    const fvector slope = {0, back - roofFront, ridge - eaves};
    AddPanel(&mesh, panel, {-half, roofFront, eaves + 0.3f}, {length, 0, 0}, slope, {0, 0, length / 4, 3});
    AddPanel(&mesh, panel, {half, roofFront, eaves}, {-length, 0, 0}, slope, {0, 0, length / 4, 3});
    AddPanel(&mesh, boards, {-half, roofFront, eaves - 0.5f}, {length, 0, 0}, {0, 0, 0.8f}, {0.02f, 0.66f, 0.05f, 0.72f});
    for (float x = -half + 1; x < half; x += postEvery)
        mesh.Add(MakeCylinder(0.14f, eaves - firstRow, 6), panel, At({x, front + 0.5f, (eaves + firstRow) / 2}));
}

void cBuilder::AddPits(const T_BUILDING& building)
{
    constexpr float front = 9, back = 20, height = 7.6f, picture = 24;
    const float     half = building.length / 2, length = building.length;
    const uint16_t  panel = Material("Panel");
    T_MODEL_MESH&   mesh = NewBuilding(building, "Pits");
    AddPanel(&mesh, Material("Apron"), {-half - 12, 0.2f, GROUND + 0.02f}, {length + 24, 0, 0}, {0, front - 0.2f, 0}, {0, 0, length / 8, 1});
    AddHouse(&mesh, panel, {-half, front + 0.05f, FOUNDATION}, {half, back, height}, 5);
    AddPanel(&mesh, Material("Pits"), {-half, front, GROUND}, {length, 0, 0}, {0, 0, height - GROUND}, {0, 0, std::round(length / picture), 1});
    AddHouse(&mesh, panel, {-half - 0.6f, front - 2.2f, height}, {half + 0.6f, back + 0.6f, height + 0.45f}, 5);
    AddPanel(&mesh, panel, {half + 0.6f, front - 2.2f, height}, {-length - 1.2f, 0, 0}, {0, 2.2f, 0}, {0, 0, length / 5, 0.5f});
    AddPanel(&mesh, Material("Boards"), {-12, front - 2.25f, height + 0.4f}, {24, 0, 0}, {0, 0, 2.6f}, BoardPart(BOARD_TITLE));
}

// Two posts behind the walls and a bridge between them, with the circuit's name on both sides.
void cBuilder::AddGantry()
{
    constexpr float low = 7.2f, high = 9.4f, half = 0.5f;
    const float     reach = m_verge + 1.4f;
    const uint16_t  panel = Material("Panel"), boards = Material("Boards");
    T_MODEL_OBJECT& gantry = m_track.scene.AddObject("Gantry");
    gantry.placement = PlaceBeside(m_road, 0, 1, 0);
    gantry.receivesShadow = false;
    const float bridge = (high - low) / 2, title = 9;
    gantry.mesh.Add(MakeBox({half, reach, bridge}), panel, At({0, 0, low + bridge}));
    for (const float side : {-1.0f, 1.0f})
    {
        gantry.mesh.Add(MakeBox({half, half, (high - FOUNDATION) / 2}), panel, At({0, side * reach, (high + FOUNDATION) / 2}));
        const fvector right = {0, side, 0};
        const float   face = side * (half + 0.03f);
        AddPanel(&gantry.mesh, boards, fvector{face, 0, low + 0.1f} - right * title, right * (2 * title), {0, 0, high - low - 0.2f}, BoardPart(BOARD_TITLE));
        for (const float wing : {-1.0f, 1.0f})
            AddPanel(&gantry.mesh, boards, fvector{face, 0, low + 0.1f} + right * (wing * (title + 4) - 4), right * 8, {0, 0, high - low - 0.2f}, BoardPart(BOARD_FINISH));
    }
}

// --- Signs on the walls

void cBuilder::AddBoard(T_MODEL_MESH* mesh, float distance, float side, float width, int row, bool isFlipped)
{
    constexpr float height = 1.25f;
    T_MODEL_MESH    board;
    T_PART          part = BoardPart(row);
    part.u1 = std::min(1.0f, width / 10);
    if (isFlipped)
        std::swap(part.u0, part.u1);
    AddPanel(&board, 0, {-width / 2, 0, WALL_TOP}, {width, 0, 0}, {0, 0, height}, part);
    AddPanel(&board, 0, {width / 2, 0.05f, WALL_TOP}, {-width, 0, 0}, {0, 0, height}, {0.01f, 0.3f, 0.02f, 0.32f});
    mesh->Add(board, Material("Boards"), PlaceBeside(m_road, distance, side, m_verge + 0.15f));
}

// Arrows outside of the tighter corners, so that their direction shows from afar.
void cBuilder::AddArrows()
{
    constexpr float width = 5, spacing = 8;
    T_MODEL_MESH&   mesh = m_track.scene.AddObject("Arrows").mesh;
    for (float distance = 0; distance < m_road.Length(); distance += spacing)
    {
        const float bend = m_road.At(distance).bend;
        if (std::abs(bend) > TIGHT_BEND)
            AddBoard(&mesh, distance, bend > 0 ? -1.0f : 1.0f, width, BOARD_ARROWS, bend > 0);
    }
}

// Where the first arrow stands in 150, 100 and 50 metres, after a straight that is long enough for it.
void cBuilder::AddDistances()
{
    constexpr float width = 1.7f, height = 1.3f, straight = 170;
    constexpr int   signs = 3, metres[signs] = {150, 100, 50};
    T_MODEL_MESH&   mesh = m_track.scene.AddObject("Distances").mesh;
    float           sinceBend = 0;
    for (float distance = -straight; distance < m_road.Length(); distance += 1)
    {
        const bool isBend = std::abs(m_road.At(distance).bend) > TIGHT_BEND;
        for (int sign = 0; isBend && sinceBend > straight && sign < 2 * signs; ++sign)
        {
            T_MODEL_MESH board;
            AddPanel(&board, 0, {-width / 2, 0, WALL_TOP}, {width, 0, 0}, {0, 0, height}, {static_cast<float>(sign / 2) / 4, 0, static_cast<float>(sign / 2 + 1) / 4, 1});
            mesh.Add(board, Material("Signs"), PlaceBeside(m_road, distance - static_cast<float>(metres[sign / 2]), sign % 2 ? 1.0f : -1.0f, m_verge + 0.1f));
        }
        sinceBend = isBend ? 0 : sinceBend + 1;
    }
}

void cBuilder::AddAdverts()
{
    constexpr float straight = 1 / 200.0f, width = 10, spacing = 11;
    T_MODEL_MESH&   mesh = m_track.scene.AddObject("Adverts").mesh;
    uint32_t        number = 600;
    for (float distance = 0; distance < m_road.Length() - spacing; distance += spacing, ++number)
    {
        const float side = Random(number / 7) < 0.5f ? -1.0f : 1.0f;        // several in a row on the same side
        if (Random(number / 5 + 77) < 0.45f && std::abs(m_road.At(distance).bend) < straight)
            AddBoard(&mesh, distance, side, width, static_cast<int>(Scramble(number) % BOARD_TITLE));
    }
}

// Paint on the road: the finish line and the grid.
void cBuilder::AddMarks()
{
    constexpr float above = 0.015f, slotWidth = 2.9f, slotLength = 5, truckNose = 3.2f;
    T_MODEL_OBJECT& marks = m_track.scene.AddObject("Marks");
    marks.castsShadow = false;
    marks.properties = "[MATERIAL]\nMATERIAL=" + m_track.track.name + "Marks\nZ_BIAS=2\n";
    const auto add = [&](float distance, float aside, float width, float length, const T_PART& part)
    {
        const T_ROAD_POINT point = m_road.At(distance);
        const fvector      corner = m_road.Beside(distance - length, aside + width / 2, above);
        AddPanel(&marks.mesh, Material("Marks"), corner, point.left * -width, point.ahead * length, part);
    };
    const float whole = 2 * m_track.track.road;
    for (int part = 0; part < 4; ++part)
        add(0.75f, whole * (static_cast<float>(part) - 1.5f) / 4, whole / 4, 1.5f, {0.5f, 0, 1, 0.5f});
    for (int slot = 0; slot < GRID_SLOTS; ++slot)
        add(GridDistance(slot) + truckNose, GridAside(slot), slotWidth, slotLength, {0, 0, 0.5f, 1});
}
}

void cTrackScene::AddBuildings()
{
    cBuilder builder(this);
    for (const T_BUILDING& building : track.buildings)
        building.isPits ? builder.AddPits(building) : builder.AddStand(building);
    builder.AddGantry();
    builder.AddArrows();
    builder.AddDistances();
    builder.AddAdverts();
    builder.AddMarks();
}
