/*
 * Builds smooth cubic curves from user points, each kept as three control vertices: a centre and
 * two handles. InitBCRender lays out these vertices and allocates the buffers, MoveUserPoint edits
 * them, and ReinitBCRender turns them into a list of segments and samples it into the rendered
 * buffer. Moves don't show in the curve until ReinitBCRender runs. CreateBezierCurve goes through
 * all of this once and copies the samples out.
 */
#include "vuzivov/bezier.h"

#include "exec/core/log.h"
#include "exec/memory/memory.h"

constexpr uint32_t VERTICES_A_POINT = 3;        // centre, handle, handle

static void InitSegments(PolyBezierCurve* poly)
{
    InitList(&poly->segments, "PolyBezier", nullptr, 0);
}

static void FreeSegments(PolyBezierCurve* poly)
{
    // segmentCount tells whether the list may hold nodes, so it must not be cleared before this
    // call.
    if (poly->segmentCount != 0)
        EmptyList(&poly->segments, sizeof(T_BEZIER_SEGMENT));
}

static fvector PointOfSegment(const T_BEZIER_SEGMENT& segment, float t)
{
    // The four weights add up to 1. At t = 0 only points[0] counts, at 1 only points[3], and at
    // 0.5 they are 1/8, 3/8, 3/8 and 1/8.
    const float rest = 1.0f - t;
    return segment.points[0] * (rest * rest * rest) + segment.points[1] * (3.0f * t * rest * rest) +
           segment.points[2] * (3.0f * t * t * rest) + segment.points[3] * (t * t * t);
}

void GetBezierPoint(uint32_t segment, const PolyBezierCurve* poly, float t, fvector* out)
{
    if (segment >= poly->segmentCount)
    {
        // A segment out of range leaves the output untouched.
        ENGINE_FAULT("jpos<n_segments");
        return;
    }
    const T_BEZIER_SEGMENT* node = FirstOf(poly->segments);
    while (segment-- > 0)
        node = NextOf(node);
    *out = PointOfSegment(*node, t);
}

// Samples every segment from its start; the end of the last one is never reached.
static void RenderBezierCurve(const PolyBezierCurve* poly, CurveRender* render)
{
    if (poly->segmentCount == 0)
        return;
    // 30 samples over 3 segments give 10 each, at t = 0 to 0.9. InitBCRender makes the buffer a
    // whole multiple of the segment count, so no sample is left over.
    const uint32_t steps = render->renderedCount / poly->segmentCount;
    const float    stepLength = 1.0f / static_cast<float>(steps);
    T_VERTICE*     sample = render->rendered;
    for (const T_BEZIER_SEGMENT* segment : poly->segments)
        for (uint32_t step = 0; step < steps; ++step)
            (sample++)->position = PointOfSegment(*segment, static_cast<float>(step) * stepLength);
}

// A third of the way from a centre to its handle.
static fvector InnerPoint(const T_VERTICE& centre, const T_VERTICE& handle)
{
    return (centre.position * 2.0f + handle.position) * (1.0f / 3.0f);
}

void ReinitBCRender(PolyBezierCurve* poly, CurveRender* render)
{
    // The old nodes go before the list is set up anew; the other way round they would be lost. The
    // rendered buffer is reused at its size.
    FreeSegments(poly);
    InitSegments(poly);

    const T_VERTICE* control = render->controls;
    fvector start = control[0].position;
    fvector leaving = InnerPoint(control[0], control[1]);
    for (uint32_t i = 0; i < poly->segmentCount; ++i)
    {
        control += VERTICES_A_POINT;
        T_BEZIER_SEGMENT* segment = NewTailOf<T_BEZIER_SEGMENT>(&poly->segments, "Bezier");
        segment->points[0] = start;
        segment->points[1] = leaving;
        // Only the centre and the first handle of a point shape the curve. The second handle
        // counts through mirroring, when MoveUserPoint moves the first one to match.
        segment->points[2] = InnerPoint(control[0], control[1]);
        segment->points[3] = control[0].position;

        // The next segment goes on in the direction in which this one arrives.
        start = segment->points[3];
        // If the inner point lies at 4 and the end at 5, the next segment leaves towards 6: equal
        // distances on both sides keep direction and speed steady across the joint.
        leaving = start * 2.0f - segment->points[2];
    }
    RenderBezierCurve(poly, render);
}

