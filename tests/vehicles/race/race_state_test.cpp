/*
 * Checks the rules of a race: laps, checkpoints, time limits, breakdowns, contacts and catching
 * up. Most tests put one truck on a proving ground, hand it triggers through Pass or let time go
 * by with ground.Run, and then read its race state. The callbacks that the fixture installs
 * collect laps and sounds in two lists of this file. GameLink and LevelTriggers are global, so a
 * test sets the options it needs before it drives.
 */
#include <gtest/gtest.h>

#include "support/proving_ground.h"
#include "vehicles/autopilot/placement.h"
#include "vision/collision/collision_blocks.h"

namespace
{

// The callbacks capture nothing and write to these lists, which outlive a test. The fixture's
// constructor therefore empties them.
std::vector<T_LAP_PASSAGE> Laps;
std::vector<uint32_t>      Sounds;

// A race of three laps with two checkpoints, whose triggers the test passes by hand.
class RaceState : public testing::Test
{
protected:
    // The second value is the checkpoint's bit, which must lie within allCheckpoints (0b11), and
    // the third is the time that it carries.
    static constexpr T_TRIGGER LINE = {TRIGGER_LAP, 0, 30000};
    static constexpr T_TRIGGER FIRST = {TRIGGER_CHECKPOINT, 1, 20000}, SECOND = {TRIGGER_CHECKPOINT, 2, 25000};

    RaceState()
    {
        Laps.clear();
        Sounds.clear();
        GameLink.mode = GAME_MODE_ARCADE;
        GameLink.stage = STAGE_RACE;
        GameLink.raceOptions = RACE_ELIMINATION;
        GameLink.playRaceSound = [](uint32_t sound) { Sounds.push_back(sound); };
        LevelTriggers.allCheckpoints = 0b11;
        truck->eventCallback = [](cVehicle*, T_VEHICLE_EVENT event, uint32_t, void* data)
        {
            if (event == VEHICLE_LAP)
                Laps.push_back(*static_cast<T_LAP_PASSAGE*>(data));
        };
    }
    ~RaceState() override { FreeLevelTriggers(); }

    // Stays in each for some substeps.
    void Pass(std::initializer_list<T_TRIGGER> triggers)
    {
        for (const T_TRIGGER& trigger : triggers)
        {
            for (int substep = 0; substep < 3; ++substep)
            {
                OnRaceTrigger(truck, trigger);
                // Settling after a touch keeps the trigger as touched, so the three substeps count
                // as one entry.
                SettleTriggerFlags(&race.touched);
            }
            // This settling has no touch before it, which means that the truck has left. Without
            // it, the second LINE of two in a row wouldn't be a new crossing.
            SettleTriggerFlags(&race.touched);
        }
    }

