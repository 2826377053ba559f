// What a scene file says is there after loading; what is damaged in it does no harm.
#include "scene_file_context.h"

#include "vision/scene/bounding_box.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// The tests write a file, whole or damaged on purpose, load it and look at the resulting lists,
// objects and materials. Later groups cover objects that take their content from a second file,
// updates of a file's bytes, memory after closing and the collision database next to the scene.
// Flags are repeated with and without SCENE_LOAD_FROZEN where both ways of loading must give the
// same result.
class cSceneFile : public cSceneFileTest
{
};

TEST_F(cSceneFile, EverythingOfAModelIsThere)
{
    m_model.AddMaterial({.name = "Paint", .ambient = 0x102030, .diffuse = 0xFF8000, .specularLevel = 80, .transparency = 20,
                         .selfIllumination = 50, .twoSided = true});
    T_MODEL_OBJECT& box = AddBox("Box", {10, 20, 30});
    // One face with another material splits the box into two vertex tables, which still share the
    // object's eight vertices.
    box.mesh.faces[0].material = 1;
    box.castsShadow = false;
    m_model.lights = {{.name = "Lamp", .position = {0, 0, 9}, .target = {0, 0, 0}, .colour = 0x8040FF},
                      {.name = "SunLight", .position = {0, -9, 9}, .target = {0, 0, 0}},
                      {.name = "SkyLight", .position = {0, 0, 9}, .target = {0, 0, 0}, .colour = 0}};
    m_model.cameras = {{.name = "Front", .position = {0, -10, 2}, .target = {0, 0, 2}, .fieldOfView = 60}};
    const t_scene* scene = Load();

    ASSERT_NE(scene, nullptr);
    EXPECT_STREQ(scene->name, "Test");
    const auto* paint = FindIn<T_MATERIAL>(scene->materials, "Paint");
    // The green byte of 0xFF8000 is 0x80, so 128 of 255.
    EXPECT_NEAR(paint->diffuse.g, 128 / 255.0f, 1e-4f);
    // 20 percent transparency is 51 of 255, which leaves an opacity of 204.
    EXPECT_EQ(paint->opacity, 255 - 51);
    // Half of 255 is 127.5, and the fraction is dropped.
    EXPECT_EQ(paint->selfIllumination, 127);
    EXPECT_FALSE(paint->mode & VT_CULLED);
    // A material without a picture gets the white texture instead of an empty slot.
    EXPECT_EQ(paint->slots[SLOT_DIFFUSE], _VisionBase.whiteTexture);

    t_object* object = Find(scene, "Box");
    EXPECT_THAT(CentreOf(object), LiesAt(fvector{10, 20, 30}, 1e-4f));
    EXPECT_EQ(object->vertexCount, 8u);
    EXPECT_EQ(CountListEntries(object->vertexTables), 2u);
    EXPECT_TRUE(object->objectFlags & OBJ_DONT_CAST_SHADOW);
    EXPECT_FALSE(object->objectFlags & OBJ_DONT_RCV_SHADOW);

    // The list runs against the order in which the lights were given above.
    EXPECT_THAT(NamesOf(scene->lights), ElementsAre("SkyLight", "SunLight", "Lamp"));
    // From (0, 0, 9) to the target at the origin the way is straight down, at length 1.
    EXPECT_THAT(FindIn<T_LIGHT>(scene->lights, "Lamp")->direction, LiesAt(fvector{0, 0, -1}, 1e-4f));
    EXPECT_EQ(FindIn<T_LIGHT>(scene->lights, "SkyLight")->type, LIGHT_DIRECTIONAL | LIGHT_DARK);
    const auto* front = FindIn<T_3D_CONTEXT>(scene->contexts, "Front");
    EXPECT_NEAR(front->camera.fieldOfView, 60, 0.01f);
    // Axis 2 of the camera is its line of sight: from (0, -10, 2) to (0, 0, 2) that is +Y.
    EXPECT_THAT(AxisOf(front->camera.matrix, 2), LiesAt(fvector{0, 1, 0}, 1e-4f));
    // Loading also makes the scene's camera the current context.
    EXPECT_EQ(_VisionBase.context, front);
}

TEST_F(cSceneFile, AnEmptySceneOpens)
{
    const t_scene* scene = LoadChunks([](T_RFILE*) {});
    ASSERT_NE(scene, nullptr);
    EXPECT_THAT(NamesOf(scene->root.subResources), IsEmpty());
    EXPECT_EQ(scene->background, nullptr);
    // The fog is there even if the file has none; zero density is what turns it off.
    EXPECT_EQ(scene->fog->density, 0.0f);
}

