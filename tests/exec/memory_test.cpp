/*
 * Checks the engine's allocator from the outside, then the block heap within its pools. Most tests
 * pick memory flags and sizes, call Start, and compare AvailableMem before and after: a block that
 * went back properly leaves no difference. The tests for finding faults damage memory on purpose
 * and look for the report in s_boxes, s_errors and the log, which the fixture collects. The block
 * heap is tested without the engine by a long random run, and builds with the address checker also
 * test that it sees engine memory.
 */
#include "exec/memory/memory.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <atomic>
#include <cstring>
#include <random>
#include <thread>

#include "exec/memory/block_heap.h"
#include "exec_context.h"

using testing::ElementsAre;
using testing::Each;
using testing::HasSubstr;
using testing::Pair;

namespace
{
class Memory : public cPoolTest
{
protected:
    void Start(uint32_t flags = MEM_THREAD_SAFE)
    {
        options.memoryFlags = flags;
        // A failed assertion leaves only this function, not the test that called it.
        ASSERT_TRUE(InitExec(&options));
    }
};

std::vector<uint8_t> BytesAt(const void* address, size_t size)
{
    const uint8_t* bytes = static_cast<const uint8_t*>(address);
    return {bytes, bytes + size};
}
}

TEST_F(Memory, BlocksAreAlignedAndKnowTheirSize)
{
    Start();
    struct
    {
        size_t   request;
        // The size word is the request rounded up to a multiple of 4, plus 4 for the word itself,
        // and at least 20. A request of 17 becomes 20 + 4 = 24, and 1000001 becomes 1000004 + 4 =
        // 1000008.
        uint32_t sizeWord;
    } const cases[] = {{0, 20}, {1, 20}, {16, 20}, {17, 24}, {100, 104}, {16368, 16372}, {16384, 16388}, {1000001, 1000008}};
    for (const auto& each : cases)
    {
        const uint64_t before  = AvailableMem(MEM_MAIN);
        void*          address = AllocMem(each.request);
        EXPECT_EQ(reinterpret_cast<uintptr_t>(address) % 16, 0u);
        EXPECT_EQ(GetMemSize(address), each.sizeWord);
        EXPECT_EQ(before - AvailableMem(MEM_MAIN), each.sizeWord);
        FreeMem(address);
        EXPECT_EQ(AvailableMem(MEM_MAIN), before);
    }
}

