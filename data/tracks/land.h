// The land around a road: hills that begin right behind its walls, and mountains that close the view.
#pragma once

#include "road.h"

// From the road's surface down to where its verges end.
constexpr float VERGE_DROP = 0.3f;

// How far the hill over a tunnel reaches, from the road's middle and beyond the portals.
constexpr float SPUR_WIDTH = 85, SPUR_RUN_OUT = 60;

class cLand
{
public:
    cLand(const cRoad& road, const T_TRACK_PLAN& track);

    float HeightAt(float x, float y) const;
    float TopAt(float x, float y) const;            // with the tunnel's hill, which is a mesh of its own
    float SurfaceAt(float x, float y) const;        // of the road and its verges, too, and of the lake
    bool  IsWet(const fvector& place) const;        // in the lake or on its beach

    float SpurAt(float distance, float aside) const;        // the height of the tunnel's hill, with the road cut into it up to the portals

private:
    float FlatnessAt(float x, float y) const;
    float DigLake(float x, float y, float behind, float level, float hills) const;

    const cRoad&         m_road;
    const T_TRACK_PLAN&  m_track;
    float                m_verge;
    std::vector<fvector> m_buildings;               // they stand on level ground
};
