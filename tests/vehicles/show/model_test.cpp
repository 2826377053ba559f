// What a car takes from its model, and what moves in it.
#include <gtest/gtest.h>

#include <set>

#include "support/proving_ground.h"
#include "vehicles/show/surface_feel.h"
#include "vision/render/background.h"
#include "vision/render/shadow_map.h"

namespace
{
// Builds trucks from the Anvil model and looks at the parts of the result: which ones were taken
// and measured, and how they move, hide or get drawn. Part searches a model's tree by name and
// gives null for a part that is not there. cModelShop alters the shared model, so it has to do its
// work before the truck is added. Show runs the ground and then updates the dynamics, after which
// the matrices of the parts can be read.
t_object* Part(const t_object* model, const char* name)
{
    return static_cast<t_object*>(FindResourceInTree(model->subResources.head, name));
}

// Keeps Anvil's scene open, so that a test can change the model that the next truck copies.
class cModelShop
{
public:
    cModelShop()
        : m_scene(static_cast<t_scene*>(OpenAppResource(GameLink.application, &_VisionBase.scenes, "Anvil\\Anvil",
                                                        RES_SHARE | RES_OWN_NAME | RES_HIERARCHICAL, SCENE_LOAD_VEHICLE))),
          body(FirstOf<t_object>(m_scene->root.subResources))
    {
    }
    ~cModelShop() { RemoveResource(m_scene); }

