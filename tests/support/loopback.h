// This test's own range of loopback addresses, and the server's end of streams in it.
#pragma once

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <cstdlib>
#include <functional>
#include <string>
#include <thread>

#include "host/net/address.h"

// The n-th machine of the range; the test itself is the first.
inline uint32_t TestAddress(uint8_t n = 1)
{
    static const uint32_t own = GetConfinedAddress() ? GetConfinedAddress() : MakeAddress(127, 251, uint8_t(getpid()), 1);
    return (own & ~0xFFu) | n;
}

// Sockets that are opened while this lives belong to that machine. Not while other threads open theirs.
class cAsMachine
{
public:
    explicit cAsMachine(uint8_t n) { setenv("HVN_ADDRESS", AddressText(TestAddress(n)).c_str(), 1); }
    ~cAsMachine() { setenv("HVN_ADDRESS", AddressText(TestAddress()).c_str(), 1); }
};

// Loopback delivers while it sends, but a busy machine may put that off. What was sent before this call has arrived after it.
inline void AwaitLoopback()
{
    static const int echo = []
    {
        const int     made    = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
        const timeval limit   = {.tv_sec = 1};
        sockaddr_in   address = {.sin_family = AF_INET, .sin_addr = {htonl(TestAddress())}};
        socklen_t     size    = sizeof(address);
        setsockopt(made, SOL_SOCKET, SO_RCVTIMEO, &limit, sizeof(limit));
        bind(made, reinterpret_cast<sockaddr*>(&address), size);
        getsockname(made, reinterpret_cast<sockaddr*>(&address), &size);
        connect(made, reinterpret_cast<sockaddr*>(&address), size);
        return made;
    }();
    char byte = 0;
    if (send(echo, &byte, 1, 0) == 1 && recv(echo, &byte, 1, 0) != 1)
        abort();
}

// For what another thread is about to do. The limit only keeps a broken test from hanging.
inline bool Eventually(const std::function<bool()>& condition)
{
    for (int waited = 0; waited < 30'000; ++waited, std::this_thread::sleep_for(std::chrono::milliseconds(1)))
        if (condition())
            return true;
    return false;
}

// Serves one connection after the other on a thread of its own, and closes each when the function returns.
class cTcpServer
{
public:
    explicit cTcpServer(std::function<void(int socket)> serve, uint16_t port = 0)
        : m_listener(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0))
    {
        const int   on = 1;
        sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(port), .sin_addr = {htonl(TestAddress())}};
        socklen_t   size = sizeof(address);
        setsockopt(m_listener, SOL_SOCKET, SO_REUSEADDR, &on, sizeof(on));
        if (bind(m_listener, reinterpret_cast<sockaddr*>(&address), size) != 0 || listen(m_listener, 8) != 0)
            abort();
        getsockname(m_listener, reinterpret_cast<sockaddr*>(&address), &size);
        m_port   = ntohs(address.sin_port);
        m_thread = std::thread([this, serve]
        {
            for (int socket; (socket = accept4(m_listener, nullptr, nullptr, SOCK_CLOEXEC)) >= 0; close(socket))
                serve(socket);
        });
    }

    ~cTcpServer()
    {
        shutdown(m_listener, SHUT_RDWR);
        m_thread.join();
        close(m_listener);
    }

    uint16_t Port() const { return m_port; }

    static void Write(int socket, const std::string& text) { send(socket, text.data(), text.size(), MSG_NOSIGNAL); }

    // Up to and including that end, or until the client closes.
    static std::string ReadUntil(int socket, const std::string& end)
    {
        std::string text;
        for (char byte; !text.ends_with(end) && recv(socket, &byte, 1, 0) == 1;)
            text += byte;
        return text;
    }

    static void StaySilent(int socket)
    {
        for (char bytes[256]; recv(socket, bytes, sizeof(bytes), 0) > 0;) {}
    }

private:
    int         m_listener;
    uint16_t    m_port;
    std::thread m_thread;
};
