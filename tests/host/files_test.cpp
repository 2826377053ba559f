/*
 * Runs the file functions, which take engine paths with backslashes and names in any case, on a
 * real folder of the host. The fixture gives each of its tests an empty folder, makes it the
 * engine's current one and removes it afterwards. Tests mostly prepare and inspect that folder by
 * host names through the standard library, so the functions under test are not checked by
 * themselves alone. Failures are provoked by a file size limit in place of a full disk and by an
 * fchmod that refuses. Both act on the whole process and have to be undone before the next test.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <dlfcn.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>
#include <filesystem>
#include <fstream>
#include <optional>

#include "host/files/files.h"
#include "host/files/transfer.h"
#include "support/test_disk.h"

namespace fs = std::filesystem;

// A mount where everybody may write and only its owner may change rights, as a partition shared with another system or a network folder.
static bool isSharedMount;

// The program's own function is found before the C library's, so calls from the code under test
// arrive here too. RTLD_NEXT gives the one that would have been called otherwise.
extern "C" int fchmod(int file, mode_t mode) noexcept
{
    static const auto real = reinterpret_cast<decltype(&fchmod)>(dlsym(RTLD_NEXT, "fchmod"));
    return isSharedMount ? (errno = EPERM, -1) : real(file, mode);
}

namespace
{
// An empty folder that is also the current one.
class HostFiles : public testing::Test
{
protected:
    void SetUp() override
    {
        // The path is absolute because a test may change the current folder of the process. The
        // engine's current folder is a separate one, kept in m_before so that TearDown can leave
        // this folder before deleting it.
        m_folder = fs::absolute(testing::UnitTest::GetInstance()->current_test_info()->name());
        fs::remove_all(m_folder);
        fs::create_directories(m_folder);
        m_before = GetCurrentFolder();
        ASSERT_TRUE(SetCurrentFolder(ToEnginePath(m_folder.c_str()).c_str()));
    }

    void TearDown() override
    {
        SetCurrentFolder(m_before.c_str());
        fs::remove_all(m_folder);
    }

    void Write(const char* hostName, const char* text) const
    {
        // The host takes the name as it is: a slash makes folders, a backslash is an ordinary
        // character. The stream is a temporary, so the file is closed before the function returns.
        fs::create_directories((m_folder / hostName).parent_path());
        std::ofstream(m_folder / hostName) << text;
    }

    static std::string Read(const char* path)
    {
        std::vector<uint8_t> bytes;
        // A failed read becomes a text of its own, so tables can expect it like any content.
        return ReadWholeFile(path, &bytes) ? std::string(bytes.begin(), bytes.end()) : "(unreadable)";
    }

    std::vector<std::string> HostNames() const
    {
        std::vector<std::string> names;
        for (const fs::directory_entry& entry : fs::recursive_directory_iterator(m_folder))
            names.push_back(entry.path().lexically_relative(m_folder).string());
        return names;
    }

    fs::path    m_folder;
    std::string m_before;
};

// The disk is full in the middle of the file. The signal that tells of it calls the function.
bool WriteOnFullDisk(const char* path, void (*meanwhile)(int))
{
    // The handler has to stand before the limit goes down, since SIGXFSZ ends the process by
    // default. When the handler returns or the signal is ignored, the write fails with EFBIG.
    const auto   handler = std::signal(SIGXFSZ, meanwhile);
    rlimit       before;
    getrlimit(RLIMIT_FSIZE, &before);
    // Only the soft limit is lowered; without privileges the hard one couldn't be raised again.
    // The 100,000 bytes go past 4096, so the write breaks off partway.
    const rlimit fullDisk{4096, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &fullDisk);
    const std::vector<uint8_t> large(100'000);
    const bool                 written = WriteWholeFile(path, large.data(), large.size());
    setrlimit(RLIMIT_FSIZE, &before);
    std::signal(SIGXFSZ, handler);
    return written;
}

std::vector<std::string> NamesIn(const char* path)
{
    std::vector<T_FILE_INFO> entries;
    ListFolder(path, &entries);
    std::vector<std::string> names;
    for (const T_FILE_INFO& entry : entries)
        names.push_back(entry.name);
    return names;
}
}

TEST_F(HostFiles, EveryPartMatchesWithoutRegardToCaseAndExactlyFirst)
{
    Write("System/Scripts/System.ini", "mixed");
    Write("System/Scripts/system.ini", "lower");
    Write("System/Fonts/Big.fnt", "font");
    // The third path matches its folders loosely but its last name exactly, so it finds the mixed
    // file. In the path through Missing, the two dots cancel that name although no such folder
    // exists. Another drive letter doesn't lead to the current folder.
    const struct
    {
        const char* path;
        const char* content;
    } cases[] = {
        {"System\\Scripts\\System.ini", "mixed"},
        {"System\\Scripts\\system.ini", "lower"},
        {"SYSTEM\\scripts\\System.ini", "mixed"},
        {"system\\FONTS\\big.FNT", "font"},
        {"system/fonts/big.fnt", "font"},
        {".\\System\\Missing\\..\\Fonts\\Big.fnt", "font"},
        {"System\\Fonts\\Small.fnt", "(unreadable)"},
        {"D:\\System\\Fonts\\Big.fnt", "(unreadable)"},
    };
    for (const auto& test : cases)
        EXPECT_EQ(Read(test.path), test.content) << test.path;
    EXPECT_EQ(Read((ToEnginePath(m_folder.c_str()) + "\\system\\fonts\\BIG.fnt").c_str()), "font");
}

// A new spelling of an old name must not leave two files, of which one is then read at random.
TEST_F(HostFiles, WritingFindsTheOldFileUnderAnotherSpelling)
{
    Write("Users/Default/user.ini", "old");
    EXPECT_TRUE(WriteWholeFile("users\\default\\User.INI", "new", 3));
    EXPECT_TRUE(AppendToFile("USERS\\Default\\USER.ini", "er", 2));
    // Each call used a different spelling. Had either missed the old file, the text would not be
    // both parts together.
    EXPECT_EQ(Read("Users\\Default\\user.ini"), "newer");
    EXPECT_THAT(HostNames(), testing::UnorderedElementsAre("Users", "Users/Default", "Users/Default/user.ini"));

    // A change of nothing but the spelling is one.
    EXPECT_TRUE(RenameHostFile("users\\default\\user.ini", "users\\default\\User.ini"));
    // The new name also leads to the file being renamed, which must count neither as a target in
    // the way nor as nothing to do.
    EXPECT_THAT(HostNames(), testing::Contains("Users/Default/User.ini"));
}

TEST_F(HostFiles, FailedWriteLeavesTheOldFile)
{
    Write("save.dat", "precious");
    EXPECT_FALSE(WriteOnFullDisk("save.dat", SIG_IGN));
    EXPECT_EQ(Read("save.dat"), "precious");
    // The half-written file has to be gone too.
    EXPECT_THAT(HostNames(), testing::ElementsAre("save.dat"));
}

TEST_F(HostFiles, APrivateFileIsPrivateFromItsFirstByte)
{
    constexpr fs::perms ownerAlone{0600};
    // Only a lambda without captures converts to a signal handler, so what it sees goes into a
    // static.
    static fs::perms    halfWritten;
    const auto          look = [](int)
    {
        // Called while the write is stuck at the limit and the data lies in a file beginning with
        // .hvn-. Rights that were set only at the end would show here.
        for (const fs::directory_entry& entry : fs::directory_iterator("."))
            if (entry.path().filename().string().starts_with(".hvn-"))
                halfWritten = entry.status().permissions();
    };
    const fs::path hostFolder = fs::current_path();
    // The handler and the checks use names relative to the folder of the process, which SetUp
    // leaves alone.
    fs::current_path(m_folder);
    Write("was private.txt", "old");
    Write("was open.txt", "old");
    fs::permissions("was private.txt", ownerAlone);
    for (const auto& [name, asked] : {std::pair{"was private.txt", false}, {"was open.txt", true}, {"new.txt", true}})
    {
        // Privacy is asked for as long as this object lives, here until the end of the round. The
        // first name goes without it, so its rights have to come from the old file.
        std::optional<cPrivateFiles> privately;
        if (asked)
            privately.emplace();
        // A wrong value to start with, so a round in which no half-written file is seen fails as
        // well.
        halfWritten = fs::perms::all;
        WriteOnFullDisk(name, look);
        EXPECT_EQ(halfWritten, ownerAlone) << name;
        EXPECT_TRUE(WriteWholeFile(name, "new", 3));
        EXPECT_EQ(fs::status(name).permissions(), ownerAlone) << name;
    }
    EXPECT_TRUE(CopyWholeFile("was private.txt", "copy.txt"));
    EXPECT_EQ(fs::status("copy.txt").permissions(), ownerAlone);
    fs::current_path(hostFolder);
}

TEST_F(HostFiles, WhatAKilledSaveLeftGoesWithTheNextSave)
{
    // The first number is that of the writing process. Linux gives none as high as 2147483000,
    // while process 1 runs as long as the system, so its file may be in use and must stay.
    Write(".hvn-2147483000-3", "of a process that is gone");
    Write(".hvn-1-0", "of one that runs");
    ASSERT_TRUE(WriteWholeFile("new.txt", "a", 1));
    EXPECT_FALSE(fs::exists(m_folder / ".hvn-2147483000-3"));
    EXPECT_TRUE(fs::exists(m_folder / ".hvn-1-0"));
}

TEST_F(HostFiles, WholeOnesAreSafeFromAPowerCut)
{
    const cTestDisk disk;
    if (!disk.IsThere())
        GTEST_SKIP() << cTestDisk::NEEDS;
    SetCurrentFolder(ToEnginePath(fs::current_path().c_str()).c_str());
    // The first round makes the files, the second replaces them. In both, nothing may be lost once
    // the calls have returned.
    for (const char* text : {"old", "new"})
    {
        EXPECT_TRUE(WriteWholeFile("a.dat", text, 3) && CopyWholeFile("a.dat", "b.dat"));
        EXPECT_EQ(disk.LostByPowerCut(), "") << text;
    }
}

TEST_F(HostFiles, ReplacedFileKeepsItsRightsAndLinks)
{
    Write("real/settings.txt", "old");
    fs::permissions(m_folder / "real/settings.txt", fs::perms(0640));
    fs::create_symlink("real/settings.txt", m_folder / "link.txt");
    // Renaming a new file over link.txt would put a plain file in the link's place, so the link
    // has to be followed to its target, whose rights 0640 carry over.
    EXPECT_TRUE(WriteWholeFile("link.txt", "new", 3));
    EXPECT_TRUE(fs::is_symlink(m_folder / "link.txt"));
    EXPECT_EQ(Read("real\\settings.txt"), "new");
    EXPECT_EQ(fs::status(m_folder / "real/settings.txt").permissions(), fs::perms(0640));
}

TEST_F(HostFiles, ASharedMountTakesFilesLikeAnyOther)
{
    const std::string folder = GetCurrentFolder() + '\\';
    Write("a.txt", "old");
    Write("to/a.txt", "old");
    // Until this is reset only EXPECT is used: an ASSERT would return early and leave it set for
    // later tests.
    isSharedMount = true;
    EXPECT_TRUE(WriteWholeFile("a.txt", "new", 3));
    EXPECT_TRUE(CopyWholeFile("a.txt", "b.txt"));
    EXPECT_TRUE(TransferFiles({{folder + "a.txt", folder + "b.txt"}, folder + "to", false, true}).empty());
    isSharedMount = false;
    EXPECT_EQ(Read("a.txt") + Read("to\\a.txt") + Read("to\\b.txt"), "newnewnew");
}

// The game was started with "sudo" once.
TEST_F(HostFiles, RootLeavesAPersonsFilesToThePerson)
{
    constexpr uid_t person = 65534;
    if (geteuid() != 0)
        GTEST_SKIP() << "only root can give files away";
    Write("old.txt", "old");
    // The empty name means the folder itself, whose owner the new files have to get.
    for (const char* own : {"", "old.txt"})
        ASSERT_EQ(chown((m_folder / own).c_str(), person, person), 0);
    const cPrivateFiles ownerAlone;
    EXPECT_TRUE(WriteWholeFile("old.txt", "new", 3) && WriteWholeFile("new.txt", "new", 3) && CopyWholeFile("new.txt", "copy.txt"));
    EXPECT_TRUE(MakeFolder("folder"));
    for (const std::string& name : HostNames())
    {
        struct stat entry;
        // A failed stat counts as owner 0, which is root and not the person, so it fails the
        // check.
        EXPECT_EQ(stat((m_folder / name).c_str(), &entry) == 0 ? entry.st_uid : 0, person) << name;
    }
}

TEST_F(HostFiles, OpenFileReadsWritesAndSeeks)
{
    T_HOST_FILE* file = OpenHostFile("data.bin", FileMode::Write);
    ASSERT_TRUE(file);
    EXPECT_EQ(WriteHostFile(file, "0123456789", 10), 10u);
    EXPECT_EQ(GetHostFileSize(file), 10u);
    EXPECT_TRUE(SeekHostFile(file, 3));
    // Replaces three characters and adds none: 012abc6789, still 10 long.
    EXPECT_EQ(WriteHostFile(file, "abc", 3), 3u);
    EXPECT_TRUE(CloseHostFile(file));

    file = OpenHostFile("data.bin", FileMode::Read);
    ASSERT_TRUE(file);
    char text[4] = {};
    EXPECT_EQ(ReadHostFile(file, text, 3), 3u);
    // Asking for the size must not move the position; the next read goes on at 3 and gets abc.
    EXPECT_EQ(GetHostFileSize(file), 10u);
    EXPECT_EQ(ReadHostFile(file, text, 3), 3u);
    EXPECT_STREQ(text, "abc");
    EXPECT_TRUE(SeekHostFile(file, 9));
    EXPECT_EQ(ReadHostFile(file, text, 3), 1u);
    EXPECT_TRUE(CloseHostFile(file));

    EXPECT_FALSE(OpenHostFile("missing.bin", FileMode::Read));
    EXPECT_FALSE(OpenHostFile(".", FileMode::Read));
}

// Nobody is at its other end.
TEST_F(HostFiles, APipeIsRefusedInsteadOfWaitedFor)
{
    ASSERT_EQ(mkfifo((m_folder / "pipe").c_str(), 0600), 0);
    // Opening a pipe normally waits for its other end, so a function that did this would hang the
    // test.
    for (const FileMode mode : {FileMode::Read, FileMode::Write})
        EXPECT_FALSE(OpenHostFile("pipe", mode));
    EXPECT_EQ(Read("pipe"), "(unreadable)");
    EXPECT_FALSE(AppendToFile("pipe", "a", 1));
    EXPECT_FALSE(WriteWholeFile("pipe", "a", 1));
}

TEST_F(HostFiles, ListingIsSortedAndTellsKinds)
{
    Write("beta.txt", "12345");
    Write("Alpha.txt", "");
    Write("gamma/inner.txt", "");
    Write("evil\\..\\name", "");        // would mean another file as an engine path
    fs::create_symlink("gamma", m_folder / "delta");
    EXPECT_THAT(NamesIn("."), testing::ElementsAre("Alpha.txt", "beta.txt", "delta", "gamma"));

    T_FILE_INFO info;
    ASSERT_TRUE(GetFileInfo("BETA.txt", &info));
    EXPECT_EQ(info.name, "beta.txt");
    EXPECT_EQ(info.size, 5u);
    EXPECT_FALSE(info.isFolder);
    ASSERT_TRUE(GetFileInfo("delta", &info));
    EXPECT_TRUE(info.isFolder && info.isLink);
    EXPECT_FALSE(GetFileInfo("epsilon", &info));

    EXPECT_FALSE(RemoveFolder("gamma"));        // not empty
    // Deletes the link and not what it leads to: inner.txt is still there for the next line, and
    // gamma can be removed only after that.
    EXPECT_TRUE(DeleteHostFile("delta"));
    EXPECT_TRUE(DeleteHostFile("gamma\\inner.txt"));
    EXPECT_TRUE(RemoveFolder("gamma"));
}

TEST(HostNames, MatchPatterns)
{
    // The pattern *.* also takes names without a dot, while *. wants one. A ? stands for exactly
    // one character. In abcabd, abd fails at the first abc, so the star has to take more and try
    // again. The whole name must be used up, so .tex in the middle isn't enough.
    const struct
    {
        const char* name;
        const char* pattern;
        bool        matches;
    } cases[] = {
        {"truck.vsf", "*.VSF", true},  {"truck.vsf", "*.*", true},      {"README", "*.*", true},
        {"README", "*.", false},       {"truck01.tex", "truck??.*", true}, {"truck1.tex", "truck??.*", false},
        {"aab", "*ab", true},          {"abcabd", "*abd", true},        {"a.tex.bak", "*.tex", false},
        {"", "*", true},               {"", "?", false},
    };
    for (const auto& test : cases)
        EXPECT_EQ(MatchesPattern(test.name, test.pattern), test.matches) << test.name << " " << test.pattern;
}
