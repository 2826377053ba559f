// Bodies and contacts by themselves.
#include <limits>

#include "exec/exec_context.h"
#include "exec/script/script.h"
#include "support/physics_scene.h"
#include "vision/scene/material.h"

// A body that belongs to no scene, so that a test can integrate it alone, one substep at a time.
// The world must exist meanwhile; its second number is the room for contacts, which the tests of
// contacts fill up.
class Body : public cExecTest
{
protected:
    Body()
    {
        InitExec(&options);
        NewDynamicsWorld(2, 10);
        InitRigidBody(&body);
        SetBodyMass(&body, 1000);
    }
    ~Body() { KillDynamicsWorld(); }

    // The sums are cleared first, so that forces of an earlier substep don't count again. Called
    // without arguments, it lets the body move on freely.
    void Substep(const fvector& localForce = {}, const fvector& localTorque = {})
    {
        ClearBodySums(&body);
        body.force = localForce;
        body.torque = localTorque;
        IntegrateBody(&body);
    }

    T_RIGID_BODY body;
};

TEST_F(Body, SpeedGrowsByTheMeanOfOldAndNewAcceleration)
{
    // 9810 N on 1000 kg give 9.81 m/s². The first substep of 1/240 s takes the mean of 0 and 9.81,
    // thus half of it; the second adds a full one, which makes one and a half.
    Substep({0, 0, -9810});
    EXPECT_FLOAT_EQ(body.mDQ.z, -9.81f / 240 / 2);
    Substep({0, 0, -9810});
    EXPECT_FLOAT_EQ(body.mDQ.z, -9.81f / 240 * 1.5f);
    // Speed is limited to 1000 along an axis, even when no force acts.
    body.mDQ.x = 1200;
    Substep();
    EXPECT_EQ(body.mDQ.x, 1000);
}

// A motion seat is fed with it also while the world stands.
TEST_F(Body, AStateBringsItsOwnAcceleration)
{
    Substep({1000, 0, 0});
    std::vector<uint8_t> state(BodyStateSize());
    cByteWriter          saved(state.data(), state.size());
    SaveBodyState(&body, saved);
    // A value that loading has to replace: the mean acceleration must come from the stored 1 m/s²
    // along x, and nothing of the 50 may remain.
    body.meanLocalAcceleration = {0, 50, 0};
    cByteReader stored(state.data(), state.size());
    LoadBodyState(&body, stored);
    EXPECT_FLOAT_EQ(body.meanLocalAcceleration.x, body.mDDQ.x);
    EXPECT_FLOAT_EQ(body.meanLocalAcceleration.y, 0);
}

// What tumbles freely keeps its energy, however fast it turns.
TEST_F(Body, TumblingNeitherSpeedsUpNorExplodes)
{
    // Three unequal sides give moments in the ratio 20 : 17 : 5. The fast spin below is about y,
    // the middle one, where a free body is unstable and the small spins about x and z grow into
    // tumbling.
    SetBodyBoxInertia(&body, 1, 2, 4);
    body.mFlags = BODY_AWAKE;
    const auto energy = [this]
    {
        // Twice the rotational energy; the missing half cancels out in the ratio below.
        const fvector& w = body.mLocalRotVel;
        return w.x * w.x * body.inertia.x + w.y * w.y * body.inertia.y + w.z * w.z * body.inertia.z;
    };
    for (const float speed : {5.0f, 10.0f, 25.0f, 50.0f})
    {
        ResetBodyMotion(&body);
        body.mLocalRotVel = {0.1f, speed, 0.1f};
        const float before = energy();
        // Ten seconds, at 240 substeps a second.
        for (int i = 0; i < 2400; ++i)
            Substep();
        EXPECT_NEAR(energy() / before, 1.0f, 0.1f) << speed << " rad/s";
    }
}

// A tenth of a second is 24 substeps. After the body has been woken the full count is needed
// again, so rest from before doesn't add up.
TEST_F(Body, SleepsAfterATenthOfASecondAtRest)
{
    const auto substepsUntilSleep = [this]
    {
        int count = 0;
        // The limit ends the loop if the body never falls asleep, and the comparison with 24 then
        // fails.
        for (; body.mFlags & BODY_AWAKE && count < 1000; ++count)
            Substep();
        return count;
    };
    EXPECT_EQ(substepsUntilSleep(), 24);
    body.mDQ.x = 0.2f;
    Substep();
    EXPECT_TRUE(body.mFlags & BODY_AWAKE) << "0.2 m/s wake it";
    body.mDQ.x = 0;
    EXPECT_EQ(substepsUntilSleep(), 24);
}

