/*
 * Prepares triangles for the queries and keeps them in lists that test a moving point against four
 * at a time. PrepareCollisionTriangle must run once the corners are set and before a triangle goes
 * into a list, because AddTriangle builds on its terms. A list stores each triangle twice at the
 * same place n: as a pointer in entries[n] and as lane n % 4 of group n / 4. FindTouchedTriangle
 * reads just the groups.
 */
#include "vision/collision/collision_triangle.h"

#include <algorithm>
#include <bit>
#include <limits>

#include "exec/memory/memory.h"
#include "vision/collision/collision_surface.h"
#include "vision/scene/material.h"

static fvector SmallestOf(const fvector& a, const fvector& b)
{
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z)};
}

static fvector LargestOf(const fvector& a, const fvector& b)
{
    return {std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z)};
}

void PrepareCollisionTriangle(T_COLLISION_TRIANGLE* triangle)
{
    constexpr float margin = 0.0002f;       // so that flat boxes still overlap what touches them
    constexpr float third = 0.33333334f;
    const auto& [a, b, c] = triangle->corners;
    const fvector edge1 = b - a;
    const fvector edge2 = c - a;

    triangle->centroid = (a + b + c) * third;
    // With counter-clockwise corners this order of the edges makes the normal point outward.
    triangle->normal = FCrossProduct(edge1, edge2);
    FVectorNormal(&triangle->normal, &triangle->normal);
    // Needs the centroid from above.
    triangle->radius = std::max({FDist(&a, &triangle->centroid), FDist(&b, &triangle->centroid), FDist(&c, &triangle->centroid)});

    const fvector min = SmallestOf(SmallestOf(a, b), c);
    const fvector max = LargestOf(LargestOf(a, b), c);
    triangle->boxCentre = (min + max) * 0.5f;
    triangle->boxHalf = (max - min) * 0.5f + fvector{margin, margin, margin};

    triangle->edge1Squared = FDotProduct(edge1, edge1);
    triangle->edge2Squared = FDotProduct(edge2, edge2);
    triangle->edgeProduct = FDotProduct(edge1, edge2);
    // Equals the squared length of the edges' cross product. Edges of 3 and 4 at a right angle
    // give 9 * 16 - 0 = 144, the square of twice the area.
    triangle->gram = triangle->edge1Squared * triangle->edge2Squared - triangle->edgeProduct * triangle->edgeProduct;
    // The extra widens the triangle at its third edge; the inside tests widen the other two by
    // allowing slightly negative values.
    triangle->gram += TriangleTolerance(triangle->gram);
    // Corners 0 and 1 must differ, or this divides by zero.
    triangle->inverseEdge1 = std::sqrt(1.0f / triangle->edge1Squared);
}

// --- Lists

void InitTriangleList(T_TRIANGLE_LIST* list, uint32_t capacity)
{
    *list = {};
    // With capacity 0 both add functions return false before they touch the null pointers.
    if (capacity == 0)
        return;
    list->entries = static_cast<const T_COLLISION_TRIANGLE**>(AllocMem(capacity * sizeof(T_COLLISION_TRIANGLE*)));
    // Rounds up to whole groups: a capacity of 5 needs (5 + 3) / 4 = 2.
    list->groups = static_cast<T_TRIANGLE_GROUP*>(AllocMemC((capacity + 3) / 4 * sizeof(T_TRIANGLE_GROUP)));
    // The capacity is set when both blocks are there; otherwise the one that was obtained is given
    // back.
    if (list->entries && list->groups)
        list->capacity = capacity;
    else
        FreeTriangleList(list);
}

void FreeTriangleList(T_TRIANGLE_LIST* list)
{
    if (list->entries)
        FreeMem(list->entries);
    if (list->groups)
        FreeMem(list->groups);
    *list = {};
}

// What lies behind a triangle that looks up, but not beside it, lies below its highest corner. Behind one that looks down
// there is no limit.
static float TopOf(const T_COLLISION_TRIANGLE* triangle)
{
    // A single triangle that looks down makes the whole list's top infinite, and IsAbove then
    // rules out no point.
    return triangle->normal.z >= 0.0f ? triangle->boxCentre.z + triangle->boxHalf.z : std::numeric_limits<float>::infinity();
}

static void Append(T_TRIANGLE_LIST* list, const T_COLLISION_TRIANGLE* triangle)
{
    // The first triangle sets the top outright. Starting from 0, a list whose triangles end at -5
    // would keep a top of 0.
    list->top = list->count == 0 ? TopOf(triangle) : std::max(list->top, TopOf(triangle));
    // Raises the count, so callers must fill the group's lane before they call this.
    list->entries[list->count++] = triangle;
}

