// The lines along which computer drivers race and on which everybody's progress is measured. A level has a table of them: the
// first is the main track, the others leave it and join it again.
//
//     InitWorldTracks      track_scene.h   builds them from the scene, reads their file, links them and computes their speeds
//     CalcTrackSpeeds      here            again after every change of a setting or of the ideal line
//     SaveTrack            track_file.h
//     FreeTracks           here
//
// Lengths are metres, speeds km/h, angles radians. Across the road, right is positive; so is the curvature of a right turn.
#pragma once

#include <cstdint>
#include <span>

#include "exec/core/list.h"
#include "exec/core/table.h"
#include "exec/core/text.h"
#include "vehicles/units.h"
#include "vuzivov/vector.h"

struct T_TRACK;

enum T_TRACK_FLAGS : uint16_t
{
    TRACK_CLOSED          = 0x1,        // of a track: its last point leads back to the first
    TRACK_AIM_IDEAL_TRAJ  = 0x2,        // drivers hold the ideal line tightly
    TRACK_PLAIN_TURNS     = 0x20,       // of a track: the turns that are found get neither names nor transitions
    TRACK_DETECTED        = 0x40,       // of a turn: found from the curvature, and not tuned since
    TRACK_USE_BOOST       = 0x80,
    TRACK_IGNORE_SKILL    = 0x100,      // all drivers go at full speed
    TRACK_USE_HANDBRAKE   = 0x200,
    TRACK_NO_RESPAWN      = 0x400,
    TRACK_RESPAWN_CENTRE  = 0x800,      // not on the ideal line
    TRACK_RESPAWN_NO_IA   = 0x1000,     // the autopilot doesn't steer in the moment after a respawn
    TRACK_RESPAWN_FORWARD = 0x2000,     // beyond this stretch, not before it
    TRACK_RUN_MARK        = 0x8000,     // of a track: set by an editor, cleared by the tuner with every lap

    TRACK_POINT_INHERITS  = 0x3F82,     // what a point takes from its turn or track
};

enum T_SECTION_TYPE : uint16_t
{
    SECTION_STRAIGHT,
    SECTION_TURN,
    SECTION_JUMP,
    SECTION_LOOP,
    SECTION_SLOPE,
    SECTION_DUMMY,      // only adds its flags to the points that it covers
};

// How a track, or a turn of it, is driven.
struct T_SPEED_CONFIG
{
    uint16_t flags = 0;                 // T_TRACK_FLAGS
    uint16_t type = SECTION_STRAIGHT;
    float    minSpeed = 70;
    float    maxSpeed = 400;
    float    curveFactor = 1;           // on the curvature, in the speed law
    float    madness = 0.1f;            // exponent of the speed law: more is faster in bends
    float    brakingPower = 100;        // about 3.6 for each m/s^2
};

struct T_TRACK_INFO
{
    uint16_t      flags;                // T_TRACK_FLAGS
    uint16_t      type;                 // T_SECTION_TYPE
    uint32_t      index;
    uint32_t      section;              // index of the turn that covers it; 0 when none does
    T_TRACK*      linkTrack;            // where another track joins here; else both are null
    T_TRACK_INFO* linkPoint;
    uint32_t      storedLinkId;         // these two as the track file had them, for LinkAlternateTracks
    uint32_t      storedLinkIndex;

    fvector       position;
    fvector       direction;            // unit vectors: ahead,
    fvector       lateral;              // and to the right along the road's surface
    float         leftLimit;            // to the road's edges; both positive
    float         rightLimit;
    float         idealOffset;          // of the ideal line along the lateral vector
    float         idealHeight;          // its z
    float         curvature;            // the angle by which the ideal line turns here
    float         speed;                // that drivers aim at
    float         recordedSpeed;        // these two: of the car that passed last
    float         recordedOffset;
    float         segmentLength;        // to the next point
    float         distance;             // from the first point
    float         offsetDistance;       // the same, counted from the main track's first point
    bool          inSection;
    bool          entryMark, apexMark, exitMark;
};

// A turn, or any other section of a track.
struct T_TURN
{
    T_SPEED_CONFIG config;
    uint32_t       index;
    uint32_t       entry, apex, exit;   // indexes of points, between the next two
    uint32_t       first, last;
    float          totalCurvature;
    float          entryBlend, exitBlend;

