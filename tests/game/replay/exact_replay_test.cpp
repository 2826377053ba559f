// A replay must run the race again to the last bit. Positions alone would prove nothing, since the stored poses hide every drift:
// so the whole simulated state is held against the next snapshot, before that is restored.
#include <gtest/gtest.h>

#include "support/race_scope.h"

namespace
{

constexpr uint8_t SCAN_R = 0x13;

// The race's clocks, which stand still in a replay.
struct T_CLOCKS
{
    uint32_t currentLap, lapBest;
    int32_t  timeLeft, raceTime;
};

// Between the world as it is and the snapshot; empty when there is none.
std::string FirstDifference(std::span<const uint8_t> snapshot)
{
    const std::vector<uint8_t> now = cRaceScope::Snapshot();
    // The snapshot must be at least as long as the present state, since only the end of the latter
    // stops the search.
    auto offset = static_cast<size_t>(std::mismatch(now.begin(), now.end(), snapshot.begin()).first - now.begin());
    if (offset == now.size())
        return "";
    // A snapshot starts with the states of the objects in the order of this list. Taking off each
    // size turns the offset into one within its object: with sizes of 100 and 200, offset 150 is
    // byte 50 of the second. What is left after the last object belongs to the game itself.
    for (const T_OBJECT_NODE* node : GameLink.raceWorld->objects)
    {
        if (offset < node->object->GetStateSize())
            return FormatText("byte %zu of %s", offset, node->name);
        offset -= node->object->GetStateSize();
    }
    return FormatText("byte %zu of the game's state", offset);
}

// Sits before the world's own hook.
class cDriftWatch
{
public:
    // The hook is a plain function pointer, so the lambda can't capture anything and finds its
    // object through s_watch. Hence only one watch can work at a time, and it must be made after
    // the race and destroyed before it.
    cDriftWatch()
    {
        s_watch = this;
        m_hook = std::exchange(GameLink.raceWorld->beforeStep, [] { s_watch->BeforeStep(); });
    }
    ~cDriftWatch() { GameLink.raceWorld->beforeStep = m_hook; }

    // Returns the chunks that were compared.
    uint32_t Play(uint32_t fromMilliseconds, uint32_t stepsPerFrame)
    {
        t_Replay* replay = Game_GetWorldReplay();
        Game_PlayWorldReplay();
        SeekReplayTime(replay, fromMilliseconds);
        // The seek has to be carried out now, because m_firstChunk is taken from replay->current
        // below.
        ApplyReplayRequest(replay);
        // A replay that loops would not leave REPLAY_PLAYING, and the loop below would not end.
        replay->loopPlayback = false;
        GameLink.stepsPerFrame = stepsPerFrame;
        m_firstChunk = replay->current;
        m_compared = 0;
        while (replay->mode == REPLAY_PLAYING)
            cGameScope::Drive(20);
        return m_compared;
    }

private:
    // Acts only at the first frame of a chunk, where the snapshots belong. The comparison must
    // come before m_hook, which goes on to the world's own work. The chunk at which playback began
    // is left out, since its state comes from the seek and not from steps that were simulated.
    void BeforeStep()
    {
        const t_Replay* replay = Game_GetWorldReplay();
        if (replay->frame == 0 && replay->mode == REPLAY_RECORDING)
            KeepClocks();
        else if (replay->frame == 0 && replay->mode == REPLAY_PLAYING && replay->current != m_firstChunk)
            Compare(replay);
        m_hook();
    }

    // Adds one row for each chunk, so that the row's index is the chunk's number. This holds only
    // if the watch was there from the start of the recording.
    void KeepClocks()
    {
        m_clocks.emplace_back();
        for (const cCar* car : cRaceScope::Trucks())
            m_clocks.back().push_back({car->race.mCurrentLap, car->race.mLapBest, car->race.mTimeLeft, car->race.mRaceTime});
    }

    // The clocks are part of the snapshot but don't run in a replay, so the recorded ones are put
    // into the trucks first; otherwise they would show up as drift. The trucks must come in the
    // same order as in KeepClocks, and at() throws if a chunk has no row.
    void Compare(const t_Replay* replay)
    {
        const T_CLOCKS* clocks = m_clocks.at(replay->current).data();
        for (cCar* car : cRaceScope::Trucks())
        {
            std::tie(car->race.mCurrentLap, car->race.mLapBest, car->race.mTimeLeft, car->race.mRaceTime) =
                std::tie(clocks->currentLap, clocks->lapBest, clocks->timeLeft, clocks->raceTime);
            ++clocks;
        }
        EXPECT_EQ(FirstDifference(GetReplaySnapshot(replay, replay->current)), "") << "before chunk " << replay->current;
        ++m_compared;
    }

