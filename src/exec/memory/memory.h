// Engine memory: a few large pools taken from the host at start-up, or the host heap itself.
// Blocks are 16-byte aligned. FreeMem finds the pool by the block's address.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>

constexpr uint16_t MEM_MAIN  = 0;
constexpr uint16_t MEM_SOUND = 6;           // samples; there while the sound system runs
constexpr uint16_t MEM_DEBUG = 0xF000;      // the memory checks' own tables

enum T_MEM_FLAGS : uint32_t
{
    MEM_READY       = 0x01,
    MEM_THREAD_SAFE = 0x02,
    MEM_CHECK       = 0x04,     // record every allocation, walk the free lists
    MEM_CALL_STACKS = 0x08,     // always cleared at start
    MEM_FILL        = 0x10,     // 0x11 into new blocks, 0xAA into released ones
    MEM_STRICT      = 0x20,     // report double and null releases
    MEM_GUARD       = 0x40,     // guard words around every block
};

// What the error hook hears from module ERROR_MEMORY, with the block's size word as address.
enum T_MEM_ERROR : uint32_t
{
    MEM_ERROR_GUARD_BEFORE   = 1,   // written over
    MEM_ERROR_GUARD_BEHIND   = 2,
    MEM_ERROR_NOT_ALLOCATED  = 3,   // released all the same
    MEM_ERROR_FREE_BLOCK     = 4,   // written over
    MEM_ERROR_RECORDED_TWICE = 5,
    MEM_ERROR_SIZE           = 7,   // differs from the recorded one
};

// Null when no memory is left, which is reported.
void* AllocMemType(uint16_t memType, size_t size);
void* AllocMem(size_t size);                // from the current memory type
void* AllocMemC(size_t size);               // the same, cleared
void  FreeMem(void* address);

uint64_t AvailableMem(uint16_t memType);
uint64_t TotalMemType(uint16_t memType);
uint32_t CountFreeBlocks(uint16_t memType);
uint32_t GetMemSize(const void* address);   // the size word: the rounded request plus 4

// Stops in the assertion box at an allocation with this number, or with this address of its size word. -1 and
// null for none. Set before the engine's start; works while any of the memory checks is on.
void     SetMemTraps(int64_t allocationNumber, const void* block);

void     SetCurrentMemType(uint16_t memType);
void     SetMemFitMode(uint32_t mode);      // 0 first fit, 1 best fit
uint32_t GetAllocationDebugFlags();
void     ClearExecMemDebugMode();

// The engine's start and end. Until then, and with the host heap chosen, the host's own heap serves all requests.
bool _InitAlloc(uint64_t mainSize, uint64_t debugSize, bool hostHeap);
void KillAlloc();

void CopyMem(const void* source, void* destination, size_t length);     // the ranges may overlap

inline void FillMem(void* destination, size_t length, uint8_t value)
{
    memset(destination, value, length);
}

template <class T>
T* AllocRecord()
{
    return static_cast<T*>(AllocMemC(sizeof(T)));
}

// Base of the engine's classes: their objects come from the pools. "new" gives null when no memory is left.
struct cPoolObject
{
    static void* operator new(size_t size) noexcept;
    static void  operator delete(void* address);
    static void* operator new(size_t, void* place) noexcept { return place; }
    static void  operator delete(void*, void*) {}
};
