// A drone that flies with the player's truck: it stops with him, and lands when he leaves the race.
#include <gtest/gtest.h>

#include "support/fake_drone.h"
#include "support/game_scope.h"

namespace
{
constexpr uint8_t SCAN_A = 30, SCAN_I = 23, SCAN_L = 38, SCAN_W = 17;

class DroneFlight : public testing::Test
{
protected:
    using T_ORDERS = cFakeDrone::T_ORDERS;

    DroneFlight() { installation.Edit("Scripts/Vehicules/Anvil.ini", "DEVICE = 0", "DEVICE = 2"); }

    // As the control task has it, whose passes go on in a pause. A drone that reports nothing for five seconds has lost its battery.
    std::optional<T_ORDERS> Fly(uint32_t passes)
    {
        drone.SendReading({});
        for (; passes > 0; --passes)
        {
            game->Drive(1);
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            UpdateModelLink();
        }
        return drone.TakeOrders();
    }

    std::optional<T_ORDERS> Hold(uint8_t key)
    {
        game->Hold(key);
        const std::optional<T_ORDERS> orders = Fly(15);
        game->Hold(key, false);
        return orders;
    }

    cFakeDrone                drone;
    cGameInstallation         installation;
    std::optional<cGameScope> game;
};
}

TEST_F(DroneFlight, EveryAxisHasAKeyAndAPauseOrTheEndStopsIt)
{
    game.emplace(installation, "-TRACK 1 -CAR 1 -MODE 2 -NUMAI 3 -NOCHECKPOINT");
    ASSERT_TRUE(game->DriveUntil([] { UpdateModelLink(); return !HasGameFlag(GAME_COUNTDOWN); }, 20));
    EXPECT_TRUE(Hold(SCAN_A)->flies);
    EXPECT_GT(Hold(SCAN_I)->lift, 0.5f);
    EXPECT_GT(Hold(SCAN_L)->roll, 0.1f);
    EXPECT_TRUE(Hold(SCAN_W)->stops);
    EXPECT_TRUE(Hold(SCAN_A)->flies);

    game->Hold(SCAN_UP);
    EXPECT_LT(Fly(15)->pitch, -0.4f);
    Game_SetPause(PAUSE_ON);
    EXPECT_EQ(Fly(15), T_ORDERS{.flies = true});
    Game_SetPause(PAUSE_OFF);
    EXPECT_LT(Fly(15)->pitch, -0.4f);
    Game_LocalPlayer()->car->device.SetVehicleDeviceMode(DRIVING_OUT);
    EXPECT_EQ(Fly(15), T_ORDERS{.flies = true});

    Game_LeaveRace();
    EXPECT_EQ(drone.TakeOrders(), T_ORDERS{});
    EXPECT_EQ(Fly(5), std::nullopt);
}
