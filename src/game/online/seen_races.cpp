// What a machine sees of the others' trucks. What one of them can't have driven doesn't touch anybody, and to the host a finish counts only
// once he has seen its truck on all of the way. When its time is one at which the truck couldn't have been there, his own clock's counts.
#include <algorithm>
#include <cmath>
#include <utility>

#include "game/online/online_internal.h"
#include "vehicles/autopilot/autopilot.h"
#include "vehicles/race/trigger.h"
#include "vehicles/track/track.h"

namespace
{
constexpr float   SURE_TO_ARRIVE = 15.0f;       // metres before the line
constexpr int32_t CLOCKS_DIFFER  = 1000;        // milliseconds: the others start later by their latency, and may stumble on the way
constexpr float   HELD_WITHIN    = 10.0f;       // metres between the last state before a pause and the first after it

float DistanceOnTrack(const T_TRACK* track, const fvector& position)
{
    float               away;
    const T_TRACK_INFO* point = FindClosestTrackPoint(position, track, &away);
    return point->distance + FDotProduct(position - point->position, point->direction);
}

// Null where nobody can say how far a truck has come: there every report counts.
const T_TRIGGER* FindLapLine(const T_TRACK* track)
{
    const auto line = std::ranges::find(LevelTriggers.triggers, TRIGGER_LAP, &T_TRIGGER::kind);
    return track && IsClosed(track) && line != LevelTriggers.triggers.end() ? &*line : nullptr;
}

float FastestPace(const cCar* car)
{
    constexpr float share = 1.3f;       // of its top speed: downhill, with jets, and when it catches up
    return TopGearSpeed(car) * share;
}

// False when it is faster than it can have become since: a motor gives less the faster the truck is, and more is a blow's. A machine that
// stumbles holds its truck for a moment; so without a blow the truck is taken to have slowed down no more than brakes do it.
bool MeasureSpeed(T_SEEN_DRIVE* seen, const fvector& position, uint32_t sent, float fastest, bool isStruck)
{
    constexpr int32_t span  = 200;      // milliseconds
    constexpr float   motor = 8.0f;     // m/s², from a standstill
    constexpr float   brake = 15.0f;    // m/s²
    constexpr float   blow  = 8.0f;     // m/s
    const int32_t     time  = TimeSince(sent, seen->measured);
    if (time < span)
        return true;
    const float   seconds = static_cast<float>(time) * 0.001f;
    const fvector shown   = (position - seen->measuredAt) * (1.0f / seconds);
    const float   speed   = std::max(FVectorNorm(&shown), 0.001f);
    const float   before  = std::max(FDotProduct(seen->velocity, shown) / speed, 0.0f);
    const float   most    = std::min(before + motor * std::max(1.0f - before / fastest, 0.0f) * seconds, fastest);
    seen->measured   = sent;
    seen->measuredAt = position;
    const float last    = FVectorNorm(&seen->velocity);
    const float slowest = isStruck ? 0.0f : last - brake * seconds;
    seen->velocity      = speed < slowest ? seen->velocity * (slowest / last) : shown * std::min(most / speed, 1.0f);
    return speed < most + blow;
}

// A push is only as hard as the speed at which the truck has really come, and a blow has taken that from it: one that claims it again and
// again would wreck the other.
void CorrectSpeed(fvector* velocity, const fvector& seen, bool isStruck)
{
    const float tolerance = isStruck ? 1.0f : 8.0f;     // m/s; a truck that brakes hard has changed it so much since it was measured
    if (FDist(velocity, &seen) > tolerance)
        *velocity = seen;
}

// Forwards only, and no faster than the truck can drive between the moments at which its states were sent: a line that has stalled
// delivers them in a burst. Where the driver has cut a corner, this takes a little to get to where he is.
void FollowWay(T_SEEN_RACE* seen, const cCar* car, float place, uint32_t moment)
{
    const float seconds = static_cast<float>(std::max(TimeSince(moment, seen->moment), 0)) * 0.001f;
    const float ahead   = std::remainder(place - seen->distance, car->autopilot.mainTrack->length);
    if (seen->sent == 0)
        seen->distance = std::min(ahead, 0.0f);
    else
        seen->distance += std::clamp(ahead, 0.0f, FastestPace(car) * seconds);
}

// In a qualifying a player's pause holds his truck and its clock, and no state comes.
int32_t TimeHeld(const T_SEEN_RACE& before, const T_SEEN_RACE& now)
{
    const int32_t silence = now.raceTime - before.raceTime;
    return silence > CLOCKS_DIFFER && now.distance - before.distance < HELD_WITHIN ? silence : 0;
}

// Negative behind the line.
float WayToFinish(const T_SEEN_RACE& seen, const T_TRACK* track)
{
    const uint32_t laps = GameLink.stage == STAGE_QUALIFYING ? 1 : GameLink.laps;
    return track ? static_cast<float>(laps) * track->length - seen.distance : 0;
}
}

