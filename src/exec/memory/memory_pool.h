// One pool of engine memory. All pools are listed in "Memory free list", and a request goes to those of its memory
// type in that order. The list doesn't change while several threads run.
#pragma once

#include <cstddef>
#include <cstdint>

#include "exec/core/list.h"

struct T_MEM_POOL : t_Node
{
    void* (*allocate)(T_MEM_POOL* pool, size_t size);           // null when there is no room
    void (*release)(T_MEM_POOL* pool, void* address);
    uint32_t (*sizeOf)(T_MEM_POOL* pool, const void* address);  // the size word: the rounded request plus 4
    uint64_t (*available)(T_MEM_POOL* pool);                    // free bytes
    uint8_t* base;
    uint8_t* end;
    uint16_t memType;
};

// Makes a pool of a block of memory, which then begins with the pool's record and is cleared up to there.
// With pages for small blocks it is faster, above all for several threads at a time.
T_MEM_POOL* NewMemPool(void* block, uint16_t memType, size_t size, const char* name, int16_t priority, bool smallPages);

// Calls function(start, size, data) for the free blocks. Returns null, or the first one that was written over.
const void* VisitFreeBlocks(T_MEM_POOL* pool, void (*function)(const void* start, size_t size, void* data), void* data);
uint32_t    CountPoolFreeBlocks(T_MEM_POOL* pool);
