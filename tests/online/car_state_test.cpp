// A guest sends the host's own truck back as his, so the host knows exactly where the remote one should be.
#include <map>
#include <optional>

#include "online/network_table.h"
#include "support/lossy_link.h"
#include "vehicles/track/track.h"

TEST(RemoteTruck, FollowsWithoutJumpsOverABadLineThatGetsSlower)
{
    cNetworkTable table;
    Game_LocalPlayer()->extras &= ~EXTRA_COLLISIONS;
    Game_SetPlayerCar(Game_LocalPlayer(), "Cinder");
    table.Host();
    std::optional<cLossyLink> link(std::in_place, T_LINK_FAULTS{.loss = 0.1, .delay = 20, .jitter = 20}, cSteppedClock::Now);
    table.eachFrame = [&] { link->Deliver(); };
    cRemote& bob    = table.Admit("Bob", "Cinder", "Ember");
    table.StartRace();

    cCar *original = Game_LocalPlayer()->car, *copy = bob.Player()->car;
    Game_SwitchCarToAutopilot(Game_LocalPlayer(), true);
    uint32_t   frame = 0;
    const auto step  = [&]
    {
        table.Run(1);
        if (++frame % 2 == 0)
            bob.SendState(StateOf(original));
    };
    for (int catchingUp = 0; catchingUp < 120; ++catchingUp)
        step();
    link.emplace(T_LINK_FAULTS{.loss = 0.1, .delay = 120, .jitter = 20}, cSteppedClock::Now);

    const float nearFinish = original->autopilot.mainTrack->length - 150.0f;
    float       sum = 0, farthest = 0, largestJump = 0, topSpeed = 0;
    int         boosting = 0;
    for (frame = 0; original->autopilot.mRaceTotLen < nearFinish && frame < 100 * 60;)
    {
        const fvector copyBefore = copy->body->mQ, originalBefore = original->body->mQ;
        step();
        const fvector copyStep = copy->body->mQ - copyBefore, originalStep = original->body->mQ - originalBefore;
        const float   distance = FDist(&copy->body->mQ, &original->body->mQ);
        sum += distance;
        farthest    = std::max(farthest, distance);
        largestJump = std::max(largestJump, FDist(&copyStep, &originalStep));
        topSpeed    = std::max(topSpeed, original->ForwardSpeed());
        boosting += copy->jet.jetThrottle > 0;
    }
    printf("Off by %.2f m on average, %.2f m at most; a step differs by %.2f m at most from the true one, of up to %.2f m\n",
           sum / static_cast<float>(frame), farthest, largestJump, topSpeed / 60);
    EXPECT_LT(sum / static_cast<float>(frame), 0.15f);
    EXPECT_LT(farthest, 4.0f);
    EXPECT_LT(largestJump, 0.7f);
    EXPECT_GT(boosting, 10 * 60) << "the others see its flames";

    // The line stalls until the finish, and then delivers in a burst.
    std::vector<std::vector<uint8_t>> held;
    for (; !IsRaceOverFor(original) && frame < 100 * 60; ++frame)
    {
        table.Run(1);
        held.push_back(StateOf(original));
    }
    EXPECT_TRUE(IsRaceOverFor(original));
    for (const std::vector<uint8_t>& state : held)
    {
        bob.SendState(state);
        if (++frame % 8 == 0)
            table.Run(1);
    }
    for (int late = 0; late < 30; ++late)
        step();
    EXPECT_EQ(std::pair(copy->race.mOnLap, copy->race.mLapBest), std::pair(original->race.mOnLap, original->race.mLapBest));

    // A blow that was over when the others heard of it.
    constexpr size_t           acceleration = 44 + 64 + 24;     // bytes into the state
    const fvector              blow         = original->body->mDQ * -20.0f;
    std::vector<uint8_t>       struck       = StateOf(original);
    memcpy(&struck[acceleration], &blow, sizeof(blow));
    for (int copies = 0; copies < 5; ++copies)     // the line may lose some
        bob.SendState(struck);
    table.Run(20);
    EXPECT_NEAR(copy->ForwardSpeed(), original->ForwardSpeed(), 8.0f);

    // The host has seen enough to believe his finish to the millisecond.
    const auto time = static_cast<uint32_t>(original->race.mRaceTime);
    bob.Send(NET_EVENT_FINISH_RACE, {time});
    table.Run(60);
    EXPECT_EQ(table.Order(), "Ann " + std::to_string(time) + ", Bob " + std::to_string(time) + ", ");
}

static std::vector<uint8_t> StateAt(cCar* car, const fvector& place, const fvector& velocity)
{
    constexpr size_t     position = 44 + 64;      // bytes into the state
    const fvector        motion[] = {place, velocity};
    std::vector<uint8_t> state    = StateOf(car);
    memcpy(&state[position], motion, sizeof(motion));
    return state;
}

