// A timed poll among the players of a network session. The record travels to the other players as it is.
#pragma once

#include <cstdint>

#include "exec/Platform/time.h"

constexpr int32_t VOTE_MAX_VOTERS  = 32;
constexpr int32_t VOTE_MAX_CHOICES = 16;
constexpr int32_t VOTE_NONE        = -1;    // as a choice: has not voted; as a result: undecided
constexpr int32_t VOTE_UNREACHABLE = 2;     // result: no choice can reach the majority any more

struct T_VOTE
{
    char       name[64];
    int32_t    choices[VOTE_MAX_VOTERS];    // by voter
    int32_t    counts[VOTE_MAX_CHOICES];    // votes by choice
    int32_t    votesCast;
    int32_t    voterCount;                  // expected voters
    int32_t    choiceCount;
    int32_t    voteId;                      // the caller's: what is voted on
    int32_t    result;                      // VOTE_NONE, a choice or VOTE_UNREACHABLE
    int32_t    duration;                    // seconds
    int32_t    grace;                       // seconds
    T_TIMEUNIT timer;                       // since the start
    float      majority;                    // share of the voters that a choice needs
};
static_assert(sizeof(T_VOTE) == 300);

void    InitVote(T_VOTE* vote);             // ended, without votes
void    StartVote(T_VOTE* vote, const char* name, int32_t voteId, int32_t voterCount, int32_t choiceCount, float majority,
                  int32_t duration, int32_t grace);
void    CastVote(T_VOTE* vote, int32_t voter, int32_t choice);      // a voter who changes his mind withdraws first
void    WithdrawVote(T_VOTE* vote, int32_t voter);
int32_t GetVoteWinner(T_VOTE* vote);
int32_t GetVoteTimeLeft(T_VOTE* vote);      // seconds, negative once it is over
bool    IsVoteOver(T_VOTE* vote);
bool    IsVoteOverGrace(T_VOTE* vote);
