// Stored records of tools: written with a writer that grows, read with cByteReader.
#pragma once

#include <string>
#include <vector>

#include "exec/core/bytes.h"

class cRecordWriter
{
public:
    template <class T>
    void Write(T value)
    {
        static_assert(std::is_arithmetic_v<T> || std::is_enum_v<T>);
        Write(&value, sizeof(T));
    }

    void Write(const void* bytes, size_t length);
    void Zeros(size_t count);                               // where the layout has pointers
    void Field(const std::string& text, size_t size);       // of a fixed size; a text that is too long is stored as none
    void Text(const std::string& text);                     // 32-bit length, then the text; both with the terminator

    const uint8_t* Data() const { return m_bytes.data(); }
    uint32_t       Size() const { return static_cast<uint32_t>(m_bytes.size()); }

private:
    std::vector<uint8_t> m_bytes;
};

std::string ReadTextField(cByteReader& reader, size_t size);
std::string ReadCountedText(cByteReader& reader);

// A list of documents, as Text wrote them. It ends where the record is damaged.
std::vector<std::string> ReadCountedTexts(cByteReader& reader, uint32_t count);
