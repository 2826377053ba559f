/*
 * Merges the players on this machine with their copies in an online account: first everything is
 * downloaded, then what changed hands goes up. FetchPlayers and SendPlayers talk to the service
 * and touch nothing but the T_PLAYER_EXCHANGE, while TakePlayers and NoteSentPlayers work on the
 * game's player list. TakePlayers joins the fetched copies with their owners, settles who is to be
 * sent, and puts finished snapshots into the exchange, so that sending needs no look at a live
 * player. The outcome is brought back by creation value, since a player may be renamed or deleted
 * while the sending runs.
 */
#include "game/online/profile_exchange.h"

#include <algorithm>
#include <map>
#include <utility>

#include "exec/core/text.h"
#include "game/online/online_internal.h"
#include "game/online/profile_client.h"

namespace
{
// Case doesn't count, so "ann" finds "Ann". For IsToBeSent this means that a name which differs
// from a listed one by its case alone is taken there.
bool Contains(const std::vector<std::string>& names, const std::string& name)
{
    return std::ranges::any_of(names, [&](const std::string& other) { return CompareNoCase(other.c_str(), name.c_str()) == 0; });
}

// A creation value of 0 finds nobody, so players without a number aren't mistaken for one another.
T_PLAYER* FindByCreationValue(uint32_t creationValue)
{
    for (T_PLAYER* player : _GameBase.players.local)
        if (creationValue != 0 && player->creationValue == creationValue)
            return player;
    return nullptr;
}

// The player's name goes first, then the account's name and password. Requests with other fields,
// such as RENAME_PROFILE with its new name at the end, are put together where they are made.
int32_t RequestOf(ProfileTransport& transport, const char* command, const std::string& name, std::span<const uint8_t> data = {})
{
    return transport.Request(command, {name, transport.account.name, transport.account.password}, data);
}

// --- Taking

// A copy is known by its number. Its name counts only for a player who has no other copy there: else somebody else has taken that name.
T_PLAYER* FindOwner(const T_PLAYER_EXCHANGE& exchange, uint32_t creationValue, const std::string& name)
{
    T_PLAYER* owner = FindByCreationValue(creationValue);
    if (owner)
        return owner;
    T_PLAYER* namesake = Game_FindPlayer(name.c_str());
    // Looks through all fetched copies, those still to be taken too. Say Ann here has number 7,
    // and the account holds 9 as "Ann" and 7 as "Bob": copy 9 gets no owner, because copy 7 is
    // hers and will be joined with her in its turn.
    const bool isElsewhere = namesake && std::ranges::any_of(exchange.fetched, [=](const T_FETCHED_PLAYER& fetched)
    {
        // A stored form begins with the creation value, so its first four bytes tell whose copy it
        // is without restoring the player.
        return FindByCreationValue(cByteReader(fetched.form.data(), fetched.form.size()).Read<uint32_t>()) == namesake;
    });
    return isElsewhere ? nullptr : namesake;
}

// He may have got another name here, which the service has yet to hear of, or on another computer.
void CompareNames(T_PLAYER_EXCHANGE* exchange, T_PLAYER* player, const std::string& nameThere)
{
    // Makes him a member and learns in the same step whether he was one before, which decides
    // whose name wins below.
    const bool isMember = std::exchange(player->account, ACCOUNT_MEMBER) == ACCOUNT_MEMBER;
    if (nameThere == player->name)
        return;
    // For one who wasn't a member the name here wins, and ACCOUNT_RENAMED has the copy renamed
    // when he is sent. For a member the name there wins. If he can't be renamed now, he stays a
    // member under his old name here, and the exchange is marked as put off.
    if (!isMember)
        player->account = ACCOUNT_RENAMED;
    else if (!exchange->mayReplace)
        exchange->isPutOff = true;
    else if (Game_RenamePlayer(player, nameThere.c_str(), true))
        player->account = ACCOUNT_MEMBER;
}

// The list must hold the restored player at its head. He moves over to the local players, so the
// pointer stays good and the caller's list no longer owns him.
T_PLAYER* AddPlayer(t_List* arrived, const std::string& name)
{
    T_PLAYER* player = static_cast<T_PLAYER*>(arrived->head);
    Game_SetPlayerName(player, name.c_str());
    AllocString(&player->deviceName, KEYBOARD_DEVICE);
    player->account = ACCOUNT_MEMBER;
    {
        // Name, device and account are set before he enters the list, so nobody who takes this
        // lock finds him half filled in. The lock is given back before his records are opened.
        const cSemaphoreLock lock(&_GameBase.players.profiles);
        TransferList(arrived, &_GameBase.players.local);
    }
    Game_OpenPlayerRecords(player);
    return player;
}

// A player who is here keeps his settings, such as his controls. Null for one who isn't, and doesn't come now.
T_PLAYER* TakePlayer(T_PLAYER_EXCHANGE* exchange, const T_FETCHED_PLAYER& fetched)
{
    t_List arrived;
    InitList(&arrived, "Fetched player", Game_FreePlayer, 0);
    cByteReader     reader(fetched.form.data(), fetched.form.size());
    const T_PLAYER* copy = Game_RestorePlayerFromConfig(&arrived, &reader);
    if (!copy)
    {
        // With one copy unreadable, a player who seems to be missing from the account may be that
        // very one. IsToBeSent therefore marks nobody as deleted once this is false.
        exchange->isWhole = false;
        return nullptr;
    }
    T_PLAYER* player = FindOwner(*exchange, copy->creationValue, fetched.name);
    if (player)
    {
        Game_JoinCareers(player, copy);
        CompareNames(exchange, player, fetched.name);
    }
    else if (exchange->takesNew && exchange->mayReplace && Game_IsPlayerNameFree(fetched.name.c_str(), nullptr))
        player = AddPlayer(&arrived, fetched.name);
    // Frees a copy that was only joined with its owner, or that found none. After AddPlayer the
    // list is empty already.
    EmptyList(&arrived, sizeof(T_PLAYER));
    return player;
}

// Somebody may have driven as "Default" in the meantime. That player then stays.
void RemovePlaceholder()
{
    T_PLAYER* placeholder = Game_FindPlayer("Default");
    if (!placeholder || Game_CountPlayers() == 1 || Game_HasRecords(placeholder))
        return;
    T_PLAYER* first = FirstOf(_GameBase.players.local);
    // His seat must be given away before he is deleted. It goes to the first in the list, or to
    // the second if he is the first himself; there is a second, since the count was found not to
    // be 1.
    if (placeholder == Game_LocalPlayer())
        Game_SeatPlayer(first == placeholder ? NextOf(first) : first, 0);
    Game_DeletePlayer(placeholder);
}

// Nobody who was deleted from the account comes back by himself, and no copy is replaced that can't be read.
bool IsToBeSent(T_PLAYER_EXCHANGE* exchange, T_PLAYER* player)
{
    // TakePlayers asks only about players who were joined with no copy. One listed under his name
    // is therefore somebody else's or unreadable, and an upload would go over it.
    if (Contains(exchange->listed, player->name))
        return false;
    if (exchange->isAsked || player->account == ACCOUNT_NEVER)
        return true;
    if (player->account == ACCOUNT_LEFT)
        return false;
    // Those who get this far were in the account and are no longer listed. ACCOUNT_LEFT is set
    // only when players may be replaced and all copies could be read; from then on the test above
    // ends the matter, so the deletion is told once.
    exchange->isPutOff |= !exchange->mayReplace;
    if (exchange->mayReplace && exchange->isWhole)
    {
        player->account = ACCOUNT_LEFT;
        exchange->deleted.push_back(player->name);
    }
    return false;
}

std::vector<uint8_t> StoredFormOf(const T_PLAYER* player)
{
    std::vector<uint8_t> form(Game_PlayerStoredSize(player));
    cByteWriter          writer(form.data(), form.size());
    Game_WritePlayerStoredForm(player, &writer);
    return form;
}

// --- Sending

int32_t SendPlayer(ProfileTransport& transport, T_SENT_PLAYER* player)
{
    const T_ACCOUNT& account = transport.account;
    // The renaming comes before the uploads, which address the copy by nameThere. With "Bob" here
    // and "Ann" there, the copy becomes "Bob" first and is then written under that name.
    if (player->name != player->nameThere)
    {
        const int32_t status = transport.Request("RENAME_PROFILE", {player->nameThere, account.name, account.password, player->name});
        // Without an answer it is unknown which name the copy has now. A plain refusal leaves no
        // such doubt: nameThere stays as it was, and the uploads go to the old name.
        if (status == ONLINE_NOT_RECEIVED)
            return status;      // under the wrong name, he would be there twice
        if (status == PROFILE_DONE)
            player->nameThere = player->name;
    }
    int32_t result = RequestOf(transport, "UPLOAD_PROFILE", player->nameThere, player->form);
    // The records follow only when the profile was accepted, and he has arrived only when both
    // were.
    if (result == PROFILE_DONE)
        result = RequestOf(transport, "UPLOAD_RECORDS", player->nameThere, player->records);
    player->hasArrived = result == PROFILE_DONE;
    // The ranking is an extra: if it fails or doesn't name him, his place stays as it was and the
    // result is still that of the uploads.
    if (player->hasArrived && transport.Request("SCORE_RANKING", {player->nameThere}) == PROFILE_DONE)
        for (const T_RANKING_LINE& line : ReadRanking(transport.AnswerFields()))
            player->place = line.name == player->nameThere ? line.place : player->place;
    return result;
}
}

