// Smoke, dust, sparks, fire and tyre marks, on a track.
#include <gtest/gtest.h>

#include "vehicles/car/car_test_tools.h"

namespace
{
// Lets a truck roll, brake, slide and burn on a track and counts what it leaves behind: live
// elements of a named particle system, and quads of tyre marks. Most effects arise while the
// ground runs; a few tests call the truck's effects directly to set the exact force or throttle.
// Counts include what is still alive from earlier steps, so later checks build on earlier ones or
// clear the system first.
class CarEffects : public testing::Test
{
protected:
    CarEffects()
    {
        ApplyFuncToObjectTree(&ground.scene->root, [this](t_object* object)
        {
            if (object->collisionType == COLLISION_MESH)
                CreateTireMarks(ground.scene, object, GetDefaultMaterial(), 100);
        });
        // The truck settles on its wheels before a test begins.
        ground.Run(1);
    }

    uint32_t Bursts(const char* system) const
    {
        return static_cast<t_Particule_base*>(FindNode(ground.scene->particles->head, system))->liveElements;
    }

    uint32_t MarkQuads() const
    {
        // The marks lie in the last vertex table of an object, and two triangles make one quad.
        // They are updated first, or the latest ones would be missing.
        uint32_t faces = 0;
        UpdateTireMarks(ground.scene);
        ApplyFuncToObjectTree(&ground.scene->root, [&faces](t_object* object)
        {
            faces += object->tireMarks ? static_cast<t_vt*>(object->vertexTables->tailPred)->faceCount : 0;
        });
        return faces / 2;
    }

    void Drive(float kmh, uint8_t brake, float seconds)
    {
        SetCarSpeed(truck, kmh / 3.6f);
        truck->device.record.mBrake = brake;
        ground.Run(seconds);
    }

    cProvingGround ground{{.track = "Ridge"}};
    cCar*          truck = ground.AddTruckOnGrid("Anvil", 15);
};

TEST_F(CarEffects, OnlyTyresThatSlideSmokeAndLeaveMarks)
{
    Drive(70, 0, 1);
    EXPECT_EQ(Bursts("TyreSmoke") + MarkQuads(), 0u);

    GameLink.tyreMarks = false;
    Drive(70, 255, 1);
    EXPECT_GT(Bursts("TyreSmoke"), 0u);
    EXPECT_EQ(MarkQuads(), 0u);

    GameLink.tyreMarks = true;
    Drive(70, 255, 1.5f);
    EXPECT_GT(MarkQuads(), 4u);
    EXPECT_LE(Bursts("TyreSmoke"), GameLink.particleBudget + 1);
}

TEST_F(CarEffects, LooseGroundIsWhirledUpAboveWalkingPace)
{
    // The road borrows the particles of gravel, so that the track's asphalt whirls up dust.
    T_SURFACE_PAIR& road = SurfacePairs[SURFACE_RUBBER][SURFACE_ASPHALT];
    road.particles = SurfacePairs[SURFACE_RUBBER][SURFACE_GRAVEL].particles;
    road.particleFlags = SurfacePairs[SURFACE_RUBBER][SURFACE_GRAVEL].particleFlags;
    Drive(15, 0, 1);
    EXPECT_EQ(Bursts("GravelDust"), 0u);
    Drive(40, 0, 0.5f);
    const uint32_t bursts = Bursts("GravelDust");
    EXPECT_GT(bursts, 15u);

    road.particles = 99;
    Drive(40, 0, 0.5f);
    EXPECT_EQ(Bursts("GravelDust"), bursts);
}

TEST_F(CarEffects, OnlyAHardKnockStrikesSparks)
{
    const T_CONTACT wall = {.firstSurface = SURFACE_METAL, .secondSurface = SURFACE_BARRIER, .frame = *GetIdentityMatrix()};
    // The limit lies between 4.9 and 5.1 per substep. The weaker knock comes first, as a burst
    // stays in the count.
    for (const auto& [impulse, bursts] : {std::pair{4.9f, 0u}, {5.1f, 1u}})
    {
        truck->effects.EmitCollisionParticles(wall, {10, 0, 0}, {0, 0, impulse * SUBSTEP_RATE});
        EXPECT_EQ(Bursts("Sparks"), bursts);
    }
}

TEST_F(CarEffects, WhoLiesOnHisRoofStrikesSparksOnlyWhileHeSlides)
{
    Put(truck, truck->body->mQ + fvector{0, 0, 2.6f}, 180);
    ground.Run(4);
    for (const bool slides : {false, true})
    {
        // Removes the sparks of the fall onto the roof and of the previous round.
        ClearParticuleSystem(ground.scene->particles);
        truck->body->mDQ.y = slides ? 3 : 0;
        ground.Run(0.2f);
        EXPECT_EQ(Bursts("Sparks") > 0, slides);
    }
}

TEST_F(CarEffects, ABrokenMotorBurnsInPlaceOfTheJetsFlames)
{
    truck->jet.mRpm = truck->jet.maxRpm;
    truck->effects.Refresh(truck);
    EXPECT_EQ(Bursts("Blue Flame"), 0u) << "it only spins";
    truck->jet.jetThrottle = 255;
    truck->effects.Refresh(truck);
    EXPECT_EQ(Bursts("Blue Flame"), truck->display.pipeCount);

    truck->chassis.damage[DAMAGE_MOTOR] = 1;
    while (Bursts("Fire") == 0 || Bursts("FireSmoke") == 0)     // they come by the clock
        truck->effects.Refresh(truck);
    // The throttle is still open, so the count would have grown if the broken motor let the jet
    // flame on.
    EXPECT_EQ(Bursts("Blue Flame"), truck->display.pipeCount);
}
}
