/*
 * Paints the light on the ground as one large picture. Shadows, road, rubber, mown stripes, tunnel
 * and lamps are first drawn as triangles into layers of their own, with values from 0 to 1; Paint
 * then turns them into colours, one over the other. MapPoint ties places to pixels for all layers,
 * and AddBox gives the scene a box of the same extent that carries the picture. The scene's
 * objects must be in place before, since their meshes cast the shadows.
 */
#include "light_map.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "land.h"
#include "materials.h"
#include "pictures.h"
#include "vuzivov/matrix.h"

namespace
{
constexpr uint32_t WIDTH = 2048, HEIGHT = 2048;
constexpr float    BEYOND = 90;                 // metres around the road
constexpr uint32_t TUNNEL_DARK = 0x4A4238, TUNNEL_LAMP = 0xD8AC70;      // what is left of the light there
constexpr float    RUBBER_HALF = 2.4f, RUBBER_DARKNESS = 0.2f;
constexpr float    MOWER_WIDTH = 2.6f, MOWN_DARKNESS = 0.16f;           // of every other stripe of the verges

struct T_MAP_POINT
{
    float x, y;                 // pixels
    float u, v;                 // of what is drawn there
};

// A layer of the map: 0 to 1 for each pixel.
class cLayer
{
public:
    cLayer() : m_values(size_t{WIDTH} * HEIGHT) {}

    // The function gives the value at u, v; the highest one stays.
    template <class Function>
    void AddTriangle(const T_MAP_POINT& a, const T_MAP_POINT& b, const T_MAP_POINT& c, const Function& valueAt);
    void  Soften();
    // Both u and v must lie from 0 to below 1, as the index isn't clamped.
    float At(const T_SPOT& spot) const
    {
        return m_values[static_cast<size_t>(spot.v * HEIGHT) * WIDTH + static_cast<size_t>(spot.u * WIDTH)];
    }

private:
    std::vector<float> m_values;
};

// Goes over the triangle's bounding box and finds each pixel centre's shares of the three corners;
// a share below 0 means it lies outside. Centres on a common edge belong to both triangles, which
// leaves no gaps, and since the highest value stays, overlaps don't add up.
template <class Function>
void cLayer::AddTriangle(const T_MAP_POINT& a, const T_MAP_POINT& b, const T_MAP_POINT& c, const Function& valueAt)
{
    // Twice the area, negative for one of the two windings. Dividing by it cancels the sign, so
    // the corners may come in either order.
    const float area = (b.x - a.x) * (c.y - a.y) - (c.x - a.x) * (b.y - a.y);
    if (std::abs(area) < 1e-3f)
        return;
    // Clamped before the cast, as a negative float has no defined value as an unsigned one. A
    // triangle off the map gets an empty range.
    const auto first = [](float low, uint32_t size)
    {
        return static_cast<uint32_t>(std::clamp(std::floor(low), 0.0f, static_cast<float>(size)));
    };
    const auto last = [](float high, uint32_t size)
    {
        return static_cast<uint32_t>(std::clamp(std::ceil(high), 0.0f, static_cast<float>(size)));
    };
    for (uint32_t row = first(std::min({a.y, b.y, c.y}), HEIGHT); row < last(std::max({a.y, b.y, c.y}), HEIGHT); ++row)
    {
        for (uint32_t column = first(std::min({a.x, b.x, c.x}), WIDTH); column < last(std::max({a.x, b.x, c.x}), WIDTH); ++column)
        {
            const float x = static_cast<float>(column) + 0.5f, y = static_cast<float>(row) + 0.5f;
            const float shareB = ((x - a.x) * (c.y - a.y) - (c.x - a.x) * (y - a.y)) / area;
            const float shareC = ((b.x - a.x) * (y - a.y) - (x - a.x) * (b.y - a.y)) / area, shareA = 1 - shareB - shareC;
            if (std::min({shareA, shareB, shareC}) < 0)
                continue;
            float& value = m_values[size_t{row} * WIDTH + column];
            value = std::max(value, valueAt(a.u * shareA + b.u * shareB + c.u * shareC, a.v * shareA + b.v * shareB + c.v * shareC));
        }
    }
}

// Averages a pixel with its neighbours, weighted 4, 2 and 1 of 16: a lone 1 becomes 0.25, with
// 0.125 beside it and 0.0625 at the corners. It reads from a copy, or softened values would leak
// into the next ones. The first and last rows stay sharp.
void cLayer::Soften()
{
    const std::vector<float> sharp = m_values;
    for (size_t i = WIDTH + 1; i + WIDTH + 1 < sharp.size(); ++i)
        m_values[i] = (sharp[i] * 4 + 2 * (sharp[i - 1] + sharp[i + 1] + sharp[i - WIDTH] + sharp[i + WIDTH]) +
                       sharp[i - WIDTH - 1] + sharp[i - WIDTH + 1] +
                       sharp[i + WIDTH - 1] + sharp[i + WIDTH + 1]) / 16;
}

class cLightMap
{
public:
    explicit cLightMap(cTrackScene* track);

