// The computer's drivers, made anew from their table at every start.
#pragma once

#include <cstdint>
#include <span>

#include "exec/core/list.h"

struct T_PLAYER;

constexpr int32_t FIRST_COMPUTER_NET_ID = 64;       // above every slot of a session

// The table is "Resources\Scripts\<name>.xml". A driver whose name and category were there before keeps his points.
void InstallAutopilots(const char* name);

// So that each truck can be told from behind: a driver whose paint one of these people has takes the one that the fewest have,
// of his own truck if he can.
void Game_KeepPaintsApart(std::span<T_PLAYER* const> people, std::span<T_PLAYER* const> drivers);
void Game_GiveOwnPaintsBack();      // after the race

// One of the nodes that were picked least so far, and counts it. There is a counter for each node. Null for an empty list.
t_Node*     Game_PickRandomNodeWithEqualise(const t_List* list, std::span<uint32_t> counters);
const char* Game_PickRandomSkin(const T_PLAYER* player, std::span<uint32_t> counters);      // of his car; "Black" when it has none
