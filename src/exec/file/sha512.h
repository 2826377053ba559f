// The long digest. The others are in digest.h.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

using T_SHA512 = std::array<uint8_t, 64>;

T_SHA512 Sha512(const void* data, size_t length);
