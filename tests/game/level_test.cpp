// Levels: built, raced, restarted and freed.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "game/level/level_windows.h"
#include "game/system/race_options.h"
#include "sound/acoustics.h"
#include "sound/sound.h"
#include "support/game_scope.h"
#include "vehicles/autopilot/placement.h"
#include "vehicles/world_cars.h"
#include "vision/file/object_properties.h"
#include "vision/scene/fog.h"
#include "vision/scene/scene.h"

// Loads levels through the real game, by command line options or by Game_LaunchLevel, and checks
// what the load has left in GameLink, _GameBase and the players. Tests move time on with Drive and
// Pass, as little happens between two checks otherwise. The installation is declared before the
// game, so it is destroyed after it, and files are changed before the game that is to read them
// starts. Grid and DistanceToMarker serve the tests that look at starting places.
TEST(Level, ADirectStartCanBeDriven)
{
    const cGameInstallation installation;
    cGameScope              game(installation, "-TRACK 1 -CAR 2 -MODE 2 -NUMAI 3");
    ASSERT_TRUE(Game_IsLevelLoaded());
    const cCar* car = Game_LocalPlayer()->car;
    EXPECT_THAT(TextOf(car->name), testing::StartsWith("Badger"));
    // Three computer drivers and the player.
    EXPECT_EQ(CountObjectsOfKind(&GameLink.raceWorld->objects, OBJECT_KIND_VEHICLE), 4u);
    EXPECT_EQ(Game_CurrentPage(), nullptr);

    const fvector onTheGrid = car->body->mQ;
    game.Hold(SCAN_UP);
    // The key is already down during these frames, so standing still shows that the countdown
    // holds the truck. After 360 more the same key has to have moved it.
    game.Drive(240);
    EXPECT_LT(FDist(&onTheGrid, &car->body->mQ), 0.3f) << "held by the countdown";
    EXPECT_EQ(car->chassis.mNbWheelContact, 4);
    game.Drive(360);
    EXPECT_GT(car->ForwardSpeed(), 5.0f);
    EXPECT_THAT(cExecScope::boxes, testing::IsEmpty());
}

TEST(Level, WhatIsPressedWhileItLoadsIsForNobody)
{
    const cGameInstallation installation;
    cGameScope              game(installation);
    // Both events are queued before the launch. If they outlived the load, the passes below would
    // hand them to the level, where a click could pause it.
    for (const uint16_t action : {ACT_LMOUSE_DOWN, ACT_LMOUSE_UP})
        PostMouseEvent(action, 9, 9, 0);
    ASSERT_TRUE(Game_LaunchLevel(Game_ChosenRace(), STAGE_RACE, false));
    game.Pass(2);
    EXPECT_FALSE(Game_IsPaused());
}

// Each run finds what the one before has left: the player's choices, whatever the command line has asked for since.
TEST(Level, ADirectStartLeadsToItsTrackAndLeavesThePlayersChoicesAlone)
{
    // One installation for all runs, while each run has a game of its own. What a run stores would
    // therefore reach the next one, which is what the test looks for.
    const cGameInstallation installation;
    // The order matters: the run with -CAR 1 alone follows the championship and has to be back at
    // a plain race on Ridge.
    const struct
    {
        const char* options;
        T_GAME_MODE mode;
        const char* event;
    } starts[] = {
        {"-TRACK 1 -CAR 1 -MODE 11 -NOSOUND", GAME_MODE_AUTOPILOT, "Ridge"}, {"-TRACK 1 -CAR 1", GAME_MODE_RACE, "Ridge"},
        {"-TRACK 1 -MODE 4", GAME_MODE_CHAMPIONSHIP, "RidgeCup"},            {"-CAR 1", GAME_MODE_RACE, "Ridge"},
        {"-TRACK 2", GAME_MODE_RACE, "Tarn"},
    };
    for (const auto& [options, mode, event] : starts)
    {
        const cGameScope game(installation, options);
        EXPECT_EQ(GameLink.mode, mode) << options;
        EXPECT_EQ(_GameBase.race.setup.event, event) << options;
        // Holds even for -TRACK 2, where the race that runs is on Tarn while the stored choice
        // remains Ridge.
        EXPECT_EQ(std::tuple(Game_ChosenRace().mode, Game_ChosenRace().event), std::tuple(GAME_MODE_RACE, "Ridge")) << options;
        // The autopilot run is the one with -NOSOUND, so its mode stands in for that option. The
        // next check shows that the silence does not reach the player's own volume.
        EXPECT_EQ(SoundManager.masterVolume == 0.0f, mode == GAME_MODE_AUTOPILOT);
        EXPECT_GT(Game_LocalPlayer()->soundVolume, 0) << options;
    }
}

