// Resource files in memory or on the disk, and their header.
#include <algorithm>
#include <cstring>
#include <utility>

#include "exec/core/bytes.h"
#include "exec/core/log.h"
#include "exec/file/file.h"
#include "exec/memory/memory.h"
#include "exec/resource/resource.h"
#include "exec/resource/resource_file.h"
#include "host/files/files.h"

namespace
{
// What the mode letters say.
struct T_MODE
{
    bool     header;
    bool     checkHeader;
    bool     write;
    // These stay with the open file; the three switches above only steer the opening.
    uint16_t flags;
};

// Letters work in either case and any order, and unknown ones are passed over. R needs no case,
// because a mode without W reads. "wlp" gives RFILE_CRYPT_1, RFILE_HOST and RFILE_WRITE, 0x16
// together. C has an effect only along with H, since a file read without a header returns before
// the check.
T_MODE ParseMode(const char* letters)
{
    T_MODE mode{};
    for (; *letters; ++letters)
        switch (ToUpperChar(*letters))
        {
        case 'C': mode.checkHeader = true; break;
        case 'H': mode.header = true; break;
        case 'K': mode.flags |= RFILE_CRYPT_2; break;
        case 'L': mode.flags |= RFILE_CRYPT_1; break;
        case 'P': mode.flags |= RFILE_HOST; break;
        case 'S': mode.flags |= RFILE_COUNT_ONLY; break;
        case 'W': mode.write = true; break;
        }
    mode.flags |= mode.write ? RFILE_WRITE : RFILE_READ;
    return mode;
}

// Mode 2 wins when both letters were given.
uint32_t CryptMode(uint16_t flags)
{
    return flags & RFILE_CRYPT_2 ? 2 : flags & RFILE_CRYPT_1 ? 1 : 0;
}

// Frees the record with all three blocks it owns, but does not close a host file: callers must do
// that first, while the record still holds the handle.
void FreeFile(T_RFILE* file)
{
    for (void* block : {static_cast<void*>(file->data), file->attached, static_cast<void*>(file->path)})
        if (block)
            FreeMem(block);
    FreeMem(file);
}

// The one way out for a failed opening, whatever stage it reached. The error is set last, so
// nothing done while closing and freeing can replace it.
T_RFILE* Fail(T_RFILE* file, uint16_t error)
{
    if (file->hostFile)
        CloseHostFile(file->hostFile);
    FreeFile(file);
    ExecFileError = error;
    return nullptr;
}

bool MakeTarget(T_RFILE* file)
{
    if (file->flags & RFILE_HOST)
        file->hostFile = OpenHostFile(file->path, FileMode::Write);
    else
        file->data = static_cast<uint8_t*>(AllocMemC(std::max(file->size, 1u)));
    return file->hostFile || file->data;
}

T_RFILE* OpenForWriting(T_RFILE* file, const T_MODE& mode, uint32_t size)
{
    // The header records the size of the whole file, so this must be set before
    // WriteResourceHeader runs. A size of 100 with a header makes 112, and the position then
    // stands at 12.
    file->size = size + (mode.header ? RESOURCE_HEADER_SIZE : 0);
    // A counting file gets neither block nor host file, which is also why RClose finds nothing to
    // save for it.
    if (!(file->flags & RFILE_COUNT_ONLY) && !MakeTarget(file))
        return Fail(file, FILE_NOT_WRITTEN);
    if (mode.header)
        WriteResourceHeader(file);
    return file;
}

void ReportUnpackError(int16_t error, const char* path)
{
    switch (error)
    {
    case UNPACK_UNKNOWN_METHOD: ENGINE_FAULT("ROpen: Unpack unknown compression method in file %s", path); break;
    case UNPACK_NO_SIGNATURE:   ENGINE_FAULT("ROpen: Unpack Bad file ID in file %s", path); break;
    default:                    ENGINE_FAULT("ROpen: Unpack unknown internal error in %s", path); break;
    }
}

// A T_FILE_ERROR. The file's block may be there already.
uint16_t LoadContent(T_RFILE* file)
{
    // A block given to ROpen is used as it is, with the size that came along; only without one is
    // the path loaded.
    if (!file->data)
    {
        file->data = LoadFile(file->path, CryptMode(file->flags));
        file->size = GetLoadFileSize();
    }
    if (!file->data)
        return FILE_NOT_READ;
    if (!IsDataCompressed(file->data, file->size))
        return FILE_OK;

    int16_t error;
    // UnpackBlock takes over the packed block, so the old pointer must not be kept. Position and
    // BytesLeft count unpacked bytes from here on. On failure data is null, and FreeFile has no
    // block to free a second time.
    file->data = UnpackBlock(file->data, &file->size, &error);
    if (file->data)
        return FILE_OK;
    ReportUnpackError(error, file->path);
    return FILE_NOT_UNPACKED;
}

uint16_t OpenOnDisk(T_RFILE* file)
{
    file->hostFile = OpenHostFile(file->path, FileMode::Read);
    if (!file->hostFile)
        return FILE_NOT_READ;
    const uint64_t size = GetHostFileSize(file->hostFile);
    file->size          = uint32_t(size);
    // The cast above drops the upper bits: a file of 4294967296 bytes would get size 0. Such files
    // are refused here, and Fail closes them.
    return size <= UINT32_MAX ? FILE_OK : FILE_NOT_READ;
}

T_RFILE* OpenForReading(T_RFILE* file, const T_MODE& mode)
{
    // Only LoadContent decrypts and unpacks; a file read on the disk gives its bytes as they are
    // stored.
    const uint16_t error = file->flags & RFILE_HOST ? OpenOnDisk(file) : LoadContent(file);
    if (error != FILE_OK)
        return Fail(file, error);
    if (!mode.header)
        return file;

    uint8_t bytes[RESOURCE_HEADER_SIZE];
    // Reading the header through ReadStruct leaves the position at 12, where the type's own data
    // begins. A file too short for a header counts as one with a wrong tag.
    if (!ReadStruct(file, bytes, sizeof(bytes)))
        return Fail(file, FILE_WRONG_TAG);
    const T_RESOURCE_HEADER header     = ParseResourceHeader(bytes);
    const uint16_t          wrong      = mode.checkHeader ? CheckResourceHeader(&header) : uint16_t{FILE_OK};
    const bool              wrongType  = mode.checkHeader && header.type != file->type;
    return wrong != FILE_OK || wrongType ? Fail(file, wrong) : file;
}

// Both return how many bytes were moved; a host file may give or take fewer than asked.
uint32_t ReadHostBytes(T_RFILE* file, void* destination, uint32_t count)
{
    // The record's position is the one that counts, so the host file is moved there before each
    // transfer. A failed seek counts as 0 bytes moved.
    return SeekHostFile(file->hostFile, file->position) ? uint32_t(ReadHostFile(file->hostFile, destination, count)) : 0;
}

uint32_t WriteHostBytes(T_RFILE* file, const void* source, uint32_t count)
{
    return SeekHostFile(file->hostFile, file->position) ? uint32_t(WriteHostFile(file->hostFile, source, count)) : 0;
}
}

