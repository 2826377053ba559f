// How sixteen computer drivers race on each circuit, as figures: three laps at each level of difficulty.
#include <benchmark/benchmark.h>

#include <array>
#include <map>
#include <numeric>

#include "support/game_scope.h"
#include "vehicles/autopilot/placement.h"
#include "vehicles/world_cars.h"

namespace
{
// Runs whole races one control frame at a time and reports what the cars did as counters; the time
// taken is beside the point. Sixteen hands the player's car to the autopilot too and has Watch
// note each car's state after every frame. PastOneThatStands parks the player's car at ten places
// in turn, each in a fresh game, and SecondsPastOneThatStands times the others on their way past
// it.
constexpr int32_t LAPS = 3;

struct T_RACER
{
    const cCar* car;
    uint32_t    offRoad = 0;                    // frames with a wheel on grass or gravel
    uint32_t    touching = 0;                   // and while it touched something
    // Three laps lie between four crossings, hence the extra entry. Zero means not crossed yet, so
    // frame numbers have to start at 1.
    std::array<uint32_t, LAPS + 1> crossed = {};    // frame of the lap line at the end of each lap, first that of the start
};

bool IsOffRoad(const cCar* car)
{
    const auto& ground = car->chassis.surfaceType;
    return std::ranges::any_of(ground, [](uint8_t surface) { return surface == SURFACE_GRASS || surface == SURFACE_GRAVEL; });
}

// Lap value 1 fills crossed[0] and lap value 4 fills crossed[3], the finish. Only the first frame
// with a new value is kept, as later ones find the entry filled. A negative lap would become a
// huge size_t and fail the upper bound.
void Watch(T_RACER* racer, uint32_t frame)
{
    const auto lap = static_cast<size_t>(racer->car->race.mOnLap);
    if (lap > 0 && lap <= LAPS + 1 && racer->crossed[lap - 1] == 0)
        racer->crossed[lap - 1] = frame;
    // From its finishing frame on, a car adds nothing more to its counts, so what it does while
    // others still race doesn't matter.
    if (racer->crossed[LAPS] != 0)
        return;
    racer->offRoad += IsOffRoad(racer->car);
    racer->touching += racer->car->chassis.previousImpact > 0;
}

// Pairs of trucks that have changed their order from one crossing of the line to the next.
uint32_t CountPasses(const std::vector<T_RACER>& racers)
{
    // Each pair is met in both orders, but the test holds in one of them at most, so a change
    // counts once. If A crosses at 100 and 2000 and B at 110 and 1990, only A before B counts. Two
    // changes within one lap cancel out, and the strict comparisons rule out a car paired with
    // itself.
    uint32_t passes = 0;
    for (const T_RACER& one : racers)
        for (const T_RACER& other : racers)
            for (int32_t lap = 0; lap < LAPS; ++lap)
                passes += one.crossed[lap] < other.crossed[lap] && one.crossed[lap + 1] > other.crossed[lap + 1];
    return passes;
}

double SecondsALap(const T_RACER& racer)
{
    // The time before the first crossing is left out: crossings at frames 100 and 6100 make 2000
    // frames a lap.
    return (racer.crossed[LAPS] - racer.crossed[0]) * double{STEP_TIME} / LAPS;
}
}

static void Sixteen(benchmark::State& state)
{
    for (auto _ : state)
    {
        const cGameInstallation installation(FormatText("racing_%d", static_cast<int>(state.range(0))));
        const cGameScope        game(installation, "-MODE 1 -NUMAI 15 -LAPS 9 -DAMAGES 1 -TRACK " + std::to_string(state.range(0)) +
                                                       " -DIFFICULTY " + std::to_string(state.range(1)));
        Game_SwitchCarToAutopilot(Game_LocalPlayer(), true);
        // Static, so that the handler needs no capture and the counter outlives this call. It
        // keeps its value between calls and has to be cleared here; cars placed while the game was
        // set up don't count.
        static int respawns;
        respawns = 0;
        GameLink.carPlaced = [](cCar*) { ++respawns; };

        std::vector<T_RACER> racers;
        for (const cCar* car : CarsOf(GameLink.raceWorld))
            racers.push_back({car});
        const auto hasFinished = [](const T_RACER& racer) { return racer.crossed[LAPS] != 0; };
        // Ends when all have finished, or at 500 seconds of race time, so one stuck driver can't
        // hold it up for ever.
        for (uint32_t frame = 1; frame < 500 * STEPS_PER_SECOND && !std::ranges::all_of(racers, hasFinished); ++frame)
        {
            Game_RunControlFrame();
            for (T_RACER& racer : racers)
                Watch(&racer, frame);
        }

        // Puts the quickest mean lap first and the slowest last, which the lap counters below rely
        // on.
        std::ranges::sort(racers, {}, SecondsALap);
        double offRoad = 0, worst = 0, touching = 0;
        for (const T_RACER& racer : racers)
        {
            // Divided by the number of racers as it is added, so the sum is a mean for each
            // driver, while worst stays one driver's own seconds.
            offRoad += racer.offRoad * double{STEP_TIME} / racers.size();
            touching += racer.touching * double{STEP_TIME} / racers.size();
            worst = std::max(worst, racer.offRoad * double{STEP_TIME});
        }
        state.counters["finished"] = std::ranges::count_if(racers, hasFinished);
        state.counters["off_road_s"] = offRoad;
        state.counters["worst_off_road_s"] = worst;
        state.counters["touching_s"] = touching;
        state.counters["best_lap_s"] = SecondsALap(racers.front());
        state.counters["lap_spread_s"] = SecondsALap(racers.back()) - SecondsALap(racers.front());
        state.counters["passes"] = CountPasses(racers);
        state.counters["respawns"] = respawns;
    }
}
BENCHMARK(Sixteen)->ArgNames({"track", "difficulty"})->ArgsProduct({{1, 2}, {0, 1, 2}})->Iterations(1)->Unit(benchmark::kMillisecond);

