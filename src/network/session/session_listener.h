// How a session tells the game what happens. A listener overrides what it wants to hear.
//
// Calls come from the pump, or from the operation that causes them, and never under the session's lock: a listener may
// send, reset, host or join in any of them. What they are handed is good for the length of the call.
#pragma once

#include <cstdint>

#include "network/session/game_description.h"
#include "network/session/session_info.h"

class CUDPSessionListener
{
public:
    virtual ~CUDPSessionListener() = default;

    virtual void OnEnumerationItem(const CMBGameDesc5& game) {}
    virtual void OnEnumerationComplete() {}
    virtual void OnHostGameFailed() {}
    virtual void OnHostGameSuccess() {}
    virtual void OnJoinPasswordValid() {}
    virtual void OnJoinPasswordInvalid() {}
    virtual void OnSessionJoinFailed() {}
    virtual void OnSessionJoinSuccessFull() {}
    virtual void OnSessionLost() {}                     // the host is gone; a member that is kicked only sees its slots emptied
    virtual void OnSessionClientAdded(int32_t slot) {}  // a joiner hears it for the host's slot and its own too
    virtual void OnSessionClientRemoved(int32_t slot) {}
    virtual void OnSessionInfo(uint32_t sessionId, const T_SESSION_INFO_ENTRY* entries, uint32_t count) {}

    // --- Objects are ready to be read. "slot", "from" and "sender" are the true sender's.
    virtual void OnClientEvent(int32_t slot, CNetObject* event) {}
    virtual void OnHostEvent(CNetObject* event) {}
    virtual void OnForwardedObject(int32_t from, int32_t to, CNetObject* object) {}
    virtual void OnInGameObject(int32_t sender, CNetObject* object) {}

    virtual void OnNameFromProfileCode(const char* name) {}
    virtual void OnMasterBrowserAlive(uint32_t latestVersion) {}
    virtual void SessionLog(const char* line) {}        // may hold a peer's text: never a format
    virtual void OnPingAnswer(uint32_t address, uint16_t port) {}

    // A request is repeated until it is answered with SendCustomData.
    virtual void OnCustomDataRequest(int32_t slot, uint32_t type, const char* nameA, const char* nameB) {}

    // The data is engine memory, and the listener's from here on. By default it is freed.
    virtual void OnCustomDataReceived(int32_t slot, uint32_t type, const char* nameA, const char* nameB, uint8_t* data, uint32_t size);

    uintptr_t user = 0;     // set with the listener
};
