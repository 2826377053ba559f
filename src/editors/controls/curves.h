// What an editor's graph shows: curves over one horizontal axis.
#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

#include "intuition/gadget/graph_axes.h"

constexpr uint32_t CURVE_RED   = 0xFFFF0000;
constexpr uint32_t CURVE_GREEN = 0xFF00A000;

struct T_CURVES
{
    static constexpr uint32_t MOST = 8;             // curves
    static constexpr int32_t  TOP  = INT16_MAX;     // of a sample

    // Adds one, all of the same length. The function gives sample i as a share of the graph's height.
    template <class T_FUNCTION>
    void Add(uint32_t colour, const T_FUNCTION& share)
    {
        const size_t curve = colours.size();
        colours.push_back(colour);
        for (uint32_t i = 0; i < length; ++i)
        {
            const double value = share(i);
            samples[i * MOST + curve] = static_cast<int16_t>(value > 0 ? std::min(value, 1.0) * TOP : 0);
        }
    }

    int16_t At(uint32_t curve, uint32_t i) const { return samples[i * MOST + curve]; }

    uint32_t              length;               // samples of a curve
    T_GRAPH_AXES          axes;
    uint32_t              inView = length;      // at first
    std::vector<uint32_t> colours = {};         // one for each curve
    std::vector<int16_t>  samples = std::vector<int16_t>(length * MOST);    // the curves side by side
};
