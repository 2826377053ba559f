// Objects of a scene file stand where they were modelled, whatever they hang on and however they are kept.
#include "scene_file_context.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// With geometry in the objects' own spaces, and Frozen in the world.
class cHierarchy : public cSceneFileTest, public testing::WithParamInterface<uint32_t>
{
};
// Each TEST_P below runs once per value, so its expectations must hold for both ways of keeping
// geometry, or ask GetParam where the two differ.
INSTANTIATE_TEST_SUITE_P(Geometry, cHierarchy, testing::Values(SCENE_LOAD_WELD, SCENE_LOAD_WELD | SCENE_LOAD_FROZEN),
                         [](const auto& info) { return info.param & SCENE_LOAD_FROZEN ? "Frozen" : "InObjects"; });

TEST_P(cHierarchy, ObjectsStandWhereTheyWereModelled)
{
    AddBox("Truck", {10, 0, 0}).placement = At({10, 0, 0}, 0, 0, 90);
    // Placements in the model are given in the world, also for children. Were this one taken as
    // relative to the truck, which is turned by 90 degrees, the wheel would land at (10, 12, 0)
    // and not at (12, 0, 0).
    AddBox("Wheel", {12, 0, 0}, {1, 1, 1}, "Truck");
    AddBox("Nut", {13, 1, 0}, {0.1f, 0.1f, 0.1f}, "Wheel");
    m_model.cameras = {{.name = "Driver", .position = {10, 1, 3}, .target = {20, 1, 3}, .parent = "Truck"}};
    const t_scene* scene = Load(GetParam());

    t_object* truck = Find(scene, "Truck");
    EXPECT_EQ(ParentOf(Find(scene, "Nut")), Find(scene, "Wheel"));
    EXPECT_THAT(CentreOf(truck), LiesAt(fvector{10, 0, 0}, 1e-4f));
    EXPECT_THAT(CentreOf(Find(scene, "Wheel")), LiesAt(fvector{12, 0, 0}, 1e-4f));
    EXPECT_THAT(CentreOf(Find(scene, "Nut")), LiesAt(fvector{13, 1, 0}, 1e-4f));

    auto* driver = FindIn<T_3D_CONTEXT>(scene->contexts, "Driver");
    // The camera matrix is worked out here from the parent and the target, so it has to be called
    // before the matrix is read. The target lies 10 further along x at the same height, hence a
    // view along (1, 0, 0).
    CalcContextPos(driver, driver->attachedTo, driver->target);
    EXPECT_EQ(driver->attachedTo, truck);
    EXPECT_THAT(PositionOf(driver->camera.matrix), LiesAt(fvector{10, 1, 3}, 1e-4f));
    EXPECT_THAT(AxisOf(driver->camera.matrix, 2), LiesAt(fvector{1, 0, 0}, 1e-4f));
}

