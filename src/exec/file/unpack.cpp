// Unpacking of "RNC" data. Damaged data never leads outside the two blocks.
#include <algorithm>
#include <bit>
#include <cstring>

#include "exec/core/bytes.h"
#include "exec/memory/memory.h"
#include "exec/resource/resource_file.h"

namespace
{
constexpr size_t HEADER_SIZE          = 18;
constexpr size_t METHOD_OFFSET        = 3;
constexpr size_t UNPACKED_SIZE_OFFSET = 4;
constexpr size_t USUAL_GAIN           = 16;     // few files shrink to less than this part

uint32_t ReadBigEndian(const uint8_t* bytes)
{
    return uint32_t{bytes[0]} << 24 | uint32_t{bytes[1]} << 16 | uint32_t{bytes[2]} << 8 | bytes[3];
}

// The unpacked block as it fills up. Without a block it only counts.
class cOutput
{
public:
    cOutput(uint8_t* block, size_t size) : m_block(block), m_size(size) {}

    size_t Left() const { return m_size - m_filled; }

    bool Copy(const uint8_t* bytes, size_t length)
    {
        if (!bytes || length > Left())
            return false;
        if (m_block)
            memcpy(m_block + m_filled, bytes, length);
        m_filled += length;
        return true;
    }

    bool Repeat(size_t distance, size_t length)
    {
        if (distance > m_filled || length > Left())
            return false;
        if (m_block)
            CopyMatch(m_block + m_filled, distance, length);
        m_filled += length;
        return true;
    }

private:
    // A match may overlap what it writes: it then repeats itself.
    static void CopyMatch(uint8_t* to, size_t distance, size_t length)
    {
        const uint8_t* from = to - distance;
        if (distance >= length)
            memcpy(to, from, length);
        else
            for (size_t i = 0; i < length; ++i)
                to[i] = from[i];
    }

    uint8_t* m_block;
    size_t   m_size;
    size_t   m_filled = 0;
};

// --- Method 1: Huffman codes, bits least significant first from little-endian 16-bit words. Literal bytes lie
// between the words, behind the one that is being read.
class cWordBits
{
public:
    cWordBits(const uint8_t* data, size_t size) : m_data(data), m_size(size) {}

    // At least the next 32 bits; zeros past the end.
    uint32_t Peek()
    {
        if (m_count < 32)
            Refill();
        return uint32_t(m_bits);
    }

    void Skip(uint32_t count)
    {
        m_bits >>= count;
        m_count -= count;
    }

    uint32_t Read(uint32_t count)
    {
        const uint32_t value = Peek() & ((1u << count) - 1);
        Skip(count);
        return value;
    }

    // Null when fewer are left.
    const uint8_t* TakeLiterals(size_t length)
    {
        GiveBackWords();
        if (m_position > m_size || length > m_size - m_position)
            return nullptr;
        const uint8_t* literals = m_data + m_position;
        m_position += length;
        return literals;
    }

    bool AtEnd()
    {
        GiveBackWords();
        return m_position >= m_size;
    }

private:
    void Refill()
    {
        uint64_t next = 0;
        if (m_position + sizeof(next) <= m_size)
            memcpy(&next, m_data + m_position, sizeof(next));
        else if (m_position < m_size)
            memcpy(&next, m_data + m_position, m_size - m_position);
        const uint32_t words = (64 - m_count) / 16;
        m_bits |= next << m_count;
        m_count += words * 16;
        m_position += words * 2;
    }

    void GiveBackWords()
    {
        m_position -= m_count / 16 * 2;
        m_count %= 16;
        m_bits &= (uint64_t{1} << m_count) - 1;
    }

    const uint8_t* m_data;
    size_t         m_size;
    size_t         m_position = 0;      // of the next word to take into m_bits
    uint64_t       m_bits     = 0;
    uint32_t       m_count    = 0;      // bits that count in m_bits
};

// Codes for the numbers of one kind: symbol s stands for s itself below 2, else for 2^(s-1) and s-1 further bits.
class cNumberCodes
{
public:
    static constexpr uint32_t NO_NUMBER = UINT32_MAX;

    // False when the lengths make no code.
    bool ReadLengths(cWordBits* bits)
    {
        m_symbols = bits->Read(5);
        if (m_symbols > MAX_SYMBOLS)
            return false;
        for (uint32_t symbol = 0; symbol < m_symbols; ++symbol)
            m_length[symbol] = uint8_t(bits->Read(4));
        return AssignCodes();
    }

