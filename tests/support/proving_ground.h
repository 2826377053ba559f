// The installation's trucks on level asphalt, on ground made by hand or on a track, without game, window or sound card.
//
//     cProvingGround ground;
//     cCar* truck = ground.AddTruck("Anvil");         // stands in the origin and faces -y
//     truck->device.record.mAccel = 255;
//     const float seconds = ground.RunUntil([&] { return Kmh(truck) > 100; });
#pragma once

#include <functional>
#include <optional>

#include "dynamics/device/device.h"
#include "dynamics/dynamics.h"
#include "exec/exec.h"
#include "host/input/input.h"
#include "intuition/application/application.h"
#include "support/engine.h"
#include "support/made_scene.h"
#include "vehicles/input/device_mapper.h"
#include "vehicles/track/track_scene.h"
#include "vehicles/world_cars.h"
#include "vision/collision/collision_octree.h"
#include "vision/file/scene_file.h"
#include "vision/scene/material.h"

inline float Kmh(const cCar* car)
{
    return car->ForwardSpeed() * 3.6f;
}

struct T_PROVING_OPTIONS
{
    const char*                track = nullptr;     // a level's scene, "Ridge"; it comes with its driving line
    std::optional<T_TEST_MESH> ground;              // without a track; else a level square of 4 km
    uint8_t                    surface = SURFACE_ASPHALT;
    T_ENGINE_OPTIONS           engine = {.backend = DisplayBackend::Null};
};

class cProvingGround
{
public:
    explicit cProvingGround(const T_PROVING_OPTIONS& options = {}) : m_engine(options.engine)
    {
        InitDeviceSystem(nullptr, nullptr);
        InitDeviceMappers();
        InitDynParams();
        NewDynamicsWorld(50, 2000);
        DynamicsWorld->flags = DYN_RUNNING;
        SetApplicationResourcePath(&m_application, "HVN\\");
        ResetGameLink();
        GameLink.application = &m_application;
        {
            const cResourceFolder folder(MakePathFromRoot("HVN\\")->text);
            LoadSurfaceProps();
        }
        t_scene* solid = options.track ? OpenTrack(options.track) : MakeGround(options);
        GameLink.raceWorld = world = InitDynamicsScene(scene);
        auto* ground = new cObject("World", nullptr, new cGeomOctree(solid->octree, 0), &solid->root);
        ground->flags = DYNOBJ_FIXED | DYNOBJ_STATIC;
        LinkObject(world, ground);
    }

    ~cProvingGround()
    {
        KillDynamicsScene(world);
        if (scene)
        {
            FreeTracks(&m_tracks);
            RemoveResource(scene);
        }
        FreeSceneOctree(&m_made.scene);
        ResetGameLink();
        KillSurfaceProps();
        FreeString(&m_application.resourceFolder);
        KillDynamicsWorld();
        KillDeviceMappers();
        KillDeviceSystem();
    }

    // As the game makes a truck, but without any help, and driven by whatever stands in its device's record. It is let go
    // just above the place; the world owns it.
    cCar* AddTruck(const char* name, const FMATRIX& place, const char* setup = "Default")
    {
        constexpr float drop = 0.07f;
        auto* truck = new cCar(name, setup, 2, 2);
        for (cSuspension& suspension : truck->chassis.suspensions)
            suspension.kind = SUSPENSION_RIGID_AXLE;
        truck->body->pitchLimit = 0.1f;
        truck->device.Attach("Null");
        truck->device.SetVehicleDeviceMode(DRIVING_RECORD);

        FMATRIX above = place;
        PositionOf(above).z += drop;
        UpdateBody(truck->body, &above);
        UpdateBodyDerived(truck->body);
        truck->InsertVehicleInWorld(world, nullptr);
        truck->Reset();
        return truck;
    }

    cCar* AddTruck(const char* name = "Anvil", const fvector& position = {})
    {
        FMATRIX place = *GetIdentityMatrix();
        PositionOf(place) = position;
        return AddTruck(name, place);
    }

    // On the track's start marker of that number, from 1.
    cCar* AddTruckOnGrid(const char* name, uint32_t number)
    {
        const auto* marker = static_cast<t_object*>(FindResourceInTree(scene->root.subResources.head, FormatText("Start%02u", number)));
        return AddTruck(name, marker->relativeMatrix);
    }

    // A truck that has settled on its springs, and rolls at that speed with its motor running.
    cCar* AddRollingTruck(float kmh, const char* name = "Anvil", const fvector& position = {})
    {
        cCar* truck = AddTruck(name, position);
        Run(1.5f);
        SetCarSpeed(truck, kmh / 3.6f);
        return truck;
    }

    void Step() { StepDynamics(world); }

    void Run(float seconds, const std::function<void()>& afterStep = [] {})
    {
        RunUntil([&] { return afterStep(), false; }, seconds);
    }

    // Seconds until it held after a step; infinite when it didn't in time.
    float RunUntil(const std::function<bool()>& holds, float mostSeconds = 60)
    {
        for (int step = 1; step <= std::lround(mostSeconds * STEPS_PER_SECOND); ++step)
            if (Step(); holds())
                return static_cast<float>(step) * STEP_TIME;
        return INFINITY;
    }

    // All that the trucks carry from step to step.
    std::vector<uint8_t> SaveState() const
    {
        std::vector<uint8_t> state;
        for (cCar* car : CarsOf(world))
        {
            const size_t start = state.size();
            state.resize(start + car->GetStateSize() + car->GetCarriedStateSize());
            cByteWriter stream(state.data() + start, state.size() - start);
            car->SaveState(stream);
            car->SaveCarriedState(stream);
        }
        return state;
    }

    void LoadState(const std::vector<uint8_t>& state)
    {
        cByteReader stream(state.data(), state.size());
        for (cCar* car : CarsOf(world))
        {
            car->LoadState(stream);
            car->LoadCarriedState(stream);
        }
    }

    t_scene*          scene = nullptr;      // the track's; null on ground made by hand
    T_DYNAMICS_SCENE* world = nullptr;

private:
    t_scene* OpenTrack(const std::string& name)
    {
        const std::string path = name + "\\" + name;
        scene = static_cast<t_scene*>(OpenAppResource(&m_application, &_VisionBase.scenes, path.c_str(), RES_OWN_NAME | RES_HIERARCHICAL,
                                                      SCENE_LOAD_LEVEL));
        InitWorldTracks(scene, &m_tracks, 1, false);
        GameLink.tracks = &m_tracks;
        return scene;
    }

    t_scene* MakeGround(const T_PROVING_OPTIONS& options)
    {
        t_object* ground = m_made.AddGround(options.ground ? *options.ground : FlatGround(40, 100));
        m_surface.surface = options.surface;
        FirstOf(*ground->vertexTables)->material = &m_surface;
        BuildCollisionOctree(&m_made.scene, 20, 400);
        m_made.scene.root.centre = ground->centre;
        m_made.scene.root.radius = ground->radius;
        return &m_made.scene;
    }

    cEngine             m_engine;
    APPLICATION_STATE   m_application = {};
    cTestScene          m_made;
    T_MATERIAL          m_surface = {};
    T_TABLE_OF<T_TRACK> m_tracks = {};
};
