/*
 * Replaces the sendto of the process, so that IPv4 datagrams end up in the installed cLossyLink.
 * Take draws the fate of a datagram and stores its copies by due time; they leave when somebody
 * calls Deliver, which uses the real sendto. The constructor puts the link into a global pointer
 * and the destructor clears it, so there can be one link at a time.
 */
#include "support/lossy_link.h"

#include <dlfcn.h>
#include <sys/socket.h>

#include <atomic>
#include <cstring>

namespace
{
std::atomic<cLossyLink*> installed;

ssize_t RealSendTo(int socket, const void* data, size_t length, int flags, const sockaddr* to, socklen_t size)
{
    // RTLD_NEXT finds the definition after this one; calling sendto by name would end up in the
    // replacement again.
    static const auto real = reinterpret_cast<decltype(&sendto)>(dlsym(RTLD_NEXT, "sendto"));
    return real(socket, data, length, flags, to, size);
}

sockaddr_in AddressOf(int socket)
{
    // Zeroed, because Deliver compares all bytes of two such addresses, padding included.
    sockaddr_in address{};
    socklen_t   size = sizeof(address);
    getsockname(socket, reinterpret_cast<sockaddr*>(&address), &size);
    return address;
}
}

extern "C" __attribute__((visibility("default"))) ssize_t sendto(int socket, const void* data, size_t length, int flags,
                                                                 const sockaddr* to, socklen_t size)
{
    cLossyLink* link = installed;
    if (!link || !to || to->sa_family != AF_INET)
        return RealSendTo(socket, data, length, flags, to, size);
    link->Take(socket, *reinterpret_cast<const sockaddr_in*>(to), data, length);
    // A lost datagram counts as sent too, since a sender cannot see a loss.
    return ssize_t(length);
}

cLossyLink::cLossyLink(const T_LINK_FAULTS& faults, uint32_t (*clock)(), uint32_t seed)
    : m_faults(faults), m_clock(clock), m_start(clock()), m_random(seed)
{
    installed = this;
}

cLossyLink::~cLossyLink()
{
    installed = nullptr;
}

void cLossyLink::Take(int socket, const sockaddr_in& to, const void* data, size_t length)
{
    const std::scoped_lock guard(m_lock);
    const auto*            bytes = static_cast<const uint8_t*>(data);
    // Loss is drawn first: with loss 0.1 and doubles 0.5, 10% vanish, 45% go twice and 45% once.
    // Each copy draws its own jitter, so a pair may arrive apart.
    for (int copies = Happens(m_faults.loss) ? 0 : Happens(m_faults.doubles) ? 2 : 1; copies > 0; --copies)
        m_held.emplace(m_clock() - m_start + m_faults.delay + m_random() % (m_faults.jitter + 1),
                       T_DATAGRAM{socket, AddressOf(socket), to, {bytes, bytes + length}});
}

void cLossyLink::Deliver()
{
    const std::scoped_lock guard(m_lock);
    while (!m_held.empty() && m_held.begin()->first <= m_clock() - m_start)
    {
        const T_DATAGRAM held = std::move(m_held.extract(m_held.begin()).mapped());

        // The socket may have been closed meanwhile, and its number given to another.
        const sockaddr_in from = AddressOf(held.socket);
        // Must not go through sendto, which would call Take and wait for the lock held here.
        if (memcmp(&from, &held.from, sizeof(from)) == 0)
            RealSendTo(held.socket, held.bytes.data(), held.bytes.size(), 0, reinterpret_cast<const sockaddr*>(&held.to), sizeof(held.to));
    }
}