namespace
{
// Sorted by starting position, so that in a race without gaps the index is the position and the
// last entry is the hindmost car.
std::vector<const cCar*> Grid()
{
    std::vector<const cCar*> cars;
    for (const cCar* car : CarsOf(GameLink.raceWorld))
        cars.push_back(car);
    std::ranges::sort(cars, {}, [](const cCar* car) { return car->player->startPosition; });
    return cars;
}

// Positions count from 0. The list entry leads to a name node, whose data is the marker object,
// and the distance is measured from there to the body's centre position.
float DistanceToMarker(const cCar* car, uint32_t position)
{
    FMATRIX marker;
    GetObjectPlacement(static_cast<t_object*>(static_cast<T_NAME_NODE*>(StepListEntries(&_GameBase.level.startMarkers, position))->data),
                       &marker);
    return FDist(&PositionOf(marker), &car->body->mQ);
}
}

TEST(Level, EveryRestartPutsEverybodyOnHisOwnMarkerRepaired)
{
    const cGameInstallation installation;
    cGameScope              game(installation, "-TRACK 1 -MODE 1 -NUMAI 99");
    // The first round looks at the start itself, the next two at what a restart has made of the
    // mess left by the round before.
    for (int restart = 0; restart < 3; ++restart)
    {
        const std::vector<const cCar*> grid = Grid();
        // The option asks for 99 opponents, so this also checks that the field is cut to
        // MAX_RACERS with the player among them, on the last place.
        ASSERT_EQ(grid.size(), MAX_RACERS);
        EXPECT_EQ(grid.back(), Game_LocalPlayer()->car);
        for (uint32_t position = 0; position < grid.size(); ++position)
            EXPECT_LT(DistanceToMarker(grid[position], position), 0.5f) << "restart " << restart << ", position " << position;
        EXPECT_EQ(grid.back()->chassis.damage[DAMAGE_CHASSIS], 0.0f);
        EXPECT_TRUE(HasGameFlag(GAME_COUNTDOWN));

        // Long enough to outlast the countdown, so that the first truck has left its marker and
        // the next round has something to put back.
        game.Drive(420);
        EXPECT_GT(DistanceToMarker(grid[0], 0), 1.0f);
        // Set by hand, as a drive of this length need not damage anything. The zero expected at
        // the top of the next round then proves the repair.
        Game_LocalPlayer()->car->chassis.damage[DAMAGE_CHASSIS] = 0.5f;
        Game_RequestRestart();
    }
}

TEST(Level, TheModeDecidesWhoRacesByWhichRules)
{
    struct T_CASE
    {
        const char* options;
        size_t      cars;
        uint32_t    laps;
        bool        countdown, damage, checkpoints;
    };
    // The number of cars includes the player: two opponents make 3. Mode 0 and mode 5 leave him
    // alone despite -NUMAI 2, mode 3 has its own 2 cars and 2 laps despite -LAPS 5, and modes 0
    // and 2 drop the damage that -DAMAGES 1 asks for.
    const T_CASE cases[] = {
        {"-MODE 0", 1, 5, false, false, false}, {"-MODE 1 -NOCHECKPOINT", 3, 5, true, true, false},
        {"-MODE 2", 3, 5, true, false, true},   {"-MODE 3", 2, 2, true, true, true},
        {"-MODE 4", 3, 5, true, true, true},    {"-MODE 5", 1, 5, true, true, true},
    };
    for (const T_CASE& each : cases)
    {
        // A new installation for each case, so that no mode finds anything stored by the one
        // before.
        const cGameInstallation installation;
        const cGameScope        game(installation, std::string("-TRACK 1 -NUMAI 2 -LAPS 5 -DAMAGES 1 ") + each.options);
        EXPECT_EQ(std::tuple(Grid().size(), GameLink.laps, HasGameFlag(GAME_COUNTDOWN), HasRaceOption(RACE_DAMAGE),
                             GameLink.checkpointRacing),
                  std::tuple(each.cars, each.laps, each.countdown, each.damage, each.checkpoints)) << each.options;
        EXPECT_STREQ(TextOf(_GameBase.level.name), "Ridge");
    }
}

