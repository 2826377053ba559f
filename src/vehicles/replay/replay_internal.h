// How a replay's chunks lie in memory, which is also how they lie in a file.
#pragma once

#include <cstddef>

#include "vehicles/input/device_record.h"
#include "vehicles/replay/replay.h"

constexpr uint32_t POSE_SIZE = 28;      // bytes: position, then orientation

// Of each body, in so many frames of a chunk.
constexpr uint32_t CountPoses(uint32_t frames)
{
    return (frames + REPLAY_FRAMES_PER_POSE - 1) / REPLAY_FRAMES_PER_POSE;
}

// Bytes of a chunk's three blocks.
inline size_t PoseBlockSize(const T_REPLAY_LAYOUT& layout)
{
    return size_t{layout.framesPerChunk} / REPLAY_FRAMES_PER_POSE * layout.objects * POSE_SIZE;
}

inline size_t DeviceBlockSize(const T_REPLAY_LAYOUT& layout)
{
    return size_t{layout.framesPerChunk} * layout.players * DEVICE_RECORD_SIZE;
}

inline size_t ChunkSize(const T_REPLAY_LAYOUT& layout)
{
    return PoseBlockSize(layout) + DeviceBlockSize(layout) + layout.stateSize;
}

T_REPLAY_LAYOUT MeasureReplayLayout(const T_DYNAMICS_SCENE* world, uint16_t framesPerChunk);
T_POSE          ReadPose(const uint8_t* bytes);

// Takes over the chunks in place of all that it held. Its world and callback stay.
void AdoptReplayChunks(t_Replay* replay, const T_REPLAY_LAYOUT& layout, uint16_t numChunks, uint8_t* chunks);
