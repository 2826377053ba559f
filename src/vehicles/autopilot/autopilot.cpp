// The autopilot's settings, its saved state, and setting its place on the tracks.
#include "dynamics/described_fields.h"
#include "dynamics/handler_line.h"
#include "exec/core/bytes.h"
#include "vehicles/autopilot/autopilot_internal.h"

// Keeps an autopilot's settings, its position on the level's tracks and its saved state. The
// settings pass between the pilot and a script line through one table of members, which resetting
// also uses to carry them over. Changes of position end in SetAutoPilotPoint, which keeps point,
// turn and their indexes in step, except for loading, which rebuilds them from saved indexes.
// Jumps to another point go through JumpToPoint, which also corrects the count of origin
// crossings. Saving and loading must handle the same values in the same order.
constexpr float UNLIMITED_SPEED = 500 / KMH_PER_M_S;
constexpr float FIRST_REVVING_RATE = 0.02f;     // rad a step

// Empty when no tracks are linked, so callers have to allow for that before taking the first one.
static std::span<T_TRACK> LevelTracks()
{
    return GameLink.tracks ? TracksOf(GameLink.tracks) : std::span<T_TRACK>();
}

// --- Settings

constexpr char SCRIPT_LINE[] = "AI";

// The order here is the order of the fields in the script line, for reading and writing alike.
// Moving an entry would give existing lines another meaning; a new one belongs at the end, where
// older lines simply lack it.
constexpr float cAutoPilot::*SETTINGS[] = {&cAutoPilot::lookAheadTime, &cAutoPilot::lookAheadSpeedGain, &cAutoPilot::throttleGain,
                                           &cAutoPilot::speedFactor,   &cAutoPilot::wearWeight,         &cAutoPilot::wearSlowdown,
                                           &cAutoPilot::gripSlowdown};

// A short line leaves the other settings as they are.
static void ReadSettings(uint16_t, t_sList* fields)
{
    T_FIELD_CURSOR cursor = FirstField(fields);
    cAutoPilot*    pilot = UserOf<cAutoPilot>(cursor);
    // The list's closing node has no successor, which ends the reading. A line of three numbers
    // sets lookAheadTime, lookAheadSpeedGain and throttleGain only.
    for (const auto setting : SETTINGS)
        if (cursor->succ)
            pilot->*setting = GetScriptFloat(&cursor);
}

void ReadAutoPilotLine(cAutoPilot* pilot, t_Script* script)
{
    ReadHandlerLine(script, SCRIPT_LINE, SCRIPT_ALL_FIELDS, ReadSettings, pilot);
}

void WriteAutoPilotLine(const cAutoPilot* pilot, t_Script* script)
{
    T_SCRIPT_COMMAND_SAVE* line = AddScriptCommandName(script, SCRIPT_LINE);
    for (const auto setting : SETTINGS)
        WriteScriptFloat(line, pilot->*setting);
}

void SetAutoPilotSkill(cAutoPilot* pilot, uint32_t skill)
{
    pilot->mSkill = static_cast<uint8_t>(std::min(skill, SKILL_COUNT - 1));
}

void ResetAutoPilot(cAutoPilot* pilot)
{
    // Whatever isn't named here or in SETTINGS returns to its default. Mode, skill, direction,
    // random state and tuner outlive a reset.
    cAutoPilot fresh = {.mMode = pilot->mMode, .mSkill = pilot->mSkill, .mDirection = pilot->mDirection, .randomState = pilot->randomState,
                        .mInitInfo = 1, .mWSpeed = UNLIMITED_SPEED, .mScntSpd = FIRST_REVVING_RATE, .tuner = pilot->tuner};
    for (const auto setting : SETTINGS)
        fresh.*setting = pilot->*setting;
    *pilot = fresh;
    // This must follow the assignment, which has just cleared all track and point pointers.
    // Without tracks the pilot is left with null ones.
    SetAutoPilotTrack(pilot, LevelTracks().empty() ? nullptr : &LevelTracks().front());
    pilot->mainTrack = pilot->track;
}

// --- Its place on the tracks

void SetAutoPilotTrack(cAutoPilot* pilot, T_TRACK* track)
{
    pilot->track = pilot->groundTrack = track;
    SetAutoPilotPoint(pilot, 0);
    pilot->groundPoint = pilot->point;
}

// Sets the point, the turn and both indexes together. An index past the end becomes the last
// point: with 100 points, 250 gives 99. The track must have at least one point, because the count
// less one is the limit.
void SetAutoPilotPoint(cAutoPilot* pilot, uint32_t index)
{
    const T_TRACK* track = pilot->track;
    pilot->mCurrentTi = static_cast<uint16_t>(track ? std::min(index, track->points.count - 1) : index);
    pilot->point = track ? &PointsOf(track)[pilot->mCurrentTi] : nullptr;
    pilot->turn = track ? FindTurnAtPoint(track, pilot->mCurrentTi) : nullptr;
    pilot->mCurrentTurn = static_cast<uint16_t>(pilot->turn ? pilot->turn->index : 0);
}

