// A level whose physics runs: ground made by hand, and bodies that fall on it. Tests and benchmarks share it.
#pragma once

#include <cmath>
#include <deque>
#include <memory>
#include <numbers>
#include <vector>

#include "support/made_scene.h"

#include "dynamics/dynamics.h"
#include "vision/collision/collision_octree.h"
#include "vision/collision/collision_surface_pairs.h"
#include "vision/water/water.h"
#include "vuzivov/exact_math.h"
#include "vuzivov/wave_spectrum.h"

// An upright prism with two points on each of its edges: 8 points for 4 sides, 30 for 15.
inline T_TEST_MESH PrismMesh(int sides, float radius, float halfHeight)
{
    // For 4 sides this makes 8 points and 12 triangles: two for each side, and two for each of the
    // caps.
    T_TEST_MESH mesh;
    for (int i = 0; i < sides; ++i)
    {
        const auto [sine, cosine] = ExactSinCos(2.0f * std::numbers::pi_v<float> * static_cast<float>(i) / static_cast<float>(sides));
        // The lower point of edge i gets the index 2i and the upper one 2i + 1, which the lambda
        // below relies on.
        mesh.vertices.push_back({radius * cosine, radius * sine, -halfHeight});
        mesh.vertices.push_back({radius * cosine, radius * sine, halfHeight});
    }
    // The remainder joins the last side to the first edge: with 6 sides, point(6, 1) is point 1.
    const auto point = [&](int side, int upper) { return static_cast<uint16_t>(side % sides * 2 + upper); };
    for (int i = 0; i < sides; ++i)
    {
        mesh.faces.push_back({point(i, 0), point(i + 1, 0), point(i, 1)});
        mesh.faces.push_back({point(i + 1, 0), point(i + 1, 1), point(i, 1)});
        // The caps are fans around edge 0. The two sides that touch this edge would give triangles
        // with one point twice.
        if (i == 0 || i == sides - 1)
            continue;
        // The lower cap runs the other way round than the upper, so that both face outwards.
        mesh.faces.push_back({point(0, 0), point(i + 1, 0), point(i, 0)});
        mesh.faces.push_back({point(0, 1), point(i, 1), point(i + 1, 1)});
    }
    return mesh;
}

inline T_RIGID_BODY* NewBody(float mass, const fvector& half, const fvector& position)
{
    auto* body = new T_RIGID_BODY;
    InitRigidBody(body);
    SetBodyMass(body, mass);
    // Takes whole edges: half extents of 1.25, 3 and 1 become 2.5, 6 and 2.
    SetBodyBoxInertia(body, 2 * half.x, 2 * half.y, 2 * half.z);
    SetBodyPosition(body, &position);
    return body;
}

// Five tons on four springs, shaped like a truck: a hull, a box and a sphere for each wheel.
class cSprungTruck : public cObject
{
public:
    static constexpr float MASS = 5000.0f;

    cSprungTruck(cTestScene* models, const fvector& position) : cObject("Truck", NewBody(MASS, HALF, position), MakeShape(models)) {}

    void Control() override
    {
        cObject::Control();
        for (T_PROBE& wheel : m_wheels)
            Suspend(&wheel);
        // Acts at the body's origin, so it pushes without turning, whether the wheels touch the
        // ground or not.
        AddLocalForce(body, {}, {0, drive, 0});
    }

    // The wheels' places are not in the stream. They are worked out from the loaded pose, or else
    // the next Suspend would take the place from before loading as the wheel's last one.
    void LoadState(cByteReader& stream) override
    {
        cObject::LoadState(stream);
        for (T_PROBE& wheel : m_wheels)
            wheel.mWorldPos = MovePoint(body->worldMatrix, WHEELS[&wheel - m_wheels]);
    }

