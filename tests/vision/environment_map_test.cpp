// What mirrors show.
#include "effect_context.h"

// Checks what reflecting objects show, and which of them own a map in each mode. The room's walls
// differ in hue, so the colour of a point on a mirror tells which wall it reflects. Draw sets the
// mode and renders, then WallAt projects a point and names the wall. Other tests look at the
// scene's lists of static and dynamic environments instead, and at the second texture of the
// vertex tables.
class cMirrorTest : public cEffectTest
{
protected:
    // Names the wall whose colour the point has. Walls have squares of two brightnesses, so only the hue counts.
    const char* WallAt(const fvector& point)
    {
        const T_PIXEL pixel = PixelOf(m_room.camera, point);
        const int     most = std::max({pixel.r, pixel.g, pixel.b});
        // A channel counts if it has more than 60 % of the strongest one. For (200, 130, 20) the
        // limit is 120, so red and green count and the wall is South.
        const auto    has = [most](int channel) { return channel > most * 0.6f; };
        const bool    r = has(pixel.r), g = has(pixel.g), b = has(pixel.b);
        // The mixed colours must be asked for before the single ones, or red with green would pass
        // as East. What is left over is North, which includes a black pixel.
        return r && g && b ? "Top" : r && g ? "South" : r && b ? "Floor" : r ? "East" : g ? "West" : "North";
    }

    void Draw(int32_t mode)
    {
        SetEnvMapMode(m_room.scene, mode, 256);
        // Two frames are drawn after the mode is set, and the callers read the second.
        for (int frame = 0; frame < 2; ++frame)
            DrawFrame(m_room.scene, m_room.camera);
    }

    cMirrorScene m_room;
};

// The camera stands in the south: the ball's middle shows what is behind it, its sides what is beside.
TEST_F(cMirrorTest, ABallShowsTheWallsWhereTheyAre)
{
    // The ball has a radius of 1.5, so the points below lie on its surface. At the left one the
    // view ray is thrown back to about (-1, 0, 0), straight to the west wall.
    m_room.LookAt({-1.5f, -5.5f, 0}, {-1.5f, 0, 0});
    HideObject(m_room.plate);
    const fvector middle = {-1.5f, -1.5f, 0}, left = {-2.45f, -1.16f, 0}, right = {-0.55f, -1.16f, 0}, top = {-1.5f, -1.16f, 0.95f},
                  bottom = {-1.5f, -1.16f, -0.95f};
    struct T_CASE { uint32_t level; int32_t mode; };
    for (const T_CASE& each : {T_CASE{2, ENVIRONMENT_CUBE}, {2, ENVIRONMENT_NEAREST_FLAT},
                               {2, ENVIRONMENT_NEAREST_CUBE}, {2, ENVIRONMENT_ALL},
                               {1, ENVIRONMENT_CUBE}, {1, ENVIRONMENT_ALL}, {0, ENVIRONMENT_CUBE}, {0, ENVIRONMENT_ALL}})
    {
        SCOPED_TRACE(testing::Message() << "level " << each.level << " mode " << each.mode);
        SetVisionProgramLevel(each.level);
        Draw(each.mode);
        EXPECT_STREQ(WallAt(middle), "South");
        EXPECT_STREQ(WallAt(left), "West");
        EXPECT_STREQ(WallAt(right), "East");
        EXPECT_STREQ(WallAt(top), "Top");
        EXPECT_STREQ(WallAt(bottom), "Floor");
    }
}

TEST_F(cMirrorTest, MirrorsFollowTheModeAndOutliveTheDevice)
{
    const fvector middle = {-1.3f, -1.5f, 0.1f};
    Draw(ENVIRONMENT_OFF);
    // The ball's own colour without a map, to compare with once the mirrors are off again.
    const T_PIXEL own = PixelOf(m_room.camera, middle);
    Draw(ENVIRONMENT_CUBE);
    EXPECT_STREQ(WallAt(middle), "South");
    LoseDevice();
    // The mode isn't set again after the loss, so the map has to be refilled by drawing alone.
    DrawFrame(m_room.scene, m_room.camera);
    EXPECT_STREQ(WallAt(middle), "South");
    Draw(ENVIRONMENT_OFF);
    EXPECT_EQ(PixelOf(m_room.camera, middle).Sum(), own.Sum());
    EXPECT_TRUE(IsListEmpty(&m_room.scene->staticEnvironment));
}

