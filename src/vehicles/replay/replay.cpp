/*
 * Records the physics world into a ring of equal chunks and plays it back. A chunk holds the poses
 * of all bodies at intervals, the players' controls of each frame, and a snapshot of the world at
 * its start. ReplayBeforeStep and ReplayAfterStep enclose each step and act by the mode: recording
 * takes the snapshot before the step and controls and poses after it, while playing restores and
 * steers before the step and corrects the bodies after it. Seeking only leaves a request, which is
 * carried out before the next step. Functions that begin, stop or seek hold the world's lock and
 * call each other, so it must be re-entrant.
 */
#include "vehicles/replay/replay.h"

#include <algorithm>

#include "dynamics/world.h"
#include "exec/core/bytes.h"
#include "exec/core/log.h"
#include "vehicles/replay/replay_internal.h"
#include "vehicles/world_cars.h"
#include "vuzivov/quaternion.h"

// --- Time. A frame is a true 60th of a second here, unlike on the race's clock.

static constexpr auto FRAMES_PER_SECOND = static_cast<uint64_t>(STEPS_PER_SECOND);

static uint32_t MillisecondsOf(uint32_t frames)
{
    // The product needs 64 bits: in 32 it would overflow after some 4.29 million frames, about 20
    // hours.
    return static_cast<uint32_t>(frames * uint64_t{1000} / FRAMES_PER_SECOND);
}

// Both conversions round down, so a way there and back can lose a frame: 1 frame is 16 ms, and 16
// ms are 0 frames.
static uint32_t FramesOf(uint32_t milliseconds)
{
    return static_cast<uint32_t>(milliseconds * FRAMES_PER_SECOND / 1000);
}

// --- Where things lie

static uint8_t* PosesAt(const t_Replay* replay, uint32_t chunk, uint32_t frame)
{
    const T_REPLAY_LAYOUT& layout = replay->layout;
    // The division rounds down, so the frames between two stored poses all lead to the earlier
    // one. A chunk begins with its poses; controls and snapshot follow.
    return replay->chunks + chunk * ChunkSize(layout) + size_t{frame} / REPLAY_FRAMES_PER_POSE * layout.objects * POSE_SIZE;
}

static uint8_t* ControlsAt(const t_Replay* replay, uint32_t chunk, uint32_t frame)
{
    return PosesAt(replay, chunk, 0) + PoseBlockSize(replay->layout) + size_t{frame} * replay->layout.players * DEVICE_RECORD_SIZE;
}

static std::span<uint8_t> SnapshotAt(const t_Replay* replay, uint32_t chunk)
{
    // The controls of the frame after the last one would begin here: that is the end of the block
    // of controls.
    return {ControlsAt(replay, chunk, replay->layout.framesPerChunk), replay->layout.stateSize};
}

// The chunk is a place in the ring, not an age.
std::span<const uint8_t> GetReplaySnapshot(const t_Replay* replay, uint16_t chunk)
{
    return SnapshotAt(replay, chunk);
}

// --- The ring. An age counts chunks from the oldest.

static uint32_t AgeOf(const t_Replay* replay, uint32_t chunk)
{
    // Adding numChunks keeps the unsigned difference from wrapping. With 8 chunks and the oldest
    // at 6, chunk 1 has the age (1 + 8 - 6) % 8 = 3. A replay without chunks must not get here, as
    // the remainder would be by zero.
    return (chunk + replay->numChunks - replay->first) % replay->numChunks;
}

static uint16_t ChunkOfAge(const t_Replay* replay, uint32_t age)
{
    return static_cast<uint16_t>((replay->first + age) % replay->numChunks);
}

static uint16_t NextReplayChunk(const t_Replay* replay, uint32_t chunk)
{
    return static_cast<uint16_t>((chunk + 1) % replay->numChunks);
}

// Frames from the start of the oldest chunk to the one that plays or is recorded next.
static uint32_t PlayPosition(const t_Replay* replay)
{
    return AgeOf(replay, replay->current) * replay->layout.framesPerChunk + replay->frame;
}

uint32_t CountReplayFrames(const t_Replay* replay)
{
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    // The chunks before the last one are full; the last one counts with what it holds, which is 0
    // just after the ring has moved on.
    return replay->chunks ? AgeOf(replay, replay->end) * replay->layout.framesPerChunk + replay->endFrames : 0;
}

// --- Who is recorded

static bool IsPlayer(const cCar* car)
{
    return car->device.playerKind == PLAYER_LOCAL || car->device.playerKind == PLAYER_NETWORK;
}

