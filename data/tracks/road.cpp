/*
 * Turns the corners of a track plan into a closed line of evenly spaced road points, and answers
 * where a distance or a place lies on it. The constructor draws arcs and straights, fills in
 * heights, smooths, starts the line at the finish and spaces it anew; only then come directions,
 * bends, walls and jumps. The checks run last, on the finished points, and throw if the plan can't
 * be built. At, Nearest and Beside read these points, and the check of the buildings already
 * relies on them.
 */
#include "road.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <stdexcept>
#include <string>

#include "painting.h"

namespace
{
// Smoothing counts in points and takes them to be this far apart, so its widths are metres only
// while the drawing functions keep to this step.
constexpr float STEP = 1;                       // of the line before it gets its final points, metres
constexpr float SOFT_BENDS = 9, SOFT_HILLS = 28;        // widths of the smoothing, metres

using T_LINE = std::vector<fvector>;

// The direction on the map, with length 1. Two equal places have none: 0 / 0 gives NaN, which
// AddStraight turns into an error.
fvector Level(const fvector& vector)
{
    const float length = std::hypot(vector.x, vector.y);
    return {vector.x / length, vector.y / length, 0};
}

fvector LeftOf(const fvector& ahead) { return {-ahead.y, ahead.x, 0}; }

std::string Number(float value) { return std::to_string(std::lround(value)); }

// --- Arcs between straights. Only x and y; z is the corner's height at its middle and unknown elsewhere.

struct T_KNOWN_HEIGHT
{
    // An index into the drawn line, before it is smoothed and spaced anew.
    size_t point;
    float  height;
};

// To where the corner's bend begins. In a backward way two bends overlap, and none can be told between corners in one place.
void AddStraight(T_LINE* line, const fvector& to, const fvector& ahead, const T_CORNER& corner)
{
    // Both are worked out before the first push_back: "to" may be the line's own first point,
    // which moves when the vector grows.
    const fvector from = line->back(), way = to - from;
    // Negated, because a comparison with NaN is false: a missing direction throws as well.
    if (!(way.x * ahead.x + way.y * ahead.y >= 0))
        throw std::runtime_error("the bend of corner " + Number(corner.x) + " " + Number(corner.y) +
                                 " reaches into the one before: move them apart, or take smaller radii");
    // Rounded down, so the steps are a little longer than STEP: 10.7 m gives 10 steps of 1.07 m.
    // Less than a metre adds no point, and the arc that follows bridges the gap.
    const auto    steps = static_cast<int>(std::hypot(way.x, way.y) / STEP);
    for (int i = 1; i <= steps; ++i)
        line->push_back(from + way * (static_cast<float>(i) / static_cast<float>(steps)));
}

// Turns from one direction to the other; ends where the next straight begins.
void AddArc(T_LINE* line, const fvector& start, const fvector& ahead, float angle, float radius)
{
    // A positive angle turns left and has its centre there, a negative one to the right.
    const fvector centre = start + LeftOf(ahead) * std::copysign(radius, angle);
    const fvector arm = start - centre;
    // A bend of 90 degrees with a radius of 20 m is 31.4 m long and gets 31 steps. Two at least
    // give even the slightest bend a point in its middle, which carries the corner's height.
    const auto    steps = std::max(2, static_cast<int>(std::abs(angle) * radius / STEP));
    for (int i = 0; i <= steps; ++i)
    {
        const float turned = angle * static_cast<float>(i) / static_cast<float>(steps), c = std::cos(turned), s = std::sin(turned);
        line->push_back(centre + fvector{arm.x * c - arm.y * s, arm.x * s + arm.y * c, 0});
    }
}

// Starts with the bend of corner 1 and ends with that of corner 0, so each corner has both
// neighbours at hand through the modulo. The heights are listed in the same order, with rising
// points, as FillHeights needs them.
T_LINE DrawCorners(const std::vector<T_CORNER>& corners, std::vector<T_KNOWN_HEIGHT>* heights)
{
    const size_t count = corners.size();
    const auto   place = [&](size_t i) { return fvector{corners[i % count].x, corners[i % count].y, 0}; };
    T_LINE       line;
    for (size_t i = 1; i <= count; ++i)
    {
        const fvector in = Level(place(i) - place(i - 1)), out = Level(place(i + 1) - place(i));
        // Cross and dot product give the signed turn, positive to the left.
        const float   angle = std::atan2(in.x * out.y - in.y * out.x, in.x * out.x + in.y * out.y);
        const float   radius = corners[i % count].radius;
        // The bend begins radius * tan(angle / 2) before the corner: 20 m for 90 degrees with a
        // radius of 20 m, but 34.6 m for 120 degrees.
        const fvector start = place(i) - in * (radius * std::abs(std::tan(angle / 2)));     // a half turn rounds to beyond a half
        if (!line.empty())
            AddStraight(&line, start, in, corners[i % count]);
        const size_t first = line.size();
        AddArc(&line, start, in, angle, radius);
        heights->push_back({(first + line.size()) / 2, corners[i % count].height});
    }
    // Closes the circuit. A straight of a metre or more ends on the first point again, and that
    // copy is dropped, since the line is read as a ring.
    AddStraight(&line, line.front(), Level(place(1) - place(0)), corners[1]);
    line.pop_back();
    return line;
}

// Heights change evenly from one corner's middle to the next. The last pair runs over the end of
// the line, so every point gets a height.
void FillHeights(T_LINE* line, const std::vector<T_KNOWN_HEIGHT>& heights)
{
    for (size_t i = 0; i < heights.size(); ++i)
    {
        const T_KNOWN_HEIGHT &from = heights[i], &to = heights[(i + 1) % heights.size()];
        // Adding the size first keeps the unsigned difference from going below zero: from 900 to
        // 50 on 1000 points makes 150 steps.
        const size_t          steps = (to.point + line->size() - from.point) % line->size();
        for (size_t step = 0; step < steps; ++step)
            (*line)[(from.point + step) % line->size()].z = std::lerp(from.height, to.height, static_cast<float>(step) / static_cast<float>(steps));
    }
}

// --- Smoothing

std::vector<float> BellCurve(float width)
{
    // One half of the curve, beginning with 1 for the point itself. It stops at three widths,
    // where the weight is down to about 0.01.
    std::vector<float> curve;
    for (float x = 0; x <= 3 * width; x += STEP)
        curve.push_back(std::exp(-x * x / (2 * width * width)));
    return curve;
}

// A weighted mean of each point and its neighbours on both sides, round the ring. The result goes
// to a new line, so no point is averaged from smoothed ones. The line must have at least as many
// points as the curve reaches, 84 for the hills.
T_LINE Smooth(const T_LINE& line, float width)
{
    const std::vector<float> curve = BellCurve(width);
    T_LINE                   smooth;
    for (size_t i = 0; i < line.size(); ++i)
    {
        fvector sum = line[i];
        float   weights = 1;
        for (size_t step = 1; step < curve.size(); ++step)
        {
            sum += (line[(i + step) % line.size()] + line[(i + line.size() - step) % line.size()]) * curve[step];
            weights += 2 * curve[step];
        }
        smooth.push_back(sum * (1 / weights));
    }
    return smooth;
}

// --- Points at even distances

float LevelDistance(const fvector& a, const fvector& b) { return std::hypot(a.x - b.x, a.y - b.y); }

// Begins at the point nearest to the finish.
T_LINE BeginAt(T_LINE line, float x, float y)
{
    const auto nearest = std::min_element(line.begin(), line.end(), [&](const fvector& a, const fvector& b)
                                          { return std::hypot(a.x - x, a.y - y) < std::hypot(b.x - x, b.y - y); });
    std::rotate(line.begin(), nearest, line.end());
    // The first point is repeated at the end, so that the closing piece counts in the length and
    // Respace can read one point ahead.
    line.push_back(line.front());
    return line;
}

// Walks the line once, since the distances only grow. "length" must be the sum of this line's own
// pieces, measured level: else the walk would run past the end or leave a gap before the finish.
T_LINE Respace(const T_LINE& line, float length, size_t count)
{
    T_LINE points;
    float  passed = 0;
    size_t i = 0;
    for (size_t point = 0; point < count; ++point)
    {
        const float distance = length * static_cast<float>(point) / static_cast<float>(count);
        while (passed + LevelDistance(line[i], line[i + 1]) < distance)
        {
            passed += LevelDistance(line[i], line[i + 1]);
            ++i;
        }
        points.push_back(line[i] + (line[i + 1] - line[i]) * ((distance - passed) / LevelDistance(line[i], line[i + 1])));
    }
    return points;
}

// The walls come in softly, so that a truck which meets them there glances off.
float WallAt(const T_TRACK_PLAN& track, float distance)
{
    constexpr float funnel = 70;        // metres
    float           wall = track.verge;
    // Where narrowings overlap the tightest counts, and none can push the wall out beyond the
    // verge.
    for (const T_NARROWING& narrowing : track.narrowings)
        wall = std::min(wall, std::lerp(track.verge, narrowing.halfWidth, Band(narrowing.from, narrowing.to, funnel, distance)));
    return wall;
}

// Ever steeper up to the lip, which lies on a row of the mesh: else it would be cut off. The softer way down is where trucks land.
float MoundAt(const T_TRACK_PLAN& track, float distance, float spacing)
{
    constexpr float up = 30, down = 55;             // metres
    float           height = 0;
    for (const T_JUMP& jump : track.jumps)
    {
        // With points 4 m apart a jump at 101 m gets its lip at 100 m. climbed goes from 0 at 30 m
        // before the lip to 1 on it.
        const float behind = distance - std::round(jump.distance / spacing) * spacing, climbed = std::clamp(1 + behind / up, 0.0f, 1.0f);
        // Squared, the climb has a quarter of the height 15 m before the lip and a slope of nearly
        // height / 15 at it. Mounds that overlap add up.
        height += jump.height * (behind < 0 ? climbed * climbed : Ramp(down, 0, behind));
    }
    return height;
}

// Trucks that have to stop on a steeper road don't get up.
void CheckClimbs(const std::vector<T_ROAD_POINT>& points, float spacing)
{
    // Only climbs in the driving direction count, jumps included: on a level road a jump of 2.4 m,
    // at nearly 0.16, just passes.
    constexpr float steepest = 1 / 6.0f;
    for (size_t i = 0; i < points.size(); ++i)
        if (points[(i + 1) % points.size()].position.z - points[i].position.z > steepest * spacing)
            throw std::runtime_error("the road climbs more than one in six " + Number(points[i].distance) +
                                     " m after the finish line: trucks get stuck there");
}

// No wall stands on the road: neither inside of a tight bend nor where the circuit comes near to itself.
void CheckRoom(const std::vector<T_ROAD_POINT>& points, float length)
{
    for (const T_ROAD_POINT& point : points)
    {
        // bend is one over the radius, so a product above 1 means that the wall lies beyond the
        // bend's centre.
        if (std::abs(point.bend) * point.wall > 1)
            throw std::runtime_error("the bend " + Number(point.distance) + " m after the finish line is too tight: its radius is smaller than "
                                     "the verge");
        for (const T_ROAD_POINT& other : points)
        {
            // The shorter way round the lap counts. Points closer along it than a half circle with
            // the walls' sum as its diameter are left out, as they are near each other anyway: for
            // walls of 12 m and 12 m that is 37.7 m. Heights don't matter, so the road can't cross
            // over itself either.
            const float along = std::abs(point.distance - other.distance), walls = point.wall + other.wall;
            if (std::min(along, length - along) > std::numbers::pi_v<float> / 2 * walls && LevelDistance(point.position, other.position) < walls)
                throw std::runtime_error("the road " + Number(point.distance) + " m and " + Number(other.distance) +
                                         " m after the finish line is too near to itself for the verges between");
        }
    }
}

// Buildings are straight and stand behind the walls, inside of a bend perhaps, or where the road comes back.
void CheckBuildings(const cRoad& road, const T_TRACK_PLAN& track)
{
    constexpr float front = 2, step = 4;
    for (const T_BUILDING& building : track.buildings)
    {
        // The building follows the road's direction at its middle, however the road bends along
        // it, so its whole ground is tested in steps of 4 m.
        const T_ROAD_POINT middle = road.At(building.distance);
        for (float along = -building.length / 2; along <= building.length / 2; along += step)
            for (float behind = front; behind <= (building.isPits ? PITS_BACK : STAND_BACK); behind += step)
            {
                const fvector place = middle.position + middle.ahead * along + middle.left * (building.side * (track.verge + behind));
                if (road.Nearest(place.x, place.y).away < track.kerb)
                    throw std::runtime_error("the " + std::string(building.isPits ? "pits " : "stand ") + Number(building.distance) +
                                             " m after the finish line would reach onto the road: move or shorten the building");
            }
    }
}
}

