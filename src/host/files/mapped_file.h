// A whole file as memory, which other programs may have mapped too. What is written there outlives a killed program.
#pragma once

#include <cstddef>
#include <cstdint>

class cMappedFile
{
public:
    cMappedFile() = default;
    ~cMappedFile() { Close(); }
    cMappedFile(const cMappedFile&) = delete;
    cMappedFile& operator=(const cMappedFile&) = delete;

    bool Open(const char* path, size_t size);       // false unless the file has this size, and the disk room for all of it
    void Close();

    uint8_t* Data() const { return m_data; }        // null while closed

    // A lock on all of its bytes, against other programs and other objects of this class. Lock waits.
    bool Lock();
    bool Unlock();

private:
    bool SetLock(short type);

    int      m_file = -1;
    uint8_t* m_data = nullptr;
    size_t   m_size = 0;
};