// The records carry no name of their car. Saving and loading match them by this order alone, so
// both must walk the cars in the same way.
template <class T_FUNCTION>
static void ForEachPlayer(const T_DYNAMICS_SCENE* world, T_FUNCTION function)
{
    for (cCar* car : CarsOf(world))
        if (IsPlayer(car))
            function(&car->device.record);
}

// The order gives each body its object index among the stored poses. Nodes without a body take up
// no index.
template <class T_FUNCTION>
static void ForEachBody(const T_DYNAMICS_SCENE* world, T_FUNCTION function)
{
    for (const T_OBJECT_NODE* node : world->objects)
        if (node->object->body)
            function(node->object->body);
}

static T_REPLAY_LAYOUT CountRecorded(const T_DYNAMICS_SCENE* world, uint16_t framesPerChunk, uint32_t stateSize)
{
    T_REPLAY_LAYOUT layout = {.framesPerChunk = framesPerChunk, .stateSize = stateSize};
    ForEachPlayer(world, [&](T_DEVICE_RECORD*) { ++layout.players; });
    ForEachBody(world, [&](T_RIGID_BODY*) { ++layout.objects; });
    return layout;
}

T_REPLAY_LAYOUT MeasureReplayLayout(const T_DYNAMICS_SCENE* world, uint16_t framesPerChunk)
{
    return CountRecorded(world, framesPerChunk, GetSnapshotSize(world));
}

// Cars are exchanged during a network race. The snapshot's size takes longer to measure, and matters only where one is due.
static bool FitsWorld(const t_Replay* replay, bool snapshotDue)
{
    const T_REPLAY_LAYOUT& layout = replay->layout;
    // When no snapshot is due, the stored size is handed back and compares equal, so that the
    // numbers of players and bodies decide.
    return layout == CountRecorded(replay->world, layout.framesPerChunk, snapshotDue ? GetSnapshotSize(replay->world) : layout.stateSize);
}

// --- Making

void AdoptReplayChunks(t_Replay* replay, const T_REPLAY_LAYOUT& layout, uint16_t numChunks, uint8_t* chunks)
{
    // The replay owns its blocks and frees the old ones here, so the new chunks must not be the
    // block it already holds. World and callback stay as they are.
    for (uint8_t* block : {replay->chunks, replay->extraData})
        if (block)
            FreeMem(block);
    replay->tag = 0;
    replay->extraData = nullptr;
    replay->extraSize = 0;
    replay->layout = layout;
    replay->numChunks = numChunks;
    replay->chunks = chunks;
    replay->first = replay->end = replay->endFrames = replay->current = replay->frame = replay->cursor = 0;
    replay->request = REPLAY_NO_REQUEST;
    replay->ringFull = replay->stopRequested = false;
    replay->loopPlayback = replay->ringRecording = true;
    replay->mode = chunks ? REPLAY_READY : REPLAY_EMPTY;
}

// Afterwards numChunks is 0 and the mode REPLAY_EMPTY; the replay can be set up again with
// InitReplay.
void FreeReplay(t_Replay* replay)
{
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    AdoptReplayChunks(replay, {}, 0, nullptr);
}

static void LogSizes(const T_REPLAY_LAYOUT& layout, size_t total)
{
    constexpr int STATE_MAX_SIZE = 40000;
    char          first[64], second[64];
    // This limit only causes a message. The ring is sized by the real stateSize.
    if (layout.stateSize > STATE_MAX_SIZE)
        myprintf(1, "STATE_MAX_SIZE too short for saving replay states : \n allocated %i \n needed %i", STATE_MAX_SIZE,
                 static_cast<int>(layout.stateSize));
    MemUnit(total, first);
    myprintf(2, "Allocated %s for replay, Total alloc including debug : %s", first, first);
    myprintf(2, "State Size : %s, Device Record Size : %s", MemUnit(layout.stateSize, first), MemUnit(DEVICE_RECORD_SIZE, second));
}

bool InitReplay(t_Replay* replay, T_DYNAMICS_SCENE* world, T_REPLAY_CALLBACK eventCallback, uint16_t framesPerChunk, uint16_t numChunks)
{
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    // Freed first, so that the old ring and the new one needn't fit into memory together. If the
    // allocation fails, the mode stays REPLAY_EMPTY and the result is false.
    FreeReplay(replay);
    replay->world = world;
    replay->eventCallback = eventCallback;

    // Not cleared: the pages of a ring that a short race never reaches stay untouched.
    const T_REPLAY_LAYOUT layout = MeasureReplayLayout(world, framesPerChunk);
    const size_t          total = ChunkSize(layout) * numChunks;
    AdoptReplayChunks(replay, layout, numChunks, static_cast<uint8_t*>(AllocMem(total)));
    LogSizes(layout, total);
    return replay->chunks != nullptr;
}