    static inline cDriftWatch*         s_watch;
    void                             (*m_hook)();
    std::vector<std::vector<T_CLOCKS>> m_clocks;        // by chunk and truck
    uint16_t                           m_firstChunk = 0;
    uint32_t                           m_compared = 0;
};

// Releases its keys at the end, so that each call starts with none of the earlier ones held.
void HoldOnly(cRaceScope& race, std::initializer_list<uint8_t> keys, uint32_t frames)
{
    for (const uint8_t key : keys)
        race.Hold(key);
    race.Drive(frames);
    for (const uint8_t key : keys)
        race.Hold(key, false);
}

TEST(ExactReplay, OfEightTrucksWithKeysACrashAndARespawn)
{
    cRaceScope  race({.mode = GAME_MODE_CHAMPIONSHIP, .opponents = 7, .laps = 3});      // a standing start, with damage
    cDriftWatch watch;
    const cCar* truck = race.Truck();
    HoldOnly(race, {SCAN_UP}, 700);
    HoldOnly(race, {SCAN_UP, SCAN_LEFT}, 25);
    HoldOnly(race, {SCAN_UP}, 250);
    HoldOnly(race, {SCAN_DOWN, SCAN_RIGHT}, 170);
    ASSERT_GT(*std::max_element(truck->chassis.damage, truck->chassis.damage + DAMAGE_TOTAL), 0.0f) << "it has hit something";
    HoldOnly(race, {SCAN_R}, 5);
    ASSERT_GT(truck->chassis.mNoColCnt, 0) << "it was respawned";
    HoldOnly(race, {SCAN_UP, SCAN_RIGHT}, 60);
    HoldOnly(race, {SCAN_UP}, 620);

    race.Hold(SCAN_LEFT);       // which a replay must not feel, nor the numbers of the next race
    ++Game_LocalPlayer()->categoryConfig->racesEntered;
    for (const uint32_t stepsPerFrame : {1, 16})
    {
        // The calls above drive 1830 frames, which at 300 a chunk begin chunks 0 to 6. The first
        // isn't compared, which leaves six. From 15 seconds, the start of chunk 3, there remain 4,
        // 5 and 6. Speed must change neither the counts nor the bytes.
        EXPECT_EQ(watch.Play(0, stepsPerFrame), 6u);
        EXPECT_EQ(watch.Play(15000, stepsPerFrame), 3u);
    }
}

TEST(ExactReplay, OfARollingStartUpToAndBeyondTheFinish)
{
    cRaceScope race({.opponents = 1});
    Game_SwitchCarToAutopilot(Game_LocalPlayer(), true);
    cDriftWatch watch;
    ASSERT_TRUE(race.DriveUntil([] { return _GameBase.race.order.finishers.count == 2; }, 150));
    const uint32_t finish = Game_GetWorldReplay()->current;
    const uint32_t compared = watch.Play(0, 16);
    // The added one stands for the first chunk, which is played but not compared. If the last
    // truck finished in chunk 20, at least 19 must have been compared.
    EXPECT_GE(compared + 1, finish);
    EXPECT_TRUE(IsRaceOverFor(race.Truck()));
    EXPECT_EQ(_GameBase.race.order.finishers.count, 2u) << "nobody has finished twice";
}

TEST(ExactReplay, TheRaceGoesOnAfterItAsIfNobodyHadLooked)
{
    cRaceScope race({.opponents = 2});
    race.Drive(1000);
    const std::vector<uint8_t> unwatched = race.Snapshot();

    Game_RequestRestart();
    // The frames driven are 700 and 300, the same 1000 as in the unwatched race. The 400 of the
    // replay between them may change neither the state nor the number of recorded frames.
    race.Drive(700);
    Game_PlayWorldReplay();
    race.Drive(400);
    Game_EndWorldReplay();
    race.Drive(300);
    EXPECT_EQ(FirstDifference(unwatched), "");
    EXPECT_EQ(CountReplayFrames(Game_GetWorldReplay()), 1000u);
}

}
