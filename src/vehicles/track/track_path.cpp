// The points of a track, from a path object with its ideal line and its cross-sections.
#include <algorithm>
#include <string>
#include <vector>

#include "exec/core/log.h"
#include "vehicles/track/track_internal.h"
#include "vehicles/track/track_scene.h"
#include "vision/scene/object.h"
#include "vuzivov/matrix.h"

namespace
{
// Metres.
constexpr float LEAST_SPACING = 5;
constexpr float SAME_PLACE = 1;             // a last vertex so near to the first only repeats it
constexpr float WIDEST_GAP = 50;            // between the ends of a closed track
constexpr float DEFAULT_LIMIT = 10;         // to either edge of a road without cross-sections

constexpr unsigned long MAX_SHAPES = 64;
constexpr char          IDEAL_PREFIX[] = "Ideal";

// Sines.
constexpr float NEARLY_STRAIGHT = 0.1f;     // of the bend at a point
constexpr float NEARLY_VERTICAL = 0.7f;     // of the slope
constexpr float LEVEL_BEND = 0.3f;          // of the rise of the axis about which the line bends
constexpr float VERTICAL = 0.01f;           // of the angle to the vertical

struct T_CROSS_SECTION
{
    uint32_t point;                         // from which it holds
    float    leftLimit, rightLimit;
    float    bank;                          // positive when the right side is lower
};

std::vector<fvector> WorldVertices(const t_object* object)
{
    FMATRIX matrix;
    CalcAbsoluteMatrix(object, &matrix);
    std::vector<fvector> vertices(object->vertexCount);
    for (size_t i = 0; i < vertices.size(); ++i)
        ApplyFMatrixFV(&matrix, &object->vertices[i].position, &vertices[i]);
    return vertices;
}

// The path itself when it has no ideal line that fits.
const t_object* FindIdealPath(const t_object* path)
{
    for (const t_object* child : ChildrenOf(path))
    {
        if (CompareNoCase(std::string(child->name).substr(0, sizeof(IDEAL_PREFIX) - 1).c_str(), IDEAL_PREFIX) != 0)
            continue;
        if (child->vertexCount == path->vertexCount)
            return child;
        ENGINE_FAULT("Error : Path and ideal path's number of points are different. Do not use optimize spline option in 3dsMax");
        break;
    }
    return path;
}

// Gives the place of the ideal line for each point.
std::vector<fvector> TakePoints(T_TRACK* track, const t_object* path)
{
    const std::vector<fvector> middle = WorldVertices(path), ideal = WorldVertices(FindIdealPath(path));
    std::vector<fvector>       taken;
    for (size_t i = 0; i < middle.size(); ++i)
    {
        const bool repeatsFirst = i + 1 == middle.size() && FDist(&middle[i], &middle[0]) < SAME_PLACE;
        if (i > 0 && (repeatsFirst || !(FDist(&middle[i], &PointsOf(track).back().position) >= LEAST_SPACING)))
            continue;
        const T_TRACK_INFO point = {.index = track->points.count, .position = middle[i], .leftLimit = DEFAULT_LIMIT,
                                    .rightLimit = DEFAULT_LIMIT, .idealHeight = ideal[i].z};
        if (!AddTableEntryResize(&track->points, &point, path->vertexCount + 1))
            break;
        taken.push_back(ideal[i]);
    }
    return taken;
}

// --- Across the road

T_CROSS_SECTION MeasureShape(const T_TRACK* track, const t_object* shape)
{
    FMATRIX placement;
    GetObjectPlacement(shape, &placement);
    std::vector<fvector> vertices = WorldVertices(shape);
    for (fvector& vertex : vertices)
        vertex -= PositionOf(placement);

    float          distance;
    const uint32_t point = FindClosestTrackPoint(PositionOf(placement), track, &distance)->index;
    const fvector  right = Normalised(RightOf(PointFrame(track, point).direction));
    fvector        side = right;
    float          farthest = 0;
    for (const fvector& vertex : vertices)
        if (FDotProduct(vertex, right) > farthest)
        {
            farthest = FDotProduct(vertex, right);
            side = Normalised(vertex);
        }

    T_CROSS_SECTION section = {.point = point, .bank = -ExactAsin(side.z)};
    for (const fvector& vertex : vertices)
    {
        section.leftLimit = std::max(section.leftLimit, -FDotProduct(vertex, side));
        section.rightLimit = std::max(section.rightLimit, FDotProduct(vertex, side));
    }
    return section;
}

std::vector<T_CROSS_SECTION> MeasureShapes(const T_TRACK* track, const t_object* path)
{
    std::vector<T_CROSS_SECTION> sections;
    for (unsigned long number = 1; number <= MAX_SHAPES; ++number)
        if (const t_Node* shape = FindNode(path->subResources.head, FormatText("%sShape%02lu", path->name, number)))
            sections.push_back(MeasureShape(track, static_cast<const t_object*>(shape)));
    std::ranges::stable_sort(sections, {}, &T_CROSS_SECTION::point);
    return sections;
}

// A shape's width holds up to the next shape, while the bank changes evenly towards that one's.
T_CROSS_SECTION CrossSectionAt(const T_TRACK* track, const std::vector<T_CROSS_SECTION>& shapes, uint32_t index)
{
    if (shapes.empty())
        return {index, DEFAULT_LIMIT, DEFAULT_LIMIT, 0};
    const auto after = std::ranges::upper_bound(shapes, index, {}, &T_CROSS_SECTION::point);
    if (!IsClosed(track) && (after == shapes.begin() || after == shapes.end()))
        return after == shapes.begin() ? shapes.front() : shapes.back();

    T_CROSS_SECTION        section = after == shapes.begin() ? shapes.back() : after[-1];
    const T_CROSS_SECTION& next = after == shapes.end() ? shapes.front() : *after;
    const uint32_t         count = track->points.count;
    const uint32_t         done = (index + count - section.point) % count, whole = (next.point + count - section.point) % count;
    if (whole != 0)
        section.bank += (next.bank - section.bank) * static_cast<float>(done) / static_cast<float>(whole);
    return section;
}

fvector FirstLateral(const fvector& direction)
{
    const fvector level = RightOf(direction);
    return Normalised(FVectorNorm(&level) >= VERTICAL ? level : fvector{0, direction.z, -direction.y});
}

// On ordinary roads it lies level or in the plane of the bend. Through loops and up walls, where neither says anything, it is
// carried on from the point before.
fvector UnbankedLateral(const T_POINT_FRAME& frame, const fvector& before)
{
    fvector axis = FCrossProduct(frame.outgoing, frame.incoming);
    if (axis.z < 0)
        axis = -axis;
    const fvector down = FCrossProduct(frame.outgoing, before);
    const fvector carried = FCrossProduct(down, frame.direction);
    if (FVectorNormal(&axis, &axis) >= NEARLY_STRAIGHT)
        return Normalised(axis.z >= LEVEL_BEND ? FCrossProduct(frame.direction, axis) : carried);
    if (std::fabs(frame.outgoing.z) > NEARLY_VERTICAL)
        return Normalised(carried);
    return Normalised(down.z < 0 ? RightOf(frame.direction) : -RightOf(frame.direction));
}

void SetCrossSections(T_TRACK* track, const std::vector<T_CROSS_SECTION>& shapes, const std::vector<fvector>& idealLine)
{
    fvector before = FirstLateral(PointFrame(track, 0).direction);
    for (T_TRACK_INFO& point : PointsOf(track))
    {
        const T_POINT_FRAME   frame = PointFrame(track, point.index);
        const T_CROSS_SECTION section = CrossSectionAt(track, shapes, point.index);
        const fvector         lateral = UnbankedLateral(frame, before);
        const T_SINE_COSINE   bank = ExactSinCos(section.bank);
        point.lateral = before = lateral * bank.cosine - FCrossProduct(lateral, frame.direction) * bank.sine;
        point.leftLimit = section.leftLimit;
        point.rightLimit = section.rightLimit;
        point.idealOffset = FDotProduct(idealLine[point.index] - point.position, point.lateral);
    }
}

// --- Along the road

// The curvature is that of the road's middle, by which the turns are found; the speeds replace it with the ideal line's.
void MeasureSegments(T_TRACK* track)
{
    const std::span<T_TRACK_INFO> points = PointsOf(track);
    fvector                       before = Normalised(points[1].position - points[0].position);
    for (T_TRACK_INFO& point : points)
    {
        const fvector segment = points[OffsetPointIndex(track, point.index, 1)].position - point.position;
        fvector       after = before;
        point.segmentLength = FVectorNormal(&segment, &after);
        point.direction = Normalised(before + after);
        point.distance = point.offsetDistance = track->length;
        point.speed = track->header.minSpeed;

        const fvector bend = FCrossProduct(before, after);
        point.curvature = bend.z > 0 ? -FVectorNorm(&bend) : FVectorNorm(&bend);
        track->length += point.segmentLength;
        before = after;
    }
}
}

T_POINT_FRAME PointFrame(const T_TRACK* track, uint32_t index)
{
    const std::span<T_TRACK_INFO> points = PointsOf(track);
    const fvector&                here = points[index].position;
    const uint32_t                previous = OffsetPointIndex(track, index, -1);

    T_POINT_FRAME frame;
    frame.incoming = Normalised(previous != index ? here - points[previous].position : points[1].position - here);
    frame.outgoing = index + 1 < points.size() ? Normalised(points[index + 1].position - here) : frame.incoming;
    frame.direction = Normalised(frame.incoming + frame.outgoing);
    return frame;
}

bool BuildTrackFromPath(T_TRACK* track, const t_object* path)
{
    const std::vector<fvector>    idealLine = TakePoints(track, path);
    const std::span<T_TRACK_INFO> points = PointsOf(track);
    if (points.size() < 2)
        return false;
    if (FDist(&points.back().position, &points.front().position) <= WIDEST_GAP)
        track->header.flags |= TRACK_CLOSED;
    SetCrossSections(track, MeasureShapes(track, path), idealLine);
    MeasureSegments(track);
    return true;
}
