// Flat pieces that buildings and signs are made of, and where they stand.
#pragma once

#include "pictures.h"
#include "road.h"
#include "scene_writer.h"

// A part of a picture: its corners at the upper left and the lower right. Beyond 1 the picture repeats.
struct T_PART
{
    float u0 = 0, v0 = 0, u1 = 1, v1 = 1;
};

constexpr T_PART BoardPart(int row) { return {0, static_cast<float>(row) / BOARD_ROWS, 1, static_cast<float>(row + 1) / BOARD_ROWS}; }

// Seen from the side where "right" runs to the right and "up" upwards.
void AddPanel(T_MODEL_MESH* mesh, uint16_t material, const fvector& corner, const fvector& right, const fvector& up, const T_PART& part = {});

// Walls all round and a roof; each side shows a picture every so many metres.
void AddHouse(T_MODEL_MESH* mesh, uint16_t material, const fvector& low, const fvector& high, float picture, bool hasFront = true);

// Beside the road at the height of its surface: x runs to the right of somebody who looks from the road, y away from it.
FMATRIX PlaceBeside(const cRoad& road, float distance, float side, float aside);

// As a truck stands there: it looks along its own -y, with +x to its left.
FMATRIX TruckPlacement(const T_ROAD_POINT& point, const fvector& position);
