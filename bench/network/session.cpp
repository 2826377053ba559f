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

void PlainSockets(benchmark::State& state)
{
    const int   sender = socket(AF_INET, SOCK_DGRAM, 0), receiver = socket(AF_INET, SOCK_DGRAM | SOCK_NONBLOCK, 0);
    sockaddr_in to{.sin_family = AF_INET, .sin_addr = {htonl(TestAddress())}}, from;
    socklen_t   size = sizeof(to);
    if (bind(receiver, reinterpret_cast<sockaddr*>(&to), size) != 0 || getsockname(receiver, reinterpret_cast<sockaddr*>(&to), &size) != 0)
        state.SkipWithError("no socket");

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
