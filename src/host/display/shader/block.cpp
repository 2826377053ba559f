// Code blocks: a program in fixed-width little-endian fields. One function a record both writes and reads it.
#include <cstring>

#include "host/display/shader/tables.h"

namespace {

// Turns shader code into bytes and back from one description of the format. The Exchange overloads
// walk a record's fields in their stored order, and the block type sets the direction:
// cBlockWriter appends a value, cBlockReader replaces it with the next bytes. A false result
// passes up through the && chains, so nothing is read after the first bad field. Unpacking also
// demands that no bytes are left over and that CheckShaderCode accepts the whole.
constexpr uint32_t BLOCK_MARK = 0x31505356;     // "VSP1"; the digit goes up with every change of the layout or the tables

class cBlockWriter
{
public:
    // Takes a reference and returns true only to match the reader. 0x1234 in two bytes becomes 34
    // 12.
    bool Exchange(uint32_t& value, uint32_t bytes)
    {
        for (uint32_t i = 0; i < bytes; ++i)
            m_bytes.push_back(uint8_t(value >> (8 * i)));
        return true;
    }
    std::vector<uint8_t> m_bytes;
};

class cBlockReader
{
public:
    cBlockReader(const void* data, size_t size) : m_data(static_cast<const uint8_t*>(data)), m_left(size) {}

    bool Exchange(uint32_t& value, uint32_t bytes)
    {
        // Tested before anything is taken, so a block that ends early leaves both the value and
        // the position as they were.
        if (m_left < bytes)
            return false;
        value = 0;
        // Widened before the shift, as a byte of 128 or more moved up by 24 would not fit a signed
        // int.
        for (uint32_t i = 0; i < bytes; ++i)
            value |= uint32_t(*m_data++) << (8 * i);
        m_left -= bytes;
        return true;
    }
    bool AtEnd() const { return m_left == 0; }

private:
    const uint8_t*  m_data;
    size_t          m_left;
};

// A small number or an enum, refused at and above the limit.
template <class Block, class T>
bool Field(Block& block, T& field, uint32_t limit, uint32_t bytes = 1)
{
    // The writer sends this value; the reader overwrites it. The field is set only after the limit
    // is passed, so a refused number never gets into an enum. A limit of 2 suits a flag, and 0x100
    // admits any single byte.
    uint32_t value = uint32_t(field);
    if (!block.Exchange(value, bytes) || value >= limit)
        return false;
    field = T(value);
    return true;
}

template <class Block>
bool Exchange(Block& block, T_SHADER_REGISTER& place)
{
    return Field(block, place.file, uint32_t(RegisterFile::Count)) && Field(block, place.index, 0x10000, 2) &&
           Field(block, place.address, 0x100) && (place.address <= LOOP_ADDRESS || place.address == NO_ADDRESS);
}

template <class Block>
bool Exchange(Block& block, T_SHADER_SOURCE& source)
{
    return Exchange(block, source.from) && Field(block, source.swizzle, 0x100) &&
           Field(block, source.modifier, uint32_t(SourceModifier::Count)) && Field(block, source.negative, 2);
}

template <class Block>
bool Exchange(Block& block, T_SHADER_INSTRUCTION& instruction)
{
    bool good = Field(block, instruction.operation, uint32_t(shaderInstructionCount)) &&
                Field(block, instruction.comparison, uint32_t(Comparison::Count)) && Field(block, instruction.paired, 2) &&
                Field(block, instruction.saturate, 2) && Field(block, instruction.scale, uint32_t(ResultScale::Count)) &&
                Exchange(block, instruction.result) && Field(block, instruction.mask, MASK_ALL + 1) &&
                Exchange(block, instruction.predicate);
    // Every source slot goes through, whether or not the operation uses it. Once good is false the
    // rest are skipped.
    for (T_SHADER_SOURCE& source : instruction.sources)
        good = good && Exchange(block, source);
    return good;
}

template <class Block>
bool Exchange(Block& block, T_SHADER_DECLARATION& declaration)
{
    // AsBound is itself the limit for the sampler, so a block can hold only the kinds before it.
    return Exchange(block, declaration.declared) && Field(block, declaration.usage, uint32_t(ShaderUsage::Count)) &&
           Field(block, declaration.usageIndex, 16) && Field(block, declaration.mask, MASK_ALL + 1) &&
           Field(block, declaration.sampler, uint32_t(SamplerKind::AsBound));
}

template <class Block>
bool Exchange(Block& block, T_SHADER_CONSTANT& constant)
{
    bool good = Exchange(block, constant.defined);
    for (float& value : constant.values)
    {
        uint32_t bits;
        // The float travels as its bits, which keeps NaN and negative zero exact. After a failure
        // bits still holds the old value, and copying it back changes nothing.
        memcpy(&bits, &value, sizeof(bits));
        good = good && block.Exchange(bits, sizeof(bits));
        memcpy(&value, &bits, sizeof(bits));
    }
    return good;
}

template <class Block, class Record>
bool Exchange(Block& block, std::vector<Record>& records)
{
    // The writer sends its own count, so the resize below changes nothing for it. For the reader
    // the limit is tested before the resize, which bounds the memory a block can ask for.
    uint32_t count = uint32_t(records.size());
    if (!block.Exchange(count, 2) || count > MAX_SHADER_LINES)
        return false;
    records.resize(count);
    for (Record& record : records)
        if (!Exchange(block, record))
            return false;
    return true;
}

template <class Block>
bool Exchange(Block& block, T_SHADER_CODE& code)
{
    // The writer compares the mark with itself; the reader has replaced it, so a block of another
    // layout is refused before any record is read.
    uint32_t mark = BLOCK_MARK;
    return block.Exchange(mark, sizeof(mark)) && mark == BLOCK_MARK && Field(block, code.version, SHADER_VERSIONS) &&
           Exchange(block, code.declarations) && Exchange(block, code.constants) && Exchange(block, code.instructions);
}

}

std::vector<uint8_t> PackShaderCode(const T_SHADER_CODE& code)
{
    cBlockWriter writer;
    // Exchange takes records it may change, because reading uses the same functions; the copy
    // keeps the caller's code constant.
    T_SHADER_CODE copy = code;
    Exchange(writer, copy);
    // A member is not moved on return by itself; without the move the bytes would be copied.
    return std::move(writer.m_bytes);
}

// The code is filled in place, so after false it may hold part of the block and must not be used.
bool UnpackShaderCode(const void* block, size_t size, T_SHADER_CODE* code)
{
    cBlockReader reader(block, size);
    if (!Exchange(reader, *code) || !reader.AtEnd())
        return false;
    try
    {
        // The limits above judge each field alone; this check sees the code as a whole, and its
        // exception becomes a plain false.
        CheckShaderCode(*code);
    }
    catch (const T_SHADER_FAULT&)
    {
        return false;
    }
    return true;
}
