/*
 * Shows a scene or a single object in a gadget and lets the mouse move the camera. InitSceneView
 * builds the record and its viewport and hooks up the gadget's functions. ControlSceneView sorts
 * the input: a press starts HoldSceneView, which turns pointer movement into dragX and dragY and
 * has MoveCamera change the viewport's config, and a release ends it. DisplaySceneView works out
 * the camera from that config each time it draws, so config is where a lasting change of view
 * belongs.
 */
#include "vision/view/scene_view.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "exec/Platform/time.h"
#include "intuition/gadget/button.h"
#include "intuition/gadget/gadget_type.h"
#include "intuition/input/mouse.h"
#include "intuition/intuition_base.h"
#include "intuition/menu/menu.h"
#include "intuition/window/release.h"
#include "picasso/display/clip.h"
#include "picasso/display/frame.h"
#include "picasso/display/render_state.h"
#include "picasso/draw/draw.h"
#include "picasso/raster/colour.h"
#include "vision/render/render.h"
#include "vision/scene/material.h"
#include "vision/scene/scene.h"
#include "vision/scene/vertex_table.h"
#include "vuzivov/matrix.h"

// Zooming and flying scale with the distance, so at 0 the camera could never get away again.
constexpr float NEAREST = 0.01f;

// --- Drawing

static void ClearView(const T_3D_CONTEXT* context, uint32_t colour)
{
    const T_RECT& shown = context->camera.viewport;
    DrawRectangle(shown.x0, shown.y0, shown.x1 - shown.x0, shown.y1 - shown.y0, colour | COLOUR_BLACK);    // whatever its alpha
}

namespace
{
// The tables of an object wear another material meanwhile.
class cDressed
{
public:
    // With a null material nothing is remembered, and the destructor has nothing to undo.
    cDressed(t_object* object, T_MATERIAL* material)
    {
        if (!material)
            return;
        ApplyFuncToObjectAllLODVTList(object, [&](t_vt* table)
        {
            // The old material must be noted before ApplyMaterialToVT replaces it. Tables of all
            // levels of detail are dressed, whichever of them gets drawn.
            m_own.emplace_back(table, table->material);
            ApplyMaterialToVT(material, table, UPDATE_ALL);
        });
    }
    // The tables must still exist here, as they are reached through plain pointers.
    ~cDressed()
    {
        for (const auto& [table, material] : m_own)
            ApplyMaterialToVT(material, table, UPDATE_ALL);
    }
    // A copy would put the old materials back a second time, and possibly too early.
    cDressed(const cDressed&) = delete;
    cDressed& operator=(const cDressed&) = delete;

private:
    std::vector<std::pair<t_vt*, T_MATERIAL*>> m_own;
};
}

// In the light of its own scene, which needn't be the one that the view shows.
static void DrawObjectAlone(T_VIEWPORT* viewport, t_object* object, T_MATERIAL* material)
{
    // Asked of the object, because the view's own scene may be null.
    t_scene* scene = GetSceneFromDObject(object);
    SetDepthBufferMode(DEPTH_W);
    if (viewport->config->flags & VP_CLEAR)
        ClearScreen(viewport->config->clearColour);
    SetActive3DContext(&viewport->context);
    ProjectScene(scene);
    // Lives to the end of the function, so the material stays on until RefreshVertexHandlers is
    // done.
    const cDressed dressed(object, material);
    RenderObject(object);
    RefreshVertexHandlers(scene, true);
    SetDepthBufferMode(DEPTH_OFF);
}