// Whatever paints the people choose. The table gives the seven all but one of the eight.
TEST(Level, NoTwoTrucksOfASmallRaceLookTheSame)
{
    const cGameInstallation installation;
    const cGameScope        game(installation, "-NUMAI 7");
    // The first and the last choice are the same, so the paints are also dealt out anew after
    // other choices in the same game.
    for (const auto& [car, skin] : {std::pair{"Badger", "Green"}, {"Anvil", "Blue"}, {"Anvil", "Red"}, {"Badger", "Green"}})
    {
        Game_SetPlayerCar(Game_LocalPlayer(), car);
        ASSERT_TRUE(Game_SetPlayerSkinByName(Game_LocalPlayer(), skin));
        ASSERT_TRUE(Game_LaunchLevel(Game_ChosenRace(), STAGE_RACE, false));
        std::set<std::string> looks;
        for (const cCar* truck : CarsOf(GameLink.raceWorld))
            looks.insert(TextOf(truck->player->objConfig->car) + std::string(TextOf(truck->player->objConfig->skin)));
        // Seven opponents and the player. The set drops equal pairs of truck and skin, so a size
        // of 8 means that no two look alike.
        EXPECT_EQ(looks.size(), 8u) << car << skin;
        EXPECT_THAT(looks, testing::Each(testing::Not(testing::StartsWith("Cinder")))) << "it would boost past the others";
    }
}

TEST(Level, MedalTimesFollowTheLaps)
{
    const cGameInstallation installation;
    // The script has one lap time, 60000, yet three are expected: the other two, 62000 and 65000,
    // have to be worked out by the game.
    installation.Replace("Scripts/Levels/Ridge.ini",
                         "[World]\nSCENE=Ridge\\Ridge\n[Ref_Times]\nREF_LAP=0,60000\nREF_RACE=0,180000\nREF_RACE=1,210000\n");
    const cGameScope game(installation, "-TRACK 1 -MODE 2 -LAPS 1 -NUMAI 0");
    EXPECT_THAT(_GameBase.race.medalTimes.lap, testing::ElementsAre(60000, 62000, 65000));
    // The race times in the script are meant for more than one lap. With -LAPS 1 the best falls
    // from 180000 to 90000, which is still above the lap time of 60000.
    EXPECT_THAT(_GameBase.race.medalTimes.race, testing::ElementsAre(90000, 97000, 105000)) << "with the standing start";
}

TEST(Level, TrafficDrivesBothWaysBehindTheRacersNumbersAndComesBackOutOfSight)
{
    const cGameInstallation installation;
    // Has to be edited before the game below starts, which reads it.
    installation.Edit("Scripts/Games/HVN.ini", "LEVELS = Ridge", "TRAFFIC = Badger\nLEVELS = Ridge");
    cGameScope game(installation, "-TRACK 1 -MODE 2 -NUMAI 2");
    int        oncoming = 0, traffic = 0;
    for (const cCar* car : Grid())
    {
        // Each comparison adds 0 or 1. Half of the 16 traffic cars have to run against the
        // direction of the race.
        traffic += car->autopilot.mMode == AUTOPILOT_TRAFFIC;
        oncoming += car->autopilot.mDirection < 0;
    }
    EXPECT_EQ(std::pair(traffic, oncoming), std::pair(16, 8));
    // Positions 0 and 1 belong to the two opponents. A larger number would mean that traffic was
    // counted in before the player.
    EXPECT_EQ(Game_LocalPlayer()->startPosition, 2);

    const cAutoPilot& player = Game_LocalPlayer()->car->autopilot;
    // Reads the player's and the cars' track points afresh at each call, so it can be used before
    // and after driving. Without any traffic it returns infinity.
    const auto        nearest = [&player]
    {
        float distance = INFINITY;
        for (const cCar* car : CarsOf(GameLink.raceWorld))
            if (car->autopilot.mMode == AUTOPILOT_TRAFFIC)
                distance = std::min(distance, TrackDistance(player.track, player.point, car->autopilot.point));
        return distance;
    };
    ASSERT_TRUE(game.DriveUntil([] { return !HasGameFlag(GAME_COUNTDOWN); }, 10));
    EXPECT_GT(nearest(), 100) << "the way is free for the start";

    // Puts all the traffic on one spot, a lap less 300 ahead of the player, which on a circuit is
    // 300 behind him. Cars left there would fail the check below, so they have to be placed anew
    // farther off.
    for (cCar* car : CarsOf(GameLink.raceWorld))
        if (car->autopilot.mMode == AUTOPILOT_TRAFFIC)
            PlaceCarOnTrack(car, FindPointAtDistance(player.track, player.point, player.track->length - 300)->index, 0, PLACE_ON_CENTRE, 0);
    game.Drive(60);
    EXPECT_GT(nearest(), 300);
}

