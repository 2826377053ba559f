// Small blocks of a pool. They lie in pages of equal-sized slots, and all that describes them stands apart from
// them: giving a block back doesn't touch its memory, which is seldom in the cache by then.
#pragma once

#include <cstddef>
#include <cstdint>

#include "exec/memory/block_heap.h"
#include "exec/memory/brief_lock.h"

constexpr size_t LARGEST_SMALL_BLOCK = 16368;       // four of them fill a page

struct T_PAGE;

class cSmallBlocks
{
public:
    // The pages come from the heap, under its lock. The table has TableSize(size) bytes, cleared.
    cSmallBlocks(void* base, T_PAGE* table, cBlockHeap* heap, cBriefLock* heapLock)
        : m_base(static_cast<uint8_t*>(base)), m_pages(table), m_heap(heap), m_heapLock(heapLock) {}
    static size_t TableSize(size_t poolSize);       // bytes

    void*    Alloc(size_t size);                    // null when the heap has no page left
    bool     IsSmall(const void* address) const;    // the block is from here
    void     Free(void* address);
    uint32_t SizeOf(const void* address) const;     // as requested
    uint64_t GetUsed();                             // bytes, each block with its size word
    void     ReturnEmptyPages();                    // to the heap, where they merge

private:
    static constexpr uint32_t LISTS = 64;
    static constexpr uint32_t LANES = 4;

    // Threads seldom meet in a lane. A page belongs to the lane that took it, whoever frees its blocks.
    struct T_LANE
    {
        alignas(64) cBriefLock lock;
        T_PAGE*  pages[LISTS];      // with free slots, by the slots' size
        uint64_t used;
    };

    T_PAGE*  PageOf(const void* address) const;
    uint8_t* StartOf(const T_PAGE* page) const;
    uint32_t SlotOf(const void* address) const;
    T_LANE*  LockLane();
    bool     SetUpPage(T_PAGE* page, uint16_t slotSize);
    T_PAGE*  TakePage(uint16_t slotSize);
    T_PAGE*  NewPage(T_LANE* lane, uint32_t list);
    void     PutAside(T_LANE* lane, T_PAGE* page);

    uint8_t*    m_base;
    T_PAGE*     m_pages;
    cBlockHeap* m_heap;
    cBriefLock* m_heapLock;
    T_PAGE*     m_emptyPages = nullptr;     // for any lane and size; guarded by the heap's lock
    T_LANE      m_lanes[LANES] = {};
};
