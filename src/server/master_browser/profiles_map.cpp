/*
 * Keeps profiles' figures in the shared table and reads a record's time as that of the last load
 * attempt: Add sets it and NoteReload renews it, while a new session or new figures leave it
 * alone.
 */
#include "server/master_browser/profiles_map.h"

constexpr uint32_t RELOAD_PERIOD = 30 * 60'000;     // milliseconds

int32_t cProfilesMapFile::FindProfileByName(const std::string& name)
{
    const std::lock_guard guard(*this);
    return Find(name);
}

int32_t cProfilesMapFile::AddProfile(const std::string& name, const T_PROFILE_FIGURES& figures)
{
    T_PROFILE_RECORD profile{.figures = figures};
    CopyNetText(profile.name, name);
    return Add(profile);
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
    // An age of exactly 30 minutes isn't stale yet, and a free record never is.
    return UsedRecord(index) && AgeOf(index) > RELOAD_PERIOD;
}

void cProfilesMapFile::NoteReload(int32_t index)
{
    const std::lock_guard guard(*this);
    if (UsedRecord(index))
        Stamp(index);
}
