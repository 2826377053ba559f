// Racing against the computer on each circuit, with the game's own data.
#include <gmock/gmock.h>

#include "intuition/session/close_request.h"
#include "sound/acoustics.h"
#include "sound/sound_manager.h"
#include "support/game_scope.h"
#include "vehicles/autopilot/placement.h"
#include "vehicles/world_cars.h"

namespace
{
constexpr float   ROAD = 6.5f;          // half width, metres
constexpr uint8_t HAND_BRAKE = 0x39;    // its key

// Alone on the track, the player's truck is handed to the autopilot.
cCar* LoneTruck()
{
    Game_SwitchCarToAutopilot(Game_LocalPlayer(), true);
    return Game_LocalPlayer()->car;
}

// The player and a single rival on the main track, with the field away from the grid. The player holds the key all the time.
struct T_MEETING
{
    // Key 0 means that no key is held. Two tests ask for that, because the player's truck is
    // driven by the autopilot in one and set anew at each step in the other.
    T_MEETING(const std::string& options, uint8_t key) : game(installation, options)
    {
        // With one rival this ends at the only car that isn't the player's. With several it would
        // keep the last of the list, and with none racer would stay null.
        for (cCar* car : CarsOf(GameLink.raceWorld))
            racer = car != player ? car : racer;
        GameLink.forcedTrack = 0;
        if (key)
            game.Hold(key);
        // ASSERT needs a function that returns void, which a constructor isn't, so a field that
        // never gets away is noted here and the test's body still runs.
        EXPECT_TRUE(game.DriveUntil([] { return IsFieldAway(); }, 20));
    }

    // The order of these members matters, since they are initialised as declared: the installation
    // before the game that runs in it, and the game before the player's car and its track are
    // read. The tests also unpack all five by position, so a new or moved member changes what
    // their names stand for.
    const cGameInstallation installation;
    cGameScope              game;
    cCar*                   player = Game_LocalPlayer()->car;
    cCar*                   racer  = nullptr;
    T_TRACK*                track  = player->autopilot.mainTrack;
};

// The script is written back with its own text before its path is returned. Calculating reference
// times writes into that file, and the tests compare the result with what it held before.
std::string LevelScript(const cGameInstallation& installation, const std::string& level)
{
    const std::string file = "Scripts/Levels/" + level + ".ini";
    installation.Replace(file, cGameInstallation::Read(installation.Resource(file)));       // a copy of its own
    return installation.Resource(file);
}

// The last number of each line of the section.
std::vector<int> ReferenceTimesIn(const std::string& script)
{
    const std::string  text = cGameInstallation::Read(script);
    // Without the section find gives npos, and substr then throws std::out_of_range, so a script
    // that lacks it can't pass for one with an empty list.
    std::istringstream lines(text.substr(text.find("[Ref_Times]")));
    std::vector<int>   times;
    // A line counts only if it has a comma, which leaves out the heading. From "1, 2, 83500" the
    // text after the last comma is taken, and stoi skips the blank before 83500.
    for (std::string line; std::getline(lines, line);)
        if (line.find(',') != std::string::npos)
            times.push_back(std::stoi(line.substr(line.rfind(',') + 1)));
    return times;
}

constexpr const char* CIRCUITS[] = {"Ridge", "Tarn", "Firn"};       // in the order of the game's script

struct Opponents : testing::TestWithParam<int>
{
    // The parameter counts from 0 and the option from 1: for parameter 1, Tarn, this gives "-TRACK
    // 2 " and then the options.
    std::string Here(const char* options) const { return "-TRACK " + std::to_string(GetParam() + 1) + " " + options; }
};
}

// Range leaves out its upper end, so the parameters are just the valid indices of CIRCUITS. The
// lambda puts the circuit's name into the test's name in place of the number.
INSTANTIATE_TEST_SUITE_P(On, Opponents, testing::Range<int>(0, std::size(CIRCUITS)), [](const auto& info) { return CIRCUITS[info.param]; });

