// One session against a counterpart that the test plays byte by byte.
#include "network/wire.h"

namespace
{
// Numbers stand in the datagrams with their lowest byte first, so 39300000 is 0x3039, the 12345 of
// the T_LAP(12345) that the tests send.
const std::string LAP = EVENT_LAP + "39300000";

class Protocol : public testing::Test
{
protected:
    // The master browser has to be set before Host, since hosting online begins with a request to
    // it. With flags 0 a relay without the password still lets a joiner in; with GAME_PROTECTED it
    // doesn't.
    void HostOnline(uint32_t flags = 0)
    {
        ann.session.SetMasterBrowser(ADDRESS_LOOPBACK, cRawPeer::PORT);
        ann.session.SetPassword("secret");
        ann.Host(flags);
    }

    // Gives the game the id 0x2a, which is 42, and the public end ROUTER. The 1 and 2 behind it
    // come back next to Ann's digest in her game updates.
    void AnswerCreate() { browser.Send(ann, ANSWER_CREATEGAME + "2a000000" + ROUTER + "01000000 02000000 dc050000"); }

    // Plays the master browser introducing Bob to the host. Of the numbers 3, 4 and 5 the host
    // keeps the 4 as his profile id; the 42 is the id from AnswerCreate, so that answer comes
    // first.
    void Relay(const std::string& password, const std::string& publicEnd, const std::string& privateEnd)
    {
        browser.Send(ann, NAT_RELAY_PACKET_MB2H + DIGEST_BOB + password + "03000000 04000000 05000000 2a000000" + publicEnd + privateEnd);
    }

    // Ann hosts without a master browser here, so Bob's login needs no relay before it and gives
    // NO_END as his public end.
    void LetBobIn()
    {
        ann.Host();
        bob.LogIn(ann, Login(Member("Bob", 0, DIGEST_BOB, NO_END, EndOf(bob))), DIGEST_BOB);
    }

    const std::string ROUTER = "070200c0 0f27";     // 192.0.2.7:9999
    const uint32_t    ROUTER_ADDRESS = MakeAddress(192, 0, 2, 7);
    // Has to stand before ann, which refers to a peer inside it: members are initialized in the
    // order of their declaration.
    cPeers            peers;
    cPeer&            ann = peers.Add("Ann");
    cRawPeer          browser{1}, bob{9};
};
}

TEST_F(Protocol, AHostAcceptsAJoinerAndTellsItsEvents)
{
    LetBobIn();
    // The acceptance names Bob's slot, 1, and the number of the first event he has to ask for,
    // also 1. With the last datagram the host asks for Bob's own first event in turn, so both
    // sides fetch events by number.
    EXPECT_THAT(bob.Take(), ElementsAre(Hex(EVENT_ACCEPTED_LOGIN + DIGEST_BOB + "01000000 01000000" +
                                            AnnsGame("02", "00000000", NO_END, EndOf(ann), "00000000")),
                                        Hex(EVENT_TRIGGER + "00000000"), Hex(EVENT_TRIGGER + "00000000"),
                                        Hex(REQUEST_NEXT_CLIENT_EVENT + "01000000")));

    const std::string POLL = REQUEST_NEXT_EVENT, EVENT = ANSWER_NEXT_EVENT, INFO = EVENT_PLAYER_INFOS + DIGEST_BOB;
    ann.session.SendForward(T_LAP(12345), TO_ALL);
    bob.Send(ann, POLL + "01000000");
    // One poll for event 1 brings all three that exist. Each carries its own number and then 4,
    // the number that the next new event will get. The third is 0x18, 24 bytes long: three numbers
    // and the length take 16, the lap 8.
    EXPECT_THAT(bob.Take(EVENT),
                ElementsAre(Hex(EVENT + "01000000 04000000" + Inside(INFO + "00000000" + Member("Ann", 0, DIGEST_ANN, NO_END, EndOf(ann)))),
                            Hex(EVENT + "02000000 04000000" + Inside(INFO + "01000000" + Member("Bob", 1, DIGEST_BOB, NO_END, EndOf(bob)))),
                            Hex(EVENT + "03000000 04000000 18000000 c6859862 00000000 ffffffff 08000000" + LAP)));
    bob.Send(ann, POLL + "03000000");
    bob.Send(ann, POLL + "04000000");
    EXPECT_THAT(bob.Take(EVENT), testing::SizeIs(1)) << "the lost one again, and none that isn't there yet";

    // An in-game object goes out at once and without an event number, so Bob needs no poll for it.
    // The ping's number comes back unchanged, followed by the digest of the one who answers.
    ann.session.SendInGameObjectToOthers(T_LAP(12345));
    bob.Send(ann, REQUEST_P2P_PING + "78563412");
    bob.Send(ann, REQUEST_LOADING_STATE);
    EXPECT_THAT(bob.Take(), ElementsAre(Hex(EVENT_INGAME_OBJECT + "00000000 08000000" + LAP), Hex(ANSWER_P2P_PING + "78563412" +
                    DIGEST_ANN),
                                        Hex(ANSWER_LOADING_STATE + "00000000 00000000 00")));
}

