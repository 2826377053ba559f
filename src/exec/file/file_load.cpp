// Reading and writing whole files: plain, packed or encrypted.
#include <atomic>
#include <string>

#include "exec/core/bytes.h"
#include "exec/core/log.h"
#include "exec/exec_base.h"
#include "exec/file/crypt.h"
#include "exec/file/file.h"
#include "exec/memory/memory.h"
#include "exec/resource/resource_file.h"
#include "host/files/files.h"

thread_local uint16_t ExecFileError;

namespace
{
constexpr uint32_t CHECK_VALUE_SIZE = 2;    // behind the blocks of crypt mode 1

// A failed load can leave an earlier size here, or that of the encrypted file, so it means
// something only after a block was returned.
thread_local uint32_t lastLoadSize;

std::string CrfPath(const char* path)
{
    return std::string(path) + ".crf";
}

std::string CrfName(const std::string& crfPath)
{
    // Without a separator find_last_of gives npos, and npos + 1 is 0, so the whole text is the
    // name.
    return crfPath.substr(crfPath.find_last_of("\\/") + 1);
}

// The file's bytes as they are, with a terminator behind them.
uint8_t* ReadFileBytes(const char* path, uint32_t* size)
{
    T_HOST_FILE* file = OpenHostFile(path, FileMode::Read);
    if (!file)
        return nullptr;

    const uint64_t fileSize = GetHostFileSize(file);
    // The limit keeps the size, even with a terminator counted, within the 32 bits it is handed
    // out in.
    uint8_t*       block    = fileSize < UINT32_MAX ? static_cast<uint8_t*>(AllocMem(fileSize + 1)) : nullptr;
    if (block && ReadHostFile(file, block, fileSize) != fileSize)
    {
        FreeMem(block);
        block = nullptr;
    }
    // Closed before the block is looked at, so that a failed allocation or read doesn't leave the
    // file open.
    CloseHostFile(file);
    if (!block)
        return nullptr;

    block[fileSize] = 0;
    *size           = uint32_t(fileSize);
    // Several threads may load at once. Only the sum has to be right, so no order with other
    // memory is asked for.
    std::atomic_ref(_ResourceBase.totalLoaded).fetch_add(fileSize, std::memory_order_relaxed);
    return block;
}

uint8_t* LoadPlainFile(const char* path, uint32_t extraBytes)
{
    uint32_t size  = 0;
    uint8_t* block = ReadFileBytes(path, &size);
    if (block && IsDataCompressed(block, size))
    {
        int16_t error;
        block      = UnpackBlock(block, &size, &error);
        // The terminator from ReadFileBytes lay behind the packed bytes and isn't counted for the
        // unpacked block. Through LoadTextFile a plain file of 10 bytes reports 11, but one that
        // unpacks to 10 bytes reports 10.
        extraBytes = 0;
    }
    if (block)
        lastLoadSize = size + extraBytes;
    return block;
}

// What the blocks hold, with a terminator behind it; null when they can't be decrypted.
uint8_t* DecryptContent(const uint8_t* blocks, uint32_t blocksSize, uint32_t cryptMode, size_t* size)
{
    // An RSA block never holds more than its own size, so the size of the blocks is room enough;
    // the extra byte is for the terminator.
    uint8_t* content = static_cast<uint8_t*>(AllocMem(size_t{blocksSize} + 1));
    if (!content)
        return nullptr;
    if (!DecryptBlocks(&_ExecBase.crypto, blocks, blocksSize, content, size, cryptMode))
    {
        FreeMem(content);
        return nullptr;
    }
    content[*size] = 0;
    return content;
}

// A wrong check value is reported, the content is used all the same.
uint8_t* DecryptCrf(const char* path, const uint8_t* crf, uint32_t crfSize, uint32_t cryptMode, size_t* size)
{
    const uint32_t checkSize = cryptMode == 1 ? CHECK_VALUE_SIZE : 0;
    // Without this the unsigned subtraction below would wrap round for a file of 0 or 1 bytes.
    if (crfSize < checkSize)
        return nullptr;

    const uint32_t blocksSize = crfSize - checkSize;
    uint8_t*       content    = DecryptContent(crf, blocksSize, cryptMode, size);
    if (content && checkSize)
    {
        const uint16_t stored = cByteReader(crf + blocksSize, checkSize).Read<uint16_t>();
        // The name goes in with its ".crf", just as SaveCrf puts it in. A file renamed after it
        // was encrypted therefore gives the message but still loads.
        if (stored != Crc16Name(content, *size, CrfName(CrfPath(path)).c_str()))
            myprintf(0, "Wrong crc for file %s", path);
    }
    return content;
}

// The file may have been encrypted with a check value behind its blocks or without one.
uint8_t* DecryptUnchecked(const uint8_t* crf, uint32_t crfSize, size_t* size)
{
    constexpr uint32_t FIRST_KEYS = 1;
    // All bytes are first taken as blocks. Only when that fails are the last two left off as a
    // check value, which is then not compared.
    uint8_t*           content    = DecryptContent(crf, crfSize, FIRST_KEYS, size);
    if (content || crfSize < CHECK_VALUE_SIZE)
        return content;
    return DecryptContent(crf, crfSize - CHECK_VALUE_SIZE, FIRST_KEYS, size);
}

// Frees the encrypted bytes and reports when they gave no content.
uint8_t* HandOutContent(const char* path, uint8_t* crf, uint8_t* content, size_t size)
{
    // Freed whether or not there is content, so callers must not touch the encrypted bytes after
    // this call.
    FreeMem(crf);
    if (content)
        lastLoadSize = uint32_t(size);
    else
        myprintf(0, "Could not decrypt the file : %s", path);
    return content;
}

uint8_t* LoadAnyFile(const char* path, uint32_t extraBytes, uint32_t cryptMode)
{
    if (cryptMode == 0)
        return LoadPlainFile(path, extraBytes);

    uint8_t* crf = LoadPlainFile(CrfPath(path).c_str(), 0);
    // A missing encrypted form is no error: the plain file is used instead.
    if (!crf)
        return LoadPlainFile(path, extraBytes);

    size_t   size    = 0;
    // The load just above has set lastLoadSize to the size of the encrypted bytes, so no other
    // load may come between. The extra byte of a text load isn't counted for decrypted content,
    // though a terminator is there.
    uint8_t* content = DecryptCrf(path, crf, lastLoadSize, cryptMode, &size);
    return HandOutContent(path, crf, content, size);
}

// Encrypts first, so that a missing key leaves the old file alone.
bool SaveCrf(const std::string& crfPath, const T_EXEC_CRYPTO* crypto, const void* data, size_t size, uint32_t cryptMode)
{
    const size_t room = GetCryptSize(crypto, size, cryptMode);
    if (room == 0)
        return false;

    std::string crf(room + CHECK_VALUE_SIZE, 0);
    size_t      blocksSize = 0;
    if (!EncryptBlocks(crypto, data, size, crf.data(), &blocksSize, cryptMode))
        return false;

    // The check value goes right behind the blocks that were really written, not behind the room
    // reserved for them.
    cByteWriter check(crf.data() + blocksSize, CHECK_VALUE_SIZE);
    if (cryptMode == 1)
        check.Write(Crc16Name(data, size, CrfName(crfPath).c_str()));
    // Position stays 0 in mode 2. With 256 bytes of blocks, mode 1 writes 258 bytes and mode 2
    // writes 256.
    return WriteWholeFile(crfPath.c_str(), crf.data(), blocksSize + check.Position());
}
}