cRoad::cRoad(const T_TRACK_PLAN& track, float spacing)
{
    std::vector<T_KNOWN_HEIGHT> heights;
    T_LINE                      line = DrawCorners(track.corners, &heights);
    FillHeights(&line, heights);
    // Both smoothings start from the drawn line, so this one must come before it is replaced.
    // Hills need a wider curve than bends: x and y come from the narrow one, z from the wide one.
    const T_LINE hills = Smooth(line, SOFT_HILLS);
    line = Smooth(line, SOFT_BENDS);
    for (size_t i = 0; i < line.size(); ++i)
        line[i].z = hills[i].z;

    line = BeginAt(line, track.finishX, track.finishY);
    if (!(std::hypot(line[0].x - track.finishX, line[0].y - track.finishY) <= track.road))
        throw std::runtime_error("\"finish x y\" is a place on the road");
    for (size_t i = 1; i < line.size(); ++i)
        m_length += LevelDistance(line[i], line[i - 1]);
    // A whole number of points has to fill the lap, so the real spacing differs a little from the
    // one asked for: 1003 m at 4 m gives 251 points, 3.996 m apart.
    const auto   count = static_cast<size_t>(std::lround(m_length / spacing));
    const T_LINE places = Respace(line, m_length, count);
    for (size_t i = 0; i < count; ++i)
    {
        const fvector in = Level(places[i] - places[(i + count - 1) % count]), out = Level(places[(i + 1) % count] - places[i]);
        const fvector ahead = Level(in + out);
        // The cross product of two level directions is the sine of the turn at this point,
        // positive to the left.
        m_points.push_back({places[i], ahead, LeftOf(ahead), static_cast<float>(i) * Spacing(), (in.x * out.y - in.y * out.x)});
    }
    for (T_ROAD_POINT& point : m_points)
    {
        point.distance = static_cast<float>(&point - m_points.data()) * Spacing();
        // Turn per metre, which is one over the radius: 0.05 over 4 m gives 0.0125, a radius of 80
        // m.
        point.bend /= Spacing();
        point.wall = WallAt(track, point.distance);
        // Jumps are added after the spacing, so that neither smoothing nor interpolation blunts
        // the lip.
        point.position.z += MoundAt(track, point.distance, Spacing());
    }
    CheckClimbs(m_points, Spacing());
    CheckRoom(m_points, m_length);
    CheckBuildings(*this, track);
}

