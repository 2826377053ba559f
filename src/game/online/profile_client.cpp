/*
 * Carries out the player's requests to the online service, one at a time, and turns their outcomes
 * into texts. A public call hands Exchange a function that does the talking; Exchange connects,
 * runs it and passes its status back as a number. What the service sends is taken over here only
 * after the status says success, so a refused request leaves players and world records as they
 * were. All calls share the client's one transport, which is why background work has to stop
 * before a request or a change of account.
 */
#include "game/online/profile_client.h"

#include "exec/Platform/main_thread.h"
#include "exec/core/text.h"
#include "game/online/online_internal.h"
#include "game/online/profile_exchange.h"
#include "intuition/dialog/message_box.h"
#include "intuition/session/close_request.h"

namespace
{
// The call that follows keeps the display from showing the notice.
void ShowAtOnce(uint32_t notice)
{
    SetMenuNotice(notice);
    Game_DisplayAlert(Game_Text(notice));
}

// One request, between its notice and that of its result.
int32_t Exchange(T_PROFILE_CLIENT* client, const T_ACCOUNT& account, uint32_t notice,
                 const std::function<int32_t(ProfileTransport&)>& request)
{
    Game_StopProfileWork();
    ShowAtOnce(GAME_TEXT_CONNECTING);
    ProfileTransport& transport = client->transport;
    // Lets a wait in the transport end when the program is closing, since this call holds up the
    // main loop meanwhile.
    transport.isGivenUp         = [] { return !MainLoop.running || IsCloseWaiting(); };
    transport.account           = account;
    transport.FindService();
    // Stands when Connect fails: the request is then never run, but Idle and the timed notice
    // still follow.
    int32_t result = PROFILE_NO_CONNECTION;
    if (transport.Connect() == PROFILE_CONNECTED)
    {
        ShowAtOnce(notice);
        result = request(transport);
    }
    transport.Idle();
    SetMenuNoticeTimed(Game_GetErrorTextId(result));
    return result;
}

// The old entries go only once the block is known to be whole. A null level: those of all.
int32_t TakeWorldRecords(int32_t status, std::span<const uint8_t> block, const char* level)
{
    if (status != PROFILE_DONE)
        return status;
    if (!RestoreRecordsFromConfig(block, true, nullptr, true))
        return PROFILE_DAMAGED_ANSWER;
    Game_ForgetWorldRecords(level, nullptr);
    RestoreRecordsFromConfig(block, true, nullptr, true);
    return status;
}

// The overall ranking uses the score command with the name alone; level, first and count aren't
// read for it. Any failure empties the kept list of this kind, so an old ranking can't pass for
// the new answer.
int32_t RequestRanking(T_PROFILE_CLIENT* client, const T_PLAYER* player, T_RANKING_KIND kind, const char* level,
                       uint32_t first, uint32_t count)
{
    ProfileTransport& transport = client->transport;
    const char*       command   = kind == RANKING_TIMES ? "TIME_RANKING" : "SCORE_RANKING";
    const int32_t     status    = kind == RANKING_OVERALL
                                    ? transport.Request(command, {player->name})
                                    : transport.Request(command, {player->name, level, std::to_string(first), std::to_string(count)});
    client->rankings[kind] = status == PROFILE_DONE ? ReadRanking(transport.AnswerFields()) : std::vector<T_RANKING_LINE>();
    return status;
}
}

// Three fields make a line: place, name, value. An incomplete group at the end is dropped, so 7
// fields give 2 lines. Adding 2 to i, rather than taking 2 from the size, keeps an empty list from
// wrapping round. The name is cut before it is cleaned, because the cut may split a character.
std::vector<T_RANKING_LINE> ReadRanking(const std::vector<std::string>& fields)
{
    std::vector<T_RANKING_LINE> lines;
    for (size_t i = 0; i + 2 < fields.size(); i += 3)
        lines.push_back({ParseULong(fields[i].c_str()), CleanPeerText(fields[i + 1].substr(0, NET_TEXT_SIZE)),
                         ParseULong(fields[i + 2].c_str())});
    return lines;
}

// --- The account

bool Game_SetProfileAccount(T_PROFILE_CLIENT* client, const T_ACCOUNT& account)
{
    Game_StopProfileWork();     // it reads the account
    // A first account, or the same name with a new password, leaves the players' marks alone. Only
    // a change of name resets them, except for those marked as having left.
    const bool isAnother = !client->kept.name.empty() && client->kept.name != account.name;
    for (T_PLAYER* player : _GameBase.players.local)
        if (isAnother && player->account != ACCOUNT_LEFT)
            player->account = ACCOUNT_NEVER;
    // The new account holds in memory even when SavePass fails; the result tells only whether it
    // was saved.
    client->kept = client->transport.account = account;
    return client->transport.SavePass();
}

int32_t Game_CreateAccount(T_PROFILE_CLIENT* client, const T_ACCOUNT& account, const std::string& email)
{
    // Goes out with an empty account, and the kept one is replaced only once the service has made
    // the new one.
    return Exchange(client, {}, GAME_TEXT_SENDING, [&](ProfileTransport& transport) -> int32_t
    {
        const int32_t status = transport.Request("CREATE", {account.name, account.password, email});
        if (status != ONLINE_BUNDLE_SAVED)
            return status;
        return Game_SetProfileAccount(client, account) ? transport.KeepBundle() : ONLINE_BUNDLE_NOT_SAVED;
    });
}