TEST_F(Body, OrientationSurvivesTheWayThroughAMatrix)
{
    for (int i = 0; i < 50; ++i)
    {
        FMATRIX matrix = *GetIdentityMatrix(), again;
        FMatMakeXYZRot(&matrix, 0.7f * i, 1.3f * i, 2.9f * i);
        const FQUATERNION quaternion = FMatrixToQuat(&matrix);
        // The matrices are compared, not the quaternions, since a quaternion and its negative
        // stand for the same rotation. The last check pins down which of the two signs the
        // identity gets.
        QuatToFMatrix(&quaternion, &again);
        for (int element = 0; element < 16; ++element)
            EXPECT_NEAR(again.m[element], matrix.m[element], 1e-5f) << i;
    }
    EXPECT_EQ(FMatrixToQuat(GetIdentityMatrix()).w, -1.0f);
}

// --- Targets of other machines

class RemoteBody : public Body
{
protected:
    RemoteBody() { body.mFlags |= BODY_REMOTE; }

    // A motion at rest, displaced along x alone.
    T_BODY_MOTION At(float x) const { return {{1, 0, 0, 0}, {x, 0, 0}, {}, {}, {}}; }
};

TEST_F(RemoteBody, ApproachesNearTargetsAndJumpsToFarOnes)
{
    // One substep covers a fifth of the 10 m to the first target, which makes 2 m. The second
    // target arrives before the first is taken and is dropped. The later one, 98 m away, is
    // reached in a single substep.
    SetBodyTargetState(&body, At(10), 0, 0);
    SetBodyTargetState(&body, At(500), 0, 0);
    Substep();
    EXPECT_FLOAT_EQ(body.mQ.x, 2.0f) << "the first target counts until it is taken";
    Substep();
    EXPECT_FLOAT_EQ(body.mQ.x, 2.0f) << "and it counts once";

    SetBodyTargetState(&body, At(100), 0, 1);
    Substep();
    EXPECT_FLOAT_EQ(body.mQ.x, 100.0f);
    EXPECT_FLOAT_EQ(body.stepBias, 2 * SUBSTEP_TIME) << "never more than that, whatever was sent";
}

TEST_F(RemoteBody, TargetWakesASleeper)
{
    body.mFlags &= ~BODY_AWAKE;
    SetBodyTargetState(&body, At(10), 0, 0);
    Substep();
    EXPECT_FLOAT_EQ(body.mQ.x, 2.0f);
}

// In a replay its truck would leap to where it was at the race's end, and its driver be taken to be there.
TEST_F(RemoteBody, ALoadedStateSetsOutForNoOtherTarget)
{
    std::vector<uint8_t> state(BodyStateSize());
    cByteWriter          writer(state.data(), state.size());
    // The state is saved with a target pending and loaded with another one pending. Following the
    // first would lead to 2 m, the second to 500 m; staying at 0 shows that loading drops both.
    SetBodyTargetState(&body, At(10), 0, 0);
    SaveBodyState(&body, writer);
    Substep();
    SetBodyTargetState(&body, At(500), 0, 0);
    cByteReader reader(state.data(), state.size());
    LoadBodyState(&body, reader);
    Substep();
    EXPECT_EQ(body.mQ.x, 0.0f);
}

TEST_F(RemoteBody, NonsenseIsIgnored)
{
    const float nan = std::numeric_limits<float>::quiet_NaN();
    // Broken position, orientation and spin, each in a motion of its own. As the first accepted
    // target counts, a single one let through would move the body or spoil its position.
    T_BODY_MOTION wrong[] = {At(nan), At(2e6f), At(std::numeric_limits<float>::infinity()), At(10), At(10)};
    wrong[3].orientation = {};
    wrong[4].localRotVel.z = nan;
    for (const T_BODY_MOTION& motion : wrong)
        SetBodyTargetState(&body, motion, 0, 0);
    SetBodyTargetState(&body, At(10), nan, 0);
    Substep();
    EXPECT_EQ(body.mQ.x, 0.0f);
}

// --- The script line

