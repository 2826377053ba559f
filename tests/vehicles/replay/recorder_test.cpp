// The recorder by itself, with a body that drifts a metre a frame, so that its place tells the frame.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "support/proving_ground.h"
#include "vehicles/replay/replay_file.h"

namespace
{

constexpr uint16_t FRAMES = 120, CHUNKS = 4;        // two seconds a chunk
constexpr size_t   HEADER = 12;                     // where a file's own begins

std::vector<T_REPLAY_EVENT> Events;

class Recorder : public testing::Test
{
protected:
    // The resource handler must be there before NewReplay, and the drifter before InitReplay,
    // since a recording belongs to the objects of its world.
    Recorder()
    {
        Events.clear();
        AddReplayResourceHandler();
        replay = NewReplay("Test");
        drifter = AddBody();
        InitReplay(replay, ground.world, [](t_Replay*, T_REPLAY_EVENT event) { Events.push_back(event); }, FRAMES, CHUNKS);
        BeginReplayRecording(replay);
    }
    ~Recorder() override { DelResourceHandler(RESOURCE_REPLAY); }

    T_RIGID_BODY* AddBody()
    {
        auto* body = new T_RIGID_BODY;
        InitRigidBody(body);
        LinkObject(ground.world, new cObject("Body", body));
        return body;
    }

    // The body drifts during playback too, so a replay runs by the same steps as the recording,
    // and the calls around each step correct it.
    void Run(int frames)
    {
        for (; frames > 0; --frames)
        {
            ReplayBeforeStep(replay);
            drifter->mQ.x += 1;
            ReplayAfterStep(replay);
        }
    }

    // The frame that it stands before, once a request is carried out.
    int Frame()
    {
        // Seeking, stepping and restarting only leave a request, so the body's place is out of
        // date until this call.
        ApplyReplayRequest(replay);
        return static_cast<int>(drifter->mQ.x);
    }

