// A fixed number of places for any number of senders, found by a secret hash: a flood of forged senders makes nothing grow, and
// nobody can aim at somebody else's place. Two who share one by chance must do with that.
#pragma once

#include <cstddef>
#include <cstdint>
#include <random>
#include <vector>

template <class T, int BITS = 16>
class cSenderTable
{
public:
    T& operator[](uint64_t sender) { return m_places[(sender * m_factor + m_offset) >> (64 - BITS)]; }

private:
    static uint64_t Random()
    {
        std::random_device source;
        return uint64_t{source()} << 32 | source();
    }

    std::vector<T> m_places = std::vector<T>(size_t{1} << BITS);
    const uint64_t m_factor = Random() | 1, m_offset = Random();
};