static void DisplaySceneView(t_Window* window, t_gadget* gadget)
{
    T_SCENE_VIEW* view = SceneViewOf(gadget);
    T_VIEWPORT*   viewport = view->viewport;
    const T_RPOS& r = gadget->screen;
    // Leaves one pixel for the border on each side: 320 by 240 becomes 318 by 238.
    const T_RPOS  inside = {static_cast<int16_t>(r.x + 1), static_cast<int16_t>(r.y + 1), static_cast<int16_t>(r.w - 2),
                            static_cast<int16_t>(r.h - 2)};
    DrawFlatWorkBorder(r.x, r.y, r.w, r.h, SchemeColour(COLOUR_EDGE_HI), SchemeColour(COLOUR_EDGE_LO));
    // Too small for a picture. The object to show stays in the record for a later drawing, and the
    // after function isn't called.
    if (inside.w <= 0 || inside.h <= 0)
        return;
    // Taken over at every drawing, so a new scene in the record shows the next time.
    viewport->scene = view->scene;
    Set3DContextFromRpos(&inside, &viewport->context);

    // Taken out of the record: the next drawing shows the scene again unless the object is set
    // anew.
    t_object*   object = std::exchange(view->object, nullptr);
    T_MATERIAL* material = std::exchange(view->material, nullptr);
    if (!view->scene && !object)
    {
        ClearView(&viewport->context, viewport->config->clearColour);
    }
    else
    {
        T_RECT clip;
        // Kept so that the clipping can be put back for whatever is drawn after this gadget.
        GetClip(&clip);
        SetClip(inside.x, inside.y, inside.x + inside.w, inside.y + inside.h);
        FlushDrawBuffers(nullptr, nullptr, true);       // the window below
        // Orbit and TurnWheel change only the config, so the matrix must be brought up to date
        // before drawing.
        CalcViewPortCamera(viewport);
        if (object)
            DrawObjectAlone(viewport, object, material);
        else
            RenderViewPort(viewport);
        SetClip(clip.x0, clip.y0, clip.x1, clip.y1);
    }
    // Called for an empty view too, and with the former clipping back in force.
    if (view->after)
        view->after(window, gadget);
}

// --- The camera

static float SpeedOr1(float speed)
{
    // Lets a record that leaves the speed out work as it is. Negative speeds pass and reverse the
    // movement.
    return speed != 0.0f ? speed : 1.0f;
}

// Turns without leaving its place: the centre moves instead.
static void TurnOnTheSpot(T_VIEWPORT* viewport, float yaw, float pitch)
{
    T_VP_CONFIG*  config = viewport->config;
    // A copy of the old position, taken before the next calculation overwrites the matrix.
    const fvector eye = PositionOf(viewport->context.camera.matrix);
    config->yaw += yaw;
    config->pitch += pitch;
    CalcViewPortCamera(viewport);
    // Say the eye is at (0,0,-10) round a centre at 0 and the turn would take it to (-10,0,0). The
    // centre then moves by (10,0,-10), and the second calculation finds the eye at (0,0,-10)
    // again.
    config->centre += eye - PositionOf(viewport->context.camera.matrix);
    CalcViewPortCamera(viewport);
}

static void Travel(T_SCENE_VIEW* view)
{
    constexpr float steering = 0.1f, microseconds = 1e-6f;
    const float    speed = SpeedOr1(view->travelSpeed);
    T_VP_CONFIG*   config = view->viewport->config;
    const uint32_t now = GetTimeMicro();
    // Unsigned subtraction stays right when the counter wraps: from 0xFFFFFFFB to 5 are 10
    // microseconds.
    const float    seconds = static_cast<float>(now - std::exchange(view->travelTime, now)) * microseconds;
    // Turning comes first and updates the matrix, so the flight below already follows the new
    // direction.
    TurnOnTheSpot(view->viewport, steering * view->dragX * speed, steering * view->dragY * speed);
    // The pace grows with the distance: at distance 10 and speed 1, 0.02 seconds move the centre
    // by 0.2.
    config->centre += AxisOf(view->viewport->context.camera.matrix, 2) * (config->distance * speed * seconds);
}

static void Orbit(T_SCENE_VIEW* view)
{
    const float    speed = SpeedOr1(view->rotationSpeed);
    T_VP_CONFIG*   config = view->viewport->config;
    const FMATRIX& camera = view->viewport->context.camera.matrix;
    if (view->dragAction == ACT_LMOUSE_DOWN)
    {
        config->yaw += view->dragX * speed;
        config->pitch += view->dragY * speed;
    }
    else if (view->dragAction == ACT_RMOUSE_DOWN)
    {
        // Changes by a share of the distance: 20 pixels up give dragY 0.1, which takes 100 to 90.
        config->distance = std::max(config->distance - view->dragY * config->distance, NEAREST);
    }
    else
    {
        constexpr float part = 0.1f;
        // Tied to the distance, so that a drag shifts the picture about equally whether near or
        // far.
        const float     scale = std::max(config->distance * part, NEAREST);
        config->centre += (AxisOf(camera, 0) * view->dragX + AxisOf(camera, 1) * view->dragY) * scale;
    }
}

