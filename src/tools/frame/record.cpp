/*
 * Writes texts into a record and reads them back, in two forms: Field pairs with ReadTextField,
 * Text with ReadCountedText.
 */
#include "tools/frame/record.h"

void cRecordWriter::Field(const std::string& text, size_t size)
{
    // One byte is kept for the terminator: a size of 8 takes 7 characters.
    const size_t length = text.size() < size ? text.size() : 0;
    Write(text.data(), length);
    Zeros(size - length);
}

void cRecordWriter::Text(const std::string& text)
{
    Write(static_cast<uint32_t>(text.size() + 1));
    Write(text.c_str(), text.size() + 1);
}

std::string ReadTextField(cByteReader& reader, size_t size)
{
    const auto* text = reinterpret_cast<const char*>(reader.Take(size));
    // A field without a terminator ends at its size.
    return text ? std::string(text, strnlen(text, size)) : std::string();
}

std::string ReadCountedText(cByteReader& reader)
{
    return ReadTextField(reader, reader.Read<uint32_t>());
}

std::vector<std::string> ReadCountedTexts(cByteReader& reader, uint32_t count)
{
    std::vector<std::string> texts;
    while (texts.size() < count)
    {
        std::string text = ReadCountedText(reader);
        // Asked before the text is added, so one that was cut off isn't in the list.
        if (!reader.Good())
            break;
        texts.push_back(std::move(text));
    }
    return texts;
}