// The truck could have driven that far since its last state, but that one is from before the start.
TEST(RemoteTruck, GainsNoLeadByItsSilenceInTheCountdown)
{
    cNetworkTable table;
    table.Host();
    cRemote& bob = table.Admit("Bob");
    table.StartRace();
    cCar*               car = bob.Player()->car;
    float               aside;
    const T_TRACK*      track = car->autopilot.mainTrack;
    const T_TRACK_INFO* grid  = FindClosestTrackPoint(car->body->mQ, track, &aside);
    table.Run(1);
    bob.SendState(StateAt(car, FindPointAtDistance(track, grid, 100)->position, {}));
    table.Run(2);
    EXPECT_LT(NetworkGame.members[bob.Player()->netId].seen.distance, 10.0f);
}

// Bob's machine tells the others late where he was stopped. Until then his states go on through the truck before him.
TEST(RemoteTruck, PushesAStandingOneNoHarderThanHeCame)
{
    constexpr float speed = 20.0f, start = 90.0f, contact = 7.0f;      // m/s and metres
    cNetworkTable table;
    table.Host();
    cLossyLink link({.delay = 100}, cSteppedClock::Now);
    table.eachFrame = [&] { link.Deliver(); };
    cRemote& bob = table.Admit("Bob", "Anvil", "Red");
    table.StartRace();

    cCar*         own     = Game_LocalPlayer()->car;
    const fvector home    = own->body->mQ;
    const fvector forward = AxisOf(own->body->worldMatrix, 1) * -1.0f;
    for (float distance = start; distance > contact; distance -= speed / 30)
    {
        bob.SendState(StateAt(own, home - forward * distance, forward * speed));
        table.Run(2);
    }
    table.Run(30);
    EXPECT_GT(own->ForwardSpeed(), speed * 0.3f);
    EXPECT_LT(own->ForwardSpeed(), speed * 0.8f);
}

// Bob's machine hasn't seen the blow: his states draw his truck back into the one that struck it, and the two are pushed apart again.
TEST(RemoteTruck, DamagesWhoStrikesItByThatBlowOnly)
{
    constexpr float speed = 15.0f, distance = 12.0f;       // m/s and metres
    cNetworkTable table;
    table.Host();
    cRemote& bob = table.Admit("Bob", "Anvil", "Red");
    table.StartRace();

    cCar *        own = Game_LocalPlayer()->car, *struck = bob.Player()->car;
    FMATRIX       place   = struck->body->worldMatrix;
    const fvector home    = PositionOf(place);
    const fvector forward = AxisOf(place, 1) * -1.0f;
    PositionOf(place) -= forward * distance;
    UpdateBody(own->body, &place);
    own->body->mDQ = forward * speed;
    for (int state = 0; state < 60; ++state)
    {
        bob.SendState(StateAt(struck, home, {}));
        table.Run(2);
    }
    EXPECT_GT(own->chassis.damage[DAMAGE_CHASSIS], 0.1f);
    EXPECT_LT(own->chassis.damage[DAMAGE_CHASSIS], 0.4f);
}

// A guest who sets his truck down behind the host's thirty times a second: from afar and close by in turns, always close by as if he had
// driven there, or nearer and nearer until he runs into it.
TEST(RemoteTruck, NeitherPushesNorWrecksWithASpeedAtWhichItHasNotCome)
{
    constexpr float fastest = 42.0f;        // m/s; it drives 33 by itself, and was pushed to 52
    using Way = std::tuple<int, int, int, float>;       // metres, and m/s faster than the host
    for (const auto& [far, near, step, faster] : {Way{30, 8, 22, 40}, {8, 8, 1, 40}, {6, 6, 1, 7}, {40, 0, 1, 40}})
    {
        cNetworkTable table;
        table.Host();
        cRemote& bob = table.Admit("Bob", "Anvil", "Red");
        table.StartRace();
        cCar* own = Game_LocalPlayer()->car;
        Game_SwitchCarToAutopilot(Game_LocalPlayer(), true);
        float topSpeed = 0;
        for (int state = 0; state < 30 * 15; ++state)
        {
            const fvector forward = AxisOf(own->body->worldMatrix, 1) * -1.0f;
            const auto    behind  = static_cast<float>(far - state * step % (far - near + step));
            bob.SendState(StateAt(own, own->body->mQ - forward * behind, own->body->mDQ + forward * faster));
            table.Run(2);
            topSpeed = std::max(topSpeed, FVectorNorm(&own->body->mDQ));
        }
        EXPECT_LT(topSpeed, fastest) << far << " to " << near << " m behind";
        EXPECT_LT(own->chassis.damage[DAMAGE_TOTAL], 2.0f) << "of 4, from " << far << " to " << near << " m behind";
    }
}

// On his own machine nothing is in his way.
TEST(RemoteTruck, ComesAwayFromWhatHoldsItHereOnly)
{
    constexpr float speed = 5.0f, start = 15.0f, end = 5.0f;        // m/s and metres
    cNetworkTable table;
    table.Host();
    cRemote& bob = table.Admit("Bob");
    table.StartRace();

    cCar*         own     = Game_LocalPlayer()->car;
    const FMATRIX home    = own->body->worldMatrix;
    const fvector forward = AxisOf(home, 1) * -1.0f;
    table.eachFrame = [&]
    {
        UpdateBody(own->body, &home);
        own->body->mDQ = {};
    };
    for (float distance = -start; distance < end; distance += speed / 30)
    {
        bob.SendState(StateAt(own, PositionOf(home) + forward * distance, forward * speed));
        table.Run(2);
    }
    const fvector original = PositionOf(home) + forward * end;
    EXPECT_LT(FDist(&bob.Player()->car->body->mQ, &original), 2.0f);
}

