// What drivers read: arrows and distances at corners, adverts, and paint on the road.
#include <algorithm>
#include <cmath>

#include "panels.h"
#include "track_scene.h"

namespace
{
// A corner is tight when its radius is below 75 m, whichever way it turns.
constexpr float TIGHT_BEND = 1 / 75.0f;         // signs tell of it

class cSigns
{
public:
    explicit cSigns(cTrackScene* track) : m_track(*track), m_road(track->road) {}

    void AddArrows();
    void AddDistances();
    void AddAdverts();
    void AddMarks();

private:
    void AddBoard(T_MODEL_MESH* mesh, float distance, float side, float width, const T_PART& part);
    bool IsTight(float distance) const { return std::abs(m_road.At(distance).bend) > TIGHT_BEND; }
    // Compares the wall a full width before and behind the board's middle, without tolerance.
    // Where the wall moves in or out between the two, a straight board wouldn't follow it.
    bool IsWallParallel(float distance, float width) const { return m_road.At(distance - width).wall == m_road.At(distance + width).wall; }

    cTrackScene& m_track;
    const cRoad& m_road;

    // Filled by AddDistances, read by AddBoard. A sign before the finish line has a negative
    // value.
    std::vector<float> m_distanceSigns;         // where they stand
};

// On top of the wall. Its back is grey.
void cSigns::AddBoard(T_MODEL_MESH* mesh, float distance, float side, float width, const T_PART& part)
{
    constexpr float  height = 1.25f, behind = 0.15f;
    constexpr T_PART grey = {0.01f, 0.3f, 0.02f, 0.32f};
    // The remainder measures the shorter way round: on a circuit of 3000 m, a sign at 2990 and a
    // board at 10 are 20 m apart, not 2980. An arrow 5 m wide stays away when a sign is less than
    // 3.5 m from its middle, on either side of the road.
    const auto       isInTheWay = [&](float sign) { return std::abs(std::remainder(sign - distance, m_road.Length())) < width / 2 + 1; };
    if (m_track.IsInTunnel(distance, width) || std::ranges::any_of(m_distanceSigns, isInTheWay) || !IsWallParallel(distance, width))
        return;
    T_MODEL_MESH board;
    AddPanel(&board, 0, {-width / 2, 0, WALL_TOP}, {width, 0, 0}, {0, 0, height}, part);
    AddPanel(&board, 0, {width / 2, 0.05f, WALL_TOP}, {-width, 0, 0}, {0, 0, height}, grey);
    mesh->Add(board, m_track.Material("Boards"), PlaceBeside(m_road, distance, side, m_road.At(distance).wall + behind));
}

// Outside of the tighter corners, so that their direction shows from afar.
void cSigns::AddArrows()
{
    constexpr float width = 5, spacing = 8;
    T_MODEL_MESH&   mesh = m_track.scene.AddObject("Arrows").mesh;
    for (float distance = 0; distance < m_road.Length(); distance += spacing)
    {
        if (!IsTight(distance))
            continue;
        const bool isLeft = m_road.At(distance).bend > 0;
        // Both directions share one half of the picture. Right-hand corners read it from 0 to 0.5,
        // left-hand ones from 0.5 to 0, which mirrors it.
        T_PART     part = BoardPart(BOARD_ARROWS);
        (isLeft ? part.u0 : part.u1) = 0.5f;
        (isLeft ? part.u1 : part.u0) = 0;
        AddBoard(&mesh, distance, isLeft ? -1.0f : 1.0f, width, part);
    }
}

// Where the first arrow stands in 150, 100 and 50 metres, after a straight that is long enough for it.
void cSigns::AddDistances()
{
    constexpr float width = 1.7f, height = 1.3f, straight = 170;
    constexpr int   signs = 3, metres[signs] = {150, 100, 50};
    T_MODEL_MESH&   mesh = m_track.scene.AddObject("Distances").mesh;
    float           sinceBend = 0;
    // Starts 170 m before the line so that a straight across it counts in full. The count can't
    // exceed 170 before distance 1, so the run-up itself sets no signs and its corners don't get
    // them twice.
    for (float distance = -straight; distance < m_road.Length(); distance += 1)
    {
        for (int sign = 0; IsTight(distance) && sinceBend > straight && sign < 2 * signs; ++sign)
        {
            // Six passes put three numbers on both sides: pass 3 is the 100 on the left, from the
            // second quarter of the picture.
            const float  number = static_cast<float>(sign / 2), place = distance - static_cast<float>(metres[sign / 2]);
            T_MODEL_MESH board;
            AddPanel(&board, 0, {-width / 2, 0, WALL_TOP}, {width, 0, 0}, {0, 0, height}, {number / 4, 0, (number + 1) / 4, 1});
            mesh.Add(board, m_track.Material("Signs"), PlaceBeside(m_road, place, sign % 2 ? 1.0f : -1.0f, m_road.At(place).wall + 0.1f));
            m_distanceSigns.push_back(place);
        }
        // Falls to 0 inside the corner, so only its first metre sets signs.
        sinceBend = IsTight(distance) ? 0 : sinceBend + 1;
    }
}

// Several in a row on the same side, then a gap.
void cSigns::AddAdverts()
{
    constexpr float straight = 1 / 200.0f, width = 10, spacing = 11;
    T_MODEL_MESH&   mesh = m_track.scene.AddObject("Adverts").mesh;
    uint32_t        number = 600;
    // Ends one spacing early to keep the last board clear of the first, across the finish line.
    for (float distance = 0; distance < m_road.Length() - spacing; distance += spacing, ++number)
    {
        // Whole-number division makes the rows: seven numbers running share a side, and five share
        // the choice between board and gap, as 600 to 604 all give 120.
        const float side = Random(number / 7) < 0.5f ? -1.0f : 1.0f;
        if (Random(number / 5 + 77) < 0.45f && std::abs(m_road.At(distance).bend) < straight)
            AddBoard(&mesh, distance, side, width, BoardPart(static_cast<int>(Scramble(number) % BOARD_TITLE)));
    }
}

// The finish line and the grid.
void cSigns::AddMarks()
{
    constexpr float above = 0.015f, slotWidth = 2.9f, slotLength = 5, truckNose = 3.2f, lineLength = 1.5f;
    constexpr int   lineParts = 4;
    T_MODEL_OBJECT& marks = m_track.scene.AddObject("Marks");
    marks.castsShadow = false;
    marks.properties = "[MATERIAL]\nMATERIAL=" + m_track.track.name + "Marks\nZ_BIAS=2\n";
    // The distance is that of the mark's front edge, while aside is that of its middle. The panel
    // starts at the rear left corner and grows to the right and ahead.
    const auto add = [&](float distance, float aside, float width, float length, const T_PART& part)
    {
        const T_ROAD_POINT point = m_road.At(distance);
        const fvector      corner = m_road.Beside(distance - length, aside + width / 2, above);
        AddPanel(&marks.mesh, m_track.Material("Marks"), corner, point.left * -width, point.ahead * length, part);
    };
    const float width = 2 * m_track.track.road / lineParts;
    // If the road reaches 6 m to either side, each part is 3 m wide and the middles lie at -4.5,
    // -1.5, 1.5 and 4.5. The front edge at 0.75 m centres the line on distance 0.
    for (int part = 0; part < lineParts; ++part)
        add(lineLength / 2, width * (static_cast<float>(part) - (lineParts - 1) / 2.0f), width, lineLength, {0.5f, 0, 1, 0.5f});
    for (int slot = 0; slot < GRID_SLOTS; ++slot)
        add(GridDistance(slot) + truckNose, GridAside(slot), slotWidth, slotLength, {0, 0, 0.5f, 1});
}
}

void cTrackScene::AddSigns()
{
    cSigns signs(this);
    // Must come first: AddBoard keeps arrows and adverts away from the signs recorded here.
    signs.AddDistances();
    signs.AddArrows();
    signs.AddAdverts();
    signs.AddMarks();
    // Goes over the whole scene, not just the signs. A circuit without tight corners, for one,
    // leaves Arrows empty.
    std::erase_if(scene.objects, [](const T_MODEL_OBJECT& object) { return object.mesh.vertices.empty(); });    // the game refuses them
}
