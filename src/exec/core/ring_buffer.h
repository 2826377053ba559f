// A fixed ring of equal-sized elements: the queue behind keys, mouse events and gauges.
#pragma once

#include <cstdint>

struct T_RBUFFER
{
    uint32_t writeIndex;    // element that the next write fills
    uint32_t readIndex;     // oldest element not yet read; equal to writeIndex when empty
    uint32_t count;         // elements in the ring
    uint32_t elementSize;   // bytes
    uint8_t* data;          // count * elementSize bytes, owned
};

bool     InitRBuffer(T_RBUFFER* ring, uint32_t count, uint32_t elementSize);
void     FreeRBuffer(T_RBUFFER* ring);
void     ClearRBuffer(T_RBUFFER* ring);
bool     IsRBufferEmpty(const T_RBUFFER* ring);
uint32_t RBufferNextFrom(const T_RBUFFER* ring, uint32_t index);
uint32_t RBufferPrevFrom(const T_RBUFFER* ring, uint32_t index);

// Never refuses: a full ring drops its oldest element. Returns the new write index.
uint32_t WriteToRBuffer(T_RBUFFER* ring, const void* element);
void     ReadFromRBuffer(T_RBUFFER* ring, void* out, uint32_t index);

// The oldest element not yet read; false when there is none. For a reader on another thread than the writer's.
bool     TakeFromRBuffer(T_RBUFFER* ring, void* out);