TEST_P(Opponents, ALoneTruckLapsEvenlyOnTheRoad)
{
    const cGameInstallation installation;
    const cGameScope        game(installation, Here("-MODE 1 -NUMAI 0 -LAPS 10 -DAMAGES 1"));
    const cCar*             car = LoneTruck();
    float                   widest = 0;
    GameLink.forcedTrack = 0;
    // The comma lets each look first widen the record of the greatest distance to either side,
    // while only its second half decides whether the race is over. The limit of 1100 is in
    // seconds.
    ASSERT_TRUE(game.DriveUntil([&] { return widest = std::max(widest, std::fabs(car->autopilot.mT)), IsRaceOverFor(car); }, 1100));
    ASSERT_EQ(car->race.mLapTimes.count, 10u);
    // The first lap, index 0, isn't compared with the best one. The other nine are.
    for (uint32_t lap = 1; lap < 10; ++lap)
        EXPECT_LT(GetLapTime(&car->race, lap) - car->race.mLapBest, 1000u) << lap;
    EXPECT_LT(widest, ROAD - 0.5f);        // at most two wheels on a kerb
    EXPECT_EQ(car->chassis.damage[DAMAGE_CHASSIS], 0);
    // The limit follows from the longest race: a tenth lost in these 10 laps would, at an even
    // rate, come to 99 hundredths in 99 laps, so a tyre that passes still has something left at
    // the end.
    for (const cWheel& wheel : car->chassis.wheels)
        EXPECT_GT(wheel.tire.mTd, 0.9f * wheel.tire.TD0) << "the longest race has 99 laps, and a worn out tyre carries nothing";
}

// Out of the gravel too, and uphill.
TEST_P(Opponents, ATruckThatStandsOnTheVergeGetsBackOntoTheRoad)
{
    constexpr uint32_t      every = 5, patience = 40;
    const cGameInstallation installation;
    const cGameScope        game(installation, Here("-MODE 1 -NUMAI 0 -LAPS 9 -NOCHECKPOINT -DAMAGES 0"));
    cCar*                   car = LoneTruck();
    // The countdown is waited for by itself, so that none of the first place's patience is spent
    // on it.
    ASSERT_TRUE(game.DriveUntil([] { return !HasGameFlag(GAME_COUNTDOWN); }, 10));
    for (uint32_t point = 0; point < PointsOf(car->autopilot.mainTrack).size(); point += every)
        for (const float aside : {-14.0f, 14.0f})
        {
            // The points are counted along the main track, and the attempt before may have ended
            // with the pilot on another one. He is therefore put back on it before the truck is
            // placed.
            SetAutoPilotTrack(&car->autopilot, car->autopilot.mainTrack);
            PlaceCarOnTrack(car, point, 0, PLACE_AT_OFFSET, aside);
            EXPECT_TRUE(game.DriveUntil([car] { return std::fabs(car->autopilot.mT) < ROAD; }, patience)) << point << ", " << aside;
        }
}

