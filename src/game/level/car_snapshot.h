// The small picture of a driver's truck. A ghost's file keeps it, and the head-up display shows it beside his name.
#pragma once

#include <cstdint>
#include <span>

struct T_PLAYER;

constexpr uint16_t SNAPSHOT_WIDTH = 64, SNAPSHOT_HEIGHT = 32;                   // pixels
constexpr uint32_t SNAPSHOT_SIZE  = SNAPSHOT_WIDTH * SNAPSHOT_HEIGHT;           // bytes, as MODE_DXT5

void                     Game_TakeSnapshot(T_PLAYER* player);       // of his car, which stands in the level's scene
void                     Game_SetSnapshot(T_PLAYER* player, std::span<const uint8_t, SNAPSHOT_SIZE> pixels);
std::span<const uint8_t> Game_GetSnapshot(const T_PLAYER* player);  // empty before the first
void                     Game_FreeSnapshot(T_PLAYER* player);
