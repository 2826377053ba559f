#include "server/core/master_browser.h"

#include <vector>

#include "host/files/files.h"
#include "network/local_network.h"
#include "server/core/clock.h"
#include "server/core/logs.h"

namespace
{
// "01020304" is 1.2.3.4.
uint32_t ReadLatestVersion()
{
    constexpr size_t DIGITS = 8;

    std::vector<uint8_t> text;
    uint32_t             version = 0;
    if (ReadWholeFile("LatestVersion.txt", &text) && text.size() >= DIGITS)
        for (size_t i = 0; i < DIGITS; i += 2)
            version = version << 8 | uint8_t((text[i] - '0') * 10 + text[i + 1] - '0');
    return version;
}

void TakeChat(const T_ENDPOINT& sender, CNetObject* message)
{
    char name[101], text[257];
    message->ReadString(name);
    message->ReadString(text);
    if (message->Good())
        WriteChatLog(name, text, sender.address);
}
}

// --- Start and stop

bool cMasterBrowser::OpenPort(uint16_t port)
{
    const std::scoped_lock guard(m_socketLock);
    return m_socket.ListenUDPPort(port) && m_socket.UdpAllowBroadcast();
}

bool cMasterBrowser::Init(uint16_t port, cServerRole* role)
{
    const auto fail = [this](const std::string& reason)
    {
        MBLog("Init FAILED %s", reason.c_str());
        Stop();
        return false;
    };

    Stop();
    if (!OpenPort(port))
        return fail("Listen Failed on port " + std::to_string(port));
    m_latestVersion = ReadLatestVersion();
    if (!role->Start())
        return fail("Could not start the service");

    m_role    = role;
    m_running = true;
    if (!m_thread.emplace([this] { MBReceiveThread(); }).HasStarted())
        return fail("m_threadhandle==NULL");
    MBLog("Init OK, Client Version : %s", AddressText(m_latestVersion).c_str());
    return true;
}

void cMasterBrowser::Stop()
{
    m_running = false;
    if (m_thread)
        m_socket.UdpSendTo(ADDRESS_LOOPBACK, m_socket.GetLocalPort(), "", 0);       // ends its wait
    m_thread.reset();
    if (m_role)
        m_role->Stop();
    m_role = nullptr;

    const std::scoped_lock guard(sessions, m_socketLock);
    sessions.Clear();
    m_socket.Close();
}

// --- Receiving

void cMasterBrowser::MBReceiveThread()
{
    uint8_t    datagram[NET_MTU];
    T_ENDPOINT sender;
    int64_t    lastCheck = 0;
    for (uint32_t wait = 0; m_running; wait = m_role->OnRound())
    {
        if (m_socket.UdpWaitReadable(0, wait) == 1)
            if (const int32_t length = m_socket.UdpReceiveFrom(&sender.address, &sender.port, datagram, sizeof(datagram));
                length > 0 && m_datagrams.Take(sender.address))
                Thread_OnRecv(sender, datagram, size_t(length));

        // The limits are whole seconds: walking the list more often would find nothing new.
        if (const int64_t now = ServerClock.seconds(); now != lastCheck)
        {
            lastCheck = now;
            sessions.CheckSessionTimeouts();
        }
    }
}

void cMasterBrowser::Thread_OnRecv(const T_ENDPOINT& sender, const void* data, size_t length)
{
    CNetObject message;
    message.AttachBuffer(data, length);
    if (!message.Good())
        return;
    const cLogAccount account(sender.address);
    switch (message.Id())
    {
    case NET_REQUEST_MB_ALIVE:    return AnswerAlive(sender);
    case NET_REQUEST_MB_MAC_ADDR: return AnswerMacAddress(sender);
    case NET_EVENT_CHAT_TO_ALL:   return TakeChat(sender, &message);
    default:                      return m_role->OnMessage(sender, &message);
    }
}

void cMasterBrowser::AnswerAlive(const T_ENDPOINT& sender) const
{
    char name[257];
    GetLocalHostName(name, sizeof(name));
    CNetObjectMTU answer(NET_ANSWER_MB_ALIVE);
    answer.WriteString(name);
    answer.WriteU32(m_latestVersion);
    Send(sender, answer);
}

// Of the adapter that the sender reaches. At this program's start there may be no network yet.
void cMasterBrowser::AnswerMacAddress(const T_ENDPOINT& sender) const
{
    uint8_t address[HARDWARE_ADDRESS_SIZE]{};
    GetMacAddress(sender.address, address);
    CNetObjectMTU answer(NET_ANSWER_MB_MAC_ADDR);
    for (const uint8_t byte : address)
        answer.WriteU8(byte);
    Send(sender, answer);
}

// --- Sending

int32_t cMasterBrowser::Send(const T_ENDPOINT& to, const CNetObject& message) const
{
    const std::shared_lock guard(m_socketLock);
    return message.Good() ? m_socket.UdpSendTo(to.address, to.port, message.Bytes().data(), message.Bytes().size()) : -1;
}

int32_t cMasterBrowser::SendEmpty(const T_ENDPOINT& to, T_MESSAGE_ID id) const
{
    return Send(to, CNetObjectMTU(id));
}

int32_t cMasterBrowser::SendU32(const T_ENDPOINT& to, T_MESSAGE_ID id, uint32_t value) const
{
    CNetObjectMTU message(id);
    message.WriteU32(value);
    return Send(to, message);
}

int32_t cMasterBrowser::SendU32Pair(const T_ENDPOINT& to, T_MESSAGE_ID id, uint32_t first, uint32_t second) const
{
    CNetObjectMTU message(id);
    message.WriteU32(first);
    message.WriteU32(second);
    return Send(to, message);
}

int32_t cMasterBrowser::SendString(const T_ENDPOINT& to, T_MESSAGE_ID id, std::string_view text) const
{
    CNetObjectMTU message(id);
    message.WriteString(text);
    return Send(to, message);
}
