// What a false or damaged datagram can't do, and what a launch manager can.
#include <set>

#include "network/wire.h"

namespace
{
constexpr uint32_t FAR_AWAY = MakeAddress(198, 51, 100, 9);

class Rights : public testing::Test
{
protected:
    // The order decides the slots: Ann hosts in 0, Bob gets 1, Eve 2. Settling after each join
    // keeps it so, and what was heard on the way is thrown away, so that a test sees just its own
    // effects.
    Rights()
    {
        ann.Host();
        bob.Join(ann);
        peers.Settle();
        eve.LogIn(ann, Login(Member("Eve", 0, DIGEST_EVE, NO_END, EndOf(eve))), DIGEST_EVE);
        peers.Settle();
        ann.TakeHeard();
        bob.TakeHeard();
        eve.Take();
    }
    // SessionLink is global, so the callbacks of one test would still be linked in the next.
    ~Rights() override { SessionLink = {}; }

    // Looks at the host and at a guest, for news, delivered objects and skins, the race's state
    // and loading members. Taking what was heard also empties it for the next check.
    void ExpectNothingChanged(const std::string& why)
    {
        for (cPeer* peer : {&ann, &bob})
        {
            EXPECT_THAT(peer->TakeHeard(), IsEmpty()) << why;
            EXPECT_TRUE(peer->events.empty() && peer->forwards.empty() && peer->skinsReceived.empty()) << why;
            EXPECT_EQ(peer->session.GameDescription().raceState, 1) << why;
            EXPECT_FALSE(peer->session.AnyClientLoading()) << why;
        }
    }

    cPeers   peers;
    cPeer&   ann = peers.Add("Ann");
    cPeer&   bob = peers.Add("Bob");
    cRawPeer eve{9};        // in slot 2
};

std::vector<std::string> commands;      // that reached the game
// The callbacks below read these directly. LinkAGame clears commands alone, so a test sets the
// others itself before it relies on them.
T_GAME_STATUS            gameStatus;
bool                     gameHasPlayer;
uint32_t                 gameTimeLeft;

// Replaces the whole link, the remote address included, so a test has to set that address after
// this call and not before.
void LinkAGame()
{
    commands.clear();
    SessionLink = {
        .status          = [] { return gameStatus; },
        .playTimeLeft    = [] { return gameTimeLeft; },
        .hasLocalPlayer  = [] { return gameHasPlayer; },
        .quit            = [] { commands.push_back("quit"); },
        .togglePause     = [] { commands.push_back("pause"); },
        .abandon         = [] { commands.push_back("abandon"); },
        .forceAutopilot  = [] { commands.push_back("autopilot"); },
        .restart         = [] { commands.push_back("restart"); },
        .setPlayTimeLeft = [](uint32_t milliseconds) { gameTimeLeft = milliseconds; },
        .setRaceOption   = [](T_LAUNCH_OPTION option, uint32_t value) { commands.push_back(std::to_string(option) + "=" + HexOf(value)); },
    };
}
}

