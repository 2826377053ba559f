/*
 * Serves the engine's allocations from the host heap. A request is rounded up and gets 16 bytes in
 * front, the last 4 of which hold the size that GetMemSize reads back. The memory type makes no
 * difference here, so FreeMem and FreeMemType release the same blocks.
 */
#include "exec/memory.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

#include "exec/exec_base.h"

constexpr size_t SMALLEST_REQUEST = 16;
constexpr size_t BLOCK_ALIGNMENT  = 16;
constexpr size_t SIZE_WORD        = sizeof(uint32_t);

// Every block, wherever it comes from, has its size word right before it.
static uint32_t* SizeWordOf(void* address)
{
    return static_cast<uint32_t*>(address) - 1;
}

static size_t RoundRequest(size_t size)
{
    // At least 16 bytes, then up to a multiple of 4: 3 gives 16, 17 gives 20.
    return (std::max(size, SMALLEST_REQUEST) + SIZE_WORD - 1) & ~(SIZE_WORD - 1);
}

static void* AllocHostHeap(size_t size)
{
    // The size word needs only 4 bytes in front, but a full 16 keep the alignment of malloc's
    // block.
    char* block = static_cast<char*>(malloc(size + BLOCK_ALIGNMENT));
    if (!block)
        return nullptr;
    void* address        = block + BLOCK_ALIGNMENT;
    *SizeWordOf(address) = static_cast<uint32_t>(size + SIZE_WORD);
    return address;
}

static void FreeHostHeap(void* address)
{
    free(static_cast<char*>(address) - BLOCK_ALIGNMENT);
}

void* AllocMemType(uint16_t, size_t size)
{
    return AllocHostHeap(RoundRequest(size));
}

void* AllocMem(size_t size)
{
    return AllocMemType(_ExecBase.currentMemType, size);
}

void* AllocMemC(size_t size)
{
    void* address = AllocMem(size);
    if (address)
        memset(address, 0, RoundRequest(size));
    return address;
}

void FreeMem(void* address)
{
    if (address)
        FreeHostHeap(address);
}

void FreeMemType(uint16_t, void* address)
{
    FreeMem(address);
}

uint32_t GetMemSize(const void* address)
{
    // Gives 24 for a request of 17. The address must come from these allocators and must not be
    // null.
    return *SizeWordOf(const_cast<void*>(address));
}

void CopyMem(const void* source, void* destination, size_t length)
{
    memmove(destination, source, length);
}

void* cPoolObject::operator new(size_t size)
{
    return AllocMem(size);
}

void cPoolObject::operator delete(void* address)
{
    FreeMem(address);
}
