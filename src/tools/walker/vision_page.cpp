// A view of a scene or of something in it. The scene is live: what is changed for a drawing is put back after it.
//
// The camera is always an orbit, about a target in the frame of what is shown. The modes that look and walk move the target.
#include <algorithm>
#include <span>
#include <utility>

#include "exec/resource/resource_path.h"
#include "intuition/intuition_base.h"
#include "picasso/display/frame.h"
#include "picasso/display/render_state.h"
#include "picasso/draw/draw.h"
#include "tools/viewport/navigation.h"
#include "tools/viewport/view_drawing.h"
#include "tools/walker/branches.h"
#include "tools/walker/page.h"
#include "vision/collision/collision_occluder.h"
#include "vision/collision/collision_query.h"
#include "vision/file/scene_file.h"
#include "vision/render/background.h"
#include "vision/render/debug_draw.h"
#include "vision/render/render.h"
#include "vision/render/vertex_handler.h"
#include "vision/scene/fog.h"
#include "vision/scene/light.h"
#include "vision/scene/material.h"
#include "vision/scene/scene.h"
#include "vision/view/advert_statistics.h"
#include "vision/view/picking.h"
#include "vision/vision_base.h"
#include "vuzivov/matrix.h"

namespace
{
// Modes and menu choices share one numbering, because OnItem gets both as a code less FIRST_ITEM.
// The order carries meaning: modes below MODE_LOOK orbit, those from MODE_LOOK on need a scene,
// and those from MODE_GO on walk. MODE_GO_FAST must stay the last mode, since range checks end
// there. A mode is stored by its number, so one inserted in the middle changes what stored
// settings mean.
enum : uint16_t
{
    MODE_ROTATE, MODE_MOVE, MODE_CRAWL, MODE_LOOK, MODE_GO, MODE_GO_FAST,
    ITEM_LINK, ITEM_WIRE_FRAME, ITEM_SHOW_ALL, ITEM_FIT,
    ITEM_INIT_STATISTICS, ITEM_COUNT_STATISTICS, ITEM_DUMP_STATISTICS, ITEM_TRIANGLES,
};
// The bits go into the settings as they are, so changing a value changes how stored blocks are
// read.
enum : uint16_t { SHOW_ALL = 0x1, WIRE_FRAME = 0x2, LINKED = 0x4, TRIANGLES = 0x8 };

// Places in the stored settings: the modes, the camera, and from byte 84 on a viewport's configuration with the orbit.
enum : uint32_t
{
    // Offsets count from the start of the block. Nothing pads the part before the target, so its
    // sizes have to add up: 2 + 2 + 4 + 12 + 64 + 4 + 4 = 92, with 64 bytes for the matrix.
    STORED_SPEED = 4, STORED_TARGET = 92, STORED_ANGLES = 120, STORED_DISTANCE = 160, STORED_FIELD_OF_VIEW = 172, STORED_SIZE = 180,
};

constexpr uint32_t FIRST_ITEM = 0x100;      // menus have no item 0
constexpr uint16_t MODES = 0xACFD;
constexpr float    TURN_SPEED = 0.005f;     // radians a pixel
// At 90 degrees the line of sight would run along the frame's z axis and the yaw would no longer
// affect it.
constexpr float    STEEPEST = 1.5533431f;   // 89 degrees
constexpr float    FIELD_OF_VIEW = 45.0f;

constexpr T_MENU_ROW Mode(const char* text, uint16_t mode) { return {1, text, FIRST_ITEM + mode, 0, 0, MODES}; }

constexpr T_MENU_ROW MENU[] = {
    {0, "Mode", 0xA000}, Mode("Rotate", MODE_ROTATE), Mode("Move", MODE_MOVE), Mode("Crawl", MODE_CRAWL), Mode("Look", MODE_LOOK),
    Mode("Go", MODE_GO), Mode("Go fast", MODE_GO_FAST), {1},
    {1, "Link", FIRST_ITEM + ITEM_LINK}, {1, "Wire Frame", FIRST_ITEM + ITEM_WIRE_FRAME}, {1, "Show All", FIRST_ITEM + ITEM_SHOW_ALL},
    {1, "Collision triangles", FIRST_ITEM + ITEM_TRIANGLES}, {1}, {1, "Fit", FIRST_ITEM + ITEM_FIT}, {1},
    {1, "Init Statistics", FIRST_ITEM + ITEM_INIT_STATISTICS},
    {1, "Toggle Statistics on/off", FIRST_ITEM + ITEM_COUNT_STATISTICS}, {1, "Dump Statistics in log", FIRST_ITEM + ITEM_DUMP_STATISTICS},
};

// Ties a menu choice to its flag. ShowChoices ticks and OnItem flips by these rows, so a new
// switch needs a row here as well as in MENU.
constexpr std::pair<uint32_t, uint16_t> SWITCHES[] = {{ITEM_LINK, LINKED}, {ITEM_WIRE_FRAME, WIRE_FRAME}, {ITEM_SHOW_ALL, SHOW_ALL},
                                                      {ITEM_TRIANGLES, TRIANGLES}};

// The item's own object if it is of that type, else the nearest one above it.
template <class T>
T* Nearest(const T_WALKER_ITEM* item, uint16_t type)
{
    // The climb starts at the item itself and steps over a level that has no object, such as a
    // heading between an object and its owner. It ends at the first item without a page, before
    // that item's object is looked at.
    for (; item && item->page; item = item->above && !item->above->object ? item->above->above : item->above)
        if (item->object->type == type)
            return static_cast<T*>(item->object);
    return nullptr;
}

// Keeps one orbit (target, pitch, yaw, distance) and turns it into m_context's camera in
// PlaceCamera each time the view is drawn. Input changes only the orbit and the mode.
// KeepDirection, Pan and Pick work the other way and read m_context as the last drawing left it,
// so they act on what the user sees. The target is in the axes of FrameOf the subject, so it has
// to be worked out anew when the subject changes.
class cVisionPage : public cWalkerPage
{
public:
    // 28 bytes is the older block: flags and mode 4, target 12, two angles 8, distance 4.
    explicit cVisionPage(cWalker& walker) : cWalkerPage(walker, VISION_PAGE) { m_olderSettings = 28; }

