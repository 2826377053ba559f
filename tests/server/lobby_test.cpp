// The master browser as its players see it: datagrams in and out, with a real database behind.
#include <chrono>
#include <thread>

#include "server/master_browser/lobby.h"

#include "server/context.h"

namespace
{
constexpr int32_t MINUTE = 60'000;      // milliseconds

// A client with a name, a digest made from it and a home address that differs from the one the
// server sees. Tests overwrite name, digest or home to pose as somebody else.
struct T_PLAYER : cServerClient
{
    // The server then knows him, and takes his first request at once.
    T_PLAYER(const std::string& playerName, uint8_t machine, uint16_t port) : cServerClient(machine, port), name(playerName) { Settle(); }

    CMBGameDesc5 Game(uint32_t sessionId = 0, uint8_t players = 1) const
    {
        CMBGameDesc5 game{end.address, home.address, end.port, home.port};
        game.players   = players;
        game.sessionId = sessionId;
        game.SetName("Cup");
        return game;
    }

    T_DATAGRAM      Create() const { return Datagram(NET_REQUEST_CREATEGAME, Game(), name, digest, DigestOf("secret")); }
    // One index serves as both user and profile index. That fits as long as a player took the same
    // place in both files, as Ann with 0 and Bob with 1 do.
    T_LISTED_MEMBER Member(int32_t index, uint32_t ping = 0) const { return {digest, index, index, end, home, ping}; }

    // Carries the digest of a wrong password on purpose: the server hands it on to the host as it
    // is.
    T_DATAGRAM Relay(uint32_t sessionId, const T_ENDPOINT& host) const
    {
        return Datagram(NET_NAT_RELAY_PACKET_C2MB, name, digest, DigestOf("guess"), sessionId, home, host);
    }

    T_DATAGRAM Update(const std::vector<T_LISTED_MEMBER>& members) const
    {
        return Datagram(NET_REQUEST_UPDATEGAME, 1, Game(1, uint8_t(members.size())), members);
    }

    // The request for a name passes the receive thread and the database thread, behind all that came before.
    std::vector<T_DATAGRAM> Settle()
    {
        // Returns what arrived before the answer to this request. As that request comes last
        // through the same threads, an empty result means that nothing was sent, not merely that
        // nothing has come yet.
        return TakeUntil(Datagram(NET_REQUEST_NAME_FROM_PROFILE_CODE, "", ""), NET_ANSWER_NAME_FROM_PROFILE_CODE);
    }

    std::vector<T_DATAGRAM> Exchange(const T_DATAGRAM& request)
    {
        Send(request);
        return Settle();
    }

    std::string name;
    T_SHA1      digest = DigestOf(name);
    // Built from the address in the base class, which is set before the members are, so players on
    // different machines get different homes.
    T_ENDPOINT  home   = {MakeAddress(192, 168, 0, uint8_t(end.address)), 5555};
};

// Runs a master browser with its lobby against the test database, and gives each test three
// players whom the server already knows. The order of the members matters: the lobby needs the
// server and the database, and the players' constructors wait for answers, so they come after the
// call to Init().
class Lobby : public testing::Test
{
protected:
    static constexpr uint32_t RECORDS = 8;
    static constexpr uint16_t PORT    = 5556;

    // The lobby is destroyed before the server, so the server's threads must have ended by then.
    void TearDown() override { server.Stop(); }

    // Ann hosts session 1, and Bob is in it. Their indexes in both map files are 0 and 1.
    void GatherAnnAndBob()
    {
        // The order fixes the numbers that other tests rely on: Ann creates first and gets index
        // 0, then Bob's relay gives him index 1. Ann must take the relayed packet, or the
        // Exchange() below would return it.
        ann.Ask(ann.Create());
        bob.Send(bob.Relay(1, ann.end));
        ann.Receive();
        ASSERT_THAT(ann.Exchange(ann.Update({ann.Member(0), bob.Member(1, 40)})), IsEmpty());
    }

    // Ann reports after a minute in which both have been there.
    T_DATAGRAM Race(const std::vector<int32_t>& order)
    {
        // The update makes sure that both are listed before the minute starts. The order holds
        // profile indexes, the winner first, and the answer is the session's new figures.
        EXPECT_THAT(ann.Exchange(ann.Update({ann.Member(0), bob.Member(1, 40)})), IsEmpty());
        clock.Step(MINUTE);
        return ann.Ask(Result(order));
    }

    static T_DATAGRAM Info(int32_t annsRating, int32_t bobsRating)
    {
        // Each player is a name, a ping, the high score, the ranking, a 0 and the rating. Apart
        // from the ratings these are the rows of FreshDatabase() and the ping of 40 that Ann
        // reports for Bob.
        return Datagram(NET_ANSWER_SESSIONINFO, 1, 2, "Ann", 0, 11, 12, 0, annsRating, "Bob", 40, 21, 22, 0, bobsRating);
    }

