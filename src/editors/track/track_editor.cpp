/*
 * Builds the walker page on which driving lines are viewed, picked, tuned and tested. Each control
 * reads and writes the current choice, which is a turn, a track, all tracks or a truck; edits go
 * into its speed settings, may spread from there to other turns or tracks, and end with the speeds
 * being calculated anew. Buttons run the functions of track_commands and show the text that these
 * return as an error. In the view, mouse actions orbit, zoom, drag handles or pick the nearest
 * point or truck, and a pick hands its position to the selection that follows.
 */
#include "editors/track/track_editor.h"

#include <algorithm>
#include <utility>

#include "editors/track/track_commands.h"
#include "editors/track/track_overlays.h"
#include "editors/track/track_texts.h"
#include "intuition/dialog/message_box.h"
#include "intuition/input/keyboard.h"
#include "intuition/input/mouse.h"
#include "tools/controls/controls.h"
#include "tools/viewport/navigation.h"
#include "tools/viewport/view_drawing.h"
#include "tools/walker/track_page.h"
#include "vehicles/world_cars.h"

namespace
{
// Commands and buttons share these numbers, so one item means the same from either side.
// ITEM_REBUILD is set explicitly, which leaves 0x4004 unused and makes ITEM_TEST 0x4006.
// ITEM_APPLY_TO_ALL has to stay the number of the gadget that DisplayBox makes for APPLY_TO_ALL,
// which is 10, because the box is looked up by it.
enum : uint32_t
{
    ITEM_TOP_VIEW = 118,
    ITEM_SAVE = 0x4000, ITEM_RESTART, ITEM_OPTIMIZE, ITEM_OPTIMIZE_AT_ONCE, ITEM_REBUILD = 0x4005, ITEM_TEST, ITEM_RELOAD,
    ITEM_FAST_FORWARD, ITEM_REFERENCE_TIMES, ITEM_SUPER_HARD, ITEM_INVERT_SKILLS, ITEM_PRINT_TIMES,
    ITEM_APPLY_TO_ALL = 0x600A, ITEM_CLOSED,
};

// Also the limit of a drag: the view stops 2 degrees short of vertical.
constexpr float TOP_VIEW = -1.5358897f;     // pitch: 88 degrees down
constexpr float NEAREST = 10;               // metres

constexpr T_COMMAND_ROW VIEW_COMMANDS[] = {{"Top View", "Top View", ITEM_TOP_VIEW, 'T'}};
// "Reload Spline" has the same item as the button "Reload VSF". Fast forward has no button at all,
// so OnItem carries it out itself. The key for saving lies 18 places after Ctrl+A.
constexpr T_COMMAND_ROW COMMANDS[] = {
    {"Restart", "Restart", ITEM_RESTART, 'I'},
    {"Test", "Test", ITEM_TEST, 'B'},
    {"Fast Forward", "Fast Forward", ITEM_FAST_FORWARD, 'H'},
    {"Optimize", "Optimize", ITEM_OPTIMIZE},
    {"Optimize2", "Optimize2", ITEM_OPTIMIZE_AT_ONCE},
    {"Ref Times", "Reference Times", ITEM_REFERENCE_TIMES},
    {"Save", "Save", ITEM_SAVE, KEY_CTRL_A + ('S' - 'A')},
    {"Reload Spline", "Reload Spline", ITEM_REBUILD},
    {"Reload", "Reload", ITEM_RELOAD},
};

void SetBits(uint16_t& flags, uint16_t bits, bool on)
{
    flags = on ? flags | bits : flags & ~bits;
}

// A network race belongs to all its drivers: nobody begins it anew by himself, or runs ahead of it.
bool IsOffered(uint32_t item)
{
    // ITEM_RESTART is not in the list, because in a network race RestartTest only requests the
    // restart.
    constexpr uint32_t onlyAlone[] = {ITEM_OPTIMIZE_AT_ONCE, ITEM_REBUILD, ITEM_TEST, ITEM_FAST_FORWARD, ITEM_REFERENCE_TIMES};
    return !HasGameFlag(GAME_NETWORK) || std::ranges::count(onlyAlone, item) == 0;
}

cCar* DriverOf(const T_TRACK_CHOICE& choice)
{
    return choice.car ? choice.car : TestDriver();
}

// What the user must be told; empty: nothing.
using T_TRACK_COMMAND = std::function<std::string(const T_TRACK_CHOICE&)>;

class cTrackEditor : public cTrackPage
{
public:
    explicit cTrackEditor(cWalker& walker) : cTrackPage(walker) {}

