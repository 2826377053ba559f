/*
 * Writes and reads a game's record through one shared list of fields, so both directions keep the
 * same order. The record in memory changes only after a complete read.
 */
#include "network/session/game_description.h"

#include "network/message/messages.h"
#include "network/session/record_fields_internal.h"

// The order here is the message format, so moving or adding a field breaks the exchange with peers
// that use another list.
static void WalkFields(auto& game, auto field)
{
    field(game.name);
    field(game.players);
    field(game.maxPlayers);
    field(game.category);
    field(game.gameMode);
    field(game.level);
    field(game.flags);
    field(game.race.computerDrivers);
    field(game.race.rounds);
    field(game.race.laps);
    for (auto& setting : game.race.further)
        field(setting);
    field(game.hostDigest);
    field(game.passwordDigest);
    field(game.publicAddress);
    field(game.publicPort);
    field(game.privateAddress);
    field(game.privatePort);
    field(game.sessionId);
    field(game.averagePing);
    field(game.raceState);
}

bool CMBGameDesc5::Serialize(CNetObject* object) const
{
    object->Begin(NET_OBJECT_GAME_DESCRIPTION);
    WalkFields(*this, T_FIELD_WRITER{object});
    return object->Good();
}

bool CMBGameDesc5::Unserialize(CNetObject* object)
{
    // Read into a copy, which starts from the present record so that the unsent listTime survives.
    CMBGameDesc5 read = *this;
    if (object->IsType(NET_OBJECT_GAME_DESCRIPTION))
        WalkFields(read, T_FIELD_READER{object});
    if (object->Good())
        *this = read;
    return object->Good();
}
