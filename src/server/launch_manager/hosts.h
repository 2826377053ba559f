// The simulators' machines: what they answer, and the ways to them. Each has a launch client, and at times a game.
#pragma once

#include <initializer_list>

#include "server/core/allowance.h"
#include "server/core/session_list.h"
#include "server/launch_manager/venue.h"

// On the receive thread. False for a message that is no answer.
bool OnSimulatorAnswer(cSessionList& hosts, const T_ENDPOINT& sender, CNetObject* message);

// What simulators ask of the main thread. Strangers aren't heard, and each machine has a few requests a second, so that none can
// keep the operator's windows busy.
class cSimulatorRequests
{
public:
    bool Accepts(cSessionList& hosts, const T_ENDPOINT& sender, const CNetObject& message);     // on the receive thread

private:
    cAllowance m_allowed{8, 125};
};

cSimulatorSlot* FindSimulatorByIp(T_VENUE& venue, uint32_t address);

// A copy, so that the list's lock is never held over a question or a save. By its address, once that is known.
std::optional<CMBOneSessionItem> CopyHost(T_VENUE& venue, const std::string& name, uint32_t address = 0);

// False after a few seconds without a word of it: then nobody knows of its game, and no order arrives.
bool IsHeard(const CMBOneSessionItem& host);

// Nothing happens when the machine has gone meanwhile.
void ChangeHost(T_VENUE& venue, const cSimulatorSlot& slot, auto change)
{
    const std::scoped_lock guard(venue.hosts);
    if (CMBOneSessionItem* host = slot.IsActive() ? venue.hosts.FindHostByIp(slot.address) : nullptr)
        change(*host);
}

// --- A disconnected simulator is sent nothing
using T_VALUES = std::initializer_list<uint32_t>;

void SendValues(T_VENUE& venue, const T_ENDPOINT& to, uint32_t id, T_VALUES values = {});
void SendToGame(T_VENUE& venue, const cSimulatorSlot& slot, uint32_t id, T_VALUES values = {});
void SendToClient(T_VENUE& venue, const cSimulatorSlot& slot, uint32_t id);
void QuitGame(T_VENUE& venue, cSimulatorSlot& slot);        // also one that is still loading, or whose cable is out

// --- To all machines
void UpdateAll(T_VENUE& venue);
void ShutdownAll(T_VENUE& venue);       // asks first
void PowerOnAll(T_VENUE& venue);
