// Rings, digests, UTF-8 editing and clocks.
#include <gtest/gtest.h>

#include <cstring>
#include <string>
#include <vector>

#include "exec/Platform/hr_timer.h"
#include "exec/Platform/time.h"
#include "exec/core/ring_buffer.h"
#include "exec/core/utf8.h"
#include "exec/exec_base.h"
#include "exec/file/digest.h"

// A reader that was away for a while finds the newest elements in order, never an empty ring.
TEST(RingBuffer, KeepsTheNewestWhenOverrun)
{
    T_RBUFFER ring;
    ASSERT_TRUE(InitRBuffer(&ring, 4, sizeof(int)));
    // Four slots hold three elements, as one stays free. Writing 0, 1, 2 and 3 therefore pushes
    // out 0, and the reader gets 1, 2, 3.
    for (int i = 0; i < 4; ++i)
        WriteToRBuffer(&ring, &i);
    std::vector<int> read;
    for (int value; TakeFromRBuffer(&ring, &value);)
        read.push_back(value);
    EXPECT_EQ(read, (std::vector{1, 2, 3}));

    // Indices wrap at the capacity of 4: 3 comes before 0, and 0 comes after 3.
    EXPECT_EQ(RBufferPrevFrom(&ring, 0), 3u);
    EXPECT_EQ(RBufferNextFrom(&ring, 3), 0u);
    FreeRBuffer(&ring);
}

TEST(Digests, GiveThePublishedValues)
{
    // Room for the 40 hex digits of a SHA-1 and the terminator; an MD5 fills 33 bytes of it.
    char text[41];
    Md5Hex(text, "message digest", 14);
    EXPECT_STREQ(text, "f96b697d7cb7938d525a2f31aaf161d0");
    Sha1Hex(text, "abc", 3);
    EXPECT_STREQ(text, "a9993e364706816aba3e25717850c26c9cd0d89d");
    EXPECT_EQ(Crc32("123456789", 9), 0xCBF43926u);

    T_SHA1 a, b;
    Sha1("abc", 3, &a);
    Sha1("abd", 3, &b);
    EXPECT_TRUE(CompareSha1(&a, &a));
    EXPECT_FALSE(CompareSha1(&a, &b));
}

TEST(Utf8, DecodesWellFormedAndStrayBytes)
{
    // A code has 16 bits, so the character F0 9F 9A 9A does not fit and becomes '?', though its
    // four bytes are consumed. A lead byte whose sequence is cut short, or a stray continuation
    // byte, stands for itself and counts as one byte: E2 82 gives E2, and the caller still moves
    // on.
    struct
    {
        const char* text;
        uint16_t    code;
        int         bytes;
    } const cases[] = {{"A", 'A', 1}, {"\xC3\xA9", 0xE9, 2}, {"\xE2\x82\xAC", 0x20AC, 3}, {"\xF0\x9F\x9A\x9A", '?', 4},
                       {"\xC3", 0xC3, 1}, {"\x80", 0x80, 1}, {"\xE2\x82", 0xE2, 1}, {"\xF0\x9F", 0xF0, 1}, {"\xF4\x80\x80\x80", '?', 1}};
    for (const auto& each : cases)
    {
        uint16_t code;
        EXPECT_EQ(Utf8Decode(each.text, &code) - each.text, each.bytes) << each.text;
        EXPECT_EQ(code, each.code) << each.text;
    }
}