    static T_DATAGRAM Result(const std::vector<int32_t>& profiles) { return Datagram(NET_REQUEST_RACE_RESULT, 1, profiles); }
    static T_DATAGRAM Kick(const T_SHA1& digest) { return Datagram(NET_MB_REQUEST_KICK_CLIENT, digest); }

    // A long list takes its time to arrive.
    size_t CountGames()
    {
        // Eve's round trip makes sure that earlier requests have been handled. The lock is needed
        // because the server's own threads use the list, too.
        eve.Settle();
        const std::scoped_lock guard(server.sessions);
        return server.sessions.Items().size();
    }

    cServerFolder       folder;
    cSteppedServerClock clock;
    cPrivateDatabase&   database = FreshDatabase();
    cMasterBrowser      server;
    cLobby              lobby{server, {.account = {"game", "", database.Socket()}}, RECORDS};
    const bool          started = server.Init(PORT, &lobby);
    T_PLAYER            ann{"Ann", 2, PORT}, bob{"Bob", 3, PORT}, eve{"Eve", 4, PORT};
};
}

TEST_F(Lobby, AGameIsListedJoinedAndLeft)
{
    EXPECT_EQ(CountGames(), 0u);
    // The answer holds the session's number, Ann's address as the server sees it, her user and
    // profile indexes, and her rating.
    EXPECT_EQ(ann.Ask(ann.Create()), Datagram(NET_ANSWER_CREATEGAME, 1, ann.end, 0, 0, 13));
    EXPECT_THAT(bob.Exchange(Datagram(NET_REQUEST_GAMELIST)), ElementsAre(Datagram(NET_ANSWER_GAMELIST, bob.end, ann.Game(1))));
    EXPECT_EQ(bob.Ask(Datagram(NET_REQUEST_SESSIONINFO, 1)), Datagram(NET_ANSWER_SESSIONINFO, 1, 1, "Ann", 0, 11, 12, 0, 13));
    EXPECT_EQ(bob.Ask(Datagram(NET_REQUEST_GAMESTATE, 1)), Datagram(NET_ANSWER_GAMESTATE, 1, 0));
    EXPECT_EQ(bob.Ask(Datagram(NET_REQUEST_JOINGAME, 1, DigestOf("guess"))), Datagram(NET_ANSWER_JOINGAME, -1));
    EXPECT_EQ(bob.Ask(Datagram(NET_REQUEST_JOINGAME, 1, DigestOf("secret"))), Datagram(NET_ANSWER_JOINGAME, 0));

    bob.Send(bob.Relay(1, ann.end));
    // The packet reaches Ann although the password in it is wrong, so it is for the host to turn
    // Bob away. It also brings Bob's rating of 23 and both his addresses.
    EXPECT_EQ(ann.Receive(), Datagram(NET_NAT_RELAY_PACKET_MB2H, bob.digest, DigestOf("guess"), 1, 1, 23, 1, bob.end, bob.home));
    ann.Send(ann.Update({ann.Member(0), bob.Member(1, 40)}));
    EXPECT_EQ(ann.Ask(Datagram(NET_REQUEST_SESSIONINFO, 1)), Info(13, 23));

    // Bob's game has crashed: for him his place is free.
    for (auto& [reader, players] : {std::pair<T_PLAYER&, uint8_t>{bob, 1}, {eve, 2}})
        EXPECT_THAT(reader.Exchange(Datagram(NET_REQUEST_GAMELIST)),
                    ElementsAre(Datagram(NET_ANSWER_GAMELIST, reader.end, ann.Game(1, players))));

    ann.Send(Datagram(NET_ANSWER_LEAVE, 1));
    EXPECT_EQ(CountGames(), 0u);
    // A session that is gone gets no answer at all, not even a refusal.
    for (const uint32_t id : {NET_REQUEST_SESSIONINFO, NET_REQUEST_GAMESTATE, NET_REQUEST_JOINGAME})
        EXPECT_THAT(bob.Exchange(Datagram(id, 1, DigestOf("secret"))), IsEmpty());
    EXPECT_THAT(folder.Log(), HasSubstr("] Thread_OnRecv (REQUEST_CREATEGAME) from " + EndpointText(ann.end) +
                                        " (SessionID=1, UserID=0, ProfileID=0)\n"));
    EXPECT_THAT(folder.Log(), HasSubstr("HOST_LEAVE Success (SessionID=1)"));
}

