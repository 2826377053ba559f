/*
 * Draws tracks, turns and their handles as flat lines over a view that is already rendered. World
 * points go through Project, which uses the matrix and area stored in the canvas, so those must
 * belong to the view on the screen. A line or triangle with a point that can't be projected is
 * left out whole, not clipped. The curves and handles are drawn from the turn that WithCurves
 * returns, not from the stored one.
 */
#include "tools/walker/track_drawing.h"

#include "picasso/draw/draw.h"
#include "picasso/text/text.h"
#include "tools/frame/page.h"
#include "tools/walker/turn_curves.h"
#include "vehicles/track/track_curves.h"
#include "vuzivov/matrix.h"

std::optional<T_SCREEN_POINT> cTrackCanvas::Project(const fvector& place) const
{
    constexpr float farOutside = 16;        // half views
    fvector         view;
    const float     w = ApplyFMatrixFV(&toScreen, &place, &view);
    // Written as a negation so that a w of zero or less, and NaN, are refused before the division.
    // The wide bound lets lines run past the border of the view, yet keeps the pixel numbers
    // small.
    if (!(std::fabs(view.x) < w * farOutside && std::fabs(view.y) < w * farOutside))
        return {};
    // The range -1 to 1 spans the area: with area.w 800, a view.x / w of 0.5 gives (0.5 + 1) * 800
    // / 2 = 600 pixels from its left.
    return T_SCREEN_POINT{area.x + static_cast<int32_t>((view.x / w + 1) * area.w / 2),
                          area.y + static_cast<int32_t>((view.y / w + 1) * area.h / 2)};
}

std::optional<T_SCREEN_POINT> cTrackCanvas::Inside(const fvector& place) const
{
    const std::optional<T_SCREEN_POINT> at = Project(place);
    return at && at->x > area.x && at->x < area.x + area.w && at->y > area.y && at->y < area.y + area.h ? at : std::nullopt;
}

void cTrackCanvas::Line(const fvector& from, const fvector& to, uint32_t colour) const
{
    if (const auto a = Project(from), b = Project(to); a && b)
        DrawLine(a->x, a->y, b->x, b->y, colour);
}

void cTrackCanvas::Triangle(const fvector& a, const fvector& b, const fvector& c, uint32_t colour) const
{
    if (const auto p = Project(a), q = Project(b), r = Project(c); p && q && r)
        DrawShadedTriangle(p->x, p->y, q->x, q->y, r->x, r->y, colour, colour, colour);
}

void cTrackCanvas::Arrow(const fvector& from, const fvector& way, uint32_t colour, float head) const
{
    // The way (10, 0, 0) with head 0.05 gives back (-0.5, 0, 0) and aside (0, 0.5, 0), so the
    // barbs end at (9.5, -0.5) and (9.5, 0.5). For a way straight along z, aside is zero and both
    // barbs lie on the shaft.
    const fvector tip = from + way, back = way * -head, aside = {back.y, -back.x, 0};
    Line(from, tip, colour);
    Line(tip, tip + back - aside, colour);
    Line(tip, tip + back + aside, colour);
}

void cTrackCanvas::Cross(const fvector& place, uint32_t colour) const
{
    constexpr int32_t arm = 4;      // pixels, so that it can be hit from any distance
    const auto        at = Inside(place);
    if (!at)
        return;
    DrawLine(at->x - arm, at->y, at->x + arm + 1, at->y, colour);
    DrawLine(at->x, at->y - arm, at->x, at->y + arm + 1, colour);
}

void cTrackCanvas::Along(const T_TRACK* track, const T_PLACE& placeOf, uint32_t colour) const
{
    // A closed track of four points gives four segments, the last from point 3 to point 0; an open
    // one gives three.
    ForEachSegment(track, [&](const T_TRACK_INFO& point, const T_TRACK_INFO& next) { Line(placeOf(point), placeOf(next), colour); });
}

void cTrackCanvas::Sides(const T_TRACK* track) const
{
    Along(track, LeftEdge, LINE_GREEN);
    Along(track, RightEdge, LINE_GREEN);
    if (!IsClosed(track))
        for (const T_TRACK_INFO* end : {&PointsOf(track).front(), &PointsOf(track).back()})
            Line(LeftEdge(*end), RightEdge(*end), LINE_GREEN);
}

