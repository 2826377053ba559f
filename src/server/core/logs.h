// The server's log files in the folder "logs". A line that can't be written is lost. For any thread.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "server/core/server_role.h"

void MakeLogFolder();

// In these three a control character becomes a blank, so that no sender can forge a line.
void MBLog(const char* format, ...) __attribute__((format(printf, 1, 2)));
void MBLogTraffic(const char* text, std::optional<T_ENDPOINT> from, std::optional<T_ENDPOINT> to, uint32_t sessionId, int32_t userId = 0,
                  int32_t profileId = 0);
void WriteChatLog(const char* name, const char* text, uint32_t sender);

void LogDb(const std::string& text);        // brings its own line end

std::string EndpointText(const T_ENDPOINT& endpoint);
