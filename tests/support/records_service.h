// A records service on loopback: a real TLS server with an authority of its own, which demands the client's certificate and
// answers each request with what the test's function makes of it. Link "test_records_service".
#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "network/online/service_settings.h"
#include "support/loopback.h"

class cRecordsService
{
public:
    // The answer begins with its status byte. Nothing: the service stays silent until the client gives up.
    using T_ANSWER = std::function<std::optional<std::string>(const std::string& request)>;

    struct T_OPTIONS
    {
        std::string name     = SERVICE_HOST_NAME;
        bool        vouched  = true;    // its authority has signed its certificate
        bool        farewell = true;    // it ends its answers in order
        uint16_t    port     = 0;
    };

    struct T_EXCHANGE
    {
        std::string client;             // the common name of its certificate
        std::string request;
        bool        resumed;
    };

    explicit cRecordsService(T_ANSWER answer) : cRecordsService(answer, {}) {}
    cRecordsService(T_ANSWER answer, const T_OPTIONS& options);
    ~cRecordsService();

    uint16_t                Port() const { return m_server->Port(); }
    std::vector<T_EXCHANGE> Exchanges() const;      // each is listed as soon as the test's function has answered it

    // Makes that host folder a key folder for this service: its authority is appended to the list there, and "Default.p12" is
    // made with the folder's secret, or a new one.
    void        EquipKeyFolder(const std::string& folder) const;
    std::string MakeBundle(const std::string& user, const std::string& passPhrase) const;

private:
    struct T_KEYS;
    void Serve(int socket);

    T_ANSWER                    m_answer;
    T_OPTIONS                   m_options;
    std::unique_ptr<T_KEYS>     m_keys;
    mutable std::mutex          m_lock;
    std::vector<T_EXCHANGE>     m_exchanges;
    std::unique_ptr<cTcpServer> m_server;
};
