// The lists of players and the active slots.
#include "game/players/players.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "dynamics/world.h"
#include "exec/exec_base.h"
#include "game/game_base.h"
#include "picasso/display/display.h"
#include "vehicles/car.h"
#include "vision/vision_base.h"

// Manages the lists of local, computer and network players and the slots of those who play at this
// machine. Players are made into a list, seated through Game_SetActivePlayer and removed through
// Game_DeletePlayer. Slot 0 is special: its player sets the current category, the options, the
// volumes and the texture filter, and GameLink.localPlayer follows it. Game_InitPlayers has to run
// first, and Game_KillPlayers puts the shared state back to its beginning.
constexpr uint16_t FIRST_OPPONENTS = 7;     // of a new local player: with him a field of eight

static T_GAME_PLAYERS& players = _GameBase.players;

// --- Start and stop

static void ForgetCar(T_PLAYER* player, const cCar* car)
{
    // He may have another car by the time the old one is freed, and that one must stay.
    if (player->car == car)
        player->car = nullptr;
}

void Game_InitPlayers()
{
    InitSemaphore(&players.records, "Records");
    InitSemaphore(&players.profiles, "Profiles");
    AddList(&players.local, "Players", Game_FreePlayer, 0);
    AddList(&players.computer, "Computer Players", Game_FreePlayer, 0);
    AddList(&players.network, "Network Players", Game_FreePlayer, 0);
    AddList(&players.networkComputer, "Network AI", Game_FreePlayer, 0);
    InitList(&players.levelRecords, "Level Records", Game_EmptyLevelRecord, 0);
    InitList(&players.droppedFiles, "Dropped Files", DelNameNode, 0);
    InitList(&players.championship.levels, "Levels", DelNameNode, 0);
    for (T_REWARD_SET* set : {&players.rewards, &players.levelRewards, &players.championship.rewards})
        Game_InitRewardSet(set);
    Game_InitControllers();

    GameLink.carFreed          = ForgetCar;
    GameLink.switchToAutopilot = Game_SwitchCarToAutopilot;
    GameLink.drivingHelpsOf    = [](const T_PLAYER* player) { return player->helps; };
}

bool Game_SavePlayerFiles()
{
    bool saved = Game_SaveControllerScript();
    // The right side of &= is evaluated even after a failure, so one file that can't be written
    // doesn't keep the others from being saved.
    saved &= Game_SaveRecords(nullptr);
    for (T_PLAYER* player : players.local)
        saved &= Game_SaveRecords(player);
    return saved;
}

void Game_KillPlayers()
{
    // The link and the slots point at records that are freed below, so they go first.
    GameLink.localPlayer = nullptr;
    std::ranges::fill(players.active, nullptr);
    Game_KillControllers();
    for (t_List* list : {&players.local, &players.computer, &players.networkComputer, &players.network})
        SubList(list, sizeof(T_PLAYER));
    for (T_REWARD_SET* set : {&players.rewards, &players.levelRewards, &players.championship.rewards})
        Game_EmptyRewardSet(set);
    EmptyList(&players.championship.levels, 0);
    EmptyList(&players.levelRecords, sizeof(T_LEVEL_RECORD));
    EmptyList(&players.droppedFiles, 0);
    FreeString(&players.unreadableFile);
    FreeSemaphore(&players.records);
    FreeSemaphore(&players.profiles);
    // This runs no destructor, so what the structure owns has to be freed before it. Hooks such as
    // exchangeSoon go back to their initial values too.
    std::construct_at(&players);
}

// --- Coming and going

T_PLAYER* Game_CreateNewPlayer(t_List* list, const char* name, uint32_t categoryId, uint32_t creationValue)
{
    const cSemaphoreLock lock(&players.profiles);
    T_PLAYER*            player = NewTailOf<T_PLAYER>(list, nullptr);
    if (!player)
        return nullptr;
    player->creationValue = creationValue;
    Game_SetPlayerName(player, name);
    Game_InitPlayer(player, categoryId);
    // Puts a playable category in place of an unknown one, which the next line relies on. The
    // false leaves the game's current category as it is.
    Game_SelectPlayerCategory(player, categoryId, false);
    player->mode = Game_FindCategory(player->categoryId)->modes[0];
    return player;
}

