/*
 * Checks what a scene's collision data go through: an octree is built from the ground, written
 * beside the scene's file and read back, and must then hold the same triangles. The file is made
 * anew when it is older than the scene, refused when it is damaged or was made under other load
 * flags, and its absence ends the program if it is required. The tests of the file share one
 * folder on disk and a global load argument, which the fixture puts back. Further tests cover the
 * grid of blocks that lists events and solids by place, and event zones that turn with their
 * object.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "support/made_scene.h"

#include "exec/resource/resource.h"
#include "host/files/files.h"
#include "vision/collision/collision_blocks.h"
#include "vision/collision/collision_database.h"
#include "vision/collision/collision_octree.h"

namespace fs = std::filesystem;

class CollisionDataBase : public testing::Test
{
protected:
    // The folder is emptied first, so that no database left by an earlier run is read. The scene's
    // file needs no real content: its time is what the database's is compared with. The ground is
    // uneven, which gives the tree triangles at differing heights.
    CollisionDataBase() : world(ToEnginePath((m_folder / "Track.vsf").c_str()))
    {
        fs::remove_all(m_folder);
        fs::create_directories(m_folder);
        std::ofstream(m_folder / "Track.vsf") << "scene";
        world.AddGround(GroundMesh(20, 10.0f, [](float x, float y) { return x * 0.1f + std::sin(y); }));
    }
    ~CollisionDataBase()
    {
        FreeSceneOctree(&world.scene);
        FreeSceneBlockGrid(&world.scene);
        ResourceOpenArgument = 0;
        fs::remove_all(m_folder);
    }

    std::vector<char> ReadFile() const
    {
        std::ifstream file(m_database, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    void WriteFile(const std::vector<char>& bytes) const
    {
        std::ofstream(m_database, std::ios::binary).write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
    }

    // Declared before the world, whose construction already uses the folder's path.
    const fs::path m_folder = fs::current_path() / "collision";
    const fs::path m_database = m_folder / "Track.cdb";
    cTestScene     world;
};

// The leaf triangles by number, in tree order.
static void ListTriangles(const T_OCTREE* octree, const T_OCTREE_NODE* node, std::vector<int64_t>* out)
{
    // A missing child is noted as -1, so that trees with the same triangles but another shape
    // differ. Triangles are noted by their index in the array, because their addresses change from
    // one load to the next.
    if (!node)
        out->push_back(-1);
    else if (node->kind == OCTREE_LEAF)
        for (const T_COLLISION_TRIANGLE* triangle : *static_cast<const T_OCTREE_LEAF*>(node))
            out->push_back(triangle - octree->triangles);
    else
        for (const T_OCTREE_NODE* child : static_cast<const T_OCTREE_BRANCH*>(node)->children)
            ListTriangles(octree, child, out);
}

static std::vector<int64_t> TrianglesOf(const t_scene& scene)
{
    std::vector<int64_t> numbers;
    ListTriangles(scene.octree, scene.octree->root, &numbers);
    return numbers;
}

TEST_F(CollisionDataBase, SecondLoadReadsWhatTheFirstBuilt)
{
    // False means that the file need not exist: the tree is built and the file written.
    LoadCollisionDataBase(&world.scene, false, 128.0f);
    ASSERT_TRUE(fs::exists(m_database));
    const std::vector<int64_t> built = TrianglesOf(world.scene);
    const fvector step = world.scene.octree->step;
    ASSERT_TRUE(ReadCollisionDataBase(&world.scene));
    EXPECT_EQ(TrianglesOf(world.scene), built);
    EXPECT_EQ(world.scene.octree->step.z, step.z);

    // The file remembers the argument it was made under, and reading it under another one is
    // refused.
    ResourceOpenArgument = 0x5F;
    EXPECT_FALSE(ReadCollisionDataBase(&world.scene)) << "made under other load flags";
}

TEST_F(CollisionDataBase, OlderFileIsMadeAnew)
{
    // An empty file, dated an hour before the scene. Although the file is required in the load
    // below, being out of date leads to a new one and not to the program's end.
    WriteFile({});
    fs::last_write_time(m_database, fs::last_write_time(m_folder / "Track.vsf") - std::chrono::hours(1));
    EXPECT_TRUE(CollisionDataBaseIsOlder(&world.scene));
    LoadCollisionDataBase(&world.scene, true, 128.0f);
    EXPECT_FALSE(CollisionDataBaseIsOlder(&world.scene));
    EXPECT_TRUE(ReadCollisionDataBase(&world.scene));
}

// Whatever is wrong in the file, it is either refused or read without harm.
TEST_F(CollisionDataBase, DamagedFilesAreRefused)
{
    LoadCollisionDataBase(&world.scene, false, 128.0f);
    const std::vector<char> good = ReadFile();
    ASSERT_GT(good.size(), 500u);

    const auto reads = [&](std::vector<char> bytes)
    {
        WriteFile(bytes);
        return ReadCollisionDataBase(&world.scene);
    };
    EXPECT_FALSE(reads({}));
    EXPECT_FALSE(reads({good.begin(), good.begin() + 30}));
    EXPECT_FALSE(reads({good.begin(), good.end() - 1}));

    std::vector<char> leafAsRoot = good;
    // The root node follows the first 48 bytes. A root must be a branch, so one marked as a leaf
    // is refused.
    leafAsRoot[48] = 1;
    EXPECT_FALSE(reads(leafAsRoot));

    // Branches in branches, deeper than any tree.
    std::vector<char> nested(good.begin(), good.begin() + 48);
    // A hundred thousand levels of eight bytes each: a reader that followed them by recursion
    // without a limit would run out of stack.
    for (int i = 0; i < 100000; ++i)
        nested.insert(nested.end(), {0, 0, 0, 0, 1, 0, 0, 0});
    EXPECT_FALSE(reads(nested));

    // Inverts one byte at a time. As 37 leaves a remainder of 1 when divided by 4, the places run
    // through all four bytes of a 32-bit field. The result of reading is ignored, since some
    // changes still make a valid file; the lookup then walks whatever tree the scene has.
    for (size_t place = 0; place < good.size(); place += 37)
    {
        std::vector<char> damaged = good;
        damaged[place] = static_cast<char>(damaged[place] ^ 0xFF);
        reads(damaged);
        const fvector point = {1, 1, 1};
        FindOctreeLeaf(&world.scene, &point);
    }
}

TEST_F(CollisionDataBase, RequiredFileThatIsMissingEndsTheProgram)
{
    // This style runs the test again in a new process. The fixture has just emptied the folder, so
    // the required file is missing there as well.
    testing::FLAGS_gtest_death_test_style = "threadsafe";
    EXPECT_EXIT(LoadCollisionDataBase(&world.scene, true, 128.0f), testing::ExitedWithCode(1), "");
}

// --- Block grid and events

TEST(BlockGrid, CellsFollowTheBox)
{
    // Cells are 128 wide and the origin is rounded down to a multiple of that. From -130 it
    // becomes -256, and up to 126 are 382 units, hence three cells. A side of exactly 256 needs
    // two, one of 257 a third.
    const struct { fvector min, max; fvector origin; int32_t counts[3]; } cases[] = {
        {{-130, 0, 0}, {126, 100, 0}, {-256, 0, 0}, {3, 1, 1}},
        {{10, 10, 10}, {20, 20, 20}, {0, 0, 0}, {1, 1, 1}},
        {{0, 0, 0}, {256, 257, 1}, {0, 0, 0}, {2, 3, 1}},
    };
    for (const auto& c : cases)
    {
        T_BLOCK_GRID grid;
        InitBlockGrid(&grid, &c.min, &c.max, 128.0f);
        EXPECT_EQ(grid.origin.x, c.origin.x);
        EXPECT_EQ(grid.nx, c.counts[0]);
        EXPECT_EQ(grid.ny, c.counts[1]);
        EXPECT_EQ(grid.nz, c.counts[2]);
    }
}

TEST(BlockGrid, ListsEventsAndSolidsWhereTheyAre)
{
    cTestScene world;
    world.AddGround(FlatGround(10, 100));
    constexpr uint32_t event = OBJ_COLLISION | OBJ_EVENT;
    // The lap zone reaches from x = 130 to 270 and so across the cell border at 256. Of the
    // others, one is killed and one has no collision flag, so neither may be listed; the box is a
    // solid and no event.
    t_object* lap = world.AddZone("Lap", {200, 10, 0}, {70, 1, 5}, event);
    t_object* box = world.AddZone("Box", {200, 10, 0}, {1, 1, 1}, OBJ_COLLISION);
    world.AddZone("Gone", {200, 10, 0}, {1, 1, 1}, event | OBJ_KILL);
    world.AddZone("NoCollision", {200, 10, 0}, {1, 1, 1}, OBJ_EVENT);
    FillSceneBlockGrid(&world.scene, 128.0f);

    const auto eventsAt = [&](fvector place)
    {
        // There is no slot outside the grid, and a slot within it may be empty. Both count as no
        // events here.
        void** slot = GetBlockSlot(world.scene.blockGrid, &place);
        const auto* block = slot ? static_cast<const T_BLOCK*>(*slot) : nullptr;
        return block ? std::vector<t_object*>(block->Events(), block->Events() + block->events) : std::vector<t_object*>();
    };
    EXPECT_EQ(eventsAt({200, 10, 0}), std::vector{lap});
    EXPECT_EQ(eventsAt({260, 10, 0}), std::vector{lap}) << "in every cell that it touches";
    EXPECT_TRUE(eventsAt({-200, 10, 0}).empty());
    EXPECT_TRUE(eventsAt({1e9f, NAN, 0}).empty());

    const fvector place = {200, 10, 0};
    const auto*   block = static_cast<const T_BLOCK*>(*GetBlockSlot(world.scene.blockGrid, &place));
    EXPECT_EQ(block->solids, 1);
    EXPECT_EQ(block->Objects()[0], box);
    FreeSceneBlockGrid(&world.scene);
    EXPECT_FALSE(world.scene.blockGrid);
}

// A gate turned by a quarter lies across its old place, frozen or not.
TEST(EventZones, TurnWithTheirObject)
{
    for (const uint32_t flags : {0u, uint32_t{OBJ_FROZEN}})
    {
        cTestScene world;
        t_object*  gate = world.AddZone("Gate", {100, 0, 0}, {10, 1, 5}, flags);
        FMatMakeZRot(&gate->relativeMatrix, 1.5707963f);
        // The frozen gate has its centre set to its place in the world; the other keeps the one
        // that AddZone gave it.
        if (flags & OBJ_FROZEN)
            gate->centre.position = {100, 0, 0};
        FMATRIX placement;
        GetObjectPlacement(gate, &placement);

        FMATRIX contact = *GetIdentityMatrix();
        float   depth;
        // After the turn the half size of 10 lies along y and that of 1 along x. This point is
        // inside, half a metre from a side. The next, 8 m off along x, was inside before the turn
        // and no longer is.
        PositionOf(contact) = {100.5f, 2, 0};
        EXPECT_TRUE(BoxEventTest(&placement, gate, &contact, &depth));
        EXPECT_NEAR(depth, -0.5f, 1e-4f) << "nearest to the side that now looks along -x or x";
        EXPECT_NEAR(std::fabs(AxisOf(contact, 2).x), 1.0f, 1e-5f);
        PositionOf(contact) = {108, 0.5f, 0};
        EXPECT_FALSE(BoxEventTest(&placement, gate, &contact, &depth));
        PositionOf(contact) = {100.5f, 8, 0};
        EXPECT_TRUE(PlaneEventTest(&placement, gate, &contact, &depth));
        EXPECT_NEAR(AxisOf(contact, 2).x, -1.0f, 1e-5f);
    }
}
