// Programs beside the game: a venue's launch manager, and the launch client that flies a drone for it.
#include <algorithm>

#include "network/drone/drone_link.h"
#include "network/message/messages.h"
#include "network/session/session.h"
#include "network/session/session_link.h"

namespace
{
constexpr uint32_t SECOND = 1000;       // milliseconds

bool RaceRuns()
{
    return SessionLink.status() >= GAME_STATUS_RACING;
}

void GiveTime(CNetObject* message)
{
    const uint32_t seconds = message->ReadU32();
    if (message->Good())
        SessionLink.setPlayTimeLeft(std::min(seconds, INT32_MAX / SECOND) * SECOND);
}

void SetOption(CNetObject* message)
{
    const uint32_t option = message->ReadU32();
    uint32_t       value  = message->ReadU32();

    // The level becomes the gain of a seat that somebody sits in.
    if (option == LAUNCH_OPTION_SEAT_LEVEL)
        value = (value & SEAT_OPTION_PARKING) | std::min(value & SEAT_OPTION_LEVEL, SEAT_LEVEL_MAX);
    if (message->Good() && option < LAUNCH_OPTION_COUNT && RaceRuns())
        SessionLink.setRaceOption(T_LAUNCH_OPTION(option), value);
}

void RunRaceCommand(CNetObject* message)
{
    if (message->Id() == NET_REQUEST_LM_PAUSE && RaceRuns())
        return SessionLink.togglePause();
    if (!SessionLink.hasLocalPlayer())
        return;
    switch (message->Id())
    {
    case NET_REQUEST_LM_ABANDON:   return SessionLink.abandon();
    case NET_REQUEST_LM_FORCE_AI:  return SessionLink.forceAutopilot();
    case NET_REQUEST_LM_GIVE_TIME: return GiveTime(message);
    case NET_REQUEST_LM_OPTION:    return SetOption(message);
    case NET_REQUEST_LM_RESTART:
        if (SessionLink.playTimeLeft() != 0)
            SessionLink.restart();
    }
}
}

// A game that a player has started himself has no paid time. Its 0 would use up that of the customer whose launch it keeps waiting.
void CUDPSession::OnTimeLeftRequest(const T_SENDER& sender, CNetObject*)
{
    if (SessionLink.remoteAddress == 0)
        return;
    CNetObjectMTU answer(NET_ANSWER_MB_TIME_LEFT);
    m_lock.WhileReleased([&] { answer.WriteU32(SessionLink.playTimeLeft() / SECOND); });
    Reply(sender, answer);
}

void CUDPSession::OnQuitCommand(const T_SENDER&, CNetObject*)
{
    Reset();
    m_lock.WhileReleased(SessionLink.quit);
}

void CUDPSession::OnRaceCommand(const T_SENDER&, CNetObject* message)
{
    m_lock.WhileReleased([&] { RunRaceCommand(message); });
}

void CUDPSession::OnDroneProbed(const T_SENDER& sender, CNetObject* message)
{
    if (int32_t(message->ReadU32()) == DRONE_PROBE_OK && message->Good())
        Reply(sender, CNetObjectMTU(NET_REQUEST_REMOTE_CONNECT));
}

void CUDPSession::OnDroneTelemetry(const T_SENDER&, CNetObject* message)
{
    const std::span<const uint8_t> bytes = message->ViewBytes();
    if (!bytes.empty())
        m_lock.WhileReleased([&] { SetDroneTelemetry(bytes.data(), bytes.size()); });
}