TEST(Utf8, MovesAndEditsByCharacters)
{
    // Positions are byte offsets: A is at 0, the two-byte character at 1 and 2, the blanks at 3
    // and 5, b at 4, c at 6 and the terminator at 7.
    char text[16] = "A\xC3\xA9 b c";
    EXPECT_EQ(Utf8CharCount(text, 3), 2);
    EXPECT_EQ(Utf8ByteOffset(text, 2), 3);
    EXPECT_EQ(Utf8NextChar(text, 1), 3);
    EXPECT_EQ(Utf8PrevChar(text, 3), 1);
    EXPECT_EQ(Utf8PrevChar(text, 0), 0);
    // Word steps stop at a blank or at an end of the text: from 0 forward to the blank at 3, from
    // 5 to the terminator at 7.
    EXPECT_EQ(Utf8NextWord(text, 0), 3);
    EXPECT_EQ(Utf8NextWord(text, 5), 7);
    EXPECT_EQ(Utf8PrevWord(text, 5), 3);
    EXPECT_EQ(Utf8PrevWord(text, 3), 0);

    // Both bytes of the character go, but the result is the first one alone.
    EXPECT_EQ(Utf8DeleteChar(text, 1), '\xC3');
    EXPECT_STREQ(text, "A b c");
    EXPECT_TRUE(InsertByteAt(text, 'x', 5, 16));
    EXPECT_STREQ(text, "A b cx");
    // Six characters, one more and the terminator need 8 bytes, so a size of 7 is refused.
    EXPECT_FALSE(InsertByteAt(text, 'y', 0, 7));
    // There is room here, but position 7 lies behind the terminator at 6.
    EXPECT_FALSE(InsertByteAt(text, 'y', 7, 16));
    EXPECT_EQ(StrLenBounded(text, 3), 3);
    EXPECT_EQ(StrLen32K(std::string(40000, 'a').c_str()), 0x7FFF);
}

TEST(RaceTimes, AreWrittenWithTheirSignsOnly)
{
    struct
    {
        char* (*format)(char*, size_t, int32_t);
        int32_t     time;
        const char* text;
    } const cases[] = {{FormatRaceTime, 83456, "01'23\"456"}, {FormatRaceTime, -83456, "01'23\"456"}, {FormatShortTime, 5007, "5\"007"},
                       {FormatShortTime, 65007, "1'05\"007"}, {FormatTimeGap, 1250, "+01\"250"}, {FormatTimeGap, 60000, "> 1 mn"},
                       {FormatTimeGap, -70000, "+10\"000"}};
    for (const auto& each : cases)
    {
        char text[32];
        EXPECT_STREQ(each.format(text, sizeof(text), each.time), each.text);
    }
}

// A stopwatch started before the engine's clock exists may be read on it afterwards.
TEST(Clock, BothClocksHaveOneOrigin)
{
    // Must come before InitHighResTimer: the test is about a start time taken while that clock did
    // not yet exist.
    T_TIMEUNIT watch{};
    StartTimeUnitMs(&watch);
    InitHighResTimer();
    WaitMilli(5);
    const uint32_t elapsed = StopTimeUnit(&watch);
    // The result is in microseconds, and the bound stays a little under the 5 ms waited. If the
    // two clocks counted from different origins, the difference would break one of the two limits.
    EXPECT_GE(elapsed, 4'900u);
    EXPECT_LT(elapsed, 5'000'000u);
    KillHighResTimer();
    EXPECT_GE(StopTimeUnitMs(&watch), 4'000u);
}

TEST(HighResTimer, CountsInBothModes)
{
    for (uint32_t mode : {1u, 2u})
    {
        T_HR_TIMER* timer;
        ASSERT_EQ(CreateTimer(&timer), 0);
        EXPECT_EQ(SetTimerParam(timer, 1, 100), 12);
        EXPECT_EQ(SetTimerParam(timer, 3, 10'000), 0);
        EXPECT_EQ(SetTimerParam(timer, 4, mode), 0);
        timer->calibrationTime = 2;
        WaitTimerTicks(timer, 30);
        const uint64_t start = ReadTimer(timer);
        WaitTimerTicks(timer, 20);
        EXPECT_GE(ReadTimer(timer) - start, 20u);
        // One tick less than the 30 waited for is accepted.
        EXPECT_GE(start, 29u);
        DestroyTimer(timer);
    }
}
