// Sessions among themselves, on a local network.
#include <thread>

#include "network/wire.h"
#include "support/lossy_link.h"

namespace
{
using T_OBJECT = cPeer::T_OBJECT;

// The seed is fixed, so each run has the same bytes, and two calls with one size give equal skins.
// Random content shows up a chunk that has landed in the wrong place.
std::string RandomBytes(size_t size)
{
    std::mt19937 random(7);
    std::string  bytes(size, 0);
    for (char& byte : bytes)
        byte = char(random());
    return bytes;
}

class Session : public testing::Test
{
protected:
    // Settling after each join gives Bob slot 1 and Cid slot 2, on which the expected senders and
    // "removed" messages rest.
    Session()
    {
        ann.Host();
        for (cPeer* guest : {&bob, &cid})
        {
            guest->Join(ann);
            peers.Settle();
        }
    }

    void ForgetHeard()
    {
        for (cPeer& peer : peers.all)
            peer.TakeHeard();
    }

    // The start is 0x1000, 4096 ms, before zero. Times have to be compared by their difference, or
    // the limits tested below would end too early or not at all. The references to its peers must
    // stay valid when a test adds more.
    cPeers peers{0xFFFFF000};       // the clock wraps after four seconds
    cPeer& ann = peers.Add("Ann");
    cPeer& bob = peers.Add("Bob");
    cPeer& cid = peers.Add("Cid");
};
}

