/*
 * Holds the one record that links the vehicles to the game, and copies a race's rules out of it
 * and back.
 */
#include "vehicles/game_link.h"

#include <memory>

T_GAME_LINK GameLink;

void ResetGameLink()
{
    // Built anew in place, because its atomic members rule out a plain assignment.
    std::destroy_at(&GameLink);
    std::construct_at(&GameLink);
}

void SetRaceOptions(uint32_t options, bool on)
{
    if (on)
        GameLink.raceOptions |= options;
    else
        GameLink.raceOptions &= ~options;
}

T_RACE_RULES GetRaceRules()
{
    return {GetDrivingRules(), GameLink.stage, static_cast<uint16_t>(GameLink.laps), static_cast<uint16_t>(GameLink.difficulty),
            GameLink.raceOptions, static_cast<uint8_t>(GameLink.autoRespawn), GameLink.checkpointRacing};
}

// The mode goes where GetDrivingRules looks for it, so a replay stays a replay.
void SetRaceRules(const T_RACE_RULES& rules)
{
    (GameLink.mode == GAME_MODE_REPLAY ? GameLink.recordedMode : GameLink.mode) = rules.mode;
    GameLink.stage = rules.stage;
    GameLink.laps = rules.laps;
    GameLink.difficulty = rules.difficulty;
    GameLink.raceOptions = rules.raceOptions;
    GameLink.autoRespawn = rules.autoRespawn;
    GameLink.checkpointRacing = rules.checkpointRacing;
}
