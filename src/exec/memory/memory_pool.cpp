/*
 * Makes a pool inside the very block that it manages: first the record, then the page table if
 * small blocks get pages, then the area for the heap. Small requests try the pages and fall back
 * on the heap, which larger ones use at once. Release and size query decide by the address which
 * of the two a block came from. The heap takes no lock itself, so the functions here hold the
 * pool's lock around it.
 */
#include "exec/memory/memory_pool.h"

#include <mutex>
#include <new>

#include "exec/exec_base.h"
#include "exec/memory/block_heap.h"
#include "exec/memory/brief_lock.h"
#include "exec/memory/small_blocks.h"

constexpr uint16_t NODE_TYPE_POOL = 6;
constexpr size_t   SIZE_WORD      = sizeof(uint32_t);

struct T_ENGINE_POOL : T_MEM_POOL
{
    T_ENGINE_POOL(uint8_t* start, uint8_t* stop)
        : heap(start, stop), small(start, reinterpret_cast<T_PAGE*>(this + 1), &heap, &lock)
    {
        base = start;
        end  = stop;
    }

    size_t space;               // bytes behind this record and the page table
    bool   hasSmall;            // small blocks have pages of their own

    // Starts a cache line of its own, so that taking the lock doesn't disturb the fields above,
    // which every call reads.
    alignas(64) cBriefLock lock;        // of the heap and the next figure
    cBlockHeap   heap;
    uint64_t     used = 0;              // bytes handed out by the heap, as the blocks' size words count them
    cSmallBlocks small;
};

static T_ENGINE_POOL* EnginePool(T_MEM_POOL* pool)
{
    return static_cast<T_ENGINE_POOL*>(pool);
}

static uint32_t& SizeWordOf(void* address)
{
    return static_cast<uint32_t*>(address)[-1];
}

static bool IsSmall(const T_ENGINE_POOL* pool, const void* address)
{
    return pool->hasSmall && pool->small.IsSmall(address);
}

// --- Blocks

static void* AllocFromHeap(T_ENGINE_POOL* pool, size_t size)
{
    std::lock_guard lock(pool->lock);
    void*           address = pool->heap.Alloc(size, _ExecBase.fitMode != 0);
    if (!address)
        return nullptr;
    // Written here because the heap leaves these 4 bytes to its caller. ReleaseBlock subtracts the
    // same figure: a size of 24 adds 28 and later takes 28 away.
    SizeWordOf(address) = static_cast<uint32_t>(size + SIZE_WORD);
    pool->used += size + SIZE_WORD;
    return address;
}

static void* AllocateBlock(T_MEM_POOL* record, size_t size)
{
    T_ENGINE_POOL* pool = EnginePool(record);
    if (pool->hasSmall && size <= LARGEST_SMALL_BLOCK)
    {
        if (void* address = pool->small.Alloc(size))
            return address;
    }
    if (void* address = AllocFromHeap(pool, size))
        return address;
    // Pages without blocks go back to the heap and may merge into one that is large enough, hence
    // the second try. Called without the lock, which the small blocks were given too and which
    // can't be taken twice.
    pool->small.ReturnEmptyPages();
    return AllocFromHeap(pool, size);
}

static void ReleaseBlock(T_MEM_POOL* record, void* address)
{
    T_ENGINE_POOL* pool = EnginePool(record);
    if (IsSmall(pool, address))
    {
        pool->small.Free(address);
        return;
    }

    // In a free block the size word holds the heap's mark, which would spoil the count of used
    // bytes.
    if (cBlockHeap::IsFree(address))
        return;
    // Read before Free puts its mark there.
    const uint32_t counted = SizeWordOf(address);
    __builtin_prefetch(static_cast<uint8_t*>(address) + counted);       // the next block's front, before others have to wait

    std::lock_guard lock(pool->lock);
    pool->used -= counted;
    pool->heap.Free(address);
}

static uint32_t BlockSize(T_MEM_POOL* record, const void* address)
{
    const T_ENGINE_POOL* pool = EnginePool(record);
    // A small block's size comes from its page, without the size word; 4 is added to match what
    // the heap's blocks report.
    const uint32_t       size = IsSmall(pool, address) ? pool->small.SizeOf(address) + SIZE_WORD : 0;
    return size != 0 ? size : static_cast<const uint32_t*>(address)[-1];
}

// --- The pool

static uint64_t FreeBytes(T_MEM_POOL* record)
{
    T_ENGINE_POOL* pool  = EnginePool(record);
    // Read before the lock is taken, so the result is just a snapshot while other threads work.
    const uint64_t small = pool->small.GetUsed();
    std::lock_guard lock(pool->lock);
    return pool->space - pool->used - small;
}

T_MEM_POOL* NewMemPool(void* block, uint16_t memType, size_t size, const char* name, int16_t priority, bool smallPages)
{
    uint8_t*       start  = static_cast<uint8_t*>(block);
    T_ENGINE_POOL* pool   = new (block) T_ENGINE_POOL(start, start + size);
    const size_t   record = sizeof(T_ENGINE_POOL) + (smallPages ? cSmallBlocks::TableSize(size) : 0);

    pool->name      = name;
    pool->type      = NODE_TYPE_POOL;
    pool->priority  = priority;
    pool->memType   = memType;
    pool->allocate  = AllocateBlock;
    pool->release   = ReleaseBlock;
    pool->sizeOf    = BlockSize;
    pool->available = FreeBytes;
    pool->hasSmall  = smallPages;
    pool->space     = size - record;
    // The heap counts positions from the start of the block, where the record lies. So no free
    // block has position 0, which marks an empty list.
    pool->heap.AddArea(start + record, pool->space);
    // Comes last: once listed, the pool can get requests and needs all its fields.
    AddQueue(&_ExecBase.memoryPools, pool);
    return pool;
}

const void* VisitFreeBlocks(T_MEM_POOL* record, void (*function)(const void* start, size_t size, void* data), void* data)
{
    T_ENGINE_POOL*  pool = EnginePool(record);
    std::lock_guard lock(pool->lock);
    // The function runs under the pool's lock and must not allocate from this pool or release into
    // it, or it would wait for itself.
    return pool->heap.VisitFreeBlocks([=](const void* start, size_t size) { function(start, size, data); });
}

uint32_t CountPoolFreeBlocks(T_MEM_POOL* record)
{
    T_ENGINE_POOL* pool = EnginePool(record);
    // Empty pages would otherwise be missing from the count of free blocks.
    pool->small.ReturnEmptyPages();
    std::lock_guard lock(pool->lock);
    return pool->heap.CountFreeBlocks();
}
