#include <gtest/gtest.h>

#include "support/race_scope.h"

namespace
{

TEST(SameRace, ARestartRepeatsItWithOrWithoutPictures)
{
    constexpr uint32_t frames = 900;
    cRaceScope         race({.opponents = 3});
    Game_SwitchCarToAutopilot(Game_LocalPlayer(), true);
    race.Drive(frames);
    const std::vector<uint8_t> unseen = race.Snapshot();

    Game_RequestRestart();
    Game_RequestRestart();      // and one during the countdown
    Game_SwitchCarToAutopilot(Game_LocalPlayer(), true);
    for (uint32_t frame = 0; frame < frames; frame += 9)
        race.Drive(9);
    EXPECT_TRUE(race.Snapshot() == unseen);
}

}
