// Battery and wireless state of a laptop, read now and then by a task of its own.
#pragma once

#include <cstdint>

constexpr uint32_t POWER_BATTERY = 0;
constexpr uint32_t POWER_MAINS   = 1;
constexpr uint32_t POWER_UNKNOWN = 255;

void InitLaptopStatus(const char* rootFolder = "C:\\");     // below which the host has its status files
void KillLaptopStatus();

bool     IsLaptop();                // it has a battery
uint32_t GetBatteryPercent();
uint32_t GetPowerSource();          // POWER_
uint32_t GetBatteryTimeLeft();      // seconds; 0 when not known
bool     HasWirelessAdapter();      // or a cable: false when nothing leads to a network
bool     IsWirelessConnected();
uint32_t GetWirelessSignal();       // percent; 0 when not known
