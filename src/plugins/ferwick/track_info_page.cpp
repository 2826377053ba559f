// The plug-in is the built-in Ferwick with a page of its own for driving lines: one that shows the turns' curves from above.
#include "intuition/dialog/message_box.h"
#include "tools/viewport/navigation.h"
#include "tools/walker/track_page.h"
#include "vehicles/track/track_file.h"
#include "vehicles/world_cars.h"

namespace
{
// Zooming by hand and reading a saved camera both get this limit, so neither can bring the eye
// closer than the other allows.
constexpr float NEAREST = 100;      // metres

// Open hands the controls to cTrackPage, whose virtual methods this class fills in. Each gets a
// T_TRACK_CHOICE with the track and, when one is chosen, a turn or a car; both must be checked for
// null. What is drawn depends on the bits that Shows tests.
class cTrackInfoPage : public cTrackPage
{
public:
    explicit cTrackInfoPage(cWalker& walker) : cTrackPage(walker) {}

    // The defaults are in place before OpenTrackPage runs. Null means that it failed.
    cWalkerPage* Open()
    {
        m_fieldOfView = 9;
        m_distance = 2000;
        // The shifts bind tighter than the ors: bits 5 and 6, together 0x60, join those already
        // set.
        m_display |= 1 << SHOW_SPLINE | 1 << SHOW_NORMALS;
        return OpenTrackPage(9, 242, Controls()) ? this : nullptr;
    }

private:
    // Bit numbers, not masks: SHOW_NORMALS is 6, CALC_SPEEDS 10. The other SHOW_ numbers used
    // below share the same Shows test, so a new one must not collide with them.
    enum : uint32_t { SHOW_SPLINE = 5, SHOW_NORMALS, SHOW_TARGETS = 9, CALC_SPEEDS };

    std::vector<T_TRACK_CONTROL> Controls();

    void RefreshSpeeds(const T_TRACK_CHOICE& choice) const;
    void Optimize(const T_TRACK_CHOICE& choice) const;
    void Save(const T_TRACK_CHOICE& choice);