    float drive = 0.0f;         // N, forward

private:
    static constexpr fvector HALF = {1.25f, 3.0f, 1.0f};
    static constexpr fvector WHEELS[4] = {{-1, -2, -1.5f}, {1, -2, -1.5f}, {-1, 2, -1.5f}, {1, 2, -1.5f}};     // lowest points

    // The parts hang below the volume and have their shapes before the aggregate is made from it.
    // Static, because it runs before the base class is constructed.
    static cGeom* MakeShape(cTestScene* models)
    {
        t_object* volume = models->Add("BoundingVolume", BoxMesh(HALF));
        t_object* hull = models->Add("Hull", PrismMesh(6, 1.2f, 0.9f), volume);
        hull->shape = new cGeomHull(hull, 500);
        t_object* box = models->Add("Box", BoxMesh(HALF), volume);
        box->shape = new cGeomOOBB(box, 0);
        for (const fvector& place : WHEELS)
        {
            t_object* wheel = models->Add("Wheel", BoxMesh({0.3f, 0.3f, 0.3f}), volume);
            PositionOf(wheel->relativeMatrix) = place;
            wheel->shape = new cGeom(wheel, 100);
        }
        return new cGeomAggregate(volume, 500);
    }

    void Suspend(T_PROBE* wheel)
    {
        // 5000 kg on four wheels is 12262.5 N each, and over 0.1 m that makes 122625 N/m.
        constexpr float stiffness = MASS * 9.81f / 4.0f / 0.1f;     // sinks 10 cm
        constexpr float damping = 15000.0f;
        const fvector& place = WHEELS[wheel - m_wheels];
        // The last place has to be kept before the new one overwrites it.
        wheel->mLastWorldPos = wheel->mWorldPos;
        wheel->mWorldPos = MovePoint(body->worldMatrix, place);
        FMATRIX frame;
        // A wheel that finds no ground gives no force.
        if (!ProbeTriangles(wheel, shape->triangles, &frame, nullptr))
            return;
        const fvector& normal = AxisOf(frame, 2);
        // The speed of the wheel's point, not of the body: a rolling or pitching truck moves its
        // wheels even when its centre is at rest.
        const fvector  velocity = body->mDQ + FCrossProduct(body->worldRotVel, wheel->mWorldPos - body->mQ);
        // Depth counts negative below the ground: at rest at -0.1 the spring gives 12262.5 N along
        // the normal. Sinking at 0.5 m/s adds 7500 N of damping.
        const fvector  force = normal * (-wheel->depth * stiffness - FDotProduct(velocity, normal) * damping);
        fvector localForce;
        // AddLocalForce wants body axes. The place is already in them, but the force was worked
        // out in the world's.
        ApplyFMatrixRotFV(&body->inverseMatrix, &force, &localForce);
        AddLocalForce(body, place, localForce);
    }

    T_PROBE m_wheels[4] = {};
};

// Holds the level with its ground, and apart from it the models of the falling bodies.
// DynamicsWorld and SurfacePairs are global, so two of these must not live at once.
class cPhysicsScene
{
public:
    explicit cPhysicsScene(const T_TEST_MESH& ground, uint32_t pairRoot = 50, uint32_t contacts = 1000)
    {
        // All pairs of surfaces behave alike. The table is global and keeps these values after the
        // scene is gone.
        for (auto& row : SurfacePairs)
            for (T_SURFACE_PAIR& pair : row)
                pair = {.k_damp = 300000, .c_damp = 20000, .k_lat = 5000};
        NewDynamicsWorld(pairRoot, contacts);
        DynamicsWorld->flags = DYN_RUNNING;
        level.AddGround(ground);
        // Built from what the level holds now, which is the ground alone. It must exist before the
        // world object below, whose geometry is made from it.
        BuildCollisionOctree(&level.scene, 20, 400);
        physics = InitDynamicsScene(&level.scene);

        fvector half;
        CalcSceneBoundingVolume(&level.scene, &level.scene.root.centre.position, &half);
        level.scene.root.radius = FVectorNorm(&half);
        auto* world = new cObject("World", nullptr, new cGeomOctree(level.scene.octree, 0), &level.scene.root);
        world->flags = DYNOBJ_FIXED | DYNOBJ_STATIC;
        LinkObject(physics, world);
    }

