// Every page that the game registers, by each way of input.
#include <ranges>
#include <set>

#include "game/pages/page_player.h"
#include "intuition/window/regions.h"

namespace
{
constexpr int32_t HAT_DOWN = 18000, HAT_CENTRED = -1;

// Relies on the ids of the race pages being consecutive, both ends included. A page given an id in
// that range is opened only during the race.
bool NeedsRace(uint32_t id)
{
    return id >= PAGE_BEFORE_RACE && id <= PAGE_VENUE_RESULTS;
}

size_t CountRowsToChoose()
{
    return static_cast<size_t>(std::ranges::count_if(FrontPage().Rows(), &cPageRow::CanBeChosen));
}

// Presses Down once for each row that can be chosen and collects the places it lands on. With five
// such rows, five presses must give five different places, which takes a choice that wraps round
// at the end. A row skipped or visited twice makes the set too small.
void ExpectEveryRowIsReached()
{
    const T_RPOS              screen = Game_InterfaceArea();
    const size_t              count  = CountRowsToChoose();
    std::set<ptrdiff_t>       places;
    for (size_t i = 0; i < count; ++i)
    {
        cGameScope::Key(KEY_DOWN);
        const auto&     rows = FrontPage().Rows();
        const cPageRow* row  = FrontPage().ChosenRow();
        // Rows are matched by address, so two rows with the same label still count as two places.
        places.insert(std::ranges::find(rows, row, [](const cPageRow& other) { return &other; }) - rows.begin());
        EXPECT_THAT(row->Label(), testing::Not(testing::AnyOf("", "-")));
        // A height of 0 marks a row that is scrolled out of sight. The chosen row must have been
        // scrolled into view, with its lower right corner on the screen.
        EXPECT_TRUE(row->Place().h > 0 && PointBoxColl(&screen, row->Place().x + row->Place().w, row->Place().y + row->Place().h))
            << row->Label();
    }
    EXPECT_EQ(places.size(), count);
}

void ChangeEveryValueBothWays()
{
    // The count is taken once, before any value changes, so rows that come or go because of a
    // change don't alter the number of presses.
    for (size_t i = CountRowsToChoose(); i > 0; --i)
    {
        if (FrontPage().ChosenRow()->GetKind() == cPageRow::Kind::Value)
            for (const uint16_t key : {KEY_RIGHT, KEY_LEFT})
                cGameScope::Key(key);
        cGameScope::Key(KEY_DOWN);
    }
}

// The label must be on the front page, since the result of the search is dereferenced unchecked.
// If two rows share it, the first one is returned.
const cPageRow& RowNamed(const cLabel& label)
{
    return *std::ranges::find(FrontPage().Rows(), std::string(label), &cPageRow::Label);
}

// The wheel brings it into sight first.
std::pair<int32_t, int32_t> ClickOn(const cLabel& label, float across = 0.25f)
{
    const T_RPOS rows = GetGadgetRect(RECT_ROWS);
    // Looks the row up again after each turn, because scrolling changes its place. The number of
    // rows limits the turns, so a row that never appears can't hang the test.
    for (size_t turns = FrontPage().Rows().size(); turns > 0 && RowNamed(label).Place().h == 0; --turns)
        cGameScope::Mouse(ACT_WHEEL_DOWN, rows.x + 5, rows.y + 5);
    const T_RPOS  place = RowNamed(label).Place();
    // The fraction picks the part of the row to hit: in a row at x 100 that is 400 wide, 0.25
    // gives 200 and 0.5 gives 300.
    const int32_t x     = place.x + static_cast<int32_t>(place.w * across);
    const int32_t y     = place.y + place.h / 2;
    cGameScope::Click(x, y);
    // Handed back so that a caller can go on clicking at the same spot after the page has changed.
    return {x, y};
}

// From the home page: the row to take, and where it leads.
const std::vector<std::pair<uint32_t, uint32_t>> TOUR = {
    {PAGE_RACE, PAGE_RACE},         {PAGE_TRUCK, PAGE_TRUCK},       {TEXT_SKIN, PAGE_SKINS},      {GAME_TEXT_BACK, PAGE_TRUCK},
    {GAME_TEXT_BACK, PAGE_RACE},    {GAME_TEXT_BACK, PAGE_HOME},    {PAGE_REPLAYS, PAGE_REPLAYS}, {GAME_TEXT_BACK, PAGE_HOME},
    {PAGE_RECORDS, PAGE_RECORDS},   {GAME_TEXT_BACK, PAGE_HOME},    {PAGE_PLAYER, PAGE_PLAYER},   {GAME_TEXT_BACK, PAGE_HOME},
    {PAGE_OPTIONS, PAGE_OPTIONS},   {PAGE_CONTROLS, PAGE_CONTROLS}, {GAME_TEXT_BACK, PAGE_OPTIONS}, {GAME_TEXT_BACK, PAGE_HOME},
    {PAGE_RACE, PAGE_RACE},         {TEXT_PRACTICE, PAGE_BEFORE_RACE}, {PAGE_OPTIONS, PAGE_OPTIONS}, {GAME_TEXT_BACK, PAGE_BEFORE_RACE},
    {TEXT_START_RACE, 0},
};
}

