// A viewport's window, its camera and its commands.
#include "plugins/dovrik/view/world_view.h"

#include <numbers>

#include "intuition/intuition.h"
#include "plugins/dovrik/windows/panel.h"
#include "tools/frame/menus.h"
#include "vision/vision.h"

// --- Life

cWorldView* cWorldView::Open(WorldToolState& tool, uint16_t number)
{
    constexpr T_MENU_ROW objectMenu[] = {{1, "Select", MENU_SELECT, 'S'}, {1, "Fit", MENU_FIT, 'F'},
                                         {1, "Properties", MENU_PROPERTIES, 'P'}, {1}, {1, "View Options", MENU_VIEW_OPTIONS, 'O'}};
    constexpr T_MENU_ROW viewportMenu[] = {{1, "Environment", MENU_ENVIRONMENT, 'P'}, {1}, {1, "View Options", MENU_VIEW_OPTIONS, 'S'}};
    constexpr uint16_t   actions = ACT_RMOUSE_UP | ACT_LMOUSE_DOWN | ACT_LMOUSE_DBL | ACT_MOUSE_WHEEL;

    auto* view = new cWorldView(tool, number);
    if (!view->OpenWindow("View", {.rect = {0, TOOL_BAR_HEIGHT, 64, 64},
                                   .flags = WF_BORDER | WF_THIN_BORDER | WF_CHILD | WF_CLIP_PARENT | WF_NO_BACK,
                                   .mask = IDCMP_KEY | IDCMP_RECEIVE_OBJECT | IDCMP_QUERY_OBJECT, .parent = tool.Window()}))
        return nullptr;

    // The viewport works on the very settings that Config() returns: changes made there reach the
    // camera through CalcViewPortCamera without being handed over again.
    const T_VIEWPORT_INIT init = {.config = &view->Config().orbit, .selection = tool.selection.List()};
    view->m_viewport = NewViewPort(&init);
    AddMenuRows(InitContextMenu(&view->m_objectMenu, "Object"), objectMenu);
    AddMenuRows(InitContextMenu(&view->m_viewportMenu, "Viewport"), viewportMenu);

    // The gadget starts without a size; Arrange gives it the whole inside of the window.
    t_gadget* world = view->Add(GADGET_TYPE_USER, "World", ITEM_WORLD, {}, {
        .flags = GADGET_FLAGS_REPORT_DRAG | GADGET_FLAGS_NO_BORDER, .action = actions,
        .user_display = [](t_Window* window, t_gadget* gadget) { ToolOf<cWorldView>(window)->Display(gadget->screen); }});

    // The window hears the same message for a press and for each frame of the drag; only here they can be told apart.
    world->input = [](t_Window* window, t_gadget* gadget, T_MOUSE_MSG* message)
    {
        // The message has a mouse action only when it isn't a key message, so that is tested
        // first. The press still goes on to ControlUserGadget, which handles the drag that may
        // follow.
        if (!IsKeyMessage(message) && message->action == ACT_LMOUSE_DOWN)
            ToolOf<cWorldView>(window)->OnPress(message->x, message->y);
        return ControlUserGadget(window, gadget, message);
    };
    return view;
}

void cWorldView::OnClosed()
{
    // The tool's entry is cleared along with the viewport, so that the tool finds no view here
    // whose viewport is gone.
    m_tool.views[m_number] = nullptr;
    DelViewPort(m_viewport);
    for (t_Menu* menu : {&m_objectMenu, &m_viewportMenu})
        EmptyList(&menu->items, 0);
}

