/*
 * Builds the whole scene of one truck from its description. MakeTruck adds the materials first,
 * because the mesh builders need them, then the object "Body", whose single mesh the builders of
 * cab, front, chassis and the rest fill in turn. Wheels, volumes, lights and cameras follow as
 * entries of their own that refer to "Body" by name. The coarser levels come last, and their
 * wheels are then replaced.
 */
#include "truck_scene.h"

#include <array>

#include "cabin.h"
#include "chassis.h"
#include "fairing.h"
#include "front.h"
#include "jets.h"
#include "levels_of_detail.h"
#include "trim.h"
#include "volumes.h"
#include "wheel.h"

static T_MODEL_MESH MakeBody(T_MODEL_SCENE* scene, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials)
{
    const cCab cab(truck);
    cBodyMesh  body(materials.body);
    cab.AddShell(&body, materials);
    AddCabin(scene, &body, truck, materials);
    AddFront(&body, cab, truck, materials);
    AddTrim(&body, cab, truck, materials);
    AddFairing(&body, truck, materials);
    AddChassis(&body, truck, materials);
    AddJets(&body, truck, materials);
    AddWheelArches(&body, cab, truck, materials);
    return body.mesh;
}

// The order matters: an index below 2 is a front wheel, an even one a left wheel, and
// materials.blur is read with the same index.
constexpr const char* WHEELS[4] = {"FLWheel", "FRWheel", "BLWheel", "BRWheel"};

static bool IsFront(int wheel) { return wheel < 2; }
static bool IsLeft(int wheel) { return wheel % 2 == 0; }

// The game gives a wheel its whole matrix, so a right one is turned round in its mesh.
static T_MODEL_MESH MakeWheel(int wheel, const T_TRUCK_MATERIALS& materials, const T_WHEEL_DETAIL& detail)
{
    T_MODEL_MESH mesh;
    // A left wheel keeps its outer side at +x; half a turn about z brings it to -x for a right
    // one.
    mesh.Add(MakeWheel(IsFront(wheel) ? WHEEL::FRONT : WHEEL::REAR, materials, materials.blur[wheel], detail), At({}, 0, 0, IsLeft(wheel) ? 0 : 180));
    return mesh;
}

static void AddWheels(T_MODEL_SCENE* scene, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials)
{
    for (int i = 0; i < 4; ++i)
    {
        T_MODEL_OBJECT& wheel = scene->AddObject(WHEELS[i], "Body");
        // With its centre one radius up, the wheel touches the ground at z = 0.
        wheel.placement = At({IsLeft(i) ? truck.wheelSide : -truck.wheelSide, IsFront(i) ? truck.frontAxle : truck.rearAxle, WHEEL_RADIUS});
        wheel.mesh = MakeWheel(i, materials, {});
    }
}

// What makes a body coarser would leave its wheels angular, and they turn.
static void RoundCoarseWheels(T_MODEL_SCENE* scene, const T_TRUCK_MATERIALS& materials)
{
    // The first entry is for names that end in 2, the second for those in 3: "FLWheel3" gets 10
    // sides. Just the mesh is replaced, the placement stays, and a name that isn't in the scene is
    // passed over.
    constexpr T_WHEEL_DETAIL details[] = {{18, 0.06f}, {10, 0.12f}};
    for (T_MODEL_OBJECT& object : scene->objects)
        for (int wheel = 0; wheel < 4; ++wheel)
            for (int level = 0; level < 2; ++level)
                if (object.name == WHEELS[wheel] + std::to_string(level + 2))
                    object.mesh = MakeWheel(wheel, materials, details[level]);
}

T_MODEL_SCENE MakeTruck(const T_TRUCK& truck)
{
    T_MODEL_SCENE           scene;
    const T_TRUCK_MATERIALS materials = AddTruckMaterials(&scene, truck);
    T_MODEL_OBJECT&         body = scene.AddObject("Body");
    body.mesh = MakeBody(&scene, truck, materials);
    body.properties = "[DISPLAY]\nSHADOW_MAP=DYNAMIC\nENV_MAP=DYNAMIC\n";
    AddWheels(&scene, truck, materials);
    AddVolumes(&scene, truck, materials.black);
    AddBrakeLights(&scene, truck, materials.brakeLight);
    AddJetGlow(&scene, truck);
    AddGroundShadow(&scene, truck, materials.shadow);
    AddEmitters(&scene, truck);
    AddCameras(&scene, truck);
    AddLevelsOfDetail(&scene, "Body", std::array{materials.parts, materials.chrome, materials.plate, materials.brakeLight});
    // Has to follow AddLevelsOfDetail, since it looks for the coarse wheels by name among the
    // objects that exist by then.
    RoundCoarseWheels(&scene, materials);
    return scene;
}
