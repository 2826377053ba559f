// A bad network between all datagram sockets of this process, for as long as it lives. The product knows nothing of it:
// a program that links "test_lossy_link" has a sendto of its own, which holds datagrams back and later sends them from their
// own sockets. For whole programs the same code is a library to preload:
//
//     LD_PRELOAD=<build>/tests/liblossy_network.so LOSSY_NETWORK="loss doubles delay jitter" hvn ...      "0.1 0 100 20"
//
// (a sanitized program also needs ASAN_OPTIONS=verify_asan_link_order=0)
#pragma once

#include <netinet/in.h>

#include <cstdint>
#include <map>
#include <mutex>
#include <random>
#include <vector>

struct T_LINK_FAULTS
{
    double   loss    = 0;   // the share of datagrams
    double   doubles = 0;
    uint32_t delay   = 0;   // milliseconds, each way
    uint32_t jitter  = 0;   // up to so many more, which reorders
};

class cLossyLink
{
public:
    cLossyLink(const T_LINK_FAULTS& faults, uint32_t (*clock)(), uint32_t seed = 1);
    ~cLossyLink();

    void Take(int socket, const sockaddr_in& to, const void* data, size_t length);
    void Deliver();         // all that is due

private:
    struct T_DATAGRAM
    {
        int                  socket;
        sockaddr_in          from, to;
        std::vector<uint8_t> bytes;
    };

    bool Happens(double chance) { return m_random() < chance * m_random.max(); }

    T_LINK_FAULTS                      m_faults;
    uint32_t                           (*m_clock)();
    uint32_t                           m_start;
    std::mt19937                       m_random;
    std::mutex                         m_lock;
    std::multimap<uint32_t, T_DATAGRAM> m_held;     // by when they are due, counted from the start
};