std::vector<std::string> PlayersToSend()
{
    std::vector<std::string> names;
    for (const T_PLAYER* player : _GameBase.players.local)
        if (CompareNoCase(player->name, "Default") != 0)
            names.push_back(player->name);
    return names;
}

int32_t FetchPlayers(ProfileTransport& transport, T_PLAYER_EXCHANGE* exchange)
{
    const T_ACCOUNT& account = transport.account;
    int32_t          status  = transport.Request("GET_PROFILES_NAME", {account.name, account.password});
    if (status < 0)
        return status;
    // The full list is kept even if a later download fails, but an error returned from the loop
    // leaves fetched incomplete, and the exchange isn't to be taken then.
    exchange->listed = transport.AnswerFields();

    // All of them: a player may be there under another name, and somebody else under his.
    for (const std::string& name : exchange->listed)
    {
        status = RequestOf(transport, "DOWNLOAD_PROFILE", name);
        if (status != PROFILE_DONE)
            return status;
        // The answer is copied here, before the request for the records replaces it.
        T_FETCHED_PLAYER player{name, transport.Answer(), {}};
        status = RequestOf(transport, "DOWNLOAD_RECORDS", name);
        // Less strict than for the profile: a status of 0 or more will do, and TakePlayers passes
        // over an empty block.
        if (status < 0)
            return status;
        player.records = transport.Answer();
        exchange->fetched.push_back(player);
    }
    return PROFILE_DONE;
}