T_ROAD_POINT cRoad::At(float distance) const
{
    // Distances beyond the lap or below zero are wrapped: on a lap of 1000 m, -10 becomes 990. The
    // result carries the wrapped distance.
    const float wrapped = distance - std::floor(distance / m_length) * m_length, place = wrapped / Spacing();
    const auto  index = static_cast<size_t>(place);
    const float share = place - static_cast<float>(index);
    const T_ROAD_POINT &from = Point(index), &to = Point(index + 1);
    const auto mix = [share](const fvector& a, const fvector& b) { return a + (b - a) * share; };
    // A mix of two directions is shorter than 1, so it is levelled again, and left is taken from
    // it to stay at a right angle.
    const fvector ahead = Level(mix(from.ahead, to.ahead));
    return {mix(from.position, to.position), ahead, LeftOf(ahead), wrapped, std::lerp(from.bend, to.bend, share),
            std::lerp(from.wall, to.wall, share)};
}

// Tries every point, on the map only. "away" is the distance to the nearest point, not to the line
// between points.
T_ROAD_PLACE cRoad::Nearest(float x, float y) const
{
    T_ROAD_PLACE nearest = {.away = 1e9f};
    for (size_t i = 0; i < m_points.size(); ++i)
    {
        const float away = std::hypot(m_points[i].position.x - x, m_points[i].position.y - y);
        if (away < nearest.away)
            nearest = {.point = i, .away = away};
    }
    const T_ROAD_POINT& point = m_points[nearest.point];
    // Measured along that point's own axes: 1.5 m ahead and 3 m to the left of the point at 100 m
    // gives along 101.5 and aside 3. Just before the finish line "along" can be negative, as it
    // isn't wrapped.
    nearest.along = point.distance + (x - point.position.x) * point.ahead.x + (y - point.position.y) * point.ahead.y;
    nearest.aside = (x - point.position.x) * point.left.x + (y - point.position.y) * point.left.y;
    return nearest;
}

// Positive aside is to the left. The road is level across, so only "up" changes the height.
fvector cRoad::Beside(float distance, float aside, float up) const
{
    const T_ROAD_POINT point = At(distance);
    return point.position + point.left * aside + fvector{0, 0, up};
}
