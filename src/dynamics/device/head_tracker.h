// The head tracker's client library: found through the settings, checked by its signature, then asked for frames.
#pragma once

#include <cstdint>
#include <string>

// As the library writes it.
struct T_TRACKER_FRAME
{
    uint16_t    status;             // 0 for a valid frame
    uint16_t    number;
    uint32_t    unused;
    float       roll, pitch, yaw;
    float       x, y, z;
    float       raw[9];
};
static_assert(sizeof(T_TRACKER_FRAME) == 68);

struct T_TRACKER_SIGNATURE
{
    char        first[200];
    char        second[200];
};

enum TRACKER_RESULT : uint32_t { TRACKER_OK = 0, TRACKER_NO_BUFFER = 3, TRACKER_MISSING = 4, TRACKER_INVALID_FRAME = 5 };

// The folder from the value "HeadTracker" of the settings "Devices".
uint32_t GetNPClientPath(std::string* folder);

// "HeadTrackerSignature1" and "HeadTrackerSignature2" there must be the library's own two texts.
uint32_t LoadNPClient(const char* folder);
bool     StartHeadTrackerClient();
