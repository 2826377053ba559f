/*
 * Drives the resource lists through a handler of its own, which logs the number of each command it
 * carries out in calls, so that a test can compare the order of events as one string. SetUp
 * creates the folder and a file for the handler, registers it, ties the list to its type and then
 * empties the log. With refuse set, the handler turns down activation and freeing, so a test must
 * clear it again before it cleans up.
 */
#include "data_context.h"

namespace
{
struct T_TEST_RESOURCE : T_HRESOURCE
{
    std::string* log;
    uintptr_t    argument;
};

std::string calls;
bool        refuse;     // to be activated or freed

uintptr_t TestHandler(t_Handler*, uint32_t command, T_HANDLER_ARGS* args)
{
    // A missing file gives 0 before anything is logged, so a failed open leaves no trace in calls.
    if (command == RESOURCE_COMMAND_OPEN && !PlainFileExists(reinterpret_cast<const char*>(args->value)))
        return 0;
    calls += std::to_string(command) + " ";
    switch (command)
    {
    case HANDLER_CREATE:
    case RESOURCE_COMMAND_OPEN:
    case RESOURCE_COMMAND_DUPLICATE:
    {
        auto* resource     = AllocRecord<T_TEST_RESOURCE>();
        resource->argument = ResourceOpenArgument;
        return reinterpret_cast<uintptr_t>(resource);
    }
    case HANDLER_INIT:
        return args->object;
    case RESOURCE_COMMAND_FREE:
        // Non-zero refuses here, and the record must then stay allocated, since it remains in the
        // list. For activation below the sense is the other way round: zero refuses.
        if (refuse)
            return 1;
        FreeMem(reinterpret_cast<void*>(args->value));
        return 0;
    case RESOURCE_COMMAND_SAVE:
    {
        // During a save the name field holds the path to write to; afterwards it must be the bare
        // name again, which SavingSafelyKeepsOneWholeCopy checks.
        const char* path = reinterpret_cast<T_RESOURCE*>(args->value)->name;
        T_RFILE*    file = ROpen(path, "wh", RESOURCE_BLOCK, 4);
        WriteStruct(file, "data", 4);
        RClose(file);
        return 1;
    }
    case RESOURCE_COMMAND_ACTIVATE:
        return !refuse;
    default:
        return 0;
    }
}

constexpr T_RESOURCEH_INIT INIT{.type = RESOURCE_BLOCK, .version = 3, .tag = 0x11223344, .command = TestHandler,
                                .name = "Blocks", .folder = "Resources\\Blocks\\", .extension = ".blk"};

class Resources : public cDataTest
{
protected:
    void SetUp() override
    {
        cDataTest::SetUp();
        std::filesystem::create_directory(m_folder / "System/Resources/Blocks");
        Write("System/Resources/Blocks/Wood.blk", "x");
        ASSERT_TRUE(NewResourceHandler(&INIT));
        AddResourceList(&m_list, "blocks", nullptr, RESOURCE_BLOCK);
        calls  = "";
        refuse = false;
    }

    void TearDown() override
    {
        SubResourceList(&m_list, sizeof(T_TEST_RESOURCE));
        cDataTest::TearDown();
    }

    t_List m_list;
};
}