TEST(Level, WhatIsMissingOrDamagedGivesABoxOverTheHomePage)
{
    // A null text leaves the file missing, any other text replaces it. The scene Anvil\Anvil can
    // be read but belongs to a truck, so it fails as a level for another reason than a missing
    // file.
    const std::pair<const char*, const char*> damages[] = {
        {"Scripts/Levels/Ridge.ini", nullptr},     {"Scripts/Levels/Ridge.ini", "[World]\nSCENE=Nowhere\\Nowhere\n"},
        {"Scenes/Ridge/Ridge.vsf", "not a scene"}, {"Scripts/Levels/Ridge.ini", "[World]\nSCENE=Anvil\\Anvil\n"},
        {"Scripts/Vehicules/Anvil.ini", nullptr},  {"Scripts/Vehicules/Anvil.ini", "[Vehicule]\nTYPE=PLANE\n"},
        {"Scenes/Anvil/Anvil.vsf", "not a scene"},
    };
    for (const auto& [file, text] : damages)
    {
        const cGameInstallation installation;
        // Also asserts that the file was there. A misspelt path would otherwise leave the
        // installation whole and test nothing.
        ASSERT_TRUE(std::filesystem::remove(installation.Resource(file))) << file;
        if (text)
            installation.Replace(file, text);
        cGameScope     game(installation);
        // Taken before the launch, to see that the failure leads back to the same page.
        const uint32_t home = Game_CurrentPageId();

        EXPECT_FALSE(Game_LaunchLevel(Game_ChosenRace(), STAGE_RACE, false)) << file;
        game.Pass(2);
        EXPECT_FALSE(Game_IsLevelLoaded());
        EXPECT_NE(_GameBase.menu.box, nullptr) << file;
        game.Key(KEY_ENTER);
        EXPECT_EQ(_GameBase.menu.box, nullptr);
        EXPECT_EQ(Game_CurrentPageId(), home);
        // The message belongs in the game's own menu box, checked above, and not among the boxes
        // recorded here.
        EXPECT_THAT(cExecScope::boxes, testing::IsEmpty()) << file;
    }
}

TEST(Level, OpponentsWithoutATruckLeaveTheirPlacesToOthers)
{
    const cGameInstallation installation;
    // Badger is one of the trucks that opponents drive. With its script gone the field must still
    // be three opponents and the player.
    std::filesystem::remove(installation.Resource("Scripts/Vehicules/Badger.ini"));
    const cGameScope game(installation, "-TRACK 1 -CAR 1 -MODE 1 -NUMAI 3");
    EXPECT_EQ(Grid().size(), 4u);
}

