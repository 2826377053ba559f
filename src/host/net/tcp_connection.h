// The client's end of a stream. Every call gives up after so many milliseconds without progress.
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>

#include "host/net/address.h"

// What Receive gives in place of a number of bytes.
constexpr int32_t TCP_CLOSED    = 0;        // by the other end
constexpr int32_t TCP_FAILED    = -1;
constexpr int32_t TCP_TIMED_OUT = -2;

class cTcpConnection
{
public:
    cTcpConnection() = default;
    ~cTcpConnection() { Close(); }
    cTcpConnection(const cTcpConnection&) = delete;
    cTcpConnection& operator=(const cTcpConnection&) = delete;

    bool Connect(uint32_t address, uint16_t port, uint32_t milliseconds);       // a failure leaves it closed
    void Close();
    bool IsOpen() const { return m_handle >= 0; }
    int  GetConnectError() const { return m_connectError; }                     // the host's number for why Connect failed

    bool    Send(const void* data, size_t length, uint32_t milliseconds);       // all of it
    int32_t Receive(void* buffer, size_t size, uint32_t milliseconds);          // what has come, at least one byte
    void    EndSending();                                                       // the other end reads the end of the stream

    std::function<bool()> isGivenUp;        // asked again and again while a call waits; true lets it fail

private:
    int Wait(short event, uint32_t milliseconds) const;
    int ConnectSocket(uint32_t address, uint16_t port, uint32_t milliseconds) const;

    int m_handle       = -1;
    int m_connectError = 0;
};
