/*
 * Works out the points of plates, pipes and rounded boxes, and leaves it to MakeSurface and
 * MakeLoft to join them into meshes. Only the rounded box adds triangles itself, for its two ends.
 */
#include "shapes.h"

#include <cmath>
#include <numbers>

constexpr float PI = std::numbers::pi_v<float>;

static fvector Unit(const fvector& v)
{
    // A vector of length 0 has no direction and would give NaN.
    return v * (1 / std::sqrt(FDotProduct(v, v)));
}

T_MODEL_MESH MakePlate(const fvector& lowLeft, const fvector& lowRight, const fvector& highRight, const fvector& highLeft)
{
    return MakeSurface({{{lowLeft, 0, 1}, {lowRight, 1, 1}}, {{highLeft, 0, 0}, {highRight, 1, 0}}});
}

T_MODEL_MESH MakePipe(const std::vector<fvector>& path, float radius, uint32_t sides)
{
    std::vector<T_MODEL_ROW> rows;
    // The path needs at least two points. The first side must not run along the pipe, or nothing
    // would be left of it below; a pipe within about 26 degrees of upright therefore starts from
    // x.
    fvector side = std::fabs(Unit(path[1] - path[0]).z) < 0.9f ? fvector{0, 0, 1} : fvector{1, 0, 0};
    for (size_t i = 0; i < path.size(); ++i)
    {
        // Taken from the point before to the point after, so that a ring in a bend faces between
        // its two stretches. Those two points must differ.
        const fvector along = Unit(path[std::min(i + 1, path.size() - 1)] - path[i ? i - 1 : 0]);
        // Carrying the side on from ring to ring, and only squaring it to the new direction, keeps
        // the pipe from twisting.
        side = Unit(side - along * FDotProduct(side, along));
        const fvector up = FCrossProduct(along, side);
        T_MODEL_ROW& row = rows.emplace_back();
        for (uint32_t j = 0; j < sides; ++j)
        {
            const float angle = 2 * PI * static_cast<float>(j) / static_cast<float>(sides);
            row.push_back(path[i] + (side * std::cos(angle) + up * std::sin(angle)) * radius);
        }
    }
    return MakeLoft(rows, {}, true);
}

T_MODEL_MESH MakeRoundedBox(const fvector& half, float radius)
{
    constexpr int steps = 3;                    // of a quarter circle
    const auto    ring = [&](float inset, float z)
    {
        T_MODEL_ROW row;
        // Shrinking the corner by the inset moves the whole outline inwards by as much: at angle
        // 0, x is half.x - inset. The radius must not exceed half.x or half.y. The lower limit
        // keeps a corner's points apart when the radius is 0.
        const float round = std::max(radius - inset, 0.001f);
        for (int corner = 0; corner < 4; ++corner)
        {
            for (int step = 0; step <= steps; ++step)
            {
                const float angle = PI / 2 * (static_cast<float>(corner) + static_cast<float>(step) / steps);
                const float sideX = corner == 0 || corner == 3 ? 1.0f : -1.0f, sideY = corner < 2 ? 1.0f : -1.0f;
                row.push_back({sideX * (half.x - radius) + round * std::cos(angle),
                               sideY * (half.y - radius) + round * std::sin(angle), z});
            }
        }
        return row;
    };
    const float slant = radius * 0.3f;
    T_MODEL_MESH box = MakeLoft({ring(slant * 2, -half.z), ring(0, slant - half.z), ring(0, half.z - slant), ring(slant * 2, half.z)}, {},
                                true);
    for (const float end : {-1.0f, 1.0f})
    {
        const T_MODEL_ROW row = ring(slant * 2, end * half.z);
        const auto        first = static_cast<uint32_t>(box.vertices.size());
        for (const fvector& point : row)
            box.vertices.push_back({point, 0.5f, 0.5f});
        // The outline is convex, so a fan from its first point fills it. The ring runs
        // counter-clockwise seen from above; the lower end takes it in reverse so that both ends
        // face outwards.
        for (uint32_t i = 2; i < row.size(); ++i)
            end > 0 ? box.AddTriangle(first, first + i - 1, first + i, 30) : box.AddTriangle(first, first + i, first + i - 1, 30);
    }
    return box;
}