// On the line, in bends too, and on a second way round, where the road is narrow.
TEST_P(Opponents, PassWhoStandsInTheWay)
{
    constexpr uint32_t      places = 12;
    constexpr float         start = 100, behind = 15, slowest = 7;      // metres, and m/s on average
    T_MEETING               meeting(Here("-MODE 1 -NUMAI 1 -LAPS 9 -NOCHECKPOINT -NORESPAWN -DAMAGES 1"), HAND_BRAKE);
    auto& [installation, game, standing, racer, mainTrack] = meeting;
    const auto& pilot = racer->autopilot;
    for (T_TRACK& track : TracksOf(GameLink.tracks))
        for (uint32_t place = 1; place < places; ++place)
        {
            const auto          points = PointsOf(&track);
            // Multiplying before dividing keeps the fraction: with 240 points, place 5 of 12 is
            // point 100, whereas 5 / 12 by itself would be 0. Place 0, the track's first point, is
            // left out.
            const T_TRACK_INFO& point = points[points.size() * place / places];
            const bool          isMain = &track == mainTrack;
            // The racer always comes from the main track. For a place on a side track the 100 m
            // are counted back from the main track's point that the side track's first point is
            // linked to, so he still has to turn off.
            const T_TRACK_INFO* from = FindPointAtDistance(mainTrack, isMain ? &point : points.front().linkPoint, -start);
            // The racer has to take the track on which the truck stands. Otherwise he could go by
            // on the other one, and isPast would never hold.
            GameLink.forcedTrack = static_cast<int32_t>(track.index);
            SetAutoPilotTrack(&standing->autopilot, &track);
            PlaceCarOnTrack(standing, point.index, 0, PLACE_AT_OFFSET, point.idealOffset);
            float beside;                                   // a player counts as on the main track wherever he goes
            SetAutoPilotTrackPoint(&standing->autopilot, mainTrack, FindClosestTrackPoint(point.position, mainTrack, &beside));
            // The place before may have left the racer on a side track. His track and returnDepth
            // are set back first, because the index given to PlaceCarOnTrack is one of the main
            // track.
            SetAutoPilotTrack(&racer->autopilot, mainTrack);
            racer->autopilot.returnDepth = 0;
            // Points hold their speed in km/h and cars are placed with m/s, so 90 becomes 25.
            PlaceCarOnTrack(racer, from->index, from->speed / KMH_PER_M_S, PLACE_ON_IDEAL_LINE, 0);
            // Damage adds up, so it is cleared for each place. A touch is then reported where it
            // happened and not at all the places after it.
            standing->chassis.damage[DAMAGE_CHASSIS] = 0;
            // The track is compared first, since point.distance is counted along the tested track
            // and says nothing about a pilot on another one.
            const auto  isPast = [&] { return pilot.track == &track && pilot.mTotLen - point.distance > behind; };
            // The time allowed grows with the way. On the main track 100 m at 7 m/s give 14 whole
            // seconds; for a point 110 m into a side track it is 210 m and 30 seconds.
            const float way = start + (isMain ? 0 : point.distance);
            EXPECT_TRUE(game.DriveUntil(isPast, static_cast<uint32_t>(way / slowest))) << track.index << ", " << point.index;
            EXPECT_EQ(standing->chassis.damage[DAMAGE_CHASSIS], 0) << track.index << ", " << point.index;
        }
}

// Askew or right across the road, as after a spin.
TEST_P(Opponents, GoRoundWhoStandsAcrossTheRoad)
{
    constexpr uint32_t      places = 12, patience = 25;
    constexpr float         start = 130, behind = 15, scratch = 0.05f;
    T_MEETING               meeting(Here("-MODE 1 -NUMAI 1 -LAPS 9 -NOCHECKPOINT -NORESPAWN -DAMAGES 1"), HAND_BRAKE);
    auto& [installation, game, standing, racer, track] = meeting;
    const auto& pilot = racer->autopilot;
    // The angles are in radians: about 57 degrees, which is askew, and about 92, which is right
    // across.
    for (const float angle : {1.0f, 1.6f})
        for (uint32_t place = 1; place < places; ++place)
        {
            const T_TRACK_INFO& point = PointsOf(track)[track->points.count * place / places];
            const T_TRACK_INFO* from = FindPointAtDistance(track, &point, -start);
            PlaceCarOnTrack(standing, point.index, 0, PLACE_AT_OFFSET, 0);
            FMATRIX       frame = standing->body->worldMatrix;
            // Both axes are copied before either is written, since the second assignment needs the
            // old right axis too. The two turn in their own plane and stay at right angles with
            // their length kept, and the rest of the matrix is left as it was. At 1.6 the new
            // right axis is almost the old ahead.
            const fvector right = AxisOf(frame, 0), ahead = AxisOf(frame, 1);
            AxisOf(frame, 0) = right * std::cos(angle) + ahead * std::sin(angle);
            AxisOf(frame, 1) = ahead * std::cos(angle) - right * std::sin(angle);
            SetBodyMatrix(standing->body, &frame);
            PlaceCarOnTrack(racer, from->index, from->speed / KMH_PER_M_S, PLACE_ON_IDEAL_LINE, 0);
            standing->chassis.damage[DAMAGE_CHASSIS] = 0;
            EXPECT_TRUE(game.DriveUntil([&] { return pilot.mTotLen - point.distance > behind; }, patience)) << point.index;
            EXPECT_LT(standing->chassis.damage[DAMAGE_CHASSIS], scratch) << point.index;
        }
}

