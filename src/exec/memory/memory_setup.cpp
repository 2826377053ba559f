// The pools' start and end, and what they tell about themselves.
#include <algorithm>
#include <cstring>

#include "exec/Platform/task.h"
#include "exec/core/log.h"
#include "exec/exec_base.h"
#include "exec/memory/memory.h"
#include "exec/memory/memory_debug.h"
#include "exec/memory/memory_pool.h"
#include "host/memory/memory.h"

constexpr uint16_t MEM_RETIRED   = 0xFFFF;          // a pool that a hung task may still use
constexpr uint64_t SMALLEST_POOL = 0x10000;         // bytes; less has no room for the pool's own record
constexpr int64_t  LARGEST_MAIN  = 0x3C0000000;     // a little below what a pool can have
constexpr int64_t  SMALLEST_MAIN = 0x800000;
constexpr int64_t  MAIN_STEP     = 0x2000000;

// --- Start and end

static bool AddPool(uint64_t size, uint16_t memType, const char* name, int16_t priority)
{
    void* block = size >= SMALLEST_POOL ? AllocHostBlock(size) : nullptr;
    if (!block)
        return false;
    // Before NewMemPool, whose record at the start of the block would be overwritten.
    if (_ExecBase.memoryFlags & MEM_FILL)
        memset(block, MEM_FILL_FREE, size);

    // The checks know nothing of small blocks' pages.
    const bool smallPages = memType == MEM_MAIN && !(_ExecBase.memoryFlags & MEM_DEBUG_MODES);
    NewMemPool(block, memType, size, name, priority, smallPages);
    return true;
}

static bool AddMainPool(uint64_t wanted)
{
    // Signed, because the last step may lead below zero, where an unsigned size would wrap and
    // keep the loop going. A wish of 96 MB tries 96, 64 and 32 MB and gives up at 0; one below 8
    // MB fails without a try.
    int64_t size = static_cast<int64_t>(std::min<uint64_t>(wanted, LARGEST_MAIN));
    for (; size >= SMALLEST_MAIN; size -= MAIN_STEP)
    {
        if (AddPool(size, MEM_MAIN, "Main ram", 0))
            return true;
    }
    _ExecBase.logMode = std::max<uint32_t>(_ExecBase.logMode, LOG_APPEND);
    ENGINE_FAULT("_InitAlloc: Could not allocate %lu bytes from host.", static_cast<unsigned long>(std::max<int64_t>(size, 0)));
    return false;
}

bool _InitAlloc(uint64_t mainSize, uint64_t debugSize, bool hostHeap)
{
    constexpr int16_t DEBUG_PRIORITY = -5;

    _ExecBase.checkTablesActive = 0;
    _ExecBase.currentMemType    = MEM_MAIN;
    if (!hostHeap)
    {
        if (!AddMainPool(mainSize))
            return false;
        // A missing debug pool doesn't stop the start; there are just no records then.
        _ExecBase.checkTablesActive = AddPool(debugSize, MEM_DEBUG, "Debug (safe) ram", DEBUG_PRIORITY);
    }
    if (_ExecBase.memoryFlags & MEM_THREAD_SAFE)
        InitSemaphore(&_ExecBase.memoryManager, "Memory manager");
    // After the pools, because InitMemDebug makes its table only if the debug pool is there.
    if (_ExecBase.memoryFlags & MEM_CHECK)
        InitMemDebug();
    _ExecBase.hostHeap = hostHeap;
    _ExecBase.memoryFlags |= MEM_READY;
    return true;
}

void KillAlloc()
{
    _ExecBase.memoryFlags &= ~MEM_READY;
    _ExecBase.checkTablesActive = 0;
    // From here on new requests go to the host heap, while releases still find their pool by the
    // address.
    _ExecBase.hostHeap          = 1;
    // The table's nodes lie in the debug pool, so they must be released before the loop below
    // gives it back.
    KillMemDebug();
    if (_ExecBase.memoryManager.mutex)
        FreeSemaphore(&_ExecBase.memoryManager);

    // A task that nobody could stop goes on using its memory.
    const bool isInUse = AreTasksAlive();
    for (T_MEM_POOL* pool : _ExecBase.memoryPools)
    {
        if (isInUse)
        {
            // Requests of the usual types pass the pool by and the figures leave it out, but it
            // stays listed, so that FreeMem still finds it.
            pool->memType = MEM_RETIRED;
            continue;
        }
        // The list node is part of the pool's record inside the block, so it has to leave the list
        // before the memory goes.
        SubNode(pool);
        FreeHostBlock(pool->base, pool->end - pool->base);
    }
}

// --- Figures

template <class Function>
static uint64_t SumOfPools(uint16_t memType, Function figure)
{
    // Stays 0 for a type that no pool has.
    uint64_t sum = 0;
    for (T_MEM_POOL* pool : _ExecBase.memoryPools)
    {
        if (pool->memType == memType)
            sum += figure(pool);
    }
    return sum;
}

uint64_t AvailableMem(uint16_t memType)
{
    return SumOfPools(memType, [](T_MEM_POOL* pool) { return pool->available(pool); });
}

uint64_t TotalMemType(uint16_t memType)
{
    // Includes the pool's record and page table, so it is more than AvailableMem gives even for an
    // unused pool.
    return SumOfPools(memType, [](T_MEM_POOL* pool) { return pool->end - pool->base; });
}

uint32_t CountFreeBlocks(uint16_t memType)
{
    // Not a mere look: counting sends the empty pages of small blocks back to the heap.
    return static_cast<uint32_t>(SumOfPools(memType, CountPoolFreeBlocks));
}

// --- Settings

void SetCurrentMemType(uint16_t memType)
{
    // Matters to AllocMem and what builds on it. With a type that no pool has, those requests fail
    // unless the host heap serves them.
    _ExecBase.currentMemType = memType;
}

void SetMemFitMode(uint32_t mode)
{
    // Read at each allocation from a heap, so a change works at once; any value but 0 means best
    // fit.
    _ExecBase.fitMode = mode;
}

uint32_t GetAllocationDebugFlags()
{
    return _ExecBase.memoryFlags;
}

void ClearExecMemDebugMode()
{
    // Ends just the recording. The flags stay, so fill patterns, guards and the look at the free
    // blocks go on, and the table is kept until KillAlloc.
    _ExecBase.checkTablesActive = 0;
}
