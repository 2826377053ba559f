// Meshes become vertex tables.
#include "vision_context.h"

using testing::ElementsAre;

namespace
{
// Two triangles that meet along the y axis at a right angle: one lies on the ground, one stands.
constexpr fvector     CORNERS[] = {{0, 0, 0}, {0, 1, 0}, {1, 0, 0}, {0, 0, 1}};
// The order of the corners decides where a face looks: 0, 2, 1 turns from x to y and looks along
// z, 0, 1, 3 turns from y to z and looks along x. Corners 0 and 1 belong to both faces, 2 and 3 to
// one each.
constexpr T_MESH_FACE FACES[] = {{{0, 2, 1}, 0}, {{0, 1, 3}, 0}};
constexpr uint16_t    BOTH[] = {0, 1};

// BETWEEN is the sum of the other two, brought to length 1: each part is 1 / sqrt(2).
const fvector GROUND = {0, 0, 1}, WALL = {1, 0, 0}, BETWEEN = {0.70710678f, 0, 0.70710678f};
}

// Builds the two bent triangles straight from arrays, without a scene file, so that normals,
// strides and merging can be checked on known numbers.
class cMeshTest : public cVisionTest
{
protected:
    // Both faces go into one group with the white material, so they end up in the same table. An
    // empty smoothing span means that the mesh has no masks.
    t_object* Build(std::span<const uint32_t> smoothing, uint32_t format = VT_TRIANGLE | VT_INDEXED)
    {
        T_OBJECT_INIT init;
        SetDefaultObjectInit(&init);
        t_object*          object = CreateSubObject(&m_scene->root, "Mesh", &init);
        const T_MESH_GROUP group = {m_white, BOTH};
        const T_MESH_DESC  mesh = {.format = format, .positions = CORNERS, .faces = FACES, .groups = {&group, 1}, .smoothing = smoothing};
        BuildMeshGroups(m_scene, object, mesh);
        return object;
    }

    // The normals that a position has in all tables.
    static std::vector<fvector> NormalsAt(const t_object* object, const fvector& position)
    {
        // A position is matched exactly, which works because the corners are looked up with the
        // very numbers that they were built from. The result has one entry for each table vertex
        // there, so its length also tells whether the vertex was split.
        std::vector<fvector> normals;
        for (const t_vt* table : *object->vertexTables)
            for (uint32_t i = 0; i < table->vertexCount; ++i)
                if (std::hypot(table->vertices[i].point->position.x - position.x, table->vertices[i].point->position.y - position.y,
                               table->vertices[i].point->position.z - position.z) == 0.0f)
                    normals.push_back(table->vertices[i].normal);
        return normals;
    }
};

TEST_F(cMeshTest, EdgesAreSmoothWithinASmoothingGroup)
{
    const auto near = [](const fvector& normal) { return IsNear(normal, 1e-4f); };
    const uint32_t one[] = {1, 1}, apart[] = {1, 2};
    EXPECT_THAT(NormalsAt(Build(one), CORNERS[0]), ElementsAre(near(BETWEEN)));
    EXPECT_THAT(NormalsAt(Build(apart), CORNERS[0]), testing::UnorderedElementsAre(near(GROUND), near(WALL)));
    // Corner 2 belongs to the ground alone, so it keeps that normal even though the group is
    // smooth.
    EXPECT_THAT(NormalsAt(Build(one), CORNERS[2]), ElementsAre(near(GROUND)));
}

TEST_F(cMeshTest, HardwareVerticesAreAsLargeAsTheirTextureSets)
{
    const t_vt* plain = TableOf(Build({}));
    // The second build needs two sets of texture coordinates. The 8 bytes between 36 and 44 are
    // one more pair of floats; the first table keeps its stride although they share the material.
    m_white->mode = (m_white->mode & ~uint32_t{VT_COMBINE_MASK}) | VT_MULT;
    const t_vt* two = TableOf(Build({}));
    EXPECT_EQ(plain->hardwareStride, 36u);
    EXPECT_EQ(two->hardwareStride, 44u);
}

TEST_F(cMeshTest, TablesMergeWhenTheyShareTheirMaterialAndFitTogether)
{
    t_object* object = Build({});
    t_vt*     table = TableOf(object);
    // Makes a table with one triangle to be merged. Its format is set equal to the target's, so
    // that a refusal must come from the material or the number of vertices.
    const auto other = [&](T_MATERIAL* material, uint32_t vertices)
    {
        const T_VT_INIT init = {.format = table->format, .vertexCount = vertices, .faceCount = 1, .smoothingMask = 1, .material = material};
        t_vt* made = CreateVertexTable(m_scene, object, &init);
        made->format = table->format;
        made->faces[0] = {{0, 1, 2}, 0};
        return made;
    };
    const uint32_t vertices = table->vertexCount, faces = table->faceCount;
    EXPECT_FALSE(MergeVertexTables(other(m_sample->AddMaterial("Other", 0xFF0000FF), 3), table));
    // Together with the vertices already there the sum would go beyond 65535.
    EXPECT_FALSE(MergeVertexTables(other(m_white, 65535), table));
    // A refused merge must leave the target as it was.
    EXPECT_EQ(table->vertexCount, vertices);
    EXPECT_TRUE(MergeVertexTables(other(m_white, 3), table));
    EXPECT_EQ(table->vertexCount, vertices + 3);
    EXPECT_EQ(table->faceCount, faces + 1);
    // The corners that come in are moved up by the old number of vertices: corner 2 becomes
    // vertices + 2. Without that they would point at the target's own first vertices.
    EXPECT_EQ(table->faces[faces].corners[2], vertices + 2);
}

TEST_F(cMeshTest, CountsBrokenFacesOutAndGoesOn)
{
    // Corner 99 lies beyond the four positions. That face is dropped, and the good one beside it
    // must still be built.
    constexpr T_MESH_FACE broken[] = {{{0, 2, 1}, 0}, {{0, 1, 99}, 0}};
    const T_MESH_GROUP    group = {m_white, BOTH};
    T_OBJECT_INIT         init;
    SetDefaultObjectInit(&init);
    t_object* object = CreateSubObject(&m_scene->root, "Broken", &init);
    BuildMeshGroups(m_scene, object, {.format = VT_TRIANGLE | VT_INDEXED, .positions = CORNERS, .faces = broken, .groups = {&group, 1}});
    EXPECT_EQ(TableOf(object)->faceCount, 1u);
}
