// A master browser with a real database, under so many games of 16 players. Each host refreshes its game every five seconds.
// Among that come, each second: 200 questions that have one answer (password, players, relay), two lists, and a result for every
// 300 games. "core" is the server's share of one processor; the times are those of the 200, in microseconds, as a client sees them.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <deque>
#include <numeric>

#include "server/master_browser/lobby.h"
#include "support/real_server.h"
#include "support/server_scope.h"

namespace
{
using namespace std::chrono;

// Puts a master browser under the load of many simulated hosts and measures its processor time and
// the delay of its answers. T_CROWD fills the database and the map files, starts the server and
// then opens the games, in that order. Games plays all the clients from one thread by a timetable
// of ticks and gathers the times. Idle measures a separate server process that no client talks to.
constexpr uint16_t   PORT    = 5556;
constexpr int32_t    TICKS   = 1000;        // a second
constexpr int32_t    SECONDS = 10;
constexpr T_ENDPOINT HOME    = {MakeAddress(192, 168, 0, 2), 5555};

double ProcessorSeconds(clockid_t clock)
{
    timespec time;
    clock_gettime(clock, &time);
    return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
}

// All threads but the one that plays the clients.
double ServerSeconds()
{
    // The thread clock is that of the caller, so this has to be called from the thread that plays
    // the clients.
    return ProcessorSeconds(CLOCK_PROCESS_CPUTIME_ID) - ProcessorSeconds(CLOCK_THREAD_CPUTIME_ID);
}

// Player n has the index n in both map files. Twelve hosts share one machine.
struct T_CROWD
{
    explicit T_CROWD(int32_t games)
    {
        // Game 25 is on machine 5. With 3000 games the last machine is 252, which still fits in a
        // uint8_t.
        for (int32_t game = 0; game < games; ++game)
            hosts.emplace_back(uint8_t(3 + game / 12), PORT);
        // A MariaDB sequence table includes both ends, so 100 games give 1601 names, one more than
        // their 1600 players.
        database.Query("INSERT INTO profiles (ProfileName) SELECT CONCAT('Player ', seq) FROM seq_0_to_" + std::to_string(16 * games));
        FillMapFiles();
        server.Init(PORT, &lobby);
        for (int32_t game = 0; game < games; ++game)
            OpenGame(game);
    }

    // Runs before the members are destroyed. The lobby goes before the server, which was given its
    // address, so the server has to be stopped first.
    ~T_CROWD() { server.Stop(); }

    static std::string Name(int32_t player) { return "Player " + std::to_string(player); }

    void FillMapFiles()
    {
        cUsersMapFile    users;
        cProfilesMapFile profiles;
        if (!users.Create() || !users.Open() || !profiles.Create() || !profiles.Open())
            abort();
        for (int32_t player = 0; player < 16 * int32_t(hosts.size()); ++player)
        {
            // The division gives the player's game, so all sixteen share the address of that
            // game's host.
            users.AddUser(0, {DigestOf(Name(player)), hosts[size_t(player / 16)].end, HOME});
            profiles.AddProfile(Name(player), {player + 1});
        }
    }

    static T_DATAGRAM Relay(int32_t game, int32_t player, const T_ENDPOINT& host)
    {
        return Datagram(NET_NAT_RELAY_PACKET_C2MB, Name(player), DigestOf(Name(player)), T_SHA1{}, game + 1, HOME, host);
    }

    void OpenGame(int32_t game)
    {
        // Games are opened in order because the other requests take game + 1 as the game's id.
        // Game 2 has id 3 and players 32 to 47, and it is created under the name of player 32.
        cServerClient&     host = hosts[size_t(game)];
        const CMBGameDesc5 description{host.end.address, HOME.address, host.end.port, HOME.port, 0, 16};
        host.Ask(Datagram(NET_REQUEST_CREATEGAME, description, Name(16 * game), DigestOf(Name(16 * game)), T_SHA1{}));

        std::vector<T_LISTED_MEMBER> members;
        for (int32_t player = 16 * game; player < 16 * game + 16; ++player)
        {
            members.push_back({DigestOf(Name(player)), player, player, host.end, HOME});
            host.Ask(Relay(game, player, host.end));
        }
        // Built once and kept, so that an update during the measurement costs the client only the
        // sending. The index is the game's, as in hosts.
        updates.push_back(Datagram(NET_REQUEST_UPDATEGAME, game + 1, description, members));
        host.Send(updates.back());
    }

    void Update(int32_t game) { hosts[size_t(game)].Send(updates[size_t(game)]); }

