/*
 * Carries a session's player list through a message, in both directions by the same walk over the
 * fields, so that writer and reader can't disagree about their order.
 */
#include "network/session/session_info.h"

#include <algorithm>

#include "network/message/messages.h"
#include "network/session/record_fields_internal.h"

static void WalkFields(auto& entry, auto field)
{
    field(entry.name);
    field(entry.ping);
    field(entry.highScore);
    field(entry.ranking);
    field(entry.reserve);
    field(entry.rating);
}

void WriteSessionInfo(CNetObject* message, uint32_t sessionId, std::span<const T_SESSION_INFO_ENTRY> entries)
{
    message->Begin(NET_ANSWER_SESSIONINFO);
    message->WriteU32(sessionId);
    message->WriteU32(uint32_t(entries.size()));
    for (const T_SESSION_INFO_ENTRY& entry : entries)
        WalkFields(entry, T_FIELD_WRITER{message});
}

bool ReadSessionInfo(CNetObject* message, T_SESSION_INFO* info)
{
    *info = {};
    if (!message->IsType(NET_ANSWER_SESSIONINFO))
        return false;
    info->sessionId = message->ReadU32();
    // A peer may announce more entries than there are slots. The count is cut before the loop,
    // which therefore stays within the array; the surplus is left unread.
    info->count     = std::min<uint32_t>(message->ReadU32(), SESSION_SLOTS);
    for (T_SESSION_INFO_ENTRY& entry : std::span(info->entries, info->count))
        WalkFields(entry, T_FIELD_READER{message});
    return message->Good();
}