TEST_F(cSceneFile, WhatIsNoSceneDoesNotOpen)
{
    EXPECT_EQ(Open("Missing.vsf", 0), nullptr);
    // Nothing at all, a chunk name without a size, plain text, and a header that claims 0x40 = 64
    // bytes in a file of 9. The last needs its length given, as the zeros in it would end the
    // string early.
    for (const std::string& content : {std::string(), std::string("MM"), std::string("This is a text"), std::string("MM\x40\0\0\0cut", 9)})
    {
        SaveFile(PathOf("Bad.vsf").c_str(), content.data(), content.size());
        EXPECT_EQ(Open("Bad.vsf", 0), nullptr) << content;
    }
}

// Unknown chunks are passed over with all inside; a damaged one ends its parent, not the load.
TEST_F(cSceneFile, GoodChunksBesideBadOnesAreRead)
{
    // The smallest complete light: an object chunk with a name and, inside it, a light chunk with
    // a position.
    const auto writeLight = [](T_RFILE* file, const char* name)
    {
        StartChunk(file, CHUNK_OBJECT);
        WriteText(file, name);
        WriteValueChunk(file, CHUNK_LIGHT, fvector{1, 2, 3});
        EndChunk(file);
    };
    const t_scene* scene = LoadChunks([&](T_RFILE* file)
    {
        constexpr uint16_t unknown = 0x7777;
        // Hidden is a perfectly good light, so it would turn up in the list if the reader looked
        // into chunks that it doesn't know.
        StartChunk(file, unknown);
        writeLight(file, "Hidden");
        EndChunk(file);
        // The vertex count promises 1000 positions and one follows. The object itself stays, with
        // no vertices, and the reader goes on to Lamp after it.
        StartChunk(file, CHUNK_OBJECT);
        WriteText(file, "Cut");
        StartChunk(file, CHUNK_MESH);
        WriteValueChunk(file, CHUNK_VERTICES, uint16_t{1000}, fvector{});     // far more than are there
        EndChunk(file);
        EndChunk(file);
        writeLight(file, "Lamp");
        // With such a size there is no telling where the next chunk starts, so reading of the
        // content stops here. Lamp came before and is kept, Behind is lost.
        WriteValues(file, CHUNK_LIGHT, uint32_t{3});                          // smaller than its own header
        writeLight(file, "Behind");
    });
    ASSERT_NE(scene, nullptr);
    EXPECT_THAT(NamesOf(scene->lights), ElementsAre("Lamp"));
    EXPECT_EQ(Find(scene, "Cut")->vertexCount, 0u);
    // The empty object is reported in a message box, which the fixture's destructor would
    // otherwise count as a failure.
    m_expectedBoxes = {HasSubstr("Object Cut is empty ! please remove it from max scene")};
}

TEST_F(cSceneFile, DeepNestingEnds)
{
    // Every chunk holds nothing but the next one. A reader that calls itself for each level
    // without a limit could run out of stack here.
    std::string bytes = "MM";
    constexpr uint32_t depth = 20000;
    for (uint32_t level = 0; level < depth; ++level)
    {
        // A size counts the chunk's own header and all that is inside: 20000 headers for the
        // outermost, 19999 for the next, a single one for the innermost.
        const uint32_t size = (depth - level) * CHUNK_HEADER_SIZE;
        bytes.append(reinterpret_cast<const char*>(&size), sizeof(size));
        // The name of the next chunk follows the size of this one, so the innermost has none to
        // write.
        if (level + 1 < depth)
            bytes += "==";
    }
    SaveFile(PathOf("Deep.vsf").c_str(), bytes.data(), bytes.size());
    EXPECT_NE(Open("Deep.vsf", 0), nullptr);
}