    uint32_t ReadNumber(cWordBits* bits) const
    {
        const uint32_t ahead = bits->Peek();
        const uint32_t entry = m_lookup[ahead & (LOOKUP_SIZE - 1)];
        const uint32_t symbol = entry ? entry >> 4 : FindLongCode(ahead);
        if (symbol == NO_NUMBER)
            return NO_NUMBER;
        bits->Skip(m_length[symbol]);
        return symbol < 2 ? symbol : (1u << (symbol - 1)) + bits->Read(symbol - 1);
    }

private:
    static constexpr uint32_t MAX_SYMBOLS = 16;
    static constexpr uint32_t MAX_LENGTH  = 15;
    static constexpr uint32_t LOOKUP_BITS = 8;
    static constexpr uint32_t LOOKUP_SIZE = 1 << LOOKUP_BITS;

    // Shorter codes first, in the order of the symbols; stored with the first bit lowest, as they are read.
    bool AssignCodes()
    {
        memset(m_lookup, 0, sizeof(m_lookup));
        uint32_t code = 0;
        for (uint32_t length = 1; length <= MAX_LENGTH; ++length, code <<= 1)
            for (uint32_t symbol = 0; symbol < m_symbols; ++symbol)
            {
                if (m_length[symbol] != length)
                    continue;
                if (code >> length)
                    return false;
                m_code[symbol] = uint16_t(Reversed(code++, length));
                for (uint32_t i = m_code[symbol]; length <= LOOKUP_BITS && i < LOOKUP_SIZE; i += 1u << length)
                    m_lookup[i] = uint8_t(symbol << 4 | length);
            }
        return true;
    }

    static uint32_t Reversed(uint32_t code, uint32_t length)
    {
        uint32_t reversed = 0;
        for (; length > 0; --length, code >>= 1)
            reversed = reversed << 1 | (code & 1);
        return reversed;
    }

    uint32_t FindLongCode(uint32_t ahead) const
    {
        for (uint32_t symbol = 0; symbol < m_symbols; ++symbol)
            if (m_length[symbol] > LOOKUP_BITS && (ahead & ((1u << m_length[symbol]) - 1)) == m_code[symbol])
                return symbol;
        return NO_NUMBER;
    }

    uint32_t m_symbols;
    uint8_t  m_length[MAX_SYMBOLS];
    uint16_t m_code[MAX_SYMBOLS];
    uint8_t  m_lookup[LOOKUP_SIZE];     // symbol << 4 | length by the next bits; 0 for a longer code or none
};

bool UnpackWords(const uint8_t* packed, size_t length, cOutput* output)
{
    constexpr uint32_t NONE = cNumberCodes::NO_NUMBER;

    cNumberCodes literals, distances, lengths;
    cWordBits    bits(packed, length);
    bits.Read(2);
    while (output->Left() > 0)
    {
        if (bits.AtEnd() || !literals.ReadLengths(&bits) || !distances.ReadLengths(&bits) || !lengths.ReadLengths(&bits))
            return false;
        for (uint32_t runs = bits.Read(16); runs > 0; --runs)
        {
            const uint32_t run = literals.ReadNumber(&bits);
            if (run == NONE || (run > 0 && !output->Copy(bits.TakeLiterals(run), run)))
                return false;
            if (runs == 1)      // no match behind a chunk's last literals
                break;
            const uint32_t distance = distances.ReadNumber(&bits);
            const uint32_t match    = lengths.ReadNumber(&bits);
            if (distance == NONE || match == NONE || !output->Repeat(distance + 1, match + 2))
                return false;
        }
    }
    return true;
}

// --- Method 2: fixed codes, bits most significant first from single bytes that lie between the literal bytes.
class cByteBits
{
public:
    cByteBits(const uint8_t* data, size_t size) : m_bytes(data, size) {}

    uint8_t        ReadByte() { return m_bytes.Read<uint8_t>(); }
    const uint8_t* TakeLiterals(size_t length) { return m_bytes.Take(length); }

    uint32_t Read()
    {
        FetchByte();
        const uint32_t bit = m_bits >> 7;
        Drop(1);
        return bit;
    }

    uint32_t Read(uint32_t count)
    {
        uint32_t value = 0;
        for (; count > 0; --count)
            value = value << 1 | Read();
        return value;
    }

    // Passes over the 0 bits that come next in this byte, at most so many.
    uint32_t TakeZeros(size_t most)
    {
        FetchByte();
        const uint32_t zeros = uint32_t(std::min<size_t>({uint32_t(std::countl_zero(m_bits)), m_count, most}));
        Drop(zeros);
        return zeros;
    }

private:
    void FetchByte()
    {
        if (m_count > 0)
            return;
        m_bits  = ReadByte();
        m_count = 8;
    }

    void Drop(uint32_t count)
    {
        m_bits = uint8_t(m_bits << count);
        m_count -= count;
    }

