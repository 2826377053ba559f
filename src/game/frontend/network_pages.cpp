// Finding a game on the network, and opening one.
#include "game/frontend/pages.h"
#include "game/online/online.h"
#include "game/online/online_texts.h"
#include "game/system/race_options.h"

// --- The list

namespace
{
std::string joinPassword;       // outlives the page: a player who was cut off from a race joins it again without typing
}

// The stage also changes by itself, when a host's deadline runs out.
void RebuildWithNetwork(cMenuPage& page)
{
    // revision and stage are copied here, while the page is created, and compared with the live
    // ones each frame; a difference rebuilds the page.
    page.EachFrame([&page, revision = _OnlineBase.revision, stage = GameLink.networkStage.load()]
    {
        if (revision != _OnlineBase.revision || stage != GameLink.networkStage)
            page.Rebuild();
    });
}

static void AddTruckLink(cMenuPage& page)
{
    const T_OBJCONFIG* truck = Game_LocalPlayer()->objConfig;
    page.Link(PAGE_TRUCK, PAGE_TRUCK).Detail(truck ? std::string(truck->name) + ", " + TextOf(truck->skin) : "");
}

// The settings take effect before they are saved: if saving fails, the player is told so, but the
// search has already been started with the new ones.
static void LookElsewhere(cMenuPage& page, T_NETWORK_SETTINGS settings)
{
    _OnlineBase.settings = std::move(settings);
    Game_SearchGames();
    if (!Game_SaveNetworkSettings())
        page.Refuse(GAME_TEXT_NOT_SAVED);
}

static void AddWhereToLook(cMenuPage& page)
{
    // A copy, because the callbacks run after this function has returned; changing the place keeps
    // the address that was shown with it.
    const T_NETWORK_SETTINGS settings = _OnlineBase.settings;
    page.Choice(TEXT_WHERE, {TEXT_LOCAL_NETWORK, TEXT_MASTER_BROWSER}, settings.usesMasterBrowser,
                [&page, settings](int32_t index) { LookElsewhere(page, {index != 0, settings.masterBrowser}); });
    page.Field(TEXT_ADDRESS, Game_MasterBrowserName(), SERVER_ADDRESS_SIZE - 1, [&page](std::string name)
    {
        std::erase(name, ' ');      // nobody would see the one behind it
        LookElsewhere(page, {true, name});
    }).Enable(settings.usesMasterBrowser);
    // Typing here only fills joinPassword. No search starts, and the value is used when a game in
    // the list is chosen.
    page.Field(TEXT_PASSWORD, joinPassword, LONGEST_GAME_PASSWORD, [](const std::string& password) { joinPassword = password; })
        .Secret()
        .Hint(TEXT_PASSWORD_HINT)
        .Enable(settings.usesMasterBrowser);
    if (settings.usesMasterBrowser)
        page.Field(TEXT_PROFILE_CODE, "", NET_TEXT_SIZE - 1, Game_ClaimProfile).Secret().Hint(TEXT_PROFILE_CODE_HINT);
}

// Gives the members as one line, such as "A (1200), B": a rating of 0 is left out with its
// brackets, and if no name is known, the hint on joining takes the line's place.
static std::string WhoPlays(const T_LISTED_GAME& game)
{
    std::string names;
    for (const T_SESSION_INFO_ENTRY& member : game.members)
    {
        if (member.name[0] == 0)        // counted by the master browser, but not known to it
            continue;
        names += (names.empty() ? "" : ", ") + std::string(member.name) + (member.rating ? " (" + std::to_string(member.rating) + ")" : "");
    }
    return names.empty() ? Game_Text(TEXT_JOIN_HINT) : names;
}

static void AddGames(cMenuPage& page)
{
    page.List({{GAME_TEXT_NAME, 4}, {TEXT_TRACK, 2}, {TEXT_PLAYERS, 2, TEXT_AT_RIGHT}, {TEXT_PING, 1.9f, TEXT_AT_RIGHT},
               {"", 2.6f, TEXT_AT_RIGHT}});
    for (const T_LISTED_GAME& listed : _OnlineBase.listed)
    {
        // The line's callback copies this description, as the list may have been replaced by the
        // time the line is chosen, while joinPassword is read only then.
        const CMBGameDesc5& game = listed.description;
        // A negative ping shows as a dash, others as milliseconds. The last column has room for
        // one state: a race in progress hides the word for a password.
        page.Line({game.name, EventLabel(game.level), std::to_string(game.players) + " / " + std::to_string(game.maxPlayers),
                   listed.ping < 0 ? "–" : std::to_string(listed.ping) + " ms",
                   listed.isRacing ? cLabel(TEXT_RACE_ON) : game.flags & GAME_PROTECTED ? cLabel(TEXT_PASSWORD) : cLabel()},
                  [game] { Game_JoinNetworkGame(game, joinPassword); })
            .Hint(std::string(Game_Text(GAME_TEXT_MODE + game.gameMode)) + " • " + RulesText(Game_RaceOf(game)) + "\n" + WhoPlays(listed));
    }
}

