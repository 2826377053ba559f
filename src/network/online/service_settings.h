// Where the records service is, and which version of the game is the newest: an online script says both.
#pragma once

#include <cstdint>
#include <string>

#include "network/online/http_client.h"

// The common name that the service's certificate must have, at whatever address it runs.
constexpr char SERVICE_HOST_NAME[] = "records.hvn.internal";

struct T_SERVICE_SETTINGS
{
    std::string address = "192.168.0.10";   // dotted, or a name
    uint16_t    port    = 4407;
    uint32_t    version = 0;                // major << 24 | minor << 16 | build << 8 | revision
    std::string updateLocation;             // an address of the web, or empty
};

struct T_ONLINE_LOCATION
{
    const char* host;
    const char* script;
    uint16_t    port = HTTP_PORT;
};
constexpr T_ONLINE_LOCATION ONLINE_LOCATION{"online.hvn.internal", "Online.ini"};

// Reads the script of that name in "Resources\Auth", or else fetches it from the host. What it doesn't mention stays.
bool OnlineScript(T_SERVICE_SETTINGS* settings, const T_ONLINE_LOCATION& location = ONLINE_LOCATION);
