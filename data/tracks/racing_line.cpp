#include "racing_line.h"

#include <algorithm>

// Each point in turn moves to where the second differences around it add up to the least squares. It overshoots that place
// on purpose: else a long straight would take millions of sweeps to drift to its outer edge, where it leaves room to pass.
std::vector<float> FindRacingLine(const cRoad& road, size_t count, float limit)
{
    constexpr int             sweeps = 40000;
    constexpr float           overshoot = 1.9f;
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
            float&              aside = asides[i % count];
            aside = std::clamp(aside + overshoot * (way.x * point.left.x + way.y * point.left.y - aside), -limit, limit);
        }
    }
    return asides;
}
