// What the game does at the records service without being asked.
#include <algorithm>
#include <deque>
#include <future>
#include <memory>
#include <mutex>
#include <utility>

#include "exec/Platform/main_thread.h"
#include "exec/core/log.h"
#include "exec/file/file.h"
#include "game/menu/page.h"
#include "game/online/online_internal.h"
#include "game/online/profile_client.h"
#include "intuition/session/close_request.h"
#include "intuition/session/session.h"
#include "intuition/session/user.h"

namespace
{
struct T_PROFILE_WORK
{
    T_PROFILE_CLIENT client;

    // --- One exchange at a time, on a thread and a transport of its own
    std::atomic<bool>            isEnding = false;
    ProfileTransport             transport;
    std::vector<uint8_t>         career;        // of a player who is about to be sent, as the account has him
    std::vector<uint8_t>         ranking;       // once he was sent
    std::future<int32_t>         running;
    std::function<void(int32_t)> whenDone;      // on the display task, where it may start the next

    std::deque<std::pair<std::string, std::string>> renamed;        // players who have yet to be there, from the name before

    bool                          isToFetch = false;    // the account's players
    std::vector<T_FETCHED_PLAYER> fetched;

    std::mutex               unsentLock;
    std::vector<std::string> unsent;                    // players with something new, also from the control task
};
std::unique_ptr<T_PROFILE_WORK> work;

void StartExchange(std::function<int32_t(ProfileTransport&)> request, std::function<void(int32_t)> whenDone)
{
    work->transport.account = work->client.kept;
    work->transport.FindService();
    work->whenDone = std::move(whenDone);
    work->running  = std::async(std::launch::async, [request, &transport = work->transport]
    {
        const int32_t result = transport.Connect() == PROFILE_CONNECTED ? request(transport) : +PROFILE_NO_CONNECTION;
        transport.Idle();
        return result;
    });
}

void SendSoon(T_PLAYER* player)
{
    if (player->flags & PLAYER_PROFILE_UPLOADED)
        player->flags &= ~PLAYER_PROFILE_CURRENT;       // until all has arrived: whoever quits before is sent at the next start
    const std::scoped_lock guard(work->unsentLock);
    work->unsent.push_back(player->name);
}

T_PLAYER* TakeUnsent()
{
    const std::scoped_lock guard(work->unsentLock);
    if (work->unsent.empty())
        return nullptr;
    T_PLAYER* player = Game_FindPlayer(work->unsent.back().c_str());
    work->unsent.pop_back();
    return player;
}

// With his career, which the race has changed as well.
void SendInBackground(T_PLAYER* player)
{
    const std::string name = player->name;
    player->flags |= PLAYER_PROFILE_UPLOADED;       // from now on, so that a new name follows him there
    Game_CountCareers();
    const std::vector<uint8_t> form = StoredFormOf(player), records = Game_BuildRecordsBlock(player, false);
    StartExchange([name, form, block = Game_BuildRecordsBlock(player, true), ranking = &work->ranking](ProfileTransport& transport)
                  {
                      const T_ACCOUNT& account = transport.account;
                      int32_t          result  = transport.Request("UPLOAD_PROFILE", {name, account.name, account.password}, form);
                      if (result == PROFILE_DONE)
                          result = transport.Request("UPLOAD_RECORDS", {name, account.name, account.password}, block);
                      if (result == PROFILE_DONE && transport.Request("SCORE_RANKING", {name}) == PROFILE_DONE)
                          ranking->assign(transport.Answer().begin(), transport.Answer().end());
                      return result;
                  },
                  [name, form, records](int32_t result)
                  {
                      myprintf(3, "Upload of %s and his records : %d", name.c_str(), result);
                      T_PLAYER* owner = Game_FindPlayer(name.c_str());
                      if (!owner)
                          return;
                      if (result != PROFILE_DONE)
                          return Game_MarkPlayerRecordsNew(owner);
                      if (StoredFormOf(owner) == form && Game_BuildRecordsBlock(owner, false) == records)     // nothing new meanwhile
                          owner->flags |= PLAYER_PROFILE_CURRENT;
                      NotePlace(&work->client, name, work->ranking);
                  });
}

void UploadInBackground(T_PLAYER* player)
{
    const std::string name = player->name;
    StartExchange([name, form = &work->career](ProfileTransport& transport)
                  { return RequestCareer(transport, name, transport.account, form); },
                  [name](int32_t result)
                  {
                      myprintf(3, "Career of %s in the account : %d", name.c_str(), result);
                      T_PLAYER* player = Game_FindPlayer(name.c_str());
                      if (!player || player->flags & PLAYER_PROFILE_CURRENT)      // the account's page has sent or deleted him meanwhile
                          return;
                      if (result == PROFILE_DONE && JoinCareer(player, work->career))
                          SendInBackground(player);
                  });
}

void RenameInBackground()
{
    const auto [before, name] = work->renamed.front();
    StartExchange([before = before, name = name](ProfileTransport& transport)
                  { return transport.Request("RENAME_PROFILE", {before, transport.account.name, transport.account.password, name}); },
                  [name = name](int32_t result)
                  {
                      work->renamed.pop_front();
                      myprintf(3, "%s is a player's new name : %d", name.c_str(), result);
                      T_PLAYER* player = Game_FindPlayer(name.c_str());
                      if (!player || result != PROFILE_DONE)
                          return;
                      player->flags |= PLAYER_PROFILE_UPLOADED;
                      SendSoon(player);       // his copy there still has the name before inside
                  });
}

// Fetched players replace the player "Default", so no race and no page but the first may be using him.
bool MayReplacePlayers()
{
    return !Game_IsLevelLoaded() && _GameBase.menu.depth == 1 && !_GameBase.menu.box;
}

// Until all have come, each start asks again.
void DownloadUserProfiles()
{
    myprintf(3, "DownloadUserProfiles");
    std::vector<std::string> kept;      // the account has had them from here, and they may have raced since
    for (const T_PLAYER* player : _GameBase.players.local)
        if (player->flags & PLAYER_PROFILE_UPLOADED)
            kept.push_back(player->name);
    work->fetched.clear();              // what came while a race ran may be out of date
    StartExchange([kept, fetched = &work->fetched](ProfileTransport& transport)
                  { return RequestPlayers(transport, transport.account, kept, fetched); },
                  [](int32_t result)
                  {
                      work->isToFetch = !MayReplacePlayers();
                      if (work->isToFetch)
                          return;
                      if (TakePlayers(work->fetched) && result >= 0)
                          _GameBase.system.config.flags |= CONFIG_PROFILES_DOWNLOADED;
                      if (cMenuPage* page = cMenuPage::Of(Game_CurrentPage()))
                          page->Rebuild();
                  });
}
}

