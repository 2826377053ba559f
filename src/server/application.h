// What all parts of the server program share. Atomic fields are touched by the timer thread too; the others are set before it
// starts, or belong to the main thread.
#pragma once

#include <atomic>
#include <cstdint>
#include <list>
#include <memory>
#include <mutex>
#include <string>

#include "server/console/console_client.h"
#include "server/core/master_browser.h"
#include "server/core/timer_thread.h"
#include "server/launch_manager/launch_manager.h"
#include "server/options.h"
#include "server/server_windows.h"

// The outside service, as the settings dialog shows it.
struct T_OUTSIDE_SERVICE
{
    std::string address           = "127.0.0.1";
    std::string listeningAddress  = "0.0.0.0";
    std::string port              = "4307";
    std::string latestVersion     = "1.0";
    std::string hoursOfInactivity = "12";
};

struct MarvaneApp
{
    std::atomic<ServerRunMode> mode = ModeNone;
    MarvaneOptions             options;
    uint16_t                   basePort        = 5656;      // each network mode listens at its own distance from it
    std::string                recordsDatabase = "records";

    // --- The service: the network server, or in a console the outside one
    std::recursive_mutex         serviceLock;               // of start and stop
    bool                         serviceRunning = false;    // started from here; under that lock
    std::atomic<int32_t>         serviceStatus  = 0;        // the outside one's last answer; SERVICE_RUNS is the only one that is known
    std::unique_ptr<cServerRole> role;                      // of the master browser or the launch client
    cMasterBrowser               network;

    // --- The venue
    std::unique_ptr<cLaunchManager> launchManager;          // in its modes

    // --- The console
    cServerConsole       console;
    T_OUTSIDE_SERVICE    service;
    std::atomic<int32_t> usersOnline   = 0;
    std::atomic<int64_t> lastAlert     = 0;                 // seconds since 1970, of the last mail
    std::list<cWorker>   questions;                         // the operator's, to a service that may be slow: the window goes on

    // --- What is shown
    std::unique_ptr<cServerWindows> windows;                // null while nothing is
    std::atomic<bool>               inTray       = false;
    std::atomic<bool>               firstRefresh = true;
    TimerThread                     timer;
};
