// The file "profiles": the figures of each profile that has been seen, copied from the records database. With it, players whom the
// server knows go on playing while the database is away.
#pragma once

#include "network/session/session_info.h"
#include "server/master_browser/map_file.h"

struct T_PROFILE_FIGURES
{
    int32_t databaseId = 0;     // ProfileID
    int32_t highScore  = 0;
    int32_t ranking    = 0;
    int32_t rating     = 0;
};

struct T_PROFILE_RECORD
{
    char              name[NET_TEXT_SIZE]{};
    int32_t           sessionId = -1;
    T_PROFILE_FIGURES figures;
    uint32_t          reserved  = 0;

    static constexpr T_MAP_LAYOUT LAYOUT = {.file = "profiles", .recordSize = 2460, .timeOffset = 2456};

    static void WalkFields(auto& profile, auto field)
    {
        field(0, profile.name);
        field(128, profile.sessionId);
        field(132, profile.figures.databaseId);
        field(136, profile.figures.highScore);
        field(140, profile.figures.ranking);
        field(144, profile.figures.rating);
        field(148, profile.reserved);
    }

    static T_PROFILE_RECORD Free() { return {"na"}; }
    std::string             Key() const { return name; }
};

class cProfilesMapFile : public cRecordFile<T_PROFILE_RECORD>
{
public:
    explicit cProfilesMapFile(uint32_t records = MAP_RECORDS) : cRecordFile(records) {}

    int32_t                         FindProfileByName(const std::string& name);     // case counts
    std::optional<T_PROFILE_RECORD> GetProfile(int32_t index) { return Get(index); }
    int32_t                         AddProfile(const std::string& name, const T_PROFILE_FIGURES& figures);      // NO_RECORD when full
    bool                            RefreshProfile(int32_t index, uint32_t sessionId);      // false for a record that isn't used
    void                            SetFigures(int32_t index, const T_PROFILE_FIGURES& figures);

    // Figures are good for 30 minutes from the last attempt to load them.
    bool IsStale(int32_t index);
    void NoteReload(int32_t index);
};
