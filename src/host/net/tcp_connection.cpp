/*
 * Runs a TCP connection with time limits over a non-blocking socket. Connecting, sending and
 * receiving share one pattern: try the call, and if it can't finish yet, wait for the socket. The
 * wait is cut into slices when the owner has supplied isGivenUp, so a long one can be ended early.
 */
#include "host/net/tcp_connection.h"

#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>

#include <algorithm>
#include <cerrno>

#include "host/net/socket_internal.h"

namespace
{
constexpr uint32_t WAIT_SLICE = 100;        // milliseconds

bool MayTryAgain()
{
    return errno == EAGAIN || errno == EINTR;
}
}

// As WaitForSocket.
int cTcpConnection::Wait(short event, uint32_t milliseconds) const
{
    while (!isGivenUp || !isGivenUp())
    {
        // With isGivenUp, 250 ms become slices of 100, 100 and 50, and it is asked before each.
        // Without it the whole time is one slice.
        const uint32_t slice = isGivenUp ? std::min(milliseconds, WAIT_SLICE) : milliseconds;
        const int      ready = WaitForSocket(m_handle, event, uint64_t{slice} * 1000);
        milliseconds -= slice;
        if (ready != 0 || milliseconds == 0)
            return ready;
    }
    // Giving up counts as an error, not as time running out.
    return -1;
}

// 0, or the error.
int cTcpConnection::ConnectSocket(uint32_t address, uint16_t port, uint32_t milliseconds) const
{
    const uint32_t confined = GetConfinedAddress();
    // A confined program reaches loopback addresses only.
    if (confined && !IsLoopbackAddress(address))
        return ENETUNREACH;
    // Bound before connecting, so that the other side sees the confined address as the source.
    // Port 0 lets the system choose a free one.
    if (m_handle == NO_SOCKET || (confined && !BindSocket(m_handle, confined, 0)))
        return errno;

    const sockaddr_in remote = ToSocketAddress(AnsweringAddress(address), port);
    if (connect(m_handle, reinterpret_cast<const sockaddr*>(&remote), sizeof(remote)) == 0)
        return 0;
    if (errno != EINPROGRESS)
        return errno;
    // Giving up and a failed wait are reported as a timeout too.
    if (Wait(POLLOUT, milliseconds) != 1)
        return ETIMEDOUT;

    int       error = 0;
    socklen_t size  = sizeof(error);
    // Being writable only means that the attempt has ended. SO_ERROR tells how: 0 for connected,
    // or for example ECONNREFUSED.
    return getsockopt(m_handle, SOL_SOCKET, SO_ERROR, &error, &size) == 0 ? error : errno;
}

bool cTcpConnection::Connect(uint32_t address, uint16_t port, uint32_t milliseconds)
{
    Close();
    m_handle       = OpenSocket(SOCK_STREAM);
    // Kept after a failure, when the socket itself is closed again.
    m_connectError = ConnectSocket(address, port, milliseconds);
    if (m_connectError != 0)
    {
        Close();
        return false;
    }

    // Requests are written whole: nothing is won by holding their last piece back.
    const int on = 1;
    setsockopt(m_handle, IPPROTO_TCP, TCP_NODELAY, &on, sizeof(on));
    return true;
}

void cTcpConnection::Close()
{
    CloseSocket(&m_handle);
}

bool cTcpConnection::Send(const void* data, size_t length, uint32_t milliseconds)
{
    for (size_t done = 0; done < length;)
    {
        // MSG_NOSIGNAL: a connection closed by the other side then gives an error instead of a
        // signal that would end the program.
        const ssize_t sent = send(m_handle, static_cast<const uint8_t*>(data) + done, length - done, MSG_NOSIGNAL);
        if (sent >= 0)
            done += size_t(sent);
        else if (!MayTryAgain() || Wait(POLLOUT, milliseconds) != 1)
            return false;
    }
    return true;
}

int32_t cTcpConnection::Receive(void* buffer, size_t size, uint32_t milliseconds)
{
    for (;;)
    {
        // Tried before waiting, so data that is already there comes at once. The cap keeps the
        // count within the result's type.
        const ssize_t received = recv(m_handle, buffer, std::min<size_t>(size, INT32_MAX), 0);
        // 0 for a buffer with room means that the other side has finished sending.
        if (received >= 0)
            return int32_t(received);
        const int ready = MayTryAgain() ? Wait(POLLIN, milliseconds) : -1;
        if (ready != 1)
            return ready == 0 ? TCP_TIMED_OUT : TCP_FAILED;
    }
}

void cTcpConnection::EndSending()
{
    // Closes one direction only: the other side sees the end of the data, and its answer can still
    // be received.
    shutdown(m_handle, SHUT_WR);
}
