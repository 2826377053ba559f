// Method 2 has fixed codes, so all that a packer decides is which matches to take: here the longest of the latest few.
#include "exec/file/pack.h"

#include <algorithm>
#include <string_view>
#include <utility>

namespace
{
// Also the size of the ring m_before, so a place's link is overwritten just when the place falls
// out of reach.
constexpr size_t WINDOW         = 4096;     // bytes that a match reaches back
constexpr size_t SHORTEST_MATCH = 3;
// A long length is stored as one byte holding the length less 8. 263 therefore gives 255, the most
// that the byte holds.
constexpr size_t LONGEST_MATCH  = 255 + 8;
constexpr size_t MOST_TRIES     = 32;       // earlier places compared for one match
constexpr size_t SHORTEST_RUN   = 12;       // of literals; runs grow in steps of 4
// Four bits hold the run's size in steps: (72 - 12) / 4 = 15 is their highest value.
constexpr size_t LONGEST_RUN    = 72;
constexpr size_t PROGRESS_STEP  = 1 << 18;  // bytes
constexpr size_t HEADER_SIZE    = 18;

struct T_MATCH
{
    size_t distance;
    size_t length;      // 0: none
};

// The places inside the window, chained by their first three bytes.
class cMatchFinder
{
public:
    cMatchFinder(const uint8_t* data, size_t size) : m_data(data), m_size(size), m_latest(1 << HASH_BITS), m_before(WINDOW) {}

    // Places are asked for in rising order.
    T_MATCH Find(size_t position)
    {
        // Too close to the end there is nothing to hash: Hash reads three bytes, so this return
        // must come before it.
        const size_t longest = std::min(LONGEST_MATCH, m_size - position);
        if (longest < SHORTEST_MATCH)
            return {};
        // Enters the places up to here but not this one, which would otherwise match itself. The
        // places inside the last match are caught up on too, so later matches can start there.
        for (; m_entered < position; ++m_entered)
            m_before[m_entered % WINDOW] = std::exchange(m_latest[Hash(m_entered)], uint32_t(m_entered + 1));

        const uint8_t* here  = m_data + position;
        T_MATCH        best  = {};
        size_t         tries = MOST_TRIES;
        // A link is a place plus 1, so this lets distances up to 4096 through: from position 5000,
        // link 905 is place 904. The distance is tested before the ring is read, because the slots
        // of older places already hold newer ones.
        for (size_t link = m_latest[Hash(position)]; link && position - link < WINDOW && tries--; link = m_before[(link - 1) % WINDOW])
        {
            // The earlier place may run on past the current one. Such an overlapping match is
            // valid, as the unpacker copies byte by byte then.
            const size_t length = size_t(std::mismatch(here, here + longest, m_data + link - 1).first - here);
            // Different bytes can share a hash; the minimum length drops those. Of equal lengths
            // the first found stays, which is the nearest.
            if (length >= SHORTEST_MATCH && length > best.length)
                best = {position - (link - 1), length};
            if (length == longest)
                break;
        }
        return best;
    }

private:
    static constexpr uint32_t HASH_BITS = 14;

    uint32_t Hash(size_t position) const
    {
        // Needs three readable bytes at the position. The product's top 14 bits choose the slot in
        // m_latest.
        const uint8_t* bytes = m_data + position;
        return uint32_t(bytes[0] | bytes[1] << 8 | bytes[2] << 16) * 2654435761u >> (32 - HASH_BITS);
    }

    const uint8_t*        m_data;
    size_t                m_size;
    size_t                m_entered = 0;
    std::vector<uint32_t> m_latest;     // places plus 1, as the next; 0: none
    std::vector<uint32_t> m_before;
};

// Bits go most significant first into single bytes, each placed where its first bit is needed.
class cPacker
{
public:
    void Bits(std::string_view bits)
    {
        for (const char bit : bits)
            Bit(bit == '1');
    }

