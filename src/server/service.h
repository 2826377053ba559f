// The service of a run mode: the network server, or for a console the outside program that two scripts start and stop.
#pragma once

#include <cstdint>

struct MarvaneApp;

enum T_SERVICE_RESULT : int32_t
{
    SERVICE_STOPPED         = 0,        // the outside one
    SERVICE_STARTED         = 1,
    SERVICE_ALREADY_RUNNING = 2,
    SERVICE_NOT_RUNNING     = 3,        // or the network server was stopped
    SERVICE_RESTARTED       = 4,        // the network server
    SERVICE_FAILED          = -50,      // a script, the console or a restart
    SERVICE_NOT_STARTED     = -53,      // the network server, or the mode has no service
};

uint16_t GetServicePort(const MarvaneApp& app);

T_SERVICE_RESULT StartService(MarvaneApp& app);
T_SERVICE_RESULT StopService(MarvaneApp& app);
T_SERVICE_RESULT RestartService(MarvaneApp& app);
