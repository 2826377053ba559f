// IPv4 addresses, names and this machine's adapters. An address is a 32-bit number whose highest byte is the first dotted number.
//
// Two variables of the environment let many programs share one machine, each with the fixed ports:
//   HVN_ADDRESS=127.a.b.n   is the program's only address. Its sockets bind to it, 127.0.0.1 means it, a broadcast goes to
//                           127.a.b.1 to 127.a.b.32, and nothing outside 127.0.0.0/8 is reached or looked up.
//   HVN_HOST_NAME           replaces the machine's name.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

constexpr uint32_t MakeAddress(uint8_t a, uint8_t b, uint8_t c, uint8_t d)
{
    return uint32_t{a} << 24 | uint32_t{b} << 16 | uint32_t{c} << 8 | d;
}

constexpr uint32_t ADDRESS_LOOPBACK  = MakeAddress(127, 0, 0, 1);
constexpr uint32_t ADDRESS_BROADCAST = 0xFFFFFFFF;
constexpr uint32_t ADDRESS_NONE      = 0xFFFFFFFF;

constexpr bool IsLoopbackAddress(uint32_t address) { return address >> 24 == 127; }

// One that the internet doesn't reach: of a home's or a venue's own network, or without any router.
constexpr bool IsPrivateAddress(uint32_t address)
{
    return IsLoopbackAddress(address) || address >> 24 == 10 || address >> 20 == MakeAddress(172, 16, 0, 0) >> 20 ||
           address >> 16 == MakeAddress(192, 168, 0, 0) >> 16 || address >> 16 == MakeAddress(169, 254, 0, 0) >> 16;
}

std::string AddressText(uint32_t address);                      // "192.0.2.7"
std::string AddressText(uint32_t address, uint16_t port);       // "192.0.2.7:5555"

uint32_t GetConfinedAddress();                  // of HVN_ADDRESS; 0 without it
uint32_t AnsweringAddress(uint32_t address);    // from which answers come: for this machine always the same one

void     GetLocalHostName(char* buffer, size_t size);
uint32_t ResolveHostAddress(const char* text);  // dotted, or a name to look up; ADDRESS_NONE when neither works

constexpr size_t HARDWARE_ADDRESS_SIZE = 6;

struct T_HOST_ADAPTER
{
    uint32_t index;         // the host's number for it, from 1
    uint32_t address;
    uint32_t mask;
    uint32_t broadcast;     // reaches all of its subnet; 0 where that can't be, as on loopback
    uint32_t gateway;       // 0 without one
    uint8_t  hardwareAddress[HARDWARE_ADDRESS_SIZE];
};

std::vector<T_HOST_ADAPTER> GetHostAdapters();          // one for each address of an adapter that is up; loopback last
uint32_t GetSourceAddressTowards(uint32_t destination); // as the routes say, without sending anything; 0 without a route
