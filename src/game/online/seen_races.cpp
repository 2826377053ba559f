// What the host sees of the others' trucks. A finish counts only once he has seen its truck on all of the way. When its time is one at
// which the truck couldn't have been there, his own clock's counts.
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
}

float WayToFinish(const T_SEEN_RACE& seen, const cCar* car)
{
    const T_TRACK* track = car->autopilot.mainTrack;
    const uint32_t laps  = GameLink.stage == STAGE_QUALIFYING ? 1 : GameLink.laps;
    return track ? static_cast<float>(laps) * track->length - seen.distance : 0;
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
    if (const float left = WayToFinish(*seen, car); left > SURE_TO_ARRIVE)
        seen->earliestFinish = raceTime + static_cast<int32_t>(left / FastestPace(car) * 1000);
    seen->sent = sent;
}

uint32_t TakeSeenFinish(T_SEEN_RACE* seen, const cCar* car)
{
    if (seen->reportedFinish == 0 || WayToFinish(*seen, car) > SURE_TO_ARRIVE)
        return 0;
    const int32_t began    = GameLink.stage == STAGE_QUALIFYING ? seen->firstLapBegan : 0;
    const auto    reported = static_cast<int32_t>(std::exchange(seen->reportedFinish, 0));
    return static_cast<uint32_t>(reported > seen->earliestFinish - began - CLOCKS_DIFFER ? reported : car->race.mRaceTime - began);
}
