// The one bounded reader and writer for bytes from files and the network. Little-endian, whatever the host.
// A read past the end gives zeros and makes the reader bad for good, so that a caller may check once, at the end.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <type_traits>
#include <vector>

class cByteReader
{
public:
    cByteReader(const void* data, size_t size) : m_data(static_cast<const uint8_t*>(data)), m_size(size) {}

    template <class T>
    T Read()
    {
        static_assert(std::is_arithmetic_v<T> || std::is_enum_v<T>);
        if constexpr (std::is_same_v<T, bool>)
            return Read<uint8_t>() != 0;
        T value{};
        Read(&value, sizeof(T));
        return value;
    }

    void Read(void* out, size_t length)
    {
        if (const uint8_t* bytes = Take(length))
            memcpy(out, bytes, length);
        else
            memset(out, 0, length);
    }

    // The next bytes in place, or null when fewer are left.
    const uint8_t* Take(size_t length)
    {
        if (length > Left())
        {
            m_good = false;
            m_position = m_size;
            return nullptr;
        }
        const uint8_t* bytes = m_data + m_position;
        m_position += length;
        return bytes;
    }

    void Skip(size_t length) { Take(length); }
    void Seek(size_t position)
    {
        m_good = m_good && position <= m_size;
        m_position = position <= m_size ? position : m_size;
    }

    bool   Good() const { return m_good; }
    size_t Left() const { return m_size - m_position; }
    size_t Position() const { return m_position; }
    size_t Size() const { return m_size; }

private:
    const uint8_t* m_data;
    size_t         m_size;
    size_t         m_position = 0;
    bool           m_good = true;
};

class cByteWriter
{
public:
    cByteWriter(void* data, size_t size) : m_data(static_cast<uint8_t*>(data)), m_size(size) {}

    template <class T>
    void Write(T value)
    {
        static_assert(std::is_arithmetic_v<T> || std::is_enum_v<T>);
        Write(&value, sizeof(T));
    }

    void Write(const void* bytes, size_t length)
    {
        if (length > m_size - m_position)
        {
            m_good = false;
            return;
        }
        if (length != 0)        // nothing may lie nowhere
            memcpy(m_data + m_position, bytes, length);
        m_position += length;
    }

    bool   Good() const { return m_good; }
    size_t Position() const { return m_position; }

private:
    uint8_t* m_data;
    size_t   m_size;
    size_t   m_position = 0;
    bool     m_good = true;
};

// Writes as much as comes, into memory of its own.
class cGrowingWriter
{
public:
    template <class... T>
        requires((std::is_arithmetic_v<T> || std::is_enum_v<T>) && ...)
    void Write(T... values)
    {
        (Write(&values, sizeof(T)), ...);
    }

    void Write(const void* bytes, size_t length)
    {
        const auto* first = static_cast<const uint8_t*>(bytes);
        m_bytes.insert(m_bytes.end(), first, first + length);
    }

    void Zeros(size_t count) { m_bytes.resize(m_bytes.size() + count); }

    const uint8_t* Data() const { return m_bytes.data(); }
    uint32_t       Size() const { return static_cast<uint32_t>(m_bytes.size()); }

private:
    std::vector<uint8_t> m_bytes;
};
