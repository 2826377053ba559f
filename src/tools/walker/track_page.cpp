/*
 * Runs a page for walking along driving lines, with entries for tracks, turns and cars, controls,
 * and a 3D view under the lines. Choice turns the entry shown into a T_TRACK_CHOICE afresh for
 * each use, and controls, description and view work from that. m_position says where on the track
 * or turn the view looks, unless a car is shown. DrawView leaves its matrix in m_canvas, against
 * which FindHandle later tests the mouse, so a view must be drawn before a handle can be caught.
 */
#include "tools/walker/track_page.h"

#include <algorithm>
#include <utility>

#include "intuition/gadget/slider.h"
#include "intuition/intuition_base.h"
#include "picasso/display/frame.h"
#include "picasso/display/render_state.h"
#include "picasso/text/text.h"
#include "tools/controls/controls.h"
#include "tools/frame/page.h"
#include "tools/frame/paths.h"
#include "tools/viewport/view_drawing.h"
#include "vehicles/car.h"
#include "vision/render/render.h"
#include "vision/scene/context.h"
#include "vision/scene/fog.h"
#include "vision/scene/scene.h"
#include "vuzivov/matrix.h"

std::string PlainTrackFile()
{
    const t_scene*    scene = GameLink.raceWorld->scene;
    const std::string name = NameOf(scene->name);
    // Without a dot, rfind gives npos and substr keeps the whole name; with several, only what
    // follows the last one is cut off with it.
    return JoinPath(TextOf(scene->path), name.substr(0, name.rfind('.')));
}

// --- Controls

bool cTrackPage::OpenTrackPage(int32_t infoLines, int32_t infoWidth, std::vector<T_TRACK_CONTROL> controls)
{
    if (!OpenPage("TrackInfo Walker", infoLines))
        return false;
    m_usualInfoWidth = infoWidth;
    m_controls = std::move(controls);
    AddControls();
    return true;
}

void cTrackPage::AddControls()
{
    // m_usualInfoWidth stays as it was given, so that each change of font starts from it and not
    // from a width already converted.
    m_infoWidth = WidthInFont(m_usualInfoWidth);
    AddTrackControls(*this, m_controls, m_infoWidth + 8);
}

void cTrackPage::OnFontsChanged()
{
    RemoveControls();
    AddControls();
}

T_TRACK_CONTROL cTrackPage::DisplayBox(const char* text, uint32_t bit)
{
    constexpr uint32_t firstItem = 0x6000;
    // Bit 3 becomes item 0x6003 and mask 8. The functions keep this, so the control must not
    // outlive the page.
    return {GADGET_TYPE_CHECK_BOX, text, firstItem + bit, [this, bit](auto&) { return Shows(bit); },
            [this, bit](auto&, int32_t on) { SetFlagsFromCondition(&m_display, on, 1 << bit); }};
}

T_TRACK_CONTROL cTrackPage::ConfigSlider(const char* text, uint32_t item, float T_SPEED_CONFIG::*field, int32_t max, float scale,
                                         float offset,
                                         std::function<void(const T_TRACK_CHOICE&, float T_SPEED_CONFIG::*)> changed)
{
    const auto    valueAt = [=](int32_t position) { return position * scale + offset; };
    // With scale 10 and offset 50 the least position is -5, where the value is -5 * 10 + 50 = 0.
    const int32_t min = WholePart(-offset / scale);     // no value is negative
    // The getter rounds to the nearest position: with scale 10 and offset 50, a value of 123 gives
    // 7.3 + 0.5, so position 7, shown as 120. The field itself keeps 123 until the setter runs.
    return {GADGET_TYPE_SLIDER, text, item,
            [=](const T_TRACK_CHOICE& choice) { return WholePart((choice.Config().*field - offset) / scale + 0.5f); },
            [=](const T_TRACK_CHOICE& choice, int32_t position)
            {
                choice.Config().*field = valueAt(position);
                changed(choice, field);
            },
            max, min, 1, [=](int32_t position) { return Formatted(scale < 1 ? "%1.2f" : "%.0f", valueAt(position)); }};
}

void cTrackPage::ShowControl(const T_TRACK_CONTROL& control, const T_TRACK_CHOICE& choice)
{
    t_gadget*     gadget = Gadget(control.item);
    const int32_t value = control.get(choice);
    if (gadget->flags & GADGET_FLAGS_NO_DISPLAY)
        return;
    if (control.type == GADGET_TYPE_CHECK_BOX)
        gadget->value = value != 0;
    else if (control.type == GADGET_TYPE_BUTTON)
        SetPressed(gadget, value != 0);
    if (control.type != GADGET_TYPE_SLIDER)
        return;

    // While the slider is held the mouse decides its place; setting it here would pull the knob
    // back during the drag.
    if (Window()->held != gadget)
        SetSlider(gadget, static_cast<float>(value));
    StartPrinting(gadget->screen.x + gadget->screen.w + 4, gadget->screen.y + (gadget->screen.h - LineHeight()) / 2);
    Print("%s", (control.shown ? control.shown(value) : std::to_string(value)).c_str());
}

