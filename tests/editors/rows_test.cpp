// Every row of every editor, and what all editors have in common.
#include <gmock/gmock.h>

#include <set>

#include "editors/editing.h"

namespace
{
// One editor, or one page of the vehicle editor, as EveryRow and the tests below walk through it.
struct T_SHEET
{
    const char*        name;
    T_IN_GAME_ITEM     menuItem;
    const char*        title;
    int32_t            page;            // of the vehicle editor; else -1
    uint32_t           saveItem;        // 0: it saves as it closes, or never
    // These must differ after the next start. A row in here that does come back fails the test
    // too, so the list has to be kept exact.
    std::set<uint32_t> notSaved = {};
    std::set<uint32_t> notWalked = {};  // they choose what the others edit, or set several of them
};

T_SHEET Page(const char* name, int32_t page, std::set<uint32_t> notSaved = {}, std::set<uint32_t> notWalked = {})
{
    // The two controls on top choose the object and the page. Moving them would swap the rows
    // while they are being walked.
    notWalked.insert({VEHICLE_OBJECT, VEHICLE_PAGE});
    return {name, IN_GAME_VEHICLE_EDITOR, "Vehicle Editor", page, VEHICLE_SAVE, notSaved, notWalked};
}

// The order counts: OneDocksAtATimeAndEachGoesWithItsRace takes the first six, which are the five
// other editors and one page of the vehicle editor.
const T_SHEET SHEETS[] = {
    {"Surfaces", IN_GAME_SURFACES_EDITOR, "Surface Editor", -1, 5, {}, {1, 2}},
    {"World", IN_GAME_WORLD_EDITOR, "World Editor", -1, 269},
    {"Acoustics", IN_GAME_ACOUSTIC_EDITOR, "Acoustic Editor", -1, 0},
    {"Cameras", IN_GAME_CAMERA_EDITOR, "Camera Editor", -1, 96},
    {"Dynamics", IN_GAME_DYNAMICS_DEBUG, "Dynamics", -1, 0, {256, 257, 258, 259, 260, 261, 262, 263, 264, 265, 266, 267}, {1}},
    Page("Motor", ON_MOTOR),
    Page("Jet", ON_JET),
    Page("Transmission", ON_TRANSMISSION),
    Page("Chassis", ON_CHASSIS, {243, 244, 245, 246}),
    Page("Steering", ON_STEERING),
    Page("Aerodynamics", ON_AERODYNAMICS, {550}),
    Page("Suspensions", ON_SUSPENSIONS),
    Page("Tyres", ON_TYRES, {450, 451, 401, 402, 410}),
    Page("Sound", ON_SOUND, {740}, {700, 750}),
    Page("AutoPilot", ON_AUTOPILOT),
    Page("Feedback", ON_FEEDBACK),
    Page("Radio", ON_RADIO, {2817}),
};

const char* RaceFor(const T_SHEET& sheet)
{
    return sheet.menuItem == IN_GAME_WORLD_EDITOR || sheet.menuItem == IN_GAME_ACOUSTIC_EDITOR ? WITH_LAKE_AND_TUNNEL : ALONE;
}

void OpenSheet(cEditing& editing, const T_SHEET& sheet)
{
    ASSERT_NE(editing.Open(sheet.menuItem, sheet.title), nullptr);
    // The race stands still from here on, and TryBothEnds() steps it by its own count.
    Game_SetPause(PAUSE_ON);
    if (sheet.page >= 0)
        editing.Put(VEHICLE_PAGE, sheet.page);
    else if (editing.editor->Control(9))        // the first zone or camera
        editing.Put(9, 0);
    if (sheet.menuItem == IN_GAME_SURFACES_EDITOR)
    {
        // The rows of this editor belong to a pair of surfaces, so both are chosen before the rows
        // are read. Items 1 and 2 are left out of the walk for the same reason.
        editing.Put(1, SURFACE_RUBBER);
        editing.Put(2, SURFACE_ASPHALT);
    }
}

T_EDITOR_ROWS WalkedRows(const cEditing& editing, const T_SHEET& sheet)
{
    T_EDITOR_ROWS walked;
    for (T_EDITOR_ROW& row : editing.Rows())
    {
        // A choice gets its range from its entries: four of them give 0 to 3. Afterwards the
        // callers can treat sliders, choices and check boxes alike. Just the copy in this list is
        // changed.
        if (row.kind == ROW_CHOICE)
            row.range = {0, static_cast<int32_t>(row.choices.size()) - 1};
        // The comparison relies on the order of the row kinds: whatever comes after ROW_CHECK has
        // no position to try.
        if (row.kind <= ROW_CHECK && row.isEnabled && !sheet.notWalked.contains(row.item))
            walked.push_back(row);
    }
    return walked;
}

std::string ScriptsOf(const cEditedGame& installation, cCar* car)
{
    std::string text;
    for (const uint32_t mode : {CAR_SCRIPT_MAIN, CAR_SCRIPT_SETUP})
    {
        // Both modes are read back from the same path, so the first text is taken before the
        // second save. The probe folder keeps this away from the scripts that the game itself
        // reads.
        EXPECT_TRUE(car->SaveScript(ToEnginePath((installation.Path() + "/probe").c_str()).c_str(), mode));
        text += installation.Read(installation.Path() + "/probe/" + CarScriptName(car));
    }
    return text;
}

bool IsFinite(const cCar* car)
{
    // One sum stands for all the values: a NaN or an infinity in any of them leaves the sum not
    // finite, so a single check at the end is enough.
    float sum = static_cast<float>(car->motor.mRpm) + car->motor.mTorque;
    for (const fvector& part : {car->body->mQ, car->body->mDQ, car->body->mLocalRotVel})
        sum += part.x + part.y + part.z;
    for (const cWheel& wheel : car->chassis.Wheels())
        sum += wheel.Spin() + wheel.tire.mT;
    return std::isfinite(sum);
}

// With the truck under way. Each row is put back afterwards.
void TryBothEnds(cEditing& editing, const T_SHEET& sheet)
{
    ResetWorldObjects(GameLink.raceWorld);
    for (const T_EDITOR_ROW& row : WalkedRows(editing, sheet))
    {
        const int32_t before = row.Position();
        for (const int32_t end : {row.range.min, row.range.max})
        {
            // The rows are fetched anew for each move. The list lives until the end of the
            // statement, so what FindRow() returns must not be kept beyond it.
            FindRow(editing.Rows(), row.item)->MoveTo(end);
            // A bad value needs some steps to spread from the part that was set to the body and
            // the wheels, where IsFinite() looks.
            for (int32_t step = 0; step < 45; ++step)
                SingleStepDynamics(GameLink.raceWorld);
            RefreshDisplay();
            ASSERT_TRUE(IsFinite(editing.Car())) << row.label << " at " << end;
            FindRow(editing.Rows(), row.item)->MoveTo(before);
            CallWorldObjects(GameLink.raceWorld);
        }
    }
    RefreshDisplay();
}

// Each goes to a place of its own, so two rows over one value would show.
std::map<uint32_t, int32_t> MoveAll(cEditing& editing, const T_SHEET& sheet)
{
    std::map<uint32_t, int32_t> positions;
    for (int32_t count = 0; const T_EDITOR_ROW& row : WalkedRows(editing, sheet))
    {
        // A third of the range, and a hundredth more for each row before. With a range of 0 to 300
        // the first row goes to 100, the third to 106, and the 67th to 298, still within. Ranges
        // below 100 have no such hundredth in whole numbers, so their rows all go to a third.
        const int32_t span = row.range.max - row.range.min, wanted = row.range.min + span / 3 + span / 100 * count++;
        // A row that already stands there goes one further, since otherwise its coming back would
        // prove nothing. For a check box the wanted place is 0, so one that is off goes to 1 and
        // one that is on goes to 0: it always changes.
        positions[row.item] = wanted + (wanted == editing.Position(row.item) ? 1 : 0);
        editing.Put(row.item, positions[row.item]);
    }
    // Compared after the last move, not after each, so that a row which a later one has changed is
    // found.
    for (const auto& [item, position] : positions)
        EXPECT_EQ(editing.Position(item), position) << item;
    return positions;
}

class EveryRow : public testing::TestWithParam<T_SHEET>
{
};
}

