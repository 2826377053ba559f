// The transport to the records service. Each exchange connects, sends one request, reads the whole answer and closes.
// The first byte of an answer is its status. Calls block; one exchange at a time.
//
//     fill "settings" and "keyFolder"; SetUp; any number of SSLClientSend and SSLClientRequest; Close
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <string>

#include "host/net/tls.h"
#include "network/online/service_settings.h"

// The transport's own results, among the service's status codes.
enum T_ONLINE_RESULT : int32_t
{
    ONLINE_BUNDLE_SAVED     = 5,
    ONLINE_BUNDLE_NOT_SAVED = -47,
    ONLINE_NOT_CONNECTED    = -49,
    ONLINE_NOT_RECEIVED     = -51,
    ONLINE_NOT_SENT         = -53,      // or an answer too large to keep
};

class SSLClient
{
public:
    T_SERVICE_SETTINGS settings;
    std::string        keyFolder;           // ends in "\": the authorities, the default bundle and its secret
    uint32_t           patience = 10000;    // milliseconds for a whole exchange
    std::function<bool()> isGivenUp;        // asked again and again during an exchange; true ends it

    // With the user's bundle when that folder has one, else with the default bundle. Does nothing when it is set up already:
    // Close it first to change the bundle.
    bool SetUp(const char* userName, const char* passPhrase, const char* folder);
    void Close();

    // The answer's status as a signed value, or a T_ONLINE_RESULT.
    int32_t SSLClientSend(const void* request, size_t length);
    int32_t SSLClientSend(const void* header, size_t headerLength, const void* data, size_t dataLength);

    // A negative status, or else the whole length of the answer behind its status, even when less fits into out.
    int32_t SSLClientRequest(const void* request, size_t length, void* out, size_t outSize);

    const std::string& GetAnswer() const { return m_answer; }       // with its status; empty after a failed exchange
    const char*        GetMessageText() const { return m_message; } // why the last exchange failed
    int32_t            SaveAnswerAsBundle(const char* folder, const char* userName);

private:
    bool    IsOver(uint32_t start) const;
    bool    Connect();
    int32_t ReceiveAnswer();
    int32_t Fail(T_ONLINE_RESULT result, const char* message);

    cTlsClient  m_tls;
    std::string m_answer;
    const char* m_message = "";
};
