// The land around a road: hills that begin right behind its walls, and mountains that close the view.
#pragma once

#include "road.h"

// From the road's surface down to where its verges end.
constexpr float VERGE_DROP = 0.3f;

class cLand
{
public:
    cLand(const cRoad& road, const T_TRACK_PLAN& track);

    float HeightAt(float x, float y) const;
    float SurfaceAt(float x, float y) const;        // of the road and its verges, too

private:
    float FlatnessAt(float x, float y) const;

    const cRoad&         m_road;
    float                m_verge;
    std::vector<fvector> m_buildings;               // they stand on level ground
};
