// The configuration's stored form: a fixed part, then the local and the computer players.
#include "game/system/game_config.h"

#include <algorithm>
#include <cstring>
#include <vector>

#include "exec/exec.h"
#include "game/game_base.h"
#include "game/game_options.h"
#include "game/players/kept_file.h"
#include "game/race/race_internal.h"
#include "game/system/system_internal.h"
#include "host/files/files.h"
#include "host/net/address.h"
#include "intuition/application/application.h"
#include "intuition/application/tool_setup.h"
#include "vuzivov/vuzivov.h"

namespace
{
// Keeps the configuration as one block in a tool setup: 476 fixed bytes, then the stored forms of
// the local and the computer players. ForEachField ties the values to their offsets, while the
// motion settings pass through a reader and writer of their own. Game_OpenConfig must come first,
// as it provides the setup from which RestorePlayersFromConfig later reads the players. A save
// builds the whole block anew in memory, hands it to the setup and then writes that out.
// Game_CloseConfig releases the setup.
constexpr uint32_t FIXED_SIZE    = 476;
constexpr uint32_t DEFAULT_FLAGS = 0x33 | CONFIG_ANY_PORT;      // with four of the export's options
constexpr uint32_t FIRST_SEED    = 0x1234;

constexpr uint8_t LEAST_DEADLINE = 5, LEAST_START_DELAY = 3, LEAST_MAJORITY = 50;

struct T_STORED_HEAD
{
    uint16_t versionMajor, versionMinor;
    uint16_t players, computerPlayers;
    uint32_t size;                      // of the whole block
    uint8_t  motion[MOTION_SETTINGS_SIZE];
    char     computer[64];              // that wrote this; a copied installation finds itself on another
};

// Calls field(offset, value) for all that the fixed part holds. Reading and writing both go through it.
template <class Field>
void ForEachField(T_STORED_HEAD& head, T_GAME_CONFIG& config, const Field& field)
{
    // Values are copied raw with their sizeof, so a field's type belongs to the format. The two
    // bytes of versionMajor at 4 end just where versionMinor begins at 6; a wider type would run
    // into it.
    field(4, head.versionMajor);
    field(6, head.versionMinor);
    field(8, config.flags);
    field(24, config.dynamicsWindow);
    field(44, head.players);
    field(46, head.computerPlayers);
    field(52, config.randomSeed);
    field(56, head.size);
    field(60, config.soundVolume);
    field(64, config.musicVolume);
    field(68, config.engineVolume);
    field(72, config.slotPlayers);
    field(176, head.motion);
    field(206, config.sessionPort);
    field(208, config.finishDeadline);
    field(209, config.startDelay);
    field(210, config.voteMajority);
    field(211, config.secondMajority);
    field(212, config.maxPlayers);
    field(216, config.gameName);
    field(280, config.gamePassword);
    field(320, head.computer);

    // Nothing reads these any more; they keep their values for the format's sake.
    uint16_t formerSettings[] = {300, 129, 180, 24};
    uint32_t formerSize       = 2048;
    // Reading fills these locals and drops them; writing puts the constants out again.
    field(16, formerSettings);
    field(80, formerSize);
}

// False when there is none, or one of another version.
bool ReadFixedPart(const T_TOOL_SETUP* setup, T_STORED_HEAD* head, T_GAME_CONFIG* config)
{
    cByteReader reader(setup->config, setup->configSize);
    // One check ahead of all the fields: a block below 476 bytes leaves head and config as they
    // were.
    if (reader.Size() < FIXED_SIZE)
        return false;
    ForEachField(*head, *config, [&reader](size_t offset, auto& value)
    {
        reader.Seek(offset);
        reader.Read(&value, sizeof(value));
    });
    cByteReader motion(head->motion, sizeof(head->motion));
    ReadMotionSettings(&config->motion, &motion);

    const T_GAMEINIT& init = _GameBase.system.init;
    // The version is compared after the fields were read, so on false the config may already hold
    // values of another version. Game_OpenConfig then overwrites them with the defaults.
    return head->versionMajor == init.versionMajor && head->versionMinor == init.versionMinor;
}

void KeepWithinLimits(T_GAME_CONFIG* config)
{
    config->finishDeadline = std::max(config->finishDeadline, LEAST_DEADLINE);
    config->startDelay     = std::max(config->startDelay, LEAST_START_DELAY);
    config->voteMajority   = std::max(config->voteMajority, LEAST_MAJORITY);
    config->secondMajority = std::max(config->secondMajority, LEAST_MAJORITY);
    config->maxPlayers     = std::clamp(config->maxPlayers, 1u, MAX_RACERS);
    if (config->sessionPort == 0)
        config->sessionPort = DEFAULT_SESSION_PORT;
    // The texts came in as raw bytes, so a damaged block could leave them without an end.
    config->gameName[sizeof(config->gameName) - 1]         = 0;
    config->gamePassword[sizeof(config->gamePassword) - 1] = 0;

    // A launch manager ends the races itself, and looks for the game at the usual port.
    if (GameOptions.managerPort == 0)
        return;
    // This has to follow the lower limits above, which would turn 0, no limit, into 5.
    config->finishDeadline = 0;
    config->sessionPort    = DEFAULT_SESSION_PORT;
    config->flags &= ~CONFIG_ANY_PORT;
}

T_MOTION_SETTINGS SeatToStore(const T_MOTION_SETTINGS& now)
{
    // Game_ChoiceToStore gets the setting's address, which is also the key that ChoicesNow uses.
    // So the value must be a reference into the live configuration that BuildBlock passes; an
    // element of the copy below would have another address.
    const auto toStore = [](const int8_t& value)
    {
        return static_cast<int8_t>(Game_ChoiceToStore(&value, {reinterpret_cast<const char*>(&value), 1})[0]);
    };
    T_MOTION_SETTINGS seat = now;
    std::ranges::transform(now.gains, seat.gains, toStore);
    seat.maximumAxisSpeed = toStore(now.maximumAxisSpeed);
    return seat;
}

std::vector<uint8_t> BuildBlock()
{
    T_GAME_CONFIG&        config  = _GameBase.system.config;
    const T_GAME_PLAYERS& players = _GameBase.players;
    T_STORED_HEAD         head    = {.versionMajor    = _GameBase.system.init.versionMajor,
                                     .versionMinor    = _GameBase.system.init.versionMinor,
                                     .players         = static_cast<uint16_t>(CountListEntries(&players.local)),
                                     .computerPlayers = static_cast<uint16_t>(CountListEntries(&players.computer)),
                                     .size            = FIXED_SIZE};
    // The size is summed first because it is a field of the fixed part and also sizes the buffer.
    // Two players of 100 and 120 bytes give 476 + 220 = 696. Game_PlayerStoredSize must therefore
    // agree with what Game_WritePlayerStoredForm writes.
    for (const t_List* list : {&players.local, &players.computer})
        for (const T_PLAYER* player : NodesOf<T_PLAYER>(*list))
            head.size += static_cast<uint32_t>(Game_PlayerStoredSize(player));
    GetLocalHostName(head.computer, sizeof(head.computer));
    cByteWriter motion(head.motion, sizeof(head.motion));
    WriteMotionSettings(SeatToStore(config.motion), &motion);

    // The vector starts as zeros, so the gaps between the fields are stored as zeros.
    std::vector<uint8_t> block(head.size);
    ForEachField(head, config, [&block](size_t offset, const auto& value)
                 { cByteWriter(block.data() + offset, FIXED_SIZE - offset).Write(&value, sizeof(value)); });

    cByteWriter writer(block.data() + FIXED_SIZE, block.size() - FIXED_SIZE);
    // Local players first, then the computer's: RestorePlayersFromConfig reads them in this order.
    for (const t_List* list : {&players.local, &players.computer})
        for (const T_PLAYER* player : NodesOf<T_PLAYER>(*list))
            Game_WritePlayerStoredForm(player, &writer);
    return block;
}

void Game_StorePlayersInConfig()
{
    T_GAME_CONFIG&       config = _GameBase.system.config;
    // Held to the end of the method, as both passes over the lists in BuildBlock must see the same
    // players, and the slot positions must match them.
    const cSemaphoreLock lock(&_GameBase.players.profiles);
    for (uint32_t slot = 0; slot < LOCAL_SLOTS; ++slot)
        if (const T_PLAYER* player = _GameBase.players.active[slot]; player && Game_IsNodeInList(&_GameBase.players.local, player))
            config.slotPlayers[slot] = static_cast<int16_t>(GetNodePosition(&_GameBase.players.local, player));
    config.randomSeed = static_cast<uint32_t>(Random());
    // The generator goes on from the very seed that is stored.
    SetRandomSeed(config.randomSeed);

    const std::vector<uint8_t> block = BuildBlock();
    WriteToolConfig(_GameBase.system.configSetup, block.data(), static_cast<uint32_t>(block.size()));
}

// The players' forms have no sizes in front: behind a damaged one nothing can be found.
bool RestoreList(t_List* list, uint32_t count, cByteReader* reader)
{
    // The players restored before a failure stay in the list.
    for (; count > 0; --count)
        if (!Game_RestorePlayerFromConfig(list, reader))
            return false;
    return true;
}

// The first slot always has somebody; the others as far as he races in company.
void ActivateStoredPlayers()
{
    const T_GAME_PLAYERS& players = _GameBase.players;
    // With an activeCount of 0 only slot 0 is filled, with 3 the slots 0 to 2.
    for (uint32_t slot = 0; slot == 0 || slot < std::min(players.activeCount, LOCAL_SLOTS); ++slot)
    {
        // As unsigned, a stored -1 becomes 65535, a position beyond the list, for which
        // StepListEntries gives the last player. The list must not be empty, which the caller
        // checks.
        const auto position = static_cast<uint16_t>(_GameBase.system.config.slotPlayers[slot]);
        auto*      player   = static_cast<T_PLAYER*>(StepListEntries(&players.local, position));
        if (slot > 0 && Game_IsPlayerInLevel(player))
            continue;
        myprintf(3, "SetActivePlayer %s", player->name);
        Game_SetActivePlayer(player, slot);
    }
}
}

