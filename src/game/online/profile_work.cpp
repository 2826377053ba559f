// What the game does at the records service without being asked.
#include <algorithm>
#include <future>
#include <memory>
#include <mutex>
#include <set>
#include <utility>

#include "exec/core/log.h"
#include "exec/file/file.h"
#include "game/menu/page.h"
#include "game/online/online_internal.h"
#include "game/online/profile_client.h"
#include "game/online/profile_exchange.h"
#include "intuition/dialog/message_box.h"
#include "intuition/session/session.h"
#include "intuition/session/user.h"

namespace
{
// All that outlives a single frame of this work. While a request runs, the transport and the
// exchange belong to its thread; the display task touches them again only after the future has
// been collected.
struct T_PROFILE_WORK
{
    T_PROFILE_CLIENT client;

    // --- One exchange at a time. Its requests run on a thread of their own.
    T_PLAYER_EXCHANGE            exchange;
    std::atomic<bool>            isStopped = false;
    // Valid from Run until its result is fetched, which also makes it the sign that an exchange is
    // under way.
    std::future<int32_t>         running;
    std::function<void(int32_t)> whenDone;          // on the display task, where it may start the next request

    bool                         isPutOff = true;   // the next exchange is for all players, once the home page is there
    std::mutex                   waitingLock;
    std::set<std::string>        waiting;           // players with something new, also from the control task
};
std::unique_ptr<T_PROFILE_WORK> work;

void ExchangeSoon(const T_PLAYER* player)
{
    const std::scoped_lock guard(work->waitingLock);
    work->waiting.insert(player->name);
}

// The whole set is swapped out under the lock. A player reported a moment later lands in the new
// set and waits for the next exchange.
std::set<std::string> TakeWaiting()
{
    const std::scoped_lock guard(work->waitingLock);
    return std::exchange(work->waiting, {});
}

// Everything the thread needs is set before it starts, and the thread gets references into the
// work, which must therefore outlive it. The connection is opened and closed for each run. If it
// can't be opened, the request isn't called, and whenDone gets PROFILE_NO_CONNECTION.
void Run(int32_t (*request)(ProfileTransport&, T_PLAYER_EXCHANGE*), std::function<void(int32_t)> whenDone)
{
    ProfileTransport& transport = work->client.transport;
    transport.account           = work->client.kept;
    transport.isGivenUp         = [&work = *work] { return work.isStopped.load(); };
    transport.FindService();
    work->whenDone = std::move(whenDone);
    work->running  = std::async(std::launch::async, [request, &transport, exchange = &work->exchange]
    {
        const int32_t result = transport.Connect() == PROFILE_CONNECTED ? request(transport, exchange) : +PROFILE_NO_CONNECTION;
        transport.Idle();
        return result;
    });
}

void TellOfDeleted(const std::string& name)
{
    Game_NewMsgBox(nullptr, work->client.kept.name.c_str(), Game_FormatText(TEXT_DELETED_ELSEWHERE, name.c_str()).c_str(), BOX_OK, 0);
}

// Players come and get other names only while no race and no page but the first uses any.
bool MayReplacePlayers()
{
    return !Game_IsLevelLoaded() && _GameBase.menu.depth == 1 && !_GameBase.menu.box;
}

void TakeAndSend(int32_t result)
{
    T_PLAYER_EXCHANGE& exchange = work->exchange;
    myprintf(3, "The account's players : %d", result);
    if (result != PROFILE_DONE)
        return;
    exchange.mayReplace = MayReplacePlayers();
    TakePlayers(&exchange);
    // What couldn't be done while players were in use is asked for again, in an exchange for all
    // of them.
    work->isPutOff |= exchange.isPutOff;
    // From now on BeginExchange no longer asks for players who aren't here, so one who is deleted
    // on this machine isn't fetched again.
    if (exchange.mayReplace && exchange.isWhole)
        _GameBase.system.config.flags |= CONFIG_PROFILES_DOWNLOADED;
    std::ranges::for_each(exchange.deleted, TellOfDeleted);
    if (cMenuPage* page = cMenuPage::Of(Game_CurrentPage()))
        page->Rebuild();
    if (exchange.sent.empty())
        return;
    // Allowed from within a whenDone, because the earlier future was collected before this
    // function was called.
    Run(SendPlayers, [](int32_t sent)
    {
        myprintf(3, "Players sent to the account : %d", sent);
        NoteSentPlayers(work->exchange);
    });
}

void BeginExchange()
{
    const std::set<std::string> waiting  = TakeWaiting();
    const bool                  isForAll = work->isPutOff && MayReplacePlayers();
    if (waiting.empty() && !isForAll)
        return;
    // Cleared only when the exchange for all really starts. If a race is on, the waiting players
    // are exchanged by themselves, and the larger one remains due.
    work->isPutOff &= !isForAll;
    // A whole new exchange is assigned, so no names, copies or flags of the last one are left
    // over.
    work->exchange = {.players = PlayersToSend(false), .takesNew = !(_GameBase.system.config.flags & CONFIG_PROFILES_DOWNLOADED)};
    // With Ann and Bob to be sent, and Bob and Eve waiting, only Bob remains. If nobody does and
    // no new players are wanted, no request is made.
    if (!isForAll)
        std::erase_if(work->exchange.players, [&](const std::string& name) { return !waiting.contains(name); });
    if (!work->exchange.players.empty() || work->exchange.takesNew)
        Run(FetchPlayers, TakeAndSend);
}
}

void Game_OpenProfiles()
{
    work = std::make_unique<T_PROFILE_WORK>();
    work->client.transport.Setup(MakePathFromResources("Auth")->text, MakeUserPath(_SessionBase.userName, "Auth"));
    // Run copies this account into the transport before each request, so it is the one that
    // counts.
    work->client.kept = work->client.transport.account;
    if (_GameBase.system.style != STYLE_VENUE)
        _GameBase.players.exchangeSoon = ExchangeSoon;
}

void Game_FollowProfileWork()
{
    // A wait of zero seconds only asks, so the display task isn't held up by a slow service.
    if (work->running.valid() && work->running.wait_for(std::chrono::seconds(0)) != std::future_status::ready)
        return;
    // The callback is moved out first, then the future is emptied by get, and only then is the
    // callback called. It can thus start another Run without its new callback or future being
    // overwritten.
    if (work->running.valid())
        std::exchange(work->whenDone, nullptr)(work->running.get());
    else if (Game_IsProfileOnline() && !_SessionBase.locked)        // where nothing is kept, nothing may be sent
        BeginExchange();
}

// Gives the running request a second to finish, then has it give up, and get waits until the
// thread has ended. The callback isn't called, so what was sent is noted here. If only the
// fetching was under way, sent is empty and nothing is noted. The exchange for all becomes due
// again.
void Game_StopProfileWork()
{
    constexpr std::chrono::seconds PATIENCE{1};
    if (!work->running.valid())
        return;
    work->running.wait_for(PATIENCE);
    work->isStopped = true;
    work->running.get();
    work->isStopped = false;
    work->isPutOff  = true;
    NoteSentPlayers(work->exchange);
}

void Game_CloseProfiles()
{
    // ExchangeSoon uses the work without a test, so the hook must be gone before the work is.
    _GameBase.players.exchangeSoon = nullptr;
    Game_StopProfileWork();
    work.reset();
}

T_PROFILE_CLIENT* Game_ProfileClient()
{
    return &work->client;
}

// May be asked before the work exists or after it is gone, unlike Game_ProfileClient.
bool Game_IsProfileOnline()
{
    return work && !work->client.kept.name.empty();
}