void cWorldView::Arrange()
{
    const T_RPOS  all = m_tool.ViewArea();
    // Clockwise numbering puts 1 and 2 in the right column, 2 and 3 in the lower row. In an area
    // of 800 by 600 at the origin, view 2 starts at (400, 300) and view 3 at (0, 300).
    const int32_t column = m_number == 1 || m_number == 2, row = m_number / 2;
    const T_RPOS  area = Config().isMaximised ? all
                                              : Area(all.x + all.w / 2 * column, all.y + all.h / 2 * row, all.w / 2, all.h / 2);
    ResizeWindow(Window(), &area);
    // Read after the resize, which changes the window's inner size. At least one pixel remains
    // each way, even in a window squeezed to nothing.
    Place(Gadget(ITEM_WORLD), Area(0, 0, std::max<int32_t>(Window()->user.w, 1), std::max<int32_t>(Window()->user.h, 1)));
    Rearrange();
    Set3DContextFromRpos(&Window()->user, &m_viewport->context);
    Redraw();
}

// Only marks the picture as outdated; Display has it rendered. The hover result goes too, because
// another object may now lie under a pointer that hasn't moved, and UpdateHover would otherwise
// keep the old one.
void cWorldView::Redraw()
{
    m_picture.Invalidate();
    m_hover.reset();
}

// --- The camera

void cWorldView::TakeScene()
{
    m_viewport->scene = m_tool.Scene();
    // An environment found in the scene before must not be used with this one.
    m_viewport->context.nearestEnvironment = nullptr;
    if (m_tool.Scene())
        ShowScene();
    Redraw();
}

void cWorldView::GoBackTo(const T_VIEW_CONFIG& before)
{
    // Whether the view is maximised belongs to the layout, so going back in the settings leaves it
    // as it is.
    const bool isMaximised = Config().isMaximised;
    Config() = before;
    Config().isMaximised = isMaximised;
}

// A scene camera is placed by SetViewPortFrom3DContextList. If there is no scene or that call
// fails, the kind becomes VIEW_USER, and the second test, made afresh rather than as an else, then
// places the orbit's camera in the same call.
void cWorldView::ShowScene()
{
    T_VP_CONFIG& orbit = Config().orbit;
    if (orbit.viewKind == VIEW_CAMERA
        && !(m_tool.Scene() && SetViewPortFrom3DContextList(m_viewport, &m_tool.Scene()->contexts, Config().camera)))
        orbit.viewKind = VIEW_USER;
    if (orbit.viewKind != VIEW_CAMERA)
        CalcViewPortCamera(m_viewport);
    Redraw();
}

void cWorldView::SetKind(T_VIEWPORT_KIND kind)
{
    constexpr float quarter = std::numbers::pi_v<float> / 2;
    // Rows follow the order of the kinds, in radians: Top looks with a pitch of -90 degrees,
    // Perspective with a pitch of -45 and a yaw of 45. VIEW_USER and VIEW_CAMERA lie past the end,
    // hence the test below; they keep the orbit's present angles.
    constexpr struct { float pitch, yaw; } angles[VIEW_USER] = {
        {0, -quarter}, {0, 2 * quarter}, {0, 0}, {-quarter, -quarter}, {quarter, -quarter}, {0, quarter}, {-quarter / 2, quarter / 2}};

    T_VP_CONFIG& orbit = Config().orbit;
    orbit.viewKind = kind;
    if (kind < VIEW_USER)
    {
        orbit.pitch = angles[kind].pitch;
        orbit.yaw = angles[kind].yaw;
    }
    ShowScene();
}

// Needs a scene that has a camera of this number, counted from 0. Its animation starts again from
// the beginning. The number is stored before SetKind, because ShowScene reads it to find the
// camera.
void cWorldView::LookThrough(uint16_t camera)
{
    auto* context = static_cast<T_3D_CONTEXT*>(StepListEntries(&m_tool.Scene()->contexts, camera));
    ResetObjectAnimation(context);
    StartObjectAnimation(context);
    Config().camera = camera;
    SetKind(VIEW_CAMERA);
}

