/*
 * Exercises the host layer against the real file system, process table and allocator. Settings
 * tests write through one object and read through another, so values have to pass through the
 * file. The lock test runs twice, steered by a flag that the replacement `flock` below reads on
 * each call; the flag is shared by the whole test program and has to be false again afterwards.
 * The remaining tests check answers and limits directly.
 */
#include <dlfcn.h>
#include <fcntl.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/file.h>

#include <cerrno>
#include <cstdlib>
#include <filesystem>

#include "host/files/files.h"
#include "host/memory/memory.h"
#include "host/process/background.h"
#include "host/process/process.h"
#include "host/process/programs.h"
#include "host/settings/settings.h"

// As a network file system has it.
static bool isLockForWriters;

// This definition takes the place of the C library's for the whole test program. While the flag is
// set, any operation on a read-only descriptor fails with EBADF, and other descriptors still reach
// the real call.
extern "C" int flock(int file, int operation) noexcept
{
    // RTLD_NEXT looks behind this definition; a plain lookup could find this function again and
    // recurse without end.
    static const auto real     = reinterpret_cast<int (*)(int, int)>(dlsym(RTLD_NEXT, "flock"));
    const bool        isReader = (fcntl(file, F_GETFL) & O_ACCMODE) == O_RDONLY;
    return isLockForWriters && isReader ? (errno = EBADF, -1) : real(file, operation);
}

TEST(HostSettings, ValuesOutliveTheRecord)
{
    // Holds a backslash before an n, quotes, and a real line break followed by what looks like
    // another entry, so missing escapes would change the text or add a value.
    const char* const awkward = "C:\\new\\\"quoted\"\nsecond=line";
    std::filesystem::remove_all(GetSettingsFolder());
    {
        // The scope destroys the writer before the reader opens. The two spellings of the name are
        // one value, so the later and largest 32-bit number replaces 16.
        cHostSettings settings("Family\\Game");
        EXPECT_FALSE(settings.Existed());
        settings.SetNumber("Render Depth", 16);
        settings.SetNumber("render depth", 4294967295);
        settings.SetText("Path", awkward);
        settings.SetText("Number in words", "32");
        EXPECT_TRUE(settings.Save());
    }
    const cHostSettings settings("Family\\Game");
    uint32_t            number = 0;
    std::string         text;
    EXPECT_TRUE(settings.Existed());
    EXPECT_TRUE(settings.GetNumber("Render Depth", &number));
    EXPECT_EQ(number, 4294967295);
    EXPECT_TRUE(settings.GetText("Path", &text));
    EXPECT_EQ(text, awkward);
    // Digits stored as text stay text and aren't read back as a number.
    EXPECT_FALSE(settings.GetNumber("Number in words", &number));
    EXPECT_FALSE(settings.GetText("Missing", &text));
    EXPECT_FALSE(cHostSettings("Family\\Other").Existed());
}

// A second instance stores its result while the first one ends.
TEST(HostSettings, SavingKeepsWhatOthersHaveSaved)
{
    std::filesystem::remove_all(GetSettingsFolder());
    // Both objects exist before either saves, so the second never saw Language. Its save still has
    // to keep 1036, while its own Result of 2 replaces 1.
    cHostSettings first("Family\\Game"), second("Family\\Game");
    first.SetNumber("Language", 1036);
    first.SetNumber("Result", 1);
    second.SetNumber("Result", 2);
    EXPECT_TRUE(first.Save());
    EXPECT_TRUE(second.Save());
    uint32_t language = 0, result = 0;
    EXPECT_TRUE(cHostSettings("Family\\Game").GetNumber("Language", &language));
    EXPECT_TRUE(cHostSettings("Family\\Game").GetNumber("Result", &result));
    EXPECT_EQ(language, 1036u);
    EXPECT_EQ(result, 2u);
}