TEST_F(Memory, NeighboursMergeInAnyOrder)
{
    Start();
    const uint32_t before  = CountFreeBlocks(MEM_MAIN);
    // The order starts sorted, which next_permutation needs to go through all six orders. They
    // cover a block that is released with its neighbours in use, free on one side or free on both.
    int            order[] = {0, 1, 2};
    do
    {
        void* blocks[3];
        for (void*& block : blocks)
            block = AllocMem(100'000);
        for (int i : order)
            FreeMem(blocks[i]);
        EXPECT_EQ(CountFreeBlocks(MEM_MAIN), before);
    } while (std::next_permutation(std::begin(order), std::end(order)));
}

// Pages of small blocks go back when the room is wanted for something large.
TEST_F(Memory, AFullPoolReportsAndServesAgain)
{
    Start();
    // The sizes lead from small blocks to large ones. Each round fills the pool until AllocMem
    // gives null, and only that last request may show a box.
    for (size_t size : {100u, 5'000u, 300'000u})
    {
        s_boxes.clear();
        std::vector<void*> blocks;
        while (void* block = AllocMem(size))
            blocks.push_back(block);
        // The bytes asked for must make up more than three quarters of the pool, so headers and
        // unused rests stay below a quarter.
        EXPECT_GT(blocks.size() * size, options.mainMemory * 3 / 4);
        ASSERT_EQ(s_boxes.size(), 1u);
        EXPECT_THAT(s_boxes[0], HasSubstr("AllocMem: Could not allocate "));
        std::for_each(blocks.begin(), blocks.end(), FreeMem);
    }
    // One block of nine tenths of the pool fits only if the room of the three rounds has merged
    // again.
    void* large = AllocMem(options.mainMemory * 9 / 10);
    EXPECT_NE(large, nullptr);
    FreeMem(large);
}

TEST_F(Memory, ThreadsFreeEachOthersBlocks)
{
    Start();
    const uint64_t                  before = AvailableMem(MEM_MAIN);
    // A place is taken and filled in one atomic exchange, so a block belongs to one thread at a
    // time. At most 512 blocks of about 32 KB wait here, some 17 MB, which leaves plenty of room
    // in the pool of 64 MB.
    std::array<std::atomic<uint8_t*>, 512> shared{};
    std::atomic<int>                damaged = 0;

    // Each block is filled with the low byte of its size, which whoever takes it from its place checks.
    const auto check = [&](uint8_t* block)
    {
        if (!block)
            return;
        // Sizes are multiples of 4 from 16 upwards, so the size word less 4 is exactly the
        // request. The fill is the low byte of a quarter of it: a block of 136 bytes has the size
        // word 140 and is filled with 34.
        const size_t size = GetMemSize(block) - 4;
        damaged += std::count(block, block + size, static_cast<uint8_t>(size / 4)) != static_cast<ptrdiff_t>(size);
        FreeMem(block);
    };
    const auto work = [&](uint32_t seed)
    {
        std::mt19937 random(seed);
        for (int i = 0; i < 20'000; ++i)
        {
            // A power of two from 16 to 32768 gets 0, 4, 8 or 12 added in its free low bits, so
            // the largest request is 32780.
            const size_t size  = size_t{16} << random() % 12 | (random() % 4 * 4);
            uint8_t*     block = static_cast<uint8_t*>(AllocMem(size));
            memset(block, static_cast<uint8_t>(size / 4), size);
            // The block taken out may come from another thread, which is how blocks get freed by a
            // thread that did not allocate them.
            check(shared[random() % shared.size()].exchange(block));
        }
    };
    std::vector<std::thread> threads;
    for (uint32_t seed = 0; seed < 4; ++seed)
        threads.emplace_back(work, seed);
    for (std::thread& thread : threads)
        thread.join();
    // The threads have ended, so what is left in the places can be checked and freed before the
    // memory is counted.
    for (auto& block : shared)
        check(block);

    EXPECT_EQ(damaged, 0);
    EXPECT_EQ(AvailableMem(MEM_MAIN), before);
    EXPECT_TRUE(s_boxes.empty());
}

TEST_F(Memory, ReleasingTwiceDoesNoHarm)
{
    Start();
    for (size_t size : {20u, 100'000u})
    {
        const uint64_t before = AvailableMem(MEM_MAIN);
        void*          block  = AllocMem(size);
        FreeMem(block);
        FreeMem(block);
        EXPECT_EQ(AvailableMem(MEM_MAIN), before);
        void* first = AllocMem(size);
        // A block that was entered twice among the free ones would be handed out twice, and these
        // two addresses would be equal.
        EXPECT_NE(first, AllocMem(size));
    }
}

TEST_F(Memory, ABlockGoesBackWhereItCameFrom)
{
    // This block is older than the pools, so its release after the start must not add to either of
    // them.
    void* early = AllocMem(100);
    Start();
    const uint64_t main  = AvailableMem(MEM_MAIN);
    const uint64_t debug = AvailableMem(MEM_DEBUG);
    void*          block = AllocMem(100);
    SetCurrentMemType(MEM_DEBUG);
    void* debugBlock = AllocMem(100);
    EXPECT_LT(AvailableMem(MEM_DEBUG), debug);
    // The current type is now the debug pool, but the block has to return to the main pool. The
    // release of debugBlock below tests the opposite case.
    FreeMem(block);
    FreeMem(early);
    SetCurrentMemType(MEM_MAIN);
    FreeMem(debugBlock);
    EXPECT_EQ(AvailableMem(MEM_MAIN), main);
    EXPECT_EQ(AvailableMem(MEM_DEBUG), debug);
}

TEST_F(Memory, TheHostHeapCanServeEverything)
{
    // This overrides the fixture, which switches the host's heap off. The main pool then has
    // nothing to give, yet the size word still reads 40 + 4.
    options.hostHeap = 1;
    Start();
    EXPECT_EQ(AvailableMem(MEM_MAIN), 0u);
    void* block = AllocMemC(40);
    EXPECT_THAT(BytesAt(block, 40), Each(0));
    EXPECT_EQ(GetMemSize(block), 44u);
    FreeMem(block);
}

// --- Finding faults

TEST_F(Memory, FillsNewAndReleasedBlocks)
{
    Start(MEM_FILL);
    void* block = AllocMem(64);
    EXPECT_THAT(BytesAt(block, 64), Each(0x11));
    FreeMem(block);

    // The free block's own links take the first bytes.
    EXPECT_THAT(BytesAt(static_cast<uint8_t*>(block) + 8, 48), Each(0xAA));
}

TEST_F(Memory, ReportsBrokenGuardsAndKeepsTheBlock)
{
    Start(MEM_GUARD);
    struct
    {
        // Offset 20 is the first byte behind the request. Offset -8 lies in front of the size
        // word, which takes the four bytes just before the block.
        int         offset;
        const char* text;
        uint32_t    code;
    } const cases[] = {{20, "FreeMem: End Header corrupted.", MEM_ERROR_GUARD_BEHIND},
                       {-8, "FreeMem: Start Header corrupted.", MEM_ERROR_GUARD_BEFORE}};
    for (const auto& each : cases)
    {
        uint8_t* block = static_cast<uint8_t*>(AllocMem(20));
        // A block with whole guards goes back without a report, or the count of one box below
        // would fail.
        FreeMem(AllocMem(20));
        const uint64_t before = AvailableMem(MEM_MAIN);
        ++block[each.offset];
        FreeMem(block);
        ASSERT_EQ(s_boxes.size(), 1u);
        EXPECT_THAT(s_boxes[0], HasSubstr(each.text));
        EXPECT_TRUE(LogHas(each.text));
        EXPECT_THAT(s_errors, ElementsAre(Pair(ERROR_MEMORY, each.code)));
        // The damaged block stays allocated, so the available memory does not change.
        EXPECT_EQ(AvailableMem(MEM_MAIN), before);
        s_boxes.clear();
        s_errors.clear();
        // With the byte restored the same block can be released without a report.
        --block[each.offset];
        FreeMem(block);
        EXPECT_TRUE(s_boxes.empty());
    }
}

TEST_F(Memory, StrictModeReportsWhatIsReleasedTwice)
{
    Start(MEM_STRICT);
    void* block = AllocMem(20);
    FreeMem(block);
    FreeMem(block);
    FreeMem(nullptr);
    ASSERT_EQ(s_boxes.size(), 2u);
    EXPECT_THAT(s_boxes[0], HasSubstr(" already free."));
    EXPECT_THAT(s_boxes[1], HasSubstr("FreeMem: Free NULL address"));
}

TEST_F(Memory, TheChecksKnowEveryBlock)
{
    Start(MEM_CHECK | MEM_THREAD_SAFE | MEM_FILL);
    // This block is left allocated on purpose, for KillExec to list at the end.
    uint8_t* leak  = static_cast<uint8_t*>(AllocMem(20));
    uint8_t* block = static_cast<uint8_t*>(AllocMem(200));
    // The address lies inside a living block but is not its start, so it is refused and the block
    // can still be released properly.
    FreeMem(block + 64);
    EXPECT_THAT(s_errors, ElementsAre(Pair(ERROR_MEMORY, MEM_ERROR_NOT_ALLOCATED)));
    FreeMem(block);

    // Written after its release.
    s_errors.clear();
    block[-1] = 0;
    // The damage is not noticed when it is written but by the calls for another block that follow.
    FreeMem(AllocMem(20));
    EXPECT_THAT(s_errors, ElementsAre(Pair(ERROR_MEMORY, MEM_ERROR_FREE_BLOCK)));
    EXPECT_THAT(s_boxes.at(0), HasSubstr("Memory patch, block corrupted"));
    // The damaged byte is the last of these four, which are written anew before KillExec runs.
    memcpy(block - 4, "UVWX", 4);

    char text[100];
    // The report counts from the size word, so the address is 4 lower and the length is 20 + 4 =
    // 0x18.
    snprintf(text, sizeof(text), "Mem addr not freed : 0x%lx , len : 0x18, ID : 0x", reinterpret_cast<uintptr_t>(leak - 4));
    KillExec();
    EXPECT_TRUE(LogHas(text));
    // The dump begins with the size word, low byte first, and goes on with the fill of new blocks.
    EXPECT_TRUE(LogHas("18 0 0 0 11 11 11 11 11 11 11 11 11 11 11 11 "));
}

TEST_F(Memory, ChecksWithoutDebugMemoryAreLeftOut)
{
    // With no debug memory, or as little as 256 bytes, the check is dropped with a line in the
    // log, and allocation works as usual.
    for (uint64_t size : {0, 256})
    {
        options.debugMemory = size;
        Start(MEM_CHECK);
        FreeMem(AllocMem(20));
        KillExec();
        EXPECT_TRUE(s_errors.empty());
        EXPECT_TRUE(s_boxes.empty());
        EXPECT_TRUE(LogHas("No debug ram, allocations are not recorded."));
    }
}

TEST_F(Memory, StopsAtAnAllocationByNumber)
{
    Start(MEM_CHECK);
    // The trap is set after the first start and outlives KillExec, so the next start meets it at
    // its own first allocation. It is taken back with -1 so that later tests do not stop there.
    SetMemTraps(1, nullptr);
    KillExec();
    Start(MEM_CHECK);
    SetMemTraps(-1, nullptr);
    ASSERT_EQ(s_boxes.size(), 1u);
    EXPECT_THAT(s_boxes[0], HasSubstr("Alloc N°: 0x1 done here"));
}

// --- The heap inside a pool, against a list of what is in use

TEST(BlockHeap, KeepsBlocksApartAndMergesThemAll)
{
    constexpr size_t SIZE = 4 << 20;
    // The memory is static because 4 MB could be too much for the stack.
    alignas(16) static uint8_t memory[SIZE];
    for (bool bestFit : {false, true})
    {
        cBlockHeap heap(memory, memory + SIZE);
        heap.AddArea(memory, SIZE);
        std::vector<std::pair<uint8_t*, size_t>> blocks;
        std::mt19937                             random(1);
        for (int i = 0; i < 30'000; ++i)
        {
            // The size is a power of two up to 32768 with the low four bits mixed in, so it lies
            // between 1 and 32783.
            const size_t size  = size_t{1} << random() % 16 | random() % 16;
            void*        block = random() % 8 == 0 ? heap.AllocAligned(size, 4096) : heap.Alloc(size, bestFit);
            if (block)
            {
                // The low byte of the round marks the block, so one that overlaps it will most
                // likely show a foreign byte later.
                memset(block, i, size);
                blocks.emplace_back(static_cast<uint8_t*>(block), size);
            }
            // About half of the rounds also release a block, and a failed request does so too,
            // which makes room in a full heap.
            if (!block || random() % 2 == 0)
            {
                // The chosen block is swapped to the end, where it can be removed without moving
                // the others.
                std::swap(blocks[random() % blocks.size()], blocks.back());
                const auto [start, length] = blocks.back();
                ASSERT_EQ(std::count(start, start + length, *start), static_cast<ptrdiff_t>(length));
                heap.Free(start);
                blocks.pop_back();
            }
        }
        uint32_t free = 0;
        // The walk over the free blocks finds no fault when it gives null, and its count must
        // agree with the one the heap keeps.
        EXPECT_EQ(heap.VisitFreeBlocks([&](const void*, size_t) { ++free; }), nullptr);
        EXPECT_EQ(free, heap.CountFreeBlocks());
        for (const auto& [start, length] : blocks)
            heap.Free(start);
        // With everything released, the whole area must be a single free block again.
        EXPECT_EQ(heap.CountFreeBlocks(), 1u);
    }
}

#ifdef HVN_ADDRESS_CHECKER
TEST(AddressChecker, SeesEngineMemory)
{
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const cExecScope exec(".");
    // The writes are volatile so that the compiler cannot drop them as useless.
    auto*            block = static_cast<volatile uint8_t*>(AllocMem(64));
    // The write happens in a child process that dies of it, so the block here is untouched and can
    // still be released.
    EXPECT_DEATH(block[64] = 1, "heap-buffer-overflow");
    FreeMem(const_cast<uint8_t*>(block));
    EXPECT_DEATH(block[0] = 1, "heap-use-after-free");
}
#endif