// Nobody else reaches a player at the address that the server sees when he sits at its machine, or behind its router.
TEST_F(Lobby, PlayersBesideTheServerAreListedWhereOthersReachThem)
{
    T_PLAYER       cat("Ann", 1, PORT);
    const uint32_t router = MakeAddress(203, 0, 113, 7);
    // In the first round no public address is set and Cat is listed at her home address. In the
    // second the settings name the router, and she is listed there.
    for (const uint32_t address : {cat.home.address, router})
    {
        CMBGameDesc5 game = cat.Game();
        EXPECT_EQ(cat.Ask(cat.Create()), Datagram(NET_ANSWER_CREATEGAME, 1, T_ENDPOINT{address, cat.end.port}, 0, 0, 13));
        game.publicAddress = address;
        game.sessionId     = 1;
        cat.Send(Datagram(NET_REQUEST_UPDATEGAME, 1, game,
                          std::vector{T_LISTED_MEMBER{cat.digest, 0, 0, {address, cat.end.port}, cat.home}}));
        EXPECT_THAT(cat.Take(), IsEmpty());
        // Bob is in the server's network as well, so with a router set he too is shown at its
        // address, but with his own port.
        const T_ENDPOINT bobsEnd = {address == router ? router : bob.end.address, bob.end.port};
        EXPECT_THAT(bob.Exchange(Datagram(NET_REQUEST_GAMELIST)), ElementsAre(Datagram(NET_ANSWER_GAMELIST, bobsEnd, game)));

        bob.Send(bob.Relay(1, cat.end));
        EXPECT_EQ(cat.Receive(), Datagram(NET_NAT_RELAY_PACKET_MB2H, bob.digest, DigestOf("guess"), 1, 1, 23, 1, bobsEnd, bob.home));

        server.Stop();
        folder.Write("Software-Pelomir-MasterBrowser.settings", "Public Address=\"203.0.113.7\"\n");
        // Users outlive a restart. Without their records Cat and Bob get the indexes 0 and 1
        // again, as the second round expects.
        std::filesystem::remove(folder.path / "users");
        ASSERT_TRUE(server.Init(PORT, &lobby));
    }
}

TEST_F(Lobby, ThePublicNameMayBeAnsweredLater)
{
    server.Stop();
    folder.Write("Software-Pelomir-MasterBrowser.settings", "Public Address=\"my-home\"\n");
    ASSERT_TRUE(server.Init(PORT, &lobby));
    // The public name can't be resolved when the server starts. It resolves in the second round,
    // when this machine takes that name, and must then be used without a restart.
    for (const char* answeredName : {"other", "my-home"})
    {
        setenv("HVN_HOST_NAME", answeredName, 1);
        clock.Step(MINUTE);
        bob.Take();
        // Each game comes with the reader's address in front, so there has to be one for an answer
        // to come. It is added in both rounds, as the minute's step would let an older one time
        // out.
        server.sessions.UpdateHost({1, 1}, "Game", {}, {});
        const T_DATAGRAM answer = bob.Ask(Datagram(NET_REQUEST_GAMELIST));
        CNetObject       list;
        list.AttachBuffer(answer.data(), answer.size());
        EXPECT_EQ(list.ReadU32(), answeredName == std::string("other") ? bob.end.address : TestAddress());
    }
    unsetenv("HVN_HOST_NAME");
}

TEST_F(Lobby, ALongListComesWholeAndInOrder)
{
    constexpr uint32_t GAMES = 50;
    for (uint32_t i = 0; i < GAMES; ++i)
        server.sessions.UpdateHost({i + 1, 1}, "Game", {}, {});
    bob.Send(Datagram(NET_REQUEST_GAMELIST));
    for (uint32_t i = 0; i < GAMES; ++i)
    {
        const CMBGameDesc5 game{.publicAddress = i + 1, .publicPort = 1, .raceState = 1, .name = "Game", .sessionId = i + 1};
        // One request brings 50 datagrams, one for each game. Receiving them one by one shows a
        // loss or a swap at the first wrong number.
        ASSERT_EQ(bob.Receive(), Datagram(NET_ANSWER_GAMELIST, bob.end, game));
    }
}

TEST_F(Lobby, SilentGamesTimeOut)
{
    // A game that waits may be silent for 60 seconds, one that races for 20. The update in the
    // middle restarts the count, so after twice the limit the game is still there, and one second
    // more ends it.
    for (const auto& [raceState, limit] : {std::pair<uint8_t, int32_t>{0, 60'000}, {1, 20'000}})
    {
        CMBGameDesc5 game = ann.Game();
        game.raceState    = raceState;
        ann.Ask(Datagram(NET_REQUEST_CREATEGAME, game, ann.name, ann.digest, T_SHA1{}));
        clock.Step(limit);
        // The rounds create sessions 1 and 2, which is 1 + raceState.
        ann.Exchange(Datagram(NET_REQUEST_UPDATEGAME, 1 + raceState, game, 0));
        clock.Step(limit);
        ann.Settle();
        EXPECT_EQ(CountGames(), 1u);
        clock.Step(1000);
        ann.Settle();
        EXPECT_EQ(CountGames(), 0u);
    }
    EXPECT_THAT(folder.Log(), HasSubstr("Session 2 Timed out"));
}

