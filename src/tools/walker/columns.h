// What the Ferwick says of an object: columns of lines. A tab parts a line's label from its value, and the values of a column
// are printed below each other whatever the font.
#pragma once

#include <span>
#include <string>
#include <type_traits>
#include <vector>

#include "exec/core/types.h"
#include "tools/frame/texts.h"

struct fvector;
struct t_Node;

using T_COLUMNS = std::vector<std::string>;

int32_t PrintColumns(const T_COLUMNS& columns, int32_t x, int32_t y);      // gives the y below the longest

// --- A line with its label
std::string Line(const char* label, const std::string& value);
std::string Line(const char* label, double value, int decimals);

template <class T>
    requires(std::is_integral_v<T> || std::is_enum_v<T>)
std::string Line(const char* label, T value)
{
    return Line(label, std::to_string(static_cast<int64_t>(value)));
}

// --- Values

struct T_NAMED_BITS
{
    uint32_t    bits;
    const char* name;
};

std::string NamesOfBits(uint32_t word, std::span<const T_NAMED_BITS> names);    // of all that are set, each behind a blank
const char* NameOfValue(uint32_t value, std::span<const T_NAMED_BITS> names);   // empty when it has none
const char* NameOrNone(const t_Node* node);
std::string ExactSize(uint64_t bytes);
std::string RoundSize(uint64_t bytes);
std::string VectorText(const fvector& v, int decimals = 0);
std::string AreaText(const T_RPOS& area);
