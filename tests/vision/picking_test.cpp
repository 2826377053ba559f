// What lies under a point of the screen.
#include "vision_context.h"

// Casts a point of a 200 by 200 viewport into the scene and checks which object, surface or vertex
// is reported. The constructor sets the viewport and puts the camera at y = -10, so (100, 100)
// looks at the origin. Pick fills in the point, keeps the caller's mode and flags, returns the
// filled record and leaves in m_hit whether something was found.
class cPicking : public cVisionTest
{
protected:
    cPicking()
    {
        const T_RECT viewport = {0, 0, 200, 200};
        Set3DContextFromRect(&viewport, m_sample->camera);
        m_sample->LookAt({0, -10, 0}, {0, 0, 0});
    }

    T_COLSCAN_INFO Pick(int16_t x, int16_t y, T_COLSCAN_INFO info = {})
    {
        info.x = x;
        info.y = y;
        m_hit = GetObjectUnderPoint(&info, m_scene, m_sample->camera);
        return info;
    }

    bool m_hit = false;
};

TEST_F(cPicking, TheNearestSurfaceIsHit)
{
    AddBox("Far", {0, 5, 0});
    const t_object*      near = AddBox("Near", {0.5f, 0, 0});
    const T_COLSCAN_INFO info = Pick(100, 100);
    ASSERT_TRUE(m_hit);
    EXPECT_EQ(info.object, near);
    EXPECT_THAT(info.position, IsNear(fvector{0, -1, 0}, 0.05f));
    EXPECT_THAT(info.normal, IsNear(fvector{0, -1, 0}, 1e-4f));
    // The camera is 10 away from the box's centre and its front lies 1 nearer.
    EXPECT_NEAR(info.depth, 9, 0.01f);
    EXPECT_NEAR(info.u, 0.5f, 0.05f);
    EXPECT_NEAR(info.v, 0.75f, 0.05f);

    // A miss leaves this depth in the record.
    EXPECT_EQ(Pick(5, 5).depth, 30000);
    EXPECT_FALSE(m_hit);
}

TEST_F(cPicking, OnlyWhatTheFlagsAllow)
{
    t_object* near = AddBox("Near", {0, 0, 0});
    t_object* far = AddBox("Far", {0, 5, 0});
    near->objectFlags |= OBJ_HIDDEN;
    // Only the bits in the mask are compared, and flagsValue is 0 here, so objects with OBJ_HIDDEN
    // set are passed over.
    EXPECT_EQ(Pick(100, 100, {.flagsMask = OBJ_HIDDEN}).object, far);
    DrawFrame(m_scene, m_sample->camera);
    // Drawing has marked the far box with OBJ_RENDER; now that bit must be set and OBJ_HIDDEN
    // clear.
    EXPECT_EQ(Pick(100, 100, {.flagsMask = OBJ_HIDDEN | OBJ_RENDER, .flagsValue = OBJ_RENDER}).object, far);
}

TEST_F(cPicking, SurfacesCanBePickedFromTheSideThatIsDrawn)
{
    // The box surrounds the camera, which sees only the backs of its faces; these can be hit once
    // culling is off.
    AddBox("Room", {0, -10, 0}, {3, 3, 3});
    EXPECT_EQ(Pick(100, 100).object, nullptr);
    m_white->mode &= ~uint32_t{VT_CULLED};
    EXPECT_NE(Pick(100, 100).object, nullptr);
}

TEST_F(cPicking, PointsWithinReach)
{
    const t_object*      box = AddBox("Box", {0, 0, 0});
    const T_COLSCAN_INFO all = Pick(100, 100, {.mode = PICK_POINTS, .radius2 = 1e6f});
    EXPECT_EQ(all.object, box);
    EXPECT_EQ(all.point, box->vertices);
    // The middle of the screen shows the middle of a face, with no vertex that near.
    EXPECT_EQ(Pick(100, 100, {.mode = PICK_POINTS, .radius2 = 9}).point, nullptr);
    EXPECT_EQ(Pick(100, 100, {.mode = 3}).object, nullptr);
}
