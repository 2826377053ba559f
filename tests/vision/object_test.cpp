// Objects: their place, copies, levels of detail, and who forgets them.
#include <numbers>

#include "vision_context.h"

using testing::ElementsAre;

// Builds small boxes in a sample scene and checks where they lie, what their copies share, which
// level of detail is drawn and which pointers are cleared when one is removed. AddLevels prepares
// an object with a record of levels. LevelFrom then moves the camera, projects the scene and
// renders the object, in that order, and reads back the level left in the record. The tests of
// levels also change the bias in _VisionBase, which all objects share, so it is set back to 0 at
// the end.
class cObjectTest : public cVisionTest
{
protected:
    // A level of detail, as large as it is coarse.
    t_object* AddLevels(std::initializer_list<float> sizes)
    {
        t_object* object = AddBox("Levels", {0, 0, 0});
        CreateObjectLODRecord(object);
        for (const float size : sizes)
            AddObjectLOD(object, AddBox("Level", {0, 0, 0}, {size, size, size}));
        object->objectFlags |= OBJ_LOD;
        SetLOD(object, 0);
        return object;
    }

    // The level chosen when the camera is that far away.
    uint32_t LevelFrom(t_object* object, float distance)
    {
        m_sample->LookAt({0, -distance, 0}, {0, 0, 0});
        SetActive3DContext(m_sample->camera);
        ProjectScene(m_scene);
        RenderObject(object);
        return object->lod->current;
    }
};

TEST_F(cObjectTest, PlacesFollowTheTreeButSkipFrozenAncestors)
{
    t_object* truck = AddBox("Truck", {10, 0, 0});
    t_object* wheel = AddBox("Wheel", {0, 0, 0});
    t_object* nut = AddBox("Nut", {0, 0, 0});
    Hang(truck, wheel, {0, 2, 0});
    Hang(wheel, nut, {0, 0, 1});
    truck->relativeMatrix = Placed({10, 0, 0}, std::numbers::pi_v<float> / 2);
    // The quarter turn takes the wheel's offset (0, 2, 0) to (-2, 0, 0), so x is 10 - 2 = 8; the
    // nut's 1 along z is not touched by it.
    EXPECT_THAT(WorldPos(nut), IsNear(fvector{8, 0, 1}, 1e-5f));

    // Frozen geometry lies in the world: the object's matrix no longer counts for itself or what hangs on it.
    FreezeObject(truck);
    EXPECT_THAT(WorldPos(truck), IsNear(fvector{10, 0, 0}, 1e-5f));
    // Only the offsets of the wheel and the nut are left: (0, 2, 0) + (0, 0, 1).
    EXPECT_THAT(WorldPos(nut), IsNear(fvector{0, 2, 1}, 1e-5f));
    fvector corners[8];
    GetObjectBoxCorners(truck, corners);
    // The box's own corner (1, 1, 1) turns to (-1, 1, 1), and 10 is added to x.
    EXPECT_THAT(corners[7], IsNear(fvector{9, 1, 1}, 1e-5f));
}

TEST_F(cObjectTest, FrozenGeometryMovesAndComesBack)
{
    t_object* rock = AddBox("Rock", {0, 0, 0});
    rock->relativeMatrix = Placed({5, 0, 0}, std::numbers::pi_v<float> / 2);
    // Copied by value, because freezing overwrites the vertex itself with its place in the world.
    const fvector corner = rock->vertices[0].position;
    fvector       inWorld;
    ApplyFMatrixFV(&rock->relativeMatrix, &corner, &inWorld);

    FreezeObject(rock);
    EXPECT_THAT(rock->vertices[0].position, IsNear(inWorld, 1e-5f));
    const FMATRIX away = Placed({0, 30, 2});
    MoveFrozenObject(rock, &away);
    EXPECT_THAT(WorldPos(rock), IsNear(fvector{0, 30, 2}, 1e-5f));
    UnfreezeObject(rock);
    // The vertices return to the object's own space although it was moved meanwhile; the new place
    // survives in the matrix alone.
    EXPECT_THAT(rock->vertices[0].position, IsNear(corner, 1e-5f));
    EXPECT_THAT(WorldPos(rock), IsNear(fvector{0, 30, 2}, 1e-5f));
}

