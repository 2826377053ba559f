// The numbers of a crash test and its curve. The engine deforms nothing: the tool keeps both while it runs.
#pragma once

#include "tools/viewport/navigation.h"
#include "vuzivov/bezier.h"

struct T_CRASH_TEST
{
    float    parameters[16] = {};       // as the window lists them
    uint32_t algorithm = 2;             // its radio button, from 0
};

class cCrashCurve
{
public:
    void BuildOnce(const t_object* object);     // along its first two vertices; nothing without them
    void Clear();
    void Draw() const;                          // queues 3D lines

    void GrabNearestPoint(int16_t x, int16_t y);        // through the active 3D context
    void DragPoint(T_DRAG_STEP step, const FMATRIX& camera);

private:
    bool            m_isBuilt = false;
    PolyBezierCurve m_curve = {};
    CurveRender     m_render = {};
    T_VERTICE*      m_grabbed = nullptr;
};
