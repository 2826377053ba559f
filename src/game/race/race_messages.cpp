// What the race tells the other members of a network game.
#include "game/race/race_internal.h"
#include "network/network.h"

void SendRaceEvent(uint32_t message, std::initializer_list<uint32_t> fields)
{
    if (!HasGameFlag(GAME_NETWORK))
        return;
    CNetObjectMTU event(message);
    for (const uint32_t field : fields)
        event.WriteU32(field);
    UDPSession.SendForward(event, TO_ALL);
}

void CheckNetworkRace(bool noDeadline)
{
    if (!IsRaceHost() || !NetworkRace())
        return;
    Game_SyncNetworkPlayers();
    NetworkRace()->checkRaceReady(noDeadline);
}
