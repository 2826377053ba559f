/*
 * Checks how a local address is chosen from a table of adapters, and how sockets and sessions
 * behave under it. The first test brings its own table, the second asks the real machine. The
 * later ones open ports under test addresses: a cAsMachine in scope decides which machine's
 * address that is, so it matters whether it comes before or after a session's Init.
 */
#include "host/net/tcp_connection.h"
#include "network/wire.h"

TEST(Adapters, AreChosenByTheHintsSubnet)
{
    const T_HOST_ADAPTER adapters[] = {{.index = 1},
                                       {.index = 2, .address = MakeAddress(10, 1, 2, 3), .mask = MakeAddress(255, 255, 0, 0)},
                                       {.index = 3, .address = MakeAddress(192, 0, 2, 23), .mask = MakeAddress(255, 255, 255, 0)}};
    const std::pair<const char*, uint32_t> cases[] = {
        {"0.0.0.0", 2}, {"192.0.2.255", 3}, {"192.255.255.255", 3}, {"10.1.200.9", 2}, {"192.0.3.1", 0}, {"255.0.2.23", 0}};
    for (const auto& [hint, index] : cases)
    {
        const T_HOST_ADAPTER* found = FindAdapterForAddress(adapters, ResolveHostAddress(hint));
        EXPECT_EQ(found ? found->index : 0, index) << hint;
    }
}

// Only the kernel's tables are read.
TEST(Adapters, OfTheRealMachineGiveAnAddressForAnyHint)
{
    const cAsMachine restore(1);
    unsetenv("HVN_ADDRESS");
    T_LOCAL_NETWORK network;
    ASSERT_GT(GetLocalNetworkInfo(&network, ADDRESS_LOOPBACK), 0);
    EXPECT_EQ(network.address, ADDRESS_LOOPBACK);
    EXPECT_TRUE(IsLoopbackAddress(GetHostAdapters().back().address));
    EXPECT_EQ(AnsweringAddress(MakeAddress(127, 0, 1, 1)), ADDRESS_LOOPBACK) << "Debian's address for the machine's own name";
    EXPECT_GT(GetLocalNetworkInfo(&network, MakeAddress(198, 51, 100, 7)), 0);
    EXPECT_NE(network.address, 0u);
}

TEST(Sockets, UnderAnAddressOfTheirOwnReachNoRealNetwork)
{
    cUdpSocket first, second;
    ASSERT_TRUE(first.ListenUDPPort(5000));
    EXPECT_FALSE(second.ListenUDPPort(5000) || second.IsOpen());
    EXPECT_EQ(first.UdpSendTo(MakeAddress(192, 0, 2, 1), 5000, "x", 1), -1);
    EXPECT_EQ(first.UdpSendTo(ADDRESS_BROADCAST, 5000, "x", 1), -1) << "not allowed yet";
    EXPECT_FALSE(cTcpConnection().Connect(MakeAddress(192, 0, 2, 1), 80, 60'000));
    EXPECT_EQ(ResolveHostAddress("example.org"), ADDRESS_NONE);
    EXPECT_EQ(ResolveHostAddress("localhost"), TestAddress());

    char buffer[4];
    EXPECT_EQ(first.UdpWaitReadable(0, 0), 0);
    first.UdpSendTo(ADDRESS_LOOPBACK, 5000, "too long", 8);
    first.UdpSendTo(ADDRESS_LOOPBACK, 5000, "fit", 3);
    EXPECT_EQ(first.UdpWaitReadable(30, 0), 1);
    // The 8 bytes don't fit into 4: that datagram is used up and gives 0, not a cut text. The next
    // one gives its 3 bytes, and then nothing is waiting.
    for (const int32_t length : {0, 3, -1})
        EXPECT_EQ(first.UdpReceiveFrom(nullptr, nullptr, buffer, sizeof(buffer)), length);
}

TEST(Sockets, ASessionTriesSixteenPortsFromItsAddressOn)
{
    const cAsMachine        as(23);
    std::deque<CUDPSession> sessions(17);
    for (uint16_t i = 0; i < 16; ++i)
    {
        EXPECT_TRUE(sessions[i].Init(0));
        EXPECT_EQ(sessions[i].GetPort(), 5578 + i);
    }
    EXPECT_FALSE(sessions[16].Init(0));
    EXPECT_EQ(sessions[16].GetState(), e_inactive);
    // The first session still holds 5578, so another port comes back.
    EXPECT_NE(sessions[16].ReopenPort(5578), 0) << "any port serves";
    EXPECT_EQ(sessions[16].GetState(), active_not_connected);
}

TEST(Sockets, ASessionFollowsItsMachineToAnotherAddress)
{
    CUDPSession session;
    session.Init(0);
    // Comes after Init, so that the session is already open under its former address and has to
    // move.
    const cAsMachine as(23);
    session.FollowLocalAddress();
    EXPECT_EQ(session.GetLocalNetwork().address, TestAddress(23));
    EXPECT_EQ(session.GetPort(), 5578);
}
