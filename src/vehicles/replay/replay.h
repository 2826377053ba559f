// A replay repeats a race by running it again. For every chunk of five seconds it keeps one snapshot of all objects and of the game,
// then only the players' controls of each step, and every 20th step the pose of each body, so that no deviation can grow. A race with
// trucks that other machines drove follows the stored poses alone: nobody here knows what moved them.
// The chunks form a ring: a long race keeps its last half hour.
//
//     InitReplay, BeginReplayRecording      once the world holds its objects
//     ReplayBeforeStep, ReplayAfterStep     from the world's step hooks
//     BeginReplayPlayback, seeking          leave a request, which ApplyReplayRequest carries out between two steps
//
// Everything here takes the "Dynamics" semaphore.
#pragma once

#include <atomic>
#include <cstdint>
#include <span>

#include "exec/resource/resource.h"

struct t_Replay;
struct T_DYNAMICS_SCENE;
struct T_POSE;

enum T_REPLAY_MODE : uint16_t
{
    REPLAY_EMPTY,
    REPLAY_RECORDING,
    REPLAY_STOPPED,         // the race has ended
    REPLAY_READY,           // set up, loaded, or full and not allowed to drop its oldest chunk
    REPLAY_PLAYING,
    REPLAY_ENDED,           // played to its end without looping
};

enum T_REPLAY_REQUEST : uint16_t
{
    REPLAY_NO_REQUEST,
    REPLAY_RESTART,
    REPLAY_SEEK,            // to the cursor
};

enum T_REPLAY_EVENT : uint32_t
{
    REPLAY_EVENT_ENDED     = 5,
    REPLAY_EVENT_RESTARTED = 8,
};
using T_REPLAY_CALLBACK = void (*)(t_Replay* replay, T_REPLAY_EVENT event);     // on the control task

constexpr uint16_t REPLAY_CHUNKS = 360;
constexpr uint16_t REPLAY_FRAMES_PER_CHUNK = 300;       // a frame is a step of the physics
constexpr uint16_t REPLAY_FRAMES_PER_POSE = 20;

// What decides the size of a chunk.
struct T_REPLAY_LAYOUT
{
    uint16_t players;           // cars whose controls are recorded: local and network players
    uint16_t objects;           // bodies whose poses are recorded
    uint16_t framesPerChunk;
    uint32_t stateSize;         // bytes of a snapshot

    bool operator==(const T_REPLAY_LAYOUT&) const = default;
};

struct t_Replay : T_RESOURCE
{
    T_DYNAMICS_SCENE* world;            // null for one that is only read, as a ghost's
    T_REPLAY_CALLBACK eventCallback;    // may be null
    uint16_t          tag;              // the game's; kept in the file
    uint8_t*          extraData;        // what followed the chunks in its file; owned
    uint32_t          extraSize;

    T_REPLAY_LAYOUT   layout;
    uint16_t          numChunks;
    uint8_t*          chunks;           // each: poses, controls, snapshot; owned
    uint16_t          first;            // the oldest chunk
    uint16_t          end;              // the newest; it may hold no frame yet
    uint16_t          endFrames;        // recorded in it
    bool              ringFull;         // the recording has reached the last chunk

    std::atomic<T_REPLAY_MODE> mode;
    uint16_t          current;          // chunk being recorded or played
    uint16_t          frame;            // in it
    T_REPLAY_REQUEST  request;
    uint16_t          cursor;           // chunk to seek to
    bool              loopPlayback;
    bool              ringRecording;    // a full ring drops its oldest chunk; else the recording ends
    bool              stopRequested;    // the recording ends with this chunk
};

// For the objects that the world has now. False when the memory can't be had: the replay is then empty.
bool InitReplay(t_Replay* replay, T_DYNAMICS_SCENE* world, T_REPLAY_CALLBACK eventCallback,
                uint16_t framesPerChunk = REPLAY_FRAMES_PER_CHUNK, uint16_t numChunks = REPLAY_CHUNKS);
void FreeReplay(t_Replay* replay);

// --- Recording
void BeginReplayRecording(t_Replay* replay);
void ResumeReplayRecording(t_Replay* replay);       // after a playback, once the world is as it was before
void StopReplayRecording(t_Replay* replay);         // at the end of the chunk: some of what follows belongs to it

// --- Around every step
void ReplayBeforeStep(t_Replay* replay);
void ReplayAfterStep(t_Replay* replay);

// --- Playing. Seeking goes to the start of a chunk.
void BeginReplayPlayback(t_Replay* replay);         // nothing when no frame was recorded
void EndReplayPlayback(t_Replay* replay);
void SeekReplayTime(t_Replay* replay, uint32_t milliseconds);
void StepReplayCursor(t_Replay* replay, uint32_t chunks);
void StepReplayCursorBack(t_Replay* replay, uint32_t chunks);
void ApplyReplayRequest(t_Replay* replay);

void     GetReplayTimes(const t_Replay* replay, uint32_t* position, uint32_t* length);     // milliseconds from the oldest chunk
uint32_t CountReplayFrames(const t_Replay* replay);

// The pose that an object had after frame 20 x index, counted from the oldest chunk. The index is below CountReplayPoses.
uint32_t CountReplayPoses(const t_Replay* replay);
T_POSE   GetReplayPose(const t_Replay* replay, uint32_t index, uint32_t object);
T_POSE   GetReplayPoseAt(const t_Replay* replay, float frame, uint32_t object);     // on a smooth way through the stored ones

// --- Snapshots: the state of every object that isn't marked DYNOBJ_NO_REPLAY, then the game's
uint32_t       GetSnapshotSize(const T_DYNAMICS_SCENE* world);
void           SaveSnapshot(const T_DYNAMICS_SCENE* world, std::span<uint8_t> snapshot);
void           RestoreSnapshot(T_DYNAMICS_SCENE* world, std::span<const uint8_t> snapshot);
void           JumpToSnapshot(T_DYNAMICS_SCENE* world, std::span<const uint8_t> snapshot);       // between steps: it is also seen at once
std::span<const uint8_t> GetReplaySnapshot(const t_Replay* replay, uint16_t chunk);
