/*
 * Keeps one pool of fixed size and hands out sample memory as shared pointers whose deleters
 * return it to that pool. InitSoundMemory comes first; while there is no pool, each request yields
 * null, just as when the pool is full.
 */
#include "sound/sound_memory.h"

#include <atomic>

#include "exec/core/log.h"
#include "exec/memory/memory.h"
#include "exec/memory/memory_pool.h"
#include "host/memory/memory.h"
#include "host/process/process.h"

constexpr uint64_t SMALLEST_POOL = 64 << 10;        // holds the pool's own record

static T_MEM_POOL* s_pool;
static uint64_t    s_size;

static std::atomic<bool> s_fullReported;

void InitSoundMemory(uint64_t size)
{
    s_fullReported = false;
    void* block = size >= SMALLEST_POOL ? AllocHostBlock(size) : nullptr;
    if (!block)
        return;
    s_pool = NewMemPool(block, MEM_SOUND, size, "Sound Ram", 0, false);
    s_size = size;
}

void KillSoundMemory()
{
    if (!s_pool)
        return;
    // The pool's record stands at the start of its own block, so s_pool is also the address to
    // free.
    SubNode(s_pool);
    FreeHostBlock(s_pool, s_size);
    s_pool = nullptr;
}

std::shared_ptr<uint8_t> TakeSoundMemory(uint32_t size)
{
    void* address = s_pool ? s_pool->allocate(s_pool, size) : nullptr;
    if (!address)
        return nullptr;
    // The deleter reads s_pool when it runs, so the last owner must let go before KillSoundMemory.
    return {static_cast<uint8_t*>(address), [](uint8_t* block) { s_pool->release(s_pool, block); }};
}

// Every truck asks for its samples: the user hears of it once.
void ReportFullSoundMemory(const char* sample)
{
    myprintf(0, "No more Sound Ram for %s !!", sample);
    // exchange returns the old value, so of several tasks just one shows the box.
    if (!s_fullReported.exchange(true))
        ShowMessageBox("Sound Ram", "There is no room left for all sounds, so some will be missing.\n\nThe launcher's \"Sound Ram\" or "
                       "the option -SOUND_MEM gives them more.", MessageButtons::Ok, MessageIcon::Warning);
}
