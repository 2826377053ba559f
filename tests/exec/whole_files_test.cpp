/*
 * Works on real files and folders below the test's own data folder: loading, joining paths,
 * copying, walking, listing and removing. Walk turns the callbacks of a directory walk into a list
 * of strings, so that order, kind and current folder are compared together. Symbolic links are set
 * up where following them would loop or would touch files outside the tree. Other cases check that
 * a refused or failed call leaves the files as they were.
 */
#include <gmock/gmock.h>

#include <thread>

#include "data_context.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace
{
class WholeFiles : public cDataTest
{
protected:
    void MakeFolder(const char* name) { std::filesystem::create_directories(m_folder / name); }

    // The calls of a walk: "0 name", "1 folder" and "2 folder", with the current folder in brackets.
    std::vector<std::string> Walk(const char* folder, const char* pattern, uint32_t flags)
    {
        std::vector<std::string> calls;
        const auto note = [](const char* name, uint32_t kind, void* user)
        {
            // The current folder is noted inside the callback, since the walk changes it as it
            // goes down and up.
            char current[512];
            GetCurrentPath(current);
            static_cast<std::vector<std::string>*>(user)->push_back(std::to_string(kind) + " " + name + " (" +
                                                                    GetPathPartial(current) + ")");
        };
        ApplyFuncToDirectory(Path(folder).c_str(), pattern, note, flags, &calls);
        return calls;
    }
};
}

TEST_F(WholeFiles, TextsEndWithATerminator)
{
    const std::string path = Write("a.txt", "0123456789");
    uint8_t*          text = LoadTextFile(path.c_str());
    ASSERT_TRUE(text);
    // Ten characters and the terminator, which counts as part of the size.
    EXPECT_EQ(GetLoadFileSize(), 11u);
    EXPECT_STREQ(reinterpret_cast<char*>(text), "0123456789");
    FreeMem(text);
    EXPECT_EQ(LoadFile(Path("missing").c_str()), nullptr);
    EXPECT_EQ(LoadFile(Path("System").c_str()), nullptr);
}

// Another task's load between a caller's load and its size must not be seen.
TEST_F(WholeFiles, EachThreadHasItsOwnSize)
{
    // The size outlives the block it belongs to, so it can still be asked for after FreeMem.
    FreeMem(LoadFile(Write("long", "12345").c_str()));
    const std::string other = Write("short", "1");
    // Joined before the check, so the other thread's load of 1 byte has surely happened; this
    // thread must still see 5.
    std::thread([&] { FreeMem(LoadFile(other.c_str())); }).join();
    EXPECT_EQ(GetLoadFileSize(), 5u);
}

TEST_F(WholeFiles, PathsArePutTogether)
{
    EXPECT_STREQ(MakeFilename("C:\\a", "b")->text, "C:\\a\\b");
    EXPECT_STREQ(MakeFilename("C:\\a\\", "b")->text, "C:\\a\\b");
    // The inner result is still being read while the outer name is built, so the two calls must
    // not write over each other.
    EXPECT_STREQ(MakeFilename(MakeFilename("a", "b")->text, "c")->text, "a\\b\\c");
    EXPECT_STREQ(MakePath("a", "b", "c")->text, "a\\b\\c\\");
    EXPECT_EQ(MakePathFromResources("Fonts")->text, Path("System/Resources/Fonts/"));
    EXPECT_EQ(GetSystemScriptPath(), Path("System/Resources/Scripts/system.ini"));

    char out[64];
    EXPECT_EQ(FindPathComponent(out, "C:\\HVN\\Textures\\Truck\\wood.tex", "textures\\"), 16);
    EXPECT_STREQ(out, "Truck\\wood");
    EXPECT_EQ(CutPathAtComponent(out, "C:\\HVN\\Resources\\a.vsf", "Resources\\"), 7);
    EXPECT_STREQ(out, "C:\\HVN\\");
    // The component has to start right behind a separator, so MyResources does not match. The
    // output then holds the whole path without its extension.
    EXPECT_EQ(CutPathAtComponent(out, "C:\\MyResources\\a.vsf", "Resources\\"), -1);
    EXPECT_STREQ(out, "C:\\MyResources\\a");
    // A dot in first place does not start the extension; the next one does, and later dots belong
    // to it.
    EXPECT_STREQ(GetFileExtension(".a.b.c"), "b.c");
    EXPECT_EQ(GetFileExtension("abc"), nullptr);
}

TEST_F(WholeFiles, CopiesReplaceOnlyWhenAsked)
{
    const std::string source = Write("a", "new");
    const std::string target = Write("b", "old");
    // The last argument forbids replacing an existing target.
    EXPECT_FALSE(XCopyFile(source.c_str(), target.c_str(), true));
    EXPECT_EQ(Read("b"), "old");
    EXPECT_TRUE(XCopyFile(source.c_str(), target.c_str(), false));
    EXPECT_EQ(Read("b"), "new");

    // Neither onto itself nor from nothing.
    std::filesystem::create_symlink(m_folder / "a", m_folder / "link");
    // The link leads to the source itself, so opening it for writing would empty the file before
    // it was read.
    EXPECT_FALSE(XCopyFile(source.c_str(), Path("link").c_str(), false));
    EXPECT_FALSE(XCopyFile(Path("missing").c_str(), target.c_str(), false));
    EXPECT_EQ(Read("a") + Read("b"), "newnew");
    EXPECT_FALSE(Exists("b.copy~"));
}

