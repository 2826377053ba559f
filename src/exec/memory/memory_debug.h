// What the memory flags add to every allocation and release: fill patterns, guard words, records of all blocks
// and a look at the free ones. For finding faults, not for playing.
#pragma once

#include <cstddef>
#include <cstdint>

#include "exec/memory/memory.h"

struct T_MEM_POOL;

constexpr uint32_t MEM_DEBUG_MODES = MEM_CHECK | MEM_FILL | MEM_STRICT | MEM_GUARD;

constexpr uint8_t MEM_FILL_NEW  = 0x11;
constexpr uint8_t MEM_FILL_FREE = 0xAA;

void  InitMemDebug();
void  KillMemDebug();                                   // before the debug pool goes
void* AllocDebugged(uint16_t memType, size_t size);     // null when no memory is left
void  FreeDebugged(T_MEM_POOL* pool, void* address);
void  ReportMemLeaks();                                 // to the log
uint32_t CountRecordedBlocks();                         // allocated and not yet released; 0 without MEM_CHECK
uint32_t GetRecordedSize(const void* sizeWord);         // the size word as it was; 0 for an unknown block

// The first pool of the type that has room. Null when none has.
void* AllocFromPools(uint16_t memType, size_t size);