TEST_F(cSceneFile, PropertyTextsAreAppliedBeforeTheGeometry)
{
    AddBox("Ground", {0, 0, 0}).properties = "[DISPLAY]\nHIDE=1\n[COLLISION]\nTYPE=MESH";
    m_model.cameras = {{.name = "Eye", .position = {0, -5, 0}, .target = {}, .properties = "[DISPLAY]\nFOV=33\nHIDE_OBJ=Ground\n"}};
    const t_scene*  scene = Load();
    const t_object* ground = Find(scene, "Ground");
    EXPECT_TRUE(ground->objectFlags & OBJ_HIDDEN);
    EXPECT_EQ(ground->collisionType, COLLISION_MESH);
    // The collision flag is part of the format in which the table is created, so the property text
    // has to be read before the tables are made.
    EXPECT_TRUE(FirstOf(*ground->vertexTables)->format & VT_COLLISION);
    // The camera names the object as text; after loading it is a pointer to the object of this
    // scene.
    EXPECT_EQ(FindIn<T_3D_CONTEXT>(scene->contexts, "Eye")->hidden, ground);
    EXPECT_EQ(FindIn<T_3D_CONTEXT>(scene->contexts, "Eye")->camera.fieldOfView, 33);
}

TEST_F(cSceneFile, ProgressRunsToTheEnd)
{
    // Static, because a lambda that becomes a plain function pointer can't capture; cleared below,
    // since it outlives a run of the test.
    static std::vector<uint32_t> seen;
    seen.clear();
    AddBox("A", {0, 0, 0});
    AddBox("B", {5, 0, 0});
    // The new scene has to count on from here, so its reports lie above 100 and end at 200.
    _VisionBase.loadProgress = 100;             // a first scene was loaded before
    // The callback also clears the current scene, so loading must get to its end without relying
    // on that pointer between two reports.
    _VisionBase.progress = [](void*, uint32_t percent) { seen.push_back(percent); _VisionBase.scene = nullptr; return true; };
    Load();
    // The callback would otherwise stay set for whatever is loaded next in this process.
    _VisionBase.progress = nullptr;
    EXPECT_TRUE(std::is_sorted(seen.begin(), seen.end()));
    EXPECT_GE(seen.size(), 3u);
    EXPECT_GT(seen.front(), 100u);
    EXPECT_EQ(seen.back(), 200u);
}

// --- Objects with a file of their own

TEST_F(cSceneFile, NumberedObjectsComeFromTheFileOfTheirName)
{
    AddBox("Lamp", {0, 0, 1}, {0.1f, 0.1f, 1});
    AddBox("Bulb", {0, 0, 2}, {0.2f, 0.2f, 0.2f}, "Lamp").properties = "[COLLISION]\nEVENT=TOUCH\n";
    ASSERT_TRUE(WriteScene(PathOf("Lamp.vsf").c_str(), m_model));

    for (const uint32_t flags : {0u, uint32_t{SCENE_LOAD_FROZEN}})
    {
        SCOPED_TRACE(flags);
        // Lamp.vsf is on disk already, so the model can be used again for the scene that refers to
        // it.
        m_model.objects.clear();
        // Without its digits the name is Lamp, so Lamp.vsf is used for both. Tree has no such file
        // and keeps its own box.
        AddBox("Lamp01", {10, 0, 1});
        AddBox("Lamp02", {0, 20, 1});
        AddBox("Tree", {0, 0, 0});
        const t_scene* scene = Load(SCENE_LOAD_OBJECT_FILES | flags);
        EXPECT_THAT(NamesOf(scene->root.subResources), testing::UnorderedElementsAre("Lamp01", "Lamp02", "Tree"));
        t_object* second = Find(scene, "Lamp02");
        // The lamp reaches from 0 to 2 and the bulb from 1.8 to 2.2, together 0 to 2.2, so half of
        // it is 1.1. The placeholder's own box would give 1.
        EXPECT_NEAR(second->halfExtents.z, 1.1f, 0.01f);
        // In its file the lamp stands at (0, 0, 1) and here at (0, 20, 1). The bulb moves by the
        // same 20, from (0, 0, 2) to (0, 20, 2).
        EXPECT_THAT(CentreOf(FirstOf<t_object>(second->subResources)), LiesAt(fvector{0, 20, 2}, 1e-3f));
        // Two bulbs ask for the same event, which must give one handler and not two.
        EXPECT_THAT(NamesOf(scene->eventHandlers), ElementsAre("TOUCH"));
        EXPECT_EQ(CountListEntries(&scene->objectFiles), 2u);
    }
}

