// The editor of the driving lines: every row of its page, and what its buttons do to a race. Tarn's second lane is an alternate
// track, and open.
#include <gmock/gmock.h>

#include <set>

#include "editors/editing.h"
#include "intuition/gadget/slider.h"
#include "tools/walker/page.h"

namespace
{
// A line of the tree with NO_TURN stands for the track as a whole.
constexpr int32_t MAIN = 0, LANE = 1, NO_TURN = -1;

enum T_TRACK_ITEM : uint32_t
{
    // Entries without a number follow the one before, so OPTIMIZE_AT_ONCE is 0x4003 and
    // PRINT_TIMES 0x400C. They have to match the item codes of the page.
    SAVE = 0x4000, RESTART, OPTIMIZE, OPTIMIZE_AT_ONCE, REBUILD = 0x4005, TEST_TURN, FAST_FORWARD = 0x4008, REFERENCE_TIMES, SUPER_HARD,
    INVERT_SKILLS, PRINT_TIMES,
    FIRST_FLAG = 20482, FIRST_VALUE = 0x7000,
};

class cTrackEditing : public cEditing
{
public:
    explicit cTrackEditing(const cEditedGame& installation, const char* options = "-TRACK 2 -MODE 2 -NUMAI 1 -LAPS 1")
        : cEditing(installation, options)
    {
        T_CREATE_APPLICATION create{.w = 1024, .h = 740};
        EnterDisplayPass();
        // Looked up again after the pass, because the pointer is needed whether the window was
        // opened here or was there before.
        if (!FindRunning<cWalker>())        // else it was open when the game was left
            RunApplication("Ferwick", &create);
        LeaveDisplayPass();
        walker = FindRunning<cWalker>();
        Pass(2);
    }

    t_Window* Page() const { return walker->trackPage->Window(); }

    void Select(int32_t track, int32_t turn) const
    {
        // A line is found by its page, its track and its turn together, as other pages may use the
        // same numbers.
        ASSERT_TRUE(walker->tree.Select([&](const T_WALKER_ITEM& item)
                                        { return item.page == walker->trackPage && item.number == track && item.subNumber == turn; }));
        Pass(2);
    }

    void Choose(uint32_t item) const
    {
        // Unlike Press(), this ends with a pass, so the race may go on a little after each choice.
        Send(Page(), item, ACT_LMOUSE_UP);
        Pass();
    }

    static bool IsSlider(const t_gadget* row) { return row->gadgetType == GADGET_TYPE_SLIDER; }

    // Sliders and check boxes that can be moved.
    std::vector<t_gadget*> Rows() const
    {
        std::vector<t_gadget*> rows;
        // The pointers belong to the page and hold as long as it keeps its gadgets. Disabled rows
        // are left out, since the player couldn't move them either.
        for (t_gadget* gadget : Page()->gadgets->gadgets)
            if ((IsSlider(gadget) || gadget->gadgetType == GADGET_TYPE_CHECK_BOX) && !(gadget->flags & GADGET_FLAGS_DISABLED))
                rows.push_back(gadget);
        return rows;
    }

    // A check box counts as 0 or 1, whatever value it holds when it is on.
    static int32_t Position(const t_gadget* row) { return IsSlider(row) ? SliderOf(row)->value : row->value != 0; }

    void Put(t_gadget* row, int32_t position) const
    {
        if (IsSlider(row))
            SliderOf(row)->value = position;
        else
            row->value = position;
        Choose(row->itemCode);
    }

    cWalker* walker;
};

bool AreTrucksFinite()
{
    // As IsFinite() does with one sum, but over all cars of the race, since a track setting also
    // reaches those that the computer drives.
    float sum = 0;
    for (const cCar* car : CarsOf(GameLink.raceWorld))
        sum += car->body->mQ.x + car->body->mQ.y + car->body->mQ.z + car->autopilot.mWSpeed + static_cast<float>(car->motor.mRpm);
    return std::isfinite(sum);
}

struct T_LINE
{
    const char* name;
    int32_t     track, turn;
};

class EveryTrackRow : public testing::TestWithParam<T_LINE>
{
};
}