TEST_F(Lobby, StrangersChangeNothing)
{
    GatherAnnAndBob();
    // Eve is a known player, but host of nothing: she sends an update, a farewell and a result for
    // Ann's game, and a relay to a session that doesn't exist. The last two belong to simulators
    // and launch clients.
    const T_DATAGRAM hostile[] = {ann.Update({}), Datagram(NET_ANSWER_LEAVE, 1), Result({1, 0}), eve.Relay(2, eve.end),
                                  Datagram(NET_ANSWER_MB_ALIVE, "False game", 0), Datagram(NET_REQUEST_MB_GAME_LAUNCHED)};
    for (const T_DATAGRAM& datagram : hostile)
        EXPECT_THAT(eve.Exchange(datagram), IsEmpty());

    // Neither does the host with a wrong id, or with a datagram that is cut anywhere.
    ann.Send(Datagram(NET_REQUEST_UPDATEGAME, 2, ann.Game(1, 0), 0));
    for (T_DATAGRAM whole : {ann.Update({ann.Member(0)}), Result({1, 0})})
        while (whole.pop_back(), !whole.empty())
            ann.Send(whole);
    EXPECT_THAT(ann.Exchange(Datagram(NET_REQUEST_SESSIONINFO, 1)), ElementsAre(Info(13, 23)));
    EXPECT_EQ(CountGames(), 1u);
    EXPECT_EQ(database.Query("SELECT COUNT(*) FROM playerraceinfo"), "0");

    // The relay goes to the listed host, whatever the request names.
    EXPECT_THAT(eve.Exchange(eve.Relay(1, eve.end)), IsEmpty());
    EXPECT_EQ(ann.Take().size(), 1u);
}

TEST_F(Lobby, AForgedSenderGetsNoMoreThanHeSentAndNobodyHearsOfHim)
{
    T_PLAYER forged("Eve", 5, PORT);
    clock.Step(11 * MINUTE);        // the server has forgotten all
    ann.Ask(ann.Create());
    eve.Settle();
    // Whoever forges his address doesn't see what is sent there, so he can't answer the server's
    // ping. The step of 11 minutes was needed because his constructor had already made him known.
    forged.answersPings = false;
    for (const T_DATAGRAM& request : {Datagram(NET_REQUEST_GAMELIST), Datagram(NET_REQUEST_SESSIONINFO, 1), forged.Create(), forged.Relay(1, ann.end)})
    {
        forged.Send(request);
        size_t size = 0;
        for (const T_DATAGRAM& datagram : forged.Take())
            size += datagram.size();
        // The sum of all answers is compared, not each one: otherwise the server could be used to
        // flood the owner of the address.
        EXPECT_LE(size, request.size());
    }
    EXPECT_THAT(ann.Take(), IsEmpty());
    EXPECT_EQ(CountGames(), 1u);
}

