// Car states between two sessions on one thread, beside the same datagrams through plain sockets.
#include <benchmark/benchmark.h>

#include "support/session_peers.h"

namespace
{
constexpr size_t OBJECT_SIZE = 1024;
constexpr int    BURST       = 15;      // a frame's worth in a full race

struct T_COUNTER : CUDPSessionListener
{
    int64_t objects = 0;

    void OnInGameObject(int32_t, CNetObject*) override { ++objects; }
};

void Sessions(benchmark::State& state)
{
    T_COUNTER counter;
    cPeers    peers;
    cPeer&    host  = peers.Add("Host");
    cPeer&    guest = peers.Add("Guest");
    host.Host();
    guest.Join(host);
    peers.Settle();
    guest.session.SetListener(&counter);

    CNetObject1024 car(NET_EVENT_CAR_POSITION);
    car.WriteString(std::string(OBJECT_SIZE - 8, 'c'));
    for (auto _ : state)
    {
        for (int i = 0; i < BURST; ++i)
            host.session.SendInGameObjectToPlayer(1, car);
        guest.session.Manage(0);
    }
    state.SetItemsProcessed(counter.objects);
}

// On the addresses that the two sessions have: the kernel checks a bound sender's address for each datagram.
int OpenPlainSocket(uint8_t machine, sockaddr_in* address)
{
    const int handle = socket(AF_INET, SOCK_DGRAM | SOCK_NONBLOCK, 0);
    *address         = {.sin_family = AF_INET, .sin_port = htons(SESSION_PORT), .sin_addr = {htonl(TestAddress(machine))}};
    if (bind(handle, reinterpret_cast<sockaddr*>(address), sizeof(*address)) != 0)
        abort();
    return handle;
}

void PlainSockets(benchmark::State& state)
{
    sockaddr_in from, to;
    socklen_t   size   = sizeof(from);
    const int   sender = OpenPlainSocket(2, &from), receiver = OpenPlainSocket(3, &to);

    uint8_t bytes[NET_MTU]{};
    int64_t received = 0;
    for (auto _ : state)
    {
        for (int i = 0; i < BURST; ++i)
            sendto(sender, bytes, OBJECT_SIZE, 0, reinterpret_cast<sockaddr*>(&to), sizeof(to));
        while (recvfrom(receiver, bytes, sizeof(bytes), 0, reinterpret_cast<sockaddr*>(&from), &size) > 0)
            ++received;
    }
    state.SetItemsProcessed(received);
    close(sender);
    close(receiver);
}
}

BENCHMARK(Sessions);
BENCHMARK(PlainSockets);
