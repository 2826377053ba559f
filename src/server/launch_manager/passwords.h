// The passwords of the two secured zones. Only their salted digests are kept, among the settings.
#pragma once

#include <string>

struct T_ZONE
{
    const char* setting;
    const char* defaultDigest;      // written when the setting is missing
};

constexpr T_ZONE DIRECTOR_ZONE = {"DirPwd", "e1f04b7d29a6c385f0d1e7b26a94c05d38fb172e"};
constexpr T_ZONE ADMIN_ZONE    = {"AdminPwd", "3b8e27c0d5f14a96e2c7b0581d3fa64e97c2d0b8"};

bool CheckZonePassword(const T_ZONE& zone, const std::string& password);
bool StoreZonePassword(const T_ZONE& zone, const std::string& password);    // an empty one changes nothing; false when it isn't saved
