// The server's log files in the folder "logs". A line that can't be written is lost. For any thread.
//
// No sender can fill the disk or push the others' lines out: a file that has grown large is kept as "*.old", in place of the one
// before it, and each address has an allowance of lines.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "server/core/server_role.h"

void MakeLogFolder();

// While it lives, this thread writes on account of that address; 0 is the server itself.
class cLogAccount
{
public:
    explicit cLogAccount(uint32_t address);
    ~cLogAccount();
    cLogAccount(const cLogAccount&)            = delete;
    cLogAccount& operator=(const cLogAccount&) = delete;

    static uint32_t Current();

private:
    const uint32_t m_before;
};

// In these three a control character becomes a blank, so that no sender can forge a line.
void MBLog(const char* format, ...) __attribute__((format(printf, 1, 2)));
void MBLogTraffic(const char* text, std::optional<T_ENDPOINT> from, std::optional<T_ENDPOINT> to, uint32_t sessionId, int32_t userId = 0,
                  int32_t profileId = 0);
void WriteChatLog(const char* name, const char* text, uint32_t sender);

void LogDb(const std::string& text);        // brings its own line end

std::string EndpointText(const T_ENDPOINT& endpoint);
