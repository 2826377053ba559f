// A scene that was edited and saved is the same scene when it is loaded again.
#include "scene_file_context.h"

// A scene is loaded, saved under another name and loaded again, and the two are compared in
// memory. Geometry is compared by the corners of the faces, in the order of tables and faces, so
// vertices may be numbered differently in the saved file, but faces may not change places.
class cSceneSave : public cSceneFileTest
{
protected:
    static std::vector<fvector> Corners(const t_object* object)
    {
        // World positions are compared, so a change of the vertices that is made good by the
        // placement doesn't count as a difference.
        FMATRIX placement;
        CalcAbsoluteMatrix(object, &placement);
        std::vector<fvector> corners;
        for (const t_vt* table : *object->vertexTables)
            for (uint32_t face = 0; face < table->faceCount; ++face)
                for (uint32_t corner = 0; corner < 3; ++corner)
                    ApplyFMatrixFV(&placement, &FaceCorner(table, face, corner)->point->position, &corners.emplace_back());
        return corners;
    }

    // Texture coordinates are put into x and y, with z at 0, so that ExpectSame serves for them as
    // well.
    static std::vector<fvector> Mapping(const t_object* object)
    {
        std::vector<fvector> mapping;
        for (const t_vt* table : *object->vertexTables)
            for (uint32_t face = 0; face < table->faceCount; ++face)
                for (uint32_t corner = 0; corner < 3; ++corner)
                    mapping.push_back({FaceCorner(table, face, corner)->uv[0][0], FaceCorner(table, face, corner)->uv[0][1], 0});
        return mapping;
    }

    static void ExpectSame(const std::vector<fvector>& a, const std::vector<fvector>& b)
    {
        // Must come first, since the loop reads b by the indices of a. A failure here leaves just
        // this function; the test goes on with its next comparison.
        ASSERT_EQ(a.size(), b.size());
        for (size_t i = 0; i < a.size(); ++i)
            EXPECT_THAT(a[i], LiesAt(b[i], 1e-3f));
    }
};

TEST_F(cSceneSave, ObjectsAndMaterialsComeBack)
{
    m_model.AddMaterial({.name = "Paint", .diffuse = 0xFF8000, .specularLevel = 30, .transparency = 20,
                         .selfIllumination = 50, .twoSided = true});
    T_MODEL_OBJECT& box = AddBox("Box", {10, 0, 0}, {1, 2, 3});
    // Replaces the plain position from AddBox, so that a rotation has to survive the saving too.
    box.placement = At({10, 0, 5}, 20, 0, 30);
    // Some faces get Paint and the others keep material 0, so the assignment of faces to materials
    // is tested as well.
    for (size_t face = 0; face < 4; ++face)
        box.mesh.faces[face].material = 1;
    // The ball is moved inside its mesh and not by the object's placement, so its middle and its
    // pivot are 5 apart.
    m_model.AddObject("Ball").mesh.Add(MakeBall(2, 12), 1, At({-5, 0, 0}));
    for (const uint32_t flags : {uint32_t{SCENE_LOAD_WELD}, SCENE_LOAD_WELD | SCENE_LOAD_FROZEN})
    {
        SCOPED_TRACE(flags);
        t_scene* scene = Load(flags);
        auto*    paint = FindIn<T_MATERIAL>(scene->materials, "Paint");
        EXPECT_NE(SaveResourceAs(scene, PathOf("Saved.vsf").c_str()), 0u);
        const t_scene* saved = Open("Saved.vsf", flags);
        ASSERT_NE(saved, nullptr);
        EXPECT_EQ(NamesOf(saved->root.subResources), NamesOf(scene->root.subResources));
        for (const char* name : {"Box", "Ball"})
        {
            SCOPED_TRACE(name);
            ExpectSame(Corners(Find(saved, name)), Corners(Find(scene, name)));
            ExpectSame(Mapping(Find(saved, name)), Mapping(Find(scene, name)));
            // Corners in the world would agree even if the pivot had moved, so it is compared by
            // itself.
            EXPECT_THAT(PositionOf(Find(saved, name)->relativeMatrix), LiesAt(PositionOf(Find(scene, name)->relativeMatrix), 1e-4f));
        }
        const auto* again = FindIn<T_MATERIAL>(saved->materials, "Paint");
        EXPECT_EQ(again->packedDiffuse, paint->packedDiffuse);
        EXPECT_EQ(again->opacity, paint->opacity);
        // The 50 percent became 127, which is 49.8 percent. If that were cut to 49 on saving, it
        // would come back as 124.
        EXPECT_EQ(again->selfIllumination, paint->selfIllumination);
        EXPECT_EQ(again->mode, paint->mode);
    }
}

TEST_F(cSceneSave, AnEmptySceneIsAFewBytes)
{
    t_scene* scene = LoadChunks([](T_RFILE*) {});
    EXPECT_NE(SaveResourceAs(scene, PathOf("Saved.vsf").c_str()), 0u);
    // An exact size, so even one header written for a list without entries would show.
    EXPECT_EQ(std::filesystem::file_size(m_folder / "Saved.vsf"), 48u);
}

TEST_F(cSceneSave, WhatTheFormatCannotHoldIsRefusedBeforeWriting)
{
    // 170 by 170 quads have 171 * 171 = 29241 corners. With the 60000 vertices added below that
    // makes 89241, more than a 16-bit count can hold, though neither number is too large alone.
    m_model.AddObject("Field").mesh.Add(MakeGround({.x0 = 0, .y0 = 0, .x1 = 170, .y1 = 170, .quad = 1, .metres = 1}), 0);
    t_scene*  scene = Load();
    t_object* field = Find(scene, "Field");
    const T_VT_INIT init = {.format = VT_TRIANGLE | VT_INDEXED, .vertexCount = 60000, .faceCount = 0};
    t_vt* more = CreateVertexTable(scene, field, &init);
    // A table's vertices refer to points of the object; all of these share its first one, so the
    // object itself doesn't grow.
    for (uint32_t i = 0; i < more->vertexCount; ++i)
        more->vertices[i].point = field->vertices;
    EXPECT_EQ(SaveResourceAs(scene, PathOf("Saved.vsf").c_str()), 0u);
    // Finding the problem halfway through writing would leave a damaged file, or destroy a good
    // one of that name.
    EXPECT_FALSE(std::filesystem::exists(m_folder / "Saved.vsf"));
}
