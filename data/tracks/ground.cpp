// Road, kerbs and verges, in sections along the road.
#include <algorithm>
#include <array>
#include <cmath>

#include "pictures.h"
#include "track_scene.h"

namespace
{
constexpr float SHARP_BEND = 1 / 150.0f;        // from here on a corner has kerbs
constexpr int   KERB_OVERHANG = 5;              // rows before and after it
constexpr int   TRAPS = 3;                      // corners with a gravel trap outside, the tightest first
constexpr int   TRAP_RUN = 6;                   // rows that a trap goes on behind its corner

// Across the road, from the middle outwards.
constexpr float KERB_TOP = 0.8f, KERB_HEIGHT = 0.06f;           // where a kerb is highest, from its inner edge
constexpr float GENTLE_VERGE = 12;              // one that falls over fewer metres topples trucks against the wall
constexpr float TRAP_EDGE = 3.5f;               // the first metres beside the kerb are always grass

enum class GROUND { Road, Packed, Ice, Kerb, Apron, Grass, Gravel, Lane };

struct T_GROUND_KIND
{
    const char* material;
    float       picture;                        // metres
    bool        followsRoad;                    // else the picture lies flat on the land
};
constexpr T_GROUND_KIND KINDS[] = {{"Road", ROAD_PICTURE, true}, {"Packed", ROAD_PICTURE, true}, {"Ice", ICE_PICTURE, false},
                                   {"Kerb", KERB_PICTURE, true}, {"Apron", APRON_PICTURE, true}, {"Grass", GRASS_PICTURE, false},
                                   {"Gravel", GRAVEL_PICTURE, false}, {"Lane", LANE_PICTURE, false}};

// One point of a cross-section.
struct T_COLUMN
{
    float aside;            // positive to the left
    float up;
};
using T_PROFILE = std::vector<T_COLUMN>;

// Metres from the middle of the road. Where there is none, both lie at the kerb.
struct T_PAVING
{
    float inner, outer;
};

class cGround
{
public:
    explicit cGround(cTrackScene* track) : m_track(*track), m_road(track->road), m_rows(track->road.Points().size())
    {
        FindKerbs();
        FindTraps();
    }

    void AddSections();

private:
    void FindKerbs();
    void FindTraps();
    float TrapShare(size_t row, float side) const;
    T_PAVING LaneAt(size_t row, float side) const;
    GROUND CoverAt(size_t row) const;
    bool IsKerb(size_t row) const { return m_isKerb[row % m_rows]; }

    template <class Profile>
    void AddStrip(T_MODEL_MESH* mesh, size_t from, size_t to, GROUND ground, const Profile& profile) const;
    template <class Choose, class Profile>
    void AddStrips(T_MODEL_MESH* mesh, size_t from, size_t to, const Choose& choose, const Profile& profile) const;
    void AddSide(T_MODEL_MESH* mesh, size_t from, size_t to, float side) const;

    T_MODEL_VERTEX PlaceVertex(size_t row, const T_COLUMN& column, float across, const T_GROUND_KIND& kind) const;