void TakePlayers(T_PLAYER_EXCHANGE* exchange)
{
    // The players are picked by name before any copy is taken, because taking one may rename its
    // owner. From here on the pointers count.
    std::vector<T_PLAYER*> players;
    for (T_PLAYER* player : _GameBase.players.local)
        if (Contains(exchange->players, player->name))
            players.push_back(player);

    exchange->isPutOff = exchange->takesNew && !exchange->mayReplace;
    const uint32_t                         playersBefore = Game_CountPlayers();
    bool                                   isSaved       = true;
    std::map<const T_PLAYER*, std::string> namesThere;
    for (const T_FETCHED_PLAYER& fetched : exchange->fetched)
        if (T_PLAYER* player = TakePlayer(exchange, fetched))
        {
            namesThere[player] = fetched.name;
            // The right side of &= is worked out even after an earlier failure, so one damaged
            // block doesn't keep the next player's records from being restored. An empty block
            // counts as read.
            exchange->isWhole &= fetched.records.empty() || RestoreRecordsFromConfig(fetched.records, false, player, false);
            isSaved &= Game_SaveRecords(player);
        }
    if (Game_CountPlayers() > playersBefore)
        RemovePlaceholder();
    // Whoever was joined with a copy stays. IsToBeSent is asked only about the others, and may
    // mark them as deleted on the way.
    std::erase_if(players, [&](T_PLAYER* player) { return !namesThere.contains(player) && !IsToBeSent(exchange, player); });

    // What isn't kept here mustn't leave: after a power cut, a part's revision would come back with other races.
    isSaved &= Game_SaveGameConfig();
    // Nothing has been put into sent yet, so returning here means that nothing is uploaded.
    if (!isSaved)
        return SetMenuNotice(GAME_TEXT_NOT_SAVED);
    for (const T_PLAYER* player : players)
    {
        const bool        isThere   = namesThere.contains(player);
        const std::string nameThere = isThere ? namesThere[player] : player->name;
        if (!isThere)
            Game_MarkPlayerRecordsNew(player);      // another account may have had them, or this one before he was deleted from it
        // A member gets the same name twice, so no renaming is requested even if his name here has
        // yet to follow the one there. For anybody else the two may differ, and SendPlayer then
        // renames the copy.
        exchange->sent.push_back({player->creationValue, player->account == ACCOUNT_MEMBER ? nameThere : player->name, nameThere,
                                  StoredFormOf(player), Game_BuildRecordsBlock(player, true)});
    }
}

// One refusal doesn't stop the others: statuses of 1, -59 and 1 give -59, with the third player
// sent all the same.
int32_t SendPlayers(ProfileTransport& transport, T_PLAYER_EXCHANGE* exchange)
{
    int32_t result = PROFILE_DONE;
    for (T_SENT_PLAYER& player : exchange->sent)
    {
        const int32_t status = SendPlayer(transport, &player);
        result               = result == PROFILE_DONE ? status : result;
    }
    return result;
}

void NoteSentPlayers(const T_PLAYER_EXCHANGE& exchange)
{
    for (const T_SENT_PLAYER& sent : exchange.sent)
    {
        T_PLAYER* player = FindByCreationValue(sent.creationValue);
        if (!player)
            continue;
        // What didn't arrive is marked as new again, so that it counts as unsent.
        if (!sent.hasArrived)
            Game_MarkPlayerRecordsNew(player);
        else if (player->account != ACCOUNT_MEMBER)
            player->account = sent.nameThere == player->name ? ACCOUNT_MEMBER : ACCOUNT_RENAMED;
        // The name sent was the one he had when the snapshot was made. If it still is his name,
        // the service has refused it, and asking again at once would only go round in circles.
        if (player->account == ACCOUNT_RENAMED && sent.name != player->name)       // meanwhile
            Game_ExchangeSoon(player);
        if (sent.place != 0)
            Game_ProfileClient()->places[player->name] = sent.place;
    }
}