    // Any small node will do as a part, since a name and a place are what the tests need; place
    // counts from the parent of the copied node.
    void Add(const char* name, const fvector& place) const
    {
        PositionOf(CloneObject(Part(body, "MotorParticules"), name, 0)->relativeMatrix) = place;
    }

private:
    // Has to stay above body: members are initialised in the order of their declaration, and body
    // is read out of this scene.
    t_scene* m_scene;

public:
    t_object* const body;
};

void Show(cProvingGround& ground, float seconds)
{
    ground.Run(seconds);
    UpdateDynamics(ground.world);
}

TEST(CarModel, TrucksOfOneKindHaveTheirOwnLooksAndGoInAnyOrder)
{
    cProvingGround ground;
    cCar*          first = ground.AddRollingTruck(100);
    cCar*          second = ground.AddTruck("Anvil", fvector{10, 0, 0});
    Show(ground, 0.5f);
    // The same name leads to a different material in each truck, although both share one scene.
    EXPECT_NE(first->display.FindMaterial("body"), second->display.FindMaterial("body"));
    // At 100 km/h the blurred wheel is nearly opaque, on a standing truck nearly invisible.
    EXPECT_EQ(first->display.parts[0].blur->opacity, 254);
    EXPECT_LT(second->display.parts[0].blur->opacity, 5);

    // A third one is measured as the first was, whatever that one's wheels do by now.
    const cCar* third = ground.AddTruck("Anvil", fvector{20, 0, 0});
    EXPECT_EQ(third->model->halfExtents.z, first->model->halfExtents.z);

    const uint32_t materials = CountListEntries(&second->displayScene->materials);
    const size_t   own = first->display.materials.size();
    delete first;
    // The first truck takes its own materials out of the shared list and no others; the second has
    // to drive on afterwards.
    EXPECT_EQ(CountListEntries(&second->displayScene->materials), materials - own);
    second->device.record.mAccel = 255;
    Show(ground, 4);
    EXPECT_GT(Kmh(second), 30);
}

TEST(CarModel, IsNotThatOfASceneThatAToolHasOpen)
{
    cProvingGround ground;
    // Opened without RES_SHARE, but under the same name that the trucks look for. They must pass
    // it by and still share a scene with each other.
    T_RESOURCE*    edited = OpenAppResource(GameLink.application, &_VisionBase.scenes, "Anvil\\Anvil", RES_OWN_NAME, SCENE_LOAD_TEXTURES);
    const cCar*    first = ground.AddTruck("Anvil", fvector{});
    const cCar*    second = ground.AddTruck("Anvil", fvector{10, 0, 0});
    EXPECT_NE(first->displayScene, edited);
    EXPECT_EQ(first->displayScene, second->displayScene);
    RemoveResource(edited);
}

TEST(CarModel, IsMeasuredWithoutItsShadowAndItsHelpers)
{
    cProvingGround ground;
    const cCar*    truck = ground.AddTruck();
    // The shadow stays in the model and the bounding volume does not, but neither may enlarge the
    // measured half length.
    EXPECT_NEAR(truck->model->halfExtents.y, 2.98f, 0.1f);
    EXPECT_EQ(Part(truck->model, "BoundingVolume"), nullptr);
    EXPECT_NE(Part(truck->model, "Shadow"), nullptr);
}

TEST(CarModel, WithOnlyAHullItStillStandsOnItsWheels)
{
    cProvingGround   ground;
    const cModelShop shop;
    t_object*        hull = Part(shop.body, "Hull");
    // Takes the parent's matrix into the hull's own, so that it keeps its place under the body.
    // This comes before AttachObject, which changes the parent, and the hull moves before the
    // bounding volume is removed.
    MulFMatrix(&ParentOf(hull)->relativeMatrix, &hull->relativeMatrix, &hull->relativeMatrix);
    AttachObject(shop.body, hull);
    RemoveResource(Part(shop.body, "BoundingVolume"));

    const cCar* truck = ground.AddTruck();
    ground.Run(2);
    EXPECT_EQ(truck->chassis.mNbWheelContact, 4);
    EXPECT_NEAR(truck->body->mQ.z, 0, 0.01f);
}

TEST(CarModel, TakesNoMorePartsThanItHasRoomFor)
{
    cProvingGround   ground;
    const cModelShop shop;
    // Its name resembles that of a rear wheel, yet it must neither be counted as a fifth nor push
    // out BRWheel.
    shop.Add("BSpareWheel", {0, 2, 1});
    // Eleven more pipes than the model brings, to run past MOST_PIPES.
    for (int pipe = 3; pipe <= 13; ++pipe)
        shop.Add(FormatText("PipeParticules%d", pipe), {0, 0, static_cast<float>(pipe)});

    const cCarDisplay& display = ground.AddTruck()->display;
    EXPECT_EQ(display.wheelCount, 4u);
    EXPECT_STREQ(display.wheel[3]->name, "BRWheel");
    EXPECT_EQ(display.pipeCount, MOST_PIPES);
}

TEST(CarModel, ADamperStaysBetweenItsWheelAndTheBody)
{
    cProvingGround   ground;
    const cModelShop shop;
    const fvector    hub = PositionOf(Part(shop.body, "FLWheel")->relativeMatrix), foot = {-0.2f, 0, 0};
    shop.Add("FLDamperL", hub + foot);
    shop.Add("FLDamperH", hub + fvector{-0.5f, 0, 0.5f});

    // From a height of 5, a fall of 0.2 s covers about 0.2 m, so no wheel touches the ground.
    const cCar* truck = ground.AddTruck("Anvil", fvector{0, 0, 5});        // its wheels hang
    Show(ground, 0.2f);
    const T_WHEEL_PARTS& parts = truck->display.parts[0];
    const fvector&       hanging = PositionOf(truck->display.wheel[0]->relativeMatrix);
    // If the wheel still stood at the model's height, the next check would pass for a damper that
    // never moved.
    ASSERT_LT(hanging.z, hub.z - 0.03f);
    // The foot has no offset in z, so the damper's lower end must be exactly as high as the hub.
    EXPECT_FLOAT_EQ(PositionOf(parts.damperL->relativeMatrix).z, hanging.z);

    fvector way = PositionOf(parts.damperH->relativeMatrix) - PositionOf(parts.damperL->relativeMatrix);
    FVectorNormal(&way, &way);
    // Two unit vectors with a product of 1 point the same way: the lower half aims at the upper
    // one.
    EXPECT_NEAR(FDotProduct(AxisOf(parts.damperL->relativeMatrix, 0), way), 1, 1e-4f);
}

TEST(CarModel, ShowsWhatItsDriverDoes)
{
    cProvingGround  ground;
    cCar*           truck = ground.AddRollingTruck(80);
    const t_object *lights = Part(truck->model, "BrakeLights"), *steering = Part(truck->model, "Steering");
    const t_object* needle = Part(truck->model, "SpeedometerNeedle");
    Show(ground, 0.1f);
    EXPECT_TRUE(lights->objectFlags & OBJ_HIDDEN);
    // The needle sweeps 250 degrees over 180 km/h and stands upright at 90. At 80 km/h that is
    // (0.444 - 0.5) * 250 = -14 degrees, with a sine of -0.24.
    EXPECT_NEAR(AxisOf(needle->relativeMatrix, 2).x, std::sin((Kmh(truck) / 180 - 0.5f) * 250 / 57.3f), 0.02f);

    truck->device.record.mTurn = 60;
    truck->device.record.mBrake = 100;
    Show(ground, 0.7f);
    EXPECT_FALSE(lights->objectFlags & OBJ_HIDDEN);
    EXPECT_GT(AxisOf(steering->relativeMatrix, 1).x, 0.5f) << "the wheel's lowest spoke goes to the left in a right turn";
    EXPECT_GT(PositionOf(truck->display.head->relativeMatrix).x, truck->display.headRest.x) << "the head sways outward";
}

TEST(CarModel, LampsInTheCabTellItsHelpsAndWhatIsWrong)
{
    cProvingGround ground;
    cCar*          truck = ground.AddTruck("Anvil", fvector{});
    // One character per lamp in the order of the list, a star for a lit one: "--*-*" is ABS and
    // ESP.
    const auto     lit = [&]
    {
        std::string lamps;
        for (const char* lamp : {"LampHeat", "LampDamage", "LampABS", "LampASR", "LampESP"})
            lamps += Part(truck->model, lamp)->objectFlags & OBJ_HIDDEN ? '-' : '*';
        return lamps;
    };
    truck->SetDrivingHelps({.abs = 2, .esp = 1});
    Show(ground, 0.1f);
    EXPECT_EQ(lit(), "--*-*");

    GameLink.raceOptions = RACE_DAMAGE;
    // The helps that are not named become zero, so the lamps for ABS and ESP go out.
    truck->SetDrivingHelps({.asr = 1});
    std::set<std::string> seen;
    for (int times = 0; times < 30; ++times)
    {
        // Both values are set again in each round, as the running truck may change them. Fifty
        // milliseconds between looks catch the blinking lamps in different states.
        truck->jet.temperature = 420;
        truck->chassis.damage[DAMAGE_TOTAL] = 3.5f;
        Show(ground, 0.05f);
        seen.insert(lit());
    }
    // ASR stays lit throughout. The patterns then ask that damage and heat were each seen lit at
    // some time, and that both were once dark together.
    EXPECT_TRUE(seen.contains("-*-*-") || seen.contains("**-*-"));
    EXPECT_TRUE(seen.contains("*--*-") || seen.contains("**-*-"));
    EXPECT_TRUE(seen.contains("---*-")) << "they blink";
}

TEST(CarModel, ItsShadowIsDrawnWhereTheSceneHasShadows)
{
    cProvingGround ground({.track = "Ridge"});
    const cCar*    truck = ground.AddTruckOnGrid("Anvil", 1);
    Show(ground, 1);
    T_3D_CONTEXT context = {};
    SetDefault3DContext(&context);
    PositionOf(context.camera.matrix) = truck->body->mQ + fvector{8, 8, 8};
    AimFTarget(&context.camera.matrix, &truck->body->mQ);
    const t_object* shadow = Part(truck->model, "Shadow");

    // The first frame is drawn before any shadow mode is set, and the model's shadow must be
    // missing from it.
    DrawFrame(ground.scene, &context);
    EXPECT_FALSE(IsObjectDrawn(ground.scene, shadow));
    for (const T_SHADOW_MODE mode : {SHADOWS_BOXES, SHADOWS_OBJECTS})
    {
        SetShadowMode(ground.scene, mode, 256);
        DrawFrame(ground.scene, &context);
        EXPECT_TRUE(IsObjectDrawn(ground.scene, shadow)) << mode;
        EXPECT_GE(FirstOf(*shadow->vertexTables)->vertexCount, 6u) << mode;
    }
}

// In the evening it is several times as long as the truck is high.
TEST(CarModel, ALowSunsShadowIsWholeToItsEnd)
{
    cProvingGround ground({.track = "Tarn", .engine = {}});
    for (const uint32_t place : {1, 2, 3, 4})
    {
        const cCar*   truck = ground.AddTruckOnGrid("Anvil", place);
        const fvector light = ground.scene->background->sunLight->direction;
        Show(ground, 1);
        constexpr fvector roof = {0, -1.5f, 2.5f};
        // Follows the light from a point on the roof until it has come down by the roof's height.
        // Light of {0, 0.8, -0.6} would be stretched by 2.5 / 0.6 = 4.17 and land 3.33 further
        // along y. This needs a light that points downward.
        const fvector     shaded = MovePoint(truck->model->relativeMatrix, roof) + light * (roof.z / -light.z);
        const auto    look = [&](T_SHADOW_MODE mode)
        {
            T_3D_CONTEXT context = {};
            uint32_t     pixel = 0;
            SetDefault3DContext(&context);
            PositionOf(context.camera.matrix) = shaded + fvector{0, 1, 12};
            // The camera aims at the far end of the shadow, so the pixel read below shows that
            // spot.
            AimFTarget(&context.camera.matrix, &shaded);
            SetShadowMode(ground.scene, mode, 256);
            DrawFrame(ground.scene, &context);
            EXPECT_TRUE(ReadRegion(&pixel, 320, 240, 1, 1, BUFFER_BACK));
            return pixel & 0xFF;
        };
        // The spot must be more than a tenth darker than with boxes; a shadow cut off before its
        // end would leave both alike.
        EXPECT_LT(look(SHADOWS_OBJECTS), look(SHADOWS_BOXES) * 9 / 10) << place;
    }
}

TEST(WheelVibration, ComesFromTheGroundAndGrowsWithTheSpeed)
{
    // The kerb gives 2.5 waves per metre: 18 km/h is 5 m/s and makes 12.5, 100 km/h makes 69.
    // Standing still leaves a frequency of 5 but no amplitude, and the amplitude, 0.5 at 18 km/h,
    // stops at 1. At a height of 40 the wheel touches nothing and feels nothing.
    const struct { T_SURFACE_TYPE surface; float kmh, height; T_VIBRATION_KIND kind; float amplitude, frequency; } cases[] = {
        {SURFACE_ASPHALT, 72, 0, VIBRATION_NONE, 0, 1},
        {SURFACE_BUMPER, 0, 0, VIBRATION_REGULAR, 0, 5},
        {SURFACE_BUMPER, 18, 0, VIBRATION_REGULAR, 0.5f, 12.5f},
        {SURFACE_BUMPER, 100, 0, VIBRATION_REGULAR, 1, 69},
        {SURFACE_BUMPER, 100, 40, VIBRATION_NONE, 0, 1},
    };
    for (const auto& each : cases)
    {
        cProvingGround ground({.surface = static_cast<uint8_t>(each.surface)});
        const cCar*    truck = ground.AddRollingTruck(each.kmh, "Anvil", {0, 0, each.height});
        // One step lets the wheels find their contacts before the vibration is asked for.
        ground.Step();
        const T_WHEEL_VIBRATION felt = GetWheelVibration(truck, 0);
        EXPECT_EQ(felt.kind, each.kind) << each.kmh;
        EXPECT_NEAR(felt.amplitude, each.amplitude, 0.02f) << each.kmh;
        EXPECT_NEAR(felt.frequency, each.frequency, 1) << each.kmh;
    }
}
}
