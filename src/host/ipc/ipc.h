// Named objects that programs of one user share on this machine: locks, memory and events.
// Everything lies in a folder that only this user can enter. A killed program lets go of all it held.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>

// An open file of the system.
class cIpcFile
{
public:
    cIpcFile() = default;
    explicit cIpcFile(int file) : m_file(file) {}
    ~cIpcFile() { Close(); }
    cIpcFile(const cIpcFile&) = delete;
    cIpcFile& operator=(const cIpcFile&) = delete;
    cIpcFile& operator=(cIpcFile&& other) noexcept;

    void Close();
    bool IsOpen() const { return m_file >= 0; }
    int  Get() const { return m_file; }

private:
    int m_file = -1;
};

// Held by one program at a time.
class cSharedLock
{
public:
    bool Take(const std::string& name);             // at once, or false
    void Release() { m_file.Close(); }
    static bool IsTaken(const std::string& name);   // by anyone

private:
    cIpcFile m_file;
};

class cSharedMemory
{
public:
    ~cSharedMemory() { Close(); }
    bool Create(const std::string& name, size_t size);      // keeps what is there
    bool Open(const std::string& name, size_t size);        // false unless it is there with this size
    void Close();
    uint8_t* Data() const { return m_data; }

private:
    bool Map(const cIpcFile& file, size_t size);

    uint8_t* m_data = nullptr;
    size_t   m_size = 0;
};

// Set or clear. The state ends with the last program that has it open.
class cSharedEvent
{
public:
    bool Create(const std::string& name);
    bool Open(const std::string& name);             // false unless it is there
    void Close() { m_file.Close(); }
    void Set();
    bool Clear();                                   // true when it was set
    bool IsSet() const;
    int  Descriptor() const { return m_file.Get(); }

private:
    cIpcFile m_file;
};

// Ends the waits of other threads in this process.
class cWaitBreaker
{
public:
    cWaitBreaker();
    void Set();
    void Clear();
    int  Descriptor() const { return m_file.Get(); }

private:
    cIpcFile m_file;
};

enum class IpcWait
{
    Taken,          // the event was set and is clear now: nobody else gets it
    Broken,
    TimedOut,
    Failed,
};
constexpr int WAIT_FOR_EVER = -1;
IpcWait TakeEvent(cSharedEvent& event, const cWaitBreaker& breaker, int milliseconds);
