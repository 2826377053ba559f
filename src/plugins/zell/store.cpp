/*
 * Keeps the list of best times and the drivers' records in order, and turns the whole store into
 * bytes of a tool setup and back. The Transfer functions name the fields once, and T_WRITING and
 * T_READING answer the same calls, so the order of those calls is the stored layout. SaveStore
 * puts the version in front, and ReadStore goes on only if it matches. A load that fails at any
 * point gives a store of usual values.
 */
#include "plugins/zell/store.h"

#include <algorithm>
#include <tuple>

#include "exec/exec.h"
#include "game/players/kept_file.h"
#include "intuition/application/tool_setup.h"
#include "tools/frame/tool.h"

namespace zell
{
constexpr char     SETUP_NAME[] = "AppZellDrivers";
// Must change whenever a Transfer function, or the length of a range table, changes: the bytes
// carry no field names, so old data would be read into the wrong fields.
constexpr uint32_t VERSION      = 2;

void T_STORE::AddTime(const T_BEST_TIME& time)
{
    // Laps and play mode belong to the kind, so a driver's 3 laps and 5 laps on one level are two
    // entries. The tie holds references and copies no strings.
    const auto kind   = [](const T_BEST_TIME& of) { return std::tie(of.level, of.driver, of.playMode, of.laps); };
    const auto before = std::ranges::find(bestTimes, kind(time), kind);
    if (before == bestTimes.end())
        bestTimes.push_back(time);
    else
        before->time = std::min(before->time, time.time);
    // One order for all kinds together. Being stable, it leaves whoever had a time first ahead of
    // a later equal one.
    std::ranges::stable_sort(bestTimes, {}, &T_BEST_TIME::time);
}

void T_STORE::Rename(const std::string& driver, const std::string& name)
{
    // The record moves to its new key without a copy, replacing one that is already there. For a
    // driver without a record the handle is empty, and only the times below are renamed.
    if (auto record = drivers.extract(driver))
        drivers[name] = std::move(record.mapped());
    for (T_BEST_TIME& time : bestTimes)
        if (time.driver == driver)
            time.driver = name;
}

// --- The stored form. One Transfer for each record both reads and writes it.

namespace
{
struct T_WRITING
{
    cRecordWriter bytes;

    void Number(uint32_t& value) { bytes.Write(value); }
    // The range matters to reading alone; it is taken here so that Transfer can make the same call
    // on both streams.
    void Number(int32_t& value, const T_RANGE&) { bytes.Write(value); }
    void Text(std::string& text) { bytes.Text(text); }

    template <class T>
    void Entries(std::map<std::string, T>& entries)
    {
        bytes.Write(static_cast<uint32_t>(entries.size()));
        for (auto& [name, entry] : entries)
        {
            bytes.Text(name);
            // Transfer is declared further down and is found through the namespace that it shares
            // with the stream type, so the two must stay together.
            Transfer(*this, entry);
        }
    }

    template <class T>
    void Entries(std::vector<T>& entries)
    {
        bytes.Write(static_cast<uint32_t>(entries.size()));
        for (T& entry : entries)
            Transfer(*this, entry);
    }
};

struct T_READING
{
    cByteReader bytes;

    void Number(uint32_t& value) { value = bytes.Read<uint32_t>(); }
    // A number outside its range is pulled to the nearer end: a skill stored as 500 becomes 128,
    // as its range is 1 to 128.
    void Number(int32_t& value, const T_RANGE& range) { value = std::clamp(bytes.Read<int32_t>(), range.least, range.most); }
    void Text(std::string& text) { text = ReadCountedText(bytes); }

    template <class T>
    void Entries(std::map<std::string, T>& entries)
    {
        // The loop also ends once the reader is no longer good, so a count larger than the data
        // doesn't go on adding entries.
        for (uint32_t count = bytes.Read<uint32_t>(); count > 0 && bytes.Good(); --count)
            Transfer(*this, entries[ReadCountedText(bytes)]);
    }

    template <class T>
    void Entries(std::vector<T>& entries)
    {
        for (uint32_t count = bytes.Read<uint32_t>(); count > 0 && bytes.Good(); --count)
            Transfer(*this, entries.emplace_back());
    }
};

// No count is stored: the length of the range table is the number of values.
template <const auto& RANGES>
void Transfer(auto& stream, T_VALUES<RANGES>& values)
{
    for (size_t i = 0; i < values.size(); ++i)
        stream.Number(values[i], RANGES[i]);
}

void Transfer(auto& stream, T_COUNTERS& counters)
{
    for (uint32_t* number : {&counters.races, &counters.wins, &counters.points})
        stream.Number(*number);
}

void Transfer(auto& stream, T_DRIVER& driver)
{
    Transfer(stream, driver.choices);
    stream.Entries(driver.tunings);
    stream.Entries(driver.counters);
}

void Transfer(auto& stream, T_BEST_TIME& best)
{
    stream.Text(best.level);
    stream.Text(best.driver);
    for (uint32_t* number : {&best.time, &best.playMode, &best.laps})
        stream.Number(*number);
}

void Transfer(auto& stream, T_STORE& store)
{
    Transfer(stream, store.gamma);
    stream.Entries(store.drivers);
    stream.Entries(store.bestTimes);
    stream.Text(store.controls);
}
}

static bool ReadStore(T_STORE* store)
{
    T_TOOL_SETUP* setup = LoadToolSetup(SETUP_NAME, 0);
    if (!setup)
        return false;
    T_READING  stream{{setup->config, setup->configSize}};
    const bool isKnown = stream.bytes.Read<uint32_t>() == VERSION;
    if (isKnown)
        Transfer(stream, *store);
    // Released only after the last read, since the stream was set on this resource's bytes.
    RemoveResource(setup);
    return isKnown && stream.bytes.Good();
}

T_STORE LoadStore()
{
    T_STORE store;
    if (ReadStore(&store))
        return store;
    // Also reached when there is no setup yet or its version differs. What was read up to a
    // failure is dropped with the local store.
    Game_KeepDamagedSetup(SETUP_NAME);
    return {};
}

bool SaveStore(const T_STORE& store)
{
    // Counts as success, so that SaveZell shows no notice about it.
    if (_ApplicationBase.locked)
        return true;
    T_TOOL_SETUP* setup = LoadOrOpenToolSetup(SETUP_NAME);
    if (!setup)
        return false;
    // Transfer takes its fields by non-const reference, because reading fills them; writing
    // therefore needs a copy of the const store.
    T_STORE   written = store;
    T_WRITING stream;
    stream.bytes.Write(VERSION);
    Transfer(stream, written);
    WriteToolConfig(setup, stream.bytes.Data(), stream.bytes.Size());
    const bool saved = SaveResource(setup);
    RemoveResource(setup);
    return saved;
}
}