TEST_F(Rights, AMemberSpeaksOnlyForItself)
{
    // Eve is a guest in slot 2 and speaks here for the host, for Bob, for the master browser or
    // for slots that aren't hers. Slot 0x10 is 16, one past the last. The last login is cut off in
    // the middle.
    const std::string forged[] = {
        REQUEST_KICK_CLIENT,
        ANSWER_CLIENT_LEAVE + "00000000",
        ANSWER_CLIENT_LEAVE + "01000000",
        ANSWER_CLIENT_LEAVE + "10000000",
        ANSWER_NEXT_EVENT + "06000000 07000000" + Inside(EVENT_LAP + "01000000"),
        ANSWER_LOADING_STATE + "00000000 01000000 01",
        ANSWER_GAMESTATE + "00000000 00000000",
        ANSWER_SESSIONINFO + "00000000 00000000",
        MB_REQUEST_KICK_CLIENT + DIGEST_ANN,
        EVENT_TRIGGER + "ffffff7f",
        Login(Member("Bob", 0, DIGEST_BOB, NO_END, EndOf(bob))),
        Login(Member("Eve", 0, DIGEST_EVE, EndOf(eve), EndOf(ann))).substr(0, 100),
    };
    for (const std::string& datagram : forged)
    {
        // Host and guest heed different messages, so each forgery goes to both.
        eve.Send(ann, datagram);
        eve.Send(bob, datagram);
        ExpectNothingChanged(datagram);
    }

    Inject(ann, ann.address, SESSION_PORT, ANSWER_CLIENT_LEAVE + "00000000");
    ExpectNothingChanged("a leave with the receiver's own address");

    // Both objects name slot 0 as their sender, yet Bob gets them as from slot 2: the receiver
    // goes by the address they came from. The second takes the way through Ann, who passes it on
    // as a forward.
    eve.Send(bob, EVENT_INGAME_OBJECT + "00000000" + Inside(EVENT_LAP + "01000000"));
    eve.Send(ann, ANSWER_NEXT_CLIENT_EVENT + "01000000 02000000" + Inside("c6859862 00000000 ffffffff" + Inside(EVENT_LAP + "02000000")));
    peers.Settle();
    EXPECT_THAT(bob.inGame, ElementsAre(cPeer::T_OBJECT{2, 1}));
    EXPECT_THAT(bob.forwards, ElementsAre(cPeer::T_OBJECT{2, 2}));

    // The same message that failed for other slots works for Eve's own, and a kick works when it
    // has the host's address. So the forgeries above failed for their sender, not for their form.
    eve.Send(ann, ANSWER_CLIENT_LEAVE + "02000000");
    peers.Settle();
    EXPECT_THAT(bob.TakeHeard(), ElementsAre("removed 2"));
    Inject(bob, ann.address, SESSION_PORT, REQUEST_KICK_CLIENT);
    EXPECT_THAT(bob.heard, ElementsAre("removed 0", "removed 1"));
}

TEST_F(Rights, ACutOrOverlongDatagramDoesNothing)
{
    const std::string whole[] = {
        ANSWER_CLIENT_LEAVE + "02000000",
        ANSWER_NEXT_CLIENT_EVENT + "01000000 02000000" + Inside(EVENT_LAP + "01000000"),
        ANSWER_MB_ALIVE + "02000000 'mb' 07000000",
        ANSWER_CUSTOM_DATA_CHUNCK + "c2412435 00000000 00000000 03000000 03000000 'abc'",
    };
    // The offer opens a fetch of 3 bytes, without which even a whole chunk would have nowhere to
    // go.
    eve.Send(ann, ANSWER_CUSTOM_DATA + "c2412435 03000000 00000000 00000000 00000000");
    for (const std::string& datagram : whole)
    {
        // Two digits are one byte, so each possible cut is tried, from the empty datagram to the
        // one that lacks a single byte. The overlong one then adds NET_MTU bytes of zeros.
        for (size_t digits = 0; digits < Hex(datagram).size(); digits += 2)
            eve.Send(ann, Hex(datagram).substr(0, digits));
        eve.Send(ann, datagram + std::string(2 * NET_MTU, '0'));
        ExpectNothingChanged(datagram);
    }
    // The uncut chunk still completes the skin, which shows that the cut ones neither used up nor
    // spoiled the fetch.
    eve.Send(ann, whole[3]);
    EXPECT_THAT(ann.skinsReceived, ElementsAre("abc"));
}

TEST(CustomData, OffersTakeOnlySoMuchMemory)
{
    cCustomData data;
    // Fetches all that was taken and counts the different ids, so that a fetch of many chunks
    // counts once. Forgetting the member afterwards lets the next size start from nothing.
    const auto  fetchCount = [&]
    {
        std::set<uint32_t> ids;
        int32_t            slot;
        for (T_CUSTOM_CHUNK chunk; data.NextChunkToRequest(&slot, &chunk); ids.insert(chunk.id))
            data.StoreChunk(slot, chunk, std::vector<uint8_t>(chunk.size));
        data.ForgetMember(0);
        return ids.size();
    };
    // A size near 4 GiB is refused outright. Of those with 6 MiB two are taken, 12 together, and
    // no third that would make 18. With one byte each it is the number of fetches that ends at 16.
    for (const auto& [size, taken] : {std::pair{0xFFFFFFFFu, 0u}, {6u << 20, 2u}, {1u, 16u}})
    {
        for (uint32_t id = 0; id < 100; ++id)
            data.BeginFetch({}, id, size);
        EXPECT_EQ(fetchCount(), taken) << size;
    }
}

