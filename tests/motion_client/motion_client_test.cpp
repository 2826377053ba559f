// The motion-platform client against a small server of our own: exact messages, and servers that are slow, hung or gone.
#include <gtest/gtest.h>
#include <signal.h>
#include <stdlib.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <functional>

#include "motion_client/server.h"
#include "motion_client/skelda.h"

// Gives each test a runtime folder of its own, so that nothing left by one test, or by a server
// outside, is met by the next.
class MotionClient : public testing::Test
{
protected:
    MotionClient()
    {
        char folder[] = "/tmp/motion-XXXXXX";
        // mkdtemp writes the final name into the array itself, which is why folder can be used for
        // the variable afterwards.
        m_folder = mkdtemp(folder);
        setenv("XDG_RUNTIME_DIR", folder, 1);
        // Fetches and so clears a result that the previous test may have left, for the client's
        // state outlives the fixture.
        SVStatus();
    }
    ~MotionClient() override
    {
        // Also right for tests that never connected or have shut down already; the result does not
        // matter here. The folder goes last.
        SVShutdown();
        std::filesystem::remove_all(m_folder);
    }
    static uint16_t Connect() { return SVInit("Company", "Application", "1.0"); }

private:
    std::string m_folder;
};

// A message has a fixed size whatever it carries, so just the part that has a meaning is compared.
static std::string BytesOf(const T_LINK_MESSAGE& message, size_t length)
{
    return std::string(message.begin(), message.begin() + length);
}

TEST_F(MotionClient, SendsExactBytes)
{
    using namespace std::string_literals;
    // The time 0x0102 is sent low byte first, as 02 01, and the seven numbers as floats: 1 is 00
    // 00 80 3F and -2 is 00 00 00 C0. The 9 does not appear in the message.
    const T_SV_EFFECT_ITEM item{0x0102, 9, {1, 0, 0, 0, 0, 0, -2}};
    // The s matters: it keeps the zeros within the literals, where a plain string would end at the
    // first.
    const std::string zeros(28, '\0'), one = "\0\0\x80\x3F"s, two = "\0\0\0\x40"s, half = "\0\0\0\x3F"s;
    // An effect takes one message for each item and a closing one filled with zeros, whose index
    // is the number of items. So one item makes two messages, and none makes one.
    const struct { std::function<uint16_t()> call; std::vector<std::string> messages; } calls[] = {
        {[] { return SVPause(); }, {"SV\x09\0\x03\0"s}},
        {[] { return SVResume(); }, {"SV\x09\0\x04\0"s}},
        {[] { return SVPitchRollData(1, 2); }, {"SV\x04\0"s + one + two}},
        {[] { return SVRotationVectorData(1, 2, 1, 0.5f); }, {"SV\x05\0"s + one + two + one + half}},
        {[] { return SVAccelerationData(1, 2, 1, 1, 1, 1, 1, 1, 1, 1, 2, 0.5f); },
         {"SV\x06\0"s + one + two + one + one + one + one + one + one + one + one + two + half}},
        {[] { return SVAbsoluteMovementData(1, 1, 1, 1, 1, 1, 2); }, {"SV\x07\0"s + one + one + one + one + one + one + two}},
        {[] { return SVRelativeMovementData(2, 1, 1, 1, 1, 1, 0.5f); }, {"SV\x08\0"s + two + one + one + one + one + one + half}},
        {[] { return SVPlayEffect(20, 200, 7); }, {"SV\x03\0\x14\xC8\x07"s}},
        {[] { return SVStartEffect(1, 100); }, {"SV\x03\0\x01\x64\0"s}},
        {[] { return SVStopEffect(3); }, {"SV\x03\0\x03\0\0"s}},
        {[&] { return SVDefineEffect(5, &item, 1); },
         {"SV\x02\0\x05\0\x02\x01"s + one + zeros.substr(0, 20) + "\0\0\0\xC0"s, "SV\x02\0\x05\x01\0\0"s + zeros}},
        {[] { return SVDefineEffect(6, nullptr, 0); }, {"SV\x02\0\x06\0\0\0"s + zeros}},
    };
    cMotionServer server;
    ASSERT_EQ(SVInit("Pelomir", "An application whose name has more than forty letters", nullptr), SV_OK);
    EXPECT_TRUE(server.SeesClient());
    const auto first = server.Take(1);
    ASSERT_EQ(first.size(), 1u);
    // Four bytes and three fields of 40 make 124. The long name is cut to 40 characters, which
    // leaves no room for a zero at its end, and the version that was null is all zeros.
    EXPECT_EQ(BytesOf(first[0], 124),
              "SV\x01\0Pelomir"s + std::string(33, '\0') + "An application whose name has more than " + std::string(40, '\0'));

    for (const auto& call : calls)
    {
        EXPECT_EQ(call.call(), SV_OK);
        const auto messages = server.Take(call.messages.size());
        ASSERT_EQ(messages.size(), call.messages.size());
        for (size_t i = 0; i < messages.size(); ++i)
            EXPECT_EQ(BytesOf(messages[i], call.messages[i].size()), call.messages[i]);
    }
    EXPECT_EQ(SVShutdown(), SV_OK);
    // Leaving is announced by a message before the server stops seeing the client.
    EXPECT_EQ(BytesOf(server.Take(1).at(0), 6), "SV\x09\0\x02\0"s);
    EXPECT_FALSE(server.SeesClient());
}

