// Every track can be driven: closed ground below, nothing in the way, and whatever falls on the road stays there.
#include <gtest/gtest.h>

#include "support/physics_scene.h"
#include "exec/core/log.h"
#include "truck_model.h"
#include "vision/collision/collision_query.h"

namespace
{
constexpr float   ROAD = 6.5f;                  // half width, metres
constexpr fvector TRUCK = {1.25f, 3, 1.2f};     // half extents

// A level of the installation as the game loads it, with its physics.
class cLevel
{
public:
    struct T_PLACE
    {
        fvector position, ahead, left;
        float   verge;          // from there to half a metre before the walls
    };

    // The half's folder is set before the scene is opened, and the world exists before the scene's
    // physics is made in it. ReadLine comes last, as it looks for objects in the loaded scene.
    explicit cLevel(const std::filesystem::path& file)
    {
        const cResourceFolder half(HalfOf(file).c_str());
        scene = OpenResourceAs<t_scene>(&_VisionBase.scenes, ToEnginePath(file.c_str()).c_str(),
                                        RES_FULL_PATH | RES_OWN_NAME | RES_HIERARCHICAL, SCENE_LOAD_LEVEL);
        LoadSurfaceProps();
        NewDynamicsWorld(100, 4000);
        DynamicsWorld->flags = DYN_RUNNING;
        physics = InitDynamicsScene(scene);
        // The scene's octree becomes the shape of one immovable object. Without it the trucks
        // would have no ground or walls to touch.
        auto* ground = new cObject("World", nullptr, new cGeomOctree(scene->octree, 0), &scene->root);
        ground->flags = DYNOBJ_FIXED | DYNOBJ_STATIC;
        LinkObject(physics, ground);
        ReadLine();
    }

    // Undoes the constructor backwards: the ground's shape refers to the scene's octree, so the
    // physics goes before the scene. The truck model, being a member, is released after this body.
    ~cLevel()
    {
        KillDynamicsScene(physics);
        KillDynamicsWorld();
        RemoveResource(scene);
    }

    t_object* Find(const char* name) const { return static_cast<t_object*>(FindResourceInTree(scene->root.subResources.head, name)); }

    // Height of the ground under a point at most some metres above it; far below when there is none.
    float HeightAt(const fvector& point) const
    {
        // The ray starts half a metre above the point, so ground slightly higher than the point is
        // found too. With the point at 10 m it starts at 10.5, and a depth of 0.7 gives a height
        // of 9.8. Where nothing is hit, the huge negative height makes a step that no tolerance
        // lets pass.
        T_PROBE probe;
        InitRayQuery(&probe);
        probe.mWorldPos = point + fvector{0, 0, 0.5f};
        FMATRIX frame;
        return OctreeRayCast(&probe, scene, &frame, nullptr) ? probe.mWorldPos.z - probe.depth : -1e9f;
    }

    // ReadLine has taken half a metre off the distance to the walls, and it is added again here.
    // Being nearer to one place than its walls are is enough.
    bool IsBetweenTheWalls(const fvector& point) const
    {
        return std::ranges::any_of(line, [&](const T_PLACE& place) { return FDist(&place.position, &point) < place.verge + 0.5f; });
    }

    // Along the road. Its lowest points hang so high above it.
    cObject* AddTruck(const T_PLACE& place, float aside, float height)
    {
        FMATRIX standing = *GetIdentityMatrix();
        // The truck's own front looks along its negative y axis, hence the reversed direction.
        // Left, backwards and up together form a right-handed frame.
        AxisOf(standing, 0) = place.left;
        AxisOf(standing, 1) = place.ahead * -1;
        // Belly is the hull's lowest z in the truck's space, so subtracting it puts that point,
        // not the origin, at the wanted height. With a belly of 0.4 and a height of 0.5 the origin
        // is 0.1 above the road.
        PositionOf(standing) = place.position + place.left * aside + fvector{0, 0, height - model.belly};
        T_RIGID_BODY* body = NewBody(5300, TRUCK, {});
        SetBodyMatrix(body, &standing);
        auto* truck = new cObject("Truck", body, model.shape->Clone());
        LinkObject(physics, truck);
        truck->Reset();
        return truck;
    }