TEST(RemoteTruck, TakesNoStateThatIsUnsoundOldOrAnothersTruck)
{
    cNetworkTable table;
    table.Host();
    cRemote &bob = table.Admit("Bob"), &eve = table.Admit("Eve");
    table.StartRace();
    cCar*         car  = bob.Player()->car;
    const fvector home = car->body->mQ;

    // A state that would lift the truck by 30 m, with one of its words replaced.
    constexpr size_t time = 12, matrix = 44, position = matrix + 64;       // bytes into it
    const auto       lifted = [&](size_t at, auto word)
    {
        std::vector<uint8_t> state  = StateOf(car);
        const float          height = home.z + 30;
        memcpy(&state[position + 8], &height, sizeof(height));
        memcpy(&state[at], &word, sizeof(word));
        return state;
    };
    const auto isAtHome = [&] { return table.Run(3), FDist(&car->body->mQ, &home) < 1.0f; };

    for (size_t at = matrix - 4; at < position + 64; at += 4)
        for (const float value : {NAN, INFINITY, 1e30f})
        {
            bob.SendState(lifted(at, value));
            ASSERT_TRUE(isAtHome()) << at << " " << value;
        }
    bob.SendState(lifted(time, 0u));
    bob.SendState(lifted(StateOf(car).size() - 4, NetworkGame.run - 1));
    const std::vector<uint8_t> sound = lifted(time, NetworkClock());
    CNetObject                 inBobsName;
    inBobsName.AttachBuffer(sound.data(), sound.size());
    eve.session.SendInGameObjectToOthers(inBobsName);
    EXPECT_TRUE(isAtHome());

    bob.SendState(lifted(time, NetworkClock()));
    EXPECT_FALSE(isAtHome());
}

TEST(RemoteTruck, ShowsALatecomerTheTimeInItsLap)
{
    cNetworkTable table;
    table.Host();
    cRemote& bob = table.Admit("Bob");
    table.StartRace();
    cCar* original = Game_LocalPlayer()->car;
    for (const auto& [lap, time] : {std::pair(2, 50000u), std::pair(3, 5000u)})     // he can't see lap 2 end: some checkpoints are missing
    {
        original->race.mOnLap      = lap;
        original->race.mCurrentLap = time;
        bob.SendState(StateOf(original));
        table.Run(3);
        EXPECT_NEAR(bob.Player()->car->race.mCurrentLap, time, 100.0);
    }
}

// Though they have scraped along each other all the way, his machine still sends, and then he leaves: the replay shows what was seen.
// Opened from its file it still ranks only the two.
TEST(RemoteTruck, GoesItsWayAgainInTheReplay)
{
    cNetworkTable table("-NUMAI 2");
    table.Host();
    cRemote& bob = table.Admit("Bob", "Anvil", "Red");
    table.StartRace();
    cCar *      own = Game_LocalPlayer()->car, *copy = bob.Player()->car;
    const auto  sendBeside = [&] { bob.SendState(StateAt(own, own->body->mQ + AxisOf(own->body->worldMatrix, 0) * 2.6f, own->body->mDQ)); };
    Game_SwitchCarToAutopilot(Game_LocalPlayer(), true);
    std::map<uint32_t, std::pair<fvector, fvector>> seen;
    for (int frame = 0; frame < 20 * 60; ++frame)
    {
        table.Run(1);
        if (frame % 2 == 0)
            sendBeside();
        if (frame > 60)     // it stood beside him on the grid
            seen[_GameBase.race.frameCounter] = {own->body->mQ, copy->body->mQ};
    }
    {
        const cSemaphoreLock lock(&_ExecBase.control);
        Game_NetworkRaceEnd();
    }
    const fvector home = copy->body->mQ;
    Game_PlayWorldReplay();
    float farthest = 0;
    for (int frame = 0; frame < 18 * 60; ++frame)
    {
        if (frame == 9 * 60)
            bob.Leave();
        table.Run(1);
        sendBeside();
        if (const auto then = seen.find(_GameBase.race.frameCounter); then != seen.end())
            farthest = std::max({farthest, FDist(&then->second.first, &own->body->mQ), FDist(&then->second.second, &copy->body->mQ)});
    }
    EXPECT_LT(farthest, 0.3f);
    Game_EndWorldReplay();
    EXPECT_LT(FDist(&home, &copy->body->mQ), 0.1f);

    const cSemaphoreLock lock(&_ExecBase.display);
    const std::string    file = Game_GetReplayPath("Race");
    MakeEntireDirectory(Game_GetReplayFolder());
    ASSERT_TRUE(Game_SaveReplayFile(file.c_str()));
    Game_LeaveRace();
    ASSERT_TRUE(Game_PlaySavedReplay(file.c_str(), false));
    cGameScope::Pass();
    EXPECT_EQ(GameLink.racingCars, 2u);
}
