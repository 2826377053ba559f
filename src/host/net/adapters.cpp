// The machine's network adapters and their addresses.
#include <arpa/inet.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <netpacket/packet.h>

#include <algorithm>
#include <cstring>
#include <fstream>
#include <sstream>

#include "host/net/address.h"
#include "host/net/socket_internal.h"

namespace
{
// For IPv4 addresses only, in the host's byte order. A missing one, such as an absent mask, gives
// 0.
uint32_t AddressOf(const sockaddr* address)
{
    return address ? ntohl(reinterpret_cast<const sockaddr_in*>(address)->sin_addr.s_addr) : 0;
}

// By the mask: an adapter that was set up by hand often names none.
uint32_t BroadcastAddressOf(const ifaddrs* entry)
{
    const uint32_t hosts = ~AddressOf(entry->ifa_netmask);
    return entry->ifa_flags & IFF_BROADCAST && hosts != 0 ? AddressOf(entry->ifa_addr) | hosts : 0;
}

bool IsOfFamily(const ifaddrs* entry, int family)
{
    // The system lists adapters without an address too, with a null pointer here.
    return entry->ifa_addr && entry->ifa_addr->sa_family == family;
}

// A line of the kernel's table begins with adapter, destination and gateway: hexadecimal numbers in network order.
uint32_t ReadGateway(const std::string& adapterName)
{
    std::ifstream routes("/proc/net/route");
    for (std::string line; std::getline(routes, line);)
    {
        std::istringstream fields(line);
        std::string        name;
        uint32_t           destination = 0, gateway = 0;
        // The heading line doesn't read as numbers and is passed over. A gateway of 0 marks a
        // subnet reached directly, so the search goes on to a route with a router.
        if (fields >> name >> std::hex >> destination >> gateway && name == adapterName && gateway != 0)
            return ntohl(gateway);
    }
    return 0;
}

void FindHardwareAddress(const ifaddrs* entries, T_HOST_ADAPTER* adapter)
{
    // The hardware address comes in an entry of its own, of the family AF_PACKET, so the whole
    // list is searched for the same adapter number. Without a match the address keeps its zeros.
    for (const ifaddrs* entry = entries; entry; entry = entry->ifa_next)
    {
        const auto* link = reinterpret_cast<const sockaddr_ll*>(entry->ifa_addr);
        // The family must be tested before the fields of link are read, as the pointer may be null
        // or of another type.
        if (IsOfFamily(entry, AF_PACKET) && uint32_t(link->sll_ifindex) == adapter->index && link->sll_halen == HARDWARE_ADDRESS_SIZE)
            memcpy(adapter->hardwareAddress, link->sll_addr, HARDWARE_ADDRESS_SIZE);
    }
}

T_HOST_ADAPTER MakeConfinedAdapter(uint32_t address)
{
    constexpr uint8_t LOCALLY_ADMINISTERED = 0x02;
    return {.index           = 1,
            .address         = address,
            .mask            = MakeAddress(255, 255, 255, 0),
            .hardwareAddress = {LOCALLY_ADMINISTERED, 0, uint8_t(address >> 24), uint8_t(address >> 16), uint8_t(address >> 8),
                                uint8_t(address)}};
}
}

std::vector<T_HOST_ADAPTER> GetHostAdapters()
{
    if (const uint32_t confined = GetConfinedAddress())
        return {MakeConfinedAdapter(confined)};

    std::vector<T_HOST_ADAPTER> adapters;
    ifaddrs*                    entries = nullptr;
    if (getifaddrs(&entries) != 0)
        return adapters;
    for (const ifaddrs* entry = entries; entry; entry = entry->ifa_next)
    {
        // An adapter with two IPv4 addresses has two entries here and yields two results.
        if (!IsOfFamily(entry, AF_INET) || !(entry->ifa_flags & IFF_UP))
            continue;
        adapters.push_back({.index     = if_nametoindex(entry->ifa_name),
                            .address   = AddressOf(entry->ifa_addr),
                            .mask      = AddressOf(entry->ifa_netmask),
                            .broadcast = BroadcastAddressOf(entry),
                            .gateway   = ReadGateway(entry->ifa_name)});
        FindHardwareAddress(entries, &adapters.back());
    }
    freeifaddrs(entries);
    // Stable, so the other adapters keep the system's order among themselves.
    std::stable_partition(adapters.begin(), adapters.end(), [](const T_HOST_ADAPTER& a) { return !IsLoopbackAddress(a.address); });
    return adapters;
}

uint32_t GetSourceAddressTowards(uint32_t destination)
{
    constexpr uint16_t DISCARD_PORT = 9;

    if (const uint32_t confined = GetConfinedAddress())
        return confined;

    // Connecting a datagram socket only consults the routes.
    int               handle = OpenSocket(SOCK_DGRAM);
    const sockaddr_in remote = ToSocketAddress(destination, DISCARD_PORT);
    const bool        routed = connect(handle, reinterpret_cast<const sockaddr*>(&remote), sizeof(remote)) == 0;
    // Connecting has made the system choose a local address, which can now be read from the
    // socket. A failed connect, also for want of a socket, gives 0.
    const uint32_t    source = routed ? ntohl(GetBoundAddress(handle).sin_addr.s_addr) : 0;
    CloseSocket(&handle);
    return source;
}