TEST_P(EveryRow, IsSafeAtBothEndsAndStaysWhereItIsPutAlsoAfterTheNextStart)
{
    const T_SHEET&              sheet = GetParam();
    const cEditedGame           installation;
    std::map<uint32_t, int32_t> positions;
    {
        // The first game ends with this block. The second one starts on the same installation and
        // can know the positions just from what was saved there.
        cEditing editing(installation, RaceFor(sheet));
        editing.Hold(SCAN_UP);
        editing.Drive(480);
        OpenSheet(editing, sheet);
        editing.Picture(sheet.name);
        TryBothEnds(editing, sheet);
        positions = MoveAll(editing, sheet);
        if (sheet.saveItem)
            editing.Press(sheet.saveItem);
        // Some editors ask before they save. The question has to be answered before the editor is
        // closed, or nothing would be written.
        if (RequesterOf(IGetActiveWindow()))
            editing.Answer(REQUESTER_ITEM_OK);
        editing.Close();
    }
    cEditing editing(installation, RaceFor(sheet));
    OpenSheet(editing, sheet);
    // Without rows the loop below would pass without having looked at anything.
    EXPECT_FALSE(positions.empty());
    // Checked both ways: a saved row has to be where it was put, and one in notSaved has to be
    // somewhere else.
    for (const auto& [item, position] : positions)
        EXPECT_EQ(editing.Position(item) == position, !sheet.notSaved.contains(item)) << item << " is at " << editing.Position(item);
    EXPECT_THAT(cExecScope::boxes, testing::IsEmpty());
}