// As somebody who has just got going again, or who is new to it.
TEST_P(Opponents, GoRoundWhoCrawls)
{
    constexpr uint32_t      places = 48, patience = 25;
    constexpr float         start = 130, behind = 15, share = 0.15f, scratch = 0.05f;
    T_MEETING               meeting(Here("-MODE 1 -NUMAI 1 -LAPS 99 -NOCHECKPOINT -NORESPAWN -DAMAGES 1 -DIFFICULTY 2"), 0);
    auto& [installation, game, crawling, racer, track] = meeting;
    const auto &pilot = racer->autopilot, &slowPilot = crawling->autopilot;
    // The player's truck goes over to the autopilot here and follows the track by itself, with
    // 0.15 as its speed factor. The racer keeps his own factor, so the gap closes.
    LoneTruck()->autopilot.speedFactor = share;
    for (uint32_t place = 2; place < places; ++place)
    {
        const T_TRACK_INFO& point = PointsOf(track)[track->points.count * place / places];
        const T_TRACK_INFO* from = FindPointAtDistance(track, &point, -start);
        // It starts at the pace that it is going to keep: where the point's speed is 120 km/h,
        // 0.15 of it is 18 km/h, or 5 m/s.
        PlaceCarOnTrack(crawling, point.index, point.speed * share / KMH_PER_M_S, PLACE_ON_IDEAL_LINE, 0);
        PlaceCarOnTrack(racer, from->index, from->speed / KMH_PER_M_S, PLACE_ON_IDEAL_LINE, 0);
        // Both trucks are repaired, so that neither takes the marks of one meeting into the next.
        crawling->chassis.damage[DAMAGE_CHASSIS] = racer->chassis.damage[DAMAGE_CHASSIS] = 0;
        // The crawling truck moves on as well, so the lead is measured against where it is now and
        // not against the point where it was placed.
        EXPECT_TRUE(game.DriveUntil([&] { return pilot.mTotLen - slowPilot.mTotLen > behind; }, patience)) << point.index;
        EXPECT_LT(crawling->chassis.damage[DAMAGE_CHASSIS], scratch) << point.index;
    }
}

// The player brakes until he stands. One who keeps braking then backs up, and may touch his opponents himself.
TEST_P(Opponents, StopBehindWhoBrakes)
{
    constexpr uint32_t      places = 12, watched = 4 * 60;
    constexpr float         speed = 6, behind = 10, touch = 0.01f;
    T_MEETING               meeting(Here("-MODE 1 -NUMAI 1 -LAPS 9 -NOCHECKPOINT -NORESPAWN -DAMAGES 1"), SCAN_DOWN);
    auto& [installation, game, player, racer, track] = meeting;
    const auto points = PointsOf(track);
    for (uint32_t place = 1; place < places; ++place)
    {
        const T_TRACK_INFO& point = points[points.size() * place / places];
        PlaceCarOnTrack(player, point.index, speed, PLACE_AT_OFFSET, point.idealOffset);
        PlaceCarOnTrack(racer, FindPointAtDistance(track, &point, -behind)->index, speed, PLACE_ON_IDEAL_LINE, 0);
        player->chassis.damage[DAMAGE_CHASSIS] = 0;
        // The attempt before may have ended with the racer in another state, for instance while he
        // was still getting clear of the player. Each place is to begin with him driving forwards.
        racer->autopilot.mState = AUTOPILOT_FORWARD;
        // A fixed number of frames is driven, as there is no event to wait for: the test is about
        // a blow that doesn't come.
        game.Drive(watched);
        EXPECT_LT(player->chassis.damage[DAMAGE_CHASSIS], touch) << point.index;
    }
}

