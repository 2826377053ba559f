// The engine of a vehicle, from the first touch of the throttle to the rev limiter.
#include "dynamics/dynamics.h"
#include "exec/exec_context.h"
#include "exec/script/script.h"

class Engine : public cExecTest
{
protected:
    Engine()
    {
        InitExec(&options);
        NewDynamicsWorld(2, 10);
        InitEngineParams(&engine);
        ResetEngine(&engine);
        engine.middleRpm = 5000;
        engine.idleTorque = 100;
        engine.middleTorque = 300;
        engine.maxTorque = 200;
    }
    ~Engine() { KillDynamicsWorld(); }

    void Start()
    {
        while (engine.mState != ENGINE_RUNNING)
            UpdateEngine(&engine, 255, 0);
    }

    T_ENGINE engine;
};

TEST_F(Engine, IgnitesAndThenRuns)
{
    for (int i = 0; i < 89; ++i)
    {
        UpdateEngine(&engine, 255, 0);
        ASSERT_EQ(engine.mRpm, 0);
        ASSERT_EQ(engine.mTorque, 0.0f);
    }
    UpdateEngine(&engine, 0, 0);
    EXPECT_EQ(engine.mState, ENGINE_RUNNING) << "without throttle too";
    EXPECT_EQ(engine.mRpm, 1000);
}

TEST_F(Engine, TorqueFollowsItsCurve)
{
    const auto friction = [](int32_t rpm) { return 1.0f + 0.88f * (rpm * 0.001f) * (rpm * 0.001f); };
    const struct { int32_t rpm; float torque; } curve[] = {{500, 50}, {1000, 100}, {3000, 200}, {5000, 300}, {7500, 250}, {10000, 200}};
    for (const auto& [rpm, torque] : curve)
    {
        EXPECT_NEAR(EngineTorque(&engine, 255, rpm, 0), torque, 0.01f) << rpm;
        EXPECT_NEAR(EngineTorque(&engine, 255, rpm, 1), 2 * torque, 0.01f) << rpm << " with full boost";
        EXPECT_NEAR(EngineTorque(&engine, 0, rpm, 1), -friction(rpm), 0.01f) << rpm << " without throttle";
    }
    EXPECT_NEAR(EngineTorque(&engine, 255, 10001, 0), -friction(10001), 0.01f);
    EXPECT_EQ(EngineMaxValue(&engine), 600.0f);
}

// The sliders of the vehicle editor reach these.
TEST_F(Engine, EmptySectionsOfTheCurveDoNoHarm)
{
    engine.type = ENGINE_JET;
    engine.idleRpm = 0;
    engine.middleRpm = engine.maxRpm = 0;
    engine.inertia = 0;
    Start();
    UpdateEngine(&engine, 255, 10);
    AccelerateEngine(&engine, 1);
    EXPECT_TRUE(std::isfinite(engine.mTorque) && std::isfinite(engine.mBoost) && std::isfinite(engine.temperature));
    EXPECT_EQ(EngineTorque(&engine, 255, 0, 0), 100.0f);
}

TEST_F(Engine, LimiterCutsTheIgnition)
{
    Start();
    UpdateEngineCutoff(&engine, 12000);
    EXPECT_EQ(engine.mRpm, 10100) << "without a limiter";

    engine.limiterMargin = 500;
    engine.mRpm = 9600;
    UpdateEngineCutoff(&engine, 9700);
    EXPECT_EQ(engine.mRpm, 9500);
    for (int i = 0; i < 4; ++i)
    {
        UpdateEngine(&engine, 255, 0);
        EXPECT_LT(engine.mTorque, 0) << i;
    }
    UpdateEngine(&engine, 255, 0);
    EXPECT_GT(engine.mTorque, 0);
}

TEST_F(Engine, SettingsSurviveTheWayThroughAScript)
{
    const std::string path = options.systemPath + std::string("Truck.ini");
    std::ofstream(m_folder / "Truck.ini") << "[Handlers]\r\nMOTOR=1,1000,1500,2600,120,60,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,"
                                             "3,12,6,2300,2750,2150,1,0.8,0.008333\r\n";
    t_Script* script = OpenScript(path.c_str());
    RegisterEngineHandlers(&engine, script, "MOTOR");
    EXPECT_EQ(engine.maxTorque, 2150);
    EXPECT_EQ(engine.ignitionSteps, 192);
    EXPECT_EQ(engine.mCutDelay, 2) << "two substeps, in six decimals";

    StartWriteScript(script, "Handlers");
    WriteEngineSection(&engine, script, "MOTOR");
    EXPECT_TRUE(FinishWriteScript(script));
    RemoveResource(script);

    const T_ENGINE before = engine;
    InitEngineParams(&engine);
    script = OpenScript(path.c_str());
    RegisterEngineHandlers(&engine, script, "MOTOR");
    RemoveResource(script);
    EXPECT_EQ(memcmp(&engine, &before, sizeof engine), 0);
}

TEST_F(Engine, StateIsWhatReplaysExpect)
{
    EXPECT_EQ(EngineStateSize(), 36u);
    EXPECT_EQ(BodyStateSize(), 88u);
}

// --- Media

TEST(Media, DragByTheKindOfFlow)
{
    const fvector x = {1, 0, 0};
    EXPECT_FLOAT_EQ(FluidDrag(cLiquid(), x, 2, 0.5f).x, -0.018281832f);
    EXPECT_FLOAT_EQ(FluidDrag(cGas(), x, 0.001f, 0.1f).x, 4.35896e-6f);
    EXPECT_GT(FluidDrag(cGas(), x, 0.01f, 0.1f).x, 0);
    EXPECT_EQ(FluidDrag(cFluid(), x, 2, 0.5f).x, 0);
}
