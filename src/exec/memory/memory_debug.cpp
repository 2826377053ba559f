/*
 * Surrounds the pools' allocations and releases with the checks that the memory flags ask for. An
 * allocation looks over the free blocks, takes a block with room for guard words and records it; a
 * release goes the other way, from the record over the guards to the fill pattern and the pool.
 * Both run inside a cDebugCall, which holds the memory manager's lock and collects what they find.
 * Records are keyed by the address of the size word, not by the caller's address. InitMemDebug has
 * to run after the debug pool was made, and KillMemDebug before it goes.
 */
#include "exec/memory/memory_debug.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <memory>
#include <new>
#include <string>
#include <unordered_map>
#include <vector>

#include "exec/core/log.h"
#include "exec/exec_base.h"
#include "exec/memory/block_heap.h"
#include "exec/memory/memory.h"
#include "exec/memory/memory_pool.h"
#include "host/threads/threads.h"

namespace
{
// --- Findings: noted while the lock is held, reported after it

struct T_FINDING
{
    std::string text;       // for the assertion box and the log; may be empty
    uint32_t    code;       // a T_MEM_ERROR for the error hook, or 0
    void*       block;
};

// One debugged call at a time. What it finds is reported once others can go on: a box may stand for minutes.
class cDebugCall
{
public:
    // Without a mutex the calls run unlocked; _InitAlloc sets up the semaphore just for
    // MEM_THREAD_SAFE.
    cDebugCall()
    {
        if (_ExecBase.memoryManager.mutex)
            LockHostMutex(_ExecBase.memoryManager.mutex, UINT32_MAX, nullptr);
    }
    // Runs on every way out, so an early return also unlocks and then reports what was noted
    // before it.
    ~cDebugCall()
    {
        if (_ExecBase.memoryManager.mutex)
            UnlockHostMutex(_ExecBase.memoryManager.mutex);
        for (const T_FINDING& finding : m_findings)
        {
            if (!finding.text.empty())
                ENGINE_FAULT("%s", finding.text.c_str());
            if (finding.code != 0)
                ExecError(ERROR_MEMORY, finding.code, finding.block);
        }
    }
    cDebugCall(const cDebugCall&) = delete;
    cDebugCall& operator=(const cDebugCall&) = delete;

    void Note(const char* text, uint32_t code = 0, void* block = nullptr) { m_findings.push_back({text, code, block}); }

private:
    std::vector<T_FINDING> m_findings;
};

bool HasMode(T_MEM_FLAGS flag)
{
    return (_ExecBase.memoryFlags & flag) != 0;
}

// --- Blocks

// A guarded block begins with this inside the pool's block and ends with one more guard word.
struct T_GUARDED
{
    // Exactly 16 bytes, which keeps the caller's memory aligned. The size word comes last, so that
    // it lies right before that memory as in an unguarded block.
    uint64_t unused;
    uint32_t guard;
    uint32_t sizeWord;
};
constexpr uint32_t GUARD_WORD = 0x58575655;     // "UVWX"

uint32_t* SizeWordOf(void* address)
{
    return static_cast<uint32_t*>(address) - 1;
}

size_t SizeOf(void* address)
{
    return *SizeWordOf(address) - sizeof(uint32_t);
}

// For a size of 24 the size word becomes 28 and the end guard lies 24 bytes behind the returned
// address. The pool's own size word, before the front, counts the guards too: 24 + 20 + 4 = 48.
void* AddGuards(void* block, size_t size)
{
    T_GUARDED* front = static_cast<T_GUARDED*>(block);
    *front           = {.guard = GUARD_WORD, .sizeWord = static_cast<uint32_t>(size + sizeof(uint32_t))};
    memcpy(reinterpret_cast<uint8_t*>(front + 1) + size, &GUARD_WORD, sizeof(GUARD_WORD));
    return front + 1;
}

// Needs a correct size word to find the end guard. While recording, RemoveRecord has already put
// that word right.
bool AreGuardsIntact(void* address, cDebugCall* call)
{
    if (static_cast<T_GUARDED*>(address)[-1].guard != GUARD_WORD)
    {
        call->Note("FreeMem: Start Header corrupted.", MEM_ERROR_GUARD_BEFORE, SizeWordOf(address));
        return false;
    }
    if (memcmp(static_cast<uint8_t*>(address) + SizeOf(address), &GUARD_WORD, sizeof(GUARD_WORD)) != 0)
    {
        call->Note("FreeMem: End Header corrupted.", MEM_ERROR_GUARD_BEHIND, SizeWordOf(address));
        return false;
    }
    return true;
}

// --- Records of the blocks in use

struct T_MEM_CHECK
{
    uint32_t number;        // of the allocation
    uint32_t size;          // the size word
};

// In the debug pool: recording a block never allocates from the pool that is being watched.
template <class T>
struct cDebugAllocator
{
    using value_type = T;

