// Four floats that are computed at once; the compiler chooses the processor's instructions.
#pragma once

#include <cstring>

using float4 = float __attribute__((vector_size(16)));

inline float4 LoadFloat4(const float* source)
{
    float4 value;
    memcpy(&value, source, sizeof value);
    return value;
}

inline void StoreFloat4(float* destination, float4 value)
{
    memcpy(destination, &value, sizeof value);
}
