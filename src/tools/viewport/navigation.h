// Moving through a scene with the mouse: the same drag, wheel and camera moves in every tool that has a viewport.
//
//     case ACT_LMOUSE_DOWN: OrbitViewPort(viewport, TakeDragStep(window), speed); break;     // with GADGET_FLAGS_REPORT_DRAG
//     case ACT_WHEEL_UP:
//     case ACT_WHEEL_DOWN:  ZoomViewPort(viewport, WheelStep(message), speed); break;
#pragma once

#include <cstdint>

struct t_List;
struct t_object;
struct t_Window;
struct T_COLSCAN_INFO;
struct T_VIEWPORT;

struct T_DRAG_STEP
{
    int32_t dx, dy;     // pixels, to the right and down

    bool Moved() const { return dx != 0 || dy != 0; }
};

// How far the pointer has gone since the last step. It is hidden and put back to where the button went down, so that no
// drag ends at the edge of the screen; it shows again when the gadget is let go.
T_DRAG_STEP TakeDragStep(t_Window* window);
T_DRAG_STEP WheelStep(uint32_t action);     // one notch as a drag up or down

// --- The camera. The speed is radians a pixel; distances change by the same share of the distance to the orbit's centre.
constexpr float NEAREST_ORBIT = 0.01f;      // metres

void  OrbitViewPort(T_VIEWPORT* viewport, T_DRAG_STEP step, float speed);
void  PanViewPort(T_VIEWPORT* viewport, T_DRAG_STEP step, float speed);
void  ZoomViewPort(T_VIEWPORT* viewport, T_DRAG_STEP step, float speed);
float PanScaleOf(const T_VIEWPORT* viewport);       // metres that a pan goes for one radian of drag

// Looks through a camera of the list from now on, with its field of view. False when there is none of that number.
bool SetViewPortFrom3DContextList(T_VIEWPORT* viewport, const t_List* contexts, uint32_t number);

// --- What is there to see
// The nearest triangle at a point of the screen, among the objects that are not hidden.
bool PickInViewPort(T_VIEWPORT* viewport, int16_t x, int16_t y, T_COLSCAN_INFO* hit);
void FitViewPortToObject(T_VIEWPORT* viewport, t_object* object);       // whatever is selected
