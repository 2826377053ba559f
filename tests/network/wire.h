// Datagrams written by hand, and a plain socket to exchange them with a session.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>

#include "network/identifiers.h"
#include "support/session_peers.h"

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

// Pairs of hexadecimal digits and 'quoted' letters; blanks don't count. The result is in plain hexadecimal.
inline std::string Hex(const std::string& text)
{
    std::string hex;
    bool        quoted = false;
    for (const char letter : text)
    {
        char digits[3];
        BytesToHex(digits, &letter, 1);
        if (letter == '\'')
            quoted = !quoted;
        else if (quoted)
            hex += digits;
        else if (letter != ' ')
            hex += letter;
    }
    return hex;
}

inline std::string HexOf(std::span<const uint8_t> bytes)
{
    std::string hex(2 * bytes.size(), 0);
    BytesToHex(hex.data(), bytes.data(), bytes.size());
    return hex;
}

inline std::string HexOf(uint32_t number)
{
    return HexOf(std::span(reinterpret_cast<const uint8_t*>(&number), sizeof(number)));
}

inline std::vector<uint8_t> BytesOf(const std::string& text)
{
    const std::string    hex = Hex(text);
    std::vector<uint8_t> bytes;
    for (size_t i = 0; i < hex.size(); i += 2)
        bytes.push_back(uint8_t(std::stoul(hex.substr(i, 2), nullptr, 16)));
    return bytes;
}

// A field that holds an object: its length, then the object.
inline std::string Inside(const std::string& object)
{
    return HexOf(uint32_t(BytesOf(object).size())) + object;
}

// As if it had come from there; the address may be one that no test can reach.
inline void Inject(cPeer& peer, uint32_t address, uint16_t port, const std::string& text)
{
    const std::vector<uint8_t> bytes = BytesOf(text);
    CNetObject                 message;
    message.AttachBuffer(bytes.data(), bytes.size());
    peer.session._OnCNetObjectReceived(address, port, &message);
}

// Sends as a master browser, a launch manager or a player whom the test plays byte by byte.
class cRawPeer
{
public:
    static constexpr uint16_t PORT = 0x2710;

    explicit cRawPeer(uint8_t machine) : address(TestAddress(machine))
    {
        const cAsMachine as(machine);
        m_socket.ListenUDPPort(PORT);
    }

    // The peer handles it at once.
    void Send(cPeer& peer, const std::string& text)
    {
        const std::vector<uint8_t> bytes = BytesOf(text);
        m_socket.UdpSendTo(peer.address, SESSION_PORT, bytes.data(), bytes.size());
        AwaitLoopback();
        peer.session.Manage(0);
    }

    // All that has come; what doesn't begin so is thrown away.
    std::vector<std::string> Take(const std::string& beginning = "")
    {
        std::vector<std::string> datagrams;
        uint8_t                  buffer[2048];
        AwaitLoopback();
        for (int32_t length; (length = m_socket.UdpReceiveFrom(nullptr, nullptr, buffer, sizeof(buffer))) >= 0;)
            if (const std::string hex = HexOf(std::span(buffer, size_t(length))); hex.starts_with(Hex(beginning)))
                datagrams.push_back(hex);
        return datagrams;
    }

    // Answers the last ping with its own stamp, as a member or somebody who wants to become one.
    void AnswerPing(cPeer& peer, const std::string& digest)
    {
        const std::vector<std::string> pings = Take(REQUEST_P2P_PING);
        if (!pings.empty())
            Send(peer, ANSWER_P2P_PING + pings.back().substr(REQUEST_P2P_PING.size()) + digest);
    }

    void LogIn(cPeer& host, const std::string& login, const std::string& digest)
    {
        Send(host, login);
        AnswerPing(host, digest);
    }

    uint32_t address;

private:
    cUdpSocket m_socket;
};

// SHA-1 of these words, as fields.
inline const std::string DIGEST_NONE   = "14000000 0000000000000000000000000000000000000000";
inline const std::string DIGEST_ANN    = "14000000 219dc550cd320d69885a529524239d875ad19347";
inline const std::string DIGEST_BOB    = "14000000 da6645f6e22bf5f75974dc7eed5fcd6160d6b51e";
inline const std::string DIGEST_EVE    = "14000000 9a018ecc48a37a9247a6404fd83e085384b445aa";
inline const std::string DIGEST_SECRET = "14000000 e5e9fa1ba31ecd1ae84f75caaa474f3a663f05f4";

// A member's description without truck, skin and numbers. An end is an address and a port.
inline std::string Member(const std::string& name, uint32_t slot, const std::string& digest, const std::string& publicEnd,
                          const std::string& privateEnd, const std::string& ids = "00000000 00000000 00000000 00000000")
{
    return Inside(OBJECT_SESSION_CLIENT + Inside("'" + name + "'") + "00000000 00000000" + HexOf(slot) + digest + publicEnd + privateEnd +
                  ids + "00000000 00");
}

inline const std::string NO_END = "00000000 0000";
inline std::string       EndOf(const cPeer& peer) { return HexOf(peer.address) + "b315"; }
inline std::string       EndOf(const cRawPeer& peer) { return HexOf(peer.address) + "1027"; }

inline std::string Login(const std::string& member)
{
    return REQUEST_QUERY_LOGIN + member;
}

// The game that cPeer::Host describes for Ann.
inline std::string AnnsGame(const std::string& players, const std::string& flags, const std::string& publicEnd,
                            const std::string& privateEnd, const std::string& sessionId)
{
    return Inside("95c4387c 03000000 'Ann'" + players + "10 00 00 00000000" + flags + "00 0a 01 32 32 01 14 02 5a 3c" + DIGEST_NONE +
                  DIGEST_NONE + publicEnd + privateEnd + sessionId + "00000000 01");
}

struct T_LAP : CNetObjectMTU
{
    explicit T_LAP(uint32_t time) : CNetObjectMTU(NET_EVENT_LAP) { WriteU32(time); }
};