// On their own line, as somebody who has lost his way after a spin.
TEST_P(Opponents, GoRoundWhoComesTowardsThem)
{
    constexpr uint32_t      places = 12, frames = 22, steps = 18;
    constexpr float         apart = 200, speed = 16;        // in those frames he gets to about the previous point
    constexpr float         blow = 3;                       // m/s that he loses by it
    T_MEETING               meeting(Here("-MODE 2 -NUMAI 1 -LAPS 9 -NOCHECKPOINT -NORESPAWN -DAMAGES 0"), 0);
    auto& [installation, game, lost, racer, track] = meeting;
    uint32_t hits = 0;
    for (uint32_t place = 1; place < places; ++place)
    {
        const T_TRACK_INFO* from = &PointsOf(track)[track->points.count * place / places];
        uint32_t            point = FindPointAtDistance(track, from, apart)->index;
        bool                isHit = false;
        PlaceCarOnTrack(racer, from->index, from->speed / KMH_PER_M_S, PLACE_ON_IDEAL_LINE, 0);
        // Nobody drives the lost truck. It is set down again at every step, one point further
        // back, which keeps it on the ideal line and at its speed while the racer comes the other
        // way.
        for (uint32_t step = 0; step < steps; ++step, point = OffsetPointIndex(track, point, -1))
        {
            // The direction is turned round only while the truck is placed, which makes it face
            // against the traffic, and is put back at once.
            lost->autopilot.mDirection = -1;
            PlaceCarOnTrack(lost, point, speed, PLACE_ON_IDEAL_LINE, 0);
            lost->autopilot.mDirection = 1;
            // The speed is read after the truck has been placed, so only what it loses within
            // these frames counts. From 16 to 12.5 m/s is a loss of 3.5 and therefore a hit.
            const float before = lost->ForwardSpeed();
            game.Drive(frames);
            isHit |= before - lost->ForwardSpeed() > blow;
        }
        // However many steps saw a blow, a place counts once. The limit is 12 / 4 = 3, so two of
        // the eleven places may go wrong.
        hits += isHit;
    }
    EXPECT_LT(hits, places / 4);
}

// Trucks stand where the others come in the first lap's pack: one in the road's middle, or two side by side, who leave no way but the
// grass.
TEST_P(Opponents, APackGetsRoundThoseWhoStandInATightBend)
{
    constexpr float waiting = 15, behind = 20;              // km/h, metres
    constexpr int   looksASecond = 3, patience = 5;         // seconds that each waits, on average
    for (const std::vector<float>& places : {std::vector{0.0f}, std::vector{-2.0f, 3.5f}})
    {
        const cGameInstallation installation;
        cGameScope              game(installation, Here("-MODE 2 -NUMAI 15 -LAPS 9 -NOCHECKPOINT -NORESPAWN -DAMAGES 0"));
        const cCar*             player = Game_LocalPlayer()->car;
        GameLink.forcedTrack = 0;
        game.Hold(HAND_BRAKE);
        ASSERT_TRUE(game.DriveUntil([] { return !HasGameFlag(GAME_COUNTDOWN); }, 20));
        const T_TRACK* track = player->autopilot.mainTrack;
        // The tight bend isn't named but found: it is the turn with the lowest speed at its apex,
        // and so it moves along when the track is changed.
        const auto     speedIn = [track](const T_TURN& turn) { return PointsOf(track)[turn.apex].speed; };
        const uint32_t apex = std::ranges::min_element(TurnsOf(track), {}, speedIn)->apex;

        std::set<const cCar*> standing, past;
        for (const float place : places)
        {
            // For the first place this stays the player's car, because nobody stands yet. For the
            // second the player is already in the set, so the loop goes on to the first car that
            // isn't, and keeps that one.
            cCar* car = Game_LocalPlayer()->car;
            for (cCar* other : CarsOf(GameLink.raceWorld))
                car = standing.contains(car) ? other : car;
            car->device.playerKind = player->device.playerKind;     // as if somebody beside the player drove it
            car->device.mode = player->device.mode;
            PlaceCarOnTrack(car, apex, 0, PLACE_AT_OFFSET, place);
            standing.insert(car);
        }

        int        looks = 0;
        const auto allArePast = [&]
        {
            for (const cCar* car : CarsOf(GameLink.raceWorld))
                if (!standing.contains(car) && !past.contains(car))
                {
                    // This condition also does the counting. Each look adds one for every car that
                    // isn't past yet and goes slower than 15 km/h, but only once the field is
                    // away, so standing on the grid isn't held against anybody.
                    looks += IsFieldAway() && std::fabs(car->ForwardSpeed() * KMH_PER_M_S) < waiting;
                    // The racer's distance is made up of where he started and what he has driven
                    // since. A car that has once been more than 20 m ahead stays in the set and is
                    // no longer looked at.
                    if (car->autopilot.mInitTotLen + car->autopilot.mRaceTotLen - player->autopilot.mTotLen > behind)
                        past.insert(car);
                }
            return past.size() == MAX_RACERS - standing.size();
        };
        EXPECT_TRUE(game.DriveUntil(allArePast, 100)) << past.size();
        // The limit is for all of them together. With one truck standing, 15 others may have fewer
        // than 5 * 3 * 15 = 225 slow looks, and one may wait longer if others don't.
        EXPECT_LT(looks, patience * looksASecond * static_cast<int>(past.size())) << standing.size();
    }
}

