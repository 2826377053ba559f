/*
 * Builds a small imitation of the system's power and wireless files in a folder and checks what
 * the laptop status makes of them. StartOnMachineWith writes the files and starts the status on
 * that folder; the test then reads the values and calls KillLaptopStatus before another machine is
 * built.
 */
#include "exec/Platform/laptop.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <thread>

#include "host/files/files.h"
#include "support/exec_scope.h"

using T_FILES = std::map<std::string, std::string>;

static void StartOnMachineWith(const T_FILES& files)
{
    const std::filesystem::path root = std::filesystem::current_path() / "machine";
    std::filesystem::remove_all(root);
    for (const auto& [name, text] : files)
    {
        // Names that begin with "proc" lie directly under the root, the others among the power
        // supplies.
        const std::filesystem::path path = root / (name.starts_with("proc") ? "" : "sys/class/power_supply") / name;
        std::filesystem::create_directories(path.parent_path());
        std::ofstream(path) << text << '\n';
    }
    InitLaptopStatus((ToEnginePath(root.c_str()) + '\\').c_str());
}

TEST(Laptop, ReadsEitherKindOfBatteryAndTheSignal)
{
    const cExecScope exec;
    // Both batteries last two hours: 30000000 / 15000000 and 3000000 / 1500000 are 2, which makes
    // 7200 seconds. The sign of the current is dropped.
    for (T_FILES files : {T_FILES{{"BAT0/energy_now", "30000000"}, {"BAT0/power_now", "15000000"}},
                          T_FILES{{"BAT0/charge_now", "3000000"}, {"BAT0/current_now", "-1500000"}}})
    {
        files.insert({{"AC/type", "Mains"}, {"BAT0/type", "Battery"}, {"BAT0/capacity", "61"}, {"BAT0/status", "Discharging"},
                      {"proc/net/wireless", "Inter-| sta-|\n face | tus |\nwlan0: 0000   35.  -56."}});
        StartOnMachineWith(files);
        // The values may arrive after the start has returned, so the test waits for the wireless
        // link, for 20,000 sleeps of a millisecond at most.
        for (int waited = 0; !IsWirelessConnected() && waited < 20'000; ++waited)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        EXPECT_EQ(std::tuple(IsLaptop(), GetBatteryPercent(), GetPowerSource(), GetBatteryTimeLeft(), GetWirelessSignal()),
                  std::tuple(true, 61u, POWER_BATTERY, 7200u, 50u));
        KillLaptopStatus();
    }
}

TEST(Laptop, APadsBatteryMakesNone)
{
    const cExecScope exec;
    // The scope "Device" marks a battery that powers an accessory and not the machine, so its 40
    // percent must not count.
    StartOnMachineWith({{"pad/type", "Battery"}, {"pad/scope", "Device"}, {"pad/capacity", "40"}});
    EXPECT_EQ(std::tuple(IsLaptop(), GetPowerSource(), HasWirelessAdapter()), std::tuple(false, POWER_UNKNOWN, true));
    KillLaptopStatus();
}
