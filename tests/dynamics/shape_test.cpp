#include <gtest/gtest.h>

#include <memory>

#include "support/made_scene.h"

#include "dynamics/body.h"
#include "dynamics/contact.h"
#include "dynamics/geometry/geometry.h"
#include "vision/collision/collision_octree.h"
#include "vision/water/water.h"
#include "vuzivov/exact_math.h"

class cTestOwner : public cGeomOwner
{
public:
    explicit cTestOwner(const fvector& position = {})
    {
        body = &m_body;
        m_body.mass = 1000.0f;
        m_body.worldMatrix = *GetIdentityMatrix();
        MoveTo(position);
    }
    void RecordForce(const fvector&, const fvector&) override {}

    void MoveTo(const fvector& position)
    {
        PositionOf(m_body.worldMatrix) = position;
        InverseRigidFMatrix(&m_body.worldMatrix, &m_body.inverseMatrix);
    }

    void Carry(cGeom* shape)
    {
        shape->SetOwner(this);
        shape->SetMatrix(&m_body.worldMatrix);
    }

private:
    T_RIGID_BODY m_body = {};
};

class Shapes : public testing::Test
{
protected:
    Shapes() { ContactTable = &m_table; }
    ~Shapes() { ContactTable = nullptr; }

    // Both directions, as the physics does it.
    uint32_t Touch(cGeom& a, cGeom& b)
    {
        m_table.count = 0;
        CollideShapes(&a, &b);
        CollideShapes(&b, &a);
        uint32_t touches = 0;
        for (uint32_t i = 0; i < m_table.count; ++i)
            touches += contacts[i].times;
        return touches;
    }

    T_CONTACT       contacts[1000];
    T_CONTACT_TABLE m_table = {contacts, 1000, 0};
};

static void PrintTo(const fvector& v, std::ostream* out)
{
    *out << "(" << v.x << ", " << v.y << ", " << v.z << ")";
}

static void ExpectNear(const fvector& a, const fvector& b, const char* what)
{
    EXPECT_LT(FDist(&a, &b), 1e-4f) << what << ": " << testing::PrintToString(a) << " is not " << testing::PrintToString(b);
}

TEST_F(Shapes, SphereAgainstBox)
{
    const float diagonal = std::sqrt(0.5f);
    const struct { const char* what; fvector place; bool touches; fvector normal; float depth; } cases[] = {
        {"above", {0, 0, 3.9f}, true, {0, 0, 1}, -0.1f},
        {"below", {0, 0, -3.5f}, true, {0, 0, -1}, -0.5f},
        {"right", {2.5f, 0, 0}, true, {1, 0, 0}, -0.5f},
        {"left", {-2.5f, 0.3f, 0}, true, {-1, 0, 0}, -0.5f},
        {"front", {0.3f, 2.8f, 0}, true, {0, 1, 0}, -0.2f},
        {"back", {0.3f, -2.8f, 0}, true, {0, -1, 0}, -0.2f},
        {"beside an edge", {2.5f, 2.5f, 0}, true, {diagonal, diagonal, 0}, std::sqrt(0.5f) - 1.0f},
        {"in the corner that only the larger box reaches", {2.9f, 2.9f, 0}, false, {}, 0},
        {"away", {0, 0, 4.1f}, false, {}, 0},
    };
    cTestOwner boxOwner({100, 50, 10});
    cGeomOOBB  box(0u);
    boxOwner.Carry(&box);
    box.halfExtents = {2, 2, 3};
    for (const auto& c : cases)
    {
        cTestOwner owner(fvector{100, 50, 10} + c.place);
        cGeom      sphere(0u);
        owner.Carry(&sphere);
        sphere.radius = 1.0f;
        const uint32_t count = Touch(sphere, box);
        ASSERT_EQ(count, c.touches ? 2u : 0u) << c.what << ": once from each direction";
        if (!c.touches)
            continue;
        EXPECT_NEAR(contacts[0].depth, c.depth, 1e-4f) << c.what;
        ExpectNear(AxisOf(contacts[0].frame, 2), c.normal, c.what);
        ExpectNear(PositionOf(contacts[0].frame), fvector{100, 50, 10} + c.place - c.normal, c.what);
    }
}

// --- On the ground

class OnGround : public Shapes
{
protected:
    ~OnGround() { FreeSceneOctree(&world.scene); }