void Game_InitConfig(T_GAME_CONFIG* config, const T_MOTION_SETTINGS& motion)
{
    *config = {.flags = DEFAULT_FLAGS, .randomSeed = FIRST_SEED, .soundVolume = 1.0f, .musicVolume = 1.0f, .engineVolume = 1.0f,
               .dynamicsWindow = {600, 300}, .motion = motion, .sessionPort = DEFAULT_SESSION_PORT, .finishDeadline = 15,
               .startDelay = 5, .voteMajority = 60,
               .secondMajority = 60, .maxPlayers = MAX_RACERS};
    // The machine's name is the default, and Game_OpenConfig recognises it by comparing it with
    // the stored computer name.
    GetLocalHostName(config->gameName, sizeof(config->gameName));
    SetRandomSeed(config->randomSeed);
}

void Game_OpenConfig()
{
    T_GAME_SYSTEM& system = _GameBase.system;
    system.configSetup    = LoadToolSetup(system.init.configName, 0);
    if (!system.configSetup)
        system.configSetup = OpenToolSetup(system.init.configName, 0, 0);

    T_STORED_HEAD head{};
    // A game name equal to the computer that wrote the block is the default and follows the
    // machine: "ALPHA" written on ALPHA becomes "BETA" when opened on BETA, while a name the
    // player chose stays. Without a stored computer name nothing is replaced.
    if (!ReadFixedPart(system.configSetup, &head, &system.config))
        Game_InitConfig(&system.config, system.init.motion);
    else if (head.computer[0] && strncmp(system.config.gameName, head.computer, sizeof(head.computer)) == 0)
        GetLocalHostName(system.config.gameName, sizeof(system.config.gameName));
    KeepWithinLimits(&system.config);
}

