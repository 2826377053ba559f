// Driving lines over a 3D view: drawn in the world, through the active context, on top of whatever the view shows.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "exec/core/types.h"
#include "vehicles/track/track.h"

constexpr uint32_t LINE_WHITE = 0xFFFFFFFF, LINE_RED = 0xFFFF0000, LINE_GREEN = 0xFF00FF00, LINE_BLUE = 0xFF0000FF;

struct T_SCREEN_POINT
{
    int32_t x, y;
};

// The view as it was drawn last, so that a click can ask it too.
struct cTrackCanvas
{
    using T_PLACE = std::function<fvector(const T_TRACK_INFO&)>;

    std::optional<T_SCREEN_POINT> Project(const fvector& place) const;      // nothing behind the camera, or far outside
    std::optional<T_SCREEN_POINT> Inside(const fvector& place) const;       // nothing outside

    void Line(const fvector& from, const fvector& to, uint32_t colour) const;
    void Triangle(const fvector& a, const fvector& b, const fvector& c, uint32_t colour) const;
    void Arrow(const fvector& from, const fvector& way, uint32_t colour, float head = 0.05f) const;
    void Cross(const fvector& place, uint32_t colour) const;

    void Along(const T_TRACK* track, const T_PLACE& placeOf, uint32_t colour) const;
    void Sides(const T_TRACK* track) const;
    void Labels(const T_TRACK* track, const T_PLACE& placeOf, const std::function<std::string(const T_TRACK_INFO&)>& textOf) const;
    void Curves(const T_TRACK* track, const T_TURN* only) const;        // these two: null, of all turns
    void Handles(const T_TRACK* track, const T_TURN* only) const;

    FMATRIX toScreen = {};      // from the world: x and y times w, w
    T_RPOS  area = {};

private:
    void Curve(const fvector& from, const fvector& leaving, const fvector& to, const fvector& arriving) const;
};

inline fvector LeftEdge(const T_TRACK_INFO& point) { return PositionBeside(point, -point.leftLimit); }
inline fvector RightEdge(const T_TRACK_INFO& point) { return PositionBeside(point, point.rightLimit); }

// Calls function(point, next) for each segment.
template <class Function>
void ForEachSegment(const T_TRACK* track, const Function& function)
{
    const std::span<T_TRACK_INFO> points = PointsOf(track);
    for (size_t i = 0; i + (IsClosed(track) ? 0 : 1) < points.size(); ++i)
        function(points[i], points[(i + 1) % points.size()]);
}
