#include "racing_line.h"

#include <algorithm>
#include <cmath>
#include <tuple>

constexpr float LINE_SPACING = 6;       // of the driving lines' points: closer ones would be left out
constexpr float LINE_MARGIN = 2.4f;     // from the edge: no nearer than computer drivers go

float LineDistance(const cRoad& road, const T_RACING_LINE& line, size_t index)
{
    return road.Length() * static_cast<float>(index) / static_cast<float>(line.size());
}

float LineAsideAt(const cRoad& road, const T_RACING_LINE& line, float distance)
{
    const float place = distance / road.Length() * static_cast<float>(line.size());
    const auto  index = static_cast<size_t>(place);
    return std::lerp(line[index % line.size()], line[(index + 1) % line.size()], place - static_cast<float>(index));
}

// Each point in turn moves to where the second differences around it add up to the least squares. It overshoots that place
// on purpose: else a long straight would take millions of sweeps to drift to its outer edge, where it leaves room to pass.
static T_RACING_LINE Straighten(const cRoad& road, const T_RACING_LINE& rightmost, const T_RACING_LINE& leftmost)
{
    constexpr int             sweeps = 40000;
    constexpr float           overshoot = 1.9f;
    const size_t              count = leftmost.size();
    std::vector<T_ROAD_POINT> middle;
    for (size_t i = 0; i < count; ++i)
        middle.push_back(road.At(LineDistance(road, leftmost, i)));

    T_RACING_LINE asides(count);
    const auto    place = [&](size_t i) { return middle[i % count].position + middle[i % count].left * asides[i % count]; };
    for (int sweep = 0; sweep < sweeps; ++sweep)
    {
        for (size_t i = 0; i < count; ++i)
        {
            const fvector best = ((place(i + count - 1) + place(i + 1)) * 4 - place(i + count - 2) - place(i + 2)) * (1 / 6.0f);
            const fvector way = best - middle[i].position;
            const float   wanted = way.x * middle[i].left.x + way.y * middle[i].left.y;
            asides[i] = std::clamp(asides[i] + overshoot * (wanted - asides[i]), rightmost[i], leftmost[i]);
        }
    }
    return asides;
}

T_RACING_LINE FindRacingLine(const cRoad& road, const T_TRACK_PLAN& track)
{
    const auto  count = static_cast<size_t>(road.Length() / LINE_SPACING);
    const float limit = track.road - LINE_MARGIN;
    return Straighten(road, T_RACING_LINE(count, -limit), T_RACING_LINE(count, limit));
}

// In the middle third of its way the lane keeps an island between itself and the road.
T_RACING_LINE FindLaneLine(const cRoad& road, const T_TRACK_PLAN& track, const T_RACING_LINE& racingLine)
{
    constexpr float island = 2, beforeWall = 1;
    if (!track.lane)
        return {};
    const T_LANE& lane = *track.lane;
    T_RACING_LINE rightmost = racingLine, leftmost = racingLine;
    for (size_t i = 0; i < racingLine.size(); ++i)
    {
        const float distance = LineDistance(road, racingLine, i);
        const bool  isApart = lane.Holds(distance, -(lane.to - lane.from) / 3);
        const float inner = isApart ? track.kerb + island + LANE_HALF_WIDTH : LINE_MARGIN - track.road;
        if (lane.Holds(distance))
            std::tie(rightmost[i], leftmost[i]) =
                std::minmax({lane.side * inner, lane.side * (track.verge - beforeWall - LANE_HALF_WIDTH)});
    }
    return Straighten(road, rightmost, leftmost);
}
