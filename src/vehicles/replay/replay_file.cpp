/*
 * Makes replays a kind of resource and carries them to a file and back. Saving derives a header
 * from the replay, writes header, chunks and the game's block under the lock, and closes the file
 * once the lock is released. Loading runs a row of checks, each relying on those before it, and
 * changes the replay only in TakeChunks, its last step. Both ways share ForEachField for the
 * header's form and CountChunksInFile for the number of chunks behind it.
 */
#include "vehicles/replay/replay_file.h"

#include <cmath>

#include "dynamics/object.h"
#include "dynamics/world.h"
#include "exec/core/bytes.h"
#include "exec/core/log.h"
#include "exec/file/file.h"
#include "exec/resource/resource_file.h"
#include "vehicles/replay/replay_internal.h"
#include "vision/hooks.h"

static constexpr uint32_t REPLAY_TAG = 0x59414C50;      // "PLAY"

// --- The resource type

static t_List Replays;

static uintptr_t ReplayCommand(t_Handler*, uint32_t command, T_HANDLER_ARGS* args)
{
    switch (command)
    {
    case HANDLER_CREATE: return reinterpret_cast<uintptr_t>(AllocRecord<t_Replay>());
    case HANDLER_INIT: return args->object;
    case RESOURCE_COMMAND_FREE:
        // What the replay owns goes first, since the pointers to it lie in the record that is
        // freed next.
        FreeReplay(reinterpret_cast<t_Replay*>(args->value));
        FreeMem(reinterpret_cast<t_Replay*>(args->value));
        return 0;
    case HANDLER_KILL:
        SubResourceList(&Replays, 0);
        VisionHooks.freeReplay = nullptr;
        return 0;
    default: return 0;
    }
}

void AddReplayResourceHandler()
{
    const T_RESOURCEH_INIT init = {.type = RESOURCE_REPLAY, .tag = REPLAY_TAG, .command = ReplayCommand, .name = "Replay",
                                   .folder = "Resources\\Replays\\", .extension = REPLAY_EXTENSION};
    NewResourceHandler(&init);
    AddResourceList(&Replays, "Replays", [](t_Node* replay) { RemoveResource(static_cast<t_Replay*>(replay)); }, RESOURCE_REPLAY);
    VisionHooks.freeReplay = [](void* replay) { RemoveResource(static_cast<t_Replay*>(replay)); };
}

t_Replay* NewReplay(const char* name)
{
    return static_cast<t_Replay*>(CreateResource(&Replays, name, nullptr, 0));
}

// --- The file's header

namespace
{

struct T_FILE_HEADER
{
    uint16_t        tag;
    uint16_t        numChunks;
    uint16_t        end;
    uint16_t        first;
    T_REPLAY_LAYOUT layout;
    uint16_t        recordSize;
    uint32_t        deviceBlockSize;
    uint32_t        poseBlockSize;
    uint16_t        ringFull;
    uint16_t        firstWritten;       // always 0
    uint16_t        chunksWritten;
    uint16_t        numChunksAgain;
    uint32_t        endFrames;          // in the newest chunk
    uint32_t        extraSize;
};
// Twelve fields of 2 bytes and five of 4: 24 + 20 = 44. It is the sum of the fields as
// ForEachField passes them, not sizeof, which may count padding.
constexpr uint32_t FILE_HEADER_SIZE = 44;

}

// The order here is the order in the file, for writing and reading alike, whatever the order in
// the struct. Fields go one by one, so no padding gets into the file. A new field must be added
// here and in FILE_HEADER_SIZE.
template <class T_FUNCTION>
static void ForEachField(T_FILE_HEADER& header, T_FUNCTION function)
{
    const auto each = [&](auto&... fields) { (function(fields), ...); };
    each(header.tag, header.numChunks, header.end, header.first, header.layout.players, header.layout.objects, header.recordSize,
         header.layout.framesPerChunk, header.layout.stateSize, header.deviceBlockSize, header.poseBlockSize, header.ringFull,
         header.firstWritten, header.chunksWritten, header.numChunksAgain, header.endFrames, header.extraSize);
}

// The newest chunk is left out while it is empty, unless the ring has come round and it lies between the others.
static uint32_t CountChunksInFile(const T_FILE_HEADER& header)
{
    // With first 0 and end 4 the file has 5 chunks, or 4 if the newest has no frame. With first 5
    // and end 4 in a ring of 360 it has all 360. The chunks written are thus a run from index 0,
    // and an index in the file is the index in the ring.
    return header.first != 0 ? header.numChunks : header.end + (header.endFrames > 0 ? 1u : 0u);
}