// From one mode with children of their own to one without: none keeps a map that is gone.
TEST_F(cMirrorTest, ChildrenShareTheMapAndGiveItBack)
{
    t_object* child = m_room.AddBall("Knob", FirstOf(*m_room.ball->vertexTables)->material, {0, 0, 2}, 0.3f);
    AttachObject(m_room.ball, child);
    // The second texture of the child's first vertex table is where its map is put.
    const auto shown = [&] { return FirstOf(*child->vertexTables)->secondTexture; };
    SetEnvMapMode(m_room.scene, ENVIRONMENT_NEAREST_CUBE, 64);
    EXPECT_EQ(shown(), m_room.ball->environmentNode->texture);
    SetEnvMapMode(m_room.scene, ENVIRONMENT_ALL, 64);
    EXPECT_EQ(shown(), nullptr);
}

TEST_F(cMirrorTest, OneMapAFrameFollowsTheNearestObject)
{
    const auto nearest = [&] { return FirstOf(m_room.scene->dynamicEnvironment)->object; };
    // From x = -4 the ball is nearer, from x = 4 the plate.
    m_room.LookAt({-4, -4, 0}, {0, 1, 0});
    Draw(ENVIRONMENT_NEAREST_CUBE);
    EXPECT_EQ(nearest(), m_room.ball);
    m_room.LookAt({4, -4, 0}, {0, 1, 0});
    Draw(ENVIRONMENT_NEAREST_CUBE);
    EXPECT_EQ(nearest(), m_room.plate);
    // Of the two mirrors the nearest is in the dynamic list, which leaves the other one as the
    // single static entry.
    EXPECT_EQ(CountListEntries(&m_room.scene->staticEnvironment), 1u);
    // The camera stays on the plate's side, but a hidden object can't be the nearest, so the
    // choice falls back to the ball.
    HideObject(m_room.plate);
    Draw(ENVIRONMENT_NEAREST_CUBE);
    EXPECT_EQ(nearest(), m_room.ball);
}

TEST_F(cMirrorTest, ANewModesMapsAreAllDrawn)
{
    m_room.plate->objectFlags |= OBJ_DYNAMIC_ENV;
    m_room.LookAt({-4, -4, 0}, {0, 1, 0});
    SetEnvMapMode(m_room.scene, ENVIRONMENT_NEAREST_CUBE, 64);
    // An equal pointer is therefore no proof that the nearest map is already drawn, since the
    // memory may have been used again.
    m_room.camera->nearestEnvironment = m_room.ball->environmentNode;       // as when it has the memory of the last mode's
    DrawFrame(m_room.scene, m_room.camera);
    EXPECT_EQ(CountListEntries(&m_room.scene->dynamicEnvironment), 1u);
}

TEST_F(cMirrorTest, AnObjectThatComesLaterGetsItsMap)
{
    Draw(ENVIRONMENT_CUBE);
    t_object*        late = CloneObject(m_room.ball, "Late", 0);
    // This copy brings a map of its own, while the one above has none until CompleteEnvMaps runs.
    t_object*        lost = CloneObject(m_room.ball, "Lost", CLONE_ENVIRONMENT_MAP);
    const auto       countMaps = [this] { return CountListEntries(&m_room.scene->staticEnvironment); };
    // Counted with the map of Lost but without one for Late. One goes and one comes, so the number
    // must be the same afterwards.
    const uint32_t   before = countMaps();
    RemoveResource(lost);
    CompleteEnvMaps(m_room.scene);
    ASSERT_TRUE(late->environmentNode);
    EXPECT_NE(late->environmentNode, m_room.ball->environmentNode);
    EXPECT_EQ(countMaps(), before) << "what is gone leaves none";

    cSampleScene garage;
    // Takes the object and its map out of reach while the mode of its room is switched off. When
    // it returns, the map no longer fits the mode and has to go.
    MoveObjectToScene(late, garage.scene);
    SetEnvMapMode(m_room.scene, ENVIRONMENT_OFF, 64);
    MoveObjectToScene(late, m_room.scene);
    CompleteEnvMaps(m_room.scene);
    EXPECT_FALSE(late->environmentNode) << "and none is brought in";
}

TEST_F(cMirrorTest, ACopyWithoutAMapKeepsNoneOfTheOriginals)
{
    Draw(ENVIRONMENT_CUBE);
    // Without a map on the ball at this point, the check at the end would prove nothing.
    ASSERT_TRUE(FirstOf(*m_room.ball->vertexTables)->secondTexture);
    const t_object* copy = CloneObject(m_room.ball, "Copy", 0);
    // This gives up the ball's map, so a copy that still pointed to it would hold a texture that
    // is gone.
    Draw(ENVIRONMENT_OFF);
    EXPECT_EQ(FirstOf(*copy->vertexTables)->secondTexture, nullptr);
}
