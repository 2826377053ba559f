/*
 * Sends and receives IPv4 datagrams through one socket. Both ways of opening it end in
 * ListenUDPPort, which also notes the confined address; while that isn't 0, UdpSendTo leaves the
 * choice of receivers to SendConfined. Otherwise a broadcast goes out once for each adapter that
 * has a broadcast address, and the rest straight to its receiver. UdpAllowBroadcast has to be
 * called again after each opening, because Close takes the permission back.
 */
#include "host/net/udp_socket.h"

#include <arpa/inet.h>
#include <poll.h>
#include <sys/socket.h>

#include <algorithm>
#include <cstdio>

#include "host/net/socket_internal.h"

namespace
{
constexpr int      BUFFER_SIZE         = 512 << 10;     // bytes: the car states of 15 opponents during a slow frame; the host may give less
constexpr uint32_t CONFINED_NEIGHBOURS = 32;

int32_t SendDatagram(int handle, uint32_t address, uint16_t port, const void* data, size_t length)
{
    const sockaddr_in remote = ToSocketAddress(address, port);
    return int32_t(sendto(handle, data, length, 0, reinterpret_cast<const sockaddr*>(&remote), sizeof(remote)));
}

// The host sends 255.255.255.255 by its default route alone, and without one not at all.
int32_t SendToAllSubnets(int handle, uint16_t port, const void* data, size_t length)
{
    int32_t sent = -1;
    // One adapter that works is enough: results of -1, 40 and -1 give 40. Without any broadcast
    // address the result stays -1.
    for (const T_HOST_ADAPTER& adapter : GetHostAdapters())
        if (adapter.broadcast != 0)
            sent = std::max(sent, SendDatagram(handle, adapter.broadcast, port, data, length));
    return sent;
}
}

bool cUdpSocket::CreateUDPSocket()
{
    if (ListenUDPPort(0))
        return true;
    perror("CreateUDPSocket:socket");
    return false;
}

bool cUdpSocket::ListenUDPPort(uint16_t port)
{
    Close();
    m_confinedAddress = GetConfinedAddress();
    m_handle          = OpenSocket(SOCK_DGRAM);
    if (!IsOpen() || !BindSocket(m_handle, m_confinedAddress, port))
    {
        Close();
        return false;
    }
    // The results don't matter: with smaller buffers the socket still works.
    for (const int buffer : {SO_SNDBUF, SO_RCVBUF})
        setsockopt(m_handle, SOL_SOCKET, buffer, &BUFFER_SIZE, sizeof(BUFFER_SIZE));
    return true;
}

void cUdpSocket::Close()
{
    CloseSocket(&m_handle);
    // The permission belonged to the handle that is gone.
    m_mayBroadcast = false;
}

uint16_t cUdpSocket::GetLocalPort() const
{
    return ntohs(GetBoundAddress(m_handle).sin_port);
}

bool cUdpSocket::UdpAllowBroadcast()
{
    const int on   = 1;
    // Remembered for SendConfined, which sends to single addresses, where the system wouldn't ask
    // for the permission.
    m_mayBroadcast = setsockopt(m_handle, SOL_SOCKET, SO_BROADCAST, &on, sizeof(on)) == 0;
    return m_mayBroadcast;
}

int32_t cUdpSocket::UdpSendTo(uint32_t address, uint16_t port, const void* data, size_t length) const
{
    if (m_confinedAddress)
        return SendConfined(address, port, data, length);
    return address == ADDRESS_BROADCAST ? SendToAllSubnets(m_handle, port, data, length) : SendDatagram(m_handle, address, port, data, length);
}

int32_t cUdpSocket::SendConfined(uint32_t address, uint16_t port, const void* data, size_t length) const
{
    // The socket is bound to the confined address alone, so ADDRESS_LOOPBACK is taken to mean that
    // one. Other loopback addresses stay as they are.
    if (IsLoopbackAddress(address))
        return SendDatagram(m_handle, address == ADDRESS_LOOPBACK ? m_confinedAddress : address, port, data, length);
    if (address != ADDRESS_BROADCAST || !m_mayBroadcast)
        return -1;

    // A socket that is bound to one address hears no real broadcast.
    int32_t sent = -1;
    for (uint32_t neighbour = 1; neighbour <= CONFINED_NEIGHBOURS; ++neighbour)
        sent = SendDatagram(m_handle, (m_confinedAddress & ~0xFFu) | neighbour, port, data, length);
    return sent;
}

int32_t cUdpSocket::UdpReceiveFrom(uint32_t* address, uint16_t* port, void* buffer, size_t size) const
{
    sockaddr_in   sender{};
    socklen_t     senderSize = sizeof(sender);
    // With MSG_TRUNC the result is the datagram's full length, even if the buffer was too small.
    const ssize_t length     = recvfrom(m_handle, buffer, size, MSG_TRUNC, reinterpret_cast<sockaddr*>(&sender), &senderSize);
    if (length < 0)
        return -1;
    if (address)
        *address = ntohl(sender.sin_addr.s_addr);
    if (port)
        *port = ntohs(sender.sin_port);
    // 1500 bytes for a buffer of 1024 give 0, and the sender is filled in all the same. An empty
    // datagram gives 0 too.
    return size_t(length) <= size ? int32_t(length) : 0;
}

int32_t cUdpSocket::UdpWaitReadable(uint32_t seconds, uint32_t microseconds) const
{
    // Widened before the multiplication: 5000 seconds are 5,000,000,000 microseconds, too many for
    // 32 bits.
    return WaitForSocket(m_handle, POLLIN, uint64_t{seconds} * 1'000'000 + microseconds);
}
