// The real game beside scripted machines, all under one stepped clock.
#pragma once

#include <gmock/gmock.h>

#include "game/online/online_internal.h"
#include "game/pages/page_player.h"
#include "support/session_peers.h"

// Another player's machine, which says what the test tells it to.
class cRemote : public cPeer
{
public:
    using cPeer::cPeer;

    // Returns before the game has let him in. Admit runs frames afterwards until IsIn and Player
    // both hold.
    void JoinWith(const char* truck, const char* paint)
    {
        T_MEMBER_DESCRIPTION self;
        self.SetName(name);
        self.SetText2(truck);
        self.SetText3(paint);
        session.JoinGame({.publicAddress = TestAddress(), .publicPort = SESSION_PORT}, self);
    }

    // The run number goes last, behind the fields. The default is read anew at each call, so an
    // event carries the run that is on at that moment; a test can pass another number instead.
    void Send(uint32_t id, std::initializer_list<uint32_t> fields, uint32_t run = NetworkGame.run)
    {
        CNetObjectMTU event(id);
        for (const uint32_t field : fields)
            event.WriteU32(field);
        event.WriteU32(run);
        session.SendForward(event, TO_ALL);
    }

    void Leave()
    {
        CNetObjectMTU leave(NET_ANSWER_CLIENT_LEAVE);
        leave.WriteU32(static_cast<uint32_t>(session.GetOwnIndex()));
        session.SendToOthers(leave);
    }

    // With an empty text, and in the host's name.
    void Propose(uint32_t action) { Send(NET_EVENT_PROPOSE_VOTE, {HOST_SLOT, action, 0}); }

    // A truck's state as this machine's own.
    void SendState(std::span<const uint8_t> state)
    {
        // Copied, since the slot is written over: a state from StateOf carries the slot of the
        // truck it was read from, which may be the host's own. It must be longer than NET_ID_SIZE.
        std::vector<uint8_t> bytes(state.begin(), state.end());
        bytes[NET_ID_SIZE] = static_cast<uint8_t>(session.GetOwnIndex());
        CNetObject object;
        object.AttachBuffer(bytes.data(), bytes.size());
        session.SendInGameObjectToOthers(object);
    }

    // Looked up by name at each call, so two players at one table need different names. It is null
    // until the game has listed him.
    T_PLAYER* Player() const { return static_cast<T_PLAYER*>(FindNode(_GameBase.players.network.head, name.c_str())); }
    size_t    CountHeard(uint32_t id) const { return static_cast<size_t>(std::ranges::count(fromGame, id)); }

    // Ids in order of arrival. Nothing here clears them, so CountHeard counts from the beginning,
    // not from the last look.
    std::vector<uint32_t> fromGame;
    std::vector<uint32_t> tables;           // their types
    uint32_t              proposer = 0;     // whom the game has named last

private:
    void OnForwardedObject(int32_t from, int32_t, CNetObject* object) override
    {
        // Only the game's own objects are listed here, while the proposer and the tables below are
        // noted from whoever sent them.
        if (from == NetworkGame.ownSlot)
            fromGame.push_back(object->Id());
        if (object->Id() == NET_EVENT_PROPOSE_VOTE)
            proposer = object->ReadU32();
        if (object->Id() == NET_ANSWER_PLAYER_ENTRIES)
            tables.push_back(object->ReadU32());
    }
};

inline std::vector<uint8_t> StateOf(cCar* car)
{
    CNetObject1024 state;
    WriteCarState(&state, car);
    return {state.Bytes().begin(), state.Bytes().end()};
}

class cNetworkTable
{
public:
    explicit cNetworkTable(const std::string& options = "", std::deque<T_FAKE_UNIT> controllers = {})
        : game(installation, "-PLAYERNAME Ann -NUMAI 0 -LAPS 1 " + options, DisplayBackend::Null, "1024x768x32", std::move(controllers))
    {
        _GameBase.players.options &= ~OPTION_CONFIRM_QUIT;
    }

    // The first remote gets number 2, the second 3. A deque keeps the references handed out here
    // valid while more are added.
    cRemote& Add(const std::string& name) { return remotes.emplace_back(name, static_cast<uint8_t>(remotes.size() + 2)); }

    void Run(uint32_t frames = 30) { RunUntil([] { return false; }, frames); }

