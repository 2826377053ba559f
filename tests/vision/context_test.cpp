// What a 3D context sees, and views that fit themselves to a scene.
#include "vision/collision/collision_octree.h"
#include "vision_context.h"

// Checks the camera calculations against each other: culling against projection, tiles against the
// whole picture, and fitted viewports against the corners of what they show. Projection works on
// the context activated last, not on one passed in. So the tests change a camera first, activate
// it, and then project points.
class cContextTest : public cVisionTest
{
protected:
    T_3D_CONTEXT* Camera() const { return m_sample->camera; }

    // Gives a point's place on the screen for the context that is active at the moment. Without
    // SetActive3DContext after a change of the camera, the result belongs to the earlier view.
    static T_VERTICE Project(const fvector& point)
    {
        T_VERTICE vertex = {.position = point};
        VRotTransPers(&vertex);
        return vertex;
    }

    // Works out visibility the long way, by depth and projected place, to have something to hold
    // the view planes against. The camera passed in must be the active one, since the matrices
    // come from there and just the limits from the parameter.
    static bool IsOnScreen(const T_CAMERA& camera, const fvector& point)
    {
        const T_VERTICE at = Project(point);
        fvector         view;
        ApplyFMatrixFV(&CurrentCameraMatrix, &point, &view);
        return view.z > camera.nearZ && view.z < camera.farZ && at.screenX > camera.viewport.x0 && at.screenX < camera.viewport.x1
               && at.screenY > camera.viewport.y0 && at.screenY < camera.viewport.y1;
    }
};

TEST_F(cContextTest, ViewPlanesAgreeWithTheProjection)
{
    const T_RPOS area = {40, 30, 300, 200};
    Set3DContextFromRpos(&area, Camera());
    m_sample->LookAt({3, -15, 6}, {1, 2, 0});
    Camera()->camera.farZ = 40.0f;
    // A field of view of 0 means a parallel view, whose extent comes from the height set below.
    for (const float fieldOfView : {50.0f, 0.0f})
    {
        SCOPED_TRACE(fieldOfView);
        Set3DContextFieldOfView(Camera(), fieldOfView);
        Camera()->camera.height = 12.0f;        // of the parallel view
        SetActive3DContext(Camera());
        int seen = 0, different = 0;
        for (int i = 0; i < 4000; ++i)
        {
            // A grid of 20 * 20 * 10 = 4000 points. It reaches well beyond the view on its sides,
            // so points inside and outside are both tried.
            const fvector point = {i % 20 * 2.5f - 25.3f, i / 20 % 20 * 3.1f - 22.7f, i / 400 * 2.9f - 14.1f};
            // With a radius of 0 the sphere is a point, which makes the answer comparable with
            // IsOnScreen.
            const bool    isIn = SphereTouchesFrustum(&Camera()->camera, &point, 0.0f);
            different += isIn != IsOnScreen(Camera()->camera, point);
            seen += isIn;
        }
        EXPECT_EQ(different, 0);
        // If all points were outside, both ways would agree without proving anything.
        EXPECT_GT(seen, 50);
    }
}

TEST_F(cContextTest, FourTilesMakeOnePictureOfTwiceTheSize)
{
    const fvector point = {2, 0, 3};
    SetActive3DContext(Camera());
    const T_VERTICE whole = Project(point);
    const float     width = 640, height = 480;
    struct T_TILE { uint32_t flag; float x, y; };
    for (const T_TILE& tile : {T_TILE{CONTEXT_TOP_LEFT, 0, 0}, {CONTEXT_TOP_RIGHT, width, 0}, {CONTEXT_BOTTOM_LEFT, 0, height},
                               {CONTEXT_BOTTOM_RIGHT, width, height}})
    {
        Camera()->contextFlags = tile.flag;
        SetActive3DContext(Camera());
        const T_VERTICE part = Project(point);
        // A point at x = 400 in the whole picture belongs at 800 in the doubled one. The right
        // tiles show it at 800 - 640 = 160, the left ones at 800, which is beyond their edge but
        // still adds up.
        EXPECT_NEAR(part.screenX + tile.x, 2 * whole.screenX, 0.01f);
        EXPECT_NEAR(part.screenY + tile.y, 2 * whole.screenY, 0.01f);
    }
}

TEST_F(cContextTest, CamerasRideOnObjectsAndLookAtOthers)
{
    t_object* truck = AddBox("Truck", {10, 0, 0});
    t_object* house = AddBox("House", {10, 50, 4});
    Camera()->localMatrix = Placed({0, 1, 2});
    Camera()->aim = {0, 0, 1};
    // The eye rides on the first object: (10, 0, 0) + (0, 1, 2) = (10, 1, 2). The aim is relative
    // to the second: (10, 50, 4) + (0, 0, 1) = (10, 50, 5), which must land in the middle of the
    // screen.
    CalcContextPos(Camera(), truck, house);
    EXPECT_THAT(PositionOf(Camera()->camera.matrix), IsNear(fvector{10, 1, 2}, 1e-5f));
    SetActive3DContext(Camera());
    const T_VERTICE aim = Project({10, 50, 5});
    EXPECT_NEAR(aim.screenX, 320, 0.1f);
    EXPECT_NEAR(aim.screenY, 240, 0.1f);
}

