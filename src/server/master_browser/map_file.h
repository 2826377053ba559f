// A table of equal records in a mapped file, which other programs may share. Records are found by a key, taken from the front
// and never freed. An index means the same for as long as the file exists, unless the record is given to somebody else.
#pragma once

#include <cstdint>
#include <cstring>
#include <mutex>
#include <optional>
#include <string>
#include <unordered_map>

#include "host/files/mapped_file.h"

constexpr uint32_t MAP_RECORDS = 100'000;
constexpr int32_t  NO_RECORD   = -1;

struct T_MAP_LAYOUT
{
    const char* file;
    uint32_t    recordSize;     // bytes
    uint32_t    timeOffset;     // of the record's time, in milliseconds since boot; 0 in a free record
};

class cMapFile
{
public:
    virtual ~cMapFile() = default;

    bool Open();            // refuses a file of another size
    bool IsMissing() const; // or empty
    bool Create() const;    // with every record free; the file appears whole or not at all
    void Close();

    uint64_t Size() const { return uint64_t{m_records} * m_layout.recordSize; }     // bytes, when it is there

    // Against other programs, for std::lock_guard. It nests, and only the outermost costs a system call.
    void lock();
    void unlock();

protected:
    cMapFile(const T_MAP_LAYOUT& layout, uint32_t records) : m_layout(layout), m_records(records) {}

    virtual void        MakeFree(uint8_t* zeroedRecord) const = 0;
    virtual std::string KeyOf(const uint8_t* record) const    = 0;

    // --- Under the lock
    int32_t  Find(const std::string& key);
    int32_t  FirstFree();
    int32_t  Oldest(uint32_t leastAge) const;               // of the used records; NO_RECORD when all are younger
    void     ChangeKey(int32_t index, const std::string& key);      // before the record is written
    uint8_t* Record(int32_t index) const;
    uint8_t* UsedRecord(int32_t index) const;   // null for a free record, and for an index outside the table
    uint32_t AgeOf(int32_t index) const;        // milliseconds; of a used record
    void     Stamp(int32_t index) const;        // a new record's last write: a kill before it leaves the record free

private:
    void     ReadNewKeys();
    uint32_t TimeOf(int32_t index) const;       // of its last stamp; 0 for a free record

    T_MAP_LAYOUT m_layout;
    uint32_t     m_records;
    cMappedFile  m_file;
    uint32_t     m_lockDepth = 0;

    std::unordered_map<std::string, int32_t> m_indexes;     // of the first m_known records
    int32_t                                  m_known = 0;
};

// Of records of one type, which says
//
//     LAYOUT              its file
//     WalkFields          calls with the offset of each field but the time; what lies between them is zero
//     Free, Key           what a free record holds, and by what a used one is found
template <class T_RECORD>
class cRecordFile : public cMapFile
{
protected:
    explicit cRecordFile(uint32_t records) : cMapFile(T_RECORD::LAYOUT, records) {}

    std::optional<T_RECORD> Get(int32_t index)      // nothing for a record that isn't used
    {
        const std::lock_guard guard(*this);
        const uint8_t*        record = UsedRecord(index);
        return record ? std::optional(Read(record)) : std::nullopt;
    }

    int32_t Add(const T_RECORD& added)              // NO_RECORD when the file is full
    {
        const std::lock_guard guard(*this);
        const int32_t         index = FirstFree();
        if (index != NO_RECORD)
        {
            Write(Record(index), added);
            Stamp(index);
        }
        return index;
    }

    // Takes the record that hasn't been stamped for longest, if that is so many milliseconds ago. NO_RECORD when there is none.
    int32_t Replace(const T_RECORD& added, uint32_t leastAge)
    {
        const std::lock_guard guard(*this);
        const int32_t         index = Oldest(leastAge);
        if (index != NO_RECORD)
        {
            ChangeKey(index, added.Key());
            Write(Record(index), added);
            Stamp(index);
        }
        return index;
    }

    bool Change(int32_t index, auto change)         // false for a record that isn't used
    {
        const std::lock_guard guard(*this);
        uint8_t*              record = UsedRecord(index);
        if (!record)
            return false;
        T_RECORD changed = Read(record);
        change(changed);
        Write(record, changed);
        return true;
    }

private:
    // A text ends, whatever the file holds.
    static T_RECORD Read(const uint8_t* record)
    {
        T_RECORD read;
        T_RECORD::WalkFields(read, [=](uint32_t offset, auto& value)
        {
            memcpy(&value, record + offset, sizeof(value));
            if constexpr (std::is_array_v<std::remove_reference_t<decltype(value)>>)
                value[std::size(value) - 1] = 0;
        });
        return read;
    }

    // Only what differs: each page that is written to goes to the disk again, and nearly every change changes little.
    static void Write(uint8_t* record, const T_RECORD& written)
    {
        T_RECORD::WalkFields(written, [=](uint32_t offset, const auto& value)
        {
            if (memcmp(record + offset, &value, sizeof(value)) != 0)
                memcpy(record + offset, &value, sizeof(value));
        });
    }

    void        MakeFree(uint8_t* record) const override { Write(record, T_RECORD::Free()); }
    std::string KeyOf(const uint8_t* record) const override { return Read(record).Key(); }
};
