// Writing files made of nested chunks: a 16-bit tag, a 32-bit size that counts the header and all inside, the content.
// The same code runs twice: the first pass measures, the second writes.
//
//     OpenChunkFile(path, "wps", 0); write; CloseChunkFile
//     OpenChunkFile(path, "wp", GetChunkFileSize()); write; CloseChunkFile
#pragma once

#include <cstdint>

#include "exec/resource_file.h"

constexpr uint32_t CHUNK_HEADER_SIZE = 6;

T_RFILE* OpenChunkFile(const char* path, const char* mode, uint32_t bufferSize);
uint32_t StartChunk(T_RFILE* file, uint16_t tag);       // position of the content
bool     EndChunk(T_RFILE* file);                       // false: not the measured size
void     WriteEmptyChunk(T_RFILE* file, uint16_t tag);
bool     CloseChunkFile(T_RFILE* file);                 // false when a write failed
uint32_t GetChunkFileSize();
