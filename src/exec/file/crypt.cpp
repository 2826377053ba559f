// Keys and blocks of encrypted files.
#include "exec/file/crypt.h"

#include <openssl/err.h>
#include <openssl/pem.h>
#include <openssl/rsa.h>

#include <algorithm>
#include <future>
#include <string>
#include <thread>
#include <vector>

#include "exec/core/log.h"
#include "exec/core/text.h"
#include "exec/file/crypt_objects.h"
#include "exec/file/file.h"
#include "host/files/files.h"

// A T_CRYPTO_KEY is the library's key itself.

namespace
{
// RSA signature padding needs at least 11 bytes, so 16 leaves room. A block of 256 bytes carries
// up to 240 of content.
constexpr size_t BLOCK_OVERHEAD = 16;       // bytes of a block that hold no content

// Ownership passes to the plain pointer, which FreeCryptoKeys must release later. A null key stays
// null.
T_CRYPTO_KEY* ToKey(T_KEY key) { return reinterpret_cast<T_CRYPTO_KEY*>(key.release()); }
EVP_PKEY*     FromKey(T_CRYPTO_KEY* key) { return reinterpret_cast<EVP_PKEY*>(key); }

// One file of the key folder, which may be missing.
class cKeyFile
{
public:
    // The name is appended as it is, so the folder must already end in its separator. A failed
    // read is logged and not returned; callers ask Missing, which treats an empty file the same
    // way.
    cKeyFile(const std::string& folder, const char* name)
    {
        if (!ReadWholeFile((folder + name).c_str(), &m_bytes))
            myprintf(2, "InitExecCrypto: No file %s", name);
    }

    bool     Missing() const { return m_bytes.empty(); }
    // The stream reads straight from m_bytes without a copy, so this object must outlive it.
    T_STREAM Stream() const { return T_STREAM(BIO_new_mem_buf(m_bytes.data(), int(m_bytes.size()))); }

    // The first line: what a secret's file holds.
    std::string Line() const
    {
        const std::string text(m_bytes.begin(), m_bytes.end());
        // Without a line end find_first_of gives npos, and substr returns the whole text.
        return text.substr(0, text.find_first_of("\r\n"));
    }

private:
    std::vector<uint8_t> m_bytes;
};

T_CERTIFICATE ReadCertificate(const cKeyFile& file)
{
    return T_CERTIFICATE(file.Missing() ? nullptr : PEM_read_bio_X509(file.Stream().get(), nullptr, nullptr, nullptr));
}

// The certificate's key when the authority has signed it.
T_KEY TrustedKey(const T_CERTIFICATE& certificate, const T_CERTIFICATE& authority)
{
    // X509_verify returns 1 for a good signature, 0 for a bad one and a negative value on an
    // error, hence the exact comparison. It checks the signature alone, not the dates.
    const bool trusted = certificate && authority && X509_verify(certificate.get(), X509_get0_pubkey(authority.get())) == 1;
    // X509_get_pubkey adds a reference of its own, so the key outlives the certificate; the
    // authority's key above is merely borrowed.
    return T_KEY(trusted ? X509_get_pubkey(certificate.get()) : nullptr);
}

T_KEY ReadPrivateKey(const std::string& folder)
{
    const cKeyFile key(folder, "ExecCrypto_key.pem");
    // Not const, because the library takes the pass phrase as a writable pointer. Without a
    // callback that last argument is read as a zero-terminated text.
    std::string    passPhrase = cKeyFile(folder, "ExecCrypto_key.secret").Line();
    return T_KEY(key.Missing() ? nullptr : PEM_read_bio_PrivateKey(key.Stream().get(), nullptr, nullptr, passPhrase.data()));
}

// By MakeOwnKeys, which has no authority.
bool IsMadeHere(const T_CERTIFICATE& certificate)
{
    // The 0 skips the signature check and compares names and identifiers. The signature itself is
    // checked by TrustedKey, to which ReadBundle hands such a certificate as its own authority.
    return certificate && X509_self_signed(certificate.get(), 0) == 1;
}

// The second pair is good only as a whole.
void ReadBundle(T_EXEC_CRYPTO* crypto, const std::string& folder, const T_CERTIFICATE& authority)
{
    T_OWN_PAIR pair          = OpenOwnPair(folder);
    // When this key is null, both second slots stay as InitExecCrypto cleared them, and the pair
    // frees itself on return.
    T_KEY      decryptionKey = TrustedKey(pair.certificate, IsMadeHere(pair.certificate) ? pair.certificate : authority);
    if (!decryptionKey)
        return;
    crypto->encryptionKey[1] = ToKey(std::move(pair.key));
    crypto->decryptionKey[1] = ToKey(std::move(decryptionKey));
}

// Mode 2 selects the second pair; every other value selects the first.
EVP_PKEY* KeyOfMode(T_CRYPTO_KEY* const (&keys)[2], uint32_t mode)
{
    return FromKey(keys[mode == 2 ? 1 : 0]);
}

// A context for blocks under the padding of signatures, without a digest.
T_KEY_CONTEXT BlockContext(EVP_PKEY* key, int (*init)(EVP_PKEY_CTX*))
{
    T_KEY_CONTEXT context(key ? EVP_PKEY_CTX_new(key, nullptr) : nullptr);
    const bool    ready = context && init(context.get()) > 0 && EVP_PKEY_CTX_set_rsa_padding(context.get(), RSA_PKCS1_PADDING) > 0;
    return ready ? std::move(context) : nullptr;
}

bool EncryptPart(EVP_PKEY* key, const uint8_t* next, size_t size, uint8_t* out)
{
    // One context for each call, because calls run in parallel and share nothing but the key.
    const T_KEY_CONTEXT context = BlockContext(key, EVP_PKEY_sign_init);
    if (!context)
        return false;
    const size_t blockSize = size_t(EVP_PKEY_get_size(key));
    for (const uint8_t* end = next + size; next < end; out += blockSize)
    {
        // The last part may be shorter, yet its output fills a whole block: 500 bytes with blocks
        // of 256 are cut into 240, 240 and 20 and give 768.
        const size_t part    = std::min(size_t(end - next), blockSize - BLOCK_OVERHEAD);
        // Tells the library the room and returns the length written, so it is set anew for each
        // block.
        size_t       written = blockSize;
        if (EVP_PKEY_sign(context.get(), out, &written, next, part) <= 0)
        {
            // Logged here and not by the caller, because the library keeps its errors separately
            // for each thread.
            LogCryptoErrors();
            return false;
        }
        next += part;
    }
    return true;
}

// The whole 16-bit word goes in, but just eight shifts follow, so the upper half of the word
// counts too. Crc16Name relies on this for the characters of the name.
void Mix(uint16_t* value, uint16_t word)
{
    *value ^= word;
    for (int bit = 0; bit < 8; ++bit)
        *value = uint16_t(*value & 1 ? *value >> 1 ^ 0xA001 : *value >> 1);
}
}

