/*
 * Turns text into IPv4 addresses and back, and applies the two environment variables that confine
 * a program to one loopback address or rename its machine. Dotted text is tried first, and a name
 * goes to the system's resolver only when the program isn't confined. Slow lookups run in a thread
 * of their own, whose result the caller can await or abandon.
 */
#include "host/net/address.h"

#include <arpa/inet.h>
#include <netdb.h>
#include <strings.h>
#include <unistd.h>

#include <chrono>
#include <climits>
#include <cstdio>
#include <cstdlib>
#include <thread>

#include "host/net/lookup.h"
#include "host/threads/waiting.h"

static uint32_t ParseDotted(const char* text)
{
    in_addr address;
    return inet_pton(AF_INET, text, &address) == 1 ? ntohl(address.s_addr) : ADDRESS_NONE;
}

static uint32_t LookUpName(const char* name)
{
    // Asking for one socket type avoids the same address once for each type; the first result is
    // used.
    const addrinfo wanted{.ai_family = AF_INET, .ai_socktype = SOCK_DGRAM};
    addrinfo*      found = nullptr;
    AnnounceHostWait();
    if (getaddrinfo(name, nullptr, &wanted, &found) != 0)
        return ADDRESS_NONE;
    const uint32_t address = ntohl(reinterpret_cast<const sockaddr_in*>(found->ai_addr)->sin_addr.s_addr);
    freeaddrinfo(found);
    return address;
}

static bool IsOwnName(const char* name)
{
    char own[HOST_NAME_MAX + 1];
    GetLocalHostName(own, sizeof(own));
    return strcasecmp(name, own) == 0 || strcasecmp(name, "localhost") == 0;
}

std::string AddressText(uint32_t address)
{
    const in_addr binary{htonl(address)};
    char          text[INET_ADDRSTRLEN];
    return inet_ntop(AF_INET, &binary, text, sizeof(text));
}

std::string AddressText(uint32_t address, uint16_t port)
{
    return AddressText(address) + ":" + std::to_string(port);
}

uint32_t GetConfinedAddress()
{
    const char* text = getenv("HVN_ADDRESS");
    if (!text || !*text)
        return 0;

    // A mistyped value still keeps the program off the network.
    const uint32_t address = ParseDotted(text);
    return IsLoopbackAddress(address) ? address : ADDRESS_LOOPBACK;
}

uint32_t AnsweringAddress(uint32_t address)
{
    if (const uint32_t confined = GetConfinedAddress())
        return address == ADDRESS_LOOPBACK ? confined : address;
    return IsLoopbackAddress(address) ? ADDRESS_LOOPBACK : address;
}

void GetLocalHostName(char* buffer, size_t size)
{
    char        machine[HOST_NAME_MAX + 1] = "";
    const char* chosen                     = getenv("HVN_HOST_NAME");
    // One byte less than the buffer, whose last zero then ends a name that was cut off.
    if (!chosen)
        gethostname(machine, sizeof(machine) - 1);
    snprintf(buffer, size, "%s", chosen ? chosen : machine);
}

uint32_t ResolveHostAddress(const char* text)
{
    const uint32_t dotted = ParseDotted(text);
    if (dotted != ADDRESS_NONE)
        return dotted;
    if (const uint32_t confined = GetConfinedAddress())
        return IsOwnName(text) ? confined : ADDRESS_NONE;
    return LookUpName(text);
}

T_ADDRESS_LOOKUP LookUpHostAddress(const std::string& text)
{
    // The text is copied, as the thread may outlive the caller's string.
    std::packaged_task<std::optional<uint32_t>()> task([text]
    {
        const uint32_t address = ResolveHostAddress(text.c_str());
        // The broadcast address written out is a real answer, though its value equals
        // ADDRESS_NONE.
        return address != ADDRESS_NONE || text == AddressText(ADDRESS_BROADCAST) ? std::optional(address) : std::nullopt;
    });
    T_ADDRESS_LOOKUP address = task.get_future();
    if (ParseDotted(text.c_str()) != ADDRESS_NONE || GetConfinedAddress())
        task();
    else
        std::thread(std::move(task)).detach();
    return address;
}

std::optional<uint32_t> FindHostAddress(const std::string& text, const std::function<bool()>& isOver)
{
    constexpr std::chrono::milliseconds SLICE{20};

    T_ADDRESS_LOOKUP lookup = LookUpHostAddress(text);
    while (lookup.wait_for(SLICE) != std::future_status::ready)
        if (isOver())
            return std::nullopt;
    return lookup.get();
}
