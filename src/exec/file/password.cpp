/*
 * Turns a password into a salted text that can be kept, and checks a password against such a text.
 * Both ways go through Derive, which must get the same salt text and rounds to reach the same
 * digest. The rounds are read back from the kept text, so changing ROUNDS leaves older texts
 * valid.
 */
#include "exec/file/password.h"

#include <cstdio>
#include <cstdlib>
#include <cstring>

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

#include "exec/file/digest.h"

// "rounds$salt$digest", the last two in hexadecimal.
constexpr char   SEPARATOR   = '$';
constexpr int    ROUNDS      = 600'000;        // a quarter of a second on today's processors
constexpr int    MAX_ROUNDS  = 10'000'000;     // a damaged file must not keep the program busy for hours
constexpr size_t SALT_SIZE   = 16;
constexpr size_t DIGEST_SIZE = 32;

// The salt is used as its hexadecimal text.
static std::string Derive(const char* password, const std::string& salt, int rounds)
{
    uint8_t    digest[DIGEST_SIZE];
    char       text[2 * DIGEST_SIZE + 1];
    const bool derived = PKCS5_PBKDF2_HMAC(password, int(strlen(password)), reinterpret_cast<const uint8_t*>(salt.data()),
                                           int(salt.size()), rounds, EVP_sha256(), sizeof(digest), digest) == 1;
    if (!derived)
        return {};
    BytesToHex(text, digest, sizeof(digest));
    return text;
}

std::string HashPassword(const char* password)
{
    uint8_t salt[SALT_SIZE];
    char    text[2 * SALT_SIZE + 1];
    if (RAND_bytes(salt, sizeof(salt)) != 1)
        return {};
    BytesToHex(text, salt, sizeof(salt));
    const std::string digest = Derive(password, text, ROUNDS);
    return digest.empty() ? digest : std::to_string(ROUNDS) + SEPARATOR + text + SEPARATOR + digest;
}

bool CheckPassword(const char* password, const char* kept)
{
    const std::string text   = kept;
    // Without a separator find gives npos, and adding 1 wraps it to 0. A single separator makes
    // both positions equal. Both cases are refused below.
    const size_t      salt   = text.find(SEPARATOR) + 1;
    const size_t      digest = text.rfind(SEPARATOR) + 1;
    const int         rounds = atoi(kept);
    if (salt == 0 || digest <= salt || rounds < 1 || rounds > MAX_ROUNDS)
        return false;
    // In "600000$ab$cd" the salt starts at 7 and the digest at 10, so 10 - 1 - 7 = 2 characters
    // are salt.
    const std::string derived = Derive(password, text.substr(salt, digest - 1 - salt), rounds);
    // The sizes must agree first, because the comparison reads that many bytes from both.
    return !derived.empty() && derived.size() == text.size() - digest
        && CRYPTO_memcmp(derived.data(), text.data() + digest, derived.size()) == 0;
}