void Game_OpenProfiles()
{
    const std::string keys = MakePathFromResources("Auth")->text, user = MakeUserPath(_SessionBase.userName, "Auth");
    work = std::make_unique<T_PROFILE_WORK>();
    work->transport.Setup(keys, user);
    work->transport.isGivenUp        = [&work = *work] { return work.isEnding.load(); };
    work->client.transport.isGivenUp = [] { return !MainLoop.running || IsCloseWaiting(); };
    work->client.transport.Setup(keys, user);
    work->client.kept = work->client.transport.account;
    if (_GameBase.system.style == STYLE_VENUE)
        return;

    _GameBase.race.uploadRecords = SendSoon;
    for (T_PLAYER* player : _GameBase.players.local)
        if (IsPlayerUnsent(player))
            SendSoon(player);
    work->isToFetch = Game_IsProfileOnline() && !(_GameBase.system.config.flags & CONFIG_PROFILES_DOWNLOADED);
}

void Game_FollowProfileWork()
{
    if (work->running.valid() && work->running.wait_for(std::chrono::seconds(0)) != std::future_status::ready)
        return;
    if (work->running.valid())
        std::exchange(work->whenDone, nullptr)(work->running.get());
    if (work->running.valid())
        return;
    if (!work->renamed.empty())         // first, or he would be sent as somebody new
        return RenameInBackground();
    if (work->isToFetch && MayReplacePlayers())
        return DownloadUserProfiles();
    T_PLAYER* player = TakeUnsent();
    if (player && Game_IsProfileOnline() && (IsPlayerUnsent(player) || player->flags & PLAYER_PROFILE_UPLOADED))
        UploadInBackground(player);
}

void Game_CloseProfiles()
{
    constexpr std::chrono::seconds PATIENCE{1};     // what isn't sent by then is sent at the next start

    _GameBase.race.uploadRecords = nullptr;
    if (work->running.valid())
        work->running.wait_for(PATIENCE);
    work->isEnding = true;
    work.reset();
}

// Where the new name doesn't arrive, he is sent at the next start, as one whom the service has never had.
// In a locked session, as all are at a venue, he has the name before again at the next start.
static void FollowNewName(T_PLAYER* player, const std::string& before)
{
    const auto isNewName = [&](const auto& names) { return names.second == before; };
    const bool isThere   = player->flags & PLAYER_PROFILE_UPLOADED || (work && std::ranges::any_of(work->renamed, isNewName));
    if (_SessionBase.locked || !isThere || before == player->name)
        return;
    player->flags &= ~(PLAYER_PROFILE_CURRENT | PLAYER_PROFILE_UPLOADED);
    Game_MarkPlayerRecordsNew(player);
    if (Game_IsProfileOnline())
        work->renamed.emplace_back(before, player->name);
}

bool Game_RenamePlayerEverywhere(T_PLAYER* player, const char* name, bool saveNow)
{
    const std::string before = player->name;
    if (!Game_RenamePlayer(player, name, saveNow))
        return false;
    FollowNewName(player, before);
    return true;
}

T_PROFILE_CLIENT* Game_ProfileClient()
{
    return &work->client;
}

bool Game_IsProfileOnline()
{
    return work && !work->client.kept.name.empty();
}
