/*
 * Sets how the C library's heap grows and shrinks, and maps large blocks directly from the system,
 * apart from that heap.
 */
#include "host/memory/memory.h"

#include <malloc.h>
#include <sys/mman.h>

#include <atomic>

namespace
{
std::atomic<size_t> largestBlock;       // 0: no limit
}

void TuneHostHeap()
{
    constexpr int KEEP_ALL = 1 << 30;
    constexpr int GROW_BY  = 64 << 20;
    mallopt(M_TRIM_THRESHOLD, KEEP_ALL);
    mallopt(M_MMAP_THRESHOLD, KEEP_ALL);
    // The heap grows by 64 MiB more than asked, so that later requests need no system call.
    mallopt(M_TOP_PAD, GROW_BY);
    mallopt(M_ARENA_MAX, 1);        // a heap for each thread would keep what only that thread has freed
}

void TrimHostHeap()
{
    malloc_trim(0);
}

void* AllocHostBlock(size_t size)
{
    const size_t limit = largestBlock;
    if (size == 0 || (limit != 0 && size > limit))
        return nullptr;
    void* block = mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    // mmap reports failure with MAP_FAILED, which isn't null.
    return block == MAP_FAILED ? nullptr : block;
}

void FreeHostBlock(void* block, size_t size)
{
    // The size must be the one allocated, as nothing records it.
    if (block)
        munmap(block, size);
}

void SetHostBlockLimit(size_t largest)
{
    largestBlock = largest;
}
