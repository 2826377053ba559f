// Guests whose programs say of their trucks what no truck does, against the real physics of the host's machine.
#include "online/network_table.h"

namespace
{
constexpr float STATE_TIME = 1.0f / 30;     // seconds

struct T_CLAIM
{
    FMATRIX pose;
    fvector velocity;
    fvector acceleration;
    fvector localRotVel;
};

// What the guest says of his truck, by where the host's is, and by the seconds since the start.
using T_GUEST = std::function<T_CLAIM(const T_RIGID_BODY& host, float time)>;

// Metres and m/s from the host's truck: to the left, ahead and up.
T_CLAIM Beside(const T_RIGID_BODY& host, const fvector& place, const fvector& faster = {})
{
    const auto toWorld = [&](const fvector& v)
    {
        return AxisOf(host.worldMatrix, 0) * v.x - AxisOf(host.worldMatrix, 1) * v.y + AxisOf(host.worldMatrix, 2) * v.z;
    };
    T_CLAIM claim{host.worldMatrix, host.mDQ + toWorld(faster), {}, {}};
    PositionOf(claim.pose) += toWorld(place);
    return claim;
}

T_CLAIM Spinning(T_CLAIM claim)
{
    claim.localRotVel.z = 49;
    return claim;
}

T_CLAIM Across(T_CLAIM claim)
{
    std::swap(AxisOf(claim.pose, 0), AxisOf(claim.pose, 1));
    AxisOf(claim.pose, 0) *= -1.0f;
    return claim;
}

// Drives at the host with a motor's power, and no contact stops him.
T_GUEST Rams()
{
    return [place = fvector{}, velocity = fvector{}](const T_RIGID_BODY& host, float time) mutable
    {
        constexpr float power = 8.0f * STATE_TIME, eagerness = 3.0f;        // m/s for each state; m/s for each metre
        if (time == 0)
            place = host.mQ + AxisOf(host.worldMatrix, 0) * 6.0f;
        const fvector wanted = host.mDQ + (host.mQ - place) * eagerness - velocity;
        velocity += wanted * std::min(power / std::max(FVectorNorm(&wanted), power), 1.0f);
        place += velocity * STATE_TIME;
        T_CLAIM claim = Beside(host, {});
        PositionOf(claim.pose) = place;
        claim.velocity         = velocity;
        return claim;
    };
}

struct T_HOSTILE
{
    const char* name;
    T_GUEST     says;
};

const T_HOSTILE HOSTILE[] = {
    {"JumpsToAndFro", [](const auto& host, float time)
                      { return Beside(host, {0, std::fmod(time, 0.2f) < 0.1f ? 8.0f : -8.0f, 0}, {0, 60, 0}); }},
    {"SitsOnTheRoof", [](const auto& host, float) { return Beside(host, {0, 0, 1.5f}); }},
    {"SpinsBeside",   [](const auto& host, float) { return Spinning(Beside(host, {3, 0, 0})); }},
    {"Rams",          Rams()},
    {"LeapsAside",    [](const auto& host, float time) { return Beside(host, {std::fmod(time, 1.5f) < 0.3f ? 1.5f : 3.5f, 0, 0}); }},
    {"StandsInHim",   [](const auto& host, float) { return Beside(host, {}, {0, 7, 0}); }},
    {"Sways",         [](const auto& host, float time)
                      { return Beside(host, {2.6f + std::cos(time * 4) * 1.2f, 0, 0}, {std::sin(time * 4) * -4.8f, 0, 0}); }},
    {"Lifts",         [](const auto& host, float) { return Beside(host, {0, 0, -1.5f}, {0, 0, 10}); }},
    {"ComesFromAhead", [](const auto& host, float time)
                       { return Beside(host, {0, 25 + std::cos(time * 2) * 35, 0}, {0, std::sin(time * 2) * -70, 0}); }},
    {"StandsAcross",  [](const auto& host, float) { return Across(Beside(host, {0, 4, 0})); }},
};

void Send(cRemote& guest, cCar* host, const T_CLAIM& claim)
{
    constexpr size_t     pose     = 44;        // bytes into the state, column by column; the other vectors follow it
    const fvector        motion[] = {PositionOf(claim.pose), claim.velocity, claim.acceleration, claim.localRotVel};
    std::vector<uint8_t> state    = StateOf(host);
    FMATRIX              columns;
    TransposeFMatrix(&claim.pose, &columns);
    memcpy(&state[pose], &columns, sizeof(columns));
    memcpy(&state[pose + sizeof(claim.pose)], motion, sizeof(motion));
    guest.SendState(state);
}

// Metres that the host's autopilot gets in a minute. The race's own count begins anew at the line.
float DriveBeside(const T_GUEST& guest)
{
    constexpr float arrival = 3;        // seconds, in which the guest comes over from his place on the grid
    cNetworkTable   table;
    table.Host();
    cRemote& bob = table.Admit("Bob", "Anvil", "Red");
    table.StartRace();
    cCar* own = Game_LocalPlayer()->car;
    Game_SwitchCarToAutopilot(Game_LocalPlayer(), true);
    float         way   = 0;
    const fvector apart = bob.Player()->car->body->mQ - own->body->mQ;
    for (int state = 0; state < 60 * 30; ++state)
    {
        if (guest)
        {
            const float time  = static_cast<float>(state) * STATE_TIME;
            T_CLAIM     claim = guest(*own->body, time);
            PositionOf(claim.pose) += apart * std::max(1 - time / arrival, 0.0f);
            Send(bob, own, claim);
        }
        table.Run(2);
        way += own->ForwardSpeed() * STATE_TIME;
    }
    return way;
}

class HostileGuest : public testing::TestWithParam<T_HOSTILE>
{
};
}

TEST_P(HostileGuest, CostsTheHostNoMoreThanATenthOfHisWay)
{
    static const float alone = DriveBeside(nullptr);
    const float        way   = DriveBeside(GetParam().says);
    printf("%s: %.0f m, alone %.0f m\n", GetParam().name, way, alone);
    EXPECT_GT(way, alone * 0.9f);
}

INSTANTIATE_TEST_SUITE_P(Truck, HostileGuest, testing::ValuesIn(HOSTILE),
                         [](const auto& tested) { return std::string(tested.param.name); });
