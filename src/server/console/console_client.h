// The console of an outside game-server service. Each request is a connection of its own: a text of fields that end in "|" goes
// out, and the answer is read until the service hangs up. For any thread.
#pragma once

#include <atomic>
#include <cstdint>
#include <mutex>
#include <optional>
#include <string>
#include <utility>
#include <vector>

class cTcpConnection;

// Status codes. The service's own are one signed byte.
constexpr int32_t SERVICE_RUNS        = 1;
constexpr int32_t CONSOLE_UNREACHABLE = -50;
constexpr int32_t CONSOLE_NO_ANSWER   = -51;

struct T_SERVICE_MEMORY
{
    std::string free, used;
};

struct T_SERVICE_USERS
{
    int32_t                                          online;
    std::vector<std::pair<std::string, std::string>> listed;    // name and value
};

class cServerConsole
{
public:
    void SetHost(const std::string& host);
    void SetPort(uint16_t port) { m_port = port; }
    bool IsLocal() const;

    // --- These give a status code
    int32_t Status();
    int32_t Change(const std::string& port, const std::string& latestVersion, const std::string& hours);
    int32_t AllDisconnect();

    // --- These give nothing when the service can't be reached
    std::optional<std::string>      DebugInfo();
    std::optional<T_SERVICE_MEMORY> MemInfo();
    std::optional<T_SERVICE_USERS>  Users();

    std::string GetLastError() const;

    // For the program's end: whoever waits for an answer returns soon, and nothing more is asked.
    void GiveUp() { m_givenUp = true; }
    bool HasGivenUp() const { return m_givenUp; }

    uint32_t patience = 30'000;     // milliseconds without progress

private:
    uint32_t                   FindService() const;
    bool                       SendRequest(cTcpConnection* connection, const std::string& text);
    int32_t                    RequestCode(const std::string& text);
    std::optional<std::string> RequestText(const std::string& text);
    std::string                GetHost() const;
    bool                       Fail(std::string error);

    mutable std::mutex    m_lock;       // of the two texts
    std::string           m_host = "127.0.0.1";
    std::string           m_lastError;
    std::atomic<uint16_t> m_port    = 4308;
    std::atomic<bool>     m_givenUp = false;
};