static void CreateNetworkPage(cMenuPage& page)
{
    // A rebuilt page isn't new, so a change of revision redraws the list without starting another
    // search.
    if (page.IsNew())
        Game_SearchGames();
    page.Subtitle(Game_FormatText(TEXT_DRIVING_AS, Game_LocalPlayer()->name));
    page.Button(TEXT_REFRESH, Game_SearchGames);
    page.Link(PAGE_HOST, PAGE_HOST);
    AddTruckLink(page);
    AddWhereToLook(page);
    AddGames(page);
    RebuildWithNetwork(page);
}

static uint32_t NetworkMessage(t_Window*, uint32_t, uint32_t message, void*)
{
    if (message == ACT_TERMINATE)
        Game_StopSearch();
    return 0;
}

const T_MENU_PAGE NetworkPage = {.title = PAGE_NETWORK, .id = PAGE_NETWORK, .create = CreateNetworkPage, .message = NetworkMessage};

void Game_OpenNetworkPage()
{
    OpenMenuPage(PAGE_NETWORK);
}

// --- Hosting

static T_RACE_SETUP RaceToHost()
{
    // An empty championship means a single network race. Otherwise the mode changes, and cup
    // replaces the event that Game_ChosenRace gave.
    const std::string& cup  = _OnlineBase.championship;
    T_RACE_SETUP       race = Game_ChosenRace(Game_LocalPlayer()->categoryId, cup.empty() ? GAME_MODE_NETWORK : GAME_MODE_CHAMPIONSHIP);
    if (!cup.empty())
        race.event = cup;
    return race;
}

// value is kept as a bare pointer and written through when the player changes the amount, so what
// it points to must outlive the page; the callers pass fields of the local player and of the
// game's configuration. The range must fit T, as the chosen number is cast without a check.
template <class T>
static void AddNumber(cMenuPage& page, cLabel label, T* value, T_AMOUNT_RANGE range, t_GadgetDisplay show, cLabel hint = {})
{
    page.Amount(std::move(label), static_cast<int32_t>(*value), range, show, [value](int32_t chosen) { *value = static_cast<T>(chosen); })
        .Hint(std::move(hint));
}

static void AddExtra(cMenuPage& page, cLabel label, uint32_t extra)
{
    T_PLAYER* player = Game_LocalPlayer();
    page.Switch(std::move(label), player->extras & extra, [player, extra](bool on) { SetFlagsFromCondition(&player->extras, on, extra); });
}

static void AddWhoMayJoin(cMenuPage& page, T_GAME_CONFIG& config)
{
    // On the local network the password field is empty and disabled, but config.gamePassword isn't
    // cleared here, so it shows again once the master browser is chosen.
    const bool mayProtect = _OnlineBase.settings.usesMasterBrowser;
    page.Field(GAME_TEXT_NAME, config.gameName, NET_NAME_SIZE - 1, [&config](const std::string& name) { CopyNetText(config.gameName, name); });
    page.Field(TEXT_PASSWORD, mayProtect ? config.gamePassword : "", LONGEST_GAME_PASSWORD,
               [&config](const std::string& password) { CopyNetText(config.gamePassword, password); })
        .Secret()
        .Enable(mayProtect);
    AddNumber(page, TEXT_MOST_PLAYERS, &config.maxPlayers, {2, MAX_RACERS}, Game_ShowNumber);
}

// A championship brings its own tracks.
static void AddWhatIsRaced(cMenuPage& page, T_PLAYER* player)
{
    const T_CATEGORY* category = _GameBase.system.script.category;
    std::string&      cup      = _OnlineBase.championship;
    AddPlayersCategory(page, player);
    // After a change of category the stored championship may not be among the new one's. It is
    // dropped before anything below reads it, and the page falls back to single tracks.
    if (!FindNode(category->championships.head, cup.c_str()))
        cup.clear();
    // Choosing the championship mode takes the first of the list as a start. An empty list has no
    // championship to take a name from, which is why the choice is disabled then.
    page.Choice(TEXT_MODE, {GAME_TEXT_MODE + +GAME_MODE_NETWORK, GAME_TEXT_MODE + +GAME_MODE_CHAMPIONSHIP}, !cup.empty(),
                [category](int32_t index) { cup = index == 0 ? "" : category->championships.head->name; })
        .Enable(!IsListEmpty(&category->championships));
    AddEventChoice(page, cup.empty() ? +TEXT_TRACK : GAME_TEXT_MODE + +GAME_MODE_CHAMPIONSHIP,
                   NodesIn(cup.empty() ? category->levels : category->championships), RaceToHost().event.c_str(),
                   [player](const char* name)
                   {
                       // Looks at cup when the choice is made: a track is stored with the player's
                       // settings for the category, a championship in _OnlineBase.
                       if (cup.empty())
                           AllocString(&player->categoryConfig->event, name);
                       else
                           cup = name;
                   });
}

