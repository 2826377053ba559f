// An outside game-server service, as a console sees it.
#pragma once

#include <map>
#include <mutex>
#include <string>

#include "support/loopback.h"

class cFakeService
{
public:
    void Answer(const std::string& request, const std::string& answer)
    {
        const std::scoped_lock guard(m_lock);
        m_answers[request] = answer;
    }

    // All requests so far, one behind the other.
    std::string Heard()
    {
        const std::scoped_lock guard(m_lock);
        return m_heard;
    }

    uint16_t Port() const { return m_server.Port(); }

private:
    // The service answers only when the console has ended its side.
    void Serve(int socket)
    {
        const std::string      request = cTcpServer::ReadUntil(socket, "\n");
        const std::scoped_lock guard(m_lock);
        m_heard += request;
        cTcpServer::Write(socket, m_answers[request]);
    }

    std::mutex                         m_lock;
    std::string                        m_heard;
    std::map<std::string, std::string> m_answers = {{"STATUS|", "\1"},
                                                    {"MEM_INFO|", "1536|7|512|"},
                                                    {"DEBUG_INFO|", "<b>3 rooms open</b>|"},
                                                    {"USERS|", "2|anna|5|bob|7|;|"}};
    cTcpServer                         m_server{[this](int socket) { Serve(socket); }};
};
