/*
 * Keeps fixed-size elements in a circular array, with one index for writing and one for reading.
 * Writers copy in at writeIndex and readers copy out, each moving its index on by one with
 * wrap-around. Equal indexes mean empty, so a ring of count slots holds at most count - 1 unread
 * elements. InitRBuffer must succeed before any element is copied.
 */
#include "exec/core/ring_buffer.h"

#include <cstring>
#include <mutex>

#include "exec/memory/memory.h"

// Rings carry a few hundred small elements a second: one lock serves them all.
static std::mutex s_ringLock;

static uint8_t* ElementAt(const T_RBUFFER* ring, uint32_t index)
{
    return ring->data + size_t{index} * ring->elementSize;
}

bool InitRBuffer(T_RBUFFER* ring, uint32_t count, uint32_t elementSize)
{
    *ring      = {.count = count, .elementSize = elementSize};
    ring->data = static_cast<uint8_t*>(AllocMemC(size_t{count} * elementSize));
    return ring->data != nullptr;
}

void FreeRBuffer(T_RBUFFER* ring)
{
    if (ring->data)
        FreeMem(ring->data);
    *ring = {};
}

void ClearRBuffer(T_RBUFFER* ring)
{
    std::lock_guard lock(s_ringLock);
    memset(ring->data, 0, size_t{ring->count} * ring->elementSize);
    ring->readIndex  = 0;
    ring->writeIndex = 0;
}

bool IsRBufferEmpty(const T_RBUFFER* ring)
{
    std::lock_guard lock(s_ringLock);
    return ring->readIndex == ring->writeIndex;
}

uint32_t RBufferNextFrom(const T_RBUFFER* ring, uint32_t index)
{
    // Takes no lock, because the functions below call it while they hold s_ringLock, which can't
    // be locked twice by one thread.
    return index + 1 < ring->count ? index + 1 : 0;
}

uint32_t RBufferPrevFrom(const T_RBUFFER* ring, uint32_t index)
{
    return index > 0 ? index - 1 : ring->count - 1;
}

uint32_t WriteToRBuffer(T_RBUFFER* ring, const void* element)
{
    std::lock_guard lock(s_ringLock);
    // With count 4, readIndex 0 and writeIndex 3, this fills slot 3; writeIndex wraps to 0, meets
    // readIndex and pushes it to 1, leaving slots 1 to 3 unread.
    memcpy(ElementAt(ring, ring->writeIndex), element, ring->elementSize);
    ring->writeIndex = RBufferNextFrom(ring, ring->writeIndex);

    // Equal indexes mean "empty", so a write that catches up with the reader drops the oldest element.
    if (ring->writeIndex == ring->readIndex)
        ring->readIndex = RBufferNextFrom(ring, ring->readIndex);
    return ring->writeIndex;
}

void ReadFromRBuffer(T_RBUFFER* ring, void* out, uint32_t index)
{
    std::lock_guard lock(s_ringLock);
    memcpy(out, ElementAt(ring, index), ring->elementSize);
    // Moves on by one from the old readIndex, whatever index was copied. Emptiness isn't tested
    // here, so the caller has to.
    ring->readIndex = RBufferNextFrom(ring, ring->readIndex);
}

bool TakeFromRBuffer(T_RBUFFER* ring, void* out)
{
    std::lock_guard lock(s_ringLock);
    // Test and copy share one lock, so no writer can drop or overwrite the element in between.
    if (ring->readIndex == ring->writeIndex)
        return false;
    memcpy(out, ElementAt(ring, ring->readIndex), ring->elementSize);
    ring->readIndex = RBufferNextFrom(ring, ring->readIndex);
    return true;
}