void RestorePlayersFromConfig()
{
    const T_TOOL_SETUP* setup = _GameBase.system.configSetup;
    T_STORED_HEAD       head{};
    // A throwaway copy: reading into the live configuration would undo what KeepWithinLimits has
    // set there. Only the counts in the head are used below.
    T_GAME_CONFIG       stored{};
    if (!ReadFixedPart(setup, &head, &stored))
    {
        Game_KeepDamagedSetup(setup->name);
        return;
    }

    T_GAME_PLAYERS& players = _GameBase.players;
    cByteReader     reader(setup->config, setup->configSize);
    reader.Seek(FIXED_SIZE);
    // If a local player fails, the computer players aren't tried, as the reader no longer stands
    // at the start of one. Those already restored are kept and can still be seated.
    if (!RestoreList(&players.local, head.players, &reader) || !RestoreList(&players.computer, head.computerPlayers, &reader))
        Game_KeepDamagedSetup(setup->name);
    if (!IsListEmpty(&players.local))
        ActivateStoredPlayers();
}

static bool SavePrivately(T_TOOL_SETUP* setup)
{
    // It lasts until the method returns, and so covers the write in SaveResource.
    const cPrivateFiles ownerAlone;         // it holds the password of a hosted game
    if (SaveResource(setup))
        return true;
    myprintf(0, "Could not save the configuration %s", setup->name);
    return false;
}

bool Game_SaveGameConfig()
{
    if (_ApplicationBase.locked)
        return true;
    Game_CountCareers();
    Game_StorePlayersInConfig();
    // The records are saved first, but their failure doesn't hold back the configuration:
    // SavePrivately stands on the left of the && and runs in either case. Dropped record files are
    // removed only after both have succeeded.
    const bool recordsSaved = Game_SaveMovedRecords();
    const bool saved        = SavePrivately(_GameBase.system.configSetup) && recordsSaved;
    if (saved)
        Game_RemoveDroppedRecordFiles();
    return saved;
}

void Game_CloseConfig()
{
    RemoveResource(_GameBase.system.configSetup);
    _GameBase.system.configSetup = nullptr;
}