TEST_P(cHierarchy, CopiesAndDummiesStandInTheirOwnPlaces)
{
    AddBox("Tree", {1, 0, 0});
    // These lines make the rock solid, which is what lets it be frozen; the tree has none and
    // stays unfrozen in both runs.
    AddBox("Rock", {-5, 0, 0}).properties = "[COLLISION]\nTYPE=MESH\n";
    T_MODEL_OBJECT& group = m_model.AddObject("Forest");
    group.kind = MODEL_KIND::DUMMY;
    // The parent is moved and turned by 45 degrees so that a copy which wrongly inherits this
    // would miss both its place and its axis below.
    group.placement = At({100, 0, 0}, 0, 0, 45);
    for (const char* original : {"Tree", "Rock"})
    {
        T_MODEL_OBJECT& copy = m_model.AddObject(std::string(original) + "Copy", "Forest");
        // A copy brings no mesh of its own, only the name of the object whose geometry it takes.
        copy.kind = MODEL_KIND::COPY;
        copy.original = original;
        copy.placement = At({110, 7, 0}, 0, 0, 90);
    }
    const t_scene* scene = Load(GetParam());
    EXPECT_THAT(CentreOf(Find(scene, "Tree")), LiesAt(fvector{1, 0, 0}, 1e-4f));
    EXPECT_THAT(CentreOf(Find(scene, "Rock")), LiesAt(fvector{-5, 0, 0}, 1e-4f));
    for (const char* name : {"TreeCopy", "RockCopy"})
    {
        const t_object* copy = Find(scene, name);
        EXPECT_EQ(ParentOf(copy), Find(scene, "Forest"));
        EXPECT_THAT(CentreOf(copy), LiesAt(fvector{110, 7, 0}, 1e-3f)) << name;
        FMATRIX placement;
        GetObjectPlacement(copy, &placement);
        // A turn of 90 degrees about z takes the x axis to (0, 1, 0). A frozen copy has its
        // vertices in the world already, yet its placement still has to tell this turn.
        EXPECT_THAT(AxisOf(placement, 0), LiesAt(fvector{0, 1, 0}, 1e-4f)) << name;
    }

    // Solid ground lies in the world for good; all else shares one geometry.
    const t_object *rock = Find(scene, "Rock"), *rockCopy = Find(scene, "RockCopy");
    EXPECT_EQ(Find(scene, "Tree")->vertices, Find(scene, "TreeCopy")->vertices);
    // Frozen vertices lie in the world, so two rocks in different places cannot share them. The
    // comparison therefore flips with the parameter, while the trees share theirs in both runs.
    EXPECT_EQ(rock->vertices == rockCopy->vertices, !(GetParam() & SCENE_LOAD_FROZEN));
    EXPECT_EQ(rockCopy->objectFlags & OBJ_FROZEN, GetParam() & SCENE_LOAD_FROZEN ? OBJ_FROZEN : 0u);
}

TEST_P(cHierarchy, AStretchedObjectHasItsVolumeWhereItStands)
{
    FMATRIX& placement = AddBox("Ball", {0, 40, 0}).placement;
    // Halves the box along y, the axis it is moved on. A centre scaled once too often or once too
    // seldom would show up at 20 or 80 instead of 40.
    AxisOf(placement, 1) *= 0.5f;
    const t_object* ball = Find(Load(GetParam()), "Ball");
    fvector         corners[8], middle = {};
    GetObjectBoxCorners(ball, corners);
    for (const fvector& corner : corners)
        middle += corner * 0.125f;
    EXPECT_THAT(middle, LiesAt(fvector{0, 40, 0}, 1e-3f));
}

TEST_P(cHierarchy, LevelsOfAGroupBecomeOneObject)
{
    T_MODEL_OBJECT& group = m_model.AddObject("Tree");
    group.kind = MODEL_KIND::LOD_GROUP;
    for (int level = 1; level <= 2; ++level)
    {
        // The first round makes Level02 with the coarser cylinder, the second Level01 with the
        // finer one. The coarse level so comes first in the model, and the loader has to go by the
        // number and not by the order.
        const std::string number = "0" + std::to_string(3 - level), whole = "Level" + number;
        m_model.AddObject(whole, "Tree").mesh.Add(MakeCylinder(1, 4, 8 * level), 0);
        m_model.AddObject("Branch" + number, whole).mesh.Add(MakeCylinder(0.2f, 1, 6 * level), 0, At({2, 0, 1}));
        // The last object is the branch just added. Its own height of 5 and the mesh's offset of
        // (2, 0, 1) add up to the centre (2, 0, 6) expected at the end.
        m_model.objects.back().placement = At({0, 0, 5});
    }
    AddBox("Leaf05", {0, 0, 9}, {1, 1, 1}, "Level02");      // the finer level has none
    // Has to be set before Load, as the report comes up during loading. The leaf without a finer
    // partner is then left out, which is why only Branch is found below the tree.
    m_expectedBoxes = {HasSubstr("Could not find parent object \"Leaf\" to create lod. Object name \"Leaf05\" should be \"Leaf05\"")};
    const t_scene* scene = Load(GetParam());

    EXPECT_THAT(NamesOf(scene->root.subResources), ElementsAre("Tree"));
    t_object* tree = Find(scene, "Tree");
    EXPECT_THAT(NamesOf(tree->subResources), ElementsAre("Branch"));
    t_object* branch = FirstOf<t_object>(tree->subResources);
    for (t_object* object : {tree, branch})
    {
        // Level 1 is selected next, so without a second level there would be no point in going on.
        ASSERT_EQ(object->lod->count, 2u);
        const uint32_t finest = object->vertexCount;
        // The object starts at its finest level; choosing level 1 must change its own vertex count
        // to a lower one.
        SetLOD(object, 1);
        EXPECT_LT(object->vertexCount, finest);
    }
    EXPECT_THAT(CentreOf(tree), LiesAt(fvector{0, 0, 0}, 1e-3f));
    EXPECT_THAT(CentreOf(branch), LiesAt(fvector{2, 0, 6}, 1e-3f));
}

