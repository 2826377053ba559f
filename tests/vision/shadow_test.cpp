// Shadow boxes and shadow maps, in the picture and in the objects that show them.
#include "effect_context.h"
#include "vision/collision/collision_occluder.h"
#include "vuzivov/matrix.h"

// Renders a road with a truck under different shadow modes and program levels and judges the
// shadows by the brightness of pixels. Other tests look at the objects instead: which texture a
// table shows, which shadow nodes an object holds, what is in view. SetShadowMode comes first,
// then a frame is drawn, and only then are pixels read. GoogleTest builds a new fixture for each
// test, so changes to the camera, the sun or the truck end with the test that makes them.
class cShadowTest : public cEffectTest
{
protected:
    // How much darker the road is where the truck keeps the sun away.
    int Shade()
    {
        DrawFrame(m_road.scene, m_road.camera);
        // Open road minus the place beside the truck: a shadow makes the result clearly positive.
        // The frame above must be drawn first, or the pixels would show an earlier state.
        return PixelOf(m_road.camera, {-3, 5, 0}).Sum() - PixelOf(m_road.camera, {1.5f, 4.2f, 0}).Sum();
    }

    cRoadScene m_road;
};

TEST_F(cShadowTest, TheTruckDarkensTheRoad)
{
    // The object modes darken the road at each level listed, while the scene mode does so only at
    // level 2. Boxes leave this spot as it is.
    struct T_CASE { uint32_t level; int32_t mode; bool isDark; };
    constexpr T_CASE cases[] = {
        {2, SHADOWS_OFF, false}, {2, SHADOWS_BOXES, false}, {2, SHADOWS_OBJECTS, true}, {2, SHADOWS_OBJECTS_SMALL, true},
        {2, SHADOWS_SCENE, true},
        {1, SHADOWS_OBJECTS, true}, {1, SHADOWS_SCENE, false}, {0, SHADOWS_BOXES, false}, {0, SHADOWS_OBJECTS_SMALL, true},
        {0, SHADOWS_SCENE, false}};
    for (const T_CASE& each : cases)
    {
        SCOPED_TRACE(testing::Message() << "level " << each.level << " mode " << each.mode);
        SetVisionProgramLevel(each.level);
        SetShadowMode(m_road.scene, each.mode, 256);
        // The sum has to differ by more than 60 to count as shadow, so small differences in
        // shading don't. The message is evaluated only on failure and then draws the frame again.
        EXPECT_EQ(Shade() > 60, each.isDark) << Shade();
    }
}

// Of the road's light a shadow takes what comes from the sun.
TEST_F(cShadowTest, AFaintSunMakesFaintShadows)
{
    // A reference into the scene's light: assigning to it changes what the next frame is lit with.
    T_FCOLOUR& sun = m_road.scene->background->sunLight->diffuse;
    for (const uint32_t level : {0, 2})
    {
        const T_FCOLOUR bright = sun;
        SetVisionProgramLevel(level);
        SetShadowMode(m_road.scene, SHADOWS_OBJECTS, 256);
        const int shade = Shade();
        // A fifth of the sunlight, with alpha kept. Were brightness proportional to light, a shade
        // of 200 would drop to about 40, well below the limit of 100.
        sun = {bright.r * 0.2f, bright.g * 0.2f, bright.b * 0.2f, bright.a};
        EXPECT_LT(Shade(), shade / 2) << level;
        // Without this the second level would start from the dimmed sun, and its reference shade
        // would be faint already.
        sun = bright;
    }
}

TEST_F(cShadowTest, SurfacesInTheSunDontShadeThemselves)
{
    m_road.LookAt({-7, -7, 4}, {0, 0, 1.5f});
    const auto look = [&]
    {
        DrawFrame(m_road.scene, m_road.camera);
        std::vector<int> pixels;
        // Samples a grid on the plane x = -1.25, the side turned to the camera at x = -7. The
        // order of the points is the same in each call, so the lists can be compared entry by
        // entry.
        for (float y = -2.9f; y < 2.9f; y += 0.15f)
            for (float z = 1.1f; z < 2.75f; z += 0.15f)
                pixels.push_back(PixelOf(m_road.camera, {-1.25f, y, z}).Sum());
        return pixels;
    };
    // Box mode gives the reference, since the truck has no map of its own there that could fall
    // back on its side.
    SetShadowMode(m_road.scene, SHADOWS_BOXES, 256);
    const std::vector<int> lit = look();
    for (const int32_t mode : {SHADOWS_OBJECTS, SHADOWS_SCENE})
    {
        SetShadowMode(m_road.scene, mode, 256);
        // Exact equality: a single pixel darkened by the truck's own map fails the test.
        EXPECT_EQ(look(), lit) << "mode " << mode;
    }
}