void cTrackPage::Draw()
{
    const cEngineHold hold;
    if (const auto choice = Choice())
        for (const T_TRACK_CONTROL& control : m_controls)
            if (control.get)
                ShowControl(control, *choice);
    cWalkerPage::Draw();
}

uint32_t cTrackPage::OnItem(uint32_t item, uint32_t action, void*)
{
    std::optional<cEngineHold> hold(std::in_place);
    const auto                 choice = Choice();
    // The first match is taken, so item numbers must differ within m_controls.
    const auto                 control = std::ranges::find(m_controls, item, &T_TRACK_CONTROL::item);
    if (choice && item == WALKER_VIEW)
        OnViewMouse(*choice, action);
    if (!choice || control == m_controls.end() || !control->set)
        return 0;

    // A command may take long, and the display goes on meanwhile.
    if (control->type == GADGET_TYPE_BUTTON)
        hold.reset();
    const t_gadget* gadget = Gadget(item);
    const bool      isChecked = control->type == GADGET_TYPE_CHECK_BOX && gadget->value;
    // A button passes 0, since isChecked is true only for a ticked check box.
    control->set(*choice, control->type == GADGET_TYPE_SLIDER ? SliderOf(gadget)->value : isChecked);
    return 1;
}

// --- Entries

std::span<T_TRACK> cTrackPage::Tracks()
{
    return GameLink.tracks && GameLink.raceWorld ? TracksOf(GameLink.tracks) : std::span<T_TRACK>{};
}

T_WALKER_ITEM cTrackPage::NewItem(int32_t track, int32_t turn)
{
    const int32_t index = std::max(track, 0);
    // The index is tested first, so Tracks()[index] is reached only when in range. ssize is
    // signed, so a turn of -1, which means the track itself, passes the second test; against an
    // unsigned size it would fail.
    return {.isThere = [=] { return index < std::ssize(Tracks()) && turn < std::ssize(TurnsOf(&Tracks()[index])); },
            .describe = [this] { const auto choice = Choice(); return choice ? Describe(*choice) : T_COLUMNS{}; },
            .page = this, .number = track, .subNumber = turn, .listName = turn < 0 ? "Track Info" : "Turns"};
}

void cTrackPage::AddTurns(const cBranch& parent, const T_TRACK& track)
{
    for (int32_t turn = 0; turn < std::ssize(TurnsOf(&track)); ++turn)
    {
        const char* name = TextOf(TurnsOf(&track)[turn].name);
        // The track's number is its distance from the start of the array, so track must be an
        // element of Tracks() and not a copy.
        parent.Add(*name ? name : "Turn", {}, NewItem(static_cast<int32_t>(&track - Tracks().data()), turn));
    }
}

cBranch cTrackPage::AddTrack(const cBranch& parent, const std::string& name, int32_t index)
{
    const cBranch branch = parent.Add(name, {WALKER_ICON_LIST}, NewItem(index, -1));
    if (index != ALL_TRACKS)
        AddTurns(branch, Tracks()[index]);
    return branch;
}

void cTrackPage::AddCars(const cBranch& parent, bool withTurns)
{
    for (T_OBJECT_NODE* node : NamedNodesOf<T_OBJECT_NODE>(GameLink.raceWorld->objects))
    {
        if (node->type != OBJECT_KIND_VEHICLE)
            continue;
        T_WALKER_ITEM item = NewItem(-1, -1);
        // Replaces the test from NewItem, which would only look at track 0 and not notice that the
        // car has left the object list.
        item.isThere = [node] { return !Tracks().empty() && GetNodePosition(&GameLink.raceWorld->objects, node) >= 0; };
        item.object = node;
        const cBranch branch = parent.Add(node->name, {}, item);
        // The turns below a car are entries of its track with no object set, so choosing one gives
        // a choice without the car.
        if (const T_TRACK* track = static_cast<cCar*>(node->object)->autopilot.track; track && withTurns)
            AddTurns(branch, *track);
    }
}

