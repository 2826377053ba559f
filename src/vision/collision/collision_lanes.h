// Four vectors or comparisons at once. Each lane computes exactly what the same code with single floats would.
#pragma once

#include <cstdint>

#if defined(__SSE__)
#include <xmmintrin.h>
#endif

#include "vuzivov/float4.h"
#include "vuzivov/vector.h"

struct fvector4
{
    float4 x, y, z;
};

// Four vectors as they lie in memory, component by component.
struct T_VECTOR_LANES
{
    float x[4], y[4], z[4];

    void Set(uint32_t lane, const fvector& v)
    {
        x[lane] = v.x;
        y[lane] = v.y;
        z[lane] = v.z;
    }
    fvector  Get(uint32_t lane) const { return {x[lane], y[lane], z[lane]}; }
    fvector4 Load() const { return {LoadFloat4(x), LoadFloat4(y), LoadFloat4(z)}; }
};

inline fvector4 operator+(const fvector4& a, const fvector4& b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
inline fvector4 operator-(const fvector& a, const fvector4& b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }

inline float4 FDotProduct(const fvector4& a, const fvector4& b)
{
    return a.x * b.x + a.y * b.y + a.z * b.z;
}

// All bits of a lane are set where a comparison holds.
using T_LANES = decltype(float4{} < float4{});

inline uint32_t LaneBits(const T_LANES& lanes)
{
#if defined(__SSE__)
    return static_cast<uint32_t>(_mm_movemask_ps(reinterpret_cast<const __m128&>(lanes)));
#else
    return (lanes[0] & 1) | (lanes[1] & 2) | (lanes[2] & 4) | (lanes[3] & 8);
#endif
}
