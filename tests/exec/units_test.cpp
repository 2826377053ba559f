// Numbers in words: the words come from a small text file, so that each test shows which one was taken.
#include <gtest/gtest.h>

#include <cstring>

#include "exec/core/text.h"
#include "exec_context.h"

namespace
{
constexpr size_t BUFFER_SIZE = 64;      // of the callers
// With 81 characters it is longer than the whole buffer, so any result that contains it has to be
// cut.
constexpr char   LONG_WORD[] = "an explanation that a translator has written where a unit or a month was expected";

// Starts the engine on a text file of its own, with distinct words for singular, plural and short
// forms. Each call writes into guarded memory.
class Units : public cExecTest
{
protected:
    // The file has to be complete before InitExec, which loads the texts.
    void SetUp() override
    {
        std::string xml = "<Row><Cell><Data>[English]</Data></Cell></Row>\n";
        // The order matters, as words are found by their place in the section: four plurals first,
        // then the four singulars.
        AddSection(&xml, "TimeUnits", {"ms", "secs", "mins", "hours", "one ms", "one sec", "one min", "one hour"});
        // The long word takes the place after GB, so sizes from 2^40 bytes on reach it.
        AddSection(&xml, "MemUnits", {"B", "KB", "MB", "GB", LONG_WORD});
        AddSection(&xml, "NominalUnits", {"st", "nd", "rd", "th"});
        // Twelve full names are followed by the short ones, of which the third, for March, is the
        // long word.
        AddSection(&xml, "Date", {"January", "February", "March", "April", "May", "June", "July", "August", "September", "October",
                                  "November", "December", "Jan", "Feb", LONG_WORD});
        std::ofstream(m_folder / "System/Resources/Scripts/Exec.xml") << xml;
        ASSERT_TRUE(InitExec(&options));
    }

    static void AddSection(std::string* xml, const char* name, const std::vector<const char*>& texts)
    {
        const auto addRow = [&](const std::string& text) { *xml += "<Row><Cell><Data>" + text + "</Data></Cell></Row>\n"; };
        addRow("[" + std::string(name) + "]");
        for (const char* text : texts)
            addRow(text);
    }

    // What a call writes into its buffer, and nothing behind it.
    template <class Function>
    static std::string Text(Function function)
    {
        // Filled with '#' to four times the callers' size: a write past the first 64 bytes shows
        // up as another character, yet still lands in memory that belongs to the test.
        std::string memory(4 * BUFFER_SIZE, '#');
        std::string text = function(memory.data());
        EXPECT_EQ(memory.find_first_not_of('#', BUFFER_SIZE), std::string::npos) << text;
        return text;
    }

    // What fits into the buffer beside the terminator: 63 characters.
    static std::string Cut(const std::string& text) { return text.substr(0, BUFFER_SIZE - 1); }
};
}

TEST_F(Units, Sizes)
{
    // Two decimals are cut, not rounded: 1075 / 1024 is 1.0498 and gives 1.04, and one byte under
    // 2^40 stays at 1023.99 GB. Whole results such as 2 KB have no decimals.
    struct
    {
        uint64_t    bytes;
        const char* text;
    } const cases[] = {{0, "0 B"}, {1023, "1023 B"}, {1075, "1.04 KB"}, {1536, "1.50 KB"}, {2048, "2 KB"}, {uint64_t{3} << 30, "3 GB"},
                       {(uint64_t{1} << 40) - 1, "1023.99 GB"}};
    for (const auto& each : cases)
        EXPECT_EQ(Text([&](char* buffer) { return MemUnit(each.bytes, buffer); }), each.text);
    EXPECT_EQ(Text([](char* buffer) { return MemUnitExact(1536, buffer); }), "1.50 KB (1,536 B)");
    // The last argument says which unit the number is already in: 1 means KB, so 1536 of them are
    // 1.50 MB.
    EXPECT_EQ(Text([](char* buffer) { return MemUnitFrom(1536, buffer, 1); }), "1.50 MB");
    EXPECT_EQ(Text([](char* buffer) { return DecimalUnit(-123456, buffer); }), "-123,456");
    EXPECT_EQ(Text([](char* buffer) { return MemUnitExact(uint64_t{1} << 40, buffer); }), Cut("1 " + std::string(LONG_WORD)));
}

TEST_F(Units, Durations)
{
    // The whole part picks singular or plural: 1.005 takes "one ms", 2.500 takes "ms". Above a
    // second the parts are listed from the largest non-zero one. Zero minutes between hours and
    // seconds are kept, but zero seconds at the end are left out, as in "2 mins ".
    struct
    {
        uint32_t    microseconds;
        const char* text;
    } const cases[] = {{0, "0"}, {999, "999 \xC2\xB5s "}, {1005, "1.005 one ms "}, {2500, "2.500 ms "}, {1'000'000, "1 one sec "},
                       {61'000'000, "1 one min 1 one sec "}, {120'000'000, "2 mins "}, {3'602'000'000, "1 one hour 0 mins 2 secs "}};
    for (const auto& each : cases)
        EXPECT_EQ(Text([&](char* buffer) { return TimeUnit(each.microseconds, buffer); }), each.text);
}

TEST_F(Units, OrdinalsAndDates)
{
    // 11 and 12 take "th" in spite of their last digit, while 21 and 22 follow it.
    struct
    {
        uint32_t    number;
        const char* text;
    } const cases[] = {{1, "1st"}, {2, "2nd"}, {3, "3rd"}, {4, "4th"}, {10, "10th"}, {11, "11th"}, {12, "12th"}, {20, "20th"},
                       {21, "21st"}, {22, "22nd"}, {30, "30th"}};
    for (const auto& each : cases)
        EXPECT_EQ(Text([&](char* buffer) { return NominalUnit(each.number, buffer); }), each.text);

    const T_DATE date{2006, 2, 21};
    EXPECT_EQ(Text([&](char* buffer) { return DateUnit(&date, buffer, false); }), "21st February 2006");
    EXPECT_EQ(Text([&](char* buffer) { return DateUnit(&date, buffer, true); }), "21st Feb 2006");
    const T_DATE march{2006, 3, 21};
    // "21st " and the long word already exceed 63 characters, so the text ends inside the word and
    // the year is lost.
    EXPECT_EQ(Text([&](char* buffer) { return DateUnit(&march, buffer, true); }), Cut("21st " + std::string(LONG_WORD)));
}
