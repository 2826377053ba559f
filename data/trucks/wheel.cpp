/*
 * Makes the mesh of a wheel by turning profiles of radius and z round an axis. MakeWheel joins the
 * inner side, tread, tyre wall and rim, and lays the blur over the rim. Each part is first thinned
 * to the wanted detail, then turned on the lathe and given its place in the picture, and only then
 * laid on its side, because the texture coordinates are taken from x and y before that turn.
 */
#include "wheel.h"

#include <algorithm>
#include <cmath>
#include <vector>

constexpr float HALF_WIDTH = 0.16f;

using T_PROFILE = std::vector<T_PROFILE_POINT>;

// Both ends stay.
static T_PROFILE Thin(const T_PROFILE& profile, float shortest)
{
    T_PROFILE thin = {profile.front()};
    for (size_t i = 1; i + 1 < profile.size(); ++i)
    {
        const auto distance = [&](const T_PROFILE_POINT& other) { return std::hypot(profile[i].radius - other.radius, profile[i].z - other.z); };
        if (shortest == 0 || std::min(distance(thin.back()), distance(profile.back())) >= shortest)
            thin.push_back(profile[i]);
    }
    thin.push_back(profile.back());
    return thin;
}

// The wheels' picture shows the side of a wheel above and a quarter of the tread below.
static T_MODEL_MESH MakeSide(const T_PROFILE& profile, const T_WHEEL_DETAIL& detail)
{
    T_MODEL_MESH side = MakeLathe(Thin(profile, detail.shortest), detail.sides);
    for (T_MODEL_VERTEX& vertex : side.vertices)
    {
        // Projects the side flat onto the upper half of the picture: the axis falls on (0.5,
        // 0.25), and the full radius reaches the borders.
        vertex.u = 0.5f + 0.5f * vertex.position.x / WHEEL_RADIUS;
        vertex.v = 0.25f - 0.25f * vertex.position.y / WHEEL_RADIUS;
    }
    return side;
}

static T_MODEL_MESH MakeTread(const T_WHEEL_DETAIL& detail)
{
    constexpr float quarters = 4;
    T_PROFILE       profile;
    for (const float z : {-HALF_WIDTH, -0.1f, 0.0f, 0.1f, HALF_WIDTH})
        profile.push_back({std::sqrt(WHEEL_RADIUS * WHEEL_RADIUS - z * z), z});
    T_MODEL_MESH tread = MakeLathe(Thin(profile, detail.shortest), detail.sides);
    for (T_MODEL_VERTEX& vertex : tread.vertices)
    {
        // The painted quarter repeats four times round the wheel.
        vertex.u *= quarters;
        vertex.v = 0.5f + 0.5f * vertex.v;
    }
    return tread;
}

T_MODEL_MESH MakeWheel(WHEEL kind, const T_TRUCK_MATERIALS& materials, uint16_t blur, const T_WHEEL_DETAIL& detail)
{
    const float     shoulder = std::sqrt(WHEEL_RADIUS * WHEEL_RADIUS - HALF_WIDTH * HALF_WIDTH);
    // The profiles share their end points, here the shoulder, and Thin keeps ends, so the parts
    // meet without gaps at every level of detail.
    const T_PROFILE inside = {{0.0f, -0.10f}, {0.26f, -0.10f}, {0.285f, -0.138f}, {0.40f, -0.158f}, {shoulder, -HALF_WIDTH}};
    const T_PROFILE wall = {{shoulder, HALF_WIDTH}, {0.43f, HALF_WIDTH}, {0.37f, 0.156f}, {0.295f, 0.138f}};

    // A point that stands twice makes an edge.
    const T_PROFILE bulging = {{0.295f, 0.138f}, {0.295f, 0.138f}, {0.274f, 0.140f}, {0.268f, 0.085f}, {0.268f, 0.085f}, {0.175f, 0.104f},
                               {0.175f, 0.104f}, {0.155f, 0.136f}, {0.105f, 0.142f}, {0.105f, 0.142f}, {0.09f, 0.158f}, {0.0f, 0.159f}};
    const T_PROFILE deep = {{0.295f, 0.138f}, {0.295f, 0.138f}, {0.274f, 0.140f}, {0.258f, 0.0f}, {0.258f, 0.0f}, {0.15f, -0.01f},
                            {0.15f, -0.01f}, {0.14f, 0.09f}, {0.12f, 0.105f}, {0.0f, 0.11f}};
    // Follows the face of the rim about 5 or 6 mm farther out. If a rim's profile changes, this
    // has to change with it.
    const T_PROFILE spinning = kind == WHEEL::FRONT ? T_PROFILE{{0.267f, 0.091f}, {0.176f, 0.109f}}
                                                    : T_PROFILE{{0.257f, 0.006f}, {0.15f, -0.004f}};

    T_MODEL_MESH  wheel;
    const FMATRIX onItsSide = At({}, 0, 90);
    wheel.Add(MakeSide(inside, detail), materials.black, onItsSide);
    wheel.Add(MakeTread(detail), materials.tyre, onItsSide);
    wheel.Add(MakeSide(wall, detail), materials.tyre, onItsSide);
    wheel.Add(MakeSide(kind == WHEEL::FRONT ? bulging : deep, detail), materials.rim, onItsSide);
    wheel.Add(MakeSide(spinning, detail), blur, onItsSide);
    return wheel;
}
