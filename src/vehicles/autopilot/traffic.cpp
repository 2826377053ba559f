// Traffic stays where the players are: what has fallen far behind them or got far ahead is put back near them.
#include "vehicles/autopilot/autopilot_internal.h"

// Metres.
constexpr float FAR_BEHIND = 200;
constexpr float FAR_AHEAD = 1000;
constexpr float SPACING = 30;
constexpr float RETURN_AHEAD = 50;
constexpr float RETURN_BEHIND = 3 * SPACING;

constexpr float    RETURN_SPEED = 60 / KMH_PER_M_S;
constexpr uint32_t MOST_TRIES = 64;         // for a free point

// A network race takes in as many player cars as the array holds, any other race just the first
// one found. A car whose autopilot has no track is left out, since RepositionTraffic measures from
// the player's track and point.
T_PLAYER_CARS FindPlayerCars()
{
    const bool    network = HasGameFlag(GAME_NETWORK);
    T_PLAYER_CARS players;
    ForEachRacingCar([&](const cCar* car)
    {
        const bool isPlayer = car->device.playerKind == PLAYER_LOCAL || car->device.playerKind == PLAYER_NETWORK;
        if (isPlayer && car->autopilot.track && players.count < (network ? std::size(players.cars) : 1))
            players.cars[players.count++] = car;
    });
    return players;
}

// Round a closed track, the shorter way.
static float LeadOver(const cAutoPilot& own, const cAutoPilot& player)
{
    // On a closed track of 5000 m, a car at 4850 and a player at 100 differ by 4750, which the
    // remainder turns into -250: the car is 250 m behind, not far ahead. The result never exceeds
    // half the length, so a closed track must be longer than 2000 m for a car to count as
    // FAR_AHEAD.
    const float lead = own.point->offsetDistance - player.point->offsetDistance;
    return IsClosed(own.mainTrack) ? std::remainder(lead, own.mainTrack->length) : lead;
}

static const T_TRACK_INFO* FindFreePoint(const cCar* car, const T_TRACK* track, const T_TRACK_INFO* from, float distance, float spacing)
{
    // The end in the direction of the search. It is returned even when taken, as is the point of
    // the last try, so the loop always ends.
    const T_TRACK_INFO* end = spacing > 0 ? &PointsOf(track).back() : &PointsOf(track).front();
    for (uint32_t tries = 1;; ++tries, distance += spacing)
    {
        const T_TRACK_INFO* point = FindPointAtDistance(track, from, distance);
        bool                taken = false;
        ForEachRacingCar([&](const cCar* other) { taken |= other != car && other->autopilot.point == point; });
        if (!taken || point == end || tries == MOST_TRIES)
            return point;
    }
}

static void PlaceInItsLane(cCar* car, T_TRACK* track, const T_TRACK_INFO* point)
{
    RelocateAutoPilot(&car->autopilot, car, track, point);
    PlaceCarOnTrack(car, point->index, RETURN_SPEED, PLACE_AT_OFFSET,
                    (car->autopilot.mDirection > 0 ? point->rightLimit : -point->leftLimit) / 2);
}

void RepositionTraffic(cCar* car)
{
    const T_PLAYER_CARS players = FindPlayerCars();
    // Also keeps the search for the last and first car off an empty range. With a single player
    // both are the same car.
    if (players.count == 0)
        return;
    const auto [lastCar, firstCar] = std::ranges::minmax(std::span(players.cars, players.count), {},
                                                         [](const cCar* player) { return player->autopilot.point->offsetDistance; });
    const cAutoPilot& last = lastCar->autopilot;
    cAutoPilot&       pilot = car->autopilot;
    if (LeadOver(pilot, last) < -FAR_BEHIND)
    {
        float               away;
        // A player's point belongs to his own track, so on another one the search starts from the
        // point closest to him.
        const T_TRACK_INFO* from = last.track == pilot.track ? last.point : FindClosestTrackPoint(last.point->position, pilot.track, &away);
        // With the counter at 3 the search starts 50 + 3 * 30 = 140 m ahead.
        const float         distance = RETURN_AHEAD + SPACING * static_cast<float>(GameLink.trafficCounter);
        PlaceInItsLane(car, pilot.track, FindFreePoint(car, pilot.track, from, distance, SPACING));
    }
    else if (LeadOver(pilot, firstCar->autopilot) > FAR_AHEAD)
    {
        // Set before the placing, which chooses the side of the road by it. The search then tries
        // 90, 120, 150 m and so on behind the last player.
        pilot.mDirection = 1;
        PlaceInItsLane(car, last.track, FindFreePoint(car, last.track, last.point, -RETURN_BEHIND, -SPACING));
    }
}
