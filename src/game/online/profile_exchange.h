// How the players here and their copies in the account come together. Each step may be the last, or be repeated: careers and records lose
// nothing by it. The service's two steps block, and may run on a thread of their own; the others are the display task's.
//
//     FetchPlayers, TakePlayers, SendPlayers, NoteSentPlayers
#pragma once

#include <string>
#include <vector>

#include "game/online/profile_transport.h"

struct T_PLAYER;

struct T_FETCHED_PLAYER
{
    std::string          name;
    std::vector<uint8_t> form, records;
};

struct T_SENT_PLAYER
{
    uint32_t             creationValue;
    std::string          name;          // that he has here
    std::string          nameThere;     // he is renamed when it differs
    std::vector<uint8_t> form, records;
    bool                 hasArrived = false;
    uint32_t             place      = 0;        // among all players there; 0 for none
};

struct T_PLAYER_EXCHANGE
{
    std::vector<std::string> players;           // who are to be sent; the others here are only fetched
    bool                     isAsked    = false;    // by somebody, so that they are sent although they were deleted there
    bool                     takesNew   = false;    // players of the account who aren't here
    bool                     mayReplace = true;     // no race and no page uses a player: they may come, or get another name

    std::vector<std::string>      listed;       // by the account
    std::vector<T_FETCHED_PLAYER> fetched;
    bool                          isWhole   = true;     // all that came could be read
    bool                          isPutOff  = false;    // something is left to be done once players may be replaced
    std::vector<std::string>      deleted;      // players who are no longer in the account
    std::vector<T_SENT_PLAYER>    sent;
};

// All here but the placeholder "Default" and, unless somebody asks for it, those who were deleted from the account.
std::vector<std::string> PlayersToSend(bool isAsked);

int32_t FetchPlayers(ProfileTransport& transport, T_PLAYER_EXCHANGE* exchange);
void    TakePlayers(T_PLAYER_EXCHANGE* exchange);
int32_t SendPlayers(ProfileTransport& transport, T_PLAYER_EXCHANGE* exchange);      // how it went for the first who was refused
void    NoteSentPlayers(const T_PLAYER_EXCHANGE& exchange);
