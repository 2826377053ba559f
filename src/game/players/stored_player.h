// A player as the configuration file and the online service keep him: a header, a fixed part of numbers, then his texts,
// configurations and rewards, each with its count.
#pragma once

#include <cstddef>

#include "exec/core/bytes.h"
#include "exec/core/list.h"
#include "game/players/run_choices.h"

struct T_PLAYER;

size_t    Game_PlayerStoredSize(const T_PLAYER* player);
void      Game_WritePlayerStoredForm(const T_PLAYER* player, cByteWriter* writer);
T_CHOICES Game_ChoicesOf(const T_PLAYER* player);      // as he has them now

// Appends him to the list; one of "Players" also reads his record file. Null, and nothing added, for a damaged form.
// Cars, skins and levels that the game doesn't have give way to ones that it has.
T_PLAYER* Game_RestorePlayerFromConfig(t_List* list, cByteReader* reader);
