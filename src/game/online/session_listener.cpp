// What the session tells the game.
#include <mutex>

#include "exec/core/log.h"
#include "game/level/game_vehicles.h"
#include "game/online/online_internal.h"

namespace
{
using T_REPORT = std::function<void()>;

// It guards the queue alone and is never held while a report runs, so a report may itself call
// Later or DropWaitingReports.
std::mutex           reportsLock;
std::deque<T_REPORT> reports;
// Set by a report that has changed the level; it ends the current pass of RunWaitingReports.
bool                 leavesOthers;

// The report runs after the callback has returned, so it must own whatever it needs: strings,
// arrays and events are copied into it.
void Later(T_REPORT report)
{
    const std::scoped_lock guard(reportsLock);
    reports.push_back(std::move(report));
}

// A machine hears its own forwards too, and has acted on them already.
void DispatchLater(int32_t from, const CNetObject* event)
{
    if (from == UDPSession.GetOwnIndex())
        return;
    // The copied bytes live in the closure, which lasts as long as the call, so the rebuilt event
    // may point into them.
    Later([from, bytes = std::vector(event->Bytes().begin(), event->Bytes().end())]
    {
        CNetObject kept;
        kept.AttachBuffer(bytes.data(), bytes.size());
        DispatchRaceEvent(from, &kept);
    });
}

void EnterLater()
{
    // Description and slot are read now, as they are when the session reports its success, and not
    // when the report's turn comes.
    Later([description = UDPSession.GameDescription(), slot = UDPSession.GetOwnIndex()] { EnterSession(description, slot); });
}

// Nobody may join before the host's slot says who he is.
void IntroduceHost()
{
    const T_MEMBER_DESCRIPTION self = DescribeLocalPlayer(UDPSession.GameDescription().category);
    CUDPSessionClient&         slot = UDPSession.Client(HOST_SLOT);
    slot.SetName(self.name);
    slot.SetText2(self.vehicle);
    slot.SetText3(self.skin);
    CopyNetText(slot.plate, self.plate);
    slot.country     = self.country;
    slot.playerFlags = self.playerFlags;
}

// Most callbacks only queue a report, and RunWaitingReports does the work in the order of arrival.
// List entries, the list's end, car states and log lines are handled at once, so neither dropping
// nor leaving the queue touches them.
class cSessionListener : public CUDPSessionListener
{
    // --- The search. A direct start waits for the list itself.
    void OnEnumerationItem(const CMBGameDesc5& game) override { TakeListedGame(game); }
    void OnEnumerationComplete() override { TakeListEnd(); }
    void OnMasterBrowserAlive(uint32_t latestVersion) override { Later([=] { TakeBrowserAnswer(latestVersion); }); }

    void OnPingAnswer(uint32_t address, uint16_t port) override
    {
        // The time is taken on arrival; otherwise the wait in the queue would count as part of the
        // ping.
        Later([=, time = NetworkClock()] { TakeListedPing(address, port, time); });
    }

    void OnNameFromProfileCode(const char* name) override { Later([name = std::string(name)] { TakeProfileName(name); }); }

    void OnSessionInfo(uint32_t sessionId, const T_SESSION_INFO_ENTRY* entries, uint32_t count) override
    {
        Later([sessionId, members = std::vector(entries, entries + count)]
        {
            TakeListedMembers(sessionId, members);
            TakeRatings(sessionId, members);
        });
    }

    // --- Getting in, and out again
    void OnHostGameFailed() override { Later([] { FailAttempt(TEXT_HOSTING_FAILED); }); }
    void OnJoinPasswordValid() override { Later([] { TakePasswordAnswer(true); }); }
    void OnJoinPasswordInvalid() override { Later([] { TakePasswordAnswer(false); }); }
    void OnSessionJoinFailed() override { Later(FailJoin); }
    void OnSessionJoinSuccessFull() override { EnterLater(); }
    void OnSessionLost() override { Later([] { LoseSession(Game_Text(TEXT_HOST_LOST)); }); }

