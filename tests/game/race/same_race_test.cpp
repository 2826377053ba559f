#include <gtest/gtest.h>

#include "support/race_scope.h"

namespace
{

// FNV-1a
uint64_t HashOf(const std::vector<uint8_t>& bytes)
{
    uint64_t hash = 0xCBF29CE484222325;
    for (const uint8_t byte : bytes)
        hash = (hash ^ byte) * 0x100000001B3;
    return hash;
}

// Saved replays and network races rely on every build computing the same bytes. The hash may be renewed after a deliberate change
// to the physics, the autopilot, the rules or the data of Ridge and its trucks, and only when the release, debug and sanitized
// builds all print the same new value. A value that differs between builds or runs is a fault, whatever has changed.
constexpr uint64_t RACE_OF_EIGHT = 0;

TEST(SameRace, EightTrucksEndInTheSameBytesInEveryBuild)
{
    cRaceScope race({.opponents = 7});
    Game_SwitchCarToAutopilot(Game_LocalPlayer(), true);
    ASSERT_TRUE(race.DriveUntil([] { return _GameBase.race.order.finishers.count == 8; }, 150));
    const uint64_t hash = HashOf(race.Snapshot());
    EXPECT_EQ(hash, RACE_OF_EIGHT) << "this build gives 0x" << std::hex << std::uppercase << hash;
}

TEST(SameRace, ARestartRepeatsItWithOrWithoutPictures)
{
    constexpr uint32_t frames = 900;
    cRaceScope         race({.opponents = 3});
    Game_SwitchCarToAutopilot(Game_LocalPlayer(), true);
    race.Drive(frames);
    const std::vector<uint8_t> unseen = race.Snapshot();

    Game_RequestRestart();
    Game_SwitchCarToAutopilot(Game_LocalPlayer(), true);
    for (uint32_t frame = 0; frame < frames; frame += 9)
        race.Drive(9);
    EXPECT_TRUE(race.Snapshot() == unseen);
}

}