// The point must belong to the given track, since only its index is used. The ground and main
// tracks stay as they were.
void SetAutoPilotTrackPoint(cAutoPilot* pilot, T_TRACK* track, const T_TRACK_INFO* point)
{
    pilot->track = track;
    SetAutoPilotPoint(pilot, point->index);
}

// The shorter way between the two places is taken to be the one that the car went.
static void JumpToPoint(cAutoPilot* pilot, const cCar* car, T_TRACK* track, const T_TRACK_INFO* point)
{
    // On a closed main track 1000 long, going from 990 to 10 gives -980; that is more than half
    // the length, so the car crossed the origin forwards and 1 is counted. From 10 to 990 counts
    // -1. This has to come before the point is replaced, and needs a current point.
    const float gain = point->offsetDistance - pilot->point->offsetDistance;
    if (IsClosed(pilot->mainTrack) && std::fabs(gain) > pilot->mainTrack->length / 2)
        CountOriginCrossing(pilot, car, gain < 0 ? 1 : -1);
    SetAutoPilotTrackPoint(pilot, track, point);
}

void RelocateAutoPilot(cAutoPilot* pilot, const cCar* car, T_TRACK* track, const T_TRACK_INFO* point)
{
    if (track != pilot->track)
    {
        // The depth becomes 1 on an alternate track and 0 on the main one, where the entry below
        // goes unread. Earlier nested returns are dropped, as the car didn't get here by way of
        // them.
        pilot->returnDepth = track != pilot->mainTrack;
        pilot->returnTracks[0] = pilot->mainTrack;
        pilot->branchPoint = nullptr;
    }
    JumpToPoint(pilot, car, track, point);
}

// Goes back one level. The destination is taken from the join's link, not from the stored return
// tracks, so the join must have both a track and a point linked.
void LeaveAlternateTrack(cAutoPilot* pilot, const cCar* car, const T_TRACK_INFO& join)
{
    if (pilot->returnDepth > 0)
        --pilot->returnDepth;
    pilot->branchPoint = nullptr;
    JumpToPoint(pilot, car, join.linkTrack, join.linkPoint);
}

void LocateNearestPoint(cAutoPilot* pilot, const cCar* car)
{
    pilot->mDrivingSlowCounter = 0;
    if (!pilot->track)
        return;

    // A driver who is lost on an alternate track goes back to the main one.
    T_TRACK*      nearestTrack = pilot->track;
    T_TRACK_INFO* nearest = pilot->point;
    float         least = INFINITY, distance;
    // From any track but the first only the first is searched; from the first, all are. When two
    // are equally near, the earlier one wins.
    for (T_TRACK& track : pilot->track->index != 0 ? LevelTracks().first(1) : LevelTracks())
    {
        T_TRACK_INFO* point = FindClosestTrackPoint(car->body->mQ, &track, &distance);
        if (distance < least)
        {
            least = distance;
            nearestTrack = &track;
            nearest = point;
        }
    }
    RelocateAutoPilot(pilot, car, nearestTrack, nearest);
    // The car's sideways distance from the point, along its lateral direction. With 3 here and an
    // ideal offset of 1, the shift from the ideal line is 2.
    pilot->mT = FDotProduct(car->body->mQ - nearest->position, nearest->lateral);
    pilot->mShiftT = pilot->mT - nearest->idealOffset;
}

// --- Saved state: the described fields, then its tracks and points by their indexes

#define FIELD(member, type) {#member, DESCRIBE_FIELD(cAutoPilot, member, type)}

