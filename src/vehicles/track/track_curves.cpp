/*
 * Finds how long the tangents of a Bezier curve should be for its sharpest bend to be as gentle as
 * the trials allow. Both searches sample the curve at a series of lengths, take the largest turn
 * between successive samples and keep the best length. CalcTransitionIdealT tries fixed multiples
 * of the stored tangents and doesn't look at the road. OptimizeCurve uses only their directions,
 * prefers curves within the road's limits and lets cScaleSearch pick each next length.
 */
#include "vehicles/track/track_curves.h"

#include <algorithm>

#include "vehicles/track/track_internal.h"
#include "vuzivov/bezier.h"

namespace
{
constexpr int      LONGEST_TRANSITION = 300;    // times the stored tangents

// Lengths of a curve's tangents, metres.
constexpr float    FIRST_SCALE = 30;
constexpr float    LAST_SCALE = 1000;
constexpr float    COARSE_STEP = 10;
constexpr float    FINE_STEP = 1;
constexpr uint32_t TRIALS_TO_TRUST = 5;         // on the road in a row, before a rising angle ends the search

T_TRACK_CURVE SampleCurve(const fvector points[2], const fvector tangents[2], float scale)
{
    return SampleTrackCurve(points[0], tangents[0] * scale, points[1], tangents[1] * scale);
}

// The first chord is compared with the tangent, so a kink at the start counts too. Fewer than two
// samples give 0.
float SharpestBend(std::span<const fvector> samples, const fvector& firstTangent)
{
    fvector before = Level(Normalised(firstTangent));
    float   sharpest = 0;
    for (size_t i = 1; i < samples.size(); ++i)
    {
        const fvector after = Normalised(Level(samples[i] - samples[i - 1]));
        sharpest = std::max(sharpest, std::fabs(TurningAngle(before, after)));
        before = after;
    }
    return sharpest;
}

size_t CountSamplesOnRoad(const T_TRACK* track, uint32_t index, const T_TRACK_CURVE& curve)
{
    const std::span<T_TRACK_INFO> points = PointsOf(track);
    for (size_t i = 0; i < curve.size(); ++i)
    {
        const T_TRACK_INFO &ahead = points[index], &behind = points[OffsetPointIndex(track, index, -1)];
        const float         offset = FDotProduct(curve[i] - behind.position, Normalised(RightOf(behind.direction)));
        if (offset >= ahead.rightLimit || offset <= -ahead.leftLimit)
            return i;
        // Once a sample passes the plane through the point ahead, the next one is measured on the
        // following segment.
        if (FDotProduct(curve[i] - ahead.position, ahead.direction) >= 0)
            index = OffsetPointIndex(track, index, 1);
    }
    return curve.size();
}

struct T_BEST_CURVE
{
    float angle = NO_CURVE_ON_ROAD;
    float scale = FIRST_SCALE;

    void Offer(float newAngle, float newScale)
    {
        if (newAngle < angle)
            *this = {newAngle, newScale};
    }
};

// Long steps until a curve stays on the road, one back, then short ones until the best lies behind.
class cScaleSearch
{
public:
    float scale = FIRST_SCALE;

    // Takes the result at the present scale; false when the search is over.
    bool Advance(bool onRoad, float angle)
    {
        // The first hit in long steps is followed by a step back, which may land off the road
        // again, so a run of one mustn't end the search.
        const bool leftTheRoad = !onRoad && m_runOnRoad >= 2;
        m_runOnRoad = onRoad ? m_runOnRoad + 1 : 0;
        const bool passedTheBest = m_runOnRoad > TRIALS_TO_TRUST && m_lastAngle < m_angleBefore && angle > m_lastAngle;
        m_angleBefore = m_lastAngle;
        m_lastAngle = angle;

        if (onRoad && m_step == COARSE_STEP)
        {
            // A hit at 60 continues at 60 - 10 + 1 = 51, which covers the lengths that the long
            // step passed over.
            scale -= m_step;
            m_step = FINE_STEP;
        }
        scale += m_step;
        return !leftTheRoad && !passedTheBest && scale <= LAST_SCALE;
    }

private:
    float    m_step = COARSE_STEP;
    uint32_t m_runOnRoad = 0;
    float    m_lastAngle = 0, m_angleBefore = 0;
};
}

// The engine's curve leaves its first point against the direction given for it.
T_TRACK_CURVE SampleTrackCurve(const fvector& start, const fvector& leaving, const fvector& end, const fvector& arriving)
{
    const fvector points[] = {start, end}, directions[] = {-leaving, arriving};
    T_TRACK_CURVE curve;
    CreateBezierCurve(points, directions, 2, static_cast<uint32_t>(curve.size()), curve.data());
    return curve;
}

void CalcTransitionIdealT(T_TRACK* track, T_TURN* turn)
{
    const std::span<T_TURN> turns = TurnsOf(track);
    if (turn == &turns.back() && !IsClosed(track))
        return;
    // The index must be the turn's place in the table. On a closed track with a single turn, (0 +
    // 1) % 1 = 0 joins it to itself.
    T_TURN&       next = turns[(turn->index + 1) % turns.size()];
    const fvector points[] = {turn->exitPoint, next.entryPoint}, tangents[] = {turn->exitOutTangent, next.entryInTangent};
    if (FVectorNorm(&tangents[0]) == 0)
        return;

    T_BEST_CURVE best;
    for (int factor = 1; factor <= LONGEST_TRANSITION; ++factor)
        best.Offer(SharpestBend(SampleCurve(points, tangents, static_cast<float>(factor)), tangents[0]), static_cast<float>(factor));
    // The result replaces the stored tangents, so another call starts from these and multiplies
    // them again.
    turn->exitOutTangent *= best.scale;
    next.entryInTangent *= best.scale;
}

float OptimizeCurve(const T_TRACK* track, uint32_t index, const fvector points[2], fvector tangents[2], T_CURVE_TRIALS* trials)
{
    const fvector units[] = {Normalised(tangents[0]), Normalised(tangents[1])};
    T_BEST_CURVE  best, bestOnRoad;
    cScaleSearch  search;
    if (trials)
        trials->count = 0;
    for (bool searching = true; searching;)
    {
        const T_TRACK_CURVE curve = SampleCurve(points, units, search.scale);
        const size_t        count = CountSamplesOnRoad(track, index, curve);
        const bool          onRoad = count == curve.size();
        const float         angle = SharpestBend(std::span(curve).first(count), units[0]);
        best.Offer(angle, search.scale);
        if (onRoad)
            bestOnRoad.Offer(angle, search.scale);
        // A search makes at most 981 trials, one at 30 and 980 from 21 to 1000, so the arrays hold
        // them all.
        if (trials && trials->count < MAX_CURVE_TRIALS)
        {
            trials->scales[trials->count] = search.scale;
            trials->angles[trials->count++] = onRoad ? -angle : angle;
        }
        searching = search.Advance(onRoad, angle);
    }

    // Without a curve on the road the tangents still get the length of the gentlest trial; only
    // the result tells the caller.
    const float scale = bestOnRoad.angle < NO_CURVE_ON_ROAD ? bestOnRoad.scale : best.scale;
    tangents[0] = units[0] * scale;
    tangents[1] = units[1] * scale;
    return bestOnRoad.angle;
}
