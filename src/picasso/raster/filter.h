// Filters that make each pixel of a raster from the nine around it.
#pragma once

#include "picasso/raster/raster.h"

struct T_FILTER_MATRIX
{
    float weight[3][3];     // by row and column; they add up to 1
};

// Smoothing. With strength 0 all nine pixels count alike; the middle one counts that many times more.
T_FILTER_MATRIX MakeFilterMatrix(float strength);

// The destination gets the source's size in MODE_ARGB_8888. Beyond an edge the pixels of that edge go on.
bool FilterRaster(T_RASTER* source, T_RASTER* destination, const T_FILTER_MATRIX& matrix);