    cWalkerPage* Open();

private:
    // --- What is shown
    t_object* SampleObject() const { return m_sample ? FirstOf<t_object>(m_sample->root.subResources) : nullptr; }
    t_scene*  SceneOf(const T_WALKER_ITEM& item) const;
    t_object* SubjectOf(const T_WALKER_ITEM& item) const;       // what the camera turns round; null when it is a camera itself
    FMATRIX   FrameOf(const t_object* subject) const;

    // --- The camera
    fvector Outwards() const;       // from the target to the eye, in the frame
    void    KeepDirection(const t_object* subject);
    void    Fit(const t_object* subject);
    void    PlaceCamera(const T_WALKER_ITEM& item, const t_scene* scene);
    void    Turn(float yaw, float pitch, bool aboutEye);
    // A share of 0.1 takes 1000 m to 900 m, and a negative share moves away. Zoom(0) just applies
    // the lower limit.
    void    Zoom(float share) { m_distance = std::max(m_distance - share * m_distance, NEAREST_ORBIT); }
    void    Pan(const t_object* subject, float right, float down);
    void    Walk(float yaw, float pitch, bool isRelease);
    void    Navigate(const T_WALKER_ITEM& item, uint32_t action);
    void    Pick(const T_WALKER_ITEM& item);
    void    HandleStatistics(uint32_t choice, t_scene* scene);

    void DrawAlone(const T_WALKER_ITEM& item, t_scene* scene);
    void DrawScene(t_scene* scene);
    void DrawMaterial(T_MATERIAL* material);
    void ShowChoices();

    void     OnSelect(const T_WALKER_ITEM& item) override;
    void     DrawView(const T_WALKER_ITEM& item, const T_RPOS& area) override;
    void     Complete(const T_WALKER_ITEM& item, T_COLUMNS* description) const override;
    uint32_t OnItem(uint32_t item, uint32_t action, void* data) override;
    void     WriteSettings(cRecordWriter& writer) const override;
    void     ReadSettings(cByteReader reader) override;
    void     OnClosed() override;

