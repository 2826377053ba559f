// Finding the texts in a source, and swapping them for their defines and back. All else stays byte for byte.
#pragma once

#include <string_view>

#include "plugins/tessary/project.h"

struct T_FOUND_TEXT
{
    std::string_view text;      // in the source, between the quotes
    uint32_t         line;      // from 0
    bool             inTable;   // a guess
};

std::vector<std::string_view> SplitLines(std::string_view source);      // without their ends
std::vector<T_FOUND_TEXT>     GrabTextScanSource(std::string_view source);

std::string GrabTextPatchSource(const T_GRABTEXT_PROJECT& project, const std::string& file, std::string_view source);
std::string GrabTextUnpatchSource(const T_GRABTEXT_PROJECT& project, std::string_view source);
