#include <cmath>

#include "display_scene.h"

class DisplayLighting : public DisplayScene
{
protected:
    void SetUp() override
    {
        DisplayScene::SetUp();
        device->SetStageState(0, StageState::ColourOperation, STAGE_SELECT_2);
        device->SetRenderState(RenderState::Lighting, 1);
        device->SetRenderState(RenderState::DepthMode, DEPTH_OFF);
        material.diffuse = {1, 0.5f, 1, 1};
        device->SetMaterial(material);
    }
    void Light(const T_CARD_LIGHT& light, uint32_t number = 0)
    {
        device->SetLight(number, light);
        device->EnableLight(number, true);
    }
    // Colour of a pixel on a wall half a unit away.
    uint32_t Lit(uint32_t x = 32, uint32_t y = 32, float nx = 0, float nz = -1)
    {
        Wall(0.5f, WHITE, nx, 0, nz);
        return Pixel(x, y);
    }

    // Of a single point, so many degrees to the right of the line of sight.
    int RedAt(float degrees, float z)
    {
        const float          x          = z * std::tan(degrees * DEGREE);
        const T_SPACE_VERTEX point      = {x, 0, z, 0, 0, -1, WHITE, 0, 0};
        const float          shrink[16] = {0.5f, 0, 0, 0, 0, 0.5f, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};
        device->SetTransform(Transform::Projection, shrink);
        device->SetVertexFormat(SPACE_FORMAT);
        device->DrawMemory(PRIMITIVE_POINTS, 1, &point, sizeof point);
        return static_cast<int>(Pixel(static_cast<uint32_t>(32 + 16 * x + 0.5f), 32) >> 16 & 255);
    }

    static constexpr float DEGREE = 3.14159265f / 180;

    T_CARD_MATERIAL material{};
    T_CARD_LIGHT    sun{.type = LIGHT_DIRECTIONAL, .diffuse = {1, 1, 0, 1}, .direction = {0, 0, 1}, .attenuation = {1, 0, 0}};
};

TEST_F(DisplayLighting, SurfacesShineByTheirAngle)
{
    EXPECT_COLOUR(Lit(), BLACK);
    Light(sun);
    EXPECT_COLOUR(Lit(), 0xFFFF8000);
    EXPECT_COLOUR(Lit(32, 32, 0.866f, -0.5f), 0xFF804000);
    EXPECT_COLOUR(Lit(32, 32, 0, 1), BLACK);           // turned away
    EXPECT_COLOUR(Lit(32, 32, 0, -20), 0xFFFF8000);    // any length of normal

    device->EnableLight(0, false);
    EXPECT_COLOUR(Lit(), BLACK);
}

TEST_F(DisplayLighting, AmbientAndOwnLightAdd)
{
    material.ambient  = {0.5f, 0.5f, 0.5f, 1};
    material.emissive = {0, 0, 0.25f, 1};
    device->SetMaterial(material);
    device->SetRenderState(RenderState::Ambient, 0xFFFF0080);
    EXPECT_COLOUR(Lit(), 0xFF800080);
    Light(sun);
    EXPECT_COLOUR(Lit(), 0xFFFF8080);
}

// The vertex colour tints the material, so that both can be used.
TEST_F(DisplayLighting, VertexColoursTintTheMaterial)
{
    Light(sun);
    Wall(0.5f, 0xFF80FF00);
    EXPECT_COLOUR(Pixel(32, 32), 0xFF808000);
}

TEST_F(DisplayLighting, LampsFadeAndEnd)
{
    Light({.type = LIGHT_POINT, .diffuse = {1, 0, 0, 1}, .position = {0, 0, 0}, .range = 1, .attenuation = {0, 4, 0}});
    EXPECT_NEAR(RedAt(0, 0.5f), 128, 3);        // 1 / (4 x 0.5)
    EXPECT_NEAR(RedAt(0, 0.9f), 71, 3);
    EXPECT_EQ(RedAt(60, 0.9f), 0);              // further than the range
}

TEST_F(DisplayLighting, SpotsLightTheirCone)
{
    Light({.type = LIGHT_SPOT, .diffuse = {1, 0, 0, 1}, .position = {0, 0, 0}, .direction = {0, 0, 1}, .range = 10, .falloff = 1,
           .attenuation = {1, 0, 0}, .innerCone = 20 * DEGREE, .outerCone = 40 * DEGREE});
    EXPECT_GT(RedAt(0, 0.5f), 250);
    EXPECT_NEAR(RedAt(15, 0.5f), 142, 8);       // (cos 15 - cos 20) / (cos 10 - cos 20), times the angle of the surface
    EXPECT_EQ(RedAt(25, 0.5f), 0);
}

TEST_F(DisplayLighting, HighlightsNeedTheSpecularState)
{
    material         = {};
    material.specular = {1, 1, 1, 1};
    material.power    = 10;
    device->SetMaterial(material);
    sun.specular = {0, 1, 0, 1};
    Light(sun);
    device->SetRenderState(RenderState::LocalViewer, 0);
    EXPECT_COLOUR(Lit(), BLACK);
    device->SetRenderState(RenderState::Specular, 1);
    EXPECT_COLOUR(Lit(), GREEN);
    const uint32_t aside = Lit(32, 32, 0.3420f, -0.9397f) >> 8 & 255;      // 20 degrees: cos(20)^10 = 0.537
    EXPECT_NEAR(aside, 137, 3);
}

// Lights stand in the world: turning the view moves nothing.
TEST_F(DisplayLighting, LightsStayWhereTheyAre)
{
    const float quarter[16] = {0, 0, 1, 0, 0, 1, 0, 0, -1, 0, 0, 0, 0, 0, 0, 1};      // x becomes z
    device->SetTransform(Transform::World, quarter);
    const float back[16] = {0, 0, -1, 0, 0, 1, 0, 0, 1, 0, 0, 0, 0, 0, 0, 1};
    device->SetTransform(Transform::View, back);
    sun.direction[0] = -1;          // in the world the wall faces +x
    sun.direction[2] = 0;
    Light(sun);
    EXPECT_COLOUR(Lit(), 0xFFFF8000);
}