static void AddRules(cMenuPage& page, T_PLAYER* player, T_GAME_CONFIG& config)
{
    constexpr int32_t mostLaps = 20, mostRounds = 10;
    // The upper end grows to what the player already has: with 30 laps stored the range is 1 to
    // 30, with 5 it is 1 to 20. A fixed end would leave the 30 out of range.
    AddNumber(page, TEXT_LAPS, &player->laps, {1, std::max<int32_t>(mostLaps, player->laps)}, Game_ShowNumber);
    if (_OnlineBase.championship.empty())
        AddNumber(page, TEXT_ROUNDS, &player->rounds, {1, mostRounds}, Game_ShowNumber);
    page.Amount(TEXT_OPPONENTS, player->computerDrivers, {0, MAX_RACERS - 1}, Game_ShowNumber,
                [player](int32_t count) { player->computerDrivers = static_cast<uint16_t>(count); });
    // Difficulty concerns the computer drivers alone, so with none of them it is disabled.
    AddDifficulty(page, player).Enable(player->computerDrivers > 0);
    AddExtra(page, TEXT_DAMAGE, EXTRA_DAMAGE);
    AddExtra(page, TEXT_COLLISIONS, EXTRA_COLLISIONS);
    AddNumber(page, TEXT_DEADLINE, &config.finishDeadline, {5, 55, 5}, Game_ShowDuration, TEXT_DEADLINE_HINT);
}

static void AddVoting(cMenuPage& page, T_GAME_CONFIG& config)
{
    page.Heading(TEXT_MAY_BE_VOTED);
    AddExtra(page, MENU_ACTION_RESTART, EXTRA_VOTE_RESTART);
    AddExtra(page, MENU_ACTION_OTHER_LEVEL, EXTRA_VOTE_LEVEL);
    AddExtra(page, MENU_ACTION_FREE_RUN, EXTRA_VOTE_FREE_RUN);
    AddExtra(page, MENU_ACTION_QUALIFYING, EXTRA_VOTE_QUALIFYING);
    AddExtra(page, MENU_ACTION_LOBBY, EXTRA_VOTE_LOBBY);
    AddNumber(page, TEXT_MAJORITY, &config.voteMajority, {50, 100, 10}, Game_ShowPercent);
}

static void CreateHostPage(cMenuPage& page)
{
    T_PLAYER*      player  = Game_LocalPlayer();
    T_GAME_CONFIG& config  = _GameBase.system.config;
    const bool     isLocal = !_OnlineBase.settings.usesMasterBrowser;
    if (page.IsNew())
        Game_StopSearch();
    page.Subtitle(isLocal ? cLabel(TEXT_LOCAL_NETWORK) : cLabel(Game_MasterBrowserName()));
    page.Button(TEXT_OPEN_GAME, [&page, player]
    {
        // Worked out anew on the press, because the rows below this button change the race after
        // it was made.
        const T_RACE_SETUP race = RaceToHost();
        Game_IsItemAvailable(player, race.event.c_str()) ? Game_HostNetworkGame(race) : page.Refuse(TEXT_LOCKED);
    }).Hint(isLocal ? cLabel(TEXT_NO_LOCAL_PASSWORD) : cLabel());
    AddWhoMayJoin(page, config);
    AddWhatIsRaced(page, player);
    AddRules(page, player, config);
    AddVoting(page, config);
    // Must follow AddWhatIsRaced, which may empty the championship; taken earlier, event could
    // name one that this category lacks.
    const std::string event = RaceToHost().event;
    if (_OnlineBase.championship.empty())
        page.Side([event](const T_RPOS& area) { DrawLevelCard(area, event, event); });
    else
        ShowChampionship(page, event);
}

const T_MENU_PAGE HostPage = {.title = PAGE_HOST, .id = PAGE_HOST, .create = CreateHostPage, .message = SaveWhenLeft};