    void      AddShadows();
    void      AddRoad();
    void      AddVerges();
    void      AddTunnel(const T_STRETCH& tunnel);
    void      AddBox();
    cPainting Paint() const;

private:
    T_MAP_POINT MapPoint(const fvector& place, float u, float v) const;
    fvector     CastDown(fvector point) const;
    void        AddShadowOf(const T_MODEL_OBJECT& object);

    cTrackScene&                  m_track;
    const cLand&                  m_land;
    // They start inside out, so that the first point of the road sets both.
    fvector                       m_low = {1e9f, 1e9f, 0}, m_high = {-1e9f, -1e9f, 0};
    // Each starts at 0 everywhere, so Paint needs no special case for a track without a tunnel or
    // mown verges. One takes 16 MiB, the six together 96.
    cLayer                        m_shadow, m_road, m_rubber, m_mown, m_tunnel, m_lamps;
    std::map<uint16_t, cPainting> m_cutOuts;        // by material
};

cLightMap::cLightMap(cTrackScene* track) : m_track(*track), m_land(track->land)
{
    for (const T_ROAD_POINT& point : track->road.Points())
    {
        m_low = {std::min(m_low.x, point.position.x - BEYOND), std::min(m_low.y, point.position.y - BEYOND), 0};
        m_high = {std::max(m_high.x, point.position.x + BEYOND), std::max(m_high.y, point.position.y + BEYOND), 0};
    }
}

// The upper edge lies in the north.
T_MAP_POINT cLightMap::MapPoint(const fvector& place, float u, float v) const
{
    // Each axis is stretched to fill the picture, so a metre may span more pixels one way than the
    // other. A place at m_high.y lands in row 0.
    return {(place.x - m_low.x) / (m_high.x - m_low.x) * WIDTH, (m_high.y - place.y) / (m_high.y - m_low.y) * HEIGHT, u, v};
}

// Where the sun throws the shadow of a point. Slopes are gentle: a few steps find the place. Roots have theirs where they are.
fvector cLightMap::CastDown(fvector point) const
{
    if (point.z < m_land.SurfaceAt(point.x, point.y))
        return point;
    const fvector& sun = m_track.track.look.sun;
    // Each step follows the ray to the height of the ground under the last place. From 10 m above
    // level ground, with a sun of (0.5, 0, 0.5), the factor is 20 and the point moves by -10 in x
    // and z; the other steps then change nothing. The sun's length cancels out, but its z must not
    // be 0.
    for (int step = 0; step < 3; ++step)
        point = point - sun * ((point.z - m_land.SurfaceAt(point.x, point.y)) / sun.z);
    return point;
}

void cLightMap::AddShadowOf(const T_MODEL_OBJECT& object)
{
    std::vector<T_MAP_POINT> corners;
    for (const T_MODEL_VERTEX& vertex : object.mesh.vertices)
    {
        fvector place;
        ApplyFMatrixFV(&object.placement, &vertex.position, &place);
        corners.push_back(MapPoint(CastDown(place), vertex.u, vertex.v));
    }
    for (const T_MODEL_FACE& face : object.mesh.faces)
    {
        // A cut-out shades by its picture's alpha, or a tree would throw the shadow of a whole
        // rectangle.
        const auto      cutOut = m_cutOuts.find(face.material);
        const T_MAP_POINT &a = corners[face.corners[0]], &b = corners[face.corners[1]], &c = corners[face.corners[2]];
        if (cutOut == m_cutOuts.end())
            m_shadow.AddTriangle(a, b, c, [](float, float) { return 1.0f; });
        else
            m_shadow.AddTriangle(a, b, c, [&](float u, float v) { return cutOut->second.At(u, v).a; });
    }
}

void cLightMap::AddShadows()
{
    // AddShadowOf looks the cut-outs up, so they come first. Each one needs a painting, as paint
    // is called without a test.
    for (const T_TRACK_MATERIAL& material : MaterialsOf(m_track.track))
        if (material.isCutOut)
            m_cutOuts.emplace(m_track.Material(material.name), material.paint(m_track.track));
    for (const T_MODEL_OBJECT& object : m_track.scene.objects)
        if (object.castsShadow && object.properties.find("HIDE") == std::string::npos)
            AddShadowOf(object);
    m_shadow.Soften();
}

void cLightMap::AddRoad()
{
    const T_RACING_LINE& line = m_track.racingLine;
    const size_t         count = line.size();
    // The flag isLine counts as 0 or 1: the road is drawn around its middle, the rubber around the
    // racing line. Here u runs from -1 to 1 across the strip.
    const auto           add = [&](cLayer* layer, size_t i, float half, bool isLine, const auto& valueAt)
    {
        const auto corner = [&](size_t point, float side)
        {
            // The point after the last one takes the first one's offset, which closes the lap.
            const float distance = LineDistance(m_track.road, line, point);
            return MapPoint(m_track.road.Beside(distance, isLine * line[point % count] + side * half), side, 0);
        };
        layer->AddTriangle(corner(i, 1), corner(i, -1), corner(i + 1, 1), valueAt);
        layer->AddTriangle(corner(i + 1, 1), corner(i, -1), corner(i + 1, -1), valueAt);
    };
    for (size_t i = 0; i < count; ++i)
    {
        add(&m_road, i, m_track.track.kerb, false, [](float, float) { return 1.0f; });
        // Full up to 0.45 of the half width, which is 1.08 m, then fading to nothing at 2.4 m.
        add(&m_rubber, i, RUBBER_HALF, true, [](float u, float) { return Ramp(1, 0.45f, std::abs(u)); });
    }
    m_road.Soften();
}

// Mown in stripes along the road. Here u is metres from its middle.
void cLightMap::AddVerges()
{
    const cRoad& road = m_track.road;
    const float  kerb = m_track.track.kerb, verge = m_track.track.verge;
    const auto   stripes = [kerb](float u, float)
    {
        // A pair of stripes is 5.2 m wide, and its outer half is darkened: 1 m from the kerb gives
        // 0.19 and stays bright, 4 m gives 0.77 and turns dark.
        const float place = (std::abs(u) - kerb) / MOWER_WIDTH;
        return Band(0.5f, 1, 0.12f, place / 2 - std::floor(place / 2));
    };
    for (size_t i = 0; i < road.Points().size(); ++i)
        for (const float side : {1.0f, -1.0f})
        {
            const auto corner = [&](size_t point, float aside)
            { return MapPoint(road.Point(point).position + road.Point(point).left * (side * aside), aside, 0); };
            m_mown.AddTriangle(corner(i, kerb), corner(i, verge), corner(i + 1, kerb), stripes);
            m_mown.AddTriangle(corner(i + 1, kerb), corner(i, verge), corner(i + 1, verge), stripes);
        }
}

// Daylight reaches some way in; beyond that each lamp makes a pool. Here u is metres across the road, and v along it.
void cLightMap::AddTunnel(const T_STRETCH& tunnel)
{
    constexpr float step = 2, daylight = 14, pool = 8;
    const auto      corner = [&](float distance, float side)
    {
        // It reaches 1 m past the wall, so that no bright strip is left at its foot.
        const float aside = side * (m_track.road.At(distance).wall + 1);
        return MapPoint(m_track.road.Beside(distance, aside), aside, distance);
    };
    const auto darkness = [&](float, float v) { return Band(tunnel.from + daylight, tunnel.to - daylight, daylight, v); };
    const auto lamps = [&](float u, float v)
    {
        // The remainder is the signed distance to the nearest lamp, the first being half a spacing
        // behind the entrance. With u shrunk by 0.6, a pool reaches 8 m along the road but 13.3 m
        // across.
        return Ramp(pool, 0, std::hypot(u * 0.6f, std::remainder(v - tunnel.from - LAMP_SPACING / 2, LAMP_SPACING)));
    };
    for (float distance = tunnel.from; distance < tunnel.to; distance += step)
        for (const float side : {1.0f, -1.0f})
        {
            const T_MAP_POINT a = corner(distance, 1), b = corner(distance + step, -1), c = corner(distance + (side > 0 ? step : 0), side);
            m_tunnel.AddTriangle(a, b, c, darkness);
            m_lamps.AddTriangle(a, b, c, lamps);
        }
}

void cLightMap::AddBox()
{
    const std::string name = m_track.track.name + "Light";
    // The box must span the same ground as MapPoint does, or the picture would be shifted or
    // stretched.
    const fvector     half = {(m_high.x - m_low.x) / 2, (m_high.y - m_low.y) / 2, 100};
    T_MODEL_OBJECT&   box = m_track.scene.AddObject("ShadowBox0");
    box.properties = "[DISPLAY]\nHIDE=1\n";
    box.placement = At((m_low + m_high) * 0.5f);
    const T_MODEL_MAP picture = {.slot = SLOT_DIFFUSE, .picture = m_track.track.name + "\\" + name, .tiling = 0};
    box.mesh.Add(MakeBox(half), m_track.scene.AddMaterial({.name = name, .maps = {picture}}));
}

cPainting cLightMap::Paint() const
{
    return cPainting(WIDTH, HEIGHT).Paint([this](const T_SPOT& spot)
    {
        const uint32_t dull = m_track.track.look.isWinter ? 0xD6DEEC : 0xD2CAAE;
        const float edge = std::min({spot.u, 1 - spot.u, spot.v, 1 - spot.v}), fields = Clouds(spot.u, spot.v, {34, 26}, 4, 701);
        T_FCOLOUR   light = Mix(Colour(0xFFFFFF), Colour(dull), Ramp(0.35f, 0.7f, fields) * (1 - m_road.At(spot)));
        light = Shade(light, 1 - MOWN_DARKNESS * m_mown.At(spot));
        light = Mix(Shade(light, 1 - RUBBER_DARKNESS * m_rubber.At(spot)), Colour(m_track.track.look.shadow), m_shadow.At(spot));
        // Comes after the shadows, since the light in the tunnel replaces what the sun leaves
        // there.
        light = Mix(light, Mix(Colour(TUNNEL_DARK), Colour(TUNNEL_LAMP), m_lamps.At(spot)), m_tunnel.At(spot));
        // The outer 4 % on each side, about 82 pixels, fade to white, so that the map's edge
        // doesn't show.
        return Mix(Colour(0xFFFFFF), light, Ramp(0, 0.04f, edge));
    });
}
}

// The layers don't depend on each other, but Paint reads them all and so comes last.
cPainting PaintLightMap(cTrackScene* track)
{
    cLightMap map(track);
    map.AddShadows();
    map.AddRoad();
    if (!track->track.look.isWinter)
        map.AddVerges();
    if (track->track.tunnel)
        map.AddTunnel(*track->track.tunnel);
    map.AddBox();
    return map.Paint();
}
