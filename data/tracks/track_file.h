// What a track is made from: a short text file of words and numbers.
#pragma once

#include <string>
#include <vector>

#include "vuzivov/vector.h"

struct T_CORNER
{
    float x, y;                 // where the straights before and after it would meet
    float radius;
    float height;
};

struct T_BUILDING
{
    bool  isPits;               // else a stand
    float distance;             // of its middle from the finish line, along the road
    float side;                 // 1 left of the road, -1 right
    float length;
};

struct T_TRACK_PLAN
{
    std::string             name;
    std::vector<T_CORNER>   corners;
    float                   road = 6.5f;            // half widths: the road,
    float                   kerb = 7.7f;            // with the kerbs or aprons,
    float                   verge = 20;             // and with the verges, where the walls stand
    float                   finishX = 0, finishY = 0;
    std::vector<float>      gates;                  // distances from the finish line along the road
    std::vector<T_BUILDING> buildings;
    fvector                 sun = {-800, -600, 900};  // where it stands, seen from the origin
};

// Throws std::runtime_error with the line of a mistake.
T_TRACK_PLAN ReadTrackFile(const std::string& path);