// The names become part of the test names, so they have to differ and may hold nothing but
// letters, digits and underscores.
INSTANTIATE_TEST_SUITE_P(Editors, EveryRow, testing::ValuesIn(SHEETS), [](const auto& info) { return info.param.name; });

TEST(Editors, LookingAtEveryPageChangesNothing)
{
    const cEditedGame       installation;
    cEditing                editing(installation);
    // Set past the editor, so no slider has put it there. A slider that wrote its own position
    // back when pressed would replace it, and the scripts would differ.
    editing.Car()->chassis.front.antiRoll = 1e6f;
    const std::string before = ScriptsOf(installation, editing.Car());
    editing.Open(IN_GAME_VEHICLE_EDITOR, "Vehicle Editor");
    for (int32_t page = 0; page < VEHICLE_PAGES; ++page)
    {
        editing.Put(VEHICLE_PAGE, page);
        for (const T_EDITOR_ROW& row : editing.Rows())
            if (row.kind == ROW_SLIDER)
                editing.Press(row.item);        // without moving it
    }
    editing.Close();
    EXPECT_EQ(ScriptsOf(installation, editing.Car()), before);
}

TEST(Editors, OneDocksAtATimeAndEachGoesWithItsRace)
{
    const cEditedGame       installation;
    cEditing                editing(installation);
    for (const T_SHEET& sheet : std::span(SHEETS, 6))
    {
        ASSERT_NE(editing.Open(sheet.menuItem, sheet.title), nullptr) << sheet.title;
        // Escape pauses the race and then lets it go on, also with an editor docked.
        for (const bool isPaused : {true, false})
        {
            editing.Key(KEY_ESCAPE);
            EXPECT_EQ(Game_IsPaused(), isPaused) << sheet.title;
        }
        if (sheet.menuItem == IN_GAME_VEHICLE_EDITOR)
        {
            editing.Press(VEHICLE_SAVE);        // its question stays open
            // While the question is open no other editor may come up, so Open() gives null.
            EXPECT_EQ(editing.Open(IN_GAME_WORLD_EDITOR, "World Editor"), nullptr);
        }
        // The race is closed with the editor still open, and for the vehicle editor with its
        // question too. Two passes later the editor must be gone, and the next one gets a new
        // race.
        editing.Send(editing.Race(), 0, ACT_TERMINATE);
        editing.Pass(2);
        EXPECT_EQ(editing.Find(sheet.title), nullptr);
        ASSERT_TRUE(Game_LaunchLevel(Game_ChosenRace(), STAGE_RACE, false));
    }
}

