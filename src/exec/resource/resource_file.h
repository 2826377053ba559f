// Resource files: a 12-byte header that names type, tag and version, then the type's own data.
// A file is worked on in memory (the usual way; it reaches the disk at RClose) or on the disk itself ("p").
#pragma once

#include <cstddef>
#include <cstdint>

#include "exec/core/text.h"

struct T_RESOURCE_HEADER
{
    uint32_t tag;
    uint16_t type;
    uint16_t version;
    uint32_t size;      // of the whole file
};
constexpr uint32_t RESOURCE_HEADER_SIZE = 12;

struct T_HOST_FILE;

enum T_RFILE_FLAGS : uint16_t
{
    RFILE_READ       = 0x01,
    RFILE_WRITE      = 0x02,
    RFILE_HOST       = 0x04,
    RFILE_COUNT_ONLY = 0x08,
    RFILE_CRYPT_1    = 0x10,
    RFILE_CRYPT_2    = 0x20,
};

struct T_RFILE
{
    uint8_t*     data;          // the whole block, or a host file's header; owned
    uint32_t     position;      // of the next byte
    char*        path;          // owned
    T_HOST_FILE* hostFile;
    uint32_t     size;          // bytes
    uint16_t     flags;
    uint16_t     type;
    void*        attached;      // freed with the file
    bool         failed;        // a write to the disk failed
};

// Mode letters: r read, w write, h with header, c check it, p on the disk, s count only and touch no file, l and k crypt mode 1 and 2.
// Null with ExecFileError when it can't be opened. A memory block given becomes the file's, also then.
T_RFILE* ROpen(const char* path, const char* mode, uint16_t type = 0, uint32_t size = 0, void* block = nullptr, uint32_t blockSize = 0);
void     RClose(T_RFILE* file);         // a failed save leaves its ExecFileError

// Past the end of a memory file nothing is read or written. Each returns whether all bytes were.
bool ReadStruct(T_RFILE* file, void* destination, uint32_t count);
bool WriteStruct(T_RFILE* file, const void* source, uint32_t count);
void WriteStrStruct(T_RFILE* file, const STRING* string);       // size, then the text
bool ReadStrStruct(T_RFILE* file, STRING* string);              // false, with an empty text, when the file ends before it
void WriteStrData(T_RFILE* file, const STRING* string);         // the text alone

T_RESOURCE_HEADER ParseResourceHeader(const void* bytes);       // RESOURCE_HEADER_SIZE of them
uint16_t CheckResourceHeader(const T_RESOURCE_HEADER* header);  // a T_FILE_ERROR
void     WriteResourceHeader(T_RFILE* file);

inline uint32_t BytesLeft(const T_RFILE* file)
{
    return file->position < file->size ? file->size - file->position : 0;
}

// --- RIFF chunk files
struct T_IFF_INIT
{
    uint16_t type;          // resource type, whose tag follows the header
    uint32_t dataSize;      // bytes of all payloads and the tag
    uint32_t chunkCount;
};

T_RFILE* OpenIffFile(const char* path, const char* mode, const T_IFF_INIT* init);
uint32_t StartIffChunk(T_RFILE* file, uint32_t id, uint32_t size);      // position of the payload
bool     CheckIffChunk(T_RFILE* file);
bool     CloseIffFile(T_RFILE* file);

// The function returns how many payload bytes it used (sub-chunks follow them), or T_RIFF_ABORT.
constexpr uint32_t T_RIFF_ABORT = 0xFFFFFFFF;
using T_RIFF_FUNCTION = uint32_t (*)(uint32_t id, uint32_t size, const uint8_t* payload, void* user);
bool ParseRiffChunks(const void* data, size_t length, T_RIFF_FUNCTION function, void* user);

// --- Packed data
bool     IsDataCompressed(const void* block, size_t length);
uint32_t GetUnpackedSize(const void* block, size_t length);

enum T_UNPACK_ERROR : int16_t
{
    UNPACK_OK             = 0,
    UNPACK_NO_SIGNATURE   = -1,
    UNPACK_UNKNOWN_METHOD = -2,
    UNPACK_DAMAGED        = -3,
};
int16_t UnpackRNC(const void* packed, size_t packedLength, void* output, size_t outputSize);     // no output: only checks

// Takes the packed block and its size and gives the unpacked ones, with a terminator behind them; null with an error.
uint8_t* UnpackBlock(uint8_t* packed, uint32_t* size, int16_t* error);