TEST_F(cContextTest, ThingsDropOntoSlopes)
{
    constexpr fvector     corners[] = {{-50, -50, 0}, {50, -50, 0}, {50, 50, 0}, {-50, 50, 0}};
    constexpr T_MESH_FACE faces[] = {{{0, 1, 2}, 0}, {{0, 2, 3}, 0}};
    t_object*             slope = m_sample->AddMesh("Slope", m_white, {0, 0, 0}, {.positions = corners, .faces = faces});
    FMatMakeZYXRot(&slope->relativeMatrix, 0.5f, 0, 0);
    FreezeObject(slope);
    // The object, its collision type and its vertex table are all marked before the octree is
    // built from the scene.
    slope->objectFlags |= OBJ_COLLISION;
    slope->collisionType = COLLISION_MESH;
    TableOf(slope)->format |= VT_COLLISION;
    BuildCollisionOctree(m_scene, 20, 400);

    const fvector above = {3, 10, 12};
    ASSERT_TRUE(DropContextOnGround(m_scene, Camera(), &above, 1.5f));
    // The eye is 1.5 above the ground, measured straight up and not along the slope's normal.
    // Taking that off gives the point on the ground, with x and y as they were.
    fvector inSlope, back = PositionOf(Camera()->camera.matrix) - fvector{0, 0, 1.5f};
    EXPECT_FLOAT_EQ(back.x, above.x);
    EXPECT_FLOAT_EQ(back.y, above.y);
    FMATRIX toSlope;
    InverseRigidFMatrix(&slope->relativeMatrix, &toSlope);
    ApplyFMatrixFV(&toSlope, &back, &inSlope);
    // In the slope's own coordinates its surface is the plane z = 0, however it is turned.
    EXPECT_NEAR(inSlope.z, 0.0f, 1e-3f);

    // The slope ends at 50 from its middle, so there is no ground under x = 500 and the drop
    // reports failure.
    const fvector beside = {500, 0, 10};
    EXPECT_FALSE(DropContextOnGround(m_scene, Camera(), &beside, 1.5f));
}

TEST_F(cContextTest, ViewportsFitTheScene)
{
    AddBox("Big", {20, 5, 0}, {4, 3, 2});
    const T_VIEWPORT_INIT init = {.scene = m_scene};
    T_VIEWPORT*           viewport = NewViewPort(&init);
    CalcSelectionCenter(viewport);
    // Tells how far the box reaches towards the edge of the screen, where 0 is the middle and 1
    // the edge. A corner at x = 480 gives 160 / 320 = 0.5; the farthest of the eight corners
    // counts, in either direction.
    const auto reach = [&]
    {
        SetActive3DContext(&viewport->context);
        float farthest = 0;
        fvector corners[8];
        GetObjectBoxCorners(static_cast<t_object*>(m_scene->root.subResources.head), corners);
        for (const fvector& corner : corners)
            farthest = std::max({farthest, std::fabs(Project(corner).screenX - 320) / 320, std::fabs(Project(corner).screenY - 240) / 240});
        return farthest;
    };
    FitViewPort(viewport, 0);
    // The range ends at 1.0, so the box nearly fills the view but doesn't stick out.
    EXPECT_NEAR(reach(), 0.98f, 0.02f);

    // Now the same for the parallel view. The camera and the configuration both hold the field of
    // view and are changed together.
    viewport->context.camera.fieldOfView = viewport->config->fieldOfView = 0.0f;
    CalcViewPortCamera(viewport);
    FitViewPort(viewport, 1);
    EXPECT_NEAR(reach(), 0.98f, 0.02f);
    DelViewPort(viewport);
}

// Whatever the field of view, parallel ones included.
TEST_F(cContextTest, ViewportsCutNothingOffInFront)
{
    AddBox("Box", {0, 0, 0}, {4, 3, 2});
    fvector centre, half;
    CalcSceneBoundingVolume(m_scene, &centre, &half);
    const T_VIEWPORT_INIT init = {.scene = m_scene};
    T_VIEWPORT*           viewport = NewViewPort(&init);
    // The eye stands half a unit outside the sphere around the scene. The near plane must lie
    // within that gap, hence the limit of 0.501, and the far plane at least a diameter away.
    viewport->config->distance = m_scene->root.radius + 0.5f;
    for (const float degrees : {0.0f, 10.0f, 45.0f, 90.0f, 120.0f})
    {
        viewport->config->fieldOfView = degrees;
        CalcViewPortCamera(viewport);
        const T_CAMERA& camera = viewport->context.camera;
        EXPECT_GT(camera.nearZ, 0.0f) << degrees;
        EXPECT_LE(camera.nearZ, 0.501f) << degrees;
        EXPECT_GE(camera.farZ, 2.0f * m_scene->root.radius) << degrees;
    }
    DelViewPort(viewport);
}
