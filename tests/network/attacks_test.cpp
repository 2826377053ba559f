// A stranger and a hostile member against a race that goes on. Nobody else may notice.
#include "network/wire.h"

namespace
{
class Attacks : public testing::Test
{
protected:
    Attacks()
    {
        ann.Host();
        for (cPeer* guest : {&bob, &cid})
            guest->Join(ann);
        peers.Run(1500);
        for (cPeer& peer : peers.all)
            peer.TakeHeard();
    }

    // What one member says still reaches all others, in order.
    void TearDown() override
    {
        const size_t before = cid.forwards.size();
        for (const uint32_t lap : {1, 2, 3})
            bob.session.SendForward(T_LAP(lap), TO_ALL);
        peers.Run(25'000);
        ASSERT_GE(cid.forwards.size(), before + 3);
        const std::vector<cPeer::T_OBJECT> last(cid.forwards.end() - 3, cid.forwards.end());
        EXPECT_THAT(last, ElementsAre(cPeer::T_OBJECT{1, 1}, cPeer::T_OBJECT{1, 2}, cPeer::T_OBJECT{1, 3}));
        for (cPeer& peer : peers.all)
            EXPECT_TRUE(peer.IsIn()) << peer.name;
    }

    bool EveJoins()
    {
        eve.LogIn(ann, LOGIN, DIGEST_EVE);
        return !eve.Take(EVENT_ACCEPTED_LOGIN).empty();
    }

    cPeers            peers;
    cPeer&            ann = peers.Add("Ann");
    cPeer&            bob = peers.Add("Bob");
    cPeer&            cid = peers.Add("Cid");
    cRawPeer          eve{9};
    const std::string LOGIN = Login(Member("Eve", 0, DIGEST_EVE, NO_END, EndOf(eve)));
};
}

// The sender of a login may be forged: whoever sits there must not be flooded, and can't be used to fill the race.
TEST_F(Attacks, WhoAnswersNoPingGetsNothingElse)
{
    for (int login = 0; login < 20; ++login)
    {
        eve.Send(ann, LOGIN);
        eve.Send(ann, ANSWER_P2P_PING + "00000000" + DIGEST_EVE);
        peers.Run(200);
    }
    const std::vector<std::string> received = eve.Take();
    EXPECT_EQ(received.size(), 20u);
    EXPECT_THAT(received, testing::Each(testing::AllOf(testing::StartsWith(REQUEST_P2P_PING), testing::SizeIs(16))));
    EXPECT_THAT(bob.heard, IsEmpty());
}

TEST_F(Attacks, AFloodOfEventsOnlyWaits)
{
    ASSERT_TRUE(EveJoins());
    for (uint32_t id = 1; id <= 400; ++id)
        eve.Send(ann, ANSWER_NEXT_CLIENT_EVENT + HexOf(id) + HexOf(id + 1) +
                          Inside("c6859862 00000000 ffffffff" + Inside(EVENT_LAP + HexOf(id))));
    peers.Run(100);
    EXPECT_LE(bob.forwards.size(), EVENTS_AT_ONCE);
}

// Each newcomer is described to everybody, in as many events as there are members.
TEST_F(Attacks, WhoComesAndGoesWithoutEndIsLetInOnceASecond)
{
    int joined = 0;
    for (int attempt = 0; attempt < 200; ++attempt, peers.Step(20))
        if (EveJoins())
        {
            ++joined;
            eve.Send(ann, ANSWER_CLIENT_LEAVE + "03000000");
        }
    EXPECT_GT(joined, 1);
    EXPECT_LE(joined, 6);
}

TEST_F(Attacks, ASkinIsAskedForTenTimesASecondAtMost)
{
    ann.skin = "abc";
    ASSERT_TRUE(EveJoins());
    for (int request = 0; request < 500; ++request)
        eve.Send(ann, REQUEST_CUSTOM_DATA + "07000000 01000000 'a' 01000000 'b'");
    EXPECT_LE(eve.Take(ANSWER_CUSTOM_DATA).size(), 10u);
}

TEST_F(Attacks, StrangersDoNotFillTheLog)
{
    const size_t before = ann.log.size();
    for (uint8_t machine = 20; machine < 60; ++machine)
        for (int message = 0; message < 50; ++message)
            Inject(ann, TestAddress(machine), 1, REQUEST_NEXT_EVENT + "00000000");
    EXPECT_LT(ann.log.size() - before, 1000u);
}

// Several players may share one public address.
TEST_F(Attacks, AnotherPortOfAMembersAddressIsAStranger)
{
    for (const std::string& forged : {ANSWER_P2P_PING + "00000000" + DIGEST_BOB, ANSWER_CLIENT_LEAVE + "01000000", LOGIN})
        Inject(ann, bob.address, 7777, forged);
    for (const std::string& forged : {REQUEST_KICK_CLIENT, ANSWER_CLIENT_LEAVE + "00000000"})
        Inject(bob, ann.address, 7777, forged);
    EXPECT_THAT(bob.heard, IsEmpty());
}
