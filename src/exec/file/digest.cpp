/*
 * Turns memory into MD5, SHA-1 and SHA-256 digests through OpenSSL and into a table-driven CRC-32.
 * The hex forms hash into a local buffer and spell that out with BytesToHex, so the caller's text
 * needs two characters a byte and one for the terminator.
 */
#include "exec/file/digest.h"

#include <cstring>

#include <openssl/evp.h>

constexpr size_t MD5_SIZE  = 16;
constexpr size_t SHA1_SIZE = 20;
// Sha1 writes the digest straight over the struct's words, so padding or another size would break
// it.
static_assert(sizeof(T_SHA1) == SHA1_SIZE);

void BytesToHex(char* out, const void* bytes, size_t length)
{
    static constexpr char DIGITS[] = "0123456789abcdef";
    const uint8_t*        byte     = static_cast<const uint8_t*>(bytes);
    // The high half comes first: 0x3F becomes "3f".
    for (size_t i = 0; i < length; ++i)
    {
        *out++ = DIGITS[byte[i] >> 4];
        *out++ = DIGITS[byte[i] & 15];
    }
    *out = 0;
}

void Md5Hex(char* out, const void* data, size_t length)
{
    uint8_t digest[MD5_SIZE]{};
    EVP_Digest(data, length, digest, nullptr, EVP_md5(), nullptr);
    BytesToHex(out, digest, sizeof(digest));
}

void Sha1Hex(char* out, const void* data, size_t length)
{
    T_SHA1 digest;
    Sha1(data, length, &digest);
    BytesToHex(out, &digest, sizeof(digest));
}

void Sha256Hex(char* out, const void* data, size_t length)
{
    uint8_t digest[32];
    EVP_Digest(data, length, digest, nullptr, EVP_sha256(), nullptr);
    BytesToHex(out, digest, sizeof(digest));
}

void Sha1(const void* data, size_t length, T_SHA1* out)
{
    ClearSha1(out);
    EVP_Digest(data, length, reinterpret_cast<uint8_t*>(out), nullptr, EVP_sha1(), nullptr);
}

void ClearSha1(T_SHA1* digest)
{
    *digest = {};
}

bool CompareSha1(const T_SHA1* a, const T_SHA1* b)
{
    return memcmp(a, b, sizeof(T_SHA1)) == 0;
}

uint32_t Crc32(const void* data, size_t length)
{
    const uint8_t* byte = static_cast<const uint8_t*>(data);
    uint32_t       crc  = CRC32_START;
    for (size_t i = 0; i < length; ++i)
        crc = Crc32Step(crc, byte[i]);
    // Crc32Step leaves the last inversion to its caller; with no bytes the result is 0.
    return ~crc;
}
