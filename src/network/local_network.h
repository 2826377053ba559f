// Which of this machine's adapters the others are told about.
#pragma once

#include <cstdint>
#include <span>

#include "host/net/address.h"

struct T_LOCAL_NETWORK : T_HOST_ADAPTER
{
    uint32_t publicAddress;     // as the master browser sees this program; 0 until it has said so
    uint16_t publicPort;
};

// The first adapter in the hint's subnet, where a 255 among the hint's last three numbers matches anything and the hint 0
// matches every adapter. Null when there is none.
const T_HOST_ADAPTER* FindAdapterForAddress(std::span<const T_HOST_ADAPTER> adapters, uint32_t hint);

// Takes the adapter in the hint's subnet, else the one that leads to the hint; for the hint 0 the one that leads to the internet.
// Returns its index, or -1 with the record cleared.
int32_t GetLocalNetworkInfo(T_LOCAL_NETWORK* network, uint32_t hint);

// Of that adapter. False leaves the bytes as they were.
bool GetMacAddress(uint32_t hint, uint8_t out[HARDWARE_ADDRESS_SIZE]);
