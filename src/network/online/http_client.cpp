#include "network/online/http_client.h"

#include <cstdio>

#include "host/net/lookup.h"
#include "host/threads/clock.h"

namespace
{
constexpr size_t   LONGEST_NAME   = 256;        // of a host or a path
constexpr size_t   LONGEST_ANSWER = 80000;      // bytes
constexpr unsigned STATUS_OK      = 200;

// npos in an error page, and in a document that is no script.
size_t FindScript(const std::string& answer)
{
    unsigned status = 0;
    if (sscanf(answer.c_str(), "HTTP/%*u.%*u %3u", &status) != 1 || status != STATUS_OK)
        return std::string::npos;
    return answer.find('[', answer.find("\r\n\r\n"));
}
}

bool cHTTPClient::Fail(const char* error)
{
    m_error = error;
    return false;
}

bool cHTTPClient::SendRequest(cTcpConnection* connection, const std::string& host, const std::string& path)
{
    if (host.size() > LONGEST_NAME || path.size() > LONGEST_NAME)
        return Fail("Host or URL string is too long.");
    T_ADDRESS_LOOKUP              lookup  = LookUpHostAddress(host);
    const bool                    isKnown = lookup.wait_for(std::chrono::milliseconds(m_patience)) == std::future_status::ready;
    const std::optional<uint32_t> address = isKnown ? lookup.get() : std::nullopt;
    if (!address)
        return Fail("Host was not found.");
    if (!connection->Connect(*address, m_port, m_patience))
        return Fail("Could not connect to server");

    const std::string request = "GET http://" + host + "/" + path + " HTTP/1.0\r\nUser-Agent:CustomClient/1.0\r\n\r\n";
    return connection->Send(request.data(), request.size(), m_patience) || Fail("Could not send URL request");
}

// The answer ends where the server closes the connection.
bool cHTTPClient::ReceiveAnswer(cTcpConnection* connection, std::string* answer)
{
    const uint32_t start = GetHostMilliseconds();
    while (answer->size() <= LONGEST_ANSWER)
    {
        char           piece[4096];
        const uint32_t spent  = GetHostMilliseconds() - start;
        const int32_t  length = spent <= m_patience ? connection->Receive(piece, sizeof(piece), m_patience - spent) : TCP_TIMED_OUT;
        if (length == TCP_CLOSED)
            return true;
        if (length < 0)
            return Fail(length == TCP_TIMED_OUT ? "The server took too long" : "Could not receive server response");
        answer->append(piece, size_t(length));
    }
    return Fail("The answer is too long");
}

std::optional<std::string> cHTTPClient::Get(const std::string& host, const std::string& path)
{
    cTcpConnection connection;
    std::string    answer;
    if (!SendRequest(&connection, host, path) || !ReceiveAnswer(&connection, &answer))
        return std::nullopt;

    const size_t script = FindScript(answer);
    m_error             = script == std::string::npos ? "The answer is no script" : "";
    return script == std::string::npos ? std::nullopt : std::optional(answer.substr(script));
}
