/*
 * Rounds each request and sends it to the host heap, to the checked allocator or straight to the
 * pools, depending on the settings in _ExecBase. A release doesn't look at those settings first:
 * the address is searched in the pools' ranges, and one that lies in none goes to the host heap.
 * On both ways the 4 bytes before a block's memory hold its size word, which is why sizes are kept
 * to 32 bits.
 */
#include "exec/memory/memory.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

#include "exec/core/log.h"
#include "exec/core/text.h"
#include "exec/exec_base.h"
#include "exec/memory/memory_debug.h"
#include "exec/memory/memory_pool.h"

constexpr size_t SMALLEST_REQUEST = 16;
constexpr size_t SIZE_WORD        = sizeof(uint32_t);
constexpr size_t LARGEST_REQUEST  = UINT32_MAX - 256;     // with all that is added, it must fit the size word

static size_t RoundRequest(size_t size)
{
    // Passed on unrounded, so that AllocRounded still sees it as too large and refuses it.
    if (size > LARGEST_REQUEST)
        return size;
    // 0 becomes 16, and 21 becomes 24, whose size word is then 28.
    return (std::max(size, SMALLEST_REQUEST) + SIZE_WORD - 1) & ~(SIZE_WORD - 1);
}

static void ReportNoMemory(size_t size)
{
    char text[64];
    ENGINE_FAULT("AllocMem: Could not allocate %s\n", MemUnit(size + SIZE_WORD, text));
}

// --- The host heap

// Tells our blocks from addresses that were never ours.
struct T_HOST_BLOCK
{
    uint64_t mark;
    uint32_t unused;
    uint32_t sizeWord;
};
constexpr uint64_t HOST_BLOCK_MARK = 0x4B434F4C42545348;

static void* AllocHostHeap(size_t size)
{
    // The front has 16 bytes, so the caller's memory keeps malloc's 16-byte alignment and the size
    // word lies right before it.
    T_HOST_BLOCK* block = static_cast<T_HOST_BLOCK*>(malloc(sizeof(T_HOST_BLOCK) + size));
    if (!block)
        return nullptr;
    *block = {.mark = HOST_BLOCK_MARK, .sizeWord = static_cast<uint32_t>(size + SIZE_WORD)};
    return block + 1;
}

static void FreeHostHeap(void* address)
{
    T_HOST_BLOCK* block = static_cast<T_HOST_BLOCK*>(address) - 1;
    if (block->mark != HOST_BLOCK_MARK)
    {
        if (_ExecBase.memoryFlags & MEM_STRICT)
            ExecError(ERROR_MEMORY, MEM_ERROR_NOT_ALLOCATED, &block->sizeWord);
        return;
    }
    free(block);
}

// --- Pools

static T_MEM_POOL* FindPool(const void* address)
{
    for (T_MEM_POOL* pool : _ExecBase.memoryPools)
    {
        // A pool that KillAlloc retired is still found here, so late releases reach it.
        if (address >= pool->base && address < pool->end)
            return pool;
    }
    return nullptr;
}

void* AllocFromPools(uint16_t memType, size_t size)
{
    for (T_MEM_POOL* pool : _ExecBase.memoryPools)
    {
        if (pool->memType != memType)
            continue;
        if (void* address = pool->allocate(pool, size))
            return address;
    }
    return nullptr;
}

static void* AllocRounded(uint16_t memType, size_t size)
{
    if (size > LARGEST_REQUEST)
        return nullptr;
    if (_ExecBase.hostHeap)
        return AllocHostHeap(size);
    // The debug pool is left out, as the checks keep their own records there.
    if ((_ExecBase.memoryFlags & MEM_DEBUG_MODES) && memType != MEM_DEBUG)
        return AllocDebugged(memType, size);
    return AllocFromPools(memType, size);
}

void* AllocMemType(uint16_t memType, size_t size)
{
    const size_t rounded = RoundRequest(size);
    void*        address = AllocRounded(memType, rounded);
    if (!address)
        ReportNoMemory(rounded);
    return address;
}

void* AllocMem(size_t size)
{
    return AllocMemType(_ExecBase.currentMemType, size);
}

void* AllocMemC(size_t size)
{
    void* address = AllocMem(size);
    // Clears the rounded size, so a request of 21 bytes gets 24 zero bytes.
    if (address)
        memset(address, 0, RoundRequest(size));
    return address;
}

// The address alone tells where a block belongs: the current memory type may have changed since, and blocks made
// before the pools came from the host heap.
void FreeMem(void* address)
{
    if (!address)
    {
        if (_ExecBase.memoryFlags & MEM_STRICT)
            ENGINE_FAULT("FreeMem: Free NULL address");
        return;
    }

    // Blocks of the debug pool skip FreeDebugged: the record table releases its own nodes through
    // here, in the middle of a debugged call.
    T_MEM_POOL* pool = FindPool(address);
    if (!pool)
        FreeHostHeap(address);
    else if ((_ExecBase.memoryFlags & MEM_DEBUG_MODES) && pool->memType != MEM_DEBUG)
        FreeDebugged(pool, address);
    else
        pool->release(pool, address);
}

uint32_t GetMemSize(const void* address)
{
    T_MEM_POOL* pool = FindPool(address);
    return pool ? pool->sizeOf(pool, address) : static_cast<const T_HOST_BLOCK*>(address)[-1].sizeWord;
}

void CopyMem(const void* source, void* destination, size_t length)
{
    memmove(destination, source, length);
}

// As it is noexcept, a new expression tests the result and skips the constructor on null.
void* cPoolObject::operator new(size_t size) noexcept
{
    return AllocMem(size);
}

void cPoolObject::operator delete(void* address)
{
    // Deleting null is legal C++, but FreeMem would report it in strict mode.
    if (address)
        FreeMem(address);
}
