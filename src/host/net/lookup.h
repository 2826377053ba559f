// Names of machines, without waiting for them: one that nobody answers for takes many seconds.
#pragma once

#include <cstdint>
#include <functional>
#include <future>
#include <optional>
#include <string>

// Nothing for a name that leads nowhere; ADDRESS_NONE alone would also mean everybody.
using T_ADDRESS_LOOKUP = std::future<std::optional<uint32_t>>;

T_ADDRESS_LOOKUP LookUpHostAddress(const std::string& text);        // known at once when it is dotted

// Waits for it. Nothing, too, once the caller says that it is over.
std::optional<uint32_t> FindHostAddress(const std::string& text, const std::function<bool()>& isOver);
