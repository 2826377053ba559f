// A table of equal records in a mapped file, which other programs may share. Records are found by a key, taken from the front
// and never freed, so an index means the same for as long as the file exists.
#pragma once

#include <cstdint>
#include <string>
#include <unordered_map>

#include "host/files/mapped_file.h"

constexpr uint32_t MAP_RECORDS = 100'000;
constexpr int32_t  NO_RECORD   = -1;

class cMapFile
{
public:
    virtual ~cMapFile() = default;

    bool Open();            // refuses a file of another size
    bool IsMissing() const; // or empty
    bool Create() const;    // with every record free; the file appears whole or not at all
    void Close();

    // Against other programs, for std::lock_guard. It nests, and only the outermost costs a system call.
    void lock();
    void unlock();

protected:
    struct T_LAYOUT
    {
        const char* file;
        uint32_t    recordSize;     // bytes
        uint32_t    timeOffset;     // of the record's time, in milliseconds since boot; 0 in a free record
    };

    cMapFile(const T_LAYOUT& layout, uint32_t records) : m_layout(layout), m_records(records) {}

    virtual void        MakeFree(uint8_t* zeroedRecord) const = 0;
    virtual std::string KeyOf(const uint8_t* record) const    = 0;

    // --- Under the lock
    int32_t  Find(const std::string& key);
    int32_t  FirstFree();
    uint8_t* Record(int32_t index) const;
    uint8_t* UsedRecord(int32_t index) const;       // null for a free record, and for an index outside the table
    uint32_t AgeOf(const uint8_t* record) const;    // milliseconds
    void     Stamp(uint8_t* record) const;          // a new record's last write: a kill before it leaves the record free

private:
    void ReadNewKeys();

    T_LAYOUT    m_layout;
    uint32_t    m_records;
    cMappedFile m_file;
    uint32_t    m_lockDepth = 0;

    std::unordered_map<std::string, int32_t> m_indexes;     // of the first m_known records
    int32_t                                  m_known = 0;
};