T_PLAYER* Game_CreateNewLocalPlayer(const char* name, uint32_t categoryId, uint32_t creationValue)
{
    T_PLAYER* player = Game_CreateNewPlayer(&players.local, name, categoryId, creationValue);
    if (!player)
        return nullptr;
    player->computerDrivers = FIRST_OPPONENTS;
    Game_SetActivePlayer(player, 0);
    Game_OpenPlayerRecords(player);
    Game_LoadPlayerControllerCopy(player);
    return player;
}

static void DetachFromRace(T_PLAYER* player)
{
    // Code that needs both locks has to take them in this order, or two threads could wait for
    // each other.
    const cSemaphoreLock control(&_ExecBase.control), world(&DynamicsWorld->lock);
    Game_ForgetRacePlayer(player);
    if (player->car && player->car->player == player)
        player->car->player = nullptr;
    for (uint32_t slot = 0; slot < LOCAL_SLOTS; ++slot)
        if (players.active[slot] == player)
            Game_SetActivePlayer(nullptr, slot);
}

void Game_DeletePlayer(T_PLAYER* player)
{
    DetachFromRace(player);
    const cSemaphoreLock lock(&players.profiles);
    // Must run while he is still in the list. With him at 3, a slot that names 5 then names 4,
    // while 0 to 3 stay. A player of another list has no position here and changes nothing.
    if (const int32_t gap = GetNodePosition(&players.local, player); gap >= 0)
        for (int16_t& position : _GameBase.system.config.slotPlayers)
            position = static_cast<int16_t>(position - (position > gap));       // the others close up
    Game_FreePlayer(player);
    DelNode(player);
}

// Post-processing needs the highest program level, and smoothed edges also recent fragment programs.
static void DropImpossibleEffects(T_GRAPHICS_PREFERENCES* graphics)
{
    constexpr uint32_t EFFECTS_LEVEL = 2;
    constexpr uint16_t ANTI_ALIAS_FRAGMENT_PROGRAMS = 0x300;
    if (GetMaxShaderMode() >= EFFECTS_LEVEL)
        return;
    // This changes his own preferences, so the effects don't come back by themselves on a better
    // adapter.
    graphics->flags &= ~(GRAPHICS_BLOOM | GRAPHICS_DEPTH_OF_FIELD | GRAPHICS_MOTION_BLUR | GRAPHICS_AMBIENT_OCCLUSION);
    if (GetFragmentProgramVersion() < ANTI_ALIAS_FRAGMENT_PROGRAMS)
        graphics->flags &= ~GRAPHICS_ANTI_ALIAS;
}

static void TakeOverMachine(T_PLAYER* player, const T_PLAYER* previous)
{
    if (previous)
        Game_TakeOverDevice(player, previous);
    players.options = player->options & ~OPTION_PLAYER_ONLY;
    // A running race keeps its number of players and its controls.
    if (!HasGameFlag(GAME_RACE_RUNS))
    {
        players.activeCount = player->localPlayers;
        Game_OpenControllerScript();
    }
    Game_SetAllVolumes();
    Game_ApplyTextureFilter(player);
}

void Game_SetActivePlayer(T_PLAYER* player, uint32_t slot)
{
    slot = std::min(slot, LOCAL_SLOTS - 1);
    const T_PLAYER* previous = std::exchange(players.active[slot], player);
    GameLink.localPlayer     = players.active[0];
    if (player)
    {
        Game_SelectPlayerCategory(player, player->categoryId, slot == 0);
        DropImpossibleEffects(&player->graphics);
        if (slot == 0)
            TakeOverMachine(player, previous);
        // Comes after the takeover, which may change the device whose settings are looked up.
        Game_UpdatePlayerDeviceConfig(player);
    }
    Game_PollPlayerDevices();
}

