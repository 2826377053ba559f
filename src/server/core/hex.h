// The way back from BytesToHex.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

// Letters of either case. Any other character counts as 0, and so do the bytes that the text is too short for.
inline void HexToBytes(void* out, size_t size, std::string_view text)
{
    const auto digit = [](char character)
    {
        const char letter = char(character | 0x20);
        return character >= '0' && character <= '9' ? character - '0' : letter >= 'a' && letter <= 'f' ? letter - 'a' + 10 : 0;
    };
    for (size_t i = 0; i < size; ++i)
        static_cast<uint8_t*>(out)[i] = 2 * i + 1 < text.size() ? uint8_t(digit(text[2 * i]) << 4 | digit(text[2 * i + 1])) : 0;
}