    cDebugAllocator() = default;
    // The map turns the allocator into one for its own node type, which needs this conversion.
    template <class Other>
    cDebugAllocator(const cDebugAllocator<Other>&) {}

    T* allocate(size_t count)
    {
        void* block = AllocFromPools(MEM_DEBUG, count * sizeof(T));
        // A container expects an exception rather than null; Record catches it.
        if (!block)
            throw std::bad_alloc();
        return static_cast<T*>(block);
    }
    // FreeMem finds the debug pool by the address, and that pool's type keeps the release out of
    // the checks.
    void deallocate(T* block, size_t) { FreeMem(block); }
    bool operator==(const cDebugAllocator&) const { return true; }
};

using T_MEM_CHECKS = std::unordered_map<void*, T_MEM_CHECK, std::hash<void*>, std::equal_to<void*>,
                                        cDebugAllocator<std::pair<void* const, T_MEM_CHECK>>>;
std::unique_ptr<T_MEM_CHECKS> s_checks;

uint32_t    s_allocations;
// Wider than the counter, so that -1 equals no allocation number.
int64_t     s_trappedNumber = -1;
const void* s_trappedBlock;
const void* s_damagedBlock;     // the last one reported

// The table can outlive the recording: ClearExecMemDebugMode and a failed Record clear just the
// flag.
bool IsRecording()
{
    return s_checks && _ExecBase.checkTablesActive;
}

void Record(void* address, cDebugCall* call)
{
    uint32_t* block = SizeWordOf(address);
    try
    {
        // An address that is still in the table means that its release was missed; the new record
        // replaces the old one.
        const bool isNew = s_checks->insert_or_assign(block, T_MEM_CHECK{s_allocations, *block}).second;
        if (!isNew)
            call->Note("", MEM_ERROR_RECORDED_TWICE, block);
    }
    catch (const std::bad_alloc&)
    {
        // Without this record the others are worth nothing: the block would count as never allocated.
        call->Note("Could not find mem check node");
        _ExecBase.checkTablesActive = 0;
    }
}

// False when the block must stay: it was never allocated, or it is free already.
bool RemoveRecord(void* address, cDebugCall* call)
{
    uint32_t*  block = SizeWordOf(address);
    const auto entry = s_checks->find(block);
    if (entry == s_checks->end())
    {
        call->Note("", MEM_ERROR_NOT_ALLOCATED, block);
        return false;
    }
    // The recorded size wins, because the end guard's place and the length of the fill are worked
    // out from this word, and without guards the pool's count of used bytes as well.
    if (entry->second.size != *block)
    {
        call->Note("", MEM_ERROR_SIZE, block);
        *block = entry->second.size;
    }
    s_checks->erase(entry);
    return true;
}

void CheckAllMem(cDebugCall* call)
{
    for (T_MEM_POOL* pool : _ExecBase.memoryPools)
    {
        if (pool->memType != MEM_MAIN)
            continue;
        // The function does nothing: the walk is made for its result, the first damaged block.
        const void* damaged = VisitFreeBlocks(pool, [](const void*, size_t, void*) {}, nullptr);
        // Damage stays in the pool and would turn up at every call, so the same block isn't
        // reported twice in a row.
        if (damaged && damaged != s_damagedBlock)
            call->Note("Memory patch, block corrupted", MEM_ERROR_FREE_BLOCK, const_cast<void*>(damaged));
        s_damagedBlock = damaged;
    }
}
}

// --- Calls of the allocator

void InitMemDebug()
{
    // The traps are left alone, since they are set before the start.
    s_allocations  = 0;
    s_damagedBlock = nullptr;
    // Without a debug pool there is no table, and the other checks work without records.
    if (_ExecBase.checkTablesActive)
        s_checks = std::make_unique<T_MEM_CHECKS>();
}

void KillMemDebug()
{
    s_checks.reset();
}

void SetMemTraps(int64_t allocationNumber, const void* block)
{
    s_trappedNumber = allocationNumber;
    s_trappedBlock  = block;
}