TEST_F(Rights, ALaunchManagerCommandsWhatTheGamesStateAllows)
{
    // Sends every command once and hands back what reached the game. The exchange empties the
    // list, so each expectation sees one round.
    const auto sendAll = [&]
    {
        for (const std::string& command : {REQUEST_LM_PAUSE, REQUEST_LM_ABANDON, REQUEST_LM_FORCE_AI, REQUEST_LM_RESTART,
                        REQUEST_LM_OPTION + "0a000000 02000000", REQUEST_LM_OPTION + "0e000000 13140000",
                                    REQUEST_LM_OPTION + "10000000 01000000"})
            eve.Send(bob, command);
        return std::exchange(commands, {});
    };
    LinkAGame();
    SessionLink.remoteAddress = eve.address;
    gameStatus = GAME_STATUS_IDLE, gameHasPlayer = false, gameTimeLeft = 0;
    EXPECT_THAT(sendAll(), IsEmpty());
    gameHasPlayer = true;
    EXPECT_THAT(sendAll(), ElementsAre("abandon", "autopilot"));
    gameStatus = GAME_STATUS_RACING;
    eve.Send(bob, REQUEST_LM_GIVE_TIME + "3c000000");
    // HexOf writes the lowest byte first. Option 14 is sent as 0x1413 and arrives as 0x040a: the
    // 0x13 has become 0x0a and the 0x14 has become 0x04. Option 16 doesn't reach the game.
    EXPECT_THAT(sendAll(), ElementsAre("pause", "abandon", "autopilot", "restart", "10=02000000", "14=0a040000"));

    eve.Take();
    // The 0x3c, 60, that was given comes back through the game's own clock. Bob answers the second
    // question with his own slot, 1.
    eve.Send(bob, REQUEST_MB_TIME_LEFT);
    eve.Send(bob, REQUEST_LOADING_STATE);
    EXPECT_THAT(eve.Take(), ElementsAre(Hex(ANSWER_MB_TIME_LEFT + "3c000000"), Hex(ANSWER_LOADING_STATE + "01000000 00000000 02")));

    // Only the one that has started the game is obeyed, and nobody when a player has.
    for (const uint32_t manager : {FAR_AWAY, 0u})
    {
        SessionLink.remoteAddress = manager;
        EXPECT_THAT(sendAll(), IsEmpty());
    }
    // The manager is still 0 from the loop's last round, so the question about the time stays
    // unanswered too.
    eve.Send(bob, REQUEST_MB_TIME_LEFT);
    EXPECT_THAT(eve.Take(), IsEmpty()) << "no paid time";
    SessionLink.remoteAddress = eve.address;
    eve.Send(bob, REQUEST_LM_QUIT);
    EXPECT_THAT(commands, ElementsAre("quit"));
    EXPECT_FALSE(bob.IsIn());
}

TEST_F(Rights, ALaunchManagersQuestionsLeaveItsOrdersTheirShare)
{
    const cRawPeer manager{8};
    LinkAGame();
    SessionLink.remoteAddress = manager.address;
    gameStatus = GAME_STATUS_RACING, gameHasPlayer = true;
    // All of these lie in front of the order. If questions and orders shared one limit, the option
    // behind them would be lost.
    for (int32_t i = 0; i < 3000; ++i)      // as after a long load
        Inject(bob, manager.address, manager.PORT, REQUEST_MB_TIME_LEFT);
    Inject(bob, manager.address, manager.PORT, REQUEST_LM_OPTION + "0a000000 02000000");
    EXPECT_THAT(commands, ElementsAre("10=02000000"));
}

TEST_F(Rights, OnlyThisMachineRelaysADrone)
{
    // Two answers arrive, and one request to connect goes back.
    eve.Send(bob, ANSWER_REMOTE_CONTROL + "feffffff");
    eve.Send(bob, ANSWER_REMOTE_CONTROL + "00000000");
    EXPECT_THAT(eve.Take(), ElementsAre(Hex(REQUEST_REMOTE_CONNECT)));

    // The battery is the second number, 0x4b or 75. The 1 that comes from another machine
    // afterwards must not replace it.
    eve.Send(bob, REQUEST_REMOTE_NAVDATA + Inside("03000000 4b000000" + std::string(200, '0')));
    Inject(bob, FAR_AWAY, 1, REQUEST_REMOTE_NAVDATA + Inside("03000000 01000000"));
    EXPECT_EQ(GetDroneTelemetry().battery, 75u);
}