uint8_t* LoadFile(const char* path, uint32_t cryptMode)
{
    return LoadAnyFile(path, 0, cryptMode);
}

uint8_t* LoadTextFile(const char* path, uint32_t cryptMode)
{
    return LoadAnyFile(path, 1, cryptMode);
}

uint8_t* LoadCryptFile(const char* path)
{
    // Here the plain file comes first; LoadAnyFile in modes 1 and 2 prefers the encrypted one.
    if (uint8_t* plain = LoadPlainFile(path, 0))
        return plain;
    uint8_t* crf = LoadPlainFile(CrfPath(path).c_str(), 0);
    if (!crf)
        return nullptr;

    size_t   size    = 0;
    uint8_t* content = DecryptUnchecked(crf, lastLoadSize, &size);
    return HandOutContent(path, crf, content, size);
}

uint32_t GetLoadFileSize()
{
    return lastLoadSize;
}

uint16_t SaveFile(const char* path, const void* data, size_t size, uint32_t cryptMode)
{
    const bool saved = cryptMode == 0 ? WriteWholeFile(path, data, size)
                                      : SaveCrf(CrfPath(path), &_ExecBase.crypto, data, size, cryptMode);
    // Set on success too, so an earlier error doesn't linger.
    ExecFileError    = saved ? FILE_OK : FILE_NOT_WRITTEN;
    return ExecFileError;
}

bool EncryptFileToCrf(const T_EXEC_CRYPTO* crypto, const char* source, const char* target, uint32_t mode)
{
    uint32_t size    = 0;
    // Read as it lies on the disk: a packed source is encrypted in its packed form.
    uint8_t* content = ReadFileBytes(source, &size);
    if (!content)
        return false;

    // ReadFileBytes doesn't set this itself; afterwards GetLoadFileSize gives the size of the
    // source.
    lastLoadSize     = size;
    // In mode 1 the target's file name enters the check value, so it must be the name that the
    // file is later loaded by, ".crf" included.
    const bool saved = SaveCrf(target, crypto, content, size, mode);
    FreeMem(content);
    return saved;
}