TEST_F(cShadowTest, AShadowStaysInViewWhenItsTruckHasLeftIt)
{
    const fvector shaded = {2, 4.6f, 0};
    // Almost straight down. The target is 0.01 off in y, because a view exactly along the vertical
    // leaves the roll of a camera undefined.
    m_road.LookAt({2, 4.6f, 8}, {2, 4.61f, 0});
    // So narrow a view holds just the ground around the point and leaves the truck outside.
    m_road.camera->camera.fieldOfView = 10;
    m_road.truck->radius = 3.5f;        // without the ground that shows its shadow
    const auto look = [&](int32_t mode)
    {
        SetShadowMode(m_road.scene, mode, 256);
        DrawFrame(m_road.scene, m_road.camera);
        return PixelOf(m_road.camera, shaded).Sum();
    };
    // Camera and truck stay the same for both pictures, so only the shadow can make the
    // difference.
    const int lit = look(SHADOWS_OFF);
    EXPECT_LT(look(SHADOWS_OBJECTS), lit - 60);
}

TEST_F(cShadowTest, MapsComeBackAfterALossOfTheDevice)
{
    SetShadowMode(m_road.scene, SHADOWS_OBJECTS, 256);
    const int before = Shade();
    LoseDevice();
    // The mode isn't set again after the loss; drawing the next frame has to be enough to get the
    // shadow back.
    EXPECT_NEAR(Shade(), before, 3);
}

TEST_F(cShadowTest, OnlyTheGroundUnderAnObjectShowsItsMap)
{
    T_TEXTURE*  holes = MakeDiscTexture("Holes");
    // One texture fills two slots of the material, so the second use is counted by hand.
    ++holes->useCount;
    T_MATERIAL* grille = m_road.AddMaterial("Grille", 0xFFFFFFFF, {{SLOT_DIFFUSE, holes}, {SLOT_OPACITY, holes}});
    t_object*   front = m_road.AddBox("Grille", grille, {0, 3, 0}, {1, 0.1f, 0.5f});
    AttachObject(m_road.truck, front);
    const auto* ground = static_cast<const t_object*>(FindNode(m_road.truck->subResources.head, "Shadow"));
    // Looks at the first vertex table only, which is enough for objects with one material.
    const auto  shownOn = [](const t_object* object) { return FirstOf(*object->vertexTables)->secondTexture; };

    SetShadowMode(m_road.scene, SHADOWS_OBJECTS, 256);
    // The grille belongs to the truck and has an opacity texture, yet it must not get the truck's
    // map. No frame is drawn here: SetShadowMode alone has to set the textures.
    EXPECT_EQ(shownOn(front), nullptr);
    EXPECT_EQ(shownOn(ground), m_road.truck->shadowNode->texture);
    SetShadowMode(m_road.scene, SHADOWS_BOXES, 256);
    // With boxes the ground goes back to the picture in its own material, and the truck's map is
    // gone.
    EXPECT_EQ(shownOn(ground), FirstOf(*ground->vertexTables)->material->slots[SLOT_DIFFUSE]);
    EXPECT_EQ(m_road.truck->shadowNode, nullptr);
    SetShadowMode(m_road.scene, SHADOWS_OFF, 256);
    EXPECT_EQ(shownOn(ground), nullptr);
}

// --- Boxes

