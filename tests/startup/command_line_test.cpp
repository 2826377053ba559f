/*
 * Checks the way from the text of a command line to the start options in T_EXEC_INIT. Words shows
 * the splitting alone, while Parse feeds the split words to ParseCommandLine and returns the
 * options. A path option can also change the process's current folder, which later relative paths
 * then start from, so the test of paths has to put it back.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "exec/exec.h"
#include "host/files/files.h"
#include "startup/command_line.h"

namespace
{
std::vector<std::string> Words(const char* line)
{
    const T_COMMAND_LINE split = SplitCommandLine(line);
    // Word 0 doesn't come from the line: even a null line has a count of 1.
    return {split.words + 1, split.words + split.count};
}

T_EXEC_INIT Parse(const std::string& line)
{
    T_EXEC_INIT          options{};
    const T_COMMAND_LINE split = SplitCommandLine(line.c_str());
    ParseCommandLine(split.count, split.words, &options);
    return options;
}
}

TEST(CommandLine, BlanksSeparateQuotesKeepTogether)
{
    using testing::ElementsAre;
    EXPECT_THAT(Words("a \"b c\" d"), ElementsAre("a", "b c", "d"));
    // A tab doesn't separate words, and a quote inside a word is an ordinary character.
    EXPECT_THAT(Words("  a\tb  c\"d "), ElementsAre("a\tb", "c\"d"));
    EXPECT_THAT(Words("-USER \"\" -H"), ElementsAre("-USER", "", "-H"));
    EXPECT_THAT(Words("a \"open end"), ElementsAre("a", "open end"));
    EXPECT_THAT(Words("a \""), ElementsAre("a"));
    EXPECT_THAT(Words(""), ElementsAre());
    EXPECT_EQ(SplitCommandLine(nullptr).count, 1u);
}

TEST(CommandLine, LastWordKeepsTheRest)
{
    std::string line;
    for (int i = 1; i <= 70; ++i)
        line += "w" + std::to_string(i) + " ";
    const std::vector<std::string> words = Words(line.c_str());
    // The count includes word 0, so 63 words are left, and the last one takes w63 and all that
    // follows, with its blanks.
    ASSERT_EQ(words.size(), MAX_COMMAND_WORDS - 1);
    EXPECT_EQ(words.back(), "w63 w64 w65 w66 w67 w68 w69 w70 ");
    EXPECT_EQ(Words(std::string(5000, 'x').c_str()).back().size(), MAX_COMMAND_LINE);
}

TEST(CommandLine, OptionsReachTheirFields)
{
    EXPECT_EQ(Parse("-mem 64").mainMemory, 64u << 20);
    EXPECT_EQ(Parse("-MEM -5").mainMemory, 0u);
    EXPECT_EQ(Parse("-FD_ID 0xff").motionSeatId, 255u);
    // Too large a number stops at the limit instead of wrapping around to 4464.
    EXPECT_EQ(Parse("-FD_PORT 70000").motionSeatPort, 65535u);
    // An option without its value doesn't swallow the next option, and the last value given
    // counts.
    EXPECT_EQ(Parse("-FD_FILTER -LANG 3 -LANG -LANG 2").language, 2u);
    EXPECT_EQ(Parse("-MONOTASK").multiTask, 0u);
    EXPECT_STREQ(Parse("-WIDTH 1024 -HEIGHT 768 -WINDOWED").screenMode, "1024x768x32,1");
    // A full screen mode wins over a width, even one that comes later.
    EXPECT_STREQ(Parse("-SCREEN_MODE 800x600x16,0 -WIDTH 1024").screenMode, "800x600x16,0");
    EXPECT_EQ(std::string(Parse("-USER " + std::string(200, 'u')).userName), std::string(63, 'u'));
}

// Whatever the user's shell calls a path, the engine's modules get one that doesn't depend on the current folder.
TEST(CommandLine, PathsBecomeFullEnginePaths)
{
    const std::string before = GetCurrentFolder();
    EXPECT_STREQ(Parse("-LOGPATH /tmp").logPath, "C:\\tmp\\");
    EXPECT_STREQ(Parse("-LOGPATH logs").logPath, (before + "\\logs\\").c_str());
    EXPECT_STREQ(Parse("-PATH /usr -FILE bin/a").systemPath, "C:\\usr\\");
    // No -PATH here: the one in the line before has made /usr the current folder.
    EXPECT_STREQ(Parse("-FILE bin/a").fileToOpen, "C:\\usr\\bin\\a");
    SetCurrentFolder(before.c_str());
    // A folder that doesn't exist still becomes a full path, but the current folder stays as it
    // was.
    EXPECT_STREQ(Parse("-PATH /no/such/folder").systemPath, "C:\\no\\such\\folder\\");
    EXPECT_EQ(GetCurrentFolder(), before);
}

TEST(CommandLine, UnknownWordsAreNamedAndSkipped)
{
    testing::internal::CaptureStdout();
    const T_EXEC_INIT options = Parse("-bogus -LANG 1 -LANG");
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "Unknown command : '-BOGUS'\n");
    // The last -LANG has no value, so the 1 stays.
    EXPECT_EQ(options.language, 1u);
}
