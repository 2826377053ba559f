// A datagram socket that never blocks. Addresses as in address.h, ports as plain numbers.
// Several threads may send and receive at once; opening and closing needs them all away.
#pragma once

#include <cstddef>
#include <cstdint>

#include "host/net/address.h"

class cUdpSocket
{
public:
    cUdpSocket() = default;
    ~cUdpSocket() { Close(); }
    cUdpSocket(const cUdpSocket&) = delete;
    cUdpSocket& operator=(const cUdpSocket&) = delete;

    // Each closes what was open before; a failure leaves the socket closed.
    bool CreateUDPSocket();                 // to send from, on whatever port is free
    bool ListenUDPPort(uint16_t port);      // on every local address; 0 takes any port
    void Close();

    bool     IsOpen() const { return m_handle >= 0; }
    uint16_t GetLocalPort() const;          // 0 when closed
    bool     UdpAllowBroadcast();

    // The bytes sent, or -1. ADDRESS_BROADCAST reaches the subnet of every adapter that is up.
    int32_t UdpSendTo(uint32_t address, uint16_t port, const void* data, size_t length) const;

    // The bytes of one datagram; 0 for one that was larger than the buffer, which is dropped; -1 when none waits.
    // Either pointer to the sender may be null.
    int32_t UdpReceiveFrom(uint32_t* address, uint16_t* port, void* buffer, size_t size) const;

    // 1 when a datagram waits, 0 when none came in that time, -1 on an error.
    int32_t UdpWaitReadable(uint32_t seconds, uint32_t microseconds) const;

private:
    int32_t SendConfined(uint32_t address, uint16_t port, const void* data, size_t length) const;

    int      m_handle          = -1;
    uint32_t m_confinedAddress = 0;         // HVN_ADDRESS when the socket was opened
    bool     m_mayBroadcast    = false;
};
