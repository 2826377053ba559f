// Track records: making and freeing, finding things on them, and joining them.
#include "vehicles/track/track.h"

#include <algorithm>

#include "exec/core/log.h"

// Sets up and frees track records, finds tracks, turns and points in them, measures along them and
// ties alternate tracks to others. Movement along a track goes by point index or by distance, and
// wraps round only where IsClosed says so. The first track of a table is the main one and the rest
// are alternates. LinkAlternateTracks needs the points with their indices and distances in place,
// for it first sets the links and then works out offsetDistance from them.
constexpr float JOIN_DISTANCE = 5;      // metres between the end of an alternate track and the main track
constexpr float FAR_AWAY = 1e10f;

// Overwrites whatever the record held without freeing it, so one that was in use must go through
// FreeTrack first.
void InitTrack(T_TRACK* track)
{
    *track = {};
    InitTable(&track->points, sizeof(T_TRACK_INFO));
    InitTable(&track->turns, sizeof(T_TURN));
    InitTable(&track->dummySections, sizeof(T_TURN));
    InitList(&track->allowList, "AllowVehicule", DelNameNode, 0);
    InitList(&track->denyList, "AllowVehicule", DelNameNode, 0);
    InitList(&track->forceList, "ForceVehicule", DelNameNode, 0);
    track->speedLower = FAR_AWAY;
    track->damageLower = 1;
}

void FreeTrack(T_TRACK* track)
{
    for (T_TABLE* sections : {&track->turns, &track->dummySections})
    {
        // The names are strings of their own and must go before the table whose entries point to
        // them.
        for (T_TURN& section : EntriesOf<T_TURN>(*sections))
            FreeString(&section.name);
        SubTable(sections);
    }
    for (t_List* cars : {&track->allowList, &track->denyList, &track->forceList})
        EmptyList(cars, 0);
    SubTable(&track->points);
    FreeString(&track->name);
}

void FreeTracks(T_TABLE* tracks)
{
    for (T_TRACK& track : TracksOf(tracks))
        FreeTrack(&track);
    SubTable(tracks);
    *tracks = {};
}

// --- Finding

template <class T, class Test>
static T* FindFirst(std::span<T> entries, const Test& test)
{
    // The result points into the table itself, so a change made through it changes the record.
    // Null when nothing passes the test.
    const auto found = std::ranges::find_if(entries, test);
    return found != entries.end() ? &*found : nullptr;
}

T_TRACK* FindTrackByName(const T_TABLE* tracks, const char* name)
{
    return FindFirst(TracksOf(tracks), [name](const T_TRACK& track) { return CompareNoCase(TextOf(track.name), name) == 0; });
}

T_TRACK* FindTrackById(const T_TABLE* tracks, uint32_t id)
{
    return FindFirst(TracksOf(tracks), [id](const T_TRACK& track) { return track.id == id; });
}

T_TURN* FindTurnByName(const T_TRACK* track, const char* name)
{
    return FindFirst(TurnsOf(track), [name](const T_TURN& turn) { return CompareNoCase(TextOf(turn.name), name) == 0; });
}

T_TURN* FindTurnAtPoint(const T_TRACK* track, uint32_t index)
{
    const std::span<T_TURN> turns = TurnsOf(track);
    // Needs the turns in rising order of last, which is the first point after the turn. With last
    // at 10 and 25, point 9 is in the first turn, point 10 in the second, and point 30 falls to
    // the final one. Null only if there are no turns.
    T_TURN*                 turn = FindFirst(turns, [index](const T_TURN& each) { return each.last > index; });
    return turn || turns.empty() ? turn : &turns.back();
}

T_TRACK_INFO* FindClosestTrackPoint(const fvector& position, const T_TRACK* track, float* distance)
{
    const auto square = [&position](const T_TRACK_INFO& point)
    {
        const fvector way = point.position - position;
        return FDotProduct(way, way);
    };
    // The track must have at least one point, as the result is dereferenced at once. Squares are
    // enough for comparing, so a single root is taken at the end.
    T_TRACK_INFO* closest = &*std::ranges::min_element(PointsOf(track), {}, square);
    *distance = std::sqrt(square(*closest));
    return closest;
}

T_TRACK_INFO* FindNearestTrackPoint(const fvector& position, const T_TRACK* track, float* distance)
{
    T_TRACK_INFO* closest = FindClosestTrackPoint(position, track, distance);
    // Exactly 5 metres is already too far. A miss also overwrites the distance, so that a caller
    // comparing distances doesn't take the point for near.
    if (*distance < JOIN_DISTANCE)
        return closest;
    *distance = FAR_AWAY;
    return nullptr;
}

// --- Along a track

uint32_t OffsetPointIndex(const T_TRACK* track, uint32_t index, int32_t offset)
{
    // Signed and wide, so that a step back can go below zero. From index 2 by -5 with 10 points, a
    // closed track gives 7 and an open one 0. There must be at least one point.
    const int64_t count = track->points.count, moved = int64_t{index} + offset;
    return static_cast<uint32_t>(IsClosed(track) ? (moved % count + count) % count : std::clamp<int64_t>(moved, 0, count - 1));
}

