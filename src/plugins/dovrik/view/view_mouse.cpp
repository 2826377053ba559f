// What the mouse does in a viewport.
#include <numbers>

#include "intuition/intuition.h"
#include "plugins/dovrik/scene/map_textures.h"
#include "plugins/dovrik/view/object_moves.h"
#include "plugins/dovrik/view/world_view.h"
#include "vision/vision.h"

// 100 pixels make 0.2 radians, about 11.5 degrees. Zooms and changes of the field start from the
// same factor and convert it.
constexpr float DRAG_SPEED = 0.002f;        // radians a pixel

// The context is fitted to the window's inner area first, so that x and y are measured against the
// size the view has now.
bool cWorldView::Pick(int16_t x, int16_t y, T_COLSCAN_INFO* hit)
{
    Set3DContextFromRpos(&Window()->user, &m_viewport->context);
    return PickInViewPort(m_viewport, x, y, hit);
}

// Runs once for a press, from the gadget's input hook, whereas OnMouse hears the frames of a drag
// too. Selecting is done here so that holding the button doesn't repeat it.
void cWorldView::OnPress(int16_t x, int16_t y)
{
    if (!m_tool.Scene())
        return;

    T_COLSCAN_INFO hit;
    switch (m_tool.config.mode)
    {
    // The selection is emptied before the pick, so a press on nothing deselects.
    case MODE_SELECT_OBJECT:
        m_tool.selection.Clear();
        if (Pick(x, y, &hit))
            m_tool.selection.Add(m_tool.currentObject = hit.object);
        m_tool.SelectionChanged();
        break;
    case MODE_SELECT_TRIANGLE:
        if (Pick(x, y, &hit))
            WorldToolTexelColour(m_tool.Scene(), hit.vertexTable->material, hit.u, hit.v, COLOUR_WHITE);
        m_tool.Redraw();
        break;
    // The point is looked for in screen coordinates, so this view's context has to be the active
    // one. Later drag steps move the point through DragPoint.
    case MODE_SELECT_POINT:
        SetActive3DContext(&m_viewport->context);
        m_tool.crashCurve.GrabNearestPoint(x, y);
        break;
    }
}

void cWorldView::OnMouse(uint32_t action)
{
    if (!m_tool.Scene())
        return;

    const uint16_t mode = m_tool.config.mode;
    int16_t        x, y;
    GetMouseXY(&x, &y);
    if (action == ACT_RMOUSE_UP)
    {
        OpenMenu(x, y);
    }
    else if (T_COLSCAN_INFO hit; action == ACT_LMOUSE_DBL && Pick(x, y, &hit))
    {
        m_tool.currentObject = hit.object;
        FitCurrentObject();
    }
    else if (action & ACT_MOUSE_WHEEL)
    {
        // The wheel zooms whatever the mode is.
        Drag(WheelStep(action), MODE_ZOOM);
    }
    else if (action == ACT_LMOUSE_DOWN && mode != MODE_SELECT_OBJECT && mode != MODE_SELECT_TRIANGLE)
    {
        Drag(TakeDragStep(Window()), mode);
    }
}

// What the pointer is on becomes currentObject, and the menu's Select and Fit act on that later.
// Without an object, the viewport's own menu opens.
void cWorldView::OpenMenu(int16_t x, int16_t y)
{
    T_COLSCAN_INFO hit;
    Pick(x, y, &hit);
    m_tool.currentObject = hit.object;
    LooseAllContext();
    OpenContextMenu(hit.object ? &m_objectMenu : &m_viewportMenu, x, y, "Gadget context menu", nullptr);
}

void cWorldView::FitCurrentObject()
{
    if (!m_tool.currentObject || Config().orbit.viewKind == VIEW_CAMERA)
        return;
    FitViewPortToObject(m_viewport, m_tool.currentObject);
    // The flag stays set though the selection is emptied next: FollowSelection does nothing until
    // something is selected again, then centres the orbit on it.
    Config().orbit.flags |= VP_FIT_SELECTION;
    m_tool.selection.Clear();
    m_tool.Redraw();
}

// --- Drags

// By whole metres, the same in every view.
void cWorldView::ZoomAll(T_DRAG_STEP step)
{
    constexpr float metresARadian = 300.0f, nearest = 10.0f;
    if (Config().orbit.viewKind == VIEW_CAMERA)
        return;
    for (cWorldView* view : m_tool.views)
    {
        T_VP_CONFIG& orbit = view->Config().orbit;
        if (orbit.viewKind == VIEW_CAMERA)
            continue;
        // A step of 11 pixels is 11 * 0.002 * 300 = 6.6 metres, cut to 6. The distance stops at 10
        // metres.
        orbit.distance = std::max(orbit.distance + std::trunc(step.dy * DRAG_SPEED * metresARadian), nearest);
        view->ShowScene();
    }
}

static void ChangeField(T_VP_CONFIG& orbit, T_DRAG_STEP step)
{
    constexpr float degreesARadian = 180.0f / std::numbers::pi_v<float>;
    // 10 pixels change the field by 0.02 radians, about 1.15 degrees. The upper limit stays clear
    // of 180 degrees, where a perspective projection has no finite scale.
    orbit.fieldOfView = std::clamp(orbit.fieldOfView - step.dy * DRAG_SPEED * degreesARadian, 1.0f, 170.0f);
}

void cWorldView::Drag(T_DRAG_STEP step, uint16_t mode)
{
    // A purely sideways step means nothing to these two modes, but would still turn a Front or Top
    // view into a User view below.
    if (!step.Moved() || ((mode == MODE_ZOOM || mode == MODE_FIELD) && step.dy == 0))
        return;

    const float         scale = -DRAG_SPEED * PanScaleOf(m_viewport);
    const T_OBJECT_DRAG drag = {step.dx * scale, step.dy * scale, m_viewport->context.camera.matrix, Config().orbit.viewKind,
                                m_tool.config.frame, m_tool.config.axis};
    // The modes that change this view's orbit end in SetKind(VIEW_USER), which has no angles of
    // its own to put in place of the new ones, and which places the camera and asks for a new
    // picture.
    switch (mode)
    {
    case MODE_ROTATE:        OrbitViewPort(m_viewport, step, DRAG_SPEED); return SetKind(VIEW_USER);
    case MODE_MOVE:          PanViewPort(m_viewport, step, DRAG_SPEED); return SetKind(VIEW_USER);
    case MODE_ZOOM:          ZoomViewPort(m_viewport, step, DRAG_SPEED); return SetKind(VIEW_USER);
    case MODE_FIELD:         ChangeField(Config().orbit, step); return SetKind(VIEW_USER);
    case MODE_ZOOM_ALL:      return ZoomAll(step);
    case MODE_SELECT_POINT:  m_tool.crashCurve.DragPoint(step, drag.camera); return m_tool.Redraw();
    case MODE_OBJECT_MOVE:   m_tool.MoveObjects([&] { MoveSelection(m_tool.selection, drag); }); break;
    case MODE_OBJECT_ROTATE: m_tool.MoveObjects([&] { RotateSelection(m_tool.selection, drag); }); break;
    }
}