static void MoveCamera(T_SCENE_VIEW* view)
{
    const float speed = SpeedOr1(view->rotationSpeed);
    switch (view->mode)
    {
    case SCENE_VIEW_TURN:   TurnOnTheSpot(view->viewport, 2.0f * view->dragX * speed, view->dragY * speed); break;
    case SCENE_VIEW_TRAVEL: Travel(view); break;
    // Unknown modes orbit as well.
    default:                Orbit(view); break;
    }
}

static void TurnWheel(T_VP_CONFIG* config, uint16_t action)
{
    constexpr float part = 0.1f, nearestByWheel = 10.0f;
    // A tenth in whole units, at least 1: distance 57 gives 5, and anything below 20 gives 1.
    const float     step = std::max(std::floor(config->distance * part), 1.0f);
    // Going nearer stops at 10: from 10.5 it goes to 10, not 9.5. A distance already below that,
    // such as 4, stays as it is instead of jumping out to 10.
    if (action == ACT_WHEEL_DOWN)
        config->distance += step;
    else
        config->distance = std::max(config->distance - step, std::min(config->distance, nearestByWheel));
}

// --- Input

// The pointer goes back to where the button went down, so that no drag ends at the edge of the screen.
static void HoldSceneView(t_Window* window, void* held)
{
    constexpr float perPixel = -0.005f;
    t_gadget*     gadget = static_cast<t_gadget*>(held);
    T_SCENE_VIEW* view = SceneViewOf(gadget);
    HoldWhileOver(window, held);
    int16_t dx, dy;
    // Measured from where the button went down. As the pointer is put back there after a movement,
    // each call sees only what is new; otherwise the same offset would be added again and again.
    GetMouseRelClickXY(&dx, &dy);
    view->dragX = perPixel * dx;
    view->dragY = perPixel * dy;
    if (dx != 0 || dy != 0)
    {
        int16_t x, y;
        GetMouseClickXY(&x, &y);
        SetMouseXY(x, y);
        view->moved = true;
    }
    // Goes on while the pointer rests, because Travel must fly on; in the other modes a drag of 0
    // turns nothing.
    if (view->moved)
        MoveCamera(view);
    if (gadget->flags & GADGET_FLAGS_REPORT_DRAG)
        SendGadgetMessage(window, gadget, view->dragAction);
}

static void PressSceneView(t_Window* window, t_gadget* gadget, const T_MOUSE_MSG* message)
{
    T_SCENE_VIEW* view = SceneViewOf(gadget);
    // ReleaseSceneView uses this to tell a click from a drag.
    view->moved = false;
    view->dragAction = message->action;
    // Travel counts from here, so time before the press is never flown.
    view->travelTime = GetTimeMicro();
    SetGadgetFlag(gadget, GADGET_FLAGS_CURRENT, true);
    HoldGadget(window, gadget, HoldSceneView);
    if (message->action == ACT_LMOUSE_DOWN)
        HideMouse(window);
    ReportGadgetAction(window, gadget, message->action);
}

static void OpenModeMenu(const t_gadget* gadget, const T_MOUSE_MSG* message)
{
    // ReleaseSceneView has already checked that there is a menu.
    t_Menu* menu = gadget->contextMenu;
    SetAllMenuItemFlags(menu, MENU_CHECKED, false);
    // The items' codes are the camera modes, so the current mode finds the item to tick.
    FindModMenuFlags(menu, SceneViewOf(gadget)->mode, MENU_CHECKED, 1, 1);
    LooseAllContext();
    OpenContextMenu(menu, message->x, message->y, "Context menu", nullptr);
}

