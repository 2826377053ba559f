// What tests, benchmarks and fuzzers of the server stand on: a folder of their own, clocks that they move, and a plain socket.
#pragma once

#include <atomic>
#include <cstring>
#include <filesystem>
#include <string>
#include <vector>

#include "host/files/files.h"
#include "server/core/clock.h"
#include "server/core/logs.h"
#include "server/core/master_browser.h"
#include "support/child_process.h"

// An empty current folder, with the settings in it, for as long as the scope lives.
class cServerFolder
{
public:
    explicit cServerFolder(const std::filesystem::path& folder = "server") : path(std::filesystem::absolute(folder))
    {
        std::filesystem::remove_all(path);
        std::filesystem::create_directories(path);
        setenv("HVN_ADDRESS", AddressText(TestAddress()).c_str(), 1);
        setenv("HVN_SETTINGS", path.c_str(), 1);
        SetCurrentFolder(ToEnginePath(path.c_str()).c_str());
        MakeLogFolder();
    }

    ~cServerFolder()
    {
        SetCurrentFolder(m_before.c_str());
        std::filesystem::remove_all(path);
    }

    std::string Read(const char* file) const { return ReadText(path / file); }
    std::string Log() const { return Read("logs/MBLog.txt"); }

    void Write(const char* file, const std::string& text) const
    {
        std::filesystem::create_directories((path / file).parent_path());
        std::ofstream(path / file) << text;
    }

    void WriteScript(const char* file, const std::string& commands) const
    {
        Write(file, "#!/bin/sh\n" + commands + "\n");
        std::filesystem::permissions(path / file, std::filesystem::perms::owner_all);
    }

    const std::filesystem::path path;

private:
    std::string m_before = GetCurrentFolder();
};

// The machine has just booted, and time stands still.
class cSteppedServerClock
{
public:
    static constexpr int64_t START = 1'000'000'000;     // seconds since 1970

    cSteppedServerClock()
    {
        s_passed = s_ahead = 0;
        ServerClock = {[] { return START + s_ahead + s_passed / 1000; }, [] { return s_passed / 1000; }, [] { return uint32_t(s_passed); }};
    }
    ~cSteppedServerClock() { ServerClock = {}; }

    static void Step(int64_t milliseconds) { s_passed += milliseconds; }
    static void SetForward(int64_t seconds) { s_ahead += seconds; }

private:
    inline static std::atomic<int64_t> s_passed, s_ahead;
};

// --- Datagrams. The type of a field says how it is written.

using T_DATAGRAM = std::vector<uint8_t>;

inline void Put(CNetObject* to, uint8_t value) { to->WriteU8(value); }
inline void Put(CNetObject* to, uint32_t value) { to->WriteU32(value); }
inline void Put(CNetObject* to, int32_t value) { to->WriteU32(uint32_t(value)); }
inline void Put(CNetObject* to, float value) { to->WriteFloat(value); }
inline void Put(CNetObject* to, std::string_view text) { to->WriteString(text); }
inline void Put(CNetObject* to, const T_SHA1& digest) { to->WriteDigest(digest); }
inline void Put(CNetObject* to, const CMBGameDesc5& game) { WriteRecord(to, game); }
inline void Put(CNetObject* to, const T_ENDPOINT& end) { to->WriteU32(end.address), to->WriteU16(end.port); }

// Of an update.
struct T_LISTED_MEMBER
{
    T_SHA1     digest;
    int32_t    user, profile;
    T_ENDPOINT publicEnd, privateEnd;
    uint32_t   ping = 0;
};

inline void Put(CNetObject* to, const T_LISTED_MEMBER& member)
{
    [&](const auto&... fields) { (Put(to, fields), ...); }(member.digest, member.user, member.profile, member.publicEnd,
                                                           member.privateEnd, member.ping);
}

template <class T>
void Put(CNetObject* to, const std::vector<T>& items)
{
    to->WriteU32(uint32_t(items.size()));
    for (const T& item : items)
        Put(to, item);
}

T_DATAGRAM Datagram(uint32_t id, const auto&... fields)
{
    CNetObject message(id);
    (Put(&message, fields), ...);
    return {message.Bytes().begin(), message.Bytes().end()};
}

inline T_SHA1 DigestOf(std::string_view text)
{
    T_SHA1 digest;
    Sha1(text.data(), text.size(), &digest);
    return digest;
}

// A machine that talks to the server on the first one.
class cServerClient
{
public:
    cServerClient(uint8_t machine, uint16_t serverPort, uint16_t ownPort = 0) : m_serverPort(serverPort)
    {
        const cAsMachine as(machine);
        m_socket.ListenUDPPort(ownPort);
        end = {TestAddress(machine), m_socket.GetLocalPort()};
    }

    void Send(const T_DATAGRAM& datagram) { m_socket.UdpSendTo(TestAddress(), m_serverPort, datagram.data(), datagram.size()); }

    // Empty when nothing comes. Pings are answered, as every game does, and not given.
    T_DATAGRAM Receive(uint32_t seconds = 30)
    {
        T_DATAGRAM datagram(NET_MTU);
        m_socket.UdpWaitReadable(seconds, 0);
        datagram.resize(size_t(std::max(m_socket.UdpReceiveFrom(nullptr, nullptr, datagram.data(), datagram.size()), 0)));
        if (!answersPings || datagram != Datagram(NET_REQUEST_PING))
            return datagram;
        Send(Datagram(NET_ANSWER_PING));
        return Receive(seconds);
    }

    T_DATAGRAM Ask(const T_DATAGRAM& request)
    {
        Send(request);
        return Receive();
    }

    // All that comes before the answer to a request that is made now: so also what doesn't come is known without a wait.
    std::vector<T_DATAGRAM> TakeUntil(const T_DATAGRAM& request, uint32_t answerId)
    {
        std::vector<T_DATAGRAM> taken;
        for (T_DATAGRAM datagram = Ask(request); !datagram.empty() && memcmp(datagram.data(), &answerId, 4) != 0; datagram = Receive())
            taken.push_back(datagram);
        return taken;
    }

    std::vector<T_DATAGRAM> Take() { return TakeUntil(Datagram(NET_REQUEST_MB_ALIVE, 0), NET_ANSWER_MB_ALIVE); }

    T_ENDPOINT end;
    bool       answersPings = true;

private:
    cUdpSocket m_socket;
    uint16_t   m_serverPort;
};