    // Microseconds. A relay comes back to its host.
    double Question(int32_t number)
    {
        // Spreads consecutive questions over distant games: with 1000 games, questions 1 and 2 go
        // to games 919 and 838.
        const int32_t    game       = number * 7919 % int32_t(updates.size());
        cServerClient&   host       = hosts[size_t(game)];
        // All three are built before the clock starts, so only the exchange is timed.
        const T_DATAGRAM requests[] = {Datagram(NET_REQUEST_JOINGAME, game + 1, T_SHA1{}), Datagram(NET_REQUEST_SESSIONINFO, game + 1),
                                       Relay(game, 16 * game + 1, host.end)};
        // Discards answers to this host's earlier datagrams; one left waiting could be taken for
        // the answer to this question.
        while (!host.Receive(0).empty()) {}
        const auto start = steady_clock::now();
        host.Ask(requests[number % 3]);
        return duration<double, std::micro>(steady_clock::now() - start).count();
    }

    void SendResult(int32_t game)
    {
        std::vector<int32_t> order(16);
        std::iota(order.begin(), order.end(), 16 * game);
        hosts[size_t(game)].Send(Datagram(NET_REQUEST_RACE_RESULT, game + 1, order));
    }

    cServerFolder             folder{std::filesystem::temp_directory_path() / ("hvn-bench-" + std::to_string(getpid()))};
    cServerClient             others{2, PORT};
    // A deque adds at the end without moving its elements, so the clients stay where they were
    // made.
    std::deque<cServerClient> hosts;
    cPrivateDatabase          database;
    cMasterBrowser            server;
    // Declared after the server and the database because it is made from both.
    cLobby                    lobby{server, {.account = {.socket = database.Socket()}}};
    std::vector<T_DATAGRAM>   updates;
};

void Games(benchmark::State& state)
{
    const int32_t       games = int32_t(state.range(0));
    T_CROWD             crowd(games);
    std::vector<double> times;
    int32_t             updates = 0, results = 0;
    std::this_thread::sleep_for(21s);       // no race that ends sooner is rated

    // Read after the crowd is set up and the wait is over, so the work of opening the games isn't
    // charged to the server.
    const double before = ServerSeconds();
    const auto   start  = steady_clock::now();
    for (auto _ : state)
        for (int32_t tick = 0; tick < SECONDS * TICKS; ++tick)
        {
            // Each tick has a fixed time counted from the start, so one that comes late is made up
            // for by the next ones and delays don't add up.
            std::this_thread::sleep_until(start + tick * 1ms);
            // With 1000 games this allows one update every 5 ticks, or 200 a second, and each game
            // has its turn every 5 seconds. A loop, so that several can fall due in one tick.
            while (updates < tick * games / (5 * TICKS))
                crowd.Update(updates++ % games);
            // Over the ten seconds about a thirtieth of the games send a result, so the index
            // stays in range and no game sends two.
            if (results < tick * games / (300 * TICKS))
                crowd.SendResult(results++);
            if (tick % (TICKS / 2) == 0)
                crowd.others.Send(Datagram(NET_REQUEST_GAMELIST));
            if (tick % 5 == 0)
                times.push_back(crowd.Question(tick / 5));
        }

    // The percentiles are read by position: of 2000 times, the median is at index 1000 and the
    // 99th at 1980.
    std::ranges::sort(times);
    // Processor time over elapsed time; it can pass 100 if several server threads work at once.
    state.counters["core %"] = 100 * (ServerSeconds() - before) / duration<double>(steady_clock::now() - start).count();
    state.counters["median"] = times[times.size() / 2];
    state.counters["99th"]   = times[times.size() * 99 / 100];
    state.counters["rated"]  = std::stod(crowd.database.Query("SELECT COUNT(DISTINCT GameID) FROM playerraceinfo"));
}

// The real program, with its timer and its main loop.
void Idle(benchmark::State& state)
{
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / ("hvn-bench-" + std::to_string(getpid()));
    const cPrivateDatabase      database;
    cRealMasterBrowser          server(database, 1, folder.c_str());
    clockid_t                   clock;
    // The clock of the server's process, which has to be read before End is called on it.
    clock_getcpuclockid(server.Id(), &clock);
    const double before = ProcessorSeconds(clock);
    for (auto _ : state)
        std::this_thread::sleep_for(seconds(SECONDS));
    state.counters["core %"] = 100 * (ProcessorSeconds(clock) - before) / SECONDS;
    server.End();
    std::filesystem::remove_all(folder);
}
}

// One iteration, as the timetable runs from a single start time.
BENCHMARK(Games)->Arg(100)->Arg(1000)->Arg(3000)->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK(Idle)->Iterations(1)->Unit(benchmark::kSecond);