    void Literals(const uint8_t* first, size_t count)
    {
        while (count >= SHORTEST_RUN)
        {
            // 30 literals give a run of 28, coded as (28 - 12) / 4 = 4, and the last 2 follow
            // singly.
            const size_t run = std::min(count / 4 * 4, LONGEST_RUN);
            // The 1 that begins a token, then the match length code for 9, which the unpacker
            // takes as a run of literals.
            Bits("10111");
            for (int shift = 3; shift >= 0; --shift)
                Bit((run - SHORTEST_RUN) / 4 >> shift & 1);
            bytes.insert(bytes.end(), first, first + run);
            first += run;
            count -= run;
        }
        for (; count > 0; --count)
        {
            // The bit goes before its byte: it may open a new bit byte, which the reader fetches
            // before the literal.
            Bit(false);
            bytes.push_back(*first++);
        }
    }

    void Match(const T_MATCH& match)
    {
        static constexpr std::string_view LENGTHS[]   = {"1110", "1000", "1010", "10010", "10011", "10110"};        // 3 to 8
        static constexpr std::string_view DISTANCES[] = {"0",      "110",    "1000",   "1001",   "10101",  "10111",  "11101",  "11111",
                                                         "101000", "101001", "101100", "101101", "111000", "111001", "111100", "111101"};
        if (match.length - SHORTEST_MATCH < std::size(LENGTHS))
            Bits(LENGTHS[match.length - SHORTEST_MATCH]);
        else
            LongLength(match.length - 8);
        // The upper four bits of the distance less 1 choose the code, the lower eight follow as a
        // byte. Distance 300 gives 299 = 1 * 256 + 43, so "110" and 43.
        Bits(DISTANCES[(match.distance - 1) >> 8]);
        bytes.push_back(uint8_t(match.distance - 1));
    }

    void End()
    {
        // Length 0 is free to mark the end, since matches use this form from 9 bytes on, as 1 or
        // more.
        LongLength(0);
        Bit(false);     // no further chunk
    }

    std::vector<uint8_t> bytes = std::vector<uint8_t>(HEADER_SIZE);

private:
    void Bit(bool set)
    {
        if (m_mask == 0)
        {
            // An index, not a pointer: the vector may move its memory while literals are added
            // between the bits.
            m_byte = bytes.size();
            m_mask = 0x80;
            bytes.push_back(0);
        }
        if (set)
            bytes[m_byte] |= m_mask;
        m_mask >>= 1;
    }

    void LongLength(size_t value)
    {
        Bits("1111");
        bytes.push_back(uint8_t(value));
    }

    size_t  m_byte = 0;
    uint8_t m_mask = 0;
};

// The check sums behind the sizes stay 0: nothing reads them.
void FillHeader(std::vector<uint8_t>* packed, size_t size)
{
    // Signature and method, then the unpacked size and the packed size without the header, both
    // big-endian.
    uint8_t* out = std::copy_n("RNC\2", 4, packed->data());
    for (const size_t number : {size, packed->size() - HEADER_SIZE})
        for (int shift = 24; shift >= 0; shift -= 8)
            *out++ = uint8_t(number >> shift);
}
}

std::vector<uint8_t> PackRNC(const uint8_t* data, size_t size, const T_PACK_PROGRESS& progress)
{
    // The header has 32 bits for a size, and the finder's links, which are places plus 1, must fit
    // in 32 bits without wrapping to 0.
    if (size >= UINT32_MAX)
        return {};
    cMatchFinder finder(data, size);
    cPacker      packer;
    packer.Bits("00");      // neither locked nor encrypted

    size_t written = 0, nextReport = PROGRESS_STEP;
    for (size_t position = 0; position < size;)
    {
        if (progress && position >= nextReport)
        {
            if (!progress(position))
                return {};
            // One step is enough, as a match moves on by at most 263 bytes.
            nextReport += PROGRESS_STEP;
        }
        const T_MATCH match = finder.Find(position);
        if (match.length == 0)
        {
            // The literal is not written yet. It waits behind written, so that neighbours can
            // share a run.
            ++position;
            continue;
        }
        packer.Literals(data + written, position - written);
        packer.Match(match);
        written = position += match.length;
    }
    packer.Literals(data + written, size - written);
    packer.End();
    FillHeader(&packer.bytes, size);
    // A member isn't moved by a plain return; without this the whole block would be copied.
    return std::move(packer.bytes);
}
