/*
 * Draws three layers over the track view: the centre line with its joins and respawn markers, the
 * coloured sections, and the cars with what one autopilot sees. World positions go straight to the
 * canvas for lines and triangles, while circles and names first ask canvas.Inside for a screen
 * position and are left out when it gives none. Nothing is kept from one call to the next. Only
 * the selected car gets the closer view of neighbours and lanes, and only while its autopilot has
 * a track point.
 */
#include "editors/track/track_overlays.h"

#include "picasso/draw/draw.h"
#include "picasso/text/text.h"
#include "tools/frame/page.h"
#include "vehicles/world_cars.h"
#include "vuzivov/matrix.h"

// A diamond of two halves.
static void DrawRespawnMarker(const cTrackCanvas& canvas, const T_TRACK_INFO& point)
{
    constexpr uint32_t cyan = 0xFF00FFFF;
    const bool         isBarred = point.flags & TRACK_NO_RESPAWN, isCentred = point.flags & TRACK_RESPAWN_CENTRE;
    const bool         isUnsteered = point.flags & TRACK_RESPAWN_NO_IA;
    // A point with none of these three flags gets no marker, so TRACK_RESPAWN_FORWARD shows
    // nothing by itself.
    if (!isBarred && !isCentred && !isUnsteered)
        return;
    const float    size = isBarred ? 2.0f : 1.0f;
    const fvector  place = PositionBeside(point, isCentred ? 0 : point.idealOffset);
    const fvector  ahead = point.direction * size, aside = point.lateral * size;
    const uint32_t first = isUnsteered ? LINE_WHITE : isBarred ? LINE_RED : LINE_GREEN;
    // The half ahead can differ from the half behind only on a barred point. One that is barred
    // and unsteered is white behind, and cyan or red ahead.
    const uint32_t second = !isBarred ? first : point.flags & TRACK_RESPAWN_FORWARD ? cyan : LINE_RED;
    canvas.Triangle(place - aside, place + aside, place - ahead, first);
    canvas.Triangle(place - aside, place + aside, place + ahead, second);
}

void DrawCentreLine(const cTrackCanvas& canvas, const T_TRACK* track)
{
    canvas.Along(track, &T_TRACK_INFO::position, LINE_GREEN);
    for (const T_TRACK_INFO& point : PointsOf(track))
    {
        if (const auto at = point.linkTrack ? canvas.Inside(point.position) : std::nullopt)
            DrawCircle(at->x, at->y, 5, LINE_GREEN, 10);
        DrawRespawnMarker(canvas, point);
    }
}

static uint32_t SectionColour(const T_TRACK_INFO& point, const T_TRACK_INFO& next)
{
    // The first rule that applies wins, so the order is the priority: point 0 comes out red, not
    // cyan, if it is also an entry, and the segment that leads back to point 0 is yellow whatever
    // its marks.
    const struct
    {
        bool     applies;
        uint32_t colour;
    } rules[] = {{next.index == 0, 0x80FFFF00}, {point.exitMark, 0x800000FF}, {point.apexMark, 0x8000FF00}, {point.entryMark, 0x80FF0000},
                 {point.index == 0, 0x8000FFFF}, {point.inSection, point.index & 1 ? 0x8000F000 : 0x80008000}};
    for (const auto& rule : rules)
        if (rule.applies)
            return rule.colour;
    return point.index & 1 ? 0x80E0E0E0 : 0x80808080;
}

// With its corners in two pairs, near and far.
static void DrawQuad(const cTrackCanvas& canvas, const fvector& left, const fvector& right, const fvector& farLeft, const fvector& farRight,
                     uint32_t colour)
{
    // The halves share the diagonal from right to farLeft and run the same way round, so both face
    // the same side.
    canvas.Triangle(left, right, farLeft, colour);
    canvas.Triangle(right, farRight, farLeft, colour);
}

void DrawSections(const cTrackCanvas& canvas, const T_TRACK* track)
{
    ForEachSegment(track, [&](const T_TRACK_INFO& point, const T_TRACK_INFO& next)
    {
        DrawQuad(canvas, LeftEdge(point), RightEdge(point), LeftEdge(next), RightEdge(next), SectionColour(point, next));
    });
}

