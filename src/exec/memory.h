// Engine memory: a few large pools taken from the host at start-up, or the host heap itself.
// Blocks are 16-byte aligned. FreeMem finds the pool by the block's address.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>

constexpr uint16_t MEM_MAIN  = 0;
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

void* AllocMemType(uint16_t memType, size_t size);
void* AllocMem(size_t size);                // from the current memory type
void* AllocMemC(size_t size);               // the same, cleared
void  FreeMem(void* address);
void  FreeMemType(uint16_t memType, void* address);

uint64_t AvailableMem(uint16_t memType);
uint64_t TotalMemType(uint16_t memType);
uint32_t CountFreeBlocks(uint16_t memType);
uint32_t GetMemSize(const void* address);   // the size word: the rounded request plus 4

void     SetCurrentMemType(uint16_t memType);
void     SetMemFitMode(uint32_t mode);      // 0 first fit, 1 best fit
uint32_t GetAllocationDebugFlags();
void     ClearExecMemDebugMode();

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

// Base of the engine's classes: their objects come from the pools.
struct cPoolObject
{
    static void* operator new(size_t size);
    static void  operator delete(void* address);
    static void* operator new(size_t, void* place) { return place; }
    static void  operator delete(void*, void*) {}
};