    std::vector<uint8_t> SavedFile(const std::string& extra = "extra")
    {
        EXPECT_TRUE(SaveReplay(replay, path.c_str(), extra.data(), static_cast<uint32_t>(extra.size())));
        // The engine's path and this relative one name the same file, as path was made from it.
        std::ifstream file("recorder.rpl", std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    bool Read(const std::vector<uint8_t>& file) { return ReadReplay(replay, file.data(), static_cast<uint32_t>(file.size())); }

    cProvingGround    ground;
    t_Replay*         replay;
    T_RIGID_BODY*     drifter;
    const std::string path = ToEnginePath(std::filesystem::absolute("recorder.rpl").c_str());
};

TEST_F(Recorder, PlaysAgainAndAgainOrOnce)
{
    Run(150);
    BeginReplayPlayback(replay);
    Run(150);
    EXPECT_EQ(Frame(), 0);
    // One event comes from the beginning of the playback and one from the loop after frame 150.
    EXPECT_EQ(Events, (std::vector{REPLAY_EVENT_RESTARTED, REPLAY_EVENT_RESTARTED}));

    replay->loopPlayback = false;
    Run(149);
    EXPECT_EQ(replay->mode, REPLAY_PLAYING);
    Run(1);
    EXPECT_EQ(replay->mode, REPLAY_ENDED);
    EXPECT_EQ(Events.back(), REPLAY_EVENT_ENDED);

    uint32_t position, length;
    GetReplayTimes(replay, &position, &length);
    // The last picture is frame 149, and 149 / 60 seconds are 2483 ms. Frame 150 would give 2500.
    EXPECT_EQ(position, 2483u) << "the last picture stays, and so does its time";
}

TEST_F(Recorder, NeverPlaysAChunkWithoutAFrame)
{
    BeginReplayPlayback(replay);
    EXPECT_EQ(replay->mode, REPLAY_RECORDING) << "nothing at all was recorded";
    // This fills the first chunk exactly, so the next one is empty. Seeking far beyond the end
    // must land in the full one, and 121 frames of playback go round to frame 1.
    Run(FRAMES);
    SeekReplayTime(replay, 99999);
    EXPECT_EQ(Frame(), 0);
    Run(FRAMES + 1);
    EXPECT_EQ(Frame(), 1);
}

TEST_F(Recorder, StoredPosesTakeADeviationBack)
{
    Run(100);
    BeginReplayPlayback(replay);
    Run(5);
    // A jump this large is taken as a move to another place, so the correction gives no speed. The
    // deviation of 1 below is taken back as a speed: -1 metre in 20 frames is -3 metres a second.
    drifter->mQ.x += 1000;
    Run(16);
    EXPECT_EQ(Frame(), 21);
    EXPECT_EQ(drifter->mDQ.x, 0) << "it was put elsewhere";

    drifter->mQ.x += 1;
    Run(20);
    EXPECT_EQ(Frame(), 41);
    EXPECT_NEAR(drifter->mDQ.x, -3, 1e-4f) << "it was faster by a metre in a third of a second";
}

TEST_F(Recorder, AFullRingDropsItsOldestChunkAndSeeksFromThere)
{
    // Of 750 frames the ring keeps the last four chunks, the newest with only 30, so it begins at
    // frame 360. Its 390 frames are 6500 ms, and 4000 ms are 240 frames after 360, which is 600. A
    // seek goes to the beginning of a chunk, so 3999 gives 480.
    Run(6 * FRAMES + 30);
    uint32_t position, length;
    SeekReplayTime(replay, 4000);
    EXPECT_EQ(Frame(), 5 * FRAMES);
    GetReplayTimes(replay, &position, &length);
    EXPECT_EQ(position, 4000u);
    EXPECT_EQ(length, 6500u);
    SeekReplayTime(replay, 3999);
    EXPECT_EQ(Frame(), 4 * FRAMES);
}

TEST_F(Recorder, AFullRingMayEndTheRecordingInstead)
{
    replay->ringRecording = false;
    Run(6 * FRAMES);
    EXPECT_EQ(replay->mode, REPLAY_READY);
    EXPECT_EQ(CountReplayFrames(replay), 4u * FRAMES);
}

TEST_F(Recorder, StepsFromTheChunkThatPlays)
{
    Run(3 * FRAMES + 10);
    BeginReplayPlayback(replay);
    // Playback stands 59 frames into the second chunk, and stepping back goes to the chunk before
    // it. With 60 frames played, it goes to the beginning of its own chunk.
    Run(FRAMES + 59);
    StepReplayCursorBack(replay, 1);
    EXPECT_EQ(Frame(), 0) << "the chunk had just begun";
    Run(FRAMES + 60);
    StepReplayCursorBack(replay, 1);
    EXPECT_EQ(Frame(), FRAMES);

    // Both requests come before Frame carries one out, so the second must count from the target of
    // the first: 120, 240, 360.
    StepReplayCursor(replay, 1);
    StepReplayCursor(replay, 1);
    EXPECT_EQ(Frame(), 3 * FRAMES) << "the second step went on from the first";
    Run(5);
    StepReplayCursor(replay, 1);
    EXPECT_EQ(Frame(), 3 * FRAMES + 5) << "there is no later chunk";
}

TEST_F(Recorder, RunsOnToTheEndOfItsChunkWhenItIsStopped)
{
    Run(FRAMES + 1);
    StopReplayRecording(replay);
    Run(5 * FRAMES);
    EXPECT_EQ(replay->mode, REPLAY_STOPPED);
    EXPECT_EQ(CountReplayFrames(replay), 2u * FRAMES);
}

TEST_F(Recorder, BeginsAnewWhenTheWorldChanges)
{
    Run(FRAMES + 10);
    ground.AddTruck();
    // The truck changes the layout, and the older 130 frames no longer fit the world. Only these
    // ten remain.
    Run(10);
    EXPECT_EQ(CountReplayFrames(replay), 10u);
    EXPECT_EQ(replay->layout.players, 1);

    BeginReplayPlayback(replay);
    AddBody();
    Run(1);
    // A playback can't begin anew as a recording does, so it ends.
    EXPECT_EQ(replay->mode, REPLAY_ENDED);
}

TEST_F(Recorder, AFileHoldsEveryFrame)
{
    // In the last case the ring has gone round: 727 frames leave chunks 3 to 6, and the file
    // begins at frame 360.
    for (const auto& [recorded, first] : {std::pair{7, 0}, {2 * FRAMES, 0}, {2 * FRAMES + 7, 0}, {6 * FRAMES + 7, 3 * FRAMES}})
    {
        drifter->mQ.x = 0;
        InitReplay(replay, ground.world, nullptr, FRAMES, CHUNKS);
        BeginReplayRecording(replay);
        Run(recorded);
        SavedFile();
        ASSERT_TRUE(LoadReplay(replay, path.c_str()));
        EXPECT_EQ(std::string(replay->extraData, replay->extraData + replay->extraSize), "extra");
        BeginReplayPlayback(replay);
        EXPECT_EQ(Frame(), first);
        Run(recorded - first);
        // The place is read directly, because Frame would carry out the pending restart and put
        // the body back.
        EXPECT_EQ(drifter->mQ.x, recorded);
        EXPECT_EQ(replay->request, REPLAY_RESTART);
    }
}

// Such a file tells of no frames in the newest chunk, which may lie between the others.
TEST_F(Recorder, AFileOfAFormerVersionHoldsItsWholeChunks)
{
    Run(6 * FRAMES + 7);
    std::vector<uint8_t> file = SavedFile();
    // This clears the count of the newest chunk, which was 7. That chunk lies in slot 6 % 4 = 2,
    // and the other three stay.
    file[HEADER + 36] = 0;
    ASSERT_TRUE(Read(file));
    EXPECT_EQ(CountReplayFrames(replay), 3u * FRAMES);
}

TEST_F(Recorder, ACutOrForgedFileIsRefusedAndThePresentReplayStays)
{
    constexpr size_t chunks = HEADER + 44;
    Run(2 * FRAMES + 7);
    const std::vector<uint8_t> file = SavedFile();
    for (size_t size = 0; size < file.size(); ++size)
        ASSERT_FALSE(Read({file.begin(), file.begin() + size})) << "cut at " << size;

    // Each value overwrites two bytes, low byte first, in a fresh copy, so a refusal can only come
    // from that field. In the position, 0x7FC0 becomes the upper half of a float and makes it a
    // NaN.
    struct
    {
        const char* field;
        size_t      offset;
        uint16_t    value;
    } const forgeries[] = {
        {"tag", 0, 1}, {"chunks", HEADER + 2, 0}, {"end", HEADER + 4, CHUNKS}, {"first", HEADER + 6, CHUNKS}, {"first", HEADER + 6, 1},
        {"players", HEADER + 8, 1}, {"objects", HEADER + 10, 2}, {"record size", HEADER + 12, 8}, {"frames", HEADER + 14, 0},
        {"frames", HEADER + 14, FRAMES + 1}, {"state size", HEADER + 16, 4}, {"poses", HEADER + 24, 28}, {"written", HEADER + 32, 2},
        {"newest frames", HEADER + 36, FRAMES + 1}, {"newest frames", HEADER + 36, 0},
        {"extra size", HEADER + 42, 0xFFFF}, {"position", chunks + 2, 0x7FC0}, {"orientation", chunks + 14, 0},
    };
    for (const auto& [field, offset, value] : forgeries)
    {
        std::vector<uint8_t> forged = file;
        memcpy(&forged[offset], &value, sizeof value);
        EXPECT_FALSE(Read(forged)) << field;
    }
    AddBody();
    EXPECT_FALSE(Read(file)) << "of another world";
    // None of the refused files, whether cut, forged or of another world, has touched the 247
    // recorded frames.
    EXPECT_EQ(CountReplayFrames(replay), 2u * FRAMES + 7);
}

TEST_F(Recorder, SaysWhenItCouldNotSave)
{
    EXPECT_FALSE(SaveReplay(replay, path.c_str(), nullptr, 0)) << "nothing was recorded";
    Run(1);
    SavedFile();
    // SavedFile has just made recorder.rpl a plain file, so nothing can be created below it as if
    // it were a folder.
    EXPECT_FALSE(SaveReplay(replay, (path + "\\below a file.rpl").c_str(), nullptr, 0));
}

}
