// Digests and check sums.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

struct T_SHA1
{
    uint32_t word[5];
};

void     BytesToHex(char* out, const void* bytes, size_t length);       // lowercase, then a terminator
void     Md5Hex(char* out, const void* data, size_t length);            // 32 characters
void     Sha1Hex(char* out, const void* data, size_t length);           // 40 characters
void     Sha256Hex(char* out, const void* data, size_t length);         // 64 characters
void     Sha1(const void* data, size_t length, T_SHA1* out);
void     ClearSha1(T_SHA1* digest);
bool     CompareSha1(const T_SHA1* a, const T_SHA1* b);
uint32_t Crc32(const void* data, size_t length);

// --- The CRC byte by byte, also while compiling: begin with CRC32_START and invert the last value.
constexpr uint32_t CRC32_START = 0xFFFFFFFF;

inline constexpr std::array<uint32_t, 256> CRC32_TABLE = []
{
    constexpr uint32_t        POLYNOMIAL = 0xEDB88320;
    std::array<uint32_t, 256> table{};
    for (uint32_t i = 0; i < table.size(); ++i)
    {
        uint32_t value = i;
        for (int bit = 0; bit < 8; ++bit)
            value = value & 1 ? value >> 1 ^ POLYNOMIAL : value >> 1;
        table[i] = value;
    }
    return table;
}();

constexpr uint32_t Crc32Step(uint32_t crc, uint8_t byte)
{
    return crc >> 8 ^ CRC32_TABLE[(crc ^ byte) & 0xFF];
}