TEST_F(Session, IsFoundByBroadcastAndEverybodyLearnsOfEverybody)
{
    // The host hears of the others but not of himself, while a guest also hears his own slot being
    // added.
    EXPECT_THAT(ann.heard, ElementsAre("hosting", "added 1", "added 2"));
    EXPECT_THAT(bob.heard, ElementsAre("joined", "added 0", "added 1", "added 2"));
    EXPECT_STREQ(cid.session.Client(1).name, "Bob");

    cPeer& dee = peers.Add("Dee");
    ASSERT_TRUE(dee.session.StartEnumeration(NO_MASTER_BROWSER, SESSION_PORT));
    // A search lasts just over 2500 ms. Until then a second one is refused; the next millisecond
    // completes the list.
    peers.Run(2500);
    EXPECT_FALSE(dee.session.StartEnumeration(NO_MASTER_BROWSER, SESSION_PORT));
    peers.Step(1);
    EXPECT_THAT(dee.TakeHeard(), ElementsAre("list complete"));
    ASSERT_EQ(dee.listed.size(), 1u);
    EXPECT_EQ(dee.listed[0].players, 3);

    // Three are in already, so Dee's login gets no answer. She gives up after more than ten
    // seconds, and nothing is heard until then.
    ann.session.GameDescription().maxPlayers = 3;
    dee.Join(dee.listed[0]);
    ann.session.SendTo(dee.address, SESSION_PORT, CNetObjectMTU(NET_REQUEST_KICK_CLIENT));      // who isn't in yet can't be sent out
    peers.Run(10'000);
    EXPECT_THAT(dee.heard, IsEmpty());
    peers.Step(1);
    EXPECT_THAT(dee.TakeHeard(), ElementsAre("removed 0", "join failed"));

    // More players than there are slots are allowed now, and Dee still gets the next free one, 3.
    ann.session.GameDescription().maxPlayers = 200;
    dee.Join(dee.listed[0]);
    peers.Settle();
    EXPECT_EQ(dee.session.GetOwnIndex(), 3);
    EXPECT_EQ(dee.session.GetClientCount(), 4);
}

TEST_F(Session, DeliversEachObjectToThoseItIsMeantFor)
{
    // A forward to all also comes back to its sender, and one to a single slot reaches that slot
    // alone, even when the host addresses himself.
    ann.session.SendForward(T_LAP(1), TO_ALL);
    ann.session.SendForward(T_LAP(2), HOST_SLOT);
    ann.session.SendEvent(T_LAP(3));
    bob.session.SendForward(T_LAP(4), TO_ALL);
    bob.session.SendForward(T_LAP(5), 2);
    bob.session.SendForward(T_LAP(6), HOST_SLOT);
    // Unlike a forward to all, a guest's event ends at the host: it is missing from Cid's events,
    // where the host's own arrives.
    bob.session.SendEvent(T_LAP(7));
    // The result counts the receivers, here Ann and Bob. Cid doesn't get her own object.
    EXPECT_EQ(cid.session.SendInGameObjectToOthers(T_LAP(8)), 2);
    cid.session.SendInGameObjectToPlayer(1, T_LAP(9));
    peers.Settle();

    // Each entry is the sender's slot and then the value, in the order of arrival.
    EXPECT_THAT(ann.forwards, ElementsAre(T_OBJECT{0, 1}, T_OBJECT{0, 2}, T_OBJECT{1, 4}, T_OBJECT{1, 6}));
    EXPECT_THAT(bob.forwards, ElementsAre(T_OBJECT{0, 1}, T_OBJECT{1, 4}));
    EXPECT_THAT(cid.forwards, ElementsAre(T_OBJECT{0, 1}, T_OBJECT{1, 4}, T_OBJECT{1, 5}));
    EXPECT_THAT(ann.events, ElementsAre(T_OBJECT{1, 7}));
    EXPECT_THAT(cid.events, ElementsAre(T_OBJECT{0, 3}));
    EXPECT_THAT(ann.inGame, ElementsAre(T_OBJECT{2, 8}));
    EXPECT_THAT(bob.inGame, ElementsAre(T_OBJECT{2, 8}, T_OBJECT{2, 9}));
}

// An event that no answer could carry would hold up all later ones.
TEST_F(Session, RefusesAForwardThatIsTooLarge)
{
    for (const uint32_t size : {1219, 1218})
    {
        T_LAP object(size);
        // The object's id, its value and the text's length take 4 bytes each, so the text fills
        // the rest up to size. The value is the size too, which shows below that the one with 1218
        // bytes got through and the one with 1219 didn't.
        object.WriteString(std::string(size - 12, 'x'));
        EXPECT_EQ(bob.session.SendForward(object, TO_ALL), size == 1218);
    }
    peers.Settle();
    EXPECT_THAT(cid.forwards, ElementsAre(T_OBJECT{1, 1218}));
}

TEST_F(Session, NoticesASilentMemberAfterTwentySeconds)
{
    // Brings a round of pings and their answers, so that the silence is measured from a fresh sign
    // of life.
    peers.Step(1001);
    peers.Settle();
    ForgetHeard();
    cid.silent = true;
    peers.Run(20'000);
    EXPECT_THAT(ann.heard, IsEmpty());
    peers.Step(1);
    // Ann notices the silence herself; settling gives her news time to reach Bob.
    peers.Settle();
    EXPECT_THAT(ann.heard, ElementsAre("removed 2"));
    EXPECT_THAT(bob.heard, ElementsAre("removed 2"));
}

TEST_F(Session, NoticesASilentHostAfterTenSecondsUnlessItLoads)
{
    peers.Step(1001);
    peers.Settle();
    ForgetHeard();
    // Cid asks and learns that the host is loading. Bob doesn't ask, so for him the usual limit
    // holds.
    ann.session.SetClientLoading(HOST_SLOT, true);
    cid.session.RequestClientLoadingState(HOST_SLOT);
    peers.Settle();

    ann.silent = true;
    // 9,980 and 19 make 9,999 ms, one short of the limit. The next millisecond removes all the
    // members, the host last, and then the session is lost.
    peers.Run(9'980);
    peers.Step(19);
    EXPECT_THAT(bob.heard, IsEmpty());
    peers.Step(1);
    EXPECT_THAT(bob.heard, ElementsAre("removed 2", "removed 1", "removed 0", "lost"));
    EXPECT_EQ(bob.session.GetState(), active_not_connected);
    peers.Run(30'000);
    EXPECT_TRUE(cid.IsIn());
}

// The host drops a dead member in time. A member who reaches the host alone can't race with the others, and it is the later one who goes.
TEST_F(Session, IsLostForWhoCannotReachALivingPeer)
{
    // Eve is played by hand and never answers the pings of the others. In the first round she is
    // silent towards the host as well; in the second she pings him each second and so stays a
    // member.
    cRawPeer eve(9);
    for (const bool isAlive : {false, true})
    {
        cPeer& lia = peers.Add("Lia");
        lia.Join(ann);
        peers.Settle();
        eve.LogIn(ann, Login(Member("Eve", 0, DIGEST_EVE, NO_END, EndOf(eve))), DIGEST_EVE);
        cPeer& dee = peers.Add("Dee");
        dee.Join(ann);
        // The check stands before the second that it names, so Dee has to be in after 22 seconds
        // even in the second round. This leaves the host his 20 seconds to drop a dead member
        // before she draws her conclusion.
        for (int second = 0; second < 23; ++second)
        {
            EXPECT_TRUE(dee.IsIn() || second == 0) << second;
            peers.Run(1000);
            if (isAlive)
                eve.Send(ann, REQUEST_P2P_PING + "00000000");
        }
        // Lia came before Eve and stays in both rounds. Dee came after her and goes when Eve is
        // alive.
        EXPECT_TRUE(lia.IsIn());
        EXPECT_EQ(dee.IsIn(), !isAlive);
        EXPECT_EQ(dee.log.find(",Eve) is not p2pEnabled") != std::string::npos, isAlive);
    }
}

TEST_F(Session, GivesAMemberThatJoinsAgainItsSlotAndHearsItsNewEvents)
{
    bob.session.SendEvent(T_LAP(1));
    peers.Settle();
    Inject(ann, bob.address, SESSION_PORT, Login(Member("Bob", 0, DIGEST_BOB, NO_END, EndOf(bob))));
    peers.Run(6000);
    EXPECT_THAT(ann.events, ElementsAre(T_OBJECT{1, 1})) << "the echo of a login starts nothing anew";

    // Bob's game has crashed, and the race is full without him.
    ForgetHeard();
    ann.session.GameDescription().maxPlayers = 3;
    bob.session.Reset();
    ASSERT_TRUE(bob.session.StartEnumeration(NO_MASTER_BROWSER, SESSION_PORT));
    peers.Run(2600);
    ASSERT_EQ(bob.listed.size(), 1u);
    // Bob's old slot is still taken after 2.6 seconds, but he isn't counted in the list that he
    // gets himself. With 3 of 3 he would take the race for full.
    EXPECT_EQ(bob.listed[0].players, 2);
    bob.Join(bob.listed[0]);
    peers.Run(1000);
    // Bob numbers his events anew after the reset. The host has to forget the old count along with
    // the old member, or this event could pass for one that he has had.
    bob.session.SendEvent(T_LAP(2));
    peers.Settle();
    EXPECT_EQ(bob.session.GetOwnIndex(), 1);
    EXPECT_THAT(cid.heard, ElementsAre("removed 1", "added 1"));
    EXPECT_THAT(ann.events, ElementsAre(T_OBJECT{1, 1}, T_OBJECT{1, 2}));

    // In a race the old slot goes on standing for what he has driven.
    peers.Run(6000);
    ann.session.KeepSlot(1, true);
    // Slot 1 is kept, so Bob is given the next free one although his digest is known. Three as the
    // limit doesn't stop him.
    bob.Join(ann);
    peers.Run(1000);
    EXPECT_EQ(bob.session.GetOwnIndex(), 3);
}

TEST_F(Session, ShowsWhoKnocksAgainWithTheTruckThatHeHasNow)
{
    cPeer&             dee = peers.Add("Dee");
    const CMBGameDesc5 game{.publicAddress = ann.address, .publicPort = SESSION_PORT};
    dee.session.JoinGame(game, {.name = "Dee", .vehicle = "Anvil"});
    // The first login has to lie in Ann's socket before she is pumped. She then takes Dee in, but
    // Dee is reset before she reads the acceptance. Her second login therefore meets a member that
    // exists and has to update its truck.
    AwaitLoopback();
    ann.session.Manage(0);
    dee.session.Reset();        // before he is in
    dee.session.JoinGame(game, {.name = "Dee", .vehicle = "Badger"});
    peers.Settle();
    EXPECT_STREQ(bob.session.Client(3).vehicle, "Badger");
}

TEST_F(Session, LetsTwoPlayersWithTheSameSkinFetchIt)
{
    // All three skins are equal, so Bob's two fetches can't be told apart by content. Each has to
    // be completed on its own, and he gets two copies. At 1024 bytes a chunk one skin takes 39
    // full chunks and one of 64 bytes.
    ann.skin = bob.skin = cid.skin = RandomBytes(40'000);
    bob.session.RequestCustomData(2, 1, "Anvil", "Own");
    bob.session.RequestCustomData(0, 1, "Anvil", "Own");
    cid.session.RequestCustomData(1, 1, "Anvil", "Own");
    peers.Run(3000);
    EXPECT_THAT(bob.skinsReceived, ElementsAre(bob.skin, bob.skin));
    EXPECT_THAT(cid.skinsReceived, ElementsAre(bob.skin));
}

TEST_F(Session, TakesEventsFromAnotherTaskWhileItIsPumped)
{
    // Twice what is handled at once, so that the sending task can get ahead of the pumping and a
    // queue builds up.
    constexpr uint32_t COUNT = 2 * EVENTS_AT_ONCE;
    std::thread        control([&]
    {
        for (uint32_t i = 0; i < COUNT; ++i)
        {
            bob.session.SendForward(T_LAP(i), TO_ALL);
            bob.session.SendInGameObjectToOthers(T_LAP(i));
        }
    });
    peers.Settle(COUNT);
    // The task uses COUNT and Bob's session until it ends, so it is joined before the rest is
    // delivered and counted.
    control.join();
    peers.Run(12'000);
    ASSERT_EQ(cid.forwards.size(), COUNT);
    EXPECT_TRUE(std::ranges::is_sorted(cid.forwards, {}, &T_OBJECT::value));
}

TEST(BadNetwork, SixteenPlayersGetEveryEventOnceAndInOrder)
{
    constexpr uint32_t EACH = 8;
    cPeers             peers;
    cLossyLink         link({.loss = 0.2, .doubles = 0.1, .delay = 200, .jitter = 80}, cSteppedClock::Now);
    peers.eachStep = [&] { link.Deliver(); };
    // The returned function is called later, after this one has returned, so it holds its own copy
    // of the condition. The peers are taken by reference, since it has to see them as they change.
    const auto all = [&](auto condition) { return [&peers, condition] { return std::ranges::all_of(peers.all, condition); }; };

    cPeer& host = peers.Add("Host");
    host.Host();
    for (int i = 1; i < SESSION_SLOTS; ++i)
    {
        cPeer& guest     = peers.Add("Guest " + std::to_string(i));
        guest.persistent = true;
        guest.Join(host);
    }
    ASSERT_TRUE(peers.RunUntil(all([](const cPeer& peer) { return peer.session.GetClientCount() == SESSION_SLOTS; }), 600'000));

    cPeer& painter = peers.all[3];
    painter.skin   = RandomBytes(300 << 10);
    // With losses the guests may get in out of turn, so the painter is addressed by the slot that
    // it was given and not by its place in the list.
    peers.all[9].session.RequestCustomData(painter.session.GetOwnIndex(), 1, "Anvil", "Own");
    for (uint32_t lap = 0; lap < EACH; ++lap)
        for (cPeer& peer : peers.all)
            peer.session.SendForward(T_LAP(lap), TO_ALL);
    // Eight laps from each of sixteen make 128. The test waits for at least that many and then
    // five seconds longer, so that an event delivered twice has time to show itself.
    ASSERT_TRUE(peers.RunUntil(all([](const cPeer& peer) { return peer.forwards.size() >= EACH * SESSION_SLOTS; }), 600'000));
    peers.Run(5000);

    // Counts up for each sender on its own: a lost, doubled or overtaken lap differs from the
    // number expected next. The loop below then compares the others with the host, which also
    // proves one common order among all senders.
    uint32_t next[SESSION_SLOTS]{};
    for (const T_OBJECT& object : host.forwards)
        EXPECT_EQ(object.value, next[object.from]++);
    EXPECT_THAT(next, testing::Each(EACH));
    for (cPeer& peer : peers.all)
    {
        EXPECT_EQ(peer.forwards, host.forwards) << peer.name;
        EXPECT_THAT(peer.heard, Not(Contains("lost"))) << peer.name;
    }
    EXPECT_TRUE(peers.all[9].skinsReceived == std::vector{painter.skin});
    // The delay alone makes 400 ms there and back; jitter and the steps of the clock come on top.
    // From 460 to 540 is accepted.
    EXPECT_NEAR(host.session.GameDescription().averagePing, 500, 40);
}

TEST(BadNetwork, ManyEventsTakeNoLongerThanOne)
{
    constexpr uint32_t DELAY = 150, COUNT = 12;
    cPeers             peers;
    cLossyLink         link({.delay = DELAY}, cSteppedClock::Now);
    peers.eachStep = [&] { link.Deliver(); };
    cPeer &ann = peers.Add("Ann"), &bob = peers.Add("Bob");
    ann.Host();
    bob.Join(ann);
    peers.Run(3000);
    for (uint32_t lap = 0; lap < COUNT; ++lap)
        ann.session.SendForward(T_LAP(lap), TO_ALL);
    // The time allowed is one way and two frames. A poll sent after the event would cost another
    // trip, and twelve round trips of 300 ms one after the other would take 3,600 ms.
    EXPECT_TRUE(peers.RunUntil([&] { return bob.forwards.size() == COUNT; }, DELAY + 2 * cPeers::FRAME)) << bob.forwards.size();
}

TEST(Patience, ALostLoginIsRepeatedAndAClientsOwnAbsenceIsNotTheHosts)
{
    cPeers peers;
    cPeer &ann = peers.Add("Ann"), &bob = peers.Add("Bob");
    // Nobody hosts yet, so this first login is lost. Bob has to repeat it by himself to be in
    // within a second of Ann's start.
    bob.Join(ann);
    peers.Settle();
    ann.Host();
    ASSERT_TRUE(peers.RunUntil([&] { return bob.IsIn(); }, 1000));

    peers.Run(500);
    bob.silent = true;
    // Fifteen seconds are more than the 10 after which a silent host is given up, but less than
    // the 20 that a host grants a member. So Ann keeps Bob, and he must not count his own pause
    // against her when he is back.
    peers.Run(15000);
    bob.silent = false;
    peers.Run(12000);
    EXPECT_TRUE(bob.IsIn());
}
