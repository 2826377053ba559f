// What the files of a car's race share.
#pragma once

#include "vehicles/car.h"

// The game's sounds that the race asks for.
enum T_RACE_SOUND : uint32_t
{
    RACE_SOUND_CHECKPOINT = 6,
    RACE_SOUND_LAST_SECONDS,
    RACE_SOUND_SECOND,
};

inline bool IsLocalCar(const cCar* car)
{
    return car->device.playerKind == PLAYER_LOCAL;
}

inline void PlayRaceSound(T_RACE_SOUND sound)
{
    if (GameLink.playRaceSound)
        GameLink.playRaceSound(sound);
}
