/*
 * Picks one of the machine's adapters by an address hint and copies its data out. Both public
 * queries at the end go through ChooseAdapter, which tries the hint's subnet, then the system's
 * route, then any adapter that has an address. Nothing is kept between calls: the adapters are
 * listed anew each time.
 */
#include "network/local_network.h"

#include <algorithm>
#include <cstring>

namespace
{
// Stands for the internet when the routes are asked. It is reserved for examples, and nothing is ever sent to it.
constexpr uint32_t FAR_ADDRESS = MakeAddress(203, 0, 113, 1);

// Gives 0xFF in the place of each 255: the hint 0x0A01FFFF yields 0xFFFF. The first number is
// never a wildcard.
uint32_t WildcardMask(uint32_t hint)
{
    uint32_t wildcards = 0;
    for (const uint32_t number : {0xFF0000u, 0xFF00u, 0xFFu})
        if ((hint & number) == number)
            wildcards |= number;
    return wildcards;
}

const T_HOST_ADAPTER* ChooseAdapter(std::span<const T_HOST_ADAPTER> adapters, uint32_t hint)
{
    if (const T_HOST_ADAPTER* neighbour = hint ? FindAdapterForAddress(adapters, hint) : nullptr)
        return neighbour;
    const auto routed = std::ranges::find(adapters, GetSourceAddressTowards(hint ? hint : FAR_ADDRESS), &T_HOST_ADAPTER::address);
    return routed != adapters.end() ? &*routed : FindAdapterForAddress(adapters, 0);
}
}

const T_HOST_ADAPTER* FindAdapterForAddress(std::span<const T_HOST_ADAPTER> adapters, uint32_t hint)
{
    // The XOR leaves the bits that differ; only those inside the subnet mask and outside the
    // wildcards count.
    for (const T_HOST_ADAPTER& adapter : adapters)
        if (adapter.address != 0 && (hint == 0 || ((adapter.address ^ hint) & adapter.mask & ~WildcardMask(hint)) == 0))
            return &adapter;
    return nullptr;
}

int32_t GetLocalNetworkInfo(T_LOCAL_NETWORK* network, uint32_t hint)
{
    const std::vector<T_HOST_ADAPTER> adapters = GetHostAdapters();
    const T_HOST_ADAPTER*             adapter  = ChooseAdapter(adapters, hint);
    *network                                   = adapter ? T_LOCAL_NETWORK{*adapter} : T_LOCAL_NETWORK{};
    return adapter ? int32_t(adapter->index) : -1;
}

bool GetMacAddress(uint32_t hint, uint8_t out[HARDWARE_ADDRESS_SIZE])
{
    T_LOCAL_NETWORK network;
    if (GetLocalNetworkInfo(&network, hint) < 0)
        return false;
    memcpy(out, network.hardwareAddress, HARDWARE_ADDRESS_SIZE);
    return true;
}
