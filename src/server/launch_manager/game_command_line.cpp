/*
 * Turns a panel's choices into the words that start the game. ChosenRace resolves positions in the
 * category's lists to ids, BuildGameCommandLine writes the race out, and GroupWords gives what
 * precedes that for a group's member. None of them changes the venue.
 */
#include "server/launch_manager/game_command_line.h"

#include "exec/core/log.h"
#include "host/net/address.h"
#include "server/launch_manager/panel.h"

namespace
{
constexpr uint32_t FREE_DRIVE          = 0;     // a game mode
constexpr uint32_t CATCH_UP_DIFFICULTY = 3;

// By motion technology. Each entry that isn't empty brings its own leading space, as it is
// appended directly.
constexpr const char* SEAT_WORDS[MOTION_TECHNOLOGY_COUNT] = {"", " -FD_TYPE 1", " -FD_TYPE 2 -FD_PORT 25010", " -FD_TYPE 4"};

// Positions count enabled items only: with the second of three items disabled, entry 1 is the
// third.
const cNamedItem* EntryOf(const T_NAMED_ITEMS& items, uint32_t entry)
{
    const std::vector<const cNamedItem*> listed = EnabledItems(items);
    return entry < listed.size() ? listed[entry] : nullptr;
}

std::string AsOneWord(const std::string& text)
{
    // An empty text is quoted too, or the switch that follows would be taken for its value.
    return text.empty() || text.find(' ') != text.npos ? '"' + text + '"' : text;
}
}

std::optional<T_PANEL_RACE> ChosenRace(const T_VENUE& venue, const cSimulatorSlot& slot)
{
    const cCategory* category = ChosenCategory(venue, slot);
    if (!category)
        return std::nullopt;
    const SimulatorOptions& options = slot.options;
    const cNamedItem*       mode    = EntryOf(category->gameModes, options[SIM_GAME_MODE]);
    const cNamedItem*       track   = EntryOf(category->tracks, options[SIM_TRACK]);
    const cNamedItem*       vehicle = EntryOf(category->vehicles, options[SIM_VEHICLE]);
    if (!mode || !track || !vehicle)
        return std::nullopt;
    return T_PANEL_RACE{
        .category        = category->id,
        .session         = category->session,
        .gameMode        = mode->id,
        .track           = track->id,
        .vehicle         = vehicle->id,
        .skin            = options[SIM_SKIN],
        .laps            = options[SIM_LAPS],
        .computerDrivers = options[SIM_AI_COUNT],
        .difficulty      = options[SIM_DIFFICULTY],
        .damages         = options[SIM_DAMAGES] != 0,
        .checkpoints     = false,       // no panel has a box for them: they would give time that nobody paid for
        .respawn         = options[SIM_RESPAWN] != 0,
    };
}

std::string BuildGameCommandLine(T_PANEL_RACE race, const std::string& nickname, uint32_t seconds, uint32_t technology)
{
    if (race.gameMode == FREE_DRIVE)
    {
        // Difficulty 0 is below CATCH_UP_DIFFICULTY, so free drive also gets -NoCatchUp below, and
        // -NoCheckPoint.
        race.computerDrivers = race.difficulty = 0;
        race.checkpoints = race.damages = false;
    }
    // Track, vehicle, skin and laps are held from 0 and written from 1: laps 4 goes out as 5. The
    // count of computer drivers goes out unchanged.
    std::string line = FormatText("-conf 1 %u %u %u %u %u %u %u %d", race.category, race.gameMode, race.track + 1, race.vehicle + 1,
                                  race.skin + 1, race.laps + 1, race.computerDrivers, race.damages);
    line += race.difficulty < CATCH_UP_DIFFICULTY ? " -NoCatchUp" : "";
    line += race.checkpoints ? "" : " -NoCheckPoint";
    line += race.respawn ? "" : " -NoRespawn";
    line += " -Time " + std::to_string(seconds) + " -PlayerName " + AsOneWord(nickname);
    line += technology < MOTION_TECHNOLOGY_COUNT ? SEAT_WORDS[technology] : "";
    return line + " -Session " + AsOneWord(race.session);
}

std::string GroupWords(uint32_t member, uint32_t members, uint32_t hostAddress)
{
    // Member 0 of 3 gets "-server -PLAYERCOUNT 3 -PLAYERNUMBER 1 ". The space at the end parts it
    // from the command line that follows.
    const std::string role = member == 0 ? "-server" : "-client " + AddressText(hostAddress);
    return role + FormatText(" -PLAYERCOUNT %u -PLAYERNUMBER %u ", members, member + 1);
}
