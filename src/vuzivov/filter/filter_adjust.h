// Designs that meet their frequency exactly: the response there becomes 1 / sqrt(2), found by trial.
#pragma once

#include "vuzivov/filter/filter_formats.h"

// Frequencies are fractions of the sample rate. False, with the reason given to the error hook, when no trial comes close.
bool DesignExactly(const T_FILTER_FORMAT& format, const T_FILTER_SPEC& spec, cFilterList* out);