// --- Recording

void BeginReplayRecording(t_Replay* replay)
{
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    if (!replay->chunks)
        return;
    // Drops what was recorded but keeps the memory and its layout. With frame at 0 the next step
    // begins with a fresh snapshot.
    replay->first = replay->end = replay->endFrames = replay->current = replay->frame = 0;
    replay->request = REPLAY_NO_REQUEST;
    replay->ringFull = replay->stopRequested = false;
    replay->ringRecording = true;
    replay->mode = REPLAY_RECORDING;
}

void ResumeReplayRecording(t_Replay* replay)
{
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    // The last chunk can only be left full when recording without the ring ran out of chunks; then
    // there is no room to go on.
    if (!replay->chunks || replay->endFrames == replay->layout.framesPerChunk)
        return;
    replay->current = replay->end;
    replay->frame = replay->endFrames;
    replay->request = REPLAY_NO_REQUEST;
    replay->mode = REPLAY_RECORDING;
}

void StopReplayRecording(t_Replay* replay)
{
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    // Recording goes on to the end of the chunk, where RecordNextChunk sees this, so that the
    // chunk is complete. In other modes there is nothing to stop.
    replay->stopRequested = replay->mode == REPLAY_RECORDING;
}

// A file takes the chunk as a whole, however many frames it holds by then: none of an older recording may be among them.
static void BeginChunk(t_Replay* replay)
{
    // One call clears both blocks because the controls lie directly behind the poses.
    memset(PosesAt(replay, replay->current, 0), 0, PoseBlockSize(replay->layout) + DeviceBlockSize(replay->layout));
    SaveSnapshot(replay->world, SnapshotAt(replay, replay->current));
}

static void RecordBeforeStep(t_Replay* replay)
{
    if (!FitsWorld(replay, replay->frame == 0))
    {
        // InitReplay resets the layout and numChunks on its way, but has them by value here. What
        // was recorded for the old set of cars is lost, and recording starts over. On failure the
        // mode is no longer REPLAY_RECORDING, so RecordAfterStep isn't reached either.
        if (!InitReplay(replay, replay->world, replay->eventCallback, replay->layout.framesPerChunk, replay->numChunks))
            return;
        BeginReplayRecording(replay);
    }
    if (replay->frame == 0)
        BeginChunk(replay);
}

static void RecordDeviceRecords(t_Replay* replay)
{
    cByteWriter stream(ControlsAt(replay, replay->current, replay->frame), size_t{replay->layout.players} * DEVICE_RECORD_SIZE);
    // What is saved after step n is what playback loads before step n.
    ForEachPlayer(replay->world, [&](T_DEVICE_RECORD* record) { SaveDeviceRecord(record, stream); });
}

static void RecordPoses(t_Replay* replay)
{
    cByteWriter writer(PosesAt(replay, replay->current, replay->frame), size_t{replay->layout.objects} * POSE_SIZE);
    ForEachBody(replay->world, [&](const T_RIGID_BODY* body)
    {
        // ReadPose relies on this order: position, then w, x, y, z.
        for (float value : {body->mQ.x, body->mQ.y, body->mQ.z, body->mQuat.w, body->mQuat.x, body->mQuat.y, body->mQuat.z})
            writer.Write(value);
    });
}

static void RecordNextChunk(t_Replay* replay)
{
    const uint16_t next = NextReplayChunk(replay, replay->current);
    // Without the ring the recording ends here, and end stays at this chunk with endFrames at its
    // full length.
    if (next == replay->first && !replay->ringRecording)
    {
        replay->mode = REPLAY_READY;
        return;
    }
    // The oldest chunk is about to be overwritten, so the recording now starts one later. With 4
    // chunks, going from 3 to 0 moves first from 0 to 1: a full ring keeps three whole chunks and
    // the one in work.
    if (next == replay->first)
        replay->first = NextReplayChunk(replay, next);
    replay->current = replay->end = next;
    replay->frame = replay->endFrames = 0;
    replay->ringFull |= next + 1 == replay->numChunks;
    if (replay->stopRequested)
        replay->mode = REPLAY_STOPPED;
}