TEST_F(Protocol, CustomDataIsFetchedSixteenChunksAtATime)
{
    // LABEL is the request's 7, "a" and "b" as they travel, each text behind its length. The offer
    // repeats it, which ties the offer to what was asked for.
    const std::string OFFER = ANSWER_CUSTOM_DATA, CHUNK_REQUEST = REQUEST_CUSTOM_DATA_CHUNCK, LABEL = "07000000 01000000 'a' 01000000 'b'";
    LetBobIn();
    bob.Take();
    ann.session.RequestCustomData(1, 7, "a", "b");
    // The offer names the id and the size, 0x09c4 or 2500 bytes. That makes chunks of 1024, 1024
    // and 452 bytes at the offsets 0, 1024 and 2048, requested by index, offset and size.
    bob.Send(ann, OFFER + "11111111 c4090000" + LABEL);
    EXPECT_THAT(bob.Take(), ElementsAre(Hex(REQUEST_CUSTOM_DATA + LABEL), Hex(CHUNK_REQUEST + "11111111 00000000 00000000 00040000"),
                                        Hex(CHUNK_REQUEST + "11111111 01000000 00040000 00040000"),
                                        Hex(CHUNK_REQUEST + "11111111 02000000 00080000 c4010000")));
    // This one has 0x100000 bytes, far more than sixteen chunks. Three requests of the first offer
    // are still open, so 13 more fill the sixteen that may be under way over both fetches
    // together. Nothing is answered, and after a second sixteen requests go out again.
    bob.Send(ann, OFFER + "22222222 00001000" + LABEL);
    EXPECT_EQ(bob.Take(CHUNK_REQUEST).size(), 13u);
    peers.Step(1001);
    EXPECT_EQ(bob.Take(CHUNK_REQUEST).size(), 16u);

    ann.skin = "abc";
    bob.Send(ann, REQUEST_CUSTOM_DATA + LABEL);
    // Ann's skin has 3 bytes. Offset 1 with size 3 would end at 4, and 0xffffffff plus 2 wraps
    // round to 1, so a check of the plain sum would let it pass. Offset 1 with size 2 fits and
    // brings "bc".
    for (const char* range : {"01000000 03000000", "ffffffff 02000000", "01000000 02000000"})
        bob.Send(ann, CHUNK_REQUEST + "c2412435 00000000" + range);
    EXPECT_THAT(bob.Take(), ElementsAre(Hex(OFFER + "c2412435 03000000" + LABEL),
                                        Hex(ANSWER_CUSTOM_DATA_CHUNCK + "c2412435 00000000 01000000 02000000 02000000 'bc'")));
}