TEST(Editors, TheMouseReachesBothEndsOfASliderAndKeysEitherTypeOrDrive)
{
    // A parameter has its slider at 256 and its text field at 512, both plus its number, so field
    // + 1 belongs to the next parameter.
    constexpr uint32_t      slider = 256 + DYN_MAX_SPEED, field = 512 + DYN_MAX_SPEED;
    const cEditedGame       installation;
    cEditing                editing(installation);
    editing.Open(IN_GAME_DYNAMICS_DEBUG, "Dynamics");
    const T_RPOS bar = editing.editor->Control(slider)->screen;
    for (const auto& [x, value] : {std::pair(bar.x + bar.w + 20, 20.0f), std::pair(bar.x - 20, 0.0f)})
    {
        // Worked out anew for each drag, because the first one has moved the knob. The targets lie
        // 20 beyond either end of the bar, and the value has to stop at the end.
        const int32_t knob = bar.x + _IntBase.prefs.scrollBarWidth + ScrollBarOf(editing.editor->Control(slider))->knobPosition;
        editing.Drag(knob + 3, bar.y + 5, x, bar.y + 5);
        EXPECT_EQ(GetDynParam(DYN_MAX_SPEED), value);
    }
    // With no field being typed in, the arrow key is for driving and must leave the slider alone.
    editing.Key(KEY_RIGHT);
    EXPECT_EQ(GetDynParam(DYN_MAX_SPEED), 0.0f);

    const auto type = [&](const char* number)
    {
        editing.ClickOn(field);
        EXPECT_NE(GameLink.inputHold, 0u);
        // Home and then Shift with End select the old number, so that the typed one replaces it.
        editing.Key(KEY_HOME);
        editing.Key(KEY_END, QUALIFIER_SHIFT);
        editing.Type(number);
    };
    type("7,5");        // as a German keypad types it
    // Leaving the field by a click on another takes the number over, just as Enter does below.
    editing.ClickOn(field + 1);
    editing.Pass();
    EXPECT_EQ(GetDynParam(DYN_MAX_SPEED), 7.5f);

    type("12.345");
    editing.Key(KEY_ENTER);
    editing.Pass();
    EXPECT_EQ(GetDynParam(DYN_MAX_SPEED), 12.345f);
    // The slider shows whole numbers, while the parameter keeps 12.345. Pressing Enter has also
    // given the keys back to the race.
    EXPECT_EQ(ScrollBarOf(editing.editor->Control(slider))->position, 12);
    EXPECT_EQ(GameLink.inputHold, 0u);

    // Escape drops what was typed, so the last value that was taken over remains.
    type("3");
    editing.Key(KEY_ESCAPE);
    editing.Pass();
    EXPECT_EQ(GetDynParam(DYN_MAX_SPEED), 12.345f);
}

// With the race on a thread of its own, as in the program: a check for the thread sanitizer above all.
TEST(Editors, ChangeARaceWhileItIsBeingStepped)
{
    const cEditedGame     installation;
    cEditing              editing(installation, WITH_LAKE_AND_TUNNEL);
    std::atomic<uint32_t> frames = 0;
    editing.Hold(SCAN_UP);
    editing.Drive(420);
    // Declared after the game and the counter, so it is stopped and joined before either of them
    // goes.
    const std::jthread control([&](std::stop_token stop)
    {
        for (; !stop.stop_requested(); std::this_thread::sleep_for(std::chrono::milliseconds(2)), ++frames)
        {
            // The lock ends with the loop's body, before the sleep, so this thread doesn't keep it
            // while it waits.
            const cSemaphoreLock lock(&_ExecBase.control);
            Game_RunControlFrame();
        }
    });
    for (const T_SHEET& sheet : SHEETS)
    {
        editing.Send(editing.Race(), sheet.menuItem, ACT_LMOUSE_UP);
        editing.editor = editing.Find(sheet.title);
        ASSERT_NE(editing.editor, nullptr);
        if (sheet.page >= 0)
            editing.Put(VEHICLE_PAGE, sheet.page);
        // Waits until the other thread has finished at least one more frame with the editor open.
        for (const uint32_t before = frames; frames == before;)
            RefreshDisplay();
        for (const T_EDITOR_ROW& row : WalkedRows(editing, sheet))
        {
            // One step is enough here. A position outside the range is first brought to its nearer
            // end, and at the upper end the step goes down: in 0 to 10, 4 becomes 5 and 10 becomes
            // 9.
            const int32_t position = std::clamp(editing.Position(row.item), row.range.min, row.range.max);
            editing.Put(row.item, position < row.range.max ? position + 1 : position - 1);
        }
        if (sheet.page == ON_SUSPENSIONS)
        {
            // Loading replaces many values at once while the race goes on.
            editing.Press(VEHICLE_LOAD);
            editing.Answer(REQUESTER_ITEM_OK);
        }
        editing.Send(editing.editor->Window(), 0, ACT_TERMINATE);
    }
    // Declared last, so it is let go before the thread is joined.
    const cPhysicsHold hold;
    EXPECT_TRUE(IsFinite(editing.Car()));
}

TEST(Editors, ASaveThatFailsIsReported)
{
    const cEditedGame       installation;
    cEditing                editing(installation);
    editing.Open(IN_GAME_WORLD_EDITOR, "World Editor");
    // This removes the installation's own copy, which is why the game's scripts have to be copied
    // and not linked.
    std::filesystem::remove(installation.Resource("Scripts/Levels/Ridge.ini"));
    editing.Press(269);
    EXPECT_STREQ(IGetActiveWindow()->name, "Not saved");
}
