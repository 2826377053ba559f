// The game's start and stop, and what holds between them.
#pragma once

struct T_GAME_SYSTEM
{
};