TEST_F(cShadowTest, ABoxShowsItsPictureOnWhatNamesIt)
{
    T_MATERIAL* dark = m_road.AddMaterial("Dim", 0xFFFFFFFF, {{SLOT_DIFFUSE, MakeCheckerTexture("Dim", 64, 2, 0xFFFFFFFF, 0xFF404040)}});
    t_object*   box = m_road.AddBox("ShadowBox7", dark, {4, -6, 3}, {8, 8, 3});
    FreezeObject(box);
    m_road.LookAt({4, -6.1f, 30}, {4, -6, 0});
    // The index is 1 though the box's name ends in 7, so it isn't the number in the name. The
    // screen's top lies at 6 + 0.1, hence the z of 6.1 in the points below.
    m_road.AddBox("Screen", m_road.AddMaterial("White", 0xFFFFFFFF), {4, -6, 6}, {7, 7, 0.1f})->shadowBoxIndex = 1;
    SetShadowMode(m_road.scene, SHADOWS_BOXES, 256);
    DrawFrame(m_road.scene, m_road.camera);
    EXPECT_TRUE(box->objectFlags & OBJ_HIDDEN);

    // The upper left square of the picture is white; it lies where x is low and y is high.
    const int bright = PixelOf(m_road.camera, {1, -3, 6.1f}).Sum();
    // The box spans x from -4 to 12 and y from -14 to 2, so its picture changes squares at (4,
    // -6). The four points lie 3 units to either side of that; squares on a diagonal are alike.
    EXPECT_LT(PixelOf(m_road.camera, {7, -3, 6.1f}).Sum(), bright / 2);
    EXPECT_LT(PixelOf(m_road.camera, {1, -9, 6.1f}).Sum(), bright / 2);
    EXPECT_NEAR(PixelOf(m_road.camera, {7, -9, 6.1f}).Sum(), bright, 6);
}

// Not even as part of an object that shows the picture.
TEST_F(cShadowTest, WhatTakesNoShadowKeepsItsColourInABox)
{
    // Both colours of the checker are the same, which makes a plain picture.
    const auto picture = [](const char* name, uint32_t colour) { return MakeCheckerTexture(name, 8, 1, colour, colour); };
    T_MATERIAL* white = m_road.AddMaterial("White", 0xFFFFFFFF, {{SLOT_DIFFUSE, picture("White", 0xFFFFFFFF)}});
    FreezeObject(m_road.AddBox("ShadowBox7",
                               m_road.AddMaterial("Dim", 0xFFFFFFFF, {{SLOT_DIFFUSE, picture("Dim", 0xFF202020)}}), {4, -6, 3}, {8, 8, 3}));
    t_object* roof = m_road.AddBox("Roof", white, {2, -6, 6}, {1, 1, 0.1f});
    // Its place is relative to the roof once attached: 2 + 4 puts it at x = 6, where the second
    // point is looked at.
    t_object* lamp = m_road.AddBox("Lamp", white, {4, 0, 0}, {1, 1, 0.1f}, OBJ_SPHERE_TEST | OBJ_DONT_RCV_SHADOW);
    roof->shadowBoxIndex = 1;
    AttachObject(roof, lamp);
    // Made after the lamp is attached, so that the lamp is already part of the roof.
    CreateBoundingBoxObject(roof);
    m_road.LookAt({4, -6.1f, 30}, {4, -6, 0});
    for (const uint32_t level : {0, 1, 2})
    {
        SetVisionProgramLevel(level);
        const auto look = [&](int32_t mode, const fvector& point)
        {
            SetShadowMode(m_road.scene, mode, 256);
            DrawFrame(m_road.scene, m_road.camera);
            return PixelOf(m_road.camera, point).Sum();
        };
        // Each call sets its own mode before drawing, so the order in which the two arguments are
        // evaluated doesn't matter.
        EXPECT_LT(look(SHADOWS_BOXES, {2, -6, 6.1f}), look(SHADOWS_OFF, {2, -6, 6.1f}) - 60) << level;
        EXPECT_EQ(look(SHADOWS_BOXES, {6, -6, 6.1f}), look(SHADOWS_OFF, {6, -6, 6.1f})) << level;
    }
}

