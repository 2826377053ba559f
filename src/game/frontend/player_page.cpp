// The page of each player: his name and what he has won.
#include <algorithm>
#include <utility>

#include "exec/core/log.h"
#include "game/frontend/pages.h"
#include "game/online/online_texts.h"
#include "intuition/dialog/message_box.h"
#include "intuition/window/window.h"
#include "network/message/net_object.h"

// Shows one player's details and trophies, and lets him be chosen, renamed, created or deleted.
// The page's state holds the player chosen, and null stands for the local player, which
// ShownPlayer resolves for the handlers. Choosing changes just this state; SeatShownPlayer gives
// him the first seat when the page ends or the account page opens. Deleting takes two steps: the
// button opens a question, and its answer reaches PlayerMessage under the number below.
constexpr uint32_t DELETE_QUESTION = 1;

// --- Players

// The page's state is the player who was chosen on it. He takes the first player's seat only when the page is left: those who are just
// looked at keep theirs, and their pads.
static T_PLAYER* ShownPlayer(cMenuPage& page)
{
    T_PLAYER* chosen = page.State<T_PLAYER*>();
    return chosen ? chosen : Game_LocalPlayer();
}

static void SeatShownPlayer(cMenuPage& page)
{
    // The state is emptied as it is read, so a second call does nothing: after the account button
    // has seated him, the page's end does not seat him again.
    if (T_PLAYER* chosen = std::exchange(page.State<T_PLAYER*>(), nullptr))
        Game_SeatPlayer(chosen, 0);
}

static void Rename(cMenuPage& page, std::string name)
{
    T_PLAYER* player = ShownPlayer(page);
    // Works in place on the string's buffer, which is why the name is taken by value. The string's
    // size does not follow a shortened text, so the code below reads it through c_str().
    Game_CleanPlayerName(name.data());
    if (!Game_IsPlayerNameFree(name.c_str(), player))
        page.Refuse(TEXT_NAME_REFUSED);
    else if (!Game_RenamePlayer(player, name.c_str(), true) || !Game_SaveGameConfig())
        page.Refuse(GAME_TEXT_NOT_SAVED);
}

static void DeleteShownPlayer(cMenuPage& page)
{
    T_PLAYER* player = ShownPlayer(page);
    T_PLAYER* first  = FirstOf(_GameBase.players.local);
    // Emptied after ShownPlayer has read it and before the player is deleted, or the page would
    // keep a pointer to a player who is gone.
    page.State<T_PLAYER*>() = nullptr;
    // The first seat must pass to someone else before its player is deleted. With A and B in the
    // list, deleting a seated A seats B, and deleting a seated B seats A. This needs a second
    // player, so the button is enabled only with more than one.
    if (player == Game_LocalPlayer())
        Game_SeatPlayer(first == player ? NextOf(first) : first, 0);
    // Must come before the deletion, as it still needs the player.
    Game_ForgetPlayerRecords(player);
    Game_DeletePlayer(player);
}

static uint32_t PlayerMessage(t_Window* window, uint32_t item, uint32_t message, void* data)
{
    cMenuPage& page = *cMenuPage::Of(window);
    // Seats the player first and then goes on to SaveWhenLeft, so that what is stored includes the
    // new seat.
    if (message == ACT_TERMINATE)
        SeatShownPlayer(page);
    if (message != ACT_REQUESTER_OK || item != DELETE_QUESTION)
        return SaveWhenLeft(window, item, message, data);
    DeleteShownPlayer(page);
    return 1;
}

static void AddCountryChoice(cMenuPage& page, T_PLAYER* player)
{
    std::vector<cLabel> countries;
    for (uint32_t number = 0; number < _GameBase.system.countries.texts.count; ++number)
        countries.push_back(Game_GetCountryName(number));
    // The labels were added in the order of their numbers, so the position chosen is the country's
    // number itself.
    page.Choice(TEXT_COUNTRY, countries, player->country, [player](int32_t country) { player->country = static_cast<uint16_t>(country); });
}

// --- Trophies

static std::vector<T_FIGURE> CareerFigures(const T_PLAYER* player)
{
    // Guards the record that best points to. Its score is turned into text before the lock is
    // released, so the figures hold no pointer into the records.
    const cSemaphoreLock     lock(&_GameBase.players.records);
    const T_CATEGORY_CONFIG* career = player->categoryConfig;
    const T_RECORD_ENTRY*    best   = Game_FindPlayerBestScore(player);
    return {{TEXT_RATING, std::to_string(career->rating)}, {TEXT_RACES, std::to_string(career->racesEntered)},
            {TEXT_WINS, std::to_string(career->racesWon)}, {TEXT_BEST_SCORE, best ? std::to_string(best->result.score) : "–"},
            {TEXT_FORM, std::to_string(career->form)}};
}

