/*
 * Keeps the tunable values and copies their defaults over them, name and maximum included, when
 * InitDynParams is called.
 */
#include "dynamics/parameters.h"

#include <iterator>

T_DYN_PARAM DynParams[DYN_PARAMS];

static constexpr struct
{
    const char* name;
    float       maximum;
    float       value;
} DEFAULTS[] = {
    {"Factor", 200, 150},     {"SpeedFactor", 200, 70}, {"MaxSpeed", 20, 15},     {"LeanGain", 300, 200},
    {"Geom", 5, 1},           {"Vib Intens", 10000, 0}, {"Vib Freq", 5000, 100},  {"Yaw Filter", 1000, 50},
    {"Kc", 40000, 20000},     {"Kv", 20000, 8000},      {"Ki", 10000, 1000},      {"ESPBeta", 500, 100},
};
// Rows belong to the enum by position alone. This catches a missing or extra row, but not two that
// are swapped.
static_assert(std::size(DEFAULTS) == DYN_PARAMS);

void InitDynParams()
{
    for (uint32_t i = 0; i < DYN_PARAMS; ++i)
    {
        DynParams[i].name = DEFAULTS[i].name;
        DynParams[i].maximum = DEFAULTS[i].maximum;
        DynParams[i].value = DEFAULTS[i].value;
    }
}