T_RESOURCE_HEADER ParseResourceHeader(const void* bytes)
{
    // Read field by field, 4 + 2 + 2 + 4 = 12 bytes, so neither the alignment of the bytes nor
    // padding in the struct matters.
    cByteReader       reader(bytes, RESOURCE_HEADER_SIZE);
    T_RESOURCE_HEADER header;
    header.tag     = reader.Read<uint32_t>();
    header.type    = reader.Read<uint16_t>();
    header.version = reader.Read<uint16_t>();
    header.size    = reader.Read<uint32_t>();
    return header;
}

T_RFILE* ROpen(const char* path, const char* letters, uint16_t type, uint32_t size, void* block, uint32_t blockSize)
{
    const T_MODE mode = ParseMode(letters);
    T_RFILE*     file = AllocRecord<T_RFILE>();
    ExecFileError     = FILE_OK;
    if (!file)
        return nullptr;

    uint32_t pathSize;
    allocString(path, &file->path, &pathSize);
    file->flags = mode.flags;
    file->type  = type;
    if (mode.write)
        return OpenForWriting(file, mode, size);
    // Handed over before the opening starts, so that a failure there frees the block along with
    // the record.
    file->data = static_cast<uint8_t*>(block);
    file->size = blockSize;
    return OpenForReading(file, mode);
}

void RClose(T_RFILE* file)
{
    bool saved = true;
    // A failed close matters only after writing; a file that was read has nothing to lose.
    if (file->hostFile)
        saved = CloseHostFile(file->hostFile) || !(file->flags & RFILE_WRITE);
    else if (file->data && file->flags & RFILE_WRITE)
        saved = SaveFile(file->path, file->data, file->size, CryptMode(file->flags)) == FILE_OK;

    // A host file may close well after a short write, so the mark left by WriteStruct is asked,
    // too. The path is needed for the message, hence the record is freed last.
    if (!saved || file->failed)
    {
        ExecFileError = FILE_NOT_WRITTEN;
        myprintf(0, "RClose: Could not save file %s", file->path);
    }
    FreeFile(file);
}

