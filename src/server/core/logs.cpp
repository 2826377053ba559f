#include "server/core/logs.h"

#include <cstdarg>
#include <cstdio>
#include <mutex>
#include <utility>

#include "exec/core/log.h"
#include "host/files/files.h"
#include "host/net/address.h"
#include "host/threads/clock.h"
#include "server/core/allowance.h"

namespace
{
constexpr uint64_t LARGEST_LOG   = 10 << 20;    // bytes
constexpr uint32_t LINES_AT_ONCE = 500;         // of one address, as the next
constexpr uint32_t LINE_PERIOD   = 1000;        // milliseconds

thread_local uint32_t account = 0;

void Append(const std::string& path, const std::string& entry)
{
    static std::mutex      lock;
    static cAllowance      lines(LINES_AT_ONCE, LINE_PERIOD);
    const std::scoped_lock guard(lock);
    if (account != 0 && !lines.Take(account))
        return;

    T_FILE_INFO info;
    if (GetFileInfo(path.c_str(), &info) && info.size >= LARGEST_LOG)
        RenameHostFile(path.c_str(), (path + ".old").c_str());
    AppendToFile(path.c_str(), entry.data(), entry.size());
}

void AppendLine(const char* path, const std::string& text)
{
    T_HOST_DATE now;
    GetHostDate(&now, true);
    const std::string line = FormatText("[%02d/%02d/%04d:%02d:%02d] ", now.day, now.month, now.year, now.hour, now.minute) + text;
    Append(path, WithoutControls(line) + '\n');
}
}

cLogAccount::cLogAccount(uint32_t address) : m_before(std::exchange(account, address)) {}

cLogAccount::~cLogAccount()
{
    account = m_before;
}

uint32_t cLogAccount::Current()
{
    return account;
}

void MakeLogFolder()
{
    MakeFolder("logs");
}

void MBLog(const char* format, ...)
{
    char    text[1024];
    va_list arguments;
    va_start(arguments, format);
    vsnprintf(text, sizeof(text), format, arguments);
    va_end(arguments);
    AppendLine("logs\\MBLog.txt", text);
}

void MBLogTraffic(const char* text, std::optional<T_ENDPOINT> from, std::optional<T_ENDPOINT> to, uint32_t sessionId, int32_t userId,
                  int32_t profileId)
{
    const std::string way = (from ? " from " + EndpointText(*from) : "") + (to ? " to " + EndpointText(*to) : "");
    MBLog("%s%s (SessionID=%u, UserID=%d, ProfileID=%d)", text, way.c_str(), sessionId, userId, profileId);
}

void WriteChatLog(const char* name, const char* text, uint32_t sender)
{
    AppendLine("logs\\MBChatLog.txt", "from " + AddressText(sender) + " (" + name + ") : " + text);
}

void LogDb(const std::string& text)
{
    constexpr char MONTHS[] = "JanFebMarAprMayJunJulAugSepOctNovDec";

    T_HOST_DATE now;
    GetHostDate(&now, false);
    Append("logs\\db_access.log",
           FormatText("[%d/%.3s/%d:%d:%d:%d] ", now.day, MONTHS + 3 * (now.month - 1), now.year, now.hour, now.minute, now.second) + text);
}

std::string EndpointText(const T_ENDPOINT& endpoint)
{
    return AddressText(endpoint.address, endpoint.port);
}
