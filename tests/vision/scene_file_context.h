// Scene files written for a test and loaded without a card.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <functional>

#include "support/engine.h"
#include "exec/file/file.h"
#include "scene_writer.h"
#include "vision/file/scene_chunks.h"
#include "vuzivov/matrix.h"

// Tolerance is the radius of a sphere around the expected point, not a limit per axis: a point off
// by 1e-4 on all three axes is about 1.7e-4 away and fails with 1e-4. A NaN coordinate fails too,
// as its comparison is false.
MATCHER_P2(LiesAt, expected, tolerance, "")
{
    *result_listener << arg.x << ", " << arg.y << ", " << arg.z;
    return std::hypot(arg.x - expected.x, arg.y - expected.y, arg.z - expected.z) <= tolerance;
}

// A test describes its scene in m_model. Load writes that to disk and opens it with the engine's
// own loader, and LoadChunks does the same for hand-made chunks. Scenes opened through Open belong
// to the fixture, so a test must not remove them itself.
class cSceneFileTest : public testing::Test
{
protected:
    explicit cSceneFileTest(const T_ENGINE_OPTIONS& options = {.level = 0, .backend = DisplayBackend::Null})
        : m_engine(options), m_folder(std::filesystem::current_path() / "scenes")
    {
        // Files of an earlier test, such as a collision database beside Test.vsf, would otherwise
        // be found by the loader.
        std::filesystem::remove_all(m_folder);
        std::filesystem::create_directories(m_folder);
        // AddBox gives its faces material 0, so this one must be there first; the next material a
        // test adds is number 1.
        m_model.materials = {{.name = "Plain"}};
    }

    ~cSceneFileTest() override
    {
        for (t_scene* scene : m_open)
            RemoveResource(scene);
        // The order counts, and with nothing expected a single message box fails the test.
        EXPECT_THAT(cExecScope::boxes, testing::ElementsAreArray(m_expectedBoxes));
    }

    std::string PathOf(const char* name) const { return ToEnginePath((m_folder / name).c_str()); }

    // Null when the scene doesn't open.
    t_scene* Open(const char* name, uint32_t flags)
    {
        auto* scene = OpenResourceAs<t_scene>(&_VisionBase.scenes, PathOf(name).c_str(),
                                              RES_FULL_PATH | RES_OWN_NAME | RES_HIERARCHICAL, flags);
        if (scene)
            m_open.push_back(scene);
        return scene;
    }

    t_scene* Load(uint32_t flags = SCENE_LOAD_WELD)
    {
        EXPECT_TRUE(WriteScene(PathOf("Test.vsf").c_str(), m_model));
        return Open("Test.vsf", flags);
    }

    // With the given chunks in the place of materials and objects.
    t_scene* LoadChunks(const std::function<void(T_RFILE*)>& content, uint32_t flags = SCENE_LOAD_WELD)
    {
        // The content lands inside two open chunks, which are closed after it, so the callback has
        // to close just what it started itself.
        EXPECT_TRUE(WriteChunkFile(PathOf("Chunks.vsf").c_str(), [&](T_RFILE* file)
        {
            StartChunk(file, CHUNK_SCENE_FILE);
            StartChunk(file, CHUNK_CONTENT);
            content(file);
            EndChunk(file);
            EndChunk(file);
        }));
        return Open("Chunks.vsf", flags);
    }

    T_MODEL_OBJECT& AddBox(const char* name, const fvector& position, const fvector& half = {1, 1, 1}, const char* parent = "")
    {
        T_MODEL_OBJECT& object = m_model.AddObject(name, parent);
        object.mesh.Add(MakeBox(half), 0);
        object.placement = At(position);
        return object;
    }

    static t_object* Find(const t_scene* scene, const char* name)
    {
        return static_cast<t_object*>(FindResourceInTree(scene->root.subResources.head, name));
    }

    // The cast is unchecked: T has to be the type that the list really holds.
    template <class T>
    static T* FindIn(const t_List& list, const char* name)
    {
        return static_cast<T*>(FindNode(list.head, name));
    }

    // The middle of the object's own vertices in the world, whatever its bounding volume says.
    static fvector CentreOf(const t_object* object)
    {
        FMATRIX placement;
        CalcAbsoluteMatrix(object, &placement);
        fvector sum = {};
        for (uint32_t i = 0; i < object->vertexCount; ++i)
            sum += object->vertices[i].position;
        // Without vertices this is infinity times zero, and the NaN that results matches no
        // position in LiesAt.
        sum *= 1.0f / static_cast<float>(object->vertexCount);
        ApplyFMatrixFV(&placement, &sum, &sum);
        return sum;
    }

    static std::vector<std::string> NamesOf(const t_List& list)
    {
        std::vector<std::string> names;
        for (const t_Node* node : NodesOf<t_Node>(list))
            names.push_back(node->name);
        return names;
    }

    // Declared first, so it's destroyed last; the destructor's body has removed the scenes by
    // then.
    cEngine                  m_engine;
    std::filesystem::path    m_folder;
    T_MODEL_SCENE            m_model;
    std::vector<testing::Matcher<std::string>> m_expectedBoxes;

private:
    std::vector<t_scene*> m_open;
};
