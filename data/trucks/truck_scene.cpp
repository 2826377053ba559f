#include "truck_scene.h"

#include "cabin.h"
#include "chassis.h"
#include "fairing.h"
#include "front.h"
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
    AddWheelArches(&body, cab, truck, materials);
    return body.mesh;
}

static void AddWheels(T_MODEL_SCENE* scene, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials)
{
    constexpr const char* names[4] = {"FLWheel", "FRWheel", "BLWheel", "BRWheel"};
    for (int i = 0; i < 4; ++i)
    {
        const bool      isFront = i < 2, isLeft = i % 2 == 0;
        const fvector   centre = {isLeft ? truck.wheelSide : -truck.wheelSide, isFront ? truck.frontAxle : truck.rearAxle, WHEEL_RADIUS};
        T_MODEL_OBJECT& wheel = scene->AddObject(names[i], "Body");
        wheel.placement = At(centre);

        // The game gives a wheel its whole matrix, so a right one is turned round in its mesh.
        wheel.mesh.Add(MakeWheel(isFront ? WHEEL::FRONT : WHEEL::REAR, materials, materials.blur[i]), At({}, 0, 0, isLeft ? 0 : 180));
    }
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
    AddGroundShadow(&scene, truck, materials.shadow);
    AddEmitters(&scene, truck);
    AddCameras(&scene, truck);
    AddLevelsOfDetail(&scene, "Body");
    return scene;
}