    ~cPhysicsScene()
    {
        // The dynamics scene goes before the world and the octree that it was built on.
        KillDynamicsScene(physics);
        KillDynamicsWorld();
        FreeSceneOctree(&level.scene);
    }

    // A body with the mesh as its hull, centred on its origin.
    cObject* AddHull(const T_TEST_MESH& mesh, float mass, const fvector& position, uint32_t triangles = 100)
    {
        t_object* model = models.Add("Hull", mesh);
        // The inertia is that of the box around the mesh, not of the hull itself.
        auto* object = new cObject("Hull", NewBody(mass, model->halfExtents, position), new cGeomHull(model, triangles));
        return Add(object);
    }

    static constexpr float WATER_CELL = 40.0f;

    // Cells over the whole ground, with the waves as they are now.
    void AddWater(const T_WAVE_SPECTRUM& waves)
    {
        // Fills the water before the grid that refers to it is made.
        MoveWater(waves);
        const auto side = static_cast<uint16_t>(waves.columns);
        // Comes after the octree was built, so the lake is not in it and collides through its own
        // grid. Four quads of 40 m a side cover 160 m.
        t_object*  lake = level.Add("Lake", FlatGround(4, WATER_CELL));
        auto*      object = new cObject("Water", nullptr, new cGeomGrid({lake, &water, {WATER_CELL, WATER_CELL / (side - 1), side}}, 0), lake);
        object->flags = DYNOBJ_FIXED | DYNOBJ_STATIC;
        LinkObject(physics, object);
    }

    void MoveWater(const T_WAVE_SPECTRUM& waves)
    {
        const int   side = static_cast<int>(waves.columns);
        // The samples include both borders of the cell: 5 columns lie 10 m apart. The spectrum
        // must be square with at least two columns.
        const float spacing = WATER_CELL / (side - 1);
        std::vector<T_VERTICE> vertices(side * side);
        // Row by row around the middle: with 5 columns, sample 7 is column 2 of row 1 and lies at
        // (0, -10) before the waves displace it.
        for (int i = 0; i < side * side; ++i)
            vertices[i].position = {(i % side - side / 2) * spacing + waves.displacementX[i].real,
                                    (i / side - side / 2) * spacing + waves.displacementY[i].real, waves.heights[i].real};
        water.Write(vertices.data(), side * side);
    }

    template <class T>
    T* Add(T* object)
    {
        LinkObject(physics, object);
        object->Reset();
        return object;
    }

    void Run(float seconds)
    {
        // The product is cut off, so a rest shorter than a step is not run.
        for (int step = 0; step < static_cast<int>(seconds * STEPS_PER_SECOND); ++step)
            StepDynamics(physics);
    }

    std::vector<uint8_t> SaveState() const
    {
        std::vector<uint8_t> state(GetSceneStateSize(physics));
        cByteWriter          stream(state.data(), state.size());
        // The states follow each other in the order of the list, without names or numbers.
        for (T_OBJECT_NODE* node : physics->objects)
            node->object->SaveState(stream);
        return state;
    }

    // Needs the same objects in the same order as at SaveState. The water's surface and the
    // truck's drive are not part of the state.
    void LoadState(const std::vector<uint8_t>& state)
    {
        cByteReader stream(state.data(), state.size());
        for (T_OBJECT_NODE* node : physics->objects)
            node->object->LoadState(stream);
    }

    // As members these outlast the destructor's body, so the models and the water are still there
    // while the dynamics scene is torn down.
    cTestScene    level, models;
    cWaterSurface water;
    T_DYNAMICS_SCENE* physics;
};