    void      AddBranch(const cBranch& top) override;
    T_COLUMNS Describe(const T_TRACK_CHOICE& choice) const override;
    fvector   EyeOffset(const T_TRACK_CHOICE& choice) const override;
    void      DrawLines(const T_TRACK_CHOICE& choice) override;
    void      OnViewMouse(const T_TRACK_CHOICE& choice, uint32_t action) override;
    void      WriteSettings(cRecordWriter& writer) const override;
    void      ReadSettings(cByteReader reader) override;
};

// The callbacks capture this, so the page must outlive its controls. "Use Ideal Path" and "Glob"
// both end in Optimize, but the first stores its flag beforehand, and it runs Optimize when
// switched off too.
std::vector<T_TRACK_CONTROL> cTrackInfoPage::Controls()
{
    // The rows 0 to 4 become the items 0x40 to 0x44.
    const auto slider = [this](const char* text, int32_t row, float T_SPEED_CONFIG::*field, int32_t max, float scale, float offset = 0)
    {
        return ConfigSlider(text, 0x40 + row, field, max, scale, offset,
                            [this](auto& c, auto) { RefreshSpeeds(c); });
    };
    using T_CHANGED = std::function<void(const T_TRACK_CHOICE&)>;
    const auto flag = [](const char* text, uint32_t item, uint16_t bit, const T_CHANGED& changed)
    {
        // Copies bit and changed, since the callback lives on after flag has returned.
        const auto set = [=](const T_TRACK_CHOICE& c, int32_t on)
        {
            uint16_t& flags = c.Config().flags;
            // With bit 0x4, flags of 0x14 become 0x10 when switched off; the other bits stay. The
            // flag is stored before changed is called, which can therefore rely on it.
            flags = on ? flags | bit : flags & ~bit;
            changed(c);
        };
        return T_TRACK_CONTROL{GADGET_TYPE_CHECK_BOX, text, item, [bit](auto& c) { return (c.Config().flags & bit) != 0; }, set};
    };
    // For flags that need more than new speeds. Unlike RefreshSpeeds, it calculates the whole
    // track even while "Calc Track Speeds" is off, and after the section points have been marked
    // again.
    const auto rebuild = [this](const T_TRACK_CHOICE& c)
    {
        MarkSectionPoints(c.track);
        CalcTrackSpeeds(c.track);
        m_walker.tree.AskForRebuild();
    };
    T_TRACK_CONTROL calcSpeeds = DisplayBox("Calc Track Speeds", CALC_SPEEDS);
    // The box's own setter is kept and runs first: RefreshSpeeds asks Shows and must find the new
    // state. Passing the track alone leaves out the turn, so switching on calculates the whole
    // track.
    calcSpeeds.set = [this, show = calcSpeeds.set](const T_TRACK_CHOICE& c, int32_t on) { show(c, on); RefreshSpeeds({c.track}); };

    return {
        slider("Min speed", 0, &T_SPEED_CONFIG::minSpeed, 400, 1, -1),
        slider("Max Speed", 1, &T_SPEED_CONFIG::maxSpeed, 400, 1, -1),
        slider("Madness", 2, &T_SPEED_CONFIG::madness, 4000, 0.001f),
        slider("Brake Factor", 3, &T_SPEED_CONFIG::brakingPower, 100, 1),
        slider("Speed Scale", 4, &T_SPEED_CONFIG::curveFactor, 10000, 0.001f),
        T_TRACK_CONTROL{GADGET_TYPE_GROUP, "Speeds", 0xF000}.Starts(BESIDE_ALL),
        calcSpeeds,
        flag("Use Ideal Path", 0x5001, TRACK_AIM_IDEAL_TRAJ, [this](auto& c) { Optimize(c); }),
        T_TRACK_CONTROL{GADGET_TYPE_BUTTON, "Save", 0x5000, {}, [this](auto& c, int32_t) { Save(c); }}.Starts(BELOW_BLOCK, 2),
        {GADGET_TYPE_BUTTON, "Glob", 0x5002, {}, [this](auto& c, int32_t) { Optimize(c); }},
        T_TRACK_CONTROL{GADGET_TYPE_GROUP, "Ideal Path", 0xF000}.Starts(BESIDE_ALL),
        flag("Optimize Begin", 0x1000, 0x4, rebuild),
        flag("Optimize Middle", 0x1001, 0x8, rebuild),
        flag("Optimize End", 0x1002, 0x10, rebuild),
        flag("Use Centre", 0x1003, 0x20, rebuild),
        T_TRACK_CONTROL{GADGET_TYPE_GROUP, "Display", 0xF000}.Starts(BESIDE_ALL, 2),
        DisplayBox("Speeds", SHOW_SPEEDS),         DisplayBox("Spline", SHOW_SPLINE),
        DisplayBox("Sections", SHOW_SECTIONS),     DisplayBox("Normals", SHOW_NORMALS),
        DisplayBox("Centre", SHOW_CENTRE),         DisplayBox("World", SHOW_WORLD),
        DisplayBox("Sides", SHOW_SIDES),           DisplayBox("Vehicule", SHOW_VEHICLES),
        DisplayBox("Ideal Path", SHOW_IDEAL_PATH), DisplayBox("Target", SHOW_TARGETS),
    };
}

// With a turn, the points from its first to its last are enough; without one the whole track is
// calculated. Does nothing while "Calc Track Speeds" is off, so callers need not ask.
void cTrackInfoPage::RefreshSpeeds(const T_TRACK_CHOICE& choice) const
{
    if (!Shows(CALC_SPEEDS))
        return;
    if (choice.turn)
        CalcPointSpeeds(choice.track, choice.turn->first, choice.turn->last);
    else
        CalcTrackSpeeds(choice.track);
}

// The half of the turn that the view is on.
void cTrackInfoPage::Optimize(const T_TRACK_CHOICE& choice) const
{
    if (!choice.turn)
        return;
    // Lives to the end of the function, so the speeds are refreshed under the hold too. Below,
    // m_position counts steps, STEPS_A_POINT to a point; the exact middle still belongs to the
    // entry curve.
    const cEngineHold hold;
    (m_position > std::ssize(PointsOf(choice.track)) * STEPS_A_POINT / 2 ? RedoExitCurve : RedoEntryCurve)(choice.track, choice.turn);
    RefreshSpeeds(choice);
}

void cTrackInfoPage::Save(const T_TRACK_CHOICE& choice)
{
    const cEngineHold hold;
    // SaveTrack wants a table, so this one presents the single track as its only entry. It points
    // at the track itself and copies nothing.
    const T_TABLE     alone = {.data = reinterpret_cast<uint8_t*>(choice.track), .capacity = 2, .count = 1, .entrySize = sizeof(T_TRACK)};
    // The index goes straight behind the plain name: track 3 adds "3.tri".
    const std::string path = PlainTrackFile() + Formatted("%u.tri", choice.track->index);
    if (!SaveTrack(&alone, path.c_str()))
        m_walker.Tell("Error", "The track could not be saved as " + path, BOX_ICON_ERROR);
}

void cTrackInfoPage::AddBranch(const cBranch& top)
{
    // Without tracks the branch is missing altogether, and the cars with it.
    if (Tracks().empty())
        return;
    const cBranch branch = top.Add("Track Info", {WALKER_ICON_LIST});
    for (int32_t index = 0; index < std::ssize(Tracks()); ++index)
        AddTrack(branch, "Track", index);
    AddCars(branch, false);
}

static std::string DescribeDriver(const cCar* car)
{
    const cAutoPilot&      pilot = car->autopilot;
    const T_DEVICE_RECORD& record = car->device.record;
    // Speeds are held in metres per second and shown in km/h, with zeros in front: 10 m/s reads
    // 036. Any state but AUTOPILOT_FORWARD reads "Reverse".
    return Line("Speed (Wanted)", Formatted("%03.0f (%03.0f)", car->ForwardSpeed() * KMH_PER_M_S, pilot.mWSpeed * KMH_PER_M_S))
         + Line("Current TI", pilot.mCurrentTi) + Line("S", pilot.mS, 1)
         + Line("T (Target)", Formatted("%02.1f (%02.1f)", pilot.mT, pilot.targetT)) + Line("Tot len", pilot.mTotLen, 0)
         + Line("State", pilot.mState == AUTOPILOT_FORWARD ? "Forward" : "Reverse")
         + Line("Acc,Brk,Turn", Formatted("%03d,%03d,%03d", record.mAccel, record.mBrake, record.mTurn));
}

// The points with the lengths of their tangents.
static std::string DescribeTurn(const T_TURN& turn)
{
    // Point 42 with tangents 12.4 and 7 long reads "42 (  12,   7)".
    const auto point = [](const char* label, uint32_t index, const fvector& in, const fvector& out)
    {
        return Line(label, Formatted("%u (%4.0f,%4.0f)", index, FVectorNorm(&in), FVectorNorm(&out)));
    };
    // The curvature is in radians: 1.571 reads 90.0°.
    return Line("Angle", Formatted("%3.1f°", turn.totalCurvature / RAD_PER_DEGREE)) + Line("Pre Begin", turn.first)
         + point("Begin", turn.entry, turn.entryInTangent, turn.entryOutTangent)
         + point("Middle", turn.apex, turn.apexInTangent, turn.apexOutTangent)
         + point("End", turn.exit, turn.exitInTangent, turn.exitOutTangent) + Line("Post End", turn.last);
}

T_COLUMNS cTrackInfoPage::Describe(const T_TRACK_CHOICE& choice) const
{
    // A car goes before a turn, and a turn before the track.
    if (choice.car)
        return {DescribeDriver(choice.car)};
    // DescribeTurn reads tangents, so it gets the turn as WithCurves returns it, not the chosen
    // one directly.
    return {choice.turn ? DescribeTurn(WithCurves(choice.track, *choice.turn)) : DescribeTrack(choice)};
}

// Not quite from above: a camera must know where up is.
fvector cTrackInfoPage::EyeOffset(const T_TRACK_CHOICE& choice) const
{
    // The factor applies to the second case alone; OrbitOffset is used as it is. At a distance of
    // 2000 the eye is 2000 above and 20 to the side.
    return choice.car ? OrbitOffset() : fvector{0, -0.01f, 1} * m_distance;
}

void cTrackInfoPage::DrawLines(const T_TRACK_CHOICE& choice)
{
    const T_TRACK* track = choice.track;
    if (Shows(SHOW_CENTRE))
        m_canvas.Along(track, &T_TRACK_INFO::position, LINE_GREEN);
    if (Shows(SHOW_SECTIONS))
        for (const T_TRACK_INFO& point : PointsOf(track))
            m_canvas.Line(LeftEdge(point), RightEdge(point), LINE_GREEN);
    if (Shows(SHOW_SIDES))
        m_canvas.Sides(track);
    if (Shows(SHOW_IDEAL_PATH))
        m_canvas.Along(track, IdealPosition, LINE_RED);
    if (Shows(SHOW_SPLINE))
        m_canvas.Curves(track, choice.turn);
    // The handles belong to the curves: switching off "Spline" hides them even while "Normals" is
    // on.
    if (Shows(SHOW_SPLINE) && Shows(SHOW_NORMALS))
        m_canvas.Handles(track, choice.turn);
    if (Shows(SHOW_SPEEDS))
        m_canvas.Labels(track, &T_TRACK_INFO::position, [](const T_TRACK_INFO& point) { return std::to_string(WholePart(point.speed)); });
    // These are the cars of the race world, whichever track is chosen.
    for (const cCar* car : CarsOf(GameLink.raceWorld))
    {
        if (Shows(SHOW_VEHICLES))
            m_canvas.Cross(car->body->mQ, LINE_WHITE);
        if (Shows(SHOW_TARGETS))
            m_canvas.Arrow(car->body->mQ, car->autopilot.target - car->body->mQ, LINE_WHITE);
    }
}

void cTrackInfoPage::OnViewMouse(const T_TRACK_CHOICE& choice, uint32_t action)
{
    // Radians. The limit stays just below a right angle, about 1.571, where the camera would look
    // straight along its up axis.
    constexpr float turnSpeed = 0.005f, steepest = 1.55f;
    // The wheel is tested as a bit because the same value also carries the step that WheelStep
    // reads; the buttons are compared whole.
    if (action & ACT_MOUSE_WHEEL)
        return Zoom(WheelStep(action).dy, NEAREST);
    if (action != ACT_LMOUSE_DOWN && action != ACT_RMOUSE_DOWN)
        return LetGo();

    const T_DRAG_STEP step = TakeDragStep(Window());
    // The right button zooms. The left one turns the eye round a car; without a car a handle has
    // the first claim on the drag, and the position moves only when DragHandle declines.
    if (action == ACT_RMOUSE_DOWN)
        Zoom(step.dy, NEAREST);
    else if (choice.car)
    {
        m_pitch = std::clamp(m_pitch - step.dy * turnSpeed, -steepest, steepest);
        m_yaw -= step.dx * turnSpeed;
    }
    else if (DragHandle(choice, step.dx))
        RefreshSpeeds(choice);
    else
        MovePosition(choice, step.dx);
}

void cTrackInfoPage::WriteSettings(cRecordWriter& writer) const
{
    WritePlace(writer);
    // Holds the place of four bytes that ReadSettings skips. Both methods must keep the same order
    // and sizes, or the camera is read from the wrong offset.
    writer.Zeros(sizeof(uint32_t));
    WriteCamera(writer);
}

void cTrackInfoPage::ReadSettings(cByteReader reader)
{
    ReadPlace(reader);
    reader.Skip(sizeof(uint32_t));
    ReadCamera(reader, NEAREST);
}
}

// Has C linkage, so its exported name is not mangled. The page is created once the walker exists,
// and a failed Open passes null on to OpenWalkerWindow.
extern "C" t_Window* Dll_OpenWalkerWindow(T_CREATE_APPLICATION* create)
{
    return OpenWalkerWindow(create, [](cWalker& walker) { return (new cTrackInfoPage(walker))->Open(); });
}
