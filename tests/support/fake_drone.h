// A drone on loopback. While it lives, the drone link of this process finds it.
#pragma once

#include <atomic>
#include <bit>
#include <numeric>
#include <optional>
#include <sstream>
#include <string>
#include <tuple>
#include <vector>

#include "host/net/udp_socket.h"
#include "network/drone/drone_protocol.h"
#include "support/loopback.h"

// Plays the drone's side with UDP sockets for commands, navigation and video, and TCP servers for
// files, version and control. The link finds them through the global DroneAddress, so only one of
// these can be in use at a time.
class cFakeDrone
{
public:
    // "%s" in the answer of its file server stands for the two numbers of the data port.
    explicit cFakeDrone(std::string answer = "220 Hello\r\n227 PASV ok (127,0,0,1,%s)\r\n150 Opening\r\n")
        : m_files([this, answer](int socket) { ServeFiles(socket, answer); })
    {
        for (cUdpSocket* socket : {&m_commands, &m_navigation.socket, &m_video.socket})
            socket->CreateUDPSocket();
        // The ports are known only now that the sockets are created, so the address can't be
        // filled in earlier.
        DroneAddress = {"127.0.0.1",  m_files.Port(), m_navigation.socket.GetLocalPort(), m_video.socket.GetLocalPort(),
                        m_commands.GetLocalPort(), m_control.Port()};
    }

    ~cFakeDrone()
    {
        // The link stops first, while the sockets and servers it talks to still exist; they go
        // after this body, as members.
        DroneLinkShutdown();
        DroneAddress = {};
    }

    // The datagrams that have come since the last call.
    std::vector<std::string> TakeCommands()
    {
        std::vector<std::string> datagrams;
        char                     buffer[16384];
        // Takes what is waiting until a receive fails. An empty datagram has length 0 and still
        // counts.
        for (int32_t length; (length = m_commands.UdpReceiveFrom(nullptr, nullptr, buffer, sizeof(buffer))) >= 0;)
            datagrams.emplace_back(buffer, size_t(length));
        return datagrams;
    }

    // What it does by the last that it has heard; nothing when that was before the last call.
    struct T_ORDERS
    {
        bool  flies = false, stops = false;
        float roll = 0, pitch = 0, lift = 0, yaw = 0;
        bool  operator==(const T_ORDERS&) const = default;
    };
    // Orders build up in m_orders: later lines overwrite earlier ones, and what isn't mentioned
    // keeps its value from previous calls. Any datagram yields a result, even one without an
    // order.
    std::optional<T_ORDERS> TakeOrders()
    {
        const std::string  text = Join(TakeCommands());
        std::istringstream lines(text);
        for (std::string line; std::getline(lines, line, '\r');)
        {
            int32_t reference, roll, pitch, lift, yaw;
            // The sequence number is skipped and not counted, hence the 1. A reference of 512
            // (0x200) means flying and not stopping, 256 (0x100) the reverse.
            if (sscanf(line.c_str(), "AT*REF=%*d,%d", &reference) == 1)
                std::tie(m_orders.flies, m_orders.stops) = std::pair((reference & 0x200) != 0, (reference & 0x100) != 0);
            // The four values are floats sent as integers with the same bits: 1056964608 is
            // 0x3F000000 and becomes 0.5.
            if (sscanf(line.c_str(), "AT*PCMD=%*d,%*d,%d,%d,%d,%d", &roll, &pitch, &lift, &yaw) == 4)
                for (auto [value, bits] : {std::pair(&m_orders.roll, roll), {&m_orders.pitch, pitch}, {&m_orders.lift, lift}, {&m_orders.yaw, yaw}})
                    *value = std::bit_cast<float>(bits);
        }
        return text.empty() ? std::nullopt : std::optional(m_orders);
    }

    // The link hangs up on the control port once it has all its acknowledgements.
    std::atomic<bool> acknowledges = true;
    std::atomic<bool> configured   = false;

    // These two wait until the link has woken the port.
    void SendReading(T_DRONE_READING reading)
    {
        std::string bytes;
        reading.mark = DRONE_NAVIGATION_MARK;
        // Fields are joined one by one, so no padding of the struct gets into the datagram.
        WalkDroneReading(reading, [&](const auto& field) { bytes += Raw(field); });
        m_navigation.Send(bytes);
    }

    void SendLine(uint16_t line, const std::string& pixels) { m_video.Send(Raw(DRONE_VIDEO_MARK) + Raw(line) + pixels); }

private:
    struct T_STREAM
    {
        cUdpSocket socket;
        uint32_t   address = 0;
        uint16_t   port    = 0;

        void Send(const std::string& bytes)
        {
            char wakeUp[16];
            // Port 0 means that the link's address is still unknown. Its first datagram supplies
            // it and is otherwise ignored; later calls send at once to the same address.
            if (port == 0 && socket.UdpWaitReadable(30, 0) == 1)
                socket.UdpReceiveFrom(&address, &port, wakeUp, sizeof(wakeUp));
            socket.UdpSendTo(address, port, bytes.data(), bytes.size());
        }
    };

    static std::string Join(const std::vector<std::string>& datagrams)
    {
        return std::accumulate(datagrams.begin(), datagrams.end(), std::string());
    }

    // Copies the value's bytes in this machine's order. The type decides the length, which is why
    // ServeControl writes uint32_t{0}.
    static std::string Raw(const auto& value) { return {reinterpret_cast<const char*>(&value), sizeof(value)}; }

    // Sends the whole dialogue in one piece once the file is asked for. The data port goes in as
    // high and low byte: 50000 becomes "195,80", since 195 * 256 + 80 = 50000. An answer without
    // "%s" is sent unchanged.
    void ServeFiles(int socket, std::string answer)
    {
        cTcpServer::ReadUntil(socket, "RETR version.txt\r\n");
        if (const size_t place = answer.find("%s"); place != std::string::npos)
            answer.replace(place, 2, std::to_string(m_version.Port() >> 8) + "," + std::to_string(m_version.Port() & 0xFF));
        cTcpServer::Write(socket, answer);
    }

    // A test can hold back the acknowledgement by clearing acknowledges and setting it later. If
    // it stays cleared too long, nothing is sent and configured remains false.
    void ServeControl(int socket)
    {
        if (!Eventually([&] { return acknowledges.load(); }))
            return;
        cTcpServer::Write(socket, Raw(uint32_t{0}) + Raw(DRONE_ACKNOWLEDGED));
        cTcpServer::StaySilent(socket);
        configured = true;
    }

    T_ORDERS   m_orders;
    cUdpSocket m_commands;
    T_STREAM   m_navigation, m_video;
    cTcpServer m_version{[](int socket) { cTcpServer::Write(socket, "1.7.4"); }};
    cTcpServer m_control{[this](int socket) { ServeControl(socket); }};
    // Declared last because ServeFiles reads the port of m_version, which must be constructed
    // before it.
    cTcpServer m_files;
};
