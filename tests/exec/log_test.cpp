/*
 * Checks what reaches the log file, the print pipe and the message box, and in what form. The
 * tests start the engine with a changed log mode, level or path, print some lines and read the
 * file back through the fixture. One test needs no engine and looks at FormatText alone.
 */
#include "exec/core/log.h"

#include <gmock/gmock.h>

#include <thread>

#include "exec_context.h"

using testing::ElementsAre;
using testing::HasSubstr;

using LogFile = cExecTest;

TEST_F(LogFile, TakesTheLinesUpToItsLevel)
{
    options.debugLevel = 2;
    ASSERT_TRUE(InitExec(&options));
    myprintf(0, "critical");
    myprintf(2, "debug %d", 5);
    EXPECT_EQ(myprintf(3, "info"), 0);
    // A line is cut to 511 characters, and the newline comes on top. Level 3 lies above the limit
    // of 2, so "info" leaves no gap between the lines.
    myprintf(1, "%s", std::string(600, 'x').c_str());
    EXPECT_THAT(Log(), HasSubstr("critical\ndebug 5\n" + std::string(511, 'x') + "\n"));
}

TEST_F(LogFile, SteersNoTerminal)
{
    ASSERT_TRUE(InitExec(&options));
    // Control characters become spaces, except newline and tab. The byte 9B is replaced after C2,
    // where it forms a control character, but stays after C3, where it is part of a letter.
    myprintf(0, "\x1B]0;Eve\a, \xC2\x9B" "2J, \x7F\r\n\tÄnn\xC3\x9B");
    EXPECT_TRUE(LogHas("\n ]0;Eve , \xC2 2J,   \n\tÄnn\xC3\x9B\n"));
}

TEST_F(LogFile, IsAppendedToOnRequest)
{
    ASSERT_TRUE(InitExec(&options));
    KillExec();
    const std::string first = Log();
    options.logMode         = LOG_APPEND;
    ASSERT_TRUE(InitExec(&options));
    EXPECT_TRUE(Log().starts_with(first + "Exec Log Init "));
}

TEST_F(LogFile, ItsFolderMayLackTheLastBackslash)
{
    options.logPath[strlen(options.logPath) - 1] = 0;
    ASSERT_TRUE(InitExec(&options));
    EXPECT_TRUE(LogHas("Exec Log Init "));
}

TEST_F(LogFile, APipeSeesEveryLineWithoutAFile)
{
    static std::vector<std::string> lines;
    options.logMode = LOG_NONE;
    ASSERT_TRUE(InitExec(&options));
    // The pipe works although the log mode is LOG_NONE, and it stays set until null is passed.
    SetPrintfPipe([](const char* line) { lines.push_back(line); });
    myprintf(1, "one");
    SetPrintfPipe(nullptr);
    myprintf(1, "two");
    EXPECT_THAT(lines, ElementsAre("one"));
    EXPECT_EQ(Log(), "");
}

TEST(FormattedText, EachThreadHasItsOwn)
{
    const char* mine = FormatText("%s", std::string(2000, 'a').c_str());
    // A buffer shared between threads would now hold "other". The text itself is cut to 1023
    // characters.
    std::thread([] { FormatText("other"); }).join();
    EXPECT_EQ(mine, std::string(1023, 'a'));
}

TEST_F(LogFile, AFaultShowsWhereItIsAndGoesOn)
{
    ASSERT_TRUE(InitExec(&options));
    // The fixture answers the box with Cancel, after which the program goes on to the next line.
    ENGINE_FAULT("Wheel %d is gone", 3);
    ASSERT_EQ(s_boxes.size(), 1u);
    EXPECT_THAT(s_boxes[0], HasSubstr("\n\n\nCond : FALSE\nMessage : Wheel 3 is gone\n\nIn file : .\\log_test.cpp, at line : "));
    EXPECT_TRUE(LogHas("Wheel 3 is gone\n"));
}
