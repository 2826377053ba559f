// Starting and stopping the engine's base, and its one global record.
#pragma once

#include <atomic>
#include <cstdint>

#include "exec/Platform/task.h"
#include "exec/core/handler.h"
#include "exec/core/list.h"
#include "exec/core/text.h"
#include "exec/file/crypt.h"
#include "exec/resource/resource.h"

struct T_LANGUAGE;
struct T_MEM_POOL;
struct T_USER_TIME;
struct T_USER_VALUE;

// The address checker sees nothing of what happens inside the pools.
#ifdef HVN_ADDRESS_CHECKER
constexpr bool ADDRESS_CHECKER = true;
#else
constexpr bool ADDRESS_CHECKER = false;
#endif

// The start-up options: defaults, then the launcher's settings, then the command line.
struct T_EXEC_INIT
{
    uint64_t    mainMemory;             // bytes
    uint64_t    debugMemory;            // bytes
    uint32_t    debugLevel;             // highest log level written
    uint32_t    memoryFlags;            // T_MEM_FLAGS
    uint16_t    language;
    uint16_t    logMode;                // 0 no log file, 1 append, 2 a new one
    uint16_t    hostHeap = ADDRESS_CHECKER;     // engine memory from the host heap
    uint32_t    capture;                // the control task steps once a displayed frame and never waits
    char        logPath[512];
    char        systemPath[512];        // the root folder, ends in "\"
    char        mapFile[512];
    uint64_t    soundMemory;            // bytes
    uint32_t    showLogo = 1;
    char        screenMode[64];         // "800x600x16,0"; after the comma 1 for a window
    char        userName[64];
    char        session[64];
    const char* fileToOpen;
    int32_t     shaderMode = -1;        // 0 none, 1, 2; -1 keeps the display's choice
    uint32_t    multiTask = 1;
    uint32_t    presentationInterval;
    uint16_t    adapter;
    uint16_t    adapterDevice;
    int16_t     width;
    int16_t     height;
    uint32_t    antiAliasing;           // samples
    uint32_t    soundDevice;
    uint32_t    motionSeatType;         // 0 none, 1 UDP, 2 Force Dynamics, 3 D-BOX, 4 platform, 5 custom
    uint32_t    motionSeatId = 0xFEBABECE;
    char        motionSeatHost[64] = "127.0.0.1";
    uint16_t    motionSeatPort = 4123;
    uint8_t     windowed;
    uint8_t     stereo;
};

using T_ERROR_HOOK = uintptr_t (*)(uint32_t module, uint32_t code, void* address);

enum T_ERROR_MODULE : uint32_t
{
    ERROR_MEMORY = 9,       // code: a T_MEM_ERROR
    ERROR_LIST   = 11,      // code 1 broken links
};

// What is done of a frame that is being filmed: the control task takes one step for each.
enum T_CAPTURE_STEP : uint32_t { CAPTURE_FREE, CAPTURE_STEPPED, CAPTURE_DRAWING };

struct T_EXEC_BASE
{
    uint8_t  language;              // index of the current one
    char     thousandsSeparator;
    uint8_t  dateOrder;
    uint8_t  ordinalRule;

    t_List                      anchor;         // "Anchor": every list made with AddList
    t_List                      taskWait;
    t_List                      taskReady;
    T_LIST_OF<t_BackgroundTask> backgroundTasks;
    t_List                      semaphores;
    T_LIST_OF<T_MEM_POOL>       memoryPools;    // "Memory free list"
    T_LIST_OF<T_USER_TIME>      userTimes;
    T_LIST_OF<T_USER_VALUE>     userValues;
    T_LIST_OF<T_LANGUAGE>       languages;

    t_Semaphore memoryManager;      // held by every call of the allocator while the memory checks are on
    t_Semaphore tasks;
    t_Semaphore display;            // held during every display pass
    t_Semaphore control;            // held during every control pass

    t_Task   mainTask;              // "System Base"
    t_Task*  currentTask;
    uint32_t processors = 1;

    std::atomic<T_ERROR_HOOK> errorHook;
    std::atomic<t_List*>      errorList;
    std::atomic<t_Handler*>   handlerRefreshed;     // being refreshed
    std::atomic<t_Handler*>   lastHandler;          // refreshed last

    uint16_t currentMemType;
    uint8_t  checkTablesActive;
    uint8_t  hostHeap = 1;          // until the pools exist, and when the options ask for it
    uint32_t memoryFlags;
    uint32_t fitMode;

    uint32_t capture;
    std::atomic<uint32_t> controlPassDone;          // T_CAPTURE_STEP
    std::atomic<uint32_t> controlTaskPeriod;        // ControlTaskPeriod, milliseconds

    uint32_t debugLevel;
    uint32_t logMode;
    char     logFolder[520];        // ends in "\", or empty
    STRING   mapFile;
    char     installationKey[16];   // check sum of the system path, before every named lock
    char     internalName[64];      // of the program
    char     productName[64];
    uint32_t programVersion;        // major << 24 | minor << 16 | build << 8 | revision

    T_EXEC_CRYPTO       crypto;
};
extern T_EXEC_BASE _ExecBase;

bool InitExec(const T_EXEC_INIT* options);
void KillExec();

void      SetExecErrorHook(T_ERROR_HOOK hook);
uintptr_t ExecError(uint32_t module, uint32_t code, void* address);

void PlaySystemSound(uint32_t kind);