TEST(Level, TwentyRacesInARowLeaveNothingBehind)
{
    const cGameInstallation installation;
    cGameScope              game(installation, "-NUMAI 2");
    const auto race = [&game](uint32_t number)
    {
        // Even numbers run a time trial and odd ones a race, so the two runs before the
        // measurement cover both modes.
        Game_SetPlayerGameMode(Game_LocalPlayer(), number % 2 ? GAME_MODE_RACE : GAME_MODE_TIME_TRIAL);
        // In a lambda a failed assertion leaves just the lambda, so the test goes on with the next
        // race.
        ASSERT_TRUE(Game_LaunchLevel(Game_ChosenRace(), STAGE_RACE, false));
        game.Drive(30);
        // Restarted in mid race, so that the count covers what a restart allocates as well as a
        // plain load and leave.
        Game_RequestRestart();
        game.Drive(2);
        Game_LeaveRace();
        game.Pass(2);
    };
    // Free memory of two kinds and the lengths of the texture, scene and script lists. Less memory
    // or a longer list after more races means that something was not freed.
    const auto inUse = []
    {
        KillParticules();       // their pool grows for a while, up to what the largest system needs
        InitParticules();
        return std::tuple(AvailableMem(MEM_MAIN), AvailableMem(MEM_SOUND), CountListEntries(&_PicassoBase->textures),
                          CountListEntries(&_VisionBase.scenes), CountListEntries(&_ResourceBase.scripts));
    };

    // The first ones load fonts and pictures that stay.
    race(0);
    race(1);
    const auto before = inUse();
    // Counts on from the two races already run: 18 more, or just 2 under the address checker.
    for (uint32_t number = 2; number < (ADDRESS_CHECKER ? 4 : 20); ++number)
        race(number);
    EXPECT_EQ(inUse(), before);
    EXPECT_NE(Game_CurrentPage(), nullptr);
}

TEST(Level, LocalPlayersShareTheScreenAndTheLastWindowEndsTheLevel)
{
    const cGameInstallation installation;
    cGameScope              game(installation, "-NUMAI 1");
    T_PLAYER*               first = Game_LocalPlayer();
    T_PLAYER*               others[] = {Game_CreateNewLocalPlayer("Ada", 4, 0), Game_CreateNewLocalPlayer("Bo", 4, 0)};
    // The count and the three slots have to be set before the launch, which lays out one window
    // for each player.
    first->localPlayers = 3;
    Game_SetActivePlayer(first, 0);
    Game_SetActivePlayer(others[0], 1);
    Game_SetActivePlayer(others[1], 2);
    ASSERT_TRUE(Game_LaunchLevel(Game_ChosenRace(), STAGE_RACE, false));
    game.Pass();

    // Quarters of a 1024 by 768 screen, given as x, y, width and height. With three players the
    // lower right one stays empty.
    const int16_t places[][4] = {{0, 0, 512, 384}, {512, 0, 512, 384}, {0, 384, 512, 384}};
    for (uint32_t slot = 0; slot < 3; ++slot)
    {
        const T_RPOS& rect = _GameBase.level.windows[slot]->rect;
        EXPECT_THAT(places[slot], testing::ElementsAre(rect.x, rect.y, rect.w, rect.h));
        EXPECT_EQ(_GameBase.views.handlers[slot]->car, _GameBase.players.active[slot]->car);
        // The single opponent has position 0, so the player in slot 0 starts from 1 and the one in
        // slot 2 from 3.
        EXPECT_EQ(_GameBase.players.active[slot]->startPosition, slot + 1);
    }
    // Out of order on purpose, so that closing slot 0 first does not end the level for the others.
    // The check comes before each closing, and the last one alone may unload it.
    for (const uint32_t slot : {0, 2, 1})
    {
        EXPECT_TRUE(Game_IsLevelLoaded());
        SendWindowMessage(_GameBase.level.windows[slot], 0, ACT_TERMINATE, nullptr);
        game.Pass(2);
    }
    EXPECT_FALSE(Game_IsLevelLoaded());
    EXPECT_NE(Game_CurrentPage(), nullptr);
}