static void RecordAfterStep(t_Replay* replay)
{
    RecordDeviceRecords(replay);
    // Tested before the frame is advanced, so frame 0 of each chunk has a pose.
    if (replay->frame % REPLAY_FRAMES_PER_POSE == 0)
        RecordPoses(replay);
    replay->endFrames = ++replay->frame;
    if (replay->frame == replay->layout.framesPerChunk)
        RecordNextChunk(replay);
}

// --- Seeking

static void SeekChunk(t_Replay* replay, uint32_t age)
{
    // There must be at least one frame, or the subtraction wraps. Taking 1 off keeps an end chunk
    // that is still empty from being chosen: with 100 frames per chunk, 200 frames give 1 and 201
    // give 2.
    const uint32_t newest = (CountReplayFrames(replay) - 1) / replay->layout.framesPerChunk;
    replay->cursor = ChunkOfAge(replay, std::min(age, newest));
    replay->request = REPLAY_SEEK;
}

// Of the chunk that plays, or is about to.
static uint32_t WantedAge(const t_Replay* replay)
{
    // Steps count from the target of a waiting request, so that several of them before the next
    // physics step add up.
    return replay->request == REPLAY_RESTART ? 0 : AgeOf(replay, replay->request == REPLAY_SEEK ? replay->cursor : replay->current);
}

void BeginReplayPlayback(t_Replay* replay)
{
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    if (CountReplayFrames(replay) == 0)
        return;
    replay->request = REPLAY_RESTART;
    replay->mode = REPLAY_PLAYING;
}

void EndReplayPlayback(t_Replay* replay)
{
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    // Turning the loop off holds for one playback; the next one loops again.
    replay->loopPlayback = true;
    replay->request = REPLAY_NO_REQUEST;
    replay->mode = REPLAY_ENDED;
}

void SeekReplayTime(t_Replay* replay, uint32_t milliseconds)
{
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    if (CountReplayFrames(replay) == 0)
        return;
    // Only the start of a chunk has a snapshot to jump to, so the time is rounded down to it. With
    // 300 frames per chunk, 7000 ms are frame 420, and playing starts at frame 300, or 5000 ms.
    SeekChunk(replay, FramesOf(milliseconds) / replay->layout.framesPerChunk);
    replay->mode = REPLAY_PLAYING;
}

void StepReplayCursor(t_Replay* replay, uint32_t chunks)
{
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    if (replay->mode != REPLAY_PLAYING)
        return;
    // The limit keeps a huge step from overflowing the sum; SeekChunk then cuts it to the newest
    // chunk.
    SeekChunk(replay, WantedAge(replay) + std::min<uint32_t>(chunks, replay->numChunks));
    // Without this, a step at the end would throw playback back to the start of its own chunk.
    if (replay->cursor == replay->current)          // there is no later one
        replay->request = REPLAY_NO_REQUEST;
}

void StepReplayCursorBack(t_Replay* replay, uint32_t chunks)
{
    constexpr uint16_t justBegun = 60;              // frames; later the first step goes to the start of this chunk
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    if (replay->mode != REPLAY_PLAYING)
        return;
    // At age 5 and frame 200 one step leads to the start of chunk 5, two lead to chunk 4. With a
    // request waiting, the target is a chunk's start already and each step counts in full.
    if (chunks > 0 && replay->request == REPLAY_NO_REQUEST && replay->frame >= justBegun)
        --chunks;
    const uint32_t age = WantedAge(replay);
    // The smaller of the two keeps the age from going below the oldest chunk.
    SeekChunk(replay, age - std::min(age, chunks));
}

static void Notify(t_Replay* replay, T_REPLAY_EVENT event)
{
    if (replay->eventCallback)
        replay->eventCallback(replay, event);
}

static bool MayPlayOn(t_Replay* replay, bool snapshotDue)
{
    if (FitsWorld(replay, snapshotDue))
        return true;
    // Poses and controls would go to the wrong bodies and cars if their numbers differ. The mode
    // changes before the callback is told, so what the callback starts isn't undone here.
    EndReplayPlayback(replay);
    Notify(replay, REPLAY_EVENT_ENDED);
    return false;
}

