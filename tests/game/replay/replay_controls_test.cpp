/*
 * Operates the replay controls with clicks, keys and mouse movements and reads the outcome from
 * the game's global state. The fixture drives a race, pauses it and opens the controls, so its
 * tests begin with the replay of that race on the screen. Positions are milliseconds of the
 * replay, and places of buttons are looked up in the window for each click. The last three tests
 * stand apart: one shares the screen between two players, the others check camera captions and the
 * typewriter's text.
 */
#include "game/replay/replay_controls.h"

#include <gmock/gmock.h>

#include "game/replay/typewriter.h"
#include "support/race_scope.h"

namespace
{

using testing::AllOf, testing::ElementsAre, testing::EndsWith, testing::StartsWith;

// Twenty seconds of a race of three, watched from its pause.
class ReplayControls : public testing::Test
{
protected:
    // The order counts: page must be read while the pause menu is open, since the controls take
    // its place. The test that closes them expects to come back to this very page.
    ReplayControls()
    {
        race.Drive(1200);
        Game_TogglePauseMenu();
        page = Game_CurrentPageId();
        window = Game_OpenReplayControlsWindow();
        race.Pass();
    }

    // The item must exist in the window, as the result is dereferenced at once. What comes back is
    // the gadget's own rectangle and not a copy, so it follows a change of the window's size.
    const T_RPOS& PlaceOf(T_REPLAY_ITEM item) const { return FindGadgetByItemCode(window, item)->screen; }
    void          Click(T_REPLAY_ITEM item) { race.Click(PlaceOf(item).x + PlaceOf(item).w / 2, PlaceOf(item).y + PlaceOf(item).h / 2); }

    static uint32_t Position()
    {
        uint32_t position, length;
        GetReplayTimes(Game_GetWorldReplay(), &position, &length);
        return position;
    }

