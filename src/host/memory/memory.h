// Large blocks for the engine's pools, and the host heap's tuning.
#pragma once

#include <cstddef>

// Once, at program start: keeps freed memory with the process, which the software renderer depends on.
void TuneHostHeap();
void TrimHostHeap();        // gives it back all the same: after a load, whose passing blocks no frame needs again

// Page-aligned and not touched yet. Null when the host refuses.
void* AllocHostBlock(size_t size);
void  FreeHostBlock(void* block, size_t size);

// For tests: larger blocks are refused. 0 lifts the limit.
void SetHostBlockLimit(size_t largest);