std::optional<T_TRACK_CHOICE> cTrackPage::Choice() const
{
    const T_WALKER_ITEM* item = Shown();
    if (!item)
        return {};
    auto*    car = item->object ? dynamic_cast<cCar*>(static_cast<T_OBJECT_NODE*>(item->object)->object) : nullptr;
    // A car without a track falls back to the entry's number, and a negative number to track 0.
    // Nothing is tested against the bounds here; that is what isThere does.
    T_TRACK* track = car && car->autopilot.track ? car->autopilot.track : &Tracks()[std::max(item->number, 0)];
    return T_TRACK_CHOICE{track, item->subNumber < 0 ? nullptr : &TurnsOf(track)[item->subNumber], car, item->number == ALL_TRACKS};
}

// Back from a turn, the view stays at its apex.
void cTrackPage::OnSelect(const T_WALKER_ITEM& item)
{
    const auto    choice = Choice();
    // Yields the apex of the turn shown before and stores that of the new one, or -1. From turn to
    // turn m_position stays, since it is a share of whichever turn is shown.
    const int32_t apex = std::exchange(m_lastApex, choice && choice->turn ? static_cast<int32_t>(choice->turn->apex) : -1);
    if (apex >= 0 && m_lastApex < 0)
        m_position = apex * STEPS_A_POINT;
    m_trackIndex = item.number;
    LetGo();
}

std::string cTrackPage::DescribeTrack(const T_TRACK_CHOICE& choice) const
{
    const T_TRACK_INFO& point = PointsOf(choice.track)[PointAtPosition(choice)];
    return Line("Total Length", Formatted("%3.2f Km%s", choice.track->length * 0.001, IsClosed(choice.track) ? " (Looped)" : ""))
         + Line("N turns", choice.track->turns.count) + Line("Id", point.index)
         + Line("Angle", Formatted("%3.1f°", point.curvature / RAD_PER_DEGREE))
         + Line("Segment Length", Formatted("%3.0f m", point.segmentLength))
         + Line("Segment Total Length", Formatted("%3.2f Km", point.distance * 0.001));
}

// --- Settings

void cTrackPage::WritePlace(cRecordWriter& writer) const
{
    // ReadPlace must take the same values in the same order and widths.
    writer.Write(m_display);
    writer.Write(m_trackIndex);
    writer.Write(m_position);
}

void cTrackPage::WriteCamera(cRecordWriter& writer) const
{
    for (const float value : {m_pitch, m_yaw, m_distance})
        writer.Write(value);
}

void cTrackPage::ReadPlace(cByteReader& reader)
{
    m_display = reader.Read<uint32_t>();
    m_trackIndex = reader.Read<int32_t>();
    m_position = reader.Read<int32_t>();
}

void cTrackPage::ReadCamera(cByteReader& reader, float nearest)
{
    // Each float is read even when it is then refused, so that the reader stays in step; a refused
    // one leaves the old value. Zooming by 0 pixels afterwards only brings the distance within its
    // bounds.
    for (float* value : {&m_pitch, &m_yaw, &m_distance})
        if (const auto stored = reader.Read<float>(); std::isfinite(stored))
            *value = stored;
    Zoom(0, nearest);
}

// --- The view

uint32_t cTrackPage::PointAtPosition(const T_TRACK_CHOICE& choice, float* fraction) const
{
    const uint32_t count = choice.track->points.count;
    double         place = std::clamp<double>(m_position, 0, count * STEPS_A_POINT) / STEPS_A_POINT;
    // For a turn, the range of the whole track is stretched over the turn's points: with 200
    // points and a turn from 40 to 60, place 100 becomes 40 + 100 * 20 / 200 = 50. The cast to
    // double comes before the subtraction, so that a last below first gives a negative number,
    // which max raises to 1, and does not wrap.
    if (const T_TURN* turn = choice.turn)
        place = turn->first + place * std::max<double>(double(turn->last) - turn->first, 1) / count;
    // At the far end place can equal count; index then stays on the last point and fraction
    // becomes 1. The track needs at least one point, or count - 1 wraps.
    const uint32_t index = std::min(static_cast<uint32_t>(place), count - 1);
    if (fraction)
        *fraction = static_cast<float>(std::min(place - index, 1.0));
    return index;
}

void cTrackPage::MovePosition(const T_TRACK_CHOICE& choice, int32_t steps)
{
    const int32_t range = static_cast<int32_t>(choice.track->points.count) * STEPS_A_POINT;
    const int32_t moved = std::clamp(m_position, 0, range) + steps;
    // The % keeps the sign, so a step back past the start needs range added: -30 in a range of
    // 1000 gives 970. A turn stops at its ends even on a closed track.
    m_position = IsClosed(choice.track) && !choice.turn ? (moved % range + range) % range : std::clamp(moved, 0, range);
}

