// The turns of a track: given by boxes in the scene, or found from its curvature.
#include <algorithm>
#include <vector>

#include "exec/core/log.h"
#include "vehicles/track/track_curves.h"
#include "vehicles/track/track_internal.h"
#include "vehicles/track/track_scene.h"
#include "vision/scene/object.h"
#include "vuzivov/matrix.h"

constexpr uint32_t TURN_MARGIN = 2;         // points of a turn before its entry and behind its exit
constexpr float    LEAST_TURN = 5 * RAD_PER_DEGREE;
constexpr float    ROUNDING = 0.01f * RAD_PER_DEGREE;   // by which the points of a true arc differ

void SumTurnCurvature(const T_TRACK* track, T_TURN* turn)
{
    turn->totalCurvature = 0;
    for (uint32_t i = turn->first; i <= turn->last; ++i)
        turn->totalCurvature += PointsOf(track)[i].curvature;
}

void MarkSectionPoints(T_TRACK* track)
{
    const std::span<T_TRACK_INFO> points = PointsOf(track);
    // Points outside the turns also get section 0, which is a real index too, so inSection has to
    // be asked first.
    for (T_TRACK_INFO& point : points)
    {
        point.inSection = false;
        point.section = 0;
    }

    uint32_t index = 0;
    for (T_TURN& turn : TurnsOf(track))
    {
        turn.index = index++;
        if (turn.last < turn.first)
            ENGINE_FAULT("Object %s is crossing the track origin, please split in 2 boxes", TextOf(turn.name));
        for (uint32_t i = turn.first; i <= turn.last; ++i)
        {
            points[i].inSection = true;
            points[i].section = turn.index;
        }
        SumTurnCurvature(track, &turn);
    }
}

static void AppendTurns(T_TABLE* table, const std::vector<T_TURN>& turns)
{
    for (T_TURN turn : turns)
    {
        turn.index = table->count;
        AddTableEntryResize(table, &turn, static_cast<uint32_t>(turns.size()) + 1);
    }
}

// Turns that overlap meet in the middle.
static void SeparateTurns(std::vector<T_TURN>& turns)
{
    for (size_t i = 1; i < turns.size(); ++i)
    {
        T_TURN &before = turns[i - 1], &after = turns[i];
        if (after.first >= before.last)
            continue;
        // Turns from 10 to 30 and from 24 to 40 become 10 to 27 and 27 to 40; an exit at 28 or an
        // entry at 26 then moves to 27 as well.
        before.last = after.first = (after.first + before.last) / 2;
        before.exit = std::min(before.exit, before.last);
        after.entry = std::max(after.entry, after.first);
    }
}

// --- From boxes

// The indexes of the points in the box of the object's vertices, which stands as the object does.
static std::vector<uint32_t> FindPointsInBox(const T_TRACK* track, const t_object* box)
{
    FMATRIX placement, worldToBox, verticesToBox;
    GetObjectPlacement(box, &placement);
    if (InverseFMatrix(&placement, &worldToBox) == 0)
        return {};
    CalcAbsoluteMatrix(box, &verticesToBox);
    MulFMatrix(&worldToBox, &verticesToBox, &verticesToBox);

    // The limits start inside out, so a box without vertices stays empty and holds no point.
    fvector low = {INFINITY, INFINITY, INFINITY}, high = -low, place;
    for (const T_VERTICE& vertex : std::span(box->vertices, box->vertexCount))
    {
        ApplyFMatrixFV(&verticesToBox, &vertex.position, &place);
        low = {std::min(low.x, place.x), std::min(low.y, place.y), std::min(low.z, place.z)};
        high = {std::max(high.x, place.x), std::max(high.y, place.y), std::max(high.z, place.z)};
    }

    std::vector<uint32_t> inside;
    // The points are walked in track order, so the front and back of the result are the two ends
    // of the section.
    for (const T_TRACK_INFO& point : PointsOf(track))
    {
        ApplyFMatrixFV(&worldToBox, &point.position, &place);
        if (place.x >= low.x && place.x <= high.x && place.y >= low.y && place.y <= high.y && place.z >= low.z && place.z <= high.z)
            inside.push_back(point.index);
    }
    return inside;
}

static void SetSectionRange(T_TURN* section, uint32_t first, uint32_t last)
{
    section->first = first;
    section->last = last;
    section->apex = (first + last) / 2;

    // A short section has no room for the margins.
    const uint32_t entry = first + TURN_MARGIN, exit = std::max(last, entry) - TURN_MARGIN;
    // A section from 10 to 30 gets its apex at 20, entry at 12 and exit at 28. From 10 to 14 both
    // margins reach the apex at 12, so the entry becomes 11 and the exit 12. The max above keeps
    // the unsigned subtraction from wrapping: for 0 to 1 it takes 2 from 2, not from 1.
    section->entry = entry < section->apex ? entry : (first + section->apex) / 2;
    section->exit = exit > section->apex ? exit : (exit + section->apex) / 2;
}

static std::vector<T_TURN> MakeSections(const T_TRACK* track, std::span<const T_SECTION_BOX> boxes)
{
    std::vector<T_TURN> sections;
    for (const auto& [config, box] : boxes)
    {
        const std::vector<uint32_t> inside = FindPointsInBox(track, box);
        if (inside.empty())
        {
            myprintf(1, "Section %s holds no point of track %s", box->name, TextOf(track->name));
            continue;
        }
        T_TURN& section = sections.emplace_back();
        section.config = config;
        SetSectionRange(&section, inside.front(), inside.back());
        AllocString(&section.name, box->name);
    }
    return sections;
}