TEST_F(cShadowTest, AnObjectThatComesLaterJoinsTheScenesShadows)
{
    SetShadowMode(m_road.scene, SHADOWS_OBJECTS, 256);
    cSampleScene garage;
    t_object*    car = garage.AddBox("Car", garage.AddMaterial("Car", 0xFF00FF00), {5, 5, 1}, {1, 2, 1},
                                     OBJ_SPHERE_TEST | OBJ_DYNAMIC_SHADOW);
    // The mode was set before the car came, so the move itself must give it a map.
    MoveObjectToScene(car, m_road.scene);
    EXPECT_EQ(car->shadowBoxNode, m_road.truck->shadowBoxNode);
    ASSERT_TRUE(car->shadowNode);
    EXPECT_NE(car->shadowNode, m_road.truck->shadowNode);

    // Where nothing has a map, its own goes.
    MoveObjectToScene(car, garage.scene);
    EXPECT_TRUE(IsListEmpty(&garage.scene->dynamicShadows));
    MoveObjectToScene(car, m_road.scene);
    ASSERT_TRUE(car->shadowNode);

    // The car leaves with its shadow map, which another object showed, too.
    AttachShadowNode(m_road.road, car->shadowNode);
    RemoveResource(car);
    // Draws a frame after the removal; the value isn't needed. The road must then have let go of
    // the node that went with the car.
    Shade();
    EXPECT_EQ(m_road.road->shadowNode, nullptr);
    EXPECT_EQ(CountListEntries(&m_road.scene->dynamicShadows), 1u);
}

// Only the view itself counts, not what the sun sees.
TEST_F(cShadowTest, ObjectsInAMapAreNotDrawnForThat)
{
    SetShadowMode(m_road.scene, SHADOWS_SCENE, 256);
    // The camera looks from y = -40 towards -60, away from the truck.
    m_road.LookAt({0, -40, 5}, {0, -60, 5});
    DrawFrame(m_road.scene, m_road.camera);
    EXPECT_FALSE(IsObjectDrawn(m_road.scene, FirstOf<t_object>(m_road.truck->subResources)));
}

// The occluder's planes are those of the view.
TEST_F(cShadowTest, AnOccluderHidesNothingFromTheSunAndFromMirrors)
{
    t_object* wall = m_road.AddBox("Wall", m_road.AddMaterial("White", 0xFFFFFFFF), {0, -20, 5}, {20, 1, 10});
    // A list node has one pair of links, so the wall must leave its old list before it joins the
    // occluders.
    DetachObject(wall);
    AddTail(&m_road.scene->occluders, wall);
    wall->occluder = new HullOccluder;
    ASSERT_TRUE(wall->occluder->Init(wall));
    m_road.LookAt({0, -40, 2}, {0, 0, 2});
    // The frame prepares the occluder for this camera before objects are tested against it.
    DrawFrame(m_road.scene, m_road.camera);
    // A copy of the camera that differs only in its flags, so a different answer can come only
    // from them.
    T_3D_CONTEXT map = *m_road.camera;
    map.contextFlags = CONTEXT_MAP;
    SetActive3DContext(m_road.camera);
    EXPECT_EQ(TestObjectInView(m_road.truck), VISIBILITY_INVISIBLE);
    SetActive3DContext(&map);
    EXPECT_NE(TestObjectInView(m_road.truck), VISIBILITY_INVISIBLE);
}

// --- The sun's view

TEST_F(cShadowTest, TheSunSeesTheWholeObjectFromWhereverItStands)
{
    T_LIGHT* sun = m_road.scene->background->sunLight;
    const fvector way = sun->direction;
    fvector centre;
    GetObjectWorldPos(m_road.truck, &centre);
    const float radius = m_road.truck->casterRadius;
    struct T_CASE { float distance, expected; };        // radii
    // The sun's distance is kept between 1.5 and 30 radii in these cases: 100 becomes 30, 10
    // stays, 0.2 becomes 1.5.
    for (const T_CASE& each : {T_CASE{100, 30}, T_CASE{10, 10}, T_CASE{0.2f, 1.5f}})
    {
        T_3D_CONTEXT view = {};
        // Dividing by the length of the direction makes the step exactly distance times radius,
        // whether or not the direction is a unit vector.
        sun->position = centre - way * (each.distance * radius / FVectorNorm(&way));
        SetShadowCamera(&view, m_road.truck, sun);
        EXPECT_NEAR(FDist(&PositionOf(view.camera.matrix), &centre), each.expected * radius, 0.01f * radius);
        CalcFrustumPlanes(&view.camera);
        view.camera.viewport = {0, 0, 256, 256};
        CalcFrustumPlanes(&view.camera);
        // One percent less than the radius, so that rounding at planes touching the sphere doesn't
        // decide the result.
        EXPECT_EQ(SphereInFrustum(&view.camera, &centre, radius * 0.99f), VISIBILITY_INSIDE) << each.distance;
    }
}