    cTrackScene&      m_track;
    const cRoad&      m_road;
    size_t            m_rows;
    std::vector<bool> m_isKerb;                 // from this row to the next
    std::vector<int>  m_trapSide;               // 1 left, -1 right, 0 none
};

void cGround::FindKerbs()
{
    m_isKerb.resize(m_rows);
    for (size_t row = 0; row < m_rows; ++row)
        if (std::abs(m_road.Point(row).bend) > SHARP_BEND)
            for (size_t near = row + m_rows - KERB_OVERHANG; near <= row + m_rows + KERB_OVERHANG; ++near)
                m_isKerb[near % m_rows] = true;

    // None where the lane crosses.
    for (size_t row = 0; row < m_rows; ++row)
        for (const float side : {1.0f, -1.0f})
            if (const T_PAVING lane = LaneAt(row, side); lane.outer > lane.inner && lane.inner == m_track.track.kerb)
                m_isKerb[row] = false;
}

T_PAVING cGround::LaneAt(size_t row, float side) const
{
    const T_TRACK_PLAN& track = m_track.track;
    const float         distance = m_road.Point(row).distance;
    if (!track.lane || track.lane->side != side || !track.lane->Holds(distance))
        return {track.kerb, track.kerb};
    const float middle = side * LineAsideAt(m_road, m_track.laneLine, distance);
    return {std::max(middle - LANE_HALF_WIDTH, track.kerb), std::max(middle + LANE_HALF_WIDTH, track.kerb)};
}

GROUND cGround::CoverAt(size_t row) const
{
    for (const T_COVER& cover : m_track.track.covers)
        if (cover.Holds(m_road.Point(row).distance))
            return cover.isIce ? GROUND::Ice : GROUND::Packed;
    return GROUND::Road;
}

void cGround::FindTraps()
{
    m_trapSide.resize(m_rows);
    std::vector<size_t> apexes;
    for (size_t row = 0; row < m_rows; ++row)
    {
        const auto bend = [&](size_t at) { return std::abs(m_road.Point(at).bend); };
        if (bend(row) > SHARP_BEND && bend(row) > bend(row + m_rows - 1) && bend(row) >= bend(row + 1))
            apexes.push_back(row);
    }
    std::sort(apexes.begin(), apexes.end(),
              [&](size_t a, size_t b) { return std::abs(m_road.Point(a).bend) > std::abs(m_road.Point(b).bend); });
    apexes.resize(std::min<size_t>(apexes.size(), TRAPS));
    for (const size_t apex : apexes)
    {
        const int outside = m_road.Point(apex).bend > 0 ? -1 : 1;
        size_t    row = apex + m_rows;
        while (std::abs(m_road.Point(row).bend) > SHARP_BEND)
            --row;
        for (int left = TRAP_RUN; left > 0; ++row)
        {
            m_trapSide[row % m_rows] = outside;
            left -= row > apex + m_rows && std::abs(m_road.Point(row).bend) < SHARP_BEND;
        }
    }
}

T_MODEL_VERTEX cGround::PlaceVertex(size_t row, const T_COLUMN& column, float across, const T_GROUND_KIND& kind) const
{
    const T_ROAD_POINT& point = m_road.Point(row);
    const fvector       place = point.position + point.left * column.aside + fvector{0, 0, column.up};
    if (!kind.followsRoad)
        return {place, place.x / kind.picture, -place.y / kind.picture};
    // A whole number of pictures goes round, so that the last meets the first.
    const float pictures = std::round(m_road.Length() / kind.picture);
    return {place, across, -static_cast<float>(row) / static_cast<float>(m_rows) * pictures};
}

// The profile of a row runs from left to right.
template <class Profile>
void cGround::AddStrip(T_MODEL_MESH* mesh, size_t from, size_t to, GROUND ground, const Profile& profile) const
{
    const T_GROUND_KIND&                     kind = KINDS[static_cast<int>(ground)];
    std::vector<std::vector<T_MODEL_VERTEX>> rows;
    for (size_t row = from; row <= to; ++row)
    {
        const T_PROFILE columns = profile(row);
        const float     left = columns.front().aside, width = columns.back().aside - left;
        auto&           vertices = rows.emplace_back();
        for (const T_COLUMN& column : columns)
            vertices.push_back(PlaceVertex(row, column, (column.aside - left) / width, kind));
    }
    mesh->Add(MakeSurface(rows), m_track.Material(kind.material));
}

// Rows of one ground after the other make a strip each.
template <class Choose, class Profile>
void cGround::AddStrips(T_MODEL_MESH* mesh, size_t from, size_t to, const Choose& choose, const Profile& profile) const
{
    for (size_t row = from; row < to;)
    {
        size_t end = row + 1;
        while (end < to && choose(end) == choose(row))
            ++end;
        AddStrip(mesh, row, end, choose(row), profile);
        row = end;
    }
}

// 1 where a trap has its whole width, softly down to 0 where there is none.
float cGround::TrapShare(size_t row, float side) const
{
    constexpr size_t soft = 3;
    float            sum = 0;
    for (size_t near = row + m_rows - soft; near <= row + m_rows + soft; ++near)
        sum += static_cast<float>(m_trapSide[near % m_rows]) == side;
    return Ramp(0.3f, 1, sum / (2 * soft + 1));
}

// From the outer edge of the road to the wall; the side is 1 or -1.
void cGround::AddSide(T_MODEL_MESH* mesh, size_t from, size_t to, float side) const
{
    const T_TRACK_PLAN& track = m_track.track;
    const auto     ordered = [side](T_PROFILE columns)
    {
        for (T_COLUMN& column : columns)
            column.aside *= side;
        if (side > 0)
            std::reverse(columns.begin(), columns.end());
        return columns;
    };
    AddStrips(mesh, from, to, [&](size_t row) { return IsKerb(row) ? GROUND::Kerb : GROUND::Apron; }, [&](size_t row)
    {
        const float height = IsKerb(row) && IsKerb(row + m_rows - 1) ? KERB_HEIGHT : 0;
        const float top = std::min(KERB_TOP, 0.75f * (track.kerb - track.road));
        return ordered({{track.road, 0}, {track.road + top, height}, {track.kerb, 0}});
    });

    // From the inside: an island, the lane, grass in two parts, and a trap, whose inner edge runs out into the wall at both ends.
    // Where one of them is missing, its strip has no width.
    const auto borders = [&](size_t row)
    {
        const T_PAVING lane = LaneAt(row, side);
        const float    edge = std::min(std::max(track.kerb + TRAP_EDGE, lane.outer), track.verge);
        return std::array{track.kerb, lane.inner, lane.outer, edge, std::lerp(track.verge, edge, TrapShare(row, side)), track.verge};
    };
    const float falling = std::max(track.verge - track.kerb, GENTLE_VERGE);
    const auto  drop = [&](float aside) { return -VERGE_DROP * (aside - track.kerb) / falling; };
    const GROUND lane = track.look.isWinter ? GROUND::Packed : GROUND::Lane;
    for (size_t strip = 0; const GROUND ground : {GROUND::Grass, lane, GROUND::Grass, GROUND::Grass, GROUND::Gravel})
    {
        if (ground != lane || track.lane)
            AddStrip(mesh, from, to, ground, [&](size_t row)
            {
                const float inner = borders(row)[strip], outer = borders(row)[strip + 1];
                return ordered({{inner, drop(inner)}, {outer, drop(outer)}});
            });
        ++strip;
    }
}

void cGround::AddSections()
{
    for (const T_ROAD_SECTION& section : m_track.Sections())
    {
        const float     edge = m_track.track.road;
        T_MODEL_OBJECT& ground = m_track.scene.AddObject("Sec" + section.number);
        ground.properties = "[COLLISION]\nTYPE=MESH\n";
        ground.castsShadow = false;
        AddStrips(&ground.mesh, section.from, section.to, [this](size_t row) { return CoverAt(row); },
                  [edge](size_t) { return T_PROFILE{{edge, 0}, {edge / 2, 0}, {0, 0}, {-edge / 2, 0}, {-edge, 0}}; });
        AddSide(&ground.mesh, section.from, section.to, 1);
        AddSide(&ground.mesh, section.from, section.to, -1);
    }
}
}

void cTrackScene::AddGround()
{
    cGround(this).AddSections();
}