T_OWN_PAIR OpenOwnPair(const std::string& folder)
{
    const cKeyFile file(folder, "ExecCrypto_RW.p12");
    const T_BUNDLE bundle(file.Missing() ? nullptr : d2i_PKCS12_bio(file.Stream().get(), nullptr));
    std::string    secret      = cKeyFile(folder, "ExecCrypto_RW.secret").Line();
    EVP_PKEY*      key         = nullptr;
    X509*          certificate = nullptr;
    if (bundle)
        PKCS12_parse(bundle.get(), secret.c_str(), &key, &certificate, nullptr);
    // The secret is returned even when the bundle is missing or does not open; key and certificate
    // are then null. The caller owns all three.
    return {std::move(secret), T_KEY(key), T_CERTIFICATE(certificate)};
}

// Overwrites the record without freeing it, so earlier keys must go through FreeCryptoKeys first.
// Each missing or refused key stays null, and the functions that need it then fail; the start
// itself goes on.
void InitExecCrypto(T_EXEC_CRYPTO* crypto, const char* folder)
{
    const std::string   path      = MakePath(folder)->text;
    const T_CERTIFICATE authority = ReadCertificate(cKeyFile(path, "CA_CertList.pem"));
    *crypto                       = {};
    crypto->decryptionKey[0]      = ToKey(TrustedKey(ReadCertificate(cKeyFile(path, "ExecCrypto_cert.pem")), authority));
    crypto->encryptionKey[0]      = ToKey(ReadPrivateKey(path));
    ReadBundle(crypto, path, authority);
    // Empties the error queue, so that failures from here do not appear in the log of a later
    // operation.
    LogCryptoErrors();
}

void FreeCryptoKeys(T_EXEC_CRYPTO* crypto)
{
    // Slots without a key need no test, as EVP_PKEY_free ignores null.
    for (T_CRYPTO_KEY* key : {crypto->decryptionKey[0], crypto->decryptionKey[1], crypto->encryptionKey[0], crypto->encryptionKey[1]})
        EVP_PKEY_free(FromKey(key));
    *crypto = {};
}