void ApplyReplayRequest(t_Replay* replay)
{
    const cSemaphoreLock   lock(&DynamicsWorld->lock);
    const T_REPLAY_REQUEST request = replay->request;
    if (replay->mode != REPLAY_PLAYING || request == REPLAY_NO_REQUEST || !MayPlayOn(replay, true))
        return;
    // WantedAge reads the request, so this comes before it is cleared. It is cleared before
    // Notify, so a new request by the callback survives; the copy above tells which kind it was.
    replay->current = ChunkOfAge(replay, WantedAge(replay));
    replay->frame = 0;
    replay->request = REPLAY_NO_REQUEST;
    JumpToSnapshot(replay->world, SnapshotAt(replay, replay->current));
    if (request == REPLAY_RESTART)
        Notify(replay, REPLAY_EVENT_RESTARTED);
}

// --- Playing

T_POSE ReadPose(const uint8_t* bytes)
{
    cByteReader reader(bytes, POSE_SIZE);
    T_POSE      pose;
    for (float* value : {&pose.position.x, &pose.position.y, &pose.position.z, &pose.orientation.w, &pose.orientation.x,
                         &pose.orientation.y, &pose.orientation.z})
        *value = reader.Read<float>();
    return pose;
}

static void PlayBeforeStep(t_Replay* replay)
{
    ApplyReplayRequest(replay);         // of several steps in one frame, any may have reached the end
    // The request may just have ended the playback, hence the second look at the mode.
    if (replay->mode != REPLAY_PLAYING || !MayPlayOn(replay, replay->frame == 0))
        return;
    // Each chunk starts from its own snapshot, so deviations from the recorded race don't build up
    // beyond one chunk.
    if (replay->frame == 0)
        RestoreSnapshot(replay->world, SnapshotAt(replay, replay->current));
    cByteReader stream(ControlsAt(replay, replay->current, replay->frame), size_t{replay->layout.players} * DEVICE_RECORD_SIZE);
    ForEachPlayer(replay->world, [&](T_DEVICE_RECORD* record) { LoadDeviceRecord(record, stream); });
}

// A truck whose script has changed since, or that only the sender of the file has changed, is faster or slower than it was. It gets
// the speed that would have brought it to the stored place: else it would leap there, further each time. A longer way is a respawn's.
static void PlayPoses(t_Replay* replay)
{
    constexpr float seconds = REPLAY_FRAMES_PER_POSE * STEP_TIME, longestWay = 2;
    const uint8_t*  stream = PosesAt(replay, replay->current, replay->frame);
    ForEachBody(replay->world, [&](T_RIGID_BODY* body)
    {
        const T_POSE pose = ReadPose(stream);
        // Has to move on for every body, corrected or not, to stay in step with the order of
        // recording.
        stream += POSE_SIZE;
        // A body that is 0.1 m short, with poses 0.1 s apart, gets 1 m/s on top of its speed.
        if (const fvector way = pose.position - body->mQ; FVectorNorm(&way) < longestWay)
            body->mDQ += way * (1 / seconds);
        body->mQ = pose.position;
        body->mQuat = pose.orientation;
        // Position and orientation were written directly, so what is computed from them must be
        // renewed.
        UpdateBodyDerived(body);
    });
}

// At a guest the host's machine moves the computer's trucks, too.
static bool HasRemoteCar(const T_DYNAMICS_SCENE* world)
{
    for (const cCar* car : CarsOf(world))
        if (car->device.playerKind == PLAYER_NETWORK || (car->body->mFlags & BODY_REMOTE))
            return true;
    return false;
}

// What another machine has moved can't be driven anew, and neither can a truck that met it: all go along the stored poses.
static void PlaySharedRace(const t_Replay* replay)
{
    if (!HasRemoteCar(replay->world))
        return;
    const auto frame  = static_cast<float>(PlayPosition(replay));
    uint32_t   object = 0;
    ForEachBody(replay->world, [&](T_RIGID_BODY* body)
    {
        const T_POSE pose = GetReplayPoseAt(replay, frame, object), next = GetReplayPoseAt(replay, frame + 1, object);
        ++object;
        body->mQ           = pose.position;
        body->mQuat        = pose.orientation;
        // The way to the next frame's pose gives the speed: 0.5 m in a frame is 30 m/s. Past the
        // last stored pose both are the same and the speed is 0.
        body->mDQ          = (next.position - pose.position) * STEPS_PER_SECOND;
        body->mLocalRotVel = {};
        UpdateBodyDerived(body);
    });
}