// A truck that stands on the line of fifteen others or in the middle of the road, at some place round the lap; they come in the
// first lap's pack and once more. The result is how many seconds each takes from 60 m before it to 20 m behind it. A driver who doesn't get
// there counts until the end.
static std::vector<double> SecondsPastOneThatStands(int64_t track, double place, bool inTheMiddle)
{
    constexpr uint8_t  HAND_BRAKE = 0x39;
    constexpr float    BEFORE = -60, BEHIND = 20;
    constexpr uint32_t FRAMES = 170 * STEPS_PER_SECOND;

    const cGameInstallation installation(FormatText("standing_%d", static_cast<int>(track)));
    const std::string       options = "-MODE 2 -NUMAI 15 -LAPS 9 -DAMAGES 0 -DIFFICULTY 1 -NOCHECKPOINT -NORESPAWN -TRACK ";
    cGameScope              game(installation, options + std::to_string(track));
    game.DriveUntil([] { return !HasGameFlag(GAME_COUNTDOWN); }, 20);
    game.Hold(HAND_BRAKE);
    game.Drive(1);
    cCar*      standing = Game_LocalPlayer()->car;
    const auto points = PointsOf(standing->autopilot.mainTrack);
    // The place is a share of the lap and has to stay below 1 to give a valid index: 0.05 of 400
    // points is point 20.
    const auto point = static_cast<uint32_t>(place * static_cast<double>(points.size()));
    PlaceCarOnTrack(standing, point, 0, PLACE_AT_OFFSET, inTheMiddle ? 0 : points[point].idealOffset);

    std::vector<double>             seconds;
    std::map<const cCar*, uint32_t> arrived;
    for (uint32_t frame = 1; frame < FRAMES; ++frame)
    {
        Game_RunControlFrame();
        for (const cCar* car : CarsOf(GameLink.raceWorld))
        {
            // Folds the distance into half a lap either way, so cars on different laps compare by
            // their place on the track. On a track of 1000, a difference of 2030 gives 30 and one
            // of 970 gives -30.
            const float lead = std::remainder(car->autopilot.mTotLen - standing->autopilot.mTotLen, standing->autopilot.mainTrack->length);
            const bool  there = car != standing && lead > BEFORE && lead < BEHIND;
            // try_emplace keeps the frame of arrival while the car stays in the stretch. Once it
            // leaves, the visit is closed and erased, so that its next lap opens a new one.
            if (there)
                arrived.try_emplace(car, frame);
            else if (const auto visit = arrived.find(car); visit != arrived.end())
            {
                seconds.push_back((frame - visit->second) * double{STEP_TIME});
                arrived.erase(visit);
            }
        }
    }
    for (const auto& [car, frame] : arrived)
        seconds.push_back((FRAMES - frame) * double{STEP_TIME});
    return seconds;
}

static void PastOneThatStands(benchmark::State& state)
{
    constexpr int PLACES = 10;
    for (auto _ : state)
    {
        double worst = 0, sum = 0, count = 0, slow = 0;
        for (int place = 0; place < PLACES; ++place)
        {
            // The middle of each tenth of the lap: 0.05, 0.15 and so on up to 0.95.
            const std::vector<double> seconds = SecondsPastOneThatStands(state.range(0), (place + 0.5) / PLACES, state.range(1));
            worst = std::max(worst, std::ranges::max(seconds));
            // Starts from the sum so far, so the mean is over all visits and not over the means of
            // the places.
            sum = std::accumulate(seconds.begin(), seconds.end(), sum);
            slow += static_cast<double>(std::ranges::count_if(seconds, [](double s) { return s > 10; }));
            count += static_cast<double>(seconds.size());
        }
        state.counters["mean_s"] = sum / count;
        state.counters["worst_s"] = worst;
        state.counters["over_10_s"] = slow;
        state.counters["passes"] = count;
    }
}
// One iteration, as it already covers ten games and the counters describe a single pass through
// them.
BENCHMARK(PastOneThatStands)->ArgNames({"track", "middle"})->ArgsProduct({{1, 2}, {0, 1}})->Iterations(1)->Unit(benchmark::kMillisecond);
