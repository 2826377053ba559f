// Levels: built, raced, restarted and freed.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "support/game_scope.h"
#include "vehicles/world_cars.h"

TEST(Level, ADirectStartCanBeDriven)
{
    const cGameInstallation installation;
    cGameScope              game(installation, "-TRACK 1 -CAR 2 -MODE 2 -NUMAI 3");
    ASSERT_TRUE(Game_IsLevelLoaded());
    const cCar* car = Game_LocalPlayer()->car;
    EXPECT_THAT(TextOf(car->name), testing::StartsWith("Badger"));
    EXPECT_EQ(CountObjectsOfKind(&GameLink.raceWorld->objects, OBJECT_KIND_VEHICLE), 4u);
    EXPECT_EQ(Game_CurrentPage(), nullptr);

    const fvector onTheGrid = car->body->mQ;
    game.Hold(SCAN_UP);
    game.Drive(240);
    EXPECT_LT(FDist(&onTheGrid, &car->body->mQ), 0.3f) << "held by the countdown";
    EXPECT_EQ(car->chassis.mNbWheelContact, 4);
    game.Drive(360);
    EXPECT_GT(car->ForwardSpeed(), 5.0f);
    EXPECT_THAT(cExecScope::boxes, testing::IsEmpty());
}
