// Whether triangles and boxes overlap.
#include "vision/collision/collision_octree.h"

#include <algorithm>

// Triangle and box are apart when they are apart along one of thirteen directions: the triangle's normal, the box's axes
// and the cross products of an axis with an edge.
namespace
{

struct T_OVERLAP_TEST
{
    fvector        corners[3];      // from the box's centre
    const fvector* axes;
    const float*   half;

    bool IsApartAlong(const fvector& direction) const
    {
        const float a = FDotProduct(corners[0], direction);
        const float b = FDotProduct(corners[1], direction);
        const float c = FDotProduct(corners[2], direction);
        const float reach = std::fabs(FDotProduct(axes[0], direction)) * half[0] +
                            std::fabs(FDotProduct(axes[1], direction)) * half[1] +
                            std::fabs(FDotProduct(axes[2], direction)) * half[2];
        return std::min({a, b, c}) > reach || std::max({a, b, c}) < -reach;
    }
};

}

bool TriangleBoxOverlap(const fvector corners[3], const fvector* centre, const fvector axes[3], const float half[3])
{
    const T_OVERLAP_TEST test = {{corners[0] - *centre, corners[1] - *centre, corners[2] - *centre}, axes, half};
    for (int axis = 0; axis < 3; ++axis)
        if (test.IsApartAlong(axes[axis]))
            return false;

    const fvector edges[3] = {corners[1] - corners[0], corners[2] - corners[1], corners[0] - corners[2]};
    if (test.IsApartAlong(FCrossProduct(edges[0], edges[1])))
        return false;
    for (int axis = 0; axis < 3; ++axis)
        for (const fvector& edge : edges)
            if (test.IsApartAlong(FCrossProduct(axes[axis], edge)))
                return false;
    return true;
}

bool TriangleAABBOverlap(const fvector corners[3], const fvector* min, const fvector* max)
{
    static constexpr fvector axes[3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    const fvector centre = (*min + *max) * 0.5f;
    const fvector size = *max - *min;
    const float   half[3] = {size.x * 0.5f, size.y * 0.5f, size.z * 0.5f};
    return TriangleBoxOverlap(corners, &centre, axes, half);
}
