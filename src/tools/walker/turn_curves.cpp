/*
 * Keeps a turn's two curves and the track's ideal line in step when a handle moves. MoveHandle
 * changes a tangent or an end and refits the curves that it touches; each refit samples its curve,
 * writes offsets and heights into the track's points, and redoes the transition to the turn beside
 * it. Where two turns share a point, the neighbour is given the same end and refitted as well.
 * WithCurves runs before these changes, as a turn without curves has nothing to bend.
 */
#include "tools/walker/turn_curves.h"

#include <algorithm>
#include <vector>

#include "vehicles/track/track_curves.h"
#include "vuzivov/matrix.h"

constexpr float OUTERMOST = 0.8f;       // of the way to the edge

fvector IdealPosition(const T_TRACK_INFO& point)
{
    const fvector beside = PositionBeside(point, point.idealOffset);
    return {beside.x, beside.y, point.idealHeight};
}

// Both limits are positive distances, so the sign is the fraction's: -0.5 with a left limit of 4
// gives an offset of -2.
fvector CalcRealPos(const T_TRACK_INFO& point, float fraction)
{
    return PositionBeside(point, fraction * (fraction >= 0 ? point.rightLimit : point.leftLimit));
}

T_TURN WithCurves(const T_TRACK* track, const T_TURN& turn)
{
    T_TURN copy = turn;
    // A zero tangent into the apex marks a turn without curves; with any other, the turn is
    // returned as it is.
    if (FVectorNorm(&turn.apexInTangent) != 0)
        return copy;
    const std::span<T_TRACK_INFO> points = PointsOf(track);
    // At least 1, since a turn of a single point would otherwise get zero tangents and still count
    // as one without curves.
    const float length = std::max(std::fabs(TrackDistance(track, &points[turn.first], &points[turn.last])) / 2, 1.0f);
    const auto  start = [&](uint32_t index, fvector* place, fvector* in, fvector* out)
    {
        const T_TRACK_INFO &before = points[OffsetPointIndex(track, index, -1)], &after = points[OffsetPointIndex(track, index, 1)];
        *place = IdealPosition(points[index]);
        *in = *out = Normalised(IdealPosition(after) - IdealPosition(before)) * length;
    };
    start(turn.first, &copy.entryPoint, &copy.entryInTangent, &copy.entryOutTangent);
    start(turn.apex, &copy.apexPoint, &copy.apexInTangent, &copy.apexOutTangent);
    start(turn.last, &copy.exitPoint, &copy.exitInTangent, &copy.exitOutTangent);
    return copy;
}

fvector HandlePosition(const T_TURN& turn, T_TURN_HANDLE handle)
{
    // Out tangents go backwards too: one of length 30 puts its handle 3 behind the point.
    switch (handle)
    {
    case HANDLE_EXIT_TANGENT:     return turn.exitPoint - turn.exitInTangent * HANDLE_LENGTH;
    case HANDLE_ENTRY_TANGENT:    return turn.entryPoint - turn.entryOutTangent * HANDLE_LENGTH;
    case HANDLE_APEX_IN_TANGENT:  return turn.apexPoint - turn.apexInTangent * HANDLE_LENGTH;
    case HANDLE_APEX_OUT_TANGENT: return turn.apexPoint - turn.apexOutTangent * HANDLE_LENGTH;
    case HANDLE_EXIT:             return turn.exitPoint;
    case HANDLE_ENTRY:            return turn.entryPoint;
    default:                      return turn.apexPoint;
    }
}

T_TURN* NeighbourTurn(const T_TRACK* track, const T_TURN& turn, int32_t step)
{
    const int32_t count = static_cast<int32_t>(track->turns.count), index = static_cast<int32_t>(turn.index) + step;
    // The count is added before the remainder, as a step of -1 from turn 0 of 5 has to give 4. A
    // closed track with one turn yields that turn itself.
    return IsClosed(track) || (index >= 0 && index < count) ? &TurnsOf(track)[(index + count) % count] : nullptr;
}

// --- From curves to the ideal line