    cWalkerPage* Open();

private:
    // APPLY_TO_ALL is kept like the display switches and asked through Shows(), but it steers how
    // far an edit reaches, not what is drawn.
    enum : uint32_t { SHOW_RECORDED = 9, APPLY_TO_ALL };

    std::vector<T_TRACK_CONTROL> Controls();
    T_TRACK_CONTROL              ApplyToAllBox();
    T_TRACK_CONTROL              FlagBox(const char* text, uint32_t item, uint16_t flag);
    T_TRACK_CONTROL              Button(const char* text, uint32_t item, T_TRACK_COMMAND command);

    // Gives one track as a span of length 1, so that the loops below treat a single track and all
    // tracks alike.
    static std::span<T_TRACK> TracksOf(const T_TRACK_CHOICE& choice) { return choice.isAllTracks ? Tracks() : std::span(choice.track, 1); }

    void SetFlag(const T_TRACK_CHOICE& choice, uint16_t flag, bool on) const;
    void SpreadValue(const T_TRACK_CHOICE& choice, float T_SPEED_CONFIG::*field) const;
    void Pick();

    void      AddBranch(const cBranch& top) override;
    T_COLUMNS Describe(const T_TRACK_CHOICE& choice) const override;
    fvector   EyeOffset(const T_TRACK_CHOICE&) const override { return OrbitOffset(); }
    void      DrawLines(const T_TRACK_CHOICE& choice) override;
    void      OnViewMouse(const T_TRACK_CHOICE& choice, uint32_t action) override;
    void      OnSelect(const T_WALKER_ITEM& item) override;
    void      OnFontsChanged() override;
    uint32_t  OnItem(uint32_t item, uint32_t action, void* data) override;
    void      WriteSettings(cRecordWriter& writer) const override { WritePlace(writer); WriteCamera(writer); }
    void      ReadSettings(cByteReader reader) override { ReadPlace(reader); ReadCamera(reader, NEAREST); }

