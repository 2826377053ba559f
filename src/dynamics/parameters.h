// Values that a developer turns while the physics runs. They are not saved.
#pragma once

#include <atomic>
#include <cstdint>

enum T_DYN_PARAM_INDEX : uint32_t
{
    DYN_FACTOR,
    DYN_SPEED_FACTOR,
    DYN_MAX_SPEED,
    DYN_LEAN_GAIN,
    DYN_GEOM,               // child of an aggregate whose triangles the debug display shows
    DYN_VIB_INTENS,
    DYN_VIB_FREQ,
    DYN_YAW_FILTER,
    DYN_KC,
    DYN_KV,
    DYN_KI,
    DYN_ESP_BETA,
    DYN_PARAMS,
};

struct T_DYN_PARAM
{
    const char*        name;
    float              maximum;
    std::atomic<float> value;
};
extern T_DYN_PARAM DynParams[DYN_PARAMS];

void InitDynParams();       // back to the defaults

inline float GetDynParam(uint32_t index)
{
    return DynParams[index].value.load(std::memory_order_relaxed);
}