TEST(Pages, EachOpensReachesAllItsRowsAndLeadsBack)
{
    const cGameInstallation installation;
    cGameScope              game(installation, "-NUMAI 2", DisplayBackend::Null, "800x600x32", {{.name = "Wheel", .forces = true}});
    // The first pass takes the pages that need no race; the second launches one and takes the
    // rest.
    for (const bool inRace : {false, true})
    {
        if (inRace)
            Game_LaunchLevel(Game_ChosenRace(), STAGE_RACE, false);
        for (const T_MENU_PAGE* const* entry = _GameBase.menu.pages; *entry; ++entry)
        {
            const T_MENU_PAGE& page = **entry;
            if (NeedsRace(page.id) != inRace)
                continue;
            SCOPED_TRACE(page.id);
            const uint32_t below = Game_CurrentPageId();
            ASSERT_NE(OpenMenuPage(page.id), nullptr);
            game.Pass(2);
            EXPECT_THAT(Game_Text(page.title), testing::Not(testing::StrEq("-")));
            ExpectEveryRowIsReached();
            ChangeEveryValueBothWays();
            // None of the keys pressed so far may have left the page, or the way back below would
            // be tested from the wrong place.
            ASSERT_EQ(Game_CurrentPageId(), page.id);

            if (!(page.flags & PAGE_NO_WAY_BACK))
                game.Key(KEY_ESCAPE);
            else if (page.id != below)
                PopMenu();
            EXPECT_EQ(Game_CurrentPageId(), below);
        }
    }
    EXPECT_THAT(cExecScope::boxes, testing::IsEmpty());
}

TEST(Pages, TheMouseAloneLeadsThroughThem)
{
    const cGameInstallation installation;
    cGameScope              game(installation, "-NUMAI 1");
    // Each step starts on the page where the one before it ended, so the first wrong page ends the
    // test.
    for (const auto& [row, page] : TOUR)
    {
        const auto [x, y] = ClickOn(row);
        // The click has already changed the page, so this lands on whatever row of the new page
        // lies at that spot. It must not choose it, or the page id below would differ.
        game.Mouse(ACT_LMOUSE_DBL, x, y);       // by those who double click everything
        game.Mouse(ACT_LMOUSE_UP, x, y);
        ASSERT_EQ(Game_CurrentPageId(), page) << Game_Text(row);
    }
}

TEST(Pages, ArrowsAndTrackOfAValueAndTheBarBesideTheRowsTakeTheMouse)
{
    const cGameInstallation installation;
    cGameScope              game(installation);
    const T_PLAYER*         player = Game_LocalPlayer();
    OpenMenuPage(PAGE_SOUND);

    ClickOn(TEXT_MUSIC, 0.5f);
    EXPECT_EQ(player->musicVolume, 9);
    const T_RPOS row = RowNamed(TEXT_VOLUME).Place();
    // Starts on the track and ends far outside the row, at the corner of the screen. The volume
    // must follow down to 0 and stop there.
    game.Drag(row.x + row.w * 3 / 4, row.y + 5, 0, 0);
    EXPECT_EQ(player->soundVolume, 0);
    // Close to the right end lies the arrow, which adds a single step: 0 becomes 1.
    ClickOn(TEXT_VOLUME, 0.98f);
    EXPECT_EQ(player->soundVolume, 1);
    // Five pixels below the volume row lies the music row. Hovering chooses it but must leave its
    // value at 9.
    game.MoveMouse(row.x + 5, row.y + row.h + 5);
    EXPECT_EQ(ChosenLabel(), cLabel(TEXT_MUSIC));
    EXPECT_EQ(player->musicVolume, 9);

    OpenMenuPage(PAGE_CONTROLS);
    const T_RPOS rows = GetGadgetRect(RECT_ROWS);
    // The last row has to start out of sight, otherwise dragging the bar would prove nothing.
    EXPECT_EQ(RowNamed(GAME_TEXT_BACK).Place().h, 0);

    // The last one in sight stays there when it is clicked.
    const auto        isInSight = [](const cPageRow& row) { return row.Place().h > 0; };
    const auto&       entries   = FrontPage().Rows();
    const std::string last      = std::find_if(entries.rbegin(), entries.rend(), isInSight)->Label();
    ClickOn(last);
    EXPECT_TRUE(_GameBase.players.controllers.captured) << last << " waits for its key";
    game.Key(KEY_ESCAPE);

    // The bar is just to the right of the rows; it is dragged from near the top to the bottom.
    game.Drag(rows.x + rows.w + 2, rows.y + 5, rows.x + rows.w + 2, rows.y + rows.h);
    EXPECT_GT(RowNamed(GAME_TEXT_BACK).Place().h, 0);
}

