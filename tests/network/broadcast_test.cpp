// Broadcasts as a machine without HVN_ADDRESS sends them. They stay in a network namespace, whose adapters the test makes.
#include <linux/sockios.h>
#include <net/if.h>
#include <sched.h>
#include <sys/ioctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstring>

#include <gtest/gtest.h>

#include "host/net/socket_internal.h"
#include "host/net/udp_socket.h"

namespace
{
constexpr int CANNOT_TRY = 99;

bool SetAddress(int handle, ifreq request, unsigned long what, uint32_t address)
{
    const sockaddr_in value = ToSocketAddress(address, 0);
    memcpy(&request.ifr_addr, &value, sizeof(value));
    return ioctl(handle, what, &request) == 0;
}

// An empty bridge. The host hears its own broadcasts on it.
bool AddAdapter(int handle, const char* name, uint32_t address)
{
    ifreq request{};
    strcpy(request.ifr_name, name);
    if (ioctl(handle, SIOCBRADDBR, name) != 0 || !SetAddress(handle, request, SIOCSIFADDR, address) ||
        !SetAddress(handle, request, SIOCSIFNETMASK, MakeAddress(255, 255, 255, 0)))
        return false;
    request.ifr_flags = IFF_UP;
    return ioctl(handle, SIOCSIFFLAGS, &request) == 0;
}

// How many adapters a broadcast leaves by.
int BroadcastInNamespace()
{
    unsetenv("HVN_ADDRESS");
    const int handle = unshare(CLONE_NEWUSER | CLONE_NEWNET) == 0 ? socket(AF_INET, SOCK_DGRAM, 0) : -1;
    if (!AddAdapter(handle, "first", MakeAddress(10, 9, 0, 1)) || !AddAdapter(handle, "second", MakeAddress(192, 168, 7, 1)))
        return CANNOT_TRY;

    cUdpSocket socket;
    int        count = 0;
    char       byte  = 0;
    socket.ListenUDPPort(5000);
    socket.UdpAllowBroadcast();
    socket.UdpSendTo(ADDRESS_BROADCAST, 5000, &byte, 1);
    while (count < 2 && socket.UdpWaitReadable(5, 0) == 1 && socket.UdpReceiveFrom(nullptr, nullptr, &byte, 1) == 1)
        ++count;
    return count;
}
}

TEST(Sockets, BroadcastOnEveryAdapterWithoutADefaultRoute)
{
    const pid_t machine = fork();
    if (machine == 0)
        _exit(BroadcastInNamespace());
    int status = 0;
    waitpid(machine, &status, 0);
    if (WEXITSTATUS(status) == CANNOT_TRY)
        GTEST_SKIP() << "this machine allows no network of one's own";
    EXPECT_EQ(WEXITSTATUS(status), 2);
}
