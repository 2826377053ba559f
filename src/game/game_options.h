// What the command line asks of the game, and the race result that an outside launcher reads.
#pragma once

#include <cstdint>

struct T_GAME_OPTIONS
{
    uint32_t clientHost;            // address given with the client option, host order
    int8_t   server = -1;           // 1: host a race; -1: not given, as for the next
    int8_t   client = -1;           // 1: join one

    int8_t   resultStatus;          // of the last race: 1 the player finished, 2 it ended otherwise
    int8_t   resultPlace;
    uint32_t resultFinishTime;      // milliseconds
};
extern T_GAME_OPTIONS GameOptions;

// Words that the option at this index takes, itself included; 0 when it isn't the game's. Turns the word into capitals.
uint32_t Game_ParseOption(uint32_t count, char** words, uint32_t index);
