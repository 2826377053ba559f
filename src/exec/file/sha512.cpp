/*
 * Computes the SHA-512 digest of a memory block with OpenSSL.
 */
#include "exec/file/sha512.h"

#include <openssl/evp.h>

T_SHA512 Sha512(const void* data, size_t length)
{
    T_SHA512 digest{};
    EVP_Digest(data, length, digest.data(), nullptr, EVP_sha512(), nullptr);
    return digest;
}
