// What reading and writing the venue's files agree on.
#pragma once

#include <cstdint>
#include <string>

constexpr uint32_t VENUE_CRYPT_MODE = 2;
constexpr char     VENUE_LOGS[]     = "Logs";

struct T_VENUE_FILE
{
    const char* path;
    const char* section;
    bool        mayBePlain = false;     // as it is delivered; the encrypted form goes before it

    std::string StoredPath() const { return std::string(path) + ".crf"; }
};

constexpr T_VENUE_FILE CATEGORY_FILE = {"category.ini", "ADMIN", true};
constexpr T_VENUE_FILE CONFIG_FILE   = {"config.ini", "ADMIN"};
constexpr T_VENUE_FILE PLAYERS_FILE  = {"players.ini", "PLAYERS"};
constexpr T_VENUE_FILE ACTIVITY_FILE = {"Logs\\Activity.ini", "SESSIONS"};       // and the players, under their own file's section
constexpr T_VENUE_FILE TIMES_FILE    = {"Logs\\Times.ini", "SESSIONS"};
