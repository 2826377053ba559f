// Whether a person can drive these trucks: a beginner with a new player's settings, alone on each circuit.
#include <gtest/gtest.h>

#include <numbers>

#include "support/game_scope.h"
#include "vehicles/car.h"

namespace
{
// What the driver wants of the truck.
struct T_INTENT
{
    float curvature = 0;        // of the way to the place he steers at, in 1/m; positive to the right
    float speed = 0;            // m/s that he lacks; negative when he is too fast
};

// A beginner keeps to the middle of the road, looks a second ahead, and needs a quarter of a second to act on what he sees.
class cBeginner
{
public:
    explicit cBeginner(const cCar* truck) : m_truck(truck), m_track(truck->autopilot.track) {}

    T_INTENT Drive()
    {
        m_seen.push_back(See());
        const T_INTENT intent = m_seen.front();
        if (m_seen.size() > REACTION * STEPS_PER_SECOND)
            m_seen.pop_front();
        return intent;
    }

private:
    static constexpr float REACTION = 0.25f;        // seconds
    static constexpr float SIDEWAYS = 5, BRAKING = 4;       // m/s^2 that he dares

    const T_TRACK_INFO& Ahead(float distance) const
    {
        return *FindPointAtDistance(m_track, m_truck->autopilot.point, m_truck->autopilot.mS + distance);
    }

    static float BearingOf(const fvector& way) { return std::atan2(way.y, way.x); }
    static float Turn(float from, float to) { return std::remainder(from - to, 2 * std::numbers::pi_v<float>); }

    float SafeSpeed() const
    {
        constexpr float sight = 200, chord = 12, fastest = 60;
        float           safe = fastest;
        for (float distance = 0; distance < sight; distance += chord)
        {
            const float bend = std::fabs(Turn(BearingOf(Ahead(distance).direction), BearingOf(Ahead(distance + 2 * chord).direction))) /
                               (2 * chord);
            const float there = bend > 0 ? SIDEWAYS / bend : fastest * fastest;
            safe = std::min(safe, std::sqrt(there + 2 * BRAKING * distance));
        }
        return safe;
    }

    // The beginner counts on the truck going on as it does until he acts.
    T_INTENT See() const
    {
        constexpr float lookAhead = 0.9f, nearest = 8;
        const T_RIGID_BODY& body = *m_truck->body;
        const float   speed = m_truck->ForwardSpeed();
        const fvector place = body.mQ + body.mDQ * REACTION;
        const float   heading = BearingOf(-AxisOf(body.worldMatrix, 1)) + body.mLocalRotVel.z * REACTION;
        const fvector way = Ahead(std::max(speed * lookAhead, nearest) + speed * REACTION).position - place;
        return {2 * std::sin(Turn(heading, BearingOf(way))) / std::hypot(way.x, way.y), SafeSpeed() - speed};
    }

    const cCar*          m_truck;
    const T_TRACK*       m_track;
    std::deque<T_INTENT> m_seen;
};

// How far he turns the wheel for that: he has learned that a truck needs more of it the faster it goes.
float WheelFor(const cCar* truck, float curvature)
{
    constexpr float lock = 0.42f, wheelBase = 3.8f, heavySpeed = 25;
    const float     share = truck->ForwardSpeed() / heavySpeed;
    const float     angle = std::fabs(curvature) * wheelBase * (1 + share * share) / lock;
    return std::copysign(std::pow(std::min(angle, 1.0f), 1 / 2.4f), curvature);
}

// Fingers on the arrows, which tap no quicker than five times a second.
class cKeys
{
public:
    explicit cKeys(cGameScope* game) : m_game(game) {}

    void Follow(const cCar* truck, const T_INTENT& intent)
    {
        constexpr float keyRate = 0.1f, closeEnough = 0.06f, tooFast = -1.5f;
        m_wheel += (static_cast<float>(m_steer.held) - m_wheel) * keyRate;      // he feels how far a press has turned it
        const float more = WheelFor(truck, intent.curvature) - m_wheel;
        Press(&m_steer, (more > closeEnough) - (more < -closeEnough), SCAN_LEFT, SCAN_RIGHT);
        Press(&m_pedal, (intent.speed > 0) - (intent.speed < tooFast), SCAN_DOWN, SCAN_UP);
    }

private:
    struct T_FINGERS
    {
        int held = 0;           // -1 and 1: one key of the pair
        int frames = 0;
    };

