/*
 * Brings the engine's subsystems up in a fixed order and takes them down again, around the global
 * record _ExecBase. InitExec sets the base lists and the memory pool first, because later steps
 * allocate from it, and marks the engine as running at its very end. KillExec does nothing without
 * that mark; it releases the subsystems, reports what is still allocated and closes the allocator
 * after the last text is freed. The fault hook stands apart and can be set at any time.
 */
#include "exec/exec_base.h"

#include <cstdio>
#include <cstring>

#include "exec/Platform/load_queue.h"
#include "exec/Platform/time.h"
#include "exec/core/log.h"
#include "exec/file/digest.h"
#include "exec/file/file.h"
#include "exec/language/language.h"
#include "exec/memory/memory.h"
#include "exec/memory/memory_debug.h"
#include "exec/script/script.h"

T_EXEC_BASE _ExecBase;

constexpr uint16_t LIST_TYPE_ANCHOR = 1;
constexpr uint16_t LIST_TYPE_POOLS  = 6;
constexpr uint16_t LIST_TYPE_LOCKS  = 7;

// The lists are valid, and empty, from program start.
static const bool s_listsReady = []
{
    InitList(&_ExecBase.anchor, "Anchor", nullptr, LIST_TYPE_ANCHOR);
    InitList(&_ExecBase.semaphores, "Semaphore", nullptr, LIST_TYPE_LOCKS);
    InitList(&_ExecBase.memoryPools, "Memory free list", nullptr, LIST_TYPE_POOLS);
    for (t_List* list : T_LISTS{&_ExecBase.taskWait, &_ExecBase.taskReady, &_ExecBase.backgroundTasks, &_ExecBase.userTimes,
                                &_ExecBase.userValues, &_ExecBase.languages})
        InitSimpleList(list);
    return true;
}();

// Set after a complete start, so KillExec after a failed InitExec returns at once.
static bool     s_isRunning;
static uint64_t s_memoryAtStart;        // bytes of the main pool, with what stays there until its end

// --- Start

static void SetInstallationKey(const char* systemPath)
{
    // At most eight hex digits, which fit the buffer with their terminator. The same spelling of
    // the path gives the same key.
    snprintf(_ExecBase.installationKey, sizeof(_ExecBase.installationKey), "%x", Crc32(systemPath, strlen(systemPath)));
}

// The anchor must be empty and ready before the first AddList, which enters each list there. The
// list of pools is not initialised again here, just hung into the anchor.
static void InitBaseLists()
{
    InitList(&_ExecBase.anchor, "Anchor", nullptr, LIST_TYPE_ANCHOR);
    InitList(&_ExecBase.semaphores, "Semaphore", nullptr, LIST_TYPE_LOCKS);
    AddList(&_ExecBase.userTimes, "UserTime", nullptr, 0);
    AddList(&_ExecBase.userValues, "UserData", nullptr, 0);
    AddList(&_ExecBase.languages, "Languages", FreeLanguage, 0);
    AddTail(&_ExecBase.anchor, &_ExecBase.memoryPools);
}

static uint64_t GetMemoryInUse()
{
    return TotalMemType(MEM_MAIN) - AvailableMem(MEM_MAIN);
}

static bool InitMemory(const T_EXEC_INIT* options)
{
    constexpr uint64_t SMALLEST_TRY = 0x2000000;

    // Each failure halves the main pool but not the debug memory: a request of 100 MB is tried
    // with 100 and 50, then given up, as 25 lies below 32 MB. A smaller request still gets one
    // try.
    uint64_t size = options->mainMemory;
    do
    {
        if (_InitAlloc(size, options->debugMemory, options->hostHeap != 0))
            return true;
        size /= 2;
    } while (size >= SMALLEST_TRY);

    ENGINE_FAULT("InitExec: Fatal error. Cannot initialise memory system.");
    return false;
}

static void InitLanguages(uint16_t language)
{
    myprintf(3, "InitExec: Init languages.");
    // Stored before InitUnits, which loads the words of the current language.
    _ExecBase.language = static_cast<uint8_t>(language);
    InstallLangs();
    InitUnits();
    SetCurrentLanguage(static_cast<uint8_t>(language));
}

