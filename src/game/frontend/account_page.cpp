// The account at the records service, and the players that it holds.
#include "exec/core/text.h"
#include "game/frontend/pages.h"
#include "game/online/online_texts.h"
#include "game/online/profile_client.h"
#include "intuition/dialog/message_box.h"

namespace
{
// Lets the player type an account and create it, send or fetch players with it, or delete one at
// the service. AddFields writes what is typed into the page's state, the buttons pass it to the
// profile client, and Conclude shows an error and keeps an account that was accepted. Deleting
// takes a detour: its button only opens a question, and AccountMessage acts on the answer.
constexpr uint32_t DELETE_QUESTION = 1;
constexpr uint32_t LONGEST_FIELD   = 60;        // characters

// The account is a copy of the client's: typing changes only this one until Conclude hands it
// over.
struct T_ACCOUNT_PAGE
{
    T_ACCOUNT   account;
    std::string email;
};

// An account that the service has accepted is kept for the next time, also when a player was refused.
void Conclude(cMenuPage& page, int32_t result)
{
    const T_ACCOUNT& account    = page.State<T_ACCOUNT_PAGE>().account;
    // A result can do both: PROFILE_NAME_TAKEN shows the error box and still has the account
    // saved.
    const bool       isAccepted = result >= 0 || result == PROFILE_NAME_TAKEN || result == PROFILE_NO_ROOM;
    if (result < 0)
        Game_ShowErrorBox(page.Window(), result);
    if (isAccepted && (!Game_SetProfileAccount(Game_ProfileClient(), account) || !Game_SaveGameConfig()))
        page.Refuse(GAME_TEXT_NOT_SAVED);
}

uint32_t AccountMessage(t_Window* window, uint32_t item, uint32_t message, void*)
{
    if (message != ACT_REQUESTER_OK || item != DELETE_QUESTION)
        return 0;
    cMenuPage& page = *cMenuPage::Of(window);
    Conclude(page, Game_DeleteProfile(Game_ProfileClient(), Game_LocalPlayer(), page.State<T_ACCOUNT_PAGE>().account));
    return 1;
}

// The service would take a blank behind a name, which nobody sees, for a part of it. A password may end in one.
void AddFields(cMenuPage& page, T_ACCOUNT_PAGE& state)
{
    const auto field = [&page](cLabel label, std::string* text) -> cPageRow&
    {
        // The text has to belong to the page's state: the callback writes to it after AddFields
        // has returned.
        return page.Field(std::move(label), *text, LONGEST_FIELD, [text](std::string typed)
        {
            // Both work in the buffer and leave the string's size as it was, so the text is read
            // back up to its terminator: " Max " becomes "Max".
            StripLeadingSpaces(typed.data(), static_cast<uint32_t>(typed.size() + 1));
            StripTrailingSpaces(typed.data());
            *text = typed.c_str();
        });
    };
    std::string& password = state.account.password;
    field(TEXT_NAME, &state.account.name).Hint(TEXT_ACCOUNT_HINT);
    page.Field(TEXT_PASSWORD, password, LONGEST_FIELD, [&password](const std::string& typed) { password = typed; }).Secret();
    field(TEXT_EMAIL, &state.email);
}

void ShowPlaces(cMenuPage& page, const T_PROFILE_CLIENT& client)
{
    cTable table({{TEXT_DRIVER, 4}, {TEXT_RANKING, 2, TEXT_AT_RIGHT}});
    for (const T_PLAYER* player : _GameBase.players.local)
        if (const auto place = client.places.find(player->name); place != client.places.end())
            table.AddLine({player->name, std::to_string(place->second)}, player == Game_LocalPlayer());
    // The table is drawn after this function has returned, so the callback holds a copy.
    if (!client.places.empty())
        page.Side([table](const T_RPOS& area) { table.Draw(area); });
}

void CreateAccountPage(cMenuPage& page)
{
    T_ACCOUNT_PAGE&   state  = page.State<T_ACCOUNT_PAGE>();
    T_PROFILE_CLIENT* client = Game_ProfileClient();
    const T_PLAYER*   player = Game_LocalPlayer();
    // Only the first time: a rebuilt page must not put the kept account over what has been typed.
    if (page.IsNew())
        state.account = client->kept;
    const T_ACCOUNT& account  = state.account;
    // Deleting needs a player whose account is at ACCOUNT_RENAMED or a higher value, so the order
    // of these values matters.
    const bool       isFilled = !account.name.empty() && !account.password.empty(),
                     isThere = isFilled && player->account >= ACCOUNT_RENAMED;

    page.Subtitle(client->kept.name);
    AddFields(page, state);
    page.Button(TEXT_CREATE_ACCOUNT, [&, client] { Conclude(page, Game_CreateAccount(client, account, state.email)); })
        .Enable(isFilled && !state.email.empty());
    page.Button(TEXT_SEND_PLAYERS, [&, client] { Conclude(page, Game_UploadProfilesAndRecords(client, account)); }).Enable(isFilled);
    page.Button(TEXT_FETCH_PLAYERS, [&, client] { Conclude(page, Game_DownloadAllProfiles(client, account)); })
        .Hint(TEXT_FETCH_HINT).Enable(isFilled);
    page.Button(TEXT_DELETE_PROFILE, [&page, player]
    {
        Game_NewMsgBox(page.Window(), Game_Text(TEXT_DELETE_PROFILE), Game_FormatText(TEXT_REALLY_DELETE_PROFILE, player->name).c_str(),
                       BOX_YES_NO | BOX_DEFAULT_1, DELETE_QUESTION);
    }).Enable(isThere);
    ShowPlaces(page, *client);
}
}

const T_MENU_PAGE AccountPage = {.title = PAGE_ACCOUNT, .id = PAGE_ACCOUNT, .create = CreateAccountPage, .message = AccountMessage};