    std::optional<int32_t> m_pickedPosition;        // for the selection that a pick has made
};

cWalkerPage* cTrackEditor::Open()
{
    m_pitch = TOP_VIEW;
    RegisterCommands(m_walker.State(), "View", VIEW_COMMANDS);
    RegisterCommands(m_walker.State(), "IA", COMMANDS);
    return OpenTrackPage(16, 290, Controls()) ? this : nullptr;
}

// --- Controls

// With it the trucks aim at the ideal path everywhere, or nowhere, as the track itself says.
T_TRACK_CONTROL cTrackEditor::ApplyToAllBox()
{
    T_TRACK_CONTROL box = DisplayBox("Apply to all turns", APPLY_TO_ALL);
    // Wraps the box's own setter, which has to run first: SetFlag asks Shows(APPLY_TO_ALL) to
    // decide whether the flag goes to every turn. The flag is set to the value it already has in
    // the choice, so switching the box off spreads nothing.
    box.set = [this, toggle = box.set](const T_TRACK_CHOICE& choice, int32_t on)
    {
        toggle(choice, on);
        SetFlag(choice, TRACK_AIM_IDEAL_TRAJ, choice.Config().flags & TRACK_AIM_IDEAL_TRAJ);
    };
    return box;
}

T_TRACK_CONTROL cTrackEditor::FlagBox(const char* text, uint32_t item, uint16_t flag)
{
    return {GADGET_TYPE_CHECK_BOX, text, item, [flag](const T_TRACK_CHOICE& c) { return c.Config().flags & flag; },
            [this, flag](const T_TRACK_CHOICE& c, int32_t on) { SetFlag(c, flag, on); }};
}

T_TRACK_CONTROL cTrackEditor::Button(const char* text, uint32_t item, T_TRACK_COMMAND command)
{
    T_TRACK_CONTROL button = {GADGET_TYPE_BUTTON, text, item};
    button.set = [this, command](const T_TRACK_CHOICE& choice, int32_t)
    {
        const std::string failure = command(choice);
        // The command may have restarted the race, and the page may be closed by now; its window
        // must not be touched then.
        if (!IsOpen())
            return;
        ISetActiveWindow(m_walker.Window());        // a restart raises the race's window
        if (!failure.empty())
            m_walker.Tell("Error", failure, BOX_ICON_ERROR);
    };
    // The one button with a state: it shows whether the tuner is running.
    if (item == ITEM_OPTIMIZE)
        button.get = [](auto&) { return IsTuning(); };
    return button;
}

std::vector<T_TRACK_CONTROL> cTrackEditor::Controls()
{
    // Binds a field to a slider whose steps are multiplied by scale: Madness runs to 1000 with a
    // scale of 0.001, so step 250 means 0.25. After a change SpreadValue carries the value
    // further.
    const auto slider = [this](const char* text, int32_t row, float T_SPEED_CONFIG::*field, int32_t max, float scale)
    {
        return ConfigSlider(text, 0x7000 + row, field, max, scale, 0,
                            [this](auto& c, auto f) { SpreadValue(c, f); });
    };
    // Each name begins at its bound: 74 is Easy, 75 and 99 are Medium, 100 is Hard.
    const auto skillName = [](int32_t difficulty) { return difficulty < 75 ? "Easy" : difficulty < 100 ? "Medium" : "Hard"; };
    const auto skillOf   = [](const T_TRACK_CHOICE& c) { return DriverOf(c) ? DriverOf(c)->autopilot.mSkill : 0; };
    const auto setSkill  = [](const T_TRACK_CHOICE& c, int32_t skill)
    {
        if (cCar* car = DriverOf(c))
            car->SetSkill(skill);
    };
    // The comma in the button lambdas runs a command without a result and then returns the empty
    // text that means success. The Path slider is shifted by one, so a forcedTrack of -1 stands at
    // 0. Test passes a turn only if it belongs to track 0, because TestTurn looks its points up in
    // the main track; for other tracks it gets null and drives from the start. Reload VSF asks for
    // a new tree before the tracks are replaced, since entries must not keep pointers into the old
    // ones.
    return {
        slider("Min speed", 0, &T_SPEED_CONFIG::minSpeed, 500, 1),
        slider("Max Speed", 1, &T_SPEED_CONFIG::maxSpeed, 500, 1),
        slider("Madness", 2, &T_SPEED_CONFIG::madness, 1000, 0.001f),
        slider("Braking Power", 3, &T_SPEED_CONFIG::brakingPower, 100, 1),
        ApplyToAllBox(),
        {GADGET_TYPE_CHECK_BOX, "Closed Track", ITEM_CLOSED, [](const T_TRACK_CHOICE& c) { return IsClosed(c.track); },
         [](const T_TRACK_CHOICE& c, int32_t on) { SetBits(c.track->header.flags, TRACK_CLOSED, on); }},

        T_TRACK_CONTROL{GADGET_TYPE_GROUP, "Turn settings", 0xF000}.Starts(BESIDE_ALL),
        FlagBox("Ignore Skill", 20485, TRACK_IGNORE_SKILL),
        FlagBox("Aim Ideal Path", 20482, TRACK_AIM_IDEAL_TRAJ),
        FlagBox("Use boost", 20483, TRACK_USE_BOOST),
        FlagBox("Use Handbrake", 20486, TRACK_USE_HANDBRAKE),
        FlagBox("No Respawn", 20487, TRACK_NO_RESPAWN),
        FlagBox("Respawn No IA", 20488, TRACK_RESPAWN_NO_IA),
        FlagBox("Respawn Center", 20489, TRACK_RESPAWN_CENTRE),

        T_TRACK_CONTROL{GADGET_TYPE_GROUP, "Display", 0xF000}.Starts(BESIDE_ALL, 2),
        DisplayBox("Speeds", SHOW_SPEEDS),     DisplayBox("Ideal Path", SHOW_IDEAL_PATH),
        DisplayBox("Sections", SHOW_SECTIONS), DisplayBox("World", SHOW_WORLD),
        DisplayBox("Centre", SHOW_CENTRE),     DisplayBox("Vehicle", SHOW_VEHICLES),
        DisplayBox("Sides", SHOW_SIDES),       DisplayBox("Recorded traj", SHOW_RECORDED),

        T_TRACK_CONTROL{GADGET_TYPE_SLIDER, "Path", 0x7012, [](auto&) { return GameLink.forcedTrack + 1; },
                        [](auto&, int32_t value) { GameLink.forcedTrack = value - 1; }, 30}.Starts(BELOW_BLOCK),
        {GADGET_TYPE_SLIDER, "Bots skill", 0x7010, [](auto&) { return static_cast<int32_t>(GameLink.difficulty); },
         [](auto&, int32_t value) { GameLink.difficulty = value; }, 100, 50, 25, skillName},
        {GADGET_TYPE_SLIDER, "Bots skill", 0x7011, skillOf, setSkill, SKILL_COUNT - 1},

        Button("Restart", ITEM_RESTART, [](auto&) { return RestartTest(), ""; }).Starts(BELOW_ALL, 6),
        Button("Test", ITEM_TEST, [](auto& c) { return TestTurn(c.track->index == 0 ? c.turn : nullptr), ""; }),
        Button("Optimize", ITEM_OPTIMIZE, [](auto&) { return ToggleTuning(), ""; }),
        Button("Optimize2", ITEM_OPTIMIZE_AT_ONCE, [](auto&) { return TuneAtOnce(), ""; }),
        Button("Ref Times", ITEM_REFERENCE_TIMES, [](auto&) { return MeasureReferenceTimes(); }),
        Button("Print times", ITEM_PRINT_TIMES, [](auto&) { return LogLapTimes("------"); }),
        Button("Save", ITEM_SAVE, [](auto&) { return SaveTracks(); }),
        Button("Reload", ITEM_RELOAD, [](auto&) { return ReloadTracks(); }),
        Button("Reload VSF", ITEM_REBUILD, [this](auto&) { return m_walker.tree.AskForRebuild(), RebuildTracks(); }),
        Button("SuperHard", ITEM_SUPER_HARD, [](auto&) { return ChangeComputerSkills(false), ""; }),
        Button("Invert Skills", ITEM_INVERT_SKILLS, [](auto&) { return ChangeComputerSkills(true), ""; }),
    };
}

void cTrackEditor::SetFlag(const T_TRACK_CHOICE& choice, uint16_t flag, bool on) const
{
    SetBits(choice.Config().flags, flag, on);
    for (T_TRACK& track : TracksOf(choice))
    {
        // With a turn chosen only its own settings change. With a whole track and the box checked,
        // the flag goes to the header and all turns, and with all tracks to those of every track.
        // SpreadValue differs there.
        if (!choice.turn && Shows(APPLY_TO_ALL))
        {
            SetBits(track.header.flags, flag, on);
            for (T_TURN& turn : TurnsOf(&track))
                SetBits(turn.config.flags, flag, on);
        }
        CalcTrackSpeeds(&track);
    }
}

// To all turns of a track, or to all tracks.
void cTrackEditor::SpreadValue(const T_TRACK_CHOICE& choice, float T_SPEED_CONFIG::*field) const
{
    const float value = choice.Config().*field;
    // Spreading needs the box and a choice without a turn. A Madness of 0.25 set on one track
    // reaches its header and all its turns; set on all tracks it reaches only the headers, and the
    // turns keep their own values.
    const bool  spreads = !choice.turn && Shows(APPLY_TO_ALL);
    for (T_TRACK& track : TracksOf(choice))
    {
        if (spreads)
            track.header.*field = value;
        if (spreads && !choice.isAllTracks)
            for (T_TURN& turn : TurnsOf(&track))
                turn.config.*field = value;
        CalcTrackSpeeds(&track);
    }
}

uint32_t cTrackEditor::OnItem(uint32_t item, uint32_t action, void* data)
{
    // Refuses the item before anything acts on it; returning here keeps it from the base class,
    // which gets all other items, even the two handled below.
    if (!IsOffered(item))
    {
        m_walker.Tell("Error", "Not in a race with others", BOX_ICON_ERROR);
        return 1;
    }
    if (item == ITEM_TOP_VIEW)
        m_pitch = TOP_VIEW;
    else if (item == ITEM_FAST_FORWARD && Choice())
        ToggleFastForward();
    return cTrackPage::OnItem(item, action, data);
}

// --- Entries

void cTrackEditor::AddBranch(const cBranch& top)
{
    if (Tracks().empty())
        return;
    // The numbers given here are what Pick compares: a track's entry carries its index, and the
    // parent entry carries ALL_TRACKS.
    const cBranch branch = top.Add("Track Info", {WALKER_ICON_LIST}), all = AddTrack(branch, "Tracks", ALL_TRACKS);
    for (int32_t index = 0; index < std::ssize(Tracks()); ++index)
        AddTrack(all, TextOf(Tracks()[index].name), index);
    AddCars(branch, true);
}

void cTrackEditor::OnSelect(const T_WALKER_ITEM& item)
{
    cTrackPage::OnSelect(item);
    // A picked position is used once and emptied by the exchange, so that a later selection from
    // the tree does not jump there. It has to follow the base's OnSelect to have the last word on
    // m_position. The box is usable only when no turn is selected.
    m_position = std::exchange(m_pickedPosition, {}).value_or(m_position);
    SetEnabled(Gadget(ITEM_APPLY_TO_ALL), item.subNumber < 0);
    if (item.subNumber < 0)
        m_pitch = TOP_VIEW;
}

void cTrackEditor::OnFontsChanged()
{
    // Read before the base class handles the change and set again afterwards, because the gadget
    // may be a new one by then.
    const bool isForAllTurns = !(Gadget(ITEM_APPLY_TO_ALL)->flags & GADGET_FLAGS_DISABLED);
    cTrackPage::OnFontsChanged();
    SetEnabled(Gadget(ITEM_APPLY_TO_ALL), isForAllTurns);
}

T_COLUMNS cTrackEditor::Describe(const T_TRACK_CHOICE& choice) const
{
    if (choice.turn)
        return {DescribeTurn(*choice.turn)};
    if (choice.car)
        return {DescribeDriver(choice.car, choice.track)};
    const T_TRACK_INFO& point = PointsOf(choice.track)[PointAtPosition(choice)];
    return {DescribeTrack(choice)
            + Formatted("Segment global Length\t: %3.2f Km\nFlags\t: %x\n", point.offsetDistance * 0.001, point.flags)
            + (point.linkTrack ? Formatted("Alternate track\t: %s\n", TextOf(point.linkTrack->name)) : "")
            + DescribeJunction(choice.track)};
}

// --- The view

void cTrackEditor::DrawLines(const T_TRACK_CHOICE& choice)
{
    const cCar* driver = TestDriver();
    // Labels show the speed as the test driver would drive it: 100 with a factor of 0.9 gives
    // "90", and "90/85" if a recorded speed of 85 is shown too. Without a driver the factor is 1.
    const float factor = driver ? driver->autopilot.speedFactor : 1;
    const auto  speeds = [&](const T_TRACK_INFO& point)
    {
        return Formatted("%02.0f", point.speed * factor) + (Shows(SHOW_RECORDED) ? Formatted("/%02.0f", point.recordedSpeed) : "");
    };
    if (Shows(SHOW_SECTIONS))
    {
        const cDrawing3D below;     // what is translucent comes last in a flush: it must not cover the labels
        for (const T_TRACK& track : TracksOf(choice))
            DrawSections(m_canvas, &track);
    }
    for (const T_TRACK& track : TracksOf(choice))
    {
        if (Shows(SHOW_CENTRE))
            DrawCentreLine(m_canvas, &track);
        if (Shows(SHOW_SIDES))
            m_canvas.Sides(&track);
        if (Shows(SHOW_IDEAL_PATH))
            m_canvas.Along(&track, IdealPosition, LINE_RED);
        if (Shows(SHOW_RECORDED))
            m_canvas.Along(&track, [](const T_TRACK_INFO& point) { return PositionBeside(point, point.recordedOffset); }, 0xFF00FFFF);
        if (Shows(SHOW_SPEEDS))
            m_canvas.Labels(&track, IdealPosition, speeds);
    }
    if (choice.turn)
        m_canvas.Handles(choice.track, choice.turn);
    if (Shows(SHOW_VEHICLES))
        DrawVehicles(m_canvas, choice.car);
}

// The point or truck that is nearest to the mouse.
void cTrackEditor::Pick()
{
    double     nearest = HUGE_VAL;
    // Compares with the old minimum and stores the new one in the same step. With nearest at 12, a
    // distance of 8 is nearer and becomes the minimum; 15 then is not and leaves it at 8. A place
    // that cannot be projected counts as infinitely far, which is never nearer.
    const auto isNearer = [&](const fvector& place)
    {
        const auto   at = m_canvas.Project(place);
        const double distance = at ? std::hypot(at->x - Window()->mouseX, at->y - Window()->mouseY) : HUGE_VAL;
        return distance < std::exchange(nearest, std::min(nearest, distance));
    };
    const t_Node* node = nullptr;
    int32_t       trackIndex = -1, turnIndex = -1;
    for (const T_TRACK& track : Tracks())
        for (const T_TRACK_INFO& point : PointsOf(&track))
        {
            if (!isNearer(point.position))
                continue;
            const T_TURN* turn = point.inSection && point.section < track.turns.count ? &TurnsOf(&track)[point.section] : nullptr;
            trackIndex = static_cast<int32_t>(track.index);
            turnIndex = turn ? static_cast<int32_t>(point.section) : -1;
            // On a turn's entry the position runs over the turn alone, stretched to the length of
            // the whole track. For a turn from point 100 to 150 on a track of 1000 points, point
            // 125 gives 25 * 1000 / 50 = 500, times STEPS_A_POINT. The maximum with 1 avoids a
            // division by zero for a turn of a single point.
            m_position = STEPS_A_POINT * (turn ? (point.index - turn->first) * track.points.count / std::max(turn->last - turn->first, 1u)
                                               : point.index);
        }
    // Trucks compete with the minimum that the points have left, so one is picked only if it is
    // nearer than every point.
    for (const cCar* car : CarsOf(GameLink.raceWorld))
        node = isNearer(car->body->mQ) ? car->node : node;

    // For a truck the object alone identifies the entry; for a point the object is null, and track
    // and turn must match. The position is kept for OnSelect only if the entry has changed.
    // Otherwise m_position is already right, and a leftover value would move some later selection.
    const T_WALKER_ITEM* before = Shown();
    m_walker.tree.Select([&](const T_WALKER_ITEM& item)
    {
        return item.page == this && item.object == node && (node || (item.number == trackIndex && item.subNumber == turnIndex));
    });
    if (Shown() != before)
        m_pickedPosition = m_position;
}

void cTrackEditor::OnViewMouse(const T_TRACK_CHOICE& choice, uint32_t action)
{
    constexpr float    turnSpeed = 0.005f;
    constexpr uint16_t both = ACT_LMOUSE_DOWN | ACT_RMOUSE_DOWN;
    if (action & ACT_MOUSE_WHEEL)
        return Zoom(WheelStep(action).dy, NEAREST);
    if (action == ACT_LMOUSE_DBL)
        return Pick();
    if (!(action & both))
        return LetGo();

    const T_DRAG_STEP step = TakeDragStep(Window());
    // Both buttons together drag a handle of the line, after which the speeds are calculated anew;
    // if no handle is dragged, they move the position along the track. The right button alone
    // zooms, the left one orbits.
    if ((GetMouseButtons() & both) == both)
        DragHandle(choice, step.dx) ? CalcTrackSpeeds(choice.track) : MovePosition(choice, step.dx);
    else if (action == ACT_RMOUSE_DOWN)
        Zoom(step.dy, NEAREST);
    else
    {
        // A drag of 100 pixels turns by 0.5 radians, about 29 degrees. Pitch stays between the top
        // view and level, so the eye cannot go below the horizontal.
        m_pitch = std::clamp(m_pitch - step.dy * turnSpeed, TOP_VIEW, 0.0f);
        m_yaw -= step.dx * turnSpeed;
    }
}
}

// The page comes back as null when its controls could not be opened, and OpenWalkerWindow has to
// deal with that.
t_Window* OpenTrackWalkerWindow(T_CREATE_APPLICATION* create)
{
    return OpenWalkerWindow(create, [](cWalker& walker) { return (new cTrackEditor(walker))->Open(); });
}