size_t GetCryptSize(const T_EXEC_CRYPTO* crypto, size_t size, uint32_t mode)
{
    const EVP_PKEY* key = KeyOfMode(crypto->encryptionKey, mode);
    if (!key)
        return 0;
    const size_t blockSize = size_t(EVP_PKEY_get_size(key));
    // An upper bound, one block more than needed when the content divides evenly: 480 bytes with
    // blocks of 256 give 768, while EncryptBlocks writes 512. Without a key it is 0.
    return blockSize * (size / (blockSize - BLOCK_OVERHEAD) + 1);
}

bool EncryptBlocks(const T_EXEC_CRYPTO* crypto, const void* data, size_t size, void* out, size_t* outSize, uint32_t mode)
{
    constexpr size_t fewest = 64;       // blocks that a thread is worth: about 20 ms
    EVP_PKEY* const  key    = KeyOfMode(crypto->encryptionKey, mode);
    *outSize                = 0;
    if (!key)
        return false;

    // No block depends on another, so that the processors share a venue's log of a year.
    const size_t blockSize = size_t(EVP_PKEY_get_size(key));
    const size_t content   = blockSize - BLOCK_OVERHEAD;
    // Rounded up: 500 bytes at 240 a block make 3. A size of 0 makes none, and the call then
    // succeeds with no output.
    const size_t blocks    = (size + content - 1) / content;
    // The 1 added keeps the parts from outnumbering the processors: 1000 blocks on 8 give shares
    // of 126 and so 8 parts. 100 blocks get the minimum of 64 and make two parts. The inner
    // maximum guards the division, since the processor count may be reported as 0.
    const size_t share     = std::max(fewest, blocks / std::max(std::thread::hardware_concurrency(), 1u) + 1);

    // When one part fails, the others may still be running. The destructor of each future from an
    // async launch waits for its thread, so none touches the caller's buffers after the return.
    std::vector<std::future<bool>> parts;
    for (size_t first = 0; first < blocks; first += share)
        parts.push_back(std::async(first == 0 ? std::launch::deferred : std::launch::async, EncryptPart, key,
                                   static_cast<const uint8_t*>(data) + first * content, std::min(share * content, size - first * content),
                                   static_cast<uint8_t*>(out) + first * blockSize));
    const bool encrypted = std::ranges::all_of(parts, [](std::future<bool>& part) { return part.get(); });      // the first one runs here
    *outSize             = encrypted ? blocks * blockSize : 0;
    return encrypted;
}

bool DecryptBlocks(const T_EXEC_CRYPTO* crypto, const void* data, size_t size, void* out, size_t* outSize, uint32_t mode)
{
    EVP_PKEY*           key     = KeyOfMode(crypto->decryptionKey, mode);
    const T_KEY_CONTEXT context = BlockContext(key, EVP_PKEY_verify_recover_init);
    *outSize                    = 0;
    if (!context)
        return false;
    const size_t blockSize = size_t(EVP_PKEY_get_size(key));
    // Whole blocks are required; a cut file is refused before anything is written.
    if (size % blockSize != 0)
        return false;

    const uint8_t* next = static_cast<const uint8_t*>(data);
    for (const uint8_t* end = next + size; next < end; next += blockSize)
    {
        size_t written = blockSize;
        // Each block yields its own length, and the output is packed without gaps. On failure
        // outSize keeps the bytes of the blocks opened before, so the result must be checked
        // first.
        if (EVP_PKEY_verify_recover(context.get(), static_cast<uint8_t*>(out) + *outSize, &written, next, blockSize) <= 0)
        {
            LogCryptoErrors();
            return false;
        }
        *outSize += written;
    }
    return true;
}

// Runs over the data and then the name in capitals, so the case of ASCII letters in the name does
// not matter. With both empty the starting value comes back.
uint16_t Crc16Name(const void* data, size_t length, const char* name)
{
    uint16_t value = 0xFFFF;
    for (const uint8_t* byte = static_cast<const uint8_t*>(data); length > 0; --length)
        Mix(&value, *byte++);
    for (; *name; ++name)
        Mix(&value, uint16_t(int16_t(static_cast<signed char>(ToUpperChar(*name)))));
    return value;
}

void LogCryptoErrors()
{
    // Takes the oldest error first and removes it, until the calling thread's queue answers 0.
    while (const unsigned long error = ERR_get_error())
    {
        char text[256];
        ERR_error_string_n(error, text, sizeof(text));
        // Passed as an argument, so that a percent sign in the text is not read as a format.
        myprintf(0, "%s", text);
    }
}
