/*
 * Starts and stops the engine's base again and again and checks what is left behind: pool sizes,
 * log lines and message boxes. The fixture prepares the options, each test changes some of them,
 * and InitExec and KillExec then run in pairs. A limit on the host's blocks stands in for a
 * machine that is short of memory; it outlives KillExec, so the tests set it back to 0 themselves.
 */
#include "exec/exec_base.h"

#include <gmock/gmock.h>

#include "exec/language/language.h"
#include "exec_context.h"
#include "host/memory/memory.h"

using testing::HasSubstr;

using ExecBase = cPoolTest;

TEST_F(ExecBase, StartsAndStopsAgainAndAgain)
{
    for (const uint32_t checks : {0u, 0u, uint32_t{MEM_CHECK | MEM_FILL | MEM_STRICT | MEM_GUARD}})
    {
        // The same plain setting runs twice to show that a stop leaves nothing in the way of a
        // start, then once more with the checks on.
        options.memoryFlags = MEM_THREAD_SAFE | checks;
        ASSERT_TRUE(InitExec(&options));
        EXPECT_EQ(TotalMemType(MEM_MAIN), options.mainMemory);
        EXPECT_NE(FindNode(_ExecBase.languages.head, "English"), nullptr);
        KillExec();
        // The log is read after KillExec because its last line is written by the shutdown.
        EXPECT_TRUE(LogHas("Log Create\nExec Log Init "));
        EXPECT_TRUE(LogHas("No memory leaks, no problem"));
        EXPECT_TRUE(Log().ends_with("Exec system removed\n"));
    }
    EXPECT_TRUE(s_boxes.empty());
}

TEST_F(ExecBase, TellsOfMemoryThatWasNotReleased)
{
    ASSERT_TRUE(InitExec(&options));
    AllocMem(100);
    KillExec();
    EXPECT_TRUE(LogHas("Memory still allocated on release 100 bytes"));
}

TEST_F(ExecBase, ALanguageKeepsItsFirstIndex)
{
    ASSERT_TRUE(InitExec(&options));
    AddLanguage("Latin", "Latina", 0, 7, 0x476, 0);
    // Names match without regard to case, so this is Latin again: index 7 stays and index 8 gets
    // no code.
    AddLanguage("LATIN", "Latina", 0, 8, 0x476, 0);
    EXPECT_EQ(GetLanguageCode(7), 0x476);
    EXPECT_EQ(GetLanguageCode(8), 0);
    EXPECT_TRUE(LogHas("AddLanguage: Two different indexs have been attached to the same language LATIN."));
}

// The main pool shrinks in steps of 32 MB, then the whole memory system tries again with half.
TEST_F(ExecBase, TakesTheMemoryThatTheHostGrants)
{
    struct
    {
        uint64_t wanted, granted, got;      // MB
    } const cases[] = {{100, 40, 36}, {256, 40, 32}, {64, 64, 64}};
    // 100 goes down to 68 and then 36, the first step that fits in 40. From 256 the steps land on
    // multiples of 32, so 32 is the largest that fits.
    for (const auto& each : cases)
    {
        options.mainMemory = each.wanted << 20;
        SetHostBlockLimit(each.granted << 20);
        EXPECT_TRUE(InitExec(&options));
        EXPECT_EQ(TotalMemType(MEM_MAIN), each.got << 20);
        KillExec();
    }
    SetHostBlockLimit(0);
}

TEST_F(ExecBase, DoesNotStartWithoutMemory)
{
    SetHostBlockLimit(1 << 20);
    EXPECT_FALSE(InitExec(&options));
    SetHostBlockLimit(0);
    ASSERT_FALSE(s_boxes.empty());
    EXPECT_THAT(s_boxes.back(), HasSubstr("InitExec: Fatal error. Cannot initialise memory system."));
    EXPECT_TRUE(LogHas("InitExec: Fatal error. Cannot initialise memory system."));

    // With the limit gone the same options work, so the failed start left nothing half built.
    EXPECT_TRUE(InitExec(&options));
}
