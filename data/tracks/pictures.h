// The painted textures of a track. Grounds repeat in both directions.
#pragma once

#include "painting.h"

// --- Underfoot (paint_ground.cpp)
constexpr float ROAD_PICTURE = 26;      // metres of road that a picture of it covers, and so on
constexpr float KERB_PICTURE = 4;
constexpr float APRON_PICTURE = 10;
constexpr float GRASS_PICTURE = 9;
constexpr float GRAVEL_PICTURE = 5;
constexpr float HILL_PICTURE = 45;
constexpr float WALL_PICTURE = 8;

cPainting PaintRoad();                  // across the whole road, with its edge lines
cPainting PaintKerb();
cPainting PaintApron();
cPainting PaintGrass();
cPainting PaintGravel();
cPainting PaintHill();
cPainting PaintWall();                  // one side, from top to foot