TEST(Level, WhatAnEditorSavesIsThereAtTheNextLoad)
{
    const cGameInstallation installation;
    const cGameScope        game(installation, "-TRACK 2 -NUMAI 0");
    const T_MEDAL_TIMES     medals = _GameBase.race.medalTimes;
    T_LEVEL_CAMERA&         camera = _GameBase.level.cameras[1];
    // Copied as text, because the camera reference above points into the level that the second
    // launch replaces.
    const std::string       name   = camera.object->name;
    camera.kind       = LEVEL_CAMERA_STATIC;
    camera.lapControl = LAPS_ODD;
    camera.maxFov     = 77000;
    camera.target     = {1.5f, -2.0f, 3.25f};
    *_GameBase.level.scene->fog = {FOG_KIND_DENSITY, 0.0000125f, 0.0f, 0xFF123456};
    // A copy to compare with after the reload. The next check makes sure that the bloom is not
    // zero, in which case the comparison would say little.
    const T_BLOOM bloom = _VisionBase.postProcess.bloom;
    EXPECT_GT(bloom.intensity, 0) << "the option shows something";
    constexpr uint8_t TRIED = 13;
    // Changed in memory but not covered by the three writes below, so the reload has to bring back
    // the old surface.
    FirstOf(_GameBase.level.scene->materials)->surface = TRIED;
    ASSERT_TRUE(Game_WriteLevelCameras() && Game_WriteLevelWorld() && Game_WriteLevelReverb());

    // -TRACK 2 does not alter the player's own choice, which is still Ridge. Without this line the
    // launch would load another level than the one just saved.
    AllocString(&Game_LocalPlayer()->categoryConfig->event, "Tarn");
    ASSERT_TRUE(Game_LaunchLevel(Game_ChosenRace(), STAGE_RACE, false));
    const T_LEVEL_CAMERA* read = Game_FindLevelCamera(name.c_str());
    // The camera at index 1 has number 2, as the numbers start from 1.
    EXPECT_EQ(std::tuple(read->kind, read->lapControl, read->maxFov, read->target.z, read->number),
              std::tuple(LEVEL_CAMERA_STATIC, LAPS_ODD, 77000, 3.25f, 2));
    EXPECT_NE(read->point, nullptr);
    EXPECT_FLOAT_EQ(_GameBase.level.scene->fog->density, 0.0000125f);
    EXPECT_EQ(_GameBase.level.scene->fog->colour, 0xFF123456);
    EXPECT_EQ(_VisionBase.postProcess.bloom.brightPass, bloom.brightPass);
    EXPECT_EQ(_GameBase.race.medalTimes.lap[MEDAL_GOLD], medals.lap[MEDAL_GOLD]) << "the other sections stay";
    EXPECT_NE(FirstOf(_GameBase.level.scene->materials)->surface, TRIED) << "which the surface editor saves";
}

TEST(Level, AReverbZoneKeepsItsSettings)
{
    const cGameInstallation installation;
    const cGameScope        game(installation, "-TRACK 1 -NUMAI 0");
    t_scene*                scene = _GameBase.level.scene;
    auto*                   gate  = static_cast<t_object*>(FindResourceInTree(scene->root.subResources.head, "Check01"));
    // Turns an ordinary object of the scene into a reverb zone, so the test needs no scene made
    // for it.
    const std::string       properties = "[COLLISION]\nEVENT=REVERB\n";
    SetObjectUserProperties(scene, gate, properties.c_str(), static_cast<uint32_t>(properties.size()));
    // Reads the zones again from the script without loading the level anew, so the gate keeps its
    // properties. Each call frees the zones first, so a preset from an earlier call must not be
    // used after it.
    const auto readZone = []
    {
        Game_FreeLevelReverb();
        t_Script* script = Game_OpenLevelScript("Ridge");
        Game_ReadLevelReverb(script);
        RemoveResource(script);
        return _GameBase.level.reverbZones[0].preset;
    };

    T_SOUND_ACOUSTICS* preset = readZone();
    SetAcousticDecayTime(preset, 7.5f);
    preset->zoneRolloff = 2.0f;
    ASSERT_TRUE(Game_WriteLevelReverb());
    // Replaces the pointer, since the zones were freed and read again. What follows can only come
    // from the file.
    preset = readZone();
    // The two changed values come from the script, while the box shape and its size come from the
    // gate.
    EXPECT_EQ(std::tuple(preset->decayTime, preset->zoneRolloff, preset->zoneMode, preset->sizeX),
              std::tuple(7.5f, 2.0f, ZONE_BOX, gate->halfExtents.x));

    // Sends the gate's handler the gate itself as value, which stands for a touch without having
    // to drive there.
    SetHandlerValue(gate->eventHandler, reinterpret_cast<uintptr_t>(gate), 0);
    EXPECT_EQ(SoundManager.activeAcoustics, preset);
}

