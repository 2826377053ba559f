// One pool of engine memory. All pools are listed in "Memory free list", and a request goes to those of its memory
// type in that order. The list doesn't change while several threads run.
#pragma once

#include <cstddef>
#include <cstdint>

#include "exec/list.h"

struct T_MEM_POOL : t_Node
{
    void* (*allocate)(T_MEM_POOL* pool, size_t size);           // null when there is no room
    void (*release)(T_MEM_POOL* pool, void* address);
    uint64_t (*available)(T_MEM_POOL* pool);                    // free bytes
    uint8_t* base;
    uint8_t* end;
    uint16_t memType;
};

// Makes a pool of a block of memory, which begins with the pool's record. A shared pool lets several threads
// allocate at the same time, for some memory that they keep apart.
T_MEM_POOL* NewMemPool(void* block, uint16_t memType, size_t size, const char* name, int16_t priority, bool shared);

// Calls function(start, size, data) for the free blocks. Returns null, or the first one that was written over.
const void* VisitFreeBlocks(T_MEM_POOL* pool, void (*function)(const void* start, size_t size, void* data), void* data);
uint32_t    CountPoolFreeBlocks(T_MEM_POOL* pool);
