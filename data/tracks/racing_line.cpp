#include "racing_line.h"

#include <algorithm>

// Each point in turn moves to where the second differences around it add up to the least squares.
std::vector<float> FindRacingLine(const cRoad& road, size_t count, float limit)
{
    constexpr int             sweeps = 4000;
    std::vector<T_ROAD_POINT> middle;
    for (size_t i = 0; i < count; ++i)
        middle.push_back(road.At(road.Length() * static_cast<float>(i) / static_cast<float>(count)));

    std::vector<float> asides(count);
    const auto         place = [&](size_t i) { return middle[i % count].position + middle[i % count].left * asides[i % count]; };
    for (int sweep = 0; sweep < sweeps; ++sweep)
    {
        for (size_t i = count; i < 2 * count; ++i)
        {
            const T_ROAD_POINT& point = middle[i % count];
            const fvector       best = ((place(i - 1) + place(i + 1)) * 4 - place(i - 2) - place(i + 2)) * (1 / 6.0f);
            const fvector       way = best - point.position;
            asides[i % count] = std::clamp(way.x * point.left.x + way.y * point.left.y, -limit, limit);
        }
    }
    return asides;
}
