// Stored records of tools: what they add to the writer that grows and to cByteReader.
#pragma once

#include <string>
#include <vector>

#include "exec/core/bytes.h"

class cRecordWriter : public cGrowingWriter
{
public:
    void Field(const std::string& text, size_t size);       // of a fixed size; a text that is too long is stored as none
    void Text(const std::string& text);                     // 32-bit length, then the text; both with the terminator
};

std::string ReadTextField(cByteReader& reader, size_t size);
std::string ReadCountedText(cByteReader& reader);

// A list of documents, as Text wrote them. It ends where the record is damaged.
std::vector<std::string> ReadCountedTexts(cByteReader& reader, uint32_t count);
