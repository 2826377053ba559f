// Finds, splits and merges blocks of memory: the inside of the engine's pools. Free blocks lie in lists by size,
// bit maps find a list that fits, and neighbours merge at once, so that every call takes constant time.
// Takes no lock.
#pragma once

#include <cstddef>
#include <cstdint>

struct T_HEAP_BLOCK;

class cBlockHeap
{
public:
    // The area lies between base and end, which are at most 16 GB apart. All begin on a multiple of 16 bytes.
    cBlockHeap(void* base, void* end) : m_base(static_cast<uint8_t*>(base)), m_end(static_cast<uint8_t*>(end)) {}
    void AddArea(void* start, size_t size);

    // 16-byte aligned; null when no free block is large enough. The 4 bytes before the address are the caller's.
    void* Alloc(size_t size, bool bestFit);

    // The distance from the base is a multiple of alignment. Aligned blocks of (alignment - 8) bytes leave no gap.
    void* AllocAligned(size_t size, size_t alignment);

    void Free(void* address);

    // Tells a block that was freed twice, as long as nothing else was made of it.
    static bool IsFree(const void* address);

    uint32_t CountFreeBlocks() const { return m_freeBlocks; }

    // Calls function(start, size) for every free block. Returns null, or the first block that was written over.
    template <class Function>
    const void* VisitFreeBlocks(Function function) const;

private:
    static constexpr uint32_t ROWS    = 27;     // each for sizes from one power of two to the next
    static constexpr uint32_t COLUMNS = 32;     // each for an equal part of its row

    struct T_PLACE
    {
        uint32_t row, column;
    };
    static T_PLACE  PlaceOf(uint32_t units);
    static uint32_t RoundToPlace(uint32_t units);

    T_HEAP_BLOCK* At(uint32_t position) const;
    uint32_t      PositionOf(const T_HEAP_BLOCK* block) const;
    void          Insert(T_HEAP_BLOCK* block, uint32_t units);
    void          Remove(T_HEAP_BLOCK* block);
    T_HEAP_BLOCK* FindFrom(T_PLACE place) const;
    T_HEAP_BLOCK* FindInList(uint32_t first, uint32_t units) const;
    T_HEAP_BLOCK* Find(uint32_t units, bool bestFit) const;
    void*         Take(T_HEAP_BLOCK* block, uint32_t skipped, uint32_t units);
    bool          IsSound(const T_HEAP_BLOCK* block) const;

    uint8_t* m_base;
    uint8_t* m_end;
    uint32_t m_freeBlocks = 0;
    uint32_t m_usedRows   = 0;                  // a bit for each row that has free blocks,
    uint32_t m_usedColumns[ROWS] = {};          // and for each list in it
    uint32_t m_first[ROWS][COLUMNS] = {};       // positions; 0 for an empty list
};

// The front of every block. It ends on a multiple of 16 bytes, where the caller's memory begins.
struct T_HEAP_BLOCK
{
    uint32_t extent;        // units of 16 bytes, above the two flags
    uint32_t word;          // the caller's while in use, FREE_MARK in a free block
    uint32_t next, prev;    // positions in the list; only in a free block, whose last 4 bytes repeat its units
};

template <class Function>
const void* cBlockHeap::VisitFreeBlocks(Function function) const
{
    uint32_t left = m_freeBlocks;
    for (const auto& row : m_first)
    {
        for (uint32_t position : row)
        {
            for (; position != 0; position = At(position)->next)
            {
                const T_HEAP_BLOCK* block = At(position);
                if (left-- == 0 || !IsSound(block))
                    return block;
                function(block, size_t{block->extent >> 2} * 16);
            }
        }
    }
    return nullptr;
}