    void Run(int seconds)
    {
        for (int step = 0; step < seconds * STEPS_PER_SECOND; ++step)
            StepDynamics(physics);
    }

    std::vector<T_PLACE> line;          // along the road

    t_scene*          scene;
    T_DYNAMICS_SCENE* physics;
    cTruckModel       model{"Anvil"};

private:
    void ReadLine()
    {
        const t_object* path = Find("Line");
        ASSERT_TRUE(path);
        const uint32_t count = path->vertexCount;
        for (uint32_t i = 0; i < count; ++i)
        {
            // The line is closed: the last vertex looks towards the first. The slope is dropped
            // before normalising, so that steps along and across the road are measured in the
            // level plane.
            fvector ahead = path->vertices[(i + 1) % count].position - path->vertices[i].position;
            ahead.z = 0;
            FVectorNormal(&ahead, &ahead);
            line.push_back({path->vertices[i].position, ahead, {-ahead.y, ahead.x, 0}, DistanceToWalls(path->vertices[i].position) - 0.5f});
        }
    }

    // Measured in plan, to the vertices of the walls. The walls are numbered without gaps from
    // Guard01, and the first name that isn't found ends the search.
    float DistanceToWalls(const fvector& point) const
    {
        float nearest = 1e9f;
        for (int number = 1; const t_object* wall = Find(FormatText("Guard%02d", number)); ++number)
            for (const T_VERTICE& vertex : std::span(wall->vertices, wall->vertexCount))
                nearest = std::min(nearest, std::hypot(vertex.position.x - point.x, vertex.position.y - point.y));
        return nearest;
    }
};

class Track : public testing::TestWithParam<std::filesystem::path>
{
protected:
    // The engine is declared before the level, so it is there when the level loads and outlives
    // it.
    cEngine m_engine{{.backend = DisplayBackend::Null}};
    cLevel  m_level{GetParam()};
};
}

TEST_P(Track, GroundIsClosedFromWallToWall)
{
    constexpr float step = 0.5f, steepest = 0.35f;
    int             holes = 0;
    for (const cLevel::T_PLACE& place : m_level.line)
    {
        for (float ahead = 0; ahead < 6; ahead += 1)
        {
            float before = place.position.z;
            for (float aside = -place.verge; aside <= place.verge; aside += step)
            {
                const fvector point = place.position + place.ahead * ahead + place.left * aside;
                const float   height = m_level.HeightAt(point);
                // Across the road, neighbouring samples half a metre apart may differ by 0.35 m.
                // The first sample has no neighbour and is compared with the line's own height,
                // hence the wider limit; the float comparison is exact because aside still has its
                // starting value.
                holes += std::fabs(height - before) > (aside == -place.verge ? 1.0f : steepest);
                before = height;
            }
        }
    }
    EXPECT_EQ(holes, 0);
}

TEST_P(Track, NothingStandsInTheWay)
{
    constexpr float above = 0.5f;       // hills rise under the truck's ends
    int             blocked = 0;
    for (const cLevel::T_PLACE& place : m_level.line)
    {
        // The outermost boxes keep 3 m more from the walls. With a verge of 12 they stand at 9 and
        // the road's edge at 6.5; with a verge of 8 both are at 5.
        const float beforeWall = place.verge - 3, edge = std::min(ROAD, beforeWall);
        for (const float aside : {-beforeWall, -edge, -3.0f, 0.0f, 3.0f, edge, beforeWall})
        {
            // The centre is 1.7 m above the line, which leaves the box's underside half a metre
            // up.
            const fvector centre = place.position + place.left * aside + fvector{0, 0, TRUCK.z + above};
            const fvector axes[3] = {place.left, place.ahead * -1, {0, 0, 1}};
            const T_COLLISION_TRIANGLE* near[400];
            // The search distance of 4 m exceeds the box's half diagonal of about 3.46 m, so
            // triangles that reach any corner of it are within range.
            const uint32_t count = FindTrianglesNearPoint(m_level.scene, &centre, 4, near, 400);
            for (uint32_t i = 0; i < count; ++i)
                blocked += TriangleBoxOverlap(near[i]->corners, &centre, axes, &TRUCK.x);
        }
    }
    EXPECT_EQ(blocked, 0);
}

