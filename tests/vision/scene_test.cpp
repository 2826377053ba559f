// Scenes: their batches, and objects that move between them.
#include "vision_context.h"

using testing::ElementsAre;

// Handlers lists the batches in the order of the scene's own list, so one comparison shows both
// which tables share a batch and which batch comes later.
class cSceneTest : public cVisionTest
{
protected:
    std::vector<const T_VERTEX_HANDLER*> Handlers() const
    {
        std::vector<const T_VERTEX_HANDLER*> handlers;
        for (const T_VERTEX_HANDLER* handler : m_scene->vertexHandlers)
            handlers.push_back(handler);
        return handlers;
    }
};

TEST_F(cSceneTest, TablesOfOneKindShareABatchAndBlendedOnesComeLast)
{
    T_MATERIAL* glass = m_sample->AddMaterial("Glass", 0x80FFFFFF);
    t_object*   window = m_sample->AddBox("Window", glass, {0, 0, 0}, {1, 1, 1});
    t_object*   a = AddBox("A", {0, 0, 0});
    AddBox("B", {0, 0, 0});
    // The window was added first, yet its batch stands last, because its alpha of 0x80 needs
    // blending. A and B have one batch between them.
    EXPECT_THAT(Handlers(), ElementsAre(TableOf(a)->handler, TableOf(window)->handler));
    EXPECT_EQ(TableOf(a)->handler->useCount, 2u);

    RemoveResource(window);
    EXPECT_THAT(Handlers(), ElementsAre(TableOf(a)->handler));
    // Changing the opacity isn't enough: the update below is what brings the tables into a
    // blending batch.
    SetMaterialOpacity(m_white, 100);
    UpdateMaterialInScene(m_scene, m_white, UPDATE_ALL);
    EXPECT_TRUE(Handlers().at(0)->mode & VT_BLEND);
}

TEST_F(cSceneTest, MergedObjectsAreDrawnByTheirNewScene)
{
    SetShadowMode(m_scene, SHADOWS_OBJECTS, 64);
    auto* other = new cSampleScene;
    t_object* guest = other->AddBox("Guest", other->AddMaterial("Red", 0xFFFF0000), {3, 0, 0}, {1, 1, 1});
    T_RENDER_NODE* map = CreateRenderNode(&other->scene->dynamicShadows, guest, nullptr);
    guest->shadowNode = map;
    guest->objectFlags |= OBJ_DYNAMIC_SHADOW;
    t_object*            sky = other->AddBox("Sky", m_white, {0, 0, 0}, {9, 9, 9});
    const T_BACKGND_INIT noLights = {};
    // Once detached, the sky can be reached through the background alone, so the merge has to take
    // care of it apart from the object tree.
    DetachObject(sky);
    CreateBackGnd(other->scene, &noLights)->sky = sky;
    MergeScene(other->scene, m_scene);
    EXPECT_EQ(GetSceneFromDObject(guest), m_scene);
    EXPECT_EQ(TableOf(guest)->handler->scene, m_scene);
    EXPECT_EQ(TableOf(sky)->handler->scene, m_scene);
    // The same node, not a new one: guest->shadowNode still points to it.
    EXPECT_EQ(m_scene->dynamicShadows.head, map);
    EXPECT_EQ(GetSceneFromMaterial(TableOf(guest)->material), m_scene);
    // What was merged must no longer belong to the other scene, as guest is used after this.
    delete other;
    EXPECT_EQ(FindObjectUsingMaterial(m_scene, TableOf(guest)->material), guest);
}

TEST_F(cSceneTest, BoundsEncloseAllObjects)
{
    AddBox("A", {10, 0, 0});
    AddBox("B", {-10, 0, 5}, {1, 2, 3});
    fvector centre, half;
    CalcSceneBoundingVolume(m_scene, &centre, &half);
    // In z, A covers -1 to 1 and B 2 to 8, so together -1 to 8: middle 3.5, half 4.5. In x they
    // reach from -11 to 11.
    EXPECT_THAT(centre, IsNear(fvector{0, 0, 3.5f}, 1e-4f));
    EXPECT_THAT(half, IsNear(fvector{11, 2, 4.5f}, 1e-4f));
}