    t_scene*     m_sample = nullptr;    // "ShowMaterial"; may be missing
    T_3D_CONTEXT m_context = {};
    T_FOG        m_noFog = {FOG_KIND_DENSITY};      // a fog would hide all from a far orbit
    uint16_t     m_flags = 0;
    uint16_t     m_mode = MODE_ROTATE;
    float        m_speed = 0.0001f;     // metres a step, of the modes that walk
    fvector      m_target = {};
    float        m_pitch = -0.5f, m_yaw = -1.0f, m_distance = 1000.0f;
    bool         m_keepsView = false;   // through the next selection: it was stored, or the pick has set it
    // Compared by address and not dereferenced, which is why it may outlive the scene.
    t_scene*     m_seenScene = nullptr; // of the last selection; it may be gone
    // Tells a right click, which opens the menu, from the end of a right drag.
    bool         m_hasDragged = false;
    bool         m_countsAdverts = false;
};

// Gives null when the window can't be opened. A missing sample scene is no failure: m_sample stays
// null, and what uses it has to check. The menu must be made before ShowChoices sets its ticks.
cWalkerPage* cVisionPage::Open()
{
    if (!OpenPage("Vision Walker", 8))
        return nullptr;
    const cResourceFolder system(TextOf(_ResourceBase.systemPath));
    const std::string     path = ResourcePath(FindResourceHandler(RESOURCE_SCENE), "ShowMaterial", 0);
    m_sample = OpenResourceAs<t_scene>(&_VisionBase.scenes, path.c_str(), RES_OWN_NAME | RES_FULL_PATH | RES_QUIET, SCENE_LOAD_TEXTURES);
    SetDefault3DContext(&m_context);
    MakeMenu(MENU);
    ShowChoices();
    return this;
}

void cVisionPage::OnClosed()
{
    // The context is a member of the page, so the renderer must not keep a pointer to it once the
    // page goes.
    if (_VisionBase.context == &m_context)
        SetActive3DContext(nullptr);
    if (m_sample)
        RemoveResource(m_sample);
}

// The layout is fixed, and its total size matters too: cWalker writes a block with the page's
// defaults to learn which stored size to look for. So the same number of bytes has to be written
// whatever the state.
void cVisionPage::WriteSettings(cRecordWriter& writer) const
{
    constexpr uint32_t clears = 0x400, isWire = 0x2000;
    constexpr uint16_t viewport = 0, userView = 7;
    constexpr uint8_t  lighting = 2;
    // Fills with zeros up to a place: after the target the size is 104, so going to 120 writes 16.
    // The subtraction is unsigned, so the writer must not have passed the place already.
    const auto         goTo = [&](uint32_t place) { writer.Zeros(place - writer.Size()); };
    const FMATRIX&     camera = m_context.camera.matrix;
    writer.Write(m_flags);
    writer.Write(m_mode);
    writer.Write(m_speed);
    writer.Write(&PositionOf(camera), sizeof(fvector));
    writer.Write(&camera, sizeof(camera));
    writer.Write(clears | (m_flags & WIRE_FRAME ? isWire : 0));
    writer.Write(SchemeColour(COLOUR_SYSTEM_BACK));
    writer.Write(&m_target, sizeof(m_target));
    goTo(STORED_ANGLES);
    writer.Write(m_pitch);
    writer.Write(m_yaw);
    goTo(STORED_DISTANCE);
    // ReadSettings takes a distance of 0 to mean that there is no view to keep.
    writer.Write(Shown() ? m_distance : 0.0f);      // the next session begins with what is selected now
    writer.Write(viewport);
    writer.Write(userView);
    goTo(STORED_FIELD_OF_VIEW);
    writer.Write(FIELD_OF_VIEW);
    writer.Write(lighting);
    goTo(STORED_SIZE);
}

void cVisionPage::ReadSettings(cByteReader reader)
{
    // Has to be asked before the first read, while all the bytes are still left.
    const bool isOlder = reader.Left() == m_olderSettings;      // with the orbit alone
    // The older block holds the same values in the same order without gaps, so there it reads
    // straight on instead of seeking. A stored value that isn't finite is passed over, and the
    // member keeps what it had.
    const auto read = [&](uint32_t place, std::initializer_list<float*> values)
    {
        if (!isOlder)
            reader.Seek(place);
        for (float* value : values)
            if (const auto stored = reader.Read<float>(); std::isfinite(stored))
                *value = stored;
    };
    m_flags = reader.Read<uint16_t>();
    // A number beyond the last mode, say 9, becomes MODE_GO_FAST, so the menu has an item to
    // choose.
    m_mode = std::min<uint16_t>(reader.Read<uint16_t>(), MODE_GO_FAST);
    if (!isOlder)
        read(STORED_SPEED, {&m_speed});
    read(STORED_TARGET, {&m_target.x, &m_target.y, &m_target.z});
    read(STORED_ANGLES, {&m_pitch, &m_yaw});
    read(STORED_DISTANCE, {&m_distance});
    // Must come before Zoom(0), which raises a stored 0 to NEAREST_ORBIT and would make it look
    // like a view to keep.
    m_keepsView = m_distance > 0;
    Zoom(0);
    ShowChoices();
}

// Brings the menu in line with the members. To be called after any change to the mode, the flags
// or m_countsAdverts.
void cVisionPage::ShowChoices()
{
    ChooseMenuItem(Window(), FIRST_ITEM + m_mode);
    for (const auto& [choice, flag] : SWITCHES)
        CheckMenuItem(Window(), FIRST_ITEM + choice, m_flags & flag);
    CheckMenuItem(Window(), FIRST_ITEM + ITEM_COUNT_STATISTICS, m_countsAdverts);
}

void cVisionPage::Complete(const T_WALKER_ITEM& item, T_COLUMNS* description) const
{
    const uint16_t type = item.object->type;
    // The position is where the last drawing put the camera, while the distance is that of the
    // orbit as it stands.
    if (type == RESOURCE_MODEL || type == RESOURCE_VIEW_CONTEXT || type == RESOURCE_SCENE)
        description->push_back(Line("Cam Pos", VectorText(PositionOf(m_context.camera.matrix)))
                               + Line("VP Dist", Formatted("%3.1f m", m_distance)));
}

// --- What is shown

t_scene* cVisionPage::SceneOf(const T_WALKER_ITEM& item) const
{
    // A material is shown on the sample scene, so for it the result is null when the sample is
    // missing. For other items it is null when no scene lies above them.
    return item.object->type == RESOURCE_MATERIAL ? m_sample : Nearest<t_scene>(&item, RESOURCE_SCENE);
}

// A mesh or other part leads to the model that holds it. An item with no model above it, as a
// light may be, gives null, and PlaceCamera then looks for a camera in the item itself.
t_object* cVisionPage::SubjectOf(const T_WALKER_ITEM& item) const
{
    if (item.object->type == RESOURCE_MATERIAL)
        return SampleObject();
    if (item.object->type == RESOURCE_SCENE)
        return &static_cast<t_scene*>(item.object)->root;
    return Nearest<t_object>(&item, RESOURCE_MODEL);
}

// Gives the axes and origin in which the target and the orbit are measured. Unlinked, these are
// the world's axes at the subject's position, so the camera ignores its turning; linked, the
// camera turns along with it. The subject must not be null.
FMATRIX cVisionPage::FrameOf(const t_object* subject) const
{
    FMATRIX frame = *GetIdentityMatrix();
    if (m_flags & LINKED)
        CalcAbsoluteMatrix(subject, &frame);
    for (int axis = 0; axis < 3; ++axis)
        FVectorNormal(&AxisOf(frame, axis), &AxisOf(frame, axis));      // its scale is not the camera's
    GetObjectWorldPos(subject, &PositionOf(frame));
    return frame;
}

// --- The camera

fvector cVisionPage::Outwards() const
{
    FMATRIX turn = *GetIdentityMatrix();
    FMatMakeZYXRot(&turn, 0.0f, m_pitch, m_yaw);
    return AxisOf(turn, 0);
}

// Turns a world vector into the frame's axes by dot products, which is right only while those axes
// are of unit length and at right angles. No origin is taken off, so for a point the caller
// subtracts the frame's position first.
fvector InAxesOf(const FMATRIX& frame, const fvector& v)
{
    return {FDotProduct(v, AxisOf(frame, 0)), FDotProduct(v, AxisOf(frame, 1)), FDotProduct(v, AxisOf(frame, 2))};
}

// The frame has changed: the camera goes on looking the same way.
void cVisionPage::KeepDirection(const t_object* subject)
{
    // The inverse of Outwards. Axis 2 of the camera points where it looks, so its negative points
    // from the target to the eye.
    const fvector outwards = InAxesOf(FrameOf(subject), -AxisOf(m_context.camera.matrix, 2));
    // Rounding can leave z a little over 1, for which asin gives NaN; the inner clamp prevents
    // that. The outer one keeps the pitch within the limit that Turn holds.
    m_pitch = std::clamp(-std::asin(std::clamp(outwards.z, -1.0f, 1.0f)), -STEEPEST, STEEPEST);
    m_yaw = std::atan2(outwards.y, outwards.x);
}

// Centres on the subject's own position, the origin of its frame, and leaves the angles alone. A
// radius of 10 gives 27 m; one of 0.2 would give 0.54 and is raised to 1.
void cVisionPage::Fit(const t_object* subject)
{
    constexpr float radii = 2.7f;       // 1 / sin(FIELD_OF_VIEW / 2), and a little
    m_target = {};
    m_distance = std::max(subject->radius * radii, 1.0f);
}

// Within a scene the view goes on: from the same place back to the whole, and from the same side round another object, unless
// that would be a dot or stand round the eye.
void cVisionPage::OnSelect(const T_WALKER_ITEM& item)
{
    constexpr float nearest = 1.5f, farthest = 10.0f;       // in radii of the object
    // The flag is taken down at once, so it covers one selection, even one without a subject.
    const bool      isKept = std::exchange(m_keepsView, false), isScene = item.object->type == RESOURCE_SCENE;
    const t_object* subject = SubjectOf(item);
    if (!subject)
        return;
    // Reached only with a subject. Looking through a light between two objects of a scene
    // therefore doesn't make the scene count as a new one.
    const t_scene* before = std::exchange(m_seenScene, SceneOf(item));
    const bool     isFar = m_distance > farthest * subject->radius, isNear = m_distance < nearest * subject->radius;
    // For an object of radius 10 the view goes on between 15 m and 100 m; at 120 m it is fitted to
    // 27 m instead. A kept view gives way only when it is too far, and a whole scene only when it
    // is another scene.
    if (isKept ? isFar : before != m_seenScene || (!isScene && (isFar || isNear)))
        return Fit(subject);
    if (isKept)
        return;

    const FMATRIX &camera = m_context.camera.matrix, frame = FrameOf(subject);
    KeepDirection(subject);
    // For a scene the target is the point m_distance ahead of the camera. With the direction kept
    // above, the eye stays where it was. For an object the target is its own position, and just
    // the direction stays.
    m_target = isScene ? InAxesOf(frame, PositionOf(camera) + AxisOf(camera, 2) * m_distance - PositionOf(frame)) : fvector{};
}

// Rebuilds the camera from the orbit, or takes it from the item when there is no subject. The
// scene must not be null, as its sphere sets the depth range.
void cVisionPage::PlaceCamera(const T_WALKER_ITEM& item, const t_scene* scene)
{
    constexpr float nearByDistance = 0.02f, nearOfWalker = 0.3f;
    constexpr float nearByReach = 1e-5f;        // nearer, and the depth buffer can't tell a road from the ground below it
    T_CAMERA&       camera = m_context.camera;
    const t_object* subject = SubjectOf(item);
    m_context.contextFlags = 0;
    m_context.fog = subject ? &m_noFog : nullptr;
    camera.fieldOfView = FIELD_OF_VIEW;
    // The orbiting modes scale the near plane with the distance, 20 m at 1000 m. Someone who walks
    // or looks about is close to things and gets a fixed one.
    camera.nearZ = subject && m_mode < MODE_LOOK ? m_distance * nearByDistance : nearOfWalker;
    if (subject)
    {
        const FMATRIX frame = FrameOf(subject);
        // The eye is worked out in the frame and then brought into the world like the target. The
        // position has to be in the matrix before AimFTarget turns it.
        const fvector eye = m_target + Outwards() * m_distance;
        fvector       target;
        ApplyFMatrixFV(&frame, &m_target, &target);
        ApplyFMatrixFV(&frame, &eye, &PositionOf(camera.matrix));
        AimFTarget(&camera.matrix, &target);
    }
    else if (item.object->type == RESOURCE_LIGHT)
        camera.matrix = static_cast<const T_LIGHT*>(item.object)->camera.matrix;
    else if (auto* source = item.object->type == RESOURCE_VIEW_CONTEXT ? static_cast<T_3D_CONTEXT*>(item.object) : nullptr)
    {
        CalcContextPos(source, source->attachedTo, source->target);
        // Copies the whole camera, so the field of view and near plane of the source replace those
        // set above.
        camera = source->camera;
    }
    fvector centre;
    GetObjectWorldPos(&scene->root, &centre);
    // Far enough for the far side of the scene's sphere, and at least twice the orbit. At 1000 m
    // from the centre of a scene of radius 500 that is max(1500, 2000) = 2000, the near plane
    // stays at 20 and the far one lands at 2040.
    const float reach = std::max(FDist(&centre, &PositionOf(camera.matrix)) + scene->root.radius, 2 * m_distance);
    // Raises the walker's 0.3 once the reach passes 30 km: at 50 km it becomes 0.5. The far plane
    // is built on the result, so this comes first.
    camera.nearZ = std::max(camera.nearZ, reach * nearByReach);
    camera.farZ = reach + 2 * camera.nearZ;
    Set3DContextFieldOfView(&m_context, camera.fieldOfView);
}

void cVisionPage::Turn(float yaw, float pitch, bool aboutEye)
{
    const fvector before = Outwards();
    m_yaw += yaw;
    m_pitch = std::clamp(m_pitch + pitch, -STEEPEST, STEEPEST);
    // The eye is target + outwards * distance. Moving the target by the change in that product
    // holds the eye still, and since it uses the clamped pitch, this is also true at the steepest
    // angle.
    if (aboutEye)
        m_target += (before - Outwards()) * m_distance;
}

void cVisionPage::Pan(const t_object* subject, float right, float down)
{
    const FMATRIX& camera = m_context.camera.matrix;
    const fvector  way = AxisOf(camera, 0) * right + AxisOf(camera, 1) * down;
    // The step grows with the distance: at 1000 m a drag of 20 pixels is 0.1, times 100, so 10 m.
    // The camera's axes are in the world and have to be turned into those of the frame.
    m_target += InAxesOf(FrameOf(subject), way) * std::max(m_distance * 0.1f, NEAREST_ORBIT);
}

// One step of walking for each action that gets here. Go gains 0.001 a step up to 0.1 and falls
// back to 0.001 on release; Go fast gains 0.01 up to 5 and keeps its speed on release.
void cVisionPage::Walk(float yaw, float pitch, bool isRelease)
{
    constexpr float steering = 0.1f, slowGain = 0.001f, slowest = 0.1f, fastGain = 0.01f, fastest = 5.0f;
    Turn(yaw * steering, -pitch * steering, true);
    if (m_mode == MODE_GO)
        m_speed = isRelease ? slowGain : std::min(m_speed + slowGain, slowest);
    else
        m_speed = std::min(m_speed + fastGain, fastest);
    // The distance stays the same, so moving the target forward carries the eye along.
    m_target -= Outwards() * m_speed;
}

void cVisionPage::Navigate(const T_WALKER_ITEM& item, uint32_t action)
{
    constexpr float   strideLength = 100.0f;    // metres for a radian of drag
    const bool        isWheel = action & ACT_MOUSE_WHEEL, isLeft = action == ACT_LMOUSE_DOWN, isRight = action == ACT_RMOUSE_DOWN;
    const bool        isScene = item.object->type == RESOURCE_SCENE;
    const T_DRAG_STEP step = isWheel ? WheelStep(action) : isLeft || isRight ? TakeDragStep(Window()) : T_DRAG_STEP{};
    // The signs are turned so that the picture follows the mouse. 100 pixels make half a radian.
    const float       x = -step.dx * TURN_SPEED, y = -step.dy * TURN_SPEED;
    // The wheel and the material view ignore the chosen mode. As Rotate without the left button, a
    // wheel step falls through to Zoom.
    const uint16_t    mode = isWheel || item.object->type == RESOURCE_MATERIAL ? uint16_t{MODE_ROTATE} : m_mode;
    // Stays set while a button is held and is cleared by any other action. OnItem reads it on the
    // right button's release before this line can clear it.
    m_hasDragged = (isLeft || isRight) && (m_hasDragged || step.Moved());

    if (mode >= MODE_LOOK && !isScene)
        return;
    // The order of the tests decides. Left drags pan, or turn, about the eye in Look. In a scene,
    // the right button in Move or Look goes along the line of sight, 10 m for 20 pixels. What
    // remains zooms, including a left drag in Crawl.
    if (mode >= MODE_GO)
        Walk(x, y, action == ACT_LMOUSE_UP);
    else if (isLeft && mode == MODE_MOVE)
        Pan(SubjectOf(item), x, y);
    else if (isLeft && mode != MODE_CRAWL)
        Turn(x, mode == MODE_LOOK ? -y : y, mode == MODE_LOOK);
    else if (isScene && (mode == MODE_MOVE || mode == MODE_LOOK))
        m_target -= Outwards() * (y * strideLength);
    else
        Zoom(y);
}

// Selects what is under the mouse, using the camera of the last drawing. If the tree has no item
// for it on this page, the view stays as it is.
void cVisionPage::Pick(const T_WALKER_ITEM& item)
{
    constexpr float aboveGround = 100.0f;
    T_COLSCAN_INFO  hit = {.x = Window()->mouseX, .y = Window()->mouseY, .flagsMask = OBJ_HIDDEN};
    if (!GetObjectUnderPoint(&hit, SceneOf(item), &m_context))
        return;
    const auto isHit = [&](const T_WALKER_ITEM& each) { return each.object == hit.object && each.page == this; };
    if (!m_walker.tree.Select(isHit))
        return;
    Fit(hit.object);
    // A collision object may be as wide as the land, so the view goes to the spot that was hit
    // rather than to its middle.
    if (!(hit.object->objectFlags & OBJ_COLLISION))
        return;
    const FMATRIX frame = FrameOf(hit.object);
    m_target = InAxesOf(frame, hit.position - PositionOf(frame));
    m_distance = aboveGround;
    // OnSelect must not centre this view again. The flag is set only when the selection really
    // changes, for otherwise it would last until some later one. OnSelect still refits if 100 m is
    // over ten radii.
    m_keepsView = hit.object != item.object;
}

// How long the adverts of a scene are seen in this view.
void cVisionPage::HandleStatistics(uint32_t choice, t_scene* scene)
{
    // The toggle flips inside its condition, so counting resumes only when switched on. Switched
    // off, DrawScene just stops adding to the figures.
    if (choice == ITEM_INIT_STATISTICS && scene)
        ResetAdvertStatistics(scene);
    else if (choice == ITEM_DUMP_STATISTICS && scene)
        DumpSceneStatistics(scene);
    else if (choice == ITEM_COUNT_STATISTICS && (m_countsAdverts = !m_countsAdverts))
        ResumeAdvertStatistics();
}

uint32_t cVisionPage::OnItem(uint32_t code, uint32_t action, void*)
{
    const T_WALKER_ITEM* item = Shown();
    const t_object*      subject = item ? SubjectOf(*item) : nullptr;
    // Unsigned, so a code below FIRST_ITEM wraps to a huge number and matches no choice: 0x103
    // gives 3, MODE_LOOK, while 5 gives 0xFFFFFF05.
    const uint32_t       choice = code - FIRST_ITEM;
    if (!item)
        return 0;
    if (code == WALKER_VIEW && action == ACT_RMOUSE_UP && !m_hasDragged)
        OpenMenu("Vision context");
    else if (code == WALKER_VIEW && subject)
        action == ACT_LMOUSE_DBL && item->object->type != RESOURCE_MATERIAL ? Pick(*item) : Navigate(*item, action);
    else if (choice <= MODE_GO_FAST && item->object->type != RESOURCE_MATERIAL)
        m_mode = static_cast<uint16_t>(choice);
    else if (choice >= ITEM_INIT_STATISTICS && choice <= ITEM_DUMP_STATISTICS)
        HandleStatistics(choice, SceneOf(*item));

    // At most one row matches; for the others the exclusive or with 0 changes nothing.
    for (const auto& [own, flag] : SWITCHES)
        m_flags ^= choice == own ? flag : 0;
    if (choice == ITEM_FIT && subject)
        Fit(subject);
    // Needs the flag already flipped above, because FrameOf has to give the new frame.
    if (choice == ITEM_LINK && subject)
        KeepDirection(subject);
    ShowChoices();
    return 1;
}

// --- Drawing

// The object's meshes are queued as they are: neither its children, its level nor its place in the last frame change.
void cVisionPage::DrawAlone(const T_WALKER_ITEM& item, t_scene* scene)
{
    t_object*      object = SubjectOf(item);
    // Matrix and flags are saved here and put back at the end, since the calls between write to
    // the live object.
    const FMATRIX  matrix = object->absoluteMatrix;
    const uint32_t flags = object->objectFlags;
    CalcAbsoluteMatrix(object, &object->absoluteMatrix);
    (m_flags & WIRE_FRAME ? ForceObjectInWireFrame : RestoreObjectTriangleModes)(object);
    ApplySceneFog(&m_noFog);
    // With the object selected all these meshes are queued, with a mesh selected just that one.
    for (t_vt* mesh : NodesOf<t_vt>(MeshesOf(object, item.number)))
        if (item.object == object || item.object == mesh)
            QueueVertexTable(mesh);
    // Has to run before the matrix is put back, while the object still holds the place worked out
    // for this drawing.
    RefreshVertexHandlers(scene, false);
    object->absoluteMatrix = matrix;
    object->objectFlags = flags;
}

void cVisionPage::DrawScene(t_scene* scene)
{
    // A scene that is in wire frame already is left alone, or the restoring below would take away
    // a state that wasn't set here.
    const bool forcesWire = m_flags & WIRE_FRAME && !(scene->root.objectFlags & OBJ_WIRE_FRAME);
    if (forcesWire)
        ForceSceneInWireFrame(scene);
    RenderScene(scene, &m_context, 0, nullptr);
    if (m_countsAdverts)
        AccumulateAdvertStatistics(scene);
    if (forcesWire)
        RestoreSceneTriangleModes(scene);
}

void cVisionPage::DrawMaterial(T_MATERIAL* material)
{
    t_vt* mesh = SampleObject() ? FirstOf(*SampleObject()->vertexTables) : nullptr;
    if (!mesh)
        return;
    // The sample's first mesh wears the material for one drawing. Its own must go back afterwards,
    // as the sample scene is shared by all materials shown.
    T_MATERIAL* const own = mesh->material;
    ApplyMaterialToVT(material, mesh, UPDATE_ALL);
    DrawScene(m_sample);
    ApplyMaterialToVT(own, mesh, UPDATE_ALL);
}

// What can be hit near the object, each triangle in its box.
void DrawTrianglesNear(const t_scene* scene, const t_object* object)
{
    // The search stops at this many, so in a dense place some triangles are left undrawn.
    constexpr uint32_t          most = 400, colour = 0xFFFFFF00, boxColour = 0xFF808080;
    const T_COLLISION_TRIANGLE* near[most];
    FMATRIX                     matrix;
    fvector                     centre;
    CalcAbsoluteMatrix(object, &matrix);
    ApplyFMatrixFV(&matrix, &object->centre.position, &centre);
    // The search returns how many entries it filled, and the span covers just those; the rest of
    // the array is not initialised.
    for (const T_COLLISION_TRIANGLE* triangle : std::span(near, FindTrianglesNearPoint(scene, &centre, object->radius, near, most)))
    {
        DrawTriangleLines(&triangle->corners[0], &triangle->corners[1], &triangle->corners[2], colour);
        DrawDebugBox(&triangle->boxCentre, &triangle->boxHalf, boxColour, BOX_CORNERS);
    }
}

void cVisionPage::DrawView(const T_WALKER_ITEM& item, const T_RPOS& area)
{
    t_scene* scene = SceneOf(item);
    if (!scene)
        return;
    const cDrawing3D drawing;

    // Every view scales the sky to its own depth.
    if (t_object* sky = scene->background ? scene->background->sky : nullptr; sky && item.object == sky)
        for (int axis = 0; axis < 3; ++axis)
            AxisOf(sky->relativeMatrix, axis) = AxisOf(*GetIdentityMatrix(), axis);
    // The camera comes first, as the context is made active with it below.
    PlaceCamera(item, scene);
    Set3DContextFromRpos(&area, &m_context);
    SetDepthBufferMode(DEPTH_W);
    ClearScreen(SchemeColour(COLOUR_SYSTEM_BACK));
    SetActive3DContext(&m_context);

    // A scene without lights would be drawn dark, so it borrows those of the sample. The sample
    // can't lend to itself.
    const bool borrowsLights = m_sample && scene != m_sample && IsListEmpty(&scene->lights);
    if (borrowsLights)
        TransferList(&m_sample->lights, &scene->lights);
    // A model or a part of one is drawn by itself unless Show All is on; a scene, or anything
    // outside a model, brings up the whole scene.
    if (item.object->type == RESOURCE_MATERIAL)
        DrawMaterial(static_cast<T_MATERIAL*>(item.object));
    else if (Nearest<t_object>(&item, RESOURCE_MODEL) && !(m_flags & SHOW_ALL))
        DrawAlone(item, scene);
    else
        DrawScene(scene);
    // The lights must go back on every path, or the sample would stay without them and the other
    // scene would keep them. So there must be no return between the two transfers.
    if (borrowsLights)
        TransferList(&scene->lights, &m_sample->lights);
    // Helper lines come after the picture and are flushed here, while this view's context is still
    // active.
    if (const t_object* subject = SubjectOf(item))
    {
        if (subject->occluder)
            subject->occluder->Draw();
        if (m_flags & TRIANGLES)
            DrawTrianglesNear(scene, subject);
        Flush3DPrimitives();
    }
    // Takes off the fog that DrawAlone may have applied.
    ApplySceneFog(nullptr);
}
}

cWalkerPage* OpenVisionPage(cWalker& walker)
{
    return (new cVisionPage(walker))->Open();
}