T_TRACK_INFO* FindPointAtDistance(const T_TRACK* track, const T_TRACK_INFO* point, float distance)
{
    const std::span<T_TRACK_INFO> points = PointsOf(track);
    const bool                    forward = distance >= 0;
    uint32_t                      index = point->index;
    // Forward on a closed track whole laps are dropped: 2500 on a length of 1000 leaves 500.
    // Backward nothing is dropped, since that walk ends at point 0.
    float                         left = forward && IsClosed(track) ? std::fmod(distance, track->length) : std::fabs(distance);
    while (forward || index > 0)
    {
        const uint32_t next = OffsetPointIndex(track, index, forward ? 1 : -1);
        // A point's segment runs to the next point, so a step back uses the length stored at the
        // point it goes to.
        const float    segment = points[forward ? index : next].segmentLength;
        // Half a segment decides, which gives the nearest point: in a segment of 10, 4 left stays
        // and 6 left moves on. The negated test also stops on NaN, which fmod gives for a length
        // of 0; an equal index is the end of an open track.
        if (next == index || !(left >= segment / 2))
            break;
        left -= segment;
        index = next;
    }
    return &points[index];
}

float TrackDistance(const T_TRACK* track, const T_TRACK_INFO* a, const T_TRACK_INFO* b)
{
    // On a closed track of 1000, points at 50 and 950 are 900 apart one way and 100 the other, so
    // the result is 100.
    const float direct = std::fabs(b->distance - a->distance);
    return IsClosed(track) ? std::min(direct, track->length - direct) : direct;
}

// --- Alternate tracks

// The stored numbers follow every change, so that linking from them is right at any time.
static void SetLink(T_TRACK_INFO* point, T_TRACK* track, T_TRACK_INFO* joined)
{
    // Sets one side only; JoinTrackPoints calls it for both. With a null track joined isn't read,
    // and the stored id becomes 0, which LinkAsStored takes for no link.
    point->linkTrack = track;
    point->linkPoint = joined;
    point->storedLinkId = track ? track->id : 0;
    point->storedLinkIndex = track ? joined->index : 0;
}

bool JoinTrackPoints(T_TRACK* track, T_TRACK_INFO* point, T_TRACK* otherTrack, T_TRACK_INFO* otherPoint)
{
    // Tested before either side is touched, so a refused join leaves both points as they were.
    if (point->linkTrack || otherPoint->linkTrack)
    {
        ENGINE_FAULT("Error : only one atlernate track on one control point, track %s and %s", TextOf(track->name),
                     TextOf(otherTrack->name));
        return false;
    }
    SetLink(point, otherTrack, otherPoint);
    SetLink(otherPoint, track, point);
    return true;
}

void ResetTrackLinks(T_TABLE* tracks)
{
    // Clears the stored numbers along with the pointers, so the links can't be made again from
    // them afterwards.
    for (const T_TRACK& track : TracksOf(tracks))
        for (T_TRACK_INFO& point : PointsOf(&track))
            SetLink(&point, nullptr, nullptr);
}

static void LinkAsStored(T_TABLE* tracks)
{
    for (const T_TRACK& track : TracksOf(tracks))
        for (T_TRACK_INFO& point : PointsOf(&track))
        {
            T_TRACK* other = point.storedLinkId != 0 ? FindTrackById(tracks, point.storedLinkId) : nullptr;
            // A number that fits no track or point ends up as no link, and is itself cleared. Each
            // point is linked from its own numbers, not from its partner's.
            if (other && point.storedLinkIndex < other->points.count)
                SetLink(&point, other, &PointsOf(other)[point.storedLinkIndex]);
            else
                SetLink(&point, nullptr, nullptr);
        }
}

static void LinkWhereEndsMeet(T_TABLE* tracks)
{
    // Needed first, because JoinTrackPoints refuses points that still have a link from before.
    ResetTrackLinks(tracks);
    T_TRACK* main = &TracksOf(tracks).front();
    for (T_TRACK& track : TracksOf(tracks).subspan(1))
        for (T_TRACK_INFO* end : {&PointsOf(&track).front(), &PointsOf(&track).back()})
        {
            float distance;
            if (T_TRACK_INFO* nearest = FindNearestTrackPoint(end->position, main, &distance))
                JoinTrackPoints(&track, end, main, nearest);
        }
}

// A longer way round gains nothing: where it comes back, its distance is that of the road that it left.
static void CountFromJoin(const T_TRACK& track)
{
    const T_TRACK_INFO &first = PointsOf(&track).front(), &last = PointsOf(&track).back();
    const float         start = first.linkPoint ? first.linkPoint->offsetDistance : 0;
    // Equal link tracks with a link at the start mean that the end is linked too, so its linkPoint
    // can be used below. The distance test keeps the division from zero.
    const bool          returns = first.linkPoint && first.linkTrack == last.linkTrack && last.distance > 0;
    // An alternate of 150 that leaves at 200 and comes back at 300 is scaled by 100 / 150, so its
    // point at 75 counts as 250. One that doesn't come back to the same track counts its own
    // metres.
    const float         scale = returns ? TrackDistance(first.linkTrack, first.linkPoint, last.linkPoint) / last.distance : 1;
    for (T_TRACK_INFO& point : PointsOf(&track))
        point.offsetDistance = start + point.distance * scale;
}

void LinkAlternateTracks(T_TABLE* tracks, bool fromFile)
{
    if (tracks->count == 0)
        return;
    if (fromFile)
        LinkAsStored(tracks);
    else
        LinkWhereEndsMeet(tracks);

    // After the linking, since it reads the links. The main track's own offsets are left alone.
    for (const T_TRACK& track : TracksOf(tracks).subspan(1))
        CountFromJoin(track);
}
