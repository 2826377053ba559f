// The keys that an exported game makes for its player's files.
#include <openssl/rand.h>

#include <string>
#include <vector>

#include "exec/file/crypt.h"
#include "exec/file/crypt_objects.h"
#include "exec/file/file.h"
#include "host/files/files.h"

namespace
{
constexpr uint32_t KEY_BITS     = 2048;
constexpr long     VALID        = 20L * 365 * 24 * 60 * 60;     // seconds
constexpr size_t   SECRET_BYTES = 20;

std::string MakeSecret()
{
    constexpr char HEX[] = "0123456789abcdef";
    uint8_t        bytes[SECRET_BYTES];
    std::string    secret;
    if (RAND_bytes(bytes, sizeof(bytes)) == 1)
        for (const uint8_t byte : bytes)
            secret += {HEX[byte >> 4], HEX[byte & 15]};
    return secret;
}

// The authority's key is gone, so the certificate signs itself.
T_BUNDLE MakeBundle(const char* name, const std::string& secret, const T_KEY& key)
{
    const T_CERTIFICATE certificate(X509_new());
    if (!key || !certificate)
        return nullptr;
    X509_NAME* subject = X509_get_subject_name(certificate.get());
    X509_NAME_add_entry_by_txt(subject, "CN", MBSTRING_ASC, reinterpret_cast<const uint8_t*>(name), -1, -1, 0);
    X509_set_issuer_name(certificate.get(), subject);
    X509_gmtime_adj(X509_getm_notBefore(certificate.get()), 0);
    X509_gmtime_adj(X509_getm_notAfter(certificate.get()), VALID);
    X509_set_pubkey(certificate.get(), key.get());
    if (X509_sign(certificate.get(), key.get(), EVP_sha256()) == 0)
        return nullptr;
    return T_BUNDLE(PKCS12_create(secret.c_str(), name, key.get(), certificate.get(), nullptr, 0, 0, 0, 0, 0));
}

bool WriteBundle(const std::string& path, const char* name, const std::string& secret, const T_KEY& key)
{
    const T_BUNDLE bundle = MakeBundle(name, secret, key);
    uint8_t*       bytes  = nullptr;
    const int      size   = bundle ? i2d_PKCS12(bundle.get(), &bytes) : 0;
    const bool     done   = size > 0 && WriteWholeFile(path.c_str(), bytes, size_t(size));
    OPENSSL_free(bytes);
    return done;
}

T_KEY NewKey() { return T_KEY(EVP_RSA_gen(KEY_BITS)); }

bool IsPairTrusted(const std::string& folder)
{
    T_EXEC_CRYPTO crypto;
    InitExecCrypto(&crypto, folder.c_str());
    const bool isTrusted = crypto.decryptionKey[1] != nullptr;
    FreeCryptoKeys(&crypto);
    return isTrusted;
}

// Both files can be read, but don't open each other, as after a disk's fault: nothing could ever be saved with them again.
bool IsPairDamaged(const std::string& folder)
{
    std::vector<uint8_t> bytes;
    return ReadWholeFile((folder + "ExecCrypto_RW.p12").c_str(), &bytes)
        && ReadWholeFile((folder + "ExecCrypto_RW.secret").c_str(), &bytes) && !OpenOwnPair(folder).key;
}

// The pair may come from the person who once gave this copy of the game. A newer copy from somebody else brings another authority, which
// hasn't signed it; the player's files need it all the same.
bool KeepPair(const std::string& folder, const std::string& bundle)
{
    if (IsPairTrusted(folder))
        return true;
    const T_OWN_PAIR pair = OpenOwnPair(folder);
    return pair.key && WriteBundle(bundle, "Player", pair.secret, pair.key);
}
}

// The pair goes last: interrupted before, the next start begins anew. So it does with an empty one, which lost power leaves behind.
bool MakeOwnKeys(const char* folder)
{
    const std::string   path = folder, pair = path + "ExecCrypto_RW.p12";
    const cPrivateFiles forTheirOwnerAlone;
    if (XGetFileSize(pair.c_str()) > 0 && !IsPairDamaged(path))
        return KeepPair(path, pair);
    const std::string secret = MakeSecret();
    return !secret.empty() && WriteWholeFile((path + "ExecCrypto_RW.secret").c_str(), secret.data(), secret.size())
        && WriteBundle(path + "Default.p12", "Default", secret, NewKey()) && WriteBundle(pair, "Player", secret, NewKey());
}