    cRaceScope race{{.opponents = 2}};
    t_Window*  window;
    uint32_t   page;
};

TEST_F(ReplayControls, ChangeSpeedTruckAndChunk)
{
    EXPECT_EQ(Game_CurrentPage(), nullptr);
    // Doubling from 1, four presses reach 16, so the fifth meets the upper limit. One step slower
    // then gives 8, and the pause goes straight back to 1.
    race.Type("+++++");
    EXPECT_EQ(GameLink.stepsPerFrame, 16u);
    Click(REPLAY_ITEM_SLOWER);
    EXPECT_EQ(GameLink.stepsPerFrame, 8u);
    Click(REPLAY_ITEM_PAUSE);
    EXPECT_EQ(GameLink.stepsPerFrame, 1u);

    // The jumps land on whole steps of five seconds: 5000, 10000 and back to 5000.
    Click(REPLAY_ITEM_FORWARD);
    Click(REPLAY_ITEM_FORWARD);
    Click(REPLAY_ITEM_BACK);
    EXPECT_EQ(Position(), 5000u);
    Click(REPLAY_ITEM_PLAY);
    race.Pass(5);
    EXPECT_EQ(Game_ReplayGadgetText(REPLAY_ITEM_TIME, nullptr), "00'05\"016 / 00'20\"000");

    // The player's truck is the last of the list, so the next one after it is the first again.
    Click(REPLAY_ITEM_NEXT_CAR);
    EXPECT_EQ(Game_ReplayGadgetText(REPLAY_ITEM_DRIVER, _GameBase.views.handlers[0]), race.Trucks()[0]->player->name);
}

TEST_F(ReplayControls, APadReachesTheButtons)
{
    race.Key(KEY_DOWN);         // where only the mouse finds something to do
    race.Key(GAME_KEY_OK);
    EXPECT_TRUE(Game_IsPaused());
    // Two steps to the right of the pause button lies the one that jumps ahead by five seconds.
    race.Key(KEY_RIGHT);
    race.Key(KEY_RIGHT);
    race.Key(GAME_KEY_OK);
    EXPECT_EQ(Position(), 5000u);

    race.Key(KEY_PAGE_DOWN);
    EXPECT_EQ(Game_ReplayGadgetText(REPLAY_ITEM_DRIVER, _GameBase.views.handlers[0]), race.Trucks()[0]->player->name);
}

TEST_F(ReplayControls, StayAtTheFootOfAWindowThatChangesItsSize)
{
    // The size changes while the question for a name is open. Afterwards the controls must still
    // start at the left edge, fill the width and end at the lower edge of the window.
    for (const T_RPOS& place : {T_RPOS{100, 50, 640, 480}, {0, 0, 1000, 700}})
    {
        race.Type("s");
        ResizeWindow(_GameBase.system.window, &place);
        race.Pass(2);
        race.Key(KEY_ESCAPE);       // the question where to save it
        const T_RPOS &area = _GameBase.system.window->user, &foot = window->rect;
        EXPECT_EQ(std::tuple(foot.x, foot.y + foot.h, foot.w), std::tuple(area.x, area.y + area.h, area.w));
        for (const T_REPLAY_ITEM item : {REPLAY_ITEM_CLOSE, REPLAY_ITEM_SAVE, REPLAY_ITEM_TIME_BAR})
        {
            const T_RPOS& button = PlaceOf(item);
            EXPECT_TRUE(button.x >= foot.x && button.x + button.w <= foot.x + foot.w && button.y + button.h <= foot.y + foot.h) << item;
        }
        // The click goes to the button's new place, so the jump shows that it also reacts where it
        // is now drawn.
        const uint32_t before = Position();
        Click(REPLAY_ITEM_FORWARD);
        EXPECT_GT(Position(), before);
    }
}

TEST_F(ReplayControls, HearTheKeysWhateverWasClickedInThePicture)
{
    for (const uint16_t action : {ACT_LMOUSE_UP, ACT_LMOUSE_DBL, ACT_WHEEL_UP, ACT_RMOUSE_UP})
    {
        // Runs before each group of keys: before the pause, before the step to the right, and
        // before the step back to the left. Only if none of these clicks takes the keys away does
        // the last OK fall on the pause button again and let the replay go on.
        const auto click = [this, action]
        {
            race.Mouse(action, 500, 300);
            if (action == ACT_RMOUSE_UP)
                race.Key(KEY_ESCAPE);       // closes its menu
        };
        race.Mouse(ACT_LMOUSE_DOWN, 500, 300);
        click();
        race.Key(GAME_KEY_PAUSE);
        EXPECT_TRUE(Game_IsPaused()) << action;
        click();
        race.Key(KEY_RIGHT);
        click();
        race.Key(KEY_LEFT);
        race.Key(GAME_KEY_OK);
        EXPECT_FALSE(Game_IsPaused()) << action;
        ASSERT_TRUE(Game_AreReplayControlsOpen()) << action;
    }
}

TEST_F(ReplayControls, TheTimeBarHoldsTheReplayUntilItIsLetGoAnywhere)
{
    const T_RPOS bar = PlaceOf(REPLAY_ITEM_TIME_BAR);
    race.Mouse(ACT_LMOUSE_DOWN, bar.x + bar.w / 3, bar.y + 2);
    // Two thirds of 20 seconds are 13.3, and the position falls back to the start of that stretch
    // of five, 10000. The pointer has left the bar by now, at height 10, yet the bar still follows
    // it, and three passes don't move the replay on.
    race.MoveMouse(bar.x + bar.w * 2 / 3, 10);
    race.Pass(3);
    EXPECT_EQ(Position(), 10000u);
    race.Mouse(ACT_LMOUSE_UP, bar.x + bar.w * 2 / 3, 10);
    race.Pass(3);
    EXPECT_GT(Position(), 10000u);
}

TEST_F(ReplayControls, AJumpWithinTheTimeOnBoardKeepsItsCamera)
{
    constexpr uint32_t onBoard = 16'000;        // milliseconds after the view turned to a truck
    const T_RPOS       bar     = PlaceOf(REPLAY_ITEM_TIME_BAR);
    T_XGAME_HANDLER*   view    = _GameBase.views.handlers[0];
    race.Mouse(ACT_LMOUSE_DOWN, bar.x + bar.w / 2, bar.y + 2);
    // Sets the start of this view back by 16 seconds instead of waiting for them. The next pass
    // then chooses a camera on the truck.
    view->followedSince = _GameBase.race.clock - onBoard;
    race.Pass();
    ASSERT_EQ(view->kind, CAMERA_ON_CAR);
    const T_3D_CONTEXT* camera = view->camera;
    for (int pixels = 1; pixels < 4; ++pixels)
    {
        // Each pixel moves the replay a little, and the view must keep the same camera object and
        // not choose another one.
        race.MoveMouse(bar.x + bar.w / 2 + pixels, bar.y + 2);
        EXPECT_EQ(view->camera, camera) << pixels;
    }
}

TEST_F(ReplayControls, SaveUnderTheOfferedNameOrATypedOneAndAskBeforeTheyReplace)
{
    // A directory is listed in no fixed order, so the checks on this list expect a single name.
    const auto saved = [this]
    {
        std::vector<std::string> names;
        for (const auto& file : std::filesystem::directory_iterator(race.Resource("Replays")))
            names.push_back(file.path().filename());
        return names;
    };
    race.Type("s");
    race.Key(GAME_KEY_OK);
    ASSERT_THAT(saved(), ElementsAre(AllOf(StartsWith("Ridge "), EndsWith(".rpl"))));
    std::filesystem::remove(race.Resource("Replays/" + saved()[0]));

    // The first letter opens the question and the rest is the name. The path, the colon and the
    // space at the end are dropped, which leaves "Bend é".
    race.Type("s../Bend: é ");
    race.Key(KEY_ENTER);
    EXPECT_THAT(saved(), ElementsAre("Bend é.rpl"));
    // The new content serves as a mark: as long as it can be read, the file has not been replaced.
    race.Replace("Replays/Bend é.rpl", "another race");

    // Types the name in small letters, which must still meet the file with the capital one.
    // Returns whether the file was replaced; KEY_UP moves from No to the other answer before the
    // question is confirmed.
    const auto saveAgain = [this](uint16_t answer)
    {
        race.Type("sbend é");
        race.Key(KEY_ENTER);
        if (answer == KEY_UP)
            race.Key(KEY_UP);
        race.Key(KEY_ENTER);
        return race.Read(race.Resource("Replays/Bend é.rpl")) != "another race";
    };
    EXPECT_FALSE(saveAgain(KEY_ENTER)) << "No is the answer that stands ready";
    race.Key(KEY_ESCAPE);           // it asks for another name
    // Comes as the repeat of a key that is held down, and must not close the controls as well: the
    // next save still needs them.
    race.Key(KEY_ESCAPE, QUALIFIER_REPEATED);
    EXPECT_TRUE(saveAgain(KEY_UP));
    EXPECT_EQ(saved().size(), 1u);

    // Here nothing is asked: the replay gets a number behind its name and the demonstration stays
    // as it is.
    race.Type("sdemo_1");           // a demonstration has that name
    race.Key(KEY_ENTER);
    EXPECT_THAT(Game_ListSavedReplays(), testing::UnorderedElementsAre("Bend é", "demo_1 2"));
    EXPECT_TRUE(Game_AreReplayControlsOpen());

    race.Type("sbend é");
    race.Key(KEY_ENTER);
    // The question whether to replace is still open, so the replay must be kept under the offered
    // name, which starts with the level's.
    Game_CloseMenuPages();          // others start the next race before he has answered
    EXPECT_THAT(Game_ListSavedReplays(), testing::Contains(StartsWith("Ridge ")));
}

TEST_F(ReplayControls, ThePointerIsThereOnceTheMouseIsUsedAgain)
{
    // Taken as a reference, so that each check reads the flags as they are by then. Typing hides
    // the pointer and only a movement brings it back.
    const auto& flags = CurrentScreen()->mouseDisplay->flags;
    race.Type("s");
    race.Key(KEY_ESCAPE);
    race.Pass();
    EXPECT_TRUE(flags & MOUSE_HIDDEN);
    race.MoveMouse(20, 10);
    race.Pass();
    EXPECT_FALSE(flags & MOUSE_HIDDEN);
}

// Neither from a camera on the truck nor from one beside the track.
TEST_F(ReplayControls, TheCameraButtonAlwaysLeadsToAMovingView)
{
    // Three presses in each of four views, with "v" leading on to the next view.
    for (int view = 0; view < 4; ++view)
    {
        for (int press = 0; press < 3; ++press)
        {
            race.Type("c");
            EXPECT_NE(_GameBase.views.handlers[0]->cameraMode, CAMERA_MANUAL) << view << " " << press;
        }
        race.Type("v");
    }
}

TEST_F(ReplayControls, AFileThatIsNoReplayGetsABoxAndThePresentOnePlaysOn)
{
    race.Replace("Replays/Cut.rpl", "PLAY");
    race.Type("o");
    race.Key(GAME_KEY_OK);      // the only one
    ASSERT_NE(_GameBase.menu.box, nullptr);
    race.Key(KEY_ENTER);        // the box's: it doesn't reach the pause button
    const uint32_t before = Position();
    race.Pass(5);
    EXPECT_GT(Position(), before);
    // Still the 1200 frames of the fixture: the refused file has left the replay in memory
    // untouched.
    EXPECT_EQ(CountReplayFrames(Game_GetWorldReplay()), 1200u);
}

TEST_F(ReplayControls, ClosingThemReturnsToThePausedRace)
{
    // The settings are a reference but the level is a copy, so the comparison at the end sees
    // whether the replay has left its own level behind.
    const T_FORCE_SETTINGS& forces = race.Truck()->device.device->forceSettings;
    const auto              level = forces.level;
    race.Drive(100);
    // Ends the race for the truck within the replay only. Closing the controls must bring back the
    // state of the pause, in which he is still racing at frame 1200.
    race.Finish(race.Truck(), 80000);       // as an older one may
    race.Key(KEY_ESCAPE);
    EXPECT_EQ(forces.level, level) << "his wheel still pulls";
    EXPECT_FALSE(IsRaceOverFor(race.Truck()));
    EXPECT_FALSE(Game_AreReplayControlsOpen());
    EXPECT_TRUE(Game_IsPaused());
    EXPECT_FALSE(HasGameFlag(GAME_REPLAYING));
    EXPECT_EQ(_GameBase.race.frameCounter, 1200u);
    EXPECT_EQ(Game_CurrentPageId(), page);
}

TEST(ReplayOnASharedScreen, WhoHasFinishedWatchesFromOutsideAfterItAndWhoStillRacesIsHeard)
{
    cRaceScope  race;
    const auto& views = _GameBase.views.handlers;
    race.AddSecondPlayer();
    race.Launch({});
    race.Drive(400);
    // The main listener is that of SoundManager, while the second player's truck has a sound group
    // with a listener of its own.
    const T_SOUND_GROUP* second = _GameBase.players.active[1]->car->sound.GetGroup();
    EXPECT_EQ(SoundManager.listener, views[0]->listener);
    EXPECT_EQ(second->listener, views[1]->listener);
    // From here on the first player only watches, so the main listener passes to the view of the
    // one who still races. It returns to the first view for the replay, leaves it again once that
    // is closed, and comes back with the restart.
    race.Finish(race.Truck(), 80'000);
    race.Drive(10);
    EXPECT_EQ(SoundManager.listener, views[1]->listener);
    Game_TogglePauseMenu();
    Game_OpenReplayControlsWindow();
    race.Pass();
    EXPECT_EQ(SoundManager.listener, views[0]->listener) << "whose replay it is";
    EXPECT_EQ(second->listener, nullptr) << "one of the trucks in the picture";
    race.Key(KEY_ESCAPE);
    EXPECT_EQ(views[0]->view, VIEW_WORLD);
    race.Pass();
    EXPECT_EQ(SoundManager.listener, views[1]->listener);
    Game_RequestRestart();
    race.Pass();
    EXPECT_EQ(SoundManager.listener, views[0]->listener);
}

TEST(ReplayTexts, CamerasAreNamedForPeople)
{
    // A letter with digits in front is dropped if a name follows it, as in "R12Front"; "R01" has
    // nothing behind it and stays whole.
    for (const auto& [camera, caption] : {std::pair{"R12Front", "Front"}, {"G1Pilot", "Pilot"}, {"c3", "TV"}, {"TitleCamera", "TV"},
                                          {"R01", "R01"}, {"Inside", "Inside"}, {"", ""}})
        EXPECT_EQ(GetCameraCaption(camera), caption);
}

TEST(Typewriter, RevealsCharactersNotBytesByTheRacesClock)
{
    const cRaceScope  game;
    T_TYPEWRITER_TEXT state = {.text = "Łąk"};
    // The text has five bytes in UTF-8 but three characters, so no position may pass 3. One state
    // is carried through all the rows, which therefore have to stay in the order of the clock.
    for (const auto& [clock, position, finished, blink] : {std::tuple{1000, 0, false, true}, {1065, 2, false, true}, {1119, 3, false, true},
                                                           {1300, 2, true, true}, {1301, 2, true, false}})
    {
        _GameBase.race.clock = clock;
        DrawTypewriterText(&state, 10, 10, 200, false, false);
        EXPECT_EQ(std::tuple(state.position, state.finished, state.blink), std::tuple(position, finished, blink)) << clock;
    }
}

}