// The order and types make up the saved layout, so changing either makes earlier states
// unreadable. An entry that is repeated is written and read again each time, and counts towards
// the size.
constexpr T_FIELD_DESC STATE_FIELDS[] = {
    FIELD(mCurrentTi, FIELD_S16),    FIELD(mCurrentTurn, FIELD_S16), FIELD(mWSpeed, FIELD_FLOAT),    FIELD(mScnt, FIELD_FLOAT),
    FIELD(mScntSpd, FIELD_FLOAT),    FIELD(mShiftT, FIELD_FLOAT),    FIELD(mHeight, FIELD_FLOAT),    FIELD(mTotLen, FIELD_FLOAT),
    FIELD(mRaceTotLen, FIELD_FLOAT), FIELD(mInitTotLen, FIELD_FLOAT), FIELD(mS, FIELD_FLOAT),        FIELD(mT, FIELD_FLOAT),
    FIELD(mIntegrator, FIELD_FLOAT), FIELD(mTurnC, FIELD_FLOAT),     FIELD(mAccelC, FIELD_FLOAT),    FIELD(mBrakeC, FIELD_FLOAT),
    FIELD(mState, FIELD_S16),        FIELD(mLostCnt, FIELD_S16),     FIELD(mFreezeCnt, FIELD_S16),   FIELD(mStateCnt, FIELD_S16),
    FIELD(mOffRoadCnt, FIELD_S16),   FIELD(mJumpCnt, FIELD_S16),     FIELD(mWrongWayCnt, FIELD_S16), FIELD(mSpareCnt, FIELD_S16),
    FIELD(mDrivingSlowCounter, FIELD_S32),
    FIELD(mMode, FIELD_U8),          FIELD(mSkill, FIELD_U8),        FIELD(mNbRaceLap, FIELD_U8),    FIELD(mDirection, FIELD_U8),
    FIELD(mInitInfo, FIELD_U8),      FIELD(mInitInfo, FIELD_U8),     FIELD(mInitInfo, FIELD_U8),     FIELD(mInitInfo, FIELD_U8)};

constexpr T_FIELD_TABLE STATE = {STATE_FIELDS, std::size(STATE_FIELDS)};
// Three tracks, the return depth and the return tracks take a byte each, and the two points two
// bytes each. It must change along with what is saved below, or the reported size will be wrong.
constexpr uint32_t      INDEXES_SIZE = 12;      // bytes

uint32_t GetAutoPilotStateSize()
{
    return DescribedFieldsSize(STATE) + INDEXES_SIZE;
}

void SaveAutoPilotState(const cAutoPilot* pilot, cByteWriter& stream)
{
    SaveDescribedFields(STATE, pilot, stream);
    const auto writeTrack = [&stream](const T_TRACK* track) { stream.Write(static_cast<uint8_t>(track ? track->index : 0)); };
    for (const T_TRACK* track : {pilot->track, pilot->mainTrack, pilot->groundTrack})
        writeTrack(track);
    stream.Write(pilot->returnDepth);
    // Unused places are written as 0, so that the state has the same size at any depth.
    for (uint32_t i = 0; i < MAX_RETURN_TRACKS; ++i)
        writeTrack(i < pilot->returnDepth ? pilot->returnTracks[i] : nullptr);
    for (const T_TRACK_INFO* point : {pilot->branchPoint, pilot->groundPoint})
        stream.Write(static_cast<uint16_t>(point ? point->index : 0));
}

// Null when there are none.
template <class T>
static T* EntryNearest(std::span<T> entries, size_t index)
{
    // The check for an empty span comes first because its size less one would wrap round.
    // Otherwise an index too large gives the last entry: 40 among 10 gives the one at 9.
    return entries.empty() ? nullptr : &entries[std::min(index, entries.size() - 1)];
}

void LoadAutoPilotState(cAutoPilot* pilot, cByteReader& stream)
{
    LoadDescribedFields(STATE, pilot, stream);
    // Passes the value just read through the setter, which limits it to the skills that exist.
    SetAutoPilotSkill(pilot, pilot->mSkill);
    for (T_TRACK** track : {&pilot->track, &pilot->mainTrack, &pilot->groundTrack})
        *track = EntryNearest(LevelTracks(), stream.Read<uint8_t>());
    pilot->returnDepth = std::min<uint8_t>(stream.Read<uint8_t>(), MAX_RETURN_TRACKS);
    for (T_TRACK*& track : pilot->returnTracks)
        track = EntryNearest(LevelTracks(), stream.Read<uint8_t>());
    // Read before the test for a track, so that the stream ends up behind this state even when the
    // level has none.
    const uint16_t branch = stream.Read<uint16_t>(), ground = stream.Read<uint16_t>();
    if (!pilot->track)
        return SetAutoPilotTrack(pilot, nullptr);

    // Here 0 means no branch point, whereas for the ground point it is simply the first.
    pilot->branchPoint = branch != 0 ? EntryNearest(PointsOf(pilot->track), branch) : nullptr;
    pilot->groundPoint = EntryNearest(PointsOf(pilot->groundTrack), ground);
    pilot->point = EntryNearest(PointsOf(pilot->track), pilot->mCurrentTi);
    pilot->turn = EntryNearest(TurnsOf(pilot->track), pilot->mCurrentTurn);
    // The saved indexes may have been beyond this level's points or turns, so they are taken anew
    // from the entries actually found.
    pilot->mCurrentTi = static_cast<uint16_t>(pilot->point->index);
    pilot->mCurrentTurn = static_cast<uint16_t>(pilot->turn ? pilot->turn->index : 0);
}