TEST(Level, FromThePreviewThroughAFreeRunAndADemonstrationToTheRace)
{
    const cGameInstallation installation;
    cGameScope              game(installation, "-NUMAI 1 -MODE 2");
    ASSERT_TRUE(Game_LaunchLevel(Game_ChosenRace(), STAGE_PREVIEW, true));
    // One pointer for all the stages below, which use the same truck without loading the level
    // again.
    const cCar* car = Game_LocalPlayer()->car;
    // Drives 600 frames with no key held, so speed can come only from the autopilot. That also
    // outlasts a countdown: in the first test a truck with the key held is moving after as many
    // frames.
    const auto  drivesByItself = [&]
    {
        game.Drive(600);
        return car->ForwardSpeed() > 5.0f;
    };
    EXPECT_NE(Game_CurrentPage(), nullptr);
    EXPECT_TRUE(drivesByItself());

    // Changes the stage within the loaded level. The menu page has to go and the truck has to wait
    // for its driver.
    Game_InitLevelObjects(STAGE_FREE_RUN, true);
    EXPECT_EQ(Game_CurrentPage(), nullptr);
    EXPECT_FALSE(HasGameFlag(GAME_COUNTDOWN) || GameLink.checkpointRacing);
    EXPECT_FALSE(drivesByItself());

    // The same message that a release of the mouse on the demonstration button would send, so the
    // autopilot takes over again.
    SendWindowMessage(_GameBase.level.windows[0], IN_GAME_DEMO, ACT_LMOUSE_UP, nullptr);
    EXPECT_TRUE(drivesByItself());

    // The checks follow without a frame in between, so the restart has to be done when this
    // returns.
    Game_RequestRestart();
    EXPECT_TRUE(HasGameFlag(GAME_COUNTDOWN) && HasGameFlag(GAME_FEEDBACK) && GameLink.checkpointRacing);
    EXPECT_EQ(_GameBase.views.handlers[0]->view, VIEW_PLAYER);
    EXPECT_FALSE(drivesByItself());
}

TEST(Level, ANetworkPlayerStartsOnAStoredTruckUntilHisOwnIsLoaded)
{
    const cGameInstallation installation;
    cGameScope              game(installation, "-TRACK 1 -CAR 1 -NUMAI 1 -MODE 8");
    T_PLAYER*               computer = FirstCarOf(GameLink.raceWorld)->player;
    T_PLAYER*               guest    = Game_CreateNewPlayer(&_GameBase.players.network, "Guest", 4, 0);
    guest->netId = 1;
    Game_UpdatePlayerObjConfig(guest, "..\\Nowhere", "Red");      // stands for the category's first truck
    // Takes the opponent out of the next start, which frees his truck to stand in for the guest's.
    _GameBase.race.setup.computerDrivers = 0;
    GameLink.flags |= GAME_NETWORK;
    GameLink.raceOptions &= ~RACE_NETWORK_COLLISIONS;
    ASSERT_STREQ(TextOf(computer->objConfig->car), "Badger");
    // Kept because the guest's car pointer changes once his own truck is there, and the end of the
    // test asks where this one went.
    cCar* standIn = computer->car;
    {
        // The block gives the display back before the wait below, so that the loop does not sleep
        // while holding it.
        const cSemaphoreLock display(&_ExecBase.display);
        Game_RestartLevel();
        EXPECT_EQ(guest->car, standIn);
    }

    // The loop does nothing but sleep, so the flag has to be set from another thread when the
    // truck has been exchanged.
    while (!HasGameFlag(GAME_CAR_EXCHANGED))
        ESleep(1);
    const cSemaphoreLock display(&_ExecBase.display);
    EXPECT_THAT(TextOf(guest->car->name), testing::StartsWith("Anvil"));
    // The new truck has to take over the guest's place on the grid, not just his name.
    EXPECT_LT(DistanceToMarker(guest->car, guest->startPosition), 0.5f);
    // The borrowed truck goes back to the computer player and out of the race into the store
    // world.
    EXPECT_EQ(std::tuple(standIn->player, standIn->node->scene, standIn->device.playerKind),
              std::tuple(computer, GameLink.storeWorld, PLAYER_COMPUTER));
    game.Drive(30);
    // Cleared before the game is torn down, so that it does not end as a network game.
    GameLink.flags &= ~GAME_NETWORK;
}
