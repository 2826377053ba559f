// Encrypted files (".crf"): RSA blocks, in mode 1 followed by a check value over content and file name.
// The keys and their secrets are read from the installation's "Auth" folder.
#pragma once

#include <cstddef>
#include <cstdint>

struct T_CRYPTO_KEY;

// The second pair and all that is locked with its secret: an exported game has others than the one that it comes from.
inline constexpr const char* OWN_KEY_FILES[] = {"ExecCrypto_RW.secret", "Default.p12", "ExecCrypto_RW.p12"};

struct T_EXEC_CRYPTO
{
    T_CRYPTO_KEY* decryptionKey[2];     // of crypt mode 1 and 2; null when missing
    T_CRYPTO_KEY* encryptionKey[2];
};

// The mode that this thread's next resource open uses (0 none, 1, 2).
extern thread_local uint32_t ExecCryptMode;

void     InitExecCrypto(T_EXEC_CRYPTO* crypto, const char* folder);
bool     MakeOwnKeys(const char* folder);           // the second pair, where none can be used; false when it can't be written
void     FreeCryptoKeys(T_EXEC_CRYPTO* crypto);
size_t   GetCryptSize(const T_EXEC_CRYPTO* crypto, size_t size, uint32_t mode);     // 0 when the key is missing
bool     EncryptBlocks(const T_EXEC_CRYPTO* crypto, const void* data, size_t size, void* out, size_t* outSize, uint32_t mode);
bool     DecryptBlocks(const T_EXEC_CRYPTO* crypto, const void* data, size_t size, void* out, size_t* outSize, uint32_t mode);
bool     EncryptFileToCrf(const T_EXEC_CRYPTO* crypto, const char* source, const char* target, uint32_t mode);
uint16_t Crc16Name(const void* data, size_t length, const char* name);
void     LogCryptoErrors();
