// Writing files made of nested chunks: a 16-bit tag, a 32-bit size that counts the header and all inside, the content.
// The same code runs twice: the first pass measures, the second writes. One file at a time.
//
//     WriteChunkFile(path, [&](T_RFILE* file)
//     {
//         StartChunk(file, tag);
//         WriteStruct(file, &value, sizeof(value));
//         EndChunk(file);
//     });
#pragma once

#include <cstdint>
#include <initializer_list>

#include "exec/resource/resource_file.h"

constexpr uint32_t CHUNK_HEADER_SIZE = 6;

// The passes by hand: mode "wps" measures and touches no file, "wp" writes beside the file, which closing replaces.
T_RFILE* OpenChunkFile(const char* path, const char* mode, uint32_t bufferSize);    // null when it can't be made
uint32_t StartChunk(T_RFILE* file, uint16_t tag);       // position of the content
bool     EndChunk(T_RFILE* file);                       // false: not the measured size
void     WriteEmptyChunk(T_RFILE* file, uint16_t tag);
bool     CloseChunkFile(T_RFILE* file);                 // false when anything went wrong: the old file is still there
uint32_t GetChunkFileSize();

template <class Function>
bool WriteChunkFile(const char* path, const Function& writeContent)
{
    for (const char* mode : {"wps", "wp"})
    {
        T_RFILE* file = OpenChunkFile(path, mode, GetChunkFileSize());
        if (!file)
            return false;
        writeContent(file);
        if (!CloseChunkFile(file))
            return false;
    }
    return true;
}
