// The middle line of a closed circuit: arcs between straights, smoothed, with points at even distances from the finish line.
#pragma once

#include <cstdint>
#include <vector>

#include "track_plan.h"
#include "vuzivov/vector.h"

struct T_ROAD_POINT
{
    fvector position;           // on the surface
    fvector ahead, left;        // unit vectors, level
    float   distance;           // from the finish line
    float   bend;               // 1 / radius, positive in left-hand corners
    float   wall;               // from the middle to either wall
};

struct T_ROAD_PLACE
{
    size_t point;               // the nearest one
    float  along;               // from the finish line
    float  aside;               // from the middle line, positive to the left
    float  away;                // straight to the line, never negative
};

class cRoad
{
public:
    cRoad(const T_TRACK_PLAN& track, float spacing);

    const std::vector<T_ROAD_POINT>& Points() const { return m_points; }
    const T_ROAD_POINT&              Point(size_t index) const { return m_points[index % m_points.size()]; }
    float                            Length() const { return m_length; }
    float                            Spacing() const { return m_length / static_cast<float>(m_points.size()); }
    T_ROAD_POINT                     At(float distance) const;                          // any number: the road is closed
    T_ROAD_PLACE                     Nearest(float x, float y) const;
    fvector                          Beside(float distance, float aside, float up = 0) const;

private:
    std::vector<T_ROAD_POINT> m_points;
    float                     m_length = 0;
};
