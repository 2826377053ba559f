/*
 * Lets the autopilot drive whole races and compares snapshots of the game's state byte for byte.
 * One test repeats a race by restarting it inside the same scope, the other builds the scope anew
 * for each run. The last step writes a hash of the final bytes into the build folder.
 */
#include <gtest/gtest.h>

#include <fstream>

#include "support/folders.h"
#include "support/race_scope.h"

namespace
{

TEST(SameRace, ARestartRepeatsItWithOrWithoutPicturesButTheNextRaceDiffers)
{
    constexpr uint32_t frames = 900;
    cRaceScope         race({.opponents = 3});
    Game_SwitchCarToAutopilot(Game_LocalPlayer(), true);
    race.Drive(frames);
    const std::vector<uint8_t> unseen = race.Snapshot();
    const float                driven = race.Trucks().back()->autopilot.mTotLen;

    Game_RequestRestart();
    Game_RequestRestart();      // and one during the countdown
    Game_SwitchCarToAutopilot(Game_LocalPlayer(), true);
    // The same 900 frames, but in a hundred calls of 9 instead of a single one, so the bytes may
    // not depend on how the frames are grouped.
    for (uint32_t frame = 0; frame < frames; frame += 9)
        race.Drive(9);
    EXPECT_TRUE(race.Snapshot() == unseen);

    // This count is all that the test changes before the restart, so the different distance has to
    // come from it.
    ++Game_LocalPlayer()->categoryConfig->racesEntered;
    Game_RequestRestart();
    Game_SwitchCarToAutopilot(Game_LocalPlayer(), true);
    race.Drive(frames);
    EXPECT_NE(race.Trucks().back()->autopilot.mTotLen, driven);
}

// The hash changes with every truck and track, so none is stored: each build leaves its own, and .ci/run compares them.
TEST(SameRace, OfEightEndsInTheSameBytesWithThePlacesOfTheRaceDistances)
{
    constexpr uint32_t   frames = 40 * 60;      // through three turns
    std::vector<uint8_t> ends[2];
    for (std::vector<uint8_t>& end : ends)
    {
        cRaceScope race({.mode = GAME_MODE_CHAMPIONSHIP, .opponents = 7, .laps = 3});      // a standing start, with damage
        Game_SwitchCarToAutopilot(Game_LocalPlayer(), true);
        race.Drive(frames);
        end = race.Snapshot();
        const auto isAhead = [&](const cCar* car) { return car->autopilot.mRaceTotLen > race.Truck()->autopilot.mRaceTotLen; };
        // The comparison is strict, so the player's own truck, which is in the list as well, is
        // never counted.
        EXPECT_EQ(race.Truck()->race.mCarsAhead, std::ranges::count_if(race.Trucks(), isAhead));
        EXPECT_GT(race.Truck()->autopilot.mRaceTotLen, 500);
    }
    EXPECT_TRUE(ends[0] == ends[1]);
    std::ofstream(BUILD_FOLDER + "/race.hash") << std::hash<std::string>{}({ends[0].begin(), ends[0].end()}) << "\n";
}

}
