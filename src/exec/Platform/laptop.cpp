/*
 * Keeps the latest battery and network state of the host for getters that never touch a file.
 * InitLaptopStatus looks for the battery once and starts a task, which reads the status files
 * every second and stores the results in atomics. KillLaptopStatus clears the running flag and
 * waits for the done flag before it removes the task. The folder names are written only before the
 * task starts, so they need no lock.
 */
#include "exec/Platform/laptop.h"

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <string>
#include <vector>

#include "exec/Platform/main_thread.h"
#include "exec/Platform/task.h"
#include "host/files/files.h"

namespace
{
constexpr char     SUPPLIES[] = "sys\\class\\power_supply\\";
constexpr char     ADAPTERS[] = "sys\\class\\net\\";
constexpr char     WIRELESS[] = "proc\\net\\wireless";
constexpr uint32_t POLL_TIME  = 1000;       // milliseconds
constexpr uint32_t STEP       = 20;         // milliseconds after which a stop is noticed
constexpr uint32_t HOUR       = 3600;       // seconds

// The values hold from the start until the first poll: power source unknown, an adapter present,
// everything else 0.
struct T_LAPTOP_STATUS
{
    std::atomic<uint32_t> running;
    std::atomic<uint32_t> done;
    std::atomic<uint32_t> percent;
    std::atomic<uint32_t> powerSource = POWER_UNKNOWN;
    std::atomic<uint32_t> secondsLeft;
    std::atomic<uint32_t> signal;
    std::atomic<uint32_t> hasAdapter = 1;
    std::atomic<uint32_t> connected;
};
T_LAPTOP_STATUS status;
std::string     root;                       // of the status files
std::string     battery;                    // its folder; empty without one
t_Task          pollTask;

// The host's status files tell a size that isn't theirs: whatever comes is the text.
std::string ReadStatusFile(const std::string& path)
{
    // Longer files are cut at this size. A file that can't be opened gives an empty text, which
    // the callers take as "not there".
    char         text[2048];
    T_HOST_FILE* file = OpenHostFile((root + path).c_str(), FileMode::Read);
    if (!file)
        return {};
    const size_t size = ReadHostFile(file, text, sizeof(text));
    CloseHostFile(file);
    return std::string(text, size);
}

uint32_t ReadNumber(const char* name)
{
    // A missing file gives 0, and the line's end stops the conversion: "-1500000" becomes 1500000.
    return static_cast<uint32_t>(labs(strtol(ReadStatusFile(battery + name).c_str(), nullptr, 10)));      // some currents have a sign
}

// Takes the first supply that fits. The texts end with a line break, hence the comparison of
// beginnings only. The folder keeps its last backslash, so that a file's name can be appended.
std::string FindBattery()
{
    std::vector<T_FILE_INFO> supplies;
    ListFolder((root + SUPPLIES).c_str(), &supplies);
    for (const T_FILE_INFO& supply : supplies)
    {
        const std::string folder   = SUPPLIES + supply.name + "\\";
        const bool        isOfAPad = ReadStatusFile(folder + "scope").starts_with("Device");
        if (ReadStatusFile(folder + "type").starts_with("Battery") && !isOfAPad && !ReadStatusFile(folder + "capacity").empty())
            return folder;
    }
    return {};
}

// A battery tells its energy and power, or its charge and current.
uint32_t ReadSecondsLeft()
{
    // The second pair is tried when either number of the first is 0 or missing. Energy 30,000,000
    // at power 15,000,000 gives 7200 seconds; the product with HOUR needs 64 bits.
    for (const auto& [store, flow] : {std::pair{"energy_now", "power_now"}, {"charge_now", "current_now"}})
        if (const uint32_t rate = ReadNumber(flow), left = ReadNumber(store); rate && left)
            return static_cast<uint32_t>(uint64_t{left} * HOUR / rate);
    return 0;
}

void ReadBattery()
{
    if (battery.empty())
        return;
    status.percent     = std::min(ReadNumber("capacity"), 100u);
    status.secondsLeft = ReadSecondsLeft();
    // Any other state, such as charging or full, counts as mains.
    status.powerSource = ReadStatusFile(battery + "status").starts_with("Discharging") ? POWER_BATTERY : POWER_MAINS;
}

bool IsAnyAdapterUp()
{
    std::vector<T_FILE_INFO> adapters;
    ListFolder((root + ADAPTERS).c_str(), &adapters);
    // "lo" is the loopback, which leads to no other machine.
    return std::any_of(adapters.begin(), adapters.end(), [](const T_FILE_INFO& adapter)
                       { return adapter.name != "lo" && ReadStatusFile(ADAPTERS + adapter.name + "\\operstate").starts_with("up"); });
}

// Two lines of headings, then one an adapter: "wlan0: 0000   54.  -56. ...", the second number its quality of 70.
void ReadWireless()
{
    constexpr uint32_t BEST = 70;

    const std::string text    = ReadStatusFile(WIRELESS);
    const size_t      colon   = text.find(':');
    uint32_t          quality = 0;
    // Only the first adapter's line is read. In the example above, %*x skips the 0000 and %u stops
    // at the dot after 54, which makes 54 * 100 / 70 = 77 percent.
    if (colon != std::string::npos)
        sscanf(text.c_str() + colon + 1, "%*x %u", &quality);
    status.signal     = std::min(quality * 100 / BEST, 100u);
    status.connected  = quality > 0;
    // Without a wireless link, a cable that is up still counts.
    status.hasAdapter = quality > 0 || IsAnyAdapterUp();
}

uint32_t LaptopPollTask(void*)
{
    // Starts at POLL_TIME so that the first pass reads at once; after that, 50 steps of 20
    // milliseconds lie between two readings.
    for (uint32_t waited = POLL_TIME; status.running; waited += STEP)
    {
        if (waited >= POLL_TIME)
        {
            ReadBattery();
            ReadWireless();
            waited = 0;
        }
        ESleep(STEP);
    }
    // The task's last access to the status, as KillLaptopStatus goes on from here.
    status.done = 1;
    return 0;
}
}

void InitLaptopStatus(const char* rootFolder)
{
    // Atomics can't be copied, so the status is built anew in place. This also clears done from an
    // earlier run; the poll task must not be running.
    std::construct_at(&status);
    root    = rootFolder;
    battery = FindBattery();
    if (battery.empty() && ReadStatusFile(WIRELESS).empty())
        return;
    // Set before the task exists: its loop would otherwise end at once.
    status.running = 1;
    pollTask.name  = "LaptopPollTask";
    if (!CreateTask(&pollTask, LaptopPollTask, nullptr, 0, nullptr, TASK_PRIORITY_BACKGROUND))
        status.running = 0;
}

void KillLaptopStatus()
{
    // Also the way out when no task was started, where done would never be set.
    if (!status.running)
        return;
    status.running = 0;
    while (!status.done)
        ESleep(1);
    KillTask(&pollTask);
}

bool     IsLaptop() { return !battery.empty(); }
uint32_t GetBatteryPercent() { return status.percent; }
uint32_t GetPowerSource() { return status.powerSource; }
uint32_t GetBatteryTimeLeft() { return status.secondsLeft; }
bool     HasWirelessAdapter() { return status.hasAdapter != 0; }
bool     IsWirelessConnected() { return status.connected != 0; }
uint32_t GetWirelessSignal() { return status.signal; }
