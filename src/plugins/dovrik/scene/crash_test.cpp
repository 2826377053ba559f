/*
 * Keeps an editable Bezier curve that starts out along an object's first two vertices, and draws
 * it with its handles as 3D lines. BuildOnce makes the curve, GrabNearestPoint picks a control
 * point on the screen, and DragPoint moves it and recalculates the drawn points. m_isBuilt blocks
 * a second build until Clear releases the curve. m_grabbed points into the controls of m_render,
 * so it has to be dropped together with them.
 */
#include "plugins/dovrik/scene/crash_test.h"

#include <cmath>
#include <span>

#include "picasso/draw/draw.h"
#include "vision/scene/object.h"
#include "vuzivov/projection.h"

constexpr uint32_t CONTROLS_A_POINT = 3;        // its centre and two handles

void cCrashCurve::BuildOnce(const t_object* object)
{
    constexpr uint32_t steps = 50;
    constexpr float    spread = 40.0f;
    if (m_isBuilt || !object || object->vertexCount < 2)
        return;

    // Heights are left out: the curve starts in the plane z = 0, and DragPoint keeps its moves
    // level too.
    const fvector first = {object->vertices[0].position.x, object->vertices[0].position.y, 0.0f};
    const fvector second = {object->vertices[1].position.x, object->vertices[1].position.y, 0.0f};
    fvector       along = second - first;
    FVectorNormal(&along, &along);
    const fvector pairs[] = {first, first + along, second, second + along};
    InitBCRender(pairs, std::size(pairs), steps, &m_curve, &m_render);
    m_isBuilt = true;

    for (uint32_t point = 0; point + CONTROLS_A_POINT <= m_render.controlCount; point += CONTROLS_A_POINT)
    {
        const fvector way = (m_render.controls[point].position - m_render.controls[point + 1].position) * spread;
        MoveUserPoint(&m_render, &m_render.controls[point / CONTROLS_A_POINT], &way);
    }
    ReinitBCRender(&m_curve, &m_render);
}

void cCrashCurve::Clear()
{
    if (!m_isBuilt)
        return;
    KillCurveRender(&m_render);
    KillPolyBezierCurve(&m_curve);
    m_isBuilt = false;
    // With the counts at zero, Draw returns early and GrabNearestPoint has no controls to search.
    m_render = {};
    m_grabbed = nullptr;
}

static void DrawHandle(const fvector& centre, const fvector& handle)
{
    constexpr uint32_t red = 0xFFFF0000;
    constexpr float    arm = 3.0f;
    Draw3DLine(&centre, &handle, red);
    for (const fvector& way : {fvector{arm, 0, 0}, fvector{0, arm, 0}})
    {
        const fvector from = handle - way, to = handle + way;
        Draw3DLine(&from, &to, red);
    }
}

void cCrashCurve::Draw() const
{
    constexpr uint32_t green = 0xFF00FF00;
    if (m_render.renderedCount == 0)
        return;

    const T_VERTICE *rendered = m_render.rendered, *controls = m_render.controls;
    for (uint32_t i = 1; i < m_render.renderedCount; ++i)
        Draw3DLine(&rendered[i - 1].position, &rendered[i].position, green);
    // Joins the last drawn point to the centre of the last group: with 6 controls that is number
    // 3.
    Draw3DLine(&rendered[m_render.renderedCount - 1].position, &controls[m_render.controlCount - CONTROLS_A_POINT].position, green);
    for (uint32_t i = 0; i < m_render.controlCount; ++i)
        if (i % CONTROLS_A_POINT != 0)
            DrawHandle(controls[i - i % CONTROLS_A_POINT].position, controls[i].position);
}

void cCrashCurve::GrabNearestPoint(int16_t x, int16_t y)
{
    // There is no greatest distance: the nearest point in front of the viewer is taken however far
    // from the cursor it is, and of two equally near the later one.
    float nearest = INFINITY;
    m_grabbed = nullptr;
    for (T_VERTICE& control : std::span(m_render.controls, m_render.controlCount))
    {
        // Projects the control first, as screenX, screenY and rhw are read right after.
        VRotTransPers(&control);
        const float distance = std::hypot(control.screenX - x, control.screenY - y);
        if (control.rhw <= 0.0f || distance > nearest)
            continue;
        nearest = distance;
        m_grabbed = &control;
    }
}

void cCrashCurve::DragPoint(T_DRAG_STEP step, const FMATRIX& camera)
{
    constexpr float metresAPixel = 0.25f;
    if (!m_grabbed)
        return;
    const float*  m = camera.m;
    // With an identity camera each sum is 1, so a step of 8 pixels moves the point by 8 * 0.25 =
    // 2.
    const fvector way = fvector{step.dx * (m[0] + m[1] + m[2]), step.dy * (m[4] + m[5] + m[6]), 0.0f} * metresAPixel;
    MoveUserPoint(&m_render, m_grabbed, &way);
    // The drawn points don't follow a moved control by themselves.
    ReinitBCRender(&m_curve, &m_render);
}