// Where the curve crosses the road at that point; beyond the curve's ends, where the end lies.
static float OffsetOnCurve(const T_TRACK_INFO& point, const T_TRACK_CURVE& curve)
{
    const auto    distance = [&](const fvector& sample) { return FDist(&sample, &point.position); };
    const size_t  nearest = std::ranges::min_element(curve, {}, distance) - curve.begin();
    // From the sample before the nearest to the one after it, or the single span at an end: of 20
    // samples, nearest 0 uses 0 and 1, nearest 19 uses 18 and 19.
    const fvector along = curve[std::min(nearest + 1, curve.size() - 1)] - curve[std::max<size_t>(nearest, 1) - 1];
    const float   advance = FDotProduct(along, point.direction), missing = FDotProduct(point.position - curve[nearest], point.direction);
    // How much of that span brings the sample level with the point along the road: 0.5 missing of
    // an advance of 2 is a quarter. Where the curve doesn't run forward the share is 0, which also
    // keeps the division from a zero.
    const float   share = advance > 0 ? std::clamp(missing / advance, -1.0f, 1.0f) : 0;
    return FDotProduct(curve[nearest] + along * share - point.position, point.lateral);
}

// A curve that may leave the road is held on it; one that may not changes nothing then.
static void CalcCurveIdealT(T_TRACK* track, uint32_t first, uint32_t last, const T_TRACK_CURVE& curve, bool mayLeaveRoad)
{
    const std::span<T_TRACK_INFO>                points = PointsOf(track);
    // Collected first, so that a curve refused halfway leaves the points as they were.
    std::vector<std::pair<T_TRACK_INFO*, float>> offsets;
    // Both ends are included and the count wraps: of 10 points, first 8 and last 1 give 3, so 8,
    // 9, 0 and 1 are done.
    for (size_t i = 0; i <= (last + points.size() - first) % points.size(); ++i)
    {
        T_TRACK_INFO& point = points[(first + i) % points.size()];
        const float   offset = OffsetOnCurve(point, curve), onRoad = std::min(std::max(offset, -point.leftLimit), point.rightLimit);
        if (onRoad != offset && !mayLeaveRoad)
            return;
        offsets.emplace_back(&point, onRoad);
    }
    for (const auto& [point, offset] : offsets)
    {
        // Needs the old offset, so it comes before the next line. Where the lateral rises by 0.05,
        // moving from 1 to 3 lifts the line by 0.1.
        point->idealHeight += (offset - point->idealOffset) * point->lateral.z;
        point->idealOffset = offset;
    }
}

static void RedoCurve(T_TRACK* track, uint32_t first, uint32_t last, const fvector& from, fvector* leaving, const fvector& to,
                      fvector* arriving)
{
    const fvector ends[] = {from, to};
    fvector       tangents[] = {*leaving, *arriving};
    if (first == last)
        return;
    OptimizeCurve(track, first, ends, tangents);
    *leaving = tangents[0];
    *arriving = tangents[1];
    CalcCurveIdealT(track, first, last, SampleTrackCurve(from, *leaving, to, *arriving), true);
}

static void RedoTransition(T_TRACK* track, T_TURN* turn, T_TURN* next)
{
    if (!turn || !next || turn->last == next->first)
        return;
    *turn = WithCurves(track, *turn);
    *next = WithCurves(track, *next);

    // The fit multiplies what it finds.
    turn->exitOutTangent = Normalised(turn->exitOutTangent);
    next->entryInTangent = Normalised(next->entryInTangent);
    CalcTransitionIdealT(track, turn);
    const T_TRACK_CURVE curve = SampleTrackCurve(turn->exitPoint, turn->exitOutTangent, next->entryPoint, next->entryInTangent);
    // If this curve would leave the road, the points stay as CalcTransitionIdealT left them.
    CalcCurveIdealT(track, turn->last, next->first, curve, false);
}

void RedoEntryCurve(T_TRACK* track, T_TURN* turn)
{
    *turn = WithCurves(track, *turn);
    RedoCurve(track, turn->first, turn->apex, turn->entryPoint, &turn->entryOutTangent, turn->apexPoint, &turn->apexInTangent);
    RedoTransition(track, NeighbourTurn(track, *turn, -1), turn);
}

