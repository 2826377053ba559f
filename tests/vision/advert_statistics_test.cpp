// How much of the screen adverts cover, and for how long.
#include "effect_context.h"

// Checks which textures count as adverts and how their exposure grows. The fixture builds
// materials whose texture carries a given source path. One test asks for the verdict on such
// paths, the other draws boards in a scene. Exposure is kept in the materials, so it is reset
// before the frame, summed up after it, and read from there.
class cAdvertTest : public cEffectTest
{
protected:
    T_MATERIAL* AddAdvert(const char* name, const char* source)
    {
        T_TEXTURE* texture = MakeCheckerTexture(name, 16, 2, 0xFFFFFFFF, 0xFF808080);
        // The verdict hangs on this path, not on the material's name, which is "Picture" in each
        // case of the first test.
        AllocString(&texture->ownName, source);
        return m_scene.AddMaterial(name, 0xFFFFFFFF, {{SLOT_DIFFUSE, texture}});
    }

    cSampleScene m_scene;
};

TEST_F(cAdvertTest, OnlyTexturesFromTheirFolderCount)
{
    struct T_CASE { const char* path; bool isAdvert; };
    // Upper and lower case are alike, but the folder must be the first one after the drive: below
    // Roads it doesn't count.
    for (const T_CASE& each : {T_CASE{"X:\\Adverts\\Oil.png", true}, {"x:\\ADVERTS\\oil.png", true},
                               {"X:\\Advert", false}, {"X:\\Roads\\Adverts\\Oil.png", false}})
        EXPECT_EQ(IsAdvertTexture(AddAdvert("Picture", each.path)->slots[SLOT_DIFFUSE]), each.isAdvert) << each.path;
    EXPECT_FALSE(IsAdvertTexture(nullptr));
    EXPECT_FALSE(IsAdvertTexture(_VisionBase.whiteTexture));
}

// All boards of a frame are seen for the same time.
TEST_F(cAdvertTest, WhatFacesTheViewerCountsByItsSize)
{
    const auto addBoard = [&](const char* name, const fvector& position)
    {
        T_MATERIAL* advert = AddAdvert(name, "X:\\Adverts\\Board.png");
        m_scene.AddBox(name, advert, position, {1, 0.01f, 1});
        return advert;
    };
    const T_MATERIAL* near = addBoard("Near", {-1.5f, 0, 0});
    const T_MATERIAL* far = addBoard("Far", {3, 10, 0});
    const T_MATERIAL* atEdge = addBoard("AtEdge", {5.4f, 0, 0});
    const T_MATERIAL* hidden = addBoard("Hidden", {1.5f, 0, 0});
    HideObject(static_cast<t_object*>(FindNode(m_scene.scene->root.subResources.head, "Hidden")));
    m_scene.LookAt({0, -10, 0}, {0, 0, 0});

    ResetAdvertStatistics(m_scene.scene);
    DrawFrame(m_scene.scene, m_scene.camera);
    SetClip(0, 0, 640, 480);
    AccumulateAdvertStatistics(m_scene.scene);
    EXPECT_GT(near->advertExposure, 0);
    // Far is 20 away and Near 10, so its sides look half as long and its area is 0.5 * 0.5 = 0.25.
    // Both stand equally far from the middle, as 3 / 20 = 1.5 / 10.
    EXPECT_NEAR(far->advertExposure / near->advertExposure, 0.25f, 0.01f);
    EXPECT_LT(atEdge->advertExposure, near->advertExposure / 50) << "only its narrow side lies in the view";
    EXPECT_EQ(hidden->advertExposure, 0);

    const float once = near->advertExposure;
    AccumulateAdvertStatistics(m_scene.scene);
    // Equality passes too: counting again must not lower the sum.
    EXPECT_GE(near->advertExposure, once);
    DumpSceneStatistics(m_scene.scene);
    ResetAdvertStatistics(m_scene.scene);
    EXPECT_EQ(near->advertExposure, 0);
}
