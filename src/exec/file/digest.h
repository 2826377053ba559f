// Digests and check sums.
#pragma once

#include <cstddef>
#include <cstdint>

struct T_SHA1
{
    uint32_t word[5];
};

void     BytesToHex(char* out, const void* bytes, size_t length);       // lowercase, then a terminator
void     Md5Hex(char* out, const void* data, size_t length);            // 32 characters
void     Sha1Hex(char* out, const void* data, size_t length);           // 40 characters
void     Sha1(const void* data, size_t length, T_SHA1* out);
void     ClearSha1(T_SHA1* digest);
bool     CompareSha1(const T_SHA1* a, const T_SHA1* b);
uint32_t Crc32(const void* data, size_t length);