TEST_F(MotionClient, StatusTellsTheLastResultOnce)
{
    for (auto* call : {SVGetAddress, SVSetAddress, SVGetMotionLimitRange, SVSetMotionLimitRange,
                       SVGetAccelerationPitch, SVSetAccelerationPitch,
                       SVGetAccelerationRoll, SVSetAccelerationRoll, SVGetPositionPitch, SVSetPositionPitch,
                       SVGetPositionRoll, SVSetPositionRoll,
                       SVGetEffectScaling, SVSetEffectScaling, SVStartDiagnostic, SVDeviceInformation, SVDiagnosticStatus})
    {
        EXPECT_EQ(call(), SV_NOT_SUPPORTED);
        // Asking returns the result and resets it, so the second question gets SV_OK.
        EXPECT_EQ(SVStatus(), SV_NOT_SUPPORTED);
        EXPECT_EQ(SVStatus(), SV_OK);
    }
    // No server is connected, and still the range is what is reported: values are checked before
    // the connection. 20 and 200 are the highest that pass.
    EXPECT_EQ(SVPlayEffect(21, 0, 0), SV_OUT_OF_RANGE);
    EXPECT_EQ(SVStartEffect(20, 201), SV_OUT_OF_RANGE);
    EXPECT_EQ(SVStopEffect(255), SV_OUT_OF_RANGE);
    // Of three failures in a row just the last is kept.
    EXPECT_EQ(SVStatus(), SV_OUT_OF_RANGE);
    EXPECT_EQ(SVAPIVersion(), 100);
    EXPECT_EQ(SVPause(), SV_NOT_SENT);
}

// Each refusal leaves nothing behind that would stop the next attempt.
TEST_F(MotionClient, ConnectsOnlyToAServerThatFits)
{
    EXPECT_EQ(Connect(), SV_NO_CONNECTION);
    {
        // The server's messages have another size than the client's, so the two could not
        // understand each other. The braces end each server before the next one starts.
        cMotionServer server(100);
        EXPECT_EQ(Connect(), SV_NO_CONNECTION);
    }
    {
        cMotionServer server(LINK_MESSAGE, false);
        EXPECT_EQ(Connect(), SV_NO_CONNECTION);
        // A client that was turned away must not go on looking like one that is connected.
        EXPECT_FALSE(server.SeesClient());
    }
    cMotionServer server;
    cSharedLock otherClient;
    // Stands in for a second program, since there is room for one client at a time.
    ASSERT_TRUE(otherClient.Take(LINK_CLIENT_LOCK));
    EXPECT_EQ(Connect(), SV_NO_CONNECTION);
    otherClient.Release();
    EXPECT_EQ(Connect(), SV_OK);
    EXPECT_EQ(Connect(), SV_NO_CONNECTION);         // it is connected already
    // The refused second attempt has left the first connection working.
    EXPECT_EQ(SVPause(), SV_OK);
}

TEST_F(MotionClient, ASlowServerGetsEverythingInOrder)
{
    cMotionServer server;
    ASSERT_EQ(Connect(), SV_OK);
    // Takes the greeting away, so that the hundred messages counted below are all pitch data.
    server.Take(1);
    server.Pause(true);
    // The server takes nothing meanwhile, so the client has to keep these itself and still report
    // success at once.
    for (int i = 0; i < 100; ++i)
        EXPECT_EQ(SVPitchRollData(float(i), 0), SV_OK);
    server.Pause(false);
    const auto messages = server.Take(100);
    ASSERT_EQ(messages.size(), 100u);
    for (int i = 0; i < 100; ++i)
    {
        float pitch;
        // The number follows the four bytes of the header. Copying avoids reading a float through
        // a pointer to bytes.
        memcpy(&pitch, &messages[i][4], sizeof(pitch));
        EXPECT_EQ(pitch, float(i));
    }
}

TEST_F(MotionClient, AHungServerHoldsNobodyUp)
{
    cMotionServer server;
    ASSERT_EQ(Connect(), SV_OK);
    server.Take(1);
    server.Pause(true);
    EXPECT_EQ(SVPause(), SV_OK);                    // lies there untaken
    for (int i = 0; i < 100; ++i)
        EXPECT_EQ(SVPitchRollData(1, 1), SV_OK);
    // The farewell cannot be delivered, and the result says so, but the client leaves all the same
    // instead of waiting.
    EXPECT_EQ(SVShutdown(), SV_NOT_SENT);
    EXPECT_FALSE(server.SeesClient());

    server.Pause(false);
    // Clears what still lay there from before, so that the new greeting finds its place free.
    server.Take(1);
    EXPECT_EQ(Connect(), SV_OK);
}

TEST_F(MotionClient, ReconnectsAfterTheServerWasKilled)
{
    int ready[2];
    ASSERT_EQ(pipe(ready), 0);
    // The server needs a process of its own, because a kill leaves it no chance to clean up, and
    // that is the case to be tested.
    const pid_t child = fork();
    if (child == 0)
    {
        cMotionServer server;
        // Tells the parent that the server exists. Without this the parent could try to connect
        // too early.
        EXPECT_EQ(write(ready[1], "x", 1), 1);
        for (;;)
            pause();
    }
    char mark;
    ASSERT_EQ(read(ready[0], &mark, 1), 1);
    EXPECT_EQ(Connect(), SV_OK);
    EXPECT_EQ(SVPitchRollData(1, 1), SV_OK);
    kill(child, SIGKILL);
    // Waits until the process is really gone; kill alone returns before that.
    waitpid(child, nullptr, 0);
    close(ready[0]);
    close(ready[1]);

    // Sending to the dead server must fail at once and be reported, not hang.
    EXPECT_EQ(SVPitchRollData(1, 1), SV_NOT_SENT);
    EXPECT_EQ(SVPause(), SV_NOT_SENT);
    // A new server under the same folder takes the old one's place. The client first has to shut
    // down its old connection, as it would otherwise count as connected already.
    cMotionServer server;
    EXPECT_EQ(SVShutdown(), SV_OK);
    server.Take(1);
    EXPECT_EQ(Connect(), SV_OK);
}
