// Between the local player's choices and the descriptions that travel.
#include <algorithm>

#include "exec/core/log.h"
#include "game/online/online_internal.h"

// Turns the local setup into the descriptions that a session sends, and received ones back into a
// setup. Game_FillGameDescription writes an offer and Game_RaceOf reads one; both replace a mode
// that can't be shared by GAME_MODE_NETWORK. A level's name must pass IsLevelKnown before
// Game_ApplyNetworkConfig takes it over, as in LoadLevelOf. The password bit has to be the same in
// both sets of flags, because the extras travel in the description's flags without translation.
static_assert(EXTRA_PASSWORD == GAME_PROTECTED);

// The others are for two, against the clock, or a recording.
static bool CanBeShared(uint32_t mode)
{
    // Relies on the order of the modes: everything up to GAME_MODE_ARCADE and from GAME_MODE_RATED
    // to GAME_MODE_NETWORK passes, so a mode inserted there can be shared as well.
    return mode <= GAME_MODE_ARCADE || mode == GAME_MODE_CHAMPIONSHIP || (mode >= GAME_MODE_RATED && mode <= GAME_MODE_NETWORK);
}

void Game_FillGameDescription(const T_RACE_SETUP& race, uint32_t maxPlayers, CMBGameDesc5* description)
{
    const T_GAME_CONFIG& config = _GameBase.system.config;
    const T_GAME_MODE    mode   = CanBeShared(race.mode) ? race.mode : GAME_MODE_NETWORK;
    // The configured password alone decides this bit, whatever the race's extras say.
    const uint32_t       rules  = config.gamePassword[0] ? race.extras | EXTRA_PASSWORD : race.extras & ~EXTRA_PASSWORD;

    description->flags      = rules | EXTRA_NETWORK_RACE;
    description->players    = 1;
    // Clamped before it is narrowed: 300 would otherwise become 44 as a byte.
    description->maxPlayers = static_cast<uint8_t>(std::clamp(maxPlayers, 1u, MAX_RACERS));
    description->category   = static_cast<uint8_t>(race.categoryId);
    description->gameMode   = static_cast<uint8_t>(mode);
    description->race       = {static_cast<uint8_t>(race.computerDrivers), static_cast<uint8_t>(race.rounds), static_cast<uint8_t>(race.laps)};
    description->race.further[SETTING_MAJORITY]        = config.voteMajority;
    description->race.further[SETTING_SECOND_MAJORITY] = config.secondMajority;
    description->race.further[SETTING_DIFFICULTY]      = static_cast<uint8_t>(race.difficulty);
    description->race.further[SETTING_EVENT]           = 0;
    description->SetName(config.gameName[0] ? config.gameName : Game_LocalPlayer()->name);
    description->SetName2(Game_OfferedEvent(Game_PlayableCategory(race.categoryId), mode, race.event.c_str()));
}

// The name will be part of paths.
bool IsLevelKnown(const CMBGameDesc5& description)
{
    const T_CATEGORY* category = Game_FindCategory(description.category);
    // A category must exist before its events can be looked up, and the event must belong to the
    // mode that was sent.
    return category && Game_IsCategoryPlayable(category) &&
           FindNode(Game_EventsOf(category, description.gameMode).head, description.level);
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

T_RACE_SETUP Game_RaceOf(const CMBGameDesc5& description)
{
    const uint32_t mode = description.gameMode;
    // The sender's bytes aren't taken as they are: a mode that can't be shared becomes
    // GAME_MODE_NETWORK, a difficulty of 30 becomes 50, and one of 120 becomes 100.
    return {.categoryId      = description.category,
            .mode            = CanBeShared(mode) ? T_GAME_MODE(mode) : GAME_MODE_NETWORK,
            .event           = description.level,
            .laps            = description.race.laps,
            .rounds          = description.race.rounds,
            .difficulty      = std::clamp<uint32_t>(description.race.further[SETTING_DIFFICULTY], 50, 100),
            .computerDrivers = description.race.computerDrivers,
            .extras          = description.flags};
}

void Game_ApplyNetworkConfig(const CMBGameDesc5& description)
{
    const cSemaphoreLock lock(&_ExecBase.control);
    _GameBase.race.setup  = Game_RaceOf(description);
    // Only the event's index is taken over; the rest of the series starts from its defaults.
    _GameBase.race.series = {.eventIndex = description.race.further[SETTING_EVENT]};
    LogDescription(description);
}

T_MEMBER_DESCRIPTION DescribeLocalPlayer(uint32_t categoryId)
{
    T_PLAYER*                player = Game_LocalPlayer();
    const T_CATEGORY_CONFIG* choice = Game_CategoryConfigOf(player, Game_PlayableCategory(categoryId));
    // Without a choice for the category there is no truck, and both its name and its skin travel
    // empty.
    const T_OBJCONFIG*       truck  = choice ? Game_NewPlayerObjConfigNode(player, TextOf(choice->car), nullptr) : nullptr;
    T_MEMBER_DESCRIPTION     self{.playerFlags = player->flags | PLAYER_NOT_RACING, .country = static_cast<uint8_t>(player->country)};
    self.SetName(player->name);
    self.SetText2(truck ? TextOf(truck->car) : "");
    self.SetText3(truck ? TextOf(truck->skin) : "");
    CopyNetText(self.plate, player->plate);
    return self;
}