    void Build(const T_TEST_MESH& mesh)
    {
        world.AddGround(mesh);
        BuildCollisionOctree(&world.scene, 20, 400);
        ground = std::make_unique<cGeomOctree>(world.scene.octree, 0);
        ground->matrix = GetIdentityMatrix();
    }

    void Gather(cGeom& shape)
    {
        shape.EmptyTriangles();
        shape.CollectTriangles(ground.get());
    }

    T_TRIANGLE_LIST ListAllTriangles() const
    {
        const T_OCTREE& octree = *world.scene.octree;
        T_TRIANGLE_LIST list;
        InitTriangleList(&list, octree.triangleCount);
        for (uint32_t i = 0; i < octree.triangleCount; ++i)
            AddTriangle(&list, &octree.triangles[i]);
        return list;
    }

    cTestScene world;
    std::unique_ptr<cGeomOctree> ground;
};

TEST_F(OnGround, HullTouchesWithThePointsBelowTheSurface)
{
    Build(FlatGround(8, 10));
    cTestScene model;
    cGeomHull  hull(model.Add("Hull", BoxMesh({2, 1, 1})), 100);
    cTestOwner owner({3, 4, 1.5f});
    owner.Carry(&hull);
    hull.ResetHistory();
    owner.body->mDQ = {0, 0, -50};      // reaches the ground within the step that the triangles are gathered for
    Gather(hull);
    EXPECT_EQ(Touch(hull, *ground), 0u);

    owner.MoveTo({3, 4, 0.9f});
    hull.UpdateWorld();
    ASSERT_EQ(Touch(hull, *ground), 8u) << "four corners, from both directions";
    for (uint32_t i = 0; i < 4; ++i)
    {
        EXPECT_NEAR(contacts[i].depth, -0.1f, 1e-5f);
        EXPECT_EQ(contacts[i].secondKind, CONTACT_TRIANGLE);
        ExpectNear(AxisOf(contacts[i].frame, 2), {0, 0, 1}, "normal");
    }

    // Two metres down belongs to another surface.
    owner.MoveTo({3, 4, -1.1f});
    hull.UpdateWorld();
    EXPECT_EQ(Touch(hull, *ground), 8u) << "only the upper corners";
}

TEST_F(OnGround, PointThatCrossedATriangleTouchesWhereItCrossed)
{
    // Two floors; the point flies through the edge of the upper one.
    Build(FlatGround(2, 10));
    T_TRIANGLE_LIST list = ListAllTriangles();
    FMATRIX frame;
    T_PROBE probe;
    InitRayQuery(&probe);
    probe.mLastWorldPos = {9.8f, 0.5f, 0.1f};
    probe.mWorldPos = {10.6f, 0.5f, -0.7f};
    EXPECT_TRUE(ProbeTriangles(&probe, list, &frame, nullptr)) << "crossed at x = 9.9";
    EXPECT_NEAR(probe.depth, -0.7f, 1e-5f);

    probe.mLastWorldPos = {10.6f, 0.5f, -0.6f};
    EXPECT_FALSE(ProbeTriangles(&probe, list, &frame, nullptr)) << "beside the floor";
    EXPECT_EQ(probe.depth, PROBE_MISSED);

    const fvector moved = {5, 0, 0};
    EXPECT_TRUE(ProbeTriangles(&probe, list, &frame, &moved));
    FreeTriangleList(&list);
}

TEST_F(OnGround, SmallTriangleIsNotWiderThanItLooks)
{
    Build(FlatGround(2, 0.05f));
    T_TRIANGLE_LIST list = ListAllTriangles();
    for (const auto& [x, touches] : {std::pair{0.02f, true}, {0.06f, false}, {0.3f, false}})
    {
        FMATRIX frame;
        T_PROBE probe;
        InitRayQuery(&probe);
        probe.mWorldPos = probe.mLastWorldPos = {x, 0.01f, -0.01f};
        EXPECT_EQ(ProbeTriangles(&probe, list, &frame, nullptr) != nullptr, touches) << x;
    }
    FreeTriangleList(&list);
}