void cTrackPage::Zoom(int32_t pixels, float nearest)
{
    constexpr float shareAPixel = 0.005f, farthest = 100'000;
    // The pace follows the distance: 10 pixels at distance 100 add 100 * 10 * 0.005 = 5. A
    // distance that isn't finite is replaced, as clamp would not mend NaN.
    m_distance = std::isfinite(m_distance) ? std::clamp(m_distance + m_distance * pixels * shareAPixel, nearest, farthest) : nearest;
}

fvector cTrackPage::OrbitOffset() const
{
    FMATRIX turn = *GetIdentityMatrix();
    FMatMakeZYXRot(&turn, 0, m_pitch, m_yaw);
    return AxisOf(turn, 0) * m_distance;
}

cTrackPage::T_GRIP cTrackPage::FindHandle(const T_TRACK* track) const
{
    constexpr int32_t reach = 5;        // pixels across plus down
    for (int32_t index = 0; index < std::ssize(TurnsOf(track)); ++index)
    {
        const T_TURN turn = WithCurves(track, TurnsOf(track)[index]);
        // The first hit wins, so of two handles on one spot the lower turn, then the lower handle
        // number, is caught. 3 pixels across and 1 down hit; 3 and 2 miss.
        for (uint32_t handle = 0; handle < TURN_HANDLES; ++handle)
            if (const auto at = m_canvas.Inside(HandlePosition(turn, T_TURN_HANDLE(handle)));
                at && std::abs(at->x - Window()->mouseX) + std::abs(at->y - Window()->mouseY) < reach)
                return {true, index, T_TURN_HANDLE(handle)};
    }
    // Decided although nothing was hit, so that DragHandle doesn't search again and a drag begun
    // elsewhere catches no handle on its way.
    return {true};
}

bool cTrackPage::DragHandle(const T_TRACK_CHOICE& choice, int32_t pixels)
{
    constexpr float amountAPixel = 0.01f;
    if (!m_grip.isDecided)
        m_grip = FindHandle(choice.track);
    // Tested on each call, because the grip outlasts the call and the track may have fewer turns
    // by the next one.
    if (m_grip.turn < 0 || m_grip.turn >= std::ssize(TurnsOf(choice.track)))
        return false;
    // MoveHandle gets the turn stored in the track, not one from WithCurves. 30 pixels make an
    // amount of 0.3.
    if (pixels != 0)
        MoveHandle(choice.track, &TurnsOf(choice.track)[m_grip.turn], m_grip.handle, pixels * amountAPixel);
    return true;
}

void cTrackPage::DrawView(const T_WALKER_ITEM&, const T_RPOS& area)
{
    constexpr uint32_t background = 0xFF303840;
    constexpr float    nearByDistance = 0.05f, beyondTarget = 5000;

    std::optional<cEngineHold> hold(std::in_place);
    const auto                 choice = Choice();
    if (!choice)
        return;
    float          fraction;
    const uint32_t index = PointAtPosition(*choice, &fraction);
    const auto     points = PointsOf(choice->track);
    const fvector &from = points[index].position, &to = points[OffsetPointIndex(choice->track, index, 1)].position;
    // Worked out by value, since from and to refer into the track and must not be used after the
    // hold is given up.
    const fvector  target = choice->car ? choice->car->body->mQ : from * (1 - fraction) + to * fraction;
    hold.reset();

    T_FOG        noFog = {FOG_KIND_DENSITY};
    T_3D_CONTEXT context = {};
    SetDefault3DContext(&context);
    context.contextFlags = 0;
    context.fog = &noFog;
    // The near plane follows the zoom: a distance of 100 puts it at 5 and the far plane at 5100.
    context.camera.nearZ = m_distance * nearByDistance;
    context.camera.farZ = m_distance + beyondTarget;
    PositionOf(context.camera.matrix) = target + EyeOffset(*choice);
    AimFTarget(&context.camera.matrix, &target);
    Set3DContextFromRpos(&area, &context);
    Set3DContextFieldOfView(&context, m_fieldOfView);
    {
        const cDrawing3D drawing;
        SetDepthBufferMode(DEPTH_W);
        ClearScreen(background);
        SetActive3DContext(&context);
        if (Shows(SHOW_WORLD) && GameLink.raceWorld->scene)
            RenderScene(GameLink.raceWorld->scene, &context, 0, nullptr);
        // Taken while the context is still active, and kept for DrawLines below and for FindHandle
        // at a later click.
        m_canvas = {ViewState.worldToScreen, area};
        ApplySceneFog(nullptr);
        SetActive3DContext(nullptr);
    }
    hold.emplace();
    DrawLines(*choice);
}