void Game_SeatPlayer(T_PLAYER* player, uint32_t slot)
{
    if (const auto seat = std::ranges::find(players.active, player); seat != std::end(players.active))
    {
        T_PLAYER* other = players.active[slot];
        // The player in slot 0 sets activeCount from his localPlayers. If the first has 2 and the
        // second 1, the numbers change hands with the seats, and 2 still play.
        std::swap(player->localPlayers, other->localPlayers);       // as many as before play on
        std::swap(*seat, players.active[slot]);
        Game_SetActivePlayer(other, static_cast<uint32_t>(seat - players.active));
    }
    Game_SetActivePlayer(player, slot);
}

bool Game_RenamePlayer(T_PLAYER* player, const char* name, bool saveNow)
{
    // Copies, because Game_SetPlayerName replaces the text that player->name points to.
    const std::string oldName = player->name, newName = name;
    if (oldName == newName)
        return true;
    if (!Game_IsPlayerNameFree(name, player))
        return false;

    Game_OpenPlayerRecords(player);
    // Closed, so that the second opening starts under the new name. The old state is needed for
    // going back and for the old file.
    const uint8_t oldFile = std::exchange(player->recordFile, RECORD_FILE_CLOSED);
    Game_SetPlayerName(player, newName.c_str());
    Game_RenameRecords(oldName.c_str(), newName.c_str());
    Game_OpenPlayerRecords(player);
    Game_MarkPlayerRecordsNew(player);      // the account's copies have the old name inside
    // On failure the records, the name and the state go back. The old file is dropped only further
    // down, so it is still there.
    if (saveNow && !Game_SaveRecords(player))
    {
        Game_RenameRecords(newName.c_str(), oldName.c_str());
        Game_SetPlayerName(player, oldName.c_str());
        player->recordFile = oldFile;
        return false;
    }
    // Two names can share one file, and dropping the old name's file would then take the new one's
    // with it.
    if (oldFile == RECORD_FILE_READ && !Game_ShareRecordFile(oldName.c_str(), newName.c_str()))
        Game_DropPlayerRecordFile(oldName.c_str());
    // Relies on the order of T_ACCOUNT_STATE: only 2 and 3 pass, so one who never joined or has
    // left stays out.
    if (player->account >= ACCOUNT_RENAMED)
    {
        player->account = ACCOUNT_RENAMED;
        Game_ExchangeSoon(player);
    }
    return true;
}

// --- Finding

T_PLAYER* Game_LocalPlayer()
{
    return GameLink.localPlayer;
}

bool Game_HasOption(uint32_t options)
{
    return (players.options & options) != 0;
}

void Game_ExchangeSoon(const T_PLAYER* player)
{
    if (players.exchangeSoon)
        players.exchangeSoon(player);
}

uint32_t Game_CountPlayers()
{
    return CountListEntries(&players.local);
}

T_PLAYER* Game_FindPlayer(const char* name)
{
    return static_cast<T_PLAYER*>(FindNode(players.local.head, name));
}

T_PLAYER* GetPlayerByNetID(int32_t id)
{
    // Players without a session have -1, and the first of them would match.
    if (id < 0)
        return nullptr;
    for (T_PLAYER* player : players.active)
        if (player && player->netId == id)
            return player;
    for (const t_List* list : {&players.network, &players.networkComputer, &players.computer})
        for (T_PLAYER* player : NodesOf<T_PLAYER>(*list))
            if (player->netId == id)
                return player;
    return nullptr;
}

bool Game_IsLocalPlayerName(const char* name)
{
    return Game_FindPlayer(name) != nullptr;
}

bool Game_IsPlayerNameFree(const char* name, const T_PLAYER* except)
{
    // Compares record files, not names: a different name that leads to the same file counts as
    // taken.
    for (const T_PLAYER* player : players.local)
        if (player != except && Game_ShareRecordFile(player->name, name))
            return false;
    return name[0] != 0;
}

bool Game_IsPlayerInLevel(const T_PLAYER* player)
{
    // Without the first test null would match an empty slot.
    return player && std::ranges::find(players.active, player) != std::end(players.active);
}

bool Game_IsNodeInList(const t_List* list, const t_Node* node)
{
    return GetNodePosition(list, node) >= 0;
}