TEST_F(Body, ScriptLineGivesMassAndSize)
{
    // Puts the line into a script of one section held in memory and has the body's handlers read
    // it. The script is released at once; the body keeps the result.
    const auto read = [this](const char* line)
    {
        const std::string text = std::string("[Handlers]\r\n") + line + "\r\n";
        t_Script* script = OpenScript(line, 0, text.c_str(), static_cast<uint32_t>(text.size()));
        RegisterBodyHandlers(&body, script);
        RemoveResource(script);
    };
    read("BODY=5300,1.25,3,1.25,0,-0.2,0.85");
    EXPECT_EQ(body.mass, 5300);
    // The line gives half sizes: 3 and 1.25 are sides of 6 and 2.5 m, whose squares are 36 and
    // 6.25.
    EXPECT_FLOAT_EQ(body.inertia.x, 5300 * (36 + 6.25f) / 12);
    EXPECT_EQ(body.centreOfMass.z, 0.85f);

    // Both lines are refused and leave the earlier mass. With x and z both zero there is no
    // inertia about y; with x alone zero, as in the line after, each axis still has some.
    read("BODY=0,1,1,1,0,0,0");
    read("BODY=100,0,1,0,0,0,0");
    EXPECT_EQ(body.mass, 5300) << "no mass, no width";
    read("BODY=100,0,1,1,0,0,0");
    EXPECT_EQ(body.mass, 100) << "a plate can turn";
}

// --- Contacts

class Contacts : public Body
{
protected:
    Contacts()
    {
        SurfacePairs[SURFACE_METAL][SURFACE_ICE] = {.k_damp = 1000, .c_damp = 100, .k_lat = 10000};
        ice.surface = SURFACE_ICE;
        triangle.material = &ice;
        shape.SetOwner(&object);
        shape.SetMatrix(&body.worldMatrix);
        object.body = &body;
    }
    // The body is a member of the fixture, so the object lets go of it before being destroyed
    // itself.
    ~Contacts() { object.body = nullptr; }

    // The force on the body, which lies a metre deep or less and moves.
    fvector Solve(float depth, const fvector& velocity, float mass = 1000)
    {
        SetBodyMass(&body, mass);
        body.mDQ = velocity;
        FMATRIX frame = *GetIdentityMatrix();
        SolveContact(AddTriangleContact(&shape, &triangle, &frame, depth));
        return body.force;
    }

    cObject object{"Body"};
    cGeom   shape{0u};
    T_MATERIAL ice = {};
    T_COLLISION_TRIANGLE triangle = {};
};

TEST_F(Contacts, PushSlowAndRub)
{
    // Half a metre deep, the spring gives 1000 * 0.5 = 500. Coming in at 2 m/s adds 100 * 2 = 200;
    // going out, 60 of those 200 act. Friction stops at the spring's 500 although 10000 * 3 is far
    // more, and a tenth of the mass gets a tenth of the force.
    const struct { const char* what; float depth; fvector velocity; float mass; fvector force; } cases[] = {
        {"spring", -0.5f, {}, 1000, {0, 0, 500}},
        {"damped on its way in", -0.5f, {0, 0, -2}, 1000, {0, 0, 700}},
        {"less on its way out", 0, {0, 0, 2}, 1000, {0, 0, -60}},
        {"friction as strong as the spring", -0.5f, {3, 0, 0}, 1000, {-500, 0, 500}},
        {"none without a spring", 0, {3, 0, 0}, 1000, {}},
        {"light bodies are pushed less", -0.5f, {}, 100, {0, 0, 50}},
    };
    for (const auto& c : cases)
    {
        const fvector force = Solve(c.depth, c.velocity, c.mass);
        EXPECT_LT(FDist(&force, &c.force), 0.01f) << c.what << ": " << force.x << " " << force.y << " " << force.z;
    }
}

TEST_F(Contacts, FullTableDropsTheRest)
{
    const FMATRIX frame = *GetIdentityMatrix();
    // Ten contacts are what the fixture's world has room for. The eleventh is refused by a null
    // result, whichever of the two functions adds it.
    for (int i = 0; i < 10; ++i)
        EXPECT_TRUE(AddTriangleContact(&shape, &triangle, &frame, 0));
    EXPECT_FALSE(AddTriangleContact(&shape, &triangle, &frame, 0));
    EXPECT_FALSE(AddContact(&shape, &shape, &frame, 0));
}
