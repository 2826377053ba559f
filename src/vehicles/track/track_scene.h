// Tracks are drawn into the level's scene:
//
//     a path with the properties [TRACK]       the middle of the road; its vertices, in order, become the points
//       a child path "Ideal..."                the ideal line, vertex for vertex
//       children "<path>Shape01" to "64"       cross-sections: the road's width and bank from there on
//       child boxes with [SECTION]             stretches with settings of their own; without any, turns are found by their curvature
#pragma once

#include "vehicles/track/track.h"

struct t_object;
struct t_scene;

// Replaces the tracks of the table, which starts as zero bytes, and removes the objects marked KILL from the scene. The track
// file "<scene>_<number>" or else "<scene>", in the scene's folder, overrides the scene's settings. With onlyFromFile and
// without either the result is false, and the tracks have neither links nor speeds.
bool InitWorldTracks(t_scene* scene, T_TABLE* tracks, uint32_t number, bool onlyFromFile);

// Into a track fresh from InitTrack. False when the path gives fewer than two points.
bool BuildTrackFromPath(T_TRACK* track, const t_object* path);

struct T_SECTION_BOX
{
    T_SPEED_CONFIG  config;
    const t_object* box;
};

void AddSectionsToTrack(T_TRACK* track, std::span<const T_SECTION_BOX> sections);
void AddDummySectionsToTrack(T_TRACK* track, std::span<const T_SECTION_BOX> sections);

// Unit vectors at a point: of the segments that arrive and leave, and their mean.
struct T_POINT_FRAME
{
    fvector direction, incoming, outgoing;
};
T_POINT_FRAME PointFrame(const T_TRACK* track, uint32_t index);