// A trophy that he has yet to win is grey.
static T_FIGURE Trophy(const T_PLAYER* player, T_GAME_MODE mode, T_TROPHY_KIND kind, uint32_t place)
{
    const uint32_t count = player->categoryConfig->trophies[mode][place];
    // The last column gets a "+" after its rank: with three columns the captions would end in #1,
    // #2 and #3+.
    const char*    more  = place + 1 == TROPHY_COLUMNS ? "+" : "";
    const auto     rank  = kind == TROPHY_MEDAL ? " #" + std::to_string(place + 1) + more : "";
    return {Game_Text(GAME_TEXT_MODE + +mode) + rank, std::to_string(count), Game_TrophyImage(kind, count != 0 ? place : +MEDAL_NONE)};
}

// Duels and championships are won or lost.
static T_FIGURE Cup(const T_PLAYER* player, T_GAME_MODE mode, T_TROPHY_KIND kind)
{
    // The gold column holds the wins and TROPHY_LOST the defeats of the same mode. The value shows
    // both, the wins first, while the picture depends on the wins alone.
    T_FIGURE       cup  = Trophy(player, mode, kind, MEDAL_GOLD);
    const uint32_t lost = player->categoryConfig->trophies[mode][TROPHY_LOST];
    cup.value += "  •  " + std::to_string(lost) + " " + Game_Text(TEXT_LOST);
    return cup;
}

static void DrawCareer(T_RPOS area, const T_PLAYER* player, const std::vector<T_FIGURE>& career)
{
    // Each row returns the area below it, so the order of these calls is the order on the page.
    // The career figures are handed in ready made, but the trophies are counted anew at each
    // drawing.
    area = DrawFigures(area, career);
    for (const T_GAME_MODE mode : {GAME_MODE_RACE, GAME_MODE_ARCADE})
    {
        std::vector<T_FIGURE> medals;
        for (uint32_t place = 0; place < TROPHY_COLUMNS; ++place)
            medals.push_back(Trophy(player, mode, TROPHY_MEDAL, place));
        area = DrawFigures(area, medals);
    }
    const T_FIGURE cups[] = {Cup(player, GAME_MODE_DUEL, TROPHY_DUEL_CUP),
                             Cup(player, GAME_MODE_CHAMPIONSHIP, TROPHY_CHAMPIONSHIP_CUP)};
    DrawFigures(area, cups);
}

// --- The page

static void MakeNewPlayer(cMenuPage& page)
{
    // Copied before the new player is created, so that his skin is compared with those who were
    // seated until then, whatever the creation changes in the seats.
    const auto here   = std::to_array(_GameBase.players.active);
    T_PLAYER*  player = Game_CreateNewLocalPlayer(FreePlayerName().c_str(), _GameBase.system.init.defaultCategory, 0);
    if (!player)
        return;
    GiveFreeSkin(player, here);
    // With the state empty the rebuilt page shows the local player. The rebuild must come before
    // TypeAnew, which works on the field for the name that it makes.
    page.State<T_PLAYER*>() = nullptr;
    page.Rebuild();
    page.TypeAnew();        // his name
}

static void CreatePlayerPage(cMenuPage& page)
{
    T_PLAYER* player = ShownPlayer(page);
    page.Subtitle(FormatText("%s  •  %s %04d-%02d-%02d", Game_GetCategoryName(_GameBase.system.script.category), Game_Text(TEXT_CAREER_DATE),
                             player->date.year, player->date.month, player->date.day));
    // The player is looked up by name when chosen, and just the state changes, so browsing moves
    // nobody from his seat.
    AddNodeChoice(page, PAGE_PLAYER, NodesIn(_GameBase.players.local), player->name,
                  [&page](const char* name) { page.State<T_PLAYER*>() = Game_FindPlayer(name); });
    page.Field(TEXT_NAME, player->name, LONGEST_PLAYER_NAME, [&page](const std::string& name) { Rename(page, name); });
    AddCountryChoice(page, player);
    // One less than the plate's size, which leaves room for the terminating zero.
    page.Field(TEXT_NUMBER_PLATE, player->plate, PLATE_SIZE - 1, [player](const std::string& text) { CopyNetText(player->plate, text); });
    page.Button(TEXT_NEW_PLAYER, [&page] { MakeNewPlayer(page); });
    page.Button(TEXT_DELETE_PLAYER, [&page, player]
    {
        // This only asks. The player is deleted in PlayerMessage, once the answer arrives with
        // DELETE_QUESTION.
        Game_NewMsgBox(page.Window(), Game_Text(TEXT_DELETE_PLAYER), Game_FormatText(TEXT_REALLY_DELETE, player->name).c_str(),
                       BOX_YES_NO | BOX_DEFAULT_1, DELETE_QUESTION);
    }).Enable(Game_CountPlayers() > 1);
    page.Button(PAGE_ACCOUNT, [&page]
    {
        // Seated before the account page opens, so that this page already finds him as the local
        // player.
        SeatShownPlayer(page);
        OpenMenuPage(PAGE_ACCOUNT);
    }).Hint(TEXT_ACCOUNT_HINT);
    // The career figures are worked out once, when the page is built, and move into the callback,
    // so drawing needs no lock on the records.
    page.Side([player, career = CareerFigures(player)](const T_RPOS& area) { DrawCareer(area, player, career); });
}

const T_MENU_PAGE PlayerPage = {.title = PAGE_PLAYER, .id = PAGE_PLAYER, .create = CreatePlayerPage, .message = PlayerMessage};