void InitBCRender(const fvector* pairs, uint32_t count, uint32_t steps, PolyBezierCurve* poly, CurveRender* render)
{
    // An odd fvector at the end is ignored. Both structures are cleared without freeing, so
    // whatever they held must have been killed before.
    const uint32_t userPoints = count / 2;
    *poly = {};
    *render = {};
    // Needed although ReinitBCRender sets up the list again: it first empties the list, since
    // segmentCount is usually above 0 by then.
    InitSegments(poly);
    if (userPoints == 0)
        return;

    poly->segmentCount = userPoints - 1;
    render->mode = CURVE_MIRRORED;
    render->renderedCount = steps * poly->segmentCount;
    render->controlCount = userPoints * VERTICES_A_POINT;
    render->rendered = static_cast<T_VERTICE*>(AllocMemC(render->renderedCount * sizeof(T_VERTICE)));
    render->controls = static_cast<T_VERTICE*>(AllocMemC(render->controlCount * sizeof(T_VERTICE)));

    for (uint32_t i = 0; i < userPoints; ++i)
    {
        // The given handle lies before its point; the first point has nothing before it, so there it is the second one.
        const fvector& given = pairs[2 * i];
        const fvector& centre = pairs[2 * i + 1];
        // A centre at 2 with its handle at 1 gets the mirrored one at 3.
        const fvector  mirrored = centre * 2.0f - given;
        T_VERTICE*     control = render->controls + i * VERTICES_A_POINT;
        control[0].position = centre;
        control[1].position = i == 0 ? mirrored : given;
        control[2].position = i == 0 ? given : mirrored;
    }

    ReinitBCRender(poly, render);
}

void MoveUserPoint(CurveRender* render, T_VERTICE* vertex, const fvector* delta)
{
    if (!(render->mode & (CURVE_MIRRORED | CURVE_FREE)))
        return;
    vertex->position += *delta;

    // A vertex outside the control array, such as a rendered sample, has no partners and moves
    // alone.
    const bool isControl = vertex >= render->controls && vertex < render->controls + render->controlCount;
    if (!(render->mode & CURVE_MIRRORED) || !isControl)
        return;
    // Control vertex 7 has role 1, so its centre is vertex 6 and its opposite vertex 8. This
    // relies on the fixed layout of three vertices a point.
    const uint32_t role = static_cast<uint32_t>(vertex - render->controls) % VERTICES_A_POINT;
    T_VERTICE*     centre = vertex - role;
    if (role == 0)
    {
        // Handles move along with their centre, which keeps them opposite each other.
        centre[1].position += *delta;
        centre[2].position += *delta;
    }
    else
    {
        T_VERTICE& opposite = centre[role == 1 ? 2 : 1];
        opposite.position = centre->position * 2.0f - vertex->position;
    }
}

void KillCurveRender(CurveRender* render)
{
    if (render->rendered)
        FreeMem(render->rendered);
    if (render->controls)
        FreeMem(render->controls);
    *render = {};
}

void KillPolyBezierCurve(PolyBezierCurve* poly)
{
    // Must come before the count is cleared, as FreeSegments goes by it. A second call then finds
    // nothing to free.
    FreeSegments(poly);
    poly->segmentCount = 0;
}

void CreateBezierCurve(const fvector* points, const fvector* directions, uint32_t count, uint32_t steps, fvector* out)
{
    // Returns with the output untouched. Otherwise it must have room for steps * (count - 1)
    // points: 4 points and 10 steps need 30.
    if (count < 2 || steps == 0)
        return;
    fvector* pairs = static_cast<fvector*>(AllocMemC(2 * count * sizeof(fvector)));
    for (uint32_t i = 0; i < count; ++i)
    {
        fvector direction{};
        FVectorNormal(&directions[i], &direction);
        pairs[2 * i] = points[i];
        pairs[2 * i + 1] = points[i] + direction;
    }

    PolyBezierCurve poly;
    CurveRender     render;
    InitBCRender(pairs, 2 * count, steps, &poly, &render);
    // Moves the second handle by the full direction, not the normalized one. The mirrored mode set
    // by InitBCRender places the first handle to match, and the curve has to be built again to
    // follow.
    for (uint32_t i = 0; i < count; ++i)
        MoveUserPoint(&render, &render.controls[i * VERTICES_A_POINT + 2], &directions[i]);
    ReinitBCRender(&poly, &render);
    for (uint32_t i = 0; i < render.renderedCount; ++i)
        out[i] = render.rendered[i].position;

    KillCurveRender(&render);
    KillPolyBezierCurve(&poly);
    FreeMem(pairs);
}
