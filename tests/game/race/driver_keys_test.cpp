// What a driver's keys do where a race changes hands or gears.
#include <gtest/gtest.h>

#include "game/system/race_options.h"
#include "support/game_scope.h"
#include "vehicles/autopilot/placement.h"
#include "vehicles/world_cars.h"

namespace
{
constexpr uint8_t SCAN_GEAR_UP = 0x1E, SCAN_CAMERA = 0x2E;

// Returns with the down key still held, so a caller who wants it up must let go of it himself. A
// failed assertion leaves only this helper, and the test goes on.
void BackUp(cGameScope& game)
{
    const cCar* truck = Game_LocalPlayer()->car;
    game.Hold(SCAN_DOWN);
    ASSERT_TRUE(game.DriveUntil([truck] { return truck->ForwardSpeed() < -3; }, 10));
}

void Tap(cGameScope& game, uint8_t key)
{
    game.Hold(key);
    game.Drive(3);
    game.Hold(key, false);
    game.Drive(60);
}
}

TEST(DriverKeys, TheBrakeBrakesAgainOnceTheGearboxIsManual)
{
    const cGameInstallation installation;
    cGameScope              game(installation, "-TRACK 1 -MODE 0");
    const cCar*             truck = Game_LocalPlayer()->car;
    BackUp(game);
    // The gearbox changes over while the truck rolls backwards with the down key held. The key
    // that has driven it back must now let it slow down, from below -3 to above -0.5.
    Game_SetGearboxHelp(Game_LocalPlayer(), false);
    ASSERT_TRUE(game.DriveUntil([truck] { return truck->ForwardSpeed() > -0.5f; }, 10));
    game.Hold(SCAN_DOWN, false);
    Tap(game, SCAN_GEAR_UP);
    game.Hold(SCAN_UP);
    ASSERT_TRUE(game.DriveUntil([truck] { return truck->ForwardSpeed() > 8; }, 10));
    game.Hold(SCAN_UP, false);
    game.Hold(SCAN_DOWN);
    EXPECT_TRUE(game.DriveUntil([truck] { return truck->ForwardSpeed() < 1; }, 4));
}

TEST(DriverKeys, WhoIsOutWhileHeBacksUpOnAHillIsStopped)
{
    const cGameInstallation installation;
    cGameScope              game(installation, "-TRACK 1 -MODE 0");
    cCar*                   truck = Game_LocalPlayer()->car;
    // The place is a quarter of the way through the line's points, which the test takes for a
    // slope.
    const auto              climb = static_cast<uint32_t>(PointsOf(truck->autopilot.mainTrack).size() / 4);
    PlaceCarOnTrack(truck, climb, 0, PLACE_ON_CENTRE, 0);
    BackUp(game);
    // The down key is still held here, so standing still means that neither the key nor the slope
    // moves him any more.
    truck->device.SetVehicleDeviceMode(DRIVING_OUT);
    game.Drive(360);
    EXPECT_LT(std::abs(truck->ForwardSpeed()), 0.1f);
}

TEST(DriverKeys, AWreckStandsOnAHillUntilItIsPushed)
{
    constexpr float         closeBehind = 7;        // metres between the trucks' middles
    const cGameInstallation installation;
    cGameScope              game(installation, "-TRACK 1 -MODE 2 -NUMAI 1 -NOCHECKPOINT -NORESPAWN");
    cCar*                   truck = Game_LocalPlayer()->car;
    cCar*                   wreck = nullptr;
    // With one computer driver there is just one other truck, and the loop keeps whichever is not
    // the player's.
    for (cCar* car : CarsOf(GameLink.raceWorld))
        wreck = car != truck ? car : wreck;
    ASSERT_TRUE(game.DriveUntil([] { return !HasGameFlag(GAME_COUNTDOWN); }, 20));
    const auto climb = static_cast<uint32_t>(PointsOf(truck->autopilot.mainTrack).size() / 4);
    wreck->resultMessage = RACE_MESSAGE_MOTOR;
    PlaceCarOnTrack(wreck, climb, 0, PLACE_ON_CENTRE, 0);
    game.Drive(60);
    const fvector place = wreck->body->mQ;
    // Measured anew at each call from the place where the wreck stood after 60 frames, so both
    // limits below are distances from there.
    const auto    way = [&] { const fvector moved = wreck->body->mQ - place; return FVectorNorm(&moved); };

    // Behind a menu a network race goes on.
    GameLink.flags |= GAME_NETWORK | GAME_PAUSED;
    game.Drive(180);
    GameLink.flags &= ~(GAME_NETWORK | GAME_PAUSED);
    EXPECT_LT(way(), 0.2f);

    PlaceCarOnTrack(truck, climb, 0, PLACE_ON_CENTRE, 0);
    // Both trucks have been put on the same point, so the player's is shifted along its own axis
    // before a frame is driven; otherwise they would stand in each other.
    truck->body->mQ += AxisOf(truck->body->worldMatrix, 1) * closeBehind;
    game.Hold(SCAN_UP);
    game.Drive(360);
    EXPECT_GT(way(), 8);
}

TEST(DriverKeys, CamerasAreHisWhileTheAutopilotDrivesToTheLine)
{
    const cGameInstallation installation;
    cGameScope              game(installation, "-TRACK 1 -MODE 1 -NUMAI 1");
    game.Drive(120);
    const T_XGAME_HANDLER* view   = _GameBase.views.handlers[0];
    const auto*            camera = view->camera;
    // Without this the test could pass for a truck under the player's own control, and prove
    // nothing about the autopilot.
    ASSERT_TRUE(Game_LocalPlayer()->car->autopilotDrives || Game_LocalPlayer()->car->flags & DYNOBJ_AUTOPILOT);
    Tap(game, SCAN_CAMERA);
    EXPECT_NE(view->camera, camera);
}