// --- Players

int32_t Game_UploadProfilesAndRecords(T_PROFILE_CLIENT* client, const T_ACCOUNT& account)
{
    T_PLAYER_EXCHANGE exchange{.players = PlayersToSend(), .isAsked = true};
    if (exchange.players.empty())
        return PROFILE_IS_DEFAULT;
    // The account's players are fetched and taken in before anything is sent. NoteSentPlayers runs
    // even if sending failed, and an exchange that isn't whole outweighs a successful send.
    return Exchange(client, account, GAME_TEXT_SENDING, [&](ProfileTransport& transport)
    {
        int32_t result = FetchPlayers(transport, &exchange);
        if (result != PROFILE_DONE)
            return result;
        TakePlayers(&exchange);
        result = SendPlayers(transport, &exchange);
        NoteSentPlayers(exchange);
        return exchange.isWhole ? result : +PROFILE_DAMAGED_ANSWER;
    });
}

int32_t Game_DownloadAllProfiles(T_PROFILE_CLIENT* client, const T_ACCOUNT& account)
{
    T_PLAYER_EXCHANGE exchange{.takesNew = true};
    const int32_t     result = Exchange(client, account, GAME_TEXT_RECEIVING, [&](ProfileTransport& transport)
    {
        const int32_t status = FetchPlayers(transport, &exchange);
        if (status == PROFILE_DONE)
            TakePlayers(&exchange);
        return exchange.isWhole ? status : +PROFILE_DAMAGED_ANSWER;
    });
    // Negative codes pass through; otherwise the count replaces the status, so success with 3
    // players gives 3, and with none 0.
    return result < 0 ? result : static_cast<int32_t>(exchange.fetched.size());
}

int32_t Game_DeleteProfile(T_PROFILE_CLIENT* client, T_PLAYER* player, const T_ACCOUNT& account)
{
    const int32_t result = Exchange(client, account, GAME_TEXT_SENDING, [&](ProfileTransport& transport)
    {
        return transport.Request("DELETE_PROFILE", {player->name, account.name, account.password});
    });
    if (result == PROFILE_DONE)
    {
        // This mark survives a later change of account in Game_SetProfileAccount.
        player->account = ACCOUNT_LEFT;
        client->places.erase(player->name);
    }
    return result;
}

// --- Records

int32_t Game_DownloadWorldRecords(T_PROFILE_CLIENT* client)
{
    return Exchange(client, client->kept, GAME_TEXT_RECEIVING, [](ProfileTransport& transport)
    {
        const int32_t status = transport.Request("DOWNLOAD_WRECORDS", {});
        return TakeWorldRecords(status, transport.Answer(), nullptr);
    });
}

// Old entries are forgotten for this level alone, whatever range first and count ask for.
int32_t Game_DownloadWorldRecordsFor(T_PROFILE_CLIENT* client, const char* level, uint32_t first, uint32_t count)
{
    return Exchange(client, client->kept, GAME_TEXT_RECEIVING, [=](ProfileTransport& transport)
    {
        const int32_t status = transport.Request("DOWNLOAD_WRECORDS", {level, std::to_string(first), std::to_string(count)});
        return TakeWorldRecords(status, transport.Answer(), level);
    });
}

int32_t Game_GetRanking(T_PROFILE_CLIENT* client, const T_PLAYER* player, T_RANKING_KIND kind, const char* level,
                        uint32_t first, uint32_t count)
{
    return Exchange(client, client->kept, GAME_TEXT_RECEIVING,
                    [=](ProfileTransport&) { return RequestRanking(client, player, kind, level, first, count); });
}

// --- In words

uint32_t Game_GetErrorTextId(int32_t code)
{
    // Both tables are indexed by code, so their order must follow the result numbers: -64 gives
    // 379, -47 the last failure, 395, and 5 gives 388. Codes between, such as -46 or -1, and those
    // from 7 up give 0. std::ssize is signed, which keeps the comparisons with negative codes
    // right.
    constexpr int32_t  firstFailure = -64;
    constexpr uint32_t failures[]   = {379, 381, 380, 383, 382, 385, 384, 386, 387, 389, 390, 396, 391, 392, 393, 394, 397, 395};
    constexpr uint32_t successes[]  = {401, 401, 398, 399, 400, 388, 402};
    if (code >= firstFailure && code < firstFailure + std::ssize(failures))
        return failures[code - firstFailure];
    return code >= 0 && code < std::ssize(successes) ? successes[code] : 0;
}

void Game_ShowErrorBox(t_Window* window, int32_t code)
{
    constexpr uint32_t identifier = 64;
    const uint32_t     text       = Game_GetErrorTextId(code);
    // An unknown code is shown as its number. The temporary string lives until the call returns,
    // so its pointer mustn't be stored beforehand.
    Game_NewMsgBox(window, Game_Text(GAME_TEXT_ERROR), text ? Game_Text(text) : std::to_string(code).c_str(),
                   BOX_MODAL | BOX_ICON_QUESTION, identifier);
}
