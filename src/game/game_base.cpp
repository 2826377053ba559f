/*
 * Gives the game's shared record its storage, which lasts as long as the program.
 */
#include "game/game_base.h"

T_GAME_BASE _GameBase;