TEST_P(Opponents, SixteenFinishAndSomeOvertake)
{
    // A car counts as finished when it begins its third lap. The race itself has 9, so it goes on
    // while the last ones are still on their second.
    constexpr int32_t       laps = 2;
    const cGameInstallation installation;
    const cGameScope        game(installation, Here("-MODE 1 -NUMAI 15 -LAPS 9 -DAMAGES 1 -DIFFICULTY 2"));
    LoneTruck();
    static int respawns;
    // The lambda has no captures and can reach the counter only because that is static. A static
    // keeps its value from one circuit to the next, hence the reset.
    respawns = 0;
    GameLink.carPlaced = [](cCar*) { ++respawns; };

    std::vector<const cCar*>    finishers;
    std::map<const cCar*, int>  looksOffRoad;       // there are three in a second
    const auto                  allFinished = [&]
    {
        for (const cCar* car : CarsOf(GameLink.raceWorld))
        {
            // One wheel on the grass is enough for a look to count, and four wheels still count as
            // one. The limit of 3 * 5 below thus stands for five seconds off the road in two laps.
            looksOffRoad[car] += std::ranges::count(car->chassis.surfaceType, SURFACE_GRASS) > 0;
            if (car->race.mOnLap > laps && std::ranges::count(finishers, car) == 0)
                finishers.push_back(car);
        }
        return finishers.size() == MAX_RACERS;
    };
    ASSERT_TRUE(game.DriveUntil(allFinished, 220));
    EXPECT_EQ(respawns, 0);
    for (const auto& [car, looks] : looksOffRoad)
        EXPECT_LT(looks, 3 * 5) << car->autopilot.mSkill;
    int gained = 0;
    for (int place = 0; const cCar* car : finishers)
        gained += std::max(static_cast<int>(car->player->startPosition) - place++, 0);
    EXPECT_GE(gained, 8);
    for (const cCar* car : finishers)
        EXPECT_EQ(car->autopilot.mSkill, car == Game_LocalPlayer()->car ? 0 : car->player->startPosition);
}

// Through the lane, which counts for the lap, and through the tunnel, which echoes.
TEST(Tarn, HasASecondWayRoundAndAnEcho)
{
    const cGameInstallation installation;
    const cGameScope        game(installation, "-TRACK 2 -MODE 1 -NUMAI 0 -LAPS 2 -DIFFICULTY 2");
    const cCar*             car = LoneTruck();
    GameLink.forcedTrack = 1;
    EXPECT_TRUE(game.DriveUntil([&] { return car->autopilot.track->index == 1; }, 40));
    EXPECT_EQ(SoundManager.activeAcoustics, nullptr);
    EXPECT_TRUE(game.DriveUntil([&] { return car->autopilot.track->index == 0; }, 20));
    ASSERT_TRUE(game.DriveUntil([] { return SoundManager.activeAcoustics; }, 10));
    EXPECT_GT(SoundManager.activeAcoustics->decayTime, 2);
    EXPECT_TRUE(car->autopilot.point->flags & TRACK_NO_RESPAWN);
    EXPECT_TRUE(game.DriveUntil([&] { return car->race.mOnLap == 2; }, 60));
    // Lap two has just begun, so the distance raced must be about one length of the main track,
    // although part of the way led through the lane.
    EXPECT_NEAR(car->autopilot.mRaceTotLen, car->autopilot.mainTrack->length, 20);
}

