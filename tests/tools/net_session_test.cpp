// Several players of one process, each with a socket of his own, on a clock that the test moves.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <random>

#include "tools/net_session/net_session.h"

namespace
{
using testing::ElementsAre;

// The message hook captures this, so a player has to stay where he was built and must not be
// copied or moved. What he hears is kept as text under the sender's name, looked up on arrival.
struct T_PLAYER
{
    T_PLAYER()
    {
        net.InitialiseConnection();
        net.SetNetMessageHook([this](const T_NET_EVENT& event)
        {
            if (event.kind == NET_MESSAGE)
                heard.push_back(net.Players().at(event.player).name + ": " + std::string(event.data.begin(), event.data.end()));
        });
    }

    void Say(const std::string& text) { net.SendNetworkMessage(text.data(), text.size()); }

    cNetSession              net;
    std::vector<std::string> heard;
    // Wait passes over such a player: he falls silent without taking leave, as a program that
    // hangs would.
    bool                     stalls = false;
};

class NetSession : public testing::Test
{
protected:
    // Moves the common clock in steps of 50, and in each step pumps the players one after the
    // other. Wait(500) gives everybody ten turns.
    void Wait(uint32_t milliseconds)
    {
        for (const uint32_t end = now + milliseconds; now < end; now += 50)
            for (T_PLAYER* player : {&ann, &bob, &cy})
                if (!player->stalls)
                    player->net.Pump(now);
    }

    // The second guest does not begin until the first has joined, which makes bob the older one
    // and so the next host. An ASSERT that fails here leaves this function only; the test goes on.
    void Gather(bool migrate)
    {
        ann.net.NewNetworkSession("Ann", "Talk", migrate);
        for (const auto& [player, name] : {std::pair{&bob, "Bob"}, {&cy, "Cy"}})
        {
            player->net.EnumNetworkSessions(true);
            Wait(1000);
            ASSERT_EQ(player->net.FoundSessions().size(), 1u);
            player->net.JoinNetworkSession(name, player->net.FoundSessions()[0]);
            Wait(1000);
            ASSERT_EQ(player->net.State(), NetState::Joined);
        }
    }

    uint32_t now = 1;
    T_PLAYER ann, bob, cy;
};
}

TEST_F(NetSession, AllHearTheSameAndTheOldestGuestTakesOver)
{
    Gather(true);
    cy.Say("one");
    Wait(500);
    ann.Say("two");
    Wait(500);
    ann.net.TerminateNetworkSession();
    Wait(500);
    cy.Say("three");
    Wait(500);
    EXPECT_TRUE(bob.net.IsHost());
    EXPECT_THAT(bob.heard, ElementsAre("Cy: one", "Ann: two", "Cy: three"));
    EXPECT_EQ(cy.heard, bob.heard);
}

TEST_F(NetSession, SilenceEndsAPlayerASessionAndAJoin)
{
    Gather(false);
    // A copy, because the list it comes from is expected to be empty when the old entry is used
    // for a join that nobody answers.
    const T_FOUND_SESSION session = bob.net.FoundSessions()[0];
    cy.stalls                     = true;
    Wait(32'000);
    EXPECT_EQ(bob.net.Players().size(), 2u);

    ann.stalls = true;
    Wait(32'000);
    EXPECT_EQ(bob.net.State(), NetState::Idle);
    EXPECT_TRUE(bob.net.FoundSessions().empty());
    bob.net.JoinNetworkSession("Bob", session);
    Wait(6000);
    EXPECT_EQ(bob.net.State(), NetState::JoinFailed);

    // What the host finds in his queue when he is back makes nobody a player who has given up.
    ann.stalls = false;
    Wait(1000);
    EXPECT_EQ(ann.net.Players().size(), 1u);
}

TEST(ReliableLink, DeliversOnceAndInOrderThroughLossAndDisorder)
{
    // The fixed seed gives the same losses on every run.
    std::mt19937         random(1);
    cReliableLink        ends[2] = {cReliableLink(0), cReliableLink(0)};
    std::vector<uint8_t> sent, received;
    for (uint8_t message = 0; message < 100; ++message)
        ends[0].Queue({&sent.emplace_back(message), 1});
    for (uint32_t now = 0; now < 100'000; now += 50)
        for (const int from : {0, 1})
        {
            std::vector<cRecordWriter> datagrams = ends[from].TakeDatagrams(now);
            std::ranges::shuffle(datagrams, random);
            // The remainder is 0, 1 or 2: a datagram is lost, arrives once, or arrives twice.
            // Together with the shuffling this covers loss, doubles and disorder, in both
            // directions, so that confirmations suffer too.
            for (const cRecordWriter& datagram : datagrams)
                for (auto copies = random() % 3; copies > 0; --copies)
                    if (const auto message = ends[1 - from].Receive({datagram.Data(), datagram.Size()}, now))
                        received.push_back(message->front());
        }
    // Equal vectors mean that nothing is missing, doubled or out of order.
    EXPECT_EQ(received, sent);
}