TEST_P(cHierarchy, WhatMovesKeepsItsGeometryToItself)
{
    AddBox("Base", {20, 0, 0});
    T_MODEL_OBJECT& door = AddBox("Door", {22, 0, 0}, {1, 1, 1}, "Base");
    // Keys are relative to the parent, unlike the placements: (2, 0, 0) below a base at 20 is 22
    // in the world, and the second key leads to (22, 5, 0).
    door.places = {{0, {2, 0, 0}}, {10, {2, 5, 0}}};
    // Frame, angle in degrees and axis.
    door.turns = {{0, 0, {0, 0, 1}}, {10, 90, {0, 0, 1}}};
    m_model.frameRate = 25;
    t_scene* scene = Load(GetParam());
    t_object* moving = Find(scene, "Door");
    EXPECT_EQ(scene->animations->frameRate, 25);
    // Frames 0 to 10, both ends counted.
    EXPECT_EQ(scene->animations->frameCount, 11u);
    EXPECT_THAT(CentreOf(moving), LiesAt(fvector{22, 0, 0}, 1e-4f));
    ApplySceneAnims(scene, 10);
    EXPECT_THAT(CentreOf(moving), LiesAt(fvector{22, 5, 0}, 1e-4f));
    EXPECT_THAT(AxisOf(moving->relativeMatrix, 0), LiesAt(fvector{0, 1, 0}, 1e-4f));
    // Going back from frame 10 to 5 must give the pose of frame 5 itself, so frames do not build
    // on one another. Half of 90 degrees puts the x axis at 45, which is (0.707, 0.707, 0).
    ApplySceneAnims(scene, 5);
    EXPECT_THAT(AxisOf(moving->relativeMatrix, 0), LiesAt(fvector{std::sqrt(0.5f), std::sqrt(0.5f), 0}, 1e-4f));
}

// --- Hierarchies that no exporter writes

class cDamagedHierarchy : public cSceneFileTest
{
protected:
    static void WriteNode(T_RFILE* file, uint16_t tag, const char* name, uint16_t id, uint16_t parent)
    {
        StartChunk(file, tag);
        WriteValueChunk(file, CHUNK_NODE_ID, id);
        StartChunk(file, CHUNK_NODE_HEADER);
        WriteText(file, name);
        // The parent is the last of three 16-bit values, and the types given here set that layout.
        // NO_PARENT_NODE stands for an object at the top.
        WriteValues(file, uint16_t{0}, uint16_t{0}, parent);
        EndChunk(file);
        EndChunk(file);
    }

    static void WriteBox(T_RFILE* file, const char* name)
    {
        StartChunk(file, CHUNK_OBJECT);
        WriteText(file, name);
        StartChunk(file, CHUNK_MESH);
        // The leading 2 is the number of points that follow and must agree with them. The object
        // has no faces, as these tests look at names and parents only.
        WriteValueChunk(file, CHUNK_VERTICES, uint16_t{2}, fvector{0, 0, 0}, fvector{1, 0, 0});
        EndChunk(file);
        EndChunk(file);
    }
};