TEST_F(WholeFiles, WalksVisitFolders)
{
    MakeFolder("w/sub/deep");
    MakeFolder("w/.svn");
    Write("w/b.txt", "");
    Write("w/a.ini", "");
    Write("w/sub/c.txt", "");
    // Leads from w/sub back up to w: a walk that followed it would never end.
    std::filesystem::create_symlink("..", m_folder / "w/sub/back");

    EXPECT_THAT(Walk("w", "*.txt", 0), ElementsAre("0 b.txt (w)"));
    // Kind 1 comes before a folder is entered, with its parent current; kind 2 comes after its
    // contents, with the folder itself still current. Subfolders go before files. Neither .svn nor
    // the link back appears.
    EXPECT_THAT(Walk("w", "*.txt", DIRECTORY_RECURSE),
                ElementsAre("1 sub (w)", "1 deep (sub)", "2 deep (deep)", "0 c.txt (sub)", "2 sub (sub)", "0 b.txt (w)"));
    // The flag lengthens the names of files; folders are still given by their bare names.
    EXPECT_THAT(Walk("w/sub", "*.*", DIRECTORY_FULL_PATH),
                ElementsAre("1 deep (sub)", "2 deep (deep)", "0 " + Path("w/sub/c.txt") + " (sub)"));
    EXPECT_THAT(Walk("missing", "*.*", 0), IsEmpty());
}

TEST_F(WholeFiles, ListingsHoldFilesOnly)
{
    MakeFolder("l/folder");
    Write("l/b", "");
    Write("l/A", "");
    T_DIRECTORY_LIST* listing;
    char              name[256];
    // The names come in order, although b was written first, and the folder is left out.
    EXPECT_STREQ(FindFirstDirectory(Path("l").c_str(), &listing, name), "A");
    EXPECT_STREQ(FindNextDirectory(listing, name), "b");
    EXPECT_EQ(FindNextDirectory(listing, name), nullptr);
    CloseFindDirectory(listing);
    // A listing without files gives null at once, but it still has to be closed.
    EXPECT_EQ(FindFirstDirectory(Path("l/folder").c_str(), &listing, name), nullptr);
    CloseFindDirectory(listing);
}

TEST_F(WholeFiles, CopiesFolderTrees)
{
    MakeFolder("from/sub");
    Write("from/a.ini", "1");
    Write("from/a.txt", "2");
    Write("from/sub/b.txt", "3");
    // The target lies inside the source, so the copy must not take its own output for more source.
    // The pattern filters the top folder only: a.txt stays behind, while sub/b.txt is copied.
    EXPECT_TRUE(CopyDirectory(Path("from").c_str(), Path("from/sub/to/here").c_str(), "*.ini"));
    EXPECT_EQ(Read("from/sub/to/here/a.ini"), "1");
    EXPECT_EQ(Read("from/sub/to/here/sub/b.txt"), "3");
    EXPECT_FALSE(Exists("from/sub/to/here/a.txt"));
    EXPECT_FALSE(CopyDirectory(Path("missing").c_str(), Path("to").c_str(), "*.*"));
    // The source is checked before the target folder is made.
    EXPECT_FALSE(Exists("to"));
}

TEST_F(WholeFiles, RemovesATreeAndNothingElse)
{
    MakeFolder("keep");
    Write("keep/file", "");
    MakeFolder("gone/sub/.svn");
    Write("gone/sub/file", "");
    // Removing the tree must take away the link but not go through it, or keep/file would be lost.
    std::filesystem::create_directory_symlink(m_folder / "keep", m_folder / "gone/link");
    EXPECT_EQ(XRemoveDirectory(Path("gone").c_str()), 0);
    EXPECT_FALSE(Exists("gone"));
    EXPECT_TRUE(Exists("keep/file"));

    // An empty path and every spelling of a root are refused, also one that gets back to the root
    // by way of "..".
    for (const char* refused : {"", "C:\\", "C:", "\\", "C:\\System\\.."})
        EXPECT_NE(XRemoveDirectory(refused), 0) << refused;
    EXPECT_NE(XRemoveDirectory(Path("missing").c_str()), 0);
    EXPECT_TRUE(MakeEntireDirectory(Path("x/y/z/").c_str()));
    EXPECT_FALSE(RemoveEmptyDirectory(Path("x").c_str()));
    // A file stands where a folder would be needed, so the path cannot be made.
    EXPECT_FALSE(MakeEntireDirectory(Path("keep/file/x").c_str()));
}

TEST_F(WholeFiles, ThereIsOneDrive)
{
    char unit[32] = "";
    ASSERT_EQ(CountDrives(), 1u);
    EXPECT_EQ(GetDriveByNumber(3), GetFirstDrive());
    EXPECT_EQ(GetDriveByName(GetFirstDrive()->name), GetFirstDrive());
    EXPECT_GT(GetTotalDiskSpace(3, unit), 0u);
    EXPECT_EQ(GetTotalDiskSpace(4, unit), 0u);
}
