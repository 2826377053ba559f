#include "server/master_browser/map_file.h"

#include <algorithm>
#include <atomic>
#include <vector>

#include "exec/core/bytes.h"
#include "host/files/files.h"
#include "server/core/clock.h"

// What a record is stamped with: never 0, which marks a free one.
static uint32_t Now()
{
    return std::max(ServerClock.milliseconds(), 1u);
}

// --- The file

bool cMapFile::Open()
{
    Close();
    return m_file.Open(m_layout.file, Size());
}

bool cMapFile::IsMissing() const
{
    T_FILE_INFO info;
    return !GetFileInfo(m_layout.file, &info) || (info.size == 0 && !info.isFolder);
}

bool cMapFile::Create() const
{
    std::vector<uint8_t> record(m_layout.recordSize);
    MakeFree(record.data());

    const std::string beside = std::string(m_layout.file) + ".new";
    T_HOST_FILE*      file   = OpenHostFile(beside.c_str(), FileMode::Write);
    if (!file)
        return false;
    for (uint32_t i = 0; i < m_records && WriteHostFile(file, record.data(), record.size()) == record.size(); ++i) {}
    if (CloseHostFile(file) && RenameHostFile(beside.c_str(), m_layout.file))
        return true;
    DeleteHostFile(beside.c_str());
    return false;
}

void cMapFile::Close()
{
    m_file.Close();
    m_indexes.clear();
    m_known = 0;
}

// A file system without locks still serves one program.
void cMapFile::lock()
{
    if (m_lockDepth++ == 0)
        m_file.Lock();
}

void cMapFile::unlock()
{
    if (--m_lockDepth == 0)
        m_file.Unlock();
}

// --- Records

uint8_t* cMapFile::Record(int32_t index) const
{
    return m_file.Data() + size_t(index) * m_layout.recordSize;
}

uint8_t* cMapFile::UsedRecord(int32_t index) const
{
    return uint32_t(index) < m_records && TimeOf(index) != 0 ? Record(index) : nullptr;
}

uint32_t cMapFile::TimeOf(int32_t index) const
{
    return cByteReader(Record(index) + m_layout.timeOffset, sizeof(uint32_t)).Read<uint32_t>();
}

// A time from before the last boot comes out as very long ago.
uint32_t cMapFile::AgeOf(int32_t index) const
{
    return Now() - TimeOf(index);
}

void cMapFile::Stamp(int32_t index) const
{
    std::atomic_signal_fence(std::memory_order_release);
    cByteWriter(Record(index) + m_layout.timeOffset, sizeof(uint32_t)).Write(Now());
}

// New records lie right behind the known ones, whoever added them.
void cMapFile::ReadNewKeys()
{
    for (; const uint8_t* record = UsedRecord(m_known); ++m_known)
        m_indexes.emplace(KeyOf(record), m_known);
}

// The record may have been given to somebody else since its key was noted.
int32_t cMapFile::Find(const std::string& key)
{
    ReadNewKeys();
    const auto found = m_indexes.find(key);
    return found != m_indexes.end() && KeyOf(Record(found->second)) == key ? found->second : NO_RECORD;
}

int32_t cMapFile::FirstFree()
{
    ReadNewKeys();
    return uint32_t(m_known) < m_records ? m_known : NO_RECORD;
}

int32_t cMapFile::Oldest(uint32_t leastAge) const
{
    const uint32_t now    = Now();      // read once: there are many records
    int32_t        oldest = NO_RECORD;
    for (int32_t index = 0; index < m_known; ++index)
        if (const uint32_t age = now - TimeOf(index); age >= leastAge)
        {
            oldest   = index;
            leastAge = age;
        }
    return oldest;
}

void cMapFile::ChangeKey(int32_t index, const std::string& key)
{
    m_indexes.erase(KeyOf(Record(index)));
    m_indexes[key] = index;
}
