// Everybody who races.
#pragma once

struct T_GAME_PLAYERS
{
};