TEST_P(EveryTrackRow, IsSafeAtBothEndsAndWhatIsSavedStays)
{
    const auto&                 [name, track, turn] = GetParam();
    const cEditedGame           installation;
    std::map<uint32_t, int32_t> saved;
    {
        const cTrackEditing editing(installation);
        editing.Select(track, turn);
        editing.Picture(name);
        for (t_gadget* row : editing.Rows())
        {
            const int32_t before = editing.Position(row);
            // A check box is tried at 0 and 1, a slider at its own limits. At each end the race
            // goes on for 120 steps before the trucks are looked at.
            for (const int32_t end : {editing.IsSlider(row) ? SliderOf(row)->min : 0, editing.IsSlider(row) ? SliderOf(row)->max : 1})
            {
                editing.Put(row, end);
                EXPECT_EQ(editing.Position(row), end) << row->name;
                editing.Drive(120);
                ASSERT_TRUE(AreTrucksFinite()) << row->name << " at " << end;
            }
            // Put back before the next row, so that each is tried with the others as they were.
            editing.Put(row, before);
        }

        // The settings of a turn or track; all else belongs to this race or to the view.
        for (t_gadget* row : editing.Rows())
            if (row->itemCode - FIRST_FLAG < 8 || row->itemCode - FIRST_VALUE < 4)
            {
                // The comparisons above are unsigned: an item code below the first one wraps round
                // to a huge number and fails them. The place counts the rows saved so far, so the
                // first slider gets 40 if no row came before it, and one after three rows gets 70.
                // A check box is turned over instead.
                const int32_t aPlaceOfItsOwn = 40 + 10 * static_cast<int32_t>(saved.size());
                editing.Put(row, saved[row->itemCode] = editing.IsSlider(row) ? aPlaceOfItsOwn : 1 - editing.Position(row));
            }
        editing.Choose(SAVE);
    }
    const cTrackEditing editing(installation);
    editing.Select(track, turn);
    // There are twelve codes in the two groups, and eleven rows that can be moved among them. The
    // count keeps the loop below from passing on too few.
    EXPECT_EQ(saved.size(), 11u);
    for (const auto& [item, position] : saved)
        EXPECT_EQ(editing.Position(editing.walker->trackPage->Gadget(item)), position) << item;
}

INSTANTIATE_TEST_SUITE_P(TrackEditor, EveryTrackRow, testing::Values(T_LINE{"MainTurn", MAIN, 0}, T_LINE{"LaneTurn", LANE, 0}),
                         [](const auto& info) { return info.param.name; });

// --- The buttons

TEST(TrackEditor, TuningAtOnceIsNoRaceOfThePlayer)
{
    const cEditedGame   installation;
    const cTrackEditing editing(installation, "-TRACK 2 -MODE 2 -NUMAI 0 -LAPS 1");
    T_TRACK*            main = &TracksOf(GameLink.tracks)[MAIN];
    // The same odd value in all turns serves as a mark: if the first turn still has it after the
    // tuning, nothing was tuned. The speeds follow from it and have to be calculated again.
    for (T_TURN& turn : TurnsOf(main))
        turn.config.madness = 0.05f;
    CalcTrackSpeeds(main);
    editing.Select(MAIN, NO_TURN);
    editing.Choose(OPTIMIZE_AT_ONCE);
    EXPECT_NE(TurnsOf(main)[0].config.madness, 0.05f);
    // The race has a single lap, so if one lap of the tuning counted for the player, it would be
    // over by now.
    EXPECT_EQ(_GameBase.race.order.finishers.count, 0u);
    EXPECT_FALSE(_GameBase.race.phase >= PHASE_ENDED);
    EXPECT_EQ(Game_LocalPlayer()->car->race.mOnLap, 0) << "back on the grid";
}

