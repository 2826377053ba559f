// The game's own sounds and its music.
#pragma once

struct T_GAME_AUDIO
{
};