static void PlayAfterStep(t_Replay* replay)
{
    if (replay->frame % REPLAY_FRAMES_PER_POSE == 0)
        PlayPoses(replay);
    // Comes after PlayPoses because it replaces position and speed in every frame, not only in
    // those with a stored pose.
    PlaySharedRace(replay);

    // Of 250 frames, position 249 is the last. The test comes before the frame is advanced, so
    // playback doesn't enter a chunk that holds nothing. A loop only leaves a request, and the
    // jump is made before the next step.
    const bool isLast = PlayPosition(replay) + 1 >= CountReplayFrames(replay);
    if (isLast && replay->loopPlayback)
        replay->request = REPLAY_RESTART;
    else if (isLast)
    {
        EndReplayPlayback(replay);
        Notify(replay, REPLAY_EVENT_ENDED);
    }
    else if (++replay->frame == replay->layout.framesPerChunk)
    {
        replay->current = NextReplayChunk(replay, replay->current);
        replay->frame = 0;
    }
}

// --- Around every step

void ReplayBeforeStep(t_Replay* replay)
{
    // The same test stands in ReplayAfterStep. The two belong around the same step: the first uses
    // the frame, the second advances it.
    if (HasGameFlag(GAME_PREPARING))
        return;
    if (replay->mode == REPLAY_RECORDING)
        RecordBeforeStep(replay);
    else if (replay->mode == REPLAY_PLAYING)
        PlayBeforeStep(replay);
}

void ReplayAfterStep(t_Replay* replay)
{
    if (HasGameFlag(GAME_PREPARING))
        return;
    if (replay->mode == REPLAY_RECORDING)
        RecordAfterStep(replay);
    else if (replay->mode == REPLAY_PLAYING)
        PlayAfterStep(replay);
}

// --- Reading

void GetReplayTimes(const t_Replay* replay, uint32_t* position, uint32_t* length)
{
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    // An empty replay may have no chunks, and AgeOf would divide by zero, so its position isn't
    // asked for.
    const uint32_t       frames = CountReplayFrames(replay);
    *position = frames == 0 ? 0 : MillisecondsOf(PlayPosition(replay));
    *length = MillisecondsOf(frames);
}

uint32_t CountReplayPoses(const t_Replay* replay)
{
    return CountPoses(CountReplayFrames(replay));
}

// Index counts stored poses from the oldest chunk and must be below CountReplayPoses. With 10
// poses per chunk, index 23 is pose 3 in the chunk of age 2. This holds only if framesPerChunk is
// a multiple of REPLAY_FRAMES_PER_POSE.
T_POSE GetReplayPose(const t_Replay* replay, uint32_t index, uint32_t object)
{
    const uint32_t frame = index * REPLAY_FRAMES_PER_POSE;
    const uint32_t perChunk = replay->layout.framesPerChunk;
    return ReadPose(PosesAt(replay, ChunkOfAge(replay, frame / perChunk), frame % perChunk) + size_t{object} * POSE_SIZE);
}

// A Catmull-Rom curve: it passes through every stored position, with the speed that its two neighbours give.
static fvector Between(const fvector (&p)[4], float t)
{
    // At t = 0 the result is p[1], at t = 1 it is p[2]. Evenly spaced points 0, 1, 2, 3 give from
    // = to = way = 1, and t = 0.5 gives 1.5.
    const fvector from = (p[2] - p[0]) * 0.5f, to = (p[3] - p[1]) * 0.5f, way = p[2] - p[1];
    return p[1] + (from + (way * 3.0f - from * 2.0f - to + (from + to - way * 2.0f) * t) * t) * t;
}

T_POSE GetReplayPoseAt(const t_Replay* replay, float frame, uint32_t object)
{
    constexpr float farthest = 25.0f;       // metres between two poses; a longer way is a respawn's
    // There must be at least one pose, or the range for the clamps below is reversed.
    const auto  last = static_cast<int32_t>(CountReplayPoses(replay)) - 1;
    const float place = std::clamp(frame / REPLAY_FRAMES_PER_POSE, 0.0f, static_cast<float>(last));
    const auto  index = static_cast<int32_t>(place);
    // At both ends of the recording the missing neighbours are replaced by the end pose itself.
    const auto  stored = [&](int32_t offset) { return GetReplayPose(replay, std::clamp(index + offset, 0, last), object); };

    const T_POSE from = stored(0), to = stored(1);
    // The body waits at the earlier pose until the next one is reached, instead of sweeping across
    // the level.
    if (FDist(&from.position, &to.position) > farthest)
        return from;
    const float t = place - static_cast<float>(index);
    T_POSE      pose = {Between({stored(-1).position, from.position, to.position, stored(2).position}, t)};
    SlerpFQuaternion(&from.orientation, &to.orientation, t, &pose.orientation);
    NormaliseFQuaternion(&pose.orientation, &pose.orientation);
    return pose;
}