// The trials put the truck back before the turn, so that it reaches no further checkpoint of an arcade race.
TEST(TrackEditor, NoTimeRunsOutWhileATurnIsTuned)
{
    const cEditedGame   installation;
    const cTrackEditing editing(installation, "-TRACK 2 -MODE 2 -NUMAI 0 -LAPS 3");
    editing.Select(MAIN, 0);
    editing.Choose(OPTIMIZE);
    cGameScope::Drive(200 * STEPS_PER_SECOND);
    // Several trials must have been run, or the missing message below would prove nothing.
    EXPECT_GT(editing.Car()->autopilot.tuner.trial, 5u);
    EXPECT_EQ(editing.Car()->resultMessage, 0u);

    // The tuner is a reference and shows what the restart has made of it. The turn and its saved
    // value are copied first, to compare with afterwards: a tuning that is broken off must give
    // the turn its old value back.
    const T_TUNER& tuner = editing.Car()->autopilot.tuner;
    const T_TURN*  turn = tuner.turn;
    const float    madness = tuner.savedMadness;
    Game_RestartLevel();
    EXPECT_FALSE(tuner.active) << "who begins the race anew wants to drive";
    EXPECT_EQ(turn->config.madness, madness);
}

TEST(TrackEditor, NobodyBeginsARaceWithOthersAnewByHimself)
{
    const cEditedGame   installation;
    const cTrackEditing editing(installation, "-TRACK 2 -MODE 2 -NUMAI 1");
    const uint32_t      races = _GameBase.race.racesRun;
    editing.Select(MAIN, 0);
    GameLink.flags |= GAME_NETWORK;
    // These buttons would begin the race anew or change its pace, which the others in a network
    // game would feel. Neither the count of races nor the steps in a frame may change.
    for (const uint32_t item : {RESTART, TEST_TURN, REBUILD, FAST_FORWARD, OPTIMIZE_AT_ONCE, REFERENCE_TIMES})
    {
        editing.Choose(item);
        ASSERT_EQ(std::pair(_GameBase.race.racesRun, GameLink.stepsPerFrame.load()), std::pair(races, 1u)) << item;
    }
    GameLink.flags &= ~GAME_NETWORK;
    // The same button works once the flag is gone, so it was the flag that held it back.
    editing.Choose(TEST_TURN);
    EXPECT_GT(_GameBase.race.racesRun, races);
}

TEST(TrackEditor, SkillsAreTurnedRoundAndTimesLogged)
{
    const cEditedGame   installation;
    const cTrackEditing editing(installation, "-TRACK 2 -MODE 2 -NUMAI 3");
    // The skills of the computer's trucks, in the order of the cars, so that two lists can be
    // compared one by one.
    const auto          skills = []
    {
        std::vector<int> all;
        for (const cCar* car : CarsOf(GameLink.raceWorld))
            if (car->device.playerKind == PLAYER_COMPUTER)
                all.push_back(car->autopilot.mSkill);
        return all;
    };
    editing.Select(LANE, NO_TURN);
    const std::vector<int> before = skills();
    editing.Choose(INVERT_SKILLS);
    EXPECT_NE(skills(), before);
    // Turning the skills round twice gives the first order again.
    editing.Choose(INVERT_SKILLS);
    EXPECT_EQ(skills(), before);
    editing.Choose(SUPER_HARD);
    // Three zeros, one for each of the three opponents.
    EXPECT_EQ(skills(), std::vector<int>(3));

    // The button switches to and fro: 16 steps in a frame after the first press, 1 after the
    // second.
    for (const uint32_t steps : {16u, 1u})
    {
        editing.Choose(FAST_FORWARD);
        EXPECT_EQ(GameLink.stepsPerFrame, steps);
    }
    // The times go first, so that the log begins with their rule and the mark of the save follows
    // on a line of its own.
    for (const uint32_t item : {PRINT_TIMES, SAVE})
        editing.Choose(item);
    const std::string log = installation.Read(installation.Resource("Scenes/Tarn/Times_Anvil.txt"));
    EXPECT_THAT(log, testing::AllOf(testing::StartsWith("------"), testing::HasSubstr("\n-Save-")));
}
