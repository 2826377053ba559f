// Fetches one small script with an HTTP/1.0 GET.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "host/net/tcp_connection.h"

constexpr uint16_t HTTP_PORT = 80;

class cHTTPClient
{
public:
    // The milliseconds are allowed once for connecting, and once for the whole answer.
    explicit cHTTPClient(uint16_t port = HTTP_PORT, uint32_t milliseconds = 2000) : m_port(port), m_patience(milliseconds) {}

    // Blocks. Gives the document from its first "[" on, which begins a script's first section.
    std::optional<std::string> Get(const std::string& host, const std::string& path);

    const char* GetError() const { return m_error; }    // why the last Get gave nothing

private:
    bool SendRequest(cTcpConnection* connection, const std::string& host, const std::string& path);
    bool ReceiveAnswer(cTcpConnection* connection, std::string* answer);
    bool Fail(const char* error);

    uint16_t    m_port;
    uint32_t    m_patience;
    const char* m_error = "";
};
