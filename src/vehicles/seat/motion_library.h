// What the library "dbxLive32.so" must export to drive a D-BOX platform: one C function that gives a table of operations.
// An adapter to the platform maker's own software includes this header alone.
#pragma once

#include <cstdint>

enum T_MOTION_FIELD_TYPE : uint32_t
{
    MOTION_FIELD_INT     = 0x17,
    MOTION_FIELD_FLOAT   = 0x19,
    MOTION_FIELD_FLOAT_3 = 0x89,
    MOTION_FIELD_INT_4   = 0x97,
    MOTION_FIELD_FLOAT_4 = 0x99,
};

struct T_MOTION_FIELD
{
    uint32_t type;      // T_MOTION_FIELD_TYPE
    uint32_t meaning;   // the platform's number for it
    uint32_t offset;    // in the event's data
};

// In the order of their use. A negative result is an error.
struct T_MOTION_LIBRARY
{
    int32_t (*initialize)(const char* application, uint32_t version, const char* apiKey);
    int32_t (*registerEvent)(uint32_t event, uint32_t meaning, const T_MOTION_FIELD* fields, uint32_t fieldCount);
    int32_t (*open)();
    int32_t (*resetState)();
    int32_t (*start)();
    int32_t (*postEvent)(uint32_t event, const void* data, uint32_t size);
    int32_t (*stop)();
    int32_t (*close)();
    int32_t (*terminate)();
};

// Gives null when there is no platform to serve.
using T_MOTION_LIBRARY_ENTRY          = const T_MOTION_LIBRARY* (*)();
constexpr char MOTION_LIBRARY_ENTRY[] = "GetMotionLibrary";