TEST_F(cSceneFile, AllOfAnObjectFileComesAlongAndCanBeCopied)
{
    AddBox("Lamp", {0, 0, 0});
    AddBox("Bulb", {0, 0, 5}, {1, 1, 1}, "Lamp");
    AddBox("Roof", {0, 0, 7}, {1, 1, 1}, "Lamp").properties = "[COLLISION]\nTYPE=MESH\n";
    // Base is no child of Lamp but a second object at the top of the same file.
    AddBox("Base", {0, 3, 0});
    ASSERT_TRUE(WriteScene(PathOf("Lamp.vsf").c_str(), m_model));

    for (const uint32_t flags : {0u, uint32_t{SCENE_LOAD_FROZEN}})
    {
        SCOPED_TRACE(flags);
        m_model.objects.clear();
        AddBox("Lamp01", {10, 0, 0});
        // Twin has no mesh of its own and must get the content that Lamp01 took from its file,
        // children included.
        T_MODEL_OBJECT& copy = m_model.AddObject("Twin");
        copy.kind = MODEL_KIND::COPY;
        copy.original = "Lamp01";
        copy.placement = At({20, 0, 0});
        t_scene* scene = Load(SCENE_LOAD_OBJECT_FILES | flags);
        // Both must carry their children along to their own place: Bulb is at (10, 0, 5) under one
        // and at (20, 0, 5) under the other.
        for (const auto& [name, x] : {std::pair{"Lamp01", 10.0f}, {"Twin", 20.0f}})
        {
            const t_List& children = Find(scene, name)->subResources;
            EXPECT_THAT(CentreOf(Find(scene, name)), LiesAt(fvector{x, 0, 0}, 1e-3f)) << name;
            EXPECT_THAT(CentreOf(FindIn<t_object>(children, "Bulb")), LiesAt(fvector{x, 0, 5}, 1e-3f)) << name;
            EXPECT_THAT(CentreOf(FindIn<t_object>(children, "Roof")), LiesAt(fvector{x, 0, 7}, 1e-3f)) << name;
        }
        ASSERT_TRUE(Find(scene, "Base"));
        // Base stays where its file puts it and doesn't follow Lamp01 to x = 10.
        EXPECT_THAT(CentreOf(Find(scene, "Base")), LiesAt(fvector{0, 3, 0}, 1e-3f));

        // The collision database knows an object by its number alone.
        std::set<uint16_t> numbers;
        // An insert fails for a number that was seen before, so objects that came from a file or
        // from a copy need numbers of their own.
        for (t_object* top : ChildrenOf(&scene->root))
            ApplyFuncToObjectTree(top, [&](const t_object* each) { EXPECT_TRUE(numbers.insert(each->objectNumber).second) << each->name; });
    }
}

TEST_F(cSceneFile, AMaterialThatNamesNoTransparencyIsOpaque)
{
    const t_scene* scene = LoadChunks([](T_RFILE* file)
    {
        // The chunk is left empty, so the opacity has to come from a default; a field that is
        // merely zeroed would make the material invisible.
        StartChunk(file, CHUNK_MATERIAL);
        EndChunk(file);
    });
    EXPECT_EQ(FirstOf(scene->materials)->opacity, 255);
}

TEST_F(cSceneFile, AViewMadeFromAnotherKeepsItsProperties)
{
    m_model.cameras = {{.name = "First", .target = {0, 1, 0}, .properties = "[CAMERA]\nKIND=1\n"}};
    t_scene*    scene = Load();
    auto*       first = FindIn<T_3D_CONTEXT>(scene->contexts, "First");
    const auto* second = static_cast<T_3D_CONTEXT*>(CreateResource(&scene->contexts, "Second", first, RES_OWN_NAME));
    // Removed before the text is read, so Second must hold a copy and not a pointer into First.
    RemoveResource(first);
    EXPECT_THAT(std::string(second->properties.text, second->properties.size), testing::HasSubstr("KIND=1"));
}

TEST_F(cSceneFile, IsSavedWhereItCameFrom)
{
    AddBox("Box", {0, 0, 0});
    ASSERT_TRUE(WriteScene(PathOf("Home.vsf").c_str(), m_model));
    // Opened without the fixture's Open, because this scene is removed at the end of the test and
    // would be removed a second time by the destructor.
    auto* scene = OpenResourceAs<t_scene>(&_VisionBase.scenes, PathOf("Home.vsf").c_str(), RES_FULL_PATH | RES_OWN_NAME | RES_HIERARCHICAL);
    T_OBJECT_INIT target;       // as an animated camera has one: nothing that a file could hold
    SetDefaultObjectInit(&target);
    CreateSubObject(&scene->root, "Camera01.Target", &target);
    for (const bool directly : {true, false})
    {
        // With the old file gone, the scene that opens below can only come from what was saved in
        // this round.
        std::filesystem::remove(m_folder / "Home.vsf");
        // Saving directly and saving through the resource functions must both find the path from
        // which the scene was opened.
        EXPECT_TRUE(directly ? SaveSceneFile(scene) : SaveResource(scene) != 0);
        EXPECT_FALSE(Find(Open("Home.vsf", 0), "Camera01.Target"));
    }
    RemoveResource(scene);
}

