// Packs data the three ways that the unpacker reads. Greedy and simple: for tests and benchmarks.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "exec/file/pack.h"

namespace rnc
{
struct T_MATCH
{
    size_t literals;    // bytes in front of it
    size_t distance;
    size_t length;      // 0 after the last literals
};

// Every place where the last three bytes occurred before is a match, made as long as it goes.
inline std::vector<T_MATCH> FindMatches(std::string_view data, size_t farthest, size_t longest)
{
    std::unordered_map<uint32_t, size_t> seen;
    std::vector<T_MATCH>                 matches;
    size_t                               literals = 0;
    for (size_t i = 0; i < data.size();)
    {
        size_t length = 0, from = 0;
        if (i + 3 <= data.size())
        {
            const uint32_t key   = uint8_t(data[i]) | uint8_t(data[i + 1]) << 8 | uint8_t(data[i + 2]) << 16;
            const auto     known = seen.find(key);
            if (known != seen.end() && i - known->second <= farthest)
                for (from = known->second; length < longest && i + length < data.size() && data[from + length] == data[i + length];)
                    ++length;
            seen[key] = i;
        }
        if (length >= 3)
        {
            matches.push_back({literals, i - from, length});
            literals = 0;
            i += length;
        }
        else
        {
            ++literals;
            ++i;
        }
    }
    matches.push_back({literals, 0, 0});
    return matches;
}

inline std::string WithHeader(uint8_t method, size_t size, const std::string& packed)
{
    std::string header = "RNC";
    header += char(method);
    for (const size_t number : {size, packed.size()})
        for (int shift = 24; shift >= 0; shift -= 8)
            header += char(number >> shift);
    return header + std::string(6, '\0') + packed;
}

inline std::string PackStored(std::string_view data)
{
    return WithHeader(0, data.size(), std::string(data));
}

// Bits least significant first in 16-bit words. Literals go behind the word that the next bit belongs to.
class cWordBits
{
public:
    void Write(uint32_t value, uint32_t count)
    {
        for (; count > 0; --count, value >>= 1)
        {
            if (m_used == 16)
            {
                m_word = bytes.size();
                m_used = 0;
                bytes.append(2, '\0');
            }
            if (value & 1)
                bytes[m_word + m_used / 8] |= char(1 << m_used % 8);
            ++m_used;
        }
    }

    std::string bytes;

private:
    size_t   m_word = 0;
    uint32_t m_used = 16;
};

inline uint32_t SymbolOf(size_t number)
{
    uint32_t symbol = 0;
    for (; number > 0; number >>= 1)
        ++symbol;
    return symbol;
}

// Four bits for every symbol: no gain from their frequencies, but a complete code. "Long" adds codes of 10 bits.
struct T_CODES
{
    explicit T_CODES(bool longCodes)
    {
        length.fill(4);
        if (longCodes)
            for (uint32_t symbol = 0; symbol < 16; ++symbol)
                length[symbol] = symbol < 8 ? symbol + 1 : 11;      // 1 to 8 bits, then eight codes of 11
        uint32_t next = 0;
        for (uint32_t bits = 1; bits < 16; ++bits, next <<= 1)
            for (uint32_t symbol = 0; symbol < 16; ++symbol)
                if (length[symbol] == bits)
                    code[symbol] = next++;
    }

    void WriteLengths(cWordBits* out) const
    {
        out->Write(16, 5);
        for (const uint32_t bits : length)
            out->Write(bits, 4);
    }

    void WriteNumber(cWordBits* out, size_t number) const
    {
        const uint32_t symbol = SymbolOf(number);
        for (uint32_t bit = length[symbol]; bit-- > 0;)
            out->Write(code[symbol] >> bit, 1);
        if (symbol > 1)
            out->Write(uint32_t(number), symbol - 1);
    }

    std::array<uint32_t, 16> length;
    std::array<uint32_t, 16> code{};
};

inline std::string PackWords(std::string_view data, bool longCodes = false)
{
    const std::vector<T_MATCH> matches = FindMatches(data, 32767, 32767);
    const T_CODES              codes(longCodes);
    cWordBits                  out;
    out.Write(0, 2);
    const char* next = data.data();
    for (size_t i = 0; i < matches.size();)
    {
        const size_t runs = std::min<size_t>(matches.size() - i, 1000);
        for (int table = 0; table < 3; ++table)
            codes.WriteLengths(&out);

        // A chunk ends with literals, so a match at its end needs a run of none behind it.
        const bool open = i + runs < matches.size();
        out.Write(uint32_t(runs + open), 16);
        for (const size_t end = i + runs; i < end; ++i)
        {
            const T_MATCH& match = matches[i];
            codes.WriteNumber(&out, match.literals);
            out.bytes.append(next, match.literals);
            next += match.literals + match.length;
            if (match.length > 0)
            {
                codes.WriteNumber(&out, match.distance - 1);
                codes.WriteNumber(&out, match.length - 2);
            }
        }
        if (open)
            codes.WriteNumber(&out, 0);
    }
    return WithHeader(1, data.size(), out.bytes);
}

// The engine's own packer.
inline std::string PackBytes(std::string_view data)
{
    const std::vector<uint8_t> packed = PackRNC(reinterpret_cast<const uint8_t*>(data.data()), data.size());
    return {packed.begin(), packed.end()};
}
}