// A slow truck only rolls over the crest. A driver who comes back to where the others land is put back once, and can drive on.
TEST(Firn, PraisesAJumpAndHasAOneWayPlaceBehindIt)
{
    const cGameInstallation installation;
    cGameScope              game(installation, "-TRACK 3 -MODE 1 -NUMAI 0 -LAPS 9 -DAMAGES 0");
    cCar*                   car = Game_LocalPlayer()->car;
    const cAutoPilot&       pilot = car->autopilot;
    // The places are taken from the level's triggers, as the main track's point closest to the
    // first trigger of the kind. The circuit has to have one of each kind asked for.
    const auto pointAt = [&](T_TRIGGER_KIND kind)
    {
        float      away;
        const auto trigger = std::ranges::find(LevelTriggers.triggers, kind, &T_TRIGGER::kind);
        return FindClosestTrackPoint(PositionOf(trigger->placement), pilot.mainTrack, &away)->index;
    };
    // The inner lambda is used after this one has returned, so it takes its own copy of point. The
    // pilot outlives both and is held by reference.
    const auto isPast = [&](uint32_t point) { return [&pilot, point] { return pilot.mCurrentTi > point; }; };
    ASSERT_TRUE(game.DriveUntil([&] { return car->race.mOnLap == 1 && !car->autopilotDrives; }, 40));

    const uint32_t jump = pointAt(TRIGGER_GREAT_JUMP);
    // The slow run comes first, so that it can't find the message of the fast one still on show.
    for (const auto& [speed, isPraised] : {std::pair{17.0f, false}, {28.0f, true}})
    {
        PlaceCarOnTrack(car, jump - 8, speed, PLACE_ON_CENTRE, 0);
        EXPECT_TRUE(game.DriveUntil(isPast(jump + 2), 10));
        EXPECT_EQ(car->dashboard.shown.message.id == MESSAGE_GREAT_JUMP, isPraised) << speed;
    }

    const uint32_t gates = pointAt(TRIGGER_MULTICHECK), behind = gates + 12;
    EXPECT_TRUE(game.DriveUntil(isPast(behind), 10));
    car->autopilot.mDirection = -1;
    PlaceCarOnTrack(car, behind, 20, PLACE_ON_CENTRE, 0);
    car->autopilot.mDirection = 1;
    static int respawns;
    // Counting starts only after the truck has been set down facing backwards, so the test's own
    // placing isn't among the respawns.
    respawns = 0;
    GameLink.carPlaced = [](cCar*) { ++respawns; };
    EXPECT_TRUE(game.DriveUntil([] { return respawns > 0; }, 10));
    game.Hold(SCAN_UP);
    EXPECT_LT(pilot.mCurrentTi, gates);
    EXPECT_TRUE(game.DriveUntil(isPast(behind), 20));
    // Still one: after being put back he has driven through the same place in the right direction,
    // and that didn't put him back again.
    EXPECT_EQ(respawns, 1);
}

// The truck leaves the jump while it turns.
TEST(Firn, ASCLevelsATruckInTheAir)
{
    const cGameInstallation installation;
    cGameScope              game(installation, "-TRACK 3 -MODE 1 -NUMAI 0 -LAPS 9 -DAMAGES 0 -NORESPAWN");
    cCar*                   car = Game_LocalPlayer()->car;
    const cAutoPilot&       pilot = car->autopilot;
    ASSERT_TRUE(game.DriveUntil([&] { return car->race.mOnLap == 1 && !car->autopilotDrives; }, 40));

    constexpr uint32_t beforeJump = 204;            // points of the track, about 40 m
    float              leans[2] = {};
    game.Hold(SCAN_UP);
    for (const uint8_t help : {0, 1})
    {
        PlaceCarOnTrack(car, beforeJump, 30, PLACE_ON_CENTRE, 0);
        car->chassis.mASC = help;
        for (uint32_t frames = 0; frames < 125; ++frames)
        {
            game.Hold(SCAN_RIGHT, pilot.mCurrentTi > beforeJump + 2);
            game.Drive(1);
            // Each frame without wheel contact overwrites the one before, which leaves the lean
            // shortly before landing. The z part of the axis to the right is 0 for a level truck.
            if (car->chassis.mNbWheelContact == 0)
                leans[help] = std::fabs(AxisOf(car->body->worldMatrix, 0).z);
        }
        game.Hold(SCAN_RIGHT, false);
    }
    // This also shows that the truck took off and leaned without help. Otherwise the comparison
    // below would have nothing to measure.
    EXPECT_GT(leans[0], 0.05f);
    EXPECT_LT(leans[1], leans[0] / 2);
}

