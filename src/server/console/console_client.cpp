#include "server/console/console_client.h"

#include <cstdlib>
#include <string_view>

#include "host/net/lookup.h"
#include "host/net/tcp_connection.h"
#include "host/threads/clock.h"

namespace
{
constexpr size_t LONGEST_ANSWER = 65536;        // bytes

std::string NextField(std::string_view* answer)
{
    const size_t end = answer->find('|');
    if (end == std::string_view::npos)
        return "ERROR";
    const std::string field(answer->substr(0, end));
    answer->remove_prefix(end + 1);
    return field;
}
}

void cServerConsole::SetHost(const std::string& host)
{
    const std::scoped_lock guard(m_lock);
    m_host = host;
}

std::string cServerConsole::GetHost() const
{
    const std::scoped_lock guard(m_lock);
    return m_host;
}

bool cServerConsole::IsLocal() const
{
    return GetHost() == "127.0.0.1";
}

std::string cServerConsole::GetLastError() const
{
    const std::scoped_lock guard(m_lock);
    return m_lastError;
}

bool cServerConsole::Fail(std::string error)
{
    const std::scoped_lock guard(m_lock);
    m_lastError = std::move(error);
    return false;
}

// --- One request

uint32_t cServerConsole::FindService() const
{
    const auto isOver = [this, start = GetHostMilliseconds()] { return m_givenUp || GetHostMilliseconds() - start >= patience; };
    return FindHostAddress(GetHost(), isOver).value_or(ADDRESS_NONE);
}

bool cServerConsole::SendRequest(cTcpConnection* connection, const std::string& text)
{
    connection->isGivenUp = [this] { return HasGivenUp(); };
    if (m_givenUp || !connection->Connect(FindService(), m_port, patience))
        return Fail("Failed to connect" + std::to_string(connection->GetConnectError()));
    if (!connection->Send(text.data(), text.size(), patience))
        return Fail("Message not sent");
    connection->EndSending();
    return true;
}

int32_t cServerConsole::RequestCode(const std::string& text)
{
    cTcpConnection connection;
    if (!SendRequest(&connection, text))
        return CONSOLE_UNREACHABLE;
    char answer[256];
    if (connection.Receive(answer, sizeof(answer), patience) > 0)
        return int8_t(answer[0]);
    Fail("Message not received");
    return CONSOLE_NO_ANSWER;
}

std::optional<std::string> cServerConsole::RequestText(const std::string& text)
{
    cTcpConnection connection;
    if (!SendRequest(&connection, text))
        return std::nullopt;

    std::string answer(LONGEST_ANSWER, 0);
    for (size_t filled = 0; filled < answer.size();)
    {
        const int32_t length = connection.Receive(answer.data() + filled, answer.size() - filled, patience);
        if (length == TCP_CLOSED)
            return answer.substr(0, filled);
        if (length < 0)
        {
            Fail("Could not receive client request");
            return "";
        }
        filled += size_t(length);
    }
    Fail("Internal buffer too small");
    return answer;
}

// --- The requests

int32_t cServerConsole::Status()
{
    return RequestCode("STATUS|");
}

int32_t cServerConsole::Change(const std::string& port, const std::string& latestVersion, const std::string& hours)
{
    return RequestCode("CHANGE|" + port + "|" + latestVersion + "|" + hours + "|");
}

int32_t cServerConsole::AllDisconnect()
{
    return RequestCode("ALLDISCONNECT|");
}

std::optional<std::string> cServerConsole::DebugInfo()
{
    const std::optional<std::string> answer = RequestText("DEBUG_INFO|");
    if (!answer)
        return std::nullopt;
    std::string_view rest = *answer;
    return NextField(&rest);
}

std::optional<T_SERVICE_MEMORY> cServerConsole::MemInfo()
{
    const std::optional<std::string> answer = RequestText("MEM_INFO|");
    if (!answer)
        return std::nullopt;
    std::string_view  rest = *answer;
    const std::string free = NextField(&rest);
    NextField(&rest);       // a figure that is shown nowhere
    return T_SERVICE_MEMORY{free, NextField(&rest)};
}

// "2|anna|5|bob|7|;|"
std::optional<T_SERVICE_USERS> cServerConsole::Users()
{
    const std::optional<std::string> answer = RequestText("USERS|");
    if (!answer)
        return std::nullopt;
    std::string_view rest = *answer;
    T_SERVICE_USERS  users{atoi(NextField(&rest).c_str())};
    while (std::ssize(users.listed) < users.online && rest != ";|" && rest.find('|') != std::string_view::npos)
    {
        const std::string name = NextField(&rest);
        users.listed.emplace_back(name, NextField(&rest));
    }
    return users;
}
