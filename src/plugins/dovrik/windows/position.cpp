// "Pos": where on the globe the scene lies. A right click on the globe chooses the place.
#include <numbers>

#include "intuition/intuition.h"
#include "picasso/picasso.h"
#include "plugins/dovrik/windows/panel.h"
#include "tools/frame/texts.h"
#include "tools/viewport/view_drawing.h"
#include "vision/view/picking.h"
#include "vision/view/scene_view.h"
#include "vision/vision.h"
#include "vuzivov/matrix.h"

namespace
{
constexpr float PI = std::numbers::pi_v<float>, DEGREES = 180.0f / PI;
constexpr float NEAR_THE_GROUND = 10000.0f;     // below, a pointer image takes the place of the marker, which would be huge

enum T_ITEM : uint32_t
{
    ITEM_DATE = 10, ITEM_MAP_NAME = 12, ITEM_MAP, ITEM_LOCAL_TIME = 37, ITEM_UNIVERSAL_TIME, ITEM_LATITUDE = 44, ITEM_LONGITUDE, ITEM_GLOBE,
    ITEM_ZOOM = 64,
};

constexpr T_FIXED_CONTROL FIXED[] = {
    {GADGET_TYPE_TEXT, "Date :", {6, 8}},
    {GADGET_TYPE_TEXT, "Local Time :", {6, 28}},
    {GADGET_TYPE_TEXT, "Universal T :", {6, 48}},
    {GADGET_TYPE_TEXT, "Latitude :", {6, 68}},
    {GADGET_TYPE_TEXT, "Longitude :", {6, 88}},
    {GADGET_TYPE_TEXT, "Zoom :", {6, 111}},
    {GADGET_TYPE_TEXT, "Texture :", {6, 136}},
    {GADGET_TYPE_BUTTON, "None", {6, 153, 160, 19}, ITEM_MAP_NAME},
};

class cPosition : public cWorldPanel
{
public:
    // The panel works on a scene of its own, beside the one being edited. Once it is open,
    // OnClosed removes that scene.
    cPosition(WorldToolState& tool, t_scene* earth) : cWorldPanel(tool), m_earth(earth) {}

private:
    void     AddGadgets() override;
    void     Refresh() override;
    void     Arrange() override;
    void     Draw() override;
    uint32_t OnItem(uint32_t item, uint32_t action, void* data) override;
    void     OnClosed() override;

    // Places count from 0 in the list of the root's children. There is no check here;
    // HasGlobeAndMarker has made sure that places 1 and 2 exist.
    t_object* Object(uint32_t place) const { return static_cast<t_object*>(StepListEntries(&m_earth->root.subResources, place)); }
    t_object* Globe() const { return Object(1); }
    t_object* Marker() const { return Object(2); }

    void PickPlace();
    void MarkGlobe();
    void MarkMap(const T_RPOS& area) const;

