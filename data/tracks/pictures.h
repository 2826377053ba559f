// The painted textures of a track. Grounds repeat in both directions.
#pragma once

#include "painting.h"
#include "track_plan.h"

// --- Above (paint_sky.cpp)
constexpr float SKY_START = 1.5707964f;                 // radians from east, where u is 0
constexpr float SKY_HORIZON = 0.98f, SKY_ZENITH = 0.02f;        // v
cPainting PaintSky(const T_TRACK_PLAN& track);
cPainting PaintSun(const T_TRACK_PLAN& track);               // a glowing disc
constexpr uint32_t DEEP_WATER = 0x16303E;
cPainting PaintMirroredSky(const T_TRACK_PLAN& track);       // all directions, as a mirroring ball shows them from above

// --- Underfoot (paint_ground.cpp)
constexpr float ROAD_PICTURE = 26;      // metres of road that a picture of it covers, and so on
constexpr float KERB_PICTURE = 4;
constexpr float APRON_PICTURE = 10;
constexpr float LANE_PICTURE = 7;
constexpr float ICE_PICTURE = 24;
constexpr float FROZEN_LAKE_PICTURE = 220;
constexpr float GRASS_PICTURE = 9;
constexpr float GRAVEL_PICTURE = 5;
constexpr float HILL_PICTURE = 45;
constexpr float WALL_PICTURE = 8;

cPainting PaintRoad(const T_TRACK_PLAN& track);                  // across the whole road, with its edge lines
cPainting PaintLane(const T_TRACK_PLAN& track);
cPainting PaintKerb(const T_TRACK_PLAN& track);
cPainting PaintApron(const T_TRACK_PLAN& track);
cPainting PaintGrass(const T_TRACK_PLAN& track);
cPainting PaintGravel(const T_TRACK_PLAN& track);
cPainting PaintHill(const T_TRACK_PLAN& track);
cPainting PaintWoods(const T_TRACK_PLAN& track);
cPainting PaintRocks(const T_TRACK_PLAN& track);

// --- In winter (paint_snow.cpp)
cPainting PaintClearedRoad(const T_TRACK_PLAN& track);           // across the whole road, as the next
cPainting PaintPackedSnow(const T_TRACK_PLAN& track);
cPainting PaintIce(const T_TRACK_PLAN& track);
cPainting PaintSnowFringe(const T_TRACK_PLAN& track);            // where one of them ends, downwards
cPainting PaintIceFringe(const T_TRACK_PLAN& track);
cPainting PaintFrozenLake(const T_TRACK_PLAN& track);
cPainting PaintSnowyApron(const T_TRACK_PLAN& track);
cPainting PaintSnow(const T_TRACK_PLAN& track);                  // on the verges, and on roofs
cPainting PaintDeepSnow(const T_TRACK_PLAN& track);              // outside of tight bends
T_FCOLOUR DustWithSnow(const T_FCOLOUR& colour, float share);    // what stands up gets some on its upper sides

// --- Walls (paint_walls.cpp)
cPainting PaintWall(const T_TRACK_PLAN& track);              // one side, from top to foot
cPainting PaintTyres(const T_TRACK_PLAN& track);             // stacks in front of a wall
cPainting PaintFence(const T_TRACK_PLAN& track);             // posts and cables, cut out

constexpr float LAMP_SPACING = 15;      // metres along a tunnel
cPainting PaintLining(const T_TRACK_PLAN& track);            // from foot to foot, and from between two lamps to between the next

// --- Plants, cut out (paint_plants.cpp)
constexpr T_SHADES NEEDLES = {0x172B1C, 0x56743F};
cPainting PaintTree(const T_TRACK_PLAN& track);
cPainting PaintPine(const T_TRACK_PLAN& track);
cPainting PaintForest(const T_TRACK_PLAN& track);            // its edge, seen from afar. Repeats sideways

// --- Buildings and signs (paint_buildings.cpp)
cPainting PaintCrowd(const T_TRACK_PLAN& track);             // eight rows of people. Repeats in both directions
cPainting PaintPits(const T_TRACK_PLAN& track);              // four garages with windows above. Repeats sideways
cPainting PaintPanel(const T_TRACK_PLAN& track);             // sheet metal
cPainting PaintSigns(const T_TRACK_PLAN& track);             // distances
cPainting PaintMarks(const T_TRACK_PLAN& track);             // on the road: a grid slot, and a chequered line

// One board below the other.
constexpr int BOARD_ROWS = 8, BOARD_TITLE = 5, BOARD_ARROWS = 6, BOARD_FINISH = 7;
cPainting PaintBoards(const T_TRACK_PLAN& track);