    void Press(T_FINGERS* fingers, int wanted, uint8_t minus, uint8_t plus)
    {
        constexpr int shortest = 6;
        if (++fingers->frames < shortest || wanted == fingers->held)
            return;
        *fingers = {wanted};
        m_game->Hold(minus, wanted < 0);
        m_game->Hold(plus, wanted > 0);
    }

    cGameScope* m_game;
    T_FINGERS   m_steer, m_pedal;
    float       m_wheel = 0;
};

// A thumb on the stick and fingers on the triggers, which take a moment to get there.
class cPad
{
public:
    explicit cPad(cGameScope* game) : m_game(game) {}

    void Follow(const cCar* truck, const T_INTENT& intent)
    {
        constexpr float thumb = 0.2f, pressure = 0.5f;
        m_stick += (WheelFor(truck, intent.curvature) - m_stick) * thumb;
        const auto trigger = [](float share) { return static_cast<int32_t>(std::clamp(share, 0.0f, 1.0f) * CONTROLLER_AXIS_MAXIMUM); };
        auto& axes = m_game->machine.units[0].state.axes;
        axes[0] = trigger((1 + m_stick) / 2);
        axes[2] = trigger(-pressure * intent.speed);
        axes[5] = trigger(pressure * intent.speed);
    }

private:
    cGameScope* m_game;
    float       m_stick = 0;
};

struct HandDriving : testing::TestWithParam<int>
{
    // Now and then somebody knocks the truck's tail aside, which he has to catch.
    template <class Hands>
    void DriveARace(const char* device) const
    {
        constexpr uint32_t betweenKnocks = 20 * STEPS_PER_SECOND;
        constexpr float    knock = 0.6f;            // rad/s
        constexpr float    kerb = 7.7f;             // metres from the road's middle to its outer edge
        constexpr uint32_t slowest = 100'000;       // milliseconds: in reach of the opponents of an easy race

        const cGameInstallation installation;
        cGameScope game(installation, "-NUMAI 0 -MODE 1 -LAPS 2 -TRACK " + std::to_string(GetParam()), DisplayBackend::Null, "1024x768x32",
                        {{.name = "Pad", .kind = ControllerKind::Pad}});
        Game_SetPlayerDevice(Game_LocalPlayer(), device);
        static int respawns;
        respawns = 0;
        GameLink.carPlaced = [](cCar*) { ++respawns; };

        const cCar* truck = Game_LocalPlayer()->car;
        cBeginner   driver(truck);
        Hands       hands(&game);
        float       widest = 0;
        for (uint32_t frames = 1; frames < 250 * STEPS_PER_SECOND && !IsRaceOverFor(truck); ++frames)
        {
            hands.Follow(truck, driver.Drive());
            game.Drive(1);
            if (truck->autopilotDrives)             // up to the line
                continue;
            widest = std::max(widest, std::fabs(truck->autopilot.mT));
            if (frames % betweenKnocks == 0)
                truck->body->mLocalRotVel.z += frames / betweenKnocks % 2 ? knock : -knock;
        }
        EXPECT_TRUE(IsRaceOverFor(truck));
        EXPECT_EQ(respawns, 0);
        EXPECT_LT(widest, kerb);
        EXPECT_LT(truck->race.mLapBest, slowest);
    }
};
}

INSTANTIATE_TEST_SUITE_P(On, HandDriving, testing::Values(1, 2), [](const auto& info) { return info.param == 1 ? "Ridge" : "Tarn"; });

TEST_P(HandDriving, ABeginnerRacesWithKeys)
{
    DriveARace<cKeys>("Keyboard");
}

TEST_P(HandDriving, ABeginnerRacesWithAPad)
{
    DriveARace<cPad>("Pad");
}
