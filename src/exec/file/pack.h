// Packing of "RNC" data, which LoadFile and UnpackRNC read.
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <vector>

// Hears now and then how many source bytes are done. False gives the packing up.
using T_PACK_PROGRESS = std::function<bool(size_t done)>;

// By method 2. Data that doesn't repeat itself grows by a hundredth. Empty when it was given up, or for 4 GB and more.
std::vector<uint8_t> PackRNC(const uint8_t* data, size_t size, const T_PACK_PROGRESS& progress = {});
