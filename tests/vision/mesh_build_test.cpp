// From the mesh of a scene file to the vertices and faces that are drawn.
#include "scene_file_context.h"

using testing::ElementsAre;
using testing::HasSubstr;

// Writes small meshes chunk by chunk, or through the model, loads them as a scene and looks at the
// object and its vertex table. The two counts mean different things: the object's vertices are
// positions, the table's are corners as they are drawn, with their own normal and texture
// coordinates. One position can therefore stand behind several table vertices, and the tests on
// seams and smoothing rest on that difference.
class cMeshBuild : public cSceneFileTest
{
protected:
    struct T_CORNER { fvector position; float u, v; };

    // Triangles that stand alone in the file: corner i belongs to face i / 3.
    t_object* LoadTriangles(const std::vector<T_CORNER>& corners, uint32_t flags = SCENE_LOAD_WELD,
                            const std::vector<uint32_t>& smoothing = {})
    {
        // Counts and corner numbers are 16 bits wide in the file, so the values are cast before
        // they are written; a wider type would shift all that follows.
        const auto     count = static_cast<uint16_t>(corners.size());
        const t_scene* scene = LoadChunks([&](T_RFILE* file)
        {
            StartChunk(file, CHUNK_OBJECT);
            WriteText(file, "Mesh");
            StartChunk(file, CHUNK_MESH);
            StartChunk(file, CHUNK_VERTICES);
            WriteValues(file, count);
            for (const T_CORNER& corner : corners)
                WriteValues(file, corner.position);
            EndChunk(file);
            StartChunk(file, CHUNK_TEXTURE_COORDS);
            WriteValues(file, count);
            for (const T_CORNER& corner : corners)
                WriteValues(file, corner.u, corner.v);
            EndChunk(file);
            StartChunk(file, CHUNK_FACES);
            WriteValues(file, static_cast<uint16_t>(count / 3));
            for (uint16_t corner = 0; corner < count; corner += 3)
                WriteValues(file, corner, static_cast<uint16_t>(corner + 1), static_cast<uint16_t>(corner + 2), uint16_t{0});
            // The smoothing masks lie inside the chunk of the faces, one for each face. An empty
            // list leaves the chunk out, which is a different file from one with masks of zero.
            if (!smoothing.empty())
            {
                StartChunk(file, CHUNK_SMOOTHING);
                for (const uint32_t mask : smoothing)
                    WriteValues(file, mask);
                EndChunk(file);
            }
            // Closes the faces, the mesh and the object, from the inside out.
            EndChunk(file);
            EndChunk(file);
            EndChunk(file);
        }, flags);
        return Find(scene, "Mesh");
    }

    // The first table is enough here, since the faces of these meshes share one material.
    static t_vt* TableOf(const t_object* object) { return FirstOf(*object->vertexTables); }
};

