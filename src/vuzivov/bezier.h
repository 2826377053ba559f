// Smooth curves through points with given directions, and the editable form behind them: each user point is a
// centre on the curve with two handles.
#pragma once

#include <cstdint>

#include "exec/core/list.h"
#include "vuzivov/vector.h"

struct T_BEZIER_SEGMENT : t_Node
{
    fvector points[4];
};

struct PolyBezierCurve
{
    uint32_t                    segmentCount;
    T_LIST_OF<T_BEZIER_SEGMENT> segments;
};

enum T_CURVE_MODE : uint32_t
{
    CURVE_FREE     = 1,         // every control vertex moves alone
    CURVE_MIRRORED = 2,         // handles stay opposite each other
};

struct CurveRender
{
    uint32_t   renderedCount;
    uint32_t   controlCount;
    uint32_t   mode;
    T_VERTICE* rendered;        // samples along the curve, owned
    T_VERTICE* controls;        // centre, handle, handle for each user point, owned
};

// Writes steps * (count - 1) points. The curve passes one unit along its direction from each given point.
void CreateBezierCurve(const fvector* points, const fvector* directions, uint32_t count, uint32_t steps, fvector* out);

// pairs: for each user point a handle, then its centre; count fvectors in all.
void InitBCRender(const fvector* pairs, uint32_t count, uint32_t steps, PolyBezierCurve* poly, CurveRender* render);
void MoveUserPoint(CurveRender* render, T_VERTICE* vertex, const fvector* delta);
void ReinitBCRender(PolyBezierCurve* poly, CurveRender* render);        // after moves: samples the curve again
void GetBezierPoint(uint32_t segment, const PolyBezierCurve* poly, float t, fvector* out);
void KillCurveRender(CurveRender* render);
void KillPolyBezierCurve(PolyBezierCurve* poly);
