// What Zell's pages add to the frame of the game's: tabs and players to click, and choices that reach the core.
#include "game/pages/page_player.h"
#include "support/tool_desk.h"
#include "vehicles/world_cars.h"

namespace
{
constexpr uint32_t TABS = 96;       // their place in "Interface.ini"

// Tabs are equal cells laid out from the left edge of the strip, and the click lands in the middle
// of one. Tab 0 is hit half a cell in and tab 3 three and a half. Two passes then run, so a caller
// may look at the rows right away.
void ClickTab(int32_t tab)
{
    constexpr int32_t WIDTH = 212;
    const T_RPOS      strip = GetGadgetRect(TABS);
    cGameScope::Click(strip.x + Game_Scaled(WIDTH) * tab + Game_Scaled(WIDTH) / 2, strip.y + strip.h / 2);
    cGameScope::Pass(2);
}

bool HasRow(const cLabel& label)
{
    return std::ranges::count(FrontPage().Rows(), label, &cPageRow::Label) != 0;
}

// Players sit at the right end of the strip, in squares as wide as the strip is high. They are
// counted from the right: 0 is the last player, half a square inside the row margin.
void ClickPlayer(int32_t fromRight)
{
    const T_RPOS strip = GetGadgetRect(TABS);
    cGameScope::Click(strip.x + strip.w - Game_RowMargin() - strip.h * fromRight - strip.h / 2, strip.y + strip.h / 2);
    cGameScope::Pass(2);
}

// Moves the extra one step on from whatever earlier calls left. The Escape leaves the options
// again, so the caller can go on choosing from the page it came from.
void FlipExtra(const char* name)
{
    Choose({PAGE_OPTIONS});
    ClickTab(4);
    Step(name, 1);
    cGameScope::Key(KEY_ESCAPE);
}

// Reads one wheel only, so it serves for comparing two races. The local player must have a car.
float Grip()
{
    return Game_LocalPlayer()->car->chassis.Wheels()[0].tire.UC0;
}
}

TEST(ZellPages, TabsAndPlayersAreTurnedWithTheMouse)
{
    const cToolInstallation installation("zell");
    const cToolDesk         desk(installation);
    desk.Start("Zell");
    Choose({PAGE_RACE});
    Step(TEXT_PLAYERS, 1);
    ClickTab(1);
    // Later steps act on the rows of this tab, so the test stops here if the click missed it.
    ASSERT_TRUE(HasRow(TEXT_SKIN));

    // With two players the rightmost square belongs to active[1]. The truck step must change him
    // alone: active[0] keeps "Anvil".
    ClickPlayer(0);
    Step(PAGE_TRUCK, 1);
    EXPECT_STREQ(_GameBase.players.active[0]->objConfig->name, "Anvil");
    EXPECT_STREQ(_GameBase.players.active[1]->objConfig->name, "Badger");
    ClickTab(0);
    EXPECT_TRUE(HasRow(TEXT_LAPS));
}

TEST(ZellPages, QuestionsOfferTheirAnswersInTheLanguageThatWasJustChosen)
{
    const cToolInstallation installation("zell");
    const cToolDesk         desk(installation);
    desk.Start("Zell");
    Choose({"Language", "French"});
    // The box is told only which kind of answers it offers, so "Oui" has to come from the language
    // chosen one line earlier, without a new start.
    Game_NewMsgBox(Game_CurrentPage(), "", "", BOX_YES_NO, 0);
    EXPECT_TRUE(HasRow("Oui"));
}

TEST(ZellPages, APadsStartButtonResumesFromEachTabOfThePause)
{
    const cToolInstallation installation("zell");
    const cToolDesk         desk(installation);
    desk.Start("Zell");
    Choose({"Quick race"});
    // Each round pauses the running race anew, turns to a tab and presses the same key again. It
    // has to end unpaused, or the next round's key would resume instead of pause.
    for (const int32_t tab : {0, 3})
    {
        cGameScope::Key(GAME_KEY_PAUSE);
        ASSERT_TRUE(Game_IsPaused());
        ClickTab(tab);
        cGameScope::Key(GAME_KEY_PAUSE);
        EXPECT_FALSE(Game_IsPaused()) << tab;
    }
}