bool BelieveDrive(T_SEEN_DRIVE* seen, const cCar* car, T_BODY_MOTION* motion, uint32_t sent, int32_t age, bool isStruck)
{
    constexpr float   slack = 5.0f;         // metres, for states that arrive unevenly
    constexpr int32_t doubt = 2000;         // milliseconds
    const uint32_t    now = NetworkClock(), moment = now - static_cast<uint32_t>(age);
    if (seen->sent == 0)
        *seen = {.sent = sent, .moment = moment, .position = motion->position, .reach = slack,
                 .measured = sent, .measuredAt = motion->position, .velocity = motion->velocity};
    if (sent != seen->sent)
    {
        const float fastest  = FastestPace(car);
        const float distance = FDist(&motion->position, &seen->position);
        const float seconds  = static_cast<float>(std::max(TimeSince(moment, seen->moment), 0)) * 0.001f;
        const float reach    = std::min(seen->reach, slack) + fastest * seconds;
        if (!MeasureSpeed(seen, motion->position, sent, fastest, isStruck) || distance > reach)
        {
            seen->isDoubted = true;
            seen->jumped    = now;
        }
        CorrectSpeed(&motion->velocity, seen->velocity, isStruck);
        seen->sent     = sent;
        seen->moment   = moment;
        seen->position = motion->position;
        seen->reach    = distance > reach ? slack : reach - distance;
    }
    seen->isDoubted &= TimeSince(now, seen->jumped) < doubt;
    return !seen->isDoubted;
}

void WatchRace(T_SEEN_RACE* seen, const cCar* car, const fvector& position, uint32_t sent, int32_t age)
{
    if (HasGameFlag(GAME_COUNTDOWN) || sent == seen->sent)
        return;
    const T_TRACK*   track = car->autopilot.mainTrack;
    const T_TRIGGER* line  = FindLapLine(track);
    if (!line)
    {
        seen->distance = INFINITY;
        return;
    }
    age = std::min(age, car->race.mRaceTime);       // a state from before the start gives nobody a lead
    const T_SEEN_RACE before   = *seen;
    const uint32_t    moment   = NetworkClock() - static_cast<uint32_t>(age);
    const int32_t     raceTime = car->race.mRaceTime - age;
    FollowWay(seen, car, DistanceOnTrack(track, position) - DistanceOnTrack(track, PositionOf(line->placement)), moment);
    seen->moment        = moment;
    seen->raceTime      = raceTime;
    seen->firstLapBegan = seen->distance <= 0 ? raceTime : before.firstLapBegan + TimeHeld(before, *seen);
    if (const float left = WayToFinish(*seen, track); left > SURE_TO_ARRIVE)
        seen->earliestFinish = raceTime + static_cast<int32_t>(left / FastestPace(car) * 1000);
    seen->sent = sent;
}

uint32_t TakeSeenFinish(T_SEEN_RACE* seen, const cCar* car)
{
    if (seen->reportedFinish == 0 || WayToFinish(*seen, car->autopilot.mainTrack) > SURE_TO_ARRIVE)
        return 0;
    const int32_t began    = GameLink.stage == STAGE_QUALIFYING ? seen->firstLapBegan : 0;
    const auto    reported = static_cast<int32_t>(std::exchange(seen->reportedFinish, 0));
    return static_cast<uint32_t>(reported > seen->earliestFinish - began - CLOCKS_DIFFER ? reported : car->race.mRaceTime - began);
}