static void LogMemorySizes(const T_EXEC_INIT* options)
{
    // Each text needs its own buffer, since one call of myprintf reads both.
    char mainSize[64];
    char debugSize[64];
    myprintf(3, "InitExec: Allocated %s main ram, %s debug ram.", MemUnit(options->mainMemory, mainSize),
             MemUnit(options->debugMemory, debugSize));
}

bool InitExec(const T_EXEC_INIT* options)
{
    // These two flags are cleared whatever the options ask for.
    _ExecBase.memoryFlags = options->memoryFlags & ~(MEM_CALL_STACKS | MEM_READY);
    _ExecBase.capture     = options->capture;
    SetInstallationKey(options->systemPath);
    SetLogFolder(options->logPath);
    InitBaseLists();
    if (!InitMemory(options))
        return false;

    InitLog(options->logMode);
    _ExecBase.debugLevel = options->debugLevel;
    if ((_ExecBase.memoryFlags & MEM_CHECK) && !_ExecBase.checkTablesActive)
        myprintf(1, "InitExec: No debug ram, allocations are not recorded.");
    AllocString(&_ExecBase.mapFile, options->mapFile);
    // Measured after the map file's name is allocated. KillExec frees that name after its report,
    // so it must be part of the starting figure or it would be reported as a leak.
    s_memoryAtStart = GetMemoryInUse();
    InitTasks();
    InitResources(options->systemPath);
    myprintf(3, "InitExec: Init scripting system.");
    InitScripts();
    myprintf(3, "InitExec: Init Cryptographic system.");
    InitExecCrypto(&_ExecBase.crypto, MakePathFromResources("Auth")->text);
    InitLanguages(options->language);
    InitHighResTimer();
    InitSemaphore(&_ExecBase.control, "");
    LogMemorySizes(options);
    s_isRunning = true;
    return true;
}

// --- Stop

static void LogRemoval()
{
    T_DATE_TIME now;
    GetLocalDate(&now);
    myprintf(1, "Exec Remove %02d/%02d/%02d at %02d:%02d:%02d\n", now.month, now.day, now.year % 100, now.hour, now.minute, now.second);
}

static void ReportMemoryInUse()
{
    constexpr int64_t SIZE_WORD = sizeof(uint32_t);
    if (TotalMemType(MEM_MAIN) == 0)
        return;
    // The unsigned difference is read as signed, so less memory than at the start shows as
    // negative and not as a huge number.
    const int64_t inUse = GetMemoryInUse() - s_memoryAtStart;
    if (inUse > 0)
        myprintf(1, "Memory still allocated on release %d bytes", static_cast<int>(inUse - SIZE_WORD));
    else
        myprintf(2, "No memory leaks, no problem\n");
}

// The order matters: whatever owns pool memory goes before the report, and the pool itself goes
// last.
void KillExec()
{
    if (!s_isRunning)
        return;
    // Cleared first, so that a second call ends at the test above.
    s_isRunning = false;

    KillLoadQueues();
    KillHighResTimer();
    FreeCryptoKeys(&_ExecBase.crypto);
    LogRemoval();
    myprintf(3, "Removing: Resource systems\n");
    KillResources();
    myprintf(3, "Removing: Tasks");
    KillTasks();
    SubList(&_ExecBase.userTimes, sizeof(T_USER_TIME));
    SubList(&_ExecBase.userValues, sizeof(T_USER_VALUE));
    SubList(&_ExecBase.languages, sizeof(T_LANGUAGE));
    FreeUnits();
    FreeSemaphore(&_ExecBase.control);
    myprintf(3, "Removing: Log and Memory");
    ReportMemoryInUse();
    ReportMemLeaks();
    // Frees into the pool and so must come before KillAlloc.
    FreeString(&_ExecBase.mapFile);
    KillAlloc();
    myprintf(3, "Exec system removed");
}

// --- Faults

void SetExecErrorHook(T_ERROR_HOOK hook)
{
    _ExecBase.errorHook = hook;
}

uintptr_t ExecError(uint32_t module, uint32_t code, void* address)
{
    // Loaded once, so that the test and the call see the same hook even when another thread
    // changes it in between.
    const T_ERROR_HOOK hook = _ExecBase.errorHook;
    return hook ? hook(module, code, address) : 0;
}
