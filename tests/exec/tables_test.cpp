/*
 * Exercises a table that keeps entries of one size in order in a single block: adding, growing,
 * removing, copying and sorting. The fixture owns a table of four int slots, and the tests change
 * it through pointers to values and read it back as a vector. Messages that the engine would show
 * are collected in s_boxes, where the failing cases look for them.
 */
#include "exec/core/table.h"

#include <gmock/gmock.h>

#include "exec_context.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace
{
// Each test gets a fresh table with 4 slots for int entries; the destructor gives it back.
class Tables : public cExecTest
{
protected:
    Tables() { AddTable(&table, sizeof(int), 4); }
    ~Tables() override { SubTable(&table); }

    bool Add(int value) { return AddTableEntry(&table, &value); }
    std::vector<int> Values() const
    {
        // The entries are copied out, so the result stays valid when the table changes later.
        const auto entries = EntriesOf<int>(table);
        return {entries.begin(), entries.end()};
    }

    T_TABLE table;
};
}

TEST_F(Tables, OneSlotStaysFree)
{
    EXPECT_TRUE(Add(1) && Add(2) && Add(3));
    EXPECT_FALSE(Add(4));
    EXPECT_EQ(table.count, 3u);

    const int four = 4;
    // The full table grows by the given 10 slots, from 4 to 14, before the entry goes in.
    EXPECT_TRUE(AddTableEntryResize(&table, &four, 10));
    EXPECT_EQ(table.capacity, 14u);
    EXPECT_THAT(Values(), ElementsAre(1, 2, 3, 4));
}

TEST_F(Tables, RemovingKeepsTheOrder)
{
    Add(1), Add(2), Add(3);
    // With a null entry the index chooses; with an entry pointer, as below, the index of -1 plays
    // no part.
    EXPECT_TRUE(RemoveTableEntry(&table, nullptr, 0));
    EXPECT_THAT(Values(), ElementsAre(2, 3));
    EXPECT_TRUE(RemoveTableEntry(&table, GetTableEntry(&table, 1), -1));
    EXPECT_THAT(Values(), ElementsAre(2));
    EXPECT_FALSE(RemoveTableEntry(&table, nullptr, 1));
    EXPECT_TRUE(Add(5));
    EXPECT_THAT(Values(), ElementsAre(2, 5));
}

TEST_F(Tables, AnIndexBeyondTheEndGivesTheLastSlot)
{
    // Index 100 is brought down to 3, the last of the four slots, even though no entry was added.
    // A table without slots has no such address and gives null.
    EXPECT_EQ(GetTableEntry(&table, 100), table.data + 3 * sizeof(int));
    T_TABLE empty;
    InitTable(&empty, sizeof(int));
    EXPECT_EQ(GetTableEntry(&empty, 0), nullptr);
}

TEST_F(Tables, CopiesGrowTheTargetAndNeedEqualEntries)
{
    Add(1), Add(2), Add(3);
    T_TABLE copy;
    AddTable(&copy, sizeof(int), 2);
    CopyTable(&table, &copy);
    EXPECT_EQ(copy.capacity, 8u);
    EXPECT_EQ(copy.count, 3u);
    EXPECT_EQ(EntriesOf<int>(copy)[2], 3);
    SubTable(&copy);

    // Entries of 12 bytes cannot take those of sizeof(int), so nothing is copied and one message
    // appears.
    AddTable(&copy, 12, 4);
    CopyTable(&table, &copy);
    EXPECT_EQ(copy.count, 0u);
    ASSERT_EQ(s_boxes.size(), 1u);
    EXPECT_THAT(s_boxes[0], HasSubstr("Source and dest entry sizes are different"));
    SubTable(&copy);
}

// Growth that finds no memory leaves the table as it is.
TEST_F(Tables, RefuseWhatTheyCannotHold)
{
    Add(1), Add(2), Add(3);
    EXPECT_EQ(NewTableEntry(&table, UINT32_MAX), nullptr);
    EXPECT_THAT(Values(), ElementsAre(1, 2, 3));
    ASSERT_EQ(s_boxes.size(), 1u);
    EXPECT_THAT(s_boxes[0], HasSubstr("ResizeTable: Could not allocate "));
}

TEST_F(Tables, Sort)
{
    Add(3), Add(1), Add(2);
    SortTable(&table, [](const void* a, const void* b) { return *static_cast<const int*>(a) - *static_cast<const int*>(b); });
    EXPECT_THAT(Values(), ElementsAre(1, 2, 3));
}
