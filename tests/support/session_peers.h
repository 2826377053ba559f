// Several sessions in one process, each on a machine of its own, pumped by hand under the stepped clock.
//
//     cPeers peers;
//     cPeer& host = peers.Add("Ann");  host.Host();
//     cPeer& guest = peers.Add("Bob"); guest.Join(host);
//     peers.Run(500);
#pragma once

#include <deque>
#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "network/network.h"
#include "support/loopback.h"
#include "support/stepped_clock.h"

// A player's session, with a listener that writes down what it hears.
class cPeer : public CUDPSessionListener
{
public:
    // What a received object is boiled down to: a slot number and the first 32-bit field. Whatever
    // follows that field isn't read.
    struct T_OBJECT
    {
        int32_t  from;
        uint32_t value;     // its first field

        // Lets a test compare a whole list of records, sender and value together, in one
        // expectation.
        bool operator==(const T_OBJECT&) const = default;
    };

    // The machine guard lives to the end of the constructor, so Init and ReopenPort both run under
    // it. The listener is set before them, so that it already hears what they report. The digest
    // comes from the name alone: two peers of the same name have the same one.
    cPeer(const std::string& playerName, uint8_t machine) : name(playerName), address(TestAddress(machine))
    {
        const cAsMachine as(machine);
        session.SetListener(this);
        session.SetUserDigest(name.c_str(), uint32_t(name.size()));
        session.Init(0);
        session.ReopenPort(SESSION_PORT);
    }

    // The peer's name serves twice, as the game's name and as the player's.
    void Host(uint32_t flags = 0)
    {
        CMBGameDesc5 game{.flags = flags, .raceState = 1};
        game.SetName(name);
        session.HostGame(game, name.c_str());
    }

    void Join(const CMBGameDesc5& game)
    {
        T_MEMBER_DESCRIPTION self;
        self.SetName(name);
        // Kept before JoinGame, so that OnSessionJoinFailed has the game to try again. On such a
        // retry the parameter is this very field, and the assignment changes nothing.
        wanted = game;
        session.JoinGame(game, self);
    }
    // Address and port are enough here. All peers use the same port, so the address alone tells
    // them apart.
    void Join(const cPeer& host) { Join(CMBGameDesc5{.publicAddress = host.address, .publicPort = SESSION_PORT}); }

    bool                     IsIn() const { return session.GetState() == e_active_connected; }
    // Empties the list as well, so the next call gives only what was heard since.
    std::vector<std::string> TakeHeard() { return std::exchange(heard, {}); }

    std::string               name;
    uint32_t                  address;
    CUDPSession               session;
    // The shared clock moves on meanwhile. Once pumped again, the session is told only the length
    // of the current step, not of those it missed.
    bool                      silent     = false;   // it isn't pumped
    bool                      persistent = false;   // it joins again after a failure
    CMBGameDesc5              wanted;
    std::vector<std::string>  heard;                // "added 1", "lost" ...
    std::string               log;
    std::vector<CMBGameDesc5> listed;
    // Events from clients and from the host share one list, in order of arrival; the host's carry
    // HOST_SLOT.
    std::vector<T_OBJECT>     forwards, events, inGame;
    std::string               skin;                 // given to whoever asks for custom data
    uint32_t                  skinsAsked = 0;
    std::vector<std::string>  skinsReceived;

private:
    void Hear(const std::string& what) { heard.push_back(what); }

