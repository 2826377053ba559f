/*
 * Counts the votes of a timed poll and works out its result. StartVote clears the record and
 * starts the timer; CastVote and WithdrawVote then keep choices, counts and votesCast in step and
 * call GetVoteWinner, which stores the result. The time left is worked out from the timer at each
 * call, and CastVote takes nothing once it is negative.
 */
#include "vuzivov/vote.h"

#include <algorithm>
#include <cstdio>

// The record may come from another player's machine, so no stored number is trusted as an index.
static int32_t ChoiceCountOf(const T_VOTE* vote)
{
    return std::clamp(vote->choiceCount, 0, VOTE_MAX_CHOICES);
}

static bool IsVoter(int32_t voter)
{
    return voter >= 0 && voter < VOTE_MAX_VOTERS;
}

void InitVote(T_VOTE* vote)
{
    *vote = {};
    std::fill_n(vote->choices, VOTE_MAX_VOTERS, VOTE_NONE);
    vote->result = VOTE_NONE;
    // Negative from the start and with a grace of 0, so both IsVoteOver and IsVoteOverGrace hold
    // at once.
    vote->duration = -10;
    StartTimeUnit(&vote->timer);
}

void StartVote(T_VOTE* vote, const char* name, int32_t voteId, int32_t voterCount, int32_t choiceCount, float majority,
               int32_t duration, int32_t grace)
{
    InitVote(vote);
    snprintf(vote->name, sizeof vote->name, "%s", name);
    vote->voteId = voteId;
    vote->voterCount = voterCount;
    vote->choiceCount = choiceCount;
    vote->majority = majority;
    vote->duration = duration;
    vote->grace = grace;
}

void CastVote(T_VOTE* vote, int32_t voter, int32_t choice)
{
    // An earlier vote of the same voter is not looked for: without WithdrawVote first, its count
    // would stay.
    if (!IsVoter(voter) || choice < 0 || choice >= ChoiceCountOf(vote) || IsVoteOver(vote))
        return;
    ++vote->counts[choice];
    vote->choices[voter] = choice;
    ++vote->votesCast;
    GetVoteWinner(vote);
}

void WithdrawVote(T_VOTE* vote, int32_t voter)
{
    if (!IsVoter(voter))
        return;
    const int32_t choice = vote->choices[voter];
    // Also stops a voter who has not voted, whose VOTE_NONE is -1.
    if (choice < 0 || choice >= VOTE_MAX_CHOICES)
        return;
    --vote->counts[choice];
    vote->choices[voter] = VOTE_NONE;
    --vote->votesCast;
    GetVoteWinner(vote);
}

int32_t GetVoteWinner(T_VOTE* vote)
{
    if (vote->voterCount <= 0)
        return vote->result;

    const float voters = static_cast<float>(vote->voterCount);
    int32_t best = VOTE_NONE;
    float   bestShare = 0.0f;
    for (int32_t choice = 0; choice < ChoiceCountOf(vote); ++choice)
    {
        const float share = static_cast<float>(vote->counts[choice]) / voters;
        // On equal shares the lower choice stays ahead; without votes best remains VOTE_NONE.
        if (share > bestShare)
        {
            best = choice;
            bestShare = share;
        }
    }

    // Below one half the leader wins with whatever share it has.
    if (vote->majority < 0.5f || bestShare >= vote->majority)
        return vote->result = best;

    if (best != VOTE_NONE)
    {
        const float stillOpen = voters - static_cast<float>(vote->votesCast);
        // Even all open votes would not do: with 10 voters, a majority of 0.6 and votes of 4, 4
        // and 1, the best can reach 0.5.
        if (vote->majority > (static_cast<float>(vote->counts[best]) + stillOpen) / voters)
            vote->result = VOTE_UNREACHABLE;
    }
    return vote->result;
}

int32_t GetVoteTimeLeft(T_VOTE* vote)
{
    constexpr uint32_t microsecondsPerSecond = 1'000'000;
    // Whole seconds only: with a duration of 30, 0 is left until second 31 begins.
    return vote->duration - static_cast<int32_t>(StopTimeUnit(&vote->timer) / microsecondsPerSecond);
}

bool IsVoteOver(T_VOTE* vote)
{
    return GetVoteTimeLeft(vote) < 0;
}

bool IsVoteOverGrace(T_VOTE* vote)
{
    return GetVoteTimeLeft(vote) < -vote->grace;
}
