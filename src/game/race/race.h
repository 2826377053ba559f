// The running race.
#pragma once

struct T_GAME_RACE
{
};
