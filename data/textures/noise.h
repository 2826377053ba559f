// Randomness for painted pictures. Everything repeats after 1 in both directions, so that pictures tile without a seam.
#pragma once

#include <cstdint>

// Cells of the coarsest pattern over the whole picture. For even grain, give them the picture's proportions.
struct T_CELLS
{
    int32_t across, down;
};

// Soft hills and valleys, 0 to 1 around 0.5. Each further octave adds detail of half the size and half the strength.
float Clouds(float u, float v, T_CELLS cells, int octaves, uint32_t seed);

// Scattered points, one in each cell, and the nearest to a place: stones, leaves, stains.
struct T_STONE
{
    float    distance;          // in cells: 0 in its middle, about 0.5 halfway to the next
    float    edge;              // how much farther the second nearest is: 0 on the line between the two
    uint32_t number;            // random for each stone
};
T_STONE NearestStone(float u, float v, T_CELLS cells, uint32_t seed);

uint32_t Scramble(uint32_t value);
float    Random(uint32_t number);                               // 0 to 1, always the same for a number
float    Random(int32_t x, int32_t y, uint32_t seed);
