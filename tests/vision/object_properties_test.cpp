// What the lines of a property text do to an object, a camera or a light.
#include "scene_file_context.h"

#include "vision/collision/collision_blocks.h"

using testing::HasSubstr;

// Hands property texts to objects of a loaded scene and checks the flags, types and values that
// come out. MakeObject creates the object and applies its text at once, so a test can look at the
// result directly. Some effects wait for a later call: occluders are moved when their section is
// read, flagged objects go when removal is asked for, and events get the game's handler when it is
// bound.
class cProperties : public cSceneFileTest
{
protected:
    cProperties() { m_scene = Load(); }

    // Each call adds another object named Thing below the root, where it stays, so tests that
    // count the children must allow for all they have made.
    t_object* MakeObject(const std::string& text)
    {
        T_OBJECT_INIT init;
        SetDefaultObjectInit(&init);
        t_object* object = CreateSubObject(&m_scene->root, "Thing", &init);
        SetText(object, text);
        return object;
    }

    // The text goes in with its size, without the closing zero being counted.
    void SetText(T_SCENE_ITEM* item, const std::string& text)
    {
        SetObjectUserProperties(m_scene, item, text.data(), static_cast<uint32_t>(text.size()));
    }

    t_scene* m_scene;
};

TEST_F(cProperties, LinesSetFlags)
{
    // Other flags that a new object may have are masked out, so that the cases need to name just
    // those that a line can set.
    constexpr uint32_t all = OBJ_HIDDEN | OBJ_KILL | OBJ_INHERIT_LOD | OBJ_NO_INHERIT_LOD | OBJ_ENV_MAP | OBJ_DYNAMIC_ENV | OBJ_SHADOW_MAP |
                             OBJ_DYNAMIC_SHADOW | OBJ_COLLISION | OBJ_EVENT;
    struct T_CASE { const char* lines; uint32_t flags; };
    // KILL marks the object whatever its value, while HIDE=0 does not hide. INHERIT_LOD=0 is more
    // than a missing line: it takes the first flag back and sets the opposite one. Unknown words
    // change nothing.
    for (const T_CASE& each : {T_CASE{"HIDE=1", OBJ_HIDDEN}, {"HIDE=0", 0}, {"KILL=0", OBJ_KILL}, {"INHERIT_LOD=1", OBJ_INHERIT_LOD},
                               {"INHERIT_LOD=1\r\nINHERIT_LOD=0", OBJ_NO_INHERIT_LOD}, {"ENV_MAP=STATIC", OBJ_ENV_MAP},
                               {"ENV_MAP=dynamic", OBJ_ENV_MAP | OBJ_DYNAMIC_ENV}, {"SHADOW_MAP=DYNAMIC", OBJ_SHADOW_MAP | OBJ_DYNAMIC_SHADOW},
                               {"EVENT=LAP", OBJ_EVENT}, {"TYPE=CONE", OBJ_COLLISION}, {"VERSION=3", 0}, {"FOV=3", 0}, {"NONSENSE=1", 0}})
        for (const char* section : {"[DISPLAY]\r\n", "[COLLISION]\r\n", "[MATERIAL]\r\n"})
            EXPECT_EQ(MakeObject(std::string(section) + each.lines)->objectFlags & all, each.flags) << section << each.lines;
}

TEST_F(cProperties, CollisionTypes)
{
    struct T_CASE { const char* word; uint32_t type; T_EVENT_TEST test; };
    // Words are recognised in small letters too. BOX and RECTANGLE share one test, and SPHERE is a
    // known word that yields no type and no message, unlike BLOB below.
    for (const T_CASE& each : {T_CASE{"BOX", COLLISION_BOX, BoxEventTest}, {"plane", COLLISION_PLANE, PlaneEventTest},
                               {"MESH", COLLISION_MESH, nullptr},
                               {"RECTANGLE", COLLISION_RECTANGLE, BoxEventTest}, {"HULL", COLLISION_HULL, nullptr},
                               {"MULTIGRID", COLLISION_MULTI_GRID, nullptr}, {"SPHERE", COLLISION_NONE, nullptr}})
    {
        const t_object* object = MakeObject(std::string("[COLLISION]\nTYPE=") + each.word);
        EXPECT_EQ(object->collisionType, each.type) << each.word;
        EXPECT_EQ(object->eventTest, each.test) << each.word;
    }
    m_expectedBoxes = {HasSubstr("Collision type BLOB not implemented yet ! Object Thing")};
    // Even with an unknown type the object is marked for collision.
    EXPECT_TRUE(MakeObject("[COLLISION]\nTYPE=BLOB")->objectFlags & OBJ_COLLISION);
}

