#include "exec/memory_pool.h"

#include <algorithm>
#include <mutex>
#include <new>

#include "exec/block_heap.h"
#include "exec/exec_base.h"

constexpr uint16_t NODE_TYPE_POOL = 6;
constexpr size_t   SIZE_WORD      = sizeof(uint32_t);

// A part of a pool with a lock of its own. The first lane owns the whole pool; the others get regions of it
// and serve the small blocks, so that threads seldom wait for each other.
struct T_LANE
{
    alignas(64) std::mutex lock;
    cBlockHeap heap;
    uint64_t   used = 0;        // bytes handed out, as the blocks' size words count them
};

constexpr uint32_t MAIN_LANE     = 0;
constexpr uint32_t LANES         = 4;               // a block's lane stands in the two low bits of its size word
constexpr size_t   SHARE_OF_POOL = 64;              // a region is this part of its pool,
constexpr size_t   LARGEST_REGION = 1024 * 1024;    // but no more than this
constexpr size_t   BLOCKS_A_REGION = 8;             // larger blocks come from the main lane

struct T_ENGINE_POOL : T_MEM_POOL
{
    T_ENGINE_POOL(uint8_t* start, uint8_t* stop)
        : lanes{{.heap{start, stop}}, {.heap{start, stop}}, {.heap{start, stop}}, {.heap{start, stop}}}
    {
        base = start;
        end  = stop;
    }

    T_LANE lanes[LANES];
    size_t regionSize;          // 0: everything comes from the main lane
};

static T_ENGINE_POOL* EnginePool(T_MEM_POOL* pool)
{
    return static_cast<T_ENGINE_POOL*>(pool);
}

static uint32_t& SizeWordOf(void* address)
{
    return static_cast<uint32_t*>(address)[-1];
}

// --- Allocation

// The lane's lock is held.
static void* AllocFrom(T_ENGINE_POOL* pool, uint32_t lane, size_t size)
{
    void* address = pool->lanes[lane].heap.Alloc(size, _ExecBase.fitMode != 0);
    if (!address)
        return nullptr;
    const uint32_t counted = static_cast<uint32_t>(size + SIZE_WORD);
    pool->lanes[lane].used += counted;
    SizeWordOf(address) = counted | lane;
    return address;
}

static bool AddRegion(T_ENGINE_POOL* pool, uint32_t lane)
{
    T_LANE&         main = pool->lanes[MAIN_LANE];
    std::lock_guard lock(main.lock);
    void*           region = main.heap.Alloc(pool->regionSize, false);
    if (region)
        pool->lanes[lane].heap.AddArea(region, pool->regionSize);
    return region != nullptr;
}

// A thread stays with its lane until it meets another one there.
static uint32_t LockLane(T_ENGINE_POOL* pool)
{
    static thread_local uint32_t s_lane = 1;
    if (!pool->lanes[s_lane].lock.try_lock())
    {
        s_lane = s_lane % (LANES - 1) + 1;
        pool->lanes[s_lane].lock.lock();
    }
    return s_lane;
}

static void* AllocSmall(T_ENGINE_POOL* pool, size_t size)
{
    const uint32_t  lane = LockLane(pool);
    std::lock_guard lock(pool->lanes[lane].lock, std::adopt_lock);
    void*           address = AllocFrom(pool, lane, size);
    return address || !AddRegion(pool, lane) ? address : AllocFrom(pool, lane, size);
}

static void* AllocateBlock(T_MEM_POOL* record, size_t size)
{
    T_ENGINE_POOL* pool = EnginePool(record);
    if (size * BLOCKS_A_REGION <= pool->regionSize)
    {
        if (void* address = AllocSmall(pool, size))
            return address;
    }

    // When the pool runs out, what the other lanes have left serves as well.
    for (uint32_t lane = MAIN_LANE; lane < LANES; ++lane)
    {
        std::lock_guard lock(pool->lanes[lane].lock);
        if (void* address = AllocFrom(pool, lane, size))
            return address;
    }
    return nullptr;
}

// --- Release

static void* TakeBack(T_ENGINE_POOL* pool, uint32_t lane, void* address, uint32_t counted)
{
    std::lock_guard lock(pool->lanes[lane].lock);
    if (cBlockHeap::IsFree(address))
        return nullptr;
    pool->lanes[lane].used -= counted;
    void* area = pool->lanes[lane].heap.Free(address);
    if (area && lane == MAIN_LANE)
        pool->lanes[lane].heap.AddArea(area, pool->end - static_cast<uint8_t*>(area));
    return area;
}

static void ReleaseBlock(T_MEM_POOL* record, void* address)
{
    T_ENGINE_POOL* pool   = EnginePool(record);
    const uint32_t word   = SizeWordOf(address);
    const uint32_t lane   = word & (LANES - 1);
    void*          region = TakeBack(pool, lane, address, word - lane);
    if (region && lane != MAIN_LANE)
        TakeBack(pool, MAIN_LANE, region, 0);
}

// --- The pool

template <class Function>
static void VisitLanes(T_MEM_POOL* pool, Function function)
{
    for (T_LANE& lane : EnginePool(pool)->lanes)
    {
        std::lock_guard lock(lane.lock);
        function(lane);
    }
}

static uint64_t FreeBytes(T_MEM_POOL* pool)
{
    uint64_t free = pool->end - pool->base - sizeof(T_ENGINE_POOL);
    VisitLanes(pool, [&](const T_LANE& lane) { free -= lane.used; });
    return free;
}

T_MEM_POOL* NewMemPool(void* block, uint16_t memType, size_t size, const char* name, int16_t priority, bool shared)
{
    uint8_t*       start = static_cast<uint8_t*>(block);
    T_ENGINE_POOL* pool  = new (block) T_ENGINE_POOL(start, start + size);
    pool->name           = name;
    pool->type           = NODE_TYPE_POOL;
    pool->priority       = priority;
    pool->memType        = memType;
    pool->allocate       = AllocateBlock;
    pool->release        = ReleaseBlock;
    pool->available      = FreeBytes;
    pool->regionSize     = shared ? std::min(size / SHARE_OF_POOL, LARGEST_REGION) : 0;
    pool->lanes[MAIN_LANE].heap.AddArea(start + sizeof(T_ENGINE_POOL), size - sizeof(T_ENGINE_POOL));
    AddQueue(&_ExecBase.memoryPools, pool);
    return pool;
}

const void* VisitFreeBlocks(T_MEM_POOL* pool, void (*function)(const void* start, size_t size, void* data), void* data)
{
    const void* damaged = nullptr;
    VisitLanes(pool, [&](const T_LANE& lane)
    {
        if (!damaged)
            damaged = lane.heap.VisitFreeBlocks([=](const void* start, size_t size) { function(start, size, data); });
    });
    return damaged;
}

uint32_t CountPoolFreeBlocks(T_MEM_POOL* pool)
{
    uint32_t count = 0;
    VisitLanes(pool, [&](const T_LANE& lane) { count += lane.heap.CountFreeBlocks(); });
    return count;
}
