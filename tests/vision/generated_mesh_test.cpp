// Boxes, domes and grids made by rule.
#include "vision_context.h"

// Has meshes made from a few numbers and checks their vertex and face counts, positions and
// winding against values worked out by hand. FacesOutside serves closed bodies and open sheets
// alike, as the caller picks the point that the faces must turn away from. The water tests go
// further and draw a frame, to see that a surface appears where the camera looks.
class cGeneratedMesh : public cVisionTest
{
protected:
    t_object* MakeObject()
    {
        T_OBJECT_INIT init;
        SetDefaultObjectInit(&init);
        return CreateSubObject(&m_scene->root, "Made", &init);
    }

    // Whether all faces are seen from outside a convex body around the point.
    static bool FacesOutside(const t_object* object, const fvector& centre)
    {
        for (const t_vt* table : *object->vertexTables)
        {
            for (uint32_t face = 0; face < table->faceCount; ++face)
            {
                const fvector& a = FaceCorner(table, face, 0)->point->position;
                const fvector  normal = FCrossProduct(FaceCorner(table, face, 1)->point->position - a,
                                                      FaceCorner(table, face, 2)->point->position - a);
                // The order of the corners decides which way the normal points. A face without
                // area has a zero normal and fails too, so the check also finds collapsed
                // triangles.
                if (FDotProduct(normal, a - centre) <= 0.0f)
                    return false;
            }
        }
        return true;
    }
};

TEST_F(cGeneratedMesh, ABoxIsClosedAndHasEdges)
{
    t_object*     object = MakeObject();
    const fvector centre = {1, 2, 3}, half = {1, 2, 3};
    CreateBoxMesh(m_scene, object, m_white, &centre, &half);
    // The object counts the 8 shared corners; the 12 faces are two triangles on each of six sides.
    EXPECT_EQ(object->vertexCount, 8u);
    EXPECT_EQ(object->faceCount, 12u);
    EXPECT_TRUE(FacesOutside(object, centre));
}

TEST_F(cGeneratedMesh, GridsHoldCoarserLevelsBehindTheFinest)
{
    const std::vector<float> heights(256, 2.5f);
    const T_GRID_PARAMS      params = {.tileSize = 16, .spacing = 1, .vertices = 16};
    t_object*                grid = CreateGridObject(&m_scene->root, m_white, "Grid", &params, heights.data(), false);
    EXPECT_EQ(TableOf(grid)->vertexCount, 256u);
    // 15 x 15 cells of two triangles make the finest 450, then 8 x 8, 4 x 4 and 2 x 2 cells
    // follow. All levels use the same 256 vertices and differ in faces only.
    EXPECT_EQ(TableOf(grid)->faceCount, 450u + 128 + 32 + 8);
    // Index 17 is the second vertex of the second row. The grid is centred, so it starts at -16 /
    // 2 = -8, and one step further is -7.
    EXPECT_THAT(TableOf(grid)->vertices[17].point->position, IsNear(fvector{-7, -7, 2.5f}, 1e-5f));
    // A point far below the flat sheet stands in for the centre, so this asks that the faces look
    // up.
    EXPECT_TRUE(FacesOutside(grid, {0, 0, -100}));

    // 21 vertices a side do not fit a tile of 16 at spacing 1; the result has 16 x 16.
    const T_GRID_PARAMS odd = {.tileSize = 16, .spacing = 1, .vertices = 21};
    EXPECT_EQ(TableOf(CreateGridObject(&m_scene->root, m_white, "Odd", &odd, nullptr, true))->vertexCount, 256u);
}

TEST_F(cGeneratedMesh, Domes)
{
    constexpr float pi = 3.14159265f;
    struct T_CASE { float fromLongitude, toLongitude, fromLatitude, toLatitude; uint32_t vertices, faces; };
    // Eight columns by five rows make 40 vertices, or 45 with a ninth column. Four bands of 8
    // cells give 64 triangles, and each pole that the latitudes reach takes away 8, as one
    // triangle of each cell there has no area: 64, 56 and 48.
    for (const T_CASE& each : {T_CASE{0, 2 * pi, -1, 1, 40, 64}, {pi / 2, 5 * pi / 2, 0, pi / 2, 45, 56},
                               {0, 2 * pi, -pi / 2, pi / 2, 40, 48}})
    {
        const T_DOME_PARAMS params = {8, 5, 20, 20, each.fromLongitude, each.toLongitude, each.fromLatitude, each.toLatitude};
        t_object*           dome = CreateDomeObject(m_scene, m_white, "Dome", &params);
        EXPECT_EQ(dome->vertexCount, each.vertices);
        EXPECT_EQ(dome->faceCount, each.faces);
    }
}

class cWaterGrid : public cVisionTest
{
protected:
    cWaterGrid() : cVisionTest(T_ENGINE_OPTIONS{}) {}

    uint32_t DrawMiddle()
    {
        uint32_t pixel = 0;
        DrawFrame(m_scene, m_sample->camera);
        ReadRegion(&pixel, 320, 240, 1, 1, BUFFER_BACK);
        return pixel >> 16 & 0xFF;
    }
};

// Under the fine grid the coarse cells lie lower, out of this view; without it they are the surface.
TEST_F(cWaterGrid, NearCellsAreDrawnFine)
{
    T_OBJECT_INIT init;
    SetDefaultObjectInit(&init);
    t_object*           water = CreateSubObject(&m_scene->root, "Water", &init);
    // Both cover the same 20 units: the coarse one as a single cell between 2 vertices a side, the
    // fine one as 16 steps of 1.25.
    const T_GRID_PARAMS cells = {.tileSize = 20, .spacing = 20, .vertices = 2}, fine = {.tileSize = 20, .spacing = 1.25f, .vertices = 16};
    BuildLODGrid(m_scene, water, m_white, &cells, nullptr, false);
    CreateBoundingBoxObject(water);
    CreateWaterGrid(water, m_sample->AddMaterial("Fine", 0xFFFF0000), "WaterGrid", &fine, nullptr, false);
    // Set after BuildLODGrid, which gives the object the cells that this table draws.
    TableOf(water)->draw = DrawWaterGrid;
    m_sample->LookAt({-10, -14, 5}, {-10, -4, 0});
    EXPECT_GT(DrawMiddle(), 50u);
    // Drawn again with another level bias: the surface must not vanish from the middle when the
    // choice of level shifts.
    _VisionBase.lodBias = 2;
    EXPECT_GT(DrawMiddle(), 50u);
    RemoveResource(water);
}
