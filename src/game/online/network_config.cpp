// Between the local player's choices and the descriptions that travel.
#include <algorithm>

#include "exec/core/log.h"
#include "game/game_options.h"
#include "game/online/online_internal.h"
#include "game/system/race_options.h"

static_assert(EXTRA_PASSWORD == GAME_PROTECTED);

// The others need a series of their own, a ghost or a recording.
static bool CanBeShared(uint32_t mode)
{
    return mode <= GAME_MODE_ARCADE || (mode >= GAME_MODE_RATED && mode <= GAME_MODE_NETWORK);
}

static uint32_t WithBit(uint32_t word, uint32_t bit, bool on)
{
    return on ? word | bit : word & ~bit;
}

// What the command line asks for is for its own session: the player's choice stays.
static uint32_t MostPlayers()
{
    const int32_t asked = _OnlineBase.isDirectStart ? GameOptions.playerCount : NOT_GIVEN;
    return asked < 0 ? _GameBase.system.config.maxPlayers : std::clamp<uint32_t>(asked, 1, MAX_RACERS);
}

void Game_FillGameDescription(T_PLAYER* player, CMBGameDesc5* description)
{
    const T_GAME_CONFIG& config = _GameBase.system.config;
    if (config.gamePassword[0])
        UDPSession.SetPassword(config.gamePassword);
    player->networkRace = true;
    player->extras      = WithBit(player->extras, EXTRA_PASSWORD, config.gamePassword[0]) | EXTRA_NETWORK_RACE;

    // The command line may ask for any mode; from the pages it is the network's own.
    const bool    keepsMode = _OnlineBase.isDirectStart && CanBeShared(player->mode);
    const char*   level     = TextOf(player->categoryConfig->event);
    const t_List& levels    = Game_FindCategory(player->categoryId)->levels;

    description->flags      = player->extras;
    description->players    = 1;
    description->maxPlayers = static_cast<uint8_t>(MostPlayers());
    description->category   = static_cast<uint8_t>(player->categoryId);
    description->gameMode   = static_cast<uint8_t>(keepsMode ? player->mode : GAME_MODE_NETWORK);
    description->race       = {static_cast<uint8_t>(player->computerDrivers), player->rounds, player->laps};
    description->race.further[SETTING_MAJORITY]        = config.voteMajority;
    description->race.further[SETTING_SECOND_MAJORITY] = config.secondMajority;
    description->race.further[SETTING_DIFFICULTY]      = static_cast<uint8_t>(player->difficulty);
    description->SetName(config.gameName[0] ? config.gameName : player->name);
    description->SetName2(FindNode(levels.head, level) ? level : levels.head->name);
    _GameBase.race.series.rounds = player->rounds;
}

// The name will be part of paths.
bool IsLevelKnown(const CMBGameDesc5& description)
{
    const T_CATEGORY* category = Game_FindCategory(description.category);
    if (!category || !Game_IsCategoryPlayable(category))
        return false;
    const t_List& events = description.gameMode == GAME_MODE_CHAMPIONSHIP ? category->championships : category->levels;
    return FindNode(events.head, description.level) != nullptr;
}

static void LogDescription(const CMBGameDesc5& description)
{
    myprintf(3, "Received Network config :");
    myprintf(3, "-- Category : %d", description.category);
    myprintf(3, "-- Level : %s", description.level);
    myprintf(3, "-- Extras : %x", description.flags);
    myprintf(3, "-- Game Mode : %d", description.gameMode);
    myprintf(3, "-- Nb Rounds : %d", description.race.rounds);
    myprintf(3, "-- Nb AI : %d", description.race.computerDrivers);
}

void Game_ApplyNetworkConfig(T_PLAYER* player, const CMBGameDesc5& description)
{
    const cSemaphoreLock lock(&_ExecBase.control);
    Game_ApplyRaceSettings(player, {.categoryId  = description.category,
                                    .difficulty  = std::clamp<uint8_t>(description.race.further[SETTING_DIFFICULTY], 50, 100),
                                    .rounds      = std::max<uint8_t>(description.race.rounds, 1),
                                    .networkRace = true,
                                    .extras      = description.flags});
    Game_SetLaps(player, description.race.laps);
    Game_SetComputerDrivers(player, description.race.computerDrivers);
    AllocString(&player->categoryConfig->event, description.level);

    const uint32_t mode = description.gameMode;
    Game_SetPlayerGameMode(player, CanBeShared(mode) || mode == GAME_MODE_CHAMPIONSHIP ? mode : +GAME_MODE_NETWORK);
    _GameBase.race.series = {.rounds = player->rounds};
    LogDescription(description);
}

T_MEMBER_DESCRIPTION DescribeLocalPlayer(uint32_t categoryId)
{
    T_PLAYER*            player = Game_LocalPlayer();
    const uint32_t       before = player->categoryId;
    const T_OBJCONFIG*   truck  = Game_SelectPlayerCategory(player, categoryId, false);
    T_MEMBER_DESCRIPTION self{.playerFlags = player->flags | PLAYER_NOT_RACING, .country = static_cast<uint8_t>(player->country)};
    self.SetName(player->name);
    self.SetText2(truck ? TextOf(truck->car) : "");
    self.SetText3(truck ? TextOf(truck->skin) : "");
    Game_SelectPlayerCategory(player, before, false);
    return self;
}