TEST_F(Resources, AreSharedByBareName)
{
    T_RESOURCE* wood = OpenResource(&m_list, "Wood", RES_SHARE | RES_OWN_NAME | RES_ACTIVATE, 7);
    ASSERT_TRUE(wood);
    EXPECT_EQ(static_cast<T_TEST_RESOURCE*>(wood)->argument, 7u);
    EXPECT_STREQ(wood->name, "Wood");
    // Folder, case and extension don't count for sharing, so this is the same record with a second
    // use.
    EXPECT_EQ(OpenResource(&m_list, "Other\\wood.blk", RES_SHARE), wood);
    EXPECT_EQ(wood->useCount, 2u);

    // With the duplicate flag a copy comes back; it is not activated.
    T_RESOURCE* copy = OpenResource(&m_list, "wood", RES_SHARE | RES_DUPLICATE | RES_OWN_NAME | RES_ACTIVATE | RES_OPTION_0004);
    ASSERT_TRUE(copy);
    EXPECT_NE(copy, wood);
    EXPECT_EQ(copy->flags & (RES_ACTIVE | RES_OPTION_0004), 0);
    EXPECT_EQ(wood->useCount, 2u);

    EXPECT_TRUE(RemoveResource(copy));
    EXPECT_TRUE(RemoveResource(wood));
    EXPECT_TRUE(RemoveResource(wood));
    // Open and activate wood (13 10), duplicate it (14), free the copy (3). The first removal of
    // wood lowers its count from 2 to 1 and sends nothing; the second sends 11 and then 3. The
    // copy gets no 11 because it was not active.
    EXPECT_EQ(calls, "13 10 14 3 11 3 ");
    EXPECT_TRUE(IsListEmpty(&m_list));
}

TEST_F(Resources, AreFoundInTheirFolderOrByFullPath)
{
    EXPECT_TRUE(ResourceExists(&m_list, "wood", 0));
    EXPECT_TRUE(ResourceExists(&m_list, Path("System/Resources/Blocks/Wood").c_str(), 0));
    EXPECT_FALSE(ResourceExists(&m_list, "wood.txt", 0));
    EXPECT_FALSE(OpenResource(&m_list, "missing", RES_QUIET));
}

TEST_F(Resources, APointInANameBeginsNoExtension)
{
    Write("System/Resources/Blocks/Sunset 1.5.blk", "x");
    T_RESOURCE* sunset = OpenResource(&m_list, "Sunset 1.5", RES_SHARE | RES_OWN_NAME);
    ASSERT_TRUE(sunset);
    // Cutting at the last point would leave "Sunset 1"; just the handler's own .blk is taken off.
    EXPECT_STREQ(sunset->name, "Sunset 1.5");
    EXPECT_EQ(OpenResource(&m_list, "sunset 1.5.blk", RES_SHARE), sunset);
    EXPECT_TRUE(RemoveResource(sunset));
    EXPECT_TRUE(RemoveResource(sunset));
}

TEST_F(Resources, ARefusalKeepsTheResource)
{
    T_RESOURCE* first  = OpenResource(&m_list, "Wood", RES_OWN_NAME);
    T_RESOURCE* second = OpenResource(&m_list, "Wood", RES_OWN_NAME);
    refuse             = true;
    EXPECT_FALSE(RemoveResource(first));
    EXPECT_EQ(first->useCount, 1u);
    EXPECT_EQ(FirstOf<T_RESOURCE>(m_list), first);
    EXPECT_EQ(NextOf(first), second);
    // The record is made but its activation is refused: the caller gets null, so the third record
    // can be reached and freed through the list alone.
    EXPECT_FALSE(OpenResource(&m_list, "Wood", RES_ACTIVATE));
    EXPECT_EQ(CountListEntries(&m_list), 3u);       // it stays linked all the same
    refuse = false;
    // The body removes the node the loop stands on, so NodesOf must have fetched the next one
    // before.
    for (T_RESOURCE* resource : NodesOf<T_RESOURCE>(m_list))
        EXPECT_TRUE(RemoveResource(resource));
}

TEST_F(Resources, TreesAreWalkedAndRemovedWhole)
{
    const auto make = [&](const char* name) { return static_cast<T_HRESOURCE*>(CreateResource(&m_list, name, nullptr, 0)); };
    T_HRESOURCE* root = make("root");
    T_HRESOURCE* body = make("body");
    T_HRESOURCE* wheel = make("wheel");
    MoveToSubResources(root, body);
    MoveToSubResources(body, wheel);
    root->flags |= RES_HIERARCHICAL;

    static std::string names;
    names = "";
    ApplyFuncToHList(&m_list, [](T_RESOURCE* resource) { names += std::string(resource->name) + " "; });
    // Children come before their parent, an order in which nodes could also be freed.
    EXPECT_EQ(names, "wheel body root ");
    EXPECT_EQ(CountResourcesInTree(&m_list), 3u);
    EXPECT_EQ(FindResourceInTree(m_list.head, "WHEEL"), wheel);
    EXPECT_EQ(wheel->parent, body);
    calls = "";
    EXPECT_TRUE(RemoveResource(root));
    EXPECT_EQ(calls, "3 3 3 ");
}

