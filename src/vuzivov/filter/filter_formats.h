// Spec strings such as "BpBu2/10-20": which design they name, with which numbers.
#pragma once

#include <string>

#include "vuzivov/filter/filter_families.h"

struct T_FILTER_FORMAT
{
    const char*       format;       // #O order, #o order or nothing, #V value, #F frequency, #R band, others as they are
    T_FILTER_DESIGNER design;
    bool              needsPositive;    // there is no such filter at 0 Hz
};

struct T_PARSED_SPEC
{
    const T_FILTER_FORMAT* format;
    T_FILTER_SPEC spec;             // frequencies in Hz
    bool isExact;                   // "=": the response at the frequency shall be met by trial
    std::string error;              // empty when all is well
};

T_PARSED_SPEC ParseSpecString(const std::string& text);

// Formats into a text of any length.
std::string FormatError(const char* format, ...) __attribute__((format(printf, 1, 2)));
