/*
 * Copies the listed fields of a record to and from a packed byte stream, and compares two such
 * streams. Saving, loading and comparing walk the table in the same order, so that order is the
 * format, and a stream must be read with a table of the same layout. CompareWithRecorded saves the
 * record into a buffer first and compares that with the recorded bytes. For a field that differs,
 * cLine builds the text of the log.
 */
#include "dynamics/described_fields.h"

#include <cstdarg>
#include <cstdio>
#include <cstring>
#include <span>
#include <vector>

#include "exec/core/log.h"

static std::span<const T_FIELD_DESC> FieldsOf(const T_FIELD_TABLE& table)
{
    return {table.fields, table.count};
}

uint32_t DescribedFieldsSize(const T_FIELD_TABLE& table)
{
    uint32_t size = 0;
    for (const T_FIELD_DESC& field : FieldsOf(table))
        size += field.size;
    return size;
}

void SaveDescribedFields(const T_FIELD_TABLE& table, const void* record, cByteWriter& stream)
{
    for (const T_FIELD_DESC& field : FieldsOf(table))
        stream.Write(static_cast<const uint8_t*>(record) + field.offset, field.size);
}

void LoadDescribedFields(const T_FIELD_TABLE& table, void* record, cByteReader& stream)
{
    for (const T_FIELD_DESC& field : FieldsOf(table))
        stream.Read(static_cast<uint8_t*>(record) + field.offset, field.size);
}

namespace
{

// A log line that is cut where its room ends.
class cLine
{
public:
    void Add(const char* format, ...) __attribute__((format(printf, 2, 3)))
    {
        va_list arguments;
        va_start(arguments, format);
        const int length = vsnprintf(m_text + m_length, sizeof m_text - m_length, format, arguments);
        va_end(arguments);
        // vsnprintf returns the length that the whole text would have had, which can exceed the
        // room. With 500 characters held and 30 more to add, 530 is cut to 511, and later calls
        // add nothing.
        m_length = std::min(m_length + length, sizeof m_text - 1);
    }

    void AddElement(const uint8_t* bytes, uint16_t type)
    {
        if (type == FIELD_U8)
            Add("%d", *bytes);
        else if (type == FIELD_S16)
            Add("%d", Read<int16_t>(bytes));
        else if (type == FIELD_S32)
            Add("%d", Read<int32_t>(bytes));
        else
            Add("%f", static_cast<double>(Read<float>(bytes)));
    }

    void AddElements(const uint8_t* bytes, const T_FIELD_DESC& field)
    {
        const uint32_t elementSize = FieldElementSize(field.type);
        for (uint32_t offset = 0; offset < field.size; offset += elementSize)
        {
            if (offset > 0)
                Add(",");
            AddElement(bytes + offset, field.type);
        }
    }

    const char* Text() const { return m_text; }

private:
    template <class T>
    static T Read(const uint8_t* bytes)
    {
        T value;
        // The stream is packed, so a value may lie at an address that doesn't suit its type.
        // Copying the bytes works at any address.
        memcpy(&value, bytes, sizeof value);
        return value;
    }

    char   m_text[512] = "";
    size_t m_length = 0;
};

}

static void LogDifference(const T_FIELD_DESC& field, const uint8_t* current, const uint8_t* recorded)
{
    // Several elements are put in brackets, as in "Current (1,2) / Recorded (1,3)".
    const bool isList = FieldElementSize(field.type) < field.size;
    cLine line;
    line.Add("  %s is different : Current %s", field.name, isList ? "(" : "");
    line.AddElements(current, field);
    line.Add(isList ? ") / Recorded (" : " / Recorded ");
    line.AddElements(recorded, field);
    line.Add("%s", isList ? ")" : "");
    myprintf(0, "%s", line.Text());
}

bool CompareDescribedFields(const T_FIELD_TABLE& table, const uint8_t* current, const uint8_t* recorded)
{
    bool isEqual = true;
    for (const T_FIELD_DESC& field : FieldsOf(table))
    {
        // Compares bytes, not values, so 0.0 and -0.0 differ.
        if (memcmp(current, recorded, field.size) != 0)
        {
            LogDifference(field, current, recorded);
            isEqual = false;
        }
        // Both sides are packed streams, so they advance by the size; the offset counts only
        // within a record.
        current += field.size;
        recorded += field.size;
    }
    return isEqual;
}

bool CompareWithRecorded(const T_FIELD_TABLE& table, const void* record, cByteReader& recorded)
{
    std::vector<uint8_t> current(DescribedFieldsSize(table));
    cByteWriter          stream(current.data(), current.size());
    SaveDescribedFields(table, record, stream);
    // A null state counts as different, without a line in the log.
    const uint8_t* state = recorded.Take(current.size());
    return state && CompareDescribedFields(table, current.data(), state);
}