void AddSectionsToTrack(T_TRACK* track, std::span<const T_SECTION_BOX> sections)
{
    const std::span<T_TRACK_INFO> points = PointsOf(track);
    std::vector<T_TURN>           turns = MakeSections(track, sections);
    for (const T_TURN& turn : turns)
        points[turn.entry].entryMark = points[turn.apex].apexMark = points[turn.exit].exitMark = true;
    // Boxes come in the scene's order. SeparateTurns compares neighbours only, and ConfigAt stops
    // at the first turn that ends at or behind a point, so both need the turns in their order
    // along the track.
    std::ranges::stable_sort(turns, {}, &T_TURN::apex);
    SeparateTurns(turns);
    AppendTurns(&track->turns, turns);
    MarkSectionPoints(track);
}

void AddDummySectionsToTrack(T_TRACK* track, std::span<const T_SECTION_BOX> sections)
{
    // Dummies may overlap each other and the turns, so they are neither sorted, separated nor
    // marked; CalcPointSpeeds adds their flags to the points they cover.
    AppendTurns(&track->dummySections, MakeSections(track, sections));
}

// --- From the curvature

namespace
{
// Follows the curvature through one bend, to see whether it eases and then tightens again.
struct T_BEND
{
    float peak = 0;
    float valley = 0;           // 0 until the peak is passed
    bool  reached = false;      // the curvature has been down to the valley

    // The points begin with the present one.
    bool TightensAgain(std::span<const T_TRACK_INFO> points)
    {
        // At least two points are needed. Take 1, 3, 6, 4, 2, 2, 5, 1 degrees, with the entry at
        // the first: the peak becomes 6. At the 4 a sharper point still lies ahead, so the valley
        // is 4. At the first 2 reached is set, and at the second the coming 5 exceeds the valley,
        // so the bend splits there. A curvature above the peak only raises the peak.
        const float here = std::fabs(points[0].curvature), next = std::fabs(points[1].curvature);
        const auto  sharper = [here](const T_TRACK_INFO& point) { return std::fabs(point.curvature) > here; };
        if (next > peak)
            peak = next;
        else if (valley == 0)
            valley = next > here || std::any_of(points.begin() + 1, points.end() - 1, sharper) ? here : 0;
        else if (next <= valley + ROUNDING)
            reached = true;
        else
            return reached;
        return false;
    }
};
}

// Where one turn runs straight into the next, the point gets both marks.
static void MarkBends(std::span<T_TRACK_INFO> points)
{
    bool   inTurn = false;
    T_BEND bend;
    for (size_t i = 0; i + 1 < points.size(); ++i)
    {
        T_TRACK_INFO& point = points[i];
        // Two neighbours have to bend, so a lone kink makes no turn, and the last bent point of a
        // run becomes its exit: in straight, bent, bent, bent, straight the entry is point 1 and
        // the exit point 3.
        const bool    bent = std::fabs(point.curvature) > LEAST_BEND && std::fabs(points[i + 1].curvature) > LEAST_BEND;
        // Testing inTurn first also keeps points[i - 1] from being read at the first point. A
        // change of side splits at the first point of the new side.
        const bool    splits = bent && inTurn
                            && ((point.curvature < 0) != (points[i - 1].curvature < 0) || bend.TightensAgain(points.subspan(i)));
        point.entryMark = splits || (bent && !inTurn);
        point.exitMark = splits || (!bent && inTurn);
        if (point.entryMark)
            bend = {};
        inTurn = bent;
    }
    // The loop doesn't judge the last point, so a bend that runs to the track's end is closed one
    // point before it.
    if (inTurn)
        points[points.size() - 2].exitMark = true;
}

static std::vector<T_TURN> CollectMarkedTurns(const T_TRACK* track)
{
    std::vector<T_TURN> turns;
    T_TURN              turn = {};
    bool                inTurn = false;
    for (const T_TRACK_INFO& point : PointsOf(track))
    {
        // A point with both marks closes one turn and then opens the next, which is why the exit
        // is handled before the entry. The margin is 0 there, or the two turns would overlap.
        const uint32_t margin = point.entryMark && point.exitMark ? 0 : TURN_MARGIN;
        if (point.exitMark && inTurn)
        {
            turn.exit = point.index;
            turn.last = std::min(point.index + margin, track->points.count - 1);
            turns.push_back(turn);
            inTurn = false;
        }
        if (point.entryMark)
        {
            turn.entry = point.index;
            turn.first = std::max(point.index, margin) - margin;
            inTurn = true;
        }
    }
    return turns;
}

void DetectTurns(T_TRACK* track)
{
    if (track->turns.count != 0)
        return;
    MarkBends(PointsOf(track));
    std::vector<T_TURN> turns = CollectMarkedTurns(track);
    SeparateTurns(turns);
    // The sums have to wait until SeparateTurns has settled the ranges. Signs count: 3 and 1
    // degrees make 4, and 6 and -3 make 3, both below LEAST_TURN, so such turns are dropped.
    for (T_TURN& turn : turns)
        SumTurnCurvature(track, &turn);
    std::erase_if(turns, [](const T_TURN& turn) { return std::fabs(turn.totalCurvature) < LEAST_TURN; });
    AppendTurns(&track->turns, turns);

    // From here on the table's entries are changed, not the local copies, since the name, settings
    // and apex must end up in the table.
    for (T_TURN& turn : TurnsOf(track))
    {
        turn.config = track->header;
        turn.config.flags |= TRACK_DETECTED;
        turn.apex = (turn.entry + turn.exit) / 2;
        PointsOf(track)[turn.apex].apexMark = true;
        if (track->header.flags & TRACK_PLAIN_TURNS)
            continue;
        AllocString(&turn.name, FormatText("Turn_%02d", static_cast<int>(turn.index + 1)));
        CalcTransitionIdealT(track, &turn);
    }
    MarkSectionPoints(track);
}
