// One engine may be held at a speed whatever its load, so that a developer can listen to it there.
#pragma once

#include <cstdint>

struct T_ENGINE;

struct T_FORCED_ENGINE
{
    const T_ENGINE* engine;     // null: none. Only compared, so it may be gone
    int32_t         rpm;
};

inline T_FORCED_ENGINE ForcedEngine = {};       // guarded by "Dynamics"