TEST_F(Lobby, AStrangerSpoilsNothing)
{
    GatherAnnAndBob();

    // In his own game the stranger reports a race of players who never were there.
    eve.Ask(eve.Create());
    // Session 2 has Eve as its only player, so a result that names Ann and Bob must store nothing.
    eve.Ask(Datagram(NET_REQUEST_RACE_RESULT, 2, std::vector{2, 0, 1}));
    EXPECT_EQ(database.Query("SELECT COUNT(*) FROM playerraceinfo"), "0");

    // A neighbour behind Ann's router speaks for her.
    T_PLAYER neighbour("Ann", 2, PORT);
    // The neighbour has Ann's name, digest and address, and differs in the port alone. That must
    // be enough to refuse him.
    for (const T_DATAGRAM& request : {Datagram(NET_ANSWER_LEAVE, 1), Result({1, 0}), ann.Update({})})
        EXPECT_THAT(neighbour.Exchange(request), IsEmpty());
    EXPECT_EQ(ann.Ask(Datagram(NET_REQUEST_SESSIONINFO, 1)), Info(13, 23));

    // The stranger lists games from all his ports.
    for (int port = 0; port < 40; ++port, clock.Step(200))
    {
        T_PLAYER again("Eve", 4, PORT);
        again.Exchange(again.Create());
    }
    // Ann's game is one, and 16 is the most that one address may have listed. The loop takes 40
    // times 200 ms, or 8 seconds, so none of them has timed out.
    EXPECT_EQ(CountGames(), 1u + 16u);

    // In his own game the stranger plays Bob, too, and wins all the time. With a helper elsewhere that counts no more often than races can
    // end.
    T_PLAYER puppet("Bob", 4, PORT), helper("Bob", 6, PORT);
    // Puppet and helper get the user records 3 and 4, after Ann, Bob and Eve. The puppet shares
    // Eve's address, so none of 22 results counts. The helper has his own, but of 8 results within
    // 8 seconds just one counts, which makes two rows, one for each player.
    for (int32_t user = 3; auto& [bobs, seconds, results] : {std::tuple<T_PLAYER&, int, const char*>{puppet, 22, "0"}, {helper, 8, "2"}})
    {
        // Any digest that differs from the real Bob's will do, and the expected count gives each
        // of the two another one.
        bobs.digest = DigestOf(results);
        bobs.Exchange(bobs.Relay(2, eve.end));
        const std::vector<T_LISTED_MEMBER> members = {eve.Member(2), {bobs.digest, user++, 1, bobs.end, bobs.home}};
        for (int second = 0; second < seconds; ++second, clock.Step(1000))
        {
            eve.Send(Datagram(NET_REQUEST_UPDATEGAME, 2, eve.Game(2, 2), members));
            eve.Ask(Datagram(NET_REQUEST_RACE_RESULT, 2, std::vector{2, 1}));
        }
        EXPECT_EQ(database.Query("SELECT COUNT(*) FROM playerraceinfo"), results);
    }

    // The stranger makes up users, with a name that is no profile.
    eve.name = "Nobody";
    // These are 16 users for a file of 8 records, of which 5 are taken. A name without a profile
    // must not use up a record, or Cat would find none left below.
    for (uint32_t i = 0; i < 2 * RECORDS; ++i, clock.Step(400))
    {
        eve.digest = DigestOf(std::to_string(i));
        eve.Exchange(eve.Create());
        eve.Exchange(eve.Relay(1, ann.end));
    }
    T_PLAYER cat("Bob", 7, PORT);
    cat.digest = DigestOf("Cat");
    EXPECT_EQ(cat.Exchange(cat.Create()).size(), 1u);

    // The stranger floods the logs.
    for (int i = 0; i < 2000; ++i)
    {
        eve.Send(Datagram(NET_EVENT_CHAT_TO_ALL, "Eve", std::string(200, 'x')));
        // Waiting for an answer after each line makes sure that it was handled and not lost on the
        // way. The texts alone are 400,000 characters, twice what both logs together may hold.
        ASSERT_EQ(eve.Ask(Datagram(NET_REQUEST_GAMESTATE, 1)), Datagram(NET_ANSWER_GAMESTATE, 1, 0));
    }
    EXPECT_LT(folder.Log().size() + folder.Read("logs/MBChatLog.txt").size(), 200'000u);
}

// Neither the server nor the host answers as often as it takes.
TEST_F(Lobby, NobodyFindsAPasswordByTrying)
{
    CMBGameDesc5 game = ann.Game();
    game.flags        = GAME_PROTECTED;
    ann.Ask(Datagram(NET_REQUEST_CREATEGAME, game, ann.name, ann.digest, DigestOf("secret")));

    // Tries 120 times within 12 seconds. It counts what the player gets back and what reaches Ann,
    // as either could tell him whether a guess was right.
    const auto tryOften = [&](T_PLAYER& player, const T_DATAGRAM& request)
    {
        size_t answers = 0;
        for (int guess = 0; guess < 120; ++guess, clock.Step(100))
            answers += player.Exchange(request).size();
        return answers + ann.Take().size();
    };
    T_PLAYER fay("Eve", 5, PORT);
    EXPECT_LT(tryOften(eve, Datagram(NET_REQUEST_JOINGAME, 1, DigestOf("guess"))), 70u);
    // Fay sits at another machine than Eve, so she starts with a fresh allowance.
    EXPECT_LT(tryOften(fay, fay.Relay(1, ann.end)), 70u);

    // A game that has been told that the password is right knocks a hundred times.
    EXPECT_EQ(bob.Ask(Datagram(NET_REQUEST_JOINGAME, 1, DigestOf("secret"))), Datagram(NET_ANSWER_JOINGAME, 0));
    EXPECT_EQ(tryOften(bob, bob.Relay(1, ann.end)), 120u);

    // Nor do a neighbour's guesses keep him from coming back.
    T_PLAYER neighbour("Eve", 3, PORT);
    // These come from Bob's address but another port. If failures were counted by address alone,
    // Bob would now be refused.
    for (int guess = 0; guess < 70; ++guess)
        neighbour.Send(Datagram(NET_REQUEST_JOINGAME, 1, DigestOf("guess")));
    EXPECT_EQ(bob.Ask(Datagram(NET_REQUEST_JOINGAME, 1, DigestOf("secret"))), Datagram(NET_ANSWER_JOINGAME, 0));
}

// All who have raced with Bob know his digest.
TEST_F(Lobby, WhoComesWithAnothersDigestHindersNobody)
{
    GatherAnnAndBob();
    clock.Step(MINUTE);
    T_PLAYER twin("Bob", 5, PORT);
    // The twin gets user record 2 of his own, beside Bob's record 1, but the same profile 1.
    // Records are told apart by more than the digest.
    EXPECT_EQ(twin.Ask(twin.Create()), Datagram(NET_ANSWER_CREATEGAME, 2, twin.end, 2, 1, 23));
    bob.Send(bob.Relay(1, ann.end));
    EXPECT_EQ(ann.Receive(), Datagram(NET_NAT_RELAY_PACKET_MB2H, bob.digest, DigestOf("guess"), 1, 1, 23, 1, bob.end, bob.home));
    EXPECT_EQ(bob.Ask(bob.Create()), Datagram(NET_ANSWER_CREATEGAME, 3, bob.end, 1, 1, 23));

    // Not even from behind Bob's router, in a name of his own.
    T_PLAYER neighbour("Eve", 3, PORT);
    neighbour.digest = bob.digest;
    neighbour.home   = bob.home;
    neighbour.Exchange(neighbour.Relay(1, ann.end));
    // The neighbour's packet does go out to Ann. What must not happen is that it changes Bob's
    // record, which the update below would show by kicking him.
    EXPECT_EQ(ann.Take().size(), 1u);
    EXPECT_THAT(ann.Exchange(ann.Update({ann.Member(0), bob.Member(1)})), IsEmpty());

    // The twin doesn't pass for Bob in Ann's game, nor does Bob go in his place.
    EXPECT_THAT(ann.Exchange(ann.Update({ann.Member(0), twin.Member(1)})), ElementsAre(Kick(bob.digest)));
    // A kick names a digest, and the twin's is the same as Bob's. With both listed under index 1 a
    // kick for the twin would hit Bob, so none is sent.
    EXPECT_THAT(ann.Exchange(ann.Update({ann.Member(0), bob.Member(1), twin.Member(1)})), IsEmpty());
}

TEST_F(Lobby, AHostWhoAsksAgainKeepsHisGame)
{
    GatherAnnAndBob();
    const T_DATAGRAM answer = Datagram(NET_ANSWER_CREATEGAME, 1, ann.end, 0, 0, 13);
    // The answer is the same as for the first request: session 1 goes on and Bob stays in it.
    EXPECT_THAT(ann.Exchange(ann.Create()), ElementsAre(answer));
    EXPECT_THAT(ann.Exchange(ann.Update({ann.Member(0), bob.Member(1)})), IsEmpty());
    EXPECT_EQ(CountGames(), 1u);
}

TEST_F(Lobby, MembersWithFalseIndexesAreKicked)
{
    GatherAnnAndBob();
    clock.Step(31'000);
    // Valid indexes run from 0 to RECORDS - 1, which is 7. User 1 is Bob's record, 2 is a free
    // one, and the others lie outside the file. With each pair one of the two numbers is the right
    // one, so both must be checked.
    const std::pair<int32_t, int32_t> indexes[] = {{1, 0}, {2, 0}, {-1, 0}, {RECORDS, 0}, {0, 2}, {0, RECORDS}, {0, INT32_MIN}};
    for (const auto& [user, profile] : indexes)
        EXPECT_THAT(ann.Exchange(ann.Update({{ann.digest, user, profile, ann.end, ann.home}})), ElementsAre(Kick(ann.digest)));
    // The kicked player leaves an empty place: the game still says one player, but without a name
    // or figures.
    EXPECT_EQ(ann.Ask(Datagram(NET_REQUEST_SESSIONINFO, 1)), Datagram(NET_ANSWER_SESSIONINFO, 1, 1, "", 0, -1, 0, 0, 0));

    // Bob's record wasn't moved to Ann's address.
    EXPECT_THAT(ann.Exchange(ann.Update({bob.Member(1)})), IsEmpty());
}

TEST_F(Lobby, ARaceIsStoredAndRated)
{
    GatherAnnAndBob();
    // One place is no race, and 17 are too many.
    for (const std::vector<int32_t>& refused : {std::vector{0}, std::vector(17, 0)})
        EXPECT_THAT(ann.Exchange(Result(refused)), IsEmpty());
    // Ann listed twice is still one player, so the ratings stay.
    EXPECT_EQ(Race({0, 0}), Info(13, 23));

    // A host may claim more players than there are slots.
    ann.Exchange(ann.Update({ann.Member(0), bob.Member(1)}));
    clock.Step(MINUTE);
    ann.Send(Datagram(NET_REQUEST_UPDATEGAME, 1, ann.Game(1, 255), std::vector{ann.Member(0)}));
    // Index 7 belongs to nobody and the second 0 is a repeat. Passing over both leaves Ann first
    // and Bob second. Their new ratings lie 25 above and below 1500, whatever 13 and 23 were
    // before.
    ann.Ask(Result({0, 7, 0, 1}));
    // Lists Bob with his ping of 40 again, which Info() expects in the answer.
    ann.Send(ann.Update({ann.Member(0), bob.Member(1, 40)}));
    EXPECT_EQ(ann.Ask(Datagram(NET_REQUEST_SESSIONINFO, 1)), Info(1525, 1475));
    // The last race is stamped in seconds. The clock began at 1000000000 and has gone two minutes
    // forward, one in Race() and one above.
    EXPECT_EQ(database.Query("SELECT Rating, RatingDeviation, LastMultiGame, SHA1(UNHEX(AntiFarmVector)) FROM profiles LIMIT 1"),
              "1525\t96\t1000000120\t1b12396c0daac337adf350ef623fc64b7f5be01f");

    // Eve, who asks to join by both their names, doesn't make neighbours of them.
    for (const char* name : {"Ann", "Bob"})
    {
        eve.name = name;
        eve.Exchange(eve.Relay(1, ann.end));
    }
    EXPECT_EQ(ann.Take().size(), 2u);
    EXPECT_EQ(Race({1, 0}), Info(1499, 1501));
    // The same result again, with no time in between, is answered with unchanged figures and not
    // stored.
    EXPECT_EQ(ann.Ask(Result({1, 0})), Info(1499, 1501));
    // The rows are game, profile and place, counted from 0. Ann won the first race and Bob the
    // second, and there is no third.
    EXPECT_EQ(database.Query("SELECT * FROM playerraceinfo"), "1\t1\t0\n1\t2\t1\n2\t2\t0\n2\t1\t1");
}

TEST_F(Lobby, ARaceThatFailsHalfWayLeavesNothing)
{
    GatherAnnAndBob();
    Race({0, 1});
    // The first fault strikes where the race's rows are written. The second lets them through and
    // refuses 1499, the rating that Ann gets for losing after 1525. In both cases the rows and the
    // ratings must be undone together.
    const std::pair<const char*, const char*> faults[] = {
        {"ALTER TABLE playerraceinfo RENAME COLUMN GameID TO Gone", "ALTER TABLE playerraceinfo RENAME COLUMN Gone TO GameID"},
        {"ALTER TABLE profiles ADD CONSTRAINT Fault CHECK (Rating != 1499)", "ALTER TABLE profiles DROP CONSTRAINT Fault"},
    };
    for (const auto& [fault, mend] : faults)
    {
        ASSERT_EQ(database.Query(fault), "");
        EXPECT_EQ(Race({1, 0}), Info(1525, 1475));
        ASSERT_EQ(database.Query(mend), "");
        // The 2 rows and the ratings are those of the first race, and Eve's 33 was not touched.
        EXPECT_EQ(database.Query("SELECT COUNT(*) FROM playerraceinfo; SELECT Rating FROM profiles"), "2\n1525\n1475\n33");
    }
}

TEST_F(Lobby, NamesAreFoundAsTheyAre)
{
    // These would break out of a quoted text, end in an escape, or differ from "Ann" by a trailing
    // space. Ann's rating is 13, so the 0 expected below shows that "Ann " found its own profile.
    const std::string names[] = {"O'Hara", "back\\", "a\"; DROP TABLE profiles; --", "Ann ", "Zoë 🚚"};
    for (uint8_t i = 0; const std::string& name : names)
    {
        char hex[128];
        BytesToHex(hex, name.data(), name.size());
        // The name goes in as hex digits, so the test's own statement needs no quoting. The
        // longest name has 27 bytes and takes 54 digits of the 128.
        database.Query(std::string("SET @n = x'") + hex + "'; INSERT INTO profiles (ProfileName, ProfileCode) VALUES (@n, @n);"
                       "INSERT INTO directory.users VALUES (" + std::to_string(70 + i) + ", @n)");
        T_PLAYER player(name, 10 + i, PORT);
        // Profile indexes count from 0 in the order of first use. They are not the database's ids,
        // where three profiles come before these.
        EXPECT_EQ(player.Ask(player.Create()), Datagram(NET_ANSWER_CREATEGAME, i + 1, player.end, int(i), int(i), 0)) << name;
        EXPECT_EQ(player.Ask(Datagram(NET_REQUEST_NAME_FROM_PROFILE_CODE, name, name)), Datagram(NET_ANSWER_NAME_FROM_PROFILE_CODE, name));
        ++i;
    }

    // An unknown user learns the name, but doesn't take the profile from its owner.
    EXPECT_EQ(eve.Ask(Datagram(NET_REQUEST_NAME_FROM_PROFILE_CODE, "Nobody", "O'Hara")),
              Datagram(NET_ANSWER_NAME_FROM_PROFILE_CODE, "O'Hara"));
    EXPECT_EQ(eve.Ask(Datagram(NET_REQUEST_NAME_FROM_PROFILE_CODE, "O'Hara", "")), Datagram(NET_ANSWER_NAME_FROM_PROFILE_CODE, ""));
    // The five owners got their profiles through their codes. The three others keep 0, and
    // O'Hara's stays at 70 although a stranger asked for it.
    EXPECT_EQ(database.Query("SELECT GROUP_CONCAT(UserID) FROM profiles"), "0,0,0,70,71,72,73,74");

    // The first differs from "Ann" only in case, which is enough not to be found. The line break
    // of the third becomes a space in the log.
    for (const char* unknown : {"ann", "' OR '1'='1", "x\n[forged]"})
    {
        T_PLAYER player(unknown, 20, PORT);
        EXPECT_THAT(player.Exchange(player.Create()), IsEmpty());
    }
    EXPECT_THAT(folder.Log(), HasSubstr("Profile x [forged] does not exists\n"));
    EXPECT_EQ(folder.Read("logs/db_access.log"), "");
}

TEST_F(Lobby, AFullFileOfUsersTakesTheRecordOfWhoHasBeenAwayLongest)
{
    // All have the same name, so they share profile 0, but eight digests fill the eight user
    // records. The steps of a second give each record its own age.
    for (uint8_t i = 0; i < RECORDS; ++i, clock.Step(1000))
    {
        T_PLAYER player("Ann", 10 + i, PORT);
        player.digest = DigestOf(std::to_string(i));
        EXPECT_EQ(player.Ask(player.Create()), Datagram(NET_ANSWER_CREATEGAME, i + 1, player.end, int(i), 0, 13));
    }
    EXPECT_THAT(bob.Exchange(bob.Create()), IsEmpty());
    EXPECT_THAT(folder.Log(), HasSubstr("Could not create user map file entry (REQUEST_CREATEGAME)"));

    clock.Step(10 * MINUTE);
    // The refused request used up no session number, so this is 9. Bob takes record 0, the oldest,
    // and Eve then record 1, the next oldest.
    EXPECT_EQ(bob.Ask(bob.Create()), Datagram(NET_ANSWER_CREATEGAME, 9, bob.end, 0, 1, 23));
    EXPECT_EQ(eve.Ask(eve.Create()), Datagram(NET_ANSWER_CREATEGAME, 10, eve.end, 1, 2, 33));
}

TEST_F(Lobby, FiguresAreReloadedEveryHalfHour)
{
    ann.Ask(ann.Create());
    database.Query("UPDATE profiles SET Rating = 99");
    // The pauses add up: after 30 minutes the old rating is still in use, and after 32 the new one
    // is. Each pause ends the game before it, so every request opens a new session.
    for (uint32_t sessionId = 2; const auto& [pause, rating] : {std::pair{30 * MINUTE, 13}, {2 * MINUTE, 99}})
    {
        clock.Step(pause);
        ann.Settle();
        EXPECT_EQ(ann.Ask(ann.Create()), Datagram(NET_ANSWER_CREATEGAME, sessionId++, ann.end, 0, 0, rating));
    }
}

TEST_F(Lobby, KnownPlayersGoOnWhileTheDatabaseHangsOrIsDown)
{
    GatherAnnAndBob();
    const auto playHalfAnHour = [&]
    {
        // An update each minute keeps the game from timing out at 60 seconds. The 32 minutes pass
        // the half hour after which the figures are due to be read again.
        for (int minute = 0; minute < 32; ++minute, clock.Step(MINUTE))
        {
            ann.Send(ann.Update({ann.Member(0), bob.Member(1, 40)}));
            ASSERT_THAT(ann.Take(), IsEmpty());
        }
    };

    // A stopped process keeps its connections open and doesn't answer, so queries hang instead of
    // failing. Eve is not known yet, so her request has to wait for the database, while Ann and
    // Bob must go on without it.
    database.Process().Signal(SIGSTOP);
    eve.Send(eve.Create());
    playHalfAnHour();
    EXPECT_EQ(ann.Ask(Datagram(NET_REQUEST_SESSIONINFO, 1)), Info(13, 23));

    database.Process().End(SIGKILL);
    // Now the connection breaks. Eve's request ends without an answer, and the database thread is
    // free for what comes behind it.
    EXPECT_THAT(eve.Settle(), IsEmpty());
    EXPECT_EQ(ann.Ask(Datagram(NET_REQUEST_SESSIONINFO, 1)), Info(13, 23));
    EXPECT_THAT(folder.Read("logs/db_access.log"), ContainsRegex("\\[[0-9]+/[A-Z][a-z]{2}/[0-9:]+\\] Could not connect to database\n"));

    // A result waits for a database that restarts. The real start could take longer than that on a busy machine.
    database.Start();
    // With its socket renamed the running database can't be reached, just as if it were still
    // starting. The result is sent in that gap and must be stored and answered once the socket is
    // back.
    const std::string away = database.Socket() + "-away";
    std::filesystem::rename(database.Socket(), away);
    ann.Send(Result({0, 1}));
    std::this_thread::sleep_for(std::chrono::milliseconds(200));
    std::filesystem::rename(away, database.Socket());
    EXPECT_EQ(ann.Receive(), Info(1525, 1475));
    database.Query("UPDATE profiles SET Rating = Rating + 100");
    playHalfAnHour();
    ann.Settle();
    ann.Send(ann.Update({ann.Member(0), bob.Member(1, 40)}));
    // The raised ratings were read after the half hour: 1525 + 100 and 1475 + 100. Eve's 33 became
    // 133 in the same way.
    EXPECT_EQ(ann.Ask(Datagram(NET_REQUEST_SESSIONINFO, 1)), Info(1625, 1575));
    EXPECT_EQ(eve.Ask(eve.Create()), Datagram(NET_ANSWER_CREATEGAME, 2, eve.end, 2, 2, 133));
}

TEST_F(Lobby, ARestartForgetsTheGamesAndKeepsThePlayers)
{
    GatherAnnAndBob();
    Race({0, 1});
    server.Stop();
    ASSERT_TRUE(server.Init(PORT, &lobby));
    EXPECT_EQ(CountGames(), 0u);
    // Session numbers start at 1 again, while Bob keeps his indexes and the rating from the race
    // before the restart.
    EXPECT_EQ(bob.Ask(bob.Create()), Datagram(NET_ANSWER_CREATEGAME, 1, bob.end, 1, 1, 1475));
}
