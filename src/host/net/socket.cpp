/*
 * Wraps the system's socket calls, with addresses and ports taken in the host's byte order.
 * Sockets are opened non-blocking, so callers try an operation first and use WaitForSocket when it
 * would block.
 */
#include <arpa/inet.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>

#include "host/net/socket_internal.h"
#include "host/threads/waiting.h"

sockaddr_in ToSocketAddress(uint32_t address, uint16_t port)
{
    return {.sin_family = AF_INET, .sin_port = htons(port), .sin_addr = {htonl(address)}};
}

sockaddr_in GetBoundAddress(int handle)
{
    sockaddr_in bound{};
    socklen_t   size = sizeof(bound);
    return getsockname(handle, reinterpret_cast<sockaddr*>(&bound), &size) == 0 ? bound : sockaddr_in{};
}

int OpenSocket(int type)
{
    return socket(AF_INET, type | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
}

bool BindSocket(int handle, uint32_t address, uint16_t port)
{
    const sockaddr_in local = ToSocketAddress(address, port);
    return bind(handle, reinterpret_cast<const sockaddr*>(&local), sizeof(local)) == 0;
}

void CloseSocket(int* handle)
{
    if (*handle != NO_SOCKET)
        close(*handle);
    *handle = NO_SOCKET;
}

int WaitForSocket(int handle, short event, uint64_t microseconds)
{
    using namespace std::chrono;
    constexpr int64_t NANOSECONDS = 1'000'000'000;

    if (handle == NO_SOCKET)
        return -1;
    // With 0 it is a mere look at the socket, which isn't announced as a wait.
    if (microseconds > 0)
        AnnounceHostWait();

    const auto end = steady_clock::now() + std::chrono::microseconds(microseconds);
    for (;;)
    {
        // Not below 0, as ppoll refuses a negative time. 2.5 s become 2 seconds and 500,000,000
        // nanoseconds.
        const int64_t  left = std::max<int64_t>(nanoseconds(end - steady_clock::now()).count(), 0);
        const timespec limit{left / NANOSECONDS, left % NANOSECONDS};
        pollfd         watched{handle, event, 0};
        const int      ready = ppoll(&watched, 1, &limit, nullptr);
        // A signal only interrupts the wait; the next round uses what is left until the same end.
        if (ready >= 0 || errno != EINTR)
            return ready;
    }
}
