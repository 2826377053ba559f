// Tables that say which members of a record are its state. The state travels as a flat stream: the members' bytes back to
// back in table order, little-endian, without header or gap. Replays, restarts and network states use it.
#pragma once

#include <cstddef>
#include <cstdint>
#include <iterator>
#include <type_traits>

#include "exec/core/bytes.h"

enum T_FIELD_TYPE : uint16_t
{
    FIELD_U8,
    FIELD_S16,
    FIELD_S32,
    FIELD_FLOAT,
};

struct T_FIELD_DESC
{
    const char* name;       // as printed when two states differ
    uint32_t    offset;     // in the record
    uint16_t    size;       // bytes of all elements
    uint16_t    count;      // elements
    uint16_t    type;       // T_FIELD_TYPE
};

struct T_FIELD_TABLE
{
    const T_FIELD_DESC* fields;
    uint32_t            count;
};

// {"mRpm", DESCRIBE_FIELD(T_ENGINE, rpm, FIELD_S32)}
#define DESCRIBE_FIELD(record, member, type) \
    static_cast<uint32_t>(offsetof(record, member)), sizeof(record::member), sizeof(record::member) / FieldElementSize(type), type

constexpr uint32_t FieldElementSize(uint16_t type)
{
    return type == FIELD_U8 ? 1 : type == FIELD_S16 ? 2 : 4;
}

uint32_t DescribedFieldsSize(const T_FIELD_TABLE& table);
void     SaveDescribedFields(const T_FIELD_TABLE& table, const void* record, cByteWriter& stream);
void     LoadDescribedFields(const T_FIELD_TABLE& table, void* record, cByteReader& stream);

// True when both states are equal byte for byte. Each field that differs is logged with both values.
bool CompareDescribedFields(const T_FIELD_TABLE& table, const uint8_t* current, const uint8_t* recorded);

// The same for a record as it is now. Moves on behind the recorded state.
bool CompareWithRecorded(const T_FIELD_TABLE& table, const void* record, cByteReader& recorded);
