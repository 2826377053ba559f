// Encodes sound as Ogg Vorbis.
#pragma once

#include <cstdint>
#include <vector>

// Each channel holds the same number of samples between -1 and 1. Quality goes from -0.1 to 1.
std::vector<uint8_t> EncodeOgg(const std::vector<std::vector<float>>& channels, uint32_t rate, float quality);
