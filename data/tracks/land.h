// The land around a road: banks behind its walls, hills that grow with the distance, and a ridge that closes the view.
#pragma once

#include "road.h"

class cLand
{
public:
    explicit cLand(const cRoad& road, float verge);

    float HeightAt(float x, float y) const;
    float SurfaceAt(float x, float y) const;        // of the road and its verges, too

private:
    const cRoad& m_road;
    float        m_verge;
};