static void LogChunks(uint32_t level, const char* action, const T_FILE_HEADER& header)
{
    myprintf(level, "replay %s info : replay is %stotally filled", action, header.ringFull ? "" : "not ");
    myprintf(level, "replay %s info : replay full size is %i, replay has %i chunks filled", action, header.numChunks, header.chunksWritten);
    myprintf(level, "replay %s info : first chunk is %i, end chunk is %i", action, header.firstWritten, header.chunksWritten);
}

// --- Saving

static T_FILE_HEADER HeaderOf(const t_Replay* replay, uint32_t extraSize)
{
    T_FILE_HEADER header = {
        .tag = replay->tag,
        .numChunks = replay->numChunks,
        .end = replay->end,
        .first = replay->first,
        .layout = replay->layout,
        .recordSize = DEVICE_RECORD_SIZE,
        .deviceBlockSize = static_cast<uint32_t>(DeviceBlockSize(replay->layout)),
        .poseBlockSize = static_cast<uint32_t>(PoseBlockSize(replay->layout)),
        .ringFull = replay->ringFull,
        .numChunksAgain = replay->numChunks,
        .endFrames = replay->endFrames,
        .extraSize = extraSize,
    };
    // Counted last, because it is worked out from the header's own first, end and endFrames.
    header.chunksWritten = static_cast<uint16_t>(CountChunksInFile(header));
    return header;
}

// In memory: no step waits for the disk.
static T_RFILE* FillFile(const t_Replay* replay, const char* path, const void* extraData, uint32_t extraSize)
{
    // Held from the header to the last copied chunk: a step in between could move the end of the
    // ring, and the header would no longer fit the chunks.
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    T_FILE_HEADER        header = HeaderOf(replay, extraSize);
    const auto           chunkBytes = static_cast<uint32_t>(header.chunksWritten * ChunkSize(replay->layout));
    // Without a recorded frame the file isn't even opened, which leaves an older one at this path
    // alone.
    T_RFILE* file = header.chunksWritten > 0 ? ROpen(path, "wh", RESOURCE_REPLAY, FILE_HEADER_SIZE + chunkBytes + extraSize) : nullptr;
    if (!file)
        return nullptr;
    ForEachField(header, [file](auto field) { WriteStruct(file, &field, sizeof field); });
    WriteStruct(file, replay->chunks, chunkBytes);
    WriteStruct(file, extraData, extraSize);
    LogChunks(2, "save", header);
    return file;
}

bool SaveReplay(const t_Replay* replay, const char* path, const void* extraData, uint32_t extraSize)
{
    T_RFILE* file = FillFile(replay, path, extraData, extraData ? extraSize : 0);
    if (!file)
        return false;
    // FillFile has released the lock by now, so the disk holds up no step.
    RClose(file);
    return ExecFileError == FILE_OK;
}

// --- Loading. Each check gives the reason for a refusal, or null.

static const char* CheckHeader(const T_FILE_HEADER& header, size_t bytesLeft)
{
    const T_REPLAY_LAYOUT& layout = header.layout;
    // A ring of 0 chunks fails too, as first can't be below 0. The last condition catches what the
    // count lets through: with first and end both 3 and no frame in the newest chunk, the count is
    // the whole ring, yet the replay is empty.
    if (header.first >= header.numChunks || header.end >= header.numChunks || header.firstWritten != 0 || header.chunksWritten == 0 ||
        header.chunksWritten != CountChunksInFile(header) || (header.first == header.end && header.endFrames == 0))
        return "Its chunks don't form a ring";
    // PoseBlockSize rounds down and CountPoses rounds up, so they agree only for multiples of 20.
    // At 310 frames there would be room for 15 poses of each body but 16 to read, the last from
    // the block behind.
    if (layout.framesPerChunk == 0 || layout.framesPerChunk % REPLAY_FRAMES_PER_POSE != 0 || header.endFrames > layout.framesPerChunk ||
        layout.objects == 0)
        return "Its chunks have no sensible length";
    if (header.recordSize != DEVICE_RECORD_SIZE || header.deviceBlockSize != DeviceBlockSize(layout) ||
        header.poseBlockSize != PoseBlockSize(layout))
        return "Record size in replay differs from objects in world";
    // Bytes beyond the game's block are no reason to refuse; they are ignored.
    if (header.chunksWritten * ChunkSize(layout) + header.extraSize > bytesLeft)
        return "The file is cut short";
    return nullptr;
}

static const char* CheckAgainstWorld(const T_REPLAY_LAYOUT& layout, const T_DYNAMICS_SCENE* world)
{
    // Measured with the file's own chunk length, so that a recording with another length than the
    // game's is still accepted.
    const T_REPLAY_LAYOUT needed = MeasureReplayLayout(world, layout.framesPerChunk);
    if (layout.objects != needed.objects)
        return "Nb objects in replay differs from objects in world";
    if (layout.players != needed.players)
        return "Nb players in replay differs from players in world";
    if (layout.stateSize != needed.stateSize)
        return "State size in replay differs from objects in world";
    return nullptr;
}