static void* AllocChecked(uint16_t memType, size_t size)
{
    cDebugCall call;
    // Looked at before the pool takes a block, while the damage can still be seen. With the look
    // after each release, it must have happened between two calls.
    if (HasMode(MEM_CHECK))
        CheckAllMem(&call);
    // Counted before the pool is asked, so failed allocations use up a number too.
    if (++s_allocations == s_trappedNumber)
        call.Note(FormatText("Alloc N°: 0x%x done here", s_allocations));

    // 16 bytes in front and 4 behind. LARGEST_REQUEST leaves 256 bytes for such additions, so the
    // pool's size word can't overflow.
    const size_t guards  = HasMode(MEM_GUARD) ? sizeof(T_GUARDED) + sizeof(GUARD_WORD) : 0;
    void*        address = AllocFromPools(memType, size + guards);
    if (!address)
        return nullptr;
    if (guards != 0)
        address = AddGuards(address, size);
    if (IsRecording())
        Record(address, &call);
    // Compared after the guards were added: the trap means the size word that the caller's address
    // leads to.
    if (SizeWordOf(address) == s_trappedBlock)
        call.Note(FormatText("Alloc adr: 0x%lx done here", reinterpret_cast<uintptr_t>(s_trappedBlock)));
    return address;
}

void* AllocDebugged(uint16_t memType, size_t size)
{
    // The fill comes after the lock is released, as no other thread knows the block yet.
    void* address = AllocChecked(memType, size);
    if (address && HasMode(MEM_FILL))
        memset(address, MEM_FILL_NEW, size);
    return address;
}

void FreeDebugged(T_MEM_POOL* pool, void* address)
{
    cDebugCall call;
    // A second release ends here while recording, because the first one took the record away.
    if (IsRecording() && !RemoveRecord(address, &call))
        return;

    // The pool knows a guarded block by its front, 16 bytes before the caller's address.
    void* block = HasMode(MEM_GUARD) ? static_cast<T_GUARDED*>(address) - 1 : address;
    // Must come before the guards and the fill: a free block's memory holds the heap's links,
    // which the fill would destroy.
    if (cBlockHeap::IsFree(block))
    {
        if (HasMode(MEM_STRICT))
            call.Note(FormatText("FreeMem: Address %lx already free.\n", reinterpret_cast<uintptr_t>(SizeWordOf(address))));
        return;
    }
    // A block with a broken guard isn't given back to the pool.
    if (HasMode(MEM_GUARD) && !AreGuardsIntact(address, &call))
        return;

    // Filled before the release, since the heap then writes its links and the block's size into
    // the same memory.
    if (HasMode(MEM_FILL))
        memset(address, MEM_FILL_FREE, SizeOf(address));
    pool->release(pool, block);
    if (HasMode(MEM_CHECK))
        CheckAllMem(&call);
}

// --- Leaks

static void ReportLeak(const void* block, const T_MEM_CHECK& check)
{
    // Counted from the size word, so 4 bytes of it and the caller's first 12 are shown. The
    // smallest request has 16, so this stays inside the block.
    constexpr int SHOWN_BYTES = 16;
    myprintf(1, "Mem addr not freed : 0x%lx , len : 0x%x, ID : 0x%x", reinterpret_cast<uintptr_t>(block), check.size, check.number);

    const int8_t* bytes = static_cast<const int8_t*>(block);
    std::string   numbers;
    std::string   characters;
    for (int i = 0; i < SHOWN_BYTES; ++i)
    {
        numbers += FormatText("%x ", bytes[i]);
        // Bytes from 0x80 on are negative as int8_t and become dots, like control characters.
        characters += bytes[i] >= ' ' ? static_cast<char>(bytes[i]) : '.';
    }
    myprintf(1, "%s%s", numbers.c_str(), characters.c_str());
}

void ReportMemLeaks()
{
    // Takes no lock, so no other thread may allocate or release during the report.
    if (!IsRecording())
        return;

    // In the order of their allocation. The map file's name is still needed.
    std::vector<std::pair<void*, T_MEM_CHECK>> leaks;
    for (const auto& [block, check] : *s_checks)
    {
        if (!_ExecBase.mapFile.text || block != SizeWordOf(_ExecBase.mapFile.text))
            leaks.emplace_back(block, check);
    }
    // The table has no order of its own; the allocation numbers give one.
    std::sort(leaks.begin(), leaks.end(), [](const auto& a, const auto& b) { return a.second.number < b.second.number; });
    for (const auto& [block, check] : leaks)
        ReportLeak(block, check);
}

uint32_t CountRecordedBlocks()
{
    // The same lock that a debugged call holds, so the table can't change while it is read.
    const cSemaphoreLock lock(&_ExecBase.memoryManager);
    return IsRecording() ? static_cast<uint32_t>(s_checks->size()) : 0;
}

uint32_t GetRecordedSize(const void* sizeWord)
{
    const cSemaphoreLock lock(&_ExecBase.memoryManager);
    if (!IsRecording())
        return 0;
    // The cast just fits the key's type; the lookup compares addresses and writes nothing.
    const auto entry = s_checks->find(static_cast<uint32_t*>(const_cast<void*>(sizeWord)));
    return entry == s_checks->end() ? 0 : entry->second.size;
}