TEST_F(cSceneFile, AnUpdateMovesObjectsAndKeepsAllElse)
{
    AddBox("House", {10, 0, 0});
    AddBox("Door", {10, 3, 0}, {1, 1, 1}, "House");
    m_model.cameras = {{.name = "Eye", .target = {0, 1, 0}}};
    const std::string file = PathOf("Test.vsf"), moved = PathOf("Moved.vsf");
    ASSERT_TRUE(WriteScene(file.c_str(), m_model));

    const FMATRIX   way = At({0, 0, 5});
    // House and Door get the same way although Door is a child of House. The two must not add up:
    // Door ends at z = 5, not at 10.
    T_SCENE_CHANGES changes = {.ways = {{"House", way}, {"Door", way}}};
    const std::vector<uint8_t> content = SceneFileContent(file.c_str());
    ASSERT_TRUE(CanUpdateScene(content, changes) && SaveUpdatedScene(moved.c_str(), content, changes));
    const t_scene* scene = Open("Moved.vsf", 0);
    EXPECT_THAT(CentreOf(Find(scene, "House")), LiesAt(fvector{10, 0, 5}, 1e-3f));
    EXPECT_THAT(CentreOf(FindIn<t_object>(Find(scene, "House")->subResources, "Door")), LiesAt(fvector{10, 3, 5}, 1e-3f));
    EXPECT_TRUE(FindIn<T_3D_CONTEXT>(scene->contexts, "Eye"));

    // A single name that the file doesn't have refuses the whole update, though House and Door
    // could still be moved.
    changes.ways["Nobody"] = way;
    EXPECT_FALSE(CanUpdateScene(content, changes));
    // One byte short, the content no longer fills its outer chunk, and that is refused even when
    // nothing is to be changed.
    EXPECT_FALSE(CanUpdateScene(std::span(content).first(content.size() - 1), {}));

    // Called for the file it writes, not for the scene: it holds a chunk whose size is one less
    // than its own header.
    LoadChunks([](T_RFILE* chunks) { WriteValues(chunks, CHUNK_MATERIAL, CHUNK_HEADER_SIZE - 1); });
    EXPECT_FALSE(CanUpdateScene(SceneFileContent(PathOf("Chunks.vsf").c_str()), {}));
}

TEST_F(cSceneFile, AnUpdatedMaterialStillNamesAPictureThatIsMissing)
{
    // There is no picture of this name in the folder, so the name itself has to survive loading
    // for the update to write it again.
    m_model.AddMaterial({.name = "Crate", .maps = {{SLOT_DIFFUSE, "Planks"}}});
    t_scene*                   scene = Load();
    const std::vector<uint8_t> content = SceneFileContent(PathOf("Test.vsf").c_str());
    const T_SCENE_CHANGES      changes = {.materials = {FindIn<T_MATERIAL>(scene->materials, "Crate")}};
    ASSERT_TRUE(SaveUpdatedScene(PathOf("Painted.vsf").c_str(), content, changes));
    const std::vector<uint8_t> painted = SceneFileContent(PathOf("Painted.vsf").c_str());
    // The name stands in the file as plain text, so a search through the raw bytes finds it.
    EXPECT_THAT(std::string(painted.begin(), painted.end()), HasSubstr("Planks"));
}

// --- Its end