// Two triangles that meet along an edge, bent by a right angle.
static const std::vector<std::array<fvector, 3>> BENT = {{{{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}}, {{{1, 0, 0}, {0, 0, 0}, {0, 0, 1}}}};

TEST_F(cMeshBuild, VerticesWithinTheToleranceBecomeOne)
{
    _VisionBase.weldTolerance = 1e-4f;          // a centimetre
    // The tolerance is a squared distance: 0.009 squared is 0.000081 and lies within 0.0001, 0.011
    // squared is 0.000121 and does not.
    const float near = 0.009f, far = 0.011f;
    const t_object* object = LoadTriangles({{{0, 0, 0}, 0, 0}, {{1, 0, 0}, 1, 0}, {{0, 1, 0}, 0, 1},
                                            {{near, 0, 0}, 0, 0}, {{1, far, 0}, 1, 0}, {{0, 0, 1}, 0, 1}});
    // Of the second triangle the first corner joins the one at the origin, while the second and
    // third stay apart: 3 + 2 = 5.
    EXPECT_EQ(object->vertexCount, 5u);
    EXPECT_EQ(TableOf(object)->vertexCount, 5u);
}

// Its corners are less than three centimetres apart.
TEST_F(cMeshBuild, ASlimPostKeepsItsShape)
{
    m_model.AddObject("Post").mesh.Add(MakeCylinder(0.1f, 3, 24), 0);
    // One ring of 24 at each end. Neighbours on a ring are 2 * 0.1 * sin(7.5 degrees) = 0.026
    // apart, and welding must not pull them together.
    EXPECT_EQ(Find(Load(), "Post")->vertexCount, 2u * 24);
}

TEST_F(cMeshBuild, PicturesMayHaveASeamWhereTheSurfaceHasNone)
{
    // The corner at (1, 0, 0) has u = 1 in one face and 0.5 in the other. Its position is shared,
    // which leaves 4, but the table needs it twice and has 5. The origin has the same coordinates
    // in both faces and stays single.
    const t_object* object = LoadTriangles({{{0, 0, 0}, 0, 0}, {{1, 0, 0}, 1, 0}, {{0, 1, 0}, 0, 1},
                                            {{1, 0, 0}, 0.5f, 0}, {{0, 0, 0}, 0, 0}, {{0, 0, 1}, 0, 1}});
    EXPECT_EQ(object->vertexCount, 4u);
    EXPECT_EQ(TableOf(object)->vertexCount, 5u);
}

TEST_F(cMeshBuild, SmoothingGroupsDecideAboutEdges)
{
    // All corners have the same texture coordinates, so that nothing but the smoothing can split a
    // vertex.
    std::vector<T_CORNER> corners;
    for (const auto& face : BENT)
        for (const fvector& position : face)
            corners.push_back({position, 0, 0});
    struct T_CASE { std::vector<uint32_t> masks; uint32_t vertices; };
    // Masks with a common bit share the two corners of the edge: 6 - 2 = 4. Masks 1 and 2 have
    // none and keep all 6. Zeros for both faces count as smooth, just like a file without masks.
    for (const T_CASE& each : {T_CASE{{1, 1}, 4}, T_CASE{{1, 2}, 6}, T_CASE{{0, 0}, 4}, T_CASE{{}, 4}})
    {
        const t_object* object = LoadTriangles(corners, SCENE_LOAD_WELD, each.masks);
        EXPECT_EQ(TableOf(object)->vertexCount, each.vertices);
        EXPECT_EQ(CountListEntries(object->vertexTables), 1u);
        EXPECT_EQ(object->faceCount, 2u);
        // With a hard edge the first vertex keeps the normal of its own face, whose z is 1. With a
        // smooth one it is the mean of two at a right angle, with a z of about 0.71.
        EXPECT_EQ(std::fabs(TableOf(object)->vertices[0].normal.z) > 0.99f, each.vertices == 6);
    }
}

TEST_F(cMeshBuild, FacesThatTheMeshCannotHaveAreLeftOut)
{
    const t_scene* scene = LoadChunks([](T_RFILE* file)
    {
        StartChunk(file, CHUNK_OBJECT);
        WriteText(file, "Mesh");
        StartChunk(file, CHUNK_MESH);
        WriteValueChunk(file, CHUNK_VERTICES, uint16_t{3}, fvector{0, 0, 0}, fvector{1, 0, 0}, fvector{0, 1, 0});
        // There is one pair of coordinates for three vertices, and the loader has to cope with the
        // short list.
        WriteValueChunk(file, CHUNK_TEXTURE_COORDS, uint16_t{1}, 0.5f, 0.5f);
        StartChunk(file, CHUNK_FACES);
        // The first face is good. The second names vertex 99 of 3, and the third uses vertex 0
        // twice and so has no area.
        const uint16_t faces[3][4] = {{0, 1, 2, 0}, {0, 1, 99, 0}, {0, 0, 2, 0}};
        WriteValues(file, uint16_t{3}, faces);
        StartChunk(file, CHUNK_FACE_MATERIAL);
        WriteText(file, "None such");
        // The last entry names face 700 of 3 and must be passed over, as must the material that
        // does not exist.
        const uint16_t group[] = {0, 1, 2, 700};
        WriteValues(file, uint16_t{4}, group);
        EndChunk(file);
        EndChunk(file);
        EndChunk(file);
        EndChunk(file);
    });
    const t_object* object = Find(scene, "Mesh");
    EXPECT_EQ(TableOf(object)->faceCount, 1u);
    EXPECT_EQ(TableOf(object)->material, GetDefaultMaterial());
}

TEST_F(cMeshBuild, AMeshWithoutFacesIsALine)
{
    T_MODEL_OBJECT& line = m_model.AddObject("Line");
    // The second and third vertex lie on the same spot. Welding them would leave two segments
    // instead of three and shift the numbers of the last one.
    line.mesh.vertices = {{{0, 0, 0}}, {{1, 0, 0}}, {{1, 0, 0}}, {{3, 0, 0}}};
    const t_object* object = Find(Load(), "Line");
    const t_vt*     table = TableOf(object);
    EXPECT_EQ(object->vertexCount, 4u);          // in their order, welded or not
    EXPECT_EQ(PrimitiveOf(table->format), VT_LINE);
    EXPECT_EQ(table->faceCount, 3u);
    EXPECT_EQ(table->faces[2].corners[1], 3);
}

TEST_F(cMeshBuild, LargeMeshesAreCutIntoObjectsOnRequest)
{
    // 300 by 300 in squares of 30 gives 10 * 10 squares, or 200 triangles.
    m_model.AddObject("Field").mesh.Add(MakeGround({.x0 = -150, .y0 = -150, .x1 = 150, .y1 = 150, .quad = 30, .metres = 1}), 0);
    const t_scene* scene = Load(SCENE_LOAD_WELD | SCENE_LOAD_BLOCKS);
    EXPECT_EQ(Find(scene, "Field"), nullptr);
    uint32_t faces = 0;
    for (t_object* block : ChildrenOf(&scene->root))
    {
        // The sum shows that cutting has neither lost a face nor doubled one.
        faces += block->faceCount;
        EXPECT_THAT(TableOf(block)->vertices[0].normal, LiesAt(fvector{0, 0, 1}, 1e-4f));
        // The uncut field would reach 150 * 1.414 = 212 from its middle, so a radius below 140
        // shows that each block is really a part.
        EXPECT_LT(block->radius, 140);
    }
    EXPECT_EQ(faces, 200u);
    EXPECT_GT(CountListEntries(&scene->root.subResources), 4u);
    EXPECT_NE(Find(scene, "Field01"), nullptr);
}

TEST_F(cMeshBuild, TextureMappingOfTheMaterial)
{
    const t_scene* scene = LoadChunks([](T_RFILE* file)
    {
        // The material is written ahead of the object, whose faces refer to it by name.
        StartChunk(file, CHUNK_MATERIAL);
        WriteTextChunk(file, CHUNK_MATERIAL_NAME, "Twice");
        WriteValueChunk(file, CHUNK_U_SCALE, 2.0f);
        EndChunk(file);
        StartChunk(file, CHUNK_OBJECT);
        WriteText(file, "Mesh");
        StartChunk(file, CHUNK_MESH);
        WriteValueChunk(file, CHUNK_VERTICES, uint16_t{3}, fvector{0, 0, 0}, fvector{1, 0, 0}, fvector{0, 1, 0});
        WriteValueChunk(file, CHUNK_TEXTURE_COORDS, uint16_t{3}, 0.75f, 0.75f, 0.0f, 0.0f, 1.0f, 1.0f);
        StartChunk(file, CHUNK_FACES);
        WriteValues(file, uint16_t{1}, uint16_t{0}, uint16_t{1}, uint16_t{2}, uint16_t{0});
        StartChunk(file, CHUNK_FACE_MATERIAL);
        WriteText(file, "Twice");
        WriteValues(file, uint16_t{1}, uint16_t{0});
        EndChunk(file);
        EndChunk(file);
        EndChunk(file);
        EndChunk(file);
    });
    // The scale works from the middle of the picture: (0.75 - 0.5) * 2 + 0.5 = 1. v has no scale
    // but is turned over: 1 - 0.75 = 0.25.
    const float* uv = TableOf(Find(scene, "Mesh"))->vertices[0].uv[0];
    EXPECT_NEAR(uv[0], 1.0f, 1e-5f);
    EXPECT_NEAR(uv[1], 0.25f, 1e-5f);
}