TEST_F(cProperties, TimesAndValues)
{
    struct T_CASE { const char* line; uint32_t value; };
    // Both words end up in userData. TIME is no plain factor, as 2 gives 3000 but -1 gives -1000,
    // which is kept as the unsigned value with the same bits. VALUE also takes hexadecimal
    // numbers.
    for (const T_CASE& each : {T_CASE{"TIME=0", 0}, {"TIME=2", 3000}, {"TIME=-1", static_cast<uint32_t>(-1000)},
                               {"VALUE=7", 7}, {"VALUE=0x10", 16}})
        EXPECT_EQ(MakeObject(std::string("[COLLISION]\n") + each.line)->userData, each.value) << each.line;
}

TEST_F(cProperties, LevelsAndMaterials)
{
    // The size is given in percent, so 25 becomes 0.25. The levels 4000000 and -1 lie outside the
    // array and must be dropped before anything is written.
    const t_object* object = MakeObject("[DISPLAY]\nLOD_SIZE=1,25\nLOD_SIZE=4000000,9\nLOD_SIZE=-1,9\n");
    EXPECT_EQ(object->lod->sizes[1], 0.25f);

    auto* plain = FindIn<T_MATERIAL>(m_scene->materials, "Plain");
    // Z_BIAS applies to the material named last. The 9 comes before any name, and the 5 follows a
    // name that does not exist, so neither may reach Plain; the 300 does and is held at 255.
    MakeObject("[MATERIAL]\nZ_BIAS=9\nMATERIAL=plain\nZ_BIAS=300\nMIP_BIAS=BUMP,-0.5\nMATERIAL=None\nZ_BIAS=5\n");
    EXPECT_EQ(plain->zBias, 255);
    EXPECT_EQ(plain->mipBiases[SLOT_BUMP], -0.5f);
}

TEST_F(cProperties, ACopyKeepsItsTextWhenTheOriginalGetsAnother)
{
    t_object* original = MakeObject("[DISPLAY]\nHIDE=1\n");
    t_object* copy = CloneObject(original, "Copy", 0);
    // If the copy merely pointed at the original's text, this would change or free it under the
    // copy.
    SetText(original, "[DISPLAY]\nHIDE=0\n");
    EXPECT_THAT(std::string(copy->properties.text, copy->properties.size), HasSubstr("HIDE=1"));
    RemoveResource(original);
    // Replaces the copy's text once the original is gone, which would touch freed memory if the
    // two had shared it.
    SetText(copy, "");
}

TEST_F(cProperties, OccludersLeaveTheTree)
{
    t_object* hidden = MakeObject("[OCCLUSION]\nTYPE=0\n");
    t_object* wall = MakeObject("[COLLISION]\nTYPE=BOX\n[OCCLUSION]\nTYPE=1\n");
    // Reading the section takes the wall out of the very list that is being walked, so the walk
    // must not depend on the current object staying in it.
    for (t_object* object : ChildrenOf(&m_scene->root))
        ReadOcclusionSection(m_scene, object);
    EXPECT_EQ(FirstOf<t_object>(m_scene->root.subResources), hidden);
    EXPECT_EQ(FirstOf(m_scene->occluders), wall);
    // As an occluder the wall gives up its collision, although its text asked for both.
    EXPECT_EQ(wall->objectFlags & (OBJ_OCCLUDER | OBJ_COLLISION), uint32_t{OBJ_OCCLUDER});
}

TEST_F(cProperties, KilledObjectsGoWhenAsked)
{
    MakeObject("[DISPLAY]\nKILL=1\n");
    const t_object* kept = MakeObject("");
    // KILL has only marked the object so far; it is this call that takes it out of the scene.
    RemoveFlaggedObjects(&m_scene->root.subResources);
    EXPECT_THAT(NamesOf(m_scene->root.subResources), testing::SizeIs(1));
    EXPECT_EQ(FirstOf<t_object>(m_scene->root.subResources), kept);
}

TEST_F(cProperties, TheGameAnswersEventsOfItsNames)
{
    // The handler is a plain function pointer and cannot capture, so it leaves its result in a
    // static. That outlives the test and is therefore cleared before each run.
    static t_object* bound;
    bound = nullptr;
    const t_HandlerCommand lap = [](t_Handler*, uint32_t command, T_HANDLER_ARGS* args) -> uintptr_t
    {
        // On this command the value carries the address of the object that the handler is bound
        // to.
        if (command == HANDLER_INIT)
            bound = reinterpret_cast<t_object*>(args->value);
        return reinterpret_cast<uintptr_t>("Lap");
    };
    t_object* line = MakeObject("[COLLISION]\nEVENT=LAP\n");
    t_object* other = MakeObject("[COLLISION]\nEVENT=REVERB\n");
    // Both objects exist already, so binding has to reach back to them, and to the one whose event
    // is LAP alone.
    BindEventHandler(m_scene, "LAP", 5, lap);
    EXPECT_EQ(line->eventHandler->type, 5);
    EXPECT_EQ(line->eventHandler->command, lap);
    EXPECT_NE(other->eventHandler->command, lap);
    EXPECT_EQ(bound, line);
}
