#include "server/master_browser/profiles_map.h"

#include <cstring>
#include <mutex>

namespace
{
constexpr uint32_t RECORD_SIZE   = 2460;
constexpr uint32_t TIME_OFFSET   = 2456;
constexpr uint32_t RELOAD_PERIOD = 30 * 60'000;     // milliseconds

// Calls with the offset of each field but the time. What lies between them is zero.
void WalkFields(auto& profile, auto field)
{
    field(0, profile.name);
    field(128, profile.sessionId);
    field(132, profile.figures.databaseId);
    field(136, profile.figures.highScore);
    field(140, profile.figures.ranking);
    field(144, profile.figures.rating);
    field(148, profile.reserved);
}

T_PROFILE_RECORD ReadProfile(const uint8_t* record)
{
    T_PROFILE_RECORD profile;
    WalkFields(profile, [=](uint32_t offset, auto& value) { memcpy(&value, record + offset, sizeof(value)); });
    profile.name[sizeof(profile.name) - 1] = 0;
    return profile;
}

// Only what differs: each page that is written to goes to the disk again, and nearly every refresh changes nothing.
void WriteProfile(uint8_t* record, const T_PROFILE_RECORD& profile)
{
    WalkFields(profile, [=](uint32_t offset, const auto& value)
    {
        if (memcmp(record + offset, &value, sizeof(value)) != 0)
            memcpy(record + offset, &value, sizeof(value));
    });
}
}

cProfilesMapFile::cProfilesMapFile(uint32_t records) : cMapFile({"profiles", RECORD_SIZE, TIME_OFFSET}, records) {}

void cProfilesMapFile::MakeFree(uint8_t* record) const
{
    WriteProfile(record, {"na"});
}

std::string cProfilesMapFile::KeyOf(const uint8_t* record) const
{
    return ReadProfile(record).name;
}

bool cProfilesMapFile::Change(int32_t index, auto change)
{
    const std::lock_guard guard(*this);
    uint8_t*              record = UsedRecord(index);
    if (!record)
        return false;
    T_PROFILE_RECORD profile = ReadProfile(record);
    change(profile);
    WriteProfile(record, profile);
    return true;
}

int32_t cProfilesMapFile::FindProfileByName(const std::string& name)
{
    const std::lock_guard guard(*this);
    return Find(name);
}

std::optional<T_PROFILE_RECORD> cProfilesMapFile::GetProfile(int32_t index)
{
    const std::lock_guard guard(*this);
    const uint8_t*        record = UsedRecord(index);
    return record ? std::optional(ReadProfile(record)) : std::nullopt;
}

int32_t cProfilesMapFile::AddProfile(const std::string& name, const T_PROFILE_FIGURES& figures)
{
    const std::lock_guard guard(*this);
    const int32_t         index = FirstFree();
    if (index != NO_RECORD)
    {
        T_PROFILE_RECORD profile{.figures = figures};
        CopyNetText(profile.name, name);
        memset(Record(index), 0, RECORD_SIZE);
        WriteProfile(Record(index), profile);
        Stamp(Record(index));
    }
    return index;
}

bool cProfilesMapFile::RefreshProfile(int32_t index, uint32_t sessionId)
{
    return Change(index, [=](T_PROFILE_RECORD& profile) { profile.sessionId = int32_t(sessionId); });
}

void cProfilesMapFile::SetFigures(int32_t index, const T_PROFILE_FIGURES& figures)
{
    Change(index, [&](T_PROFILE_RECORD& profile) { profile.figures = figures, profile.reserved = 0; });
}

bool cProfilesMapFile::IsStale(int32_t index)
{
    const std::lock_guard guard(*this);
    const uint8_t*        record = UsedRecord(index);
    return record && AgeOf(record) > RELOAD_PERIOD;
}

void cProfilesMapFile::NoteReload(int32_t index)
{
    const std::lock_guard guard(*this);
    if (uint8_t* record = UsedRecord(index))
        Stamp(record);
}
