// What the main loop shares with the modules below it: the running flag, the requests that only the main thread
// can serve, and the times that the tools and the motion blur read.
#pragma once

#include <atomic>
#include <cstdint>

// Asks the engine to stop: the loops end after their current pass.
void RequestQuit();

struct T_MAIN_LOOP
{
    std::atomic<uint32_t> running;          // cleared by RequestQuit
    std::atomic<uint32_t> starting;         // set during the start sequence: requests run on the calling thread
    std::atomic<uint32_t> displaySleep;     // milliseconds between two display passes
    std::atomic<uint32_t> lastFrameTime;    // microseconds between the last two control passes
    std::atomic<uint32_t> lastControlTime;  // microseconds of the last control pass
    std::atomic<uint32_t> displayFrameTime; // microseconds between the last two display passes
    std::atomic<uint32_t> stopSingleLoop;   // ends a pass of the single-thread loop early
    std::atomic<uint32_t> controlSwitch;    // bit 0: the control handlers run
    std::atomic<uint32_t> windowActive;     // the main window has the focus
};
extern T_MAIN_LOOP MainLoop;

// Each returns the call's result, or -1 when the main thread did not serve it within 10 seconds.
int32_t RequestDeviceReset(int32_t screen);
int32_t RequestDeviceTest();

// Called by the main thread once a pass; also while it waits for the tasks to end.
void ServeMainThreadRequests();
bool IsMainThread();