TEST_P(Track, DroppedTrucksRestOnTheRoad)
{
    constexpr size_t every = 4;         // points of the line: 24 m apart
    std::vector<std::pair<const cObject*, float>> trucks;
    for (size_t i = 0; i < m_level.line.size(); i += every)
    {
        const cLevel::T_PLACE& place = m_level.line[i];
        // Successive trucks are dropped 3.5 m to one side, on the line and 3.5 m to the other.
        // Each should come to rest with its belly at the height of the line, so the road may
        // hardly tilt crosswise.
        trucks.emplace_back(m_level.AddTruck(place, i / every % 3 * 3.5f - 3.5f, 0.5f), place.position.z - m_level.model.belly);
    }
    m_level.Run(4);
    for (const auto& [truck, height] : trucks)
    {
        EXPECT_NEAR(truck->body->mQ.z, height, 0.15f) << truck->body->mQ.x << ", " << truck->body->mQ.y;
        EXPECT_LT(FVectorNorm(&truck->body->mDQ), 0.1f) << truck->body->mQ.x << ", " << truck->body->mQ.y;
    }
}

TEST_P(Track, WallsHoldTrucks)
{
    constexpr size_t every = 10;
    constexpr float  speed = 25;        // metres a second, straight at the wall
    std::vector<const cObject*> trucks;
    for (size_t i = 0; i < m_level.line.size(); i += every)
    {
        const cLevel::T_PLACE& place = m_level.line[i];
        // Trucks go alternately to the right and the left. In three seconds at 25 m/s one that met
        // no wall would slide up to 75 m, far out of its road.
        const float            side = i / every % 2 ? 1 : -1;
        cObject*               truck = m_level.AddTruck(place, side * place.verge / 2, 0.1f);
        truck->body->mDQ = place.left * (side * speed);
        trucks.push_back(truck);
    }
    m_level.Run(3);
    for (const cObject* truck : trucks)
        EXPECT_TRUE(m_level.IsBetweenTheWalls(MovePoint(truck->body->worldMatrix, {0, 0, TRUCK.z}))) << truck->body->mQ.x << ", "
            << truck->body->mQ.y;
}

// The game reads these by their names.
TEST_P(Track, HasWhatARaceNeeds)
{
    for (int slot = 1; slot <= 16; ++slot)
    {
        const t_object* start = m_level.Find(FormatText("Start%02d", slot));
        ASSERT_TRUE(start) << slot;
        FMATRIX placement;
        GetObjectPlacement(start, &placement);
        EXPECT_NEAR(m_level.HeightAt(PositionOf(placement)), PositionOf(placement).z, 0.02f) << "slot " << slot;
        EXPECT_GT(AxisOf(placement, 2).z, 0.99f);
    }
    ASSERT_TRUE(m_level.Find("Lap"));
    ASSERT_TRUE(m_level.Find("IdealLine"));
    EXPECT_EQ(m_level.Find("IdealLine")->vertexCount, m_level.Find("Line")->vertexCount);
    EXPECT_EQ(ParentOf(m_level.Find("IdealLine")), m_level.Find("Line"));
    EXPECT_STREQ(FirstOf(m_level.scene->lights)->name, "SkyLight");
    EXPECT_TRUE(m_level.scene->background && m_level.scene->background->sky);
}

INSTANTIATE_TEST_SUITE_P(Installation, Track, testing::ValuesIn([]
{
    std::vector<std::filesystem::path> levels;
    for (const auto& file : FindFiles(".cdb"))
        levels.push_back(std::filesystem::path(file).replace_extension(".vsf"));
    return levels;
}()), [](const auto& info)
{
    std::string name = info.param.stem();
    // The letter is taken as unsigned because isalnum is undefined for negative values other than
    // EOF.
    std::ranges::replace_if(name, [](unsigned char letter) { return !isalnum(letter); }, '_');      // a test's name holds no others
    return name;
});