// Someone edits the file by hand, or the disk damages it: what can be read still counts.
TEST(HostSettings, DamagedLinesAreLeftOut)
{
    // Bad has a trailing letter, Huge exceeds 32 bits and Text never closes its quote. Carriage
    // returns and blanks around a bare value are dropped, but the blank inside quotes stays. The
    // last line has no line break.
    const std::string damaged = "Good=7\nBad=7x\nHuge=99999999999\n=5\n \nno value\nText=\"open\n"
                                "Windows=7\r\nWindows text=\"fine \"\r\n Blanks = 7 \nNone=\nPath=/opt/new game\nCode=0815\nLast=\"fine\"";
    const std::string path    = GetSettingsFolder() + "/Damaged.settings";
    ASSERT_TRUE(WriteWholeFile(ToEnginePath(path.c_str()).c_str(), damaged.data(), damaged.size()));
    const cHostSettings settings("Damaged");
    uint32_t            number = 0;
    std::string         text;
    for (const char* name : {"Good", "Windows", "Blanks"})
        EXPECT_TRUE(settings.GetNumber(name, &number)) << name;
    for (const char* name : {"Bad", "Huge", "no value", "Text"})
        EXPECT_FALSE(settings.GetNumber(name, &number)) << name;
    EXPECT_TRUE(settings.GetText("Last", &text));
    EXPECT_TRUE(settings.GetText("Windows text", &text));
    EXPECT_EQ(text, "fine ");
    for (const char* name : {"Text", "None"})
        EXPECT_FALSE(settings.GetText(name, &text)) << name;
    for (const auto& [name, bare] : {std::pair{"Path", "/opt/new game"}, {"Code", "0815"}})
        EXPECT_TRUE(settings.GetText(name, &text) && text == bare) << name;
}

// A killed program's last threads may go late: they mustn't hold it.
TEST(HostProcess, InstanceLockIsHeldOnceAndByNoThreadThatMayLinger)
{
    for (const bool isOnNetwork : {false, true})
    {
        isLockForWriters = isOnNetwork;
        EXPECT_EQ(TakeInstanceLock("Test"), InstanceLock::Taken);
        EXPECT_EQ(TakeInstanceLock("Test"), InstanceLock::AlreadyRunning);
        EXPECT_TRUE(IsInstanceLockHeld("Test"));
        std::error_code gone;
        // Each entry links to an open file. None may be the lock file, although the lock is held
        // at this moment.
        for (const std::filesystem::path& file : std::filesystem::directory_iterator("/proc/self/fd"))
            EXPECT_NE(std::filesystem::read_symlink(file, gone).filename(), "Test.lock");
        ReleaseInstanceLock();
        EXPECT_FALSE(IsInstanceLockHeld("Test"));
    }
    isLockForWriters = false;
}

TEST(HostProcess, BoxWithoutAPersonTakesTheSafeAnswer)
{
    const struct
    {
        MessageButtons buttons;
        MessageAnswer  answer;
    } cases[] = {
        {MessageButtons::Ok, MessageAnswer::Ok},
        {MessageButtons::OkCancel, MessageAnswer::Cancel},
        {MessageButtons::YesNo, MessageAnswer::No},
        {MessageButtons::RetryCancel, MessageAnswer::Cancel},
    };
    // With no function to show a box, the answer is the one that declines; a box with only Ok has
    // no other.
    SetMessageBoxFunction(nullptr);
    for (const auto& test : cases)
        EXPECT_EQ(ShowMessageBox("Title", "Text", test.buttons, MessageIcon::Warning), test.answer);
}

// The program that started this one may have ignored the end of its children.
TEST(HostProcess, TheAnswerOfAnotherProgramArrives)
{
    // While SIGCHLD is ignored, Linux discards the exit status of children and waiting for them
    // fails, so 7 would be lost without care in RunProgramUntil.
    signal(SIGCHLD, SIG_IGN);
    EXPECT_EQ(RunProgramUntil("C:\\bin\\sh", {"-c", "exit 7"}, [] { return false; }), 7);
    signal(SIGCHLD, SIG_DFL);
}

TEST(HostMemory, BlocksAboveTheLimitAreRefused)
{
    constexpr size_t MEGABYTE = 1 << 20;
    SetHostBlockLimit(MEGABYTE);
    EXPECT_FALSE(AllocHostBlock(MEGABYTE + 1));
    // Zero lifts the limit: the size refused just before now succeeds.
    SetHostBlockLimit(0);
    void* block = AllocHostBlock(MEGABYTE + 1);
    ASSERT_TRUE(block);
    EXPECT_EQ(reinterpret_cast<uintptr_t>(block) % 4096, 0u);
    FreeHostBlock(block, MEGABYTE + 1);
    EXPECT_FALSE(AllocHostBlock(SIZE_MAX / 2));
}
