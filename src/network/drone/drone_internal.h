// The parts of the drone link, as they see each other.
#pragma once

#include <atomic>
#include <cstdint>

// --- drone_commands.cpp
bool OpenDroneCommands(uint32_t address);
void CloseDroneCommands();
void QueueDroneConfiguration(const char* key, const char* value);
void QueueDroneControl(int32_t mode);
void QueueDroneFlightSettings();
void RequestDroneWatchdog();
void LandDrone();                               // returns when it must have heard that

// --- drone_link.cpp
void SetUpDrone();                              // it forgets its settings without its battery

// --- drone_streams.cpp: the bodies of the link's threads, which end soon after "running" is cleared
void ReceiveDroneNavigation(uint32_t address, const std::atomic<bool>& running);
void ReceiveDroneVideo(uint32_t address, const std::atomic<bool>& running);

constexpr uint32_t DRONE_THREAD_WAIT = 20;      // milliseconds for which they wait at a time