// When this fails after a change of trucks or track, copy the section from the script that it names to data/tracks/NAME.times.
TEST_P(Opponents, DriveTheReferenceTimes)
{
    const cGameInstallation installation(FormatText("reference_times_%s", CIRCUITS[GetParam()]));
    const std::string       script = LevelScript(installation, CIRCUITS[GetParam()]);
    // These have to be read before the calculation, which writes its own times into the same
    // script.
    const std::vector<int>  delivered = ReferenceTimesIn(script);
    const cGameScope        game(installation, Here("-CAR 1 -MODE 2 -NUMAI 0 -LAPS 7"));
    cCar*                   car = Game_LocalPlayer()->car;
    ASSERT_EQ(CalculateReferenceTimes(&car->autopilot.tuner, car, ToEnginePath(script.c_str()).c_str()), REFERENCE_WRITTEN);
    // The calculation drives with settings of its own and must leave those of the game behind it,
    // such as the 7 laps from the options.
    EXPECT_EQ(std::tuple(GameLink.mode, GameLink.laps, GameLink.autoRespawn, GameLink.forcedTrack),
              std::tuple(GAME_MODE_ARCADE, 7u, 1u, -1));
    EXPECT_THAT(cGameInstallation::Read(script), testing::HasSubstr("[Cameras]"));

    const std::vector<int> driven = ReferenceTimesIn(script);
    ASSERT_EQ(driven.size(), 52u);
    ASSERT_EQ(delivered.size(), 52u) << script;
    // The tolerance is one hundredth of the driven time in whole numbers: 835 for 83500.
    for (size_t i = 0; i < driven.size(); ++i)
        EXPECT_NEAR(delivered[i], driven[i], driven[i] / 100) << script << ", time " << i;

    // With each skill, medium is clearly slower than hard and easy than medium.
    for (size_t hard = 4; hard + SKILL_COUNT < driven.size(); ++hard)
        EXPECT_GT(driven[hard + SKILL_COUNT] - driven[hard], 3500) << hard;

    constexpr int beginner = 100'000;       // as HandDriving has him: in an easy race he isn't alone
    EXPECT_GE(std::count_if(driven.end() - SKILL_COUNT, driven.end(), [](int lap) { return lap > beginner; }), 3);
}

TEST(ReferenceTimes, CancelledTheyLeaveTheScriptAlone)
{
    const cGameInstallation installation;
    const std::string       script = LevelScript(installation, "Ridge"), before = cGameInstallation::Read(script);
    cGameScope              game(installation, "-TRACK 1 -MODE 2 -NUMAI 0");
    cCar*                   car = Game_LocalPlayer()->car;
    // The plus turns the lambda into a plain function pointer. Without it the two entries would
    // differ in type and couldn't share one list.
    for (const auto cancel : {+[] { KillProgressBar(IFindWindow("Calculating Reference Times")); }, &RequestClose})
    {
        // The cancelling function takes the place of the race's frame, so it is called when the
        // calculation wants to drive.
        GameLink.runRaceFrame = cancel;
        EXPECT_EQ(CalculateReferenceTimes(&car->autopilot.tuner, car, ToEnginePath(script.c_str()).c_str()), REFERENCE_CANCELLED);
        EXPECT_EQ(cGameInstallation::Read(script), before);
        EXPECT_EQ(GameLink.mode, GAME_MODE_ARCADE);
    }
}

TEST(Tuner, MakesATimidTrackFaster)
{
    const cGameInstallation installation;
    const cGameScope        game(installation, "-TRACK 1 -MODE 2 -NUMAI 0 -LAPS 2");
    cCar*                   car = Game_LocalPlayer()->car;
    T_TRACK*                track = car->autopilot.track;
    for (T_TURN& turn : TurnsOf(track))
        turn.config.madness = 0.05f;
    // The speeds are worked out again from the lowered madness. Without this, before would still
    // hold the speed of the unchanged track.
    CalcTrackSpeeds(track);
    const float before = PointsOf(track)[TurnsOf(track)[0].apex].speed;
    EXPECT_EQ(OptimizeSpeeds(&car->autopilot.tuner, car), 2);
    EXPECT_GT(PointsOf(track)[TurnsOf(track)[0].apex].speed, before + 1);
}
