// Builds the trucks of the installation from their descriptions: build_trucks FOLDER DESCRIPTION ...
#include <cstdio>
#include <stdexcept>

#include "cab.h"
#include "cabin.h"
#include "chassis.h"
#include "dashboard.h"
#include "exec/file.h"
#include "host/files/files.h"
#include "scene_writer.h"
#include "fairing.h"
#include "front.h"
#include "livery.h"
#include "parts_picture.h"
#include "scripts.h"
#include "sky_picture.h"
#include "stage.h"
#include "texture_writer.h"
#include "trim.h"
#include "volumes.h"
#include "wheel.h"
#include "wheel_picture.h"

static void AddWheels(T_MODEL_SCENE* scene, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials)
{
    constexpr const char* names[4] = {"FLWheel", "FRWheel", "BLWheel", "BRWheel"};
    for (int i = 0; i < 4; ++i)
    {
        const bool      isFront = i < 2, isLeft = i % 2 == 0;
        T_MODEL_OBJECT& wheel = scene->AddObject(names[i], "Body");
        wheel.mesh = MakeWheel(isFront ? WHEEL::FRONT : WHEEL::REAR, materials, materials.blur[i]);
        wheel.placement = At({isLeft ? truck.wheelSide : -truck.wheelSide, isFront ? truck.frontAxle : truck.rearAxle, WHEEL_RADIUS}, 0, 0, isLeft ? 0 : 180);
    }
}

static T_MODEL_SCENE MakeTruck(const T_TRUCK& truck)
{
    T_MODEL_SCENE scene;
    const T_TRUCK_MATERIALS materials = AddTruckMaterials(&scene, truck);
    cBodyMesh body(materials.body);
    const cCab cab(truck);
    cab.AddShell(&body, materials);
    AddCabin(&scene, &body, truck, materials);
    AddFront(&body, cab, truck, materials);
    AddTrim(&body, cab, truck, materials);
    AddFairing(&body, truck, materials);
    AddChassis(&body, truck, materials);
    AddWheelArches(&body, cab, truck, materials);
    T_MODEL_OBJECT& object = scene.AddObject("Body");
    object.mesh = body.mesh;
    object.properties = "[DISPLAY]\nSHADOW_MAP=DYNAMIC\n";
    AddWheels(&scene, truck, materials);
    AddVolumes(&scene, truck, materials.black);
    AddBrakeLights(&scene, truck, materials.brakeLight);
    AddGroundShadow(&scene, truck, materials.shadow);
    AddEmitters(&scene, truck);
    AddCameras(&scene, truck);
    return scene;
}

static void Write(const std::string& folder, const std::string& name, const T_MODEL_SCENE& scene)
{
    if (!MakeEntireDirectory(folder.c_str()) || !WriteScene((folder + "\\" + name + ".vsf").c_str(), scene))
        throw std::runtime_error("Could not write the scene " + name);
}

int main(int count, char** words)
{
    if (count < 3)
    {
        fprintf(stderr, "build_trucks FOLDER DESCRIPTION ...\n");
        return 2;
    }
    try
    {
        const std::filesystem::path resources = std::filesystem::path(words[1]) / "HVN" / "Resources";
        const std::string scenes = ToEnginePath(words[1]) + "\\HVN\\Resources\\Scenes\\";
        Write(scenes + "Wings", "TruckWings", MakeWings());
        Write(scenes + "Dash", "TruckDash", MakeDashboard());
        Write(scenes + "Titles", "Vehicule_title", MakeStage());
        for (int i = 2; i < count; ++i)
        {
            const T_TRUCK truck = ReadTruck(words[i]);
            Write(scenes + truck.name, truck.name, MakeTruck(truck));
            WriteTruckScript(resources / "Scripts" / "Vehicules" / (truck.name + ".ini"), truck, std::filesystem::path(words[i]).replace_extension(".ini"));
            const cTextureWriter skins(std::string(words[1]) + "/HVN/Resources/Textures/Skins");
            for (const T_SKIN& skin : truck.skins)
                skins.Write(truck.name + "_" + skin.name, PaintLivery(truck, skin));
        }
        PaintDashboard(cTextureWriter(std::string(words[1]) + "/HVN/Resources/Textures/Dash"));
        const cTextureWriter textures(std::string(words[1]) + "/HVN/Resources/Textures/Trucks");
        textures.Write("TruckParts", PaintParts());
        textures.Write("TruckWheel", PaintWheel());
        textures.Write("TruckSpin", PaintSpinningWheel());
        textures.Write("StageFloor", PaintStageFloor());
        textures.Write("TruckBlack", cPainting(8, 8, 0x1C1C1E));
        textures.Write("TruckSky", PaintSkyBall());
        textures.Write("TruckShadow", PaintGroundShadow());
    }
    catch (const std::exception& error)
    {
        fprintf(stderr, "%s\n", error.what());
        return 1;
    }
    return 0;
}