// The quick look at four planes at once must never lose a triangle that the exact test takes.
TEST_F(OnGround, FarFromTheOriginNothingIsMissed)
{
    const float far = 9000.0f;
    T_TEST_MESH mesh = FlatGround(4, 10);
    for (fvector& vertex : mesh.vertices)
        vertex = vertex + fvector{far, -far, 300.3f + 0.1f * vertex.x};
    Build(mesh);
    T_TRIANGLE_LIST list = ListAllTriangles();
    FMATRIX frame;
    for (int i = 0; i < 200; ++i)
    {
        const float x = -19.0f + 0.19f * i;
        T_PROBE probe;
        InitRayQuery(&probe);
        probe.mWorldPos = probe.mLastWorldPos = {far + x, -far + 1.0f, 300.3f + 0.1f * x - 0.01f};
        EXPECT_TRUE(ProbeTriangles(&probe, list, &frame, nullptr)) << x;
    }
    FreeTriangleList(&list);
}

TEST_F(OnGround, AggregateHandsItsTrianglesToTheChildrenThatTouchThem)
{
    Build(FlatGround(20, 2));
    cTestScene model;
    t_object*  body = model.Add("BoundingVolume", BoxMesh({4, 2, 1}));
    t_object*  hullObject = model.Add("Hull", BoxMesh({4, 2, 1}), body);
    t_object*  wheel = model.Add("Wheel", BoxMesh({0.5f, 0.5f, 0.5f}), body);
    PositionOf(wheel->relativeMatrix) = {3, 2, -1};
    hullObject->shape = new cGeomHull(hullObject, 100);
    wheel->shape = new cGeom(wheel, 100);
    cGeomAggregate aggregate(body, 500);
    ASSERT_EQ(aggregate.children.size(), 2u);
    ExpectNear(aggregate.children[1]->offset, {3, 2, -1}, "in the body's space");

    cTestOwner owner({0, 0, 1.4f});
    owner.Carry(&aggregate);
    Gather(aggregate);
    EXPECT_GT(aggregate.triangles.count, aggregate.children[1]->triangles.count);
    EXPECT_GT(aggregate.children[1]->triangles.count, 0u);
    for (uint32_t i = 0; i < aggregate.children[1]->triangles.count; ++i)
    {
        const T_COLLISION_TRIANGLE* triangle = aggregate.children[1]->triangles.entries[i];
        EXPECT_LE(std::fabs(triangle->boxCentre.x - 3.0f), triangle->boxHalf.x + 0.501f);
    }

    // A copy has shapes of its own.
    const std::unique_ptr<cGeom> copy(aggregate.Clone());
    EXPECT_EQ(copy->triangles.count, 0u);
    EXPECT_EQ(copy->GetStateSize(), 8u * 24u);
    EXPECT_NE(static_cast<cGeomAggregate*>(copy.get())->children[0], aggregate.children[0]);
}

TEST_F(OnGround, StateComesBackByteForByte)
{
    cTestScene model;
    cGeomHull  hull(model.Add("Hull", BoxMesh({2, 1, 1})), 100);
    cTestOwner owner({3, 4, 5});
    owner.Carry(&hull);
    hull.ResetHistory();
    owner.MoveTo({3.1f, 4, 5});
    hull.UpdateWorld();

    std::vector<uint8_t> state(hull.GetStateSize()), again(state.size());
    cByteWriter first(state.data(), state.size()), second(again.data(), again.size());
    hull.SaveState(first);
    EXPECT_EQ(first.Position(), state.size());
    hull.UpdateWorld();
    cByteReader stored(state.data(), state.size());
    hull.LoadState(stored);
    hull.SaveState(second);
    EXPECT_EQ(state, again);
}

// Replays and the machines of a race rest on this: no build, processor or earlier run may change a bit.
TEST_F(OnGround, ContactsAreTheSameBytesInEveryBuild)
{
    Build(GroundMesh(30, 5, [](float x, float y) { return 2.0f * ExactSin(x * 0.2f) * ExactCos(y * 0.15f); }));
    cTestScene model;
    cGeomHull  hull(model.Add("Hull", BoxMesh({2, 1, 1})), 200);
    cTestOwner owner;
    owner.Carry(&hull);
    uint32_t hash = 2166136261u;
    for (int step = 0; step < 300; ++step)
    {
        const float way = 0.4f * step - 60.0f;
        FMatMakeXYZRot(&owner.body->worldMatrix, 0.01f * step, 0.02f * step, 0.03f * step);
        owner.MoveTo({way, 0.7f * way, 2.5f * ExactSin(0.1f * step)});
        Gather(hull);
        hull.UpdateWorld();
        Touch(hull, *ground);
        for (uint32_t i = 0; i < m_table.count; ++i)
        {
            uint32_t words[17];
            memcpy(words, &contacts[i].frame, sizeof(FMATRIX));
            memcpy(words + 16, &contacts[i].depth, sizeof(float));
            for (const uint32_t word : words)
                hash = (hash ^ word) * 16777619u;
        }
    }
    EXPECT_EQ(hash, 3416592305u);
}