TEST(Pages, APadAloneLeadsThroughThemAndOutOfTheRace)
{
    constexpr uint32_t      A = 1 << 0, B = 1 << 1, START = 1 << 7;
    const cGameInstallation installation;
    cGameScope              game(installation, "-NUMAI 1", DisplayBackend::Null, "1024x768x32",
                                 {{.name = "Pad", .kind = ControllerKind::Pad}});
    T_CONTROLLER_STATE&     pad = game.machine.units[0].state;
    // Both axes rest in the middle of their range, so that only the hat and the buttons steer the
    // choice.
    pad.axes = {CONTROLLER_AXIS_MAXIMUM / 2, CONTROLLER_AXIS_MAXIMUM / 2};
    // One pass with the button down and one with it released, so that two presses in a row count
    // as two.
    const auto press = [&](uint32_t buttons, int32_t hat = HAT_CENTRED)
    {
        pad.buttons = buttons;
        pad.hat     = hat;
        game.Pass();
        pad.buttons = 0;
        pad.hat     = HAT_CENTRED;
        game.Pass();
    };
    // Steps down until the label is chosen, at most once per row, then confirms. If the label is
    // never found, A takes whatever row is chosen, and the caller's check of the page has to catch
    // it.
    const auto take = [&](const cLabel& label)
    {
        for (size_t steps = FrontPage().Rows().size(); steps > 0 && ChosenLabel() != label; --steps)
            press(0, HAT_DOWN);
        press(A);
    };

    for (const auto& [row, page] : TOUR)
    {
        row == GAME_TEXT_BACK ? press(B) : take(row);
        ASSERT_EQ(Game_CurrentPageId(), page) << Game_Text(row);
    }
    // The tour ends in a running race, with page id 0, which START needs in order to pause.
    press(START);
    EXPECT_EQ(Game_CurrentPageId(), PAGE_PAUSE);
    press(START);
    EXPECT_FALSE(Game_IsPaused());
    // Without the question about quitting, leaving leads straight to the home page.
    _GameBase.players.options &= ~OPTION_CONFIRM_QUIT;
    press(START);
    take(GAME_TEXT_LEAVE);
    EXPECT_EQ(Game_CurrentPageId(), PAGE_HOME);
}

// As a gear lever does.
TEST(Pages, AControlIsBoundWhileAButtonOfTheWheelStaysDown)
{
    constexpr uint32_t      lever = 1 << 5, button = 1 << 3, framesOfPatience = 40;
    const cGameInstallation installation;
    cGameScope              game(installation, "", DisplayBackend::Null, "1024x768x32", {{.name = "Wheel"}});
    // Refers to the state of the fake wheel itself, so each assignment changes what the game
    // reads.
    uint32_t&               down = game.machine.units[0].state.buttons;
    Game_SetPlayerDevice(Game_LocalPlayer(), "Wheel");
    for (const uint32_t pressed : {button, lever})      // the lever itself, once it has left its place
    {
        OpenMenuPage(PAGE_CONTROLS);
        down = lever;
        Choose({TEXT_HORN});
        game.Pass(framesOfPatience);
        // The lever was down before the capture began, so holding it for forty frames must not
        // bind it.
        ASSERT_TRUE(_GameBase.players.controllers.captured);
        // With the lever as 32 and the button as 8, the wheel reports 32, 40, 32 for the button,
        // and 0, 32, 0 for the lever. Only a press that is new since the capture began may end it.
        for (const uint32_t now : {lever & ~pressed, lever | pressed, lever & ~pressed})
        {
            down = now;
            game.Pass(2);
        }
        EXPECT_FALSE(_GameBase.players.controllers.captured) << pressed;
    }
}
