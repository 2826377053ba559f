// A stranger and a hostile member against a race that goes on. Nobody else may notice.
#include "exec/core/log.h"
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
TEST_F(Attacks, WhoComesAndGoesWithoutEndMustPause)
{
    int joined = 0;
    for (int attempt = 0; attempt < 200; ++attempt, peers.Step(20))
        if (EveJoins())
        {
            ++joined;
            eve.Send(ann, ANSWER_CLIENT_LEAVE + "03000000");
        }
    EXPECT_EQ(joined, 5);
}

TEST_F(Attacks, WhoAsksForASkinWithoutEndDoesNotGetItWithoutEnd)
{
    ann.skin = std::string(1000, 'a');
    ASSERT_TRUE(EveJoins());
    for (int request = 0; request < 500; ++request)
        eve.Send(ann, REQUEST_CUSTOM_DATA + "07000000 01000000 'a' 01000000 'b'");
    const std::vector<std::string> offers = eve.Take(ANSWER_CUSTOM_DATA);
    EXPECT_THAT(offers, testing::SizeIs(testing::AllOf(testing::Gt(0u), testing::Le(10u))));

    size_t chunks = 0;
    peers.Step(1000);
    for (int request = 0; request < 1000; ++request)
    {
        eve.Send(ann, REQUEST_CUSTOM_DATA_CHUNCK + offers[0].substr(8, 8) + "00000000 00000000 e8030000");
        chunks += eve.Take(ANSWER_CUSTOM_DATA_CHUNCK).size();
    }
    EXPECT_GT(chunks, 300u);
    EXPECT_LT(chunks, 400u);
}

TEST_F(Attacks, StrangersDoNotFillTheLog)
{
    const size_t before = ann.log.size();
    for (uint8_t machine = 20; machine < 60; ++machine)
        for (int message = 0; message < 50; ++message)
            Inject(ann, TestAddress(machine), 1, REQUEST_NEXT_EVENT + "00000000");
    EXPECT_LT(ann.log.size() - before, 1000u);
}

TEST_F(Attacks, ASkinWithoutEndDoesNotFillTheLog)
{
    static size_t lines;
    lines = 0;
    ASSERT_TRUE(EveJoins());
    SetPrintfPipe([](const char*) { ++lines; });
    eve.Send(ann, ANSWER_CUSTOM_DATA + "01000000 0000f000 07000000 00000000 00000000");
    size_t chunks = 0;
    for (int answer = 0; answer < 20; ++answer)
        for (const std::string& request : eve.Take(REQUEST_CUSTOM_DATA_CHUNCK))
        {
            eve.Send(ann, ANSWER_CUSTOM_DATA_CHUNCK + request.substr(8) + HexOf(CUSTOM_CHUNK_SIZE) + std::string(2 * CUSTOM_CHUNK_SIZE, '0'));
            ++chunks;
        }
    SetPrintfPipe(nullptr);
    EXPECT_GT(chunks, 200u);
    EXPECT_LT(lines, 20u);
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