    // The curve from which the editor makes the ideal line; all 0 until it has.
    fvector        entryPoint, apexPoint, exitPoint;
    fvector        entryInTangent, entryOutTangent;
    fvector        apexInTangent, apexOutTangent;
    fvector        exitInTangent, exitOutTangent;

    STRING         name;
};

// A track has at least two points. Lists and links point into it: once in its table it doesn't move.
struct T_TRACK
{
    uint32_t                 id;        // made from the name; links in the track file refer to it
    uint32_t                 index;
    float                    length;
    T_SPEED_CONFIG           header;
    T_TABLE_OF<T_TRACK_INFO> points;
    T_TABLE_OF<T_TURN>       turns;     // in driving order
    T_TABLE_OF<T_TURN>       dummySections;
    STRING                   name;

    // Which cars take it, as an alternate track.
    t_List         allowList;           // nodes named after cars
    t_List         denyList;
    t_List         forceList;
    float          speedLower;          // m/s: those slower than this,
    float          speedHigher;         // and faster than this
    uint32_t       damageKind;          // a damage slot, whose value is bounded likewise by the next two
    float          damageLower;
    float          damageHigher;
};

inline std::span<T_TRACK>      TracksOf(const T_TABLE* tracks) { return {reinterpret_cast<T_TRACK*>(tracks->data), tracks->count}; }
inline std::span<T_TRACK_INFO> PointsOf(const T_TRACK* track)
{
    return {track->points.begin(), track->points.count};
}
inline std::span<T_TURN>       TurnsOf(const T_TRACK* track) { return {track->turns.begin(), track->turns.count}; }
inline bool                    IsClosed(const T_TRACK* track) { return track->header.flags & TRACK_CLOSED; }

// A vector without length stays so.
inline fvector Normalised(fvector v)
{
    FVectorNormal(&v, &v);
    return v;
}

inline fvector PositionBeside(const T_TRACK_INFO& point, float offset) { return point.position + point.lateral * offset; }

void InitTrack(T_TRACK* track);
void FreeTrack(T_TRACK* track);
void FreeTracks(T_TABLE* tracks);       // leaves a table of zero bytes, and takes one

// --- Finding. Names match in either case; null when there is nothing.
T_TRACK*      FindTrackByName(const T_TABLE* tracks, const char* name);
T_TRACK*      FindTrackById(const T_TABLE* tracks, uint32_t id);
T_TURN*       FindTurnByName(const T_TRACK* track, const char* name);
T_TURN*       FindTurnAtPoint(const T_TRACK* track, uint32_t index);        // the one it is in or that comes next; else the last
T_TRACK_INFO* FindClosestTrackPoint(const fvector& position, const T_TRACK* track, float* distance);    // however far
T_TRACK_INFO* FindNearestTrackPoint(const fvector& position, const T_TRACK* track, float* distance);    // within 5 m; else 1e10

// --- Along a track: round a closed one, up to the ends of an open one.
uint32_t      OffsetPointIndex(const T_TRACK* track, uint32_t index, int32_t offset);
T_TRACK_INFO* FindPointAtDistance(const T_TRACK* track, const T_TRACK_INFO* point, float distance);     // backwards only up to point 0
float         TrackDistance(const T_TRACK* track, const T_TRACK_INFO* a, const T_TRACK_INFO* b);        // the shorter way

// --- Speeds
void  CalcTrackSpeeds(T_TRACK* track);
void  CalcPointSpeeds(T_TRACK* track, uint32_t first, uint32_t last);
void  PropagateBraking(T_TRACK* track, const T_SPEED_CONFIG& config, uint32_t index);   // slows the points before that one
float PointCurvature(const T_TRACK_INFO* point);                                        // of one that has both neighbours

// --- Turns
void DetectTurns(T_TRACK* track);                           // from the curvature, for a track that has none
void MarkSectionPoints(T_TRACK* track);                     // after the turns have changed
void SumTurnCurvature(const T_TRACK* track, T_TURN* turn);

// --- Alternate tracks
void LinkAlternateTracks(T_TABLE* tracks, bool fromFile);   // as LoadTrackInfo read them, or else where their ends meet the main track
bool JoinTrackPoints(T_TRACK* track, T_TRACK_INFO* point, T_TRACK* otherTrack, T_TRACK_INFO* otherPoint);   // unless one has a join
void ResetTrackLinks(T_TABLE* tracks);