    t_scene* const m_earth;
    T_SCENE_VIEW*  m_view = nullptr;
    char           m_empty[2] = {}, m_latitude[16] = {}, m_longitude[16] = {};
};

void cPosition::AddGadgets()
{
    AddFixedControls(*this, FIXED);
    int32_t y = 7;
    // The exchange hands out the current y and moves on by 20: the rows stand at 7, 27 and 47,
    // which leaves 67 and 87 for latitude and longitude. The three disabled fields can share
    // m_empty, since nothing is typed into them.
    for (const uint32_t item : {ITEM_DATE, ITEM_LOCAL_TIME, ITEM_UNIVERSAL_TIME})       // a scene has no time of day
        SetEnabled(AddTextField(*this, "", item, Area(90, std::exchange(y, y + 20), 76), m_empty), false);
    AddTextField(*this, "", ITEM_LATITUDE, Area(90, y, 76), m_latitude)->flags |= GADGET_FLAGS_PASSIVE;
    AddTextField(*this, "", ITEM_LONGITUDE, Area(90, y + 20, 76), m_longitude)->flags |= GADGET_FLAGS_PASSIVE;

    const T_3D_CONTEXT* camera = FirstOf(m_earth->contexts);
    // The farthest eye is twice as far from the globe as the first camera of the scene, or five
    // radii from its centre if there is no camera.
    const float         farthest = camera ? 2.0f * FDist(&PositionOf(camera->camera.matrix), &PositionOf(Globe()->relativeMatrix))
                                          : 5.0f * Globe()->radius;
    T_VP_CONFIG&        orbit = m_tool.config.globe.orbit;
    // Zero means that no distance has been kept yet. Otherwise the window opens with the zoom it
    // had before.
    if (orbit.distance == 0.0f)
        orbit.distance = farthest;
    // The slider measures height above the ground, not distance from the centre: with five radii
    // as the farthest distance, it has a range of four radii.
    AddSlider(*this, "Zoom", ITEM_ZOOM, {54, 111, 112}, 0, static_cast<int32_t>(farthest - Globe()->radius), 100);

    // The view works directly on the orbit in the tool's configuration, so the wheel, the mouse
    // and the slider all change the same distance. The hook has no capture and finds the panel
    // through its window.
    T_SCENE_VIEW globe = {.scene = m_earth, .config = &orbit,
                          .after = [](t_Window* window, t_gadget*) { ToolOf<cPosition>(window)->MarkGlobe(); }};
    // The size of 1 by 1 is only a start; Arrange gives the globe its room.
    m_view = SceneViewOf(Add(GADGET_TYPE_SCENE, "World", ITEM_GLOBE, {172, 6, 1, 1},
                             {.flags = GADGET_FLAGS_NO_BORDER, .action = ACT_RMOUSE_UP, .type_data = &globe}));

    // Takes the first vertex table without a check, which HasGlobeAndMarker has allowed by
    // refusing a globe with none.
    T_TEXTURE*     texture = FirstOf(*Globe()->vertexTables)->material->slots[SLOT_DIFFUSE];
    T_TEXTURE_VIEW map = {.flags = VIEW_SAMPLING_1 | VIEW_BORDER, .texture = texture,
                          .after = [](t_Window* window, t_gadget* gadget) { ToolOf<cPosition>(window)->MarkMap(gadget->screen); }};
    Add(GADGET_TYPE_TEXTURE, "Planet texture", ITEM_MAP, {6, 178, 160, 80}, {.flags = GADGET_FLAGS_PASSIVE, .type_data = &map});
    SetGadgetText(Gadget(ITEM_MAP_NAME), texture ? texture->name : "None");
}

void cPosition::OnClosed()
{
    // The view lets go of the scene first, so that neither it nor its viewport still points there
    // once the scene is removed.
    m_view->scene = m_view->viewport->scene = nullptr;
    RemoveResource(m_earth);
}

void cPosition::Arrange()
{
    // Leaves a margin of 6 on the right and below: a room of 448 by 264 gives a globe of 270 by
    // 252.
    Place(Gadget(ITEM_GLOBE), Area(172, 6, Room().w - 178, Room().h - 12));
    Rearrange();
}

// "O" is west. The map's Greenwich lies 24.5 degrees off the middle of its seam.
void cPosition::Refresh()
{
    // The tilt is measured from the pole: at a latitude of PI / 2 it is zero, at the equator a
    // right angle. MarkGlobe reads the place back from axis 2 of this matrix.
    FMatMakeZYXRot(&Marker()->relativeMatrix, 0.0f, PI / 2 - m_tool.latitude, m_tool.longitude);

    // The remainder brings the angle into -180 to 180, with west positive. A stored longitude of 0
    // shows as 155.5 O, one of PI as 24.5 E.
    const float north = m_tool.latitude * DEGREES, west = std::remainder(180.0f - m_tool.longitude * DEGREES - 24.5f, 360.0f);
    SetFieldText(m_latitude, Formatted("%3.1f ° %c", std::abs(north), north >= 0 ? 'N' : 'S'));
    SetFieldText(m_longitude, Formatted("%3.1f ° %c", std::abs(west), west >= 0 && west < 180 ? 'O' : 'E'));
}

// The wheel and the right button zoom too.
void cPosition::Draw()
{
    constexpr float lowest = 50.0f;
    t_gadget*       zoom = Gadget(ITEM_ZOOM);
    float&          distance = m_tool.config.globe.orbit.distance;
    const float     range = static_cast<float>(SliderOf(zoom)->max);
    // Keeps the eye at least 50 above the ground and inside the slider's range, whoever changed
    // the distance last.
    const float     height = std::min(std::max(distance - Globe()->radius, lowest), range);

    distance = Globe()->radius + height;
    // The slider runs the other way round: its right end is the lowest height. OnItem undoes this
    // with max - value.
    SetSlider(zoom, range - height);
    // The globe turns more slowly the closer the eye is: the factor falls from 1.1 at the farthest
    // height to little more than 0.1 near the ground.
    m_view->rotationSpeed = height / range + 0.1f;
    // This flag also decides who marks the place: while it is set, MarkGlobe draws the pointer
    // image.
    SetFlagsFromCondition(&Marker()->objectFlags, height < NEAR_THE_GROUND, OBJ_HIDDEN);
}

void cPosition::MarkGlobe()
{
    const fvector& up = AxisOf(Marker()->relativeMatrix, 2);
    // The marker's axis points from the centre of the globe through the place, so scaled by the
    // radius it ends on the surface.
    T_VERTICE      place = {.position = up * Globe()->radius};
    const fvector  toEye = PositionOf(m_view->viewport->context.camera.matrix) - place.position;
    // A negative product means that the eye is below the horizon of the place. The image is drawn
    // over the finished picture and would otherwise shine through the globe.
    if (!(Marker()->objectFlags & OBJ_HIDDEN) || FDotProduct(toEye, up) < 0.0f)
        return;
    // The matrix is shared state, so it is set directly before the point is projected.
    total_mat = ViewState.worldToScreen;
    VRotTransPers(&place);
    DrawImage(CurrentScreen()->mouseDisplay->pointers, POINTER_POINT, place.screenX, place.screenY);
}

void cPosition::MarkMap(const T_RPOS& area) const
{
    constexpr float seam = 24.5f / 256.0f;
    // Longitude 0 lies at 0.5 + 0.0957 of the width, about 95 pixels into a map of 160; latitude 0
    // lies in the middle and PI / 2 at the top. Taking off the floor wraps a place beyond the
    // right edge round to the left: 1.07 becomes 0.07.
    const float     across = m_tool.longitude / (2 * PI) + 0.5f + seam, down = 0.5f - m_tool.latitude / PI;
    DrawImage(CurrentScreen()->mouseDisplay->pointers, POINTER_POINT, std::round(area.x + area.w * (across - std::floor(across))),
              std::round(area.y + area.h * down));
}

void cPosition::PickPlace()
{
    int16_t        x, y;
    T_COLSCAN_INFO hit;
    GetMouseXY(&x, &y);
    // The right button also zooms, so its release chooses a place only if the view was not moved.
    // A click beside the globe changes nothing.
    if (m_view->moved || !PickInViewPort(m_view->viewport, x, y, &hit))
        return;
    // Both angles go straight into the tool's state; Refresh then turns the marker and rewrites
    // the two fields.
    CalcAnglesFromPos(&hit.position, &m_tool.longitude, &m_tool.latitude);
    Refresh();
}

uint32_t cPosition::OnItem(uint32_t item, uint32_t action, void*)
{
    const T_SLIDER* zoom = SliderOf(Gadget(ITEM_ZOOM));
    if (item == ITEM_GLOBE && action == ACT_RMOUSE_UP)
        PickPlace();
    else if (item == ITEM_ZOOM)
        m_tool.config.globe.orbit.distance = Globe()->radius + static_cast<float>(zoom->max - zoom->value);
    return 1;
}

// AddGadgets and the accessors above rely on this: at least three children of the root, and a
// globe at place 1 with a vertex table.
bool HasGlobeAndMarker(const t_scene* earth)
{
    const t_List& objects = earth->root.subResources;
    return CountListEntries(&objects) >= 3 && !IsListEmpty(static_cast<t_object*>(StepListEntries(&objects, 1))->vertexTables);
}
}

void WorldToolDateWindow(WorldToolState& tool)
{
    // The globe's scene is loaded only if a scene is being edited and the window is not open yet,
    // so a second call loads nothing that would have to be removed again.
    t_scene* earth = tool.Scene() && !FindPanel<cPosition>(tool) ? OpenSystemScene("Planets\\Earth") : nullptr;
    if (!earth)
        return;
    const T_PANEL_KIND kind = {"Pos", {80, 126, 448, 264}, ICON_GLOBE, PANEL_POSITION, true, WF_RESIZE | WF_MAXIMISE | WF_ALTF4};
    // ShowPanel cannot be used, as the constructor needs the globe's scene too. If the check or
    // the opening fails, the scene is removed here; after success that is left to OnClosed.
    if (!HasGlobeAndMarker(earth) || !(new cPosition(tool, earth))->Open(kind))
        RemoveResource(earth);
}