// A triangle on each side on which it has seen another truck.
static void DrawNeighbours(const cTrackCanvas& canvas, const cCar* car)
{
    constexpr float         halfWidth = 1.25f, halfLength = 3.0f, tip = 1.3f;       // metres, of a truck
    const T_AUTOPILOT_VIEW& view = car->autopilot.view;
    const FMATRIX&          matrix = car->body->worldMatrix;
    // The matrix's second axis points to the rear, hence the minus. Both vectors reach from the
    // centre to the truck's edge.
    const fvector           left = AxisOf(matrix, 0) * halfWidth, ahead = AxisOf(matrix, 1) * -halfLength, place = car->body->mQ;
    // Each triangle has its base on the truck's edge and its tip 1.3 times as far out: 3.9 m from
    // the centre ahead, 1.625 m at the side. The colours have no alpha yet; the loop adds a faint
    // one for PROXIMITY_SEEN and a nearly opaque one for the other values.
    const struct
    {
        T_PROXIMITY seen;
        fvector     out, along;
        uint32_t    colour;
    } sides[] = {{view.ahead, ahead, left, 0xFF0000}, {view.left, left, ahead, 0x00FE00}, {view.right, -left, ahead, 0x00FE00},
                 {view.behind, -ahead, left, 0x0003FC}};
    for (const auto& side : sides)
        if (side.seen != PROXIMITY_NONE)
            canvas.Triangle(place + side.out - side.along, place + side.out + side.along, place + side.out * tip,
                            side.colour | (side.seen == PROXIMITY_SEEN ? 0x40000000 : 0xFE000000));
}

// The trucks in its way, and what each lane would cost.
static void DrawLanes(const cTrackCanvas& canvas, const cAutoPilot& pilot)
{
    constexpr float         boxLength = 10, laneWidth = 0.5f;
    const T_AUTOPILOT_VIEW& view = pilot.view;
    // Lays a box on the road from the pilot's point onwards. That point must not be null, which
    // DrawVehicles checks first.
    const auto              box = [&](float offset, float halfWidth, float length, uint32_t colour)
    {
        const fvector middle = PositionBeside(*pilot.point, offset);
        const fvector aside = pilot.point->lateral * halfWidth, along = pilot.point->direction * length;
        DrawQuad(canvas, middle - aside, middle + aside, middle - aside + along, middle + aside + along, colour);
    };
    for (int32_t i = 0; i < view.obstacleCount; ++i)
        box(view.obstacles[i].lateral, view.obstacles[i].halfWidth, boxLength, 0x80FF0000);
    // A negative bestLane draws no lanes. A lane that isn't the best is a tenth of its cost long,
    // so a cost of 50 gives 5, against 10 for the best.
    for (int32_t lane = 0; view.bestLane >= 0 && lane < view.laneCount; ++lane)
        box(view.laneCosts[view.bestLane] + (lane - view.bestLane + 0.5f) * laneWidth, laneWidth / 4,
            lane == view.bestLane ? boxLength : view.laneCosts[lane] * 0.1f, lane == view.bestLane ? 0x80FFFFFF : 0x800000FF);
}

void DrawVehicles(const cTrackCanvas& canvas, const cCar* selected)
{
    for (const cCar* car : CarsOf(GameLink.raceWorld))
    {
        const std::string name = TextOf(car->name);
        if (const auto at = canvas.Inside(car->body->mQ))
        {
            StartPrinting(at->x - 5, at->y - LineHeight() - 10);
            SetConsoleColour(LINE_WHITE);
            // Prints the last two characters. The maximum keeps the unsigned subtraction from
            // wrapping: a size of 5 starts at 3, a size of 1 at 0.
            Print("%s", name.c_str() + std::max<size_t>(name.size(), 2) - 2);
        }
        canvas.Cross(car->body->mQ, LINE_WHITE);
        if (car->autopilotDrives || car->device.playerKind == PLAYER_COMPUTER)
            canvas.Arrow(car->body->mQ, car->autopilot.target - car->body->mQ, 0x80FFFFFF, 0.2f);
    }
    if (!selected || !selected->autopilot.point)
        return;
    DrawNeighbours(canvas, selected);
    DrawLanes(canvas, selected->autopilot);
}