TEST_F(Protocol, AHostCreatesItsGameAndKeepsItListed)
{
    HostOnline();
    // Twenty seconds are the limit for the creation, and the step of one millisecond below crosses
    // it.
    peers.Run(20'000);
    const std::vector<std::string> requests = browser.Take();
    EXPECT_GT(requests.size(), 20u) << "repeated until it is answered";
    EXPECT_THAT(requests, testing::Each(Hex(REQUEST_CREATEGAME + AnnsGame("00", "00000000", NO_END, EndOf(ann), "00000000") +
                                            "03000000 'Ann'" + DIGEST_ANN + DIGEST_NONE)));
    // While the creation is unanswered nobody is let in: Ann hears of no new member, and Bob gets
    // no reply to this login.
    bob.Send(ann, Login(Member("Bob", 0, DIGEST_BOB, NO_END, EndOf(bob))));
    peers.Step(1);
    EXPECT_THAT(ann.TakeHeard(), ElementsAre("hosting failed"));

    HostOnline();
    browser.Take();
    AnswerCreate();
    // An online host leaves a local search unanswered, as the empty Take shows, which also covers
    // the login from the failed attempt.
    bob.Send(ann, REQUEST_GAMELIST);
    peers.Run(5020);
    EXPECT_THAT(ann.heard, ElementsAre("hosting"));
    EXPECT_THAT(bob.Take(), IsEmpty());
    // After five seconds one update and one question about the session go out. The update has the
    // id 42, the end ROUTER learned from the answer, and a list of one member, Ann.
    EXPECT_THAT(browser.Take(), ElementsAre(Hex(REQUEST_UPDATEGAME + "2a000000" + AnnsGame("01", "00000000", ROUTER, EndOf(ann),
                    "2a000000") +
                                                "01000000" + DIGEST_ANN + "01000000 02000000" + ROUTER + EndOf(ann) + "00000000"),
                                            Hex(REQUEST_SESSIONINFO + "2a000000")));

    // The result is sent as the id, the count 2 and then the two values. An empty text, as in the
    // next call, still takes its length of zero.
    ann.session.SendRaceResult(42, std::vector<uint32_t>{7, 2});
    ann.session.SendStringPairToMasterBrowser(NET_REQUEST_NAME_FROM_PROFILE_CODE, "a", "");
    EXPECT_THAT(browser.Take(), ElementsAre(Hex(REQUEST_RACE_RESULT + "2a000000 02000000 07000000 02000000"),
                                            Hex(REQUEST_NAME_FROM_PROFILE_CODE + "01000000 'a' 00000000")));

    // The result may have got lost when no answer comes.
    for (const size_t copies : {1, 2})
    {
        ann.session.SendRaceResult(42, std::vector<uint32_t>{7, 2});
        // In the first round an answer about the session follows the result and shows that the
        // master browser is there, so one copy is enough. In the second round nothing comes, and
        // the result goes out once more within the 10,040 ms.
        if (copies == 1)
            browser.Send(ann, ANSWER_SESSIONINFO + "2a000000 01000000" + Inside("'Ann'") + "00000000 00000000 00000000 00000000 00000000");
        peers.Run(10'040);
        EXPECT_THAT(browser.Take(REQUEST_RACE_RESULT), testing::SizeIs(copies));
    }

    // Without a master browser the public address learned from it no longer holds and has to go
    // back to zero.
    ann.session.SetMasterBrowser(NO_MASTER_BROWSER, SESSION_PORT);
    EXPECT_EQ(ann.session.GetLocalNetwork().publicAddress, 0u);
}

TEST_F(Protocol, AHostWhomTheMasterBrowserHasForgottenOpensHisGameAgainAndKeepsItsMembers)
{
    const std::string MOVED   = "080200c0 0f27";     // 192.0.2.8:9999
    // Each pass covers one update cycle of five seconds and answers the question about the session
    // with the given id and owner. Bob's pings have to be answered meanwhile, because six passes
    // take 30 seconds and a member silent for more than 20 is dropped.
    const auto        updates = [&](const std::string& sessionId, const std::string& owner, int count)
    {
        browser.Take();
        for (int passed = 0; passed < count; ++passed)
        {
            peers.Run(5020);
            bob.AnswerPing(ann, DIGEST_BOB);
            browser.Send(ann, ANSWER_SESSIONINFO + sessionId + "01000000" + Inside(owner) + "00000000 00000000 00000000 00000000 00000000");
        }
    };
    HostOnline();
    AnswerCreate();
    Relay(DIGEST_NONE, EndOf(bob), EndOf(bob));
    bob.LogIn(ann, Login(Member("Bob", 0, DIGEST_BOB, EndOf(bob), EndOf(bob))), DIGEST_BOB);
    updates("2a000000", "'Ann'", 6);
    EXPECT_THAT(browser.Take(REQUEST_CREATEGAME), IsEmpty());

    const cAsMachine elsewhere(7);      // she wakes in another network
    // The id is still 42, but its owner is now called Eve. The id alone would make Ann go on
    // updating a game that isn't hers; the name tells her to create her own again.
    updates("2a000000", "'Eve'", 6);
    EXPECT_THAT(browser.Take(REQUEST_CREATEGAME), Not(IsEmpty())) << "the id is another game's since a restart";
    browser.Send(ann, ANSWER_CREATEGAME + "2b000000" + MOVED + "01000000 02000000 dc050000");
    peers.Run(5020);
    // The new game has the id 0x2b and the end MOVED, and Ann's private address is now that of
    // machine 7. The count is 1 although Bob is still in her session, since he hasn't been
    // introduced under this id.
    const std::string onlyAnn = Hex("01000000" + DIGEST_ANN + "01000000 02000000" + MOVED + HexOf(TestAddress(7)) + "b315 00000000");
    EXPECT_THAT(browser.Take(REQUEST_UPDATEGAME + "2b000000"), ElementsAre(testing::EndsWith(onlyAnn))) << "it would have Bob sent away";
    EXPECT_EQ(ann.session.GetClientCount(), 2);
}

TEST_F(Protocol, AProtectedHostTakesOnlyThoseWhoseRelayPassed)
{
    const std::string login = Login(Member("Bob", 0, DIGEST_BOB, "070200c0 3412", EndOf(bob)));
    HostOnline(GAME_PROTECTED);
    AnswerCreate();
    // The relay comes without the password's digest, so the login that follows gets no answer at
    // all, not even a refusal.
    Relay(DIGEST_NONE, "070200c0 3412", EndOf(bob));
    bob.Send(ann, login);
    EXPECT_THAT(bob.Take(), IsEmpty());

    // A neighbour who has raced with Bob knows his digest.
    Relay(DIGEST_SECRET, "070200c0 3412", HexOf(bob.address) + "3412");
    // This relay has the right password, but its private end has the port 0x1234, while the login
    // comes from Bob's real port. Digest and address match, and the port still keeps him out.
    bob.Send(ann, login);
    EXPECT_THAT(bob.Take(), IsEmpty());

    // Behind the same router, so the private address is used.
    Relay(DIGEST_SECRET, "070200c0 3412", EndOf(bob));
    EXPECT_THAT(bob.Take(), ElementsAre(Hex(NAT_RELAY_FORWARD + DIGEST_BOB + "03000000 04000000 05000000 2a000000 3412")));
    bob.LogIn(ann, login, DIGEST_BOB);
    EXPECT_EQ(ann.session.GetClientCount(), 2);
    EXPECT_EQ(ann.session.Client(1).profileId, 4u) << "the relay's, not the one that the login claims";
    bob.Take();

    // Bob's router gives him another port. What answers his last ping from there is taken for him once nothing comes from the old one.
    const auto portAfter = [&](uint32_t milliseconds)
    {
        peers.Step(milliseconds);
        const std::string ping = bob.Take(REQUEST_P2P_PING).back();
        peers.Step(70);
        Inject(ann, ROUTER_ADDRESS, 0x4321, ANSWER_P2P_PING + ping.substr(REQUEST_P2P_PING.size()) + DIGEST_BOB);
        return ann.session.Client(1).publicPort;
    };
    EXPECT_EQ(portAfter(1001), 0x1234);
    EXPECT_EQ(portAfter(3001), 0x4321);

    // The right address with the wrong port isn't the master browser, so Bob stays.
    Inject(ann, browser.address, cRawPeer::PORT + 1, MB_REQUEST_KICK_CLIENT + DIGEST_BOB);
    EXPECT_EQ(ann.session.GetClientCount(), 2);
    browser.Send(ann, MB_REQUEST_KICK_CLIENT + DIGEST_BOB);
    EXPECT_THAT(bob.Take(), Contains(Hex(REQUEST_KICK_CLIENT)));
    bob.LogIn(ann, login, DIGEST_BOB);
    EXPECT_EQ(ann.session.GetClientCount(), 1) << "he stays out until the master browser introduces him again";
}

TEST_F(Protocol, AJoinerGoesThroughTheRelay)
{
    const std::string game = AnnsGame("01", "00000004", EndOf(bob), "0200000a b315", "2a000000");
    // ROUTER at the head of the list tells Ann her own public end. Her login further down joins
    // this address with the port 0x1234 from Bob's forward.
    ann.session.StartEnumeration(browser.address, cRawPeer::PORT);
    browser.Send(ann, ANSWER_GAMELIST + ROUTER + game);
    ASSERT_EQ(ann.listed.size(), 1u);
    ann.session.CheckJoinPassword(42, "secret");
    browser.Send(ann, ANSWER_JOINGAME + "00000000");
    EXPECT_THAT(browser.Take(), ElementsAre(Hex(REQUEST_GAMELIST), Hex(REQUEST_JOINGAME + "2a000000" + DIGEST_SECRET)));

    // The clock stands at a multiple of the cycle.
    ann.Join(ann.listed[0]);
    // The steps add up to 150 ms and touch 50, 100 and 150 exactly, with stops at 49, 101 and 149
    // beside them. Three datagrams to Bob mean that no cycle is missed or counted twice; the relay
    // is asked once.
    for (const uint32_t step : {49, 1, 50, 1, 48, 1})
        peers.Step(step);
    EXPECT_THAT(browser.Take(), ElementsAre(Hex(NAT_RELAY_PACKET_C2MB + "03000000 'Ann'" + DIGEST_ANN + DIGEST_SECRET + "2a000000" +
                    EndOf(ann) + EndOf(bob))));
    EXPECT_THAT(bob.Take(), ElementsAre("74a34448", "74a34448", "74a34448"));
    peers.Step(3850);
    EXPECT_EQ(ann.session.GetState(), e_active_joining_nat_wait);

    const std::string forward    = NAT_RELAY_FORWARD + DIGEST_ANN + "03000000 04000000 05000000 2a000000 3412";
    const std::string acceptance = EVENT_ACCEPTED_LOGIN + DIGEST_ANN + "05000000 09000000" + game;
    cRawPeer          stranger(10);
    // The stranger sends the same bytes as Bob, but from an end that isn't the game's. One login
    // results, with the 3, 4 and 5 of the forward in it.
    stranger.Send(ann, forward);
    bob.Send(ann, forward);
    EXPECT_THAT(bob.Take(), ElementsAre(Hex(Login(Member("Ann", 0, DIGEST_ANN, "070200c0 3412", EndOf(ann),
                    "03000000 04000000 00000000 05000000")))));
    stranger.Send(ann, acceptance);
    EXPECT_FALSE(ann.IsIn());
    bob.Send(ann, acceptance);
    // An acceptance may arrive twice. The second must not start the session anew, so "joined" is
    // heard once and event 9 is requested once.
    bob.Send(ann, acceptance);
    EXPECT_THAT(ann.heard, ElementsAre("password valid", "joined"));
    EXPECT_EQ(ann.session.GetOwnIndex(), 5);
    EXPECT_THAT(bob.Take(), ElementsAre(Hex(REQUEST_NEXT_EVENT + "09000000"), EVENT_KEEPALIVE, testing::StartsWith(REQUEST_P2P_PING)));
    EXPECT_THAT(browser.Take(), ElementsAre(Hex(REQUEST_KEEP_ALIVE)));
}

TEST_F(Protocol, OnlyTheMasterBrowserAnswersForItself)
{
    const std::pair<std::string, std::string> answers[] = {
        {ANSWER_MB_ALIVE + "02000000 'mb' 07000000", "alive 7"},
        {ANSWER_NAME_FROM_PROFILE_CODE + Inside("'" + std::string(200, 'n') + "'"), "name " + std::string(127, 'n')},
        {ANSWER_JOINGAME + "01000000", "password invalid"},
        {ANSWER_SESSIONINFO + "2a000000 01000000 02000000 'Jo' 01000000 02000000 03000000 04000000 05000000", "info 1"},
        {MB_REQUEST_KICK_CLIENT + DIGEST_ANN, "removed 0"},
    };
    HostOnline();
    AnswerCreate();
    ann.TakeHeard();
    for (const auto& [answer, heard] : answers)
    {
        // Bob sends the same bytes first, so it is the sender alone that makes the difference. The
        // name of 200 letters is cut to 127.
        bob.Send(ann, answer);
        EXPECT_THAT(ann.heard, IsEmpty()) << heard;
        browser.Send(ann, answer);
        EXPECT_THAT(ann.TakeHeard(), ElementsAre(heard));
    }
    EXPECT_EQ(ann.session.SessionInfo().entries[0].rating, 5u);
}

// Some routers give their player another port for each destination.
TEST_F(Protocol, AHostIsWhereHisInvitationComesFrom)
{
    // The game is listed with the port 1, where nobody listens, and with the private end 10.0.0.2.
    // Bob's datagrams come from his real port instead.
    const std::string listed = HexOf(bob.address) + "0100", inside = "0200000a b315";
    ann.session.SetMasterBrowser(ADDRESS_LOOPBACK, cRawPeer::PORT);
    ann.Join(CMBGameDesc5{.publicAddress = bob.address, .publicPort = 1, .sessionId = 42});
    bob.Send(ann, NAT_RELAY_FORWARD + DIGEST_ANN + "03000000 04000000 05000000 2a000000 3412");
    bob.Send(ann, EVENT_ACCEPTED_LOGIN + DIGEST_ANN + "05000000 09000000" + AnnsGame("02", "00000000", listed, inside, "2a000000"));
    // Event 9 describes the host himself with the listed end. It must not replace the end that his
    // invitation came from, or the request for event 10 below would go to port 1.
    bob.Send(ann, ANSWER_NEXT_EVENT + "09000000 0a000000" +
                      Inside(EVENT_PLAYER_INFOS + DIGEST_ANN + "00000000" + Member("Bob", 0, DIGEST_BOB, listed, inside)));
    bob.Take();
    peers.Step(1001);
    EXPECT_THAT(bob.Take(), Contains(Hex(REQUEST_NEXT_EVENT + "0a000000")));
}

// The password's digest is as good as the password.
TEST_F(Protocol, APasswordIsShownOnlyToTheGameItWasTypedFor)
{
    ann.session.SetMasterBrowser(ADDRESS_LOOPBACK, cRawPeer::PORT);
    ann.session.SetPassword("secret");
    ann.session.CheckJoinPassword(42, "secret");
    browser.Take();
    // The password was checked for game 42. It is shown when the game is protected and has this
    // id; an open game 42 or a protected game 43 gets DIGEST_NONE in its place.
    for (const auto& [flags, game, isShown] : {std::tuple{GAME_PROTECTED, 42u, true}, {0u, 42u, false}, {GAME_PROTECTED, 43u, false}})
    {
        ann.Join(CMBGameDesc5{.publicAddress = bob.address, .publicPort = cRawPeer::PORT, .flags = flags, .sessionId = game});
        peers.Step(0);
        EXPECT_THAT(browser.Take(), ElementsAre(HasSubstr(Hex(DIGEST_ANN + (isShown ? DIGEST_SECRET : DIGEST_NONE))))) << flags << game;
    }
}