TEST_F(cObjectTest, CopiesOutliveTheirOriginal)
{
    t_object* original = AddBox("Original", {1, 2, 3});
    Hang(original, AddBox("Part", {0, 0, 0}), {0, 0, 4});
    t_object* copy = CloneObject(original, "Copy", 0);
    // Without flags a clone shares the vertices and the vertex buffer, so removing the original
    // must leave both standing for the copy.
    EXPECT_EQ(copy->vertices, original->vertices);
    EXPECT_EQ(TableOf(copy)->vertexBuffer, TableOf(original)->vertexBuffer);
    t_object* own = CloneObject(original, "Own", VT_COPY_ALL);
    EXPECT_NE(own->vertices, original->vertices);
    RemoveResource(original);

    EXPECT_THAT(WorldPos(copy), IsNear(fvector{1, 2, 3}, 1e-5f));
    const auto* part = static_cast<t_object*>(copy->subResources.head);
    EXPECT_STREQ(part->name, "Part");
    EXPECT_THAT(WorldPos(part), IsNear(fvector{1, 2, 7}, 1e-5f));
    // The tolerance is zero: the shared vertices, read after the removal, must equal those
    // duplicated before it.
    EXPECT_THAT(TableOf(copy)->vertices[0].point->position, IsNear(TableOf(own)->vertices[0].point->position, 0.0f));
}

TEST_F(cObjectTest, SmallInTheViewMeansCoarse)
{
    // All three levels have the same size, so the distance alone decides.
    t_object* object = AddLevels({1.0f, 1.0f, 1.0f});
    EXPECT_EQ(LevelFrom(object, 5.0f), 0u);
    EXPECT_EQ(LevelFrom(object, 12.0f), 1u);
    EXPECT_EQ(LevelFrom(object, 100.0f), 2u);

    object->lod->minimum = 1;
    EXPECT_EQ(LevelFrom(object, 5.0f), 1u);
    object->lod->minimum = 0;
    _VisionBase.lodBias = -100;
    // The bias would lead far below the finest level; the choice stops at 0.
    EXPECT_EQ(LevelFrom(object, 100.0f), 0u);

    // A coarse view leaves out the finest levels, but not of an object that insists on them.
    _VisionBase.lodBias = 2;
    EXPECT_EQ(LevelFrom(object, 5.0f), 2u);
    object->lod->bias = -100;
    // The object's own -100 outweighs the general 2.
    EXPECT_EQ(LevelFrom(object, 5.0f), 0u);
    _VisionBase.lodBias = 0;
}

TEST_F(cObjectTest, MoreLevelsThanFitAreRefused)
{
    // The record starts empty, so the loop below fills every place itself.
    t_object* object = AddLevels({});
    for (uint32_t i = 0; i < MAX_LODS; ++i)
        EXPECT_TRUE(AddObjectLOD(object, AddBox("Level", {0, 0, 0})));
    t_object* tooMany = AddBox("Level", {0, 0, 0});
    EXPECT_FALSE(AddObjectLOD(object, tooMany));
    EXPECT_EQ(object->lod->count, MAX_LODS);
    // A refused level is not taken out of the tree; it still hangs on the scene's root.
    EXPECT_EQ(tooMany->parent, &m_scene->root);
}

TEST_F(cObjectTest, NobodyKeepsAPointerToAFreedObject)
{
    t_object*      object = AddBox("Object", {0, 0, 0});
    T_RENDER_NODE* node = CreateRenderNode(&m_scene->dynamicShadows, object, nullptr);
    T_3D_CONTEXT*  camera = m_sample->camera;
    camera->attachedTo = camera->target = camera->hidden = object;
    RemoveResource(object);
    EXPECT_EQ(node->object, nullptr);
    EXPECT_THAT((std::vector<t_object*>{camera->attachedTo, camera->target, camera->hidden}), ElementsAre(nullptr, nullptr, nullptr));
}