bool AddTriangle(T_TRIANGLE_LIST* list, const T_COLLISION_TRIANGLE* triangle)
{
    if (list->count >= list->capacity)
        return false;
    // Place 6, for example, is lane 2 of group 1.
    T_TRIANGLE_GROUP& group = list->groups[list->count / 4];
    const uint32_t    lane = list->count % 4;
    const fvector edge1 = triangle->corners[1] - triangle->corners[0];
    const fvector edge2 = triangle->corners[2] - triangle->corners[0];
    group.normal.Set(lane, triangle->normal);
    group.corner.Set(lane, triangle->corners[0]);
    // Scaled so that one dot product gives the coordinate that IsInsideTriangle works out from
    // two. Along axis1 corner 1 gets the full gram, less its tolerance, and corners 0 and 2 get 0.
    group.axis1.Set(lane, edge1 * triangle->edge2Squared - edge2 * triangle->edgeProduct);
    group.axis2.Set(lane, edge2 * triangle->edge1Squared - edge1 * triangle->edgeProduct);
    group.gram[lane] = triangle->gram;
    group.tangent.Set(lane, edge1 * triangle->inverseEdge1);
    group.surface[lane] = triangle->material ? triangle->material->surface : uint8_t{SURFACE_UNDEFINED};
    Append(list, triangle);
    return true;
}

// A group is rows of four numbers: a triangle has one in each.
bool CopyTriangle(T_TRIANGLE_LIST* list, const T_TRIANGLE_LIST& from, uint32_t place)
{
    if (list->count >= list->capacity)
        return false;
    // Holds as long as the group consists of nothing but rows of four 32-bit values; a member of
    // another shape would break the copy.
    constexpr size_t rows = sizeof(T_TRIANGLE_GROUP) / sizeof(uint32_t[4]);
    const uint32_t*  source = reinterpret_cast<const uint32_t*>(&from.groups[place / 4]) + place % 4;
    uint32_t*        target = reinterpret_cast<uint32_t*>(&list->groups[list->count / 4]) + list->count % 4;
    // A step of 4 stays in the same lane. Copying place 6 to place 9 goes from lane 2 of group 1
    // to lane 1 of group 2.
    for (size_t row = 0; row < rows; ++row)
        target[4 * row] = source[4 * row];
    Append(list, from.entries[place]);
    return true;
}

// Where the way of a point crossed the planes, seen from corner 0.
static fvector4 CrossingOf(const fvector4& fromCornerBefore, float4 behindBefore, const fvector4& normal, const fvector& way)
{
    // The part of the way at which the height reached 0: from 0.3 above with a change of -0.4 it
    // is -0.3 / -0.4 = 0.75. Lanes without a crossing may divide by zero, but Select discards
    // their values.
    const float4 share = behindBefore / (normal.x * way.x + normal.y * way.y + normal.z * way.z);
    return fromCornerBefore + fvector4{share * way.x, share * way.y, share * way.z};
}

static fvector4 Select(const T_LANES& lanes, const fvector4& a, const fvector4& b)
{
    return {lanes ? a.x : b.x, lanes ? a.y : b.y, lanes ? a.z : b.z};
}

uint32_t FindTouchedTriangle(const T_TRIANGLE_LIST& list, const fvector& now, const fvector& before, float* depth)
{
    for (uint32_t first = 0; first < list.count; first += 4)
    {
        const T_TRIANGLE_GROUP& group = list.groups[first / 4];
        const fvector4 normal = group.normal.Load();
        const fvector4 corner = group.corner.Load();
        fvector4       fromCorner = now - corner;
        const float4   above = FDotProduct(normal, fromCorner);
        // On the plane or behind it, by less than DEEPEST_TOUCH.
        const T_LANES  isNear = (above <= 0.0f) & (above > -DEEPEST_TOUCH);
        if (LaneBits(isNear) == 0)
            continue;

        // A point that was behind a plane before touches at the nearest place of it. That lies along the normal, where
        // the coordinates are the same. A point that came through touches where it crossed.
        const fvector4 fromCornerBefore = before - corner;
        const float4   aboveBefore = FDotProduct(normal, fromCornerBefore);
        const T_LANES  hasCrossed = aboveBefore > 0.0f;
        // Skips the division when no near lane has crossed. Lanes that crossed but are not near
        // may be changed too; isNear drops them below.
        if (LaneBits(hasCrossed & isNear) != 0)
            fromCorner = Select(hasCrossed, CrossingOf(fromCornerBefore, -aboveBefore, normal, now - before), fromCorner);

        const float4  gram = LoadFloat4(group.gram);
        const float4  least = -TriangleTolerance(gram);
        const float4  along1 = FDotProduct(group.axis1.Load(), fromCorner);
        const float4  along2 = FDotProduct(group.axis2.Load(), fromCorner);
        // The first two conditions keep to the edges that meet in corner 0, the sum to the edge
        // opposite.
        const T_LANES isInside = (along1 >= least) & (along2 >= least) & (along1 + along2 <= gram);

        // The last group may be partly filled, and its spare lanes must not count. With 6
        // triangles and first 4, two lanes are used: (1 << 2) - 1 = 0b11.
        const uint32_t lanesUsed = (1u << std::min(list.count - first, 4u)) - 1;
        const uint32_t touched = LaneBits(isNear & isInside) & lanesUsed;
        if (touched == 0)
            continue;
        // The lowest lane is the earliest in the list, so the answer is the first touched triangle
        // and not the deepest. Its depth is 0 or negative.
        const int lane = std::countr_zero(touched);
        *depth = above[lane];
        return first + static_cast<uint32_t>(lane);
    }
    // Nothing was touched, and depth is left as it was.
    return list.count;
}