// In memory it is all or nothing: with 10 bytes left, a demand for 12 returns false and leaves the
// position alone. A host file may fill part of the destination, and its position moves by the full
// count even then.
bool ReadStruct(T_RFILE* file, void* destination, uint32_t count)
{
    uint32_t done = count;
    if (file->hostFile)
        done = ReadHostBytes(file, destination, count);
    else if (count <= BytesLeft(file))
        cByteReader(file->data + file->position, count).Read(destination, count);
    else
        return false;
    file->position += count;
    return done == count;
}

bool WriteStruct(T_RFILE* file, const void* source, uint32_t count)
{
    // Counting adds up sizes without any limit, so the final position tells how much room the same
    // calls need. A header and a string of 5 bytes give 12 + 4 + 5 = 21.
    if (file->flags & RFILE_COUNT_ONLY)
    {
        file->position += count;
        return true;
    }
    if (!file->hostFile)
    {
        cByteWriter block(file->data + file->position, BytesLeft(file));
        block.Write(source, count);
        // Moves by what the writer reports, not by the count asked for.
        file->position += uint32_t(block.Position());
        return block.Good();
    }

    const uint32_t done = WriteHostBytes(file, source, count);
    // Moves by the full count even after a short write, so later data keeps its intended place.
    file->position += count;
    if (done == count)
        return true;
    if (!std::exchange(file->failed, true))     // a full disk refuses all that follows, too
        ENGINE_FAULT("WriteStruct: Could not write correct amount of data. Demand %d, actual %d", int(count), int(done));
    return false;
}

void WriteStrStruct(T_RFILE* file, const STRING* string)
{
    WriteStruct(file, &string->size, sizeof(string->size));
    WriteStrData(file, string);
}

// The buffer may be longer than its text: what an older text left there stays out of the file.
void WriteStrData(T_RFILE* file, const STRING* string)
{
    static const char ZEROS[64] = {};

    uint32_t left = string->size;
    // An empty string may have no buffer at all, so its text is not touched.
    if (left == 0)
        return;
    const uint32_t length = uint32_t(strnlen(string->text, left));
    WriteStruct(file, string->text, length);
    // Zeros fill up to the size already written before the text, or a reader would take the
    // following data for text. Size 200 with 50 characters writes 50, then 64, 64 and 22 zeros.
    for (left -= length; left > 0;)
    {
        const uint32_t count = std::min<uint32_t>(left, sizeof(ZEROS));
        WriteStruct(file, ZEROS, count);
        left -= count;
    }
}

bool ReadStrStruct(T_RFILE* file, STRING* string)
{
    FreeString(string);
    uint32_t size = 0;
    // The size comes from the file, so it is held against the bytes left before anything is
    // allocated; a damaged one can't ask for a huge buffer.
    if (!ReadStruct(file, &size, sizeof(size)) || size > BytesLeft(file))
        return false;
    if (size == 0)
        return true;
    // One byte more than the size counts, for a terminator. The sum is made in size_t, as the
    // largest 32-bit size would wrap to 0.
    string->text = static_cast<char*>(AllocMemC(size_t{size} + 1));
    if (!string->text)
        return false;
    string->size = size;
    return ReadStruct(file, string->text, size);
}

uint16_t CheckResourceHeader(const T_RESOURCE_HEADER* header)
{
    // Looked up quietly: GetResourceHandler would raise a fault, but a foreign file is an ordinary
    // case.
    const T_RESOURCE_HANDLER* handler = FindResourceHandler(header->type);
    if (!handler)
    {
        myprintf(1, "CheckResourceHeader: No kind of resource has the type %d", int(header->type));      // another program's file
        return IsResourceType(header->type) ? FILE_NO_HANDLER : FILE_BAD_TYPE;
    }
    if (header->tag != handler->tag)
        return FILE_WRONG_TAG;
    // Older files pass, and it is left to their reader to handle them. A handler of version 3
    // takes 1 to 3 and refuses 4.
    return header->version > handler->version ? FILE_NEWER_VERSION : FILE_OK;
}

void WriteResourceHeader(T_RFILE* file)
{
    // Without a handler the fault is raised but a header with tag and version 0 is still written,
    // so the data after it starts at byte 12 all the same.
    const T_RESOURCE_HANDLER* handler = GetResourceHandler(file->type);
    uint8_t                   bytes[RESOURCE_HEADER_SIZE];
    cByteWriter               writer(bytes, sizeof(bytes));
    writer.Write(handler ? handler->tag : 0u);
    writer.Write(file->type);
    // The typed zero keeps the value two bytes wide; a plain 0 would make the expression an int
    // and spoil the 12-byte layout.
    writer.Write(handler ? handler->version : uint16_t{0});
    writer.Write(file->size);
    WriteStruct(file, bytes, sizeof(bytes));
}
