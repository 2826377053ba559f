// Which texts of a source a call may replace, told from the brackets round them and the words before these.
#pragma once

#include <vector>

#include "plugins/tessary/source_tokens.h"

enum T_PLACE : uint8_t
{
    PLACE_FIXED,        // must stay as it is, or nothing tells that it need not
    PLACE_RUNS,         // is reached while the program runs
    PLACE_ENTRY,        // of a table that is filled before
};

struct T_SOURCE_PLACES
{
    std::vector<T_PLACE>              code;         // of each token
    std::vector<std::vector<T_PLACE>> macros;
};

T_SOURCE_PLACES FindPlaces(const T_SOURCE_TOKENS& source);