    // As in the game, a latecomer's truck is loaded between two frames.
    bool RunUntil(const std::function<bool()>& done, uint32_t frames = 600)
    {
        // The condition reads what the game changes, so it is asked under the display lock. The
        // lock is given back before the next step.
        const auto isDone = [&done]
        {
            const cSemaphoreLock lock(&_ExecBase.display);
            return done();
        };
        // A condition that holds is asked once more at the return, so it must bear repeating: one
        // that uses up what it finds would turn false. That last question also counts what the
        // final frame brought.
        for (; frames > 0 && !isDone(); --frames)
        {
            // Two steps of three are longer by one. With a period of 16 ms that is 17 + 17 + 16 =
            // 50 ms for three frames.
            cSteppedClock::Step(FRAME_PERIOD + (++m_frame % 3 != 0));       // 60 a second
            if (eachFrame)
                eachFrame();
            for (cRemote& remote : remotes)
                if (!remote.silent)
                    remote.session.Manage(FRAME_PERIOD);
            // The remotes act before this wait and the game after it, so its pass can meet what
            // they sent in the same frame.
            AwaitLoopback();
            const cSemaphoreLock lock(&_ExecBase.display);
            game.Pass();
        }
        return isDone();
    }

    static void Begin(T_RUN_STAGE stage)
    {
        const cSemaphoreLock lock(&_ExecBase.display);
        SetUpRun(stage);
    }

    // --- The game as the host
    void Host()
    {
        Choose({PAGE_NETWORK, PAGE_HOST, TEXT_OPEN_GAME});
        ASSERT_TRUE(RunUntil([] { return Game_CurrentPageId() == PAGE_BEFORE_RACE; }));
    }

    // ASSERT needs a function without a result, so a failed step is only noted here and the guest
    // is returned all the same.
    cRemote& Admit(const std::string& name, const char* truck = "Badger", const char* paint = "Green")
    {
        cRemote& guest = Add(name);
        guest.JoinWith(truck, paint);
        EXPECT_TRUE(RunUntil([&] { return guest.IsIn() && guest.Player(); }));
        guest.Send(NET_EVENT_PLAYER_READY, {0});
        EXPECT_TRUE(RunUntil([&] { return guest.CountHeard(NET_ANSWER_UB_MODE) > 0; }));
        return guest;
    }

    // All agree, and the guests' trucks stand on the grid until the countdown is over.
    void StartRace()
    {
        // Kept before the vote, because the change of this number is what shows that the race has
        // been set up.
        const uint32_t before = NetworkGame.run;
        ASSERT_TRUE(Game_DoMenuAction(Game_LocalPlayer(), MENU_ACTION_START));
        // Sent before another frame runs, so the answers carry the run in which the start was
        // proposed.
        for (cRemote& guest : remotes)
            guest.Send(NET_EVENT_ANSWER_VOTE, {0, VOTE_YES});
        ASSERT_TRUE(RunUntil([&] { return NetworkGame.run != before; }));
        for (cRemote& guest : remotes)
        {
            // Somebody who has left or takes no part ends the wait below at once, instead of
            // holding up the start.
            const auto drives = [&guest] { return guest.IsIn() && Game_IsInRun(guest.Player()); };
            ASSERT_TRUE(RunUntil([&] { return !drives() || guest.Player()->car; }));
            // Held for this guest's copies alone; RunUntil takes the lock itself for the next one.
            const cSemaphoreLock lock(&_ExecBase.display);
            for (int copy = 0; copy < 4 && drives(); ++copy)
                guest.SendState(StateOf(guest.Player()->car));
        }
        ASSERT_TRUE(RunUntil([] { return !HasGameFlag(GAME_COUNTDOWN); }));
    }

    // As if his truck had been followed round the track until now.
    void SeeFinish(const cRemote& guest)
    {
        constexpr float farEnough = 1e6f;       // metres
        Run(1);
        // Written after the frame, so that nothing in that frame replaces it before the test goes
        // on.
        NetworkGame.members[guest.Player()->netId].seen.distance = farEnough;
    }

    // Each entry ends with a comma and a space, the last one too: "Ann 160000, Bob out, ".
    // Somebody in none of the three states is named without an addition.
    static std::string Order()
    {
        std::string order;
        for (const T_STANDING& standing : Game_GetRaceStandings())
            order += std::string(standing.player->name) + (standing.state == STANDING_FINISHED ? " " + std::to_string(standing.raceTime)
                                                           : standing.state == STANDING_ENDED  ? " on his way"
                                                           : standing.state == STANDING_OUT    ? " out" : "") + ", ";
        return order;
    }

    // The order matters: the game is built from the installation, and the remotes go first at the
    // end, while the game and the clock still exist.
    cSteppedClock         clock;
    cGameInstallation     installation;
    cGameScope            game;
    std::deque<cRemote>   remotes;
    std::function<void()> eachFrame;

private:
    // Counts on from one call to the next, so many short runs keep the same rhythm as a long one.
    uint32_t m_frame = 0;
};