    void OnEnumerationItem(const CMBGameDesc5& game) override { listed.push_back(game); }
    void OnEnumerationComplete() override { Hear("list complete"); }
    void OnHostGameFailed() override { Hear("hosting failed"); }
    void OnHostGameSuccess() override { Hear("hosting"); }
    void OnJoinPasswordValid() override { Hear("password valid"); }
    void OnJoinPasswordInvalid() override { Hear("password invalid"); }
    void OnSessionJoinSuccessFull() override { Hear("joined"); }
    void OnSessionLost() override { Hear("lost"); }
    void OnSessionClientAdded(int32_t slot) override { Hear("added " + std::to_string(slot)); }
    void OnSessionClientRemoved(int32_t slot) override { Hear("removed " + std::to_string(slot)); }
    void OnSessionInfo(uint32_t, const T_SESSION_INFO_ENTRY*, uint32_t count) override { Hear("info " + std::to_string(count)); }
    void OnClientEvent(int32_t slot, CNetObject* event) override { events.push_back({slot, event->ReadU32()}); }
    void OnHostEvent(CNetObject* event) override { events.push_back({HOST_SLOT, event->ReadU32()}); }
    void OnForwardedObject(int32_t from, int32_t, CNetObject* object) override { forwards.push_back({from, object->ReadU32()}); }
    void OnInGameObject(int32_t sender, CNetObject* object) override { inGame.push_back({sender, object->ReadU32()}); }
    void OnNameFromProfileCode(const char* found) override { Hear(std::string("name ") + found); }
    void OnMasterBrowserAlive(uint32_t version) override { Hear("alive " + std::to_string(version)); }
    void SessionLog(const char* line) override { log += std::string(line) + "\n"; }
    void OnPingAnswer(uint32_t, uint16_t) override { Hear("ping"); }

    void OnSessionJoinFailed() override
    {
        Hear("join failed");
        // Each failure is heard before the next try, so a persistent peer may hear "join failed"
        // many times.
        if (persistent)
            Join(wanted);
    }

    void OnCustomDataRequest(int32_t slot, uint32_t type, const char* nameA, const char* nameB) override
    {
        ++skinsAsked;
        // The session gets a buffer of its own, which isn't freed here. No closing zero is
        // written; the size goes along instead.
        auto* copy = static_cast<uint8_t*>(AllocMem(skin.size()));
        skin.copy(reinterpret_cast<char*>(copy), skin.size());
        session.SendCustomData(slot, type, nameA, nameB, copy, uint32_t(skin.size()));
    }

    void OnCustomDataReceived(int32_t, uint32_t, const char*, const char*, uint8_t* data, uint32_t size) override
    {
        // The bytes are copied with their size, so zeros among them survive, and only then is the
        // buffer freed, which falls to the listener.
        skinsReceived.emplace_back(reinterpret_cast<const char*>(data), size);
        FreeMem(data);
    }
};

class cPeers
{
public:
    explicit cPeers(uint32_t startTime = 100'000) : m_clock(startTime) {}

    // The machines from the second on; the first is left to servers and raw sockets.
    cPeer& Add(const std::string& name) { return all.emplace_back(name, uint8_t(all.size() + 2)); }

    // A few rounds settle an exchange without any time passing.
    void Settle(int rounds = 20)
    {
        // Peers take turns, so an answer to a peer earlier in the row is read a round later; hence
        // several rounds.
        for (int round = 0; round < rounds; ++round)
            Step(0);
    }

    void Step(uint32_t milliseconds)
    {
        // The clock moves first, so eachStep and all sessions see the same new time.
        cSteppedClock::Step(milliseconds);
        if (eachStep)
            eachStep();
        for (cPeer& peer : all)
            if (!peer.silent)
            {
                AwaitLoopback();
                peer.session.Manage(milliseconds);
            }
    }

    void Run(uint32_t milliseconds) { RunUntil([] { return false; }, milliseconds); }

    // Time goes in whole frames: a limit of 50 takes three steps, 60 milliseconds. The condition
    // is asked before each step and once more at the end, even after it held, so it must not use
    // up what it looks at, as TakeHeard would.
    bool RunUntil(const std::function<bool()>& done, uint32_t mostMilliseconds)
    {
        for (uint32_t passed = 0; passed < mostMilliseconds && !done(); passed += FRAME)
            Step(FRAME);
        return done();
    }

    static constexpr uint32_t FRAME = 20;       // milliseconds

    // A deque, because adding at its end leaves references to earlier peers valid, and tests hold
    // on to what Add returned.
    std::deque<cPeer>     all;
    std::function<void()> eachStep;             // a link to deliver, a server to run

private:
    // Starts with cPeers, before a peer can be added, so every session here begins under the
    // stepped clock.
    cSteppedClock m_clock;
};