    // The order of these three matters: the truck comes from the ground, and race refers into the
    // truck. All exist before the constructor's body uses them.
    cProvingGround ground;
    cCar*          truck = ground.AddTruck();
    cRaceState&    race = truck->race;
};

TEST_F(RaceState, TimesEachLapAndKeepsTheBest)
{
    // The first crossing only starts the clock. It completes no lap, so four crossings give three
    // laps.
    Pass({LINE});
    for (const float seconds : {2.0f, 1.0f, 1.5f})
    {
        ground.Run(seconds);
        Pass({FIRST, SECOND, LINE});
    }

    ASSERT_EQ(Laps.size(), 3u);
    EXPECT_EQ(Laps[2].lap, 3);
    // A frame counts as 16, so 1.5 seconds are 90 frames, or 1440. The whole race has 120 + 60 +
    // 90 = 270 frames.
    EXPECT_EQ(Laps[2].time, 90 * 16);
    EXPECT_EQ(Laps[2].bestTime, 60 * 16);
    EXPECT_EQ(GetLapTime(&race, 0), 120u * 16);
    EXPECT_EQ(race.mRaceTime, 270 * 16);
}

TEST_F(RaceState, ALapNeedsEveryCheckpointInItsOrder)
{
    Pass({LINE, LINE});
    // SECOND is ignored while FIRST is missing, then FIRST counts, and LINE finds the lap
    // incomplete. FIRST stays counted, so SECOND and LINE are enough below.
    Pass({SECOND, FIRST, LINE});
    EXPECT_TRUE(Laps.empty());
    Pass({SECOND, LINE});
    EXPECT_EQ(Laps.size(), 1u) << "the lap went on, and the first checkpoint had counted";
}

TEST_F(RaceState, CheckpointsBeforeTheFirstLapDontCountInIt)
{
    // The first LINE begins the lap with no checkpoints counted, so the second one finds both
    // missing.
    Pass({FIRST, SECOND, LINE, LINE});
    EXPECT_TRUE(Laps.empty());
}

TEST_F(RaceState, AnEasyRaceGivesMoreTime)
{
    GameLink.difficulty = 50;
    GameLink.checkpointAdd = 2000;
    Pass({FIRST});
    // The sum is 37000: the 20000 of FIRST, the 2000 of checkpointAdd, and 15000 more at this
    // difficulty.
    EXPECT_EQ(race.mTimeLeft, 20000 + 15000 + 2000);
}

TEST_F(RaceState, CheckpointsCountUntilANetworkRaceIsOver)
{
    GameLink.flags |= GAME_NETWORK;
    for (const auto& [stage, counts] : {std::pair{NETWORK_STARTING, false}, {NETWORK_RACING, true}, {NETWORK_DEADLINE, true},
                                        {NETWORK_RACE_OVER, false}})
    {
        GameLink.networkStage = stage;
        // The bit that an accepted checkpoint leaves must go, or the next stage would not start
        // from the same state.
        race.mCheckPointMask = 0;
        EXPECT_EQ(AcceptCheckPoint(truck, 1, 0), counts) << stage;
    }
}

// The player stands at the roadside, and the others drive on for the result.
TEST_F(RaceState, OnlyThePlayersRaceEndsWhenHeIsOut)
{
    GameLink.game_over = RACE_MESSAGE_TIME_OUT;
    for (const auto& [kind, counts] : {std::pair{PLAYER_LOCAL, false}, {PLAYER_COMPUTER, true}})
    {
        truck->device.playerKind = kind;
        EXPECT_EQ(AcceptCheckPoint(truck, 1, 0), counts) << kind;
    }
}

TEST_F(RaceState, GatesTellTheWrongWay)
{
    // An odd gate arms itself and the even one after it disarms it, so 1 and 2 leave 0. Gate 4
    // after 1, or 2 after 3, is the wrong way and leaves the first gate armed. Another odd gate
    // takes over, as 5 does after 1, while 6 after 1 changes nothing.
    struct
    {
        std::vector<uint32_t> gates;
        int32_t               armed;
        bool                  isWrong;
    } const cases[] = {{{1, 2}, 0, false}, {{3, 4}, 0, false}, {{1, 4}, 1, true}, {{3, 2}, 3, true}, {{2}, 0, false}, {{1, 1}, 1, false},
                       {{1, 5}, 5, false}, {{1, 6}, 1, false}};
    for (const auto& [gates, armed, isWrong] : cases)
    {
        // Without the reset a gate would stay armed for the next row: {2} expects 0 right after a
        // row that leaves 3.
        truck->Reset();
        for (const uint32_t gate : gates)
            Pass({{TRIGGER_MULTICHECK, 0, gate}});
        EXPECT_EQ(race.mMultiCheckValue, armed) << testing::PrintToString(gates);
        EXPECT_EQ(truck->pendingRespawn == RESPAWN_FORBIDDEN_PLACE, isWrong) << testing::PrintToString(gates);
    }
}

TEST_F(RaceState, TheLastTenSecondsBeepAndAStandingTruckIsOut)
{
    GameLink.checkpointRacing = true;
    // The start lies above ten seconds, so all ten beeps are heard, with another sound for the
    // last five. The 11.5 seconds then outlast the time.
    race.mTimeLeft = 10500;
    ground.Run(11.5f);
    EXPECT_EQ(Sounds, (std::vector<uint32_t>{8, 8, 8, 8, 8, 7, 7, 7, 7, 7}));
    EXPECT_EQ(truck->resultMessage, RACE_MESSAGE_TIME_OUT);
    EXPECT_EQ(truck->device.mode, DRIVING_OUT);
}

TEST_F(RaceState, ARollingTruckMayCoastToTheCheckpoint)
{
    GameLink.checkpointRacing = true;
    ground.Run(1.5f);
    SetCarSpeed(truck, 40);
    race.mTimeLeft = 0;
    ground.Run(3);
    EXPECT_EQ(truck->device.mode, DRIVING_OVERTIME);
    Pass({FIRST});
    EXPECT_EQ(truck->device.mode, DRIVING_RECORD);

    // At 16 a frame, the six frames of 0.1 seconds bring this to -8086, just past the limit of
    // -8000.
    race.mTimeLeft = -7990;
    ground.Run(0.1f);
    EXPECT_EQ(truck->resultMessage, RACE_MESSAGE_TIME_OUT) << "for eight seconds at most";
}

TEST_F(RaceState, ABreakdownEndsTheRace)
{
    // Several parts may be broken at once, and the rows show which result wins: front wheels, then
    // suspension, then chassis, then motor. Both of the first two slots must be at 1 for the front
    // wheels, and 0.999 isn't broken yet.
    struct
    {
        float    damage[DAMAGE_TOTAL];
        uint32_t result;
    } const cases[] = {
        {{1, 1, 0, 0, 1, 1, 1, 1, 1, 1}, RACE_MESSAGE_FRONT_WHEELS},
        {{1, 0, 1, 1, 1, 1, 1, 1, 1, 1}, RACE_MESSAGE_SUSPENSION},
        {{0, 0, 0, 0, 0, 0, 0, 0, 1, 1}, RACE_MESSAGE_CHASSIS},
        {{0, 0, 0, 0, 0, 0, 0, 0, 0, 1}, RACE_MESSAGE_MOTOR},
        {{1, 0, 1, 1, 1, 1, 1, 0.999f, 0.999f, 0.999f}, RACE_MESSAGE_NONE},
    };
    for (const auto& [damage, result] : cases)
    {
        truck->Reset();
        truck->flags = 0;
        std::ranges::copy(damage, truck->chassis.damage);
        EXPECT_EQ(truck->CheckRaceStatus(), result);
        EXPECT_EQ(IsRaceOverFor(truck), result != RACE_MESSAGE_NONE);
    }
}

TEST_F(RaceState, ABlowFromTheSideDamagesOnlyTheWheelBehindIt)
{
    ground.Run(1);
    ApplyContactDamage(truck, {-0.3f, -2, 1}, {0, 0, -20}, {1, 0, 0});
    ApplyContactDamage(truck, {-1.4f, 2, 1}, {0, 0, -20}, {1, 0, 0});
    ApplyContactDamage(truck, {0, -3, 1}, {0, 0, -20}, {0, 1, 0});
    // These are the sums of all three blows: one wheel takes 0.04, slot 8 takes 0.02, and the blow
    // along the y axis adds nothing to another slot.
    const float expected[DAMAGE_TOTAL] = {0, 0, 0, 0.04f, 0, 0, 0, 0, 0.02f, 0};
    for (uint32_t slot = 0; slot < DAMAGE_TOTAL; ++slot)
        EXPECT_NEAR(truck->chassis.damage[slot], expected[slot], 1e-6) << slot;
}

TEST_F(RaceState, TrucksPushEachOtherByWhoDrivesThem)
{
    cCar*           other = ground.AddTruck("Badger", fvector{10, 0, 0});
    const T_CONTACT contact = {.firstKind = CONTACT_SHAPE, .secondKind = CONTACT_SHAPE, .first = other->shape, .second = truck->shape};
    const auto      push = [&](cCar* car)
    {
        fvector force = {3, 0, 0};
        car->OnContact(contact, {}, &force, {});
        return force.x;
    };
    other->device.playerKind = PLAYER_COMPUTER;
    GameLink.shootIA = 0.5f;
    // With shootIA at 0.5, the force of 3 on the player is divided by 1.5 and the force on the
    // computer's truck is multiplied by it.
    EXPECT_FLOAT_EQ(push(truck), 2);
    EXPECT_FLOAT_EQ(push(other), 4.5f);

    other->chassis.mNoColCnt = 1;
    EXPECT_EQ(push(truck), 0) << "just after a respawn";
    EXPECT_GT(truck->chassis.mNoColCnt, 1) << "and until they are apart";
}

TEST_F(RaceState, ACrashSoundsLikeTheWorstThingThatWasHit)
{
    const cCar* other = ground.AddTruck("Badger", fvector{10, 0, 0});
    const auto  hit = [&](const void* what, float speed)
    {
        const T_CONTACT contact = {.firstKind = CONTACT_SHAPE, .secondKind = what ? CONTACT_SHAPE : CONTACT_TRIANGLE, .first = truck->shape,
                                   .second = what};
        fvector force = {};
        truck->OnContact(contact, {0, 0, -speed}, &force, {});
        return truck->sound.crashSound;
    };
    // The truck keeps its crash sound between the hits, so their order matters: the car hit at 3
    // doesn't replace the world hit at 5.
    EXPECT_EQ(hit(other->shape, 2), CRASH_INTO_CAR);
    EXPECT_EQ(hit(nullptr, 5), CRASH_INTO_WORLD);
    EXPECT_EQ(hit(other->shape, 3), CRASH_INTO_WORLD);
}

TEST_F(RaceState, ANetworkPlayerWhoIsBehindCatchesUp)
{
    cCar* leader = ground.AddTruck("Badger", fvector{10, 0, 0});
    leader->device.playerKind = PLAYER_NETWORK;
    leader->autopilot.mRaceTotLen = 150;
    GameLink.humanCatchUp = {.maximum = 0.001f, .start = 100, .range = 100, .riseRate = 0.5f, .fallRate = 0.1f};
    UpdateRaceState(&race, truck);
    EXPECT_EQ(race.mCarsAhead, 1);
    EXPECT_EQ(truck->body->stepBias, 0) << "not offline";

    GameLink.flags |= GAME_NETWORK;
    UpdateRaceState(&race, truck);
    // The leader is 150 ahead, 50 beyond the start and so half of the range, which asks for half
    // the maximum, 0.0005. The rise rate of 0.5 goes half of that way in one update.
    EXPECT_FLOAT_EQ(truck->body->stepBias, 0.00025f);
}

TEST(DeadlyGround, TakesATruckOutUnlessItMayRespawn)
{
    // The plus turns the enumerator into a plain number, so that both entries of the list have one
    // type.
    for (const uint32_t respawn : {+RACE_RESPAWN, 0u})
    {
        cProvingGround ground({.surface = SURFACE_GAME_OVER});
        GameLink.raceOptions = RACE_ELIMINATION | respawn;
        GameLink.autoRespawn = 1;
        const cCar* truck = ground.AddTruck();
        ground.Run(1);
        EXPECT_EQ(truck->resultMessage, respawn ? RACE_MESSAGE_NONE : RACE_MESSAGE_DEADLY_GROUND);
    }
}

TEST(Triggers, OnlySixteenCheckpointsHaveABit)
{
    cProvingGround ground;
    cTestScene     level;
    t_Handler      checkpoint = {{.name = "checkpoint"}}, other = {{.name = "FIREWORKS"}};
    // One zone has another handler, which leaves 17 checkpoints for 16 bits. The last one gets no
    // trigger, and the sixteenth has bit 15, 0x8000.
    for (int i = 0; i < 18; ++i)
    {
        t_object* zone = level.AddZone("Gate", {20.0f * static_cast<float>(i), 0, 0}, {2, 10, 5}, OBJ_COLLISION | OBJ_EVENT);
        zone->eventHandler = i == 0 ? &other : &checkpoint;
        zone->eventTest = BoxEventTest;
        zone->userData = 1000;
    }
    InitLevelTriggers(&level.scene, 75);
    EXPECT_EQ(LevelTriggers.allCheckpoints, 0xFFFF);
    ASSERT_EQ(LevelTriggers.triggers.size(), 16u);
    EXPECT_EQ(LevelTriggers.triggers[15].checkpointBit, 0x8000);
    EXPECT_EQ(LevelTriggers.triggers[0].value, 3500u);
    FreeLevelTriggers();
}

}
