// What the fake motion library shows to its test, which finds it under the name "FakeMotionLog".
#pragma once

#include <map>
#include <string>
#include <vector>

#include "vehicles/seat/motion_library.h"

struct T_FAKE_MOTION_LOG
{
    std::vector<std::string>                        calls;
    std::map<uint32_t, std::vector<T_MOTION_FIELD>> fields;     // of each event
    std::map<uint32_t, std::vector<uint8_t>>        posted;     // last
    bool                                            hasPlatform = true;
    int32_t                                         openResult  = 0;
};