TEST_F(cDamagedHierarchy, WrongParentsAreReportedAndLeftOut)
{
    m_expectedBoxes.assign(4, HasSubstr("Could not find parent object for "));
    const t_scene* scene = LoadChunks([](T_RFILE* file)
    {
        for (const char* name : {"A", "B", "C", "D"})
            WriteBox(file, name);
        StartChunk(file, CHUNK_OBJECT);
        WriteText(file, "Lamp");
        WriteValueChunk(file, CHUNK_LIGHT, fvector{});
        EndChunk(file);
        WriteNode(file, CHUNK_LIGHT_NODE, "Lamp", 9, NO_PARENT_NODE);
        // The parent's node comes later in the file, so it cannot be looked up while this one is
        // being read. A and B form a ring that has to be broken: A stays below B, and B goes to
        // the root.
        WriteNode(file, CHUNK_OBJECT_NODE, "A", 1, 2);          // below B, which wants to hang on A
        WriteNode(file, CHUNK_OBJECT_NODE, "B", 2, 1);
        WriteNode(file, CHUNK_OBJECT_NODE, "C", 3, 3);          // on itself
        // Id 9 does exist, but belongs to a light, so finding the id alone is not enough to accept
        // it as a parent.
        WriteNode(file, CHUNK_OBJECT_NODE, "D", 4, 9);          // on a light
        WriteNode(file, CHUNK_OBJECT_NODE, "D", 5, 77);         // on nothing
        // No object has this name, so although its parent is valid the node adds nothing to the
        // scene.
        WriteNode(file, CHUNK_OBJECT_NODE, "Unknown", 6, 1);
    });
    EXPECT_THAT(NamesOf(scene->root.subResources), testing::UnorderedElementsAre("B", "C", "D"));
    EXPECT_EQ(ParentOf(Find(scene, "A")), Find(scene, "B"));
}

TEST_F(cDamagedHierarchy, ATargetThatNeverMovesIsAPointOfItsCamera)
{
    const t_scene* scene = LoadChunks([](T_RFILE* file)
    {
        for (const char* name : {"Still", "Moving"})
        {
            StartChunk(file, CHUNK_OBJECT);
            WriteText(file, name);
            // Position, target, roll and lens. The lens of 48 becomes the field of view expected
            // below: 2400 / 48 = 50 degrees.
            WriteValueChunk(file, CHUNK_CAMERA, fvector{0, -5, 0}, fvector{}, 0.0f, 48.0f);
            EndChunk(file);
        }
        WriteNode(file, CHUNK_TARGET_NODE, "Still.TARGET", 1, NO_PARENT_NODE);
        // Written by hand and not through WriteNode, as the track has to go inside the node,
        // before its last EndChunk.
        StartChunk(file, CHUNK_TARGET_NODE);
        StartChunk(file, CHUNK_NODE_HEADER);
        WriteText(file, "Moving");
        WriteValues(file, uint16_t{0}, uint16_t{0}, NO_PARENT_NODE);
        EndChunk(file);
        constexpr uint8_t unused[10] = {};
        // After ten bytes of track header comes the number of keys, 2, and then for each key its
        // frame, a 16-bit word and a point. The target moves from (3, 0, 0) to (3, 9, 0) within 10
        // frames.
        WriteValueChunk(file, CHUNK_POSITION_TRACK, unused, uint32_t{2}, uint32_t{0}, uint16_t{0}, fvector{3, 0, 0}, uint32_t{10},
                        uint16_t{0}, fvector{3, 9, 0});
        EndChunk(file);
    });
    const auto* still = FindIn<T_3D_CONTEXT>(scene->contexts, "Still");
    auto*       moving = FindIn<T_3D_CONTEXT>(scene->contexts, "Moving");
    // Only the target with a track becomes an object, named after its camera with .Target added;
    // the other camera has a null target, which users of the field must expect.
    EXPECT_THAT(NamesOf(scene->root.subResources), ElementsAre("Moving.Target"));
    EXPECT_EQ(still->target, nullptr);
    EXPECT_NEAR(still->camera.fieldOfView, 50, 1e-3f);
    EXPECT_EQ(moving->target, Find(scene, "Moving.Target"));
    CalcContextPos(moving, nullptr, moving->target);
    // The camera stands at (0, -5, 0), so the target's first key is sqrt(3 * 3 + 5 * 5), about
    // 5.83, away. Going that far along the view axis must end at (3, 0, 0), not at the origin
    // stored with the camera.
    EXPECT_THAT(PositionOf(moving->camera.matrix) + AxisOf(moving->camera.matrix, 2) * std::hypot(3.0f, 5.0f),
                LiesAt(fvector{3, 0, 0}, 1e-4f));
}

TEST_F(cDamagedHierarchy, AnEmptyGroupLeavesNothing)
{
    // A group without levels has no geometry to become an object from, so it must vanish without a
    // report or an empty object.
    m_model.AddObject("Nothing").kind = MODEL_KIND::LOD_GROUP;
    EXPECT_THAT(NamesOf(Load()->root.subResources), IsEmpty());
}