static void ReleaseSceneView(t_Window* window, t_gadget* gadget, const T_MOUSE_MSG* message)
{
    const bool isOver = GadgetCollisionCheck(window, gadget, message->x, message->y, false);
    // Only a right click without movement opens the menu, as the same button also zooms by
    // dragging.
    const bool opensMenu = message->action == ACT_RMOUSE_UP && !SceneViewOf(gadget)->moved && gadget->contextMenu;
    SetGadgetFlag(gadget, GADGET_FLAGS_CURRENT, false);
    // Done wherever the pointer is, or a release outside would leave the gadget held.
    LetGadgetGo(window, gadget);
    // The menu takes the place of the report, so the window doesn't hear of this release.
    if (isOver && opensMenu)
        OpenModeMenu(gadget, message);
    else if (isOver)
        ReportGadgetAction(window, gadget, message->action);
}

static uint32_t KeyOnSceneView(t_Window* window, t_gadget* gadget, const T_MOUSE_MSG* message)
{
    // Enter counts as a double click.
    if (message->action == KEY_ENTER)
    {
        ReportGadgetAction(window, gadget, ACT_LMOUSE_DBL);
        return 1;
    }
    if (message->qualifiers & QUALIFIER_CHARACTER)      // the window gets it next, with the letter that it stands for
        return 0;
    T_KEY_MSG key{message->action, message->qualifiers};
    return SendWindowMessage(window, key.key, ACT_KEY, &key);
}

static uint32_t ControlSceneView(t_Window* window, t_gadget* gadget, T_MOUSE_MSG* message)
{
    // Comes first, because the action of a key message is a key code and mustn't be compared with
    // mouse actions.
    if (IsKeyMessage(message))
        return KeyOnSceneView(window, gadget, message);
    switch (message->action)
    {
    case ACT_RMOUSE_DOWN:
    case ACT_LMOUSE_DOWN:
    case ACT_MMOUSE_DOWN:
        PressSceneView(window, gadget, message);
        return 1;
    case ACT_RMOUSE_UP:
    // Double clicks take the same path as releases: they let the gadget go and are reported under
    // their own action.
    case ACT_RMOUSE_DBL:
    case ACT_LMOUSE_UP:
    case ACT_LMOUSE_DBL:
    case ACT_MMOUSE_UP:
        ReleaseSceneView(window, gadget, message);
        return 1;
    case ACT_WHEEL_UP:
    case ACT_WHEEL_DOWN:
        TurnWheel(SceneViewOf(gadget)->viewport->config, message->action);
        return 1;
    default:
        return 0;
    }
}

// --- Life

// Not at once: the gadget may be drawing or reporting right now.
static void FreeSceneView(t_Window*, t_gadget* gadget)
{
    // Gets the record and not the gadget, which may be gone by the time this runs.
    CallLater([](void* data)
    {
        auto* view = static_cast<T_SCENE_VIEW*>(data);
        // The viewport uses the record's list as its selection, so it goes first, then the list's
        // nodes, then the record that holds the list.
        DelViewPort(view->viewport);
        EmptyList(&view->activeObjects, 0);
        FreeMem(view);
    }, gadget->data);
}

t_Node* InitSceneView(t_gadget* gadget, const T_GADGETOBJECTINIT* init)
{
    T_SCENE_VIEW* view = NewTypeData<T_SCENE_VIEW>(gadget);
    if (!view)
        return nullptr;
    // Overwrites the whole record, the gadget's own fields included, so the list and the viewport
    // can be set up only afterwards.
    if (init->type_data)
        *view = *static_cast<const T_SCENE_VIEW*>(init->type_data);
    InitList(&view->activeObjects, "active objects", DelNameNode, 0);
    // The selection points into the record, which must therefore stay in place as long as the
    // viewport lives. A null config gets the viewport one of its own, so the other functions go
    // through viewport->config and not view->config.
    const T_VIEWPORT_INIT viewport = {.config = view->config, .scene = view->scene, .selection = &view->activeObjects};
    view->viewport = NewViewPort(&viewport);
    gadget->free = FreeSceneView;
    gadget->display = DisplaySceneView;
    gadget->input = ControlSceneView;
    gadget->options |= GADGET_OPTION_OWN_MENU;
    SetGadgetActionMask(gadget, init, ACT_LMOUSE_UP | ACT_LMOUSE_DOWN | ACT_LMOUSE_DBL);
    return nullptr;
}

void AddSceneViewGadget()
{
    // Needed before the first gadget of this type is made.
    SetGadgetType(GADGET_TYPE_SCENE, {.init = InitSceneView});
}