TEST_F(Resources, SavingSafelyKeepsOneWholeCopy)
{
    T_RESOURCE*       wood = OpenResource(&m_list, "Wood", RES_OWN_NAME);
    const std::string path = Path("System/Resources/Blocks/Wood.blk");
    EXPECT_TRUE(SaveResource(wood));
    EXPECT_EQ(Read("System/Resources/Blocks/Wood.blk").size(), 16u);
    EXPECT_EQ(GetResourceFileVersion(path.c_str()), 3);
    EXPECT_STREQ(wood->name, "Wood");

    Write("System/Resources/Blocks/Wood.blk", "old");
    EXPECT_TRUE(SaveResourceSafe(wood, path.c_str()));
    EXPECT_FALSE(Exists("System/Resources/Blocks/Wood.blk.tmp"));

    // The first copy can't be written: the file stays.
    Write("System/Resources/Blocks/Wood.blk", "old");
    // A folder under the temporary file's name blocks the first copy, and the real file must not
    // be touched before that copy is complete.
    std::filesystem::create_directory(m_folder / "System/Resources/Blocks/Wood.blk.tmp");
    EXPECT_FALSE(SaveResourceSafe(wood, path.c_str()));
    EXPECT_EQ(Read("System/Resources/Blocks/Wood.blk"), "old");
    RemoveResource(wood);
}

TEST_F(Resources, HandlersAreCountedAndUnique)
{
    // SetUp registered the handler once, so this makes two registrations, and one deletion leaves
    // it in place.
    EXPECT_TRUE(NewResourceHandler(&INIT));
    EXPECT_TRUE(DelResourceHandler(RESOURCE_BLOCK));
    EXPECT_TRUE(FindResourceHandler(RESOURCE_BLOCK));

    T_RESOURCEH_INIT other = INIT;
    other.type             = RESOURCE_REPLAY;
    // One clash is enough: here the name is taken, below the type is.
    EXPECT_FALSE(NewResourceHandler(&other));
    other      = INIT;
    other.name = "Others";
    EXPECT_FALSE(NewResourceHandler(&other));
    EXPECT_FALSE(DelResourceHandler(RESOURCE_REPLAY));
}

TEST_F(Resources, FormatsGoByExtension)
{
    // Returning the path itself shows that this loader ran and got the caller's pointer.
    const auto format = [](const char* path, uint32_t, void*) { return const_cast<void*>(static_cast<const void*>(path)); };
    AddResourceFormat(RESOURCE_BLOCK, "png", format);
    AddResourceFormat(RESOURCE_BLOCK, "blk", nullptr);
    const char* path = "a.b\\c.PNG";
    EXPECT_EQ(LoadResourceFormat(path, RESOURCE_BLOCK), path);
    EXPECT_STREQ(GetResourceFormat("no extension", RESOURCE_BLOCK)->name, "blk");
    EXPECT_EQ(LoadResourceFormat("a.jpg", RESOURCE_BLOCK), nullptr);
}

TEST_F(Resources, SharedObjectsGoWithTheirLastUser)
{
    static int destroyed;
    destroyed           = 0;
    const auto    count = [](void* object) { ++*static_cast<int*>(object); };
    // A new cell and one RetainSharedRef make two users, so the first release gives the cell back
    // and the second runs count and returns null.
    T_SHARED_REF* cell  = RetainSharedRef(NewSharedRef(&destroyed));
    EXPECT_EQ(ReleaseSharedRef(cell, count), cell);
    EXPECT_EQ(destroyed, 0);
    EXPECT_EQ(ReleaseSharedRef(cell, count), nullptr);
    EXPECT_EQ(destroyed, 1);
    EXPECT_EQ(ReleaseSharedRef(nullptr, count), nullptr);
}
