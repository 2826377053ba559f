// What the master browser asks of its two databases. Each call has a connection of its own, and waits.
#pragma once

#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "server/master_browser/db_connection.h"
#include "server/master_browser/profiles_map.h"

// Nothing when there is no such profile, or the database fails.
std::optional<T_PROFILE_FIGURES> LoadProfile(const T_DATABASE_SETTINGS& settings, const std::string& name);

struct T_CLAIMED_PROFILE
{
    std::string name;           // empty when no profile has the code
    int32_t     userId = 0;     // 0 when the directory has no such user
};

// The profile with that code becomes the user's.
T_CLAIMED_PROFILE ClaimProfile(const T_DATABASE_SETTINGS& settings, const std::string& userName, const std::string& code);

// Stores a race of different profiles, the winner first, and rates it: all or nothing. Gives the new ratings by database id.
std::map<int32_t, int32_t> RateRace(const T_DATABASE_SETTINGS& settings, std::span<const int32_t> profileIds);

int64_t ParseDecimal(std::string_view text);        // 0 for anything but one to ten digits
