// Saved replays and ghosts.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "game/frontend/pages.h"
#include "game/level/car_snapshot.h"
#include "game/level/title_loop.h"
#include "game/replay/replay_controls.h"
#include "game/replay/replay_header.h"
#include "picasso/raster/dxt.h"
#include "support/race_scope.h"
#include "vehicles/replay/replay_file.h"

namespace
{

// The name without a number of laps belongs to races of the usual length; others carry theirs,
// such as Ridge_Anvil_3_laps.
constexpr char GHOST[] = "Ghosts/Ridge_Anvil.ghost";

// Makes the folder first, so that a test can write there before the game has saved anything. It
// needs a running game, which supplies the folder.
std::string PathOf(const char* name)
{
    MakeEntireDirectory(Game_GetReplayFolder());
    return Game_GetReplayFolder() + std::string(name) + REPLAY_EXTENSION;
}

// Writes the present recording with a header of the test's choice, so that a file can differ from
// a good one in its header alone. A failed ASSERT leaves only this function, and the calling test
// goes on.
void SaveWith(const std::string& path, const T_REPLAY_HEADER& header)
{
    const std::vector<uint8_t> block = Game_BuildReplayPlayerData(header);
    ASSERT_TRUE(SaveReplay(Game_GetWorldReplay(), path.c_str(), block.data(), static_cast<uint32_t>(block.size())));
}

TEST(ReplayHeader, IsReadAsItWasWrittenOrNotAtAll)
{
    const T_REPLAY_HEADER header = {
        .drivers = {{"Zoë", "Anvil", "Red", "ZOË 4", 40, PLAYER_COMPUTER, 0}, {"Me", "Badger", "", "", 50, PLAYER_LOCAL, 1, std::vector<uint8_t>(SNAPSHOT_SIZE, 7)}},
        .categoryId = 4, .level = "Ridge", .camera = "C3", .rules = {GAME_MODE_DUEL, STAGE_RACE, 2, 75, RACE_DAMAGE, 1, true},
        .startFrame = 316, .raceTime = 90000};
    const std::vector<uint8_t> block = Game_BuildReplayPlayerData(header);
    // Reading and writing again must give the same bytes. One driver has a picture and the other
    // none, so both forms pass through.
    EXPECT_EQ(Game_BuildReplayPlayerData(Game_ReadReplayHeader(block).value()), block);
    EXPECT_EQ(Game_ReadReplayHeader(block)->drivers[0].snapshot.size(), 0u);
    EXPECT_EQ(Game_ReadReplayHeader(block)->drivers[0].plate, "ZOË 4");

    // Each forgery changes a single byte of a block that has just been read successfully, so the
    // refusal is due to that byte. The offsets are fixed positions in this very block: if the
    // layout changes, they have to be found anew.
    struct
    {
        const char* what;
        size_t      offset;
        uint8_t     value;
    } const forgeries[] = {{"a name without its end", 56960, 2}, {"a name beyond the texts", 56963, 0x7F}, {"a skin of no size", 55900, 0},
                           {"seventeen drivers", 57144, 16}, {"a ghost as a driver", 57148, PLAYER_GHOST}, {"a mode", 57180, 99},
                           {"no laps", 57184, 0}, {"the last text without its end", block.size() - 1, 'x'}};
    for (const auto& [what, offset, value] : forgeries)
    {
        std::vector<uint8_t> forged = block;
        forged[offset] = value;
        EXPECT_FALSE(Game_ReadReplayHeader(forged)) << what;
    }
    // A block that lacks only its last byte is refused just like an empty one.
    EXPECT_FALSE(Game_ReadReplayHeader({block.data(), block.size() - 1}));
    EXPECT_FALSE(Game_ReadReplayHeader({}));
}

TEST(SavedReplay, PlaysInAnotherRunOfTheProgramUpToTheFinish)
{
    // Outlives both game scopes, so the second finds the file of the first while everything in
    // memory starts anew.
    const cGameInstallation installation;
    fvector                 end;
    {
        const cGameScope game(installation);
        cRaceScope::Launch({.opponents = 2});
        ASSERT_TRUE(cRaceScope::DriveToTheEnd());
        ASSERT_TRUE(Game_SaveReplayFile(PathOf("Race").c_str()));
        end = cRaceScope::Truck()->body->mDQ;
    }

    const cGameScope game(installation);
    // Car and mode differ from those of the saved race. The replay has to bring its own, and his
    // choice of mode must be there again once it is left.
    Game_SetPlayerCar(Game_LocalPlayer(), "Badger");
    Game_SetPlayerGameMode(Game_LocalPlayer(), GAME_MODE_ARCADE);
    ASSERT_TRUE(Game_PlaySavedReplay(PathOf("Race").c_str(), false));
    const cCar* truck = cRaceScope::Trucks().back();
    EXPECT_STREQ(truck->player->name, Game_LocalPlayer()->name);
    // Without the loop the replay pauses at its end, which is what the wait below looks for.
    Game_GetWorldReplay()->loopPlayback = false;
    GameLink.stepsPerFrame = 16;
    ASSERT_TRUE(game.DriveUntil([] { return Game_IsPaused(); }, 20));
    EXPECT_TRUE(IsRaceOverFor(truck));
    // No tolerance is allowed: after a whole race in another run the truck must stand at exactly
    // the same point.
    EXPECT_EQ(FDist(&truck->body->mDQ, &end), 0.0f);

    game.Key(KEY_ESCAPE);
    game.Pass();
    EXPECT_FALSE(Game_IsLevelLoaded());
    EXPECT_EQ(Game_ChosenRace().mode, GAME_MODE_ARCADE);
    EXPECT_EQ(Game_LocalPlayer()->categoryConfig->racesEntered, 1u);
}

// They are more than one block of the header describes, and the player's is the last.
TEST(SavedReplay, ShowsTheTrafficAndThePlayerInIt)
{
    const cGameInstallation installation;
    // The script has to be changed before the game scope is made, so that the game starts with the
    // traffic in it.
    installation.Edit("Scripts/Games/HVN.ini", "LEVELS = Ridge", "TRAFFIC = Badger\nLEVELS = Ridge");
    cGameScope game(installation, "-TRACK 1 -MODE 0");
    game.Drive(300);
    ASSERT_TRUE(Game_SaveReplayFile(PathOf("Traffic").c_str()));
    ASSERT_TRUE(Game_PlaySavedReplay(PathOf("Traffic").c_str(), false));
    EXPECT_EQ(cRaceScope::Trucks().size(), 17u);
    // The view must find the player's truck, although it comes after all sixteen others.
    EXPECT_STREQ(_GameBase.views.handlers[0]->car->player->name, Game_LocalPlayer()->name);
}

TEST(SavedReplay, OneFromAPauseEndsWhereTheRaceWas)
{
    cRaceScope race({.opponents = 1});
    race.TakeTheWheel();
    race.Drive(1000);
    ASSERT_TRUE(Game_SaveReplayFile(PathOf("Pause").c_str()));
    const fvector end = race.Truck()->body->mDQ;
    // Loads the file into the race that is still open, so the same trucks play it.
    ASSERT_TRUE(Game_LoadReplayFile(PathOf("Pause").c_str()));
    Game_GetWorldReplay()->loopPlayback = false;
    // Ten frames before its end the replay must still be more than 1 away from the last position.
    // This shows that it really moves and doesn't merely stand where the race was left.
    race.Drive(990);
    EXPECT_GT(FDist(&race.Truck()->body->mDQ, &end), 1.0f);
    ASSERT_TRUE(race.DriveUntil([] { return Game_IsPaused(); }, 1));
    EXPECT_EQ(FDist(&race.Truck()->body->mDQ, &end), 0.0f);
}

TEST(SavedReplay, OneOfTheAttractLoopIsLeftAtItsEndOrAtAKey)
{
    cRaceScope race(T_RACE_CHOICE{});
    race.Drive(300);
    ASSERT_TRUE(Game_SaveReplayFile(PathOf("Short").c_str()));
    ASSERT_TRUE(Game_PlaySavedReplay(PathOf("Short").c_str(), true));
    // After 290 of the 300 frames the level must still be there; 20 more lead beyond the end, and
    // the loop closes it.
    race.Drive(290);
    EXPECT_TRUE(Game_IsLevelLoaded());
    race.Drive(20);
    EXPECT_FALSE(Game_IsLevelLoaded());

    // The wheel alone doesn't leave it, but brings what is watched nearer.
    ASSERT_TRUE(Game_PlaySavedReplay(PathOf("Short").c_str(), true));
    T_XGAME_HANDLER* view = _GameBase.views.handlers[0];
    race.Pass();
    const float   angle = view->context.camera.fieldOfView;
    // The wheel event carries the place that the loop has noted for the pointer, so it doesn't
    // count as a movement of the mouse as well.
    const T_POINT pointer = _GameBase.level.attractPointer;
    race.Mouse(ACT_WHEEL_UP, pointer.x, pointer.y);
    // Computes the camera's angle anew. Nearer means that it is narrower by more than a tenth.
    Game_SetupPilotView(view);
    EXPECT_LT(view->context.camera.fieldOfView, 0.9f * angle);
    race.Key(KEY_SPACE);
    EXPECT_FALSE(Game_IsLevelLoaded());
}

// The files of the game script are not part of the installation: each is driven when its turn first comes.
TEST(SavedReplay, TheAttractLoopDrivesWhatIsMissingAndShowsItTheNextTime)
{
    const cGameInstallation installation;
    const cGameScope        game(installation);
    const T_GAME_MODE       mode = Game_LocalPlayer()->mode;
    _GameBase.players.options |= OPTION_START_PAUSED;       // which is for his own races
    // No file exists yet, so this starts a real race and not a replay. When its level closes, the
    // file has been written, and the same entry can be shown below.
    Game_NextAttractReplay();
    EXPECT_GT(cRaceScope::Trucks().size(), 4u);
    EXPECT_FALSE(HasGameFlag(GAME_REPLAYING));
    ASSERT_TRUE(game.DriveUntil([] { return !Game_IsLevelLoaded(); }, 100));
    EXPECT_EQ(Game_CurrentPageId(), PAGE_HOME);
    // The demonstration had a race of its own, but the player's chosen mode must be what it was
    // before.
    EXPECT_EQ(Game_ChosenRace().mode, mode);

    // Goes back to the first entry, as the index would otherwise lead on to the next one.
    _GameBase.level.attractIndex = 0;
    Game_NextAttractReplay();
    EXPECT_TRUE(HasGameFlag(GAME_REPLAYING));
    game.Key(KEY_SPACE);
    EXPECT_FALSE(Game_IsLevelLoaded());

    // On a track that was changed since, it would lead through the walls.
    _GameBase.level.attractIndex = 0;
    const auto built = std::filesystem::last_write_time(installation.Resource("Scenes/Ridge/Ridge.vsf"));
    // The replay itself is unchanged; only its time, an hour before that of the scene, makes the
    // game drive it again.
    std::filesystem::last_write_time(installation.Resource("Replays/Demo_1.rpl"), built - std::chrono::hours(1));
    Game_NextAttractReplay();
    EXPECT_TRUE(Game_IsLevelLoaded());
    EXPECT_FALSE(HasGameFlag(GAME_REPLAYING));
}

// The time that another page or a race took is no waiting: a demonstration would take the place of the page he goes back to.
TEST(SavedReplay, TheAttractLoopWaitsAnewWhenThePlayerComesBack)
{
    constexpr uint32_t      minute = 60'000'000;
    const cGameInstallation installation;
    const cGameScope        game(installation);
    OpenMenuPage(PAGE_OPTIONS);
    game.Pass();
    // Setting the start back lets a minute pass without waiting for it. The watch counts in
    // microseconds.
    _GameBase.level.attractWatch.start -= minute;
    PopMenu();
    game.Pass(2);
    EXPECT_FALSE(Game_IsLevelLoaded());

    // From the task bar, while the page wasn't drawn.
    _GameBase.level.attractWatch.start -= minute;
    ISetActiveWindow(_GameBase.system.window);
    game.Pass();
    EXPECT_FALSE(Game_IsLevelLoaded());

    // The page has been shown without a break this time, so the minute counts. Without this step
    // the two checks above would also pass if the loop never started at all.
    _GameBase.level.attractWatch.start -= minute;
    game.Pass();
    EXPECT_TRUE(Game_IsLevelLoaded());
}

TEST(SavedReplay, OneThatIsCutOrOfOtherTrucksIsRefusedAndThePresentOneStays)
{
    cRaceScope race({.opponents = 1});
    race.Drive(650);
    // All files come from the same recording, and the headers differ only in the car of one
    // driver.
    T_REPLAY_HEADER header = Game_DescribeRace();
    SaveWith(PathOf("Good"), header);
    header.drivers[1].car = "Badger";
    SaveWith(PathOf("Other"), header);
    header.drivers[1].car = "..\\..\\Anvil";
    SaveWith(PathOf("Forged"), header);
    const std::string good = race.Read(race.Resource("Replays/Good.rpl"));
    // Cuts off the last 100 bytes, so the file starts well and its fault lies at the end.
    race.Replace("Replays/Cut.rpl", good.substr(0, good.size() - 100));

    for (const char* name : {"Other", "Forged", "Cut", "Missing"})
        EXPECT_FALSE(Game_LoadReplayFile(PathOf(name).c_str())) << name;
    // "Other" is not in this list: its car only fails to match the trucks of the race that is on,
    // which matters when a replay is loaded into it.
    for (const char* name : {"Forged", "Cut", "Missing"})
        EXPECT_FALSE(Game_PlaySavedReplay(PathOf(name).c_str(), false)) << name;
    EXPECT_NE(_GameBase.menu.box, nullptr);
    // After all the refusals the race must still be recording, with the 650 frames it had.
    EXPECT_EQ(Game_GetWorldReplay()->mode, REPLAY_RECORDING);
    EXPECT_EQ(CountReplayFrames(Game_GetWorldReplay()), 650u);

    // The unchanged file is accepted, so the others were refused for what was changed in them.
    EXPECT_TRUE(Game_LoadReplayFile(PathOf("Good").c_str()));
    EXPECT_EQ(CountReplayFrames(Game_GetWorldReplay()), 650u);
}

TEST(Ghost, ARunOfTheAutopilotLeavesNeitherAGhostNorARecord)
{
    cRaceScope race({.mode = GAME_MODE_TIME_TRIAL});
    Game_SwitchCarToAutopilot(Game_LocalPlayer(), true);
    race.Drive(400);
    race.Finish(race.Truck(), 90000);
    // The run does count as a result; only the record and the ghost are withheld. Both are looked
    // for after the level is closed, when they would have been written.
    EXPECT_EQ(_GameBase.race.lastResult.raceTime, 90000u);
    Game_CloseLevel(true);
    EXPECT_EQ(Game_FindBestRecord({.level = "Ridge"}), nullptr);
    EXPECT_FALSE(std::filesystem::exists(race.Resource(GHOST)));
}

TEST(Ghost, TheSecondRunMeetsTheFirstAndOnlyAFasterOneReplacesIt)
{
    cRaceScope race({.mode = GAME_MODE_TIME_TRIAL});
    EXPECT_EQ(Game_GetGhost(), nullptr);
    ASSERT_TRUE(race.DriveToTheEnd());
    const auto time = static_cast<int32_t>(_GameBase.race.lastResult.raceTime);
    // Drives on past the finish by one more chunk, after which the ghost must already be on the
    // disk although the level is still open.
    race.Drive(REPLAY_FRAMES_PER_CHUNK);
    race.Pass();
    EXPECT_TRUE(exists(race.Resource(GHOST))) << "while the results are shown, at which the machine may be turned off";
    Game_RequestRestart();
    ASSERT_STREQ(Game_GetGhost()->name, Game_LocalPlayer()->name);
    EXPECT_EQ(race.Trucks().size(), 1u) << "it can't be hit";

    // The autopilot drives the same way again, so the ghost must stay inside the truck, up to the line.
    const std::string first = race.Read(race.Resource(GHOST));
    // Compares the drawn place of the ghost with the truck's body. Once the race is over for the
    // truck the distance no longer counts, as the two need not stop alike.
    const auto        expectTogether = [&race]
    {
        race.Pass();
        const fvector& ghost = PositionOf(_GameBase.replay.ghost.car->model->relativeMatrix);
        EXPECT_TRUE(IsRaceOverFor(race.Truck()) || FDist(&ghost, &race.Truck()->body->mQ) < 0.15f)
            << "frame " << _GameBase.race.frameCounter;
    };
    race.TakeTheWheel();
    while (!IsRaceOverFor(race.Truck()))
    {
        race.Drive(47);
        // The pause keeps the truck where it is during the pass in expectTogether.
        Game_SetPause(PAUSE_ON);
        expectTogether();
        Game_SetPause(PAUSE_OFF);
    }

    // And in the replay, where its time is moved while it stands.
    t_Window* controls = Game_OpenReplayControlsWindow();
    Game_SetPause(PAUSE_ON);
    for (int chunk = 0; chunk < 4; ++chunk)
    {
        // Sends the button's message straight to the window, so no click has to find its place.
        SendWindowMessage(controls, REPLAY_ITEM_FORWARD, ACT_LMOUSE_UP, nullptr);
        expectTogether();
    }
    Game_RequestRestart();
    // The second run was not faster, so the file must be the same to the byte.
    EXPECT_TRUE(race.Read(race.Resource(GHOST)) == first);

    race.Drive(400);
    // One millisecond less than the first run is enough to replace its ghost.
    race.Finish(race.Truck(), time - 1);
    Game_CloseLevel(true);
    EXPECT_FALSE(race.Read(race.Resource(GHOST)) == first);
}

TEST(Ghost, HasTheWholeRunAndTheTimeOfItsDriver)
{
    cRaceScope      race;
    const T_PLAYER* second = race.AddSecondPlayer();
    // Opens the controls in the middle of a race, plays a little, loads the given file if there is
    // one, and closes them again. None of this may reach the recording from which the ghost is
    // made.
    const auto      watch = [&race](const std::string& file)
    {
        Game_OpenReplayControlsWindow();
        race.Drive(20);
        EXPECT_TRUE(file.empty() || Game_LoadReplayFile(file.c_str()));
        race.Key(KEY_ESCAPE);
    };
    ASSERT_TRUE(race.Launch({.mode = GAME_MODE_TIME_TRIAL}));
    race.Drive(400);
    const std::string older = PathOf("Older");
    ASSERT_TRUE(Game_SaveReplayFile(older.c_str()));

    watch(older);
    race.Drive(400);
    race.Finish(race.Truck(), 70000);
    Game_RequestRestart();
    ASSERT_NE(Game_GetGhost(), nullptr) << "the file hasn't taken the place of the run's first part";
    EXPECT_EQ(_GameBase.replay.ghost.raceTime, 70000u);

    race.Drive(400);
    // An empty name only plays the present recording, without loading a file over it.
    watch("");
    race.Drive(100);
    race.Finish(race.Truck(), 60000);
    race.Finish(second->car, 65000);
    race.Drive(2);
    // The older file is now loaded after the finish but before the restart. The ghost must still
    // be the first driver's run of 60000, neither the second's 65000 nor what the file holds.
    watch(older);
    Game_RequestRestart();
    EXPECT_EQ(_GameBase.replay.ghost.raceTime, 60000u);
}

TEST(Ghost, EveryLengthHasItsOwn)
{
    cRaceScope race;
    // Returns the time of the ghost that this race meets, 0 if there is none, and then finishes
    // with ownTime. The time is copied right after the launch, because a faster run replaces the
    // ghost.
    const auto timeMetIn = [&race](uint8_t laps, int32_t ownTime)
    {
        EXPECT_TRUE(race.Launch({.mode = GAME_MODE_TIME_TRIAL, .laps = laps}));
        const uint32_t time = _GameBase.replay.ghost.raceTime;
        race.Drive(400);
        race.Finish(race.Truck(), ownTime);
        Game_CloseLevel(true);
        return time;
    };
    EXPECT_EQ(timeMetIn(3, 231000), 0u);
    EXPECT_EQ(timeMetIn(1, 80000), 0u);
    // The 240000 of this run is slower and leaves the 231000 in place, while the 79000 below
    // replaces the 80000 of the single lap.
    EXPECT_EQ(timeMetIn(3, 240000), 231000u);
    EXPECT_EQ(timeMetIn(1, 79000), 80000u);
    EXPECT_EQ(timeMetIn(1, 90000), 79000u);

    // Once there was a single file for all.
    std::filesystem::rename(race.Resource("Ghosts/Ridge_Anvil_3_laps.ghost"), race.Resource(GHOST));
    EXPECT_EQ(timeMetIn(3, 240000), 231000u);
    EXPECT_EQ(timeMetIn(1, 95000), 0u);
    EXPECT_EQ(timeMetIn(1, 96000), 95000u);
    EXPECT_EQ(timeMetIn(3, 240000), 231000u);
}

// Of a file from before there were pictures it is taken again.
TEST(Ghost, HasAPictureOfTheTruckAloneAndNothingAroundIt)
{
    const cGameInstallation installation;
    // A picture can only be taken where something is drawn, hence the graphics card as the
    // backend.
    const cGameScope        game(installation, "", DisplayBackend::Card, "640x480x32");
    ASSERT_TRUE(cRaceScope::Launch({.mode = GAME_MODE_TIME_TRIAL}));
    game.Drive(310);
    T_REPLAY_HEADER header = Game_DescribeRace();
    header.raceTime = 80000;
    // The ghost is saved without a picture, so the next launch has to take one.
    header.drivers[0].snapshot.clear();
    MakeEntireDirectory(Game_GetFolder("Resources\\Ghosts"));
    SaveWith(Game_GetFolder("Resources\\Ghosts") + std::string("Ridge_Anvil.ghost"), header);
    ASSERT_TRUE(cRaceScope::Launch({.mode = GAME_MODE_TIME_TRIAL}));
    ASSERT_NE(Game_GetGhost(), nullptr);

    for (const T_PLAYER* player : {static_cast<const T_PLAYER*>(Game_LocalPlayer()), Game_GetGhost()})
    {
        const auto            snapshot = Game_GetSnapshot(player);
        // DXT5 uses 16 bytes for a block of 4 by 4 pixels, one byte for each pixel, so the
        // compressed size is also the number of pixels.
        std::vector<uint32_t> pixels(SNAPSHOT_SIZE);
        ASSERT_EQ(snapshot.size(), SNAPSHOT_SIZE);
        DecompressDXT(snapshot.data(), reinterpret_cast<uint8_t*>(pixels.data()), MODE_DXT5, SNAPSHOT_WIDTH, SNAPSHOT_HEIGHT);
        // The index is the middle of the middle row, and the top byte is the alpha. The truck must
        // be practically opaque there, while the corners are wholly transparent.
        EXPECT_GT(pixels[SNAPSHOT_SIZE / 2 + SNAPSHOT_WIDTH / 2] >> 24, 250u);
        for (const uint32_t corner : {pixels.front(), pixels[SNAPSHOT_WIDTH - 1], pixels.back()})
            EXPECT_EQ(corner >> 24, 0u);
    }
}

TEST(Ghost, ACutOrForgedOneIsNoGhost)
{
    cRaceScope race({.mode = GAME_MODE_TIME_TRIAL});
    race.Drive(310);
    MakeEntireDirectory(Game_GetFolder("Resources\\Ghosts"));
    const std::string path = Game_GetFolder("Resources\\Ghosts") + std::string("Ridge_Anvil.ghost");
    T_REPLAY_HEADER   header = Game_DescribeRace();
    header.raceTime = 80000;
    // A skin that leads out of its folder doesn't cost the ghost: it appears with the skin of the
    // player.
    header.drivers[0].skin = "..\\..\\Secret";
    SaveWith(path, header);
    Game_LoadGhost();
    ASSERT_NE(Game_GetGhost(), nullptr);
    EXPECT_STREQ(_GameBase.replay.ghost.player->objConfig->skin.text, Game_LocalPlayer()->objConfig->skin.text);

    // Keeps only the first 5000 bytes. The ghost that was loaded before must be gone too, and the
    // player gets a notice.
    race.Replace(GHOST, race.Read(race.Resource(GHOST)).substr(0, 5000));
    Game_LoadGhost();
    EXPECT_EQ(Game_GetGhost(), nullptr);
    EXPECT_EQ(_GameBase.menu.notice, GAME_TEXT_REPLAY_UNREADABLE);

    // Unlike the skin, the car can't be replaced by another, so a path in its name refuses the
    // whole ghost.
    header.drivers[0].car = "..\\Vehicules\\Anvil";
    SaveWith(path, header);
    Game_LoadGhost();
    EXPECT_EQ(Game_GetGhost(), nullptr);
}

}