TEST(ZellPages, AChaseLeadsAfterOneRivalThroughAsMuchTrafficAsWasChosen)
{
    const cToolInstallation installation("zell");
    const cToolDesk         desk(installation);
    desk.Start("Zell");
    Choose({PAGE_RACE});
    Step(TEXT_MODE, 1);
    Step("Traffic Density", -3);
    Choose({TEXT_START});
    ASSERT_TRUE(Game_IsLevelLoaded());

    int traffic = 0;
    for (const cCar* car : CarsOf(GameLink.raceWorld))
        traffic += car->autopilot.mMode == AUTOPILOT_TRAFFIC;
    // Traffic is told by its autopilot's mode. The two such cars are missing from the standings,
    // which hold only the player and his rival.
    EXPECT_EQ(traffic, 2);
    EXPECT_EQ(Game_GetRaceStandings().size(), 2u);
}

TEST(ZellPages, AnUnfairExtraActsInARaceThatCountsForNoRecord)
{
    const cToolInstallation installation("zell");
    const cToolDesk         desk(installation);
    desk.Start("Zell");
    float grips[2];
    // The first round measures the plain grip, the second the grip with the extra. Comparing the
    // address of grip with the array tells the rounds apart: it differs only in the second.
    for (float& grip : grips)
    {
        Choose({"Quick race"});
        grip = Grip();
        EXPECT_EQ((_GameBase.race.setup.extras & EXTRA_NOT_COUNTED) != 0, &grip != grips);
        if (&grip != grips)
        {
            // Only the race with the extra is driven to its end, so a record found afterwards
            // could come from no other race.
            cGameScope::TakeTheWheel();
            ASSERT_TRUE(cGameScope::DriveUntil([] { return _GameBase.race.phase >= PHASE_ENDED; }, 600));
        }
        cGameScope::Key(KEY_ESCAPE);
        Choose({GAME_TEXT_LEAVE});
        // Flipped after the race is left, so a grip reflects the flip of the round before. A plain
        // grip of 2 would have to become 3.
        FlipExtra("Super grip tires");
    }
    EXPECT_FLOAT_EQ(grips[1], 1.5f * grips[0]);
    EXPECT_FALSE(Game_HasRecords(Game_LocalPlayer())) << "the game shows them, too";
    Choose({"Best times"});
    EXPECT_EQ(std::ranges::count(FrontPage().Rows(), cPageRow::Kind::Line, &cPageRow::GetKind), 0);
}

TEST(ZellPages, ATruckDrivesWithEverySliderAtEitherEnd)
{
    const cToolInstallation installation("zell");
    const cToolDesk         desk(installation);
    desk.Start("Zell");
    Choose({"Quick race"});
    // Five sliders with two settings each make ten drives. Every round begins in a running race,
    // which the Escape pauses.
    for (const cLabel slider : {"Ride height", "Brake balance", "Dampers", "Global Ratio", "Gear 1"})
        for (const int32_t steps : {-25, 50})
        {
            cGameScope::Key(KEY_ESCAPE);
            ClickTab(3);
            // Without the reset the sliders of earlier rounds would stay moved, and a failure
            // could not be put down to the one named in the message.
            Choose({"Reset"});
            Step(slider, steps);
            ClickTab(0);
            Choose({GAME_TEXT_RESTART});
            // Nobody steers in this test, so the autopilot has to get the truck going after each
            // restart.
            Game_SwitchCarToAutopilot(Game_LocalPlayer(), true);
            cGameScope::Drive(12 * 60);
            EXPECT_GT(Game_LocalPlayer()->car->ForwardSpeed(), 5) << slider << ' ' << steps;
        }
}
