#include "exec/Platform/main_thread.h"

#include <mutex>
#include <thread>

#include "exec/hooks.h"
#include "host/threads/clock.h"
#include "host/threads/threads.h"

T_MAIN_LOOP       MainLoop;
T_DEVICE_REQUESTS DeviceRequests;

namespace
{
constexpr int32_t  NOT_SERVED   = -1;
constexpr uint32_t LONGEST_WAIT = 10'000;       // milliseconds

// Static objects are made before main, on the thread that runs it.
const std::thread::id mainThread = std::this_thread::get_id();

// One kind of request. The result is written before the argument is taken away, which tells the caller.
struct T_REQUEST
{
    std::mutex           caller;                    // held by the task that asks: two may do so at the same time
    std::atomic<int32_t> argument = NOT_SERVED;     // NOT_SERVED when nothing is asked
    std::atomic<int32_t> result   = NOT_SERVED;
};
T_REQUEST resetRequest;
T_REQUEST testRequest;

int32_t ResetDevice(int32_t screen)
{
    return DeviceRequests.reset ? DeviceRequests.reset(screen) : NOT_SERVED;
}

int32_t TestDevice(int32_t)
{
    return DeviceRequests.test ? DeviceRequests.test() : NOT_SERVED;
}

void Serve(T_REQUEST* request, int32_t (*function)(int32_t))
{
    const int32_t argument = request->argument;
    if (argument == NOT_SERVED)
        return;
    request->result   = function(argument);
    request->argument = NOT_SERVED;
}

int32_t Ask(T_REQUEST* request, int32_t argument, int32_t (*function)(int32_t))
{
    if (MainLoop.starting || IsMainThread())
        return function(argument);

    const std::lock_guard turn(request->caller);
    request->result      = NOT_SERVED;
    request->argument    = argument;
    const uint32_t start = GetHostMilliseconds();
    while (request->argument != NOT_SERVED)
    {
        if (GetHostMilliseconds() - start > LONGEST_WAIT)
            return NOT_SERVED;
        HostSleep(1);
    }
    return request->result;
}
}

void RequestQuit()
{
    MainLoop.running = 0;
}

int32_t RequestDeviceReset(int32_t screen)
{
    return Ask(&resetRequest, screen, ResetDevice);
}

int32_t RequestDeviceTest()
{
    return Ask(&testRequest, 0, TestDevice);
}

void ServeMainThreadRequests()
{
    Serve(&resetRequest, ResetDevice);
    Serve(&testRequest, TestDevice);
}

bool IsMainThread()
{
    return std::this_thread::get_id() == mainThread;
}
