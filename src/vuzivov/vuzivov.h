// The engine's mathematics: vectors, matrices, projection, curves, transforms, random numbers and signal filters.
//
// vector.h has the records, matrix.h what moves and turns them. Vectors are rows, and MulFMatrix applies its second matrix first.
#pragma once

#include "vuzivov/bezier.h"
#include "vuzivov/exact_math.h"
#include "vuzivov/fft.h"
#include "vuzivov/filter/filter_design.h"
#include "vuzivov/filter/signal_filter.h"
#include "vuzivov/fixed_angle.h"
#include "vuzivov/matrix.h"
#include "vuzivov/projection.h"
#include "vuzivov/quaternion.h"
#include "vuzivov/random.h"
#include "vuzivov/vector.h"
#include "vuzivov/vote.h"
#include "vuzivov/wave_spectrum.h"

void InitVuzivov();