TEST_F(cSceneFile, ASceneThatIsClosedLeavesNoMemoryBehind)
{
    AddBox("Lamp", {0, 0, 1}).properties = "[DISPLAY]\nLOD_SIZE=0,50\n[COLLISION]\nTYPE=MESH\nEVENT=TOUCH\n";
    ASSERT_TRUE(WriteScene(PathOf("Lamp.vsf").c_str(), m_model));
    // From here on the model collects one of many kinds of content, so that closing has something
    // of each to release: objects with special names, one with a file, one that moves, a copy, a
    // group of detail levels and a camera with properties.
    for (const char* marker : {"Skybox", "Sun", "Fog", "Lamp01", "Original"})
        AddBox(marker, {3, 0, 0});
    AddBox("Door", {0, 0, 0}).places = {{0, {0, 0, 0}}, {9, {1, 0, 0}}};
    T_MODEL_OBJECT& copy = m_model.AddObject("Copy");
    copy.kind = MODEL_KIND::COPY;
    copy.original = "Original";
    m_model.AddObject("Tree").kind = MODEL_KIND::LOD_GROUP;
    AddBox("Level01", {0, 0, 0}, {1, 1, 1}, "Tree");
    m_model.cameras = {{.name = "Eye", .target = {1, 0, 0}, .properties = "[DISPLAY]\nFOV=50\n"}};
    ASSERT_TRUE(WriteScene(PathOf("Test.vsf").c_str(), m_model));

    uint64_t left[30];          // small blocks share pages: a leak may take a while to show
    for (uint64_t& bytes : left)
    {
        // Load and Open would keep the scene for the destructor; here it must be gone before the
        // memory is measured.
        auto* scene = OpenResourceAs<t_scene>(&_VisionBase.scenes, PathOf("Test.vsf").c_str(),
                                              RES_FULL_PATH | RES_OWN_NAME | RES_HIERARCHICAL,
                                              SCENE_LOAD_WELD | SCENE_LOAD_FROZEN | SCENE_LOAD_OBJECT_FILES | SCENE_LOAD_COLLISION);
        ASSERT_NE(scene, nullptr);
        RemoveResource(scene);
        bytes = AvailableMem(MEM_MAIN);
    }
    // The first round isn't compared, as what is allocated once and then kept would look like a
    // leak there.
    EXPECT_EQ(left[1], left[29]);
}

// --- With collision, as levels of the game

TEST_F(cSceneFile, TheCollisionDatabaseIsBuiltOnceAndReadThen)
{
    AddBox("Ground", {0, 0, 0}, {50, 50, 1}).properties = "[COLLISION]\nTYPE=MESH\n";
    // There is no database yet, and with the flag that requires one the scene couldn't be loaded
    // to build it.
    constexpr uint32_t flags = SCENE_LOAD_LEVEL & ~SCENE_LOAD_COLLISION_REQUIRED;
    const t_scene* first = Load(flags);
    ASSERT_NE(first->octree, nullptr);
    ASSERT_TRUE(std::filesystem::exists(m_folder / "Test.cdb"));
    const auto written = std::filesystem::last_write_time(m_folder / "Test.cdb");

    const t_scene* second = Open("Test.vsf", flags);
    // An unchanged time shows that the second load has read the file and not written it again.
    EXPECT_EQ(std::filesystem::last_write_time(m_folder / "Test.cdb"), written);
    // The first scene has the database as it was built, the second as it was read; both must give
    // the same answer.
    for (const t_scene* scene : {first, second})
    {
        T_3D_CONTEXT     eye = {};
        const fvector    above = {3, 4, 5};
        const auto*      triangle = DropContextOnGround(scene, &eye, &above, 2);
        ASSERT_NE(triangle, nullptr);
        // The top of the ground is at z = 1 and the eye is to be 2 above it, so it drops from 5 to
        // 3.
        EXPECT_THAT(PositionOf(eye.camera.matrix), LiesAt(fvector{3, 4, 3}, 1e-4f));
        EXPECT_EQ(triangle->owner, Find(scene, "Ground"));
    }
}

// Else a build would replace it in a player's folder, and the track's driving lines with it.
TEST_F(cSceneFile, TheGameWritesTheCollisionDatabaseThatTheBuildWrote)
{
    AddBox("Ground", {0, 0, 0}, {50, 50, 1}).properties = "[COLLISION]\nTYPE=MESH\n";
    // Textures are left out here but loaded below, so the bytes must not depend on them.
    constexpr uint32_t ofTheBuild = SCENE_LOAD_LEVEL & ~uint32_t{SCENE_LOAD_COLLISION_REQUIRED | SCENE_LOAD_TEXTURES};
    Load(ofTheBuild);
    std::vector<uint8_t> built, written;
    ReadWholeFile(PathOf("Test.cdb").c_str(), &built);
    // Without this the second load would read the file back instead of building it anew.
    std::filesystem::remove(m_folder / "Test.cdb");
    Open("Test.vsf", (SCENE_LOAD_LEVEL & ~SCENE_LOAD_COLLISION_REQUIRED) | SCENE_LOAD_CHECK_SOURCES);
    ReadWholeFile(PathOf("Test.cdb").c_str(), &written);
    EXPECT_EQ(written, built);
}