// --- On the water

class OnWater : public Shapes
{
protected:
    // Four cells of 40 m in two rows, with the height as a function of the place in a cell.
    template <class T_HEIGHT>
    cGeomGrid* MakeWater(T_HEIGHT height)
    {
        constexpr uint16_t side = 32;
        const float spacing = 40.0f / (side - 1);
        std::vector<T_VERTICE> vertices;
        for (int i = 0; i < side * side; ++i)
        {
            const float x = (i % side - side / 2) * spacing, y = (i / side - side / 2) * spacing;
            vertices.push_back({.position = {x, y, height(x, y)}});
        }
        m_surface.Write(vertices.data(), side * side);
        m_water = std::make_unique<cGeomGrid>(T_WATER_SHAPE{world.Add("Water", FlatGround(2, 40)), &m_surface, {40, spacing, side}}, 0);
        m_water->matrix = GetIdentityMatrix();
        m_water->EmptyTriangles();
        return m_water.get();
    }

    cGeomGrid* MakeLake()
    {
        return MakeWater([](float, float) { return 0.0f; });
    }

    cTestScene    world;
    cWaterSurface m_surface;
    std::unique_ptr<cGeomGrid> m_water;
};

// Whatever way it lies, and also where cells meet: what it displaces carries it.
TEST_F(OnWater, HullIsCarriedByWhatItDisplaces)
{
    cGeomGrid* water = MakeLake();
    cTestScene model;
    cGeomHull  hull(model.Add("Hull", BoxMesh({2, 1, 1})), 0);
    const struct { float height, roll, displaced; } cases[] = {
        {1.5f, 0, 0}, {0.5f, 0, 4}, {0, 0, 8}, {0, 0.7f, 8}, {0, 3.1415927f, 8}, {-0.9f, 0, 15.2f}, {-1.5f, 0, 16}, {-7, 1, 16},
    };
    for (const auto& c : cases)
        for (const fvector& place : {fvector{11, 12, 0}, fvector{0.3f, 0, 0}})
        {
            cTestOwner owner;
            owner.body->mass = 100000;
            FMatMakeXRot(&owner.body->worldMatrix, c.roll);
            owner.MoveTo(place + fvector{0, 0, c.height});
            owner.Carry(&hull);
            hull.ResetHistory();
            EXPECT_EQ(CollideShapes(&hull, water), c.displaced > 0) << c.height;
            CollideShapes(water, &hull);
            fvector force, torque;
            ApplyFMatrixRotFV(&owner.body->worldMatrix, &owner.body->force, &force);
            ApplyFMatrixRotFV(&owner.body->worldMatrix, &owner.body->torque, &torque);
            EXPECT_NEAR(force.z, c.displaced * 9810, 200) << c.height << " " << c.roll;
            EXPECT_NEAR(force.x, 0, 1);
        }
}

TEST_F(OnWater, WavesLiftOneSideFirst)
{
    cGeomGrid* water = MakeWater([](float x, float) { return 0.1f * x; });
    cTestScene model;
    cGeomHull  hull(model.Add("Hull", BoxMesh({2, 1, 1})), 0);
    cTestOwner owner({20, 20, 0.5f});
    owner.Carry(&hull);
    hull.ResetHistory();
    CollideShapes(&hull, water);
    EXPECT_LT(owner.body->torque.y, -1000) << "the side towards +x rises";
}

// The ground's triangles are gathered once a step and must survive the water's.
TEST_F(OnWater, WaterLeavesTheGroundsTriangles)
{
    cGeomGrid*    water = MakeLake();
    cTestScene    model;
    cGeomPointSet points(model.Add("Points", BoxMesh({2, 1, 1})), 100);
    cTestOwner    owner({1, 2, 0.5f});
    owner.Carry(&points);
    points.ResetHistory();
    T_COLLISION_TRIANGLE ground{.corners = {{0, 0, -5}, {1, 0, -5}, {0, 1, -5}}};
    PrepareCollisionTriangle(&ground);
    AddTriangle(&points.triangles, &ground);
    EXPECT_EQ(Touch(points, *water), 8u);
    EXPECT_EQ(points.triangles.count, 1u);
    EXPECT_EQ(points.triangles.entries[0], &ground);
}
