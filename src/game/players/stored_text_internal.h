// Texts in stored players and records: a 32-bit count, then so many bytes, the terminator among them. An empty one has none.
#pragma once

#include <cstring>
#include <string>

#include "exec/core/bytes.h"

inline uint32_t StoredTextLength(const char* text)
{
    return text[0] ? uint32_t(strlen(text) + 1) : 0;
}

inline size_t StoredTextSize(const char* text)
{
    return sizeof(uint32_t) + StoredTextLength(text);
}

inline void WriteStoredText(cByteWriter* writer, const char* text)
{
    writer->Write(StoredTextLength(text));
    writer->Write(text, StoredTextLength(text));
}

// Up to its terminator, which need not be its last byte.
inline std::string ReadStoredText(cByteReader* reader)
{
    const uint32_t length = reader->Read<uint32_t>();
    const char*    bytes  = reinterpret_cast<const char*>(reader->Take(length));
    return bytes ? std::string(bytes, strnlen(bytes, length)) : std::string();
}
