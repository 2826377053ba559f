#include "game/online/profile_client.h"

#include <algorithm>

#include "exec/core/text.h"
#include "game/online/online_internal.h"
#include "intuition/dialog/message_box.h"

namespace
{
// Connected for its life, unless that fails or it was before.
class cConnection
{
public:
    cConnection(T_PROFILE_CLIENT* client, const T_ACCOUNT& account) : m_client(client), m_wasOpen(client->transport.IsConnected())
    {
        Game_ProfileConnect(client, account);
    }

    ~cConnection()
    {
        if (!m_wasOpen)
            m_client->transport.Idle();
    }

    explicit operator bool() const { return m_client->transport.IsConnected(); }

private:
    T_PROFILE_CLIENT* m_client;
    bool              m_wasOpen;
};

// The call that follows keeps the display from showing the notice.
void ShowAtOnce(uint32_t notice)
{
    SetMenuNotice(notice);
    Game_DisplayAlert(Game_Text(notice));
}

// One request, between its notice and that of its result. Notice 0 shows neither.
int32_t Exchange(T_PROFILE_CLIENT* client, const T_ACCOUNT& account, uint32_t notice,
                 const std::function<int32_t(ProfileTransport&)>& request)
{
    const cConnection connection(client, account);
    if (connection && notice != 0)
        ShowAtOnce(notice);
    client->lastResult = connection ? request(client->transport) : PROFILE_NO_CONNECTION;
    if (notice != 0)
        SetMenuNoticeTimed(Game_GetErrorTextId(client->lastResult));
    return client->lastResult;
}

std::vector<std::string> FieldsOf(std::span<const uint8_t> answer)
{
    std::vector<std::string> fields(1);
    for (const uint8_t byte : answer)
        if (byte == '|')
            fields.emplace_back();
        else
            fields.back() += static_cast<char>(byte);
    if (fields.back().empty())
        fields.pop_back();
    return fields;
}

// --- Taking answers

// Adds the player whom the account has sent. A player of this name who is on this machine already keeps his settings here, such as his
// controls, and gets only the career from the account. Returns null when the form is damaged or belongs to another player.
T_PLAYER* TakeProfile(std::span<const uint8_t> form, const std::string& name)
{
    t_List arrived;
    InitList(&arrived, "Fetched player", Game_FreePlayer, 0);
    cByteReader reader(form.data(), form.size());
    T_PLAYER*   player   = Game_RestorePlayerFromConfig(&arrived, &reader);
    T_PLAYER*   namesake = Game_FindPlayer(name.c_str());
    if (!player || CompareNoCase(player->name, name.c_str()) != 0 || !Game_IsPlayerNameFree(player->name, namesake))
    {
        EmptyList(&arrived, sizeof(T_PLAYER));
        return nullptr;
    }
    if (namesake)
    {
        Game_JoinCareers(namesake, player);
        namesake->flags |= PLAYER_PROFILE_UPLOADED;
        EmptyList(&arrived, sizeof(T_PLAYER));
        return namesake;
    }
    {
        const cSemaphoreLock lock(&_GameBase.players.profiles);
        TransferList(&arrived, &_GameBase.players.local);
    }
    player->flags = PLAYER_PROFILE_CURRENT | PLAYER_PROFILE_UPLOADED;
    AllocString(&player->deviceName, KEYBOARD_DEVICE);
    Game_OpenPlayerRecords(player);
    return player;
}

// Somebody may have driven as "Default" in the meantime. That player then stays.
void RemovePlaceholder()
{
    T_PLAYER* placeholder = Game_FindPlayer("Default");
    if (!placeholder || Game_CountPlayers() == 1 || Game_HasRecords(placeholder))
        return;
    T_PLAYER* first = FirstOf(_GameBase.players.local);
    if (placeholder == Game_LocalPlayer())
        Game_SeatPlayer(first == placeholder ? NextOf(first) : first, 0);
    Game_DeletePlayer(placeholder);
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

std::vector<T_RANKING_LINE> ReadRanking(std::span<const uint8_t> answer)
{
    std::vector<T_RANKING_LINE>    lines;
    const std::vector<std::string> fields = FieldsOf(answer);
    for (size_t i = 0; i + 2 < fields.size(); i += 3)
        lines.push_back({ParseULong(fields[i].c_str()), CleanPeerText(fields[i + 1].substr(0, NET_TEXT_SIZE)),
                         ParseULong(fields[i + 2].c_str())});
    return lines;
}

int32_t RequestRanking(T_PROFILE_CLIENT* client, const T_PLAYER* player, T_RANKING_KIND kind, const char* level,
                       uint32_t first, uint32_t count)
{
    ProfileTransport& transport = client->transport;
    const char*       command   = kind == RANKING_TIMES ? "TIME_RANKING" : "SCORE_RANKING";
    const int32_t     status    = kind == RANKING_OVERALL
                                    ? transport.Request(command, {player->name})
                                    : transport.Request(command, {player->name, level, std::to_string(first), std::to_string(count)});
    client->rankings[kind] = status == PROFILE_DONE ? ReadRanking(transport.Answer()) : std::vector<T_RANKING_LINE>();
    return status;
}
}

// --- The account

int32_t Game_ProfileConnect(T_PROFILE_CLIENT* client, const T_ACCOUNT& account)
{
    if (client->transport.IsConnected())
        return PROFILE_ALREADY_CONNECTED;
    ShowAtOnce(GAME_TEXT_CONNECTING);
    client->transport.account = account;
    client->transport.FindService();
    const int32_t result = client->transport.Connect();
    SetMenuNotice(0);
    return result;
}

bool Game_SetProfileAccount(T_PROFILE_CLIENT* client, const T_ACCOUNT& account)
{
    client->kept = client->transport.account = account;
    return client->transport.SavePass();
}

int32_t Game_CreateAccount(T_PROFILE_CLIENT* client, const T_ACCOUNT& account, const std::string& email)
{
    return Exchange(client, {}, GAME_TEXT_SENDING, [&](ProfileTransport& transport) -> int32_t
    {
        const int32_t status = transport.Request("CREATE", {account.name, account.password, email});
        if (status != ONLINE_BUNDLE_SAVED)
            return status;
        return Game_SetProfileAccount(client, account) ? transport.KeepBundle() : ONLINE_BUNDLE_NOT_SAVED;
    });
}

// --- Players

std::vector<uint8_t> StoredFormOf(const T_PLAYER* player)
{
    std::vector<uint8_t> form(Game_PlayerStoredSize(player));
    cByteWriter          writer(form.data(), form.size());
    Game_WritePlayerStoredForm(player, &writer);
    return form;
}

bool IsPlayerUnsent(const T_PLAYER* player)
{
    return !(player->flags & PLAYER_PROFILE_CURRENT) && CompareNoCase(player->name, "Default") != 0;
}

int32_t RequestCareer(ProfileTransport& transport, const std::string& name, const T_ACCOUNT& account, std::vector<uint8_t>* form)
{
    form->clear();
    const int32_t status = transport.Request("GET_PROFILES_NAME", {account.name, account.password});
    const auto    isHis  = [&](const std::string& known) { return CompareNoCase(known.c_str(), name.c_str()) == 0; };
    if (status < 0)
        return status;
    if (std::ranges::none_of(FieldsOf(transport.Answer()), isHis))
        return PROFILE_DONE;
    const int32_t result = transport.Request("DOWNLOAD_PROFILE", {name, account.name, account.password});
    form->assign(transport.Answer().begin(), transport.Answer().end());
    return result;
}

bool JoinCareer(T_PLAYER* player, std::span<const uint8_t> form)
{
    if (form.empty())
        return true;
    t_List arrived;
    InitList(&arrived, "Fetched player", Game_FreePlayer, 0);
    cByteReader     reader(form.data(), form.size());
    const T_PLAYER* elsewhere = Game_RestorePlayerFromConfig(&arrived, &reader);
    if (elsewhere)
        Game_JoinCareers(player, elsewhere);
    EmptyList(&arrived, sizeof(T_PLAYER));
    return elsewhere;
}

int32_t Game_UploadProfile(T_PROFILE_CLIENT* client, T_PLAYER* player, const T_ACCOUNT& account)
{
    if (CompareNoCase(player->name, "Default") == 0)
        return client->lastResult = PROFILE_IS_DEFAULT;
    const int32_t result = Exchange(client, account, GAME_TEXT_SENDING, [&](ProfileTransport& transport) -> int32_t
    {
        std::vector<uint8_t> form;
        if (const int32_t status = RequestCareer(transport, player->name, account, &form); status != PROFILE_DONE)
            return status;
        if (!JoinCareer(player, form))
            return PROFILE_DAMAGED_ANSWER;
        return transport.Request("UPLOAD_PROFILE", {player->name, account.name, account.password}, StoredFormOf(player));
    });
    if (result == PROFILE_DONE)
        player->flags |= PLAYER_PROFILE_UPLOADED;
    return result;
}

int32_t Game_DeleteProfile(T_PROFILE_CLIENT* client, T_PLAYER* player, const T_ACCOUNT& account)
{
    return Exchange(client, account, GAME_TEXT_SENDING, [&](ProfileTransport& transport)
    {
        return transport.Request("DELETE_PROFILE", {player->name, account.name, account.password});
    });
}

int32_t Game_RenameProfile(T_PROFILE_CLIENT* client, const std::string& name, const T_ACCOUNT& account, const std::string& newName)
{
    return Exchange(client, account, 0, [&](ProfileTransport& transport)
    {
        return transport.Request("RENAME_PROFILE", {name, account.name, account.password, newName});
    });
}

int32_t RequestPlayers(ProfileTransport& transport, const T_ACCOUNT& account, const std::vector<std::string>& kept,
                       std::vector<T_FETCHED_PLAYER>* players)
{
    int32_t    status  = transport.Request("GET_PROFILES_NAME", {account.name, account.password});
    const auto request = [&](const char* command, const std::string& name)
    {
        status = transport.Request(command, {name, account.name, account.password});
        return std::vector(transport.Answer().begin(), transport.Answer().end());
    };
    if (status < 0)
        return status;
    for (const std::string& name : FieldsOf(transport.Answer()))
    {
        if (std::ranges::count(kept, name))
            continue;
        const std::vector<uint8_t> form = request("DOWNLOAD_PROFILE", name);
        if (status != PROFILE_DONE)
            return status;
        const std::vector<uint8_t> records = request("DOWNLOAD_RECORDS", name);
        if (status < 0)         // he comes another time: once he is here, no start would ask for them
            return status;
        players->push_back({name, form, records});
    }
    return status;
}

bool TakePlayers(std::span<const T_FETCHED_PLAYER> players)
{
    bool areWhole = true;
    for (const T_FETCHED_PLAYER& fetched : players)
    {
        T_PLAYER* player = TakeProfile(fetched.form, fetched.name);
        areWhole &= player && (fetched.records.empty() || RestoreRecordsFromConfig(fetched.records, false, player, false));
        if (player)
            Game_SaveRecords(player);       // now: once the player himself is stored, no later start fetches his records again
    }
    if (!players.empty())
        RemovePlaceholder();
    return areWhole;
}

int32_t Game_DownloadAllProfiles(T_PROFILE_CLIENT* client, const T_ACCOUNT& account)
{
    std::vector<T_FETCHED_PLAYER> players;
    const int32_t result = Exchange(client, account, GAME_TEXT_RECEIVING, [&](ProfileTransport& transport) -> int32_t
    {
        const int32_t status = RequestPlayers(transport, account, {}, &players);
        return TakePlayers(players) ? status : +PROFILE_DAMAGED_ANSWER;
    });
    return result < 0 ? result : static_cast<int32_t>(players.size());
}

int32_t Game_UploadPlayer(T_PROFILE_CLIENT* client, T_PLAYER* player, const T_ACCOUNT& account)
{
    player->flags &= ~PLAYER_PROFILE_CURRENT;
    const int32_t result = Game_UploadProfile(client, player, account);
    return result == PROFILE_DONE ? Game_UploadRecords(client, player, account) : result;
}

// A player who couldn't be sent counts, whoever arrives after him.
int32_t Game_UploadProfilesAndRecords(T_PROFILE_CLIENT* client, const T_ACCOUNT& account)
{
    const cConnection connection(client, account);
    if (!connection)
        return PROFILE_NO_CONNECTION;
    int32_t result = PROFILE_IS_DEFAULT;        // unless there is somebody else
    for (T_PLAYER* player : _GameBase.players.local)
    {
        const int32_t sent = Game_UploadPlayer(client, player, account);
        if (result == PROFILE_IS_DEFAULT || (sent < 0 && sent != PROFILE_IS_DEFAULT))
            result = sent;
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

int32_t Game_DownloadWorldRecordsFor(T_PROFILE_CLIENT* client, const char* level, uint32_t first, uint32_t count)
{
    return Exchange(client, client->kept, GAME_TEXT_RECEIVING, [=](ProfileTransport& transport)
    {
        const int32_t status = transport.Request("DOWNLOAD_WRECORDS", {level, std::to_string(first), std::to_string(count)});
        return TakeWorldRecords(status, transport.Answer(), level);
    });
}

void NotePlace(T_PROFILE_CLIENT* client, const std::string& name, std::span<const uint8_t> ranking)
{
    for (const T_RANKING_LINE& line : ReadRanking(ranking))
        if (line.name == name)
            client->places[name] = line.place;
}

int32_t Game_UploadRecords(T_PROFILE_CLIENT* client, T_PLAYER* player, const T_ACCOUNT& account)
{
    return Exchange(client, account, GAME_TEXT_SENDING, [&](ProfileTransport& transport)
    {
        const int32_t status = transport.Request("UPLOAD_RECORDS", {player->name, account.name, account.password},
                                                 Game_BuildRecordsBlock(player, true));
        if (status != PROFILE_DONE)
        {
            Game_MarkPlayerRecordsNew(player);
            return status;
        }
        player->flags |= PLAYER_PROFILE_CURRENT;
        if (RequestRanking(client, player, RANKING_OVERALL, nullptr, 0, 0) == PROFILE_DONE)
            NotePlace(client, player->name, transport.Answer());
        return status;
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
    Game_NewMsgBox(window, Game_Text(GAME_TEXT_ERROR), text ? Game_Text(text) : std::to_string(code).c_str(),
                   BOX_MODAL | BOX_ICON_QUESTION, identifier);
}