static bool IsPossible(const T_POSE& pose)
{
    constexpr float farthest = 1e6f;        // m
    constexpr float tolerance = 0.01f;
    const auto [w, x, y, z] = pose.orientation;
    // Both tests are written so that a NaN makes them false and is refused. The tolerance is on
    // the squared length: an orientation passes with a length from about 0.995 to 1.005.
    return FDotProduct(pose.position, pose.position) < farthest * farthest && std::fabs(w * w + x * x + y * y + z * z - 1.0f) < tolerance;
}

static const char* CheckPoses(const T_FILE_HEADER& header, const uint8_t* chunks)
{
    for (uint32_t chunk = 0; chunk < header.chunksWritten; ++chunk)
    {
        // In the newest chunk only the recorded frames count, as nothing is promised about the
        // bytes behind them. With 45 frames that is 3 poses of each body, after frames 0, 20 and
        // 40.
        const uint32_t frames = chunk == header.end ? header.endFrames : header.layout.framesPerChunk;
        const size_t   poses = size_t{CountPoses(frames)} * header.layout.objects;
        // The poses stand at the start of a chunk, so an offset of POSE_SIZE for each is enough.
        for (size_t pose = 0; pose < poses; ++pose)
            if (!IsPossible(ReadPose(chunks + chunk * ChunkSize(header.layout) + pose * POSE_SIZE)))
                return "It holds an impossible pose";
    }
    return nullptr;
}

// A loaded replay is never recorded into, so its ring is no longer than what the file fills.
static const char* TakeChunks(t_Replay* replay, const T_FILE_HEADER& header, const uint8_t* chunks)
{
    // The newest chunk needs its place even when the file leaves it out: with first 0, end 4 and
    // no frame in it, 4 chunks are copied into a ring of 5.
    const uint16_t numChunks = header.first != 0 ? header.numChunks : static_cast<uint16_t>(header.end + 1);
    const size_t   chunkBytes = header.chunksWritten * ChunkSize(header.layout);
    auto*          ring = static_cast<uint8_t*>(AllocMem(numChunks * ChunkSize(header.layout)));
    auto*          extraData = ring && header.extraSize > 0 ? static_cast<uint8_t*>(AllocMem(header.extraSize)) : nullptr;
    // Both blocks must be there before the replay is touched, so that a refusal leaves it as it
    // was.
    if (!ring || (header.extraSize > 0 && !extraData))
    {
        if (ring)
            FreeMem(ring);
        return "There is no memory for it";
    }

    memcpy(ring, chunks, chunkBytes);
    if (extraData)
        memcpy(extraData, chunks + chunkBytes, header.extraSize);
    // This drops all that the replay held, so the values from the file are set after it.
    AdoptReplayChunks(replay, header.layout, numChunks, ring);
    replay->extraData = extraData;
    replay->extraSize = header.extraSize;
    replay->tag = header.tag;
    replay->ringFull = header.ringFull != 0;
    replay->first = replay->current = header.first;
    replay->end = header.end;
    replay->endFrames = static_cast<uint16_t>(header.endFrames);
    return nullptr;
}

static const char* ReadFile(t_Replay* replay, cByteReader* reader)
{
    const uint8_t* resourceHeader = reader->Take(RESOURCE_HEADER_SIZE);
    T_FILE_HEADER  header;
    ForEachField(header, [reader](auto& field) { reader->Read(&field, sizeof field); });
    // Good answers for all the reads above at once. It is asked first, so that the resource header
    // is parsed only if it was there.
    if (!reader->Good() || ParseResourceHeader(resourceHeader).tag != REPLAY_TAG)
        return "It is no replay";
    if (const char* fault = CheckHeader(header, reader->Left()))
        return fault;
    if (const char* fault = replay->world ? CheckAgainstWorld(header.layout, replay->world) : nullptr)
        return fault;

    // CheckHeader has made sure that this holds the chunks and the game's block.
    const uint8_t* chunks = reader->Take(reader->Left());
    if (const char* fault = CheckPoses(header, chunks))
        return fault;
    LogChunks(2, "load", header);
    return TakeChunks(replay, header, chunks);
}

bool ReadReplay(t_Replay* replay, const uint8_t* file, uint32_t size)
{
    // Covers the comparison with the world as well as the takeover, so the objects can't change
    // between the two.
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    cByteReader          reader(file, size);
    const char*          fault = ReadFile(replay, &reader);
    if (fault)
        myprintf(0, "Replay refused: %s", fault);
    return !fault;
}

bool LoadReplay(t_Replay* replay, const char* path)
{
    uint8_t* file = LoadFile(path);
    if (!file)
        return false;
    const bool isLoaded = ReadReplay(replay, file, GetLoadFileSize());
    // TakeChunks has copied what the replay keeps.
    FreeMem(file);
    return isLoaded;
}