    void OnHostGameSuccess() override
    {
        // This can't wait in the queue like the entry itself: the slot must be filled in before
        // the callback returns.
        IntroduceHost();
        EnterLater();
    }

    // --- Members
    void OnSessionClientAdded(int32_t slot) override
    {
        // The client is copied now, because the slot may be empty or taken by another when the
        // report runs. A removal that follows is queued behind it, so the member is added first
        // and then removed.
        Later([slot, description = T_MEMBER_DESCRIPTION(UDPSession.CopyClient(slot))] { AddMember(slot, description); });
    }

    void OnSessionClientRemoved(int32_t slot) override { Later([slot] { RemoveMember(slot); }); }

    // --- The race
    void OnClientEvent(int32_t slot, CNetObject* event) override { DispatchLater(slot, event); }
    // The event comes without a slot; HOST_SLOT lets it pass the FROM_HOST rule in Counts.
    void OnHostEvent(CNetObject* event) override { DispatchLater(HOST_SLOT, event); }
    void OnForwardedObject(int32_t from, int32_t, CNetObject* object) override { DispatchLater(from, object); }
    void OnInGameObject(int32_t sender, CNetObject* object) override { TakeCarState(sender, object); }

    // --- Skins
    void OnCustomDataRequest(int32_t slot, uint32_t type, const char* nameA, const char* nameB) override
    {
        if (type == CUSTOM_DATA_SKIN)
            Later([slot, car = std::string(nameA), skin = std::string(nameB)] { OfferSkin(slot, car, skin); });
    }

    void OnCustomDataReceived(int32_t slot, uint32_t type, const char* nameA, const char* nameB, uint8_t* data, uint32_t size) override
    {
        // Ownership is taken before the type is looked at, so data of other types is freed too. It
        // is a shared pointer because std::function needs a closure that can be copied; the last
        // copy frees the memory.
        const std::shared_ptr<uint8_t> bytes(data, T_FREE_ENGINE_MEMORY());
        if (type == CUSTOM_DATA_SKIN)
            Later([=, car = std::string(nameA), skin = std::string(nameB)] { TakeSkin(slot, car, skin, {bytes.get(), size}); });
    }

    // The line is passed as an argument, so a percent sign in it isn't read as a format.
    void SessionLog(const char* line) override { myprintf(3, "%s", CleanPeerText(line).c_str()); }
};

size_t CountReports()
{
    const std::scoped_lock guard(reportsLock);
    return reports.size();
}

// The report is moved out under the lock but called by RunWaitingReports without it. It is null if
// the queue has been emptied since it was counted.
T_REPORT TakeReport()
{
    const std::scoped_lock guard(reportsLock);
    if (reports.empty())
        return nullptr;
    T_REPORT report = std::move(reports.front());
    reports.pop_front();
    return report;
}
}

void InstallSessionListener(bool on)
{
    static cSessionListener listener;
    UDPSession.SetListener(on ? &listener : nullptr);
    // Only after the switch: a callback of the old listener could otherwise still add a report
    // behind the clearing.
    DropWaitingReports();
}

bool AreReportsWaiting()
{
    return CountReports() > 0;
}

// A host who sends one level after the other mustn't keep the pass from ending: the player's keys and a termination wait for that.
void RunWaitingReports()
{
    // SetUpRun also sets it outside a pass, for instance when FollowVote starts a run, and that
    // must not stop this one before its first report.
    leavesOthers = false;
    // The number is fixed at the start. With three waiting, a fourth that the first one adds stays
    // for the next pass; if the second calls LeaveOtherReports, the third stays too.
    for (size_t left = CountReports(); left > 0 && !leavesOthers; --left)
        if (const T_REPORT report = TakeReport())
            report();
}

// Nothing is thrown away: the running report finishes, and the rest keep their order for the next
// pass.
void LeaveOtherReports()
{
    leavesOthers = true;
}

void DropWaitingReports()
{
    const std::scoped_lock guard(reportsLock);
    reports.clear();
}