static void DrawLabel(const T_TRACK_INFO& point, T_SCREEN_POINT at, const std::string& text)
{
    constexpr uint32_t black = 0xFF000000, grey = 0xFFA0A0A0;
    // The first mark that is set wins: exit, then apex, then entry.
    const uint32_t     colour = point.exitMark ? LINE_BLUE : point.apexMark ? 0xFF00A000 : point.entryMark ? LINE_RED : black;
    const int32_t      x = at.x - 20, y = at.y + 20, h = LineHeight() + 4;
    StartPrinting(x + 2, y + 2);
    // Set before the text is measured, since the style can change its width.
    SetFontStyle(point.flags & TRACK_USE_BOOST ? FONT_BOLD : 0);
    const int32_t w = GetStringWidth(text.c_str()) + 6;
    DrawRectangle(x + 1, y + 1, w - 1, h - 1, point.inSection ? LINE_WHITE : grey);
    DrawOutLineBox(x, y, w, h, colour);
    // With both marks the box is blue so far; its left half turns red so that the entry shows too.
    if (point.entryMark && point.exitMark)
        DrawWorkBorderSides(x, y, w / 2, h, LINE_RED, LINE_RED, BORDER_TOP | BORDER_LEFT | BORDER_BOTTOM);
    SetConsoleColour(colour);
    Print("%s", text.c_str());
    SetFontStyle(0);
}

void cTrackCanvas::Labels(const T_TRACK* track, const T_PLACE& placeOf, const std::function<std::string(const T_TRACK_INFO&)>& textOf) const
{
    constexpr int32_t leastSquareDistance = 2000;       // pixels
    T_SCREEN_POINT    last = {};
    for (const T_TRACK_INFO& point : PointsOf(track))
    {
        const auto at = Inside(placeOf(point));
        if (!at)
            continue;
        const int32_t dx = at->x - last.x, dy = at->y - last.y;
        // The distance counts from the last label drawn, not from the last point: 40 across and 20
        // down give 1600 + 400 = 2000, just enough. Marked points get a label at any distance.
        if (dx * dx + dy * dy >= leastSquareDistance || point.entryMark || point.apexMark || point.exitMark)
            DrawLabel(point, last = *at, textOf(point));
    }
}

void cTrackCanvas::Curve(const fvector& from, const fvector& leaving, const fvector& to, const fvector& arriving) const
{
    const T_TRACK_CURVE samples = SampleTrackCurve(from, leaving, to, arriving);
    for (size_t i = 1; i < samples.size(); ++i)
        Line(samples[i - 1], samples[i], LINE_WHITE);
}

void cTrackCanvas::Curves(const T_TRACK* track, const T_TURN* only) const
{
    for (const T_TURN& stored : only ? std::span(only, 1) : TurnsOf(track))
    {
        const T_TURN turn = WithCurves(track, stored);
        Curve(turn.entryPoint, turn.entryOutTangent, turn.apexPoint, turn.apexInTangent);
        Curve(turn.apexPoint, turn.apexOutTangent, turn.exitPoint, turn.exitInTangent);
        const T_TURN* after = only ? nullptr : NeighbourTurn(track, turn, 1);
        // Turns that meet in one point have no curve between them. With only given, after is null
        // and the turn is drawn alone.
        if (!after || after->first == turn.last)
            continue;
        const T_TURN next = WithCurves(track, *after);
        Curve(turn.exitPoint, turn.exitOutTangent, next.entryPoint, next.entryInTangent);
    }
}

// Those of the curves between turns are white.
void cTrackCanvas::Handles(const T_TRACK* track, const T_TURN* only) const
{
    const auto tangent = [this](const fvector& place, const fvector& way, uint32_t colour) { Arrow(place, way * -HANDLE_LENGTH, colour); };
    for (const T_TURN& stored : only ? std::span(only, 1) : TurnsOf(track))
    {
        const T_TURN  turn = WithCurves(track, stored);
        const T_TURN *before = only ? nullptr : NeighbourTurn(track, turn, -1), *after = only ? nullptr : NeighbourTurn(track, turn, 1);
        // Where two turns meet in this point there is no curve between them to shape, so the white
        // handle is left out. With only given, both neighbours are null and both white handles are
        // drawn.
        if (!before || before->last != turn.first)
            tangent(turn.entryPoint, turn.entryInTangent, LINE_WHITE);
        if (!after || after->first != turn.last)
            tangent(turn.exitPoint, turn.exitOutTangent, LINE_WHITE);
        tangent(turn.entryPoint, turn.entryOutTangent, LINE_RED);
        tangent(turn.apexPoint, turn.apexInTangent, LINE_GREEN);
        tangent(turn.apexPoint, turn.apexOutTangent, LINE_GREEN);
        tangent(turn.exitPoint, turn.exitInTangent, LINE_BLUE);
        for (const fvector& end : {turn.entryPoint, turn.apexPoint, turn.exitPoint})
            Cross(end, LINE_WHITE);
    }
}
