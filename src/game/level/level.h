// The level that is loaded.
#pragma once

struct T_GAME_LEVEL
{
};