// No scene counts as no cameras. A single camera is taken without asking.
void cWorldView::ChooseCamera()
{
    const uint32_t cameras = m_tool.Scene() ? CountListEntries(&m_tool.Scene()->contexts) : 0;
    if (cameras == 0)
        m_tool.Tell("Scene tool", "No camera in scene !", BOX_ICON_ERROR);
    else if (cameras == 1)
        LookThrough(0);
    else
        WorldToolCameraWindow(m_tool);
}

void cWorldView::Fit(bool toSelection)
{
    T_VP_CONFIG& orbit = Config().orbit;
    if (!m_viewport->scene || orbit.viewKind == VIEW_CAMERA)
        return;

    // The flag is set as asked just for FitViewPort and removed afterwards, so FollowSelection
    // won't move the centre after this kind of fit. FitCurrentObject, in contrast, leaves it set.
    SetFlagsFromCondition(&orbit.flags, toSelection, VP_FIT_SELECTION);
    // With nothing selected, a fit to the selection centres on the scene's root instead.
    if (toSelection && !m_tool.selection.IsEmpty())
        CalcSelectionCenter(m_viewport);
    else
        GetObjectWorldPos(&m_viewport->scene->root, &orbit.centre);
    FitViewPort(m_viewport, 0);
    orbit.flags &= ~uint32_t{VP_FIT_SELECTION};
    Redraw();
}

void cWorldView::FollowSelection()
{
    if (Config().orbit.flags & VP_FIT_SELECTION && !m_tool.selection.IsEmpty())
        CalcSelectionCenter(m_viewport);
}

// --- Messages

uint32_t cWorldView::OnMessage(uint32_t item, uint32_t message, void* data)
{
    if (message == ACT_QUERY_OBJECT)
        return m_tool.TakesFile(item, data);
    if (message == ACT_RECEIVE_OBJECT)
        m_tool.OpenDroppedFile(item, data);
    // Only a key message carries a T_KEY_MSG, and the || keeps the cast data from being used for
    // any other. Those are answered with 1.
    return message != ACT_KEY || ExecuteAppCommand(m_tool.State(), Window(), static_cast<const T_KEY_MSG*>(data));
}

uint32_t cWorldView::OnItem(uint32_t item, uint32_t action, void* data)
{
    // Set before the command runs, because the windows opened below are given only the tool and
    // can learn from it which view is meant.
    m_tool.config.currentView = m_number;
    switch (item)
    {
    case ITEM_WORLD:            OnMouse(action); break;
    case ITEM_LEFT_VIEW:        SetKind(VIEW_LEFT); break;
    case ITEM_RIGHT_VIEW:       SetKind(VIEW_RIGHT); break;
    case ITEM_TOP_VIEW:         SetKind(VIEW_TOP); break;
    case ITEM_BOTTOM_VIEW:      SetKind(VIEW_BOTTOM); break;
    case ITEM_FRONT_VIEW:       SetKind(VIEW_FRONT); break;
    case ITEM_PERSPECTIVE_VIEW: SetKind(VIEW_PERSPECTIVE); break;
    case ITEM_CAMERAS:          ChooseCamera(); break;
    // The tool's window handles this one, and its answer is passed back.
    case ITEM_CRASH_TEST:       return SendWindowMessage(m_tool.Window(), item, action, data);
    case ITEM_VIEW_OPTIONS:
    case MENU_VIEW_OPTIONS:     WorldToolViewportOptions(m_tool); break;
    case MENU_ENVIRONMENT:      WorldToolEnvironmentWindow(m_tool); break;
    case MENU_PROPERTIES:       WorldToolPropertiesWindow(m_tool); break;
    case MENU_FIT:              FitCurrentObject(); break;
    case MENU_SELECT:
        // The viewport's menu leaves currentObject null, and then the selection stays as it was.
        if (!m_tool.currentObject)
            break;
        m_tool.selection.Clear();
        m_tool.selection.Add(m_tool.currentObject);
        m_tool.SelectionChanged();
        break;
    default:
        return 0;
    }
    return 1;
}