    cByteReader m_bytes;
    uint8_t     m_bits  = 0;        // the next bit is the highest
    uint32_t    m_count = 0;        // bits left in m_bits
};

uint32_t ReadMatchDistance(cByteBits* bits)
{
    uint32_t high = 0;
    if (bits->Read())
    {
        const uint32_t first = bits->Read();
        if (!bits->Read())
            high = first ? 1 : 2 + bits->Read();
        else
        {
            high = first << 1 | bits->Read();
            high = bits->Read() ? 4 + high : 8 + (high << 1 | bits->Read());
        }
    }
    return (high << 8 | bits->ReadByte()) + 1;
}

// 4 to 8, or 9 for a run of literals.
uint32_t ReadMatchLength(cByteBits* bits)
{
    const uint32_t length = 4 + bits->Read();
    return bits->Read() ? (length - 1) * 2 + bits->Read() : length;
}

// What follows a 1 bit: a match, a run of literals or the end of a chunk.
bool UnpackToken(cByteBits* bits, cOutput* output)
{
    constexpr uint32_t LITERAL_RUN = 9;

    if (!bits->Read())
    {
        const uint32_t length = ReadMatchLength(bits);
        if (length != LITERAL_RUN)
            return output->Repeat(ReadMatchDistance(bits), length);
        const uint32_t run = bits->Read(4) * 4 + 12;
        return output->Copy(bits->TakeLiterals(run), run);
    }
    if (!bits->Read())
        return output->Repeat(size_t{bits->ReadByte()} + 1, 2);
    if (!bits->Read())
        return output->Repeat(ReadMatchDistance(bits), 3);

    const uint32_t length = bits->ReadByte();
    if (length > 0)
        return output->Repeat(ReadMatchDistance(bits), length + 8);
    bits->Read();       // whether another chunk follows; the unpacked size tells that too
    return true;
}

bool UnpackBytes(const uint8_t* packed, size_t length, cOutput* output)
{
    cByteBits bits(packed, length);
    bits.Read(2);
    while (output->Left() > 0)
    {
        // Each 0 bit stands for a literal; those of one bit byte lie next to each other.
        const uint32_t literals = bits.TakeZeros(output->Left());
        if (literals > 0 ? !output->Copy(bits.TakeLiterals(literals), literals)
                         : bits.Read() && !UnpackToken(&bits, output))
            return false;
    }
    return true;
}
}

bool IsDataCompressed(const void* block, size_t length)
{
    return length >= 3 && memcmp(block, "RNC", 3) == 0;
}

uint32_t GetUnpackedSize(const void* block, size_t length)
{
    return length >= HEADER_SIZE ? ReadBigEndian(static_cast<const uint8_t*>(block) + UNPACKED_SIZE_OFFSET) : 0;
}

int16_t UnpackRNC(const void* packed, size_t packedLength, void* output, size_t outputSize)
{
    if (!IsDataCompressed(packed, packedLength))
        return UNPACK_NO_SIGNATURE;
    const uint32_t size = GetUnpackedSize(packed, packedLength);
    if (packedLength < HEADER_SIZE || size > outputSize)
        return UNPACK_DAMAGED;

    const uint8_t* header = static_cast<const uint8_t*>(packed);
    const uint8_t* data   = header + HEADER_SIZE;
    const size_t   length = packedLength - HEADER_SIZE;
    cOutput        block(static_cast<uint8_t*>(output), size);
    bool           done   = false;
    switch (header[METHOD_OFFSET])
    {
    case 0:  done = size <= length && block.Copy(data, size); break;
    case 1:  done = UnpackWords(data, length, &block); break;
    case 2:  done = UnpackBytes(data, length, &block); break;
    default: return UNPACK_UNKNOWN_METHOD;
    }
    return done ? UNPACK_OK : UNPACK_DAMAGED;
}

uint8_t* UnpackBlock(uint8_t* packed, uint32_t* size, int16_t* error)
{
    const uint32_t unpackedSize = GetUnpackedSize(packed, *size);
    uint8_t*       unpacked     = nullptr;

    // A damaged header may name any size. One far above the packed data's must be borne out before it gets memory.
    *error = unpackedSize / USUAL_GAIN <= *size ? int16_t{UNPACK_OK} : UnpackRNC(packed, *size, nullptr, unpackedSize);
    if (*error == UNPACK_OK)
    {
        unpacked = static_cast<uint8_t*>(AllocMem(size_t{unpackedSize} + 1));
        *error   = unpacked ? UnpackRNC(packed, *size, unpacked, unpackedSize) : int16_t{UNPACK_DAMAGED};
    }
    FreeMem(packed);
    if (*error != UNPACK_OK)
    {
        if (unpacked)
            FreeMem(unpacked);
        return nullptr;
    }
    unpacked[unpackedSize] = 0;
    *size                  = unpackedSize;
    return unpacked;
}
