// The messages of custom data: a request, an offer, then chunk by chunk. What is lost is asked for again in each ping cycle.
#include "exec/core/log.h"
#include "network/message/messages.h"
#include "network/session/session.h"

namespace
{
T_CUSTOM_LABEL MakeLabel(int32_t slot, uint32_t type, const char* nameA, const char* nameB)
{
    T_CUSTOM_LABEL label{slot, type};
    CopyNetText(label.nameA, nameA);
    CopyNetText(label.nameB, nameB);
    return label;
}

// The slot isn't written: it means something on the own machine only, and ReadLabel puts the
// sender's in its place.
void WriteLabel(CNetObject* message, const T_CUSTOM_LABEL& label)
{
    message->WriteU32(label.type);
    message->WriteString(label.nameA);
    message->WriteString(label.nameB);
}

T_CUSTOM_LABEL ReadLabel(CNetObject* message, int32_t slot)
{
    T_CUSTOM_LABEL label{slot, message->ReadU32()};
    message->ReadString(label.nameA);
    message->ReadString(label.nameB);
    return label;
}

void WriteChunk(CNetObject* message, const T_CUSTOM_CHUNK& chunk)
{
    for (const uint32_t value : {chunk.id, chunk.index, chunk.offset, chunk.size})
        message->WriteU32(value);
}

T_CUSTOM_CHUNK ReadChunk(CNetObject* message)
{
    // Braces evaluate their parts from left to right, so the four reads take the words in the
    // order in which WriteChunk wrote them. As arguments of a function they would have no fixed
    // order.
    return {.id = message->ReadU32(), .index = message->ReadU32(), .offset = message->ReadU32(), .size = message->ReadU32()};
}
}

// --- Giving

void CUDPSession::OnCustomRequest(const T_SENDER& sender, CNetObject* message)
{
    // The label carries the sender's slot, so the listener knows to whom the data should go.
    const T_CUSTOM_LABEL label = ReadLabel(message, sender.slot);
    if (message->Good())
        Tell(&CUDPSessionListener::OnCustomDataRequest, label.slot, label.type, label.nameA, label.nameB);
}

bool CUDPSession::SendCustomData(int32_t slot, uint32_t type, const char* nameA, const char* nameB, uint8_t* data, uint32_t size)
{
    // Takes the buffer over before the first check: the caller has given it away even when the
    // result is false.
    T_CUSTOM_BYTES bytes(data);
    if (!IsClientActive(slot))
        return false;
    myprintf(1, "SENDING_CUSTOM_DATA to Client %s, %s ,%s ,size : %u bytes", CopyClient(slot).name, nameA, nameB, size);

    const std::scoped_lock guard(m_lock);
    CNetObjectMTU          offer(NET_ANSWER_CUSTOM_DATA);
    // Only the offer goes out now. The bytes stay in m_customData under this id, which the other
    // side quotes when it asks for a chunk. OnCustomOffer reads id, size and label in this same
    // order.
    offer.WriteU32(m_customData.Offer(std::move(bytes), size));
    offer.WriteU32(size);
    WriteLabel(&offer, MakeLabel(slot, type, nameA, nameB));
    return SendToClient(slot, offer);
}

void CUDPSession::OnChunkRequest(const T_SENDER& sender, CNetObject* message)
{
    const T_CUSTOM_CHUNK           chunk = ReadChunk(message);
    const std::span<const uint8_t> bytes = m_customData.FindOffered(chunk);
    // A request that matches nothing on offer gets no answer.
    if (bytes.empty())
        return;
    CNetObjectMTU answer(NET_ANSWER_CUSTOM_DATA_CHUNCK);
    // The chunk's description goes back with the bytes, so the receiver can place them without
    // relying on the order of arrival.
    WriteChunk(&answer, chunk);
    answer.WriteBytes(bytes.data(), bytes.size());
    SendData(sender, answer);
}

// --- Fetching

bool CUDPSession::RequestCustomData(int32_t slot, uint32_t type, const char* nameA, const char* nameB)
{
    if (!IsClientActive(slot))
        return false;
    myprintf(1, "REQUEST_CUSTOM_DATA to Client %s, %s ,%s ", CopyClient(slot).name, nameA, nameB);

    const std::scoped_lock guard(m_lock);
    const T_CUSTOM_LABEL   label = MakeLabel(slot, type, nameA, nameB);
    // Noted before it is sent, so that a request that gets lost on the way can be repeated by
    // RepeatCustomRequests.
    m_customData.NoteRequest(label);
    return SendCustomRequest(label);
}

bool CUDPSession::SendCustomRequest(const T_CUSTOM_LABEL& label)
{
    CNetObjectMTU request(NET_REQUEST_CUSTOM_DATA);
    WriteLabel(&request, label);
    return SendToClient(label.slot, request);
}

void CUDPSession::OnCustomOffer(const T_SENDER& sender, CNetObject* message)
{
    const uint32_t       id    = message->ReadU32();
    const uint32_t       size  = message->ReadU32();
    const T_CUSTOM_LABEL label = ReadLabel(message, sender.slot);
    if (!message->Good())
        return;
    m_customData.BeginFetch(label, id, size);
    RequestChunks();
}

// Sends requests until m_customData has no further chunk to ask for at the moment. It runs after
// an offer, after each chunk and in each repeat, which keeps a transfer going. The caller must
// hold m_lock, as it is released in here.
void CUDPSession::RequestChunks()
{
    int32_t        slot;
    T_CUSTOM_CHUNK chunk;
    while (m_customData.NextChunkToRequest(&slot, &chunk))
    {
        CNetObjectMTU request(NET_REQUEST_CUSTOM_DATA_CHUNCK);
        WriteChunk(&request, chunk);
        SendToClient(slot, request);
        // A spent allowance silences the log only: the request has already gone out.
        if (!MayLog(&m_slots[slot].lines))
            continue;
        // The lock is open just for the log call. The loop keeps its slot and chunk in locals and
        // asks m_customData anew in the next round, so it doesn't depend on what changes there
        // meanwhile.
        m_lock.WhileReleased([&]
        {
            myprintf(1, "REQUEST_CUSTOM_DATA_CHUNCK to Client %s, res id : 0x%x ,chunck : %u ", m_slots[slot].name, chunk.id, chunk.index);
        });
    }
}

void CUDPSession::RepeatCustomRequests()
{
    // StartOver has to come first: it names the requests to send again, and the chunks are then
    // chosen from the state that it leaves.
    for (const T_CUSTOM_LABEL& label : m_customData.StartOver())
        SendCustomRequest(label);
    RequestChunks();
}

void CUDPSession::OnChunk(const T_SENDER& sender, CNetObject* message)
{
    const T_CUSTOM_CHUNK chunk = ReadChunk(message);
    // The slot goes along because each giver numbers its own offers, so two members may use the
    // same id.
    m_customData.StoreChunk(sender.slot, chunk, message->ViewBytes());
    RequestChunks();

    std::optional<T_CUSTOM_DATA> data = m_customData.TakeFinished();
    // Without a listener nobody would take the buffer over, so it remains with the local data and
    // goes with it.
    if (!data || !m_listener)
        return;
    const T_CUSTOM_LABEL& label = data->label;
    // release() hands the raw buffer to the listener, who owns it from here on. The label still
    // belongs to data, which lives until the call is over.
    Tell(&CUDPSessionListener::OnCustomDataReceived, label.slot, label.type, label.nameA, label.nameB, data->bytes.release(), data->size);
}