void RedoExitCurve(T_TRACK* track, T_TURN* turn)
{
    *turn = WithCurves(track, *turn);
    RedoCurve(track, turn->apex, turn->last, turn->apexPoint, &turn->apexOutTangent, turn->exitPoint, &turn->exitInTangent);
    RedoTransition(track, turn, NeighbourTurn(track, *turn, 1));
}

// --- Handles

static void TurnTangents(fvector* in, fvector* out, float angle)
{
    FMATRIX turn = *GetIdentityMatrix();
    FMatMakeZRot(&turn, angle);
    ApplyFMatrixRotFV(&turn, in, in);
    ApplyFMatrixRotFV(&turn, out, out);
}

static void SlideAcross(const T_TRACK_INFO& point, fvector* place, float amount)
{
    // To a fraction and back: offset 3 of a limit of 5 is 0.6, plus 0.3 is 0.9, held at 0.8, so 4.
    // A limit of 0 counts as the centre.
    const float offset = FDotProduct(*place - point.position, point.lateral), limit = offset >= 0 ? point.rightLimit : point.leftLimit;
    *place = CalcRealPos(point, std::clamp((limit > 0 ? offset / limit : 0) + amount, -OUTERMOST, OUTERMOST));
}

// Two turns that share a point move there together.
static void JoinTurns(T_TRACK* track, T_TURN* earlier, T_TURN* later, bool earlierLeads)
{
    if (!earlier || !later || earlier->last != later->first)
        return;
    *earlier = WithCurves(track, *earlier);
    *later = WithCurves(track, *later);
    if (earlierLeads)
    {
        later->entryPoint = earlier->exitPoint;
        // Both start from the tangent that arrives at the shared point, so the line runs on in its
        // direction; the refit then works from there.
        later->entryInTangent = later->entryOutTangent = earlier->exitInTangent;
        RedoEntryCurve(track, later);
        return;
    }
    earlier->exitPoint = later->entryPoint;
    earlier->exitInTangent = earlier->exitOutTangent = later->entryOutTangent;
    RedoExitCurve(track, earlier);
}

void MoveHandle(T_TRACK* track, T_TURN* turn, T_TURN_HANDLE handle, float amount)
{
    const std::span<T_TRACK_INFO> points = PointsOf(track);
    const bool                    isExit = handle == HANDLE_EXIT || handle == HANDLE_EXIT_TANGENT;
    const bool                    isEntry = handle == HANDLE_ENTRY || handle == HANDLE_ENTRY_TANGENT;
    *turn = WithCurves(track, *turn);
    switch (handle)
    {
    case HANDLE_EXIT_TANGENT:     TurnTangents(&turn->exitInTangent, &turn->exitOutTangent, amount); break;
    case HANDLE_ENTRY_TANGENT:    TurnTangents(&turn->entryInTangent, &turn->entryOutTangent, amount); break;
    case HANDLE_APEX_IN_TANGENT:
    case HANDLE_APEX_OUT_TANGENT: TurnTangents(&turn->apexInTangent, &turn->apexOutTangent, amount); break;
    case HANDLE_EXIT:             SlideAcross(points[turn->last], &turn->exitPoint, amount); break;
    case HANDLE_ENTRY:            SlideAcross(points[turn->first], &turn->entryPoint, amount); break;
    default:                      SlideAcross(points[turn->apex], &turn->apexPoint, amount); break;
    }
    // The apex belongs to both curves, so its handles redo both; an end's handles redo only the
    // curve on its side.
    if (!isExit)
        RedoEntryCurve(track, turn);
    if (!isEntry)
        RedoExitCurve(track, turn);
    // After the refit, because the neighbour takes over the tangent that it has left in this turn.
    if (isExit)
        JoinTurns(track, turn, NeighbourTurn(track, *turn, 1), true);
    if (isEntry)
        JoinTurns(track, NeighbourTurn(track, *turn, -1), turn, false);
}
